import { Component, computed, DOCUMENT, inject, signal } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { Ask } from '../../core/ask.ts';
import { AuthService } from '../../core/calls/auth-service.ts';
import { MasterService } from '../../core/calls/master-service.ts';
import { ScreenIDs } from '../../core/constants/screen-ids.ts';
import { ABDTO, ACDTO } from '../../core/records/masters.ts';
import { ContractDTO } from '../../core/records/organisation.ts';
import { AppService } from '../../core/session/app-service.ts';
import { customerDomain, signUpSubDomain } from '../../core/settings.ts';
import { Busy } from '../../kit/busy.ts';
import type { Data } from '../../kit/data.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import { Form } from '../../kit/form/form.ts';
import { live } from '../../kit/live.ts';
import { EntryForm } from './entry-form.ts';
import { EntryPage } from './entry-page.ts';
import { accountForm, codeForm, contractForm, isInIndia, problemsOf, type SignUpRecord } from './sign-up-forms.ts';

/** Registers a new customer: who it is, the code that proves the e-mail address or mobile number, and the contract. */
@Component({
  selector: 'signup',
  imports: [EntryPage, EntryForm, Form, RouterLink],
  // Whoever registers is nobody yet. A session of its own leaves the person alone who is signed in here.
  providers: [AppService, AuthService, MasterService],
  templateUrl: './sign-up.html',
  styleUrl: './sign-up.css',
})
export class SignUpComponent {
  private readonly session = inject(AppService);
  private readonly auth = inject(AuthService);
  private readonly masters = inject(MasterService);
  private readonly ask = inject(Ask);
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly router = inject(Router);
  private readonly document = inject(DOCUMENT);

  protected readonly record = live<SignUpRecord>({ DTO: ContractDTO(), ConfirmPassword: '' });
  private readonly DTO = this.record.DTO;

  protected readonly account = { groups: accountForm, button: 'Register', run: () => this.SignUp() };
  protected readonly code = { groups: codeForm, button: 'Submit', run: () => this.ValidateOTP() };
  protected readonly contract = {
    groups: contractForm(
      () => this.check(this.ValidateSubDomain()),
      () => this.check(this.ValidateReferralCode()),
    ),
    button: 'Sign Up',
    run: () => this.busy.during(() => this.CreateContract()),
  };
  protected readonly forms = [this.account, this.code, this.contract];
  protected readonly shown = signal(this.account);

  /** Set when the button was pressed too early: from then on the form lists what is missing. */
  private readonly tried = signal(false);
  protected readonly problems = computed(() => (this.tried() ? problemsOf(this.shown().groups, this.record) : []));
  protected readonly lists = signal<Data>({});
  /** Sign Up waits for the checks that typing has started. */
  private checks: Promise<unknown> = Promise.resolve();

  constructor() {
    this.session.SetAPIEndPointOnLoad();
    this.session.SubDomain = signUpSubDomain;
    void this.open();
  }

  /** Finds the book in which new customers are registered. */
  private async open(): Promise<boolean> {
    const reply = await this.ask(this.auth.GetAPIURL());
    if (!reply) return false;
    const [book] = reply.ReportTypeCombo ?? [];
    if (!book) {
      await this.messages.alert('No books found.');
      return false;
    }
    this.session.SetBookName(book);
    const lists = await this.ask(this.masters.LoadContractMasterComboValues());
    if (lists) this.lists.set(lists);
    return !!lists;
  }

  protected async submit(event: Event): Promise<void> {
    event.preventDefault();
    if (this.isComplete()) await this.shown().run();
  }

  /** Otherwise the form lists what is missing, and the first of it has the focus. */
  private isComplete(): boolean {
    this.tried.set(true);
    const [first] = this.problems();
    if (first) this.document.querySelector<HTMLElement>(`[name="${first.path}"]`)?.focus();
    else this.tried.set(false);
    return !first;
  }

