import type { Data } from '../../../src/app/kit/data.ts';
import { number } from '../../basics/values.ts';
import { accountGroups, groupsBelow } from '../../masters/business/groups.ts';
import { postingsOf } from '../accounts/ledger-entries.ts';
import { partsOfBills, shareOut, withCharges } from '../shared/bill-shares.ts';
import { type Entries, type Entry, goods, inPeriod, options, parties, warehouses } from '../shared/entry.ts';
import { none } from '../shared/filters.ts';
import { paymentsIn } from '../shared/payments.ts';
import { add, only, type Report, type Request, round, total } from '../shared/request.ts';
import {
  linesOf,
  placeAsked,
  plain,
  purchases,
  sales,
  signOf,
  tradeIn,
  vouchersOf,
} from '../shared/voucher-registers.ts';
import { chargeLedgers, costsByMonth, unboughtNote } from '../stock/sold-goods.ts';
import { choiceOfTrade, moving, paying, posting, tradeFilters, tradeOf } from './trading.ts';

const money = ['BasicAmount', 'Discount', 'TaxableAmount', 'TaxAmount', 'NetAmount', 'CostValue', 'Profit'];
const sums = ['Qty', 'Free', 'GrossWeight', 'Charges', ...money];

/** The fields behind the dimensions in the names of the analyses. */
const dimensions: Record<string, [field: string, caption: string]> = {
  AccountGroup: ['GroupName', 'Account Group'],
  AccountSubgroup: ['SubGroup', 'Subgroup'],
  Account: ['AccountName', 'Account'],
  Area: ['Area', 'Area'],
  City: ['City', 'City'],
  State: ['State', 'State'],
  Country: ['Country', 'Country'],
  Zone: ['Zone', 'Zone'],
  SalesPerson: ['SalesPerson', 'Sales Person'],
  ProductGroup: ['Group', 'Product Group'],
  ProductCategory: ['Category', 'Category'],
  ProductBrand: ['Brand', 'Brand'],
  ProductMfr: ['MfrName', 'Manufacturer'],
  ProductDrug: ['Drug', 'Drug'],
  Product: ['ProductName', 'Product'],
} as Record<string, [string, string]>;

/** "CityWiseWithProduct" has the dimensions city and product. */
export const dimensionsOf = (name: string) =>
  name
    .split(/Wise|With/)
    .filter((part) => Object.hasOwn(dimensions, part))
    .map((part) => dimensions[part]);
export const isAnalysis = (name: string): boolean => /Wise(Normal|With|$)/.test(name) && dimensionsOf(name).length > 0;

const byDimensions: Report = (request) => {
  const { DTO, name } = request;
  const fields = dimensionsOf(name);
  for (const n of [0, 1, 2]) DTO[`TAField${n + 1}Name`] = fields[n]?.[1] ?? '';
  const detailed = DTO.Status_Sort === 'Detailed';
  const lines = withCharges(request, linesOf(request, vouchersOf(request, tradeOf(request))));
  const key = (line: Data) =>
    JSON.stringify([line.LocationID, ...fields.map(([field]) => line[field]), detailed && line.VouID]);
  const rows = total(lines, key, sums, signOf).map((row) => ({
    ...(detailed ? row : { ...row, VouID: 0 }),
    ...Object.fromEntries(fields.map(([field], n) => [`F${n + 1}`, row[field] || none])),
    Expenses: row.Charges,
    Rate: row.Qty ? round(row.BasicAmount / row.Qty) : 0,
    ProfitPercent: row.TaxableAmount ? round((row.Profit / row.TaxableAmount) * 100) : 0,
  }));
  return plain(rows).sort((one, other) => String(one.F1).localeCompare(String(other.F1)));
};

export const months = 'April May June July August September October November December January February March'.split(
  ' ',
);

const monthly =
  (groups: Record<string, readonly string[]>): Report =>
  (request) =>
    Object.entries(groups).map(([Description, types]) => {
      const byMonth = Map.groupBy(vouchersOf(request, types), ({ day }) => months[(Number(day.slice(5, 7)) + 8) % 12]);
      const amount = (month: string) => round(add(byMonth.get(month) ?? [], 'Amount', signOf));
      const cells = Object.fromEntries(months.map((month) => [month, amount(month)]));
      return {
        ...placeAsked(request),
        Description,
        ...cells,
        Total: round(Object.values(cells).reduce((sum, value) => sum + value, 0)),
      };
    });

