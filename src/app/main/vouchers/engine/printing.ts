import { isOn } from '../../../kit/data.ts';
import { printCopies } from '../../../core/constants/print-copies.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** Vouchers on paper. */
export class VoucherPrinting {
  private readonly form: VoucherFormEngine;

  constructor(form: VoucherFormEngine) {
    this.form = form;
  }

  /** Without a choice of formats it takes the usual one. What a save prints without a question comes unexpectedly. */
  async PrintVoucher(id = this.form.vouID, choosesFormat = true, isExpected = true): Promise<void> {
    const { form } = this;
    if (!id || !(await form.commands.allows('CanPrint'))) return;
    const reply = await form.ask(form.service.PrintVoucher(form.VVDTO, id), { reply: 'plain' });
    if (!reply) return;
    const choose = reply.Message === 'ShowDialog';
    if (reply.Message && !choose) return form.messages.alert(reply.Message);
    const formats = (reply.VTPCombo ?? []).slice(0, choosesFormat ? undefined : 1);
    const [format] = formats;
    if (!format) return form.messages.alert('No print format defined.');
    const asksCopies = ['PrintPreview', 'AskCopies', ...Object.keys(printCopies)].some((flag) => isOn(format[flag]));
    if (choose && (formats.length > 1 || asksCopies)) {
      const print = (formatID: number, copies: readonly string[]) => this.print(id, formatID, copies, false);
      await form.questions.printOptions({ formats, print, isExpected });
    } else await this.print(id, format.VoucherTypePrintID, ['Original'], true);
  }

  /**
   * Has the server make the document and shows it; a direct print goes on to the printer by itself. False when the server
   * could not be asked.
   */
  private async print(id: number, formatID: number, copies: readonly string[], direct: boolean): Promise<boolean> {
    const { form } = this;
    const file = await form.ask(form.service.PrintReport(id, formatID, copies, false));
    if (file === undefined) return false;
    if (typeof file !== 'string' || file.startsWith('Error')) {
      await form.messages.alert(`Error in Print.${file?.Message ?? file}`, 'error');
      return true;
    }
    await form.questions.print({
      src: form.app.GetReportPDFBaseURL() + encodeURIComponent(file),
      VouID: id,
      AccountID: 0,
      ScreenID: form.VVDTO.ScreenID,
      VoucherTypePrintID: formatID,
      direct,
      canEmail: form.rights.may('CanEmail'),
    });
    return true;
  }
}
