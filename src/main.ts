import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter } from '@angular/router';
import { AppComponent } from './app/layout/app.ts';
import { routes } from './app/layout/routes.ts';

bootstrapApplication(AppComponent, { providers: [provideRouter(routes)] }).catch((failure) => console.error(failure));
