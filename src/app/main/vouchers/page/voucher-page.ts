import { ApplicationRef, Component, computed, ElementRef, inject, viewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { Data } from '../../../kit/data.ts';
import { editable, enterEditor } from '../../../kit/form/form.ts';
import { EntryGrid } from '../../../kit/grid/entry-grid.ts';
import { ReportGrid } from '../../../kit/grid/report-grid.ts';
import { bare } from '../../../kit/live.ts';
import { Commands } from '../../../kit/page/commands.ts';
import { stopBeside } from '../../../kit/type-again.ts';
import type { HoldsWork } from '../../../shared/holds-work.ts';
import { HeadTitleComponent } from '../../../shared/head-title.ts';
import { commandsOf } from './commands.ts';
import type { Pane, VoucherLayout } from './layout.ts';
import { startVoucher } from './start.ts';
import { VoucherPane } from './voucher-pane.ts';

/** Draws every voucher screen from its layout, which comes with the route. */
@Component({
  selector: 'app-voucher-page',
  imports: [Commands, EntryGrid, HeadTitleComponent, ReportGrid, VoucherPane],
  templateUrl: './voucher-page.html',
  styleUrl: './voucher-page.css',
  host: {
    class: 'fits',
    '[class.large]': 'layout.large',
    '(window:beforeunload)': 'VForm.isUnsaved() && $event.preventDefault()',
  },
})
export class VoucherPage implements HoldsWork {
  private readonly application = inject(ApplicationRef);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly grid = viewChild<EntryGrid>('rows');
  protected readonly layout: VoucherLayout = inject(ActivatedRoute).snapshot.data.layout;
  protected readonly VForm = startVoucher(this.layout);

  /** Customers see the rows and what stands below them. */
  protected readonly top = computed(() => (this.VForm.app.IsAccountLogin ? [] : this.shown(this.layout.top)));
  protected readonly side = computed(() => (this.VForm.app.IsAccountLogin ? [] : this.shown(this.layout.side)));
  protected readonly foot = computed(() => this.shown(this.layout.foot));
  protected readonly columns = this.layout.rows?.columns(this.VForm) ?? [];
  protected readonly listColumns = this.layout.list?.columns(this.VForm) ?? [];
  protected readonly listed = computed(() => bare(this.layout.list?.rows(this.VForm) ?? []));
  protected readonly commands = commandsOf(this.VForm, this.layout.commands);

  constructor() {
    this.VForm.toFirstEditor = () => this.toFirstEditor();
    this.VForm.toRow = (row, field) => this.grid()?.focusCell(row, field);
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

  /** Where an empty voucher begins. */
  private toFirstEditor(): void {
    this.application.tick();
    const { home = [] } = this.layout;
    const editors = [...this.element.querySelectorAll<HTMLElement>(`app-voucher-pane ${editable}`)];
    const named = home.map((path) => editors.find((editor) => editor.getAttribute('name') === path));
    const first = named.find((editor) => editor?.checkVisibility());
    if (first) first.focus();
    else if (this.grid()) this.grid()!.focusCell();
    else editors[0]?.focus();
  }

  /** Enter has reached the end of a pane or of the rows: the next pane follows, and at last the first command. */
  protected goOn(event?: Event): void {
    // Else the same key would press the button that it has reached.
    event?.preventDefault();
    const from = document.activeElement!;
    const next = stopBeside(from.closest('kit-form, kit-entry-grid') ?? from, 'after');
    if (next?.closest('kit-entry-grid.rows')) this.grid()!.focusCell();
    else if (next) enterEditor(next);
  }
}
