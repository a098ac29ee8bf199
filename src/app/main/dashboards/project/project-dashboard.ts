import dashboard from '@material-design-icons/svg/filled/dashboard.svg';
import history from '@material-design-icons/svg/filled/history.svg';
import { Component, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationSkipped, Router } from '@angular/router';
import { type Ask as AskFunction, Ask, type AskOptions, quietly } from '../../../core/ask.ts';
import { AuthService } from '../../../core/calls/auth-service.ts';
import { ReportService } from '../../../core/calls/report-service.ts';
import { addressOf } from '../../../core/constants/addresses.ts';
import { ReportOptionsService } from '../../../core/constants/report-options.ts';
import { salesPricesNotSaid } from '../../../core/constants/vocabulary.ts';
import { onNewDay } from '../../../core/new-day.ts';
import type { RptDTO } from '../../../core/records/report.ts';
import { AppService } from '../../../core/session/app-service.ts';
import { HandOver, SESSION_REPORT_DATA } from '../../../core/session/hand-over.ts';
import { Device } from '../../../core/session/device.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { Chart } from '../../../kit/chart/chart.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { dayText } from '../../../kit/dates.ts';
import { addIcons } from '../../../kit/icon.ts';
import { Tabs } from '../../../kit/page/tabs.ts';
import { amountText } from '../../../kit/numbers.ts';
import { Ring } from '../../../kit/ring.ts';
import { type Card, cards, cardsInRow, type Period, valueOf } from './cards.ts';
import { FirstSteps } from './first-steps.ts';
import { SalesPricesQuestion } from './sales-prices.ts';

addIcons({ dashboard, history });

const noFigures: Data = { RecentTransactions: [] };

/** "22-12-26" */
const shortDay = (value: unknown) => dayText(value).replace(/(..).(..).../, '$1-$2-');

/** The home page: the business at a glance. It also completes the session with the setup of products and accounts. */
@Component({
  selector: 'project-dashboard',
  imports: [Chart, FirstSteps, Ring, SalesPricesQuestion, Tabs],
  templateUrl: './project-dashboard.html',
  styleUrl: './project-dashboard.css',
})
export class ProjectDashboardComponent {
  private readonly session = inject(AppService);
  private readonly auth = inject(AuthService);
  private readonly reports = inject(ReportService);
  private readonly ask: AskFunction = inject(Ask);
  private readonly router = inject(Router);
  private readonly handOver = inject(HandOver);
  private readonly periods = inject(ReportOptionsService);
  private readonly phone = inject(Device).isPhone();

  protected readonly ShowDashboard = this.session.IsAccountLogin || this.session.opens('BusinessSummary');
  protected readonly ShowProjectTaskDashboard = !this.session.IsAccountLogin;
  protected readonly tabs = this.ShowDashboard ? ['Dashboard', 'Recent transactions'] : ['Dashboard'];
  protected readonly tab = signal(this.tabs[0]);

  protected readonly DTO = signal<Data>(noFigures);
  /** Until the server has answered, nobody knows whether there is nothing. */
  protected readonly hasFigures = computed(() => this.DTO() !== noFigures);
  protected readonly shownCards = computed(() =>
    cards.filter(
      ({ field }) => ZeroIfNull(this.DTO()[field]) || (typeof this.DTO()[field] === 'string' && this.DTO()[field]),
    ),
  );
  /**
   * Nobody was billed yet, and there is nobody else to go on with it. Whoever only keeps books has found his way when the list of the
   * last papers is full. A year that is over can be empty.
   */
  protected readonly begins = computed(() => {
    const papers = this.DTO().RecentTransactions.filter(({ VoucherType }: Data) => !VoucherType.startsWith('Opening'));
    return (
      this.session.isAdmin() &&
      this.hasFigures() &&
      papers.length < 20 &&
      !papers.some(({ IsBill }: Data) => isOn(IsBill)) &&
      isOn(this.session.Company.IsRunningYear)
    );
  });
  protected readonly MonthlySales = signal<Data[]>([]);
  protected readonly SalesChartLabels = computed(() => this.MonthlySales().map((row) => row.VouMonth));
  protected readonly SalesChartData = computed(() => this.MonthlySales().map((row) => row.Amount));
  protected readonly PointsData = signal<Data[]>([]);
  protected readonly TaskData = signal<Data[]>([]);
  protected readonly loading = signal(true);
  /** What stands below the figures waits for them, or it would slip away under a click. */
  protected readonly complete = signal(false);
  /** Whether the tab in hand has nothing to show yet. */
  protected readonly isWaitedFor = computed(
    () => this.loading() && !(this.tab() === this.tabs[0] ? this.shownCards().length : this.hasFigures()),
  );
  protected readonly cardsInRow = cardsInRow;
  protected readonly amountText = amountText;
  protected readonly valueOf = valueOf;
  protected readonly shortDay = shortDay;

