import { inject, Service } from '@angular/core';
import { Ask, quietly } from '../ask.ts';
import { AuthService } from '../calls/auth-service.ts';
import type { RptDTO } from '../records/report.ts';
import type { Company } from '../records/session.ts';
import { toDate } from '../../kit/dates.ts';
import { AppService } from './app-service.ts';
import { Business } from './business.ts';

/**
 * Several companies may work at one location, and whoever writes a voucher chooses for which. Until he leaves the page its
 * window works there as if he had signed in for that company: every request names it.
 */
@Service()
export class OtherCompany {
  private readonly ask = inject(Ask);
  private readonly auth = inject(AuthService);
  private readonly business = inject(Business);
  private readonly session = inject(AppService);
  /** The company for which he signed in, while he works for another. */
  private home?: Company;

  /** Answers whether the window works for that company now; it stays where it is unless one is named. */
  async enter(CompanyID: number | undefined): Promise<boolean> {
    const { session } = this;
    const before = session.Company;
    if (!CompanyID || CompanyID === before.CompanyID) return true;
    // Only this window knows: a reload or another one goes on with the company of the sign-in.
    session.Company = { ...before, CompanyID };
    const company = await this.ask(this.auth.setOtherCompanyVariables());
    session.Company = company ?? before;
    this.home ??= before;
    return !!company;
  }

  /** Takes over what was decided since for the company for which the window works. Answers whether that was anything. */
  async renew(): Promise<boolean> {
    const { session } = this;
    const company = await this.ask(this.auth.setOtherCompanyVariables(), quietly);
    // He may have gone on to another one meanwhile.
    if (!company || company.CompanyID !== session.Company.CompanyID) return false;
    const isChanged = JSON.stringify(company) !== JSON.stringify(session.Company);
    session.Company = company;
    return isChanged;
  }

  /** What a report is asked that tells of the company for which the window works. Others begin with that of the sign-in. */
  asked(): Pick<RptDTO, 'CompanyIDs' | 'SelectedCompanyNames'> | undefined {
    const { CompanyID, CompanyName = '' } = this.session.Company;
    const isHome = !this.home || this.home.CompanyID === CompanyID;
    return isHome ? undefined : { CompanyIDs: String(CompanyID), SelectedCompanyNames: CompanyName };
  }

  leave(): void {
    const { home, session } = this;
    if (!home) return;
    this.home = undefined;
    const { YearFrom, YearTo, IsRunningYear } = session.Company;
    // He may have gone on to another year meanwhile, in which this company may not have had books yet.
    const isOther = YearFrom !== home.YearFrom && Number(toDate(YearTo)) >= Number(toDate(home.BeginDate));
    session.SetCompanyVariables(isOther ? { ...home, YearFrom, IsRunningYear } : home);
    if (isOther) void this.business.renew();
  }
}
