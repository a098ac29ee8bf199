import { headerFields } from '../page/header-fields.ts';
import type { VoucherLayout } from '../page/layout.ts';
import { moneyFields } from './fields.ts';

const { company, series, number, date, party, balance, remarks, amount } = headerFields;

/** Spreads what a party has on account over its open bills. The party brings the amount; no money moves. */
export const referenceAdjustment: VoucherLayout<'none'> = {
  top: [
    {
      labels: 'above',
      groups: [
        {
          columns: 6,
          fields: [
            company,
            series,
            number,
            date,
            { ...party, span: 2 },
            moneyFields.city,
            balance,
            { ...remarks, span: 6 },
          ],
        },
      ],
    },
    {
      at: 'right',
      labels: 'above',
      groups: [{ columns: 1, fields: [{ ...amount, caption: 'On Account' }] }],
    },
  ],
  home: [party.path],
  commands: ['save', 'edit', 'print', 'cancelEdit', 'new', 'delete', 'cancel', 'billwise', 'next', 'previous'],
};
