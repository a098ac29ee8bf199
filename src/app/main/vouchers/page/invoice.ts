import { pickMany } from '../phone/bulk-picker.ts';
import { expenses, finalTotals, headerFields, paysAllTax, pick, totals } from './header-fields.ts';
import { itemColumns, itemsInBrief } from './item-columns.ts';
import type { VoucherLayout } from './layout.ts';
import { scannedTo } from './scanned.ts';

const { invoiceNo, party, location, fromWarehouse, toWarehouse, amount } = headerFields;

const numbers = pick('company', 'series', 'number', 'invoiceNo', 'date', 'invoiceDate', 'billType', 'invoiceAmount');
const partner = pick('party', 'balance', 'accountDetails');
/** However many of these a party brings along, the same keys lead from it to the products. */
const passed = (...names: Parameters<typeof pick>) => pick(...names).map((field) => ({ ...field, passed: true }));
const addresses = passed('billingAddress', 'shippingAddress');
const terms = [
  ...passed('taxCode', 'currency', 'forexRate', 'salesPerson', 'priceList', 'taxation'),
  ...pick('fromWarehouse', 'toWarehouse', 'brand'),
];

/** The sale invoice and all documents like it, which are written item by item: orders, challans, purchases, transfers. */
export const invoice: VoucherLayout<'items'> = {
  top: [
    { at: 'left', groups: [{ columns: 1, fields: numbers }] },
    {
      groups: [{ columns: 2, fields: [...partner, ...addresses, ...pick('location', 'locationWarehouse'), ...terms] }],
    },
  ],
  rows: {
    label: 'Items',
    columns: itemColumns,
    brief: itemsInBrief,
    first: 'ProductName',
    many: pickMany,
  },
  side: [{ groups: [totals] }, { table: expenses }, { groups: [finalTotals] }],
  foot: [
    { groups: [{ columns: 6, fields: [{ ...headerFields.remarks, span: 5 }, headerFields.printCount] }] },
    {
      at: 'right',
      labels: 'above',
      groups: [{ columns: 1, fields: [{ ...amount, quiet: true }] }],
      // The bar of a phone shows it.
      shown: ({ device }) => !device.isPhone(),
    },
  ],
  says: (form) => (paysAllTax(form) ? 'Type the rates with their GST.' : ''),
  scanned: scannedTo('Qty'),
  // The number on the supplier's bill comes first, then party or places; without them the products.
  home: [invoiceNo, party, location, fromWarehouse, toWarehouse].map(({ path }) => path),
  commands: [
    ...(['save', 'edit', 'print', 'printBarcode', 'cancelEdit', 'new', 'delete', 'cancel'] as const),
    ...(['otherDetails', 'payments', 'makeInvoice', 'options', 'next', 'previous'] as const),
  ],
};
