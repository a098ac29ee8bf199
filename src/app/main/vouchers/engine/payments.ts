import type { AMDTO } from '../../../core/records/masters.ts';
import { RoundValue, ZeroIfNull } from '../../../core/session/values.ts';
import { isExchanged } from '../../../core/voucher-rules.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { bare } from '../../../kit/live.ts';
import { amountText } from '../../../kit/numbers.ts';
import type { BillsAnswer, BillsQuestion } from './questions.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** An amount of a party that can settle its open bills. */
interface Settlement {
  party: AMDTO;
  /** Signed as a posting to the party. */
  amount: number;
  entry: string;
}

/** How the money of a voucher comes, and which bills it settles. */
export class VoucherPayments {
  private readonly form: VoucherFormEngine;

  constructor(form: VoucherFormEngine) {
    this.form = form;
  }

  /** Whether the person says how the money came: nothing is paid for returned goods that are exchanged. */
  takesPayments(): boolean {
    const { VVDTO, VoucherType, company, kind } = this.form;
    if (VoucherType !== 'Sale Return') return true;
    // A stored return stays what it was, whatever the business has decided since.
    const { IsNew, AMDto, BMDTO } = VVDTO;
    const forExchange = isOn(IsNew) ? isExchanged(kind, AMDto.AccountID, company) : isOn(BMDTO.IsExchanged);
    return !forExchange && isOn(VVDTO.VT.AffectLedger);
  }

  /** How the money came. Whoever says so has the voucher saved. A save may come here unexpectedly. */
  async ShowPaymentDetails(isExpected = true): Promise<void> {
    const { form } = this;
    // What is due is known once every row is calculated.
    if (!(await form.rows.settled())) return;
    const { VVDTO, VoucherType, app, messages } = form;
    const { TDTO, VSets, AMDto } = VVDTO;
    if (isOn(VSets?.BlockCashModeOfPayments) && isOn(VSets?.BlockCardModeOfPayments) && !AMDto.AccountID)
      return messages.alert('Invalid A/c Name');
    if (!this.takesPayments()) return;
    const refund = ZeroIfNull(TDTO.Amount) < 0 && !isOn(VSets?.AllowZeroValueInVoucher) && VoucherType !== 'Sale';
    if (refund && !isOn(app.User.CanAllowRefundInPOS)) return messages.alert('Amount cannot be negative');
    if (!(await form.discounts.areAsTyped())) return;

    // Credit notes that are chosen there pay nothing before the payments are accepted.
    let references = form.OutstandingList;
    const notes = async (amount: number, typed?: string) => {
      if (ZeroIfNull(TDTO.Amount) <= 0) return undefined;
      const { worth } = form.totals;
      const owed = RoundValue(amount * worth, 2);
      const isPaidInAdvance = form.totals.left() < ZeroIfNull(TDTO.Amount);
      const chosen = await this.ask(
        { party: AMDto, amount: owed, entry: '1' },
        references,
        { paying: true, isExpected: true, rows: isPaidInAdvance ? form.BDList : [] },
        typed,
      );
      references = chosen?.references ?? references;
      return chosen && RoundValue(chosen.paid / worth, 2);
    };
    const locked = form.isOnlyShown();
    const question = { state: VVDTO, due: form.totals.due(), locked, payments: form.ListOfBMPDTO, notes, isExpected };
    form.saving.showsAmount();
    const paid = await form.questions.payments(question);
    if (!paid) return isOn(VVDTO.IsPOSMode) ? form.toFirstEditor() : undefined;
    form.ListOfBMPDTO = paid.payments;
    form.OutstandingList = references;
    Object.assign(form.VVDTO, bare(paid.state));
    form.keys.goesOn();
    // What is typed from now on belongs to the next voucher.
    await form.saving.CmdSave_Click().finally(form.keys.waiting.hold({ untilDialog: true }));
  }

