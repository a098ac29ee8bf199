import { NgComponentOutlet } from '@angular/common';
import { Component, ElementRef, inject, Injector, input, type Type } from '@angular/core';
import { Icon } from '../icon.ts';
import { useKeys } from '../keys.ts';
import { Mark } from '../page/mark.ts';
import { DIALOG } from './dialog.ts';

/** Title bar, close icon and scrim around a dialog's own component. */
@Component({
  selector: 'kit-dialog-frame',
  imports: [NgComponentOutlet, Icon, Mark],
  template: `
    <section
      [attr.role]="message() ? 'alertdialog' : 'dialog'"
      [attr.aria-modal]="!sheet()"
      [attr.aria-label]="title()"
      tabindex="-1"
      [style.--width]="size()[0]"
      [style.--height]="size()[1] ?? 'auto'"
    >
      @if (!message()) {
        <header>
          <kit-mark />
          <h2>{{ title() }}</h2>
          <button type="button" aria-label="Close" (click)="close()"><kit-icon name="close" /></button>
        </header>
      }
      <div class="body">
        <ng-container *ngComponentOutlet="content(); injector: injector" />
      </div>
    </section>
  `,
  styleUrl: './dialog-frame.css',
  host: { '[class.message]': 'message()', '[class.sheet]': 'sheet()', '(mousedown)': 'keepFocus($event)' },
})
export class DialogFrame {
  protected readonly dialog = inject(DIALOG);
  protected readonly injector = inject(Injector);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  readonly title = input('');
  readonly size = input<readonly [string, string?]>(['600px']);
  readonly message = input(false);
  readonly sheet = input(false);
  readonly content = input.required<Type<unknown>>();

  constructor() {
    useKeys({ Escape: () => this.close() });
  }

  protected async close(): Promise<void> {
    if ((await this.dialog.mayClose?.()) ?? true) this.dialog.cancel();
  }

  /** A click beside the dialog leaves the cursor in it: Enter still answers a message. */
  protected keepFocus(event: Event): void {
    if (event.target === this.element) event.preventDefault();
  }

  /** The editor marked `autofocus`, else the first one that can be typed into, else the dialog itself. */
  focusFirst(): void {
    const editors = ':is(input, select, textarea):not([disabled], [readonly], [type=hidden], [tabindex="-1"])';
    const first =
      this.element.querySelector<HTMLElement>('[autofocus]') ??
      this.element.querySelector<HTMLElement>(`.body ${editors}`) ??
      this.element.querySelector<HTMLElement>('.body button:not([disabled], [aria-disabled])') ??
      this.element.querySelector<HTMLElement>('section');
    first?.focus();
    // A single letter was typed just now and goes on; a text that was there before gives way to what is typed.
    if (first instanceof HTMLInputElement && first.value.length > 1) first.select();
  }
}
