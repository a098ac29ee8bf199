import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { Ask } from '../../core/ask.ts';
import { AuthService } from '../../core/calls/auth-service.ts';
import { AppService } from '../../core/session/app-service.ts';
import { Device } from '../../core/session/device.ts';
import { Busy } from '../../kit/busy.ts';
import type { Data } from '../../kit/data.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import { Icon } from '../../kit/icon.ts';
import { EntryPage } from './entry-page.ts';
import { StartScreen } from './start-screen.ts';

/** Where every session begins: from the customer's sub-domain to its books, and from a name and password to a screen. */
@Component({
  selector: 'login',
  imports: [EntryPage, Icon],
  templateUrl: './login.html',
  styleUrl: './entry-fields.css',
})
export class LoginComponent {
  private readonly session = inject(AppService);
  private readonly auth = inject(AuthService);
  private readonly ask = inject(Ask);
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly router = inject(Router);
  private readonly start = inject(StartScreen);

  protected readonly ShowSubdomain = !inject(Device).isDesktop();
  protected readonly BookList = signal<string[]>([]);
  protected readonly ShowBookList = computed(() => this.BookList().length > 1);
  protected readonly book = signal('');
  protected readonly username = signal('');
  protected readonly password = signal('');
  /** The fields that the person has changed; only these complain about being empty. */
  protected readonly changed = signal<readonly string[]>([]);
  protected readonly ready = computed(() => !!(this.book() && this.username().trim() && this.password()));

  constructor() {
    this.session.EndSession();
    this.session.SetAPIEndPointOnLoad();
    this.session.IsMobileScreen = this.ShowSubdomain;
    if (!this.ShowSubdomain) void this.SetSubDomainAndAPIURL(this.session.getSubdomain());
    else if (this.session.SubDomain) void this.SetSubDomainAndAPIURL(this.session.SubDomain);
  }

  protected get subDomain(): string {
    return this.session.SubDomain ?? '';
  }

  protected type(field: 'book' | 'username' | 'password', text: string): void {
    this[field].set(text);
    if (!this.changed().includes(field)) this.changed.update((fields) => [...fields, field]);
  }

  protected isMissing(field: 'book' | 'username' | 'password'): boolean {
    return this.changed().includes(field) && !this[field]();
  }

  /** Finds the customer's books, and the customer's own server if there is one. */
  protected async SetSubDomainAndAPIURL(subDomain: string): Promise<void> {
    if (!subDomain) return;
    // Asked at the common endpoint: an earlier customer's own server must never hear of the next one.
    this.session.SetAPIEndPointOnLoad();
    this.session.SetSelfHostAPIEnabled(false);
    this.session.SetBookName(undefined);
    this.session.SetSubdomain(subDomain);
    this.BookList.set([]);
    this.book.set('');

    const reply = await this.ask(this.auth.GetAPIURL(), { cover: false, latest: 'books' });
    if (!reply) return;
    if (reply.APIURL) {
      this.session.SetAPIEndPoint(reply.APIURL);
      this.session.SetSelfHostAPIEnabled(true);
    }
    const books: string[] = reply.ReportTypeCombo ?? [];
    this.BookList.set([...books]);
    this.book.set(books[0] ?? '');
    if (!books.length) void this.messages.alert('No books found.');
  }

  protected async save(event: Event): Promise<void> {
    event.preventDefault();
    if (!this.ready()) return;
    if (!this.session.SubDomain) return this.messages.alert('Subdomain / Book Name is required.');
    this.session.SetBookName(this.book());
    await this.busy.during(() => this.Authenticate());
  }

  private async Authenticate(): Promise<void> {
    const reply = await this.ask(this.auth.ValidateLogin(this.username().trim(), this.password()));
    if (!reply) return;
    this.session.SetUserSessionID(reply.UserSessionID);
    if (reply.SessionMessage && !(await this.messages.confirm('Are you sure?', reply.SessionMessage))) return;
    this.session.SetUserID(reply.UserID);
    if (reply.IsAccountLogin) await this.openAccount(reply);
    else await this.openStaff();
  }

  private async openAccount({ AccountID, AccountName, AccountType }: Data): Promise<void> {
    this.session.setAccountVariables(true, AccountID, AccountName, AccountType);
    if (!(AccountID > 0)) return this.messages.alert('This login has no account.');
    if (await this.start.loadCompany()) await this.router.navigateByUrl('/dashboards/project');
  }

  private async openStaff(): Promise<void> {
    this.session.setAccountVariables(false, 0, '', 0);
    const user = await this.ask(this.auth.setUserVariables());
    if (!user) return;
    this.session.setUserVariables(user);
    if (!this.session.isAdmin()) {
      const screens = await this.ask(this.auth.GetRoleScreenDetails(user.RoleID));
      if (!screens) return;
      this.session.SetRoleScreens(screens);
    }

    const companies = await this.ask(this.auth.GetCompanyList());
    if (!companies) return;
    if (companies.length !== 1) return this.chooseCompany();
    this.session.SetCompanyIDAndName(companies[0].CompanyID, companies[0].CompanyName);

    const locations = await this.ask(this.auth.GetLocationList());
    if (!locations) return;
    if (locations.length !== 1) return this.chooseCompany();
    this.session.setLocationIDAndName(locations[0].LocationID, locations[0].LocationName);
    if (await this.start.loadCompany()) await this.start.open();
  }

  private async chooseCompany(): Promise<void> {
    await this.router.navigateByUrl('/auth/companyselection');
  }
}
