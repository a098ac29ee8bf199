import type { DatabaseSync } from 'node:sqlite';
import type { Records } from './records.ts';

/** What a voucher says of a bill: with more than 0 its party owes more. */
interface Claim {
  BillID: number;
  VouID: number;
  AccountID: number;
  amount: number;
}

/** Some claims, the last ones first. `data` is that of their vouchers. */
const claims = (database: DatabaseSync, condition: string, ...values: number[]): Claim[] =>
  database
    .prepare(
      `SELECT BillID, bills.VouID, bills.AccountID, round(Debit - Credit, 2) AS amount
       FROM bills JOIN vouchers USING (VouID) WHERE ${condition} ORDER BY BillID DESC`,
    )
    .all(...values) as unknown as Claim[];

function lessen(database: DatabaseSync, claim: Claim, part: number): void {
  claim.amount = Math.round((claim.amount - part) * 100) / 100;
  const { BillID, amount } = claim;
  database.prepare('UPDATE bills SET Debit = max(0, ?2), Credit = max(0, -?2) WHERE BillID = ?1').run(BillID, amount);
}

/** The bills that vouchers of some kind have of their own, as far as nobody has paid any of them since. */
const ownBills = (database: DatabaseSync, kind: string): Claim[] =>
  claims(
    database,
    `${kind} AND RefVouID = bills.VouID AND NOT EXISTS (
       SELECT 1 FROM bills AS paid WHERE paid.RefVouID = bills.VouID AND paid.VouID <> bills.VouID)`,
  );

/**
 * An adjustment moves money from one bill to another. When one of them went or became smaller, it kept the rest as a bill of its
 * own: an invoice stayed paid with a cheque that had come back, and its customer owed a journal. Now both sides give way.
 */
export function freedAdjustments({ database }: Records): void {
  // What an adjustment has of a cheque that came back is gone. The return had not found it there, and became a bill.
  for (const back of ownBills(database, "data ->> '$.TDTO.IsChequeReturn'")) {
    const [cheque] = database
      .prepare(
        `SELECT cheque.VouID, cheque.FullNo FROM vouchers AS back
         JOIN vouchers AS cheque ON cheque.VouID = back.data ->> '$.TDTO.ReferenceVouID' WHERE back.VouID = ?`,
      )
      .all(back.VouID);
    const adjusted = "VoucherType = 'Reference Adjustment' AND RefVouID = ? AND bills.AccountID = ?";
    for (const claim of cheque ? claims(database, adjusted, Number(cheque.VouID), back.AccountID) : []) {
      if (claim.amount * back.amount <= 0 || Math.abs(claim.amount) > Math.abs(back.amount)) continue;
      lessen(database, back, claim.amount);
      database
        .prepare(
          `INSERT INTO bills (VouID, AccountID, RefType, RefNo, RefVouID, VouDate, DueDate, Debit, Credit)
           SELECT VouID, AccountID, 'AR', ?2, ?3, VouDate, DueDate, max(0, ?4), max(0, -?4) FROM bills WHERE BillID = ?1`,
        )
        .run(back.BillID, cheque.FullNo, cheque.VouID, claim.amount);
      database.prepare('UPDATE bills SET RefVouID = VouID WHERE BillID = ?').run(claim.BillID);
    }
  }
  for (const own of ownBills(database, "VoucherType = 'Reference Adjustment'"))
    for (const other of claims(database, 'bills.VouID = ? AND bills.AccountID = ?', own.VouID, own.AccountID)) {
      if (own.amount * other.amount >= 0) continue;
      const part = Math.sign(own.amount) * Math.min(Math.abs(own.amount), Math.abs(other.amount));
      lessen(database, own, part);
      lessen(database, other, -part);
    }
  database.exec('DELETE FROM bills WHERE Debit = 0 AND Credit = 0');
}
