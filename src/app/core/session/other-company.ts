import { inject, Service } from '@angular/core';
import { Ask, quietly } from '../ask.ts';
import { AuthService } from '../calls/auth-service.ts';
import type { Company } from '../records/session.ts';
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

  /** Answers whether the window works for that company now. */
  async enter(CompanyID: number): Promise<boolean> {
    const { session } = this;
    const before = session.Company;
    if (CompanyID === before.CompanyID) return true;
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

  leave(): void {
    const { home, session } = this;
    if (!home) return;
    this.home = undefined;
    const { YearFrom, IsRunningYear } = session.Company;
    session.SetCompanyVariables({ ...home, YearFrom, IsRunningYear });
    // He has gone on to another year meanwhile.
    if (YearFrom !== home.YearFrom) void this.business.renew();
  }
}
