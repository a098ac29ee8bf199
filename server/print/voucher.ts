import type { Data } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import type { Context } from '../context.ts';
import { itemsOf } from '../vouchers/access.ts';
import { sum, taxOf } from '../vouchers/pricing.ts';
import { kindOfVoucher } from '../vouchers/types.ts';
import { Paper, type PrintColumn } from './paper.ts';
import { inWords } from './words.ts';

const money = (value: unknown): string =>
  (Number(value) || 0).toLocaleString('en-IN', { minimumFractionDigits: 2, maximumFractionDigits: 2 });
const plain = (value: unknown): string => String(Number(value) || 0);
const day = (text: string): string => text.slice(0, 10).split('-').reverse().join('/');

const addressOf = (owner: Data, id?: unknown): Data =>
  (owner['Addresses'] as Data[] | undefined)?.find((address) => address['AccountAddressID'] === id) ??
  owner['Addresses']?.[0] ??
  owner;

const addressLines = ({ Street, Area, City, PostalCode, State }: Data): string[] => [
  [Street, Area].filter(Boolean).join(', '),
  [City, PostalCode].filter(Boolean).join(' '),
  State,
];

/** Draws a voucher as the customer gets it, once for each copy. */
export async function printVoucher(context: Context, voucher: Data, copies: readonly string[]): Promise<Buffer> {
  const { store, place } = context;
  const { VoucherType, VouNo, VouDate, Amount, records } = voucher;
  const { TDTO = {}, BMDTO = {}, BMDDTO = {}, ExpensesCombo = [] } = records;
  const company = store.get('Company', place.CompanyID)!;
  const location = store.get('Location', voucher['LocationID']) ?? {};
  const party = store.get('Account', voucher['AccountID']) ?? {};
  const { name, internal, ledger } = kindOfVoucher(VoucherType);
  const series = store.get('VoucherType', voucher['VoucherTypeID'])?.['VoucherName'] ?? name;
  const title = VoucherType === 'Sale' ? 'TAX INVOICE' : series.toUpperCase();
  const rows = itemsOf(context, voucher['VouID']);
  const interstate = rows.some((row) => Number(row['IGSTAmount']));

  const paper = new Paper(`${series} ${VouNo}`);
  const draw = (copy: string) => {
    paper.heading = () => {
      paper.text(copy, { right: true, size: 8 });
      paper.text(company['CompanyName'], { bold: true, size: 16, center: true });
      paper.text(
        [...addressLines(location), company['GSTNo'] && `GSTIN ${company['GSTNo']}`].filter(Boolean).join(' · '),
        {
          center: true,
        },
      );
      paper.text(title, { bold: true, size: 12, center: true });
      paper.rule();
    };
    paper.page();
    const billing = addressOf(party, BMDTO.BillingAddressID);
    const shipping = addressOf(party, BMDTO.ShippingAddressID);
    const who = party['PrintName'] || party['AccountName'] || '';
    const gst = party['Detail']?.GSTNo;
    paper.columns([
      ...(who ? [[`To ${who}`, ...addressLines(billing), gst && `GSTIN ${gst}`]] : []),
      ...(who && shipping !== billing ? [['Deliver to', ...addressLines(shipping)]] : []),
      [
        `No. ${VouNo}`,
        `Date ${day(VouDate)}`,
        who && `Place of supply ${billing['State'] ?? ''}`,
        BMDDTO.PONo && `P.O. ${BMDDTO.PONo}`,
        BMDDTO.VehicleNo && `Vehicle ${BMDDTO.VehicleNo}`,
        BMDDTO.eWayBillNo && `e-Way bill ${BMDDTO.eWayBillNo}`,
      ].filter(Boolean),
    ]);
    if (rows.length) drawItems(paper, context, rows, !!internal);
    if (rows.length && !internal) drawTaxes(paper, rows, interstate);
    drawSum(paper, { rows, expenses: ExpensesCombo, Amount, Round: BMDTO.Round, internal: !!internal });
    if (TDTO.Remarks) paper.text(TDTO.Remarks);
    if (ledger && !internal)
      paper.text('We declare that this invoice shows the actual price of the goods described.', { size: 8 });
    paper.room(60);
    paper.file.y += 36;
    paper.text(`For ${company['CompanyName']}`, { right: true, bold: true });
  };
  copies.forEach(draw);
  return paper.bytes();
}

