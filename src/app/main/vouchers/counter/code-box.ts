import { Component, input } from '@angular/core';
import { read, write } from '../../../kit/data.ts';
import type { Field } from '../../../kit/form/field.ts';
import type { VoucherFormEngine } from '../engine/voucher-form-engine.ts';

/**
 * A box for codes: Enter hands the code on and empties the box, which keeps the cursor for the next one. The arrow down leads
 * to the quantity of what was billed last.
 */
@Component({
  selector: 'app-code-box',
  template: `
    <input
      #box
      autocomplete="off"
      [id]="id()"
      [attr.name]="field().path"
      [readOnly]="locked()"
      [value]="read(record(), field().path) ?? ''"
      (input)="write(record(), field().path, box.value)"
      (keydown.enter)="enter($event, box)"
      (keydown.arrowdown)="toQuantity($event, box)"
    />
  `,
  host: { class: 'editor' },
  styles: `
    :host {
      flex: 1;
    }
  `,
})
export class CodeBox {
  readonly field = input.required<Field>();
  readonly record = input.required<VoucherFormEngine>();
  readonly locked = input(false);
  readonly id = input('');
  protected readonly read = read;
  protected readonly write = write;

  protected toQuantity(event: Event, box: HTMLInputElement): void {
    event.preventDefault();
    const { counter, keys, TypedCode } = this.record();
    if (!TypedCode.trim()) return counter.toQuantity();
    // Its Enter was forgotten. The arrow has its turn once the code is on the bill.
    this.enter(event, box);
    keys.waiting.add(new KeyboardEvent('keydown', { key: 'ArrowDown' }));
  }

  protected enter(event: Event, box: HTMLInputElement): void {
    event.preventDefault();
    event.stopPropagation();
    const typed = box.value;
    // The page is drawn anew only when the reply has come; another code may stand here by then.
    box.value = '';
    this.field().commit?.(this.record(), typed);
  }
}
