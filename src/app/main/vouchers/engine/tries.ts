import { saveKey } from '../../../core/calls/save-key.ts';
import { mayLeaveUnanswered, mayLose } from '../../../shared/holds-work.ts';
import { forget, leftBehind, remember } from './unanswered.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** What somebody can type into a voucher, to be compared. */
const contentOf = (form: VoucherFormEngine): string => {
  const { VVDTO, BDList, LedgerList, OutstandingList, ListOfBMPDTO, StockLedgerList, BatchList } = form;
  const { TDTO, BMDTO, BMDDTO, AMDto, ExpensesCombo } = VVDTO;
  const lists = [BDList, LedgerList, OutstandingList, ListOfBMPDTO, StockLedgerList, BatchList, ExpensesCombo];
  return JSON.stringify([TDTO, BMDTO, BMDDTO, AMDto.AccountID, ...lists]);
};

/**
 * The tries to save a voucher, which share a key. When an answer gets lost, nobody here knows whether the voucher is in the books:
 * the server says so by the key, before what was typed is given up.
 */
export class VoucherTries {
  private readonly form: VoucherFormEngine;
  /** A try without an answer, and what was sent once that counts as lost. It says nothing of vouchers with another key. */
  private open?: { key: string; content?: string };

  constructor(form: VoucherFormEngine) {
    this.form = form;
  }

  begin(): void {
    const { VVDTO, app } = this.form;
    const key = (VVDTO.TDTO.SaveKey ??= saveKey());
    if (this.open?.key !== key) this.open = { key };
    remember(app, key);
  }

  end(): void {
    if (this.open) forget(this.open.key);
    this.open = undefined;
  }

  /** A refusal says nothing of an earlier try that was lost. */
  refused(): void {
    if (!this.open?.content) this.end();
  }

  lost(): void {
    if (this.open) this.open.content = contentOf(this.form);
  }

  /** Whether the voucher may leave the screen: the person reads what became of it, or gives up what was typed. */
  async mayLeave(): Promise<boolean> {
    const { form, open } = this;
    const { messages } = form;
    if (!open || open.key !== form.VVDTO.TDTO.SaveKey) return mayLose(messages);
    const saved = await this.find(open.key);
    if (saved === undefined)
      return mayLeaveUnanswered(messages, 'You read it as soon as the server answers and another voucher begins.');
    if (!saved) return mayLose(messages);
    const isChanged = !!open.content && open.content !== contentOf(form);
    if (isChanged && !(await messages.warn('Leave without saving?', `${saved}\nWhat was changed since will be lost.`)))
      return false;
    if (!isChanged) await messages.alert(saved, 'info');
    this.end();
    return true;
  }

  /** Says of vouchers whose pages are gone that they are in the books. */
  async tell(): Promise<void> {
    const found: string[] = [];
    for (const { key, isOld } of leftBehind(this.form.app)) {
      const saved = await this.find(key);
      if (saved) found.push(saved);
      if (saved || (isOld && saved === '')) forget(key);
    }
    if (found.length) await this.form.messages.alert(found.join('\n'), 'info');
  }

  /** What the server says of a try: "" if it has stored nothing, undefined if it can't be reached. */
  private async find(key: string): Promise<string | undefined> {
    const { ask, service } = this.form;
    return (await ask(service.FindSave(key), { refused: () => undefined }))?.Saved;
  }
}
