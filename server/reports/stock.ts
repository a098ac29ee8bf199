import type { Screen } from '../../src/app/core/constants/screens.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { daysBetween, dayText, later } from '../time.ts';
import { number } from '../values.ts';
import { batches } from './batch-reports.ts';
import { balancesOf, lastSales, movementsOf, quantity, rateOf, shelvesOf } from './movements.ts';
import { add, monthOf, only, type Report, type Request, round, total, withNumbers } from './request.ts';
import { placeOf, placesOf } from './voucher-registers.ts';

const summary: Report = (request) => {
  const { DTO, products, from } = request;
  const places = placesOf(request);
  const warehouses = request.context.store.names('Warehouse');
  const type = String(DTO.RegisterType);
  const apart = isOn(DTO.WithWarehouse) || type === 'Columnar Warehouse Wise';
  if (/^Damage/.test(type)) return [];
  if (/^Batch/.test(type)) return batches({ ...request, ...(type.endsWith('(Opening)') && { to: later(from, -1) }) });

  const shelves = Map.groupBy(shelvesOf(request), ({ ProductID, LocationID, WarehouseID }) =>
    [LocationID, ProductID, apart && WarehouseID].join(),
  );
  const rows = [...shelves.values()].map((own) => {
    const { LocationID, WarehouseID } = own[0];
    const product = products.get(own[0].ProductID)!;
    const rate = rateOf(request, product);
    const [OpQty, InwQty, OutQty] = ['OpQty', 'InwQty', 'OutQty'].map((field) => add(own, field));
    const Stock = quantity(OpQty + InwQty - OutQty);
    return {
      ...places(LocationID),
      ...product,
      ProductGroup: product.Group,
      Warehouse: warehouses.get(WarehouseID) ?? '',
      OpQty,
      OpRate: OpQty && rate,
      OpAmount: round(OpQty * rate),
      InwQty,
      InwRate: InwQty && rate,
      InwAmount: round(InwQty * rate),
      OutQty,
      OutRate: OutQty && rate,
      OutAmount: round(OutQty * rate),
      Stock,
      ClQty: Stock,
      ClRate: Stock && rate,
      ClAmount: round(Stock * rate),
    } as Data;
  });
  if (type === 'Nil Stock Summary') return nilStock(request, rows);
  if (type === 'Columnar Warehouse Wise') return byWarehouse(rows);
  const shown = isOn(DTO.IncludeNilStock) || type.startsWith('Detailed') ? rows : rows.filter(({ Stock }) => Stock);
  const field = { Category: 'Category', Brand: 'Brand' }[DTO.PrimaryColumn as string] ?? 'Group';
  const sort = ['ProductName', 'ProductCode', 'Packing'][number(DTO.ProductSort)] ?? 'ProductName';
  const text = (row: Data) => `${row[field]}\t${row[sort]}`;
  const sorted = shown.sort((one, other) => text(one).localeCompare(text(other)));
  if (!isOn(DTO.ShowGrouped)) return withNumbers(sorted);
  const amounts = ['Op', 'Inw', 'Out', 'Cl'].flatMap((part) => [`${part}Qty`, `${part}Amount`]);
  const groups = total(sorted, (row) => `${row.LocationName}\t${row[field]}`, [...amounts, 'Stock']);
  return withNumbers(groups.map((row) => ({ ...row, ProductID: 0 })));
};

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

/** The goods of a location stand together, whatever warehouse they are in. */
const shelf = ({ LocationID, ProductID }: Data): string => `${LocationID} ${ProductID}`;