  /**
   * Which bills the voucher settles, or in a journal the entry in hand, for parties whose bills are followed one by one. False when
   * the person closes the question. A save that lacks them comes here unexpectedly.
   */
  async ShowBillwise(isExpected = true): Promise<boolean> {
    const { form } = this;
    const { AMDto, TDTO } = form.VVDTO;
    const settled =
      form.kind.rows === 'ledger'
        ? ofEntry(form.row)
        : { party: AMDto, amount: form.totals.owed() * form.behaviour, entry: '1' };
    if (!settled?.amount || (form.kind.rows !== 'ledger' && ZeroIfNull(TDTO.Amount) <= 0)) return true;
    if (!this.follows(settled.party)) return true;
    const chosen = await this.ask(settled, form.OutstandingList, { paying: false, isExpected, rows: [] });
    if (chosen) this.settles(chosen.references);
    return !!chosen;
  }

  /** The voucher settles these bills from now on. Its discount is what they are let off, unless it is typed for the whole. */
  private settles(references: Data[]): void {
    const { form } = this;
    form.OutstandingList = references;
    if (form.kind.rows !== 'amount' || isOn(form.company.DisableBillwise)) return;
    const letOff = references.reduce((sum, bill) => sum + ZeroIfNull(bill.Discount) - ZeroIfNull(bill.Excess), 0);
    form.VVDTO.TDTO.Discount = RoundValue(letOff, 2);
  }

  /** The bills that the voucher settles, and what is left of its amount: "1802, 1821 · On account 0.00". */
  settledText(): string {
    const { OutstandingList, VVDTO, totals } = this.form;
    const amount = totals.owed();
    if (!amount || !isOn(VVDTO.AMDto.IsBillwiseOn) || isOn(this.form.company.DisableBillwise)) return '';
    const named = OutstandingList.filter(({ RefNo }) => RefNo);
    const settled = named.reduce((sum, bill) => sum + Math.abs(ZeroIfNull(bill.Amount)), 0);
    const rest = `On account ${amountText(RoundValue(amount - settled, 2))}`;
    return [named.map(({ RefNo }) => RefNo).join(', '), rest].filter(Boolean).join(' · ');
  }

  /**
   * Another account came into the voucher, or into one of the entries of a journal: the bills of the one before are open again. In
   * another company there are other bills for all of them.
   */
  forgetBills(entry?: string): void {
    const isOther = ({ LedgerSNo }: Data) => entry !== undefined && String(LedgerSNo || '1') !== entry;
    this.settles(this.form.OutstandingList.filter(isOther));
  }

  /** The credit notes of a party pay no bill of another one. */
  forgetNotes(): void {
    const { form } = this;
    const { CreditNoteMOPID } = form.company;
    form.ListOfBMPDTO = form.ListOfBMPDTO.filter(({ ModeOfPaymentID }) => ModeOfPaymentID !== CreditNoteMOPID);
  }

  /** Whether it matters which bills of a party are paid. */
  private follows({ AccountID, IsBillwiseOn }: AMDTO): boolean {
    return !isOn(this.form.company.DisableBillwise) && isOn(IsBillwiseOn) && !!AccountID;
  }

  private async ask(
    { party, amount, entry }: Settlement,
    references: Data[],
    how: Pick<BillsQuestion, 'paying' | 'isExpected' | 'rows'>,
    typed?: string,
  ): Promise<BillsAnswer | undefined> {
    const { form } = this;
    if (!this.follows(party)) return undefined;
    const state = party === form.VVDTO.AMDto ? form.VVDTO : { ...bare(form.VVDTO), AMDto: party };
    const { SalesPersonList: salesPersons } = form;
    const locked = form.isOnlyShown();
    const question = { state, locked, amount, entry, references, salesPersons, ...how };
    return form.questions.bills(question, typed);
  }
}

const ofEntry = (row: Data | undefined): Settlement | undefined =>
  row && { party: row.AccountDTO, amount: ZeroIfNull(row.Debit) - ZeroIfNull(row.Credit), entry: String(row.SNo) };
