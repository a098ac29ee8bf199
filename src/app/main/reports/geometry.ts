import type { Screen } from '../../core/constants/screens.ts';
import { ScreenIDs } from '../../core/constants/screen-ids.ts';
import { isScreen } from '../../shared/report/kinds.ts';

/** How many columns the fields above a report have, and how many tenths of the width they take. */
interface Geometry {
  columns: number;
  tenths: number;
}

const table: [columns: number, tenths: number, screens: Screen[]][] = [
  [
    3,
    5,
    [
      'PaymentReminder',
      'ReceiptRegister',
      'PaymentRegister',
      'StockAndSales',
      'ReorderStatus',
      'GSTReports',
      'SearchEngine',
    ],
  ],
  [
    6,
    5,
    [
      'PendingSalesChallan',
      'PendingPurchaseChallan',
      'SmartSalesAnalysis',
      'SmartPurchaseAnalysis',
      'NonMovingProducts',
      'InterestCalculation',
    ],
  ],
  [5, 5, ['TopNReports', 'BatchMovement']],
  [8, 7, ['TradingHistory']],
  [7, 7, ['VendorPerformance']],
  [2, 4, ['AccountList', 'VendorStockAndSales', 'StockJournalRegister']],
  [4, 5, ['ProductList']],
  [3, 3, ['PDCReceiptRegister', 'DepreciationChart', 'PDCPaymentRegister', 'FreeQtyAnalysis', 'StockRegister']],
  [4, 4, ['UserActionLog', 'PendingSalesOrder', 'PendingPurchaseOrder', 'BatchList', 'TrackReport']],
  [
    2,
    2,
    [
      'BillsReceivable',
      'BillsPayable',
      'PendingBills',
      'DebitNotesRegister',
      'CreditNotesRegister',
      'ReferenceAdjustmentRegister',
      'ChequeReturnRegister',
      'TDSReport',
      'IncomeAnalysis',
      'ExpensesAnalysis',
      'StockAgeingAnalysis',
      'SMSCommunicationReport',
    ],
  ],
];

const names = Object.fromEntries(Object.entries(ScreenIDs).map(([name, id]) => [id, name]));

export function geometryOf(screen: number): Geometry {
  const own = table.find(([, , screens]) => isScreen(screen, ...screens));
  if (own) return { columns: own[0], tenths: own[1] };
  // Analyses by one dimension, with or without a second.
  return /Wise(Normal|With|$)/.test(names[screen] ?? '') ? { columns: 4, tenths: 4 } : { columns: 1, tenths: 2 };
}
