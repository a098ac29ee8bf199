import { isInBatches } from '../../../core/constants/vocabulary.ts';
import { countedTogether } from '../../../core/counted-together.ts';
import { directionOf } from '../../../core/constants/voucher-kinds.ts';
import type { BatchDTO } from '../../../core/records/masters.ts';
import { BDDTO } from '../../../core/records/voucher.ts';
import { RoundValue, sum, ZeroIfNull } from '../../../core/session/values.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { bare, live } from '../../../kit/live.ts';
import type { Hold } from '../../../kit/waiting-keys.ts';
import type { BatchesQuestion } from './questions.ts';
import { belongs, isDivided, isSplit } from './splits.ts';
import { piecesOf, takenByOthers, takenOfBatch } from './taken.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** The code of a step that belongs to no column. */
const othersCounted = 9;

const weighedByPiece = ['METAL', 'BEADING', 'METAL SHEET'];

/** Where the goods of an item row lie: the warehouses and batches over which its quantity is divided. */
export class VoucherStock {
  private readonly form: VoucherFormEngine;
  /** The row whose question is about to come, and what was typed to get there. */
  private coming?: { row: BDDTO; typed: string };
  /** Rows of other prices that have come with the batches of a row, until they stand beside it. */
  private readonly beside = new WeakMap<BDDTO, BDDTO[]>();
  /** The batch whose label brought a row its product. */
  private readonly labelled = new WeakMap<BDDTO, BatchesQuestion['labelled']>();

  constructor(form: VoucherFormEngine) {
    this.form = form;
  }

  /**
   * Asks from where goods leave of which the usual warehouse has too few, as soon as their quantity is typed. What other rows
   * take from there is gone. Who is at the next row by then types there, and is asked when he saves.
   */
  askSource(row: BDDTO): void {
    const { form } = this;
    const { Source } = row;
    if (!Source?.elsewhere || directionOf(form.kind, row) !== 1 || isDivided(row)) return;
    const taken = takenByOthers(form, row).get(Source.WarehouseID) ?? 0;
    if (taken + piecesOf(row, row) <= Source.pieces) return;
    const scanned = this.untilNextScan();
    const hold: Hold = {
      get isLeft() {
        return scanned.isLeft || (form.HasRowGrid && !!form.row && bare(form.row) !== bare(row));
      },
    };
    void this.OpenPopup(row, '', hold, false);
  }

  /** Whoever scans the next article has left the row in hand, whose question would take what he types there. */
  untilNextScan(): Hold {
    const { form } = this;
    const { scans } = form;
    return {
      get isLeft() {
        return form.scans !== scans || form.keys.waiting.hasCode;
      },
    };
  }

  /** A label was scanned for a row: the question about its batches begins with that one. */
  expectBatch(row: BDDTO, { BatchID, BatchName }: Data): void {
    this.labelled.set(bare(row), BatchID ? { BatchID, BatchName } : undefined);
  }

  /** The rows that were ordered, and of which nobody has said yet which pieces leave. */
  waiting(): BDDTO[] {
    const { BatchList, kind, rows } = this.form;
    const waits = (row: BDDTO) =>
      ZeroIfNull(row.RefBillingID) > 0 &&
      isOn(row.EnableBatchPopup) &&
      directionOf(kind, row) === 1 &&
      !isSplit(BatchList, row);
    return kind.trade === 'sells' ? rows.filled().filter(waits) : [];
  }

  /** The row of an order that waits for the piece whose label was scanned. At the counter the server finds it. */
  orderedRow({ ProductID, BatchID }: Data): BDDTO | undefined {
    return BatchID ? this.waiting().find((row) => row.ProductID === ProductID) : undefined;
  }

  /** Somebody wants to say from which warehouses the goods of a row come, or where they go. */
  openPlaces(row: BDDTO): void {
    if (isOn(this.form.VVDTO.WarehouseVisible) || isDivided(row)) void this.OpenPopup(row);
  }

  /** What was counted is compared with what lies in the warehouse that the head names now. */
  countAnew(): void {
    const { kind, rows } = this.form;
    if (kind.name === 'Physical Stock') for (const row of rows.filled()) rows.ColQtyChanged(row, () => undefined);
  }

  /**
   * The same goods may be counted in several rows, of which the first bears the difference. Whatever changes a row calls it; rows
   * that know of the others already are left alone.
   */
  shareCounts(): void {
    const { kind, rows } = this.form;
    if (kind.name !== 'Physical Stock' || this.form.isOnlyShown()) return;
    for (const [row, together] of countedTogether(rows.filled()))
      if (
        ZeroIfNull(row.CountedBeside) !== together.CountedBeside ||
        isOn(row.IsCountedAbove) !== together.IsCountedAbove
      )
        rows.CalculateAllValues(row, (target) => void Object.assign(target, together), othersCounted);
  }

