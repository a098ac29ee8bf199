import { inject, Service } from '@angular/core';
import { Router } from '@angular/router';
import { Ask } from '../../core/ask.ts';
import { AuthService } from '../../core/calls/auth-service.ts';
import { addressOf } from '../../core/constants/addresses.ts';
import { home } from '../../core/constants/home.ts';
import { idOf, startScreens } from '../../core/constants/screens.ts';
import { AppService } from '../../core/session/app-service.ts';
import { Device } from '../../core/session/device.ts';
import { ZeroIfNull } from '../../core/session/values.ts';

/** The last steps of every sign-in: the company's record, and the screen with which the person's day begins. */
@Service()
export class StartScreen {
  private readonly session = inject(AppService);
  private readonly auth = inject(AuthService);
  private readonly ask = inject(Ask);
  private readonly device = inject(Device);
  private readonly router = inject(Router);

  /** Loads the record of the chosen company and location. False when the server refused. */
  async loadCompany(): Promise<boolean> {
    this.session.Company.LocationCompanyID = 0;
    const company = await this.ask(this.auth.setCompanyVariables());
    if (!company) return false;
    this.session.SetCompanyVariables(company);
    return true;
  }

  /** Lets the person in. False when there is no company record to work with. */
  async enter(): Promise<boolean> {
    if (!(await this.loadCompany())) return false;
    await this.open();
    return true;
  }

  async open(): Promise<void> {
    const chosen = ZeroIfNull(this.session.User.DefaultScreenID);
    const start = startScreens.find((screen) => idOf(screen) === chosen);
    const address = start ? addressOf(start, this.device.isPhone()) : home;
    // Going back must not lead to the sign-in page, which ends the session.
    await this.router.navigateByUrl(address, { replaceUrl: true });
  }
}