/** Every movement of a product with the stock after it; or its months or days, as the view asks. */
const register: Report = (request) => {
  const { DTO, accounts, products, from } = request;
  const places = placesOf(request);
  const warehouses = request.context.store.names('Warehouse');
  const period = [undefined, 7, 10][number(DTO.ReportView)];
  const only = { 'Inward Vouchers Only': 'QtyIn', 'Outward Vouchers Only': 'QtyOut' }[DTO.Vouchers as string];
  const moved = Map.groupBy(movementsOf(request, from), shelf);
  return [...Map.groupBy(shelvesOf(request), shelf)].flatMap(([key, shelves]) => {
    const { ProductID, ProductName, UnitName } = products.get(shelves[0].ProductID)!;
    const shared = { ...places(shelves[0].LocationID), ProductID, ProductName, UnitName };
    let ClQty = add(shelves, 'OpQty');
    const first = {
      ...shared,
      VouDate: dayText(from),
      Description: 'Opening Stock',
      InwQty: Math.max(0, ClQty),
      ClQty,
      OutQty: Math.max(0, -ClQty),
    };
    const rows = (moved.get(key) ?? [])
      .filter((row) => !only || row[only])
      .map(({ VouDate, VoucherType, VouNo, VouID, AccountID, WarehouseID, QtyIn, QtyOut, Rate }) => ({
        ...shared,
        VouID,
        day: VouDate,
        VouDate: dayText(VouDate),
        VoucherType,
        VNo: String(VouNo),
        Description: accounts.get(AccountID)?.AccountName ?? VoucherType,
        Warehouse: warehouses.get(WarehouseID),
        InwQty: QtyIn,
        InwRate: QtyIn && Rate,
        InwAmount: round(QtyIn * Rate),
        OutQty: QtyOut,
        OutRate: QtyOut && Rate,
        OutAmount: round(QtyOut * Rate),
      }));
    const shown = !period
      ? rows
      : [...Map.groupBy(rows, ({ day }) => day.slice(0, period)).values()].map((group) => ({
          ...group[0],
          VouID: 0,
          VoucherType: '',
          VNo: '',
          Description: period === 7 ? monthOf(group[0].day) : group[0].day.split('-').reverse().join('/'),
          InwQty: add(group, 'InwQty'),
          OutQty: add(group, 'OutQty'),
        }));
    const balanced = shown.map(({ day: _, ...row }) => {
      ClQty = quantity(ClQty + row.InwQty - row.OutQty);
      return { ...row, ClQty };
    });
    return shelves.some(({ since }) => since < from) ? [first, ...balanced] : balanced;
  });
};

/** What came in and went out by each kind of voucher. */
const stockAndSales: Report = (request) => {
  const { products, from } = request;
  const places = placesOf(request);
  const moved = Map.groupBy(movementsOf(request, from), shelf);
  return [...Map.groupBy(shelvesOf(request), shelf)].map(([key, shelves]) => {
    const own = moved.get(key) ?? [];
    const product = products.get(shelves[0].ProductID)!;
    const { CostRate, SalesRate } = product;
    const parts = (name: string, fits: (row: Data) => boolean): Data => {
      const value = quantity(own.filter(fits).reduce((sum, { QtyIn, QtyOut }) => sum + Math.abs(QtyIn - QtyOut), 0));
      return { [`${name}Qty`]: value, [`${name}Value`]: round(value * CostRate) };
    };
    const within =
      (...types: string[]) =>
      (row: Data) =>
        types.includes(row.VoucherType);
    const [OpQty, InwQty, OutQty] = ['OpQty', 'InwQty', 'OutQty'].map((field) => add(shelves, field));
    const ClQty = quantity(OpQty + InwQty - OutQty);
    const sold = parts('Sales', within('Sale', 'Sale Challan'));
    return {
      ...places(shelves[0].LocationID),
      ...product,
      OpQty,
      OpAmount: round(OpQty * CostRate),
      ClQty,
      ...parts('Purchase', within('Purchase', 'Purchase Challan')),
      ...parts('SalesReturn', within('Sale Return', 'Sale Challan Return')),
      ...parts('StockInward', within('Stock Inward', 'Opening Stock')),
      ...parts('LocationInward', within('Location Inward')),
      ...parts('StockOutward', within('Stock Outward')),
      ...parts('LocationOutward', within('Location Outward')),
      ...parts('PurchaseReturn', within('Purchase Return', 'Purchase Challan Return')),
      InwQty,
      InwAmount: round(InwQty * CostRate),
      SalesQty: sold.SalesQty,
      SalesValue: round(sold.SalesQty * SalesRate),
      CostValue: sold.SalesValue,
      Profit: round(sold.SalesQty * (SalesRate - CostRate)),
      ClAmount: round(ClQty * CostRate),
      ExpectedProfit: round(ClQty * (SalesRate - CostRate)),
    };
  });
};

const levels: Record<string, string> = { 'On Minimum Qty': 'MinQty', 'On Miximum Qty': 'MaxQty' };

