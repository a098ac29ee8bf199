import type { Data } from '../../src/app/kit/data.ts';
import type { Context } from '../context.ts';
import { number } from '../values.ts';
import { storedRow } from './row-texts.ts';

/**
 * What one of the product's first unit was bought at, after the discounts of its row: the last time that this supplier sold it,
 * else anybody. 0 where nobody has. Of goods in batches, the purchase that brought the batch tells it.
 */
export function boughtAt({ database, place }: Context, party: number, { ProductID }: Data, batch?: Data): number {
  const line = database
    .prepare(
      `SELECT items.data FROM items JOIN vouchers USING (VouID)
       WHERE ProductID = ?1 AND VoucherType = 'Purchase' AND CompanyID = ?2 AND NOT IsCancelled AND items.Qty > 0
         AND (?3 <= 0 OR EXISTS (SELECT 1 FROM movements WHERE BillingID = items.BillingID AND BatchID = ?3))
       ORDER BY AccountID = ?4 DESC, VouDate DESC, VouID DESC LIMIT 1`,
    )
    .get(ProductID, place.CompanyID, number(batch?.BatchID), party);
  if (!line) return 0;
  const { Qty, Conversion, Amount, DiscountAmount, SchemeAmount } = storedRow(line.data);
  const paid = number(Amount) - number(DiscountAmount) - number(SchemeAmount);
  return paid / (Qty * (number(Conversion) || 1));
}
