import { inject } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter, withNavigationErrorHandler, withRouterConfig } from '@angular/router';
import { Messages } from './app/kit/dialog/messages.ts';
import { AppComponent } from './app/layout/app.ts';
import { routes } from './app/layout/routes.ts';

const router = provideRouter(
  routes,
  // A screen whose files can't be fetched leaves the person where they are, with the reason.
  withRouterConfig({ resolveNavigationPromiseOnError: true }),
  withNavigationErrorHandler(({ error }) => {
    if (/import.*module|module.*import/i.test(error?.message))
      void inject(Messages).alert('Unable to connect to server.', 'error');
    else reportError(error);
  }),
);

bootstrapApplication(AppComponent, { providers: [router] }).catch((failure) => console.error(failure));
