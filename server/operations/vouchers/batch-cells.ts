import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { number } from '../../basics/values.ts';
import { markUpOf, soldFor } from '../../masters/goods/mark-ups.ts';
import { money } from '../../vouchers/record/sums-of-rows.ts';

/* What follows in the dialog of the batches from a cell that somebody has typed. */

/** What a batch costs beside its rate, for each of it. */
const furtherCost = (batch: Data): number =>
  [1, 2, 3, 4, 5].reduce((total, place) => total + number(batch[`AdditionalCost${place}`]), 0);

interface Terms {
  /** What is usually earned on these goods, in per cent. */
  margin: number;
  /** What goods have cost that were bought for one of the voucher's currency: less than that is worth, if it holds the tax. */
  worth: number;
  /** How many times higher a sales rate is that holds their tax. */
  tax: number;
  /** How many of these one of the unit is, where goods are sold by their weight. */
  grams: number;
  /** Whether somebody is paid for them. Others are worth all that they have cost. */
  hasBill: boolean;
}

/** What follows from a typed cell: the amount, the cost, and the rates that hang together by the mark-up. */
export function calculated(entered: Data, codes: Data, { margin, worth, tax, grams, hasBill }: Terms): Data {
  const typed = (column: string) => codes.CurrentCol === codes[column];
  const batch: Data = { ...entered, ...weighed(entered, typed, grams) };
  const PurchaseRate = number(batch.PurchaseRate) || number(codes.RowRate);
  const rate = PurchaseRate * (1 - number(batch.Discount) / 100);
  const isFurther = [1, 2, 3, 4, 5].some((place) => typed(`ColAddCost${place}`));
  const isPaid = typed('ColRate') || typed('ColDiscount') || isFurther || !number(batch.CostRate);
  const cost = (isPaid && !typed('ColCostRate') && money(rate * worth + furtherCost(batch))) || number(batch.CostRate);
  const isCosted = typed('ColRate') || typed('ColCostRate');
  // The business may say what is earned on new goods. A mark-up that somebody has typed holds instead.
  const isMarked = typed('ColMarkUp') || (batch.MarkUpBy === 'MarkUp' && !typed('ColSalesRate'));
  const isEarned = !isMarked && !!margin && (isCosted || (!typed('ColSalesRate') && !number(batch.SalesRate)));
  const markUp = isEarned ? margin : number(batch.MarkUp);
  const follows = !!cost && (isEarned || isMarked);
  const sales = follows ? soldFor(cost, markUp, tax, batch.MRP) : number(batch.SalesRate);
  return {
    ...batch,
    ...(PurchaseRate && { PurchaseRate }),
    Amount: money(number(batch.Qty) * (hasBill ? rate : cost / worth)),
    CostRate: cost,
    SalesRate: sales,
    MarkUp: cost && sales && !follows ? markUpOf(cost, sales, tax) : markUp,
    ...((isEarned || isMarked || typed('ColSalesRate')) && { MarkUpBy: typed('ColSalesRate') ? '' : 'MarkUp' }),
  };
}

/**
 * Stock counts what a piece weighs with its stones. Where somebody types an average, that is it. Of what is sold by the gram there is
 * as much as it weighs without them, whichever of the two is typed. Once somebody has weighed it, the weight decides: the 1 that is
 * typed beside a ring of 3.8 g means one ring.
 */
function weighed(batch: Data, typed: (column: string) => boolean, grams: number): Data {
  const stones = number(batch.StoneWeight);
  const isPiece = typed('ColQty') && batch.QtyBy === 'Weight';
  if (grams && typed('ColQty') && !isPiece) {
    const NetWeight = roundTo(number(batch.Qty) * grams, 4);
    return { GrossWeight: roundTo(NetWeight + stones, 4), NetWeight };
  }
  // Ten coins of 8 g are 80 g, whichever is typed first.
  const isSeveral = Math.round(number(batch.GrossWeight) / (number(batch.AvgWeight) || Infinity)) > 1;
  if (grams && typed('ColAvgWgt') && isSeveral) return {};
  const GrossWeight = number(typed('ColAvgWgt') ? batch.AvgWeight : batch.GrossWeight);
  const isWeighed = typed('ColAvgWgt') || typed('ColGrossWeight') || typed('ColStoneWeight');
  const NetWeight = roundTo(GrossWeight - stones, 4);
  const isCounted = grams && GrossWeight && (isWeighed || isPiece || !number(batch.Qty));
  return {
    ...(isWeighed && { GrossWeight, NetWeight }),
    ...(isCounted && { Qty: roundTo(NetWeight / grams, 4) }),
    ...(grams && typed('ColGrossWeight') && { QtyBy: GrossWeight ? 'Weight' : '' }),
  };
}
