/*
 * Makes the rows of the stock reports, from summaries and goods that do not move to journals, and
 * ties each to its options. Most of it starts from shelvesOf, which tells what lay, came, went and
 * lies there for goods in one place, or from flowsOf, which gives the single movements. valued
 * adds shelves up into one row of quantities, amounts and rates, for summary as well as for
 * stockAndSales, and summary takes its profits from the latter. The table at the end names the
 * function behind each report; the short analyses there run the same functions and keep fewer
 * columns.
 */
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { damageWarehouses } from '../masters/warehouses.ts';
import { daysBetween, dayText, later } from '../time.ts';
import { number } from '../values.ts';
import { arrivalsOf } from './arrivals.ts';
import { days, type Entries, goods, lying, options, product, since } from './entry.ts';
import { batches } from './batch-reports.ts';
import { atLocation as shelf, batchAt, fixedRates, isService, lastSales, quantity, rateIn } from './movements.ts';
import { ownRates, worthAt } from './own-rates.ts';
import { reorder } from './reorder.ts';
import { add, only, type Report, type Request, round, total, withNumbers } from './request.ts';
import { flowsOf, type Shelf, shelvesOf, weights, weightsIn, weightsOf } from './shelves.ts';
import { salesOf } from './sold.ts';
import { besideMovements, besideStock, inUnits } from './stock-columns.ts';
import { stockRegister } from './stock-register.ts';
import { placeOf, placesOf, plain, signOf } from './voucher-registers.ts';

const summary: Report = (request) => {
  const { DTO, products, from } = request;
  const places = placesOf(request);
  const fixed = fixedRates(request);
  const warehouses = request.context.store.names('Warehouse');
  const type = String(DTO.RegisterType);
  // byWarehouse makes its columns out of lines that are already split by warehouse, so its list is
  // kept apart even if WithWarehouse is off.
  const apart = isOn(DTO.WithWarehouse) || type === 'Columnar Warehouse Wise';
  // The opening list is the same report one day before the period: for a period from 1 April, `to`
  // becomes 31 March.
  if (/^Batch/.test(type)) return batches({ ...request, ...(type.endsWith('(Opening)') && { to: later(from, -1) }) });

  // If warehouses are not kept apart, the key ends in the word false for all of them and they fall
  // into one line: location 2 and product 7 give 2,7,false, but 2,7,4 for warehouse 4 when they
  // are.
  const shelves = Map.groupBy(shelvesOf(request), ({ ProductID, LocationID, WarehouseID }) =>
    [LocationID, ProductID, apart && WarehouseID].join(),
  );
  // What was earned belongs to the goods of a location, wherever they lay in it.
  const earned = isOn(DTO.ShowProfits) && !apart ? Map.groupBy(stockAndSales(request), shelf) : undefined;
  const lines = [...shelves.values()].map((own) => {
    const { LocationID, WarehouseID } = own[0];
    const product = products.get(own[0].ProductID)!;
    const amounts = valued(fixed, product, own);
    const Stock = amounts.ClQty;
    const shared = { ...places(LocationID), ...product, ProductGroup: product.Group };
    // The names are given even if no profits are asked for; their values are undefined then, as
    // they are for goods without a row in `earned`.
    const { SalesValue, CostValue, Profit } = earned?.get(shelf(own[0]))?.[0] ?? {};
    const profit = { SalesValue, CostValue, Profit };
    return {
      ...shared,
      ...profit,
      LocationID,
      Warehouse: warehouses.get(WarehouseID) ?? '',
      ...amounts,
      Stock,
    } as Data;
  });
  const rows = besideStock(request, lines);
  // Both of these need the rows before any are hidden: what nilStock does not find here with
  // stock, it lists as missing.
  if (type === 'Nil Stock Summary') return nilStock(request, rows);
  if (type === 'Columnar Warehouse Wise') return byWarehouse(rows);
  // Goods that were billed after they had left are gone, but their worth moved.
  const moves = ({ Stock, OutAmount, ClAmount }: Data) =>
    Stock || ClAmount || (isOn(DTO.ShowGoodsOutward) && OutAmount);
  // Detailed lists also keep goods of which nothing lies there and nothing is worth anything. The
  // others need stock or a closing amount, or an outward amount if that column is shown.
  const shown = isOn(DTO.IncludeNilStock) || type.startsWith('Detailed') ? rows : rows.filter(moves);
  const field = { Category: 'Category', Brand: 'Brand' }[DTO.PrimaryColumn as string] ?? 'Group';
  // ProductSort is a position in this list. One that is not in it falls back to the name.
  const sort = ['ProductName', 'ProductCode', 'Packing'][number(DTO.ProductSort)] ?? 'ProductName';
  const text = (row: Data) => `${row[field]}\t${row[sort]}`;
  const sorted = shown.sort((one, other) => text(one).localeCompare(text(other)));
  // revalued gets all rows and not just those shown, since goods that were filtered out may still
  // carry a revaluation.
  if (!isOn(DTO.ShowGrouped)) return plain(withNumbers([...inUnits(request, sorted), ...revalued(rows)]));
  const amounts = sides.flatMap((side) => [`${side}Qty`, `${side}Owned`, `${side}Amount`]);
  // Quantities and amounts add up, but rates do not: 10 pieces at 5 and 30 at 7 are not 40 at 12.
  // They are therefore found anew from the sums of the group.
  const groups = total(sorted, (row) => `${row.LocationName}\t${row[field]}`, [...amounts, ...weights, 'Stock']).map(
    (row) => ({
      ...row,
      ...Object.fromEntries(sides.map((side) => [`${side}Rate`, rateIn(row, side)])),
    }),
  );
  // A group stands for several products, so it must not go to inUnits under the number of one of
  // them.
  const told = inUnits(
    request,
    groups.map((row) => ({ ...row, ProductID: 0 })),
  );
  return plain(withNumbers([...told, ...revalued(rows)]));
};

