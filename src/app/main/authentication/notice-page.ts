import { Component, inject } from '@angular/core';
import { ActivatedRoute, RouterLink } from '@angular/router';
import { home } from '../../core/constants/home.ts';
import { EntryPage } from './entry-page.ts';

interface Notice {
  title: string;
  text: string;
  caption: string;
  address: string;
}

const newPassword = {
  text: 'Your administrator gives you a new password. If you sign in with a customer or vendor account, ask the business that gave it to you.',
  caption: 'Login',
  address: '/auth/login',
};

/** What the pages say, by their path below "/auth". */
const notices: Record<string, Notice> = {
  'forgot-password': { title: 'FORGOT PASSWORD', ...newPassword },
  'reset-password': { title: 'RESET PASSWORD', ...newPassword },
  'auth/lock': {
    title: 'PAUSED',
    text: 'Nothing of your work can be read here. Your session stays open: log out before you leave the device.',
    caption: 'Go on',
    address: home,
  },
};

/** A page that tells something, asks nothing and leads on. */
@Component({
  selector: 'app-notice-page',
  imports: [EntryPage, RouterLink],
  template: `
    <app-entry-page [title]="notice.title">
      <p>{{ notice.text }}</p>
      <a class="button next" [routerLink]="notice.address">{{ notice.caption }}</a>
    </app-entry-page>
  `,
  styles: `
    p {
      margin: 0 0 16px;
    }
    a {
      min-height: 44px;
      text-decoration: none;
    }
  `,
})
export class NoticePage {
  protected readonly notice = notices[inject(ActivatedRoute).snapshot.routeConfig!.path!];
}
