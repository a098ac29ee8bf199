import type { DatabaseSync } from 'node:sqlite';
import type { KindName } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { prepared } from '../../basics/database.ts';
import { type Bought, boughtUntil, type Goods, keyOf, toPieces, worthOfLastBought } from './worth.ts';

/*
 * What the goods of a voucher have cost that go, come back or become others: so much less lies there when it has had its turn, or so
 * much more. On one day all that comes is there first, and goods go in the order in which their vouchers were written: no piece
 * goes into two tables.
 *
 * Goods can also be used before they are bought: wood comes with a receipt note, becomes furniture, and its bill is dated weeks
 * later. Then less than nothing lies there, and the pieces that are missing have cost what the next bills say.
 */

/** What some pieces have cost, as far as that is known. */
interface Cost {
  known: number;
  /** So many of them have not been bought yet. */
  unbilled: number;
}

/** Some goods of a company when a voucher has had its turn. */
export interface Stock {
  /** What the voucher has made itself does not count. Below zero, so many are missing. */
  pieces: number;
  /** What the pieces have cost by which one number of them differs from another. */
  between: (one: number, other: number) => Cost;
}

/** Goods that only change their place are there still. */
export const transfers: readonly KindName[] = ['Stock Transfer', 'Location Outward', 'Location Inward'];

/** What lies there of some goods at the end of a day, whatever it is worth. Days are asked for in their order. */
function counter(database: DatabaseSync, company: number): (goods: Goods, day: string) => number {
  // From one voucher to the next pieces are counted on, or a year of them would be counted for each.
  const counted = new Map<string, { pieces: number; until: string }>();
  const moved = prepared(
    database,
    `SELECT coalesce(sum(Owned), 0) AS pieces FROM movements
     WHERE CompanyID = ? AND ProductID = ? AND BatchID = ? AND VouDate > ? AND VouDate <= ?`,
  );
  return (goods, day) => {
    const last = counted.get(keyOf(goods));
    const pieces = last
      ? last.pieces + Number(moved.get(company, goods.ProductID, goods.BatchID, last.until, day)!.pieces)
      : piecesOn(database, company, goods, day);
    counted.set(keyOf(goods), { pieces, until: day });
    return pieces;
  };
}

/** How many pieces of some goods a company owns at the end of a day. */
export const piecesOn = (database: DatabaseSync, company: number, goods: Goods, day: string): number =>
  Number(
    prepared(
      database,
      // An article that sells every day has moved a hundred thousand times, but seldom since the day of the voucher.
      `SELECT round(
         (SELECT coalesce(sum(Owned), 0) FROM lying WHERE CompanyID = ?1 AND ProductID = ?2 AND BatchID = ?3)
         - (SELECT coalesce(sum(Owned), 0) FROM movements
            WHERE CompanyID = ?1 AND ProductID = ?2 AND BatchID = ?3 AND VouDate > ?4), 4) AS pieces`,
    ).get(company, goods.ProductID, goods.BatchID, day)!.pieces,
  );

/** Answers what lies there when a stored voucher has had its turn. Vouchers are asked for in the order of their days. */
export function stockInTurn(database: DatabaseSync, company: number) {
  const count = counter(database, company);
  const gone = prepared(
    database,
    `SELECT coalesce(sum(Owned), 0) AS pieces FROM movements CROSS JOIN vouchers USING (VouID)
     WHERE movements.CompanyID = ? AND ProductID = ? AND BatchID = ? AND movements.VouDate = ? AND VouID > ?
       AND Owned < 0 AND Cost IS NULL AND VoucherType NOT IN (${transfers.map((kind) => `'${kind}'`).join()})
       AND NOT (SentVouID IS NOT NULL AND EXISTS (
         SELECT 1 FROM vouchers AS there JOIN movements AS came USING (VouID)
         WHERE there.CompanyID = vouchers.CompanyID AND there.SentVouID = vouchers.VouID AND came.Owned > 0
           AND came.ProductID = movements.ProductID AND came.BatchID = movements.BatchID))`,
  );
  const made = prepared(
    database,
    `SELECT coalesce(sum(Owned), 0) AS pieces FROM movements
     WHERE VouID = ? AND ProductID = ? AND BatchID = ? AND Owned > 0 AND Cost IS NOT NULL`,
  );
  const bought = boughtUntil(database, company);
  return (goods: Goods, day: string, voucher: number): Stock => {
    const { ProductID, BatchID } = goods;
    const goneLater = Number(gone.get(company, ProductID, BatchID, day, voucher)!.pieces);
    const own = Number(made.get(voucher, ProductID, BatchID)!.pieces);
    const between = (one: number, other: number): Cost => {
      const [less, more] = [one, other].sort((a, b) => a - b);
      const there =
        worthOfLastBought(more, bought(goods, day, voucher)) - worthOfLastBought(less, bought(goods, day, voucher));
      if (less >= 0) return { known: there, unbilled: 0 };
      const later = boughtAfter(database, company, goods, day);
      const came = later.reduce((pieces, [quantity]) => toPieces(pieces + quantity), 0);
      const [first, last] = [Math.max(0, -more), -less];
      return {
        known:
          there + worthOfLastBought(toPieces(came - first), later) - worthOfLastBought(toPieces(came - last), later),
        unbilled: toPieces(Math.max(0, last - Math.max(first, came))),
      };
    };
    return { pieces: toPieces(count(goods, day) - goneLater - own), between };
  };
}

/** What was bought of some goods after a day, the newest first, less what has gone back of that since. */
function boughtAfter(database: DatabaseSync, company: number, { ProductID, BatchID }: Goods, day: string): Bought[] {
  const rows = prepared(
    database,
    `SELECT Owned, Cost, LotRow FROM movements
     WHERE CompanyID = ? AND ProductID = ? AND BatchID = ? AND LotDate > ? AND Cost IS NOT NULL AND Owned <> 0
     ORDER BY LotDate DESC, LotVouID DESC, LotRow DESC, Owned`,
  );
  return (rows.all(company, ProductID, BatchID, day) as Data[]).map(({ Owned, Cost, LotRow }) => [Owned, Cost, LotRow]);
}
