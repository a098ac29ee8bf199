import { issued, type Party, type Trade } from '../../../src/app/core/gst-taxes.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { dayText } from '../../basics/time.ts';
import { numbersInUse, periodsOf, placeOfSupply, placesUnderNumber } from '../../masters/parties/gst-party.ts';
import { currencyOf, placesIn } from '../../vouchers/record/currency.ts';
import { dayOfTheirs } from '../../vouchers/record/stored-vouchers.ts';
import { among, type Clause, rowsWhere } from '../shared/clauses.ts';
import { counted, type Request } from '../shared/request.ts';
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
/** The rate that a row was charged: none where goods left the country untaxed, whatever they bear at home. */
const chargedRate = `CASE WHEN PartyKind IN ('SEZ', 'Overseas')
  AND NOT EXISTS (SELECT 1 FROM items AS taxed WHERE taxed.VouID = vouchers.VouID AND taxed.TaxAmount) THEN 0 ELSE GSTRate END`;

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
  ['GSTRate > 0', 'GSTRate = 0'].flatMap(
    (rate) =>
      rowsWhere(
        request.context,
        [
          `SELECT GSTTrade AS trade, PartyKind, StateCode, '' AS GSTNo, max(GSTRate) AS GSTRate, ${sums}
           FROM vouchers JOIN items USING (VouID)`,
        ],
        // As the index has them, or a large book would be sorted first.
        [
          ...underOneNumber(request),
          ['IsCancelled = 0'],
          [`GSTTrade <> '' AND VouDate BETWEEN ? AND ? AND ${rate}`, request.from, request.to],
        ],
        'GROUP BY GSTTrade, PartyKind, StateCode',
      ) as Taxes[],
  );

/** One rate of one voucher, with all that returns tell of it. */
export interface GstLine extends Taxes, Data {
  VouID: number;
  /** Its date as the book has it. */
  day: string;
  /** What the whole voucher is worth. */
  VoucherAmount: number;
  TaxAmount: number;
  /** How many rows it adds up, and what the smallest coin of their currency is worth. */
  rows: number;
  coin: number;
  /** The invoice that a return takes back, where it names one. */
  invoice?: { DocNo: string; VouDate: string; Amount: number };
}

/** The vouchers of the period by their rates; `filtered` for a screen, which can leave parties out. */
export function gstLines(request: Request, filtered: boolean): GstLine[] {
  const { context, accounts } = request;
  const places = placesOf(request);
  const series = context.store.names('VoucherType');
  const sold = invoicesOf(request);
  return rowsWhere(
    context,
    [
      `SELECT GSTTrade AS trade, vouchers.VouID, VoucherTypeID, VoucherType, FullNo, VouDate, AccountID, LocationID,
         vouchers.Amount, GSTNo, PartyKind, StateCode, HomeState AS home, vouchers.data -> '$.TDTO' AS header, vouchers.data -> '$.BMDTO' AS bill,
         vouchers.data -> '$.BMDDTO' AS details, ${chargedRate} AS rate, count(*) AS rows, ${sums}
       FROM vouchers JOIN items USING (VouID)`,
    ],
    wanted(request, filtered),
    'GROUP BY vouchers.VouID, rate ORDER BY VouDate, vouchers.VouID, rate',
  ).map((row): GstLine => {
    const { header, bill, details, Amount, FullNo, VouDate, rate, ...own } = row;
    const [TDTO, BMDTO, BMDDTO] = [header, bill, details].map((text) => JSON.parse(text ?? '{}'));
    const DocNo = FullNo;
    const { ForexRate } = currencyOf(context.store, TDTO);
    return {
      ...accounts.get(own.AccountID),
      ...(own as Taxes & Pick<GstLine, 'VouID' | 'rows'>),
      ...places(own.LocationID),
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
      PlaceOfSupply: placeOfSupply(own.StateCode),
      BMDDTO,
      invoice: sold.get(own.VouID),
    };
  });
}

/** The invoice that each return of the period takes back, by the return. */
function invoicesOf({ context, from, to }: Request): Map<number, GstLine['invoice']> {
  const rows = rowsWhere(
    context,
    [
      `SELECT back.VouID, invoice.FullNo, invoice.VouDate, invoice.Amount FROM vouchers AS back
       JOIN items ON items.VouID = back.VouID JOIN items AS sold ON sold.BillingID = items.RefBillingID
       JOIN vouchers AS invoice ON invoice.VouID = sold.VouID`,
    ],
    [
      ["back.VoucherType IN ('Sale Return', 'Purchase Return') AND back.VouDate BETWEEN ? AND ?", from, to],
      ['back.CompanyID = ?', context.place.CompanyID],
    ],
    'GROUP BY back.VouID',
  );
  return new Map(
    rows.map(({ VouID, FullNo, VouDate, Amount }) => [VouID, { DocNo: FullNo, VouDate: dayText(VouDate), Amount }]),
  );
}