function drawItems(paper: Paper, { store }: Context, rows: Data[], internal: boolean): void {
  const columns: PrintColumn<Data>[] = [
    { title: 'No.', width: 26, right: true, text: (_, index) => String(index + 1) },
    { title: 'Description', text: (row) => row['ProductName'] + (row['BatchName'] ? ` (${row['BatchName']})` : '') },
    { title: 'HSN', width: 54, text: (row) => row['HSNCode'] ?? '' },
    { title: 'Qty', width: 42, right: true, text: (row) => plain(row['Qty']) },
    { title: 'Unit', width: 36, text: (row) => store.get('UnitName', row['UnitID'])?.['ComboName'] ?? '' },
  ];
  if (!internal)
    columns.push(
      { title: 'Rate', width: 58, right: true, text: (row) => money(row['Rate']) },
      {
        title: 'Disc %',
        width: 38,
        right: true,
        text: (row) => (row['DiscountRate'] ? plain(row['DiscountRate']) : ''),
      },
      { title: 'Taxable', width: 70, right: true, text: (row) => money(row['TaxableAmount']) },
      { title: 'GST %', width: 36, right: true, text: (row) => plain(row['GSTRate']) },
    );
  const totals = ['', 'Total', '', plain(sum(rows, 'Qty')), '', '', '', money(sum(rows, 'TaxableAmount')), ''];
  paper.table(columns, rows, totals.slice(0, columns.length));
}

/** The taxes by HSN code and rate, as a GST invoice has to show them. */
function drawTaxes(paper: Paper, rows: Data[], interstate: boolean): void {
  const groups = Map.groupBy(rows, (row) => `${row['HSNCode']}|${row['GSTRate']}`);
  const lines = [...groups.values()].map((own) => ({ own, first: own[0] }));
  const total = (own: Data[], field: string) => money(sum(own, field));
  const tax = (caption: string, rate: string, amount: string): PrintColumn<(typeof lines)[0]>[] => [
    { title: `${caption} %`, width: 46, right: true, text: ({ first }) => plain(first[rate]) },
    { title: caption, width: 70, right: true, text: ({ own }) => total(own, amount) },
  ];
  const taxes = interstate
    ? tax('IGST', 'IGSTRate', 'IGSTAmount')
    : [...tax('CGST', 'Tax1Rate', 'Tax1Amount'), ...tax('SGST', 'Tax2Rate', 'Tax2Amount')];
  const sums = interstate
    ? ['', total(rows, 'IGSTAmount')]
    : ['', total(rows, 'Tax1Amount'), '', total(rows, 'Tax2Amount')];
  paper.table(
    [
      { title: 'HSN', text: ({ first }) => first['HSNCode'] ?? '' },
      { title: 'Taxable value', width: 80, right: true, text: ({ own }) => total(own, 'TaxableAmount') },
      ...taxes,
      {
        title: 'Total tax',
        width: 70,
        right: true,
        text: ({ own }) => money(own.reduce((all, row) => all + taxOf(row), 0)),
      },
    ],
    lines,
    ['Total', total(rows, 'TaxableAmount'), ...sums, money(rows.reduce((all, row) => all + taxOf(row), 0))],
  );
}

function drawSum(
  paper: Paper,
  {
    rows,
    expenses,
    Amount,
    Round,
    internal,
  }: { rows: Data[]; expenses: Data[]; Amount: number; Round: number; internal: boolean },
): void {
  if (internal) return;
  const tax = roundTo(
    rows.reduce((all, row) => all + taxOf(row), 0),
    2,
  );
  const lines: [string, unknown][] = rows.length
    ? [
        ['Taxable value', sum(rows, 'TaxableAmount')],
        ['Tax', tax],
      ]
    : [];
  for (const { OtherCharges, AddLess, Amount: charge } of expenses)
    if (Number(charge)) lines.push([OtherCharges, AddLess === '-' ? -charge : charge]);
  if (Number(Round)) lines.push(['Round off', Round]);
  paper.room(14 * lines.length + 40);
  for (const [caption, value] of lines) paper.text(`${caption}    ${money(value)}`, { right: true });
  paper.text(`Total    ${money(Amount)}`, { right: true, bold: true, size: 13 });
  paper.text(inWords(Amount), { bold: true });
  paper.rule();
}
