import { Component, computed, ElementRef, inject, input, viewChild } from '@angular/core';
import { RptDTO } from '../core/records/report.ts';
import { type Data, read } from '../kit/data.ts';
import { Dialogs } from '../kit/dialog/dialogs.ts';
import type { Field } from '../kit/form/field.ts';
import { Icon } from '../kit/icon.ts';
import { bare } from '../kit/live.ts';
import { markClicked } from '../kit/mark-clicked.ts';
import { changesOf } from './dialogs/search-kinds.ts';
import { accountSearch, gridSearch, productSearch } from './dialogs/searches.ts';

/**
 * What a pick box looks for: opens a search for the name in the box, or for what was typed over it, and answers the choice,
 * undefined when none was made.
 */
type Pick = (dialogs: Dialogs, name: string, filter: Data, typed?: string) => Promise<Data | undefined>;

/** Kinds without a search of their own are picked from the server's list. */
const fromList =
  (SearchListType: string): Pick =>
  (dialogs, name, filter, typed = name) =>
    dialogs.open(gridSearch, { typed, record: { ...RptDTO(), ...filter, SearchListType, SingleSelectionMode: true } });

const picks: Record<string, Pick> = {
  account: (dialogs, AccountName, filter, typed) => dialogs.open(accountSearch, { ...filter, AccountName }, typed),
  product: (dialogs, ProductName, filter, typed) => dialogs.open(productSearch, { ...filter, ProductName }, typed),
};

/**
 * A box that shows the name of a chosen entry. Typing opens the search with what was typed; only a choice changes
 * anything, and Delete or Backspace take the entry out. The field's `commit` gets the choice, or undefined.
 */
@Component({
  selector: 'app-pick-box',
  imports: [Icon],
  template: `
    <input
      #box
      autocomplete="off"
      spellcheck="false"
      aria-haspopup="dialog"
      [id]="id()"
      [attr.name]="field().path"
      [attr.placeholder]="field().placeholder"
      [readOnly]="locked()"
      [value]="name()"
      (focus)="locked() || box.select()"
      (mouseup)="locked() || markClicked($event, box)"
      (click)="tap($event, box)"
      (dblclick)="search()"
      (keydown)="press($event)"
      (input)="hear($event)"
      (compositionend)="hear($event)"
    />
    @if (!locked()) {
      <button type="button" tabindex="-1" aria-label="Search" (click)="search()">
        <kit-icon name="search" />
      </button>
    }
  `,
  host: { class: 'editor', '[attr.data-name]': 'name()' },
  styleUrl: './pick-box.css',
})
export class PickBox {
  private readonly dialogs = inject(Dialogs);
  private readonly box = viewChild.required<ElementRef<HTMLInputElement>>('box');
  readonly field = input.required<Field>();
  readonly record = input.required<Data>();
  readonly locked = input(false);
  readonly id = input('');
  protected readonly name = computed(() => String(read(this.record(), this.field().path) ?? ''));
  protected readonly markClicked = markClicked;

  protected press(event: KeyboardEvent): void {
    if (this.locked() || event.ctrlKey || event.altKey || event.metaKey) return;
    if (event.key.length === 1) {
      event.preventDefault();
      void this.search(event.key);
    } else if ((event.key === 'Delete' || event.key === 'Backspace') && this.name()) {
      event.preventDefault();
      this.clear();
    }
  }

  /** Text that comes without keys: a script that is typed by its sounds, an on-screen keyboard, dictation, a paste. */
  protected hear(event: Event): void {
    const box = this.box().nativeElement;
    // Half a letter is no text yet.
    if ((event as InputEvent).isComposing || box.value === this.name()) return;
    const typed = box.value.trimStart();
    box.value = this.name();
    if (typed) void this.search(typed);
    else this.clear();
  }

  /** A finger opens the search with one tap. */
  protected tap(event: MouseEvent & { pointerType?: string }, box: HTMLInputElement): void {
    if (this.locked()) return;
    if (event.pointerType === 'touch') void this.search();
    else markClicked(event, box);
  }

  private clear(): void {
    if (this.field().several) Object.assign(this.record(), changesOf(this.kind(), this.asked(), []));
    this.field().commit?.(this.record(), undefined);
  }

  /** What is in the record, over all fields that a choice can be kept in: a record has some of them only once they are filled. */
  private asked(): RptDTO {
    return { ...RptDTO(), ...bare(this.record()) };
  }

  private kind(): string {
    const { kind = '' } = this.field();
    return typeof kind === 'function' ? kind(this.record()) : kind;
  }

  /** Without a typed text it begins with the name that stands in the box. */
  protected async search(typed?: string): Promise<void> {
    const { several, filter, commit, searched } = this.field();
    const kind = this.kind();
    if (several) {
      const record = { ...this.asked(), SearchListType: kind, SingleSelectionMode: false };
      // The box shows all chosen names; only what was typed now is something to look for.
      const choice = await this.dialogs.open(gridSearch, { record, typed });
      if (!choice) return;
      Object.assign(this.record(), choice.changes);
      await commit?.(this.record(), choice);
      return;
    }
    const name = typed === undefined ? this.name() : '';
    const choice = await (picks[kind] ?? fromList(kind))(this.dialogs, name, filter?.(this.record()) ?? {}, typed);
    if (choice) await commit?.(this.record(), choice);
    // Whoever has gone elsewhere in the meantime stays there.
    const isHere = [this.box().nativeElement, document.body].includes(document.activeElement as HTMLElement);
    if (isHere) searched?.(this.record());
  }
}
