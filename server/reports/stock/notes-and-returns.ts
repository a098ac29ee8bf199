import type { Data } from '../../../src/app/kit/data.ts';
import { among, rowsWhere } from '../shared/clauses.ts';
import type { Request } from '../shared/request.ts';
import { sourcesOf } from '../shared/sources.ts';
import { batchAt, quantity } from './movements.ts';
import { selling } from './sold-goods.ts';

/** Pieces that came or went together, and how many of them have not met the others yet. */
interface Lot {
  move: Data;
  left: number;
}
export interface Pair {
  came?: Data;
  went?: Data;
  pieces: number;
}

/**
 * Leaves out what came back of a delivery note, or went back of a receipt note, together with so many pieces of that note: they
 * were never sold or bought.
 */
export function withoutReturned({ context }: Request, moves: readonly Data[]): readonly Data[] {
  const back = moves.filter(({ VoucherType }) => VoucherType.endsWith('Challan Return'));
  if (!back.length) return moves;
  const notes = sourcesOf(
    context,
    back.map(({ BillingID }) => BillingID),
  );
  // Of each row and batch, as it can hold several.
  const returned = new Map<string, number>();
  const count = (row: number, { BatchID }: Data, more: number): number => {
    const pieces = quantity((returned.get(`${row} ${BatchID}`) ?? 0) + more);
    returned.set(`${row} ${BatchID}`, pieces);
    return pieces;
  };
  const piecesOf = ({ QtyIn, QtyOut }: Data): number => QtyIn + QtyOut;
  const goodsOf = (move: Data): string =>
    `${move.VoucherType.replace(' Return', '')} ${move.AccountID} ${batchAt(move)}`;
  const given = Map.groupBy(
    moves.filter(({ VoucherType }) => VoucherType.endsWith('Challan')),
    goodsOf,
  );
  for (const move of back) {
    // One that names no note takes back the last that fits.
    const fits = (note: Data) =>
      note.VouDate <= move.VouDate && piecesOf(note) - count(note.BillingID, note, 0) >= piecesOf(move);
    const note = notes.get(move.BillingID) ?? given.get(goodsOf(move))?.findLast(fits)?.BillingID;
    if (!note) continue;
    notes.set(move.BillingID, note);
    count(note, move, piecesOf(move));
  }
  return moves.flatMap((move) => {
    if (notes.has(move.BillingID)) return [];
    const pieces = Math.min(count(move.BillingID, move, 0), piecesOf(move));
    if (!pieces) return [move];
    count(move.BillingID, move, -pieces);
    const [QtyIn, QtyOut] = [move.QtyIn, move.QtyOut].map((own) => quantity(Math.max(0, own - pieces)));
    return QtyIn || QtyOut ? [{ ...move, QtyIn, QtyOut }] : [];
  });
}

/** The rows with which goods came that went back to a supplier: those of the purchase that a return names, or of its note. */
export function returnedOf({ context }: Request, moves: readonly Data[]): Map<number, number[]> {
  const returns = moves
    .filter(({ VoucherType }) => VoucherType === 'Purchase Return')
    .map(({ BillingID }) => BillingID);
  return new Map(
    rowsWhere(
      context,
      [
        `SELECT BillingID AS row, RefBillingID AS bill,
           (SELECT RefBillingID FROM items AS billed WHERE billed.BillingID = items.RefBillingID) AS note FROM items`,
      ],
      [among('BillingID', returns)],
    ).map(({ row, bill, note }) => [row, [bill, note]]),
  );
}

/**
 * Pairs what came with what went: first in, first out. What a customer brought back goes first again. What goes back to a
 * supplier belongs to the purchase that it names, whatever was sold in between; else it came last. Goods can go before
 * somebody enters that they came. Answers also what met nothing.
 */
export function paired(moves: readonly Data[], returned: ReadonlyMap<number, number[]>): Pair[] {
  const [shelf, waiting]: [Lot[], Lot[]] = [[], []];
  const pairs: Pair[] = [];
  const lots = moves.map((move): Lot => ({ move, left: move.QtyIn || move.QtyOut }));
  for (const went of lots) {
    const named = returned.get(went.move.BillingID) ?? [];
    for (const came of named.length ? lots : []) {
      const pieces = named.includes(came.move.BillingID) ? Math.min(went.left, came.left) : 0;
      if (!pieces) continue;
      pairs.push({ came: came.move, went: went.move, pieces });
      went.left = quantity(went.left - pieces);
      came.left = quantity(came.left - pieces);
    }
  }
  for (const lot of lots) {
    const { move } = lot;
    const comes = move.QtyIn > 0;
    const others = comes ? waiting : shelf;
    const at = move.VoucherType === 'Purchase Return' ? -1 : 0;
    for (let other = others.at(at); other && lot.left > 0; other = others.at(at)) {
      const pieces = Math.min(lot.left, other.left);
      pairs.push({ came: comes ? move : other.move, went: comes ? other.move : move, pieces });
      lot.left = quantity(lot.left - pieces);
      other.left = quantity(other.left - pieces);
      if (!other.left) others.splice(at, 1);
    }
    if (!lot.left) continue;
    if (comes && selling.includes(move.VoucherType)) shelf.unshift(lot);
    else (comes ? shelf : waiting).push(lot);
  }
  return [
    ...pairs,
    ...waiting.map(({ move, left }) => ({ went: move, pieces: left })),
    ...shelf.map(({ move, left }) => ({ came: move, pieces: left })),
  ];
}
