import { issued, largeInvoice, type Party, type Trade } from '../../../src/app/core/gst-taxes.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { dayText } from '../../basics/time.ts';
import { numbersInUse, periodsOf, placeOfSupply, placesUnderNumber } from '../../masters/parties/gst-party.ts';
import { currencyOf, placesIn } from '../../vouchers/record/currency.ts';
import { likeliestFirst, namedInvoice } from '../../vouchers/record/written-with.ts';
import { dayOfTheirs } from '../../vouchers/record/stored-vouchers.ts';
import { among, type Clause, rowsWhere } from '../shared/clauses.ts';
import { add, counted, type Request, round } from '../shared/request.ts';
import { placesOf } from '../shared/voucher-registers.ts';
import { filingNumber } from './filing-number.ts';

/** Taxes at one rate, of one voucher or of many that are the same to GST. */
export interface Taxes extends Party {
  trade: Trade;
  GSTRate: number;
  TaxableAmount: number;
  IGST: number;
  CGST: number;
  SGST: number;
  Cess: number;
}

/** Returns count against the trade that they take back. */
export const signOf = ({ trade }: Pick<Taxes, 'trade'>): 1 | -1 => (trade.endsWith('Return') ? -1 : 1);
export const sells = ({ trade }: Pick<Taxes, 'trade'>): boolean => (issued as readonly Trade[]).includes(trade);
/** Vouchers that returns list by their numbers. */
export const isIssued = `GSTTrade IN (${issued.map((trade) => `'${trade}'`).join(', ')})`;
/** Notes change what an invoice has said. */
export const isNote = (line: Pick<Taxes, 'trade'>): boolean => signOf(line) < 0 || line.trade === 'Debit Note';
/** What goes to an SEZ or abroad is taxed at no rate of the country, whether the buyer gets tax back or none is charged. */
export const isZeroRated = ({ PartyKind }: Party): boolean => PartyKind === 'SEZ' || PartyKind === 'Overseas';
/**
 * What the buyer was, and where: goods that come back at the counter count as their bill did, wherever he lives by now. Few rows do so,
 * and have an index of their own.
 */
const kindOfRow = 'coalesce(SoldKind, PartyKind)';
const stateOfRow = 'coalesce(SoldState, StateCode)';

/** Whether a row takes goods back at the counter. To GST that is a credit note, though it stands on the paper of a sale. */
const isBackHere = "(vouchers.VoucherType = 'Sale' AND items.Qty < 0 AND items.data ->> '$.IsReturn') IS TRUE";

/** The rate that a row was charged: none where goods left the country untaxed, whatever they bear at home. */
const chargedRate = `CASE WHEN ${kindOfRow} IN ('SEZ', 'Overseas')
  AND NOT EXISTS (SELECT 1 FROM items AS taxed
    WHERE taxed.VouID = vouchers.VouID AND taxed.TaxAmount AND (taxed.Qty < 0) = (items.Qty < 0)) THEN 0 ELSE GSTRate END`;

const sums = `sum(TaxableValue) AS TaxableAmount, sum(IGST) AS IGST, sum(CGST) AS CGST, sum(SGST) AS SGST,
  sum(Cess) AS Cess`;

/**
 * What was written under the GST number that files this return, wherever that was. Vouchers from before there was any, or under one
 * that was corrected since, belong to the number that their place has for their day.
 */
export function underOneNumber(request: Request): Clause[] {
  const { store, place } = request.context;
  const number = filingNumber(request);
  const [isInUse, ...numbers] = among('OwnGSTNo', numbersInUse(store, place.CompanyID));
  const periods = periodsOf(store, place.CompanyID).map(({ from, to }): Clause => {
    const [isThere, ...places] = among('LocationID', placesUnderNumber(store, place.CompanyID, number, from));
    return [`VouDate BETWEEN ? AND ? AND ${isThere}`, from, to, ...places];
  });
  const ofPlaces = periods.map(([sql]) => `(${sql})`).join(' OR ');
  return [
    ['CompanyID = ?', place.CompanyID],
    [`iif(${isInUse}, OwnGSTNo = ?, ${ofPlaces})`, ...numbers, number, ...periods.flatMap(([, ...values]) => values)],
  ];
}

