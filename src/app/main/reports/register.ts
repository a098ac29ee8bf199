import {
  ApplicationRef,
  Component,
  computed,
  ElementRef,
  inject,
  signal,
  untracked,
  viewChild,
  viewChildren,
} from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { addressOf } from '../../core/constants/addresses.ts';
import { Ask } from '../../core/ask.ts';
import { MasterService } from '../../core/calls/master-service.ts';
import { ReportService } from '../../core/calls/report-service.ts';
import { home } from '../../core/constants/home.ts';
import type { Screen } from '../../core/constants/screens.ts';
import { AppService } from '../../core/session/app-service.ts';
import { HandOver, SESSION_REPORT_DATA } from '../../core/session/hand-over.ts';
import { Rights } from '../../core/session/rights.ts';
import { ZeroIfNull } from '../../core/session/values.ts';
import { type Data, isOn } from '../../kit/data.ts';
import { Dialogs } from '../../kit/dialog/dialogs.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import type { Group } from '../../kit/form/field.ts';
import { editable, Form } from '../../kit/form/form.ts';
import { ReportGrid } from '../../kit/grid/report-grid.ts';
import { bare } from '../../kit/live.ts';
import type { Command } from '../../kit/page/command.ts';
import { Commands } from '../../kit/page/commands.ts';
import { narrowSummary, wideSummary } from '../../shared/dialogs/searches.ts';
import { HeadTitleComponent } from '../../shared/head-title.ts';
import type { Shown } from '../../shared/report/conditions.ts';
import { registerCommands } from './commands.ts';
import { filterFields } from './filter-form.ts';
import { geometryOf } from './geometry.ts';
import { isScreen, registerOf } from '../../shared/report/kinds.ts';
import { fileNameOf } from '../../shared/report/subject.ts';
import { type Table, tablesOf } from '../../shared/report/tables.ts';
import { inGroups } from './numbering.ts';
import { painterOf } from './paint.ts';
import { openRow } from './open-row.ts';
import { isPivot } from '../../shared/report/pivot-fields.ts';
import { PivotReport } from './pivot/pivot-report.ts';
import { countsMoney, react } from './reactions.ts';
import { ReportCharts } from './report-charts.ts';
import { ReportRun } from './report-run.ts';

const lists: Record<string, string> = {
  AccountGroupCombo: 'AccountGroups',
  AccountTypesCombo: 'AccountTypes',
  SubgroupCombo: 'SubGroups',
  LocationCompanyCombo: 'LocationCompanies',
  CityCombo: 'CitiesCombo',
  PostalCodeCombo: 'PincodesCombo',
  CountryCombo: 'CountriesData',
  ZoneCombo: 'ZonesCombo',
  TaxCodeCombo: 'DefaultTaxCode',
};

/** The one screen behind all reports. The server says what can be asked; tables say how the answer looks. */
@Component({
  selector: 'app-register',
  imports: [Commands, Form, HeadTitleComponent, PivotReport, ReportCharts, ReportGrid],
  templateUrl: './register.html',
  styleUrl: './register.css',
  host: { class: 'fits' },
})
export class RegisterComponent {
  readonly app = inject(AppService);
  readonly ask = inject(Ask);
  readonly dialogs = inject(Dialogs);
  readonly messages = inject(Messages);
  readonly reports = inject(ReportService);
  private readonly application = inject(ApplicationRef);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly masters = inject(MasterService);
  private readonly handOver = inject(HandOver);
  private readonly router = inject(Router);
  private readonly route = inject(ActivatedRoute).snapshot.data;
  private readonly grids = viewChildren(ReportGrid);
  private readonly analysis = viewChild(PivotReport);

