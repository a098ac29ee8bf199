import type { Data } from '../../../src/app/kit/data.ts';
import { number } from '../../basics/values.ts';
import { among, rowsWhere } from '../shared/clauses.ts';
import { account, type Entries, inPeriod } from '../shared/entry.ts';
import { none } from '../shared/filters.ts';
import { add, type Report, type Request, round, total, withNumbers } from '../shared/request.ts';
import { piecesMoved } from '../shared/row-filters.ts';
import { linesOf, placeAsked, plain, purchases, sales, signOf, vouchersOf } from '../shared/voucher-registers.ts';
import { keyOf } from '../../vouchers/stock/worth.ts';
import { locationsAsked, quantity } from '../stock/movements.ts';
import { ownPrices, type RateOf } from '../stock/own-rates.ts';
import { type Shelf, shelvesOf, worthBy } from '../stock/shelves.ts';

/** Pieces of a product that came with one purchase: those that lay there before the period, those that lie there, and the others. */
interface Delivery {
  VouID: number;
  opening: number;
  closing: number;
  gone: number;
}

/** What came with notes until the end of a period and was not billed by then, by its goods, the newest first. */
function unbilledOf({ context, products, to }: Request): Map<string, Data[]> {
  const rows = context.database
    .prepare(
      `SELECT ProductID, BatchID, note.LocationID, vouchers.VouID, vouchers.VouDate AS day, vouchers.VouDate AS LotDate, 1 AS isVendors,
         round(sum(QtyIn) - (
           SELECT coalesce(sum(taken.Owned + taken.QtyOut), 0) FROM items JOIN movements AS taken USING (BillingID)
           WHERE items.RefBillingID = note.BillingID AND taken.BatchID = note.BatchID AND taken.VouDate <= ?2), 4) AS Owned
       FROM vouchers CROSS JOIN movements AS note USING (VouID)
       WHERE vouchers.CompanyID = ?1 AND VoucherType IN ('Purchase Challan', 'Stock Inward') AND vouchers.VouDate <= ?2
         AND QtyIn > 0 AND note.Owned = 0
       GROUP BY note.BillingID, BatchID ORDER BY vouchers.VouDate DESC, vouchers.VouID DESC`,
    )
    .all(context.place.CompanyID, to) as Data[];
  return Map.groupBy(
    rows.filter(({ ProductID, Owned }) => products.has(ProductID) && Owned > 0),
    (row) => keyOf(row as Shelf),
  );
}

/** What was bought of some goods, and what is not billed yet, all of it the newest first. */
function* inTurn(bought: Iterable<Data>, unbilled: readonly Data[]): Iterable<Data> {
  const left = [...unbilled];
  for (const row of bought) {
    while (left.length && left[0].LotDate >= row.LotDate) yield left.shift()!;
    yield row;
  }
  yield* left;
}

/** The deliveries that were found for some goods, and how many pieces that lay or lie there came with none of them. */
interface Found {
  found: Delivery[];
  opening: number;
  closing: number;
}

/**
 * Finds the deliveries with which goods came that were there in a period: all of the period, and before it the last ones until so
 * many pieces as lay there then are found. What is left came last. Goods that were sold without any of these came with the last one.
 * What lies at a place was delivered there, and only what is more than that has been brought from elsewhere.
 */
