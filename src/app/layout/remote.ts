import { Component, DOCUMENT, inject } from '@angular/core';
import { Ask } from '../core/ask.ts';
import { AuthService } from '../core/calls/auth-service.ts';
import { AppService } from '../core/session/app-service.ts';
import { LayoutConfig } from './frame/layout-config.ts';

/** Sends the page on to the address that the server keeps for the customer's sub-domain. */
@Component({
  selector: 'app-remote',
  template: '',
  // Asked in a session of its own: whoever is signed in here keeps their server.
  providers: [AppService, AuthService],
})
export class RemoteComponent {
  private readonly session = inject(AppService);
  private readonly auth = inject(AuthService);
  private readonly ask = inject(Ask);
  private readonly document = inject(DOCUMENT);

  constructor() {
    inject(LayoutConfig).hideFrame();
    this.session.SetAPIEndPointOnLoad();
    if (this.session.getSubdomain()) void this.follow();
  }

  private async follow(): Promise<void> {
    const reply = await this.ask(this.auth.GetRemoteURL());
    // Only addresses of web pages: a script or file in its place is not followed.
    if (/^https?:\/\//i.test(reply?.APIURL ?? '')) this.document.location.replace(reply.APIURL);
  }
}
