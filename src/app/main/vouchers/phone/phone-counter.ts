import { pick } from '../page/header-fields.ts';
import { invoice } from '../page/invoice.ts';
import type { VoucherLayout } from '../page/layout.ts';

/** The counter on a phone: a bill as phones write it, and above it a panel that tells what a code belongs to. */
export const phoneCounter: VoucherLayout<'items'> = {
  begin: ({ VVDTO }) => void Object.assign(VVDTO, { IsPOSMode: true }),
  top: [{ own: () => import('./scan-panel.ts').then((m) => m.ScanPanel) }],
  rows: invoice.rows,
  side: invoice.side,
  foot: [
    {
      groups: [
        { columns: 1, fields: pick('series', 'number', 'date', 'billType', 'fromWarehouse') },
        { columns: 1, fields: pick('party', 'balance', 'accountDetails', 'billingAddress', 'shippingAddress') },
        { columns: 1, fields: pick('remarks', 'printCount') },
      ],
    },
  ],
  commands: invoice.commands,
};
