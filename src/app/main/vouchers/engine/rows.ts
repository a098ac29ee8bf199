import type { Call } from '../../../core/calls/call.ts';
import { fresh } from '../../../core/records/fresh.ts';
import { PMDTO } from '../../../core/records/masters.ts';
import { BDDTO, LedgerEntryDTO } from '../../../core/records/voucher.ts';
import { RoundValue, ZeroIfNull } from '../../../core/session/values.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { bare, copy, live } from '../../../kit/live.ts';
import { type LineAnswer, LineReplay, type LineState } from './line-replay.ts';
import { putBack } from './put-back.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** Codes of steps that belong to no column. */
const afterFill = 1;
const expensesChanged = 8;

const jewellers = ['JEWELLERY (WHOLESALE)', 'JEWELLERY (RETAIL)'];

/** The item rows. People type, the server calculates, and neither waits for the other. */
export class VoucherRows {
  private readonly form: VoucherFormEngine;
  private readonly replay: LineReplay<BDDTO>;
  /** Changes whenever another voucher takes the screen; answers for an earlier one are dropped. */
  private document = {};

  constructor(form: VoucherFormEngine) {
    this.form = form;
    this.replay = new LineReplay<BDDTO>({
      calculate: (row, code) => this.calculate(row, code),
      fill: (row) => this.fillProduct(row),
      afterFill: (row) => (ZeroIfNull(row.Qty) ? afterFill : undefined),
      counts: (row) => !this.isEmpty(row),
      copy,
      state: () => live({ busy: false }),
      answered: () => form.totals.BillingSummary(),
    });
  }

  isEmpty(row: BDDTO): boolean {
    return !(ZeroIfNull(row.ProductID) > 0);
  }

  stateOf(row: BDDTO): LineState {
    return this.replay.stateOf(row);
  }

  filled(): BDDTO[] {
    return this.form.BDList.filter((row) => !this.isEmpty(row));
  }

  // Rows come and go

  addItem(count = 1): void {
    const { BDList } = this.form;
    for (let n = Math.max(1, count); n > 0; n--)
      BDList.push({ ...BDDTO(), SNo: BDList.length + 1, EnableWarehousePopup: false, EnableBatchPopup: false });
  }

  CheckAndAddRow(): void {
    if (!this.form.BDList.some((row) => this.isEmpty(row))) this.addItem();
  }

  async GetEmptyRowAndFillDetails(ProductID: number, SalesPersonUserID: number, DeliveryDateTime: Date): Promise<void> {
    this.CheckAndAddRow();
    const row = this.form.BDList.find((candidate) => this.isEmpty(candidate))!;
    await this.choose(row, { ProductID, SalesPersonUserID, DeliveryDateTime, Qty: 1 });
  }

  /** Puts a chosen product into a row. Typing goes on in the row while the server fills it. */
  async choose(row: BDDTO, product: Partial<BDDTO>): Promise<void> {
    const { form, document } = this;
    const done = this.replay.fill(row, (target) => void Object.assign(target, product));
    if (!form.device.isPhone()) this.CheckAndAddRow();
    if (!(await done) || document !== this.document) return;
    if (row['EnableBatchPopup'] === true || row['EnableWarehousePopup'] === true) await form.popups.OpenPopup(row);
  }

  async removeItem(row: BDDTO): Promise<void> {
    const { form } = this;
    const { VVDTO, service, messages } = form;
    if (isOn(VVDTO['CmdEditVisible'])) return messages.alert('Click Edit to proceed.');
    if (!isOn(VVDTO['CmdSaveVisible'])) return messages.alert('Permission denied.');
    if (this.isEmpty(row)) return;
    if (ZeroIfNull(VVDTO.TDTO.VouID) > 0) {
      if (isOn(row['IsUsed'])) return messages.alert('This product is already imported in other voucher.');
      const outward = form.behaviour === 1;
      const old = ZeroIfNull(row['OldBillingID']);
      const id = outward && old > 0 ? old : ZeroIfNull(row.BillingID);
      const stored = !(outward && !ZeroIfNull(row.BillingID));
      if (stored && (await form.ask(service.MarkBillingDetailsAsDeleted(id, form.behaviour))) === undefined) return;
    }
    await this.RemoveItemRow(row);
  }

  private async RemoveItemRow(row: BDDTO): Promise<void> {
    const { form } = this;
    const reply = await form.ask(form.service.DeleteProductRow(form.VVDTO, form.BatchList, [row]));
    if (!reply) return;
    if (!isOn(reply.IsDeleted)) return form.messages.alert('Cannot delete');
    this.replay.forget(row);
    form.BatchList = form.BatchList.filter((batch) => !this.belongs(batch, row));
    form.StockLedgerList = form.StockLedgerList.filter((split) => !this.belongs(split, row));
    form.BDList.splice(form.BDList.indexOf(row), 1);
    if (!form.BDList.length && !form.device.isPhone()) this.addItem();
    form.BDList.forEach((other, index) => (other.SNo = index + 1));
    form.totals.BillingSummary();
    this.shareExpenses();
  }

