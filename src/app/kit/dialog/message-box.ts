import { Component, inject } from '@angular/core';
import { Icon } from '../icon.ts';
import { DIALOG, type DialogHandle } from './dialog.ts';

export type MessageIcon = 'warning' | 'error' | 'info' | 'success';

/** A message box. Its texts are shown as text, whatever they hold. */
export interface Message {
  title?: string;
  text?: string;
  icon: MessageIcon;
  /** The captions; the box answers the index of the one that was chosen. The first is the next step. */
  buttons: readonly string[];
}

const icons: Record<MessageIcon, string> = {
  warning: 'warning',
  error: 'error',
  info: 'info',
  success: 'check_circle',
};

@Component({
  selector: 'kit-message-box',
  imports: [Icon],
  template: `
    <kit-icon [name]="icon" [class]="message.icon" />
    <div>
      @if (message.title) {
        <h2>{{ message.title }}</h2>
      }
      @if (message.text) {
        <p [class.alone]="!message.title">{{ message.text }}</p>
      }
    </div>
    <footer>
      @for (caption of message.buttons; track $index) {
        <button
          type="button"
          class="button"
          [class.next]="$first"
          [attr.autofocus]="$first || null"
          (click)="answer($event, $index)"
        >
          {{ caption }}
        </button>
      }
    </footer>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: auto 1fr;
      gap: 10px;
      padding: 4px;
    }
    kit-icon {
      --icon: 26px;
    }
    .warning {
      color: var(--warn);
    }
    .error {
      color: var(--bad);
    }
    .info {
      color: var(--accent);
    }
    .success {
      color: var(--good);
    }
    h2 {
      margin: 0;
      font-size: var(--title);
      font-weight: 600;
    }
    p {
      margin: 2px 0 0;
      color: var(--ink-2);
      white-space: pre-line;
      overflow-wrap: anywhere;
    }
    p.alone {
      color: var(--ink);
      font-weight: 500;
    }
    footer {
      grid-column: 1 / -1;
      display: flex;
      /* The next step stands at the right, where the other buttons lead to it. */
      flex-direction: row-reverse;
      flex-wrap: wrap;
      gap: 10px;
      margin-top: 6px;
    }
  `,
})
export class MessageBox {
  private readonly dialog = inject<DialogHandle<Message, number>>(DIALOG);
  private readonly opened = performance.now();
  protected readonly message = this.dialog.data;
  protected readonly icon = icons[this.message.icon];

  /** Somebody who types on when a message appears has not read it: the first keys do not take it away. */
  protected answer({ detail }: MouseEvent, index: number): void {
    const isByKey = detail === 0;
    const isUnread = this.message.buttons.length === 1 && performance.now() - this.opened < 400;
    if (!isByKey || !isUnread) this.dialog.proceed(index);
  }
}
