import { saveKey } from '../../../core/calls/save-key.ts';
import { LedgerEntryDTO } from '../../../core/records/voucher.ts';
import { RoundValue, ZeroIfNull } from '../../../core/session/values.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import { bare, live } from '../../../kit/live.ts';
import { accountSearch } from '../../../shared/dialogs/searches.ts';
import type { LineState } from './line-replay.ts';
import { tellUnread } from './unread.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** A balance as the screen keeps it: what the server sent, and what became of it since. */
interface Balance extends Data {
  /** Typed into, and not saved yet. */
  IsTyped?: boolean;
  State?: LineState;
  /** Tells the server which tries belong together. */
  SaveKey?: string;
}

/** The balances with which accounts begin. Each is a voucher of its own; it is saved while the next one is typed. */
export class VoucherBalances {
  private readonly form: VoucherFormEngine;

  constructor(form: VoucherFormEngine) {
    this.form = form;
  }

  make(): Balance {
    return { SNo: this.form.OBList.length + 1, VouID: 0, AmountDrCr: 'Dr' };
  }

  /** Rows that were typed into stand over what the server says of them. */
  take(rows: Balance[]): void {
    const typed: Balance[] = this.form.OBList.filter(({ IsTyped }) => IsTyped);
    const stored = rows.filter(({ VouID }) => VouID);
    const list = stored.map((row) => typed.find(({ VouID }) => VouID === row.VouID) ?? row);
    list.push(...typed.filter(({ VouID }) => !VouID));
    this.form.OBList = list.map((row, index) => Object.assign(row, { SNo: index + 1 }));
    this.more();
  }

  /** What the accounts begin with on both sides. The goods belong to what the business has. */
  sides(): Record<'Dr' | 'Cr', number> {
    const { OBList, OpeningStock } = this.form;
    const sum = (side: string) =>
      OBList.reduce((total, row) => total + (row.AmountDrCr === side ? ZeroIfNull(row.Amount) : 0), 0);
    return { Dr: RoundValue(sum('Dr') + OpeningStock, 2), Cr: RoundValue(sum('Cr'), 2) };
  }

  /** Whoever goes on to another row has done with this one, be it new or corrected. */
  finish(row: Balance): void {
    const isWhole = row.AccountID && ZeroIfNull(row.Amount) && !this.form.isUnread(row);
    if (row.IsTyped && isWhole && !row.State) void this.save(row);
  }

  more(): void {
    for (const row of this.form.OBList) this.finish(row);
    this.offer();
  }

  /** The list ends with a row for the next account. */
  private offer(): void {
    const { OBList } = this.form;
    if (OBList.every(({ AccountID }) => AccountID)) OBList.push(this.make());
  }

  typed(row: Balance): void {
    row.IsTyped = true;
    if (row.State?.refused) row.State = undefined;
  }

  async choose(row: Balance, typed?: string): Promise<void> {
    const { form } = this;
    const choice = await form.dialogs.open(accountSearch, { VoucherType: form.VoucherType, AccountName: '' }, typed);
    if (!choice) return;
    if (form.OBList.some((other) => bare(other) !== bare(row) && other.AccountID === choice.AccountID))
      return form.messages.alert('Opening balance for this account already exists.');
    const asked = { ...bare(form.VVDTO), AMDto: { ...bare(form.VVDTO.AMDto), AccountID: choice.AccountID } };
    const reply = await form.ask(form.service.LoadVoucherAccountComboValues(asked, [], false as never));
    if (!reply) return;
    const { AccountID, AccountName, GroupID, QueryAccountCity: City, IsDrGroup } = reply.VVDTO.AMDto;
    const AmountDrCr = isOn(IsDrGroup) ? 'Dr' : 'Cr';
    Object.assign(row, { AccountID, AccountName, GroupID, City, AmountDrCr, IsTyped: true, State: undefined });
    form.toRow(row, 'Amount');
  }

  /** What keeps a row from being saved; "" for nothing. */
  problemOf(row: Balance): string {
    const { rights, VVDTO } = this.form;
    if (!rights.may(row.VouID ? 'CanEdit' : 'CanAdd')) return 'Permission denied.';
    if (!row.AccountID) return 'Account is required';
    return ZeroIfNull(row.Amount) || VVDTO.VSets?.AllowZeroValueInVoucher ? '' : 'Amount cannot be zero.';
  }

  /** Saves all that was typed, and goes on to the next account, as Enter does. */
  async saveTyped(): Promise<void> {
    const { OBList, messages } = this.form;
    if (tellUnread(messages)) return;
    const typed = OBList.filter(({ IsTyped }) => IsTyped);
    if (!typed.length) return messages.notice('Each balance is saved as soon as you leave its row.');
    const problem = typed.map((row) => this.problemOf(row)).find((text) => !!text);
    if (problem) return messages.alert(problem);
    for (const row of typed) void this.save(row);
    this.offer();
    this.form.toFirstEditor();
  }

  /** Sends this row, whatever else was typed or loaded. */
  async save(row: Balance): Promise<void> {
    const { form } = this;
    if (row.State?.busy || (form.isUnread(row) && tellUnread(form.messages))) return;
    const problem = this.problemOf(row);
    if (problem) return form.messages.alert(problem);
    const { VouID = 0, VouNo = 0, AccountID, AmountDrCr, LastEntry } = row;
    const Amount = RoundValue(ZeroIfNull(row.Amount), 2);
    const entry = { ...LedgerEntryDTO(), VouID, AccountID, SNo: 1, Amount: AmountDrCr === 'Cr' ? -Amount : Amount };
    const state = bare(form.VVDTO);
    const SaveKey = (row.SaveKey ??= saveKey());
    const header = { SaveKey, VouID, VouNo, AccountID, Amount, LastEntry, VouDate: form.company.BeginDate };
    const asked = { ...state, AMDto: { ...bare(state.AMDto), AccountID }, TDTO: { ...bare(state.TDTO), ...header } };
    const shown = live({ busy: true, refused: undefined as string | undefined });
    row.State = shown;
    const call = form.service.SaveVoucher(state.ScreenID, false, asked, [], [], [], [], [], [], [entry]);
    const reply = await form.ask(call, {
      cover: false,
      turn: form.OBList,
      refused: (reason) => (shown.refused = reason),
    });
    shown.busy = false;
    if (!reply) return;
    // What was typed meanwhile is still to be saved.
    const isSame = ZeroIfNull(row.Amount) === Amount && row.AmountDrCr === AmountDrCr;
    Object.assign(row, {
      VouID: reply.Transaction?.VouID,
      LastEntry: undefined,
      SaveKey: undefined,
      IsTyped: !isSame,
      State: undefined,
    });
    this.offer();
    form.messages.notice('Voucher saved successfully');
  }

  async remove(row: Balance): Promise<void> {
    const { form } = this;
    const { VouID } = row;
    if (VouID) {
      if (!(await form.commands.allows('CanDelete'))) return;
      if (!(await form.messages.warn('Are you sure?', 'You want to delete this!'))) return;
      const reply = await form.ask(form.service.DeleteVoucher(VouID, false));
      if (reply === undefined) return;
      if (reply !== 'Voucher Deleted Successfully.') return form.messages.alert(String(reply?.Message ?? reply));
      form.messages.notice(reply);
    } else if (!row.AccountID) return;
    // The person leaves this row, too. It must not come back.
    row.IsTyped = false;
    form.OBList.splice(form.OBList.indexOf(row), 1);
    form.OBList.forEach((other, index) => (other.SNo = index + 1));
    this.more();
  }
}
