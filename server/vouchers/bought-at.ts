import type { Data } from '../../src/app/kit/data.ts';
import type { Context } from '../context.ts';
import { taxIncluded } from '../masters/gst-party.ts';
import { number } from '../values.ts';
import { averageRate } from './batch-splits.ts';
import { taxRateOf } from './pricing.ts';
import { storedRow } from './row-texts.ts';

/**
 * What was paid for a piece of a product the last time, without tax and less the discounts of its row: to this supplier if he has
 * sold any, else to anybody. Undefined where nobody has. Of goods in batches, the purchase that brought the batch tells it.
 */
export function boughtAt(
  { database, place }: Context,
  party: number,
  ProductID: number,
  BatchID = 0,
): number | undefined {
  const line = database
    .prepare(
      `SELECT items.data, BillingID, vouchers.data ->> '$.BIList' AS batches, vouchers.data ->> '$.BMDDTO.Taxation' AS taxation
       FROM items JOIN vouchers USING (VouID)
       WHERE ProductID = ?1 AND VoucherType = 'Purchase' AND CompanyID = ?2 AND NOT IsCancelled
         AND items.Qty > 0 AND items.Amount > 0
         AND (?3 <= 0 OR EXISTS (SELECT 1 FROM movements WHERE BillingID = items.BillingID AND BatchID = ?3))
       ORDER BY AccountID = ?4 DESC, VouDate DESC, VouID DESC LIMIT 1`,
    )
    .get(ProductID, place.CompanyID, BatchID, party);
  if (!line) return undefined;
  const row = storedRow(line.data) as Data;
  const { Qty, Conversion, Amount, DiscountAmount, SchemeAmount } = row;
  const tax = line.taxation === taxIncluded ? taxRateOf(row) : 0;
  const paid = (Amount - number(DiscountAmount) - number(SchemeAmount)) / (1 + tax / 100);
  const rate = paid / (Qty * (number(Conversion) || 1));
  // Older purchases have batches of several rates in one row, which tells their average.
  const own = (JSON.parse(String(line.batches ?? '[]')) as Data[]).filter(
    (batch) => batch.BillingID === line.BillingID,
  );
  const named = number(own.find((batch) => batch.BatchID === BatchID)?.PurchaseRate);
  const average = averageRate(own);
  return named && average ? (rate * named) / average : rate;
}
