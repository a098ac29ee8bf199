import { isReturn, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { countOf, sum } from '../record/sums-of-rows.ts';
import { openLine, piecesFor } from './open-lines.ts';
import { leftBeside } from './sold-lines.ts';

/** A line of an earlier document, with how much of it is open, and how many of its free pieces. */
interface LineWithFree {
  row: BDDTO;
  Pending: number;
  PendingFree: number;
}

/**
 * How many free pieces come along with so much of a line. They are given once: each part brings the whole ones that are due by then, and
 * the last part what is left of them.
 */
export function freeWith({ row, Pending, PendingFree }: LineWithFree, quantity: number): number {
  const rest = Pending - quantity;
  if (rest <= 0) return PendingFree;
  const ofRest = (number(row.Free) * rest) / (number(row.Qty) || 1);
  return Math.max(0, Math.floor(roundTo(PendingFree - ofRest, 4)));
}

/** A line with what is left of it beside the rows that take from it in the voucher in hand. */
export function besideRows<Line extends LineWithFree>(line: Line, rows: readonly BDDTO[]): Line {
  const { row } = line;
  const here = rows.filter(({ RefBillingID }) => RefBillingID === row.BillingID);
  const free = here.reduce((all, own) => all + Math.abs(number(own.Free)) * piecesFor(own, row), 0);
  return {
    ...line,
    Pending: leftBeside(line.Pending, row, here),
    PendingFree: Math.max(0, roundTo(line.PendingFree - free, 4)),
  };
}

/** The rows with nothing but free pieces below a line. Those above all others belong to the first. */
const freeBelow = `
  SELECT free.BillingID FROM items AS sold JOIN items AS free USING (VouID)
  WHERE sold.BillingID = ? AND NOT free.Qty AND sold.BillingID = (
    SELECT BillingID FROM items WHERE VouID = free.VouID AND Qty ORDER BY SNo > free.SNo, abs(SNo - free.SNo) LIMIT 1)
  ORDER BY free.SNo`;

/**
 * The lines that somebody takes from earlier documents, with what comes along unasked: goods that were free there, in rows of their own.
 * They leave with the row above them as if they stood in it, and come back once all of that is back. `rows` are those of the voucher in
 * hand, and `except` is its id.
 */
export function withFreeBelow(
  context: Context,
  kind: VoucherKind,
  asked: readonly Data[],
  rows: readonly BDDTO[],
  except: number,
): Data[] {
  const below = prepared(context.database, freeBelow);
  const open = (id: number) => besideRows(openLine(context, id, except), rows);
  const lines = Map.groupBy(asked, ({ BillingID }) => number(BillingID));
  return [...lines].flatMap(([id, own]) => {
    const quantity = sum(own, 'ImportQty', 4);
    const free = below.all(id).flatMap((line) => {
      const BillingID = number(line.BillingID);
      if (lines.has(BillingID)) return [];
      const [sold, given] = [open(id), open(BillingID)];
      if (isReturn(kind) && quantity < sold.Pending) return [];
      const row = { Qty: sold.row.Qty, Free: countOf(given.row) };
      const ImportQty = freeWith({ row, Pending: sold.Pending, PendingFree: given.Pending }, quantity);
      return ImportQty > 0 ? [{ BillingID, ImportQty }] : [];
    });
    return [...own, ...free];
  });
}
