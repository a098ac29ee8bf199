import { isRemaking } from '../../../core/constants/voucher-kinds.ts';
import { amountOf, hasEachTax, paysCustoms, taxesAs, untaxed } from '../../../core/gst-journals.ts';
import { taxesOf, tradeOf } from '../../../core/gst-taxes.ts';
import { leftOfAdvance, leftToPay, roundedBefore } from '../../../core/left-to-pay.ts';
import type { BDDTO, ItemField } from '../../../core/records/voucher.ts';
import { roundedTotal } from '../../../core/rounded-total.ts';
import { RoundValue, sum, sumOfCharges, ZeroIfNull } from '../../../core/session/values.ts';
import { thisDay } from '../../../core/this-day.ts';
import { inWholeRupees } from '../../../core/whole-rupees.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { toDate } from '../../../kit/dates.ts';
import { roundAlike } from '../../../kit/numbers.ts';
import { sumRemaking } from './remaking.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

const taxFields = ['TaxAmount', 'Tax1Amount', 'Tax2Amount', 'Tax3Amount', 'IGSTAmount'] as const;

/** Adds the rows up. The server calculates each row; the sums and the round-off are made here and send nothing. */
export class VoucherTotals {
  private readonly form: VoucherFormEngine;

  constructor(form: VoucherFormEngine) {
    this.form = form;
  }

  GetTotalExpenses(): number {
    return sumOfCharges(this.form.VVDTO.ExpensesCombo);
  }

  /** The amount of an accounting voucher is typed, or comes from its ledger rows. */
  BillingSummary(): void {
    const { form } = this;
    if (form.IsAccountingVoucher()) return;
    const rows = form.BDList.filter((row) => ZeroIfNull(row.ProductID) > 0 && ZeroIfNull(row.Amount) !== 0);
    // To the paisa, whatever is shown of it: only the whole bill is rounded.
    const addUp = (...fields: ItemField[]) =>
      rows.reduce(
        (total, row) => fields.reduce((part, field) => RoundValue(part + ZeroIfNull(row[field]), 2), total),
        0,
      );

    form.SubTotal = sum(rows, 'Amount');
    form.TaxableAmount = addUp('TaxableAmount');
    form.TotalTax = addUp(...taxFields);
    form.DiscountAmount = addUp('DiscountAmount');
    form.SchemeAmount = addUp('SchemeAmount');
    const { VVDTO } = form;
    VVDTO.TxtCDAmount = addUp('CDAmount');
    VVDTO.TxtSPDAmount = addUp('SPDAmount');
    form.TotalDiscount = RoundValue(
      form.DiscountAmount + form.SchemeAmount + VVDTO.TxtCDAmount + VVDTO.TxtSPDAmount,
      2,
    );
    VVDTO.BMDTO.Round = 0;
    VVDTO.TDTO.Amount = 0;
    if (VVDTO.VSets) this.toWholeRupees();
    form.TotalValue = RoundValue(form.TaxableAmount + form.TotalTax + form.ServiceTax + this.GetTotalExpenses(), 2);
    if (VVDTO.VSets) this.FinalRoundOff();
    sumRemaking(form);
    this.followAmount();
  }

  /** A saved voucher is worth what it was saved with, however sums are rounded today. */
  showSaved(amount: number): void {
    const { TDTO, BMDTO } = this.form.VVDTO;
    this.BillingSummary();
    if (isRemaking(this.form.kind)) return;
    BMDTO.Round = RoundValue(amount - this.form.TotalValue, 2);
    TDTO.Amount = amount;
    this.followAmount();
  }

  /** Whether the taxable amount and the tax come to whole numbers. At the save, the first rows take the difference. */
  private get isInWholeRupees(): boolean {
    const { VoucherType, VVDTO } = this.form;
    return VoucherType !== 'Purchase' && isOn(VVDTO.VSets?.RoundedTaxableAmountAndTax) && this.worth === 1;
  }

  /** The rows with the amounts that they will be saved with. */
  private goods(): BDDTO[] {
    const rows = this.form.rows.filled();
    return this.isInWholeRupees ? inWholeRupees(rows) : rows;
  }

  private toWholeRupees(): void {
    const { form } = this;
    if (!this.isInWholeRupees) return;
    form.TaxableAmount = roundAlike(form.TaxableAmount, 0);
    form.TotalTax = roundAlike(form.TotalTax, 0);
  }

  private FinalRoundOff(): void {
    const { form } = this;
    const { VVDTO } = form;
    const { BMDTO, TDTO } = VVDTO;
    const value = form.TotalValue;
    if (value === 0) return;
    const exact = RoundValue(value - roundedBefore(VVDTO.Deposits ?? [], this.goods()), 2);
    let total: number;
    if (form.VoucherType === 'Purchase' && form.InvoiceAmount) {
      const missing = RoundValue(form.InvoiceAmount - value, 2);
      // Five rupees are a difference between two ways to round, five dollars are a mistake.
      total = Math.abs(missing) * this.worth < 5 ? form.InvoiceAmount : value;
    } else if (this.worth !== 1) {
      // Whole rupees are handy. Nobody gives away cents of another currency.
      total = exact;
    } else {
      // What is bought follows the supplier, who rounds to whole rupees at most.
      const step = form.kind.trade === 'buys' ? 0 : ZeroIfNull(form.company.RoundGrandTotalTo);
      total = roundedTotal(exact, step);
    }
    BMDTO.Round = RoundValue(total - value, 2);
    TDTO.Amount = RoundValue(total, 2);
  }

