import { Service } from '@angular/core';
import { type Data, isOn } from '../../kit/data.ts';
import { openYear } from '../../kit/dates.ts';
import { live } from '../../kit/live.ts';
import { idOf, type Screen } from '../constants/screens.ts';
import { AMDTO } from '../records/masters.ts';
import { lists } from '../records/presets.ts';
import type { AMSetup, Company, PMSetup, User } from '../records/session.ts';
import { debugMode, developmentEndpoint, hostedEndpoint } from '../settings.ts';
import { thisDay } from '../this-day.ts';
import { forgetHandOvers } from './hand-over.ts';
import { readSession, writeSession } from './session-record.ts';
import { ZeroIfNull } from './values.ts';

/**
 * The session: where the server is, who is signed in, and the company that the person works in. Every setter also writes
 * its value into the session record in local storage, so that a reload or a second window goes on with the same session.
 */
@Service()
export class AppService {
  readonly DebugMode = debugMode;
  SubDomain?: string;
  API_ENDPOINT = '';
  SelfHostAPIEnabled = false;
  BookName?: string;
  UserSessionID?: string | number;

  User: User = {};
  /** The screens that the person's role grants; administrators need none. */
  RoleScreens: number[] = [];
  Company: Company = {};
  PMSetup: PMSetup = {};
  AMSetup: AMSetup = {};

  /** The holder of a customer's (0) or vendor's (1) account signed in, in place of a member of staff. */
  IsAccountLogin = false;
  AccountID = 0;
  AccountType = 0;
  AccountDTO: AMDTO = AMDTO();

  /** Set on phones and tablets; the server hears it with every request. */
  IsMobileScreen = false;

  readonly ChargeTypesCombo = ['OneTime', 'Recurring'];
  ProductSearchList: Data[] = [];

  /** What the next screen tells the person, once. */
  UserMessage = '';

  /** A voucher to be brought into the next voucher screen, which works for its company, takes it at start and resets the id. */
  ImportVouID?: number;
  ImportCompanyID?: number;
  ImportVoucherType?: string;
  ImportPONo?: string;
  ImportPODate?: string | Date | null;

  constructor() {
    openYear.begins = () => this.Company?.YearFrom;
    openYear.today = thisDay;
    return live(this);
  }

  isSignedIn(): boolean {
    return !!(this.IsAccountLogin ? this.AccountID : this.User.UserID);
  }

  /** Whether every right is granted. Who signed in with an account has only that account's rights, whatever else is set. */
  isAdmin(): boolean {
    return isOn(this.User.IsAdmin) && !this.IsAccountLogin;
  }

  /** Whether the role of the person holds a screen. */
  opens(screen: Screen): boolean {
    return this.isAdmin() || this.RoleScreens.includes(idOf(screen));
  }

  /** Others sell at the rates and on the terms that the business gives. */
  mayChangeRates(): boolean {
    return this.isAdmin() || isOn(this.User.AllowRateChangeWhileBilling);
  }

  SetSubdomain(subDomain: string): void {
    this.SubDomain = subDomain;
    this.store({ Subdomain: subDomain });
  }

  SetAPIEndPoint(address: string): void {
    this.API_ENDPOINT = address;
    this.store({ API_ENDPOINT: address });
  }

  SetAPIEndPointOnLoad(): void {
    this.SetAPIEndPoint(this.DebugMode ? developmentEndpoint : hostedEndpoint);
  }

  SetSelfHostAPIEnabled(enabled: boolean): void {
    this.SelfHostAPIEnabled = enabled;
    this.store({ SelfHostAPIEnabled: enabled });
  }

  SetBookName(name: string | undefined): void {
    this.BookName = name;
    this.store({ BookName: name });
  }

  /** A new session replaces whatever another window left in the stored record. */
  SetUserSessionID(id: string | number): void {
    this.UserSessionID = id;
    writeSession(this.record());
  }

