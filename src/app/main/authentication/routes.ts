import type { Routes } from '@angular/router';

const loadNotice = () => import('./notice-page.ts').then((m) => m.NoticePage);

/** The pages that need no signed-in session. */
export const AuthRoutes: Routes = [
  { path: 'login', loadComponent: () => import('./login.ts').then((m) => m.LoginComponent) },
  { path: 'signup', loadComponent: () => import('./sign-up.ts').then((m) => m.SignUpComponent) },
  { path: 'forgot-password', loadComponent: loadNotice },
  { path: 'reset-password', loadComponent: loadNotice },
  { path: 'auth/lock', loadComponent: loadNotice },
  {
    path: 'companyselection',
    loadComponent: () => import('./company-selection.ts').then((m) => m.CompanySelectionComponent),
  },
  {
    path: 'zorvikcare/:CustomerCode',
    loadComponent: () => import('./support-chat.ts').then((m) => m.SupportChatComponent),
  },
  { path: 'remote', loadComponent: () => import('../../layout/remote.ts').then((m) => m.RemoteComponent) },
];
