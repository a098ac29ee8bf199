import type { Data } from '../../src/app/kit/data.ts';
import { amountText } from '../../src/app/kit/numbers.ts';
import type { Context } from '../context.ts';
import { number } from '../values.ts';
import { quantityOf, sum, taxableValue, taxOf } from '../vouchers/pricing.ts';
import type { VoucherFacts } from './facts.ts';
import type { Paper, PrintColumn } from './paper.ts';

const plain = (value: unknown): string => String(Number(value) || 0);

const numberColumn: PrintColumn<Data> = {
  title: 'No.',
  width: 26,
  right: true,
  text: (_, index) => String(index + 1),
};
const goodsColumn: PrintColumn<Data> = {
  title: 'Description',
  text: (row) => row.ProductName + (row.BatchName ? ` (${row.BatchName})` : ''),
};
const unitColumn = ({ store }: Context): PrintColumn<Data> => ({
  title: 'Unit',
  width: 36,
  text: (row) => store.get('UnitName', row.UnitID)?.ComboName ?? '',
});

/** Goods that come in and go out by one document, each on its side; those of a production under the name of their list. */
export function drawRemade(paper: Paper, { context, voucher: { kind }, rows: items }: VoucherFacts): void {
  const quantity = (title: string, field: string): PrintColumn<Data> => ({
    title,
    width: 60,
    right: true,
    text: (row) => (number(row[field]) || field === 'CountedQty' ? plain(row[field]) : ''),
  });
  const columns = [
    numberColumn,
    goodsColumn,
    unitColumn(context),
    ...(kind.name === 'Physical Stock' ? [quantity('Counted', 'CountedQty')] : []),
    quantity('In', 'InwardQty'),
    quantity('Out', 'OutwardQty'),
  ];
  const lists = [...Map.groupBy(items, ({ ListName }) => (kind.parts ? String(ListName) : undefined))];
  paper.table(
    columns,
    lists.map(([heading, rows]) => ({ heading, rows })),
  );
}

/** What is sold or bought, with its prices. What stays with the business has none. */
export function drawItems(paper: Paper, { context, voucher, rows }: VoucherFacts): void {
  const columns: PrintColumn<Data>[] = [
    numberColumn,
    goodsColumn,
    { title: 'HSN', width: 54, text: (row) => row.HSNCode ?? '' },
    { title: 'Qty', width: 42, right: true, text: (row) => plain(row.Qty) },
    unitColumn(context),
  ];
  if (!voucher.kind.internal)
    columns.push(
      { title: 'Rate', width: 58, right: true, text: (row) => amountText(row.Rate) },
      {
        title: 'Discount',
        width: 52,
        right: true,
        text: (row) => (discountOf(row) ? amountText(discountOf(row)) : ''),
      },
      { title: 'Taxable', width: 70, right: true, text: (row) => amountText(row.TaxableAmount) },
      { title: 'GST %', width: 36, right: true, text: (row) => plain(row.GSTRate) },
    );
  const totals = ['', 'Total', '', plain(quantityOf(rows)), '', '', '', amountText(sum(rows, 'TaxableAmount')), ''];
  paper.table(columns, [{ rows, sums: totals.slice(0, columns.length) }]);
}

/** All that was taken off a row, the discounts of the whole bill included. */
const discountOf = (row: Data): number =>
  ['DiscountAmount', 'SchemeAmount', 'CDAmount', 'SPDAmount'].reduce((all, field) => all + number(row[field]), 0);

/** The taxes by HSN code and rate, as a GST invoice has to show them. */
export function drawTaxes(paper: Paper, items: Data[]): void {
  paper.file.y += 8;
  const rows = items.map((row) => ({ ...row, TaxableValue: taxableValue(row) }) as Data);
  const groups = Map.groupBy(rows, (row) => [row.HSNCode, row.GSTRate, row.Tax3Rate].join('|'));
  const lines = [...groups.values()].map((own) => ({ own, first: own[0] }));
  const total = (own: Data[], field: string) => amountText(sum(own, field));
  const tax = (caption: string, rate: string, amount: string): PrintColumn<(typeof lines)[0]>[] => [
    { title: `${caption} %`, width: 42, right: true, text: ({ first }) => plain(first[rate]) },
    { title: caption, width: 62, right: true, text: ({ own }) => total(own, amount) },
  ];
  const kinds = items.some((row) => Number(row.IGSTAmount))
    ? [['IGST', 'IGSTRate', 'IGSTAmount']]
    : [
        ['CGST', 'Tax1Rate', 'Tax1Amount'],
        ['SGST', 'Tax2Rate', 'Tax2Amount'],
      ];
  if (sum(rows, 'Tax3Amount')) kinds.push(['Cess', 'Tax3Rate', 'Tax3Amount']);
  const sums = [
    'Total',
    total(rows, 'TaxableValue'),
    ...kinds.flatMap(([, , amount]) => ['', total(rows, amount)]),
    amountText(rows.reduce((all, row) => all + taxOf(row), 0)),
  ];
  paper.table(
    [
      { title: 'HSN', text: ({ first }) => first.HSNCode ?? '' },
      { title: 'Taxable value', width: 80, right: true, text: ({ own }) => total(own, 'TaxableValue') },
      ...kinds.flatMap(([caption, rate, amount]) => tax(caption, rate, amount)),
      {
        title: 'Total tax',
        width: 70,
        right: true,
        text: ({ own }) => amountText(own.reduce((all, row) => all + taxOf(row), 0)),
      },
    ],
    [{ rows: lines, sums }],
  );
}
