import { isOn } from '../../../kit/data.ts';
import type { Command } from '../../../kit/page/command.ts';
import { headerFields, pick } from '../page/header-fields.ts';
import { itemColumns, itemsInBrief } from '../page/item-columns.ts';
import type { Form, VoucherField, VoucherLayout } from '../page/layout.ts';
import { scannedTo } from '../page/scanned.ts';

const { party, salesPerson, remarks, amount, advance } = headerFields;
const locked = (form: Form) => form.isOnlyShown();
const person = { list: salesPerson.list, editor: 'select', locked } as const;

const dueDate: VoucherField<'items'> = {
  path: 'VVDTO.BMDDTO.DueDate',
  caption: 'Due Date',
  editor: 'date',
  since: ({ VVDTO }) => VVDTO.TDTO.VouDate,
  locked,
};
const work: VoucherField<'items'>[] = [
  { ...person, path: salesPerson.path, caption: 'Attended By' },
  { ...person, path: 'VVDTO.BMDDTO.AssignedToUserID', caption: 'Assigned To' },
  { path: 'VVDTO.BMDDTO.CurrentStatus', caption: 'Current Status', span: 2, locked },
];

/** The customer is told why his job is not done. */
const cancel = (form: Form): Command => ({
  caption: 'Cancel',
  look: 'bad',
  icon: 'cancel',
  shown: () => isOn(form.VVDTO.CmdCancelVisible),
  run: () => form.commands.cancelForReason(),
});

/** What a customer leaves to be repaired or made, until when and by whom. The invoice that follows moves and bills it. */
export const jobCard: VoucherLayout<'items'> = {
  top: [
    { at: 'left', groups: [{ columns: 1, fields: [...pick('series', 'number', 'date'), dueDate] }] },
    {
      groups: [
        {
          columns: 2,
          fields: [...pick('party', 'balance', 'accountDetails', 'billingAddress', 'shippingAddress'), ...work],
        },
      ],
    },
  ],
  rows: { label: 'Items', columns: itemColumns, brief: itemsInBrief },
  foot: [
    { groups: [{ columns: 2, fields: [remarks, advance] }] },
    {
      at: 'right',
      labels: 'above',
      groups: [{ columns: 1, fields: [{ ...amount, quiet: true }] }],
      // The bar of a phone shows it.
      shown: ({ device }) => !device.isPhone(),
    },
  ],
  scanned: scannedTo('Qty'),
  home: [party.path],
  commands: [
    ...(['save', 'edit', 'print', 'cancelEdit', 'new', 'delete'] as const),
    cancel,
    ...(['payments', 'makeInvoice', 'options', 'next', 'previous'] as const),
  ],
};
