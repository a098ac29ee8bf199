import { directionOf, kindOf } from '../../../core/constants/voucher-kinds.ts';
import { Component, inject, viewChild } from '@angular/core';
import { Ask } from '../../../core/ask.ts';
import { VoucherService } from '../../../core/calls/voucher-service.ts';
import { SLDTO } from '../../../core/records/voucher.ts';
import { RoundValue, sum, ZeroIfNull } from '../../../core/session/values.ts';
import { isOn } from '../../../kit/data.ts';
import { DIALOG, type DialogHandle } from '../../../kit/dialog/dialog.ts';
import { Messages } from '../../../kit/dialog/messages.ts';
import type { Field, Group } from '../../../kit/form/field.ts';
import { Form } from '../../../kit/form/form.ts';
import type { Column } from '../../../kit/grid/column.ts';
import { EntryGrid } from '../../../kit/grid/entry-grid.ts';
import { Keys } from '../../../kit/keys.ts';
import { copy, live } from '../../../kit/live.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import type { WarehousesQuestion } from '../engine/questions.ts';
import { tellUnread } from '../engine/unread.ts';
import { useNextCode } from '../page/scanned.ts';

const quantities = ['Qty', 'Free'] as const;
type Quantity = (typeof quantities)[number];

const total = (rows: readonly SLDTO[], field: Quantity) => RoundValue(sum(rows, field), 4);

/** Divides the quantity of an item row over the warehouses: out of those with stock, or into any. */
@Component({
  selector: 'app-warehouse-inward',
  imports: [Commands, EntryGrid, Form],
  template: `
    <kit-form labels="beside" [groups]="figures" [record]="state" (past)="toPlaces()" />
    <kit-entry-grid label="Warehouses" [columns]="columns" [rows]="state.rows" [more]="AddItem" (past)="goOn()" />
    <kit-commands [commands]="commands" />
  `,
  styleUrl: './dialog.css',
})
export class WarehouseInwardDialog {
  private readonly dialog = inject<DialogHandle<WarehousesQuestion, SLDTO[]>>(DIALOG);
  private readonly asked = this.dialog.data;
  private readonly ask = inject(Ask);
  private readonly service = inject(VoucherService);
  private readonly messages = inject(Messages);
  protected readonly grid = viewChild.required(EntryGrid);
  private readonly IsOutward = directionOf(kindOf(this.asked.state.VT)!, this.asked.row) === 1;
  private readonly open = !this.asked.locked;
  /** Somebody has said how much there is to divide. Until then it is what the rows hold. */
  private readonly known = { Qty: false, Free: false };
  protected readonly state = live({ Qty: 0, UnAdjQty: 0, Free: 0, UnAdjFree: 0, rows: copy(this.asked.splits) });
  /** An order can bring free pieces to a series that has none. */
  private readonly hasFree = isOn(this.asked.state.FreeVisible) || ZeroIfNull(this.asked.row.Free) > 0;

  protected readonly figures: Group[] = [{ columns: 2, fields: [...this.figure('Qty'), ...this.figure('Free')] }];
  protected readonly columns: Column<SLDTO>[] = [
    {
      field: 'WarehouseID',
      caption: 'Warehouse',
      editable: this.open && !this.IsOutward,
      lookup: { rows: this.asked.warehouses, id: 'WarehouseID', name: 'WarehouseName' },
    },
    { field: 'Stock', kind: 'quantity', width: 80, shown: this.IsOutward },
    this.quantity('Qty'),
    this.quantity('Free'),
  ];
  protected readonly commands: Command[] = [
    { caption: 'Proceed', key: 'F10', icon: 'done', disabled: () => !this.open, run: () => this.Proceed() },
  ];

  constructor() {
    // What is not divided to the end is asked again at the save.
    useNextCode(inject(Keys), () => (this.rest() ? this.dialog.cancel() : this.Proceed()));
    // A quantity that was typed before, or ordered, has yet to be divided.
    const { state } = this;
    const { row, counting } = this.asked;
    const isDivided = state.rows.length > 0;
    for (const field of quantities) state[field] = isDivided ? total(state.rows, field) : ZeroIfNull(row[field]);
    Object.assign(this.known, { Qty: state.Qty > 0 || this.IsOutward, Free: !isDivided && state.Free > 0 });
    this.CalculateBalance();
    this.AddItem();
    if (this.IsOutward) void this.load();
    // What comes in needs a place first; only a quantity that is being typed goes before.
    else if (this.open && !counting) this.dialog.start = () => this.grid().focusCell(undefined, 'WarehouseID');
  }

