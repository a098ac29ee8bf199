import { isRemaking, isReturn, type KindName } from '../../src/app/core/constants/voucher-kinds.ts';
import { stateCode, stateName } from '../../src/app/core/constants/states.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import { companyAt, locationCompanyOf } from '../company.ts';
import type { Context } from '../context.ts';
import { addressLines, addressOf } from '../masters/addresses.ts';
import { seriesAt } from '../settings.ts';
import { number } from '../values.ts';
import { isUnderGST } from '../masters/gst.ts';
import { abroad } from '../masters/gst-party.ts';
import { itemsOf, type StoredVoucher } from '../vouchers/access.ts';
import { advanceOf } from '../vouchers/advance.ts';
import { currencyOf, ownCurrency } from '../vouchers/currency.ts';
import { dueDay } from '../vouchers/entry.ts';
import { invoicesBehind } from '../vouchers/pending.ts';
import { quantityOf, sum, taxableValue, taxOf } from '../vouchers/pricing.ts';
import { Paper, type PrintColumn } from './paper.ts';
import { inWords } from './words.ts';

const money = (value: unknown): string =>
  (Number(value) || 0).toLocaleString('en-IN', { minimumFractionDigits: 2, maximumFractionDigits: 2 });
const plain = (value: unknown): string => String(Number(value) || 0);
const day = (text: string): string => text.slice(0, 10).split('-').reverse().join('/');

/** What others sent to the business, on paper of its own. */
const incoming: readonly KindName[] = ['Purchase', 'Purchase Challan', 'Purchase Quotation', 'Stock Inward', 'Receipt'];

/** What a company wants to have written below its papers at a location. */
const remarks = ['Remarks', 'Remarks1', 'Remarks2', 'Remarks3', 'Remarks4', 'Remarks5'];

/** Where a company is found at a location, and the numbers that its papers have to bear. */
const letterhead = (company: Data): string[] => {
  const { Phone1, Phone2, MobileNo, EMail, Website, GSTNo, FSSAINo } = company;
  const phones = [...new Set([Phone1, Phone2, MobileNo].filter(Boolean))].join(', ');
  return [
    addressLines(company),
    [phones && `Phone ${phones}`, EMail, Website],
    [GSTNo && `GSTIN ${GSTNo}`, FSSAINo && `FSSAI ${FSSAINo}`],
  ]
    .map((parts) => parts.filter(Boolean).join(' · '))
    .filter(Boolean);
};

const usualDeclaration = 'We declare that this invoice shows the actual price of the goods described.';

/** Whom each copy of a GST invoice is for has to stand on it. */
const invoiceCopies: Record<string, string> = {
  Original: 'Original for recipient',
  Duplicate: 'Duplicate for transporter',
  Triplicate: 'Triplicate for supplier',
};

/**
 * Draws a voucher as the customer gets it, once for each copy. The print format of its series has titles and a declaration
 * of its own.
 */
