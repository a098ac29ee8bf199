import type { VoucherType } from '../../../src/app/core/constants/vocabulary.ts';
import { isReturn, voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { joinFirst } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { isStranger } from '../../masters/business/program-ledgers.ts';
import { advancesLeft } from '../money/advances.ts';
import { itemsOf } from '../record/stored-rows.ts';
import { stored } from '../record/stored-vouchers.ts';
import type { StoredVoucher } from '../record/voucher.ts';
import { linesToBill, type OpenRow } from './open-lines.ts';

/**
 * Documents whose goods have been forgotten in a bill, or left out of it on purpose, by name. `takenOut` are lines of notes that were in
 * the bill before.
 */
export function documentsLeftOpen(context: Context, VouID: number, takenOut: readonly unknown[]): string {
  const bill = stored(context, VouID);
  const { kind, AccountID } = bill;
  if (!kind.ledger || isReturn(kind) || !kind.takesFrom || !AccountID || isStranger(context.store, AccountID))
    return '';
  const rows = itemsOf(context, VouID);
  const left = [...notesLeft(context, bill, rows, takenOut), ...ordersWithMoney(context, bill, rows)];
  const names = left.map(
    ({ VoucherTypeID, FullNo }) => `${context.store.get('VoucherType', VoucherTypeID)?.VoucherName} ${FullNo}`,
  );
  return joinFirst([...new Set(names)], 3);
}

const productsOf = (rows: readonly BDDTO[]) => new Set(rows.map(({ ProductID }) => ProductID));

/** Whether the goods of such a document have moved already. */
const isNote = (type: VoucherType): boolean =>
  Object.values(voucherKinds).some((kind) => kind.type === type && kind.stock);

/**
 * The goods of a note have moved already, and the next bill offers them. Left are notes up to the last one that the bill has taken over,
 * since later ones wait for the next bill; and notes of goods that the bill has from elsewhere, since somebody typed them or took them
 * from an order.
 */
function notesLeft(
  context: Context,
  { kind, AccountID, VouDate }: StoredVoucher,
  rows: readonly BDDTO[],
  takenOut: readonly unknown[],
): OpenRow[] {
  const notes = kind.takesFrom!.filter(isNote);
  const open = linesToBill(context, notes, AccountID);
  if (!open.length) return [];
  const lines = [...rows.map(({ RefBillingID }) => RefBillingID), ...takenOut].map(number);
  const taken = prepared(
    context.database,
    `SELECT BillingID, VouDate FROM items JOIN vouchers USING (VouID)
     WHERE BillingID IN (SELECT value FROM json_each(?)) AND AccountID = ?
       AND VoucherType IN (SELECT value FROM json_each(?)) ORDER BY VouDate`,
  ).all(JSON.stringify(lines), AccountID, JSON.stringify(notes));
  const last = String(taken.at(-1)?.VouDate ?? '');
  const ofNotes = new Set(taken.map(({ BillingID }) => BillingID));
  const fromElsewhere = productsOf(rows.filter((row) => !ofNotes.has(number(row.RefBillingID))));
  return open.filter((line) => line.VouDate <= last || (fromElsewhere.has(line.ProductID) && line.VouDate <= VouDate));
}

/** Orders whose goods somebody has typed into a bill, so that it lacks what was paid for them in advance. */
function ordersWithMoney(
  context: Context,
  { kind, AccountID, VouDate }: StoredVoucher,
  rows: readonly BDDTO[],
): OpenRow[] {
  const typed = productsOf(rows.filter((row) => !number(row.RefBillingID)));
  if (!typed.size) return [];
  const orders = kind.takesFrom!.filter((type) => !isNote(type));
  const open = linesToBill(context, orders, AccountID).filter(
    (line) => typed.has(line.ProductID) && line.VouDate <= VouDate,
  );
  const advances = advancesLeft(
    context.database,
    open.map((line) => line.VouID),
  );
  return open.filter((line) => advances.get(line.VouID));
}
