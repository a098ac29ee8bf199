import { gstNumberProblem, hsnCodeOf, isHsnCode } from '../../../src/app/core/gst-number.ts';
import { dayOf, firstDayOf, lastDayOf, yearOf } from '../../basics/time.ts';
import { isUnderGST } from '../../masters/business/gst.ts';
import { mainAddress } from '../../masters/parties/addresses.ts';
import { companyAt } from '../../masters/parties/company.ts';
import { type Clause, rowsWhere } from '../shared/clauses.ts';
import { type Request, round } from '../shared/request.ts';
import { filingDay, filingNumber } from './filing-number.ts';
import { isToldAlone } from './gst-sections.ts';
import { type GstLine, isIssued, isZeroRated, sells, signOf, underOneNumber } from './gst-lines.ts';

/** From this value on an invoice to an unregistered buyer has to name him and his address. */
const namedFrom = 50_000;

/** What keeps a return from being accepted: what is told, and the lines that it concerns. */
type Check = [text: string, fits: (line: GstLine) => unknown];

/** The name of the lines whose tax `dueOf` explains. */
export const miscalculated = 'Tax does not follow from amount and rate';

/**
 * Whether the taxes of a line are not what amount and rate give. Every row of the voucher was rounded by itself, to a coin of its
 * currency: a cent is most of a rupee. More credit is an amount of tax, and of nothing else.
 */
export const differs = ({ trade, TaxableAmount, GSTRate, IGST, CGST, SGST, rows, coin }: GstLine): boolean => {
  if (trade === 'Other Credit') return false;
  const tax = IGST + CGST + SGST;
  // Each half of the tax may be off by half a coin, and so may the amount from which a rate was taken that holds the tax.
  const allowed = Math.max(1, rows * coin * 1.5);
  return tax !== 0 && Math.abs((TaxableAmount * GSTRate) / 100 - tax) > allowed;
};

/** What is wrong with the GST number under which a return is filed; "" for nothing. */
export function ownNumberProblem(request: Request): string {
  const { State, GSTNo } = companyAt(request.context.store, request.context.place, filingDay(request));
  return GSTNo ? gstNumberProblem(GSTNo, { state: State }) : 'There is none.';
}

/** What an export's shipping bill cannot be. It may be told later, and then all of it. */
const isMisshipped = ({ PartyKind, trade, BMDDTO, day }: GstLine): boolean => {
  const { ShippingBillNo, ShippingBillDate } = BMDDTO;
  if (PartyKind !== 'Overseas' || trade !== 'Sale' || !(ShippingBillNo || ShippingBillDate)) return false;
  return !/^\d{3,7}$/.test(ShippingBillNo ?? '') || dayOf(ShippingBillDate) < day;
};

/** Lines that the portal would refuse or that somebody should look at, by what is wrong with them. */
export function faultyLines(request: Request, lines: readonly GstLine[]): [text: string, lines: GstLine[]][] {
  const { store } = request.context;
  const accounts = new Map(store.list('Account').map((account) => [account.AccountID, account]));
  const own = filingNumber(request);
  const ownProblem = isUnderGST(store) && ownNumberProblem(request);
  const uncoded = uncodedGoods(request);
  const repeated = repeatedNumbers(request, lines);
  const isNamed = ({ AccountID, AccountName }: GstLine) => {
    const { City, Street, PostalCode } = mainAddress(accounts.get(AccountID));
    return AccountName && (City || Street || PostalCode);
  };
  const checks: Check[] = [
    [`GST number of your business: ${ownProblem}`, () => ownProblem],
    [
      'Party is registered, but its GST number is missing',
      (line) => !['Unregistered', 'Overseas'].includes(line.PartyKind) && !line.GSTNo,
    ],
    // Where he lives today says nothing of the number that he had then.
    ['GST number is not valid', (line) => line.PartyKind !== 'Overseas' && gstNumberProblem(line.GSTNo, { own })],
    ['HSN code is missing or shorter than 4 digits', (line) => uncoded.has(line.VouID)],
    // The counter asks for the bill, and has told that there is none.
    ['Return names no invoice', (line) => signOf(line) < 0 && !line.invoice && !line.theirNo && !line.isBackHere],
    [
      'Invoice of 50,000 or more names no buyer with his address',
      (line) =>
        line.trade === 'Sale' && line.PartyKind === 'Unregistered' && line.VoucherAmount >= namedFrom && !isNamed(line),
    ],
    [
      'Number has more than 16 letters, digits, "-" and "/"',
      (line) => sells(line) && !/^[a-z\d][a-z\d/-]{0,15}$/i.test(line.DocNo),
    ],
    ['Shipping bill needs a number of 3 to 7 digits, and a date not before the invoice', isMisshipped],
    ['Number is taken by another document of the year', (line) => sells(line) && repeated.has(line.VouID)],
    [miscalculated, differs],
    [
      'Tax of a supplier who may not charge any',
      (line) => line.trade === 'Purchase' && line.PartyKind !== 'Regular' && line.TaxAmount,
    ],
    ['Sale into another state bears the taxes of this one, or the other way round', crossesWrongly],
  ];
  return checks.map(([text, fits]) => [text, lines.filter(fits)]);
}