function deliveriesOf(request: Request): (goods: Shelf, opening: number, closing: number) => Delivery[] {
  const { context, from, to } = request;
  const [unbilled, places] = [unbilledOf(request), locationsAsked(request)];
  // Newest first, and what went back to a supplier stands before its purchase. Left to itself, the database would read all sales.
  const bought = context.database.prepare(
    `SELECT Owned, movements.LocationID, movements.VouID, movements.VouDate AS day, LotDate, VoucherType = 'Purchase' AS isVendors
     FROM movements INDEXED BY bought JOIN vouchers USING (VouID)
     WHERE movements.CompanyID = ? AND ProductID = ? AND BatchID = ? AND Cost IS NOT NULL AND Owned <> 0 AND movements.VouDate <= ?
     ORDER BY LotDate DESC, LotVouID DESC, LotRow DESC, Owned`,
  );
  const find = (goods: Shelf, opening: number, closing: number, isThere: boolean): Found => {
    const { ProductID, BatchID } = goods;
    const found: Delivery[] = [];
    let [before, left, pieces, returned] = [opening, closing, 0, 0];
    const unknown = { opening, closing };
    const rows: Iterable<Data> = bought.iterate(context.place.CompanyID, ProductID, BatchID, to);
    for (const { Owned, LocationID, VouID, day, isVendors } of inTurn(rows, unbilled.get(keyOf(goods)) ?? [])) {
      if (places.has(LocationID) !== isThere) continue;
      pieces = quantity(pieces + Owned);
      // What went back to its supplier in the period lay there before it, and was not sold.
      if (Owned < 0 && day >= from) returned = quantity(returned - Owned);
      const lay = day < from ? Math.max(0, Math.min(quantity(pieces + returned), before)) : 0;
      if (pieces <= 0 && !lay) {
        if (Owned > 0) returned = 0;
        continue;
      }
      if (day < from && !lay && found.length) break;
      unknown.opening = Math.max(0, quantity(unknown.opening - lay));
      unknown.closing = Math.max(0, quantity(unknown.closing - (lay || pieces)));
      // What the books began with, or what was made, came from no vendor.
      if (isVendors) {
        const own = lay ? Math.max(0, quantity(lay - returned)) : pieces;
        const lies = Math.max(0, Math.min(own, left));
        found.push({ VouID, opening: lay, closing: lies, gone: quantity(own - lies) });
        [before, left] = [quantity(before - lay), quantity(left - lies)];
      }
      [pieces, returned] = [0, 0];
    }
    return { found, ...unknown };
  };
  return (goods, opening, closing) => {
    const there = find(goods, opening, closing, true);
    const isAll = there.found.length && !there.opening && !there.closing;
    if (isAll || places.size === context.store.names('Location').size) return there.found;
    const brought = find(goods, there.opening, there.closing, false).found;
    if (!there.found.length) return brought;
    return [...there.found, ...brought.filter((one) => one.opening || one.closing).map((one) => ({ ...one, gone: 0 }))];
  };
}

/** The figures about each part of a delivery: its pieces, and what follows from them. */
const parts = {
  opening: ['OpQty', 'OpAmount'],
  gone: ['SalesQty', 'SalesValue', 'Profit'],
  closing: ['ClQty', 'ClAmount', 'ExpectedProfit'],
} as const;

const sum = (all: readonly number[]): number => all.reduce((one, other) => one + other, 0);

/** Divides some pieces by weights. Nobody sells a third of a fan: whole pieces stay whole, and none gets lost. */
function dividePieces(pieces: number, weights: readonly number[]): number[] {
  const all = sum(weights);
  const isWhole = [pieces, ...weights].every(Number.isInteger);
  let [passed, given] = [0, 0];
  return weights.map((weight) => {
    const before = given;
    passed += weight;
    given = (pieces * passed) / all;
    if (isWhole) given = Math.round(given);
    return given - before;
  });
}

/** What the figures of some goods come to for each delivery that these were part of. */
function divideFigures(figures: Data, deliveries: readonly Delivery[]): Data[] {
  const shares = deliveries.map((): Data => ({}));
  for (const part of ['opening', 'gone', 'closing'] as const) {
    const own = deliveries.map((delivery) => delivery[part]);
    const weights = own.some(Boolean) ? own : deliveries.map(({ opening, closing, gone }) => opening + closing + gone);
    const [counted, ...amounts] = parts[part];
    const pieces = dividePieces(figures[counted], weights);
    // Money goes with the pieces. It may be there without any: what was sold came back, at another price.
    const [portions, all] = figures[counted] ? [pieces, figures[counted]] : [weights, sum(weights)];
    for (const [at, share] of shares.entries()) {
      share[counted] = pieces[at];
      for (const field of amounts) share[field] = (figures[field] * portions[at]) / all;
    }
  }
  return shares;
}

