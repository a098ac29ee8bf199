import type { BatchDTO } from '../../../core/records/masters.ts';
import type { BDDTO } from '../../../core/records/voucher.ts';
import { isOn } from '../../../kit/data.ts';
import { readNumber } from '../../../kit/numbers.ts';
import { differ, paidFor } from './saving-rules.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** What shall be billed: a code that was scanned or typed, or goods that somebody has chosen, which need no code. */
interface Asked {
  text: string;
  goods: Pick<BDDTO, 'ProductID' | 'BatchID'>;
  /** It was found by its name: how many there are is typed next. */
  isNamed?: boolean;
}

/** Bills codes one after the other, in the order in which they came. A scanner waits for nobody. */
export class VoucherCounter {
  private readonly form: VoucherFormEngine;
  private readonly waiting: Asked[] = [];
  private work?: Promise<void>;
  /** The last code is not on the bill, and nobody has read so yet. After an arrow, its quantity is typed next. */
  private missing?: 'code' | 'quantity';
  /** Who had been chosen for rows that name nobody, by their ids, since somebody else was. */
  private readonly sellers = new Map<number, number>();
  /** When somebody was chosen last, since the last article. */
  private chosenAt = -Infinity;
  /** Why codes are not on the bill, until the person is told. */
  private problems: string[] = [];
  /** Ends when the person has read it. */
  private told?: Promise<void>;
  /** What was scanned since this bill was closed; undefined while it is open. */
  private next?: Asked[];
  /** The row that was billed last. */
  private latest?: BDDTO;
  /** What was scanned after a bill that a message has kept open. */
  private readonly apart: Asked[] = [];

  constructor(form: VoucherFormEngine) {
    this.form = form;
  }

  /** Whether the type "RETURN" is chosen, and a row is free for what comes back or takes something back already. */
  takesBack(row: BDDTO): boolean {
    const { kind, VVDTO, rows } = this.form;
    return !!kind.pos && VVDTO.CmbTypeText === 'RETURN' && (rows.isEmpty(row) || isOn(row.IsReturn));
  }

  /**
   * Somebody else is chosen than `before`. He has sold all rows that name nobody, as when a mistake is corrected, unless an article
   * follows: then he sells that one.
   */
  sellerChosen(before: number): void {
    const now = performance.now();
    // Arrows and letters lead to a name by way of others. Whoever stood there for less than a second was not meant.
    const isPassed = now - this.chosenAt < 1000;
    this.chosenAt = now;
    // Goods may be scanned before anybody is chosen: they are for the first who is.
    if (!before || isPassed) return;
    for (const { BillingID, IsReturn } of this.form.rows.filled())
      if (!isOn(IsReturn) && !this.sellers.has(BillingID!)) this.sellers.set(BillingID!, before);
  }

  /** An article follows. The rows before it stay with whoever had been chosen for them. */
  keepSellers(): void {
    for (const row of this.form.rows.filled()) {
      const seller = this.sellers.get(row.BillingID!);
      if (seller) row.SalesPersonUserID ||= seller;
    }
    this.sellers.clear();
    this.chosenAt = -Infinity;
  }

  /** Takes the code that was typed into its box. Answers whether there was one. */
  takeTyped(): boolean {
    const { form } = this;
    const typed = form.TypedCode.trim();
    form.TypedCode = '';
    // Articles can have codes that look like quantities.
    const isQuantity = this.missing === 'quantity' && !!typed && readNumber(typed) !== undefined;
    if (!isQuantity) this.take(typed);
    else {
      this.missing = 'code';
      this.problems.push(`The quantity "${typed}" belongs to no article.`);
      void this.mention();
    }
    return !!typed && !isQuantity;
  }

  /** From the moment when somebody pays or saves, codes belong to the next bill. */
  take(code: string): void {
    if (code.trim()) this.add({ text: code.trim(), goods: {} });
  }

  /**
   * The same for goods that were chosen by their name or tile. Another article may have that name as its code. Each touch of a tile
   * is one piece more; after a name the quantity follows, as at the desk.
   */
  takeChosen(
    { ProductID, BatchID, ProductName }: Pick<BDDTO, 'ProductID' | 'BatchID' | 'ProductName'>,
    isNamed = false,
  ): void {
    this.add({ text: ProductName ?? '', goods: { ProductID, BatchID }, isNamed });
  }

