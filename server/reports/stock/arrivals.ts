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

const moves = `
  SELECT MovementID, movements.VouID, movements.VouDate, movements.LocationID, WarehouseID, ProductID, BatchID, QtyIn, QtyOut,
    LotVouID, LotRow, FullNo, AccountID
  FROM movements CROSS JOIN vouchers ON vouchers.VouID = movements.VouID`;

/**
 * What came of the goods of each place and what went back to suppliers, the newest first. Lists ask for most goods that there
 * are: one question for all takes a third of the time that one for each would.
 */
const broughtLast = ({ context, to, products, someProducts }: Request): Map<string, Data[]> =>
  Map.groupBy(
    rowsWhere(
      context,
      [moves],
      [
        ['movements.CompanyID = ? AND movements.VouDate <= ?', context.place.CompanyID, to],
        [`(QtyIn > 0 OR Cost < 0) AND ${known}`],
        ...(someProducts ? [among('ProductID', products.keys())] : []),
      ],
      'ORDER BY ProductID DESC, BatchID DESC, movements.VouDate DESC, movements.VouID DESC, MovementID DESC',
    ),
    batchAt,
  );

/**
 * Finds with what the goods came that lie at a place, the oldest first. The pieces that are left are those that came last. Goods
 * of which none are left came with the first of their movements. Whoever asks for the batches of a purchase sees what that one
 * brought.
 */
export function arrivalsOf(request: Request): (goods: Shelf, left: number) => Arrival[] {
  const { context, to } = request;
  const { database, place } = context;
  const asked = batchesOf(request);
  const movesWhere = (condition: string, ...values: string[]) => {
    const statement = database.prepare(
      `${moves}
       WHERE movements.CompanyID = ? AND ProductID = ? AND BatchID = ? AND movements.LocationID = ? AND movements.VouDate <= ?
         AND ${condition}
       ORDER BY movements.VouDate, movements.VouID, MovementID`,
    );
    return ({ ProductID, BatchID, LocationID }: Shelf): Iterable<Data> =>
      statement.iterate(place.CompanyID, ProductID, BatchID, LocationID, to, ...values);
  };
  const [isAsked, list = '[]'] = among('movements.VouID', asked ?? []) as [string, string];
  const ofAsked = movesWhere(`QtyIn > 0 AND ${isAsked}`, list);
  let newest: ReadonlyMap<string, Data[]> | undefined;
  const [inward, any] = [movesWhere('QtyIn > 0'), movesWhere('true')];

  return (goods, left) => {
    const first = (moves: Iterable<Data>): Arrival[] => {
      for (const move of moves) return [{ move, pieces: left }];
      return [];
    };
    const brought = asked?.length ? first(ofAsked(goods)) : [];
    if (brought.length) return brought;
    newest ??= broughtLast(request);
    const lying = left > 0 ? lastOf(newest.get(batchAt(goods)) ?? [], left) : [];
    if (lying.length) return lying;
    const came = first(inward(goods));
    return came.length ? came : first(any(goods));
  };
}

/** Of goods that came and went back to suppliers, the newest first, those with which the last pieces came. */
function lastOf(moves: Iterable<Data>, pieces: number): Arrival[] {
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
  // More lie there than ever came, such as goods that were brought back: they are as old as the others.
  if (found.length) found[0].pieces = quantity(found[0].pieces + left);
  return found;
}
