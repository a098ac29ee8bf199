import { BDDTO } from '../../../core/records/voucher.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { isOn } from '../../../kit/data.ts';
import { live } from '../../../kit/live.ts';
import { differ, paidFor } from './saving-rules.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** Bills codes one after the other, in the order in which they came. A scanner waits for nobody. */
export class VoucherCounter {
  private readonly form: VoucherFormEngine;
  private readonly waiting: string[] = [];
  private work?: Promise<void>;
  /** Whether the bill is being paid or saved: it takes no more articles then. */
  private closing = false;

  constructor(form: VoucherFormEngine) {
    this.form = form;
  }

  take(code: string): void {
    if (!code.trim()) return;
    this.waiting.push(code.trim());
    void this.billed();
  }

  /** Bills what waits. Codes that come while the bill is closed belong to the next one. */
  private billed(): Promise<void> {
    this.work ??= this.billAll().finally(() => (this.work = undefined));
    return this.work;
  }

  private async billAll(): Promise<void> {
    const { form, waiting } = this;
    const problems: string[] = [];
    while (waiting.length && !this.closing) {
      const problem = await this.bill(waiting.shift()!);
      if (problem) problems.push(problem);
    }
    form.toFirstEditor();
    // Nobody waits for the answer: the next code may be there already.
    if (problems.length) void form.messages.alert(problems.join('\n'));
  }

  /** Answers why the code is not on the bill, if it is not. */
  private async bill(code: string): Promise<string | undefined> {
    const { form } = this;
    if (form.isOnlyShown()) return `${code}: click Edit to proceed.`;
    const asked = { TxtProductCodeText: code, ProductID: 0, BatchID: 0, WarehouseID: 0, ShowBatchPopup: false };
    Object.assign(form.VVDTO, asked);
    let problem = '';
    const done = await form.rows.replaceAll(
      () => form.service.POSSelectProduct(form.VVDTO, form.BDList, form.BatchList),
      {
        refused: (reason) => (problem = `${code}: ${reason}`),
      },
    );
    form.VVDTO.TxtProductCodeText = '';
    form.offerRow();
    if (!done) return problem || `${code} is not on the bill.`;
    const { ErrorMessage, ShowBatchPopup, ProductID } = form.VVDTO;
    form.VVDTO.ErrorMessage = '';
    if (!ErrorMessage && isOn(ShowBatchPopup))
      await form.stock.OpenPopup(live({ ...BDDTO(), ProductID, EnableBatchPopup: true }));
    return ErrorMessage;
  }

  /** The button asks how the money came, unless that was told; the key takes it as the series says. */
  async save(byKey: boolean): Promise<void> {
    await this.work;
    const { form } = this;
    const { VT, TDTO } = form.VVDTO;
    const asks = !byKey && isOn(VT.AffectLedger) && differ(form, paidFor(form), ZeroIfNull(TDTO.Amount));
    await (asks ? this.pay() : this.close(() => form.saving.CmdSave_Click()));
  }

  /** Asks how the money came, and then saves. */
  pay(): Promise<void> {
    return this.close(() => this.form.payments.ShowPaymentDetails());
  }

  /** Does what belongs to the end of a bill. Whoever pays pays for what was on it before. */
  private async close(work: () => Promise<void>): Promise<void> {
    const { form, waiting } = this;
    await this.work;
    this.closing = true;
    await work().finally(() => (this.closing = false));
    if (!waiting.length) return;
    if (!form.rows.filled().length) return this.billed();
    // The old bill is still there: it is no place for what was scanned for the next one.
    const codes = waiting.splice(0).join(', ');
    await form.messages.alert(`These are not on this bill. Scan them again for the next one: ${codes}`);
  }
}
