import { checkCrDr } from '../../core/session/values.ts';
import type { Column } from '../../kit/grid/column.ts';

const amounts = (...fields: string[]): Column[] => fields.map((field) => ({ field, kind: 'amount', sum: true }));
const taxes = (...fields: string[]): Column[] =>
  fields.map((field) => ({ field, caption: field, kind: 'amount', sum: true }));
const date: Column = { field: 'VouDate', caption: 'Date', kind: 'date' };
const drCr: Column = { field: 'Amount', kind: 'amount', sum: true, text: (row) => checkCrDr(row.Amount) };
const columns = (...fields: string[]): Column[] => fields.map((field) => ({ field }));
const rates = ['CGST', 'SGST', 'IGST', 'Cess'].map((tax): Column => ({
  ...{ field: `${tax}Rate`, caption: `${tax}%`, kind: 'amount' },
}));
const quantity: Column = { field: 'Qt', caption: 'Qty', kind: 'quantity', sum: true };

const sums = [...taxes('SGST', 'CGST', 'Cess', 'IGST'), ...amounts('Total')];
const dimension = [...[{ field: 'Description' }, quantity, { field: 'UnitName' }], ...[...amounts('Amount'), ...sums]];
const grouped = [{ field: 'Description', group: 0 }, { field: 'ProductName' }, ...dimension.slice(1)];
const account = [{ field: 'Description' }, quantity, { field: 'GSTNo', caption: 'GSTNo' }, ...dimension.slice(3)];

/** The columns of each summary of a voucher or register. */
export const summaryColumns: Record<string, Column[]> = {
  'Tax Summary': [{ field: 'Description' }, ...amounts('Amount', 'Expenses'), ...sums],
  ...Object.fromEntries(
    ['State', 'Subgroup', 'City', 'Country', 'Brand', 'Division', 'Category', 'Group', 'Voucher Types'].map((name) => [
      `${name} Summary`,
      dimension,
    ]),
  ),
  'Product Summary': [{ field: 'ProductName' }, ...dimension.slice(1)],
  'Account Summary': account,
  'Sales Person Summary': [{ field: 'Description' }, ...amounts('Turnover', 'GoodsReturn', 'Total')],
  'Ledger Entries': [{ field: 'AccountName' }, drCr],
  'Voucher Status': [date, ...columns('VoucherType', 'DocNo', 'RefType'), drCr],
  References: [
    ...[...columns('RefType', 'VoucherType'), date, ...columns('DocNo', 'AccountName')],
    ...[{ field: 'SNo', caption: 'SNo', kind: 'number' } as Column, { field: 'ProductName' }],
    ...[{ field: 'Qty', kind: 'quantity' } as Column, { field: 'Free', kind: 'quantity' } as Column],
    ...[{ field: 'UnitName' }, { field: 'Rate', kind: 'amount' } as Column],
  ],
  'Batch Used Report': [
    ...[date, ...columns('DocNo', 'AccountName', 'ProductName', 'BatchName')],
    ...[{ field: 'SNo', caption: 'SNo', kind: 'number' } as Column, { field: 'Qty', kind: 'quantity' } as Column],
    { field: 'IsCancelled', kind: 'flag' },
  ],
  'e-Way Summary': [
    ...[{ field: 'HSNCode', caption: 'HSNCode' }, { ...quantity, field: 'Qty' }, { field: 'UnitName' }],
    ...[...amounts('Amount'), ...rates, ...amounts('TaxableValue'), ...taxes('IGST', 'CGST', 'SGST', 'Cess')],
    ...amounts('TotalTax'),
  ],
  'User Action Log': [date, ...columns('ActionType', 'UserName', 'Remarks')],
  ...Object.fromEntries(['Group/Product', 'Brand/Product', 'Warehouse'].map((name) => [`${name} Summary`, grouped])),
};
