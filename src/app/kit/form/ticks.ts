import { Component, computed, type ElementRef, inject, input, signal, viewChild } from '@angular/core';
import type { Data } from '../data.ts';
import { Icon } from '../icon.ts';
import { placeBeside } from '../place-beside.ts';
import { FieldBox } from './field-box.ts';
import type { Field } from './field.ts';

/** Several entries of a list at once; the record holds their ids. Typing in the open list finds entries. */
@Component({
  selector: 'kit-ticks',
  imports: [Icon],
  template: `
    <input
      #box
      readonly
      role="combobox"
      aria-haspopup="dialog"
      [attr.aria-expanded]="open()"
      [attr.aria-controls]="id() + '-ticks'"
      [id]="id()"
      [attr.name]="field().path"
      [attr.placeholder]="locked() ? null : field().placeholder"
      [class.open]="!locked()"
      [value]="names()"
      (click)="show()"
      (keydown)="press($event)"
    />
    @if (!locked()) {
      @if (ticked().length) {
        <button class="clear" type="button" tabindex="-1" aria-label="Clear" (click)="fieldBox.put([])">
          <kit-icon name="close" />
        </button>
      }
      <button type="button" tabindex="-1" aria-label="Choose" (click)="show()">
        <kit-icon name="arrow_drop_down" />
      </button>
    }
    <div
      #list
      popover
      role="dialog"
      [id]="id() + '-ticks'"
      [attr.aria-label]="field().placeholder ?? 'Choose'"
      (toggle)="place($event)"
      (keydown)="walk($event)"
    >
      <div class="editor">
        <input #find aria-label="Find" placeholder="Type to search" [value]="part()" (input)="part.set(find.value)" />
      </div>
      @for (entry of found(); track entry.value) {
        <label>
          <input
            #tick
            type="checkbox"
            [checked]="ticked().includes(entry.value)"
            (change)="toggle(entry.value, tick.checked)"
          />
          {{ entry.name }}
        </label>
      } @empty {
        <p>No Records Found</p>
      }
    </div>
  `,
  styleUrl: './ticks.css',
  host: { class: 'editor' },
})
export class Ticks {
  protected readonly fieldBox = inject(FieldBox);
  private readonly input = viewChild.required<ElementRef<HTMLElement>>('box');
  private readonly list = viewChild.required<ElementRef<HTMLElement>>('list');
  readonly field = input.required<Field>();
  readonly record = input.required<Data>();
  readonly locked = input(false);
  readonly id = input('');

  protected readonly open = signal(false);
  protected readonly part = signal('');
  protected readonly ticked = computed(() => (this.fieldBox.value() ?? []) as unknown[]);
  private readonly entries = computed(() => this.fieldBox.entries().filter(({ value }) => value));
  protected readonly found = computed(() => {
    const part = this.part().trim().toLowerCase();
    return this.entries().filter(({ name }) => String(name).toLowerCase().includes(part));
  });
  protected readonly names = computed(() =>
    this.entries()
      .filter(({ value }) => this.ticked().includes(value))
      .map(({ name }) => name)
      .join(', '),
  );

  protected toggle(value: unknown, on: boolean): void {
    const others = this.ticked().filter((id) => id !== value);
    void this.fieldBox.put(on ? [...others, value] : others);
  }

  protected press(event: KeyboardEvent): void {
    if (event.ctrlKey || event.altKey || (event.key !== 'ArrowDown' && event.key.length > 1)) return;
    event.preventDefault();
    this.show(event.key.length === 1 ? event.key.trim() : '');
  }

  protected show(typed = ''): void {
    if (this.locked()) return;
    this.part.set(typed);
    this.list().nativeElement.showPopover();
  }

  protected place(event: Event): void {
    this.open.set((event as ToggleEvent).newState === 'open');
    const list = this.list().nativeElement;
    if (!this.open()) return;
    placeBeside(this.input().nativeElement, list);
    list.querySelector('input')!.focus();
  }

  /** The arrow keys walk through the list, Space ticks, Enter and Tab go back to the form. */
  protected walk(event: KeyboardEvent): void {
    const inputs = [...this.list().nativeElement.querySelectorAll('input')];
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (step) inputs[inputs.indexOf(event.target as HTMLInputElement) + step]?.focus();
    else if (event.key === 'Enter' || event.key === 'Tab' || event.key === 'Escape') {
      this.list().nativeElement.hidePopover();
      this.input().nativeElement.focus();
    } else return;
    event.preventDefault();
    event.stopPropagation();
  }
}
