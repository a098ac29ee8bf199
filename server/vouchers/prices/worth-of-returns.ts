import { taxIncluded } from '../../../src/app/core/gst-taxes.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { paidForOne, type SoldLine } from '../earlier/sold-lines.ts';
import { currencyOf, rowIn } from '../record/currency.ts';
import { taxOnCharges } from '../record/sums-of-rows.ts';
import type { ScreenState } from '../record/voucher.ts';

/*
 * What goods are worth that come or go back: what was paid for them in the line of the bill that they name, whatever they cost
 * today. Credit and debit notes ask `asPaid`, counters `rateBack`.
 */

/** What discounts on the whole bill leave of each of its rows. */
const keptOf = ({ CDRate, SPDRate }: Data = {}): number =>
  (1 - number(CDRate) / 100) * (1 - number(SPDRate) / 100) || 1;

/**
 * What a piece was really paid with: discounts of the whole bill are none of the new one, and its rates may hold tax. The rate is
 * so exact that thousands of pieces come to what was paid for them. Where the new one has discounts on the whole already, which
 * take something off each of its rows, it is higher by that.
 */
export function asPaid(line: BDDTO, wasInclusive: boolean, isInclusive: boolean, bill?: Data): Data {
  const kept = keptOf(bill);
  const isSame = wasInclusive === isInclusive && !number(line.CDAmount) && !number(line.SPDAmount) && kept === 1;
  // Free pieces have cost nothing, whatever their row says.
  if (isSame && number(line.Qty)) return {};
  const paid = isInclusive ? number(line.NetAmount) - taxOnCharges(line) : number(line.TaxableAmount);
  const none = { DiscountBy: '', DiscountRate: 0, DiscountPerQty: 0, SchemeBy: '', SchemeRate: 0 };
  return { ...none, DiscountAmount: 0, SchemeAmount: 0, Rate: roundTo(paid / (line.Qty || 1) / kept, 8) };
}

/** What one of a sold line is worth in a row that takes it back, with the tax where the rates of this bill hold it. */
export function rateBack(
  context: Context,
  state: ScreenState,
  { VouID, row }: Pick<SoldLine, 'VouID' | 'row'>,
): number {
  const line = rowIn(context.store, row, currencyOf(context.store, state.TDTO));
  const paid = paidForOne(context, { VouID, row: line });
  const each = state.BMDDTO?.Taxation === taxIncluded ? paid.net : paid.taxable;
  // A rate without discounts stays as people know it.
  const isSame = number(line.Qty) && Math.abs((each - number(line.Rate)) * number(line.Qty)) < 0.006;
  return isSame ? number(line.Rate) : roundTo(each, 8);
}
