import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { divide } from '../../../src/app/kit/numbers.ts';
import { daysBetween, dayText } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { batchAt, batchesHavePrices } from '../../masters/goods/batch-prices.ts';
import { gramsInOne } from '../../masters/goods/weighed-pieces.ts';
import { batchRecords, saidByBatches } from '../shared/batch-records.ts';
import { type Entries, goods, lying, options, productSummary } from '../shared/entry.ts';
import { masterThere } from '../shared/master-there.ts';
import { photographsOf } from '../shared/pictures.ts';
import { add, agedUntil, ageOf, only, type Report, type Request, round, withNumbers } from '../shared/request.ts';
import { placesOf } from '../shared/voucher-registers.ts';
import type { Arrival } from './arrivals.ts';
import { batchFilter } from './batch-filter.ts';
import { lyingBatches, movedBatches } from './batch-movements.ts';
import { quantity } from './movements.ts';
import { taxInRates } from './own-rates.ts';

/**
 * Batches with what is left of each; goods without batches are left out if only tracked ones are wanted, otherwise they count as
 * one. `moved` asks for all that ever moved, with what was sold of them.
 */
export function batches(request: Request, tracked = false, moved = isOn(request.DTO.IncludeNilStock)): Data[] {
  const { DTO, context, products, accounts } = request;
  const places = placesOf(request);
  const there = masterThere(request);
  const warehouses = context.store.names('Warehouse');
  const categories = context.store.names('BatchCategory');
  const daysSince = countDays(agedUntil(request));
  const wants = batchFilter(request);
  const photographs = isOn(DTO.ShowProductImage) ? photographsOf(request) : undefined;
  const haveOwn = batchesHavePrices(context.store);
  const taxIn = taxInRates(context);
  const atSalesRate = DTO.StockValuationMethod === 'Sales Rate';
  // Where transfers don't count, what is left is not what lies there.
  const found =
    moved || isOn(DTO.ExcludeStockTransferEntries) ? movedBatches(request, tracked) : lyingBatches(request, tracked);
  const known = batchRecords(context, new Set(found.map(({ arrivals }) => arrivals[0].move.BatchID)));
  const said = saidByBatches(context);
  return found.flatMap(({ arrivals, warehouses: own, Stock, ClAmount, CostRate, weights, sold }) => {
    // They are as old as the oldest pieces that lie there.
    const { LocationID, ProductID, BatchID, VouDate, VouID, FullNo, AccountID } = arrivals[0].move;
    const product = products.get(ProductID)!;
    const batch = batchAt({ CompanyID: context.place.CompanyID, LocationID }, known.get(BatchID) ?? {});
    const master = LocationID === context.place.LocationID ? product : there({ ProductID, LocationID });
    const [PurchaseRate, MRP] = ['PurchaseRate', 'MRP'].map((field) => number(batch[field] || master[field]));
    const SalesRate = number((haveOwn && batch.SalesRate) || master.SalesRate);
    const earned = SalesRate / taxIn(ProductID);
    // What is sold by the gram weighs what is left of it, and a ring that was sold by the piece what it did. Goods without a weight of
    // their own share that of all.
    const isByGram = 'ClGWgt' in weights && gramsInOne(context.store, context.store.get('Product', ProductID)) > 0;
    const weightOf = (own: unknown, lying: unknown) =>
      isByGram ? quantity(number(lying)) : number(own) || (Stock ? quantity(number(lying) / Stock) : 0);
    const days = daysSince(VouDate);
    const value = atSalesRate ? round(Stock * SalesRate) : ClAmount;
    const row: Data = {
      ...product,
      ...places(LocationID),
      BatchID,
      Batch: batch.BatchName ?? '',
      BatchCategory: categories.get(batch.BatchCategoryID) ?? '',
      VouID,
      VouDate: dayText(VouDate),
      DocNo: FullNo,
      AccountName: accounts.get(AccountID)?.AccountName ?? '',
      ...said(batch),
      Warehouse: own.map((id) => warehouses.get(id) ?? '').join(', '),
      CostRate,
      LandingCost: CostRate,
      PurchaseRate,
      SalesRate,
      MRP,
      ...sold,
      ...('ClGWgt' in weights && {
        GrossWeight: weightOf(batch.GrossWeight, weights.ClGWgt),
        NetWeight: weightOf(batch.NetWeight, weights.ClNWgt),
      }),
      Stock,
      ClQty: Stock,
      Amount: value,
      ClAmount: value,
      ExpectedProfit: round(Stock * earned - ClAmount),
      ProfitPercent: earned ? round((1 - CostRate / earned) * 100) : 0,
      MarkupPercent: CostRate ? round((earned / CostRate - 1) * 100) : 0,
      OD: days,
      Days: days,
      ...agesOf(DTO, arrivals, value, daysSince),
      ...(photographs && { ProductImage: photographs(BatchID) }),
    };
    return (moved || Stock) && wants(row, accounts.get(AccountID)) ? [row] : [];
  });
}

