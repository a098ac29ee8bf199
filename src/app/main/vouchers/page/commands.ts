/*
 * Builds the buttons and keys of a voucher page from named factories, each of which takes the form
 * and returns a command. Layouts pass names, or factories of their own, to `commandsOf`.
 * Conditions such as `shown` and `disabled` are functions that read the form when called, so they
 * follow the voucher as it changes, whereas captions and keys are settled when the command is
 * built. The work itself is left to the parts of the form, such as `saving`, `loading` or
 * `payments`.
 */
import add from '@material-design-icons/svg/filled/add.svg';
import cancel from '@material-design-icons/svg/filled/cancel.svg';
import deleteIcon from '@material-design-icons/svg/filled/delete.svg';
import edit from '@material-design-icons/svg/filled/edit.svg';
import horizontalSplit from '@material-design-icons/svg/filled/horizontal_split.svg';
import list from '@material-design-icons/svg/filled/list.svg';
import options from '@material-design-icons/svg/filled/more_vert.svg';
import payments from '@material-design-icons/svg/filled/payments.svg';
import print from '@material-design-icons/svg/filled/print.svg';
import receipt from '@material-design-icons/svg/filled/receipt.svg';
import save from '@material-design-icons/svg/filled/save.svg';
import next from '@material-design-icons/svg/filled/skip_next.svg';
import previous from '@material-design-icons/svg/filled/skip_previous.svg';
import undo from '@material-design-icons/svg/filled/undo.svg';
import { addressOf } from '../../../core/constants/addresses.ts';
import { SESSION_VOUID } from '../../../core/session/hand-over.ts';
import type { ShownFlag } from '../../../core/records/voucher-flags.ts';
import { isOn } from '../../../kit/data.ts';
import { addIcons } from '../../../kit/icon.ts';
import type { Command } from '../../../kit/page/command.ts';
import type { VoucherFormEngine } from '../engine/voucher-form-engine.ts';
import { optionsMenu } from './options-menu.ts';

// The names here are those that `icon` refers to below. `delete` is a reserved word and can't name
// an import, so it is given as a key.
addIcons({ add, cancel, delete: deleteIcon, edit, horizontalSplit, list, options, payments, print, receipt, save });
addIcons({ next, previous, undo });

type Form = VoucherFormEngine;

/** The server says which commands a voucher has by flags of its state. */
const flag = (form: Form, name: ShownFlag) => () => isOn(form.VVDTO[name]);
/** Customers who enter their own orders don't turn the pages of other people's vouchers. */
const staff = (form: Form, name: ShownFlag) => () => isOn(form.VVDTO[name]) && !form.app.IsAccountLogin;