  /** Whoever sells has figures of his own; 0 for everybody else. */
  private get salesPerson(): number {
    const { User, IsAccountLogin } = this.session;
    return !IsAccountLogin && isOn(User.IsSalesPerson) && !isOn(User.IsAdmin) ? ZeroIfNull(User.UserID) : 0;
  }

  constructor() {
    void this.LoadDashboardValues().finally(() => this.loading.set(false));
    // Choosing Home on the home page brings the latest figures, or those of another year.
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (event instanceof NavigationSkipped) void this.LoadDashboardValues();
    });
    onNewDay(() => this.LoadDashboardValues(quietly));
  }

  /** The company comes first: every other request carries it. Answers whether the server was there. */
  private async LoadDashboardValues(how?: AskOptions): Promise<boolean> {
    const { session, auth, reports, ask } = this;
    const company = await ask(auth.setOtherCompanyVariables(), { cover: false, opening: true, turn: session, ...how });
    if (!company) return false;
    session.SetCompanyVariables(company);

    void ask(auth.setProductSetupVariables(), quietly).then((setup) => setup && session.SetPMSetup(setup));
    void ask(auth.setAccountSetupVariables(), quietly).then((setup) => setup && session.SetAMSetup(setup));
    // Menu and screens follow what was granted since the person signed in.
    if (!session.isAdmin() && !session.IsAccountLogin) {
      void ask(auth.GetRoleScreenDetails(session.User.RoleID), quietly).then(
        (screens) => screens && session.SetRoleScreens(screens),
      );
      void ask(auth.setUserVariables(), quietly).then((user) => user && session.setUserVariables(user));
    }
    const tasks = this.ShowProjectTaskDashboard && ask(reports.GenerateProjectTaskDashboard(), quietly);
    if (this.ShowDashboard) await this.LoadFigures();
    const reply = (await tasks) || undefined;
    this.PointsData.set(reply?.OutstandingChartData ?? []);
    this.TaskData.set(reply?.ReportData ?? []);
    this.complete.set(true);
    return true;
  }

  private async LoadFigures(): Promise<void> {
    const { session, reports, ask } = this;
    const whose = [session.IsAccountLogin ? session.AccountID : 0, this.salesPerson] as const;
    const [summary, months] = await Promise.all([
      ask(reports.GetDashboardCardSummary(...whose), quietly),
      ask(reports.GetMonthlySales(...whose), quietly),
    ]);
    this.DTO.set(summary ?? noFigures);
    this.MonthlySales.set(months ?? []);
  }

  /** Opens the report behind a figure, run for the same days and accounts. */
  protected async open({ screen, period, accounts = '' }: Card): Promise<void> {
    // Account holders see what they bought in their ledger, which has one address everywhere; registers are for staff.
    if (this.session.IsAccountLogin && (screen === 'Ledger' || screen === 'SalesRegister')) {
      await this.router.navigateByUrl(addressOf('Ledger', true));
      return;
    }
    const asked: Data = this.DTO()[accounts] ?? this.ownSales();
    // A balance of several accounts has no ledger of its own.
    const report = accounts && !asked.AccountIDs ? 'GroupLedger' : screen;
    if (!(await this.reports.mayOpen(report))) return;
    await this.handOver.go(
      addressOf(report, this.phone),
      SESSION_REPORT_DATA,
      JSON.stringify({ ...asked, ...this.daysOf(period) }),
    );
  }

  /** A sales person sees what he sold. */
  private ownSales(): Data {
    const { UserID, UserName } = this.session.User;
    return this.salesPerson ? { SalesPersonUserIDs: String(UserID), SelectedSalesPersonNames: UserName } : {};
  }

  private daysOf(period?: Period): Pick<RptDTO, 'FromDate' | 'ToDate'> {
    const { YearFrom, ReportToDate } = this.session.Company;
    const days = { FromDate: YearFrom, ToDate: ReportToDate };
    if (period === 'day') this.periods.GetDays(1, days, undefined);
    if (period === 'week') this.periods.GetWeeks(0, days);
    if (period === 'month') this.periods.GetMonths(0, days);
    return period ? days : {};
  }

  /** Without a state the taxes of a sale are not known, and it can't be saved. Only administrators enter one. */
  protected lacksState(): boolean {
    const { Company } = this.session;
    return this.session.isAdmin() && !!Company.CompanyID && !Company.State;
  }

  /** A new business has not said yet whether its prices contain the tax. Without GST there is none. */
  protected asksPrices(): boolean {
    const { SalesPrices, EnableGST } = this.session.Company;
    return this.session.isAdmin() && isOn(EnableGST) && SalesPrices === salesPricesNotSaid;
  }

  protected toCompany(): Promise<boolean> {
    return this.router.navigateByUrl('/settings/companies');
  }

  protected openTask(task: Data): void {
    if (ZeroIfNull(task.TaskID) > 0) void this.reports.ShowProjectTask(task);
  }
}
