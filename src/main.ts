import { inject } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter, withNavigationErrorHandler, withRouterConfig } from '@angular/router';
import { Messages } from './app/kit/dialog/messages.ts';
import { AppComponent } from './app/layout/app.ts';
import { isMissingFile, tellMissingFile } from './app/layout/missing-files.ts';
import { routes } from './app/layout/routes.ts';

const router = provideRouter(
  routes,
  // A screen whose files can't be fetched leaves the person where they are, with the reason. Whoever goes back and then stays
  // finds the pages before and behind this one where they were.
  withRouterConfig({ resolveNavigationPromiseOnError: true, canceledNavigationResolution: 'computed' }),
  withNavigationErrorHandler(({ error }) => {
    if (isMissingFile(error)) void tellMissingFile(error, inject(Messages));
    else reportError(error);
  }),
);

bootstrapApplication(AppComponent, { providers: [router] })
  .then(({ injector }) => {
    // Nobody waits for most dialogs, so what kept one from opening arrives here.
    addEventListener('unhandledrejection', (event) => {
      if (!isMissingFile(event.reason)) return;
      event.preventDefault();
      void tellMissingFile(event.reason, injector.get(Messages));
    });
  })
  .catch((failure) => console.error(failure));
