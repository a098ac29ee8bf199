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

/**
 * How many of them come back with so much of it: the whole ones of this part alone, and with the last part all that are left. Whoever
 * brings one damaged piece after another brings no free piece with the tenth.
 */
export const freeBackWith = ({ row, Pending, PendingFree }: LineWithFree, quantity: number): number =>
  quantity >= Pending
    ? PendingFree
    : Math.min(PendingFree, Math.floor(roundTo((number(row.Free) * quantity) / (number(row.Qty) || 1), 4)));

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

/**
 * The rows with nothing but free pieces in the documents of some lines, by the line above them. Those above all others belong to the
 * first.
 */
function freeBelow({ database }: Context, lines: Iterable<number>): Map<number, Data[]> {
  const rows: Data[] = prepared(
    database,
    `SELECT VouID, BillingID, SNo, Qty FROM items
     WHERE VouID IN (SELECT VouID FROM items WHERE BillingID IN (SELECT value FROM json_each(?))) ORDER BY SNo`,
  ).all(JSON.stringify([...lines]));
  const sold = Map.groupBy(
    rows.filter(({ Qty }) => Qty),
    ({ VouID }) => VouID,
  );
  const free = rows.filter(({ Qty }) => !Qty);
  return Map.groupBy(free, ({ VouID, SNo }) => {
    const own = sold.get(VouID) ?? [];
    return (own.findLast((line) => line.SNo < SNo) ?? own[0])?.BillingID;
  });
}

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
  const open = (id: number) => besideRows(openLine(context, id, except), rows);
  const lines = Map.groupBy(asked, ({ BillingID }) => number(BillingID));
  const below = freeBelow(context, lines.keys());
  return [...lines].flatMap(([id, own]) => {
    const quantity = sum(own, 'ImportQty', 4);
    const free = (below.get(id) ?? []).flatMap(({ BillingID }) => {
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
