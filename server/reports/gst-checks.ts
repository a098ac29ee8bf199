import { gstNumberProblem } from '../../src/app/core/gst-number.ts';
import { mainAddress } from '../masters/addresses.ts';
import { yearOf } from '../time.ts';
import type { GstLine } from './gst-lines.ts';
import { isZeroRated, sells, signOf } from './gst-lines.ts';
import { rowsWhere } from './clauses.ts';
import { type Request, round } from './request.ts';

/** From this value on an invoice to an unregistered buyer has to name him and his address. */
const namedFrom = 50_000;

/** What keeps a return from being accepted: what is told, and the lines that it concerns. */
type Check = [text: string, fits: (line: GstLine) => unknown];

/** Whether the taxes of a line are not what amount and rate give. */
export const differs = ({ TaxableAmount, GSTRate, IGST, CGST, SGST }: GstLine): boolean => {
  const tax = IGST + CGST + SGST;
  // Every row of the voucher was rounded by itself.
  return tax !== 0 && Math.abs((TaxableAmount * GSTRate) / 100 - tax) > 1;
};

/** Lines that the portal would refuse or that somebody should look at, by what is wrong with them. */
export function faultyLines(request: Request, lines: readonly GstLine[]): [text: string, lines: GstLine[]][] {
  const { context } = request;
  const accounts = new Map(context.store.list('Account').map((account) => [account.AccountID, account]));
  const uncoded = vouchersWithoutCode(request);
  const repeated = repeatedNumbers(request);
  const isNamed = ({ AccountID, AccountName }: GstLine) => {
    const { City, Street, PostalCode } = mainAddress(accounts.get(AccountID));
    return AccountName && (City || Street || PostalCode);
  };
  const checks: Check[] = [
    [
      'Party is registered, but its GST number is missing',
      (line) => !['Unregistered', 'Overseas'].includes(line.PartyKind) && !line.GSTNo,
    ],
    ['GST number is not valid', (line) => line.PartyKind !== 'Overseas' && gstNumberProblem(line.GSTNo, line.State)],
    ['HSN code is missing or shorter than 4 digits', (line) => uncoded.has(line.VouID)],
    ['Return names no invoice', (line) => signOf(line) < 0 && !line.invoice && !line.theirNo],
    [
      'Invoice of 50,000 or more names no buyer with his address',
      (line) =>
        line.trade === 'Sale' && line.PartyKind === 'Unregistered' && line.VoucherAmount >= namedFrom && !isNamed(line),
    ],
    [
      'Number has more than 16 letters, digits, "-" and "/"',
      (line) => sells(line) && !/^[a-z\d][a-z\d/-]{0,15}$/i.test(line.DocNo),
    ],
    ['Number is taken by another document of the year', (line) => sells(line) && repeated.has(line.VouID)],
    ['Tax does not follow from amount and rate', differs],
    [
      'Tax of a supplier who may not charge any',
      (line) => line.trade === 'Purchase' && line.PartyKind !== 'Regular' && line.TaxAmount,
    ],
    ['Sale into another state bears the taxes of this one, or the other way round', crossesWrongly],
  ];
  return checks.map(([text, fits]) => [text, lines.filter(fits)]);
}

function crossesWrongly(line: GstLine): boolean {
  const crosses = line.StateCode !== line.home || (sells(line) && isZeroRated(line));
  return crosses ? line.CGST !== 0 : line.IGST !== 0;
}

/** Vouchers with goods whose code the portal would not take. */
function vouchersWithoutCode({ context, from, to }: Request): ReadonlySet<number> {
  const rows = rowsWhere(
    context,
    ["SELECT DISTINCT VouID, coalesce(items.data ->> '$.HSNCode', '') AS code FROM vouchers JOIN items USING (VouID)"],
    [
      ["VoucherType IN ('Sale', 'Sale Return') AND VouDate BETWEEN ? AND ?", from, to],
      ['CompanyID = ?', context.place.CompanyID],
    ],
  );
  return new Set(rows.filter(({ code }) => !/^\d{4,8}$/.test(code)).map(({ VouID }) => VouID));
}

/** Invoices and notes that share their number with another one of the same kind and year. */
function repeatedNumbers({ context, from, to }: Request): ReadonlySet<number> {
  const rows = rowsWhere(
    context,
    ['SELECT VouID, VoucherType, FullNo, FinYear FROM vouchers'],
    [
      ["VoucherType IN ('Sale', 'Sale Return') AND FinYear BETWEEN ? AND ?", yearOf(from), yearOf(to)],
      ['CompanyID = ?', context.place.CompanyID],
    ],
  );
  const same = Map.groupBy(rows, ({ VoucherType, FullNo, FinYear }) => [VoucherType, FullNo, FinYear].join());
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
    Remarks: 'Tax does not follow from amount and rate',
  };
}
