import { Component, DestroyRef, ElementRef, inject, viewChild } from '@angular/core';
import { AppService } from '../../core/session/app-service.ts';
import { thisMoment } from '../../core/this-day.ts';
import { toDate } from '../../kit/dates.ts';

/** The thin bar at the bottom: company, location and the time of day. */
@Component({
  selector: 'footer[app-footer]',
  template: `
    <span>{{ session.Company.CompanyName }}</span><span>{{ session.Company.LocationName }}</span
    ><span #clock></span>
  `,
  styles: `
    :host {
      display: flex;
      justify-content: space-between;
      flex: none;
      height: 20px;
      padding: 0 13px;
      background: var(--nav);
      color: var(--on-nav);
      line-height: 20px;
      /* The letters' own box is higher than the bar and would make the window scroll. */
      overflow: clip;
    }
    @media (max-width: 599px) {
      :host {
        display: none;
      }
    }
  `,
})
export class FooterComponent {
  protected readonly session = inject(AppService);
  private readonly clock = viewChild.required<ElementRef<HTMLElement>>('clock');

  constructor() {
    // Written past the framework: a clock must not have the page looked through every second.
    let shown = '';
    const timer = setInterval(() => {
      const text = clockText(toDate(thisMoment())!);
      if (text !== shown) this.clock().nativeElement.textContent = shown = text;
    }, 100);
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }
}

/** "Monday:3:07:09 PM" */
function clockText(time: Date): string {
  const day = time.toLocaleDateString('en', { weekday: 'long' });
  const hour = time.toLocaleTimeString('en-US', { hour: 'numeric', minute: '2-digit', second: '2-digit' });
  return `${day}:${hour.replace(/\s/g, ' ')}`;
}
