import { inject, Service } from '@angular/core';
import { Ask, type AskOptions } from '../ask.ts';
import { AuthService } from '../calls/auth-service.ts';
import { AppService } from './app-service.ts';

const quietly: AskOptions = { cover: false, refused: () => undefined };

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
    if (company) session.SetCompanyVariables(company);
    if (products) session.SetPMSetup(products);
    if (accounts) session.SetAMSetup(accounts);
  }
}
