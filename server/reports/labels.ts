import { type Data, isOn } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../basics/context.ts';
import { prepared } from '../basics/database.ts';
import type { Store } from '../basics/store.ts';
import { today } from '../basics/time.ts';
import { ids, number, only } from '../basics/values.ts';
import { batchAt, batchesHavePrices, batchRate } from '../masters/goods/batch-prices.ts';
import { labelOf } from '../masters/goods/label-codes.ts';
import { productsFor, seesCosts, unitsOf } from '../masters/goods/products.ts';
import { countOfPieces, gramsInOne, isByWeight, onePieceOf, sizeOfPiece } from '../masters/goods/weighed-pieces.ts';
import { priceInPiece } from '../vouchers/prices/price-of-a-piece.ts';
import { price } from '../vouchers/prices/price-of-a-row.ts';
import { counterHoldsTax } from '../vouchers/record/series.ts';
import { among, type Clause, rowsWhere } from './shared/clauses.ts';
import { type Entry, inPeriod, warehouses } from './shared/entry.ts';
import { voucherFilter } from './shared/filters.ts';
import type { Request } from './shared/request.ts';
import { atPlaces } from './stock/movements.ts';
import { taxInRates } from './stock/own-rates.ts';

/** Which goods get labels, unless batches or a voucher were chosen. */
export const labelStatus = ['Purchased Today', 'Purchased In Period', 'In Stock', 'All Products'];

/** A layout of label sheets, with 24 labels on an A4 sheet unless it says otherwise. */
export const completeLayout = (layout: Data = {}): Data => ({
  ...layout,
  NoOfRows: number(layout.NoOfRows) || 8,
  NoOfColumns: number(layout.NoOfColumns) || 3,
  DefaultCopies: number(layout.DefaultCopies) || 1,
});

/** How sheets of labels are laid out: as the default layout of the book says, if it has one. */
export const labelLayout = (store: Store): Data =>
  completeLayout(
    store
      .list('BarcodeMaster')
      .find((layout) => isOn(layout.SetAsDefault) && !isOn(layout.IsInactive) && layout.BarcodeType !== 'Salesperson'),
  );

/** The code on a label, by which the counter finds the article and the batch. */
const codeOn = (context: Context, product: Data, batch?: Data): string =>
  (batch && labelOf(context, batch.BatchID)) || String(product.AliasName || product.Barcode || product.ProductName);

interface Goods {
  ProductID: number;
  BatchID: number;
  pieces: number;
}

/** Finds the goods that some movements brought, with the pieces of each batch. */
const goodsBy =
  (pieces: string) =>
  ({ context, companies }: Request, ...conditions: Clause[]): Goods[] =>
    rowsWhere(
      context,
      [`SELECT ProductID, BatchID, round(${pieces}, 4) AS pieces FROM movements`],
      [among('CompanyID', companies), ...conditions],
      'GROUP BY ProductID, BatchID HAVING pieces > 0 ORDER BY min(MovementID)',
    ) as Goods[];

const goodsMoved = goodsBy('sum(QtyIn - QtyOut)');

/** What a purchase bills can have come with a note before: then it owns the goods without moving them. */
const goodsOfVoucher = goodsBy('max(sum(QtyIn - QtyOut), sum(Owned))');

/** All products, with each of their batches. */
const allGoods = (store: Store): Goods[] => {
  const batches = Map.groupBy(store.list('Batch'), ({ ProductID }): number => ProductID);
  return store
    .list('Product')
    .flatMap(({ ProductID }) =>
      (batches.get(ProductID) ?? [{ BatchID: 0 }]).map(({ BatchID }) => ({ ProductID, BatchID, pieces: 0 })),
    );
};

/** The goods of a voucher, or the batches that somebody has chosen. Otherwise a status and the options choose them. */
function goodsFor(request: Request): Goods[] {
  const { DTO, context } = request;
  const [voucher] = ids(DTO.VouIDs);
  if (voucher) return goodsOfVoucher(request, ['VouID = ?', voucher]);
  // An article without batches was chosen by its id below zero.
  const chosen = ids(DTO.BatchIDs).flatMap((id) =>
    id < 0 ? { ProductID: -id, BatchID: 0 } : (context.store.get('Batch', id) ?? []),
  );
  if (chosen.length) return chosen.map(({ ProductID, BatchID }) => ({ ProductID, BatchID, pieces: 0 }));
  return goodsWithStatus(request);
}

/** What came in or lies here, or where the options say; of all people, or of those whom they name. */
function goodsWithStatus(request: Request): Goods[] {
  const { DTO, context, from, to } = request;
  const isElsewhere = ['CompanyIDs', 'LocationIDs', 'WarehouseIDs'].some((option) => ids(DTO[option]).length);
  const there: Clause[] = isElsewhere ? atPlaces(request) : [['LocationID = ?', context.place.LocationID]];
  const byThem = voucherFilter(only('UserIDs', DTO), context, []);
  const bought = (first: string, last: string) =>
    goodsMoved(request, ...there, ...byThem, [
      // Goods want their labels when they come, whenever their bill does.
      `VouDate BETWEEN ? AND ? AND VouID IN (
         SELECT VouID FROM vouchers WHERE VoucherType IN ('Purchase', 'Purchase Challan'))`,
      first,
      last,
    ]);
  if (DTO.Status_Sort === 'Purchased In Period') return bought(from, to);
  if (!['In Stock', 'All Products'].includes(DTO.Status_Sort)) return bought(today(), today());

  const goods = DTO.Status_Sort === 'In Stock' ? goodsMoved(request, ...there) : allGoods(context.store);
  if (!isElsewhere && !byThem.length) return goods;
  const keyOf = ({ ProductID, BatchID }: Goods) => `${ProductID} ${BatchID}`;
  const came = new Set(goodsMoved(request, ...there, ...byThem, ['QtyIn > 0']).map(keyOf));
  return goods.filter((own) => came.has(keyOf(own)));
}