/** By what the lines of each type are added up. */
const fields: Record<string, string[]> = {
  'Vendor Summary': ['AccountName'],
  'City Summary': ['City'],
  'Product Summary': ['ProductName'],
  'City (Vendor Wise)': ['City', 'AccountName'],
  'Vendor (Bill Wise)': ['AccountName', 'VouID'],
  'Vendor (Product Wise)': ['AccountName', 'ProductName'],
  'City (Product Wise)': ['City', 'ProductName'],
};
const figures =
  `PurchaseQty PurchaseValue PurchaseReturnQty PurchaseReturnValue SalesQty SalesValue OpQty OpAmount ClQty
  ClAmount Profit ExpectedProfit`.split(/\s+/);

/** What was there of some goods, was sold in the period and is left. */
function figuresOf(priceOf: RateOf, product: Data, sold: readonly Data[], shelves: readonly Shelf[]): Data {
  const [SalesQty, SalesValue, CostValue] = ['Qty', 'TaxableAmount', 'CostValue'].map((field) =>
    add(sold, field, signOf),
  );
  const [OpQty, OpAmount, ClQty, ClAmount] = (['OpQty', 'OpAmount', 'ClQty', 'ClAmount'] as const).map((field) =>
    add(shelves, field),
  );
  const ExpectedProfit = worthBy(priceOf, product, shelves, 'ClQty') - ClAmount;
  const Profit = SalesValue - CostValue;
  return { OpQty, OpAmount, SalesQty, SalesValue, ClQty, ClAmount, Profit, ExpectedProfit };
}

/** Sold lines with a batch each: a row can sell pieces of several, and then each piece has its part of it. */
function inBatches({ context }: Request, lines: readonly Data[]): Data[] {
  const several = lines.filter(({ Batch, BatchID }) => Batch && !number(BatchID)).map(({ BillingID }) => BillingID);
  const moved = Map.groupBy(
    rowsWhere(
      context,
      [`SELECT BillingID, BatchID, ${piecesMoved} AS pieces FROM movements`],
      [among('BillingID', several)],
    ),
    ({ BillingID }) => BillingID as number,
  );
  return lines.flatMap((line) => {
    const own = moved.get(line.BillingID) ?? [];
    const parts = own.map(({ BatchID, pieces }): Data => {
      const counted = ['Qty', 'TaxableAmount', 'CostValue'].map((field) => [
        field,
        (line[field] * pieces) / add(own, 'pieces'),
      ]);
      return { ...line, BatchID, ...Object.fromEntries(counted) };
    });
    return parts.length ? parts : [line];
  });
}

/** The batches of a product, each with what was sold of it and where it lies. Goods without any are one. */
function apart(sold: readonly Data[], shelves: readonly Shelf[]): [sold: readonly Data[], shelves: readonly Shelf[]][] {
  const [lines, lying] = [sold, shelves].map((rows) => Map.groupBy(rows as Data[], ({ BatchID }) => number(BatchID)));
  const batches = new Set([...lines.keys(), ...lying.keys()]);
  if (batches.has(0)) return [[sold, shelves]];
  return [...batches].map((id) => [lines.get(id) ?? [], (lying.get(id) ?? []) as Shelf[]]);
}

