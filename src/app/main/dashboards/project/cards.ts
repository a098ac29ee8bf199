import type { Screen } from '../../../core/constants/screens.ts';
import { readableBalance } from '../../../core/session/values.ts';
import type { Data } from '../../../kit/data.ts';
import { amountText } from '../../../kit/numbers.ts';

/** The days behind a figure. */
export type Period = 'day' | 'week' | 'month' | 'year';

/** A figure of the business and the report behind it, which opens already run. */
export interface Card {
  caption: string;
  field: string;
  /** It comes with the side on which it stands: "1234.50 Cr". */
  sided?: true;
  screen: Screen;
  period?: Period;
  /** Where the summary tells which accounts a balance is made of. */
  accounts?: string;
}

export const cards: readonly Card[] = [
  { caption: 'Ledger Balance', field: 'AccountBalance', sided: true, screen: 'Ledger' },
  { caption: 'Today Sales', field: 'TodaySale', screen: 'SalesRegister', period: 'day' },
  { caption: 'This week', field: 'ThisWeekSale', screen: 'SalesRegister', period: 'week' },
  { caption: 'This month', field: 'ThisMonthSale', screen: 'SalesRegister', period: 'month' },
  { caption: 'Total Sale', field: 'TotalSale', screen: 'SalesRegister', period: 'year' },
  { caption: 'Purchase', field: 'Purchase', screen: 'PurchaseRegister', period: 'year' },
  { caption: 'Receipts', field: 'Receipts', screen: 'ReceiptRegister', period: 'year' },
  { caption: 'Payments', field: 'Payments', screen: 'PaymentRegister', period: 'year' },
  { caption: 'Bills Receivables', field: 'Debtors', screen: 'BillsReceivable' },
  { caption: 'Bills Payable', field: 'Creditors', screen: 'BillsPayable' },
  { caption: 'Cash Balance', field: 'CashBalance', screen: 'Ledger', period: 'year', accounts: 'CashAccounts' },
  { caption: 'Bank Balance', field: 'BankBalance', screen: 'Ledger', period: 'year', accounts: 'BankAccounts' },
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

/** How many cards stand in a row where there is room for so many: as even as it goes, so that the last row has no hole. */
export function cardsInRow(count: number, most: number): number {
  const rows = Math.ceil(count / most);
  return Math.ceil(count / Math.max(1, rows)) || 1;
}

export const valueOf = ({ field, sided }: Card, summary: Data): string =>
  sided ? readableBalance(summary[field]) : amountText(summary[field]);
