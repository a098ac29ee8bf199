import { inject, type Type } from '@angular/core';
import { type CanActivateFn, Router, type Routes } from '@angular/router';
import { AppService } from '../../core/session/app-service.ts';
import { type SettingScreen, screens } from './screens.ts';

const notBuilt = (): Promise<Type<unknown>> => import('../../shared/not-built.ts').then((m) => m.NotBuiltComponent);

/** Only administrators set the business up; everybody else is sent home. */
const administrators: CanActivateFn = () => {
  const session = inject(AppService);
  return (session.isAdmin() && !session.IsAccountLogin) || inject(Router).parseUrl('/dashboards/project');
};

/** The hub, and the settings that are also pages of their own. */
const pages: Routes = [
  {
    path: 'Allsettings',
    data: { title: 'Settings' },
    loadComponent: () => import('./hub.ts').then((m) => m.SettingsComponent),
  },
  ...Object.values<SettingScreen>(screens).flatMap(({ path, title, load, data }) =>
    path ? { path, data: { ScreenTitle: title, ...data }, loadComponent: load } : [],
  ),
  { path: 'adjustments', data: { title: 'Adjustments' }, loadComponent: notBuilt },
  { path: 'billDetailsOpening', data: { title: 'BillDetailsOpening' }, loadComponent: notBuilt },
  { path: 'sessionEnd', data: { title: 'Session End' }, loadComponent: notBuilt },
  { path: 'matrixDefinition', data: { ScreenTitle: 'MatrixDefinition' }, loadComponent: notBuilt },
  { path: 'holidaySetup', data: { ScreenTitle: 'Holiday Setup' }, loadComponent: notBuilt },
  { path: 'terminalMaster', data: { ScreenTitle: 'Terminal Master' }, loadComponent: notBuilt },
  { path: 'workstation', data: { ScreenTitle: 'Workstation' }, loadComponent: notBuilt },
];

export const SettingsRoutes: Routes = [{ path: '', canActivate: [administrators], children: pages }];
