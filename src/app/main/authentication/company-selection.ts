import { Component, inject, signal } from '@angular/core';
import { Ask } from '../../core/ask.ts';
import { AuthService } from '../../core/calls/auth-service.ts';
import { AppService } from '../../core/session/app-service.ts';
import { ZeroIfNull } from '../../core/session/values.ts';
import { Busy } from '../../kit/busy.ts';
import type { Data } from '../../kit/data.ts';
import { Messages } from '../../kit/dialog/messages.ts';
import { EntryPage } from './entry-page.ts';
import { EntryForm } from './entry-form.ts';
import { StartScreen } from './start-screen.ts';

/** The choice of company and location, for people who work in more than one. */
@Component({
  selector: 'app-company-selection',
  imports: [EntryPage, EntryForm],
  templateUrl: './company-selection.html',
  styleUrl: './entry-fields.css',
})
export class CompanySelectionComponent {
  private readonly session = inject(AppService);
  private readonly auth = inject(AuthService);
  private readonly ask = inject(Ask);
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly start = inject(StartScreen);

  protected readonly CompanyList = signal<Data[]>([]);
  protected readonly LocationList = signal<Data[]>([]);
  protected readonly CompanyID = signal(0);
  protected readonly LocationID = signal(0);
  protected readonly state = signal<'loading' | 'lost' | 'ready'>('loading');

  constructor() {
    void this.FillCompanyList();
  }

  protected FillCompanyList(): Promise<void> {
    return this.busy.during(async () => {
      const companies = await this.ask(this.auth.GetCompanyList(), { opening: true });
      const locations = companies && (await this.ask(this.auth.GetLocationList(), { opening: true }));
      if (!locations) return this.state.set('lost');
      const { DefaultCompanyID, DefaultLocationID } = this.session.User;
      this.CompanyList.set(companies);
      this.LocationList.set(locations);
      this.CompanyID.set(preset(companies, 'CompanyID', DefaultCompanyID));
      this.LocationID.set(preset(locations, 'LocationID', DefaultLocationID));
      this.state.set('ready');
      if (companies.length === 1 && locations.length === 1) await this.FillCompanyVariable();
    });
  }

  protected async SelectCompanyLocation(event: Event): Promise<void> {
    event.preventDefault();
    if (this.CompanyID() > 0 && this.LocationID() > 0) await this.busy.during(() => this.FillCompanyVariable());
    // The first of each list is chosen already, so one of them is empty.
    else await this.messages.alert('Company / Location is required. Those where you work are closed.');
  }

  /** The server's record replaces the names, and says whether the location belongs to the company. */
  private async FillCompanyVariable(): Promise<void> {
    this.session.SetCompanyIDAndName(this.CompanyID(), '');
    this.session.setLocationIDAndName(this.LocationID(), '');
    if (!(await this.start.loadCompany())) return;
    if (ZeroIfNull(this.session.Company.LocationCompanyID) > 0) await this.start.open();
    else await this.messages.alert('This company does not work at this location.');
  }
}

/** The person's usual choice, if it is still offered; otherwise the first entry. */
const preset = (list: readonly Data[], field: string, usual: unknown): number =>
  (list.find((entry) => entry[field] === usual) ?? list[0])?.[field] ?? 0;
