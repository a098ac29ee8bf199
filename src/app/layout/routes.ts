import type { Routes } from '@angular/router';

/** The areas of the program, each loaded when it is first opened. Every other address leads to sign-in. */
export const routes: Routes = [
  { path: 'auth', loadChildren: () => import('../main/authentication/routes.ts').then((m) => m.AuthRoutes) },
  { path: '**', redirectTo: 'auth/login' },
];