  readonly ScreenID: number = this.route.ScreenID ?? 0;
  readonly run = new ReportRun(this.ScreenID, this.route.ScreenTitle ?? '', this.route.VoucherType);
  readonly state = this.run.state;
  readonly items = this.run.items;
  protected readonly ShowReport = this.run.ShowReport;
  readonly rights = new Rights();
  /** The account group of the account on the screen. */
  private GroupID = 0;
  /** Whether the register that was chosen before counted money. */
  private countedMoney = false;
  readonly SelectedReportRows = signal<readonly Data[]>([]);
  /** Follows the replies, not the fields: these may be changed again while the report is read. */
  protected readonly tables = computed(() => {
    this.run.reply();
    return untracked(() => this.fittingTables());
  });
  /** Whoever counts the till by what bills brought finds too much: deposits came on their own. */
  protected readonly tellsBillsAlone = computed(() => {
    this.run.reply();
    return isScreen(this.ScreenID, 'SalesRegister') && untracked(() => countsMoney(this.state.DTO));
  });
  protected readonly pivot = isPivot(this.ScreenID);
  protected readonly paint = painterOf(this.ScreenID, () => this.GroupID);
  protected readonly geometry = geometryOf(this.ScreenID);
  protected readonly form: Group[] = [{ columns: this.geometry.columns, fields: filterFields(this) }];
  private readonly buttons = registerCommands(this);
  protected readonly commands = computed((): Command[] => [...this.buttons, this.views()]);
  protected readonly chart = computed(
    () => this.ShowReport() && isScreen(this.ScreenID, 'BusinessSummary', 'TopNReports'),
  );

  constructor() {
    void this.start();
  }

  private async start(): Promise<void> {
    const { app, state, ScreenID } = this;
    const leave = () => this.router.navigateByUrl(home);
    const open = ['Ledger', 'VendorStockAndSales', 'PendingSalesOrder'] as const;
    if (app.IsAccountLogin && !isScreen(ScreenID, ...open)) return void leave();
    const welcome = await this.rights.learn(ScreenID);
    if (welcome === false) return void leave();
    if (!welcome || !(await this.run.load())) return;
    this.run.chooseFirst('SummaryOn', 'SummaryCombo', 'CmbSummaryOnSelectedIndex');
    state.RDTO.LayoutVoucherTypeText ||= 'Voucher Type';
    if (isScreen(ScreenID, 'AccountList')) await this.loadLists(this.masters.LoadAccountComboValues(ScreenID));
    if (isScreen(ScreenID, 'ProductList')) await this.loadLists(this.masters.LoadProductComboValues(ScreenID));
    if (isOn(state.RDTO.LayoutRegisterTypeVisible) && state.DTO.RegisterType) react(ScreenID, state.DTO, state.RDTO);
    await this.takeHandOver();
    this.begin();
  }

  private async loadLists(call: Parameters<Ask>[0]): Promise<void> {
    const reply = await this.ask(call);
    if (!reply) return;
    for (const [name, list] of Object.entries(bare(reply) as Data))
      if (Array.isArray(list)) this.state.RDTO[lists[name] ?? name] = list;
  }

  /** A report that another window asked for, the ledger of an account from its master, or what stood here before a reload. */
  private async takeHandOver(): Promise<void> {
    const { state } = this;
    const given: Data | undefined = history.state?.data;
    if (given?.asked) return this.showAgain(given);
    if (isScreen(this.ScreenID, 'Ledger') && ZeroIfNull(given?.AccountID) > 0) return this.chooseAccount(given);
    // Account holders have one ledger only.
    if (isScreen(this.ScreenID, 'Ledger') && this.app.IsAccountLogin) return this.CmdShow();
    if (!this.run.takeOver()) return;
    this.GroupID = ZeroIfNull(state.DTO.AccountGroupIDs);
    if (state.DTO.ScreenTitle) state.ScreenTitle = state.DTO.ScreenTitle;
    const hidden: Record<string, string[]> = { 'GST 3B Details': ['Approve'] };
    hidden['GST Voucher Details'] = hidden['HSN Details'] = ['RegisterType', 'Status', 'ProductWise'];
    for (const part of hidden[state.ScreenTitle] ?? []) state.RDTO[`Layout${part}Visible`] = false;
    await this.Show_Click();
  }

