import { ScreenIDs } from '../../../src/app/core/constants/screen-ids.ts';
import { captionOf, type Screen } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { carried } from '../../../src/app/shared/report/carried.ts';
import { pagesOf } from '../../../src/app/shared/report/option-pages.ts';
import { isPivot } from '../../../src/app/shared/report/pivot-fields.ts';
import { fileNameOf } from '../../../src/app/shared/report/subject.ts';
import { summaries } from '../../../src/app/shared/report/summaries.ts';
import { type Context, type Handler, Refusal } from '../../basics/context.ts';
import { transaction } from '../../basics/database.ts';
import { keepFile } from '../../basics/files.ts';
import { number } from '../../basics/values.ts';
import { accountScreens } from '../../masters/business/groups.ts';
import { drop } from '../../masters/business/keeping.ts';
import { demand, demandStaff, locationsTold } from '../../masters/business/rights.ts';
import { ownAccounts } from '../../masters/business/roles.ts';
import { printReport } from '../../print/report.ts';
import { agesOf } from '../../reports/accounts/bill-reports.ts';
import { enterDepreciation } from '../../reports/accounts/depreciation.ts';
import { entryOf, rowsFor } from '../../reports/all-reports.ts';
import { drillDown } from '../../reports/drill-down.ts';
import { salesReturn } from '../../reports/gst/gst-file.ts';
import { notOffered, offerOf } from '../../reports/offers.ts';
import { permitted, shownOf } from '../../reports/permitted.ts';
import { locations } from '../../reports/shared/entry.ts';
import { type Request, requestOf, vouchersAsked } from '../../reports/shared/request.ts';
import { summarize } from '../../reports/summaries.ts';
import { stored } from '../../vouchers/record/stored-vouchers.ts';
import { hasChoices } from '../masters/pick-lists.ts';

const names = new Map(
  Object.entries(ScreenIDs).map(([name, id]) => [id as number, name.replace('ID_Button', '') as Screen]),
);

function screenOf(context: Context, ScreenID: unknown): Screen {
  const name = names.get(number(ScreenID));
  if (!name) throw new Refusal('This report does not exist.');
  demand(context, 'CanView', name);
  return name;
}

/**
 * What a report is asked for. Its screen says which kind of vouchers it lists, because a right on it is one to see these alone;
 * what the caller names counts where people choose the kind.
 */
function askedOn(name: Screen, RptDTO: Data, context: Context): Request {
  const { more, DTO, options } = entryOf(name);
  const choices = more?.VoucherTypeCombo as Data[] | undefined;
  const isChosen = choices?.some(({ VoucherType }) => VoucherType === RptDTO.VoucherType);
  const own = DTO?.VoucherType && !isChosen && { VoucherType: DTO.VoucherType };
  // Whoever reads it has to know which places it leaves out. What cannot be asked for one place is about all of them.
  const SelectedLocationNames = options.includes(locations) ? locationsTold(context, RptDTO) : '';
  return requestOf(name, { ...RptDTO, ...own, SelectedLocationNames }, context);
}

/** What can be asked of a report, and which of its options it leaves out. */
function offered(name: Screen, asked: Data, context: Context): { RDTO: Data; RegDTO: Data } {
  const { RDTO, RegDTO } = offerOf(name, asked, context);
  const NotOffered = notOffered(name, RegDTO, context, (list) => hasChoices(context, list));
  return { RDTO, RegDTO: { ...RegDTO, NotOffered } };
}

