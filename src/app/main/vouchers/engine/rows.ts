import type { AskOptions } from '../../../core/ask.ts';
import { isRemaking, isReturn } from '../../../core/constants/voucher-kinds.ts';
import type { Call } from '../../../core/calls/call.ts';
import { fresh } from '../../../core/records/fresh.ts';
import { PMDTO } from '../../../core/records/masters.ts';
import { isEmptyRow } from '../../../core/gst-journals.ts';
import type { Day } from '../../../core/records/presets.ts';
import { BDDTO, type ItemField } from '../../../core/records/voucher.ts';
import { RoundValue, ZeroIfNull } from '../../../core/session/values.ts';
import { chargesGoWithGoods, lacksQty, lacksRate } from '../../../core/voucher-rules.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { bare, copy, live } from '../../../kit/live.ts';
import { divide } from '../../../kit/numbers.ts';
import type { Hold } from '../../../kit/waiting-keys.ts';
import { askForLine, type LineAnswer, LineReplay, type LineState } from './line-replay.ts';
import { inPlace, putBack } from './put-back.ts';
import { quantityMoved } from './taken.ts';
import { belongs, isSameGoods, isSplit, relink } from './splits.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** Codes of steps that belong to no column. */
const afterFill = 1;
const expensesChanged = 8;

/** A row without the order and the batches of the product that it had. Its quantity is typed until the new one is known. */
const untied = {
  RefBillingID: 0,
  POBillingID: 0,
  BatchID: 0,
  BatchName: '',
  CountedBatchID: 0,
  EnableBatchPopup: false,
  EnableWarehousePopup: false,
  Source: undefined,
};

/** The item rows. People type, the server calculates, and neither waits for the other. */
export class VoucherRows {
  private readonly form: VoucherFormEngine;
  private readonly replay: LineReplay<BDDTO>;
  /** Changes whenever another voucher takes the screen; answers for an earlier one are dropped. */
  private document = {};
  /** The header has changed, but the answer got lost that tells what the rows come to now. */
  private behind?: { dateBefore?: Day };
  /** The earlier lines from which the goods of a row can come that it takes back, by its billing id. */
  private readonly origins = new Map<number, Data[]>();
  /** Ends what keeps the keys until a row has its product. */
  private readonly kept = new Map<BDDTO, () => void>();
  /** Ends when no row asks for its batches any more. */
  private asking: Promise<void> = Promise.resolve();
  /** What is being asked about products that have just come into their rows. */
  private readonly questions = new Set<Promise<void>>();

  constructor(form: VoucherFormEngine) {
    this.form = form;
    this.replay = new LineReplay<BDDTO>({
      calculate: (row, code) => this.calculate(row, code),
      fill: (row) => this.fillProduct(row),
      afterFill: (row) => (ZeroIfNull(row.Qty) ? afterFill : undefined),
      counts: (row) => !this.isEmpty(row),
      copy,
      state: () => live({ busy: false }),
      answered: () => this.changed(),
      refused: (row) => this.letType(row),
    });
  }

  /** Whether a product lacks the quantity that it needs. */
  lacksQty(row: BDDTO): boolean {
    const { VVDTO, kind } = this.form;
    return !this.isEmpty(row) && lacksQty({ kind, settings: VVDTO.VSets }, row);
  }

  /** Whether nobody has said yet what the goods of a bill cost. What was saved so before stays. */
  lacksRate(row: BDDTO): boolean {
    const { VVDTO, kind } = this.form;
    return !row.OldBillingID && lacksRate({ kind, settings: VVDTO.VSets }, row);
  }

  isEmpty(row: BDDTO): boolean {
    return this.form.isGstJournal() ? isEmptyRow(row) : !(ZeroIfNull(row.ProductID) > 0);
  }

  stateOf(row: BDDTO): LineState {
    return this.replay.stateOf(row);
  }

  filled(): BDDTO[] {
    return this.form.BDList.filter((row) => !this.isEmpty(row));
  }

  // Rows come and go

  make(): BDDTO {
    const SNo = this.form.BDList.length + 1;
    return { ...BDDTO(), SNo, EnableWarehousePopup: false, EnableBatchPopup: false };
  }

  /** All rows give way to those that the server sent in their place. */
  replace(rows: BDDTO[]): void {
    this.replay.forget();
    this.form.BDList = rows;
  }