const businessSummary: Report = (request) => {
  const { context, accounts } = request;
  const [incomes, expenses] = [accountGroups.income, accountGroups.expenses].map((root) =>
    groupsBelow(context.store, root),
  );
  const vouchers = vouchersOf(request);
  const traded = vouchers.filter(({ VoucherType }) => [...sales, ...purchases].includes(VoucherType));
  const { someRows } = request;
  const slim = traded.map(({ VouID, VoucherType, Month, records }) => ({
    VouID,
    VoucherType,
    Month,
    ...(someRows && { records }),
  }));
  const found = linesOf(request, slim);
  const lines = Map.groupBy(someRows ? withCharges(request, found) : found, (line) => line.Month);
  // Of a bill of which only some rows are wanted, their part counts, also of what it has posted.
  const parts = someRows ? partsOfBills(request, found) : undefined;
  // What was sold has cost what the books say. Of a part of the vouchers only these themselves know it.
  const whole = !request.vouchers.length && !request.someAccounts && !request.someProducts;
  const costs = whole ? costsByMonth(request) : undefined;
  const nominal = [...accounts].filter(([, { GroupID }]) => incomes.has(GroupID) || expenses.has(GroupID));
  const postings = Map.groupBy(postingsOf(request, new Map(nominal)), (posting) => posting.Month);
  // Freight on a purchase is spent on its goods, also where its ledger is one of incomes.
  const charges = new Set<unknown>(chargeLedgers(request));
  const isSpent = ({ GroupID, AccountID, VoucherType }: Data) =>
    expenses.has(GroupID) || (purchases.includes(VoucherType) && charges.has(AccountID));
  const months = [...Map.groupBy(vouchers, (voucher) => voucher.Month)].map(([Month, own]): Data => {
    const items = lines.get(Month) ?? [];
    const amount = (type: string) =>
      add(
        own.filter((row) => row.VoucherType === type),
        'Amount',
      );
    const item = (field: string, ...types: string[]) => {
      const own = items.filter((row) => types.includes(row.VoucherType));
      return round(add(own, field, types.length > 1 ? signOf : undefined));
    };
    const cash = (type: string) =>
      add(
        own.filter((row) => row.VoucherType === type && accounts.get(row.ContraID)?.GroupID === accountGroups.cash),
        'Amount',
      );
    const moved = (spent: boolean) =>
      (postings.get(Month) ?? [])
        .filter((posting) => isSpent(posting) === spent)
        .reduce((sum, { VouID, Debit, Credit }) => sum + (Debit - Credit) * (parts?.get(VouID) ?? 1), 0);
    const billed = (type: string) => (someRows ? item('NetAmount', type) : amount(type));
    const CostValue = costs ? (costs.get(Month) ?? 0) : item('CostValue', ...sales);
    return {
      Month,
      SalesQty: item('Qty', 'Sale'),
      SalesValue: item('TaxableAmount', 'Sale'),
      SalesReturnValue: item('TaxableAmount', 'Sale Return'),
      OutputTax: item('TaxAmount', ...sales),
      TotalSale: round(billed('Sale') - billed('Sale Return')),
      PurchaseQty: item('Qty', 'Purchase'),
      PurchaseValue: item('TaxableAmount', 'Purchase'),
      InputTax: item('TaxAmount', ...purchases),
      PurchaseReturnValue: item('TaxableAmount', 'Purchase Return'),
      TotalPurchase: round(billed('Purchase') - billed('Purchase Return')),
      CashReceipt: cash('Receipt'),
      TotalReceipt: amount('Receipt'),
      CashPayment: cash('Payment'),
      TotalPayment: amount('Payment'),
      Incomes: round(-moved(false)),
      Expenses: round(moved(true)),
      CostValue,
      Profit: round(item('TaxableAmount', ...sales) - CostValue),
    };
  });
  return [...months, ...unboughtNote(request).map((Month) => ({ Month }))];
};

/** The goods that were sold, with what customers paid for them. */
const paidLines = (request: Request): Data[] => withCharges(request, linesOf(request, vouchersOf(request, sales)));

const topFields: Record<string, string> = { Products: 'ProductName', 'Product Groups': 'Group', Cities: 'City' };
/** By which field a top list adds up. */
export const topFieldOf = ({ RegisterType }: Data): string => topFields[RegisterType] ?? 'AccountName';

const topList: Report = (request) => {
  const { DTO } = request;
  const field = topFieldOf(DTO);
  const direction = DTO.Status_Sort === 'Bottom' ? -1 : 1;
  return total(paidLines(request), (line) => line[field], ['NetAmount'], signOf)
    .sort((one, other) => (other.NetAmount - one.NetAmount) * direction)
    .slice(0, number(DTO.TopBottomValue) || 10)
    .map(({ [field]: Description, NetAmount, AccountID, ProductID }) => ({
      Description,
      Amount: NetAmount,
      ...(field === 'AccountName' && { AccountID }),
      ...(field === 'ProductName' && { ProductID }),
    }));
};

/** Lines with their share of what was charged and paid for the bill as a whole. */
function withShares(request: Request, lines: Data[]): Data[] {
  const bills = new Map(lines.map((line) => [line.VouID, line]));
  const paymentsOf = paymentsIn(request, [...bills.values()]);
  return shareOut(request, withCharges(request, lines), ({ VouID, VoucherTypeID, records }) => ({
    AmountReceived: paymentsOf({ VouID, VoucherTypeID, records, Amount: records.TDTO.Amount }).received,
    FreightAmount: number(records.BMDDTO?.FreightAmount),
  })).map((line) => ({ ...line, Expenses: line.Charges }));
}