/** What each product came to, for everybody whose pieces these were: the same, whoever of them is asked for. */
function sharesOf(request: Request, supplied: readonly Data[]): Data[] {
  const { DTO, products, someAccounts } = request;
  const asksNobody = [DTO.SelectedAccountNames, DTO.SelectedCityNames].includes(none);
  const everybody = { ...request, someAccounts: false };
  const [sold, brought] = [inBatches(request, linesOf(everybody, vouchersOf(everybody, sales))), supplied].map(
    (lines) => Map.groupBy(lines, ({ ProductID }) => ProductID as number),
  );
  const shelves = Map.groupBy(shelvesOf(request), ({ ProductID }) => ProductID);
  const deliveries = deliveriesOf(request);
  const priceOf = ownPrices(request);
  const everything = [...new Set([...sold.keys(), ...shelves.keys()])].flatMap((ProductID) =>
    apart(sold.get(ProductID) ?? [], shelves.get(ProductID) ?? []).map((both) => [ProductID, ...both] as const),
  );
  const goods = everything.flatMap(([ProductID, lines, own]) => {
    const product = products.get(ProductID) ?? {};
    const figures = figuresOf(priceOf, product, lines, own);
    if (!Object.values(figures).some((figure) => round(figure))) return [];
    const found = [...Map.groupBy(own, ({ BatchID }) => BatchID).values()].flatMap((batch) =>
      deliveries(batch[0], add(batch, 'OpQty'), add(batch, 'ClQty')),
    );
    // Services lie nowhere. They are known by their bills of the period.
    const bills = (brought.get(ProductID) ?? []).filter((line) => signOf(line) > 0);
    const from = found.length
      ? found
      : bills.map(({ VouID, Qty }): Delivery => ({ VouID, opening: 0, closing: 0, gone: Qty }));
    return { product, figures, from };
  });

  const named = new Set(goods.flatMap(({ from }) => from.map(({ VouID }) => VouID)));
  // A branch sells what another place has bought.
  const bought = { ...request, vouchers: [], someAccounts: true, DTO: { ...DTO, VouIDs: [0, ...named].join() } };
  const bills = new Map(
    vouchersOf(bought, ['Purchase', 'Purchase Challan', 'Stock Inward']).map((bill) => [bill.VouID, bill]),
  );
  return goods.flatMap(({ product, figures, from }) => {
    // What the books began with, or was made here, came from nobody.
    if (!from.length)
      return someAccounts && !asksNobody ? [] : [{ ...placeAsked(request), ...product, ...figures, AccountName: none }];
    const shares = divideFigures(figures, from);
    return from.flatMap(({ VouID }, at) => {
      const bill = bills.get(VouID);
      return bill ? [{ ...bill, ...product, ...shares[at] }] : [];
    });
  });
}

/** What vendors supplied, and what became of their goods, whenever they brought them. */
const vendors: Report = (request) => {
  const { DTO, name, chosenAccounts } = request;
  // The columns of the screen follow the type, also where nobody can choose one.
  if (name === 'PurchaseVsSales') DTO.RegisterType = 'Product Summary';
  const type = String(DTO.RegisterType || 'Vendor (Product Wise)');
  const everybody = { ...request, someAccounts: false };
  const supplied = linesOf(everybody, vouchersOf(everybody, purchases));
  const bought = supplied
    .filter(({ AccountID }) => chosenAccounts.has(AccountID))
    .map((line) => {
      const side = signOf(line) < 0 ? 'PurchaseReturn' : 'Purchase';
      // Its own cost and profit say nothing of what became of it.
      return { ...line, Profit: 0, [`${side}Qty`]: line.Qty, [`${side}Value`]: line.TaxableAmount } as Data;
    });
  const key = (row: Data) => JSON.stringify(fields[type].map((field) => row[field]));
  // A click leads to what the whole line is about, not to the first thing in it.
  const about = { VouID: 'VouID', ProductID: 'ProductName', AccountID: 'AccountName', GroupID: 'AccountName' };
  const others = Object.entries(about).filter(([, field]) => !fields[type].includes(field));
  const rows = total([...bought, ...sharesOf(request, supplied)], key, figures).filter((row) =>
    figures.some((field) => round(row[field])),
  );
  return plain(withNumbers(rows)).map((row) => ({
    ...row,
    ...Object.fromEntries(others.map(([id]) => [id, 0])),
    ProfitPercent: row.SalesValue ? round((row.Profit / row.SalesValue) * 100) : 0,
  }));
};

const ofVendors = { rows: vendors, options: inPeriod };

export const vendorReports = {
  PurchaseVsSales: ofVendors,
  VendorPerformance: { ...ofVendors, types: Object.keys(fields), parts: account },
  VendorStockAndSales: { ...ofVendors, parts: account },
} satisfies Entries;
