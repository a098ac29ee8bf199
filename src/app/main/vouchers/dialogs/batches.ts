import { ApplicationRef, Component, computed, ElementRef, inject, viewChild } from '@angular/core';
import { Ask } from '../../../core/ask.ts';
import { VoucherService } from '../../../core/calls/voucher-service.ts';
import { ProductTypes } from '../../../core/constants/vocabulary.ts';
import { gramsOf } from '../../../core/constants/weights.ts';
import { BatchDTO } from '../../../core/records/masters.ts';
import { BVDTO } from '../../../core/records/voucher-dialogs.ts';
import { AppService } from '../../../core/session/app-service.ts';
import { Device } from '../../../core/session/device.ts';
import { RoundValue, sum, ZeroIfNull } from '../../../core/session/values.ts';
import { Busy } from '../../../kit/busy.ts';
import { type Data, isOffered, isOn, words } from '../../../kit/data.ts';
import { toDate } from '../../../kit/dates.ts';
import { DIALOG, type DialogHandle } from '../../../kit/dialog/dialog.ts';
import { Messages } from '../../../kit/dialog/messages.ts';
import type { Group } from '../../../kit/form/field.ts';
import { enterEditor, Form } from '../../../kit/form/form.ts';
import type { Column } from '../../../kit/grid/column.ts';
import { EntryGrid } from '../../../kit/grid/entry-grid.ts';
import { Keys } from '../../../kit/keys.ts';
import { bare, copy, live } from '../../../kit/live.ts';
import type { Command } from '../../../kit/page/command.ts';
import { Commands } from '../../../kit/page/commands.ts';
import { askForLine, type LineAnswer, LineReplay } from '../engine/line-replay.ts';
import type { BatchesQuestion } from '../engine/questions.ts';
import { belongs } from '../engine/splits.ts';
import { tellUnread } from '../engine/unread.ts';
import { useNextCode } from '../page/scanned.ts';
import { batchColumns } from './batch-columns.ts';
import { unitOf } from './unit-of-batches.ts';
import { WhichPiece } from './which-piece.ts';

