import { record } from './operation.ts';

/** Reports and the home dashboard. */
export const reportOperations = {
  LoadReportComboValues: record('ScreenID RptDTO'),
  ShowReport: record('ScreenID RptDTO', 'report'),
  DrillDown: record('ScreenID RptDTO RData'),
  GetVoucherTypeDetails: record('VouID'),
  PrintReportDetails: record('ScreenID RptDTO ListOfSearches'),
  CmdResendClick: record('ScreenID RptDTO IsPOS'),
  UpdateReportDetails: record(
    'ScreenID ListOfRData RptDTO ListOfDeletedIDs VoucherType=RptDTO.VoucherType VouDate=RptDTO.VouDate',
  ),
  SendReportSMS: record('ScreenID ListOfDeletedIDs'),
  SendReportEmail: record('ScreenID ListOfDeletedIDs'),
  GetSummaryReportData: record('RptDTO Type', 'GetSummaryReport'),
  GetMultiSelectDataForOptions: record('SearchString RptDTO IDFieldValue=RptDTO.VoucherTypeLocationID'),
  GenerateProjectTaskDashboard: record(),
  GetDashboardCardSummary: record('AccountID SalesPersonUserID'),
  GetMonthlySales: record('AccountID SalesPersonUserID', 'monthlysales'),
};
