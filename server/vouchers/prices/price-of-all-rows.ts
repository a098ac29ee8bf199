import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { taxIncluded } from '../../../src/app/core/gst-taxes.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { sumOfCharges } from '../../../src/app/core/session/values.ts';
import { chargesGoWithGoods } from '../../../src/app/core/voucher-rules.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { divide, roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { setup } from '../../masters/business/settings.ts';
import { placesIn } from '../record/currency.ts';
import { kindIn } from '../record/series.ts';
import { sum } from '../record/sums-of-rows.ts';
import type { ScreenState, Settings, Sides } from '../record/voucher.ts';
import { settingsOf, sidesOf } from '../record/written-with.ts';
import { marginsIn } from './margins.ts';
import { price, type Terms } from './price-of-a-row.ts';
import { taxesIn } from './tax-of-a-voucher.ts';

/** The terms under which some rows of a voucher are priced. */
export function termsOf(
  context: Context,
  state: ScreenState,
  rows: readonly BDDTO[] = [],
  sides = sidesOf(context, state, rows),
): Terms {
  const { BMDTO = {}, BMDDTO = {} } = state;
  return {
    ...taxesIn(context, kindIn(context, state), sides, state),
    inclusive: BMDDTO.Taxation === taxIncluded,
    cashDiscount: Number(BMDTO.CDRate) || 0,
    specialDiscount: Number(BMDTO.SPDRate) || 0,
    places: placesIn(context.store, state.TDTO),
  };
}

/** Rows with the prices that follow from what was typed, under the terms of its voucher. */
export const priced = (context: Context, state: ScreenState, rows: readonly BDDTO[], sides?: Sides): BDDTO[] => {
  const terms = termsOf(context, state, rows, sides);
  return rows.map((row) => (Number(row.ProductID) > 0 ? { ...row, ...price(row, terms) } : row));
};

/** What each row bears of the charges, such as freight, where these are taxed with the goods. */
export function sharesOfCharges(
  { store }: Context,
  kind: VoucherKind,
  { series }: Settings,
  items: readonly BDDTO[],
  charges: readonly Data[],
): number[] {
  const isTaxed =
    isOn(series.EnableTaxOnExpenses) &&
    !chargesGoWithGoods(kind, setup(store).Company) &&
    sum(items, 'TaxableAmount') > 0;
  return divide(
    isTaxed ? Math.max(0, roundTo(sumOfCharges(charges), 2)) : 0,
    items.map((row) => Math.max(0, number(row.TaxableAmount))),
  );
}

/**
 * All rows of a voucher, priced, and each with its share of the charges: a row that came or went changes those of the others. A discount
 * on the whole bill makes all goods cheaper, so they are sold for less, too.
 */
export function pricedTogether(context: Context, state: ScreenState, rows: readonly BDDTO[]): BDDTO[] {
  const margin = marginsIn(context, state);
  return withCharges(context, state, rows).map((row, index) => {
    const isOther = number(row.TaxableAmount) !== number(rows[index].TaxableAmount);
    return { ...row, ...margin(row, isOther ? 'DiscountRate' : '') };
  });
}

function withCharges(context: Context, state: ScreenState, rows: readonly BDDTO[]): BDDTO[] {
  const goods = priced(
    context,
    state,
    rows.map((row) => ({ ...row, ExpenseAmount: 0 })),
  );
  const shares = sharesOfCharges(
    context,
    kindIn(context, state),
    settingsOf(context, state),
    goods,
    state.ExpensesCombo ?? [],
  );
  if (!shares.some(Boolean)) return goods;
  return priced(
    context,
    state,
    goods.map((row, index) => ({ ...row, ExpenseAmount: shares[index] })),
  );
}