  /** After a reload the page shows the same report of the same account. */
  private async showAgain({ asked, GroupID, ScreenTitle }: Data): Promise<void> {
    const { state, ScreenID } = this;
    Object.assign(state.DTO, asked);
    this.GroupID = GroupID;
    state.ScreenTitle = ScreenTitle;
    react(ScreenID, state.DTO, state.RDTO);
    // The first choices that came with the type are not what was asked.
    Object.assign(state.DTO, asked);
    this.countedMoney = countsMoney(state.DTO);
    await this.Show_Click();
  }

  // The fields above the report

  /** What "All" ticks. */
  shownRows(): readonly Data[] {
    return this.grids()[0]?.shown() ?? [];
  }

  /** What commands act on. A row that was ticked and is hidden by a filter since stays ticked, and stays as it is. */
  tickedRows(): readonly Data[] {
    const shown = new Set(this.shownRows().map((row) => bare(row)));
    return this.SelectedReportRows().filter((row) => shown.has(bare(row)));
  }

  hide(): void {
    this.run.hide();
    this.SelectedReportRows.set([]);
  }

  RegisterEditValueChange(): void {
    this.hide();
    const { DTO } = this.state;
    if (countsMoney(DTO) !== this.countedMoney) DTO.ShowIncludeReturns = this.countedMoney = countsMoney(DTO);
    react(this.ScreenID, this.state.DTO, this.state.RDTO);
  }

  async chooseAccount(choice?: Data): Promise<void> {
    const { state } = this;
    const { AccountID, AccountName = '', GroupID = 0 } = choice ?? {};
    const id = ZeroIfNull(AccountID);
    if (isScreen(this.ScreenID, 'ReceiptRegister', 'PaymentRegister')) state.DTO.ContraID = id;
    else state.DTO.AccountIDs = id ? String(id) : '';
    state.DTO.SelectedAccountNames = AccountName;
    this.GroupID = ZeroIfNull(GroupID);
    if (choice) await this.CmdShow();
    else this.hide();
  }

  async chooseProduct(choice?: Data): Promise<void> {
    const { DTO } = this.state;
    DTO.ProductIDs = choice ? String(choice.ProductID) : '';
    DTO.SelectedProductNames = choice?.ProductName ?? '';
    if (choice) await this.CmdShow();
    else this.hide();
  }

  // Running

  async CmdShow(): Promise<void> {
    const { DTO } = this.state;
    if (DTO.ReportType === 'GST No Mismatch') DTO.AccountIDs = '';
    if (isScreen(this.ScreenID, 'GSTForm3B')) DTO.RegisterType = '';
    await this.Show_Click();
  }

  async Show_Click(): Promise<void> {
    const { state, ScreenID, messages } = this;
    const { DTO, RDTO } = state;
    if (isScreen(ScreenID, 'CollectionBook') && !DTO.SelectedAccountNames)
      return messages.alert('Invalid Account Name.');
    if (isOn(RDTO.IsTradingRegister) && !DTO.RegisterType) return;
    this.SelectedReportRows.set([]);
    if (!(await this.run.show())) return;
    const data = { asked: bare(state.DTO), GroupID: this.GroupID, ScreenTitle: state.ScreenTitle };
    history.replaceState({ ...history.state, data }, '');
    this.items.update((rows) => inGroups(rows, this.tables()[0]?.columns ?? []));
    if (this.ShowReport()) this.toRows();
    else await messages.alert(this.run.note());
  }

  /** Finds the layouts that fit the report, and the columns of each. */
  private fittingTables(): Table[] {
    const { state, ScreenID, app, run } = this;
    const { DTO, RDTO } = state;
    const register = registerOf(ScreenID, DTO, RDTO, app.Company, run.places);
    const shown: Shown = {
      screen: ScreenID,
      title: state.ScreenTitle,
      DTO,
      RDTO,
      register,
      company: app.Company,
      user: this.reader(),
    };
    return this.pivot ? [] : tablesOf(shown, run.items());
  }

