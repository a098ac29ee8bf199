import { inject } from '@angular/core';
import { type CanActivateFn, type CanMatchFn, Router } from '@angular/router';
import { Ask } from '../core/ask.ts';
import { AuthService } from '../core/calls/auth-service.ts';
import { home } from '../core/constants/home.ts';
import { AppService } from '../core/session/app-service.ts';

/** Sends strangers to sign-in before anything of an area is loaded. */
export const signedIn: CanMatchFn = () =>
  inject(AppService).isSignedIn() ? true : inject(Router).parseUrl('/auth/login');

/** Logging out ends the session once the open screen agrees to be left; whoever can't reach the server stays. */
export const sessionEnded: CanActivateFn = async () => {
  if (inject(Router).currentNavigation()?.extras.info !== 'logout') return true;
  return (await inject(Ask)(inject(AuthService).Logout())) !== undefined;
};

/**
 * The setup of products and accounts decides which costs and rates a screen hides, so no screen that shows them opens
 * without it. The home page loads it too; here it comes for whoever goes straight to another screen.
 */
export const setupKnown: CanActivateFn = async () => {
  const session = inject(AppService);
  const auth = inject(AuthService);
  const ask = inject(Ask);
  const router = inject(Router);
  const atHome = router.parseUrl(home);

  // Who works at several places has to say first where he is. A bookmark would open books that belong to none.
  if (!session.IsAccountLogin && !session.Company.LocationID) return router.parseUrl('/auth/companyselection');
  if (!Object.keys(session.PMSetup).length) {
    const setup = await ask(auth.setProductSetupVariables(), { opening: true });
    if (!setup) return atHome;
    session.SetPMSetup(setup);
  }
  if (!Object.keys(session.AMSetup).length) {
    const setup = await ask(auth.setAccountSetupVariables(), { opening: true });
    if (!setup) return atHome;
    session.SetAMSetup(setup);
  }
  return true;
};
