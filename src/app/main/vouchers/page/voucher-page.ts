import {
  ApplicationRef,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { Device } from '../../../core/session/device.ts';
import { sum } from '../../../core/session/values.ts';
import type { Data } from '../../../kit/data.ts';
import { Dialogs } from '../../../kit/dialog/dialogs.ts';
import { editable, enterEditor, enterInHand } from '../../../kit/form/form.ts';
import type { Column } from '../../../kit/grid/column.ts';
import { EntryGrid, type EnterKey } from '../../../kit/grid/entry-grid.ts';
import { ReportGrid } from '../../../kit/grid/report-grid.ts';
import { useScans } from '../../../kit/keys.ts';
import { bare, live } from '../../../kit/live.ts';
import { amountText } from '../../../kit/numbers.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import { Tabs } from '../../../kit/page/tabs.ts';
import { stopBeside } from '../../../kit/type-again.ts';
import { type HoldsWork, OpenRecords } from '../../../shared/holds-work.ts';
import { HeadTitleComponent } from '../../../shared/head-title.ts';
import { isUntouched } from '../engine/row-kind.ts';
import { BriefList } from './brief-list.ts';
import { commandsOf } from './commands.ts';
import { headerFields, wordForLeft } from './header-fields.ts';
import type { Pane, VoucherLayout } from './layout.ts';
import { inCurrency } from './in-currency.ts';
import { findProduct } from './choose-product.ts';
import { nameOf, rowDialog } from './row-dialog.ts';
import { startVoucher } from './start.ts';
import { VoucherPane } from './voucher-pane.ts';

/** How many buttons stand beside the amount on a phone. */
const room = 5;

/** What does not fit into a phone's bar goes into a menu: the first two stay, and those at the end. */
function fitting(commands: readonly Command[]): readonly Command[] {
  const shown = commands.filter((command) => !command.shown || command.shown());
  // Without their captions the two arrows have to point away from each other.
  const ends = shown.filter(({ last }) => last).reverse();
  const others = shown.filter(({ last }) => !last);
  if (shown.length <= room) return [...others, ...ends];
  const menu = others.slice(2).flatMap((command) => command.menu ?? command);
  return [...others.slice(0, 2), { caption: 'More', icon: 'options', menu }, ...ends];
}

/** What the rows of a list are worth together, for its heading. */
const worthTogether = (rows: readonly Data[]): string => {
  const worth = sum(rows, 'Amount');
  return worth ? amountText(worth) : '';
};

/** Draws every voucher screen from its layout, which comes with the route. */
@Component({
  selector: 'app-voucher-page',
  imports: [BriefList, Commands, EntryGrid, HeadTitleComponent, ReportGrid, Tabs, VoucherPane],
  templateUrl: './voucher-page.html',
  styleUrl: './voucher-page.css',
  host: {
    class: 'fits',
    '[class.large]': 'layout.large',
    '[class.cancelled]': 'VForm.isCancelled()',
    '[class.touch]': "layout.large === 'touch'",
    '[class.phone]': 'phone()',
  },
})
export class VoucherPage implements HoldsWork {
  private readonly application = inject(ApplicationRef);
  private readonly dialogs = inject(Dialogs);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly grid = viewChild<EntryGrid>('grid');
  protected readonly layout: VoucherLayout = inject(ActivatedRoute).snapshot.data.layout;
  protected readonly VForm = startVoucher(this.layout);

  /** Customers see the rows and what stands below them. */
  protected readonly top = computed(() => (this.VForm.app.IsAccountLogin ? [] : this.shown(this.layout.top)));
  protected readonly side = computed(() => (this.VForm.app.IsAccountLogin ? [] : this.shown(this.layout.side)));
  protected readonly foot = computed(() => this.shown(this.layout.foot));
  protected readonly columns: readonly Column[] = [
    // Rows of several lists stand below each other, each list under its name and worth.
    ...(this.VForm.rowKind.parts ? [{ field: 'ListName', group: 0, shown: false, figure: worthTogether }] : []),
    ...(this.layout.rows?.columns(this.VForm) ?? []),
  ];
  /** Whose paper it is, if it belongs to another place, and what is to be said of it besides. */
  protected readonly beside = computed(() => {
    const { WrittenAt, HText } = this.VForm.VVDTO;
    const said = this.layout.says?.(this.VForm);
    return [WrittenAt && `Of "${WrittenAt}"`, !this.VForm.isCancelled() && HText, said].filter(Boolean).join(' · ');
  });
  protected readonly listColumns = this.layout.list?.columns(this.VForm) ?? [];
  protected readonly listed = computed(() => bare(this.layout.list?.rows(this.VForm) ?? []));
  protected readonly commands = commandsOf(this.VForm, this.layout.commands);

  protected readonly phone = inject(Device).isPhone;
  protected readonly inCurrency = inCurrency;
  /** The bar of a phone tells it on the same terms as the pane of a desktop. */
  protected readonly wordForLeft = wordForLeft;
  protected readonly showsAmount = headerFields.amount.shown;
  protected readonly enter: EnterKey =
    this.layout.rows?.enter === 'home' ? () => this.toFirstEditor() : (this.layout.rows?.enter ?? 'along');
  protected readonly rowName = this.layout.rows && nameOf(this.layout.rows);
  /** A phone's list has no blank row to type into. */
  protected readonly entered = computed(() => {
    const { list, isBlank, parts } = this.VForm.rowKind;
    return list().filter((row) => !isBlank(row) && (!parts || row.ListName === this.part()));
  });

  /** Enter leaves the table from such a row. Where something stands, it goes on to the next cell. */
  protected readonly untouched = (row: Data) => isUntouched(this.VForm.rowKind, row);

  private readonly chosenPart = signal('');
  /** The list in hand, where the rows fall into several: the cursor's, and on phones the one that was chosen. */
  protected readonly part = computed(() => {
    const { row, rowKind } = this.VForm;
    return (this.phone() ? this.chosenPart() : row?.ListName) || rowKind.parts?.[0] || '';
  });
  protected readonly fewCommands = computed(() => fitting(this.commands));

  constructor() {
    inject(OpenRecords).add(this.VForm);
    this.VForm.toFirstEditor = () => this.toFirstEditor();
    this.VForm.toEditors = () => {
      // The button that was pressed may be gone, and the cursor with it.
      this.application.tick();
      if (!enterInHand(this.element) && !this.phone()) this.toFirstEditor();
    };
    const { scanned } = this.layout;
    // Customers order by name: the codes of the shop are not for them.
    if (scanned && !this.VForm.app.IsAccountLogin) useScans((code) => scanned(this.VForm, code, this.part()));
    // A phone that is turned may have room for the grid.
    effect(() => {
      this.VForm.HasRowGrid = !!this.layout.rows && !this.phone();
      if (!this.VForm.isOnlyShown()) untracked(() => this.VForm.offerRow());
    });
    this.VForm.isUnread = (row) => !!this.grid()?.isUnread(row);
    this.VForm.showRow = (row) => this.grid()?.show(row);
    this.VForm.pastQuantity = (row) => this.grid()?.goOn(row);
    this.VForm.toRow = (row, field) =>
      this.phone() ? void this.openRow(row, field) : this.grid()?.focusCell(row, field);
  }

  mayLeave(): Promise<boolean> {
    return this.VForm.mayLeave();
  }

  /** Shows a voucher of the list in place of the one on the screen. */
  protected async open({ VouID }: Data): Promise<void> {
    const { app, loading } = this.VForm;
    if (VouID > 0 && !app.IsAccountLogin && (await this.mayLeave())) await loading.FillDetails(VouID);
  }

  private shown(panes: readonly Pane[] = []): readonly Pane[] {
    return panes.filter(({ shown }) => !shown || shown(this.VForm));
  }

  /** Opens a row as a form; a new one where none is given. */
  protected async openRow(row?: Data, field?: string): Promise<void> {
    const { VForm: form, layout } = this;
    const opened = row ?? live(form.rowKind.make(this.part() || undefined));
    // What comes back brings its own row along.
    if (!row && form.counter.takesBack(opened)) return findProduct(form);
    await this.dialogs.open(rowDialog, { form, rows: layout.rows!, row: opened, joins: !row, field });
  }

  protected hasTable({ table }: Pane): boolean {
    return !!table && (!table.shown || !!table.shown(this.VForm));
  }

  /** Where an empty voucher begins. On a phone that is its top: with a cursor, the keyboard would cover half of it. */
  protected toFirstEditor(): void {
    this.chosenPart.set('');
    if (this.phone()) return this.element.scrollTo(0, 0);
    // What lies over the page keeps the cursor until it is closed.
    const { keys } = this.VForm;
    const over = keys.above(keys.page);
    if (over) return void over.closed.then(() => this.toFirstEditor());
    this.application.tick();
    const { home = [] } = this.layout;
    const editors = [...this.element.querySelectorAll<HTMLElement>(`app-voucher-pane ${editable}`)];
    const named = home.map((path) => editors.find((editor) => editor.getAttribute('name') === path));
    const first = named.find((editor) => editor?.checkVisibility());
    if (first) first.focus();
    else if (this.grid()) this.toFreeRow();
    else editors[0]?.focus();
  }

  /** Lists that come filled, such as opening balances, go on behind what stands there. */
  private toFreeRow(): void {
    const { list, isBlank } = this.VForm.rowKind;
    this.grid()!.focusCell(list().find(isBlank), this.layout.rows!.first);
  }

  /** Goes to where the next row of a list is typed. */
  protected toPart(part: string): void {
    this.chosenPart.set(part);
    const { list, isBlank } = this.VForm.rowKind;
    const rows = list().filter(({ ListName }) => ListName === part);
    const row = rows.find(isBlank) ?? rows[0];
    if (row) this.grid()?.focusCell(row, this.layout.rows!.first);
  }

  protected enterRow(row: Data): void {
    const { VForm } = this;
    const left = VForm.row;
    VForm.row = row;
    if (left) VForm.rowKind.left?.(left);
  }

  /** Enter was pressed behind the last row of a list: the next list follows. */
  protected pastRows(): void {
    const { parts = [] } = this.VForm.rowKind;
    const next = parts[parts.indexOf(this.part()) + 1];
    if (next) this.toPart(next);
    else this.goOn();
  }

  /** Enter has reached the end of a pane or of the rows: the next pane follows, and at last the first command. */
  protected goOn(event?: Event): void {
    // Else the same key would press the button that it has reached.
    event?.preventDefault();
    const from = document.activeElement!;
    let next = stopBeside(from.closest('kit-form, kit-entry-grid') ?? from, 'after');
    // Tab also leads to what can only be read, Enter does not.
    while (next?.matches('[readonly]:not(.open)')) next = stopBeside(next, 'after');
    if (next?.closest('kit-entry-grid.rows')) this.grid()!.focusCell();
    // Where the rows are the last thing on the page, the cursor stays in them: behind it come only passing notices.
    else if (next && this.element.contains(next)) enterEditor(next);
  }
}
