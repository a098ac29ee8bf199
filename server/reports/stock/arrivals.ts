import type { Data } from '../../../src/app/kit/data.ts';
import { among, rowsWhere } from '../shared/clauses.ts';
import type { Request } from '../shared/request.ts';
import { batchesOf } from './batch-filter.ts';
import { batchAt, quantity } from './movements.ts';
import type { Shelf } from './shelves.ts';
import { selling } from './sold-goods.ts';

/** Pieces that came to a place together, as far as they lie there still. */
export interface Arrival {
  /** The movement with which they came, and its voucher. */
  move: Data;
  pieces: number;
}

/** What brings no other goods to a place: what was sold comes back, or lies in another warehouse there. */
const known = `VoucherType NOT IN ('${[...selling, 'Stock Transfer'].join("', '")}')`;

const columns = `
  SELECT MovementID, movements.VouID, movements.VouDate, movements.LocationID, WarehouseID, ProductID, BatchID, QtyIn, QtyOut,
    LotVouID, LotRow, FullNo, AccountID`;
const moves = `${columns} FROM movements CROSS JOIN vouchers ON vouchers.VouID = movements.VouID`;

/** Goods that lie there came last. So many arrivals mostly cover them, and what was sold long ago need not be read. */
const few = 8;

/**
 * What came last of some goods at each place and what went back to suppliers, the newest first. Lists ask for most goods that there
 * are: one question for all takes a third of the time that one for each would.
 */
function broughtLast({ context, to }: Request, goods: readonly Shelf[]): Map<string, Data[]> {
  const isOf = (movement: string) => `${movement}.CompanyID = ?1 AND ${movement}.ProductID = goods.value ->> 0
    AND ${movement}.BatchID = goods.value ->> 1 AND ${movement}.LocationID = goods.value ->> 2
    AND ${movement}.VouDate <= ?2 AND (${movement}.QtyIn > 0 OR ${movement}.QtyOut > 0 AND ${movement}.Cost < 0)`;
  const first = `(SELECT VouDate FROM movements AS early INDEXED BY arrivals WHERE ${isOf('early')} ORDER BY early.VouDate DESC LIMIT 1 OFFSET ${few - 1})`;
  const keys = new Set(goods.map(({ ProductID, BatchID, LocationID }) => `[${ProductID},${BatchID},${LocationID}]`));
  return Map.groupBy(
    rowsWhere(
      context,
      [
        `${columns} FROM json_each(?3) AS goods CROSS JOIN movements ON ${isOf('movements')}
           AND movements.VouDate >= coalesce(${first}, '')
         CROSS JOIN vouchers ON vouchers.VouID = movements.VouID`,
        context.place.CompanyID,
        to,
        `[${[...keys].join()}]`,
      ],
      [[known]],
      'ORDER BY goods.key, movements.VouDate DESC, movements.VouID DESC, MovementID DESC',
    ),
    batchAt,
  );
}

/**
 * Finds with what the goods came that lie at a place, the oldest first. The pieces that are left are those that came last. Goods
 * of which none are left came with the first of their movements. Whoever asks for the batches of a purchase sees what that one
 * brought. `shelves` are all of which that will be asked.
 */
export function arrivalsOf(request: Request, shelves: readonly Shelf[]): (goods: Shelf, left: number) => Arrival[] {
  const { context, to } = request;
  const { database, place } = context;
  const asked = batchesOf(request);
  const movesWhere = (condition: string, order: 'ASC' | 'DESC' = 'ASC', ...values: string[]) => {
    const statement = database.prepare(
      `${moves}
       WHERE movements.CompanyID = ? AND ProductID = ? AND BatchID = ? AND movements.LocationID = ? AND movements.VouDate <= ?
         AND ${condition}
       ORDER BY movements.VouDate ${order}, movements.VouID ${order}, MovementID ${order}`,
    );
    return ({ ProductID, BatchID, LocationID }: Shelf): Iterable<Data> =>
      statement.iterate(place.CompanyID, ProductID, BatchID, LocationID, to, ...values);
  };
  const [isAsked, list = '[]'] = among('movements.VouID', asked ?? []) as [string, string];
  const ofAsked = movesWhere(`QtyIn > 0 AND ${isAsked}`, 'ASC', list);
  let newest: ReadonlyMap<string, Data[]> | undefined;
  const [inward, any] = [movesWhere('QtyIn > 0'), movesWhere('true')];
  const newestFirst = movesWhere(`(QtyIn > 0 OR QtyOut > 0 AND Cost < 0) AND ${known}`, 'DESC');

  return (goods, left) => {
    const first = (moves: Iterable<Data>): Arrival[] => {
      for (const move of moves) return [{ move, pieces: left }];
      return [];
    };
    const brought = asked?.length ? first(ofAsked(goods)) : [];
    if (brought.length) return brought;
    newest ??= broughtLast(request, shelves);
    const last = newest.get(batchAt(goods)) ?? [];
    const lying = left > 0 ? (lastOf(last, left) ?? lastOf(newestFirst(goods), left, true)!) : [];
    if (lying.length) return lying;
    const came = first(inward(goods));
    return came.length ? came : first(any(goods));
  };
}

/**
 * Of goods that came and went back to suppliers, the newest first, those with which the last pieces came. Undefined if so few pieces
 * came, unless these are all that ever did.
 */
function lastOf(moves: Iterable<Data>, pieces: number, isAll = false): Arrival[] | undefined {
  const found: Arrival[] = [];
  // What went back belongs to the purchase that it names, or else to the one before it.
  const returned = new Map<string, number>();
  const lotOf = ({ LotVouID, LotRow }: Data) => `${LotVouID} ${LotRow}`;
  let left = pieces;
  for (const move of moves) {
    const lot = move.VouID === move.LotVouID && move.QtyOut ? 'last' : lotOf(move);
    if (move.QtyOut) {
      returned.set(lot, (returned.get(lot) ?? 0) + move.QtyOut);
      continue;
    }
    let came = move.QtyIn;
    for (const key of [lot, 'last']) {
      const back = Math.min(came, returned.get(key) ?? 0);
      returned.set(key, (returned.get(key) ?? 0) - back);
      came = quantity(came - back);
    }
    if (!came) continue;
    found.unshift({ move, pieces: Math.min(came, left) });
    left = quantity(left - came);
    if (left <= 0) return found;
  }
  if (!isAll) return undefined;
  // More lie there than ever came, such as goods that were brought back: they are as old as the others.
  if (found.length) found[0].pieces = quantity(found[0].pieces + left);
  return found;
}
