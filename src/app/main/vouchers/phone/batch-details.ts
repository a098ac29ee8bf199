import { Component } from '@angular/core';
import { HeadTitleComponent } from '../../../shared/head-title.ts';
import { ScanPanel } from './scan-panel.ts';

/** Tells what the goods in somebody's hand are and cost, and keeps photographs of them. */
@Component({
  selector: 'app-batch-details',
  imports: [HeadTitleComponent, ScanPanel],
  template: `
    <app-head-title screentitle="Batch Details" />
    <app-scan-panel />
  `,
  styles: `
    app-scan-panel {
      width: 100%;
      max-width: 480px;
      padding: 4px 10px 16px;
    }
  `,
})
export class BatchDetailsComponent {}
