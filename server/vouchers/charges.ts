import type { BDDTO } from '../../src/app/core/records/voucher.ts';
import { sumOfCharges } from '../../src/app/core/session/values.ts';
import { chargesGoWithGoods } from '../../src/app/core/voucher-rules.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { divide, roundTo } from '../../src/app/kit/numbers.ts';
import type { Context } from '../context.ts';
import { setup, voucherSettings } from '../settings.ts';
import { number } from '../values.ts';
import { priced } from './access.ts';
import { sum } from './pricing.ts';
import { kindOfSeries } from './series.ts';

/** What each row bears of the charges, such as freight, where these are taxed with the goods. */
export function sharesOfCharges(
  { store }: Context,
  series: number,
  items: readonly BDDTO[],
  charges: readonly Data[],
): number[] {
  const isTaxed =
    isOn(voucherSettings(store, series).EnableTaxOnExpenses) &&
    !chargesGoWithGoods(kindOfSeries(store, series), setup(store).Company) &&
    sum(items, 'TaxableAmount') > 0;
  return divide(
    isTaxed ? Math.max(0, roundTo(sumOfCharges(charges), 2)) : 0,
    items.map((row) => Math.max(0, number(row.TaxableAmount))),
  );
}

/** All rows of a voucher, priced, and each with its share of the charges: a row that came or went changes those of the others. */
export function pricedTogether(context: Context, state: Data, rows: readonly BDDTO[]): BDDTO[] {
  const goods = priced(
    context,
    state,
    rows.map((row) => ({ ...row, ExpenseAmount: 0 })),
  );
  const shares = sharesOfCharges(context, number(state.VT?.VoucherTypeID), goods, state.ExpensesCombo ?? []);
  if (!shares.some(Boolean)) return goods;
  return priced(
    context,
    state,
    goods.map((row, index) => ({ ...row, ExpenseAmount: shares[index] })),
  );
}