/** The vouchers that a return tells of; for a screen, its filters can leave parties out. */
const wanted = (request: Request, filtered: boolean): Clause[] => [
  ["GSTTrade <> '' AND VouDate BETWEEN ? AND ? AND NOT IsCancelled", request.from, request.to],
  ...underOneNumber(request),
  ...(filtered && request.someAccounts ? [among('AccountID', request.chosenAccounts.keys())] : []),
  ...(filtered ? counted(request, 'vouchers') : []),
];

/**
 * All taxes of a period in a few rows, added up without reading any voucher. Goods that bear tax stand apart from those that
 * bear none; which rate it is makes no difference to the form, so a row names the highest one.
 */
export const taxesIn = (request: Request): Taxes[] =>
  ['GSTRate > 0', 'GSTRate = 0'].flatMap((rate) => [
    ...taxesOfRows(
      request,
      `${rate} AND SoldState IS NULL`,
      'PartyKind',
      'StateCode',
      'vouchers JOIN items USING (VouID)',
    ),
    ...taxesOfRows(
      request,
      `${rate} AND SoldState IS NOT NULL`,
      'SoldKind',
      'SoldState',
      'items INDEXED BY items_of_moved CROSS JOIN vouchers USING (VouID)',
    ),
  ]);

const taxesOfRows = (request: Request, rows: string, kind: string, state: string, tables: string): Taxes[] =>
  rowsWhere(
    request.context,
    [
      `SELECT GSTTrade AS trade, ${kind} AS PartyKind, ${state} AS StateCode, '' AS GSTNo, max(GSTRate) AS GSTRate, ${sums}
       FROM ${tables}`,
    ],
    // As the index has them, or a large book would be sorted first.
    [
      ...underOneNumber(request),
      ['IsCancelled = 0'],
      [`GSTTrade <> '' AND VouDate BETWEEN ? AND ? AND ${rows}`, request.from, request.to],
    ],
    `GROUP BY GSTTrade, ${kind}, ${state}`,
  ) as Taxes[];

/** One rate of one voucher, with all that returns tell of it. */
export interface GstLine extends Taxes, Data {
  VouID: number;
  /** Its date as the book has it. */
  day: string;
  /** One voucher can be several documents to GST: an invoice, and notes about others. This tells them apart. */
  document: string;
  /** What the whole document is worth. */
  VoucherAmount: number;
  TaxAmount: number;
  /** How many rows it adds up, and what the smallest coin of their currency is worth. */
  rows: number;
  coin: number;
  /** The invoice that a note changes, where it names one. */
  invoice?: Invoice;
  /** Whether it belongs to a large invoice, or takes back what one has sold; nothing where that makes no difference. */
  isOfLarge: number | null;
  /** These goods have come back at the counter. */
  isBackHere: number;
  /** What was given back for them: less than taxable value and tax where the foot of their bill had taken something off. */
  paidBack: number;
  /** Their bill was written to another state than this one. */
  isOfOtherState: number;
}

interface Invoice extends Party {
  DocNo: string;
  VouDate: string;
  Amount: number;
}

export const isLarge = (invoice?: Pick<Invoice, 'Amount'>): boolean => (invoice?.Amount ?? 0) > largeInvoice;

/** Whether a row belongs to a large invoice. One note can take back goods of several, which then stand apart. */
const isOfLarge = `CASE WHEN ${kindOfRow} <> 'Unregistered' OR ${stateOfRow} = HomeState THEN NULL
  WHEN vouchers.VoucherType = 'Sale Return' OR ${isBackHere}
  THEN EXISTS (SELECT 1 FROM items AS sold JOIN vouchers AS invoice ON invoice.VouID = sold.VouID
    WHERE sold.BillingID = items.RefBillingID AND invoice.Amount > ${largeInvoice})
  WHEN GSTTrade = 'Sale' THEN vouchers.Amount > ${largeInvoice} END`;

