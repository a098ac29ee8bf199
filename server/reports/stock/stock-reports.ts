import type { Data } from '../../../src/app/kit/data.ts';
import { daysBetween, dayText } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { days, type Entries, goods, lying, options, product, since } from '../shared/entry.ts';
import { add, agedUntil, only, type Report, round, withNumbers } from '../shared/request.ts';
import { placeAsked, placesOf } from '../shared/voucher-registers.ts';
import { arrivalsOf } from './arrivals.ts';
import { batchAt, lastSales, quantity, rateIn } from './movements.ts';
import { reorder, reorderType } from './reorder.ts';
import { flowsOf } from './flows.ts';
import { type Shelf, shelvesOf, weightsIn } from './shelves.ts';
import { isRemade, stockAndSales } from './stock-and-sales.ts';
import { besideMovements } from './stock-columns.ts';
import { stockRegister } from './stock-register.ts';
import { stockSummary } from './stock-summary.ts';

/** Goods that have lain there for some time, and were not sold meanwhile. */
const notMoving: Report = (request) => {
  const { DTO, products } = request;
  const until = agedUntil(request);
  const least = number(DTO.DueDays) || 30;
  const lying = shelvesOf(request, 'in use');
  const arrivals = arrivalsOf(request, lying);
  // What came only last week has had no time to be sold, whatever was gone before from another place.
  const hasLain = (shelves: readonly Shelf[]) =>
    [...Map.groupBy(shelves, batchAt).values()]
      .map((own) => ({ own, left: quantity(add(own, 'ClQty')) }))
      .flatMap(({ own, left }) => (left > 0 ? arrivals(own[0], left) : []))
      .some(({ move }) => daysBetween(move.VouDate, until) >= least);
  const shelves = Map.groupBy(lying, ({ ProductID }) => ProductID);
  const last = lastSales(request);
  const place = placeAsked(request);
  return withNumbers(
    [...products.values()]
      .map((product) => {
        const { ProductID } = product;
        const own = shelves.get(ProductID) ?? [];
        const [Stock, Amount] = [add(own, 'ClQty'), round(add(own, 'ClAmount'))];
        const day = last.get(ProductID);
        const more = day ? { LastSalesDate: dayText(day), Days: daysBetween(day, until) } : { Days: null };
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
    rows: stockSummary,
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
    rows: (request) =>
      stockSummary({
        ...request,
        DTO: { ...request.DTO, RegisterType: 'Closing Stock Summary', IncludeNilStock: true },
      }),
    options: moving,
  },
  SmartClosingStockAnalysis: {
    rows: (request) =>
      stockSummary({ ...request, DTO: { ...request.DTO, RegisterType: 'Closing Stock Summary' } }).map(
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
    begins: reorderType,
    DTO: { ShowMRP: true, ShowPurchaseOrderQty: true, ShowSalesOrderQty: true },
  },
  NonMovingProducts: { rows: notMoving, options: [...lying, goods], parts: days, DTO: { DueDays: 30 } },
} satisfies Entries;
