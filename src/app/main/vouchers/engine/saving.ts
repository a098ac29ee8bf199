import { isRemaking } from '../../../core/constants/voucher-kinds.ts';
import type { VVDTO } from '../../../core/records/voucher-state.ts';
import type { BDDTO } from '../../../core/records/voucher.ts';
import { RoundValue, sum, ZeroIfNull } from '../../../core/session/values.ts';
import { tellsPayments, voucherRules } from '../../../core/voucher-rules.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import type { MessageIcon } from '../../../kit/dialog/message-box.ts';
import { amountText } from '../../../kit/numbers.ts';
import { bookAnew } from './booking.ts';
import { differ, earlyProblem, mayLackPayments, paidFor, placeOf, problemOf } from './saving-rules.ts';
import { isSplit } from './splits.ts';
import { tellUnread } from './unread.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

const isShort = ({ BMDTO: { AmountReceived } }: VVDTO, due: number): boolean =>
  ZeroIfNull(AmountReceived) > 0 && ZeroIfNull(AmountReceived) < due;

/** Saves the voucher. */
export class VoucherSaving {
  private readonly form: VoucherFormEngine;
  /** What the voucher came to when its amount could last be read, and the command since which that may have changed. */
  private seen?: { command: object; amount: number };

  constructor(form: VoucherFormEngine) {
    this.form = form;
  }

  /** "" when the voucher may be saved, otherwise what is wrong with it. */
  ValidateVoucher(): string {
    const { form } = this;
    const { VVDTO, app } = form;
    if (app.IsAccountLogin && app.AccountID > 0 && !VVDTO.AMDto.AccountID) VVDTO.AMDto.AccountID = app.AccountID;
    // A voucher is worth what its rows say. Goods that become others are summed up at what they cost, not at what they sell for.
    if (form.isLedgerOnly()) VVDTO.TDTO.Amount = sum(form.LedgerList, 'Credit');
    else if (!form.IsAccountingVoucher() && !isRemaking(form.kind))
      VVDTO.TDTO.Amount = RoundValue(form.TotalValue + ZeroIfNull(VVDTO.BMDTO.Round), 2);
    return problemOf(form);
  }

  /**
   * Other prices or terms came for the voucher as a whole, as with a party, a day or a price list. Whoever has given the command to save
   * before that, also if it still waits, has not seen the new amount. It then stands on the screen first, and the next F10 saves.
   * What somebody types himself is no such thing, be it a quantity, a discount or a charge: he means it.
   */
  pricedAnew(before = 0): void {
    if (differ(this.form, before, this.amount)) this.remember(this.form.keys.command, before);
  }

  /** What the voucher comes to, also where nothing of it is left to pay. */
  private get amount(): number {
    return ZeroIfNull(this.form.VVDTO.TDTO.Amount);
  }

  private remember(command: object | undefined, amount: number): void {
    if (command && this.seen?.command !== command) this.seen = { command, amount };
  }

  /** The person reads the amount now. */
  showsAmount(): void {
    this.seen = undefined;
  }

  /** Whether the person has seen the amount that would be saved. Otherwise he reads it now. */
  private async hasSeenAmount(): Promise<boolean> {
    const { form, seen, amount } = this;
    this.showsAmount();
    if (!seen || seen.command !== form.keys.page.command || !differ(form, seen.amount, amount)) return true;
    // Nobody pays for goods that are counted or become others, and delivery notes may tell no amounts.
    if (isRemaking(form.kind) || isOn(form.VVDTO.VSets?.HideRateAndAmountOptions)) return true;
    // The amount was typed as it stands on the paper of the supplier.
    if (form.ShowInvoiceAmount && !differ(form, form.InvoiceAmount, amount)) return true;
    const [now, before] = [amountText(amount), amountText(seen.amount)];
    await form.messages.first(`This comes to ${now} now, not to ${before}. Look at it, and save again.`);
    return false;
  }

  async CmdSave_Click(): Promise<void> {
    const { form } = this;
    if (form.DisableBtnSave) return;
    if (form.IsClearingVoucher && !(await form.start.begin())) return;
    // The stat type may have changed since the last amount was typed.
    if (form.isGstJournal() && !form.isOnlyShown()) form.rowKind.sum();
    const early = earlyProblem(form);
    if (early) return this.tell(early);
    if (form.isGstJournal() && this.lacksReferences()) {
      if (!(await form.payments.ShowBillwise(false))) return;
      form.keys.goesOn();
    }
    if (form.isOnlyShown()) return;
    if (tellUnread(form.messages)) return;

    form.DisableBtnSave = true;
    try {
      // Every row has the server's last word before the voucher is judged and sent.
      if (!(await form.rows.settled()) || !(await form.rows.followHeader())) return;
      const problem = this.ValidateVoucher();
      // Goods that nobody has priced are named by the server, with who can do it. Nobody pays before that is mended.
      const isUnpriced = form.rows.filled().some((row) => form.rows.lacksRate(row));
      if (problem && !(isUnpriced && problem === voucherRules.worth.message)) return await this.tell(problem);
      this.complete();
      if (!(await form.discounts.areAsTyped()) || !(await this.hasSeenAmount())) return;
      if (!isUnpriced && this.paymentsMissing()) {
        form.DisableBtnSave = false;
        return await form.payments.ShowPaymentDetails(!this.hasToldPayments());
      }
      await this.send();
    } finally {
      form.DisableBtnSave = false;
    }
  }