  /** A round-off that was typed holds until the next sum. */
  roundOffTyped(): void {
    const { TDTO, BMDTO } = this.form.VVDTO;
    TDTO.Amount = RoundValue(this.form.TotalValue + ZeroIfNull(BMDTO.Round), 2);
    this.followAmount();
  }

  private followAmount(): void {
    this.SetForexTotal();
    this.showChange();
  }

  /** What is paid now: the advance with an order, else what money in advance has left of the bill. */
  due(): number {
    const { VVDTO } = this.form;
    const isAdvance = isOn(VVDTO.LblAdvanceVisible) && !isOn(VVDTO.AffectLedger);
    return isAdvance ? ZeroIfNull(VVDTO.BMDDTO.Advance) : this.left();
  }

  /** What money in advance has left of the bill. */
  left(): number {
    const { VVDTO } = this.form;
    return leftToPay(ZeroIfNull(VVDTO.TDTO.Amount), VVDTO.Deposits ?? [], this.goods());
  }

  /** What a new bill leaves of the money that was paid in advance for its goods: it stays on the account. */
  leftOnAccount(): number {
    const { VVDTO, vouID } = this.form;
    return vouID ? 0 : leftOfAdvance(ZeroIfNull(VVDTO.TDTO.Amount), VVDTO.Deposits ?? [], this.goods());
  }

  /** What is given back over the counter: what was received, less what was left to pay. */
  showChange(): void {
    const { BMDTO, IsPOSMode } = this.form.VVDTO;
    if (isOn(IsPOSMode)) BMDTO.AmountRefund = Math.max(0, RoundValue(ZeroIfNull(BMDTO.AmountReceived) - this.due(), 2));
  }

  SetForexTotal(): void {
    const { VVDTO } = this.form;
    VVDTO.ForexTotal = RoundValue(ZeroIfNull(VVDTO.TDTO.Amount) * ZeroIfNull(VVDTO.TDTO.ForexRate), 2);
  }

  /** What one of the voucher's currency is worth in that of the books, in which bills are followed. */
  get worth(): number {
    const { VVDTO } = this.form;
    return (isOn(VVDTO.LblForexTotalVisible) && ZeroIfNull(VVDTO.TDTO.ForexRate)) || 1;
  }

  /** The voucher's amount as its party owes it. */
  owed(): number {
    return RoundValue(ZeroIfNull(this.form.VVDTO.TDTO.Amount) * this.worth, 2);
  }

  /** A class brings into a row of a GST journal the rates that hold on the day of the voucher. */
  takeRatesOfClass(row: BDDTO): void {
    const { GSTClassList, VVDTO } = this.form;
    const day = toDate(VVDTO.TDTO.VouDate) ?? thisDay();
    const rates: Data[] = GSTClassList.find(({ GSTClassID }) => GSTClassID === row.GSTClassID)?.Rates ?? [];
    const { Tax1Rate, Tax2Rate, IGSTRate } =
      rates.findLast(({ ApplicableFrom }) => toDate(ApplicableFrom)! <= day) ?? {};
    // Somebody may have rounded the taxes as the bill did.
    if (row.IGSTRate === IGSTRate) return;
    Object.assign(row, { Tax1Rate, Tax2Rate, IGSTRate });
    this.CalculateAllValuesForGSTVoucher(row);
  }

  /** The taxes of one row of a GST journal, which are worked out here. */
  CalculateAllValuesForGSTVoucher(row: Data): void {
    const share = (rate: string, applies: boolean) =>
      applies ? RoundValue((Math.max(0, ZeroIfNull(row.TaxableAmount)) * ZeroIfNull(row[rate])) / 100, 2) : 0;
    const { taxed, interstate } = this.taxesOfJournal();
    row.IGSTAmount = share('IGSTRate', taxed && interstate);
    row.Tax1Amount = share('Tax1Rate', taxed && !interstate);
    row.Tax2Amount = share('Tax2Rate', taxed && !interstate);
    this.UpdateGSTVoucherSummary();
  }

  /** Whether taxes are in use. A business that is not under GST has none, and claims none of what it pays. */
  get areTaxesInUse(): boolean {
    const { Tax1AmountVisible, IGSTAmountVisible } = this.form.VVDTO;
    return isOn(Tax1AmountVisible) || isOn(IGSTAmountVisible);
  }

  /** Whether a GST journal bears tax, and whether that is the one across a border. */
  taxesOfJournal(): { taxed: boolean; interstate: boolean } {
    const { kind, VVDTO } = this.form;
    const { TDTO, AMDto, BMDDTO, Sides } = VVDTO;
    if (!this.areTaxesInUse) return { taxed: false, interstate: false };
    if (paysCustoms(TDTO)) return { taxed: true, interstate: true };
    if (!Sides) return { taxed: true, interstate: false };
    const trade = tradeOf(kind, TDTO.GSTStatType, isOn(AMDto.IsCustomer));
    return taxesOf(Sides, Sides.HomeState, kind, BMDDTO.Taxation, trade);
  }

  /** The taxes of a GST journal are of the kind that its party and its type ask for. What was typed stays as much as it was. */
  followBorder(): void {
    const { taxed, interstate } = this.taxesOfJournal();
    if (!hasEachTax(this.form.VVDTO.TDTO))
      for (const row of this.form.BDList) Object.assign(row, taxed ? taxesAs(interstate, row) : untaxed);
    this.UpdateGSTVoucherSummary();
  }

  UpdateGSTVoucherSummary(): void {
    const { BDList, VVDTO } = this.form;
    VVDTO.TDTO.Amount = amountOf(VVDTO.TDTO, BDList, VVDTO.BMDTO);
  }
}