/**
 * The beginnings of the column names: opening, inward, outward and closing. With Qty, Owned,
 * Amount and Rate behind them they must match the fields of a shelf and the columns of a row, as
 * in OpQty or ClAmount.
 */
const sides = ['Op', 'Inw', 'Out', 'Cl'];

/**
 * Some shelves together, with the rate of what lay there, came, went and lies there. They are worth what was paid for them,
 * or as much as their rates say, if the report asks for some.
 */
function valued(fixed: ReturnType<typeof fixedRates>, product: Data, shelves: readonly Shelf[]): Data {
  const row: Data = { Revaluation: 0, ...weightsOf(shelves) };
  // A set drops equal rates, so `another` stays undefined if the shelves agree. Batches at 12 and
  // 12 leave the one rate 12; batches at 12 and 15 leave two, and the rate must come from the
  // amounts instead. Without fixed rates, `rate` is undefined as well.
  const [rate, another] = new Set(shelves.map(({ BatchID }) => fixed?.(product, BatchID)));
  for (const side of sides) {
    const pieces = (row[`${side}Qty`] = add(shelves, `${side}Qty`));
    row[`${side}Amount`] = round(
      fixed ? worthAt(fixed, product, shelves, `${side}Qty` as keyof Shelf) : add(shelves, `${side}Amount`),
    );
    // At fixed rates all pieces count as owned, so that the amount is divided by the same pieces
    // that it was made from.
    row[`${side}Owned`] = fixed ? pieces : add(shelves, `${side}Owned`);
    row[`${side}Rate`] = another === undefined ? (rate ?? rateIn(row, side)) : rateIn(row, side);
  }
  // Fixed rates know no revaluation, so the column keeps its 0 and revalued finds nothing to tell.
  if (fixed) return row;
  const revaluation = round(add(shelves, 'Revaluation'));
  // If goods went out, the difference belongs to what they cost: an outward amount of 200 and a
  // revaluation of 15 make 215. If none did, the 15 wait in their own column for revalued to put
  // them at the end of the list.
  row[row.OutQty || row.OutAmount ? 'OutAmount' : 'Revaluation'] += revaluation;
  row.OutAmount = round(row.OutAmount);
  // The loop found this rate before the revaluation was added to the amount, so it is found once
  // more.
  return { ...row, OutRate: rateIn(row, 'Out') };
}

/** The last lines of a list say what goods that did not go are worth less, because others cost something else. */
const revalued = (rows: readonly Data[]): Data[] =>
  total(
    rows.filter(({ Revaluation }) => Revaluation),
    ({ LocationName }) => LocationName,
    ['Revaluation'],
  )
    .filter(({ Revaluation }) => round(Revaluation))
    .map(({ Company, CompanyName, Location, LocationName, Revaluation }) => ({
      Company,
      CompanyName,
      Location,
      LocationName,
      ProductName: 'Revaluation',
      Description: 'Revaluation',
      OutAmount: round(Revaluation),
    }));