/** The lines of vouchers, which the analysis on the screen can turn around. */
const pivot =
  (...types: string[]): Report =>
  (request) =>
    plain(withShares(request, linesOf(request, tradeIn(request, types))));
/** The same for goods in batches alone. */
const inBatches =
  (...types: string[]): Report =>
  (request) =>
    pivot(...types)(request).filter((line) => line.Batch);

const bySalesPerson: Report = (request) =>
  total(paidLines(request), (line) => `${line.SalesPerson} ${line.Month}`, ['Qty', 'NetAmount', 'Profit'], signOf).map(
    only('SalesPerson Month NetAmount Profit Qty'),
  );

const byCustomer: Report = (request) =>
  total(
    linesOf(request, vouchersOf(request, sales)),
    (line) => line.AccountID,
    ['Qty', 'TaxableAmount', 'CostValue', 'Profit'],
    signOf,
  ).map(({ AccountName, Qty, TaxableAmount, CostValue, Profit }) => ({
    Customer: AccountName,
    Qty,
    SalesValue: TaxableAmount,
    CostValue,
    Profit,
  }));

const moneyPivot =
  (type: string): Report =>
  (request) =>
    vouchersOf(request, [type]).map(only('Company CompanyName Location LocationName AccountName Month Amount'));

/** What each day brought, by kind of voucher. */
const daily: Report = (request) =>
  total(vouchersOf(request), ({ LocationID, day, VoucherType }) => [LocationID, day, VoucherType].join(), [
    'Amount',
  ]).map(only('Company Location VouDate VoucherType Amount'));

const dayGlance: Report = (request) => vouchersOf(request).map(only('VoucherType Month AccountName Location Amount'));

/** Analyses by account, product and the like share one entry. */
export const analysis: Entry = {
  rows: byDimensions,
  options: [
    ...inPeriod,
    warehouses,
    parties,
    goods,
    tradeFilters,
    paying,
    moving,
    posting,
    options('ShowProfits', 'Register'),
  ],
  status: ['Summary', 'Detailed'],
  ...choiceOfTrade,
  more: { ...choiceOfTrade.more, IsTradingAnalysis: 1 },
};

export const analysisReports = {
  BusinessSummary: { rows: businessSummary, options: [...inPeriod, warehouses] },
  TopNReports: {
    rows: topList,
    options: [...inPeriod, warehouses],
    types: ['Customers', 'Products', 'Product Groups', 'Cities'],
    status: ['Top', 'Bottom'],
    parts: { DueDays: 'Number' },
    DTO: { DueDays: 10 },
  },
  TradingMonthlyAnalysis: { rows: monthly({ Sales: sales, Purchases: purchases }), options: inPeriod },
  AccountingMonthlyAnalysis: { rows: monthly({ Receipts: ['Receipt'], Payments: ['Payment'] }), options: inPeriod },
  SmartSalesAnalysis: { rows: pivot(...sales), options: inPeriod },
  SmartPurchaseAnalysis: { rows: pivot(...purchases), options: inPeriod },
  SmartSalesOrderAnalysis: { rows: pivot('Sale Order'), options: inPeriod },
  SmartSalesChallanAnalysis: { rows: pivot('Sale Challan'), options: inPeriod },
  SmartPurchaseOrderAnalysis: { rows: pivot('Purchase Order'), options: inPeriod },
  SmartPurchaseChallanAnalysis: { rows: pivot('Purchase Challan'), options: inPeriod },
  SmartProformaAnalysis: { rows: pivot('Proforma'), options: inPeriod },
  SmartLocationInwardAnalysis: { rows: pivot('Location Inward'), options: inPeriod },
  SmartLocationOutwardAnalysis: { rows: pivot('Location Outward'), options: inPeriod },
  SmartStockTransferAnalysis: { rows: pivot('Stock Transfer'), options: inPeriod },
  SmartAnalysis: { rows: pivot(...sales, ...purchases), options: inPeriod },
  SmartBatchSalesAnalysis: { rows: inBatches(...sales), options: inPeriod },
  SmartBatchPurchaseAnalysis: { rows: inBatches(...purchases), options: inPeriod },
  Daily: { rows: daily, options: inPeriod },
  SmartDayGlanceAnalysis: { rows: dayGlance, options: inPeriod },
  SmartProfitAnalysis: { rows: byCustomer, options: inPeriod },
  SmartSalesPersonAnalysis: { rows: bySalesPerson, options: inPeriod },
  SmartReceiptAnalysis: { rows: moneyPivot('Receipt'), options: inPeriod },
  SmartPaymentAnalysis: { rows: moneyPivot('Payment'), options: inPeriod },
} satisfies Entries;
