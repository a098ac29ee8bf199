import { isReturn, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO, TDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { dayOf } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { productsAt } from '../../masters/goods/products.ts';
import { dateOf } from '../record/requests.ts';
import { kindIn } from '../record/series.ts';
import type { ScreenState } from '../record/voucher.ts';
import { taxInMRP } from './rates.ts';

/**
 * What a row is taxed at on the new day of its voucher; nothing where the law has changed nothing between the two days, so that
 * goods which were sold at another rate keep it. What goes back is taxed as on the day on which it came.
 */
export function newTaxes(
  context: Context,
  kind: VoucherKind,
  before: string,
  day: string,
): (row: BDDTO) => Data | undefined {
  const [onOldDay, onNewDay] = [productsAt(context, before), productsAt(context, day)];
  return ({ ProductID, RefBillingID }) => {
    const product = context.store.get('Product', ProductID);
    if (!product || before === day || kind.internal || (isReturn(kind) && number(RefBillingID))) return undefined;
    const [old, { GSTRate, Tax3Rate }] = [onOldDay(product), onNewDay(product)];
    const isSame = before && old.GSTRate === GSTRate && old.Tax3Rate === Tax3Rate;
    return isSame ? undefined : { GSTRate, Tax3Rate, CessRate: Tax3Rate };
  };
}

/** Rows whose voucher gets another date, with the taxes of that day. What is stored keeps its rates. */
export function taxedAnew(
  context: Context,
  state: ScreenState,
  rows: readonly BDDTO[],
  dateBefore: TDTO['VouDate'],
): BDDTO[] {
  const taxesOf = newTaxes(context, kindIn(context, state), dayOf(dateBefore), dateOf(state));
  return rows.map((row) => {
    const taxes = taxesOf(row);
    const keepsRate = taxes && number(row.OldBillingID) && row.TaxInMRP;
    return { ...row, ...taxes, ...(keepsRate && { TaxInMRP: taxInMRP(state, taxes) }) };
  });
}
