import dates from '@material-design-icons/svg/filled/date_range.svg';
import share from '@material-design-icons/svg/filled/share.svg';
import tune from '@material-design-icons/svg/filled/tune.svg';
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, ElementRef, inject, signal } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import { addressOf, pathsOf } from '../../../core/constants/addresses.ts';
import { Ask } from '../../../core/ask.ts';
import { ReportService } from '../../../core/calls/report-service.ts';
import { home } from '../../../core/constants/home.ts';
import { AppService } from '../../../core/session/app-service.ts';
import { Device } from '../../../core/session/device.ts';
import { Rights } from '../../../core/session/rights.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import type { Data } from '../../../kit/data.ts';
import { Chart } from '../../../kit/chart/chart.ts';
import { Dialogs } from '../../../kit/dialog/dialogs.ts';
import { Messages } from '../../../kit/dialog/messages.ts';
import { addIcons, Icon } from '../../../kit/icon.ts';
import { bare } from '../../../kit/live.ts';
import { accountSearch, productSearch } from '../../../shared/dialogs/searches.ts';
import { isScreen } from '../../../shared/report/kinds.ts';
import { shareFile } from '../../../shared/share-file.ts';
import { plainAmount } from '../report-charts.ts';
import { ReportRun } from '../report-run.ts';
import { cardOf, inSections, shortDay } from './cards.ts';
import type { Entry } from './entry.ts';

addIcons({ dates, share, tune });

/** A part is drawn when somebody scrolls to it, so that thousands of rows come at once and scroll smoothly. */
const size = 25;
const inParts = (entries: readonly Entry[]): Entry[][] =>
  Array.from({ length: Math.ceil(entries.length / size) }, (_, part) => entries.slice(part * size, (part + 1) * size));

/** Reports on phones: the rows as a list to read and tap. The table of cards says what each report shows. */
@Component({
  selector: 'app-mregister',
  imports: [Chart, Icon, NgTemplateOutlet],
  templateUrl: './mobile-register.html',
  styleUrl: './mobile-register.css',
  host: { class: 'fits' },
})
export class MobileRegisterComponent {
  protected readonly app = inject(AppService);
  private readonly ask = inject(Ask);
  private readonly device = inject(Device);
  private readonly dialogs = inject(Dialogs);
  private readonly messages = inject(Messages);
  private readonly reports = inject(ReportService);
  private readonly router = inject(Router);
  private readonly route = inject(ActivatedRoute).snapshot.data;
  private readonly rights = new Rights();
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly ScreenID: number = this.route.ScreenID;
  /** The account or product for which another screen opened this one, and what was kept for whoever comes back. */
  private readonly given: Data = history.state?.data ?? {};

  protected readonly text = plainAmount;
  protected readonly run = new ReportRun(this.ScreenID, this.route.ScreenTitle, this.route.VoucherType);
  protected readonly card = cardOf(this.ScreenID, ZeroIfNull(this.given.AccountID) > 0);
  /** By this field a row names what a tap opens. Lines that add up others, such as a group of goods or a month, name nothing. */
  private readonly opening = this.card.opens === 'voucher' ? 'VouID' : `${this.card.opens}ID`;
  protected readonly canOpen = ({ row }: Entry): boolean =>
    !this.app.IsAccountLogin && ZeroIfNull(row?.[this.opening]) > 0;
  protected readonly canShare = isScreen(this.ScreenID, 'Ledger') && this.device.isPhone();
  protected readonly searched = signal<string>(this.given.searched ?? '');
  /** The row that somebody opened before coming back. Its part of the list is drawn at once. */
  private readonly opened = signal<Data | undefined>(undefined);
  protected readonly isOpened = ({ row }: Entry): boolean => !!row && row === this.opened();
  /** Whether the figures answer what was asked. After a refusal there are none. */
  protected readonly answered = signal(false);
  /** How old the open bills are, where the server tells it. */
  protected readonly ages = computed((): readonly Data[] =>
    this.run.items().length ? (this.run.reply().OutstandingChartData ?? []) : [],
  );
  protected readonly bars = computed(() => ({
    labels: this.ages().map(({ Name }) => String(Name)),
    series: [{ name: 'Amount', values: this.ages().map(({ Amount }) => ZeroIfNull(Amount)) }],
  }));
  /** What the rows are searched for, to be read beside their figures. */
  protected readonly named = computed(() => (this.card.search ? this.searched().trim() : ''));
  /** The rows that fit the search. */
  protected readonly found = computed(() => {
    const { search = '' } = this.card;
    const text = this.named().toLowerCase();
    const nameOf = (row: Data) => String(row[search] ?? '').toLowerCase();
    return text ? this.run.items().filter((row) => nameOf(row).includes(text)) : this.run.items();
  });
  protected readonly totals = computed(() => {
    const { totals, closes } = this.card;
    if (!this.answered() || !totals) return [];
    const { DTO } = this.run.state;
    if (closes || !this.named()) return totals(this.run.items(), DTO);
    return totals(this.found(), DTO).map(({ caption, figure }) => ({
      caption: `${caption} of "${this.named()}"`,
      figure,
    }));
  });
  /** These rows by company, or by account group. */
  protected readonly sections = computed(() => {
    const { panel, entries } = this.card;
    const { DTO } = this.run.state;
    return [...inSections(this.card, this.found())].map(([name, rows]) => ({
      name,
      entries: inParts(entries(rows, DTO)),
      figure: panel?.(rows, DTO),
    }));
  });

