import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../../src/app/kit/data.ts';
import { prepared } from '../../basics/database.ts';
import { sum } from '../record/sums-of-rows.ts';

/*
 * Credit and Debit Notes without goods, such as for a scratch, are papers of their own: only a person changes them. They lower what is
 * owed, but they are no money, and nobody gets money for them.
 */

/** Notes in a query. With GST they are journals. */
export const isNote = (voucher: string): string =>
  `(${voucher}.VoucherType IN ('Credit Note', 'Debit Note')
    OR ${voucher}.VoucherType = 'Journal' AND ${voucher}.GSTTrade IN ('Sale Return', 'Purchase Return'))`;

/** Those that are for no goods, or for those of a bill that is gone, is another party's, or comes to less than they took off. */
export const isFreeNote = (voucher: string): string =>
  `(${isNote(voucher)} AND NOT EXISTS (SELECT 1 FROM json_each(${voucher}.data, '$.DiscountList')
    JOIN vouchers AS bill ON bill.VouID = value ->> '$.RefVouID' AND bill.AccountID = ${voucher}.AccountID
      AND NOT bill.IsCancelled AND abs(bill.Amount) >= value ->> '$.Discount'))`;

/**
 * The notes that lower a bill: those that are for its goods, and what others have paid of it. They were set against it themselves, by an
 * adjustment, or over the counter. The order of the joins is fixed: a small book would make the database read all notes.
 */
export const notesOn = (database: DatabaseSync, bill: number, party: number): Data[] =>
  prepared(
    database,
    `SELECT note.VouID, VoucherType, FullNo, total(forGoods) AS forGoods, round(abs(total(part)), 2) AS Amount FROM (
       SELECT VouID, Credit - Debit AS part, 0 AS forGoods FROM bills WHERE RefVouID = ?1 AND AccountID = ?2
       UNION ALL SELECT RefVouID, Debit - Credit, 0 FROM bills WHERE VouID = ?1 AND +AccountID = ?2
       UNION ALL
       SELECT source.RefVouID, min(source.Debit, own.Credit) - min(source.Credit, own.Debit), 0
       FROM bills AS own CROSS JOIN vouchers AS adjustment USING (VouID)
         JOIN bills AS source ON source.VouID = own.VouID AND (source.Debit > 0) <> (own.Debit > 0)
       WHERE own.RefVouID = ?1 AND own.AccountID = ?2 AND adjustment.VoucherType = 'Reference Adjustment'
       UNION ALL SELECT VouID, 0, value ->> '$.Discount' FROM vouchers, json_each(data, '$.DiscountList')
       WHERE AccountID = ?2 AND data ->> '$.DiscountList' IS NOT NULL AND value ->> '$.RefVouID' = ?1
     ) AS given CROSS JOIN vouchers AS note USING (VouID)
     WHERE ${isNote('note')} AND NOT IsCancelled AND note.VouID <> ?1 GROUP BY note.VouID`,
  ).all(bill, party) as Data[];

/** How much of a bill was paid by notes that are not for its goods. */
export const paidByFreeNotes = (database: DatabaseSync, bill: number, party: number): number =>
  sum(
    notesOn(database, bill, party).filter(({ forGoods }) => !forGoods),
    'Amount',
  );