  /** An administrator may see everything. */
  private reader(): Data {
    if (this.app.IsAccountLogin) return { IsAccountHolder: true };
    return this.app.isAdmin()
      ? { ...this.app.User, CanViewCostRate: 1, CanViewProfits: 1, CannotViewStockValues: 0 }
      : this.app.User;
  }

  async ShowDatepopup(): Promise<void> {
    if (await this.run.chooseDates()) await this.Show_Click();
  }

  async OpenOptionsDialog(): Promise<void> {
    if (await this.run.chooseOptions()) await this.CmdShow();
  }

  /** Summaries of the report, as the layout record names them. */
  private views(): Command {
    const { RDTO } = this.state;
    return {
      caption: RDTO.CmdOtherViewsText || 'Other Views',
      look: 'soft',
      shown: () => isOn(RDTO.LayoutOtherViewsVisible),
      menu: (RDTO.SummaryButtonCombo as Data[]).map((entry) => ({
        caption: entry.ComboName,
        run: () => this.OtherSummaries(entry),
      })),
    };
  }

  async OtherSummaries({ ComboID, ComboName }: Data): Promise<void> {
    const { DTO, RDTO } = this.state;
    if (isOn(RDTO.IsTradingRegister)) {
      const kind = ComboName === 'Ledger Entries' ? narrowSummary : wideSummary;
      const HidesRows = this.shownRows().length < this.items().length;
      await this.dialogs.open(kind, { ...bare(DTO), SummaryType: ComboName, HidesRows });
    } else if (isScreen(this.ScreenID, 'Ledger') && ComboID === 1) {
      // Bills know no months, by which the ledger may stand here.
      const asked = { SummaryOn: 'Detailed', AsOnDateType: true, ReportView: 0 };
      await this.openReport('PendingBills', { ...bare(DTO), ...asked });
    }
  }

  /** The money that came in on the same days without a bill. */
  protected async openReceipts(): Promise<void> {
    const { FromDate, ToDate } = bare(this.state.DTO) as Data;
    await this.openReport('ReceiptRegister', { FromDate, ToDate });
  }

  private async openReport(screen: Screen, asked: Data): Promise<void> {
    if (await this.reports.mayOpen(screen))
      this.handOver.open(addressOf(screen), SESSION_REPORT_DATA, JSON.stringify(asked));
  }

  async PrintReport(): Promise<void> {
    if (!(await this.rights.allows('CanPrint'))) return;
    const file = await this.run.print(this.grids().map((grid) => grid.search()));
    if (file && (await this.messages.ready('The report', 'Open'))) window.open(file, '_blank', 'noopener');
  }

  async ExportAsExcel(): Promise<void> {
    const shown = this.analysis() ?? this.grids()[0];
    if (!shown || !(await this.rights.allows('CanExport'))) return;
    const { ScreenTitle, ReportTitle, DTO, RDTO } = this.state;
    const company = this.app.Company.CompanyName ?? '';
    await shown.download(ScreenTitle, [company, ScreenTitle, ReportTitle], fileNameOf(ScreenTitle, company, DTO, RDTO));
  }

  protected async open(row: Data, { layout }: Table): Promise<void> {
    const grid = this.grids()[this.tables().findIndex((table) => table.layout === layout)];
    await openRow(this, row, grid?.column()?.field ?? '', layout);
  }

  // The arrow keys lead from the fields down to the rows, and back

  /** The first field, unless the person is somewhere already. */
  private begin(): void {
    this.application.tick();
    if (document.activeElement === document.body) this.toFields();
  }

  protected toFields(): void {
    this.element.querySelector<HTMLElement>(`kit-form ${editable}`)?.focus();
  }

  protected goDown(event: Event): void {
    if (event.target instanceof HTMLSelectElement) return;
    event.preventDefault();
    this.grids()[0]?.focus();
  }

  /** Whoever looks at one account after the other stays in the box that finds them. */
  private toRows(): void {
    this.application.tick();
    if (!document.activeElement?.closest('app-pick-box')) this.grids()[0]?.focus();
  }
}