  async GetEmptyRowAndFillDetails(
    ProductID: number,
    SalesPersonUserID: number,
    DeliveryDateTime: string,
  ): Promise<void> {
    this.form.rowKind.more();
    const row = this.form.BDList.find((candidate) => this.isEmpty(candidate))!;
    await this.choose(row, { ProductID, SalesPersonUserID, DeliveryDateTime, Qty: 1 });
  }

  /**
   * Puts a chosen product into a row. Typing goes on in the row while the server fills it. Where the product is known to be
   * divided, what is typed waits for the dialog that asks for its batches.
   */
  async choose(row: BDDTO, product: Partial<BDDTO>, isDivided = false): Promise<void> {
    if (this.form.IsClearingVoucher) {
      if (!(await this.form.start.begin())) return;
      // The rows of an order have come just now, and this one is gone: the article stands below them.
      if (!this.form.BDList.includes(row)) {
        this.form.rowKind.more();
        row = this.form.BDList.find((other) => this.isEmpty(other))!;
        this.form.toRow(row, 'Qty');
      }
    }
    if (this.form.counter.takesBack(row)) return this.takeBack(row, product, false);
    const hold: Hold = { untilDialog: true };
    // What is typed next is for the row as its bill has it.
    if (isDivided || isReturn(this.form.kind)) this.kept.set(row, this.form.keys.waiting.hold(hold));
    await this.fill(row, product, hold).finally(() => this.letType(row));
  }

  private letType(row: BDDTO): void {
    this.kept.get(row)?.();
    this.kept.delete(row);
  }

  /** Whatever way an article comes to a counter that takes goods back, it comes from the bill that sold it. */
  async takeBack(row: BDDTO, product: Partial<BDDTO>, isNamed: boolean): Promise<void> {
    const { form } = this;
    const ProductID = product.ProductID!;
    await form.busy.during(this.loadProduct(ProductID));
    if (!this.isEmpty(row)) await this.removeItem(row);
    const ProductName = product.ProductName ?? this.GetPDTO(ProductID).ProductName;
    form.counter.takeChosen({ ...product, ProductName }, isNamed);
  }

  /**
   * Goods that go back come from the bill that names them, as if they had been chosen from the list that came with the party. Where
   * several fit, the person says which; whoever does not leaves the row empty.
   */
  private async takeFromBill(row: BDDTO, lines: Data[]): Promise<void> {
    const { form } = this;
    const others = this.filled().filter((other) => bare(other) !== bare(row));
    const isCounted = ZeroIfNull(row.Qty) > 0;
    const typed = ZeroIfNull(row.Qty) || ZeroIfNull(lines[0]?.Whole) || 1;
    // So many pieces are not so many boxes: then he says how much it is.
    const isClear = lines.length === 1 && (!ZeroIfNull(row.Qty) || lines[0].UnitID === row.UnitID);
    const only = isClear ? { ...lines[0], ImportQty: Math.min(typed, lines[0].Pending) } : undefined;
    if (only && only.ImportQty < typed)
      form.messages.remind(`Only ${only.ImportQty} of "${row.ProductName}" can come back.`);
    // Who has just scanned them types next how many there are.
    const taken = await form.loading.pendingTaken(lines, others, only, { isExpected: !isCounted });
    const rows = taken?.rows.filter(({ BillingID }) => !others.some((other) => other.BillingID === BillingID)) ?? [];
    const [first, ...more] = rows.map(bare);
    this.replay.forget(row);
    this.dropSplits(row);
    Object.assign(row, first ?? { ...this.make(), BillingID: row.BillingID }, { SNo: row.SNo });
    if (taken) form.BatchList = [...form.BatchList, ...taken.batches];
    form.stock.putBeside(
      row,
      more.map((other) => live(other)),
    );
    this.changed();
    if (first && !isCounted) form.toRow(row, 'Qty');
  }

  /** Goods that were typed before somebody said whose they are come from his bills now. `found` names the lines for each row. */
  async findBills(found: readonly Data[]): Promise<void> {
    for (const { BillingID, SoldLines } of found) {
      const row = this.filled().find((own) => own.BillingID === BillingID);
      if (!row) continue;
      if (!this.form.kind.pos) await this.takeFromBill(row, SoldLines);
      else {
        await this.removeItem(row);
        await this.form.loading.choosePending(SoldLines);
      }
    }
  }

