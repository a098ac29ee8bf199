import { type Data, isOn } from '../../src/app/kit/data.ts';
import { dayText as shortDay } from '../../src/app/kit/dates.ts';
import { damageWarehouses } from '../masters/warehouses.ts';
import { daysBetween, dayText, later } from '../time.ts';
import { number } from '../values.ts';
import { days, type Entries, goods, lying, options, product, since } from './entry.ts';
import { batches } from './batch-reports.ts';
import { atLocation as shelf, lastSales, quantity, rateOf } from './movements.ts';
import { reorder } from './reorder.ts';
import { add, monthOf, only, type Report, type Request, round, total, withNumbers } from './request.ts';
import { flowsOf, type Shelf, shelvesOf, weights, weightsOf } from './shelves.ts';
import { salesOf } from './sold.ts';
import { besideMovements, besideStock, inUnits } from './stock-columns.ts';
import { placeOf, placesOf, signOf } from './voucher-registers.ts';

const summary: Report = (request) => {
  const { DTO, products, from } = request;
  const places = placesOf(request);
  const warehouses = request.context.store.names('Warehouse');
  const type = String(DTO.RegisterType);
  const apart = isOn(DTO.WithWarehouse) || type === 'Columnar Warehouse Wise';
  if (/^Batch/.test(type)) return batches({ ...request, ...(type.endsWith('(Opening)') && { to: later(from, -1) }) });

  const shelves = Map.groupBy(shelvesOf(request), ({ ProductID, LocationID, WarehouseID }) =>
    [LocationID, ProductID, apart && WarehouseID].join(),
  );
  // What was earned belongs to the goods of a location, wherever they lay in it.
  const earned = isOn(DTO.ShowProfits) && !apart ? Map.groupBy(stockAndSales(request), shelf) : undefined;
  const lines = [...shelves.values()].map((own) => {
    const { LocationID, WarehouseID } = own[0];
    const product = products.get(own[0].ProductID)!;
    const amounts = valued(request, product, own);
    const Stock = amounts.ClQty;
    const shared = { ...places(LocationID), ...product, ProductGroup: product.Group };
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
  if (type === 'Nil Stock Summary') return nilStock(request, rows);
  if (type === 'Columnar Warehouse Wise') return byWarehouse(rows);
  // Goods that were billed after they had left are gone, but their worth moved.
  const moves = ({ Stock, OutAmount, ClAmount }: Data) =>
    Stock || ClAmount || (isOn(DTO.ShowGoodsOutward) && OutAmount);
  const shown = isOn(DTO.IncludeNilStock) || type.startsWith('Detailed') ? rows : rows.filter(moves);
  const field = { Category: 'Category', Brand: 'Brand' }[DTO.PrimaryColumn as string] ?? 'Group';
  const sort = ['ProductName', 'ProductCode', 'Packing'][number(DTO.ProductSort)] ?? 'ProductName';
  const text = (row: Data) => `${row[field]}\t${row[sort]}`;
  const sorted = shown.sort((one, other) => text(one).localeCompare(text(other)));
  if (!isOn(DTO.ShowGrouped)) return withNumbers([...inUnits(request, sorted), ...revalued(rows)]);
  const amounts = sides.flatMap((side) => [`${side}Qty`, `${side}Amount`]);
  const groups = total(sorted, (row) => `${row.LocationName}\t${row[field]}`, [...amounts, ...weights, 'Stock']).map(
    (row) => ({
      ...row,
      ...Object.fromEntries(sides.map((side) => [`${side}Rate`, rateIn(row, side)])),
    }),
  );
  const told = inUnits(
    request,
    groups.map((row) => ({ ...row, ProductID: 0 })),
  );
  return withNumbers([...told, ...revalued(rows)]);
};

const sides = ['Op', 'Inw', 'Out', 'Cl'];

/**
 * Some shelves together, with the rate of what lay there, came, went and lies there. They are worth what was paid for them,
 * or as much as a rate of the product says, if the report asks for one.
 */
function valued(request: Request, product: Data, shelves: readonly Shelf[]): Data {
  const fixed = rateOf(request, product);
  const row: Data = { Revaluation: 0, ...weightsOf(shelves) };
  for (const side of sides) {
    const pieces = (row[`${side}Qty`] = add(shelves, `${side}Qty`));
    const worth = fixed === undefined ? round(add(shelves, `${side}Amount`)) : round(pieces * fixed);
    row[`${side}Amount`] = worth;
    row[`${side}Rate`] = fixed ?? (pieces ? round(worth / pieces) : 0);
  }
  if (fixed !== undefined) return row;
  const revaluation = round(add(shelves, 'Revaluation'));
  row[row.OutQty || row.OutAmount ? 'OutAmount' : 'Revaluation'] += revaluation;
  return { ...row, OutAmount: round(row.OutAmount), OutRate: row.OutQty ? round(row.OutAmount / row.OutQty) : 0 };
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

const nilStock = ({ products }: Request, rows: readonly Data[]): Data[] => {
  const there = new Set(rows.filter(({ Stock }) => Stock > 0).map(({ ProductID }) => ProductID));
  const { Company, CompanyName, Location, LocationName } = rows[0] ?? {};
  return [...products.values()]
    .filter(({ ProductID }) => !there.has(ProductID))
    .map((product) => ({ ...product, Company, CompanyName, Location, LocationName }));
};

/** A column for the stock of each warehouse. */
const byWarehouse = (rows: readonly Data[]): Data[] =>
  [...Map.groupBy(rows, ({ Location, ProductID }) => `${Location} ${ProductID}`).values()].map((own) => {
    const { Company, Location, ProductID, Group, ProductName, UnitName } = own[0];
    return {
      Company,
      Location,
      ProductID,
      Group,
      ProductName,
      UnitName,
      ...Object.fromEntries(own.map(({ Warehouse, Stock }) => [Warehouse || 'Main Store', Stock])),
      Stock: add(own, 'Stock'),
    };
  });

/** Every movement of a product with the stock after it; or its months or days, as the view asks. */
const register: Report = (request) => {
  const { DTO, accounts, products, from } = request;
  const places = placesOf(request);
  const warehouses = request.context.store.names('Warehouse');
  const period = [undefined, 7, 10][number(DTO.ReportView)];
  const only = { 'Inward Vouchers Only': 'Inw', 'Outward Vouchers Only': 'Out' }[DTO.Vouchers as string];
  const moved = Map.groupBy(besideMovements(request, flowsOf(request)), shelf);
  const earlier = request.context.database.prepare(
    'SELECT 1 FROM movements WHERE CompanyID = ? AND ProductID = ? AND LocationID = ? AND VouDate < ? LIMIT 1',
  );
  const wasThere = ({ ProductID, LocationID }: Shelf) =>
    earlier.get(request.context.place.CompanyID, ProductID, LocationID, from);
  return [...Map.groupBy(shelvesOf(request), shelf)].flatMap(([key, shelves]) => {
    const { ProductID, ProductName, UnitName, HSNCode } = products.get(shelves[0].ProductID)!;
    const shared = { ...places(shelves[0].LocationID), ProductID, ProductName, UnitName, HSNCode };
    const [OpAmount, ClAmount] = [round(add(shelves, 'OpAmount')), round(add(shelves, 'ClAmount'))];
    let ClQty = add(shelves, 'OpQty');
    const { OpGWgt = 0, OpNWgt = 0 } = weightsOf(shelves);
    let [ClGWgt, ClNWgt] = [OpGWgt, OpNWgt];
    const first = {
      ...shared,
      VouDate: dayText(from),
      Description: 'Opening Stock',
      InwQty: Math.max(0, ClQty),
      InwAmount: OpAmount,
      ClQty,
      OutQty: Math.max(0, -ClQty),
      OutAmount: 0,
      ...{ InGWgt: OpGWgt, InNWgt: OpNWgt, ClGWgt, ClNWgt },
    };
    const rows = (moved.get(key) ?? []).map((flow): Data => {
      const { VouDate, VoucherType, FullNo, VouID, AccountID, WarehouseID, QtyIn, QtyOut, InwAmount, OutAmount } = flow;
      const { Batch, BatchID, TaxAmount } = flow;
      return {
        ...shared,
        Batch,
        BatchID,
        TaxAmount,
        VouID,
        day: VouDate,
        VouDate: dayText(VouDate),
        VoucherType,
        VNo: FullNo,
        Description: accounts.get(AccountID)?.AccountName ?? VoucherType,
        Warehouse: warehouses.get(WarehouseID),
        InwQty: QtyIn,
        InwAmount,
        OutQty: QtyOut,
        OutAmount,
        ...weightsIn(flow),
      };
    });
    // What came and went explains what lies there now, but for goods that others of them made dearer or cheaper.
    const rest = round(OpAmount + add(rows, 'InwAmount') - add(rows, 'OutAmount') - ClAmount);
    const shown: Data[] = !period
      ? rows
      : [...Map.groupBy(rows, ({ day }) => day.slice(0, period)).values()].map((group) => ({
          ...group[0],
          VouID: 0,
          BatchID: 0,
          VoucherType: '',
          VNo: '',
          Description: period === 7 ? monthOf(group[0].day) : shortDay(group[0].day),
          ...Object.fromEntries(flowing.map((field) => [field, add(group, field)])),
        }));
    const balanced = shown
      .map(({ day: _, ...row }): Data => {
        ClQty = quantity(ClQty + row.InwQty - row.OutQty);
        ClGWgt = quantity(ClGWgt + row.InGWgt - row.OutGWgt);
        ClNWgt = quantity(ClNWgt + row.InNWgt - row.OutNWgt);
        return { ...row, ClGWgt, ClNWgt, InwRate: rateIn(row, 'Inw'), OutRate: rateIn(row, 'Out'), ClQty };
      })
      .filter((row) => !only || row[`${only}Qty`] || row[`${only}Amount`]);
    const last = { ...shared, Description: 'Revaluation', InwQty: 0, OutQty: 0, OutAmount: rest, ClQty };
    const isTold = rest && !only && isOn(DTO.ShowAmount);
    return inUnits(request, [...(wasThere(shelves[0]) ? [first] : []), ...balanced, ...(isTold ? [last] : [])]);
  });
};

const flowing = ['InwQty', 'InwAmount', 'OutQty', 'OutAmount', 'InGWgt', 'InNWgt', 'OutGWgt', 'OutNWgt'];
/** What the goods of a movement weighed. */
const weightsIn = ({ QtyIn, GrossWeight, NetWeight }: Data): Data =>
  QtyIn
    ? { InGWgt: GrossWeight, InNWgt: NetWeight, OutGWgt: 0, OutNWgt: 0 }
    : { InGWgt: 0, InNWgt: 0, OutGWgt: GrossWeight, OutNWgt: NetWeight };
const rateIn = (row: Data, side: string): number =>
  row[`${side}Qty`] ? round(row[`${side}Amount`] / row[`${side}Qty`]) : 0;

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
const sales = ['Sale', 'Sale Challan'];
const isRemade = ({ VoucherType }: Data): boolean => VoucherType === 'Stock Journal' || VoucherType === 'Production';

/** What came in and went out by each kind of voucher, and what was earned by it. */
const stockAndSales: Report = (request) => {
  const { products, context } = request;
  const places = placesOf(request);
  const forDamage = damageWarehouses(context.store);
  const others = Map.groupBy(
    flowsOf(request, ({ VoucherType }) => !sales.includes(VoucherType)),
    shelf,
  );
  const billed = Map.groupBy(salesOf(request, true), shelf);
  return [...Map.groupBy(shelvesOf(request), shelf)].map(([key, shelves]) => {
    const product = products.get(shelves[0].ProductID)!;
    const row: Data = { ...places(shelves[0].LocationID), ...product, ...valued(request, product, shelves) };
    const [moved, bills] = [others.get(key) ?? [], billed.get(key) ?? []];
    for (const [name, kinds] of Object.entries(parts)) {
      const own = moved.filter(({ VoucherType }) => kinds.includes(VoucherType));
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
    const damaged = shelves.filter(({ WarehouseID }) => forDamage.includes(WarehouseID));
    const CostValue = round(row.OutAmount - add(moved, 'OutAmount'));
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
      ExpectedProfit: round(row.ClQty * product.SalesRate - row.ClAmount),
    };
  });
};

/** Goods that lie there and were not sold for some time. */
const notMoving: Report = (request) => {
  const { DTO, products, to } = request;
  const shelves = Map.groupBy(shelvesOf(request), ({ ProductID }) => ProductID);
  const last = lastSales(request);
  const place = placeOf(request);
  return withNumbers(
    [...products.values()]
      .map((product) => {
        const { ProductID } = product;
        const own = shelves.get(ProductID) ?? [];
        const [Stock, Amount] = [add(own, 'ClQty'), round(add(own, 'ClAmount'))];
        const day = last.get(ProductID);
        const more = day ? { LastSalesDate: dayText(day), Days: daysBetween(day, to) } : { Days: null };
        return { ...place, ...product, Stock, Rate: Stock ? round(Amount / Stock) : 0, Amount, ...more } as Data;
      })
      .filter(({ Stock, Days }) => Stock > 0 && (Days === null || Days >= (number(DTO.DueDays) || 30))),
  );
};

/** Goods that production, repacking and counting turned into others. */
const journal: Report = (request) => {
  const { DTO, products } = request;
  const places = placesOf(request);
  const warehouses = request.context.store.names('Warehouse');
  const only = { 'Show Inward Entries Only': 'QtyIn', 'Show Outward Entries Only': 'QtyOut' }[
    DTO.RegisterType as string
  ];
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

const moving = [since, ...lying];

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
    rows: (request) => summary({ ...request, DTO: { ...request.DTO, RegisterType: 'Detailed Stock Summary' } }),
    options: moving,
  },
  SmartClosingStockAnalysis: {
    rows: (request) =>
      summary({ ...request, DTO: { ...request.DTO, RegisterType: 'Closing Stock Summary' } }).map(
        only('ProductGroup ProductName Location Stock ClAmount'),
      ),
    options: lying,
  },
  StockRegister: {
    rows: register,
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
    DTO: { ShowMRP: true, ShowPurchaseOrderQty: true },
  },
  NonMovingProducts: { rows: notMoving, options: [...lying, goods], parts: days, DTO: { DueDays: 30 } },
} satisfies Entries;
