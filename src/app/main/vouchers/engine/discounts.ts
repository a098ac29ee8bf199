import { RoundValue, sum, ZeroIfNull } from '../../../core/session/values.ts';
import { isOn } from '../../../kit/data.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** The discounts on the whole bill, which the server spreads over the rows: the cash discount (CD) and the special one (SPD). */
export class VoucherDiscounts {
  private readonly form: VoucherFormEngine;

  constructor(form: VoucherFormEngine) {
    this.form = form;
  }

  /** False when the rate could not be applied. */
  rateChanged(kind: 'CD' | 'SPD'): Promise<boolean> {
    return this.apply(kind, 0, true);
  }

  /** A discount typed as an amount becomes the rate that gives it; without anything to take it from it is discarded. */
  async amountChanged(kind: 'CD' | 'SPD'): Promise<void> {
    const { form } = this;
    const typed = ZeroIfNull(form.VVDTO[`Txt${kind}Amount`]);
    // The sums follow the rows, and with them what was typed here.
    await form.rows.calculated();
    const { VVDTO } = form;
    const before = kind === 'SPD' ? ZeroIfNull(VVDTO.TxtCDAmount) : 0;
    // What comes back is paid back whole.
    const sold = form.rows.filled().filter((row) => !isOn(row.IsReturn));
    const base = sum(sold, 'Amount') - sum(sold, 'DiscountAmount') - sum(sold, 'SchemeAmount') - before;
    if (RoundValue(base, 2) === 0) {
      VVDTO[`Txt${kind}Amount`] = 0;
      return;
    }
    // Exact enough that the rate gives back the amount that was typed.
    const rate = RoundValue((typed / base) * 100, 6);
    const old = VVDTO.BMDTO[`${kind}Rate`];
    VVDTO.BMDTO[`${kind}Rate`] = rate;
    if (!(await this.apply(kind, typed, rate !== 0))) VVDTO.BMDTO[`${kind}Rate`] = old;
  }

  private async apply(kind: 'CD' | 'SPD', amount: number, calculating: boolean): Promise<boolean> {
    const { form } = this;
    const applied = await form.rows.replaceAll(() => {
      Object.assign(form.VVDTO, { [`Txt${kind}Amount`]: amount, IsCalculatingCDSPD: calculating });
      return form.service[`Check${kind}`](form.VVDTO, form.BDList);
    });
    form.VVDTO.IsCalculatingCDSPD = false;
    if (!applied) form.totals.BillingSummary();
    return applied;
  }
}
