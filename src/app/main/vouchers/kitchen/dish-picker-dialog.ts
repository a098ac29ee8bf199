/*
 * Lets a person choose a product group and tick dishes in it, then answers the dialog with the
 * ticked ones as ticket lines. The product list is loaded once on opening; groups and visible rows
 * are computed from it, so typing or changing the group needs no further call. The signal `group`
 * decides which view is drawn: the group buttons while it is undefined, otherwise the search box,
 * grid and commands. Entering a group resets text and ticks, so an answer holds dishes from one
 * group.
 */
import { ApplicationRef, Component, computed, ElementRef, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { Ask } from '../../../core/ask.ts';
import { MasterService } from '../../../core/calls/master-service.ts';
import { RptDTO } from '../../../core/records/report.ts';
import { Device } from '../../../core/session/device.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import type { Data } from '../../../kit/data.ts';
import { DIALOG, type DialogHandle } from '../../../kit/dialog/dialog.ts';
import type { Column } from '../../../kit/grid/column.ts';
import { ReportGrid } from '../../../kit/grid/report-grid.ts';
import { useKeys } from '../../../kit/keys.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import type { TicketLine } from './ticket-line.ts';

/** Adds dishes to a kitchen ticket: first their group, then as many of it as are ordered. */
@Component({
  selector: 'app-product-search',
  imports: [Commands, ReportGrid],
  template: `
    @if (group() === undefined) {
      <div class="groups">
        @for (name of productGroups(); track name) {
          <button type="button" class="button" (click)="showProductList(name)">{{ name }}</button>
        }
      </div>
    } @else {
      <div class="editor">
        <input
          #box
          type="search"
          placeholder="SearchHere"
          aria-label="SearchHere"
          autocomplete="off"
          (input)="text.set(box.value)"
          (keydown.arrowdown)="grid.focus()"
        />
      </div>
      <kit-report-grid
        #grid
        label="Products"
        [columns]="columns"
        [rows]="found()"
        [ticks]="true"
        [(ticked)]="selection"
        [filtered]="false"
        [listed]="false"
        (picked)="toggle($event)"
      />
      <kit-commands [commands]="commands" />
    }
  `,
  styleUrl: './dish-picker.css',
})
export class KotProductPickerDialog {
  private readonly dialog = inject<DialogHandle<undefined, TicketLine[]>>(DIALOG);
  private readonly ask = inject(Ask);
  private readonly masters = inject(MasterService);
  private readonly application = inject(ApplicationRef);
  private readonly device = inject(Device);
  private readonly box = viewChild<ElementRef<HTMLElement>>('box');
  private readonly products = signal<readonly Data[]>([]);
  /**
   * A Set keeps the order of first appearance, so rows of the groups B, A, B give the buttons B,
   * A.
   */
  protected readonly productGroups = computed(() => [...new Set(this.products().map(({ GroupName }) => GroupName))]);

  protected readonly group = signal<string | undefined>(undefined);
  protected readonly text = signal('');
  /**
   * Holds the row objects themselves, in the order of ticking. The grid is bound to it both ways
   * and may set it too.
   */
  protected readonly selection = signal<readonly Data[]>([]);
  private readonly productListByGroup = computed(() =>
    this.products().filter(({ GroupName }) => GroupName === this.group()),
  );
  /**
   * Blank text matches all rows of the group, as every string includes ''. Typing ' Tea ' looks
   * for 'tea' and finds 'Iced Tea'. This narrows the rows on show but leaves `selection` alone, so
   * a ticked dish that is filtered out is still answered.
   */
  protected readonly found = computed(() => {
    const part = this.text().trim().toLowerCase();
    return this.productListByGroup().filter(({ ProductName }) => String(ProductName).toLowerCase().includes(part));
  });

  protected readonly columns: Column[] = [
    { field: 'ProductName', caption: 'Product' },
    { field: 'SalesRate', caption: 'Rate', kind: 'number', width: 80 },
  ];
  protected readonly commands: Command[] = [
    { caption: 'Select', key: 'F5', look: 'next', run: () => this.selectProduct() },
    { caption: 'Cancel', key: 'Escape', run: () => this.goBack() },
  ];

  constructor() {
    // Among the groups there is nothing to select yet, and the browser would load the page anew.
    useKeys({ F5: () => undefined });
    // The ticket can be used and left meanwhile.
    inject(Router)
      .events.pipe(takeUntilDestroyed())
      .subscribe((event) => event instanceof NavigationEnd && this.dialog.cancel());
    // An answer without a list closes the dialog. An empty list is truthy, so then the dialog
    // stays open without group buttons.
    void this.ask(this.masters.getProductList(RptDTO()), { needed: true }).then((products) =>
      products ? this.products.set(products) : this.dialog.cancel(),
    );
  }

  protected showProductList(group: string): void {
    // Ticks from a group visited before would otherwise be answered along with those of this one.
    this.selection.set([]);
    // The input is drawn anew and empty for each visit to a group, while this signal outlives it.
    // Without the reset, old text would go on filtering under an empty box.
    this.text.set('');
    this.group.set(group);
    this.dialog.title('Select Products');
    // Elsewhere a keyboard would cover the dishes.
    if (!this.device.isDesktop()) return;
    // The input exists only once the view for a chosen group is drawn. Drawing it right now lets
    // `box()` find it on the next line.
    this.application.tick();
    this.box()?.nativeElement.focus();
  }

  /**
   * Returns to the groups and leaves the dialog open. Ticks and text may stay, since
   * `showProductList` clears them on the way back in.
   */
  private goBack(): void {
    this.group.set(undefined);
    this.dialog.title('Select Group');
  }

  /**
   * Compares by object identity, so the row must be the very object from the list. A new array is
   * set each time because a signal doesn't notice changes within the old one. A dish that is
   * unticked and ticked again moves to the end.
   */
  protected toggle(row: Data): void {
    this.selection.update((rows) => (rows.includes(row) ? rows.filter((other) => other !== row) : [...rows, row]));
  }

  private selectProduct(): void {
    // Makes a fresh object per dish, so the ticket can change `Qty` without touching the product
    // row. With nothing ticked the answer is an empty list, not a cancellation.
    const line = ({ ProductID, ProductName, SalesRate }: Data): TicketLine => ({
      ProductID,
      ProductName,
      Qty: 1,
      Rate: ZeroIfNull(SalesRate),
    });
    this.dialog.proceed(this.selection().map(line));
  }
}
