import { isReturn, voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import { joinFirst } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { itemsOf } from '../record/stored-rows.ts';
import { stored } from '../record/stored-vouchers.ts';
import { linesToBill } from './open-lines.ts';
import { isStranger } from './sold-lines.ts';

/**
 * The notes whose goods have been forgotten in a bill, or left out of it on purpose: they have moved already, and the next bill offers
 * them. These are notes up to the last one that the bill has taken over, since later ones wait for the next bill; and notes of goods
 * that the bill has from elsewhere, since somebody typed them or took them from an order. `takenOut` are lines of notes that were in
 * the bill before.
 */
export function leftInNotes(context: Context, VouID: number, takenOut: readonly unknown[]): string {
  const { kind, AccountID, VouDate } = stored(context, VouID);
  const notes = (kind.takesFrom ?? []).filter((type) =>
    Object.values(voucherKinds).some((own) => own.type === type && own.stock),
  );
  if (!kind.ledger || isReturn(kind) || !notes.length || !AccountID || isStranger(context, AccountID)) return '';
  const open = linesToBill(context, notes, AccountID);
  if (!open.length) return '';
  const rows = itemsOf(context, VouID);
  const lines = [...rows.map(({ RefBillingID }) => RefBillingID), ...takenOut].map(number);
  const taken = prepared(
    context.database,
    `SELECT BillingID, VouDate FROM items JOIN vouchers USING (VouID)
     WHERE BillingID IN (SELECT value FROM json_each(?)) AND AccountID = ?
       AND VoucherType IN (SELECT value FROM json_each(?)) ORDER BY VouDate`,
  ).all(JSON.stringify(lines), AccountID, JSON.stringify(notes));
  const last = String(taken.at(-1)?.VouDate ?? '');
  const ofNotes = new Set(taken.map(({ BillingID }) => BillingID));
  const fromElsewhere = new Set(
    rows.filter((row) => !ofNotes.has(number(row.RefBillingID))).map(({ ProductID }) => ProductID),
  );
  const left = open.filter(
    (line) => line.VouDate <= last || (fromElsewhere.has(line.ProductID) && line.VouDate <= VouDate),
  );
  const names = left.map(
    ({ VoucherTypeID, FullNo }) => `${context.store.get('VoucherType', VoucherTypeID)?.VoucherName} ${FullNo}`,
  );
  return joinFirst([...new Set(names)], 3);
}