const nilStock = (request: Request, rows: readonly Data[]): Data[] => {
  // One row with stock is enough to keep a product off the list, wherever that is. Stock of 0 or
  // below does not count as being there.
  const there = new Set(rows.filter(({ Stock }) => Stock > 0).map(({ ProductID }) => ProductID));
  const place = placeOf(request);
  // The list starts from the products and not from the rows, so that goods which never moved are
  // on it too. Services have no stock to run out of and are left out.
  return [...request.products.values()]
    .filter(({ ProductID }) => !there.has(ProductID) && !isService(request, ProductID))
    .map((product) => ({ ...product, ...place }));
};

/** A column for the stock of each warehouse. */
const byWarehouse = (rows: readonly Data[]): Data[] => {
  const nameOf = ({ Warehouse }: Data): string => Warehouse || 'Main Store';
  // Each row has all of them, so that their columns stand before the total.
  const none = Object.fromEntries([...new Set(rows.map(nameOf))].sort().map((name) => [name, 0]));
  // With warehouses A, B and Main Store, goods with 5 pieces in A and 3 in Main Store get 5, 0 and
  // 3, and a Stock of 8. The zeros of `none` come first and are overwritten where there is a row.
  return [...Map.groupBy(rows, ({ Location, ProductID }) => `${Location} ${ProductID}`).values()].map((own) => {
    const { Company, Location, ProductID, Group, ProductName, UnitName } = own[0];
    return {
      Company,
      Location,
      ProductID,
      Group,
      ProductName,
      UnitName,
      ...none,
      ...Object.fromEntries(own.map((row) => [nameOf(row), row.Stock])),
      Stock: add(own, 'Stock'),
    };
  });
};

/** The parts of this report, and the vouchers that each of them counts. Whatever else went out was sold. */
const parts: Record<string, string[]> = {
  Purchase: ['Purchase', 'Purchase Challan'],
  SalesReturn: ['Sale Return', 'Sale Challan Return'],
  StockInward: ['Stock Inward', 'Opening Stock'],
  LocationInward: ['Location Inward'],
  StockOutward: ['Stock Outward'],
  LocationOutward: ['Location Outward'],
  PurchaseReturn: ['Purchase Return', 'Purchase Challan Return'],
};
/**
 * These vouchers have no part of their own. stockAndSales leaves them out of the movements that it
 * reads and finds their share as what remains, so a kind of voucher that is in neither list, nor
 * remade, ends up in no column.
 */
const sales = ['Sale', 'Sale Challan'];
const isRemade = ({ VoucherType }: Data): boolean => VoucherType === 'Stock Journal' || VoucherType === 'Production';

/** What came in and went out by each kind of voucher, and what was earned by it. */
const stockAndSales: Report = (request) => {
  const { products, context } = request;
  const places = placesOf(request);
  const fixed = fixedRates(request);
  // Selling rates, used for the expected profit alone; all other amounts follow `fixed` or what
  // was paid.
  const priceOf = ownRates(request, 'SalesRate');
  const forDamage = damageWarehouses(context.store);
  const others = Map.groupBy(
    flowsOf(request, ({ VoucherType }) => !sales.includes(VoucherType)),
    shelf,
  );
  const billed = Map.groupBy(salesOf(request, true), shelf);
  // One row for the goods of a place, with their shelves in all its warehouses together.
  return [...Map.groupBy(shelvesOf(request), shelf)].map(([key, shelves]) => {
    const product = products.get(shelves[0].ProductID)!;
    const row: Data = { ...places(shelves[0].LocationID), ...product, ...valued(fixed, product, shelves) };
    const [moved, bills] = [others.get(key) ?? [], billed.get(key) ?? []];
    for (const [name, kinds] of Object.entries(parts)) {
      const own = moved.filter(({ VoucherType }) => kinds.includes(VoucherType));
      // Inward less outward, without the sign, so that parts which take goods away show positive
      // numbers too: 10 in and 2 out give 8, and 4 out give 4.
      row[`${name}Qty`] = Math.abs(quantity(add(own, 'QtyIn') - add(own, 'QtyOut')));
      row[`${name}Value`] = Math.abs(round(add(own, 'InwAmount') - add(own, 'OutAmount')));
    }
    // A journal can take out and put in the same goods, so both sides count.
    const remade = moved.filter(isRemade);
    Object.assign(row, {
      ProducedQty: quantity(add(remade, 'QtyIn')),
      ProducedValue: round(add(remade, 'InwAmount')),
      ConsumedQty: quantity(add(remade, 'QtyOut')),
      ConsumedValue: round(add(remade, 'OutAmount')),
    });
    // Damaged goods are told by the warehouse in which they lie and not by a voucher. They are
    // part of the closing stock as well, not beside it.
    const damaged = shelves.filter(({ WarehouseID }) => forDamage.includes(WarehouseID));
    // If 600 went out in all and 100 of it back to suppliers, the goods sold cost 500. The outward
    // amount of the row may hold a revaluation, which thus falls to the sales.
    const CostValue = round(row.OutAmount - add(moved, 'OutAmount'));
    // SalesValue counts only lines with a positive sign, whereas discount and profit also take off
    // what came back. Sales of 900, returns of 90 that cost 50, and a CostValue of 500 give a
    // profit of 900 - 90 - 500 + 50 = 360.
    return {
      ...row,
      LocationID: shelves[0].LocationID,
      DamagedQty: quantity(add(damaged, 'ClQty')),
      DamagedValue: round(add(damaged, 'ClAmount')),
      Discount: round(add(bills, 'Discount', signOf)),
      SalesQty: quantity(row.OutQty - add(moved, 'QtyOut')),
      SalesValue: round(add(bills, 'TaxableAmount', (line) => Number(signOf(line) > 0))),
      CostValue,
      // What came back was neither sold nor did it cost anything.
      Profit: round(add(bills, 'TaxableAmount', signOf) - CostValue + row.SalesReturnValue),
      ExpectedProfit: round(worthAt(priceOf, product, shelves, 'ClQty') - row.ClAmount),
    };
  });
};

