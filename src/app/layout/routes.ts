import { inject } from '@angular/core';
import type { RedirectFunction, Routes } from '@angular/router';
import { home } from '../core/constants/home.ts';
import { AppService } from '../core/session/app-service.ts';
import { recordsAgree } from '../shared/holds-work.ts';
import { sessionEnded, setupKnown, signedIn } from './guards.ts';

/** Signing in begins a new session. Whoever has one keeps it, and goes home from an address that nobody knows. */
const homeOrSignIn: RedirectFunction = () => (inject(AppService).isSignedIn() ? home : '/auth/login');

/** The areas of the program, each loaded when it is first opened. */
export const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'auth/login' },
  // An area without a screen behind it would show an empty page.
  ...['auth', 'vouchers', 'masters', 'settings'].map((path) => ({
    path,
    pathMatch: 'full' as const,
    redirectTo: homeOrSignIn,
  })),
  {
    path: home.slice(1),
    canMatch: [signedIn],
    canDeactivate: [recordsAgree],
    loadComponent: () =>
      import('../main/dashboards/project/project-dashboard.ts').then((m) => m.ProjectDashboardComponent),
    // Addresses below it show it too.
    children: [{ path: '**', children: [] }],
  },
  {
    path: 'auth',
    canActivate: [sessionEnded],
    loadChildren: () => import('../main/authentication/routes.ts').then((m) => m.AuthRoutes),
  },
  {
    path: 'vouchers',
    canMatch: [signedIn],
    canActivate: [setupKnown],
    loadChildren: () => import('../main/vouchers/routes.ts').then((m) => m.VouchersRoutes),
  },
  {
    path: 'masters',
    canMatch: [signedIn],
    canActivate: [setupKnown],
    loadChildren: () => import('../main/masters/routes.ts').then((m) => m.MastersRoutes),
  },
  {
    path: 'settings',
    canMatch: [signedIn],
    canActivate: [setupKnown],
    loadChildren: () => import('../main/settings/routes.ts').then((m) => m.SettingsRoutes),
  },
  { path: 'remote', loadComponent: () => import('./remote.ts').then((m) => m.RemoteComponent) },
  { path: '**', redirectTo: homeOrSignIn },
];
