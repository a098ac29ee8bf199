import { Component, DestroyRef, DOCUMENT, ElementRef, inject } from '@angular/core';
import { Busy } from '../busy.ts';
import { Icon } from '../icon.ts';
import { Ring } from '../ring.ts';
import { Messages } from './messages.ts';

/** The busy cover and the notice. The root component shows it once. */
@Component({
  selector: 'kit-overlays',
  imports: [Icon, Ring],
  template: `
    <div role="status">
      @if (messages.noticed(); as notice) {
        <div class="notice">
          @if (notice.isGood) {
            <kit-icon name="check_circle" />
          }
          <span>{{ notice.text }}</span>
          <!-- The cursor stays in its editor: whoever has read this types on. -->
          <button type="button" class="button" (mousedown)="$event.preventDefault()" (click)="messages.read()">
            OK
          </button>
        </div>
      }
    </div>
    @if (busy.covered()) {
      <!-- An impatient click would take the cursor from the editor. -->
      <div class="cover" role="progressbar" aria-label="Please wait" (mousedown)="$event.preventDefault()">
        <kit-ring />
      </div>
    }
  `,
  styleUrl: './overlays.css',
})
export class Overlays {
  protected readonly busy = inject(Busy);
  protected readonly messages = inject(Messages);

  constructor() {
    // A dialog makes all beneath it inert. The cover would let clicks through there.
    const element: HTMLElement = inject(ElementRef).nativeElement;
    inject(DOCUMENT).body.append(element);
    inject(DestroyRef).onDestroy(() => element.remove());
  }
}
