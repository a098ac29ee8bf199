import { inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { isOn } from '../../../kit/data.ts';
import { toDate } from '../../../kit/dates.ts';
import type { Command } from '../../../kit/page/command.ts';
import { VoucherFormEngine } from '../engine/voucher-form-engine.ts';

/** In what a voucher screen differs from the others when it starts. */
export interface ShellOptions {
  /** The screen of a kind that shops enter at the counter instead, by voucher type. */
  counter?: Record<string, string>;
  /** The kinds that are entered only in the year in which the books begin. */
  beginYear?: readonly string[];
  /** Has a grid for items. */
  items?: boolean;
}

const home = '/dashboards/project';

/** Makes the engine of a voucher screen from its route and starts it. Call it where `inject` may be called. */
export function useVoucher({ counter = {}, beginYear = [], items = false }: ShellOptions = {}): VoucherFormEngine {
  const form = new VoucherFormEngine();
  const { VoucherType = '', ScreenTitle = '', ScreenID = 0, IsTouchPOS = false } = inject(ActivatedRoute).snapshot.data;
  Object.assign(form, { VoucherType, ScreenTitle, IsTouchPOS, HasItemGrid: items });
  form.VVDTO.ScreenID = ScreenID;
  form.rows.offerRow();

  const leave = async (address: string, reason?: string) => {
    if (reason) await form.messages.alert(reason);
    await form.router.navigateByUrl(address, { replaceUrl: true });
  };
  // Whoever leaves here takes no handed-over voucher with him: the next screen is to find it.
  if (!ScreenID) void leave(home, 'ScreenID cannot be 0');
  else if (isOn(form.company.OutwardAsPOS) && counter[VoucherType]) void leave(counter[VoucherType]);
  else if (beginYear.includes(VoucherType) && isAfterBeginYear(form))
    void leave(home, `${VoucherType} can be Added/Edited only in the Company's Begin Year.`);
  else void start(form, leave);
  return form;
}

const isAfterBeginYear = ({ company }: VoucherFormEngine) =>
  (toDate(company.YearFrom)?.getTime() ?? 0) > (toDate(company.BeginDate)?.getTime() ?? 0);

async function start(form: VoucherFormEngine, leave: (address: string) => Promise<void>): Promise<void> {
  await form.busy.during(async () => {
    if (!(await form.start.InitializeValues())) return;
    const ordering = form.app.IsAccountLogin && form.VoucherType === 'Sale Order';
    if (!ordering && !form.may('CanView') && !form.may('CanAdd')) return leave(home);
    await form.start.LoadAllComboValues();
    if (!form.VVDTO.TDTO.VouID) form.toFirstEditor();
  });
}

export const showsOtherDetails = (form: VoucherFormEngine) => form.ShowBtnOtherDetails && !form.app.IsAccountLogin;

export async function startNew(form: VoucherFormEngine): Promise<void> {
  if (await form.mayLeave()) await form.saving.CmdNew_Click();
}

/** What can be done with a voucher: buttons, keys, and when. The screens add their own. */
export function voucherCommands(form: VoucherFormEngine, ...more: Command[]): Command[] {
  const { commands, saving, loading, popups } = form;
  const flag = (name: string) => () => isOn(form.VVDTO[name]);
  const staff = (name: string) => () => isOn(form.VVDTO[name]) && !form.app.IsAccountLogin;
  const saves = () => form.DisableBtnSave;
  return [
    {
      caption: 'Save',
      key: 'F10',
      icon: 'save',
      look: 'next',
      shown: flag('CmdSaveVisible'),
      disabled: saves,
      run: () => saving.CmdSave_Click(),
    },
    {
      caption: 'Edit',
      key: form.app.IsAccountLogin ? undefined : 'F9',
      icon: 'edit',
      look: 'next',
      shown: flag('CmdEditVisible'),
      run: () => commands.CmdEdit_Click(),
    },
    { caption: 'Print', key: 'F11', icon: 'print', shown: flag('CmdPrintVisible'), run: () => commands.PrintVoucher() },
    {
      caption: 'Print Barcode',
      shown: flag('CmdPrintBarcodeVisible'),
      run: () => form.router.navigateByUrl('/vouchers/barcode_printing'),
    },
    {
      caption: 'Cancel Edit',
      key: 'F2',
      icon: 'undo',
      shown: flag('CmdCancelEditVisible'),
      disabled: saves,
      run: () => commands.CmdCancelEdit_Click(),
    },
    { caption: 'New', key: 'F2', icon: 'add', shown: flag('CmdNewVisible'), run: () => startNew(form) },
    {
      caption: 'Delete',
      look: 'bad',
      icon: 'delete',
      shown: flag('CmdDeleteVisible'),
      run: () => commands.deleteVoucher(),
    },
    {
      caption: 'Cancel',
      look: 'bad',
      icon: 'cancel',
      shown: flag('CmdCancelVisible'),
      run: () => commands.cancelVoucher(),
    },
    {
      caption: 'Other Details',
      icon: 'list',
      shown: () => showsOtherDetails(form),
      run: () => popups.ShowOtherDetails(),
    },
    {
      caption: 'Payment Details',
      icon: 'payments',
      shown: flag('LblBtnPaymentModeVisible'),
      run: () => popups.ShowPaymentDetails(),
    },
    {
      caption: 'Make Invoice',
      icon: 'receipt',
      shown: flag('CmdMakeInvoiceVisible'),
      run: () => commands.CmdMakeInvoice_Click(),
    },
    ...more,
    {
      caption: 'Next',
      key: 'PageDown',
      icon: 'next',
      last: true,
      shown: staff('CmdNextVisible'),
      run: () => loading.searchVoucher('N'),
    },
    {
      caption: 'Previous',
      key: 'PageUp',
      icon: 'previous',
      last: true,
      shown: staff('CmdPreviousVisible'),
      run: () => loading.searchVoucher('P'),
    },
  ];
}
