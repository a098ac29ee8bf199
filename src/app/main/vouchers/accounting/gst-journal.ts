import { hasEachTax } from '../../../core/gst-journals.ts';
import { isHsnCode } from '../../../core/gst-number.ts';
import type { BDDTO } from '../../../core/records/voucher.ts';
import { type Data, isOn } from '../../../kit/data.ts';
import type { Column } from '../../../kit/grid/column.ts';
import type { AccountChoice } from '../../../shared/dialogs/searches.ts';
import { PickBox } from '../../../shared/pick-box.ts';
import { deleteColumn } from '../page/delete-column.ts';
import { headerFields, paysAllTax } from '../page/header-fields.ts';
import type { Form, VoucherField, VoucherLayout } from '../page/layout.ts';
import { moneyFields } from './fields.ts';

const { company, series, number, date, party, balance, remarks, amount } = headerFields;
const locked = (form: Form) => form.isOnlyShown();
const sum = (form: Form) => form.rowKind.sum();

/** Whether a tax is in use, and of the kind that the voucher bears. */
function isBorne({ VVDTO, BDList, totals }: Form, name: 'Tax1' | 'Tax2' | 'IGST'): boolean {
  if (!totals.areTaxesInUse || hasEachTax(VVDTO.TDTO)) return totals.areTaxesInUse;
  const { taxed, interstate } = totals.taxesOfJournal();
  // What was charged once is still shown.
  const isTaxed = taxed || BDList.some((row) => row[`${name}Amount`]);
  return isTaxed && (name === 'IGST') === interstate;
}

/** The rate of a tax, and what it comes to. A bill may have rounded that otherwise. */
const tax = (form: Form, name: 'Tax1' | 'Tax2' | 'IGST', caption: string | undefined): Column<BDDTO>[] => [
  {
    field: `${name}Rate`,
    caption: `${caption}%`,
    kind: 'number',
    width: 58,
    // What goes to the tax office is an amount, not a share of something.
    shown: () => isBorne(form, name) && !hasEachTax(form.VVDTO.TDTO),
  },
  {
    field: `${name}Amount`,
    caption: `${caption} Amount`,
    kind: 'amount',
    width: 98,
    sum: true,
    editable: true,
    shown: () => isBorne(form, name),
    changed: () => {
      sum(form);
      form.rowKind.more();
    },
  },
];

const columns = (form: Form): Column<BDDTO>[] => [
  deleteColumn(form, 40),
  // Upright tablets have room for both taxes beside it.
  { field: 'ReferenceDetails', width: 124, grows: true, editable: true },
  {
    field: 'HSNCode',
    caption: 'HSNCode',
    width: 84,
    editable: true,
    // One that is typed here for the first time joins the list.
    lookup: () => ({ rows: form.HSNCodeList, id: 'ComboName', name: 'ComboName', free: true }),
    problem: (_, code) =>
      !code || isHsnCode(code) || form.HSNCodeList.some(({ ComboName }) => ComboName === code)
        ? undefined
        : 'An HSN code has 4 to 8 digits.',
  },
  {
    field: 'GSTClassID',
    caption: 'GST Class',
    width: 84,
    // It would promise a tax that is not added.
    shown: () => form.totals.areTaxesInUse,
    editable: true,
    lookup: () => ({ rows: form.GSTClassList, id: 'GSTClassID', name: 'GSTClass' }),
    put: (row, GSTClassID) => {
      Object.assign(row, { GSTClassID });
      form.totals.takeRatesOfClass(row);
    },
  },
  {
    field: 'TaxableAmount',
    caption: isOn(form.company.EnableGST) ? undefined : 'Amount',
    kind: 'amount',
    width: 108,
    sum: true,
    editable: true,
    changed: (row) => {
      form.totals.CalculateAllValuesForGSTVoucher(row);
      form.rowKind.more();
    },
  },
  ...tax(form, 'Tax1', form.company.Tax1Caption ?? 'CGST'),
  ...tax(form, 'Tax2', form.company.Tax2Caption ?? 'SGST'),
  ...tax(form, 'IGST', 'IGST'),
];

const statType: VoucherField<'taxes'> = {
  ...moneyFields.statType,
  shown: undefined,
  // Under reverse charge the tax is not owed to the party, and imports bear another one.
  commit: ({ header }) => header.followInvoice(),
};

/** Whoever sends the first bill gets an account on the spot. */
const offersNew = ({ ScreenID }: Data): Data => ({ ScreenID, IsPOSMode: true });

const billedBy: VoucherField<'taxes'> = {
  ...party,
  caption: 'A/c Name',
  filter: (form) => ({
    ...party.filter(form),
    // What is paid to the tax office, or put right with it, can stand against an expense.
    Type: hasEachTax(form.VVDTO.TDTO) ? '' : 'Account',
    ...offersNew(form.VVDTO),
  }),
};

const expenseAccount: VoucherField<'taxes'> = {
  path: 'VVDTO.ContraAccountName',
  caption: 'Expense / Asset Name',
  // What is sold has an income there, whatever the caption says.
  placeholder: 'Such as Rent, or Fees',
  editor: PickBox,
  kind: 'account',
  filter: ({ VoucherType, VVDTO }): Data => ({ Type: 'Expense', ...offersNew(VVDTO), VoucherType }),
  locked,
  commit: ({ VVDTO }, choice?: AccountChoice) => {
    VVDTO.TDTO.ContraID = choice?.AccountID ?? 0;
    VVDTO.ContraAccountName = choice?.AccountName ?? '';
  },
};

/** Expenses and incomes under GST that move no goods: bills for services, reverse charge, notes. */
export const gstJournal: VoucherLayout<'taxes'> = {
  top: [
    {
      labels: 'above',
      groups: [
        {
          columns: 8,
          fields: [
            company,
            series,
            { ...number, caption: 'Ref.No' },
            date,
            { ...statType, span: 2 },
            { path: 'VVDTO.TDTO.DocNo', caption: 'Doc.No', locked, commit: ({ header }) => header.followInvoice() },
            { ...billedBy, span: 2 },
            moneyFields.city,
            { ...balance, caption: 'Balance' },
            { ...expenseAccount, span: 2 },
            { ...remarks, span: 2 },
          ],
        },
      ],
    },
  ],
  rows: { label: 'Taxes', columns, brief: ['ReferenceDetails', 'TaxableAmount', 'GSTClassID'] },
  foot: [
    {
      labels: 'above',
      groups: [
        {
          columns: 4,
          fields: [
            {
              path: 'VVDTO.BMDDTO.DCDate',
              caption: 'Invoice Ref Date',
              editor: 'date',
              locked,
              commit: ({ header }) => header.followInvoice(),
            },
            { path: 'VVDTO.BMDTO.Expenses', caption: 'Other Expenses', editor: 'amount', locked, commit: sum },
            { path: 'VVDTO.BMDTO.Round', caption: 'Round', editor: 'amount', locked, commit: sum },
            { ...amount, caption: 'Amount' },
          ],
        },
      ],
    },
  ],
  says: (form) => (paysAllTax(form) ? 'Type what you pay, with its GST.' : ''),
  home: [statType.path],
  commands: ['save', 'edit', 'print', 'cancelEdit', 'new', 'delete', 'cancel', 'billwise', 'next', 'previous'],
};
