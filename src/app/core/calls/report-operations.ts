import { plain, record } from './operation.ts';

/** Reports and the home dashboard. */
export const reportOperations = {
  LoadReportComboValues: record('ScreenID RptDTO'),
  ShowReport: record('ScreenID RptDTO', 'report'),
  DrillDown: record('ScreenID RptDTO RData'),
  GetVoucherTypeDetails: record('VouID'),
  PrintReportDetails: record('ScreenID RptDTO'),
  CmdResendClick: record('ScreenID RptDTO IsPOS'),
  UpdateReportDetails: record(
    'ScreenID ListOfRData RptDTO ListOfDeletedIDs VoucherType=RptDTO.VoucherType VouDate=RptDTO.VouDate',
  ),
  SendReportSMS: record('ScreenID ListOfDeletedIDs'),
  SendReportEmail: record('ScreenID ListOfDeletedIDs'),
  GetSummaryReportData: record('RptDTO Type', 'GetSummaryReport'),
  GetMultiSelectDataForOptions: plain('SearchString RptDTO IDFieldValue=RptDTO.VoucherTypeLocationID'),
  GenerateProjectTaskDashboard: plain(),
  GetDashboardCardSummary: plain('AccountID SalesPersonUserID'),
  GetMonthlySales: plain('AccountID SalesPersonUserID', 'monthlysales'),
};