  protected async SignUp(): Promise<void> {
    if (!this.lists().StateCombo && !(await this.open())) return;
    const reply = await this.ask(this.auth.GenerateAndSendOTP(this.DTO, null));
    if (reply === undefined) return;
    if (reply === '' || isNaN(reply)) return this.messages.alert(String(reply || 'Error generating OTP'));
    if (this.shown() === this.code) this.messages.notice('A new code is on its way.');
    this.shown.set(this.code);
  }

  private async ValidateOTP(): Promise<void> {
    if ((await this.ask(this.auth.ValidateOTP(this.DTO))) === '') this.shown.set(this.contract);
  }

  private check(answer: Promise<unknown>): void {
    this.checks = Promise.all([this.checks, answer]);
  }

  private async ValidateSubDomain(): Promise<void> {
    const refused = (reason: string, icon: 'warning' | 'error') => {
      if (icon === 'warning') this.DTO.SubDomain = '';
      return this.messages.alert(reason, icon);
    };
    const failure = 'The sub-domain could not be checked.';
    const options = { cover: false, latest: 'sub-domain', failure, refused };
    await this.ask(this.auth.ValidateSubDomain(this.DTO.SubDomain), options);
  }

  private async ValidateReferralCode(): Promise<void> {
    const { DetailDTO, ReferralCode } = this.DTO;
    DetailDTO.InfluenceAccountID = 0;
    if (!ReferralCode) return;
    const failure = 'The referral code could not be checked.';
    const options = { cover: false, latest: 'referral code', failure };
    const account = await this.ask(this.auth.ValidateReferralCode(ReferralCode), options);
    if (account === undefined) return;
    if (account > 0) DetailDTO.InfluenceAccountID = account;
    else {
      this.DTO.ReferralCode = '';
      await this.messages.alert('Invalid Referral Code');
    }
  }

  private async CreateContract(): Promise<void> {
    await this.checks;
    // A check may have emptied the sub-domain.
    if (!this.isComplete()) return;

    const { DTO } = this;
    const { AddressDTO, DetailDTO } = DTO;
    DetailDTO.AccountUserName = AddressDTO.EMail;
    AddressDTO.AddressType = 'Billing';
    AddressDTO.LocationName ||= 'General';
    if (!isInIndia(this.record)) AddressDTO.State = DetailDTO.GSTNo = '';
    // Only the states have a list here; the server knows the other parts of the address by their texts.
    const ids = { StreetID: 0, AreaID: 0, CityID: 0, PostalCodeID: 0, CountryID: 0 };
    const state = this.lists().StateCombo.find((entry: Data) => entry.State === AddressDTO.State);
    Object.assign(AddressDTO, ids, { StateID: state?.ComboID ?? 0 });
    DTO.ParentContractID = 0;

    // The account is there already when only its contract was refused.
    DTO.AccountID ||= await this.SaveAccount();
    if (!DTO.AccountID) return;
    if ((await this.ask(this.masters.SaveContract(DTO, [], [], [], true))) === undefined) return;
    await this.leave();
  }

  private async SaveAccount(): Promise<number | undefined> {
    const { AccountName, AddressDTO, DetailDTO } = this.DTO;
    const parts = [{ AccountName }, DetailDTO, AddressDTO, ACDTO(), ABDTO()] as const;
    const call = this.masters.SaveAccount(ScreenIDs.ID_ButtonCustomer, ...parts, '', '', true, false, false, false);
    return (await this.ask(call))?.AMDTO.AccountID;
  }

  private async leave(): Promise<void> {
    const told = this.messages.alert('Sign up successful. Please check your email for further details.', 'success');
    if (this.DTO.SolutionType !== 'CLOUD') return void this.router.navigateByUrl('/auth/login');
    // The next page would take the message away.
    await told;
    const { location } = this.document;
    location.replace(`${location.protocol}//${this.DTO.SubDomain.toLowerCase()}.${customerDomain}/`);
  }
}
