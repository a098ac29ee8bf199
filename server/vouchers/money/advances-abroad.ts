import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { sum } from '../record/sums-of-rows.ts';
import { behind } from './advances.ts';
import { howPaid } from './how-paid.ts';

/*
 * Whoever has paid 3,000 dollars with his order has paid 3,000 dollars of its bills, whatever a dollar is worth by then. So papers and
 * screens tell it. The books count in the company's money alone: what the rates differ by stays there until somebody books it.
 */

/** The receipts of what came in advance with the orders behind some lines (`?1`) in a currency (`?2`), and what that was worth. */
const received = `${behind}, received AS (
  SELECT receipt.VouID, receipt.Amount, receipt.Amount / (source.data ->> '$.TDTO.ForexRate') AS own
  FROM sources JOIN vouchers AS source ON source.VouID = id JOIN vouchers AS receipt ON receipt.SourceVouID = id
  WHERE receipt.VoucherType = 'Receipt' AND source.data ->> '$.TDTO.CurrencyID' = ?2)`;

/**
 * How much of such an advance each bill has taken, the oldest first, and what is left of it: in its currency. `except` is a bill that
 * does not count. Undefined where nothing came in that currency.
 */
function takenAhead(
  database: DatabaseSync,
  lines: readonly number[],
  CurrencyID: number,
  except = 0,
): { taken: Map<number, number>; left: number } | undefined {
  const ids = JSON.stringify(lines);
  const all = prepared(database, `${received} SELECT sum(Amount) AS booked, sum(own) AS own FROM received`);
  const { booked, own } = all.get(ids, CurrencyID) as Data;
  if (!own) return undefined;
  const takers = prepared(
    database,
    `${received}, takers (id) AS (
       SELECT id FROM sources UNION SELECT taker.VouID FROM takers JOIN items ON items.VouID = takers.id
         JOIN items AS taker ON taker.RefBillingID = items.BillingID AND taker.Qty > 0)
     SELECT VouID, data ->> '$.TDTO.CurrencyID' AS currency, data ->> '$.TDTO.ForexRate' AS rate,
       (SELECT sum(Debit - Credit) FROM bills
        WHERE bills.VouID = vouchers.VouID AND RefVouID IN (SELECT VouID FROM received)) AS part
     FROM vouchers WHERE VouID <> ?3 AND VouID NOT IN (SELECT VouID FROM received) AND VouID IN (
       SELECT id FROM takers UNION SELECT VouID FROM bills WHERE RefVouID IN (SELECT VouID FROM received))
     ORDER BY VouID`,
  ).all(ids, CurrencyID, except) as Data[];
  const paid = howPaid(
    database,
    takers.map(({ VouID }) => VouID),
  );
  const taken = new Map<number, number>();
  let left = roundTo(own, 2);
  for (const { VouID, currency, rate, part } of takers) {
    const { advance, credit } = paid.get(VouID)!;
    const due = currency === CurrencyID && advance > 0 ? (advance + credit) / rate : (number(part) * own) / booked;
    taken.set(VouID, roundTo(Math.min(left, due), 2));
    left = roundTo(left - taken.get(VouID)!, 2);
  }
  return { taken, left };
}

/** What an advance has paid of a bill, and what its party still owed after it was saved, in the currency of the bill. */
export function paidAhead(database: DatabaseSync, bill: number): { advance: number; left: number } {
  const { advance, credit } = howPaid(database, [bill]).get(bill)!;
  const { currency, rate, lines } = prepared(
    database,
    `SELECT data ->> '$.TDTO.CurrencyID' AS currency, coalesce(data ->> '$.TDTO.ForexRate', 1) AS rate,
       (SELECT json_group_array(RefBillingID) FROM items WHERE VouID = ?1 AND RefBillingID > 0) AS lines
     FROM vouchers WHERE VouID = ?1`,
  ).get(bill) as Data;
  const inBooks = { advance: roundTo(advance / rate, 2), left: roundTo(credit / rate, 2) };
  const taken = rate !== 1 && advance > 0 && takenAhead(database, JSON.parse(lines), currency)?.taken.get(bill);
  return taken ? { advance: taken, left: roundTo((advance + credit) / rate - taken, 2) } : inBooks;
}

/** Receipts of an advance with what is `open` of them in the currency of the bill that takes them next, in place of the company's. */
export function openAhead(
  database: DatabaseSync,
  lines: readonly number[],
  receipts: readonly Data[],
  { CurrencyID, ForexRate, except }: { CurrencyID: number; ForexRate: number; except?: number },
): Data[] {
  const ahead = ForexRate === 1 ? undefined : takenAhead(database, lines, CurrencyID, except);
  const share = ahead ? ahead.left / sum(receipts, 'open') : 1 / ForexRate;
  return receipts.map((receipt) => ({ ...receipt, open: roundTo(receipt.open * share, 2) }));
}
