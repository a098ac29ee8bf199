import { accountGroups } from '../../../core/constants/account-groups.ts';
import { balanceText, RoundValue } from '../../../core/session/values.ts';
import { type Closing, type Column, oneOf } from '../../../kit/grid/column.ts';
import { amountText } from '../../../kit/numbers.ts';
import type { Command } from '../../../kit/page/command.ts';
import { deleteColumn } from '../page/delete-column.ts';
import { headerFields } from '../page/header-fields.ts';
import type { Form, VoucherLayout } from '../page/layout.ts';

const { company, series } = headerFields;

const sideText = ({ balances }: Form, side: 'Dr' | 'Cr'): string => `${side} ${amountText(balances.sides()[side])}`;

/** Debits and credits agree in the end. Until then it is told what is missing, as the entry that would close them; "" for nothing. */
function missing({ balances }: Form): string {
  const { Dr, Cr } = balances.sides();
  return Dr === Cr ? '' : `Missing ${balanceText(RoundValue(Cr - Dr, 2))}`;
}

function closing(form: Form): Closing {
  const stock = form.OpeningStock && `opening stock of ${amountText(form.OpeningStock)} counted`;
  const text = [missing(form), stock].filter(Boolean).join(', ');
  return { text: text.replace(/^o/, 'O'), look: missing(form) ? 'wrong' : undefined };
}

/**
 * Whoever begins in the middle of a year counts the goods of that day, but enters all purchases since April. What his stock has grown by
 * in between was not sold, and would be missing in his profit.
 */
function advice({ balances, OBList, OpeningStock }: Form): string {
  const { Dr, Cr } = balances.sides();
  if (!OpeningStock || Dr === Cr || !OBList.some(({ GroupID }) => GroupID === accountGroups.purchase)) return '';
  const [changed, other] = Dr > Cr ? ['grown', 'less'] : ['shrunk', 'more'];
  return `Has your stock ${changed} by ${amountText(Math.abs(RoundValue(Dr - Cr, 2)))} since April? Then enter that much ${other} for purchases.`;
}

const columns = (form: Form): Column[] => [
  deleteColumn(form, 50),
  { field: 'SNo', caption: 'SNo', kind: 'number', width: 60, sum: 'count' },
  {
    field: 'AccountName',
    width: 200,
    grows: true,
    run: (row, typed) => form.balances.choose(row, typed),
    // The account of a saved balance stays.
    runs: (row) => !row.VouID,
    closing: () => closing(form),
  },
  { field: 'City', width: 160, closing: () => ({ text: sideText(form, 'Dr') }) },
  {
    field: 'Amount',
    kind: 'amount',
    width: 150,
    closing: () => ({ text: sideText(form, 'Cr') }),
    editable: true,
    changed: (row) => form.balances.typed(row),
  },
  {
    field: 'AmountDrCr',
    caption: 'Dr / Cr',
    width: 80,
    editable: true,
    lookup: oneOf('Dr', 'Cr'),
    changed: (row) => form.balances.typed(row),
  },
  { field: 'Save', kind: 'button', icon: 'save', width: 60, run: (row) => form.balances.save(row) },
];

/** Whoever is used to this key from all other vouchers saves with it here, too. */
const save = (form: Form): Command => ({
  caption: 'Save',
  key: 'F10',
  shown: () => false,
  anytime: true,
  run: () => form.balances.saveTyped(),
});

/** What accounts begin with. Each is saved by its own row, so there is no bar. */
export const openingBalance: VoucherLayout<'balances'> = {
  top: [{ groups: [{ columns: 4, fields: [company, series] }] }],
  rows: {
    label: 'Opening Balances',
    columns,
    brief: ['AccountName', 'Amount', 'City', 'AmountDrCr'],
    first: 'AccountName',
    filtered: true,
  },
  says: advice,
  closing: (form) => ({
    caption: `${sideText(form, 'Dr')}, ${sideText(form, 'Cr')}`,
    figure: missing(form) || 'Nothing missing',
  }),
  commands: [save],
};
