import { isReturn, voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { joinFirst } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { advancesLeft } from '../money/advances.ts';
import { itemsOf } from '../record/stored-rows.ts';
import { stored } from '../record/stored-vouchers.ts';
import { linesToBill } from './open-lines.ts';
import { isStranger } from './sold-lines.ts';

/**
 * Documents whose goods have been forgotten in a bill, or left out of it on purpose, by name. `takenOut` are lines of notes that were in
 * the bill before.
 *
 * The goods of a note have moved already, and the next bill offers them. Named are notes up to the last one that the bill has taken
 * over, since later ones wait for the next bill; and notes of goods that the bill has from elsewhere, since somebody typed them or took
 * them from an order. An order is named if its goods were typed, and the bill lacks what was paid for them in advance.
 */
export function documentsLeftOpen(context: Context, VouID: number, takenOut: readonly unknown[]): string {
  const { kind, AccountID, VouDate } = stored(context, VouID);
  const { takesFrom } = kind;
  if (!kind.ledger || isReturn(kind) || !takesFrom || !AccountID || isStranger(context, AccountID)) return '';
  const open = linesToBill(context, takesFrom, AccountID);
  if (!open.length) return '';
  const notes = takesFrom.filter((type) => Object.values(voucherKinds).some((own) => own.type === type && own.stock));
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
  const productsOf = (own: readonly BDDTO[]) => new Set(own.map(({ ProductID }) => ProductID));
  const fromElsewhere = productsOf(rows.filter((row) => !ofNotes.has(number(row.RefBillingID))));
  const typed = productsOf(rows.filter((row) => !number(row.RefBillingID)));
  const advances = advancesLeft(
    context.database,
    open.map((line) => line.VouID),
  );
  const left = open.filter((line) =>
    notes.some((type) => type === line.VoucherType)
      ? line.VouDate <= last || (fromElsewhere.has(line.ProductID) && line.VouDate <= VouDate)
      : typed.has(line.ProductID) && advances.get(line.VouID),
  );
  const names = left.map(
    ({ VoucherTypeID, FullNo }) => `${context.store.get('VoucherType', VoucherTypeID)?.VoucherName} ${FullNo}`,
  );
  return joinFirst([...new Set(names)], 3);
}
