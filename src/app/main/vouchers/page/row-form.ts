import { afterEveryRender, ApplicationRef, Component, DestroyRef, ElementRef, inject } from '@angular/core';
import type { Data } from '../../../kit/data.ts';
import { DIALOG, type DialogHandle } from '../../../kit/dialog/dialog.ts';
import type { Field, Group } from '../../../kit/form/field.ts';
import { editable, enterEditor, Form } from '../../../kit/form/form.ts';
import { alignOf, aloneText, captionOf, isShown, lookupOf, valueIn } from '../../../kit/grid/cell-text.ts';
import type { Column } from '../../../kit/grid/column.ts';
import { columnIn, putInto, type Use, useOf } from '../../../kit/grid/entry-cell.ts';
import { Icon } from '../../../kit/icon.ts';
import { bare } from '../../../kit/live.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import { stopBeside } from '../../../kit/type-again.ts';
import { joinRow } from '../engine/row-kind.ts';
import { tellUnread } from '../engine/unread.ts';
import { OpensBox } from './opens-box.ts';
import type { RowQuestion } from './row-dialog.ts';
import { fillWithCode, useNextCode } from './scanned.ts';

/** What most rows are opened for. */
const quantities: readonly string[] = ['Qty', 'CountedQty'];

const uses: readonly Use[] = ['text', 'typed', 'opens', 'flag'];

/** What a cell of a table becomes in a form. */
function editorOf(column: Column, use: Use): Field['editor'] {
  const { kind = 'text', lookup } = column;
  if (use === 'opens') return OpensBox;
  if (use === 'flag') return 'flag';
  if (use === 'text') return alignOf(column) === 'right' ? 'figure' : 'shown';
  if (lookup) return lookupOf(column)?.free ? 'suggest' : 'select';
  return kind === 'amount' || kind === 'date' ? kind : kind === 'text' ? 'text' : 'number';
}

/**
 * A row of a voucher as a form made from its columns: what can be typed into a cell can be typed here, what opens
 * something opens it, and all else is read.
 */
@Component({
  selector: 'app-row-form',
  imports: [Commands, Form, Icon],
  template: `
    @if (form.rowKind.state?.(row)?.refused; as problem) {
      <p role="alert"><kit-icon name="error" />{{ problem }}</p>
    }
    <kit-form labels="beside" [groups]="groups" [record]="record" (past)="proceed($event)" />
    <kit-commands [commands]="commands" />
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: 10px;
      min-height: 100%;
      --label-width: 120px;
    }
    p {
      display: flex;
      align-items: center;
      gap: 6px;
      margin: 0;
      color: var(--bad);
      --icon: 18px;
    }
    /* Down to the edge of the dialog, so that no field shows below it. */
    kit-commands {
      position: sticky;
      bottom: -12px;
      margin: auto 0 -12px;
      padding-block: 8px 20px;
      background: var(--bg);
      --button-width: 148px;
    }
  `,
  host: { '(focusin)': 'remember($event)' },
})
export class RowForm {
  private readonly dialog = inject<DialogHandle<RowQuestion, true>>(DIALOG);
  private readonly application = inject(ApplicationRef);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  protected readonly form = this.dialog.data.form;
  protected readonly row = this.dialog.data.row;
  private readonly columns = this.dialog.data.rows.columns(this.form);

  /** Editors read and write the row through its columns, as cells do. */
  protected readonly record: Data = new Proxy(this.row, {
    get: (_, field) => this.valueOf(String(field)),
    set: (row, field, value) => {
      putInto(this.columnOf(String(field))!, row, value);
      return true;
    },
  });

  protected readonly groups: Group[] = [
    { columns: 1, fields: this.columns.flatMap((column) => uses.map((use) => this.fieldOf(column, use))) },
  ];
  /** The editor that had the cursor last. */
  private editor?: HTMLElement;
  protected readonly commands: Command[] = [
    { caption: 'Proceed', key: 'F10', last: true, shown: () => !this.form.isOnlyShown(), run: () => this.proceed() },
  ];