function crossesWrongly(line: GstLine): boolean {
  if (line.trade === 'Other Credit') return false;
  // Customs and the bank that pays them lie in some state. The goods came from none.
  const crosses = line.trade === 'Import' || line.StateCode !== line.home || (sells(line) && isZeroRated(line));
  return crosses ? line.CGST !== 0 : line.IGST !== 0;
}

/** Vouchers with goods whose code the portal would not take. */
function uncodedGoods(request: Request): ReadonlySet<number> {
  const { store } = request.context;
  const rows = rowsWhere(
    request.context,
    [`SELECT DISTINCT VouID, ProductID, items.data ->> '$.HSNCode' AS HSNCode FROM vouchers JOIN items USING (VouID)`],
    [[`${isIssued} AND VouDate BETWEEN ? AND ?`, request.from, request.to], ...underOneNumber(request)],
  );
  const uncoded = rows.filter((row) => !isHsnCode(hsnCodeOf(row, store.get('Product', row.ProductID))));
  return new Set(uncoded.map(({ VouID }) => VouID));
}

/** The financial years that a period touches, by their days: these have an index. */
export const inYears = ({ from, to }: Request): Clause => [
  'VouDate BETWEEN ? AND ?',
  firstDayOf(yearOf(from)),
  lastDayOf(yearOf(to)),
];

/**
 * Invoices and notes that share their number with another one of the same kind and year. A bill of the counter on which
 * goods came back can be a note of that number, too.
 */
function repeatedNumbers(request: Request, lines: readonly GstLine[]): ReadonlySet<number> {
  const rows = rowsWhere(
    request.context,
    ['SELECT VouID, GSTTrade, FullNo, FinYear FROM vouchers'],
    [[isIssued], inYears(request), ...underOneNumber(request)],
  );
  const back = lines.filter((line) => line.isBackHere && isToldAlone(line));
  // Goods that were sold under two numbers or into two states are two notes, which cannot share one number.
  const notes = new Map(back.map((line) => [line.document, line]));
  const notesHere = [...notes.values()].map(({ VouID, trade, DocNo, day }) => ({
    VouID,
    GSTTrade: trade,
    FullNo: DocNo,
    FinYear: yearOf(day),
  }));
  const same = Map.groupBy([...rows, ...notesHere], ({ GSTTrade, FullNo, FinYear }) =>
    [GSTTrade, FullNo, FinYear].join(),
  );
  return new Set([...same.values()].filter((own) => own.length > 1).flatMap((own) => own.map(({ VouID }) => VouID)));
}

/** What the tax of a line should be, beside what it is. */
export function dueOf(line: GstLine) {
  const due = round((line.TaxableAmount * line.GSTRate) / 100);
  const [IGSTDue, half] = line.IGST ? [due, 0] : [0, round(due / 2)];
  return {
    SGSTDue: half,
    SGSTDifference: round(line.SGST - half),
    CGSTDue: half,
    IGSTDue,
    CGSTDifference: round(line.CGST - half),
    IGSTDifference: round(line.IGST - IGSTDue),
    Remarks: miscalculated,
  };
}