  private async fill(row: BDDTO, product: Partial<BDDTO>, hold: Hold): Promise<void> {
    const { document } = this;
    const changed = !!row.ProductID && !isSameGoods(row, product);
    if (!row.ProductID) this.form.counter.keepSellers();
    const done = this.replay.fill(row, (target) => void Object.assign(target, changed && untied, product));
    this.form.offerRow();
    if (!(await done) || document !== this.document) return;
    const asked = this.askAbout(row, changed, hold).finally(() => this.questions.delete(asked));
    this.questions.add(asked);
    await asked;
  }

  /** What nobody knows of a product but the person: from which bill it comes back, or which batches it is. */
  private async askAbout(row: BDDTO, changed: boolean, hold: Hold): Promise<void> {
    const { form, document } = this;
    // Warehouses and batches held the product that stood here before.
    if (changed) this.dropSplits(row);
    const lines = this.origins.get(row.BillingID!) ?? [];
    this.origins.delete(row.BillingID!);
    if (!lines.length && row.EnableBatchPopup !== true) return;
    // Of many products that were chosen at once, each asks when the one before it has its answer.
    const asked = this.asking.then(async () => {
      // What comes from a bill is told from the other rows by their ids, which each gets with its product.
      if (lines.length) await this.calculated();
      if (document !== this.document) return;
      if (lines.length) await this.takeFromBill(row, lines);
      // Whoever has clicked elsewhere types there. The save asks for what is missing.
      else if (!hold.isLeft) await form.stock.OpenPopup(row, '', hold);
    });
    this.asking = asked.catch(() => undefined);
    await asked;
  }

  async removeItem(row: BDDTO): Promise<void> {
    const { form } = this;
    const { VVDTO, service, messages } = form;
    if (isOn(VVDTO.CmdEditVisible)) return messages.alert('Click Edit to proceed.');
    if (!isOn(VVDTO.CmdSaveVisible)) return messages.alert('Permission denied.');
    if (this.isEmpty(row)) return;
    if (ZeroIfNull(VVDTO.TDTO.VouID) > 0) {
      if (isOn(row.IsUsed)) return messages.alert('This product is already imported in other voucher.');
      const outward = form.behaviour === 1;
      const old = ZeroIfNull(row.OldBillingID);
      const id = outward && old > 0 ? old : ZeroIfNull(row.BillingID);
      const stored = !(outward && !ZeroIfNull(row.BillingID));
      if (stored && (await form.ask(service.MarkBillingDetailsAsDeleted(id, form.behaviour))) === undefined) return;
    }
    await this.RemoveItemRow(row);
  }

  private async RemoveItemRow(row: BDDTO): Promise<void> {
    const { form } = this;
    const others = form.BDList.filter((other) => other !== row);
    const sent = copy(form.VVDTO.ExpensesCombo);
    const reply = await form.ask(form.service.DeleteProductRow(form.VVDTO, form.BatchList, [row], others));
    if (!reply) return;
    if (!isOn(reply.IsDeleted)) return form.messages.alert('Cannot delete');
    // Freight of an order goes with its last row, but not what somebody types meanwhile.
    putBack(reply.ExpensesCombo, sent, form.VVDTO.ExpensesCombo);
    form.VVDTO.ExpensesCombo = inPlace(form.VVDTO.ExpensesCombo, reply.ExpensesCombo);
    this.replay.forget(row);
    this.dropSplits(row);
    form.BDList.splice(form.BDList.indexOf(row), 1);
    const source = ZeroIfNull(row.RefBillingID);
    if (source) form.VVDTO.TakenOut = [...(form.VVDTO.TakenOut ?? []), source];
    if (!form.BDList.length) this.form.offerRow();
    form.BDList.forEach((other, index) => (other.SNo = index + 1));
    this.changed();
  }

  /** Rows have changed, come or gone: whatever hangs on all of them follows. */
  changed(): void {
    this.form.totals.BillingSummary();
    this.shareExpenses();
    this.form.stock.shareCounts();
    this.form.parts.useInTurn();
    void this.form.parts.follow();
  }