/** What can be done with a voucher: button, key, and when. The layouts choose by name. */
const commands = {
  save: (form: Form) => ({
    caption: 'Save',
    key: 'F10',
    icon: 'save',
    look: 'next',
    shown: flag(form, 'CmdSaveVisible'),
    // `cancelEdit` reads the same property, so saving and dropping an edit are blocked together.
    disabled: () => form.DisableBtnSave,
    run: () => form.saving.CmdSave_Click(),
  }),
  // Customers who enter their own orders get the button without the key. That is decided when the
  // command is built, not on each key press.
  edit: (form: Form) => ({
    caption: 'Edit',
    key: form.app.IsAccountLogin ? undefined : 'F9',
    icon: 'edit',
    look: 'next',
    shown: flag(form, 'CmdEditVisible'),
    run: () => form.commands.CmdEdit_Click(),
  }),
  print: (form: Form) => ({
    caption: 'Print',
    key: 'F11',
    icon: 'print',
    shown: flag(form, 'CmdPrintVisible'),
    run: () => form.printing.PrintVoucher(),
  }),
  printBarcode: (form: Form) => ({
    caption: 'Print Barcode',
    // Needs both the server's flag and a voucher that is only shown.
    shown: () => isOn(form.VVDTO.CmdPrintBarcodeVisible) && form.isOnlyShown(),
    run: () => {
      // The ID is handed over as text, and is '' while the voucher has none.
      const [id, { CompanyID }] = [String(form.VVDTO.TDTO.VouID ?? ''), form.company];
      return form.handOver.go(addressOf('BarcodePrinting'), SESSION_VOUID, id, CompanyID);
    },
  }),
  // `new` has F2 as well; a flag of its own governs the showing of each.
  cancelEdit: (form: Form) => ({
    caption: 'Cancel Edit',
    key: 'F2',
    icon: 'undo',
    shown: flag(form, 'CmdCancelEditVisible'),
    disabled: () => form.DisableBtnSave,
    run: () => form.commands.CmdCancelEdit_Click(),
  }),
  new: (form: Form) => ({
    caption: 'New',
    key: 'F2',
    otherKey: 'F4',
    icon: 'add',
    shown: flag(form, 'CmdNewVisible'),
    // The form is cleared only after `mayLeave` has agreed; a refusal leaves it as it was.
    run: async () => (await form.mayLeave()) && form.clearing.CmdNew_Click(),
  }),
  delete: (form: Form) => ({
    caption: 'Delete',
    look: 'bad',
    icon: 'delete',
    shown: flag(form, 'CmdDeleteVisible'),
    run: () => form.commands.deleteVoucher(),
  }),
  cancel: (form: Form) => ({
    caption: 'Cancel',
    look: 'bad',
    icon: 'cancel',
    shown: flag(form, 'CmdCancelVisible'),
    run: () => form.commands.cancelVoucher(),
  }),
  otherDetails: (form: Form) => ({
    caption: 'Other Details',
    otherKey: 'F8',
    icon: 'list',
    // This is a property of the form itself and no flag in `VVDTO`, so neither `flag` nor `staff`
    // can read it.
    shown: () => form.ShowBtnOtherDetails && !form.app.IsAccountLogin,
    run: () => form.header.ShowOtherDetails(),
  }),
  // Either of two conditions is enough. With the first flag off, a visible advance with one entry
  // in `ListOfBMPDTO` shows the button, and with an empty list it doesn't.
  payments: (form: Form) => ({
    caption: 'Payment Details',
    icon: 'payments',
    // An advance that was taken for cash may have come by card.
    shown: () =>
      isOn(form.VVDTO.LblBtnPaymentModeVisible) || (isOn(form.VVDTO.LblAdvanceVisible) && form.ListOfBMPDTO.length > 0),
    run: () => form.payments.ShowPaymentDetails(),
  }),
  // Has no condition of its own: a layout decides by naming it or leaving it out.
  billwise: (form: Form) => ({
    caption: 'Billwise',
    icon: 'horizontalSplit',
    run: () => form.payments.ShowBillwise(),
  }),
  makeInvoice: (form: Form) => ({
    caption: 'Make Invoice',
    icon: 'receipt',
    shown: flag(form, 'CmdMakeInvoiceVisible'),
    run: () => form.commands.CmdMakeInvoice_Click(),
  }),
  // The menu is built together with the command, from the same form.
  options: (form: Form) => ({
    caption: 'Voucher Options',
    icon: 'options',
    shown: () => !form.app.IsAccountLogin,
    menu: optionsMenu(form),
  }),
  next: (form: Form) => ({
    caption: 'Next',
    key: 'PageDown',
    icon: 'next',
    last: true,
    shown: staff(form, 'CmdNextVisible'),
    // The letter gives the direction; `previous` makes the same call with 'P'.
    run: () => form.loading.searchVoucher('N'),
  }),
  previous: (form: Form) => ({
    caption: 'Previous',
    key: 'PageUp',
    icon: 'previous',
    last: true,
    shown: staff(form, 'CmdPreviousVisible'),
    run: () => form.loading.searchVoucher('P'),
  }),
} satisfies Record<string, (form: Form) => Command>;

/**
 * `satisfies` checks the factories without widening their keys to `string`, so this is the union
 * of the exact names, and a misspelt name in a layout doesn't compile.
 */
export type CommandName = keyof typeof commands;

/**
 * The result keeps the order of `chosen`. Hidden commands are not dropped here but carry their
 * `shown` along: ['save', 'edit'] gives two commands even if neither is visible now. A function in
 * the list is called with the form just like a named factory, which lets a layout add a command
 * that isn't in the table.
 */
export const commandsOf = (form: Form, chosen: readonly (CommandName | ((form: Form) => Command))[]): Command[] =>
  chosen.map((command) => (typeof command === 'string' ? commands[command] : command)(form));
