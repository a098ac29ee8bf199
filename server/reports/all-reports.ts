import { ScreenIDs } from '../../src/app/core/constants/screen-ids.ts';
import type { Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { accountingRegisters } from './accounts/accounting-registers.ts';
import { billReports } from './accounts/bill-reports.ts';
import { depreciationChart } from './accounts/depreciation.ts';
import { ledgerReports } from './accounts/ledger-reports.ts';
import { moneyReports } from './accounts/money-reports.ts';
import { statementReports } from './accounts/statements.ts';
import { balanceReports } from './accounts/trial-balance.ts';
import { gstReports } from './gst/gst-reports.ts';
import { labelEntry } from './labels.ts';
import { companies, type Entries, type Entry } from './shared/entry.ts';
import { inCompany, type Request } from './shared/request.ts';
import { batchReports } from './stock/batch-reports.ts';
import { stockReports } from './stock/stock-reports.ts';
import { trackReport } from './stock/track-report.ts';
import { analysis, analysisReports, isAnalysis } from './trade/analyses.ts';
import { contractReports } from './trade/contract-reports.ts';
import { exceptionReports } from './trade/exceptions.ts';
import { incentiveReports } from './trade/incentives.ts';
import { listReports } from './trade/master-lists.ts';
import { orderReports } from './trade/orders.ts';
import { priceReports } from './trade/price-list-register.ts';
import { tradingReports } from './trade/trading.ts';
import { vendorReports } from './trade/vendors.ts';
import { logReports, neverKept } from './trade/voucher-log.ts';

const reports: Entries = {
  ...tradingReports,
  ...analysisReports,
  ...vendorReports,
  ...ledgerReports,
  ...balanceReports,
  ...statementReports,
  ...billReports,
  ...stockReports,
  ...batchReports,
  ...orderReports,
  ...moneyReports,
  ...accountingRegisters,
  ...gstReports,
  ...listReports,
  ...incentiveReports,
  ...contractReports,
  ...exceptionReports,
  ...logReports,
  ...neverKept,
  ...priceReports,
  TrackReport: trackReport,
  DepreciationChart: depreciationChart,
};

/** The reports that have a name of their own; the others are analyses by account, product and the like. */
export const reportNames = Object.keys(reports) as Screen[];

/** Screens of their own that ask as reports do. */
const alike: Entries = { BarcodePrinting: labelEntry };

const nothing: Entry = { rows: () => [], options: [] };

/** A report with what can be asked on its screen. The book holds nothing that a screen without one could show. */
export const entryOf = (name: Screen): Entry => reports[name] ?? alike[name] ?? (isAnalysis(name) ? analysis : nothing);

/** The reports that know an option. */
export const reportsWith = (option: string): Screen[] =>
  (Object.keys(ScreenIDs) as (keyof typeof ScreenIDs)[])
    .map((id) => id.replace('ID_Button', '') as Screen)
    .filter((name) => entryOf(name).options.some(({ fields }) => fields.includes(option)));

/** Whether a report is about goods that lie or move, and what they are worth. */
export const tellsStock = (name: Screen): boolean =>
  name === 'TrackReport' || Object.hasOwn(stockReports, name) || Object.hasOwn(batchReports, name);

/** The rows of a report, for all chosen companies if it knows any. */
export function rowsFor(request: Request): Data[] {
  const entry = entryOf(request.name);
  if (entry.merges || !entry.options.includes(companies)) return entry.rows(request);
  if (request.companies.length === 1) return entry.rows(inCompany(request, request.companies[0]));
  const names = request.context.store.names('Company');
  // Rows such as months know no company, and would stand there twice without a word whose they are.
  const named = (company: number) => (row: Data) => (row.Company ? row : { ...row, Company: names.get(company) });
  return request.companies.flatMap((company) => entry.rows(inCompany(request, company)).map(named(company)));
}
