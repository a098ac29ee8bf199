import { withoutBatch } from '../../../src/app/core/constants/vocabulary.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { number, only } from '../../basics/values.ts';
import { isJeweller, setup, weighsGoods } from '../../masters/business/settings.ts';
import { batchesNamed } from '../batches/batches-of-rows.ts';
import { findLine } from '../earlier/open-lines.ts';
import { batchesTaken } from '../form/rows-taken-over.ts';
import { pricesBeside } from '../prices/rates.ts';
import { rowsBefore } from '../record/stored-rows.ts';
import { piecesOf } from '../record/sums-of-rows.ts';
import { looseWeights, weightsInUnit, weightsOf, weightsOfRow } from '../stock/weights-of-rows.ts';
import { batchesSaid, hasMoved, takingInTurn } from '../stock/where-goods-lie.ts';
import type { Head } from './head.ts';
import type { ScreenState, VoucherBefore } from '../record/voucher.ts';

/*
 * What stands in a row beside what somebody has typed: the names of its batches, what these weigh, and what the goods usually
 * cost. Papers and reports tell it, so it follows from the goods that really move and not from what a request says.
 */

/** The rows of a voucher with what is known of their goods. `batches` tells how they are divided. */
export function knownRows(
  context: Context,
  { kind, VoucherTypeID, VouDate, BMDDTO }: Head,
  rows: readonly BDDTO[],
  batches: readonly Data[],
  before?: VoucherBefore,
): BDDTO[] {
  const { store, database } = context;
  const divided = Map.groupBy(batches, ({ BillingID }) => BillingID);
  const saved = rowsBefore(before);
  const take = takingInTurn(database, before?.VouID);
  return rows.map((row) => {
    const own = divided.get(row.BillingID) ?? [];
    const old = saved.get(row.BillingID);
    const earlier = old?.ProductID === row.ProductID ? old : undefined;
    const isMoved = !own.length && hasMoved(database, row.RefBillingID, kind);
    const goods = isMoved ? takenWith(context, row, take, earlier) : namedIn(store, row, own, earlier);
    const known = { ...row, ...weighed(context, row, own, earlier), ...goods };
    return {
      ...known,
      ...(kind.trade === 'sells' && usualPrices(context, { VT: { VoucherTypeID }, TDTO: { VouDate } }, known, earlier)),
      // Whatever was priced by a list has that of the voucher by now. Rows from before there were lists name none.
      ...(row.PricelistID !== undefined && { PricelistID: number(BMDDTO.PricelistID) }),
    };
  });
}

/** The batches of a row: those over which it is divided, or the one that was scanned. Older rows name some without their ids. */
function namedIn(store: Store, row: BDDTO, own: readonly Data[], earlier?: BDDTO): Partial<BDDTO> {
  if (own.length) return batchesNamed(own);
  const { BatchID } = row;
  const isSame = number(BatchID) === number(earlier?.BatchID);
  if (!number(BatchID)) return { BatchID: 0, BatchName: (isSame && earlier?.BatchName) || '' };
  const named =
    BatchID === withoutBatch.BatchID ? withoutBatch : { BatchID, ...only('BatchName', store.get('Batch', BatchID)) };
  return batchesNamed([named]);
}

/** The batches and the weight of goods that a note has moved. An edit may bill fewer of them. */
function takenWith(
  context: Context,
  row: BDDTO,
  take: ReturnType<typeof takingInTurn>,
  earlier?: BDDTO,
): Partial<BDDTO> {
  const said = batchesSaid(context.store, row);
  const parts = take(row.RefBillingID, piecesOf(row), said);
  if (!earlier) {
    // Of three telephones that were delivered the first one is not just the one that somebody keeps.
    if (said.length > 1 && piecesOf(row) < said.length)
      throw new Refusal(
        `Which "${row.ProductName}" is it: ${row.BatchName}? Delete the row, choose the party again, and take it from the list.`,
      );
    return { ...batchesNamed([]), ...batchesTaken(context, row, parts) };
  }
  const part = number(row.Qty) / (number(earlier.Qty) || 1);
  const weights = (['GrossWeight', 'NetWeight'] as const).map((field) => [
    field,
    roundTo(number(earlier[field]) * part, 4),
  ]);
  return { ...only('BatchID BatchName', earlier), ...Object.fromEntries(weights) };
}

/**
 * Shops that weigh their goods type what a row weighs, and only jewellers tell the stones of a ring from its gold. A piece weighs what
 * it did when it came into the books, or into those of the document behind it.
 */
function weighed(context: Context, row: BDDTO, own: readonly Data[], earlier?: BDDTO): Partial<BDDTO> {
  const { store } = context;
  const source = number(row.RefBillingID) ? findLine(context, row.RefBillingID)?.row : undefined;
  const known = earlier ?? (source?.ProductID === row.ProductID ? source : undefined);
  const { Unit: each, Conversion }: BDDTO = known?.Unit ? known : (store.get('Product', row.ProductID) ?? {});
  const Unit = isOn(setup(store).Company.GrossWeightRequired)
    ? row.Unit
    : weightsInUnit({ Unit: number(each) || 1, Conversion }, row.Conversion).Unit;
  if (!weighsGoods(store)) return { Unit, ...weightsOfRow(store, { ...row, Unit }, own) };
  if (!isJeweller(store)) return { Unit, NetWeight: row.GrossWeight };
  const parts = own.length || !number(row.BatchID) ? own : [row];
  return { Unit, ...(parts.length ? only('NetWeight', weightsOf(store, parts)) : looseWeights(store, row, earlier)) };
}

/** At what rate goods are usually sold, and their highest price: as on the day on which they came into the books, or were ordered. */
function usualPrices(context: Context, state: ScreenState, row: BDDTO, earlier?: BDDTO): Partial<BDDTO> {
  const isSame = (other?: BDDTO) =>
    !!other &&
    other.ProductID === row.ProductID &&
    other.UnitID === row.UnitID &&
    (other.BatchName || '') === (row.BatchName || '');
  const source = number(row.RefBillingID) && !isSame(earlier) ? findLine(context, row.RefBillingID)?.row : undefined;
  const known = [earlier, source].find(isSame);
  if (known) return only('SalesRate MRP', known);
  const product = context.store.get('Product', row.ProductID)!;
  return pricesBeside(context, state, product, row);
}