  constructor() {
    this.run.note.set('');
    void this.start();
  }

  private async start(): Promise<void> {
    const { app, card, given, run, ScreenID } = this;
    const leave = () => void this.router.navigateByUrl(home);
    if (app.IsAccountLogin && !isScreen(ScreenID, 'Ledger', 'PendingSalesOrder')) return leave();
    const welcome = await this.rights.learn(ScreenID);
    if (welcome === false) return leave();
    if (!welcome || !(await run.load())) return;
    // Whoever opens a voucher and comes back finds the same report here.
    if (given.asked) Object.assign(run.state.DTO, given.asked);
    else if (run.takeOver(given.behind))
      history.replaceState({ ...history.state, data: { ...given, asked: bare(run.state.DTO) } }, '');
    if (app.IsAccountLogin) return this.choose(app.AccountDTO);
    if (!card.about || run.state.DTO[`${card.about}IDs`]) {
      await this.show();
      return this.toRow(run.items()[given.row]);
    }
    if (ZeroIfNull(given[`${card.about}ID`]) > 0) return this.choose(given);
    await this.search();
  }

  /** Whoever comes back finds the same report, search and row. */
  private keepPlace(row: Data): void {
    const { items, state } = this.run;
    const place = { asked: bare(state.DTO), searched: this.searched(), row: items().indexOf(row) };
    history.replaceState({ ...history.state, data: { ...history.state?.data, ...place } }, '');
  }

  private toRow(row?: Data): void {
    this.opened.set(row);
    // The browser needs some moments to draw it. Firefox scrolls to nothing within a line that was out of view so far.
    const look = (tries: number) => {
      const entry = this.element.querySelector('li:has([aria-current])');
      if (entry) entry.scrollIntoView({ block: 'center' });
      else if (tries) requestAnimationFrame(() => look(tries - 1));
    };
    if (row) look(30);
  }

  protected title(): string {
    const { DTO, ScreenTitle } = this.run.state;
    return (this.card.about && DTO[`Selected${this.card.about}Names`]) || ScreenTitle;
  }

  protected period(): string {
    const { FromDate, ToDate, SelectedCompanyNames, SelectedLocationNames } = this.run.state.DTO;
    const days = this.card.asOn ? `As on ${shortDay(ToDate)}` : `From ${shortDay(FromDate)} To ${shortDay(ToDate)}`;
    const about = [days, SelectedCompanyNames, SelectedLocationNames].filter(Boolean).join(', ');
    return this.card.headline && this.named() ? `${about}: "${this.named()}"` : about;
  }

  private async choose(choice: Data): Promise<void> {
    const { DTO } = this.run.state;
    const kind = this.card.about ?? 'Account';
    DTO[`${kind}IDs`] = String(choice[`${kind}ID`]);
    DTO[`Selected${kind}Names`] = choice[`${kind}Name`] ?? '';
    await this.show();
  }

  protected async search(): Promise<void> {
    const choice =
      this.card.about === 'Product'
        ? await this.dialogs.open(productSearch, { IncludeInactive: true })
        : await this.dialogs.open(accountSearch, { AccountName: '', IncludeInactive: true });
    if (choice) {
      // Whoever opens a voucher and comes back finds the same account here.
      history.replaceState({ ...history.state, data: choice }, '');
      await this.choose(choice);
    } else if (!this.run.items().length) this.run.note.set(`Please select ${this.card.about} to view report.`);
  }

  /** What was shown before goes first: it may belong to another account. */
  private async show(): Promise<void> {
    const { card, run } = this;
    const { DTO } = run.state;
    run.items.set([]);
    this.answered.set(false);
    if (card.about && !DTO[`${card.about}IDs`]) return run.note.set(`Please select ${card.about} to view report.`);
    run.note.set('');
    Object.assign(DTO, card.asks);
    this.answered.set(await run.show());
  }

  protected async chooseDates(): Promise<void> {
    if (await this.run.chooseDates()) await this.show();
  }

  protected async chooseOptions(): Promise<void> {
    if (await this.run.chooseOptions()) await this.show();
  }

  protected async share(): Promise<void> {
    if (!(await this.rights.allows('CanPrint'))) return;
    const address = await this.run.print();
    if (address) await shareFile(this.messages, 'The ledger', address, `${this.title()}.pdf`);
  }

  protected async open(row: Data): Promise<void> {
    if (!(await this.rights.allows('CanDrill'))) return;
    const { card, opening } = this;
    this.keepPlace(row);
    if (card.opens === 'voucher') return this.reports.ShowVoucher(row.VouID);
    const bills = isScreen(this.ScreenID, 'BillsPayable') ? 'BillsPayable' : 'BillsReceivable';
    const isGoods = card.opens === 'Product';
    if (isGoods && !(await this.reports.mayOpen('StockRegister'))) return;
    // What stands behind a row is of the same days, companies and places.
    const reply = await this.ask(this.reports.DrillDown(this.ScreenID, this.run.state.DTO, row));
    if (!reply) return;
    const address = isGoods ? addressOf('StockRegister', true) : `/vouchers/${pathsOf(bills)[1][1]}`;
    await this.router.navigateByUrl(address, {
      state: { data: { [opening]: row[opening], behind: bare(reply.RDTO) } },
    });
  }
}