/** How many days have passed since another one. Tens of thousands of goods came on a few hundred days: each is counted once. */
function countDays(until: string): (day: string) => number {
  const known = new Map<string, number>();
  return (day) => {
    const days = known.get(day) ?? Math.max(0, daysBetween(day, until));
    known.set(day, days);
    return days;
  };
}

/** How many of some goods lie there for how long, and what they are worth by that. */
function agesOf(DTO: Data, arrivals: readonly Arrival[], value: number, daysSince: (day: string) => number): Data {
  const ages: Data = {};
  const values = divide(
    value,
    arrivals.map(({ pieces }) => Math.max(0, pieces)),
  );
  arrivals.forEach(({ move, pieces }, index) => {
    const age = ageOf(DTO, daysSince(move.VouDate));
    ages[`Age${age}Qty`] = quantity((ages[`Age${age}Qty`] ?? 0) + pieces);
    ages[`Age${age}Amount`] = round((ages[`Age${age}Amount`] ?? 0) + values[index]);
  });
  return ages;
}

export const batchMovement: Report = (request) => {
  const rows = batches(request, false, true);
  const status = String(request.DTO.Status_Sort);
  const shown = rows.filter(({ Stock, SalesQty }) =>
    status === 'Pending' ? Stock > 0 : !status.startsWith('Sold') || SalesQty > 0,
  );
  if (!isOn(request.DTO.ShowSummaryOnly)) return withNumbers(shown);
  const fields = 'InwQty SalesQty ClQty CostValue SalesValue ClAmount Profit Discount ExpectedProfit'.split(' ');
  return [...Map.groupBy(shown, ({ ProductID }) => ProductID).values()].map((own) => ({
    ...own[0],
    VouID: 0,
    BatchID: 0,
    ...Object.fromEntries(fields.map((field) => [field, round(add(own, field))])),
  }));
};

/** Which batches count. */
export const ofBatches = options(
  `SelectedBatchSupplierNames SelectedBatchCityNames SelectedBatchSubgroupNames PurchaseDateFrom PurchaseDateTo SalesRate
   SalesRateTo InvoiceNo SelectedBatchCategoryNames Locked MarginFrom MarginTo OfferDiscount
   ${Array.from({ length: 10 }, (_, n) => `SelectedMatrix${n + 1}Names`).join(' ')}`,
  'Batch',
);
const listing = options('BatchReportType ShowNegativeEntriesOnly', 'Batch');
const photographs = options('ShowProductImage', 'Batch');
const ages = options(
  'StockValuationMethod ShowAgeing Age1 Age2 Age3 Age4 ShowQty ShowAmount ShowBatchCategory',
  'Batch',
);
export const withQuantities = { DTO: { ShowQty: true } };

export const batchReports = {
  StockAgeingAnalysis: { rows: batches, options: [...lying, goods, ofBatches, listing, ages], ...withQuantities },
  ExpiryStockList: {
    // What has to go first stands first.
    rows: (request) =>
      batches(request, true)
        .filter(({ Expiry }) => Expiry)
        .sort((one, other) => one.Expiry.localeCompare(other.Expiry)),
    options: [...lying, goods, ofBatches, listing, ages],
    ...withQuantities,
  },
  BatchList: {
    rows: (request) => withNumbers(batches(request, true)),
    options: [...lying, goods, ofBatches, listing, photographs],
    ...withQuantities,
  },
  BatchMovement: {
    rows: batchMovement,
    options: [...lying, goods, ofBatches, listing, ages, photographs, options('ShowProfits WithWarehouse', 'Batch')],
    status: ['All', 'Pending', 'Sold (Sale+DC)'],
    ...productSummary,
    ...withQuantities,
  },
  SmartBatchMovementAnalysis: {
    rows: (request) => batchMovement(request).map(only('ProductName Batch InwQty SalesQty ClQty')),
    options: lying,
  },
} satisfies Entries;
