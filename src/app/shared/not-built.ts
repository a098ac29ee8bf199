import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { HeadTitleComponent } from './head-title.ts';

/** Stands in for a screen that has an address but no content. */
@Component({
  selector: 'app-not-built',
  imports: [HeadTitleComponent],
  template: `
    <app-head-title [screentitle]="title" />
    <p>This screen is not built yet.</p>
  `,
  styles: `
    p {
      margin: 24px;
      text-align: center;
    }
  `,
})
export class NotBuiltComponent {
  private readonly data = inject(ActivatedRoute).snapshot.data;
  protected readonly title: string = this.data.ScreenTitle ?? this.data.title ?? '';
}
