import type { Data } from '../../src/app/kit/data.ts';
import type { Context } from '../context.ts';
import { number } from '../values.ts';
import { storedRow } from './row-texts.ts';

/** What somebody was paid for goods. */
interface Bought {
  /** The rate of one in the product's first unit, and the part of it that the discounts of its row have left. */
  Rate: number;
  part: number;
}

/**
 * How a product was bought the last time, from this supplier if he has sold any, else from anybody. Undefined where nobody has.
 * Of goods in batches, the purchase that brought the batch tells it.
 */
export function boughtAt(
  { database, place }: Context,
  party: number,
  ProductID: number,
  BatchID = 0,
): Bought | undefined {
  const line = database
    .prepare(
      `SELECT items.data FROM items JOIN vouchers USING (VouID)
       WHERE ProductID = ?1 AND VoucherType = 'Purchase' AND CompanyID = ?2 AND NOT IsCancelled
         AND items.Qty > 0 AND items.Amount > 0
         AND (?3 <= 0 OR EXISTS (SELECT 1 FROM movements WHERE BillingID = items.BillingID AND BatchID = ?3))
       ORDER BY AccountID = ?4 DESC, VouDate DESC, VouID DESC LIMIT 1`,
    )
    .get(ProductID, place.CompanyID, BatchID, party);
  if (!line) return undefined;
  const { Qty, Conversion, Amount, DiscountAmount, SchemeAmount } = storedRow(line.data) as Data;
  const off = number(DiscountAmount) + number(SchemeAmount);
  return { Rate: Amount / (Qty * (number(Conversion) || 1)), part: 1 - off / Amount };
}