  /** Says what is wrong, and leads to where it is mended. */
  private async tell(problem: string): Promise<void> {
    await this.form.messages.alert(problem);
    const place = placeOf(problem);
    if (typeof place === 'function') await place(this.form);
    else document.querySelector<HTMLElement>(`[name="${place}"]`)?.focus();
  }

  private lacksReferences(): boolean {
    const { form } = this;
    const { AMDto } = form.VVDTO;
    return (
      !!AMDto.AccountID &&
      isOn(AMDto.IsBillwiseOn) &&
      !isOn(form.company.DisableBillwise) &&
      differ(form, sum(form.OutstandingList, 'Amount'), form.totals.owed() * form.behaviour)
    );
  }

  private complete(): void {
    const { form } = this;
    const { TDTO, BMDTO, AMDto } = form.VVDTO;
    if (!TDTO.VouID || isOn(form.VVDTO.IsNew)) TDTO.QueryVouNo = TDTO.VouNo;
    TDTO.AccountID = AMDto.AccountID;
    if (form.VoucherType !== 'Journal') BMDTO.Expenses = form.totals.GetTotalExpenses();
  }

  /** Where the person has to say how the money came, the payments must add up to what is due. */
  private paymentsMissing(): boolean {
    const { form } = this;
    const { VVDTO, company } = form;
    const ledger = isOn(VVDTO.AffectLedger);
    const due = form.totals.due();
    const advance = isOn(VVDTO.LblAdvanceVisible) && !ledger;
    const mayLack = mayLackPayments(form);
    const required =
      (advance &&
        !mayLack &&
        ZeroIfNull(VVDTO.BMDDTO.Advance) !== 0 &&
        !isOn(company.PostAdvanceAmountInSalesPersonAccount) &&
        !isOn(VVDTO.LblLocationCompanyVisible)) ||
      (ledger && VVDTO.BMDTO.BillType === 'OTHERS') ||
      // What was paid before the bill was changed pays it no more.
      (ledger && form.ListOfBMPDTO.length > 0) ||
      // Somebody at the counter has handed over less than the total.
      (ledger && isOn(VVDTO.IsPOSMode) && isShort(VVDTO, due)) ||
      (tellsPayments(form.kind, company) && !mayLack);
    return required && form.payments.takesPayments() && differ(form, paidFor(form), due);
  }

  /** Whoever has said already how the money came expects the voucher to be saved. All others know that they are asked. */
  private hasToldPayments(): boolean {
    const { VVDTO, ListOfBMPDTO, totals } = this.form;
    return ListOfBMPDTO.length > 0 || (isOn(VVDTO.IsPOSMode) && isShort(VVDTO, totals.due()));
  }

  private async send(): Promise<void> {
    const { form } = this;
    const { VVDTO } = form;
    const { TDTO } = VVDTO;
    // The server may ask for what changes the amount once more.
    this.remember(form.keys.page.command, this.amount);
    form.tries.begin();
    TDTO.IsVouNoTyped = isOn(VVDTO.IsNew) && ZeroIfNull(TDTO.VouNo) !== form.MaxVouNo;
    let told: Promise<void> | undefined;
    const reply = await form.ask(
      form.service.SaveVoucher(
        VVDTO.ScreenID,
        form.PDCMode,
        VVDTO,
        form.BDList,
        form.OutstandingList,
        VVDTO.ExpensesCombo,
        form.StockLedgerList,
        form.BatchList,
        form.ListOfBMPDTO,
        form.LedgerList,
      ),
      { stores: true, refused: (reason, icon, answer) => (told = this.mend(reason, icon, answer ?? {})) },
    );
    if (!reply) return told;
    form.tries.end();
    if (isOn(VVDTO.IsNew)) form.LastDate = TDTO.VouDate;
    this.tellSaved(reply);
    await this.beginNext(ZeroIfNull(reply.Transaction?.VouID));
  }

  private tellSaved(reply: Data): void {
    const { VVDTO, kind, messages, totals } = this.form;
    const { TDTO, BMDTO, AMDto, IsPOSMode } = VVDTO;
    // Whoever corrects a bill has given it back already.
    const refund = TDTO.VouID ? 0 : ZeroIfNull(BMDTO.AmountRefund);
    // The next customer is served by then: whoever sells over the counter hears only what he gives back.
    const isCounter = isOn(IsPOSMode) && kind.rows === 'items';
    if (refund) messages.notice(`Refund: ${amountText(refund)}`);
    else if (!isCounter) messages.notice(`Voucher saved successfully: ${reply.Transaction?.QueryVouNo ?? ''}`);
    const whose = `Still open for ${AMDto.AccountName}`;
    if (reply.StillOpen) messages.remind(`${whose}: ${reply.StillOpen}`, whose);

    const onAccount = totals.leftOnAccount();
    if (onAccount)
      messages.remind(`${amountText(onAccount)} paid in advance stays on the account of ${AMDto.AccountName}`);
  }

