import { Component, computed, type ElementRef, inject, signal, viewChild } from '@angular/core';
import { Router } from '@angular/router';
import { Ask } from '../../core/ask.ts';
import { AuthService } from '../../core/calls/auth-service.ts';
import { AppService } from '../../core/session/app-service.ts';
import { Device } from '../../core/session/device.ts';
import { Busy } from '../../kit/busy.ts';
import type { Data } from '../../kit/data.ts';
import type { MessageIcon } from '../../kit/dialog/message-box.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import { Icon } from '../../kit/icon.ts';
import { EntryPage } from './entry-page.ts';
import { EntryForm } from './entry-form.ts';
import { StartScreen } from './start-screen.ts';

const askForSubdomain = 'Enter your subdomain. If the server is your own, any word will do.';

/** A shop's own server is often reached by its number. Only its books are there, so that nobody has to name them. */
const isNumber = /^[\d.]+$/.test(location.hostname);

/** Where every session begins: from the customer's sub-domain to its books, and from a name and password to a screen. */
@Component({
  selector: 'login',
  imports: [EntryPage, EntryForm, Icon],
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

  private readonly form = viewChild.required<ElementRef<HTMLFormElement>>('form');
  private readonly secret = viewChild.required<ElementRef<HTMLInputElement>>('secret');
  private readonly isMobile = !inject(Device).isDesktop();
  protected readonly ShowSubdomain = this.isMobile && !isNumber;
  protected readonly BookList = signal<string[]>([]);
  protected readonly ShowBookList = computed(() => this.BookList().length > 1);
  protected readonly book = signal('');
  /** Undefined until the person has typed: an untouched field does not complain about being empty. */
  protected readonly username = signal<string | undefined>(undefined);
  protected readonly password = signal<string | undefined>(undefined);
  /** The browser filled the form in. It tells what it wrote only after the first click or key. */
  protected readonly filledIn = signal(false);
  protected readonly ready = computed(
    () => !!this.book() && (this.filledIn() || (!!this.username() && !!this.password())),
  );
  /** What has to be typed before anybody can be let in. */
  protected readonly missing = computed(() => {
    const fields = [!this.username() && 'username', !this.password() && 'password'].filter(Boolean);
    return this.ready() || !fields.length ? '' : `Enter your ${fields.join(' and ')}.`;
  });
  /** Why there is no book yet. */
  protected readonly hint = signal('');
  /** Enter was pressed after the last letter. Where the books are not known yet, nobody has to press it again. */
  protected isSent = false;
  /** The server did not answer the question for the books; it can be asked again. */
  protected readonly lost = signal(false);

  constructor() {
    this.session.EndSession();
    this.session.SetAPIEndPointOnLoad();
    this.session.IsMobileScreen = this.isMobile;
    const subDomain = (this.ShowSubdomain && this.session.SubDomain) || this.session.getSubdomain();
    if (subDomain) void this.SetSubDomainAndAPIURL(subDomain);
    else
      this.hint.set(
        this.ShowSubdomain ? askForSubdomain : 'This address belongs to no customer. Open the one that you were given.',
      );
  }

  protected get subDomain(): string {
    return this.session.SubDomain ?? '';
  }

  /** Finds the customer's books, and the customer's own server if there is one. */
  protected async SetSubDomainAndAPIURL(subDomain: string): Promise<void> {
    // Asked at the common endpoint: an earlier customer's own server must never hear of the next one.
    this.session.SetAPIEndPointOnLoad();
    this.session.SetSelfHostAPIEnabled(false);
    this.session.SetBookName(undefined);
    this.session.SetSubdomain(subDomain);
    this.BookList.set([]);
    this.book.set('');
    this.lost.set(false);
    this.hint.set(subDomain ? 'Looking for your books …' : askForSubdomain);
    if (!subDomain) return;

    const isTyped = () => this.session.SubDomain === subDomain;
    const refused = (reason: string) => {
      if (!isTyped()) return;
      this.hint.set(reason);
      this.lost.set(true);
    };
    const reply = await this.ask(this.auth.GetAPIURL(), { cover: false, refused });
    if (!reply || !isTyped()) return;
    if (reply.APIURL) {
      this.session.SetAPIEndPoint(reply.APIURL);
      this.session.SetSelfHostAPIEnabled(true);
    }
    const books: string[] = reply.ReportTypeCombo ?? [];
    if (books.length === 1) this.session.SetBookName(books[0]);
    this.BookList.set([...books]);
    this.book.set(books[0] ?? '');
    this.hint.set('');
    if (!books.length) await this.messages.alert('No books found.');
    else if (books.length === 1 && this.isSent && this.ready()) this.form().nativeElement.requestSubmit();
  }

  /** Enter on "Try again" asks for the books only. */
  protected sends(event: Event): void {
    this.isSent = (event.target as Element).matches('input');
  }

  /** Enter after the name leads to the password, as long as there is none. */
  protected goOn(event: Event, password: HTMLInputElement): void {
    if (password.value) return;
    event.preventDefault();
    password.focus();
  }

  protected async save(event: Event): Promise<void> {
    event.preventDefault();
    const typed = new FormData(event.target as HTMLFormElement);
    const username = String(typed.get('username')).trim();
    const password = String(typed.get('password'));
    this.username.set(username);
    this.password.set(password);
    this.filledIn.set(false);
    if (!this.ready()) return;
    this.session.SetBookName(this.book());
    await this.busy.during(() => this.Authenticate(username, password));
  }

  private async Authenticate(username: string, password: string): Promise<void> {
    // The next try replaces a password that was wrong.
    const refused = async (reason: string, icon: MessageIcon) => {
      await this.messages.alert(reason, icon);
      this.secret().nativeElement.focus();
      this.secret().nativeElement.select();
    };
    const reply = await this.ask(this.auth.ValidateLogin(username, password), { refused });
    if (!reply) return;
    this.session.SetUserSessionID(reply.UserSessionID);
    if (reply.SessionMessage && !(await this.messages.confirm('Are you sure?', reply.SessionMessage))) {
      await this.ask(this.auth.Logout());
      return this.session.EndSession();
    }
    this.session.SetUserID(reply.UserID);
    const isIn = reply.IsAccountLogin ? await this.openAccount(reply) : await this.openStaff();
    // Nobody goes on later with half a session, which has no company.
    if (!isIn) this.session.EndSession();
  }

  private async openAccount({ AccountID, AccountName, AccountType }: Data): Promise<boolean> {
    this.session.setAccountVariables(true, AccountID, AccountName, AccountType);
    if (AccountID > 0) return this.start.enter();
    await this.messages.alert('This login has no account.');
    return false;
  }

  private async openStaff(): Promise<boolean> {
    this.session.setAccountVariables(false, 0, '', 0);
    const user = await this.ask(this.auth.setUserVariables());
    if (!user) return false;
    this.session.setUserVariables(user);
    if (!this.session.isAdmin()) {
      const screens = await this.ask(this.auth.GetRoleScreenDetails(user.RoleID));
      if (!screens) return false;
      this.session.SetRoleScreens(screens);
    }

    const companies = await this.ask(this.auth.GetCompanyList());
    if (!companies) return false;
    if (companies.length !== 1) return this.chooseCompany();
    this.session.SetCompanyIDAndName(companies[0].CompanyID, companies[0].CompanyName);

    const locations = await this.ask(this.auth.GetLocationList());
    if (!locations) return false;
    if (locations.length !== 1) return this.chooseCompany();
    this.session.setLocationIDAndName(locations[0].LocationID, locations[0].LocationName);
    return this.start.enter();
  }

  private async chooseCompany(): Promise<true> {
    await this.router.navigateByUrl('/auth/companyselection', { replaceUrl: true });
    return true;
  }
}