/** Goods that have lain there for some time, and were not sold meanwhile. */
const notMoving: Report = (request) => {
  const { DTO, products, to } = request;
  // No days, or 0, mean 30.
  const least = number(DTO.DueDays) || 30;
  const arrivals = arrivalsOf(request);
  // What came only last week has had no time to be sold.
  const hasLain = (shelves: readonly Shelf[]) =>
    [...Map.groupBy(shelves, batchAt).values()]
      .flatMap((own) => arrivals(own[0], quantity(add(own, 'ClQty'))))
      .some(({ move }) => daysBetween(move.VouDate, to) >= least);
  // Grouped by product alone: stock is added up over all places, and a sale at one of them counts
  // for all.
  const shelves = Map.groupBy(shelvesOf(request), ({ ProductID }) => ProductID);
  const last = lastSales(request);
  const place = placeOf(request);
  // The order of the two filters matters: only goods with stock are sure to have shelves, and
  // hasLain relies on them. One batch with one arrival that is old enough will do, even if more
  // came yesterday.
  return withNumbers(
    [...products.values()]
      .map((product) => {
        const { ProductID } = product;
        const own = shelves.get(ProductID) ?? [];
        const [Stock, Amount] = [add(own, 'ClQty'), round(add(own, 'ClAmount'))];
        // Goods without a last sale get null for their days, which the filter lets through. With
        // 30 days asked, a sale 21 days before `to` keeps goods off the list and one 30 days
        // before does not.
        const day = last.get(ProductID);
        const more = day ? { LastSalesDate: dayText(day), Days: daysBetween(day, to) } : { Days: null };
        return {
          ...place,
          ...product,
          Stock,
          Rate: rateIn({ ClAmount: Amount, ClOwned: add(own, 'ClOwned') }, 'Cl'),
          Amount,
          ...more,
        } as Data;
      })
      .filter(({ Stock, Days }) => Stock > 0 && (Days === null || Days >= least))
      .filter(({ ProductID }) => hasLain(shelves.get(ProductID)!)),
  );
};

/** Goods that production, repacking and counting turned into others. */
const journal: Report = (request) => {
  const { DTO, products } = request;
  const places = placesOf(request);
  const warehouses = request.context.store.names('Warehouse');
  // Any other type leaves this undefined, and both sides are shown. Within this function the name
  // hides the imported `only`.
  const only = { 'Show Inward Entries Only': 'QtyIn', 'Show Outward Entries Only': 'QtyOut' }[
    DTO.RegisterType as string
  ];
  // Rows are sorted while VouDate is still the stored date, before dayText makes it a text to
  // read. The rate takes both sides together: 4 pieces in for 100 give 25, and a row without
  // pieces is divided by 1 instead of 0. QtyIn is handed to weightsIn by itself, because it was
  // taken out of `row` above.
  return withNumbers(
    besideMovements(request, flowsOf(request))
      .filter((row) => isRemade(row) && (!only || row[only]))
      .sort((one, other) => one.VouDate.localeCompare(other.VouDate) || one.VouID - other.VouID)
      .map(({ LocationID, VouID, VouDate, FullNo, ProductID, WarehouseID, QtyIn, QtyOut, ...row }) => ({
        ...places(LocationID),
        Batch: row.Batch,
        BatchID: row.BatchID,
        VouID,
        VouDate: dayText(VouDate),
        RefNo: FullNo,
        Rate: round((row.InwAmount + row.OutAmount) / (QtyIn + QtyOut || 1)),
        ProductID,
        ProductName: products.get(ProductID)!.ProductName,
        Warehouse: warehouses.get(WarehouseID),
        InwQty: QtyIn,
        InwAmount: row.InwAmount,
        OutQty: QtyOut,
        OutAmount: row.OutAmount,
        ...weightsIn({ QtyIn, ...row }),
      })),
  );
};