  SetUserID(id: number): void {
    this.User.UserID = id;
    this.store((record) => ({ User: { ...record.User, UserID: id } }));
  }

  setUserVariables(user: User): void {
    this.User = user;
    this.store({ User: user });
  }

  SetRoleScreens(screens: number[]): void {
    this.RoleScreens = screens;
    this.store({ RoleScreens: screens });
  }

  /** Whoever works for another company than that of his sign-in does so in this window alone: a reload leads back. */
  SetCompanyVariables(company: Company): void {
    this.Company = company;
    this.store(({ Company: stored }) =>
      !stored?.CompanyID || stored.CompanyID === company.CompanyID ? { Company: company } : {},
    );
  }

  SetCompanyIDAndName(CompanyID: number, CompanyName: string): void {
    this.log(`set companyid${CompanyID}`);
    this.setInCompany({ CompanyID, CompanyName });
  }

  setLocationIDAndName(LocationID: number, LocationName: string): void {
    this.setInCompany({ LocationID, LocationName });
  }

  SetPMSetup(setup: PMSetup): void {
    this.PMSetup = setup;
    this.store({ PMSetup: setup });
  }

  SetAMSetup(setup: AMSetup): void {
    this.AMSetup = setup;
    this.store({ AMSetup: setup });
  }

  setAccountVariables(isAccountLogin: boolean, AccountID: number, AccountName: string, accountType: number): void {
    this.IsAccountLogin = isAccountLogin;
    this.AccountType = accountType;
    this.AccountID = AccountID;
    Object.assign(this.AccountDTO, { AccountID, AccountName });
    this.store((record) => ({
      IsAccountLogin: isAccountLogin,
      AccountType: accountType,
      AccountID,
      AccountDTO: { ...record.AccountDTO, AccountID, AccountName },
    }));
  }

  /** Goes on with the stored session, if there is one that can be read. */
  SetSessionDataFromLocalStorage(): void {
    const record = readSession();
    if (!record) return;
    this.SubDomain = record.Subdomain;
    this.API_ENDPOINT = record.API_ENDPOINT ?? '';
    this.SelfHostAPIEnabled = isOn(record.SelfHostAPIEnabled);
    this.BookName = record.BookName;
    this.UserSessionID = record.UserSessionID;
    this.AccountID = record.AccountID ?? 0;
    this.IsAccountLogin = isOn(record.IsAccountLogin);
    this.AccountType = record.AccountType ?? 0;
    this.AccountDTO = record.AccountDTO ?? AMDTO();
    this.Company = record.Company ?? {};
    this.PMSetup = record.PMSetup ?? {};
    this.AMSetup = record.AMSetup ?? {};
    this.User = record.User ?? {};
    this.RoleScreens = record.RoleScreens ?? [];
  }

  /**
   * Goes on with the session that the same person has begun in another window, at the same company and place. Answers whether
   * there is one: whatever was typed here before the old session ended can be saved with it.
   */
  renew(): boolean {
    const record = readSession();
    const isSame =
      !!record?.UserSessionID &&
      record.UserSessionID !== this.UserSessionID &&
      record.Subdomain === this.SubDomain &&
      record.BookName === this.BookName &&
      record.User?.UserID === this.User.UserID &&
      (record.AccountID ?? 0) === this.AccountID &&
      record.Company?.CompanyID === this.Company.CompanyID &&
      record.Company?.LocationID === this.Company.LocationID;
    if (isSame) this.UserSessionID = record.UserSessionID;
    return isSame;
  }

  /** Forgets the person who was signed in, here and in the stored record. Only the sub-domain stays. */
  EndSession(): void {
    const own = this.ownsRecord(readSession());
    this.User = {};
    this.RoleScreens = [];
    this.Company = {};
    this.PMSetup = {};
    this.AMSetup = {};
    this.IsAccountLogin = false;
    this.AccountID = 0;
    this.AccountType = 0;
    this.AccountDTO = AMDTO();
    this.BookName = undefined;
    this.UserSessionID = undefined;
    this.ImportVouID = undefined;
    this.UserMessage = '';
    this.ProductSearchList = [];
    if (!own) return;
    writeSession(null);
    forgetHandOvers();
  }