/** Products that fall below what should be there: a quantity of the product, or what is sold in a month. */
const reorder: Report = (request) => {
  const { DTO, context, products, from } = request;
  const details = new Map(
    context.store.list('Product').map(({ ProductID, Details = [] }) => [ProductID, Details[0] ?? {}]),
  );
  const stock = balancesOf(request, request.to);
  const sold = Map.groupBy(
    movementsOf(request, from).filter(({ VoucherType }) => VoucherType === 'Sale'),
    ({ ProductID }) => ProductID,
  );
  const place = placeOf(request);
  return [...products.values()]
    .map((product) => {
      const { ProductID, CostRate, Group } = product;
      const field = levels[DTO.RegisterType];
      const turnover = add(sold.get(ProductID) ?? [], 'QtyOut');
      const ReorderLevel = field ? number(details.get(ProductID)?.[field]) : turnover;
      const Stock = stock.get(ProductID) ?? 0;
      const Shortage = Math.max(0, quantity(ReorderLevel - Stock));
      return {
        ...place,
        ...product,
        GroupName: Group,
        Stock,
        ReorderLevel,
        Shortage,
        Rate: CostRate,
        Amount: round(Shortage * CostRate),
        PurchaseOrderQty: 0,
      } as Data;
    })
    .filter(({ Shortage }) => Shortage > 0);
};

/** Goods that lie there and were not sold for some time. */
const notMoving: Report = (request) => {
  const { DTO, products, to } = request;
  const stock = balancesOf(request, to);
  const last = lastSales(request);
  const place = placeOf(request);
  return withNumbers(
    [...products.values()]
      .map((product) => {
        const { ProductID, CostRate } = product;
        const Stock = stock.get(ProductID) ?? 0;
        const day = last.get(ProductID);
        const more = day ? { LastSalesDate: dayText(day), Days: daysBetween(day, to) } : { Days: null };
        return { ...place, ...product, Stock, Rate: CostRate, Amount: round(Stock * CostRate), ...more } as Data;
      })
      .filter(({ Stock, Days }) => Stock > 0 && (Days === null || Days >= (number(DTO.DueDays) || 30))),
  );
};

/** Goods that production, repacking and counting turned into others. */
const journal: Report = (request) => {
  const { DTO, products, from } = request;
  const places = placesOf(request);
  const warehouses = request.context.store.names('Warehouse');
  const only = { 'Show Inward Entries Only': 'QtyIn', 'Show Outward Entries Only': 'QtyOut' }[
    DTO.RegisterType as string
  ];
  return withNumbers(
    movementsOf(request, from)
      .filter((row) => row.VoucherType === 'Stock Journal' && (!only || row[only]))
      .map(({ LocationID, VouID, VouDate, VouNo, ProductID, WarehouseID, QtyIn, QtyOut, Rate }) => ({
        ...places(LocationID),
        VouID,
        VouDate: dayText(VouDate),
        RefNo: String(VouNo),
        Rate,
        ProductID,
        ProductName: products.get(ProductID)!.ProductName,
        Warehouse: warehouses.get(WarehouseID),
        InwQty: QtyIn,
        InwAmount: round(QtyIn * Rate),
        OutQty: QtyOut,
        OutAmount: round(QtyOut * Rate),
      })),
  );
};

export const stockReports: Partial<Record<Screen, Report>> = {
  StockSummary: summary,
  SmartStockSummaryAnalysis: (request) =>
    summary({ ...request, DTO: { ...request.DTO, RegisterType: 'Detailed Stock Summary' } }),
  SmartClosingStockAnalysis: (request) =>
    summary({ ...request, DTO: { ...request.DTO, RegisterType: 'Closing Stock Summary' } }).map(
      only('ProductGroup ProductName Location Stock ClAmount'),
    ),
  StockRegister: register,
  StockJournalRegister: journal,
  SmartStockJournalAnalysis: (request) => journal(request).map(only('ProductName Warehouse InwQty OutQty')),
  SmartStockAgainstSalesAnalysis: (request) => stockAndSales(request).map(only('Group ProductName SalesQty ClQty')),
  StockAndSales: stockAndSales,
  ReorderStatus: reorder,
  NonMovingProducts: notMoving,
};
