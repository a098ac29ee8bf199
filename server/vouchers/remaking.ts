import type { BDDTO } from '../../src/app/core/records/voucher.ts';
import {
  directionOf,
  isRemaking,
  produced,
  tellsCosts,
  type VoucherKind,
} from '../../src/app/core/constants/voucher-kinds.ts';
import { isDevice } from '../../src/app/core/constants/vocabulary.ts';
import { madeAt, productionCost } from '../../src/app/core/production-cost.ts';
import { sumOfCharges } from '../../src/app/core/session/values.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { divide, roundTo } from '../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../context.ts';
import { insideRate, seesCosts } from '../masters/products.ts';
import { unitOf } from '../masters/units.ts';
import { usualWarehouse } from '../masters/warehouses.ts';
import { number } from '../values.ts';
import { sum } from './pricing.ts';
import { kindIn } from './series.ts';
import { namesWarehouse } from './sources.ts';
import { dateOf } from './state.ts';
import { weightsOfRow } from './weights.ts';

/*
 * Documents whose rows say each for itself whether goods come or go. A row holds one quantity, never below zero, and its
 * direction; the fields of both sides are filled from these for the screens and registers that show them beside each other.
 */

const isCount = (kind: VoucherKind): boolean => kind.name === 'Physical Stock';
const isCounted = ({ CountedQty }: Data): boolean =>
  CountedQty !== undefined && CountedQty !== null && CountedQty !== '';

/** When goods were counted, and in which warehouse; 0 stands for all of the location. `except` is the voucher in hand. */
export interface Count {
  day: string;
  WarehouseID?: number;
  except?: unknown;
}

/** The same for a voucher that is being written: documents that name a warehouse look no further. */
export const countIn = (context: Context, state: Data): Count => ({
  day: dateOf(state),
  WarehouseID: namesWarehouse(context, kindIn(context, state))
    ? number(state.BMDDTO?.FromWarehouseID) || usualWarehouse(context.store, context.place.LocationID)
    : 0,
  except: state.TDTO?.VouID,
});

/**
 * The pieces of a product, or of one batch of it, that lie here at the end of a day. Customers have no such vouchers, and learn
 * nothing here.
 */
export function stockHere(
  context: Context,
  ProductID: unknown,
  { day, WarehouseID = 0, except }: Count,
  BatchID?: number,
): number {
  const { database, place, caller } = context;
  if (caller.kind === 'Account') return 0;
  const row = database
    .prepare(
      `SELECT round(coalesce(sum(QtyIn - QtyOut), 0), 4) AS stock FROM movements
       WHERE CompanyID = ? AND ProductID = ? AND LocationID = ? AND VouDate <= ? AND VouID <> ?
         AND ? IN (0, WarehouseID) AND ? IN (0, BatchID)`,
    )
    .get(
      ...[place.CompanyID, number(ProductID), place.LocationID, day || '9999-12-31', number(except), WarehouseID],
      number(BatchID),
    );
  return Number(row!.stock);
}

/** The quantity and value of a row on the side on which it stands. */
export function onItsSide(kind: VoucherKind, row: BDDTO): Data {
  if (!isRemaking(kind)) return {};
  const direction = directionOf(kind, row);
  const [InwardQty, OutwardQty] = [direction === -1 ? number(row.Qty) : 0, direction === 1 ? number(row.Qty) : 0];
  const [InwardAmount, OutwardAmount] = [direction === -1, direction === 1].map((is) => (is ? number(row.Amount) : 0));
  return { InwardQty, OutwardQty, InwardAmount, OutwardAmount };
}

/**
 * What lay there of a product when it was counted. A row keeps that, so what is sold before the save or before a later edit
 * is neither lost nor found. On another date of the voucher other goods lay there, and in another warehouse.
 */
