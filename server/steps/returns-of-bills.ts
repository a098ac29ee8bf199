import type { DatabaseSync } from 'node:sqlite';
import type { Records } from './records.ts';

/**
 * What came back at the desk stood to the credit of its party, beside the bill of these goods. Where both are still open, it lowers the
 * bill now: nobody is asked to pay for goods that he has returned.
 */
export function returnsOfBills({ database }: Records): void {
  const named = database
    .prepare(
      `SELECT back.VouID AS id, bill.VouID AS bill, bill.AccountID, bill.FullNo,
         abs(sum(taken.TaxableAmount + taken.TaxAmount)) AS worth,
         count(*) = (SELECT count(*) FROM items WHERE items.VouID = back.VouID) AS isAll
       FROM items AS taken JOIN items AS sold ON sold.BillingID = taken.RefBillingID
         JOIN vouchers AS back ON back.VouID = taken.VouID JOIN vouchers AS bill ON bill.VouID = sold.VouID
       WHERE taken.RefBillingID > 0 AND bill.VoucherType IN ('Sale', 'Purchase') AND back.AccountID = bill.AccountID
         AND NOT back.IsCancelled
       GROUP BY back.VouID, bill.VouID ORDER BY back.VouID, bill.VouID`,
    )
    .all();
  for (const { id, bill, AccountID, FullNo, worth, isAll } of named) {
    const [credit, debt] = [id, bill].map((voucher) => openIn(database, Number(voucher), Number(AccountID)));
    // Whole rupees are credited: where all is of one bill, so is what it was rounded by.
    const most = Math.min(Math.abs(credit), Math.abs(debt), isAll ? Infinity : Number(worth));
    if (credit * debt < 0) move(database, Number(id), Number(bill), String(FullNo), Math.sign(credit) * most);
  }
  // Once for all: this reads the bills of ten years.
  database.exec('DELETE FROM bills WHERE Debit = 0 AND Credit = 0');
}

const openIn = (database: DatabaseSync, bill: number, account: number): number =>
  Number(
    database
      .prepare('SELECT round(total(Debit - Credit), 2) AS open FROM bills WHERE RefVouID = ? AND AccountID = ?')
      .get(bill, account)!.open,
  );

/** So much of what a return holds open by itself goes to a bill. */
function move(database: DatabaseSync, id: number, bill: number, name: string, part: number): void {
  const rows = database
    .prepare('SELECT BillID, Debit - Credit AS amount FROM bills WHERE VouID = ?1 AND RefVouID = ?1 ORDER BY BillID')
    .all(id);
  const insert = database.prepare(
    `INSERT INTO bills (VouID, AccountID, RefType, RefNo, RefVouID, VouDate, DueDate, Debit, Credit)
     SELECT VouID, AccountID, 'AR', ?2, ?3, VouDate, DueDate, max(0, ?4), max(0, -?4) FROM bills WHERE BillID = ?1`,
  );
  const lessen = database.prepare(
    'UPDATE bills SET Debit = max(0, round(Debit - ?2, 2)), Credit = max(0, round(Credit - ?2, 2)) WHERE BillID = ?1',
  );
  let left = Math.abs(part);
  for (const { BillID, amount } of rows) {
    const taken = Math.round(Math.min(left, Number(amount) * part > 0 ? Math.abs(Number(amount)) : 0) * 100) / 100;
    if (!taken) continue;
    insert.run(BillID, name, bill, Math.sign(part) * taken);
    lessen.run(BillID, taken);
    left -= taken;
  }
}
