import type { Routes } from '@angular/router';

/** The areas of the program, each loaded when it is first opened. Every other address leads to sign-in. */
export const routes: Routes = [
  {
    path: 'dashboards/project',
    loadComponent: () =>
      import('../main/dashboards/project/project-dashboard.ts').then((m) => m.ProjectDashboardComponent),
  },
  { path: 'auth', loadChildren: () => import('../main/authentication/routes.ts').then((m) => m.AuthRoutes) },
  { path: 'remote', loadComponent: () => import('./remote.ts').then((m) => m.RemoteComponent) },
  { path: '**', redirectTo: 'auth/login' },
];
