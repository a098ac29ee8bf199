import type { Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { accountingRegisters } from './accounting-registers.ts';
import { analysis, analysisReports, isAnalysis } from './analyses.ts';
import { batchReports } from './batch-reports.ts';
import { billReports } from './bills.ts';
import { contractReports } from './contract-reports.ts';
import { ledgerReports } from './ledgers.ts';
import { depreciationChart } from './depreciation.ts';
import { exceptionReports } from './exceptions.ts';
import { gstReports } from './gst-reports.ts';
import { listReports } from './lists.ts';
import { moneyReports } from './money.ts';
import { orderReports } from './orders.ts';
import { inCompany, type Report, type Request } from './request.ts';
import { priceReports } from './price-lists.ts';
import { statementReports } from './statements.ts';
import { stockReports } from './stock.ts';
import { productTrack } from './track.ts';
import { balanceReports } from './trial-balance.ts';
import { isTradingRegister, tradingReports } from './trading.ts';

const reports: Partial<Record<Screen, Report>> = {
  ...tradingReports,
  ...analysisReports,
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
  ...contractReports,
  ...exceptionReports,
  ...priceReports,
  TrackReport: productTrack,
  DepreciationChart: depreciationChart,
};

/** The reports that have a name of their own; the others are analyses by account, product and the like. */
export const reportNames = Object.keys(reports) as Screen[];

/** The rows of a report; none where the book holds nothing that it could show. */
export function rowsFor(request: Request): Data[] {
  const { name, companies } = request;
  const report = reports[name] ?? (isAnalysis(name) ? analysis : () => []);
  // These read the vouchers of all companies at once. The figures of the others belong to the books of one.
  if (companies.length === 1 || isTradingRegister(name) || Object.hasOwn(billReports, name)) return report(request);
  return companies.flatMap((company) => report(inCompany(request, company)));
}
