import type { Data } from '../../../kit/data.ts';

const figures = new Intl.NumberFormat('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 3 });

/** A figure of the business and the screen behind it; the phone's screens have addresses of their own. */
export interface Card {
  caption: string;
  field: string;
  /** The server's own words, shown as they came. */
  asSent?: boolean;
  desktop?: string;
  phone?: string;
}

const sales = { desktop: 'salesregister', phone: 'Msalesregister' };
const ledger = { desktop: 'ledger', phone: 'Mledger' };

export const cards: readonly Card[] = [
  { caption: 'Ledger Balance', field: 'AccountBalance', asSent: true, ...ledger },
  { caption: 'Today Sales', field: 'TodaySale', ...sales },
  { caption: 'This week', field: 'ThisWeekSale', ...sales },
  { caption: 'This month', field: 'ThisMonthSale', ...sales },
  { caption: 'Total Sale', field: 'TotalSale', ...sales },
  { caption: 'Purchase', field: 'Purchase', desktop: 'purchase', phone: 'MPurchase' },
  { caption: 'Receipts', field: 'Receipts', desktop: 'receiptRegister' },
  { caption: 'Payments', field: 'Payments', desktop: 'paymentRegister' },
  {
    caption: 'Bills Receivables',
    field: 'Debtors',
    asSent: true,
    desktop: 'bill_receivables',
    phone: 'MbillsReceivable',
  },
  { caption: 'Bills Payable', field: 'Creditors', desktop: 'billsPayable', phone: 'MbillsPayable' },
  { caption: 'Cash Balance', field: 'CashBalance', ...ledger },
  { caption: 'Bank Balance', field: 'BankBalance', ...ledger },
  {
    caption: 'Pending Sales Orders',
    field: 'PendingSOrder',
    desktop: 'pendingsalesorder',
    phone: 'Mpendingsalesorder',
  },
  {
    caption: 'Pending Purchase Orders',
    field: 'PendingPOrder',
    desktop: 'pending_purchase_order',
    phone: 'Mpending_purchase_order',
  },
  { caption: 'Total Stock Value', field: 'StockValue', desktop: 'stock_summary', phone: 'MstockSummary' },
];

export const valueOf = ({ field, asSent }: Card, summary: Data): string =>
  asSent ? String(summary[field]) : figures.format(summary[field]);
