import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { home } from '../../../core/constants/home.ts';
import { AppService } from '../../../core/session/app-service.ts';
import { HeadTitleComponent } from '../../../shared/head-title.ts';
import { ScanPanel } from './scan-panel.ts';

/** Tells what the goods in somebody's hand are and cost, and keeps photographs of them. */
@Component({
  selector: 'app-batch-details',
  imports: [HeadTitleComponent, ScanPanel],
  template: `
    <app-head-title screentitle="Batch Details" />
    @if (isStaff) {
      <app-scan-panel />
    }
  `,
  styles: `
    app-scan-panel {
      width: 100%;
      max-width: 480px;
      padding: 4px 10px 16px;
    }
  `,
})
export class BatchDetailsComponent {
  protected readonly isStaff = !inject(AppService).IsAccountLogin;

  constructor() {
    if (!this.isStaff) void inject(Router).navigateByUrl(home);
  }
}