function stockThen(context: Context, row: BDDTO, count: Count, isCountedNow = false): number {
  const { day, WarehouseID, except } = count;
  const { BillingID, OldBillingID, ProductID, Stock, CountedOn, CountedIn = WarehouseID } = row;
  const isSaved = context.database
    .prepare('SELECT 1 FROM items WHERE BillingID = ? AND VouID = ? AND ProductID = ?')
    .get(number(OldBillingID || BillingID), number(except), number(ProductID));
  const isSame = CountedIn === WarehouseID;
  const isKept = isSame && (isSaved ? (CountedOn ?? day) === day : !isCountedNow && CountedOn === day);
  return isKept ? number(Stock) : stockHere(context, ProductID, count, row.CountedBatchID);
}

/** What a count finds too much or too little of a product or batch, in the unit of its row. Rings weigh what their batch says. */
const difference = ({ store }: Context, row: BDDTO, counted: number, Stock: number): Data => {
  const { CountedBatchID: BatchID, Conversion } = row;
  const missing = roundTo(counted - Stock / (number(Conversion) || 1), 4);
  const Qty = Math.abs(missing);
  return {
    Stock,
    Qty,
    InwardOutward: missing < 0 ? 'Outward' : 'Inward',
    ...(number(BatchID) && { BatchID }),
    ...weightsOfRow(store, { ...row, Qty }, number(BatchID) ? [{ BatchID, Qty, Conversion }] : []),
  };
};

/** A typed row of a count with its difference to what lies there; the row of another document as it is. */
export function counted(context: Context, kind: VoucherKind, row: BDDTO, count: Count, changed?: string): Data {
  if (!isCount(kind)) return {};
  const stock = stockThen(context, row, count, changed === 'Qty');
  // Whoever has scanned a batch has said already what is missing.
  const ofBatch = number(row.CountedBatchID) ? { EnableBatchPopup: false } : {};
  // A device that was scanned is there, and is one.
  const isThere = !changed && !!number(row.CountedBatchID) && isDevice(context.store.get('Product', row.ProductID));
  const CountedQty = isThere && !isCounted(row) ? 1 : row.CountedQty;
  return isCounted({ CountedQty })
    ? {
        ...ofBatch,
        ...difference(context, row, number(CountedQty), stock),
        CountedQty,
        CountedOn: count.day,
        CountedIn: count.WarehouseID,
      }
    : { ...ofBatch, Stock: stock, Qty: 0 };
}

/**
 * The rows of a count as they are saved. The same goods may lie on several shelves, each counted in a row of its own: the
 * first bears the difference of them all. A product is counted whole or batch by batch, or some of it would count twice.
 */
export function countedRows(context: Context, rows: readonly BDDTO[], count: Count): Data[] {
  const missing = rows.find((row) => !isCounted(row));
  if (missing) throw new Refusal(`Enter the counted quantity of "${missing.ProductName}".`);
  const pieces = (row: BDDTO) => number(row.CountedQty) * (number(row.Conversion) || 1);
  const goodsOf = ({ ProductID, CountedBatchID }: BDDTO) => `${ProductID} ${number(CountedBatchID)}`;
  const own = Map.groupBy(rows, goodsOf);
  const twice = rows.find((row) => number(row.CountedBatchID) && own.has(goodsOf({ ...row, CountedBatchID: 0 })));
  if (twice)
    throw new Refusal(`"${twice.ProductName}" is counted as a whole, and batch "${twice.BatchName}" of it once more.`);
  return rows.map((row) => {
    const same = own.get(goodsOf(row))!;
    const Stock = stockThen(context, row, count);
    const known = { ...row, Stock, CountedOn: count.day, CountedIn: count.WarehouseID };
    if (same[0] !== row) return { ...known, Qty: 0, InwardOutward: 'Inward' };
    const total = same.reduce((all, other) => all + pieces(other), 0) / (number(row.Conversion) || 1);
    return { ...known, ...difference(context, row, total, Stock) };
  });
}

