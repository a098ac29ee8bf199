import { NgComponentOutlet } from '@angular/common';
import {
  afterRenderEffect,
  Component,
  computed,
  effect,
  type ElementRef,
  input,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { type Data, isOffered, isOn, read, words, write } from '../data.ts';
import { dayText, toDate } from '../dates.ts';
import { Icon } from '../icon.ts';
import { markClicked } from '../mark-clicked.ts';
import { textEditors } from './editors.ts';
import type { Choices, Field } from './field.ts';

let count = 0;

/** One field: its caption, its editor, and what is wrong with it. It reports what the person did, on leaving the editor. */
@Component({
  selector: 'kit-field',
  imports: [Icon, NgComponentOutlet],
  templateUrl: './field-box.html',
  styleUrl: './field-box.css',
  host: {
    '[class.wrong]': 'problem()',
    '[class.locked]': 'locked()',
    '[class.flag]': "kind() === 'flag'",
    '[class.final]': "kind() === 'final'",
    '[class.paired]': 'field().second',
    '[class.passed]': 'field().passed',
    '[class.main]': 'field().main',
    '[class.bold]': 'field().bold',
  },
})
export class FieldBox {
  readonly field = input.required<Field>();
  readonly record = input.required<Data>();
  readonly lists = input<Data>({});
  readonly allLocked = input(false);

  protected readonly id = `field-${++count}`;
  /** The kind of editor; "" where a component is the editor. */
  protected readonly kind = computed(() => {
    const { editor = 'text' } = this.field();
    return typeof editor === 'string' ? editor : '';
  });
  protected readonly component = computed(() => {
    const { editor } = this.field();
    return typeof editor === 'string' ? undefined : editor;
  });
  protected readonly editor = computed(() => textEditors[this.kind()]);
  protected readonly caption = computed(() => {
    const { caption, path } = this.field();
    return (typeof caption === 'function' ? caption(this.record()) : caption) || words(path);
  });
  protected readonly locked = computed(
    () => this.allLocked() || !!this.editor()?.fixed || !!this.field().locked?.(this.record()),
  );
  readonly value = computed(() => read(this.record(), this.field().path));
  private readonly text = computed(
    () => this.field().text?.(this.record(), this.value()) ?? this.editor().text(this.value(), this.field()),
  );
  /** What stands in the box. While somebody is typing, no answer of the server changes it. */
  protected readonly shown = linkedSignal<{ text: string; typed: boolean }, string>({
    source: () => ({ text: this.text(), typed: this.typed() && !this.unread() }),
    computation: ({ text, typed }, before) => (typed && before ? before.value : text),
  });
  protected readonly isOn = isOn;

  private readonly box = viewChild<ElementRef<HTMLInputElement>>('box');
  private readonly left = signal(false);
  /** Why what was typed could not be taken over. */
  private readonly unread = signal<string | undefined>(undefined);
  private readonly typed = signal(false);
  protected readonly problem = computed(() =>
    this.left() && !this.locked() && !this.unread() ? this.field().problem?.(this.record()) : this.unread(),
  );

  /** The entries of the list as pairs, with one for "none" where rows have ids and none of them means that. */
  readonly entries = computed(() => {
    const { list: given = [] } = this.field();
    const list = typeof given === 'function' ? given(this.record()) : given;
    if (!('from' in list)) return list.map((text) => ({ value: text as unknown, name: text }));
    const { id, name, always } = list;
    const all = this.rows(list);
    if (!id || !name) return all.map((text) => ({ value: text as unknown, name: String(text) }));
    const rows = all.filter((row) => isOffered(row) || this.isValue(row[id]));
    const none = typeof rows[0]?.[id] === 'string' ? '' : 0;
    const entries = rows.map((row) => ({ value: row[id] as unknown, name: row[name] as string }));
    return always || entries.some(({ value }) => value === none) ? entries : [{ value: none, name: '' }, ...entries];
  });
  /** Which entry the value names. */
  protected readonly chosen = computed(() => this.entries().findIndex((entry) => this.isValue(entry.value)));
  protected readonly inputs = computed(() => ({
    field: this.field(),
    record: this.record(),
    locked: this.locked(),
    id: this.id,
  }));

  constructor() {
    // Another record in the same boxes: what could not be understood was said of the last one.
    effect(() => {
      this.record();
      untracked(() => this.begin());
    });
    effect(() => {
      this.value();
      untracked(() => this.unread() && this.begin());
    });
    // What is typed replaces the figure in hand, also when an answer has just written another one there.
    afterRenderEffect(() => {
      if (!this.editor()?.keyboard) return;
      this.shown();
      const box = untracked(this.box)?.nativeElement;
      if (box?.matches(':focus') && !untracked(this.typed)) box.select();
    });
  }

  /** Whether this is the value; ids may come as numbers or as texts. */
  private isValue(id: unknown): boolean {
    const value = this.value() ?? '';
    return String(id) === String(value) || (id === 0 && value === '');
  }

  private begin(): void {
    this.left.set(false);
    this.unread.set(undefined);
    const box = this.box()?.nativeElement;
    if (this.typed() && box) box.value = this.text();
    this.typed.set(false);
  }

  private rows({ from }: Choices): readonly Data[] {
    return (
      (typeof from === 'string' ? this.lists()[from] : typeof from === 'function' ? from(this.record()) : from) ?? []
    );
  }

  protected type(): void {
    this.typed.set(true);
    this.unread.set(undefined);
  }

  /** A click into a figure selects it, so that what is typed then replaces it; once something is typed, it does not. */
  protected mark(event: MouseEvent, box: HTMLInputElement): void {
    if (this.editor().keyboard && !this.typed()) markClicked(event, box);
  }

  /** While somebody is typing, Enter begins a new line. From an empty last line it goes on to the next editor. */
  protected enter({ value, selectionStart }: HTMLTextAreaElement, event: Event): void {
    const isDone = selectionStart === value.length && /(^|\n)$/.test(value);
    if (this.typed() && !isDone) event.stopPropagation();
  }

  /** Takes over what was typed; a text that can't be understood stays in its box, with the reason below. */
  protected commit(box: HTMLInputElement | HTMLTextAreaElement): void {
    this.left.set(true);
    if (!this.typed()) return;
    const record = this.record();
    const { value: read, complaint } = this.editor();
    const value = read(box.value, this.field(), record);
    this.unread.set(value === undefined ? complaint : this.field().refused?.(record, value));
    if (this.unread()) return;
    this.typed.set(false);
    void this.put(value);
    // Angular skips a text that it wrote last, so "5" for 5.00 would stay.
    box.value = this.text();
  }

  protected choose(index: number): void {
    this.left.set(true);
    // A value that the list does not offer stands behind its entries, and nobody has chosen that.
    const entry = this.entries()[index];
    if (entry && index !== this.chosen()) void this.put(entry.value);
  }

  /** Stores a value that the person chose. The one before comes back when nothing could follow from it. */
  async put(value: unknown): Promise<void> {
    const { path, commit } = this.field();
    const record = this.record();
    const before = read(record, path);
    write(record, path, value);
    if ((await commit?.(record, value, before)) === false) write(record, path, before);
  }

  protected pickDay(day: HTMLInputElement, box: HTMLInputElement): void {
    box.value = dayText(day.value);
    this.type();
    this.commit(box);
    box.focus();
  }

  /** The day in the form that the browser's own calendar reads. */
  protected readonly isoDay = computed(() => {
    const date = toDate(this.value());
    return date ? dayText(date).split('/').reverse().join('-') : '';
  });
}
