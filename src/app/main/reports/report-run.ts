import { inject, signal } from '@angular/core';
import { Ask } from '../../core/ask.ts';
import { ReportService } from '../../core/calls/report-service.ts';
import { RegDTO } from '../../core/records/report-layout.ts';
import { RptDTO } from '../../core/records/report.ts';
import { AppService } from '../../core/session/app-service.ts';
import { HandOver, SESSION_REPORT_DATA } from '../../core/session/hand-over.ts';
import { ZeroIfNull } from '../../core/session/values.ts';
import { type Data, isOn } from '../../kit/data.ts';
import { Dialogs } from '../../kit/dialog/dialogs.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import type { Search } from '../../kit/grid/report-rows.ts';
import { bare, live } from '../../kit/live.ts';
import { dateFilter } from '../../shared/dialogs/searches.ts';
import { blanksOf, isScreen, meetPlaces, noPlaces } from '../../shared/report/kinds.ts';
import { reportOptions } from '../../shared/report/options-dialog.ts';
import { isPivot } from '../../shared/report/pivot-fields.ts';
import { filtersOf, periodOf } from '../../shared/report/subject.ts';
import { prepare, withDays } from './parameters.ts';

const notAsked = 'Press Show to see the report.';

/**
 * The parameters that another screen left. Those that it left as they always begin say nothing: there the report keeps what
 * the server begins with.
 */
function completed(work: Data, begins: RptDTO): RptDTO {
  const presets: Data = RptDTO();
  const told = Object.entries(work).filter(([field, value]) => typeof value === 'object' || value !== presets[field]);
  return { ...bare(begins), ...Object.fromEntries(told) } as RptDTO;
}

/**
 * A report apart from the screen that shows it: what can be asked of it, the request, and what came back. A screen makes
 * one while it is built, `readonly run = new ReportRun(ScreenID, title, voucherType)`, and begins with `load`.
 */
export class ReportRun {
  private readonly app = inject(AppService);
  private readonly ask = inject(Ask);
  private readonly dialogs = inject(Dialogs);
  private readonly handOver = inject(HandOver);
  private readonly messages = inject(Messages);
  private readonly reports = inject(ReportService);

  readonly state;
  /** The rows of the last report. Amounts of 0 are missing in the columns that leave them empty. */
  readonly items = signal<readonly Data[]>([]);
  /** Whether the rows answer what the fields ask. */
  readonly ShowReport = signal(false);
  /** What stands in place of the rows while none are shown. */
  readonly note = signal(notAsked);
  /** The last reply whole, for figures that some reports send beside their rows. */
  readonly reply = signal<Data>({});
  /** All companies and locations that this run has met so far, in the order in which they first appeared. */
  readonly places = noPlaces();

  constructor(
    readonly ScreenID: number,
    ScreenTitle: string,
    VoucherType = '',
  ) {
    this.state = live({
      ScreenTitle,
      /** The period of the last report, by what it is filtered, and whose return it is. */
      ReportTitle: '',
      DTO: { ...RptDTO(), VoucherType } as RptDTO,
      RDTO: RegDTO() as Data,
    });
  }

  /** Asks the server what this report offers, and begins with its first choices. False when it did not answer. */
  async load(): Promise<boolean> {
    const { state, ScreenID } = this;
    const reply = await this.ask(this.reports.LoadReportComboValues(ScreenID, state.DTO), { opening: true });
    if (!reply) return false;
    state.DTO = reply.RDTO;
    state.RDTO = reply.RegDTO;
    this.chooseFirst('RegisterType', 'RegisterTypeCombo', 'CmbRegisterTypeSelectedIndex');
    this.chooseFirst('Status_Sort', 'StatusCombo', 'CmbStatusSelectedIndex');
    return true;
  }

  /** Takes what another screen wants to see here, in this window or the last one. Answers whether there was anything. */
  takeOver(work = this.handOver.takeRecord(SESSION_REPORT_DATA)): boolean {
    if (work) this.state.DTO = live(completed(work, this.state.DTO));
    return !!work;
  }