  private add(asked: Asked): void {
    // Somebody may have closed the next bill as well, while a question about this one stood above it.
    const isOver = !this.next || this.next.length > 0;
    if (isOver && this.form.keys.unheard === 'F10') return void this.keepApart(asked);
    (this.next ?? this.waiting).push(asked);
    if (!this.next) void this.billed();
  }

  /** Whoever has closed the bill goes on with the next customer, and has yet to read why this one is still there. */
  private async keepApart(asked: Asked): Promise<void> {
    const { form, apart } = this;
    if (apart.push(asked) > 1) return;
    while (form.keys.unheard) await new Promise((resolve) => setTimeout(resolve, 50));
    await form.messages.alert(notBilled(apart.splice(0).map(({ text }) => text)));
  }

  private billed(): Promise<void> {
    this.work ??= this.billAll().finally(() => (this.work = undefined));
    return this.work;
  }

  private async billAll(): Promise<void> {
    const { form, waiting } = this;
    let isCounted = true;
    while (waiting.length) {
      // A finger that leaves the customer's number for a tile does both at once, and the customer brings all rows anew.
      while (form.busy.covered()) await new Promise((resolve) => setTimeout(resolve, 10));
      const asked = waiting.shift()!;
      const problem = await this.bill(asked);
      this.missing = problem ? 'code' : undefined;
      if (problem) this.problems.push(problem);
      isCounted = !asked.isNamed || !!problem;
    }
    // What is weighed says only on the scales how much it is.
    const isWeighed = (row: BDDTO) => row.BillingID === this.latest?.BillingID && form.rows.lacksQty(row);
    if (!isCounted || form.rows.filled().some(isWeighed)) this.toQuantity();
    else form.toFirstEditor();
    void this.mention();
  }

  /**
   * Says by the way what is not on the bill, once nobody types or scans. Whoever goes on without reading it loses none of his
   * codes. He is told again with the next one, and before the bill is closed.
   */
  private async mention(): Promise<void> {
    const { keys, messages } = this.form;
    while (this.problems.length && keys.next()) await new Promise((resolve) => setTimeout(resolve, 50));
    // Closing the bill says it by itself.
    if (this.next || this.told || !this.problems.length) return;
    const problems = this.problems.splice(0);
    let isRead = true;
    await (this.told = messages.mention(problems.join('\n'), 'warning', () => (isRead = false)));
    this.told = undefined;
    // Codes that were scanned while he read are not on the bill either.
    const isMore = this.problems.length > 0;
    if (isRead) this.missing = isMore ? 'code' : undefined;
    else this.problems.unshift(...problems);
    if (isMore) void this.mention();
  }

  /** Says what is not on the bill. Answers nothing where there is nothing to read. */
  private tell(): Promise<void> | undefined {
    const problems = this.problems.splice(0);
    if (problems.length)
      this.told = this.form.messages.alert(problems.join('\n')).finally(() => {
        this.told = undefined;
        this.missing = undefined;
      });
    return this.told;
  }

  /** Answers why the code is not on the bill, if it is not. Where a product has several batches, they are chosen first. */
  private async bill(what: Asked, picked?: BatchDTO): Promise<string | undefined> {
    const { form } = this;
    const { text: code, goods, isNamed = false } = what;
    if (form.isOnlyShown()) return `${code}: click Edit to proceed.`;
    if (form.IsClearingVoucher && !(await form.start.begin())) return `${code} is not on the bill.`;
    this.keepSellers();
    const batch: BatchDTO = { ...goods, ...picked };
    const { BatchID, QueryWarehouseID: WarehouseID, Qty: BilledQty } = batch;
    const asked = {
      TxtProductCodeText: code,
      ProductID: goods.ProductID ?? 0,
      BatchID,
      WarehouseID,
      BilledQty,
      IsNamed: isNamed,
    };
    Object.assign(form.VVDTO, asked, { ShowBatchPopup: false });
    const before = new Map(form.BDList.map((row) => [row.BillingID, told(row)]));
    let problem = '';
    const done = await form.rows.replaceAll(
      () => form.service.POSSelectProduct(form.VVDTO, form.BDList, form.BatchList),
      { refused: (reason) => (problem = `${code}: ${reason}`) },
    );
    Object.assign(form.VVDTO, { TxtProductCodeText: '', IsNamed: false });
    form.offerRow();
    if (!done) return problem || `${code} is not on the bill.`;
    form.stock.takeMore();
    const lines = form.VVDTO.SoldLines ?? [];
    // Whoever is asked from which bill or batch they are says there how many.
    if (lines.length || isOn(form.VVDTO.ShowBatchPopup)) what.isNamed = false;
    form.VVDTO.SoldLines = [];
    // Which of his bills somebody brings his goods back from decides what he gets for them.
    if (lines.length && !(await form.loading.choosePending(lines))) return `${code} is not on the bill.`;
    this.latest = form.rows.filled().find((row) => told(row) !== before.get(row.BillingID)) ?? this.latest;
    if (this.latest) form.showRow(this.latest);
    const { ErrorMessage, ShowBatchPopup, ProductID, POSAlertMessage, TxtRateText } = form.VVDTO;
    Object.assign(form.VVDTO, { ErrorMessage: '', ShowBatchPopup: false });
    // What people want to know of an article stops no scan.
    if (!ErrorMessage && !isOn(ShowBatchPopup) && POSAlertMessage) form.messages.notice(POSAlertMessage);
    if (ErrorMessage || !isOn(ShowBatchPopup)) return ErrorMessage;
    const batches = await form.stock.pickBatches(ProductID);
    const problems = batches.length ? [] : [`${code} is not on the bill.`];
    for (const batch of batches) {
      // The rate that was typed with their article is for each of them.
      form.VVDTO.TxtRateText = TxtRateText;
      const missing = await this.bill({ text: code, goods: { ProductID } }, batch);
      if (missing) problems.push(missing);
    }
    return problems.join('\n');
  }