export async function printVoucher(
  context: Context,
  voucher: StoredVoucher,
  copies: readonly string[],
  format: Data = {},
): Promise<Buffer> {
  const { store } = context;
  const { FullNo, VouDate, VoucherTypeID, CompanyID, LocationID, records } = voucher;
  const { TDTO = {}, BMDTO = {}, BMDDTO = {}, ExpensesCombo = [] } = records;
  // A cancelled voucher counts for nothing, but shows what it was.
  const Amount = voucher.IsCancelled ? TDTO.Amount : voucher.Amount;
  const company = companyAt(store, { CompanyID, LocationID });
  const location = store.get('Location', voucher.LocationID) ?? {};
  const party = store.get('Account', voucher.AccountID) ?? {};
  const { name, internal, trade, rows: typed } = voucher.kind;
  const isMoney = typed !== 'items';
  const to = incoming.includes(name) ? 'From' : 'To';
  const series = store.get('VoucherType', voucher.VoucherTypeID)!.VoucherName;
  const isInvoice = voucher.kind.type === 'Sale';
  const rows = itemsOf(context, voucher.VouID);
  const underGST = isUnderGST(store) || rows.some(taxOf);
  // Goods that carry no tax go on a bill of supply.
  const invoice = rows.some(taxOf) ? 'TAX INVOICE' : underGST ? 'BILL OF SUPPLY' : 'INVOICE';
  const usualTitle = isInvoice ? invoice : series.toUpperCase();
  const title = (format.PrintTitle || usualTitle) + (voucher.IsCancelled ? ' - CANCELLED' : '');
  const pair = locationCompanyOf(store, { CompanyID, LocationID });
  const { OfferMessage, FooterMessage = '' } = seriesAt(store, VoucherTypeID, pair);
  const interstate = rows.some((row) => Number(row.IGSTAmount));
  const returned = isReturn(voucher.kind) ? invoicesBehind(context, voucher.VouID) : [];

  const foreign = foreignCurrency(context, TDTO);

  const paper = new Paper(`${series} ${FullNo}`);
  const draw = (copy: string) => {
    let page = 0;
    paper.heading = () => {
      page++;
      paper.text((isInvoice && invoiceCopies[copy]) || copy, { right: true, size: 8 });
      paper.text(company.PrintName ?? '', { bold: true, size: 16, center: true });
      if (company.Subcaption) paper.text(company.Subcaption, { center: true });
      for (const line of letterhead(company)) paper.text(line, { center: true });
      paper.text(title, { bold: true, size: 12, center: true });
      if (page > 1) paper.text(`No. ${FullNo} of ${day(VouDate)}, page ${page}`, { center: true });
      paper.rule();
    };
    paper.page();
    const billing = addressOf(party, BMDTO.BillingAddressID);
    const shipping = addressOf(party, BMDTO.ShippingAddressID);
    // What is bought is supplied to the business itself. Elsewhere the voucher knows the state, as returns tell it.
    const code = trade === 'buys' ? stateCode(location.State) : voucher.StateCode;
    const supplied = code === abroad ? billing.Country : stateName(code);
    const who = party.PrintName || party.AccountName || '';
    const gst = party.Detail?.GSTNo;
    const route = routeOf(context, voucher);
    paper.columns([
      ...(route.length ? [route] : []),
      ...(who ? [[`${to} ${who}`, ...addressLines(billing), gst && `GSTIN ${gst}`]] : []),
      ...(who && !isMoney && shipping !== billing
        ? [[`Deliver to ${shipping.LocationName || who}`, ...addressLines(shipping)]]
        : []),
      [
        `No. ${FullNo}`,
        `Date ${day(VouDate)}`,
        isInvoice && payableOn(voucher),
        ...(name === 'Job Card' ? jobIn(context, BMDDTO) : []),
        !internal && !isMoney && supplied && `Place of supply ${supplied} (${code})`,
        ...returned.map((own) => `Against invoice ${own.FullNo} of ${day(own.VouDate)}`),
        TDTO.DocNo &&
          `${format.ReferenceNoTitle || 'Their No.'} ${TDTO.DocNo}${BMDTO.InvoiceDate ? ` of ${day(BMDTO.InvoiceDate)}` : ''}`,
        BMDDTO.PONo && `${(!TDTO.DocNo && format.ReferenceNoTitle) || 'P.O.'} ${BMDDTO.PONo}`,
        BMDDTO.VehicleNo && `Vehicle ${BMDDTO.VehicleNo}`,
        BMDDTO.eWayBillNo && `e-Way bill ${BMDDTO.eWayBillNo}`,
        foreign && `All amounts in ${foreign.name}`,
      ].filter(Boolean),
    ]);
    if (isRemaking(voucher.kind)) drawRemade(paper, context, voucher, rows);
    else if (rows.length) drawItems(paper, context, rows, !!internal);
    if (rows.length && !internal && underGST) drawTaxes(paper, rows, interstate);
    if (isMoney) drawMoney(paper, context, voucher);
    if (!internal) drawSum(paper, rows, ExpensesCombo, Amount, foreign, underGST);
    if (advanceOf(records))
      paper.text(`Advance ${money(advanceOf(records))}, left to pay ${money(Amount - advanceOf(records))}`);
    if (TDTO.Remarks) paper.text(TDTO.Remarks);
    if (OfferMessage) paper.text(OfferMessage, { bold: true });
    if (isInvoice && underGST) paper.text('Tax is payable on reverse charge: No', { size: 8 });
    if (format.Declaration || isInvoice) paper.text(format.Declaration || usualDeclaration, { size: 8 });
    for (const field of remarks) if (company[field]) paper.text(company[field], { size: 8 });
    paper.room(70 + 12 * FooterMessage.split('\n').length);
    paper.file.y += 12;
    paper.text(`For ${company.PrintName}`, { right: true, bold: true });
    paper.file.y += 28;
    paper.text('Authorised signatory', { right: true, size: 8 });
    if (FooterMessage) paper.text(FooterMessage, { center: true, size: 8 });
  };
  copies.forEach(draw);
  return paper.bytes();
}