/** The vouchers of the period by their rates; `filtered` for a screen, which can leave parties out. */
export function gstLines(request: Request, filtered: boolean): GstLine[] {
  const { context, accounts } = request;
  const places = placesOf(request);
  const series = context.store.names('VoucherType');
  const rows = rowsWhere(
    context,
    [
      `SELECT GSTTrade AS trade, vouchers.VouID, VoucherTypeID, VoucherType, FullNo, VouDate, AccountID, LocationID,
         vouchers.Amount, GSTNo, ${kindOfRow} AS kind, ${stateOfRow} AS state, HomeState AS home,
         vouchers.data -> '$.TDTO' AS header, vouchers.data -> '$.BMDTO' AS bill, vouchers.data -> '$.BMDDTO' AS details, ${chargedRate} AS rate, count(*) AS rows, ${isOfLarge} AS isOfLarge,
         ${isBackHere} AS isBackHere,
         total(CASE WHEN ${isBackHere} THEN 0 - (items.data ->> '$.NetAmount') END) AS paidBack, SoldState IS NOT NULL AS isOfOtherState, ${sums}
       FROM vouchers JOIN items USING (VouID)`,
    ],
    wanted(request, filtered),
    `GROUP BY vouchers.VouID, rate, isOfLarge, isBackHere, kind, state
     ORDER BY VouDate, vouchers.VouID, rate, isOfLarge, isBackHere, kind, state`,
  );
  const back = new Set(rows.flatMap((row): number[] => (row.isBackHere ? [row.VouID] : [])));
  const sold = invoicesOf(request, back);
  const lines = rows.map((row): GstLine => {
    const { header, bill, details, Amount, FullNo, VouDate, rate, kind, state, ...own } = row.isBackHere
      ? asNote(row)
      : row;
    const [TDTO, BMDTO, BMDDTO] = [header, bill, details].map((text) => JSON.parse(text ?? '{}'));
    const DocNo = FullNo;
    const { ForexRate } = currencyOf(context.store, TDTO);
    const invoice = invoiceOf(row, sold.get(own.VouID) ?? []);
    return {
      ...accounts.get(own.AccountID),
      ...(own as Taxes & Pick<GstLine, 'VouID' | 'rows' | 'isOfOtherState' | 'isOfLarge' | 'isBackHere' | 'paidBack'>),
      ...places(own.LocationID),
      PartyKind: kind,
      StateCode: state,
      // Whoever has another number since brings back what he bought under that one.
      ...(own.isBackHere && invoice?.PartyKind && { GSTNo: invoice.GSTNo }),
      document: [own.VouID, own.isBackHere, own.isOfLarge, kind, state].join(),
      GSTRate: rate,
      coin: Math.max(0.01, ForexRate / 10 ** placesIn(context.store, TDTO)),
      VoucherType: series.get(own.VoucherTypeID) ?? own.VoucherType,
      VoucherAmount: Amount,
      TaxAmount: own.IGST + own.CGST + own.SGST + own.Cess,
      VouDate: dayText(VouDate),
      day: VouDate,
      DocNo,
      // What was bought is known by the number and day of the supplier's bill.
      InvoiceNo: TDTO.DocNo || DocNo,
      InvoiceDate: (TDTO.DocNo && dayOfTheirs({ TDTO, BMDTO, BMDDTO })) || dayText(VouDate),
      theirNo: TDTO.DocNo === FullNo ? '' : (TDTO.DocNo ?? ''),
      Remarks: TDTO.Remarks ?? '',
      PlaceOfSupply: placeOfSupply(state),
      BMDDTO,
      invoice,
    };
  });
  return withWorths(lines);
}

/** Goods that came back at the counter as a credit note tells them: above zero. */
const asNote = (row: Data): Data => ({
  ...row,
  trade: 'Sale Return' satisfies Trade,
  ...Object.fromEntries(['TaxableAmount', 'IGST', 'CGST', 'SGST', 'Cess'].map((field) => [field, 0 - row[field]])),
});

/** Which of the invoices that a voucher changes is that of a line. */
function invoiceOf({ isOfLarge: large, isBackHere: isBack, kind, state }: Data, invoices: Invoice[]) {
  const fits = (invoice: Invoice) =>
    (large === null || isLarge(invoice) === !!large) &&
    (!isBack || (invoice.PartyKind === kind && invoice.StateCode === state));
  return invoices.find(fits) ?? invoices[0];
}

