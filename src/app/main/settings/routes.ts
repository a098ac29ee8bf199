import type { Type } from '@angular/core';
import type { Routes } from '@angular/router';
import { SetupModes } from '../../core/constants/vocabulary.ts';

const notBuilt = (): Promise<Type<unknown>> => import('../../shared/not-built.ts').then((m) => m.NotBuiltComponent);

/** The hub, and the settings that are also pages of their own. */
export const SettingsRoutes: Routes = [
  { path: 'Allsettings', data: { title: 'Settings' }, loadComponent: notBuilt },
  {
    path: 'companysetting',
    data: { title: 'Book Settings', SetupMode: SetupModes.GlobalCompanySettings },
    loadComponent: notBuilt,
  },
  { path: 'vouchertypes', data: { title: 'vouchersetup' }, loadComponent: notBuilt },
  { path: 'companies', data: { title: 'companies' }, loadComponent: notBuilt },
  { path: 'warehouse', data: { title: 'WareHouse' }, loadComponent: notBuilt },
  { path: 'locations', data: { ScreenTitle: 'Locations' }, loadComponent: notBuilt },
  { path: 'adjustments', data: { title: 'Adjustments' }, loadComponent: notBuilt },
  { path: 'billDetailsOpening', data: { title: 'BillDetailsOpening' }, loadComponent: notBuilt },
  { path: 'sessionEnd', data: { title: 'Session End' }, loadComponent: notBuilt },
  { path: 'users', data: { title: 'Users' }, loadComponent: notBuilt },
  { path: 'roles', data: { title: 'roles' }, loadComponent: notBuilt },
  { path: 'rolesPermission', data: { title: 'Role Permission' }, loadComponent: notBuilt },
  { path: 'rolesspecialPermisson', data: { title: 'Role Special Permission' }, loadComponent: notBuilt },
  { path: 'matrixDefinition', data: { ScreenTitle: 'MatrixDefinition' }, loadComponent: notBuilt },
  { path: 'barcodeMaster', data: { ScreenTitle: 'Barcode Master' }, loadComponent: notBuilt },
  { path: 'holidaySetup', data: { ScreenTitle: 'Holiday Setup' }, loadComponent: notBuilt },
  { path: 'sessionTiming', data: { ScreenTitle: 'Session Timing' }, loadComponent: notBuilt },
  { path: 'terminalMaster', data: { ScreenTitle: 'Terminal Master' }, loadComponent: notBuilt },
  { path: 'workstation', data: { ScreenTitle: 'Workstation' }, loadComponent: notBuilt },
  { path: 'gstSetup', data: { ScreenTitle: 'GST Setup' }, loadComponent: notBuilt },
];