  /** What a count finds too much or too little of goods in batches belongs to some of these. */
  async divideDifference(row: BDDTO): Promise<void> {
    const { form } = this;
    // The batches of an earlier difference may lie on its other side.
    form.BatchList = form.BatchList.filter((batch) => !belongs(batch, row));
    form.StockLedgerList = form.StockLedgerList.filter((split) => !belongs(split, row));
    // Whoever counts the next article already is asked when he saves.
    const hold = this.untilNextScan();
    await form.rows.calculated();
    if (ZeroIfNull(row.Qty)) await this.OpenPopup(row, '', hold);
  }

  /** The same, once it is known what others have found meanwhile. */
  divideAnew(row: BDDTO): Promise<void> {
    this.form.rows.CalculateAllValues(row, () => undefined, othersCounted);
    return this.divideDifference(row);
  }

  /** The names of the warehouses over which a row is divided; else the usual one, as far as that is known. */
  placesOf(row: BDDTO): string {
    const { StockLedgerList, WarehouseList } = this.form;
    const named = StockLedgerList.filter((split) => belongs(split, row)).map(({ WarehouseID }) => WarehouseID);
    const ids = named.length ? named : [row.Source?.WarehouseID];
    return ids
      .flatMap((id) => WarehouseList.find(({ WarehouseID }) => WarehouseID === id)?.WarehouseName ?? [])
      .join(', ');
  }

  /**
   * Asks for the quantities of a row that is divided, or that shall be. What was typed to come here is the first of them. A
   * question that comes by itself stays away from those who have left the row meanwhile. For one that is not expected, nobody
   * has typed anything.
   */
  async OpenPopup(row: BDDTO, text = '', hold: Hold = {}, isExpected = true): Promise<void> {
    const { form } = this;
    // A row asks by itself once it has its product. Whoever types its quantity just then means the same question.
    if (this.coming?.row === bare(row)) {
      this.coming.typed += text;
      return;
    }
    // Whether goods are taken from a shelf or put there has to be known first.
    if (form.rows.isEmpty(row) || !directionOf(form.kind, row)) return;
    const coming = (this.coming = { row: bare(row), typed: text });
    // The person starts from the server's last word on the row, and with its product.
    await form.rows.calculated();
    await form.busy.during(form.rows.loadProduct(row.ProductID!));
    if (this.coming === coming) this.coming = undefined;
    const typed = coming.typed || undefined;
    if (hold.isLeft) {
      if (typed) form.rows.ColQtyChanged(row, (target) => (target.Qty = ZeroIfNull(typed)));
      return;
    }
    form.VVDTO.PDto = form.rows.GetPDTO(row.ProductID);
    if (isOn(row.EnableBatchPopup) && !isOn(row.EnableWarehousePopup)) await this.chooseBatches(row, isExpected, typed);
    else await this.divide(row, isExpected, typed);
    // At the counter the next code may follow at once.
    if (isOn(form.VVDTO.IsPOSMode)) form.toFirstEditor();
  }

  private recalculate(row: BDDTO, counted: Partial<BDDTO> = {}): void {
    if (isOn(this.form.VVDTO.CmdSaveVisible))
      this.form.rows.ColQtyChanged(row, (target) => void Object.assign(target, counted));
  }

  private async divide(row: BDDTO, isExpected: boolean, typed?: string): Promise<void> {
    const { form } = this;
    const isOther = (split: Data) => split.BillingID !== row.BillingID;
    const splits = form.StockLedgerList.filter((split) => !isOther(split));
    const { VVDTO: state, WarehouseList: warehouses } = form;
    const locked = form.isOnlyShown();
    const taken = takenByOthers(form, row);
    const question = { state, locked, row, splits, warehouses, taken, isExpected };
    const divided = await form.questions.warehouses(question, typed);
    if (divided) {
      row.EnableWarehousePopup = divided.length > 0;
      form.StockLedgerList = [...form.StockLedgerList.filter(isOther), ...divided];
    }
    const counted = divided && { Qty: RoundValue(sum(divided, 'Qty'), 4), Free: RoundValue(sum(divided, 'Free'), 4) };
    this.recalculate(row, counted);
  }

  private async chooseBatches(row: BDDTO, isExpected: boolean, typed?: string): Promise<void> {
    let filled: BDDTO[] = [];
    const take = async (batches: BatchDTO[]) => {
      filled = await this.fillRow(row, batches);
      return !!filled.length;
    };
    if (!(await this.form.questions.batches(this.questionFor(row, isExpected, take), typed))) return;
    for (const own of filled) this.recalculate(own);
    // What comes in has its price behind the quantity. Whoever types on what he sells counts it anew.
    if (directionOf(this.form.kind, row) === -1) this.form.pastQuantity(row);
  }

