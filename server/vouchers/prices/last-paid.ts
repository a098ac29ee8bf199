import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { taxIncluded } from '../../masters/parties/gst-party.ts';
import { averageRate } from '../batches/batches-of-rows.ts';
import { takenOff } from '../earlier/foot-discounts.ts';
import { currencyOf, fromBooks } from '../record/currency.ts';
import { storedRow } from '../record/stored-rows.ts';
import { taxFactor, taxRateOf } from '../record/sums-of-rows.ts';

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

/**
 * Where to look for what was sold. A customer has few bills, while an article may have been sold a hundred thousand times: the
 * database would read all of these to find that he never bought it.
 */
const ofCustomer = `vouchers INDEXED BY vouchers_by_party CROSS JOIN movements INDEXED BY movements_by_voucher USING (VouID)
  CROSS JOIN items USING (BillingID)`;
const ofAnybody = `movements CROSS JOIN items USING (BillingID) CROSS JOIN vouchers ON vouchers.VouID = movements.VouID`;

/**
 * What a customer paid for a piece the last time, without tax: this one, if he has a name and bought any, else whoever it was.
 * Undefined for goods that nobody bought. Of those in batches only the same batch counts.
 */
function soldFor(context: Context, party: number, { ProductID, BatchID }: Data): number | undefined {
  const { database, place, store } = context;
  const goods = [place.CompanyID, number(ProductID), Math.max(0, number(BatchID))];
  const last = (sales: string, buyer = 0) =>
    database
      .prepare(
        `SELECT movements.VouID, items.TaxableAmount
             / ((items.Qty + coalesce(items.data ->> '$.Free', 0)) * coalesce(items.data ->> '$.Conversion', 1)) AS price
         FROM ${sales}
         WHERE movements.CompanyID = ? AND movements.ProductID = ? AND BatchID = ? AND VoucherType = 'Sale' AND Owned < 0
           AND items.Qty > 0 AND items.TaxableAmount > 0 ${buyer ? 'AND AccountID = ?' : ''}
         ORDER BY movements.VouDate DESC, movements.VouID DESC LIMIT 1`,
      )
      .get(...goods, ...(buyer ? [buyer] : []));
  const isNamed = party && party !== defaultLedgers(store).Cash;
  const row = (isNamed && last(ofCustomer, party)) || last(ofAnybody);
  if (!row) return undefined;
  const off = [...takenOff(context, Number(row.VouID)).values()].reduce((sum, part) => sum + part, 0);
  return Number(row.price) * Math.max(0, 1 - off);
}

/** What discounts on the whole bill leave of each of its rows. */
export const keptOf = ({ CDRate, SPDRate }: Data = {}): number =>
  (1 - number(CDRate) / 100) * (1 - number(SPDRate) / 100) || 1;

/**
 * What changes in the row of goods that come back without their bill: they are worth today's price, which it has, or what they
 * were last sold for, whichever is less. Else whoever buys in a week of low prices could bring everything back after it, and earn.
 */
export function refunded(context: Context, state: Data, row: Data): Data {
  const sold = soldFor(context, number(state.AMDto?.AccountID), row);
  if (sold === undefined) return {};
  const isInclusive = state.BMDDTO?.Taxation === taxIncluded;
  const tax = isInclusive ? taxFactor(row) : 1;
  const pieces = number(row.Conversion) || 1;
  const inCurrency = fromBooks(context.store, sold * tax * pieces, currencyOf(context.store, state.TDTO));
  // Discounts on this bill take something off the row once more.
  const paid = roundTo(inCurrency / keptOf(state.BMDTO), 4);
  const today = number(row.Rate) * (1 - number(row.DiscountRate) / 100) * (1 - number(row.SchemeRate) / 100);
  return paid < today ? { Rate: paid, DiscountRate: 0, SchemeRate: 0 } : {};
}