/** Ties an item row to batches of its product: those in stock when goods leave, new ones when they come in. */
@Component({
  selector: 'app-batch-inward',
  imports: [Commands, EntryGrid, Form],
  template: `
    <kit-form labels="beside" [groups]="figures" [record]="state.BVDTO" (past)="toBatches()" />
    @if (state.ShowGrid) {
      <kit-entry-grid
        label="Batches"
        [columns]="columns()"
        [rows]="state.BatchList"
        [state]="rowState"
        [enter]="enter"
        [blank]="isBlank"
        empty="No batch that can leave is in stock here."
        (entered)="SetSelectedRow($event)"
        (opened)="Proceed()"
      />
    }
    <kit-commands [commands]="commands" />
  `,
  styleUrl: './dialog.css',
})
export class BatchInwardDialog {
  private readonly dialog = inject<DialogHandle<BatchesQuestion, true>>(DIALOG);
  private readonly asked = this.dialog.data;
  private readonly row = this.asked.row;
  private readonly ask = inject(Ask);
  private readonly busy = inject(Busy);
  private readonly keys = inject(Keys);
  private readonly messages = inject(Messages);
  private readonly service = inject(VoucherService);
  private readonly phone = inject(Device).isPhone();
  private readonly company = inject(AppService).Company;
  private readonly application = inject(ApplicationRef);
  private readonly soldBy = isOn(this.company.IsJewel) && gramsOf(unitOf(this.asked)) ? unitOf(this.asked) : '';
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly grid = viewChild(EntryGrid);
  protected readonly state = live({
    BVDTO: { ...BVDTO(), IsPOSMode: !!this.asked.picks },
    BatchList: this.asked.batches
      .filter((batch) => belongs(batch, this.row))
      .map((batch): BatchDTO => ({
        ...copy(batch),
        BillingID: this.row.BillingID,
      })),
    ShowGrid: false,
  });
  private readonly replay = new LineReplay({
    calculate: (batch, code) => this.calculate(batch, code),
    copy,
    state: () => live({ busy: false }),
    answered: () => {
      this.UpdateSummary();
      // Goods of a matrix get their name from what was chosen.
      if (!isOn(this.state.BVDTO.BatchNameVisible)) this.grow();
    },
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
          commit: () => this.expect('Qty'),
        },
        {
          path: 'TxtFreeText',
          caption: 'Free',
          editor: 'number',
          shown: ({ LblFreeVisible }) => LblFreeVisible,
          commit: () => this.expect('Free'),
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
      lists: this.asked,
      phone: this.phone,
      company: this.company,
      state: BVDTO,
      quantitiesLocked: BVDTO.IsOutward && isOn(BVDTO.SingleEntryselectionForConsignment),
      byWeight: this.which.isByWeight(),
      soldBy: this.soldBy,
      remove: (row) => this.RemoveItem(row),
      changed: (row, field, value, code) => this.change(row, field, value, code),
    });
  });
  protected readonly commands: Command[] = [
    { caption: 'Proceed', key: 'F10', disabled: () => this.state.BVDTO.IsReadOnly, run: () => this.finish() },
  ];

  constructor() {
    useNextCode(
      this.keys,
      () => this.leave(),
      (code) => this.picked(code),
    );
    void this.load();
  }

  /** What somebody has typed or ordered has to be divided to the end. All else is as much as stands beside the batches. */
  private readonly expected = { Qty: false, Free: false };
  private readonly which = new WhichPiece(this.asked, { state: this.state, expected: this.expected });
  /** How many there were when the dialog was opened. */
  private begun = 0;

  private expect(field: 'Qty' | 'Free'): void {
    this.expected[field] = ZeroIfNull(this.state.BVDTO[`Txt${field}Text`]) > 0;
    this.UpdateSummary();
  }

  protected toBatches(): void {
    this.grid()?.focusCell(undefined, 'Qty');
  }

  private sum(field: 'Qty' | 'Free'): number {
    return RoundValue(sum(this.state.BatchList, field), 4);
  }

  private async load(): Promise<void> {
    const { asked, row, state } = this;
    const isDivided = this.sum('Qty') > 0 || this.sum('Free') > 0;
    const open = isDivided ? { Qty: this.sum('Qty'), Free: this.sum('Free') } : row;
    Object.assign(state.BVDTO, { TxtQtyText: ZeroIfNull(open.Qty), TxtFreeText: ZeroIfNull(open.Free) });
    this.begun = state.BVDTO.TxtQtyText;
    // A quantity that was typed before, or ordered, has yet to be divided, unless somebody is typing another one.
    const isOpen = !isDivided && !asked.counting;
    Object.assign(this.expected, {
      Qty: isOpen && ZeroIfNull(row.Qty) > 0,
      Free: !isDivided && ZeroIfNull(row.Free) > 0,
    });
    const call = this.service.LoadInitialBatchValues(asked.state, state.BVDTO, state.BatchList, [row]);
    const reply = await this.ask(call, { needed: true });
    if (!reply) return this.dialog.cancel();
    state.BVDTO = reply.BVDTO;
    state.BatchList = reply.BatchCombo ?? [];
    // What other rows of this voucher take has left already.
    if (state.BVDTO.IsOutward)
      for (const batch of state.BatchList)
        batch.Stock = RoundValue(batch.Stock - asked.takenOf(batch) / (ZeroIfNull(row.Conversion) || 1), 4);
    const single = asked.picks && state.BatchList.length === 1;
    state.BatchList.forEach(ResetInvalidDate);
    if (!state.BVDTO.IsReadOnly) this.grow();
    // A warehouse that is closed by now stands there as long as some of the goods name it.
    const isNamed = ({ WarehouseID }: Data) =>
      state.BatchList.some(({ QueryWarehouseID }) => QueryWarehouseID === WarehouseID);
    const isChoice = asked.warehouses.filter((one) => isOffered(one) || isNamed(one)).length > 1;
    state.BVDTO.WarehouseVisible = isChoice && !isOn(state.BVDTO.VoucherWiseWarehouseEnabled);
    // No chain weighs what was ordered.
    if (ZeroIfNull(row.RefBillingID) && this.which.isByWeight()) this.expected.Qty = false;
    this.UpdateSummary();
    state.ShowGrid = true;
    // The counter doesn't ask where there is nothing to choose.
    if (single) return this.Proceed();
    this.application.tick();
    await this.begin();
  }

  /** Whoever comes back finds the quantity that was typed, and who has scanned a label types beside its batch. */
  private async begin(): Promise<void> {
    const { asked, state } = this;
    const begun = state.BatchList.find(({ Qty }) => ZeroIfNull(Qty) !== 0);
    const labelled = begun ? undefined : this.findLabelled();
    if (labelled && this.takePiece(labelled)) return;
    // Whoever types on without looking would take another ring.
    const gone = !begun && !labelled && state.BVDTO.IsOutward ? asked.labelled : undefined;
    if (gone) await this.messages.alert(`None of "${gone.BatchName}" can leave here. Choose another, or close.`);
    const taken = begun ?? labelled ?? this.which.nearest();
    // Whoever has typed a quantity before he could see any of them says how many leave, and then which.
    if (!taken && !this.expected.Qty && this.which.isChoice() && /^\d$/.test(this.keys.next() ?? ''))
      return enterEditor(this.element.querySelector('kit-form input')!);
    this.grid()?.focusCell(taken, taken || state.BVDTO.IsOutward || asked.counting ? 'Qty' : this.firstTyped());
  }

  /**
   * Whoever has scanned the label of a piece has said all, and the dialog ends. An order can ask for several, such as two coins: then it
   * waits for the next.
   */
  private takePiece(batch: BatchDTO): boolean {
    const { BVDTO } = this.state;
    const piece = this.which.pieceOf(batch);
    if (!piece) return false;
    const Qty = isOn(BVDTO.IsIMEIProduct) ? 1 : RoundValue(ZeroIfNull(batch.Qty) + piece, 4);
    if (Qty !== batch.Qty) this.change(batch, 'Qty', Qty, BVDTO.ColQty);
    if (this.which.isEnough(piece)) void this.Proceed();
    else this.grid()?.focusCell(batch, 'Qty');
    return true;
  }

  /** Whoever is asked which piece it is can scan its label. Once the row has all that it needs, the next is for one of its own. */
  private picked(code: string): boolean {
    const batch = this.which.named(code);
    const taken = this.sum('Qty');
    if (!batch || (taken && this.which.isEnough(this.which.pieceOf(batch)))) return false;
    if (this.takePiece(batch)) return true;
    if (taken || this.asked.labelled) return false;
    this.grid()?.focusCell(batch, 'Qty');
    return true;
  }

  private firstTyped(): string {
    return this.columns().find(({ editable }) => editable)?.field ?? 'BatchName';
  }

  /** The row of the batch whose label was scanned. What comes in has no list to choose from: the label says what it is. */
  private findLabelled(): BatchDTO | undefined {
    const { BatchList, BVDTO } = this.state;
    const { BatchID, BatchName } = this.asked.labelled ?? {};
    if (!BatchID) return undefined;
    const listed = BatchList.find((batch) => batch.BatchID === BatchID);
    const fresh = BVDTO.IsOutward ? undefined : BatchList.find((batch) => !batch.BatchName);
    if (listed || !fresh) return listed;
    this.change(fresh, 'BatchName', BatchName, BVDTO.ColBatchName);
    return fresh;
  }

  /** A row into which nothing was typed yet. */
  private newRow(): BatchDTO {
    const { PackingID, MfrID } = this.asked.state.PDto as Data;
    return { ...BatchDTO(), BillingID: this.row.BillingID, PackingID, MfrID };
  }

  private AddItem(): void {
    const { BatchList } = this.state;
    const SNo = Math.max(0, ...BatchList.map((row) => ZeroIfNull(row.SNo))) + 1;
    BatchList.push({ ...this.newRow(), SNo });
  }

  protected SetSelectedRow(row: Data): void {
    this.state.BVDTO.CurrentIndex = bare(this.state.BatchList).indexOf(bare(row));
  }

  protected UpdateSummary(): void {
    const { BVDTO } = this.state;
    if (!this.expected.Qty) BVDTO.TxtQtyText = this.sum('Qty');
    if (!this.expected.Free) BVDTO.TxtFreeText = this.sum('Free');
    BVDTO.DiffQty = RoundValue(BVDTO.TxtQtyText - this.sum('Qty'), 4);
    BVDTO.DiffFree = RoundValue(BVDTO.TxtFreeText - this.sum('Free'), 4);
  }

  /** The server calculates the row from the typed cell on, while typing goes on. */
  private change(row: Data, field: string, value: unknown, code: number): void {
    const { ProductID } = this.row;
    const typed = (target: Data) => {
      // A batch is never without its name again.
      if (field !== 'BatchName' || value) target[field] = value;
      if (field === 'BatchName' && value && isOn(this.state.BVDTO.IsIMEIProduct)) target.Qty ||= 1;
      target.ProductID = ProductID;
    };
    void this.replay.edit(row, typed, code);
    if (field === 'BatchName') this.grow();
  }

  /** There is always a row for one more batch. */
  private grow(): void {
    const { BVDTO, BatchList } = this.state;
    if (!BVDTO.IsOutward && BatchList.every((batch) => batch.BatchName)) this.AddItem();
  }

  private calculate(batch: Data, CurrentCol: number): Promise<LineAnswer> {
    const { state } = this;
    const CurrentIndex = state.BatchList.findIndex((row) => row.SNo === batch.SNo);
    const codes = { ...bare(state.BVDTO), CurrentCol, CurrentIndex };
    const call = this.service.BatchCellValueChanged(this.asked.state, codes, [batch]);
    return askForLine(this.ask, call, ({ BatchDTO }) => ResetInvalidDate(BatchDTO));
  }

  /**
   * The cell that a batch still lacks, once something was typed into its row: its name, or size, colour and the like, or
   * its quantity.
   */
  private missingIn(row: Data): string | undefined {
    if (this.state.BVDTO.IsOutward || this.isBlank(row)) return undefined;
    const columns = this.columns().map(({ field }) => field);
    const values = columns.filter((field) => /^Matrix|^BatchName$/.test(field));
    return [...values, ...(row.Free ? [] : ['Qty'])].find((field) => !row[field]);
  }

  /** Whether nothing was typed into the row of one more batch. */
  protected readonly isBlank = (row: Data): boolean => {
    const untouched = this.newRow();
    const isTyped = ({ field, editable }: Column) => editable && row[field] && row[field] !== untouched[field];
    return !this.state.BVDTO.IsOutward && !this.columns().some(isTyped);
  };

  /**
   * Enter ends the dialog, but not before the batch in hand has all that it needs. Where nothing has to be waited for it does
   * so at once: the next key is meant for the page beneath already.
   */
  protected readonly enter = (row: Data, field: string): unknown => {
    this.takeNamed(row);
    // Of what is sold by the gram there is as much as it weighs, which the answer says.
    const mayCount = !row.Qty && /Weight$/.test(field);
    return mayCount || this.unknownIn(row, field)
      ? this.askForUnknown(row, field)
      : this.goOn(row, this.missingIn(row));
  };

  /** Whoever goes on beside a chain, and has typed no part of it, takes all of it. */
  private takeNamed(row?: BatchDTO): void {
    const isChosen = !this.asked.picks && !this.expected.Qty && !this.sum('Qty') && !this.sum('Free');
    const whole = row && isChosen ? this.which.wholeOf(row) : 0;
    if (whole) this.change(row!, 'Qty', whole, this.state.BVDTO.ColQty);
  }

  /** Phones have a button where others press Enter. */
  private finish(): unknown {
    this.takeNamed(this.state.BatchList[this.state.BVDTO.CurrentIndex]);
    return this.Proceed();
  }

  /** Devices are scanned and sizes typed one after the other, until somebody presses Enter in an empty row. */
  private goOn(row: Data, missing: string | undefined): unknown {
    if (missing) return this.grid()?.focusCell(row, missing);
    if (this.isBlank(row) || !this.expectsMore()) return this.Proceed();
    const { BatchList } = this.state;
    if (!BatchList.some(this.isBlank)) this.AddItem();
    this.application.tick();
    return this.grid()?.focusCell(BatchList.find(this.isBlank)!, this.firstTyped());
  }

  /** A label that was scanned says which size it is, and a quantity that was typed before, how many pieces there are. */
  private expectsMore(): boolean {
    const { BVDTO } = this.state;
    if (BVDTO.IsOutward || isOn(BVDTO.IsIMEIProduct)) return !BVDTO.IsOutward;
    return (
      !isOn(BVDTO.BatchNameVisible) &&
      !this.asked.labelled &&
      this.sum('Qty') !== (this.expected.Qty ? BVDTO.TxtQtyText : this.begun)
    );
  }

  /**
   * Where Enter leads from a cell as long as a new batch lacks it: to the date on which it expires, to what metal weighs, and behind
   * the quantity to the price, and of gold by the gram to what is charged for making it. Who presses Enter there has seen it: not all
   * goods expire, and some rings were never weighed.
   */
  private unknownIn(row: Data, from: string): string | undefined {
    const { IsOutward, ExpiryDateVisible, GrossWeightVisible, AvgWgtVisible, RateVisible } = this.state.BVDTO;
    if (IsOutward || !row.BatchName || row.BatchID) return undefined;
    const isMetal = [ProductTypes.METAL, ProductTypes.METALSHEET].includes((this.asked.state.PDto as Data).ProductType);
    const weight = isMetal && (GrossWeightVisible ? 'GrossWeight' : AvgWgtVisible && 'AvgWeight');
    const price = row.Qty && RateVisible && 'PurchaseRate';
    const making = row.Qty && this.soldBy ? ['WastageRate', 'MCPerQty', 'MCPerPC'] : [];
    const way = [ExpiryDateVisible && 'Expiry', weight, 'Qty', price, ...making].filter((field) => !!field);
    return way.slice(way.indexOf(from) + 1).find((field) => field !== 'Qty' && !row[field]);
  }

  /** A batch that is known brings date and weight along. What is typed until then is meant for the cell after that. */
  private async askForUnknown(row: Data, from: string): Promise<unknown> {
    const release = this.keys.waiting.hold();
    await this.replay.settled();
    release();
    return this.goOn(row, this.unknownIn(row, from) ?? this.missingIn(row));
  }

  /** The next article is scanned. A row waits for its batches until the save asks for them; the counter says what it did not bill. */
  private leave(): unknown {
    if (this.sum('Qty') || this.sum('Free')) return this.Proceed();
    return this.dialog.cancel();
  }

  private async RemoveItem(row: Data): Promise<void> {
    const { asked, state } = this;
    if (!(await this.ask(this.service.DeleteBatchRow(asked.state, state.BVDTO, [row])))) return;
    this.replay.forget(row);
    state.BatchList = state.BatchList.filter((batch) => bare(batch) !== bare(row));
    if (!state.BatchList.length) this.AddItem();
    this.UpdateSummary();
  }

  protected readonly Proceed = async (): Promise<void> => {
    const { asked, busy, service, state } = this;
    if (busy.covered()) return;
    if (tellUnread(this.messages)) return;
    const [refused] = await busy.during(this.replay.settled());
    if (refused) {
      await this.messages.alert(`Row ${refused.SNo}: ${this.replay.stateOf(refused).refused}`);
      return this.grid()?.focusCell(refused, 'Qty');
    }
    // The server leaves out rows without a quantity: nobody shall lose what was typed there.
    const begun = state.BatchList.find((row) => this.missingIn(row));
    if (begun) {
      const missing = this.missingIn(begun)!;
      const { caption = words(missing) } = this.columns().find(({ field }) => field === missing) ?? {};
      await this.messages.alert(`Row ${begun.SNo} has no "${caption}". Enter it, or delete the row.`);
      return this.grid()?.focusCell(begun, missing);
    }
    const call = service.BatchValidateAndProceed(asked.state, state.BVDTO, asked.batches, state.BatchList);
    const reply = await this.ask(call);
    if (reply && (await asked.take(reply.BatchCombo ?? []))) this.dialog.proceed(true);
  };
}

/** The server writes an empty date as year 1. */
function ResetInvalidDate(row: Data): Data {
  for (const field of ['MfgDate', 'Expiry']) if (!toDate(row[field])) row[field] = null;
  return row;
}
