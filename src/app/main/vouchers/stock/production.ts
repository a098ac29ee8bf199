import { consumed, produced } from '../../../core/constants/voucher-kinds.ts';
import type { BDDTO, ItemField } from '../../../core/records/voucher.ts';
import { RoundValue, ZeroIfNull } from '../../../core/session/values.ts';
import type { Column } from '../../../kit/grid/column.ts';
import { amountText } from '../../../kit/numbers.ts';
import { expenses, headerFields, pick } from '../page/header-fields.ts';
import { places, waiting } from '../page/item-columns.ts';
import type { Fields, Form, Table, VoucherLayout } from '../page/layout.ts';
import { scannedTo } from '../page/scanned.ts';
import { plainColumn, productColumns, quantityColumn, rateColumn, showsWorth, unitColumn } from './stock-columns.ts';

const isMade = ({ ListName }: BDDTO) => ListName === produced;

/** Only what is made is sold at these rates; material and scrap show none. */
const forMade = (field: ItemField): Partial<Column<BDDTO>> => ({
  editable: isMade,
  text: (row) => (isMade(row) && ZeroIfNull(row[field]) ? amountText(row[field]) : ''),
});

const columns = (form: Form): Column<BDDTO>[] => {
  const [remove, number, ...product] = productColumns(form, 'Qty');
  return [
    remove,
    {
      ...number,
      sum: false,
      // On a phone a row joins its list when it is complete.
      text: ({ ListName, SNo }) =>
        String(
          1 + form.BDList.filter((row) => row.ListName === ListName && ZeroIfNull(row.SNo) < ZeroIfNull(SNo)).length,
        ),
    },
    ...product,
    {
      ...quantityColumn(form, 'Qty', (row, value) => void (row.Qty = value)),
      width: 76,
      sum: false,
    },
    places(form),
    unitColumn(form),
    // What a product costs follows from its material.
    rateColumn(form, { caption: 'Rate/Unit', editable: (row) => !isMade(row) }),
    { field: 'Amount', kind: 'amount', width: 100, shown: () => showsWorth(form) },
    // What the bill of materials says that material costs besides, such as its cutting.
    {
      ...plainColumn(form, 'Expenses', { editable: ({ ListName }) => ListName === consumed }),
      width: 76,
      ...waiting(form, 'Expenses', () => showsWorth(form)),
      changed: () => form.rowKind.sum(),
    },
    {
      ...plainColumn(form, 'MarkUp', forMade('MarkUp')),
      caption: 'Markup %',
      width: 80,
      shown: () => showsWorth(form),
      put: (row, value) =>
        form.rows.CalculateAllValues(row, (target) => {
          target.SalesRate = RoundValue(ZeroIfNull(row.Rate) * (1 + ZeroIfNull(value) / 100), 2);
        }),
      changed: () => form.rowKind.sum(),
    },
    plainColumn(form, 'SalesRate', { ...forMade('SalesRate'), changed: () => form.rowKind.sum() }),
    plainColumn(form, 'MRP', { ...forMade('MRP'), caption: 'MRP' }),
    { field: 'SalesValue', kind: 'amount', width: 100, text: forMade('SalesValue').text },
  ];
};

const charges: Table = {
  ...expenses,
  label: 'Other Charges',
  columns: (form) =>
    expenses.columns(form).map((column) => (column.field === 'OtherCharges' ? { field: 'OtherCharges' } : column)),
};

const totals: Fields<'items'> = {
  columns: 1,
  fields: [
    { path: 'TotalValue', caption: 'Total Sale value', editor: 'total' },
    { path: 'CostValue', caption: 'Total Cost value', editor: 'total', shown: showsWorth },
    { path: 'GrossProfit', caption: 'Gross Profit', editor: 'total', shown: showsWorth },
  ],
};

/** Material goes out, products and scrap come in: assembling, repacking, cutting. */
export const production: VoucherLayout<'items'> = {
  top: [{ groups: [{ columns: 3, fields: pick('company', 'date', 'number', 'series', 'fromWarehouse') }] }],
  rows: { label: 'Products', columns, brief: ['ProductName', 'Qty', 'Amount', 'SalesValue'], first: 'ProductName' },
  scanned: scannedTo('Qty'),
  side: [{ table: charges }, { groups: [totals] }],
  foot: [
    { groups: [{ columns: 2, fields: pick('remarks', 'printCount') }] },
    {
      at: 'right',
      labels: 'above',
      groups: [{ columns: 1, fields: [{ ...headerFields.amount, quiet: true }] }],
      // The bar of a phone shows it.
      shown: (form) => showsWorth(form) && !form.device.isPhone(),
    },
  ],
  commands: [
    'save',
    'edit',
    'print',
    'printBarcode',
    'cancelEdit',
    'new',
    'delete',
    'cancel',
    'otherDetails',
    'next',
    'previous',
  ],
};
