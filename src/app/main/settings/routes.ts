import { inject } from '@angular/core';
import { type CanMatchFn, Router, type Routes } from '@angular/router';
import { addressOf } from '../../core/constants/addresses.ts';
import { home } from '../../core/constants/home.ts';
import { AppService } from '../../core/session/app-service.ts';
import { recordsAgree } from '../../shared/holds-work.ts';
import { outline } from '../../shared/outlines/dialog.ts';
import { type SettingScreen, screens } from './screens.ts';

/** Only administrators set the business up; everybody else is sent home, also from addresses that lead elsewhere. */
const administrators: CanMatchFn = () => {
  const session = inject(AppService);
  return (session.isAdmin() && !session.IsAccountLogin) || inject(Router).parseUrl(home);
};

/** The hub, and the settings that are also pages of their own. */
const pages: Routes = [
  {
    path: 'Allsettings',
    data: { title: 'Settings' },
    loadComponent: () => import('./hub.ts').then((m) => m.SettingsComponent),
    canDeactivate: [recordsAgree],
  },
  ...Object.values<SettingScreen>(screens).flatMap(({ path, title, load, data }) =>
    path ? { path, data: { ScreenTitle: title, ...data }, loadComponent: load, canDeactivate: [recordsAgree] } : [],
  ),
  { path: 'adjustments', data: { title: 'Adjustments' }, loadComponent: outline },
  // Opening bills are entered with the opening balance of their account.
  { path: 'billDetailsOpening', redirectTo: addressOf('OpeningBalance') },
  { path: 'sessionEnd', data: { title: 'Session End' }, loadComponent: outline },
  { path: 'matrixDefinition', redirectTo: addressOf('ProductMatrixMaster') },
  { path: 'holidaySetup', data: { ScreenTitle: 'Holiday Setup' }, loadComponent: outline },
  { path: 'terminalMaster', data: { ScreenTitle: 'Terminal Master' }, loadComponent: outline },
  { path: 'workstation', data: { ScreenTitle: 'Workstation' }, loadComponent: outline },
];

export const SettingsRoutes: Routes = [{ path: '', canMatch: [administrators], children: pages }];
