import { Component, inject, viewChild } from '@angular/core';
import { Ask } from '../../../core/ask.ts';
import { VoucherService } from '../../../core/calls/voucher-service.ts';
import { Device } from '../../../core/session/device.ts';
import { sum, ZeroIfNull } from '../../../core/session/values.ts';
import type { Data } from '../../../kit/data.ts';
import { DIALOG, type DialogHandle } from '../../../kit/dialog/dialog.ts';
import { Messages } from '../../../kit/dialog/messages.ts';
import { type Column, leading } from '../../../kit/grid/column.ts';
import { EntryGrid } from '../../../kit/grid/entry-grid.ts';
import { Keys } from '../../../kit/keys.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import type { PendingAnswer, PendingQuestion } from '../engine/questions.ts';
import { tellUnread } from '../engine/unread.ts';
import { useNextCode } from '../page/scanned.ts';

/** The number of a document without the name of its series, for which phones have no room. */
const numberOf = ({ DocNo }: Data): string => String(DocNo ?? '').replace(/.* /, '');

/** Lines of the party's earlier documents that are still open: how much of each comes into this voucher. */
@Component({
  selector: 'app-pending-details',
  imports: [Commands, EntryGrid],
  template: `
    <kit-entry-grid
      label="Pending Details"
      [columns]="columns"
      [rows]="dialog.data.lines"
      [enter]="Proceed"
      (opened)="Proceed()"
    />
    <kit-commands [commands]="commands" />
  `,
  styleUrl: './dialog.css',
})
export class PendingDetailsDialog {
  protected readonly dialog = inject<DialogHandle<PendingQuestion, PendingAnswer>>(DIALOG);
  private readonly ask = inject(Ask);
  private readonly service = inject(VoucherService);
  private readonly messages = inject(Messages);
  private readonly phone = inject(Device).isPhone();
  private readonly grid = viewChild.required(EntryGrid);

  private readonly hasBatches = this.dialog.data.lines.some(({ BatchName }) => BatchName);
  /** A soap out of a box can come back by itself, or with all others. */
  private readonly hasUnits = new Set(this.dialog.data.lines.map(({ UnitName }) => UnitName)).size > 1;
  /** A product with its size, ring or number, where it has any. That comes first: it tells one piece from another. */
  private readonly inBrief = ({ ProductName, BatchName, UnitName }: Data): string =>
    [BatchName, ProductName, this.hasUnits && UnitName].filter(Boolean).join(', ');
  /** The same article came on several bills at one price: only their numbers say which of them was paid. */
  private readonly areAlike =
    new Set(this.dialog.data.lines.map((line) => `${this.inBrief(line)} ${line.Rate}`)).size <
    this.dialog.data.lines.length;
  /**
   * Phones have room for the product, and for how much of it is open and taken. Its batch, its price or its bill says which of
   * several lines it is.
   */
  private readonly all: Column[] = [
    { field: 'SNo', caption: 'SNo', kind: 'number', width: 44, shown: !this.phone },
    { field: 'DocNo', ...(this.phone ? { width: 76, text: numberOf } : { width: 130 }) },
    { field: 'VouDate', caption: 'Date', kind: 'date' },
    { field: 'ProductCode', width: 100 },
    { field: 'ProductName', width: this.phone ? 100 : 145, grows: true, ...(this.phone && { text: this.inBrief }) },
    {
      field: 'BatchName',
      caption: 'Batch No',
      width: 120,
      shown: !this.phone && this.hasBatches,
    },
    { field: 'UnitName', caption: 'Unit', width: 60 },
    { field: 'Rate', kind: 'amount', ...(this.phone && { width: 76 }) },
    { field: 'Qty', kind: 'quantity' },
    {
      ...{ field: 'Pending', kind: 'quantity', sum: true },
      ...(this.phone ? { caption: 'Balance', width: 66 } : { caption: 'Balance Qty', width: 80 }),
    },
    {
      field: 'ImportQty',
      ...(this.phone ? { caption: 'Adjusted', width: 72 } : { caption: 'Adjusted Qty', width: 88 }),
      kind: 'quantity',
      sum: true,
      editable: true,
      problem: ({ Pending }, quantity) =>
        ZeroIfNull(quantity) > ZeroIfNull(Pending) ? `No more than ${Pending} are open` : undefined,
    },
    { field: 'OD', caption: 'OD', kind: 'number', width: 50 },
  ];
  private readonly tellsApart = this.areAlike ? ['DocNo'] : this.hasBatches ? [] : ['Rate'];
  protected readonly columns = this.phone
    ? leading(this.all, 'ProductName', ...this.tellsApart, 'Pending', 'ImportQty')
    : this.all;
  protected readonly commands: Command[] = [
    {
      caption: 'Proceed',
      key: 'F10',
      disabled: () => this.dialog.data.locked,
      run: () => this.Proceed(),
    },
  ];

  constructor() {
    this.dialog.start = () => this.grid().focusCell(undefined, 'ImportQty');
    useNextCode(inject(Keys), () => this.leave());
  }

  /** The next article is scanned. An article that waits for its bill still needs it; what a party has open is only offered. */
  private leave(): unknown {
    const { lines, passed } = this.dialog.data;
    if (sum(lines, 'ImportQty')) return this.Proceed();
    if (!passed) return undefined;
    passed();
    return this.dialog.cancel();
  }

  protected readonly Proceed = async (): Promise<void> => {
    if (tellUnread(this.messages)) return;
    const { state, lines, rows } = this.dialog.data;
    const reply = await this.ask(this.service.PendingItemsValidateAndProceed(state, lines, rows));
    if (!reply) return;
    // Rows come at the price that was agreed, but the person may rather bill the other document by itself.
    const goesOn = !reply.Question || (await this.messages.confirm('Bill them together?', reply.Question));
    if (!goesOn) return;
    this.dialog.proceed({ rows: reply.BDCombo ?? rows, batches: reply.BatchCombo ?? [], state: reply.VVDTO });
  };
}
