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

  constructor(form: VoucherFormEngine) {
    this.form = form;
  }

  take(code: string): void {
    if (!code.trim()) return;
    this.waiting.push(code.trim());
    void this.billed();
  }

  /** Bills what waits. Codes that come during a save belong to the next bill. */
  private billed(): Promise<void> {
    this.work ??= this.billAll().finally(() => (this.work = undefined));
    return this.work;
  }

  private async billAll(): Promise<void> {
    const { form, waiting } = this;
    const problems: string[] = [];
    while (waiting.length && !form.DisableBtnSave) {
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
    const done = await form.rows.replaceAll(() => form.service.POSSelectProduct(form.VVDTO, form.BDList), {
      refused: (reason) => (problem = `${code}: ${reason}`),
    });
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
    const { form, waiting } = this;
    await this.work;
    const { VT, TDTO } = form.VVDTO;
    const asks = !byKey && isOn(VT.AffectLedger) && differ(form, paidFor(form), ZeroIfNull(TDTO.Amount));
    await (asks ? form.payments.ShowPaymentDetails() : form.saving.CmdSave_Click());
    if (!waiting.length) return;
    if (!form.rows.filled().length) return this.billed();
    // The old bill is still there: it is no place for what was scanned for the next one.
    const codes = waiting.splice(0).join(', ');
    await form.messages.alert(`The bill was not saved. Scan these for the next one again: ${codes}`);
  }
}