/**
 * Says what each document is worth where a voucher is several. The first one, with what was sold or else with what small invoices get
 * back, takes along how the voucher was rounded.
 */
function withWorths(lines: GstLine[]): GstLine[] {
  const signIn = ([{ isBackHere: isBack }]: GstLine[]) => (isBack ? -1 : 1);
  for (const own of Map.groupBy(lines, ({ VouID }) => VouID).values()) {
    if (own.length === 1 && !own[0].isBackHere) continue;
    const [first, ...others] = [...Map.groupBy(own, ({ document }) => document).values()].sort(
      ([one], [other]) => one.isBackHere - other.isBackHere || Number(one.isOfLarge) - Number(other.isOfLarge),
    );
    let left = own[0].VoucherAmount;
    for (const document of others) {
      const worth = round(
        document[0].isBackHere
          ? add(document, 'paidBack')
          : add(document, 'TaxableAmount') + add(document, 'TaxAmount'),
      );
      for (const line of document) line.VoucherAmount = worth;
      left -= worth * signIn(document);
    }
    for (const line of first) line.VoucherAmount = round(left * signIn(first));
  }
  return lines;
}

/**
 * The invoices that the notes of the period change, by the note. Returns name them by their rows; journals by the number that somebody
 * has typed, which may be there again in another year. `back` are the bills of the counter on which goods came back.
 */
function invoicesOf({ context, from, to }: Request, back: ReadonlySet<number>): Map<number, Invoice[]> {
  const period: Clause[] = [
    ['VouDate BETWEEN ? AND ?', from, to],
    ['CompanyID = ?', context.place.CompanyID],
  ];
  // The supplier knows his invoice by his own number and day.
  const told = `back.VouID, invoice.FullNo, invoice.VouDate, invoice.Amount, invoice.GSTNo, invoice.PartyKind,
    invoice.StateCode, iif(invoice.VoucherType = 'Purchase', invoice.data ->> '$.TDTO.DocNo', '') AS theirNo,
    invoice.data ->> '$.BMDTO.InvoiceDate' AS theirDay`;
  const [isBack, ids] = among('VouID', back);
  const [isInPeriod, values] = [period.map(([sql]) => sql).join(' AND '), period.flatMap(([, ...own]) => own)];
  const ofReturns = rowsWhere(
    context,
    [
      `SELECT ${told} FROM (
         SELECT VouID, FALSE AS isHere FROM vouchers WHERE VoucherType IN ('Sale Return', 'Purchase Return') AND ${isInPeriod}
         UNION ALL SELECT VouID, TRUE FROM vouchers WHERE ${isBack}) AS back
       JOIN items ON items.VouID = back.VouID AND (items.Qty < 0 OR NOT isHere) JOIN items AS sold ON sold.BillingID = items.RefBillingID
       JOIN vouchers AS invoice ON invoice.VouID = sold.VouID`,
      ...values,
      ids,
    ],
    [['TRUE']],
    'GROUP BY back.VouID, invoice.VouID',
  );
  const ofJournals = rowsWhere(
    context,
    [
      `SELECT ${told} FROM (
         SELECT VouID, AccountID, CompanyID, VouDate, data ->> '$.TDTO.DocNo' AS DocNo, data ->> '$.BMDDTO.DCDate' AS DCDate
         FROM vouchers WHERE VoucherType = 'Journal' AND GSTTrade IN ('Sale Return', 'Debit Note') AND ${isInPeriod}) AS back
       JOIN vouchers AS invoice`,
      ...values,
    ],
    [[namedInvoice]],
    `ORDER BY ${likeliestFirst}`,
  );
  const invoices = new Map<number, Invoice[]>();
  for (const { VouID, FullNo, VouDate, theirNo, theirDay, ...invoice } of [...ofReturns, ...ofJournals]) {
    const own = invoices.get(VouID) ?? [];
    invoices.set(VouID, own);
    const day = (theirNo && theirDay) || dayText(VouDate);
    own.push({ ...(invoice as Invoice), DocNo: theirNo || FullNo, VouDate: day });
  }
  return invoices;
}
