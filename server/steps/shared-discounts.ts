import type { DatabaseSync, SQLOutputValue } from 'node:sqlite';
import type { Records } from './records.ts';

type Row = Record<string, SQLOutputValue>;

const rounded = (amount: number): number => Math.round(amount * 100) / 100;

/**
 * Receipts and payments keep what they let their party off, by bill. Where that was on the whole, it was so far reckoned anew from
 * whatever the party had on its account, and later papers moved it from one bill to another.
 */
export function sharedDiscounts({ database }: Records): void {
  const letOff = database
    .prepare(
      `SELECT VouID, AccountID, CompanyID, data ->> '$.OutstandingList' AS named, round(data ->> '$.TDTO.Discount' -
         (SELECT total(value ->> '$.Discount') - total(value ->> '$.Excess') FROM json_each(data, '$.OutstandingList')), 2) AS whole
       FROM vouchers
       WHERE VoucherType IN ('Receipt', 'Payment') AND NOT IsCancelled AND data ->> '$.TDTO.Discount' > 0
         AND EXISTS (SELECT 1 FROM postings WHERE postings.VouID = vouchers.VouID)`,
    )
    .all();
  const write = database.prepare(
    "UPDATE vouchers SET data = json_set(data, '$.DiscountList', json(?)) WHERE VouID = ?",
  );
  for (const own of Map.groupBy(letOff, ({ AccountID, CompanyID }) => `${AccountID} ${CompanyID}`).values()) {
    const papers = own.some(({ whole }) => Number(whole) > 0) ? sideBySide(database, own[0]) : [];
    for (const { VouID, named, whole } of own) {
      // The discount of the whole may have been lowered after the bills were chosen.
      let over = Math.max(0, -Number(whole));
      const given = ((JSON.parse(String(named ?? '[]')) ?? []) as Row[])
        .filter(({ Discount }) => Number(Discount) > 0)
        .map(({ RefVouID, Discount }) => {
          const less = Math.min(over, Number(Discount));
          over = rounded(over - less);
          return { RefVouID, Discount: rounded(Number(Discount) - less) };
        });
      const shared = Number(whole) > 0 ? shares(papers, Number(VouID), Number(whole)) : [];
      write.run(JSON.stringify([...given, ...shared]), VouID);
    }
  }
  database.exec(`
    CREATE INDEX discounts_of_parties ON vouchers (AccountID) WHERE data ->> '$.DiscountList' IS NOT NULL;
  `);
}

/** A paper of a party, and its place among all that its side of the ledger comes to. */
interface Paper {
  VouID: number;
  isDebit: boolean;
  from: number;
  until: number;
}

/** All that a party was debited and credited with, in order: what lies side by side settles each other. */
function sideBySide(database: DatabaseSync, { AccountID, CompanyID }: Row): Paper[] {
  const rows = database
    .prepare(
      `SELECT VouID, sum(Debit - Credit) AS owed FROM postings JOIN vouchers USING (VouID)
       WHERE postings.AccountID = ?1 AND postings.CompanyID = ?2 AND NOT coalesce(data ->> '$.TDTO.IsChequeReturn', 0)
         AND NOT EXISTS (SELECT 1 FROM vouchers AS back
           WHERE back.data ->> '$.TDTO.ReferenceVouID' = +postings.VouID AND back.data ->> '$.TDTO.IsChequeReturn' AND NOT back.IsCancelled)
       GROUP BY VouID ORDER BY postings.VouDate, VouID`,
    )
    .all(AccountID, CompanyID);
  const ends = { debits: 0, credits: 0 };
  return rows.map(({ VouID, owed }) => {
    const side = Number(owed) > 0 ? 'debits' : 'credits';
    const from = ends[side];
    ends[side] += Math.abs(Number(owed));
    return { VouID: Number(VouID), isDebit: side === 'debits', from, until: ends[side] };
  });
}

function shares(papers: readonly Paper[], money: number, whole: number): { RefVouID: number; Discount: number }[] {
  const own = papers.find(({ VouID }) => VouID === money);
  if (!own) return [];
  const met = papers.flatMap(({ VouID, isDebit, from, until }) => {
    const part = isDebit === own.isDebit ? 0 : Math.min(own.until, until) - Math.max(own.from, from);
    return part > 0.005 ? { RefVouID: VouID, part } : [];
  });
  let [left, worth] = [whole, met.reduce((sum, { part }) => sum + part, 0)];
  return met.map(({ RefVouID, part }) => {
    const Discount = rounded((left * part) / worth);
    [left, worth] = [rounded(left - Discount), worth - part];
    return { RefVouID, Discount };
  });
}
