import type { Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { accountingRegisters } from './accounting-registers.ts';
import { logReports, neverKept } from './actions.ts';
import { analysis, analysisReports, isAnalysis } from './analyses.ts';
import { batchReports } from './batch-reports.ts';
import { billReports } from './bills.ts';
import { contractReports } from './contract-reports.ts';
import { ledgerReports } from './ledgers.ts';
import { depreciationChart } from './depreciation.ts';
import { companies, type Entries, type Entry } from './entry.ts';
import { exceptionReports } from './exceptions.ts';
import { gstReports } from './gst-reports.ts';
import { incentiveReports } from './incentives.ts';
import { listReports } from './lists.ts';
import { moneyReports } from './money.ts';
import { orderReports } from './orders.ts';
import { inCompany, type Request } from './request.ts';
import { priceReports } from './price-list-register.ts';
import { statementReports } from './statements.ts';
import { stockReports } from './stock.ts';
import { trackReport } from './track.ts';
import { balanceReports } from './trial-balance.ts';
import { tradingReports } from './trading.ts';
import { vendorReports } from './vendors.ts';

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

const nothing: Entry = { rows: () => [], options: [] };

/** A report with what can be asked on its screen. The book holds nothing that a screen without one could show. */
export const entryOf = (name: Screen): Entry => reports[name] ?? (isAnalysis(name) ? analysis : nothing);

/** Whether a report is about goods that lie or move, and what they are worth. */
export const tellsStock = (name: Screen): boolean =>
  name === 'TrackReport' || Object.hasOwn(stockReports, name) || Object.hasOwn(batchReports, name);

/** The rows of a report, for all chosen companies if it knows any. */
export function rowsFor(request: Request): Data[] {
  const entry = entryOf(request.name);
  if (entry.merges || !entry.options.includes(companies)) return entry.rows(request);
  return request.companies.flatMap((company) => entry.rows(inCompany(request, company)));
}
