import { ApplicationRef, DOCUMENT, ElementRef, inject } from '@angular/core';
import { Device } from '../../core/session/device.ts';
import type { Data } from '../../kit/data.ts';
import { editable, enterEditor, enterInHand, goToUnread } from '../../kit/form/form.ts';
import type { EntryGrid } from '../../kit/grid/entry-grid.ts';
import { bare } from '../../kit/live.ts';
import type { Pane } from './record-kind.ts';
import type { RecordScreen } from './record-screen.ts';

const firstEditor = `kit-form ${editable}`;
const firstCell = 'kit-entry-row input:enabled';

/** Leads the cursor over the screen of a record: to its fields, from tab to tab, and into the rows of its tables. */
export class RecordCursor {
  private readonly application = inject(ApplicationRef);
  private readonly device = inject(Device);
  private readonly document = inject(DOCUMENT);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly screen: RecordScreen;

  constructor(screen: RecordScreen) {
    this.screen = screen;
  }

  /** Whether it is on this screen. The button that was pressed may be gone, and the cursor with it. */
  isHere(): boolean {
    this.application.tick();
    return this.element.contains(this.document.activeElement);
  }

  /** The record can be changed from now on: the cursor stays in its editor, if it has one, and what is typed there is meant anew. */
  begin(): void {
    this.application.tick();
    if (!enterInHand(this.element)) this.goTo();
  }

  /** Brings the tab of a field to the front and goes into the field; without a path into the first editor. */
  goTo(path?: string): void {
    const { screen } = this;
    const holds = ({ groups = [] }: Pane) => groups.some(({ fields }) => fields.some((field) => field.path === path));
    screen.tab = screen.tabs.find(holds)?.title ?? screen.tab;
    if (path) this.focus(`[name="${path}"]`);
    // On a phone the keyboard would cover half of an empty screen, which is shown from its top.
    else if (this.device.isPhone()) this.element.querySelector('kit-field')?.scrollIntoView({ block: 'center' });
    else if (!this.focus(firstEditor)) this.focus(firstCell);
  }

  /** Goes into a tab; false when there is nothing to be done in it. */
  goToTab(title: string): boolean {
    return this.open(title) && this.focus(`[role=tabpanel] :is(${firstEditor}, ${firstCell}, button:enabled)`);
  }

  /** Goes into a row of a tab's table, which may have been added just now. */
  goToRow(title: string, row: Data, field?: string): void {
    if (!this.open(title)) return;
    this.application.tick();
    this.goToCell(row, field);
  }

  /** Goes into a cell of the row's table, as from a product just chosen to its quantity. */
  goToCell(row: Data, field?: string): void {
    const holds = (table: EntryGrid) => table.rows().some((other) => bare(other) === bare(row));
    [...this.screen.tables].find(holds)?.focusCell(row, field);
  }

  /** Enter in the last editor of a pane leads to the next pane, the next tab, and at last to the first command. */
  goOn(event?: Event): void {
    // The key would go on to open the list of the next editor.
    event?.preventDefault();
    if (this.isUnread()) return;
    const { tab, tabs } = this.screen;
    const from = (event?.target ?? this.document.activeElement) as HTMLElement;
    const later = from.closest('[role=tabpanel]') ? tabs.slice(tabs.findIndex(({ title }) => title === tab) + 1) : [];
    if (later.some(({ title }) => this.goToTab(title))) return;
    this.screen.tab = tab;
    // A table is entered by its first cell.
    const stops = [...this.element.querySelectorAll<HTMLElement>(`${firstEditor}, kit-entry-grid`)];
    const next = stops
      .slice(stops.findIndex((stop) => stop.contains(from)) + 1)
      .map((stop) => (stop.matches('kit-entry-grid') ? stop.querySelector<HTMLElement>(firstCell) : stop))
      .find((stop) => !!stop);
    if (next && !later.length) enterEditor(next);
    else this.focus('app-record-page > kit-commands button');
  }

  /** Brings a tab to the front, unless a text in the last one has to be put right first. */
  open(title: string): boolean {
    if (this.isUnread()) return false;
    this.screen.tab = title;
    return true;
  }

  /** Goes to a typed text that could not be understood, if there is one. */
  isUnread(): boolean {
    // What the key has just taken over from its editor has to be on the page.
    this.application.tick();
    return !!goToUnread(this.document);
  }

  private focus(selector: string): boolean {
    this.application.tick();
    const editor = this.element.querySelector<HTMLElement>(selector);
    if (editor) enterEditor(editor);
    return !!editor;
  }
}