  constructor() {
    const { form, row, dialog } = this;
    const { toRow: before, pastQuantity } = form;
    // While the row is open here, whoever leads to it leads into this form.
    form.toRow = (other, field) => (bare(other) === bare(row) ? this.goTo(field) : before(other, field));
    form.pastQuantity = () => this.passQuantity();
    inject(DestroyRef).onDestroy(() => Object.assign(form, { toRow: before, pastQuantity }));
    useNextCode(
      form.keys,
      () => this.proceed(),
      (code) => this.takeCode(code),
    );
    dialog.start = () => this.begin();
    afterEveryRender(() => this.stay());
  }

  /** A new row begins with the search for what it is about. */
  private begin(): void {
    const { joins, field } = this.dialog.data;
    const opening = this.columns.map((column) => columnIn(column, this.row));
    const search = joins ? opening.find((column) => isShown(column) && this.useOf(column) === 'opens') : undefined;
    if (search) search.run!(this.row);
    else this.goTo(field);
  }

  /** A code that is scanned into an empty row says what it is about. */
  private takeCode(code: string): boolean {
    const { form, row } = this;
    if (!form.rowKind.isBlank(row) || form.counter.takesBack(row)) return false;
    void fillWithCode(form, code, undefined, () => row);
    return true;
  }

  private columnOf(field: string): Column | undefined {
    const column = this.columns.find((candidate) => candidate.field === field);
    return column && columnIn(column, this.row);
  }

  private useOf(column: Column): Use {
    return useOf(column, this.row, this.form.isOnlyShown());
  }

  private valueOf(field: string): unknown {
    const column = this.columnOf(field);
    if (!column) return undefined;
    const use = this.useOf(column);
    return use === 'text' || use === 'opens' ? aloneText(column, this.row) : valueIn(column, this.row);
  }

  /** Whether a cell can be typed into may change with every value: it has a field for each use, one of which is shown. */
  private fieldOf({ field }: Column, use: Use): Field {
    const column = () => this.columnOf(field)!;
    const { id = '', name = '' } = lookupOf(column()) ?? {};
    return {
      path: field,
      caption: () => captionOf(column()),
      editor: editorOf(column(), use),
      main: quantities.includes(field),
      refused: (_, value) => column().problem?.(this.row, value),
      list: { from: () => lookupOf(column())?.rows, id, name },
      shown: () => isShown(column()) && this.useOf(column()) === use,
      ...(use === 'opens' && { commit: (_: Data, typed?: string) => column().run!(this.row, typed) }),
    };
  }

  protected remember({ target }: FocusEvent): void {
    this.editor = target as HTMLElement;
  }

  /** A field can get another editor while somebody is in it: goods in batches have a question where others have a number. */
  private stay(): void {
    const { editor, element } = this;
    const { activeElement, body } = element.ownerDocument;
    if (!editor || editor.isConnected || activeElement !== body) return;
    const now = element.querySelector<HTMLElement>(`[name="${editor.getAttribute('name')}"]`);
    if (now) enterEditor(now);
  }

  /** Goes to a field; without one to the quantity, which people change most, else to the first that can be typed into. */
  private goTo(field?: string): void {
    this.application.tick();
    const find = (selector: string) => this.element.querySelector<HTMLElement>(selector);
    const editor = find((field ? [field] : quantities).map((name) => `[name="${name}"]`).join()) ?? find(editable);
    if (editor) enterEditor(editor);
  }

  private passQuantity(): void {
    const quantity = this.element.querySelector('[name="Qty"]');
    const next = quantity && stopBeside(quantity, 'after');
    if (next && this.element.contains(next)) enterEditor(next);
  }

  /** Closes the form. A new row joins the voucher only now, and not before it has what it needs. */
  protected async proceed(event?: Event): Promise<void> {
    event?.preventDefault();
    if (tellUnread(this.form.messages)) return;
    const { form, row } = this;
    const { rowKind, messages } = form;
    const complaint = rowKind.complaint?.(row);
    if (complaint) return messages.alert(complaint);
    if (this.dialog.data.joins) joinRow(rowKind, row);
    rowKind.sum();
    this.dialog.proceed(true);
    rowKind.entered?.(row);
  }
}