  /** How many there are, and how many of them have no place yet. */
  private figure(field: Quantity): Field[] {
    const shown = () => field === 'Qty' || this.hasFree;
    const typed = () => {
      this.known[field] = true;
      this.CalculateBalance();
      if (this.IsOutward) this.takeOut();
    };
    return [
      { path: field, editor: 'number', shown, locked: () => !this.open, commit: typed },
      { path: `UnAdj${field}`, caption: `UnAdj.${field}`, editor: 'number', shown, locked: () => true },
    ];
  }

  private quantity(field: Quantity): Column<SLDTO> {
    return {
      field,
      kind: 'quantity',
      sum: true,
      width: 80,
      editable: this.open,
      shown: field === 'Qty' || this.hasFree,
      changed: () => this.CalculateBalance(),
    };
  }

  private async load(): Promise<void> {
    const { asked, state } = this;
    const call = this.service.GetWarehouseDetails(asked.state, asked.row, state.rows);
    const reply = await this.ask(call, { needed: true });
    if (!reply) return this.dialog.cancel();
    const inRow = (pieces = 0) => pieces / (ZeroIfNull(asked.row.Conversion) || 1);
    state.rows = (reply.SLCombo ?? []).map((split: SLDTO) => ({
      ...split,
      Stock: RoundValue(ZeroIfNull(split.Stock) - inRow(asked.taken.get(ZeroIfNull(split.WarehouseID))), 4),
    }));
    this.takeOut();
  }

  /**
   * What is typed leaves from where most of the row's goods come from already, else from the usual place, else from the first
   * that has enough.
   */
  private takeOut(): void {
    const { rows, UnAdjQty, UnAdjFree } = this.state;
    const added = (split: SLDTO) => ({
      Qty: RoundValue(ZeroIfNull(split.Qty) + UnAdjQty, 4),
      Free: RoundValue(ZeroIfNull(split.Free) + UnAdjFree, 4),
    });
    const from = rows
      .toSorted((one, other) => ZeroIfNull(other.Qty) - ZeroIfNull(one.Qty))
      .find((split) => {
        const { Qty, Free } = added(split);
        return Qty >= 0 && Free >= 0 && Qty + Free <= ZeroIfNull(split.Stock);
      });
    if (!from) return;
    Object.assign(from, added(from));
    this.CalculateBalance();
  }

  /** At the counter nobody looks at the places of goods that are there. */
  protected toPlaces(): void {
    if (isOn(this.asked.state.IsPOSMode) && this.state.Qty && !this.rest()) void this.Proceed();
    else this.grid().focusCell(undefined, 'Qty');
  }

  /** Enter was pressed behind the last place. */
  protected goOn(): void {
    if (this.open && !this.rest()) void this.Proceed();
  }

  private CalculateBalance(): void {
    const { state } = this;
    for (const field of quantities) {
      if (!this.known[field]) state[field] = total(state.rows, field);
      state[`UnAdj${field}`] = RoundValue(state[field] - total(state.rows, field), 4);
    }
    if (state.Qty || state.Free) this.AddItem();
  }

  /** Whether some of the goods have no place yet, or too many have one. */
  private rest(): boolean {
    return this.state.UnAdjQty !== 0 || this.state.UnAdjFree !== 0;
  }

  /** Goods that come in get a further line once every line says where and how much. */
  protected readonly AddItem = (): void => {
    const { rows } = this.state;
    const complete = (split: SLDTO) => split.WarehouseID && (ZeroIfNull(split.Qty) || ZeroIfNull(split.Free));
    if (!this.IsOutward && rows.every(complete)) rows.push({ ...SLDTO(), BillingID: this.asked.row.BillingID });
  };

  private async Proceed(): Promise<void> {
    if (tellUnread(this.messages)) return;
    const { messages, state } = this;
    const splits = state.rows.filter((split) => ZeroIfNull(split.Qty) > 0 || ZeroIfNull(split.Free) > 0);
    if (state.UnAdjQty !== 0) return messages.alert('Invalid Qty');
    if (state.UnAdjFree !== 0) return messages.alert('The free pieces are not divided to the end.');
    if (splits.some((split) => !split.WarehouseID)) return messages.alert('Warehouse is required.');
    this.dialog.proceed(splits);
  }
}