/**
 * For reports of what moved in a period. Those that look at the stock of one day take `lying`
 * alone.
 */
const moving = [since, ...lying];

/**
 * The texts in `types` are compared letter by letter in the functions above, partly by how they
 * begin or end, such as Detailed, Batch or (Opening). A new wording here without one there falls
 * through to the plain summary and raises no error.
 */
export const stockReports = {
  StockSummary: {
    rows: summary,
    options: [
      ...moving,
      goods,
      options(
        `ShowOpeningStock ShowGoodsInward ShowGoodsOutward ShowClosingStock ShowProfits ShowRackDetails
         ShowPendingDespatchQty ShowProductCode ShowProductPacking WithWarehouse ShowHSN ShowQty ShowRate ShowAmount
         ShowGrouped ExcludeStockTransferEntries IncludeNilStock ShowAlternateUnit AffectOrders ShowDamageStock ShowProductRegionalName
         ValuationBy DefaultUnit PrimaryColumn ProductSort`,
      ),
    ],
    types: [
      'Closing Stock Summary',
      'Detailed Stock Summary',
      'Nil Stock Summary',
      'Columnar Warehouse Wise',
      'Batch Wise Stock',
      'Batch Wise Stock (Opening)',
      'Damage Stock Summary',
    ],
    DTO: {
      ShowClosingStock: true,
      ShowQty: true,
      ShowRate: true,
      ShowAmount: true,
      PrimaryColumn: 'Group',
      DefaultUnit: 'Both',
    },
  },
  SmartStockSummaryAnalysis: {
    // The type is set in a copy, so the request of the caller stays as it was. Being a detailed
    // one, it keeps goods without stock.
    rows: (request) => summary({ ...request, DTO: { ...request.DTO, RegisterType: 'Detailed Stock Summary' } }),
    options: moving,
  },
  SmartClosingStockAnalysis: {
    // In contrast to the analysis above, this type drops goods with neither stock nor worth,
    // unless IncludeNilStock is on.
    rows: (request) =>
      summary({ ...request, DTO: { ...request.DTO, RegisterType: 'Closing Stock Summary' } }).map(
        only('ProductGroup ProductName Location Stock ClAmount'),
      ),
    options: lying,
  },
  StockRegister: {
    rows: stockRegister,
    options: [
      ...moving,
      options(
        `Vouchers ReportView ShowRate ShowAmount ShowAlternateUnit WithWarehouse ShowBatch ShowTaxAmount ShowHSN SortByBatch
         ExcludeStockTransferEntries ShowDamageStock`,
      ),
    ],
    parts: product,
    DTO: { Vouchers: 'All Vouchers', ShowRate: true },
  },
  StockJournalRegister: {
    rows: journal,
    options: moving,
    types: ['All Entries', 'Show Inward Entries Only', 'Show Outward Entries Only'],
  },
  SmartStockJournalAnalysis: {
    rows: (request) => journal(request).map(only('ProductName Warehouse InwQty OutQty')),
    options: moving,
  },
  SmartStockAgainstSalesAnalysis: {
    rows: (request) => stockAndSales(request).map(only('Group ProductName SalesQty ClQty')),
    options: moving,
  },
  StockAndSales: { rows: stockAndSales, options: [...moving, goods] },
  ReorderStatus: {
    rows: reorder,
    options: [...moving, goods, options('ShowProductCode ShowSalesOrderQty ShowPurchaseOrderQty ShowMRP ProductSort')],
    types: ['On Turnover', 'On Minimum Qty', 'On Miximum Qty'],
    DTO: { ShowMRP: true, ShowPurchaseOrderQty: true, ShowSalesOrderQty: true },
  },
  NonMovingProducts: { rows: notMoving, options: [...lying, goods], parts: days, DTO: { DueDays: 30 } },
} satisfies Entries;