  /**
   * Spreads the expenses over the rows by their taxable amounts, where the voucher type taxes expenses. Whatever changes a
   * row or an expense calls it; rows that keep their share are left alone.
   */
  private shareExpenses(): void {
    const { form } = this;
    const { company, VVDTO } = form;
    const toTrading = chargesGoWithGoods(form.kind, company);
    const rows = this.filled();
    const expenses = Math.max(0, form.totals.GetTotalExpenses());
    const taxed = isOn(VVDTO.VSets?.EnableTaxOnExpenses);
    const parts = divide(
      form.TaxableAmount > 0 ? expenses : 0,
      rows.map((row) => Math.max(0, ZeroIfNull(row.TaxableAmount))),
    );
    for (const [index, row] of rows.entries()) {
      const part = parts[index];
      const shares = toTrading ? { PurchaseExpenses: part } : { PurchaseExpenses: 0, ExpenseAmount: taxed ? part : 0 };
      if (Object.entries(shares).some(([field, share]) => ZeroIfNull(row[field as ItemField]) !== share))
        void this.replay.edit(row, (target) => void Object.assign(target, shares), expensesChanged);
    }
  }

  // Calculation

  /** Changes a row, and has the server calculate it from the changed column on. */
  CalculateAllValues(row: BDDTO, change: (row: BDDTO) => void, code?: number): void {
    void this.replay.edit(row, change, code);
  }

  ColQtyChanged(row: BDDTO, change: (row: BDDTO) => void): void {
    const changed = (target: BDDTO) => {
      const before = { ...target };
      change(target);
      this.weighAnew(target, before);
    };
    this.CalculateAllValues(row, changed, this.form.VVDTO.ColQty);
  }

  /**
   * A row that got another quantity weighs as much for each of it as before, be that typed or said by its unit. Free ones weigh
   * something, too. Where its batches were weighed, and at jewellers, these say it.
   */
  weighAnew(row: BDDTO, before: Readonly<BDDTO>): void {
    const isWeighed = ({ BillingID, GrossWeight }: Data) => BillingID === row.BillingID && !!ZeroIfNull(GrossWeight);
    if (isOn(this.form.company.IsJewel) || this.isEmpty(row)) return;
    if (this.form.BatchList.some(isWeighed)) return;
    row.Unit ||= 1;
    row.RateFor ||= 1;
    const [quantity, weight] = [quantityMoved(before), ZeroIfNull(before.GrossWeight)];
    const each = quantity && weight ? weight / quantity : row.Unit;
    row.NetWeight = row.GrossWeight = RoundValue(quantityMoved(row) * each, 4);
  }

  /** Waits, the page covered, until the server has answered for every row. Answers the rows that it still refuses. */
  calculated(): Promise<BDDTO[]> {
    return this.form.busy.during(this.replay.settled());
  }

  /** Whether all rows are there and calculated. Otherwise says what is wrong with the first that is not, and goes there. */
  async settled(): Promise<boolean> {
    await this.calculated();
    while (this.questions.size) await Promise.all(this.questions);
    const [missing] = await this.calculated();
    if (this.form.isLeft) return false;
    if (!missing && !(await this.form.parts.settled())) return false;
    const [refused] = await this.calculated();
    if (!refused) return true;
    await this.form.messages.alert(`Row ${refused.SNo}: ${this.stateOf(refused).refused ?? ''}`);
    this.form.toRow(refused);
    return false;
  }

  /** Another voucher takes the screen. */
  forget(): void {
    this.document = {};
    this.behind = undefined;
    this.replay.forget();
    this.form.parts.forget();
    this.form.discounts.forget();
  }

  private async calculate(row: BDDTO, code: number): Promise<LineAnswer> {
    // A row is calculated with its own product's record only.
    const failure = await this.loadProduct(row.ProductID!);
    if (failure) return failure;
    const { service, VVDTO } = this.form;
    const state = { ...bare(VVDTO), PDto: this.GetPDTO(row.ProductID) };
    return askForLine(this.form.ask, service.CalculateAllValues([row], state, code), ({ BDDTO }) => BDDTO);
  }