  /** Spreads the expenses over the rows by their taxable amounts, where the voucher type taxes expenses. */
  private shareExpenses(): void {
    const { form } = this;
    const { company, VVDTO } = form;
    const toTrading =
      isOn(company.EnableMultipleTrading) &&
      isOn(company.PostPurchaseExpensesToTradingAccount) &&
      !isOn(VVDTO['MainTransactionTypeIsSales']) &&
      form.behaviour === -1;
    const expenses = form.totals.GetTotalExpenses();
    const taxed = isOn(VVDTO.VSets?.['EnableTaxOnExpenses']) && expenses > 0;
    const field = toTrading ? 'PurchaseExpenses' : 'ExpenseAmount';
    const total = form.TaxableAmount;
    for (const row of this.filled()) {
      const share = total > 0 && (toTrading || taxed) ? (expenses / total) * ZeroIfNull(row['TaxableAmount']) : 0;
      if (ZeroIfNull(row[field]) !== RoundValue(share, 2))
        void this.replay.edit(row, (target) => (target[field] = RoundValue(share, 2)), expensesChanged);
    }
  }

  // Calculation

  /** Changes a row, and has the server calculate it from the changed column on. */
  CalculateAllValues(row: BDDTO, change: (row: BDDTO) => void, code?: number): void {
    void this.replay.edit(row, change, code);
  }

  ColQtyChanged(row: BDDTO, change: (row: BDDTO) => void): void {
    const weighs = !jewellers.includes(this.form.company.BusinessVertical ?? '');
    const changed = (target: BDDTO) => {
      change(target);
      if (!weighs || this.isEmpty(target)) return;
      target.Unit ||= 1;
      target['RateFor'] ||= 1;
      target.NetWeight = target.GrossWeight = RoundValue(ZeroIfNull(target.Qty) * target.Unit, 4);
    };
    this.CalculateAllValues(row, changed, this.form.VVDTO['ColQty']);
  }

  /** Waits until the server has answered for every row. A row that it still refuses gets the focus, and its reason is told. */
  async settled(): Promise<boolean> {
    const [refused] = await this.replay.settled();
    if (!refused) return true;
    await this.form.messages.alert(`Row ${refused.SNo}: ${this.stateOf(refused).refused ?? ''}`);
    return false;
  }

  /** Another voucher takes the screen. */
  forget(): void {
    this.document = {};
    this.replay.forget();
  }

  private async calculate(row: BDDTO, code: number): Promise<LineAnswer> {
    const PDto = await this.product(row.ProductID!);
    const { service, VVDTO } = this.form;
    return this.answer(service.CalculateAllValues([row], { ...bare(VVDTO), PDto }, code), ({ BDDTO }) => BDDTO);
  }

  private fillProduct(row: BDDTO): Promise<LineAnswer> {
    const { form, document } = this;
    const sent = copy(form.VVDTO);
    const call = form.service.FillVoucherProductDetails([row], sent, form.PDTOList, form.BDList);
    return this.answer(
      call,
      ({ BDDTO, VVDTO, PDTO }) => {
        if (document !== this.document) return {};
        // What was typed into the header meanwhile is newer than the reply.
        if (VVDTO) {
          putBack(VVDTO, sent, form.VVDTO);
          form.VVDTO = VVDTO;
        }
        if (PDTO) form.PDTOList.push(PDTO);
        return BDDTO;
      },
      form,
    );
  }

  private async answer(call: Call, row: (reply: Data) => Data, turn?: object): Promise<LineAnswer> {
    let refusal: LineAnswer = { refused: '' };
    const refused = (reason: string, icon: string) => (refusal = { refused: reason, lost: icon === 'error' });
    const reply = await this.form.ask(call, { cover: false, refused, turn });
    return reply ? { row: bare(row(reply)) ?? {} } : refusal;
  }

  /** A row is calculated with its own product's record only. */
  private async product(id: number): Promise<PMDTO> {
    const { form } = this;
    const known = this.GetPDTO(id);
    if (known.ProductID) return known;
    const record = await form.ask(form.service.GetPDTO(id, form.VVDTO.TDTO), { cover: false, refused: () => 0 });
    if (ZeroIfNull(record?.ProductID) > 0) form.PDTOList.push(record);
    return this.GetPDTO(id);
  }

  GetPDTO(ProductID: number | undefined): PMDTO {
    return this.form.PDTOList.findLast((product) => product.ProductID === ProductID) ?? fresh(PMDTO);
  }

  // Operations that answer all rows at once

  /** Takes over the rows and the state that the server answers; nothing when it refuses. */
  async replaceAll(call: () => Call): Promise<boolean> {
    const { form } = this;
    if (!(await form.busy.during(() => this.settled()))) return false;
    const reply = await form.ask(call(), { turn: form });
    if (!reply) return false;
    form.BDList = reply.BDCombo ?? form.BDList;
    form.VVDTO = reply.VVDTO ?? form.VVDTO;
    form.totals.BillingSummary();
    return true;
  }