/** What tells in a row of these documents, or in a batch, what its goods cost the business. */
const worths =
  `Rate Amount BasicAmount TaxableAmount NetAmount InwardAmount OutwardAmount PurchaseRate CostRate CostValue MarkUp
  AdditionalCost1 AdditionalCost2 AdditionalCost3 AdditionalCost4 AdditionalCost5`
    .split(/\s+/)
    .map((field) => [field, 0]);

/** Their rows, and the batches of these, for people who may not know what goods cost. */
export const withoutWorth = (row: BDDTO): Data => ({ ...row, ...Object.fromEntries(worths) });

/** Batches as they are told to the caller: what their goods cost is not for everybody. Whoever buys them has typed it. */
export const tellable = (context: Context, kind: VoucherKind): ((batch: Data) => Data) =>
  seesCosts(context) || tellsCosts(kind) ? (batch) => batch : withoutWorth;

/** Who sees no rates leaves them empty: the row keeps the one that it had, or bears what its product costs. */
export function withHiddenRate(context: Context, row: BDDTO, saved: Data | undefined, day: string): Data {
  if (seesCosts(context) || number(row.Rate)) return row;
  if (saved && saved.ProductID === row.ProductID && saved.UnitID === row.UnitID) return { ...row, Rate: saved.Rate };
  const product = context.store.get('Product', row.ProductID);
  if (!product) return row;
  const unit = unitOf(context, product, row.UnitID, day);
  const batch = context.store.get('Batch', row.CountedBatchID);
  return { ...row, Rate: number(batch?.CostRate) * unit.Conversion || insideRate(unit) };
}

/** Refuses rows that say not all: a quantity without a product, goods that neither come nor go, or none of them. */
export function checkRemaking(kind: VoucherKind, rows: readonly BDDTO[]): void {
  rows.forEach((row, index) => {
    const quantity = number(row.Qty) || number(row.InwardQty) || number(row.OutwardQty) || number(row.CountedQty);
    if (!number(row.ProductID)) {
      if (quantity) throw new Refusal(`Row ${index + 1} has a quantity, but no product.`);
      return;
    }
    if (number(row.Qty) < 0 || number(row.CountedQty) < 0)
      throw new Refusal(`The quantity of "${row.ProductName}" cannot be negative.`);
    if (isCount(kind)) return;
    if (!directionOf(kind, row))
      throw new Refusal(`Does "${row.ProductName}" come in or go out? Choose it in its row.`);
    if (!number(row.Qty)) throw new Refusal(`Enter the quantity of "${row.ProductName}".`);
  });
}

/** The rows of a production with what its products cost; those of other documents as they are. */
export function withCostOfMade(kind: VoucherKind, rows: BDDTO[], expenses: readonly Data[]): Data[] {
  if (!kind.parts) return rows;
  const { shares } = productionCost(rows, sumOfCharges(expenses));
  return rows.map((row) => (row.ListName === produced ? { ...row, ...madeAt(row, shares.get(row)!) } : row));
}

/** What a document of this kind is worth: a production what its products cost, others their larger side. */
export const worthOfRows = (kind: VoucherKind, rows: readonly BDDTO[]): number =>
  kind.parts
    ? sum(
        rows.filter(({ ListName }) => ListName === produced),
        'Amount',
      )
    : Math.max(sum(rows, 'InwardAmount'), sum(rows, 'OutwardAmount'));

/**
 * What the goods that come in have cost: what went out for them, and the charges. Where nothing went out, their own value
 * stands. Goods that a count has found have cost nothing.
 */
export function costOfComing(kind: VoucherKind, rows: readonly BDDTO[], gone: number, charges: number) {
  if (isCount(kind)) return undefined;
  if (kind.parts) {
    const { shares } = productionCost(rows, charges, gone);
    return rows.map((row) => shares.get(row) ?? 0);
  }
  const values = rows.map((row) => number(row.Amount));
  const total = roundTo((gone || sum(rows, 'Amount')) + charges, 2);
  return divide(total, values.some(Boolean) ? values : rows.map((row) => number(row.Qty)));
}
