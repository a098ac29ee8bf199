import type { Screen } from '../../core/constants/screens.ts';
import type { RptDTO } from '../../core/records/report.ts';
import type { Data } from '../../kit/data.ts';
import type { Column } from '../../kit/grid/column.ts';
import { definitionOf, type FieldName } from '../../shared/report/fields.ts';
import type { Layout } from '../../shared/report/layout.ts';
import { isScreen } from '../../shared/report/kinds.ts';

/** Reports that show whatever their rows hold. */
const open: Screen[] = [
  'SalesPersonIncentives',
  'CollectionRegister',
  'PendingProforma',
  'PendingSalesQuotations',
  'PendingPurchaseQuotation',
  'FreeQtyAnalysis',
  'SmartSalesChallanAnalysis',
  'TDSReport',
  'Daily',
  'GiftVoucherReport',
  'RateDifferenceReport_OrderWithSales',
  'RateDifferenceReport_OrderWithPurchase',
  'ShareHoldingRegister',
  'ShareProfitLoss',
  'SharePortfolioAnalysis',
  'ShareScripLedger',
  'ShareTradingSummary',
];
export const hasOwnColumns = (screen: number, { RegisterType }: RptDTO): boolean =>
  isScreen(screen, ...open) || (isScreen(screen, 'StockSummary') && RegisterType === 'Columnar Warehouse Wise');

export const ownLayout: Layout = { id: 'own columns', when: () => true, columns: [] };

/** A column for every field of the rows but ids; figures are summed, rates are not. */
export function ownColumns(rows: readonly Data[]): Column[] {
  const fields = new Map(rows.flatMap((row) => Object.entries(row)));
  return [...fields]
    .filter(([field]) => !/ID$|^(Company|Location)(Name)?$/.test(field))
    .map(([field, value]) => {
      const { drCr: _, lookup: __, ...column } = definitionOf(field as FieldName);
      const figure = typeof value === 'number' && !/Rate|SNo|Days|^OD$/.test(field);
      return { ...column, ...(figure && { kind: column.kind ?? ('amount' as const), sum: true }) };
    });
}
