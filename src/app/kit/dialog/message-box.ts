import { Component, type ElementRef, inject, signal, viewChild } from '@angular/core';
import { Icon } from '../icon.ts';
import { Keys, LAYER } from '../keys.ts';
import { DIALOG, type DialogHandle } from './dialog.ts';

export type MessageIcon = 'warning' | 'error' | 'info' | 'success';

/** A message box. Its texts are shown as text, whatever they hold. */
export interface Message {
  title?: string;
  text?: string;
  icon: MessageIcon;
  /** The captions. The first is the next step. */
  buttons: readonly string[];
  /** The place of the button that changes nothing, where the first one destroys something. */
  keeps?: number;
  /** Whoever types on has something else in mind: the box gives way, and the text goes where the cursor was before. */
  passes?: boolean;
  /** Codes and commands are no answer to it: whoever scans on does not look. */
  stays?: boolean;
  /** A command waits for somebody to read this: given once more, it closes the box and is heard beneath. */
  comesFirst?: boolean;
  /** Hears that somebody typed on: he may not have read it. */
  passed?: () => void;
  /** A text that the person has to type. The box stays as long as there is something wrong with it. */
  asked?: { caption: string; problem: (text: string) => string | undefined };
}

/** Which button was chosen, and what was typed. */
export interface Answer {
  button: number;
  text: string;
}

/** Whoever presses a key so many milliseconds after the last one, or after the message came, has not read it. */
const haste = 400;

const icons: Record<MessageIcon, string> = {
  warning: 'warning',
  error: 'error',
  info: 'info',
  success: 'check_circle',
};

@Component({
  selector: 'kit-message-box',
  host: { '(keydown)': 'press($event)' },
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
      @if (message.asked; as asked) {
        <label for="asked">{{ asked.caption }}</label>
        <div class="editor">
          <input
            #box
            id="asked"
            autocomplete="off"
            autofocus
            [attr.aria-invalid]="problem() ? true : null"
            [attr.aria-describedby]="problem() ? 'asked-problem' : null"
            (input)="problem.set(undefined)"
            (keydown.enter)="$event.preventDefault(); answer($event, 0)"
          />
        </div>
        @if (problem(); as problem) {
          <p class="problem" id="asked-problem" role="alert"><kit-icon name="error" />{{ problem }}</p>
        }
      }
    </div>
    <footer>
      @for (caption of message.buttons; track $index) {
        <button
          type="button"
          class="button"
          [class.next]="$first && !message.keeps"
          [class.bad]="$first && message.keeps"
          [attr.autofocus]="($index === (message.keeps ?? 0) && !message.asked) || null"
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
    :host > kit-icon {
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
    label {
      color: var(--ink-2);
      font-size: var(--label);
    }
    .problem {
      display: flex;
      align-items: center;
      gap: 4px;
      color: var(--bad);
      font-size: var(--label);
      --icon: 16px;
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
  private readonly dialog = inject<DialogHandle<Message, Answer>>(DIALOG);
  private readonly keys = inject(Keys);
  private readonly layer = inject(LAYER);
  private readonly box = viewChild<ElementRef<HTMLInputElement>>('box');
  /** When somebody last typed on without reading; for a message with one button, at first when it could be read. */
  private typed: number;
  protected readonly message = this.dialog.data;
  protected readonly icon = icons[this.message.icon];
  protected readonly problem = signal<string | undefined>(undefined);

  constructor() {
    if (this.message.passes && !this.message.stays) this.layer.giveWay = () => this.giveWay();
    if (this.message.comesFirst) this.layer.isRead = () => this.isRead();
    // Whoever answers a question at once has expected it.
    const isTold = this.message.buttons.length === 1;
    this.typed = isTold ? Infinity : -Infinity;
    if (isTold) requestAnimationFrame(() => (this.typed = performance.now()));
  }

  protected press(event: KeyboardEvent): void {
    const { key, ctrlKey, altKey, metaKey } = event;
    // The arrow leads on beneath, such as to a quantity: one button leaves nothing to choose, and whoever scans on does not look.
    const isForBeneath = this.message.buttons.length === 1 || this.layer.isPassedOver;
    if (/^Arrow(Up|Down)$/.test(key) && this.message.passes && isForBeneath) {
      event.preventDefault();
      this.keys.waiting.putBack(event);
      return this.giveWay();
    }
    if (key.length > 1 || key === ' ' || ctrlKey || altKey || metaKey) return;
    this.typed = event.timeStamp;
    this.layer.isPassedOver = true;
    if (!this.message.passes) return;
    event.preventDefault();
    this.keys.waiting.putBefore(key);
    this.giveWay();
  }

  private isRead(): boolean {
    if (this.layer.isPassedOver || performance.now() - this.typed < haste) return false;
    this.dialog.proceed({ button: 0, text: '' });
    return true;
  }

  /** What comes next waits until whoever asked has gone on. */
  private giveWay(): void {
    const release = this.keys.waiting.hold();
    this.message.passed?.();
    this.dialog.cancel();
    setTimeout(release);
  }

  /**
   * Somebody who types on when a message appears has not read it: an Enter among his keys does not take it away. What counts
   * is when it was pressed, because a page that was at work hears it late.
   */
  protected answer(event: Event, button: number): void {
    const isByKey = !(event as UIEvent).detail;
    if (isByKey && !this.message.asked && event.timeStamp - this.typed < haste) {
      this.typed = Math.max(event.timeStamp, this.typed);
      // It ends a code that was typed beneath.
      if (this.message.passes && this.message.buttons.length === 1) {
        this.keys.waiting.putBefore('\n');
        this.giveWay();
      }
      return;
    }
    const box = this.box()?.nativeElement;
    const text = box?.value.trim() ?? '';
    this.problem.set(button === 0 ? this.message.asked?.problem(text) : undefined);
    if (this.problem()) box!.focus();
    else this.dialog.proceed({ button, text });
  }
}