  private questionFor(row: BDDTO, isExpected: boolean, take: BatchesQuestion['take']): BatchesQuestion {
    const { form } = this;
    // Rows that wait for this one to join belong to the same choice.
    const beside = this.beside.get(bare(row)) ?? [];
    const isOwn = (batch: BatchDTO) => beside.some((other) => belongs(batch, other));
    return {
      state: form.VVDTO,
      locked: form.isOnlyShown(),
      row,
      batches: form.BatchList.map((batch) => (isOwn(batch) ? { ...batch, BillingID: row.BillingID } : batch)),
      labelled: this.labelled.get(bare(row)),
      takenOf: (batch) => takenOfBatch(form, row, batch),
      warehouses: form.WarehouseList,
      packings: form.PackingList,
      makers: form.MfrList,
      isExpected,
      take,
    };
  }

  /**
   * One more piece of a row that is divided over warehouses comes from where most of it does. If no more lies there, nobody has
   * said from where the row comes: the save asks anew.
   */
  takeMore(): void {
    const { form } = this;
    for (const row of form.BDList) {
      const splits = form.StockLedgerList.filter((split) => belongs(split, row));
      const rest = splits.reduce((left, split) => left - ZeroIfNull(split.Qty), ZeroIfNull(row.Qty));
      const [most] = splits.toSorted((one, other) => ZeroIfNull(other.Qty) - ZeroIfNull(one.Qty));
      if (!most || !rest) continue;
      most.Qty = RoundValue(ZeroIfNull(most.Qty) + rest, 4);
      if (rest < 0 || most.Qty <= (most.Stock ?? Infinity)) continue;
      form.StockLedgerList = form.StockLedgerList.filter((split) => !belongs(split, row));
      row.EnableWarehousePopup = false;
    }
  }

  /** Asks which batches of a scanned article leave, and from where. The article has no row yet, only its id. */
  async pickBatches(ProductID: number): Promise<BatchDTO[]> {
    const { form } = this;
    await form.busy.during(form.rows.loadProduct(ProductID));
    const product = (form.VVDTO.PDto = form.rows.GetPDTO(ProductID));
    const row = live<BDDTO>({ ...BDDTO(), ProductID, ProductName: product.ProductName });
    let chosen: BatchDTO[] = [];
    const take = (batches: BatchDTO[]) => Promise.resolve(!!(chosen = batches).length);
    return (await form.questions.batches({ ...this.questionFor(row, true, take), picks: true })) ? chosen : [];
  }

  /**
   * The server makes the item row anew from its batches, and further rows where these have several prices. Answers them all, or
   * none when it refuses: the voucher is as it was, then.
   */
  private async fillRow(row: BDDTO, batches: BatchDTO[]): Promise<BDDTO[]> {
    const { form } = this;
    const { VVDTO, company } = form;
    const { ProductType = '', BatchWeightRequired } = VVDTO.PDto;
    const actual = isOn(VVDTO.ActualQtyVisible);
    const weighed = isOn(company.IsJewel) || isOn(BatchWeightRequired);
    const asked: Data = {
      ...bare(row),
      Qty: actual ? row.Qty : 0,
      Free: 0,
      IsSaved: false,
      ...(actual && { ActualQty: 0 }),
      ...(weighed && { GrossWeight: 0, NetWeight: 0 }),
      ...((isOn(company.EnterCostBatchWise) || directionOf(form.kind, row) === 1) && { MRP: 0, SalesRate: 0 }),
      ...(weighedByPiece.includes(ProductType) && { Nos: 0, GrossWeight: 0 }),
    };
    const ordered = ['Sale Order', 'Purchase Order'].includes(VVDTO.ImportVoucherType);
    Object.assign(VVDTO, {
      OldMRP: isInBatches(VVDTO.PDto) ? 0 : row.MRP,
      OldSRate: row.SalesRate,
      DontUpdateRates: !isOn(company.ApplyRatesFromProductMaster) || ordered,
    });
    const reply = await form.ask(form.service.BatchAfterUpdateBehaviourWise([asked], batches, VVDTO));
    if (!reply) return [];
    form.BatchList = reply.BatchCombo;
    const before = { ...bare(row) };
    Object.assign(row, asked, bare(reply.BDDTO));
    const others: BDDTO[] = reply.BDCombo.map((other: BDDTO) => live(other));
    for (const own of [row, ...others]) form.rows.weighAnew(own, before);
    this.putBeside(row, others);
    form.totals.BillingSummary();
    return [row, ...others];
  }

  /** Further rows that have come with one. */
  putBeside(row: BDDTO, others: BDDTO[]): void {
    this.beside.set(bare(row), others);
    this.joinOthers(row);
  }

  /** Rows that have come beside one stand behind it as soon as it belongs to the voucher: phones ask for the batches before. */
  joinOthers(row: BDDTO): void {
    const { BDList } = this.form;
    const place = bare(BDList).indexOf(bare(row));
    const others = this.beside.get(bare(row)) ?? [];
    if (!others.length) return;
    if (place < 0) {
      const count = others.length + 1;
      return this.form.messages.notice(`These batches have ${count} prices, so they become ${count} rows.`);
    }
    this.beside.delete(bare(row));
    BDList.splice(place + 1, 0, ...others);
    BDList.forEach((other, index) => (other.SNo = index + 1));
    this.form.rows.changed();
  }
}
