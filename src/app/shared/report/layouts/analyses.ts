import { all, any, company, layout, on, profits, screen, status, type } from '../conditions.ts';
import { type Layout, where } from '../layout.ts';
import { place } from './runs.ts';

/** What the business did in a month. */
const monthly = [
  'SalesQty',
  'SalesValue',
  'SalesReturnValue',
  'TotalSale',
  'OutputTax',
  'PurchaseQty',
  'PurchaseValue',
  'PurchaseReturnValue',
  'TotalPurchase',
  'InputTax',
  'CashReceipt',
  'TotalReceipt',
  'CashPayment',
  'TotalPayment',
  'Incomes',
  'Expenses',
  'CostValue',
  'Profit',
] as const;

/** Quantity, value and profit of goods that were traded. */
const traded = [
  'Qty+',
  'Free+',
  'UnitName',
  where(company('GrossWeightRequired'), 'GrossWeight+'),
  'Rate',
  'BasicAmount+',
  'Discount+',
  'TaxableAmount+',
  'TaxAmount+',
  'Expenses+',
  'NetAmount+',
  where(profits, 'CostValue+', 'Profit+', 'ProfitPercent'),
] as const;

/** What was bought of a vendor, and what became of it. */
const supplied = [
  'PurchaseQty',
  'PurchaseValue$2',
  'PurchaseReturnQty',
  'PurchaseReturnValue$2',
  'SalesQty',
  'SalesValue',
  'ClQty',
  'ClAmount',
  'Profit',
] as const;
const suppliedSums = supplied.map((field) => `${field}+` as const);

/** Analyses of trade and accounts. */
export const analyses: readonly Layout[] = [
  {
    id: 'business summary',
    when: screen('BusinessSummary'),
    columns: ['Month', ...monthly],
    totals: monthly,
    widths: { Month: 260 },
    wrap: true,
  },
  {
    id: 'monthly analysis',
    // What was sold and what was bought, or received and paid, come to nothing together.
    when: screen('TradingMonthlyAnalysis', 'AccountingMonthlyAnalysis'),
    columns: [
      ...place,
      'Description',
      'April',
      'May',
      'June',
      'July',
      'August',
      'September',
      'October',
      'November',
      'December',
      'January',
      'February',
      'March',
      'Total',
    ],
  },
  {
    id: 'trading analysis, summary',
    when: all(layout('IsTradingAnalysis'), status('Summary')),
    columns: [...place, 'F1', where(on('TAField2Name'), 'F2'), where(on('TAField3Name'), 'F3'), ...traded],
  },
  {
    id: 'trading analysis, vouchers',
    when: all(layout('IsTradingAnalysis'), status('Detailed')),
    columns: [
      ...place,
      'F1@2',
      where(on('TAField2Name'), 'F2'),
      where(on('TAField3Name'), 'F3'),
      'VouDate',
      'InvoiceNo',
      ...traded,
    ],
  },
  {
    id: 'vendors, summary',
    when: any(
      screen('PurchaseVsSales'),
      all(screen('VendorPerformance'), type('Vendor Summary', 'City Summary', 'Product Summary')),
    ),
    columns: [
      'SNo',
      where(type('Vendor Summary'), 'AccountName'),
      where(type('Product Summary'), 'ProductName'),
      where(type('City Summary'), 'City'),
      ...supplied,
      'ExpectedProfit',
      'ProfitPercent',
    ],
    totals: supplied,
  },
  {
    id: 'vendors by city',
    when: all(screen('VendorPerformance'), type('City (Vendor Wise)', 'City (Product Wise)')),
    columns: [
      'SNo',
      'City@0',
      where(type('City (Vendor Wise)'), 'AccountName'),
      where(type('City (Product Wise)'), 'ProductName'),
      ...suppliedSums,
      'ExpectedProfit',
      'ProfitPercent',
    ],
  },
  {
    id: 'vendors with their bills or products',
    when: all(screen('VendorPerformance'), type('Vendor (Bill Wise)', 'Vendor (Product Wise)')),
    columns: [
      'SNo',
      'AccountName@0',
      where(type('Vendor (Bill Wise)'), 'VouDate', 'InvoiceNo'),
      where(type('Vendor (Product Wise)'), 'ProductName'),
      ...suppliedSums,
      'ExpectedProfit',
      'ProfitPercent',
    ],
  },
  {
    id: 'vendor stock and sales',
    when: screen('VendorStockAndSales'),
    columns: ['SNo', 'AccountName@0', 'ProductName', 'OpQty', 'OpAmount', ...suppliedSums, 'ExpectedProfit'],
  },
  {
    id: 'top list',
    when: screen('TopNReports'),
    columns: ['Description', 'Amount'],
    totals: ['Amount'],
  },
  {
    id: 'debtor and creditor analysis',
    when: screen('SmartDebtorAnalysis', 'SmartCreditorsAnalysis'),
    columns: [
      'SalesPerson@SalesPersonGroupID',
      'AccountName',
      'NetOpening+',
      'AmountDr+',
      'AmountCr+',
      'Discount+',
      'NetClosing+',
    ],
  },
];