  /** The customer's sub-domain, from the host name of the page. */
  getSubdomain(): string {
    const [first, ...others] = location.hostname.split('.');
    const none = !others.length || ['example', 'lvh', 'www'].includes(first);
    this.SubDomain = !none ? first : this.DebugMode ? 'my' : '';
    if (none) this.log(`SubDomain:${this.SubDomain}`);
    return this.SubDomain;
  }

  /** Where the files lie that the server makes. */
  GetReportPDFBaseURL(): string {
    return `${this.API_ENDPOINT}${this.SelfHostAPIEnabled ? 'Temp/' : 'Files/'}`;
  }

  GetDownloadLink(path: string): string {
    return `${this.API_ENDPOINT}${path}`;
  }

  log(value: unknown): void {
    // eslint-disable-next-line no-console
    if (this.DebugMode) console.log(value);
  }

  /** What every request carries. */
  getDefaultHTTPParam(): Data {
    this.fallBack(this.Company, 'CompanyID');
    this.fallBack(this.Company, 'LocationID');
    this.fallBack(this.User, 'UserID');
    return {
      // The server receives a large request only from somebody who has signed in, and wants to know it early.
      UserSessionID: this.UserSessionID,
      ...lists(`
        CPDList ContractRecurrenceList ContractBookList CompanySettingComboList STList ListOfBMPDTO PDTOList
        ListOfBatchDTO ListOfOutstandingsDTO ListOfRData BDList LedgerList ClosingStockComboList ListOfDeletedIDs
        ListOfPLDetailsDTO VTPrefixSuffixList PLDetailsDT SchemeDetailsDT ListOfCopies RoleScreenSettingComboList
      `),
      SubDomain: this.SubDomain,
      BookName: this.BookName,
      SelfHostAPIEnabled: this.SelfHostAPIEnabled,
      DebugMode: this.DebugMode,
      IsMobileScreen: this.IsMobileScreen,
      User: this.User,
      Company: this.Company,
      IsAccountLogin: this.IsAccountLogin,
      ...(this.IsAccountLogin && { AccountID: this.AccountID }),
    };
  }

  /** An id that came as 0 is taken from local storage, where a device shell may have put it. */
  private fallBack(record: Data, field: string): void {
    if (record[field] === 0) record[field] = ZeroIfNull(localStorage.getItem(field));
  }

  private setInCompany(fields: Company): void {
    Object.assign(this.Company, fields);
    this.store((record) => ({ Company: { ...record.Company, ...fields } }));
  }

  /** Writes fields through, unless another window has started a session of its own since. */
  private store(change: Data | ((record: Data) => Data)): void {
    const record = readSession();
    if (!this.ownsRecord(record)) return;
    const base = record ?? { Company: {}, User: {}, AccountDTO: {} };
    writeSession({ ...base, ...(typeof change === 'function' ? change(base) : change) });
  }

  private ownsRecord(record: Data | null): boolean {
    const id = record?.UserSessionID;
    return id === undefined || id === null || id === this.UserSessionID;
  }

  private record(): Data {
    const { SubDomain: Subdomain, API_ENDPOINT, SelfHostAPIEnabled, BookName, UserSessionID } = this;
    const { AccountID, IsAccountLogin, AccountType, AccountDTO, Company, PMSetup, AMSetup, User, RoleScreens } = this;
    return {
      Subdomain,
      API_ENDPOINT,
      SelfHostAPIEnabled,
      BookName,
      UserSessionID,
      AccountID,
      IsAccountLogin,
      AccountType,
      AccountDTO,
      Company,
      PMSetup,
      AMSetup,
      User,
      RoleScreens,
    };
  }
}
