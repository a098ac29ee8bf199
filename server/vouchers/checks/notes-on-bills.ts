import { amountText, roundTo } from '../../../src/app/kit/numbers.ts';
import { askFirst, type Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { notesOn } from '../money/notes.ts';
import { rowsBack } from '../money/paid-of-goods-back.ts';
import { cameBack, worthOfBill } from '../money/returns-and-exchanges.ts';
import { sum } from '../record/sums-of-rows.ts';
import type { Voucher, VoucherBefore } from '../record/voucher.ts';

/**
 * A note with GST has lowered the price and the tax of some goods, and these come back at the whole price. Only the person can lower the
 * rates of his return, so he reads what was taken off already. What is left of the note stands on account.
 */
export function askAboutNotes({ kind, items, AccountID }: Voucher, context: Context, before?: VoucherBefore): void {
  const { database } = context;
  const back = kind.ledger && kind.rows === 'items' ? rowsBack(kind, items) : [];
  if (!back.length || (before && sum(rowsBack(kind, before.items), 'NetAmount') === sum(back, 'NetAmount'))) return;
  const billOfRow = prepared(database, 'SELECT VouID FROM items WHERE BillingID = ?');
  const bills = Map.groupBy(back, (row) => number(billOfRow.get(number(row.RefBillingID))?.VouID));
  for (const [bill, rows] of bills) {
    const notes = bill ? notesOn(database, bill, AccountID).filter(({ VoucherType }) => VoucherType === 'Journal') : [];
    const gone = Math.abs(sum(rows, 'NetAmount')) + sum(cameBack(database, bill, before?.VouID), 'worth');
    const tooMuch = roundTo(gone + sum(notes, 'Amount') - worthOfBill(database, bill), 2);
    if (!notes.length || tooMuch < 1) continue;
    const { VoucherType, FullNo } = prepared(database, 'SELECT VoucherType, FullNo FROM vouchers WHERE VouID = ?').get(
      bill,
    )!;
    const told = notes.map(
      (note) => `GST Note ${note.FullNo} took ${amountText(note.Amount)} off ${VoucherType} ${FullNo} already.`,
    );
    askFirst(
      context,
      `${told.join(' ')} These goods come back at their whole price. Lower their rate, or ${amountText(tooMuch)} stays on the account.`,
    );
  }
}
