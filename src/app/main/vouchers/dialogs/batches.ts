import { ApplicationRef, Component, computed, inject, viewChild } from '@angular/core';
import { BatchDTO } from '../../../core/records/masters.ts';
import { BVDTO } from '../../../core/records/voucher-dialogs.ts';
import { RoundValue, ZeroIfNull } from '../../../core/session/values.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { toDate } from '../../../kit/dates.ts';
import { DIALOG, type DialogHandle } from '../../../kit/dialog/dialog.ts';
import type { Group } from '../../../kit/form/field.ts';
import { Form } from '../../../kit/form/form.ts';
import { EntryGrid } from '../../../kit/grid/entry-grid.ts';
import { bare, copy, live } from '../../../kit/live.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import { type LineAnswer, LineReplay } from '../engine/line-replay.ts';
import { belongs, relink } from '../engine/splits.ts';
import type { VoucherFormEngine } from '../engine/voucher-form-engine.ts';
import { batchColumns } from './batch-columns.ts';

/** Ties an item row to batches of its product: those in stock when goods leave, new ones when they come in. */
@Component({
  selector: 'app-batch-inward',
  imports: [Commands, EntryGrid, Form],
  template: `
    <kit-form labels="beside" [groups]="figures" [record]="state.BVDTO" />
    @if (state.ShowGrid) {
      <kit-entry-grid
        label="Batches"
        [columns]="columns()"
        [rows]="state.BatchList"
        [state]="rowState"
        [enter]="enter"
        (entered)="SetSelectedRow($event)"
        (opened)="Proceed()"
      />
    }
    <kit-commands [commands]="commands" />
  `,
  styleUrl: './popup.css',
})
export class BatchInwardDialog {
  private readonly dialog = inject<DialogHandle<VoucherFormEngine, true>>(DIALOG);
  private readonly form = this.dialog.data;
  private readonly row = this.form.CurrentElement!;
  private readonly application = inject(ApplicationRef);
  private readonly grid = viewChild(EntryGrid);
  protected readonly state = live({
    BVDTO: BVDTO(),
    BatchList: this.form.BatchList.filter((batch) => belongs(batch, this.row)).map((batch): BatchDTO => ({
      ...copy(batch),
      BillingID: this.row.BillingID,
    })),
    ShowGrid: false,
  });
  private readonly replay = new LineReplay({
    calculate: (batch, code) => this.calculate(batch, code),
    copy,
    state: () => live({ busy: false }),
    answered: () => this.UpdateSummary(),
  });
  protected readonly rowState = (batch: Data) => this.replay.stateOf(batch);

  protected readonly figures: Group<BVDTO>[] = [
    {
      fields: [
        {
          path: 'TxtQtyText',
          caption: 'Qty',
          editor: 'number',
          shown: ({ LblQtyVisible }) => LblQtyVisible,
          commit: () => this.UpdateSummary(),
        },
        {
          path: 'TxtFreeText',
          caption: 'Free',
          editor: 'number',
          shown: ({ LblFreeVisible }) => LblFreeVisible,
          commit: () => this.UpdateSummary(),
        },
        {
          path: 'DiffQty',
          caption: 'UnAdj.Qty',
          editor: 'number',
          shown: ({ LblQtyVisible }) => LblQtyVisible,
          locked: () => true,
        },
        {
          path: 'DiffFree',
          caption: 'UnAdj.Free',
          editor: 'number',
          shown: ({ LblFreeVisible }) => LblFreeVisible,
          locked: () => true,
        },
      ],
    },
  ];
  protected readonly columns = computed(() => {
    const { BVDTO } = this.state;
    return batchColumns({
      form: this.form,
      state: BVDTO,
      quantitiesLocked: BVDTO.IsOutward && isOn(BVDTO.SingleEntryselectionForConsignment),
      remove: (row) => this.RemoveItem(row),
      changed: (row, field, value, code) => this.change(row, field, value, code),
    });
  });
  protected readonly commands: Command[] = [
    { caption: 'Proceed', key: 'F10', disabled: () => this.state.BVDTO.IsReadOnly, run: () => this.Proceed() },
  ];

  constructor() {
    void this.load();
  }

  private sum(field: 'Qty' | 'Free'): number {
    return RoundValue(
      this.state.BatchList.reduce((total, row) => total + ZeroIfNull(row[field]), 0),
      4,
    );
  }

  private async load(): Promise<void> {
    const { form, row, state } = this;
    // A quantity that was typed before, or ordered, has yet to be divided.
    const TxtQtyText = this.sum('Qty') || ZeroIfNull(row.Qty);
    Object.assign(state.BVDTO, { TxtQtyText, TxtFreeText: this.sum('Free') });
    const reply = await form.ask(form.service.LoadInitialBatchValues(form.VVDTO, state.BVDTO, state.BatchList, [row]));
    if (!reply) return;
    state.BVDTO = reply.BVDTO;
    state.BatchList = reply.BatchCombo ?? [];
    const single = isOn(form.VVDTO.IsPOSMode) && state.BatchList.length === 1;
    state.BatchList.forEach(ResetInvalidDate);
    if (!state.BatchList.length && !state.BVDTO.IsOutward) this.AddItem();
    state.BVDTO.WarehouseVisible = form.WarehouseList.length > 1 && !isOn(state.BVDTO.VoucherWiseWarehouseEnabled);
    this.UpdateSummary();
    state.ShowGrid = true;
    // The counter doesn't ask where there is nothing to choose.
    if (single) return this.Proceed();
    this.application.tick();
    this.grid()?.focusCell(undefined, state.BVDTO.IsOutward ? 'Qty' : 'BatchName');
  }

