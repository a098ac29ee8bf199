import { SESSION_COPY_VOUID } from '../../../core/session/hand-over.ts';
import type { Right } from '../../../core/session/rights.ts';
import { isOn } from '../../../kit/data.ts';
import { amountText } from '../../../kit/numbers.ts';
import { makeInvoice } from '../../../shared/make-invoice.ts';
import type { CancellationReason } from './questions.ts';
import { lackedBefore } from './saving-rules.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

const inward = 'Location Inward Voucher directly.';

/** What can be done with a saved voucher. */
export class VoucherCommands {
  private readonly form: VoucherFormEngine;

  constructor(form: VoucherFormEngine) {
    this.form = form;
  }

  /** Whether the command may run on the voucher that is shown; says why not. */
  async allows(right: Right, locationInward = ''): Promise<boolean> {
    const { form } = this;
    const refusal =
      locationInward && form.VoucherType === 'Location Inward'
        ? locationInward
        : !form.rights.may(right)
          ? 'Permission Denied'
          : '';
    if (refusal) await form.messages.alert(refusal);
    return !refusal;
  }

  /**
   * Asks before the voucher is lost, and names it: the wrong one may be on the screen. It says what becomes of the `advance`, as
   * the money lies in the till.
   */
  private isSure(question: string, advance: string): Promise<boolean> {
    const { messages, ScreenTitle, VVDTO } = this.form;
    const { TDTO, AMDto } = VVDTO;
    const bill = [ScreenTitle, TDTO.QueryVouNo || TDTO.VouNo, AMDto.AccountName].filter(Boolean).join(' ');
    const { Advance = 0 } = VVDTO.BMDDTO;
    const money = Advance > 0 ? `. The advance of ${amountText(Advance)} ${advance}.` : '';
    const notes = VVDTO.StaysOnAccount && `. ${VVDTO.StaysOnAccount}`;
    return messages.warn('Are you sure?', `${question} ${bill}, ${amountText(TDTO.Amount)}${money || notes}`);
  }

  async CmdEdit_Click(): Promise<void> {
    const { form } = this;
    const { vouID } = form;
    if (!isOn(form.VVDTO.CmdEditVisible) || !vouID) return;
    if (!(await this.allows('CanEdit', `Cannot Edit ${inward} Use Location Outward to edit Location Inward entry.`)))
      return;
    const reply = await form.ask(form.service.EditVoucher(vouID, form.BDList, form.PDCMode), { turn: form });
    if (!reply) return;
    const { VVDTO } = form;
    for (const command of [
      'Edit',
      'New',
      'Delete',
      'Cancel',
      'Print',
      'PrintBarcode',
      'Previous',
      'Next',
      'MakeInvoice',
    ] as const)
      VVDTO[`Cmd${command}Visible`] = false;
    VVDTO.CmdCancelEditVisible = VVDTO.CmdSaveVisible = true;
    if (!form.IsAccountingVoucher()) form.rows.beginEdit(reply.BDList ?? form.BDList);
    form.LackedBefore = lackedBefore(form);
    form.toEditors();
  }

  async CmdCancelEdit_Click(): Promise<void> {
    const { form } = this;
    const { vouID } = form;
    if (!vouID || form.DisableBtnSave) return;
    if ((await form.ask(form.service.CancelEditVoucher(vouID))) !== undefined) await form.loading.FillDetails(vouID);
  }

  async cancelVoucher({ CancelledReasonID, CancelledRemarks }: CancellationReason = {}): Promise<void> {
    const { form } = this;
    const { vouID } = form;
    if (
      !(await this.allows('CanCancel', `Cannot Cancel ${inward} Use Location Outward to cancel Location Inward entry.`))
    )
      return;
    if (!vouID || !(await this.isSure('You want to cancel this!', 'stays on the account'))) return;
    const call = form.service.CancelVoucher(vouID, form.PDCMode, CancelledReasonID, CancelledRemarks);
    if ((await form.ask(call)) === undefined) return;
    form.messages.notice('Voucher cancelled successfully.');
    await form.clearing.CmdNew_Click();
  }

  /** Asks why before it cancels. */
  async cancelForReason(): Promise<void> {
    const { form } = this;
    const reason = await form.questions.cancellation({ reasons: form.ReasonList });
    if (reason) await this.cancelVoucher(reason);
  }

  async deleteVoucher(): Promise<void> {
    const { form } = this;
    const { vouID } = form;
    const refusal = `Cannot Delete ${inward} Delete Location Outward to automatically delete respective Location Inward entry.`;
    if (!(await this.allows('CanDelete', refusal))) return;
    if (!vouID || !(await this.isSure('You want to delete this!', 'has to be given back'))) return;
    const reply = await form.ask(form.service.DeleteVoucher(vouID, form.PDCMode));
    if (reply === undefined) return;
    if (reply !== 'Voucher Deleted Successfully.') return form.messages.alert(String(reply?.Message ?? reply));
    form.messages.notice(reply);
    await form.clearing.CmdNew_Click();
  }

  async CmdMakeInvoice_Click(): Promise<void> {
    const { form } = this;
    const { vouID, VoucherType, VVDTO } = form;
    if (!vouID) return;
    const { TDTO, BMDDTO, IsPOSMode } = VVDTO;
    const PONo = String(TDTO.QueryVouNo ?? BMDDTO.PONo ?? '');
    const source = { VouID: vouID, VoucherType, PONo, PODate: TDTO.VouDate, pos: isOn(IsPOSMode) };
    await makeInvoice(form, source, () => form.clearing.CmdNew_Click());
  }

  /** Asks into which type the voucher is copied, and opens that type's screen with the copy. */
  async CmdCopyVoucher_Click(): Promise<void> {
    const { form } = this;
    const { vouID } = form;
    if (!vouID) return;
    const target = await form.questions.copyInto(form.VoucherType);
    if (!target) return;
    const { IsPOSType, Behaviour } = form.VVDTO.VT;
    const { CompanyID } = form.company;
    const id = String(vouID);
    form.handOver.OpenVoucherByType(target, isOn(IsPOSType), Behaviour ?? 1, SESSION_COPY_VOUID, id, CompanyID);
  }
}
