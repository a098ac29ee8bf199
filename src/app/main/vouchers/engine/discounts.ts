import { RoundValue, sum, ZeroIfNull } from '../../../core/session/values.ts';
import { isOn } from '../../../kit/data.ts';
import { amountText } from '../../../kit/numbers.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

const names = { CD: 'cash discount', SPD: 'special discount' };
type Kind = keyof typeof names;

/** The discounts on the whole bill, which the server spreads over the rows: the cash discount (CD) and the special one (SPD). */
export class VoucherDiscounts {
  private readonly form: VoucherFormEngine;
  /** What those came to that were typed as an amount, until somebody has read what became of it. */
  private typed: Partial<Record<Kind, number>> = {};

  constructor(form: VoucherFormEngine) {
    this.form = form;
  }

  /** Another voucher takes the screen. */
  forget(): void {
    this.typed = {};
  }

  /**
   * An amount became a rate when it was typed, and has followed the rows since. Answers whether the bill still gives what was typed, give
   * or take a rupee. Otherwise the person reads what it gives now, before anybody pays.
   */
  async areAsTyped(): Promise<boolean> {
    const { typed, form } = this;
    const others = (['CD', 'SPD'] as const).flatMap((kind) => {
      const [before, now] = [typed[kind], form.VVDTO[`Txt${kind}Amount`]].map(ZeroIfNull);
      const isOther = before > 0 && Math.abs(now - before) >= 1;
      return isOther ? `The ${names[kind]} was typed as ${amountText(before)}, and is ${amountText(now)} now.` : [];
    });
    if (!others.length) return true;
    this.forget();
    await form.messages.first(`${others.join('\n')}\nNothing is saved yet: look at it, and go on.`);
    return false;
  }

  /** False when the rate could not be applied. */
  rateChanged(kind: Kind): Promise<boolean> {
    delete this.typed[kind];
    return this.apply(kind, 0, true);
  }

  /** A discount typed as an amount becomes the rate that gives it; without anything to take it from it is discarded. */
  async amountChanged(kind: Kind): Promise<void> {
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
    if (await this.apply(kind, typed, rate !== 0)) this.typed[kind] = form.VVDTO[`Txt${kind}Amount`];
    else VVDTO.BMDTO[`${kind}Rate`] = old;
  }

  private async apply(kind: Kind, amount: number, calculating: boolean): Promise<boolean> {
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
