import type { Routes } from '@angular/router';

/** The pages that need no signed-in session. */
export const AuthRoutes: Routes = [
  { path: 'login', loadComponent: () => import('./login.ts').then((m) => m.LoginComponent) },
  { path: 'signup', loadComponent: () => import('./sign-up.ts').then((m) => m.SignUpComponent) },
  {
    path: 'companyselection',
    loadComponent: () => import('./company-selection.ts').then((m) => m.CompanySelectionComponent),
  },
  { path: 'remote', loadComponent: () => import('../../layout/remote.ts').then((m) => m.RemoteComponent) },
];
