import { idOf, type Screen } from '../../core/constants/screens.ts';
import { type Data, words } from '../../kit/data.ts';
import type { PivotField } from './pivot.ts';

const trading: Screen[] = [
  'SmartSalesAnalysis',
  'SmartPurchaseAnalysis',
  'SmartSalesOrderAnalysis',
  'SmartSalesChallanAnalysis',
  'SmartPurchaseChallanAnalysis',
  'SmartPurchaseOrderAnalysis',
  'SmartProformaAnalysis',
];
const pending: Screen[] = ['SmartPendingSalesOrderAnalysis', 'SmartPendingPurchaseOrderAnalysis'];
const money: Screen[] = ['SmartReceiptAnalysis', 'SmartPaymentAnalysis'];
const balances: Screen[] = [
  'SmartProfitAnalysis',
  'SmartOutstandingAnalysis',
  'SmartStockSummaryAnalysis',
  'SmartLedgerAnalysis',
];
/** Analyses whose fields come from the rows themselves. */
const open: Screen[] = [
  'SmartDayGlanceAnalysis',
  'SmartBatchMovementAnalysis',
  'SmartClosingStockAnalysis',
  'SmartJewelProfitAnalysis',
  'SmartSalesPersonAnalysis',
  'SmartPriceListAnalysis',
  'SmartProductPointsAnalysis',
  'SmartStockJournalAnalysis',
  'SmartStockAgainstSalesAnalysis',
];

const ids = (screens: readonly Screen[]) => screens.map(idOf);
const withTotals = new Set(ids([...pending, ...money, ...balances]));
/** Whether one more column adds up all others of a line. */
export const hasColumnTotal = (screen: number): boolean => withTotals.has(screen);

const number = (field: string, area?: 'data', caption = words(field)): PivotField => ({
  field,
  caption,
  number: true,
  area,
});
const numbers = (fields: string, area?: 'data') => fields.split(' ').map((field) => number(field, area));
const text = (field: string, area: 'row' | 'column'): PivotField => ({ field, caption: words(field), area });

const measures = [
  number('Amount'),
  number('AmountReceived', undefined, 'Amount Recd'),
  ...numbers(
    'AmountRefund AdditionalTaxAmount CSTExpenses Expenses FreightAmount BasicAmount DiscountAmount BDExpenses',
  ),
  ...numbers(
    'SPDAmount GrossWeight NetWeight PurchaseTax SchemeAmount TaxableAmount TotalDiscount TaxAmount SGSTAmount',
  ),
  ...numbers('CGSTAmount IGSTAmount CostValue Profit Free Quantity'),
];

/** What was traded or moved, month by month, in lines by these fields. */
const monthly = (...lines: string[]): PivotField[] => [
  ...measures,
  ...lines.map((field) => text(field, 'row')),
  number('NetAmount', 'data'),
  text('Month', 'column'),
];

const sets: [screens: Screen[], fields: PivotField[]][] = [
  [trading, monthly('ProductGroup', 'ProductName')],
  [['SmartBatchSalesAnalysis', 'SmartBatchPurchaseAnalysis'], monthly('ProductName', 'Batch')],
  [['SmartLocationInwardAnalysis', 'SmartLocationOutwardAnalysis'], monthly('Location', 'ProductName')],
  [['SmartStockTransferAnalysis'], monthly('Warehouse', 'ToWarehouse', 'ProductName')],
  [
    ['SmartAnalysis'],
    [
      ...measures.filter(({ field }) => field !== 'TaxableAmount' && field !== 'Quantity'),
      text('AccountName', 'row'),
      ...numbers('TaxableAmount Quantity', 'data'),
      text('VoucherType', 'column'),
    ],
  ],
  [
    pending,
    [
      ...numbers('ApprovedQty Rate Stock'),
      number('PendingQty', 'data'),
      text('AccountName', 'row'),
      text('ProductName', 'row'),
    ],
  ],
  [['SmartProfitAnalysis'], [...numbers('Qty SalesValue CostValue Profit', 'data'), text('Customer', 'row')]],
  [['SmartOutstandingAnalysis'], [...numbers('Amount AdjustedAmount PDCAmount Balance', 'data'), text('Name', 'row')]],
  [
    ['SmartStockSummaryAnalysis'],
    [
      ...numbers('OpQty InwQty OutQty', 'data'),
      number('Stock', 'data', 'Cl Qty'),
      text('ProductGroup', 'row'),
      text('ProductName', 'row'),
    ],
  ],
  [money, [number('Amount', 'data'), text('AccountName', 'row')]],
  [
    ['SmartLedgerAnalysis'],
    [
      ...numbers('OpeningDr OpeningCr NetOpening AmountDr AmountCr ClosingDr ClosingCr NetClosing', 'data'),
      text('AccountName', 'row'),
    ],
  ],
  [['SmartContractAnalysis'], [number('Qty', 'data'), text('SolutionType', 'column'), text('ProductName', 'row')]],
];

const pivots = new Set(ids([...sets.flatMap(([screens]) => screens), ...open]));
export const isPivot = (screen: number): boolean => pivots.has(screen);

/** The fields of an analysis: those of its own set that the rows know, or whatever its first row holds. */
export function fieldsOf(screen: number, rows: readonly Data[]): PivotField[] {
  const set = sets.find(([screens]) => ids(screens).includes(screen))?.[1];
  const isKnown = ({ field, area }: PivotField) => area || !rows[0] || Object.hasOwn(rows[0], field);
  if (set) return set.filter(isKnown).map((field) => ({ ...field }));
  const given = Object.entries(rows[0] ?? {}).filter(([name]) => !name.endsWith('ID'));
  const texts = given.filter(([, value]) => typeof value === 'string').map(([name]) => name);
  const sums = given.filter(([, value]) => typeof value === 'number').map(([name]) => name);
  return [
    ...texts.map((field, index): PivotField => ({ field, caption: words(field), ...(!index && { area: 'row' }) })),
    ...sums.map((field, index) => number(field, index < 3 ? 'data' : undefined)),
  ];
}
