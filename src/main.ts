import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter } from '@angular/router';
import { App } from './app/layout/app.ts';
import { routes } from './app/layout/routes.ts';

bootstrapApplication(App, { providers: [provideRouter(routes)] }).catch((failure) => console.error(failure));