/** A chain of 8.4 g is one piece, and so is each of ten coins. Of gold that is weighed when it is sold one label says enough. */
function copiesFor(store: Store, product: Data, batch: Data | undefined, pieces: number): number {
  if (isByWeight(store, batch)) return countOfPieces(store, batch, pieces);
  return gramsInOne(store, product) ? 1 : Math.max(1, Math.round(pieces));
}

/** A row for each label that can be printed. Of goods that came in there are as many copies as pieces. */
export function labelRows(request: Request): Data[] {
  const { context, products, DTO } = request;
  const { store } = context;
  const complete = productsFor(context);
  const costs = seesCosts(context);
  const haveOwn = batchesHavePrices(store);
  const taxIn = taxInRates(context);
  const { DefaultCopies } = labelLayout(store);
  const counts = ids(DTO.VouIDs).length > 0 || String(DTO.Status_Sort).startsWith('Purchased');
  return goodsFor(request).flatMap(({ ProductID, BatchID, pieces }) => {
    const known = products.has(ProductID) && store.get('Product', ProductID);
    if (!known) return [];
    const product = complete(known);
    const batch = batchAt(context.place, store.get('Batch', BatchID));
    // What a batch says of its rates counts, as far as it says something.
    const rate = (field: string) => number(batch?.[field]) || number(product[field]);
    const CostRate = costs ? rate('CostRate') : 0;
    const SalesRate = number((haveOwn && batch?.SalesRate) || product.SalesRate);
    const earned = SalesRate / taxIn(ProductID);
    return {
      ProductID,
      BatchID,
      ProductCode: known.AliasName ?? '',
      BatchNo: batch?.BatchName ?? '',
      ProductName: known.ProductName,
      PrintCopies: counts && pieces ? copiesFor(store, known, batch, pieces) : DefaultCopies,
      CostRate,
      PurchaseRate: costs ? rate('PurchaseRate') : 0,
      MarkUp: CostRate ? roundTo((earned / CostRate - 1) * 100, 2) : 0,
      Margin: CostRate && earned ? roundTo((1 - CostRate / earned) * 100, 2) : 0,
      SalesRate,
      MRP: rate('MRP'),
    };
  });
}

/** How many of its product's first unit a piece is that is sold by its weight: of a chain that was cut what is left of it. */
function sizeNow({ database, store, place }: Context, batch: Data | undefined): number {
  const size = sizeOfPiece(store, batch);
  if (!size) return 0;
  const { pieces } = prepared(
    database,
    'SELECT round(total(Qty), 4) AS pieces FROM lying WHERE CompanyID = ? AND ProductID = ? AND BatchID = ? AND Qty > 0',
  ).get(place.CompanyID, batch!.ProductID, batch!.BatchID)!;
  return onePieceOf(store, batch!, number(pieces));
}

/** What is printed on the labels of some rows. Whoever reads a price there pays no more, whether or not the rates hold the tax. */
export function labelsOf(context: Context, rows: readonly Data[]): Data[] {
  const { store } = context;
  const complete = productsFor(context);
  const counter = { taxed: true, interstate: false, inclusive: counterHoldsTax(context) };
  const terms = { ...counter, cashDiscount: 0, specialDiscount: 0 };
  return rows
    .filter((row) => number(row.PrintCopies) > 0)
    .map(({ ProductID, BatchID, PrintCopies }) => {
      const known = store.get('Product', ProductID);
      if (!known) throw new Refusal('One of these products does not exist any more. Press Show again.');
      const product = complete(known);
      const batch = batchAt(context.place, store.get('Batch', BatchID));
      const MRP = number(batch?.MRP) || number(product.MRP);
      // Whoever reads it wants to know what the whole piece costs, also where it is sold by the gram.
      const size = sizeNow(context, batch);
      const Qty = size || 1;
      const { Rate } = priceInPiece(store, batch, batchRate(store, batch) || number(product.SalesRate));
      const unit = store.get('UnitName', unitsOf(known)[0].UnitID)?.ComboName;
      const each = !size && gramsInOne(store, known) ? ` per ${unit}` : '';
      return {
        name: String(known.ProductName),
        code: codeOn(context, known, batch),
        // What gold costs is another sum tomorrow, and what it weighs stays.
        weight: size ? `${size} ${unit}` : '',
        batch: batch?.BatchName ?? '',
        // The price of gold is long, and everybody knows it without a word.
        caption: size ? '' : `${MRP ? 'MRP' : 'Price'}${each}`,
        price: MRP
          ? roundTo(MRP * Qty, 2)
          : number(price({ ...only('GSTRate Tax3Rate', product), Qty, Rate }, terms).NetAmount),
        copies: Math.round(number(PrintCopies)),
      };
    });
}

/** What can be asked of the labels. They are no report that others could open: their screen prints them. */
export const labelEntry: Entry = { rows: labelRows, options: [...inPeriod, warehouses], merges: true };
