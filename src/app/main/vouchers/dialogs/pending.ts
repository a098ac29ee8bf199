import { Component, inject, viewChild } from '@angular/core';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { DIALOG, type DialogHandle } from '../../../kit/dialog/dialog.ts';
import { type Column, leading } from '../../../kit/grid/column.ts';
import { EntryGrid } from '../../../kit/grid/entry-grid.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import type { VoucherFormEngine } from '../engine/voucher-form-engine.ts';

/** Lines of the party's earlier documents that are still open: how much of each comes into this voucher. */
@Component({
  selector: 'app-pending-details',
  imports: [Commands, EntryGrid],
  template: `
    <kit-entry-grid
      label="Pending Details"
      [columns]="columns"
      [rows]="form.PendingItemList"
      [enter]="Proceed"
      (opened)="Proceed()"
    />
    <kit-commands [commands]="commands" />
  `,
  styleUrl: './popup.css',
})
export class PendingDetailsDialog {
  private readonly dialog = inject<DialogHandle<VoucherFormEngine, true>>(DIALOG);
  private readonly grid = viewChild.required(EntryGrid);
  protected readonly form = this.dialog.data;

  private readonly all: Column[] = [
    { field: 'SNo', caption: 'SNo', kind: 'number', width: 44, shown: !this.form.device.isPhone() },
    { field: 'DocNo', width: 130 },
    { field: 'VouDate', caption: 'Date', kind: 'date' },
    { field: 'ProductCode', width: 100 },
    { field: 'ProductName' },
    { field: 'Rate', kind: 'amount' },
    { field: 'Qty', kind: 'quantity' },
    { field: 'Pending', caption: 'Balance Qty', kind: 'quantity', sum: true, width: 100 },
    {
      field: 'ImportQty',
      caption: 'Adjusted Qty',
      kind: 'quantity',
      sum: true,
      width: 100,
      editable: true,
      changed: (line, quantity) => (line.ImportQty = ZeroIfNull(quantity) > ZeroIfNull(line.Pending) ? 0 : quantity),
    },
    { field: 'OD', caption: 'OD', kind: 'number', width: 50 },
  ];
  protected readonly columns = this.form.device.isPhone() ? leading(this.all, 'ProductName', 'ImportQty') : this.all;
  protected readonly commands: Command[] = [
    {
      caption: 'Proceed',
      key: 'F10',
      disabled: () => this.form.isOnlyShown(),
      run: () => this.Proceed(),
    },
  ];

  constructor() {
    this.dialog.start = () => this.grid().focusCell(undefined, 'ImportQty');
  }

  protected readonly Proceed = async (): Promise<void> => {
    const { form } = this;
    const { service, VVDTO, PendingItemList, BDList } = form;
    const reply = await form.ask(service.PendingItemsValidateAndProceed(VVDTO, PendingItemList, BDList));
    if (!reply) return;
    if (reply.BDCombo) form.rows.replace(reply.BDCombo);
    this.dialog.proceed(true);
  };
}