  private fillProduct(row: BDDTO): Promise<LineAnswer> {
    const { form, document } = this;
    const sent = copy(form.VVDTO);
    // Inside the business no row hangs on the others, and a count has a thousand of them.
    const [products, rows] = isRemaking(form.kind) ? [[], []] : [form.PDTOList, form.BDList];
    const call = form.service.FillVoucherProductDetails([row], sent, products, rows);
    return askForLine(form.ask, call, ({ BDDTO, VVDTO, PDTO }) => {
      if (document !== this.document) return {};
      // These are about this row alone.
      const { SoldLines = [], POSAlertMessage } = VVDTO ?? {};
      if (VVDTO) Object.assign(VVDTO, { SoldLines: [], POSAlertMessage: '' });
      this.origins.set(BDDTO.BillingID, SoldLines);
      if (POSAlertMessage && isReturn(form.kind)) form.messages.notice(POSAlertMessage);
      // What was typed into the header meanwhile, or came with another row's answer, is newer than the reply.
      if (VVDTO) {
        putBack(VVDTO, sent, form.VVDTO);
        VVDTO.ExpensesCombo = inPlace(form.VVDTO.ExpensesCombo, VVDTO.ExpensesCombo);
        form.VVDTO = VVDTO;
      }
      if (PDTO) form.PDTOList = [...form.PDTOList.filter(({ ProductID }) => ProductID !== PDTO.ProductID), PDTO];
      return BDDTO;
    });
  }

  /** Sees to it that the record of a product is at hand; answers why not when the server would not give it. */
  async loadProduct(id: number): Promise<LineAnswer | undefined> {
    const { form } = this;
    if (this.GetPDTO(id).ProductID) return undefined;
    const answer = await askForLine(form.ask, form.service.GetPDTO(id, form.VVDTO.TDTO), (record) => record);
    if (!('row' in answer)) return answer;
    if (ZeroIfNull(answer.row.ProductID) > 0) form.PDTOList.push(answer.row);
    return undefined;
  }

  GetPDTO(ProductID: number | undefined): PMDTO {
    return this.form.PDTOList.findLast((product) => product.ProductID === ProductID) ?? fresh(PMDTO);
  }

  // Operations that answer all rows at once

  /** Takes over the rows and the state that the server answers; nothing when it refuses. */
  async replaceAll(call: () => Call, options: AskOptions = {}): Promise<boolean> {
    const { form } = this;
    if (!(await this.settled())) return false;
    let sent: Data = {};
    // An earlier request may still replace the state. What leaves then is how the voucher stands by that time.
    const send = () => {
      const latest = call();
      sent = copy(form.VVDTO);
      return latest.send();
    };
    const reply = await form.ask({ ...call(), send }, { turn: form, ...options });
    if (!reply) return false;
    form.BDList = reply.BDCombo ?? form.BDList;
    form.BatchList = reply.BatchCombo ?? form.BatchList;
    if (reply.VVDTO) {
      // What changed in the header meanwhile is newer than the reply.
      putBack(reply.VVDTO, sent, form.VVDTO);
      form.VVDTO = reply.VVDTO;
    }
    this.changed();
    return true;
  }

  /**
   * With the date that the voucher had before, the price list follows the one that it has now. `ArePricesOld` says that the business
   * has changed prices since the goods were typed.
   */
  async RecalculateAllDetails(dateBefore?: Day, ArePricesOld?: boolean): Promise<boolean> {
    const { form } = this;
    let before: number | undefined;
    const isDone = await this.replaceAll(() => {
      before = form.VVDTO.TDTO.Amount;
      return form.service.ReCalculateAllDetails(form.VVDTO, form.BDList, dateBefore, ArePricesOld);
    });
    if (isDone) form.saving.pricedAnew(before);
    this.behind = isDone ? undefined : { dateBefore: this.behind?.dateBefore ?? dateBefore };
    return isDone;
  }

  /** Has the rows follow the header, if they do not yet. Answers whether they do. */
  async followHeader(): Promise<boolean> {
    return !this.behind || this.RecalculateAllDetails(this.behind.dateBefore);
  }

  private dropSplits(row: BDDTO): void {
    const { form } = this;
    form.BatchList = form.BatchList.filter((batch) => !belongs(batch, row));
    form.StockLedgerList = form.StockLedgerList.filter((split) => !belongs(split, row));
  }

  /** The server gave every row a new billing id for the edit; the splits follow. */
  beginEdit(rows: BDDTO[]): void {
    const { form } = this;
    this.replace(rows);
    relink(form.StockLedgerList, form.BDList);
    relink(form.BatchList, form.BDList);
    for (const row of form.BDList) {
      // A row may also need a split that it does not have yet.
      if (isSplit(form.StockLedgerList, row)) row.EnableWarehousePopup = true;
      if (isSplit(form.BatchList, row)) row.EnableBatchPopup = true;
    }
    this.form.rowKind.more();
    this.form.parts.beginEdit();
  }
}
