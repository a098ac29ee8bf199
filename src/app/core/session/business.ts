import { inject, Service } from '@angular/core';
import { Ask, quietly } from '../ask.ts';
import { AuthService } from '../calls/auth-service.ts';
import { isOn } from '../../kit/data.ts';
import { thisDay } from '../this-day.ts';
import { toDate } from '../../kit/dates.ts';
import { AppService } from './app-service.ts';

/** What the session knows of the business: its company, and how it sets up products and accounts. */
@Service()
export class Business {
  private readonly ask = inject(Ask);
  private readonly auth = inject(AuthService);
  private readonly session = inject(AppService);

  /** Loads all of it anew, so that a setting which was just changed counts from the next record on. */
  async renew(): Promise<void> {
    const { ask, auth, session } = this;
    const [company, products, accounts] = await Promise.all([
      ask(auth.setOtherCompanyVariables(), { ...quietly, turn: session }),
      ask(auth.setProductSetupVariables(), quietly),
      ask(auth.setAccountSetupVariables(), quietly),
    ]);
    // The window may work for another company by now.
    if (company && company.CompanyID === session.Company.CompanyID) session.SetCompanyVariables(company);
    if (products) session.SetPMSetup(products);
    if (accounts) session.SetAMSetup(accounts);
  }

  /** Who works in the running year goes on in the next one when it ends, without signing in again. */
  followYear(): void {
    const { IsRunningYear, YearTo } = this.session.Company;
    const last = toDate(YearTo);
    if (isOn(IsRunningYear) && last && last < thisDay()) void this.renew();
  }
}