  /** Clears the screen for the next voucher, and does what the series wants with the one that was saved. */
  private async beginNext(saved: number): Promise<void> {
    const { form } = this;
    const { VVDTO, app } = form;
    // The next number brings new settings, so what follows the save is decided before.
    const { PrintAfterSave, PrintConfirmation, DoNotClearAfterSave, EnablePrintFileSelection } = VVDTO.VTLoc ?? {};
    const prints = (isOn(PrintAfterSave) || isOn(PrintConfirmation)) && !isOn(VVDTO.ApprovalPendingForThisVoucher);
    const reopens = isOn(DoNotClearAfterSave) && !form.ParamVouID;
    VVDTO.ApprovalPendingForThisVoucher = false;
    // The saved voucher must not be taken for one that only held stock.
    VVDTO.TDTO.VouID = 0;
    await form.clearing.CmdNew_Click();
    if (app.IsAccountLogin || !saved) return;
    if (reopens) await form.loading.FillDetails(saved);
    // Whoever may not print is not asked either.
    if (!prints || !form.rights.may('CanPrint')) return;
    const asks = isOn(PrintConfirmation);
    if (asks && !(await form.messages.offer('Confirm Print ?', 'Do you want to print?'))) return;
    // Whoever has said yes knows that he chooses the format next.
    await form.printing.PrintVoucher(saved, isOn(EnablePrintFileSelection), asks);
  }

  /**
   * The server has refused the voucher, or could not be reached. What it lacks is asked for, and the save goes on; what has changed
   * meanwhile is brought up to date, and everything else is told. Ends when the person has answered.
   */
  private mend(reason: string, icon: MessageIcon, answer: Data): Promise<void> {
    const { form } = this;
    if (icon === 'error') form.tries.lost();
    else form.tries.refused();
    const rowOf = (number: unknown) => form.rows.filled()[ZeroIfNull(number) - 1];
    const [unsaid, booked, unpriced] = [answer.UnsaidRow, answer.BookedRow, answer.UnpricedRow].map(rowOf);
    if (unsaid) return this.askWhere(reason, unsaid);
    if (booked) return this.askWhen(reason, booked);
    if (unpriced) return this.askRate(reason, unpriced);
    if (answer.Taxation !== undefined) return this.followPrices(reason, answer.Taxation);
    if (answer.ArePricesOld) return this.renewPrices(reason);
    // A typed number that is taken gives way to the next free one.
    const next = ZeroIfNull(answer.Transaction?.VouNo);
    if (next) form.MaxVouNo = form.VVDTO.TDTO.VouNo = next;
    const told = form.messages.alert(reason, icon);
    // Settings may have changed since the voucher was begun. Then the next try goes by the new ones.
    void form.otherCompany.renew().then((isChanged) => isChanged && form.totals.BillingSummary());
    return told;
  }

  /** The goods of a row lie elsewhere, or in batches. */
  private async askWhere(reason: string, row: BDDTO): Promise<void> {
    const { form } = this;
    await form.messages.alert(reason);
    const others = form.stock.waiting().filter(({ BillingID }) => BillingID !== row.BillingID);
    // Of an order with several pieces all are asked for now, and what they come to is read once.
    for (const next of [row, ...others]) {
      if (form.kind.name === 'Physical Stock') await form.stock.divideAnew(next);
      else await form.stock.OpenPopup(next, '', {}, false);
      if (!isOn(next.EnableWarehousePopup) && !isSplit(form.BatchList, next)) return;
    }
    await this.goOn();
  }

  private async askRate(reason: string, row: BDDTO): Promise<void> {
    const { form } = this;
    await form.messages.alert(reason);
    form.toRow(row, 'Rate');
  }

  /** The business has decided meanwhile whether its prices contain the tax. Whoever reads it sees the new amount. */
  private async followPrices(reason: string, Taxation: number): Promise<void> {
    const { form } = this;
    form.VVDTO.VSets.TaxIncludedInProductRates = Taxation > 0;
    form.VVDTO.BMDDTO.Taxation = Taxation;
    if (await form.header.TaxationChanged()) await form.messages.alert(reason);
  }

  /** The goods cost something else than when they were typed. Whoever reads it sees the new amount. */
  private async renewPrices(reason: string): Promise<void> {
    const { form } = this;
    if (await form.rows.RecalculateAllDetails(undefined, true)) await form.messages.alert(reason);
  }

  /** Somebody else was quicker to book that hour. */
  private async askWhen(reason: string, row: BDDTO): Promise<void> {
    const { form } = this;
    await form.messages.alert(reason);
    if (await bookAnew(form, row)) await this.goOn();
  }

  /** The person has said what was missing. Whoever gives the command once more means nothing else by that. */
  private async goOn(): Promise<void> {
    this.form.keys.goesOn();
    if ((await this.form.rows.settled()) && (await this.hasSeenAmount())) await this.send();
  }
}