/** When the customer has to pay. Who pays in other ways than cash reads that where he paid. */
function payableOn({ VouDate, records: { BMDTO = {}, BMDDTO = {}, BMPList = [] } }: StoredVoucher): string {
  if (BMDTO.BillType === 'CASH') return 'Paid in cash';
  return BMPList.length ? '' : `Due ${day(dueDay(VouDate, BMDDTO))}`;
}

/** Until when a job is done, by whom, and how it stands. */
function jobIn({ store }: Context, { DueDate, AssignedToUserID, CurrentStatus }: Data): string[] {
  const person = store.get('User', AssignedToUserID)?.UserName;
  return [DueDate && `Ready on ${day(String(DueDate))}`, person && `Assigned to ${person}`, CurrentStatus];
}

/** Between which places goods move that stay with the business. */
function routeOf({ store, database }: Context, { kind, LocationID, SourceVouID, records }: StoredVoucher): string[] {
  const { BMDTO = {}, BMDDTO = {} } = records;
  const name = (kind: string, id: unknown): string => store.get(kind, id)?.[`${kind}Name`] ?? '';
  const route = (kind: string, from: unknown, to: unknown) => [`From ${name(kind, from)}`, `To ${name(kind, to)}`];
  if (kind.name === 'Stock Transfer') return route('Warehouse', BMDDTO.FromWarehouseID, BMDDTO.ToWarehouseID);
  const sentTo = store.get('LocationCompany', BMDTO.LocationTransferID)?.LocationID;
  if (kind.name === 'Location Outward') return route('Location', LocationID, sentTo);
  if (kind.name !== 'Location Inward') return [];
  const source = database.prepare('SELECT LocationID FROM vouchers WHERE VouID = ?').get(SourceVouID);
  return route('Location', source?.LocationID, LocationID);
}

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
function drawRemade(paper: Paper, context: Context, { kind }: StoredVoucher, items: Data[]): void {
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

function drawItems(paper: Paper, context: Context, rows: Data[], internal: boolean): void {
  const columns: PrintColumn<Data>[] = [
    numberColumn,
    goodsColumn,
    { title: 'HSN', width: 54, text: (row) => row.HSNCode ?? '' },
    { title: 'Qty', width: 42, right: true, text: (row) => plain(row.Qty) },
    unitColumn(context),
  ];
  if (!internal)
    columns.push(
      { title: 'Rate', width: 58, right: true, text: (row) => money(row.Rate) },
      { title: 'Discount', width: 52, right: true, text: (row) => (discountOf(row) ? money(discountOf(row)) : '') },
      { title: 'Taxable', width: 70, right: true, text: (row) => money(row.TaxableAmount) },
      { title: 'GST %', width: 36, right: true, text: (row) => plain(row.GSTRate) },
    );
  const totals = ['', 'Total', '', plain(quantityOf(rows)), '', '', '', money(sum(rows, 'TaxableAmount')), ''];
  paper.table(columns, [{ rows, sums: totals.slice(0, columns.length) }]);
}

/** All that was taken off a row, the discounts of the whole bill included. */
const discountOf = (row: Data): number =>
  ['DiscountAmount', 'SchemeAmount', 'CDAmount', 'SPDAmount'].reduce((all, field) => all + number(row[field]), 0);

/** The taxes by HSN code and rate, as a GST invoice has to show them. */
function drawTaxes(paper: Paper, items: Data[], interstate: boolean): void {
  paper.file.y += 8;
  const rows = items.map((row) => ({ ...row, TaxableValue: taxableValue(row) }) as Data);
  const groups = Map.groupBy(rows, (row) => [row.HSNCode, row.GSTRate, row.Tax3Rate].join('|'));
  const lines = [...groups.values()].map((own) => ({ own, first: own[0] }));
  const total = (own: Data[], field: string) => money(sum(own, field));
  const tax = (caption: string, rate: string, amount: string): PrintColumn<(typeof lines)[0]>[] => [
    { title: `${caption} %`, width: 42, right: true, text: ({ first }) => plain(first[rate]) },
    { title: caption, width: 62, right: true, text: ({ own }) => total(own, amount) },
  ];
  const kinds = interstate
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
    money(rows.reduce((all, row) => all + taxOf(row), 0)),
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
        text: ({ own }) => money(own.reduce((all, row) => all + taxOf(row), 0)),
      },
    ],
    [{ rows: lines, sums }],
  );
}

