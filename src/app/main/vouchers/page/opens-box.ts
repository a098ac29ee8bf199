import { Component, input } from '@angular/core';
import { type Data, read } from '../../../kit/data.ts';
import type { Field } from '../../../kit/form/field.ts';
import { Icon } from '../../../kit/icon.ts';

/**
 * A box that shows a value and opens what changes it, such as a search: the field's `commit` does so. Whoever types here means
 * what opens, and begins there with that key.
 */
@Component({
  selector: 'app-opens-box',
  imports: [Icon],
  template: `
    <button
      type="button"
      [id]="id()"
      [attr.name]="field().path"
      (click)="field().commit?.(record(), undefined)"
      (keydown)="type($event)"
    >
      <span>{{ read(record(), field().path) }}</span>
      <kit-icon name="search" />
    </button>
  `,
  styles: `
    :host {
      flex: 1;
      min-width: 0;
    }
    button {
      display: flex;
      align-items: center;
      gap: 8px;
      width: 100%;
      min-height: var(--editor);
      padding: 0 7px;
      border: 1px solid var(--line);
      border-bottom-color: var(--rule);
      border-radius: 2px;
      background: var(--paper);
      text-align: left;
      cursor: pointer;
    }
    span {
      flex: 1;
    }
  `,
})
export class OpensBox {
  readonly field = input.required<Field>();
  readonly record = input.required<Data>();
  readonly locked = input(false);
  readonly id = input('');
  protected readonly read = read;

  protected type(event: KeyboardEvent): void {
    const { key, ctrlKey, altKey, metaKey } = event;
    // Space presses the button.
    if (key.length !== 1 || key === ' ' || ctrlKey || altKey || metaKey) return;
    event.preventDefault();
    this.field().commit?.(this.record(), key);
  }
}
