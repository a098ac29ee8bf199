import { Component, DOCUMENT, effect, inject } from '@angular/core';
import {
  type Event,
  GuardsCheckEnd,
  GuardsCheckStart,
  NavigationCancel,
  NavigationEnd,
  NavigationError,
  NavigationSkipped,
  NavigationStart,
  Router,
} from '@angular/router';
import { AppService } from '../core/session/app-service.ts';
import { Business } from '../core/session/business.ts';
import { Device } from '../core/session/device.ts';
import { tellCutTexts } from '../kit/cut-texts.ts';
import { Overlays } from '../kit/dialog/overlays.ts';
import { Keys } from '../kit/keys.ts';
import { Frame } from './frame/frame.ts';
import { LayoutConfig } from './frame/layout-config.ts';
import { keepAllFiles } from './missing-files.ts';

/**
 * On phones and tablets the program may be shown by an app. That has no windows, but a browser of its own, which such apps
 * offer under the same name as soon as they are ready. It blocks nothing, so whoever opens a page gets a window for it.
 */
function openInApp(): void {
  const { cordova } = window as { cordova?: { InAppBrowser?: Pick<Window, 'open'> } };
  const browser = cordova?.InAppBrowser;
  if (browser) window.open = (address, target) => browser.open(address, target) ?? window;
}

/** The root of the client: goes on with a stored session, names the page after its screen, and shows the frame. */
@Component({ selector: 'app-root', imports: [Frame, Overlays], template: '<app-frame /><kit-overlays />' })
export class AppComponent {
  private readonly document = inject(DOCUMENT);
  private readonly router = inject(Router);
  private readonly startingTitle = this.document.title;
  private readonly keys = inject(Keys);
  /** Lets the keys go on that wait for the next screen. */
  private arrive?: () => void;
  private keepsFiles = false;

  constructor() {
    const session = inject(AppService);
    if (!session.User.UserID) session.SetSessionDataFromLocalStorage();
    const { isMobileSystem } = inject(Device);
    this.document.body.classList.toggle('is-mobile', isMobileSystem);
    if (isMobileSystem) this.document.addEventListener('deviceready', openInApp);
    tellCutTexts(this.document);
    this.router.events.subscribe((event) => {
      this.keepKeys(event);
      if (!(event instanceof NavigationEnd)) return;
      this.nameThePage();
      if (this.keepsFiles || !session.isSignedIn()) return;
      this.keepsFiles = true;
      void keepAllFiles();
    });
    const business = inject(Business);
    setInterval(() => business.followYear(), 60_000);
    this.dress(inject(LayoutConfig));
  }

  /**
   * What is typed or scanned on the way to another screen is meant for that one. Only the question whether the old one may
   * be left has to be answered before.
   */
  private keepKeys(event: Event): void {
    const isOnItsWay = event instanceof NavigationStart || (event instanceof GuardsCheckEnd && event.shouldActivate);
    const ends = [GuardsCheckStart, NavigationEnd, NavigationCancel, NavigationError, NavigationSkipped];
    if (event instanceof GuardsCheckEnd && event.shouldActivate) this.keys.leavePage();
    if (isOnItsWay) this.arrive ??= this.keys.waiting.hold();
    else if (ends.some((kind) => event instanceof kind)) {
      this.arrive?.();
      this.arrive = undefined;
    }
  }

  private nameThePage(): void {
    let route = this.router.routerState.snapshot.root;
    while (route.firstChild) route = route.firstChild;
    const title = route.data.ScreenTitle;
    this.document.title = title ? `${title} - ZorvikERP` : this.startingTitle;
  }

  private dress(config: LayoutConfig): void {
    const { classList } = this.document.body;
    effect(() => {
      const { colorTheme, layout } = config.current();
      classList.toggle('boxed', layout.width === 'boxed');
      classList.remove(...[...classList].filter((name) => name.startsWith('theme-')));
      classList.add(colorTheme);
    });
  }
}