  private AddItem(): void {
    const { BatchList } = this.state;
    const { PackingID, MfrID } = this.form.VVDTO.PDto as Data;
    const SNo = Math.max(0, ...BatchList.map((row) => ZeroIfNull(row.SNo))) + 1;
    BatchList.push({ ...BatchDTO(), SNo, BillingID: this.row.BillingID, PackingID, MfrID });
  }

  protected SetSelectedRow(row: Data): void {
    this.state.BVDTO.CurrentIndex = bare(this.state.BatchList).indexOf(bare(row));
  }

  protected UpdateSummary(): void {
    const { BVDTO } = this.state;
    BVDTO.DiffQty = RoundValue(BVDTO.TxtQtyText - this.sum('Qty'), 4);
    BVDTO.DiffFree = RoundValue(BVDTO.TxtFreeText - this.sum('Free'), 4);
  }

  /** The server calculates the row from the typed cell on, while typing goes on. */
  private change(row: Data, field: string, value: unknown, code: number): void {
    const ProductID = field === 'BatchName' && this.row.ProductID;
    const typed = (target: Data) => {
      // A batch is never without its name again.
      if (field !== 'BatchName' || value) target[field] = value;
      if (ProductID) target.ProductID = ProductID;
    };
    void this.replay.edit(row, typed, code);
    if (ProductID && this.state.BatchList.every((batch) => batch.BatchName)) this.AddItem();
  }

  private calculate(batch: Data, CurrentCol: number): Promise<LineAnswer> {
    const { form, state } = this;
    const CurrentIndex = state.BatchList.findIndex((row) => row.SNo === batch.SNo);
    const codes = { ...bare(state.BVDTO), CurrentCol, CurrentIndex };
    const call = form.service.BatchCellValueChanged(form.VVDTO, codes, [batch]);
    return form.rows.answer(call, ({ BatchDTO }) => ResetInvalidDate(BatchDTO));
  }

  /** Enter ends the dialog, but not before a batch that was just named has its quantity. */
  protected readonly enter = (row: Data): unknown => {
    const begun = !this.state.BVDTO.IsOutward && row.BatchName && !row.Qty && !row.Free;
    return begun ? this.grid()?.focusCell(row, 'Qty') : this.Proceed();
  };

  private async RemoveItem(row: Data): Promise<void> {
    const { form, state } = this;
    if (!(await form.ask(form.service.DeleteBatchRow(form.VVDTO, state.BVDTO, [row])))) return;
    this.replay.forget(row);
    state.BatchList = state.BatchList.filter((batch) => bare(batch) !== bare(row));
    if (!state.BatchList.length) this.AddItem();
    this.UpdateSummary();
  }

  protected readonly Proceed = async (): Promise<void> => {
    const { form, state } = this;
    const { VVDTO, service } = form;
    if (form.busy.covered()) return;
    const [refused] = await form.busy.during(this.replay.settled());
    if (refused) {
      await form.messages.alert(`Row ${refused.SNo}: ${this.replay.stateOf(refused).refused}`);
      return this.grid()?.focusCell(refused, 'Qty');
    }
    relink(form.BatchList, this.row);
    const reply = await form.ask(service.BatchValidateAndProceed(VVDTO, state.BVDTO, form.BatchList, state.BatchList));
    if (!reply) return;
    const batches: Data[] = reply.BatchCombo ?? [];
    if (isOn(VVDTO.IsPOSMode)) {
      const [chosen] = batches;
      if (!chosen) return;
      const { BatchID, QueryWarehouseID: WarehouseID, BatchName: TxtProductCodeText } = chosen;
      Object.assign(VVDTO, { BatchID, WarehouseID, TxtProductCodeText });
    } else if (!(await this.fillRow(batches))) return;
    this.dialog.proceed(true);
  };

  /** The server makes the item row anew from its batches. The voucher changes only when it could. */
  private async fillRow(batches: Data[]): Promise<boolean> {
    const { form, row } = this;
    const { VVDTO, company, popups } = form;
    const { ProductType = '', BatchWeightRequired } = VVDTO.PDto;
    const actual = isOn(VVDTO.ActualQtyVisible);
    const weighed = isOn(company.IsJewel) || isOn(BatchWeightRequired);
    const asked: Data = {
      ...bare(row),
      Qty: actual ? VVDTO.BilledQty : 0,
      Free: 0,
      IsSaved: false,
      ...(actual && { ActualQty: 0 }),
      ...(weighed && { GrossWeight: 0, NetWeight: 0 }),
      ...((isOn(company.EnterCostBatchWise) || form.behaviour === 1) && { MRP: 0, SalesRate: 0 }),
      ...((popups.IsPCsAndWeightColumnVisibleInBatchPopup(ProductType) || ProductType === 'METAL SHEET') && {
        Nos: 0,
        GrossWeight: 0,
      }),
    };
    const ordered = ['Sale Order', 'Purchase Order'].includes(VVDTO.ImportVoucherType);
    Object.assign(VVDTO, {
      OldMRP: popups.IsProductTrackable(ProductType) ? 0 : row.MRP,
      OldSRate: row.SalesRate,
      DontUpdateRates: !isOn(company.ApplyRatesFromProductMaster) || ordered,
    });
    const reply = await form.ask(form.service.BatchAfterUpdateBehaviourWise([asked], batches, VVDTO));
    if (!reply) return false;
    form.BatchList = batches;
    Object.assign(row, asked, bare(reply.BDDTO));
    form.totals.BillingSummary();
    return true;
  }
}

/** The server writes an empty date as year 1. */
function ResetInvalidDate(row: Data): Data {
  for (const field of ['MfgDate', 'Expiry']) if (!toDate(row[field])) row[field] = null;
  return row;
}