  /** The server names the entry of a list to begin with; it is the first one unless it does. */
  chooseFirst(field: string, list: string, index: string): void {
    const { DTO, RDTO } = this.state;
    const entries: string[] = RDTO[list] ?? [];
    if (entries.length) DTO[field] = entries[Math.max(0, ZeroIfNull(RDTO[index]))] ?? entries[0];
  }

  /** The rows no longer answer what the fields ask. */
  hide(): void {
    this.ShowReport.set(false);
    this.note.set(notAsked);
  }

  /** Asks for the report. Answers false when it was refused, could not be reached or was overtaken by a newer one. */
  async show(): Promise<boolean> {
    const { state, ScreenID } = this;
    const { DTO, RDTO } = state;
    prepare(ScreenID, DTO);
    if (isOn(RDTO.IsTradingAnalysis)) DTO.RegisterType = state.ScreenTitle;
    const period = periodOf(DTO, RDTO);
    const reply = await this.ask(this.reports.ShowReport(ScreenID, withDays(DTO)), {
      latest: `report ${ScreenID}`,
      refused: (reason, icon) => this.refuse(reason, icon),
    });
    if (!reply) return false;
    const rows: Data[] = reply.Matrix1Text ? JSON.parse(reply.Matrix1Text) : (bare(reply.ReportData) ?? []);
    // The server adds whose return it is, and the places beyond which the person sees nothing.
    const subject = [reply.RDTO.OwnGSTNo, ...filtersOf(ScreenID, reply.RDTO, RDTO), period];
    state.ReportTitle = subject.filter(Boolean).join(' · ');
    state.DTO = reply.RDTO;
    for (const field of blanksOf(ScreenID, state.DTO))
      for (const row of rows) if (!ZeroIfNull(row[field])) row[field] = null;
    for (const row of rows) if (row.ProductImage) row.ProductImage = this.app.GetDownloadLink(row.ProductImage);
    meetPlaces(this.places, rows);
    this.reply.set(reply);
    this.items.set(rows);
    const any = rows.length > 0 || isPivot(ScreenID) || isScreen(ScreenID, 'GSTReports');
    this.ShowReport.set(any);
    this.note.set(any ? '' : 'No Records Found');
    return true;
  }

  /** After a refusal there are no rows. A lost request leaves those on the screen as they were. */
  private refuse(reason: string, icon: 'warning' | 'error'): void {
    if (icon === 'warning' && !isPivot(this.ScreenID)) {
      this.items.set([]);
      this.ShowReport.set(false);
    }
    this.note.set(reason);
    void this.messages.alert(reason, icon);
  }

  /** Lets the person choose another period. Answers whether one was chosen. */
  async chooseDates(): Promise<boolean> {
    const choice = await this.dialogs.open(dateFilter, { ...bare(this.state.DTO), DeliveryMode: 0 });
    if (!choice) return false;
    Object.assign(this.state.DTO, { FromDate: choice.FromDate, ToDate: choice.ToDate });
    return true;
  }

  /** Lets the person change everything else that can be asked. Answers whether the changes were applied. */
  async chooseOptions(): Promise<boolean> {
    const { state, ScreenID } = this;
    const changed = await this.dialogs.open(reportOptions, { DTO: state.DTO, RDTO: state.RDTO, ScreenID });
    if (!changed) return false;
    state.DTO = changed;
    return true;
  }

  /**
   * Has the server print the report, with the rows that the filters of each table leave. Answers the address of the file; undefined
   * after a refusal.
   */
  async print(searches: readonly Search[] = []): Promise<string | undefined> {
    const reply = await this.ask(this.reports.PrintReportDetails(this.ScreenID, this.state.DTO, searches));
    return reply && this.app.GetReportPDFBaseURL() + encodeURIComponent(reply.ColumnName);
  }
}