  /** Goes to the quantity of the article that was billed last. Where that is missing, a quantity is for no other one. */
  toQuantity(): void {
    if (this.missing) return void (this.missing = 'quantity');
    const rows = this.form.rows.filled();
    const row = rows.find(({ BillingID }) => BillingID === this.latest?.BillingID) ?? rows.at(-1);
    if (row) this.form.toRow(row, 'Qty');
  }

  /** The button asks how the money came, unless that was told; the key takes it as the series says. */
  save(byKey: boolean): Promise<void> {
    return this.close(() => {
      const { form } = this;
      const asks = !byKey && isOn(form.VVDTO.VT.AffectLedger) && differ(form, paidFor(form), form.totals.due());
      return asks ? form.payments.ShowPaymentDetails() : form.saving.CmdSave_Click();
    });
  }

  /** Asks how the money came, and then saves. */
  pay(): Promise<void> {
    return this.close(() => this.form.payments.ShowPaymentDetails());
  }

  /** Does what belongs to the end of a bill, once all is on it that was scanned before. */
  private async close(work: () => Promise<void>): Promise<void> {
    if (this.next) return;
    const { saving, VVDTO } = this.form;
    const { Amount } = VVDTO.TDTO;
    // A code without its Enter is on the bill, too. What the bill comes to then is read before it is saved.
    const isTyped = this.takeTyped();
    this.next = [];
    const missed: string[] = [];
    this.form.keys.missed = (key) => missed.push(key);
    // The next bill may be scanned and closed before this one is saved. A question by the way is answered at once.
    const release = this.form.keys.waiting.hold({ untilDialog: true });
    try {
      await this.work;
      if (isTyped) saving.pricedAnew(Amount);
      // A bill that lacks something is not closed before the person knows.
      await (this.tell() ?? work());
    } finally {
      const codes = this.next;
      this.next = undefined;
      this.form.keys.missed = undefined;
      this.begin(codes, codesIn(missed));
      release();
    }
  }

  /**
   * Bills what was scanned for the next customer. An old bill that is still there is no place for it. What he typed over a message is
   * not on any bill.
   */
  private begin(codes: readonly Asked[], missed: readonly string[]): void {
    const { form } = this;
    const isFree = !form.rows.filled().length;
    if (isFree && codes.length) {
      this.waiting.push(...codes);
      void this.billed();
    }
    const left = [...(isFree ? [] : codes.map(({ text }) => text)), ...missed];
    if (left.length) void form.messages.alert(notBilled(left));
  }
}

/** What a scan can change in a row: how many there are, or which piece of an order it is. */
const told = ({ Qty, BatchName }: BDDTO): string => `${Qty} ${BatchName ?? ''}`;

const notBilled = (codes: readonly string[]): string =>
  `These are not on this bill. Scan them again for the next customer: ${codes.join(', ')}`;

/** The codes among keys that were typed blind. What follows upon an arrow is a quantity. */
const codesIn = (keys: readonly string[]): string[] =>
  keys
    .map((key) => ({ Enter: '\n', ArrowDown: '\t' })[key] ?? (key.length === 1 ? key : ''))
    .join('')
    .split('\n')
    .map((line) => line.split('\t')[0].trim())
    .filter(Boolean);