export const reportOperations: Record<string, Handler> = {
  LoadReportComboValues: ({ ScreenID, RptDTO }, context) => {
    const { RDTO, RegDTO } = offered(screenOf(context, ScreenID), RptDTO, context);
    const any = pagesOf(Number(ScreenID), RegDTO, context.caller.kind === 'Account').length > 0;
    return { Message: '', RDTO, RegDTO: { ...RegDTO, LayoutOptionsVisible: RegDTO.LayoutOptionsVisible && any } };
  },

  report: ({ ScreenID, RptDTO }, context) => {
    const name = screenOf(context, ScreenID);
    const request = askedOn(name, RptDTO, context);
    const all = rowsFor(request);
    const OutstandingChartData = agesOf(request, all);
    const title = RptDTO.ScreenTitle ?? '';
    const rows = permitted(request, carried(shownOf(request, title, entryOf(name).more ?? {}, all), all));
    const reply = { Message: '', RDTO: request.DTO, DisplayedColumns: [], OutstandingChartData };
    return isPivot(ScreenID) ? { ...reply, Matrix1Text: JSON.stringify(rows) } : { ...reply, ReportData: rows };
  },

  GetSummaryReport: ({ RptDTO, Type }, context) => {
    demandStaff(context);
    const vouchers = vouchersAsked(RptDTO);
    // One that is not saved yet has no summary.
    if (vouchers && !vouchers.length) return { Message: '', ReportData: [] };
    for (const id of vouchers ?? []) demand(context, 'CanView', ...stored(context, id).kind.screens);
    const name = vouchers ? 'SalesRegister' : screenOf(context, RptDTO.ScreenID);
    if (!entryOf(name).more?.IsTradingRegister) throw new Refusal('There are no other views of this report.');
    const SummaryType = Type || RptDTO.SummaryType;
    const request = askedOn(name, { ...RptDTO, SummaryType }, context);
    const all = summarize(request, SummaryType);
    return { Message: '', ReportData: permitted(request, carried(shownOf(request, '', {}, all), all, summaries)) };
  },

  DrillDown: ({ ScreenID, RptDTO, RData }, context) => {
    demandStaff(context);
    const name = screenOf(context, ScreenID);
    demand(context, 'CanDrill', name);
    return { Message: '', ...drillDown(name, RptDTO, RData, context) };
  },

  PrintReportDetails: async ({ ScreenID, RptDTO, ListOfSearches = [] }, context) => {
    const name = screenOf(context, ScreenID);
    demand(context, 'CanPrint', name);
    const request = askedOn(name, RptDTO, context);
    const rows = permitted(request, rowsFor(request));
    const { RegDTO } = offered(name, RptDTO, context);
    const title = RptDTO.ScreenTitle || captionOf(name);
    const file = await printReport(request, title, RegDTO, rows, ListOfSearches);
    const company = context.store.names('Company').get(context.place.CompanyID) ?? '';
    return {
      Message: '',
      ColumnName: keepFile(context, `${fileNameOf(title, company, request.DTO, RegDTO)}.pdf`, file),
    };
  },

  CmdResendClick: ({ RptDTO, IsPOS }, context) => {
    demand(context, 'CanView', 'GSTReports');
    if (ownAccounts(context))
      throw new Refusal('A return tells of all customers. Somebody who works with all of them can make it.');
    const request = requestOf('GSTReports', RptDTO, context);
    const { name, content } = salesReturn(request, !!IsPOS);
    return { Message: '', APIURL: `Files/${keepFile(context, name, JSON.stringify(content))}` };
  },

  /** Deletes the masters that were ticked, or enters their depreciation: all of it or nothing. */
  UpdateReportDetails: ({ ScreenID, RptDTO, ListOfDeletedIDs }, context) => {
    const name = screenOf(context, ScreenID);
    const ids: number[] = ListOfDeletedIDs;
    if (name === 'DepreciationChart') {
      demand(context, 'CanAdd', name);
      enterDepreciation(requestOf(name, RptDTO, context), ids);
      return { Message: '' };
    }
    const kind = { AccountList: 'Account', ProductList: 'Product' }[name as string];
    if (!kind) throw new Refusal('Nothing can be changed here.');
    const screensOf = (id: number): readonly Screen[] =>
      kind === 'Product' ? ['ProductMaster'] : accountScreens(context.store, context.store.get(kind, id)?.GroupID);
    transaction(context.database, () => {
      for (const id of ids) drop(context, kind, id, screensOf(id));
    });
    return { Message: '' };
  },
};
