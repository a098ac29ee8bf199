import { directionOf } from '../../../core/constants/voucher-kinds.ts';
import type { BatchDTO } from '../../../core/records/masters.ts';
import type { BDDTO } from '../../../core/records/voucher.ts';
import { RoundValue, ZeroIfNull } from '../../../core/session/values.ts';
import type { Data } from '../../../kit/data.ts';
import { bare } from '../../../kit/live.ts';
import { belongs } from './splits.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/*
 * What the rows of a voucher take from the shelves. The server says what lies there until the voucher is saved, so each row has to
 * leave to the others what these take.
 */

/** What leaves or comes in with a row, free goods included, in its own unit. */
export const quantityMoved = ({ Qty, Free }: Data): number => ZeroIfNull(Qty) + ZeroIfNull(Free);

/** The pieces of a row, or of a part of it: both count in the row's unit. */
export const piecesOf = (part: Data, { Conversion }: BDDTO): number =>
  quantityMoved(part) * (ZeroIfNull(Conversion) || 1);

/** The other rows of a voucher with which goods leave. */
const leavingBeside = ({ BDList, kind }: VoucherFormEngine, row: BDDTO): BDDTO[] =>
  BDList.filter((other) => bare(other) !== bare(row) && directionOf(kind, other) === 1);

/** How many pieces of the same product other rows take from each warehouse. */
export function takenByOthers(form: VoucherFormEngine, row: BDDTO): Map<number, number> {
  const taken = new Map<number, number>();
  const take = (from: number | undefined, pieces: number) => {
    const warehouse = ZeroIfNull(from);
    taken.set(warehouse, RoundValue((taken.get(warehouse) ?? 0) + pieces, 4));
  };
  for (const other of leavingBeside(form, row)) {
    if (other.ProductID !== row.ProductID) continue;
    const splits = form.StockLedgerList.filter((split) => belongs(split, other));
    for (const split of splits) take(split.WarehouseID, piecesOf(split, other));
    if (!splits.length) take(row.Source?.WarehouseID, piecesOf(other, other));
  }
  return taken;
}

/** How many pieces of a batch other rows take from its warehouse. */
export function takenOfBatch(form: VoucherFormEngine, row: BDDTO, { BatchID, QueryWarehouseID }: BatchDTO): number {
  let pieces = 0;
  for (const other of leavingBeside(form, row))
    for (const split of form.BatchList)
      if (belongs(split, other) && split.BatchID === BatchID && split.QueryWarehouseID === QueryWarehouseID)
        pieces += piecesOf(split, other);
  return RoundValue(pieces, 4);
}