/** Where money went through, and what it paid; or both sides of a journal. */
function drawMoney(paper: Paper, { store, database }: Context, { VouID, ContraID, records }: Data): void {
  const nameOf = (id: unknown): string => store.get('Account', id)?.AccountName ?? '';
  const entries = ((records.LedgerList ?? []) as Data[]).filter((entry) => entry.AccountID);
  const side = (title: string): PrintColumn<Data> => ({
    title,
    width: 90,
    right: true,
    text: (row) => (Number(row[title]) ? money(row[title]) : ''),
  });
  if (entries.length)
    return paper.table(
      [{ title: 'Account', text: (row) => nameOf(row.AccountID) }, side('Debit'), side('Credit')],
      [{ rows: entries }],
    );
  if (ContraID) paper.text(`Through ${nameOf(ContraID)}`);
  const paid = database
    .prepare(
      `SELECT VoucherType, FullNo, vouchers.VouDate, abs(Debit - Credit) AS paid FROM bills
       JOIN vouchers ON vouchers.VouID = RefVouID WHERE bills.VouID = ? AND RefVouID <> ?`,
    )
    .all(VouID, VouID) as Data[];
  if (!paid.length) return;
  paper.table(
    [
      { title: 'For', text: (row) => `${row.VoucherType} ${row.FullNo}` },
      { title: 'Date', width: 80, text: (row) => day(row.VouDate) },
      { title: 'Amount', width: 90, right: true, text: (row) => money(row.paid) },
    ],
    [{ rows: paid }],
  );
}

/** The currency of a voucher that is not written in the company's. Tax is owed in the latter, so the paper tells both. */
function foreignCurrency({ store }: Context, TDTO: Data) {
  const { CurrencyID, ForexRate } = currencyOf(store, TDTO);
  if (CurrencyID === ownCurrency(store)) return undefined;
  const nameOf = (id: unknown): string => store.get('Currency', id)?.CurrencyName ?? '';
  return { name: nameOf(CurrencyID), own: nameOf(ownCurrency(store)), ForexRate };
}

function drawSum(
  paper: Paper,
  rows: Data[],
  expenses: Data[],
  Amount: number,
  foreign: ReturnType<typeof foreignCurrency>,
  underGST: boolean,
): void {
  const lines: [string, number][] = [];
  if (rows.length) {
    const tax = rows.reduce((all, row) => all + taxOf(row), 0);
    const charges = expenses
      .filter(({ Amount }) => Number(Amount))
      .map(({ OtherCharges, AddLess, Amount }): [string, number] => [
        OtherCharges,
        AddLess === '-' ? -Amount : +Amount,
      ]);
    // Charges that bear tax stand above it.
    const taxed = rows.some((row) => number(row.ExpenseAmount));
    lines.push([taxed || !underGST ? 'Goods' : 'Taxable value', sum(rows, 'TaxableAmount')]);
    lines.push(...(taxed ? charges : []), ...(underGST ? [['Tax', tax] as [string, number]] : []));
    lines.push(...(taxed ? [] : charges));
    const rounded = roundTo(Amount - lines.reduce((all, [, value]) => all + value, 0), 2);
    if (rounded) lines.push(['Round off', rounded]);
  }
  paper.room(14 * lines.length + 64);
  lines.push([foreign ? `Total in ${foreign.name}` : 'Total', Amount]);
  paper.sums(
    lines.map(([caption, value]) => [caption, money(value)]),
    foreign ? '' : '₹',
  );
  paper.text(inWords(Amount, foreign?.name), { bold: true });
  if (foreign) paper.text(`${foreign.own} ${money(Amount * foreign.ForexRate)} at ${foreign.ForexRate}`);
  paper.rule();
}
