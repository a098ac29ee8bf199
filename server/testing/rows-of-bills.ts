import type { DatabaseSync } from 'node:sqlite';
import { Records } from '../steps/records.ts';

/** What a voucher says of a bill, above zero where the party owes it. */
export type BillRow = [voucher: number, bill: number, amount: number];

/** Rows as texts, so that their order does not count. */
export const inAnyOrder = (rows: readonly (readonly unknown[])[]): string[] => rows.map((row) => row.join()).sort();

/** What a step makes of the rows of bills that an older book holds. */
export function billsAfter(book: DatabaseSync, step: (records: Records) => void, stored: readonly BillRow[]): string[] {
  const insert = book.prepare(
    `INSERT INTO bills (VouID, AccountID, RefType, RefNo, RefVouID, VouDate, DueDate, Debit, Credit)
     VALUES (?1, 101, 'AR', '', ?2, '', '', max(0, ?3), max(0, -?3))`,
  );
  for (const row of stored) insert.run(...row);
  step(new Records(book));
  const rows = book.prepare('SELECT VouID, RefVouID, Debit - Credit AS amount FROM bills').all();
  return inAnyOrder(rows.map((row) => Object.values(row)));
}
