import type { Screen } from '../../../core/constants/screens.ts';
import type { Data } from '../../../kit/data.ts';

const figures = new Intl.NumberFormat('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 3 });

/** A figure of the business and the screen behind it. */
export interface Card {
  caption: string;
  field: string;
  /** The server's own words, shown as they came. */
  asSent?: boolean;
  screen: Screen;
}

export const cards: readonly Card[] = [
  { caption: 'Ledger Balance', field: 'AccountBalance', asSent: true, screen: 'Ledger' },
  { caption: 'Today Sales', field: 'TodaySale', screen: 'SalesRegister' },
  { caption: 'This week', field: 'ThisWeekSale', screen: 'SalesRegister' },
  { caption: 'This month', field: 'ThisMonthSale', screen: 'SalesRegister' },
  { caption: 'Total Sale', field: 'TotalSale', screen: 'SalesRegister' },
  { caption: 'Purchase', field: 'Purchase', screen: 'Purchase' },
  { caption: 'Receipts', field: 'Receipts', screen: 'ReceiptRegister' },
  { caption: 'Payments', field: 'Payments', screen: 'PaymentRegister' },
  {
    caption: 'Bills Receivables',
    field: 'Debtors',
    asSent: true,
    screen: 'BillsReceivable',
  },
  { caption: 'Bills Payable', field: 'Creditors', screen: 'BillsPayable' },
  { caption: 'Cash Balance', field: 'CashBalance', screen: 'Ledger' },
  { caption: 'Bank Balance', field: 'BankBalance', screen: 'Ledger' },
  {
    caption: 'Pending Sales Orders',
    field: 'PendingSOrder',
    screen: 'PendingSalesOrder',
  },
  {
    caption: 'Pending Purchase Orders',
    field: 'PendingPOrder',
    screen: 'PendingPurchaseOrder',
  },
  { caption: 'Total Stock Value', field: 'StockValue', screen: 'StockSummary' },
];

export const valueOf = ({ field, asSent }: Card, summary: Data): string =>
  asSent ? String(summary[field]) : figures.format(summary[field]);
