import { isDevice, isInBatches } from '../../../src/app/core/constants/vocabulary.ts';
import { type VoucherKind, voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import { countedTogether, isCounted } from '../../../src/app/core/counted-together.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { isByWeight, onePieceOf } from '../../masters/goods/weighed-pieces.ts';
import { productsAt } from '../../masters/goods/products.ts';
import { usualWarehouse } from '../../masters/goods/warehouses.ts';
import { dateOf } from '../record/requests.ts';
import { kindIn, seriesOf } from '../record/series.ts';
import type { ScreenState } from '../record/voucher.ts';
import { namesWarehouse } from './warehouses-of-rows.ts';
import { weightsOfRow } from './weights-of-rows.ts';

export const isCount = (kind: VoucherKind): boolean => kind.name === 'Physical Stock';

/** The series of all vouchers in which goods are counted, as a query reads them. */
export const seriesOfCounts = (context: Context): string =>
  JSON.stringify(seriesOf(context, voucherKinds['Physical Stock']).map(({ VoucherTypeID }) => VoucherTypeID));

/** When goods were counted, and in which warehouse; 0 stands for all of the location. `except` is the voucher in hand. */
export interface Count {
  day: string;
  WarehouseID?: number;
  except?: unknown;
}

/** The same for a voucher that is being written: documents that name a warehouse look no further. */
export const countIn = (context: Context, state: ScreenState): Count => ({
  day: dateOf(state),
  WarehouseID: countedBefore(context, state) ?? warehouseNamed(context, state),
  except: state.TDTO?.VouID,
});

const warehouseNamed = (context: Context, state: ScreenState): number =>
  namesWarehouse(context, kindIn(context, state))
    ? number(state.BMDDTO?.FromWarehouseID) || usualWarehouse(context.store, context.place.LocationID)
    : 0;

/**
 * Where the goods of a stored count were counted, as long as nobody names another warehouse there. The business may keep more or
 * fewer of them since.
 */
function countedBefore({ database }: Context, { TDTO, BMDDTO }: ScreenState): number | undefined {
  const saved = prepared(
    database,
    `SELECT vouchers.data ->> '$.BMDDTO.FromWarehouseID' AS named, items.data ->> '$.CountedIn' AS place
     FROM vouchers JOIN items USING (VouID) WHERE VouID = ? AND place IS NOT NULL LIMIT 1`,
  ).get(number(TDTO?.VouID));
  return saved && number(saved.named) === number(BMDDTO?.FromWarehouseID) ? number(saved.place) : undefined;
}

/** What lies somewhere, and how much more or less of it is there in the books because somebody has counted it. */
interface Lying {
  Stock: number;
  Found: number;
}

/**
 * The pieces of a product, or of one batch of it, that lie here at the end of a day. Customers have no such vouchers, and learn
 * nothing here.
 */
function lyingHere(
  context: Context,
  ProductID: unknown,
  { day, WarehouseID = 0, except }: Count,
  BatchID?: number,
): Lying {
  const { database, place, caller } = context;
  if (caller.kind === 'Account') return { Stock: 0, Found: 0 };
  const row = prepared(
    database,
    `SELECT round(coalesce(sum(QtyIn - QtyOut), 0), 4) AS Stock,
       round(coalesce(sum((QtyIn - QtyOut) * (VouID IN (SELECT VouID FROM vouchers
         WHERE CompanyID = ?1 AND VoucherTypeID IN (SELECT value FROM json_each(?8))))), 0), 4) AS Found
     FROM movements
     WHERE CompanyID = ?1 AND ProductID = ?2 AND LocationID = ?3 AND VouDate <= ?4 AND VouID <> ?5
       AND ?6 IN (0, WarehouseID) AND ?7 IN (0, BatchID)`,
  ).get(
    place.CompanyID,
    number(ProductID),
    place.LocationID,
    day || '9999-12-31',
    number(except),
    WarehouseID,
    number(BatchID),
    seriesOfCounts(context),
  );
  return row as unknown as Lying;
}

export const stockHere = (context: Context, ProductID: unknown, count: Count): number =>
  lyingHere(context, ProductID, count).Stock;

/**
 * What lay there of a product when it was counted. A row keeps that, so what is sold before the save or before a later edit
 * is neither lost nor found. On another date of the voucher other goods lay there, and in another warehouse. Two people may count the
 * same goods: what the other one has found by the time of the save is known already.
 */
function lyingThen(context: Context, row: BDDTO, count: Count, isCountedNow = false): Lying {
  const { day, WarehouseID, except } = count;
  const { BillingID, OldBillingID, ProductID, Stock, CountedOn, CountedIn = WarehouseID } = row;
  const saved = prepared(
    context.database,
    "SELECT data ->> '$.Found' AS Found FROM items WHERE BillingID = ? AND VouID = ? AND ProductID = ?",
  ).get(number(OldBillingID || BillingID), number(except), number(ProductID));
  const isSame = CountedIn === WarehouseID;
  const isKept = isSame && (saved ? (CountedOn ?? day) === day : !isCountedNow && CountedOn === day);
  const here = lyingHere(context, ProductID, count, row.CountedBatchID);
  if (!isKept) return here;
  const Found = number(saved ? saved.Found : here.Found);
  return { Stock: roundTo(number(Stock) + Found - (row.Found ?? Found), 4), Found };
}

/** What a count finds too much or too little of a product or batch, in the unit of its row. Rings weigh what their batch says. */
const difference = ({ store }: Context, row: BDDTO, { Stock, Found }: Lying): Data => {
  const { CountedBatchID: BatchID, Conversion, CountedQty, CountedBeside } = row;
  if (row.IsCountedAbove) return { Stock, Found, Qty: 0, InwardOutward: 'Inward' };
  const missing = roundTo(number(CountedQty) + (number(CountedBeside) - Stock) / (number(Conversion) || 1), 4);
  const Qty = Math.abs(missing);
  return {
    Stock,
    Found,
    Qty,
    InwardOutward: missing < 0 ? 'Outward' : 'Inward',
    ...(number(BatchID) && { BatchID }),
    ...weightsOfRow(store, { ...row, Qty }, number(BatchID) ? [{ BatchID, Qty, Conversion }] : []),
  };
};

/**
 * How much a scanned piece is where its label tells that: a device, a chain by the gram or one of ten coins; 0 for goods of which somebody
 * has to count how many there are.
 */
function wholeOf(store: Store, { ProductID, CountedBatchID, Conversion }: BDDTO, stock: number): number {
  if (isDevice(store.get('Product', ProductID))) return 1;
  const batch = store.get('Batch', CountedBatchID);
  const size = isByWeight(store, batch) ? onePieceOf(store, batch, Math.max(0, stock)) : 0;
  return roundTo(size / (number(Conversion) || 1), 4);
}

/** A typed row of a count with its difference to what lies there; the row of another document as it is. */
export function counted(context: Context, kind: VoucherKind, row: BDDTO, count: Count, changed?: string): Data {
  if (!isCount(kind)) return {};
  const lying = lyingThen(context, row, count, changed === 'Qty');
  // Whoever has scanned a batch has said already what is missing.
  const ofBatch = number(row.CountedBatchID) ? { EnableBatchPopup: false } : {};
  // What was scanned is there: a device is one, and of a chain by the gram there is as much as it weighs.
  const isScanned = !changed && !!number(row.CountedBatchID) && !isCounted(row);
  const CountedQty = (isScanned && wholeOf(context.store, row, lying.Stock)) || row.CountedQty;
  return isCounted({ CountedQty })
    ? {
        ...ofBatch,
        ...difference(context, { ...row, CountedQty }, lying),
        CountedQty,
        CountedOn: count.day,
        CountedIn: count.WarehouseID,
      }
    : { ...ofBatch, ...lying, Qty: 0 };
}

/** Whether somebody says in which batches a difference was found. */
const isInSeveralBatches = (context: Context, { ProductID, CountedBatchID }: BDDTO): boolean =>
  !number(CountedBatchID) && isInBatches(productsAt(context)(context.store.get('Product', ProductID) ?? {}));

/** The rows of a count as they are saved. A product is counted whole or batch by batch, or some of it would count twice. */
export function countedRows(context: Context, rows: readonly BDDTO[], count: Count): Data[] {
  const missing = rows.find((row) => !isCounted(row));
  if (missing) throw new Refusal(`Enter the counted quantity of "${missing.ProductName}".`);
  const whole = new Set(rows.flatMap((row) => (number(row.CountedBatchID) ? [] : row.ProductID)));
  const twice = rows.find((row) => number(row.CountedBatchID) && whole.has(row.ProductID));
  if (twice)
    throw new Refusal(`"${twice.ProductName}" is counted as a whole, and batch "${twice.BatchName}" of it once more.`);
  const together = countedTogether(rows);
  return rows.map((row, index) => {
    const found = difference(context, { ...row, ...together.get(row) }, lyingThen(context, row, count));
    if (number(found.Qty) && found.Found !== (row.Found ?? found.Found) && isInSeveralBatches(context, row))
      throw new Refusal(`"${row.ProductName}" was counted by somebody else meanwhile. Choose its batches anew.`, {
        UnsaidRow: index + 1,
      });
    return { ...row, ...found, CountedOn: count.day, CountedIn: count.WarehouseID };
  });
}