  async RecalculateAllDetails(): Promise<void> {
    await this.replaceAll(() => this.form.service.ReCalculateAllDetails(this.form.VVDTO, this.form.BDList));
  }

  /** Applies the bill's own discount rate to every row: the cash discount ("CD") or the special one ("SPD"). */
  async applyDiscount(kind: 'CD' | 'SPD'): Promise<void> {
    const { form } = this;
    form.VVDTO['IsCalculatingCDSPD'] = true;
    await this.replaceAll(() => form.service[`Check${kind}`](form.VVDTO, form.BDList));
    form.VVDTO['IsCalculatingCDSPD'] = false;
  }

  async discountRateChanged(kind: 'CD' | 'SPD'): Promise<void> {
    this.form.VVDTO[`Txt${kind}Amount`] = 0;
    await this.applyDiscount(kind);
  }

  /** A discount typed as an amount becomes the rate that gives it; without anything to take it from it is discarded. */
  async discountAmountChanged(kind: 'CD' | 'SPD'): Promise<void> {
    const { form } = this;
    const { VVDTO } = form;
    const before = kind === 'SPD' ? ZeroIfNull(VVDTO['TxtCDAmount']) : 0;
    const base = form.SubTotal - form.DiscountAmount - form.SchemeAmount - before;
    if (RoundValue(base, 2) === 0) {
      VVDTO[`Txt${kind}Amount`] = 0;
      return;
    }
    const decimals = kind === 'CD' ? (form.company.CurrencyDecimal ?? 2) : 3;
    VVDTO.BMDTO[`${kind}Rate`] = RoundValue((ZeroIfNull(VVDTO[`Txt${kind}Amount`]) / base) * 100, decimals);
    await this.applyDiscount(kind);
  }

  /** At the point of sale a typed or scanned code becomes a row, or asks for the batch first. */
  async GetProductID(): Promise<void> {
    const { form } = this;
    if (!(await this.replaceAll(() => form.service.POSSelectProduct(form.VVDTO, form.BDList)))) return;
    const { VVDTO } = form;
    if (VVDTO['ErrorMessage']) {
      const message = VVDTO['ErrorMessage'];
      VVDTO['ErrorMessage'] = '';
      await form.messages.alert(message);
    } else if (isOn(VVDTO['ShowBatchPopup'])) {
      await form.popups.OpenPopup(live({ ...BDDTO(), ProductID: VVDTO['ProductID'], EnableBatchPopup: true }));
    }
  }

  async ReCalculateCostRates(): Promise<void> {
    const { form } = this;
    Object.assign(form.VVDTO, { CalculateSalesRate: false, DoNotCalculateSalesRate: true });
    await Promise.all(
      this.filled().map(async (row) => {
        row['CostRate'] = 0;
        const call = form.service.CalculateCostRate(
          JSON.stringify(row),
          form.VVDTO,
          this.GetPDTO(row.ProductID),
          form.VVDTO.TDTO,
        );
        const reply = await form.ask(call, { cover: false, refused: () => 0 });
        if (reply?.BDDTO) Object.assign(row, bare(reply.BDDTO));
      }),
    );
  }

  // Splits over warehouses and batches hang on the rows' billing ids, which change when an edit begins.

  private belongs(split: Data, row: BDDTO): boolean {
    const old = ZeroIfNull(row['OldBillingID']);
    return split['BillingID'] === row.BillingID || (old > 0 && split['BillingID'] === old);
  }

  isSplit(splits: readonly Data[], row: BDDTO): boolean {
    return splits.some((split) => this.belongs(split, row));
  }

  /** The server gave every row a new billing id for the edit; the warehouse splits follow. */
  beginEdit(rows: BDDTO[]): void {
    const { form } = this;
    form.BDList = rows;
    for (const row of form.BDList) {
      row['EnableWarehousePopup'] = this.isSplit(form.StockLedgerList, row);
      row['EnableBatchPopup'] = this.isSplit(form.BatchList, row);
      for (const split of form.StockLedgerList) if (this.belongs(split, row)) split.BillingID = row.BillingID;
    }
    this.CheckAndAddRow();
  }

  // Ledger rows

  AddLedgerRow(): void {
    const { LedgerList } = this.form;
    const total = (field: 'Debit' | 'Credit') => LedgerList.reduce((sum, row) => sum + ZeroIfNull(row[field]), 0);
    const DrCr = LedgerList.length && total('Debit') > total('Credit') ? 'Cr' : 'Dr';
    LedgerList.push({ ...LedgerEntryDTO(), SNo: LedgerList.length + 1, DrCr });
  }

  CheckAndAddLedgerRow(): void {
    if (!this.form.LedgerList.some((row) => !row.AccountID)) this.AddLedgerRow();
  }
}
