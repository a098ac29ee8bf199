import { kindOf } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Trade } from '../../../src/app/core/gst-taxes.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { seriesAt } from '../../masters/business/settings.ts';
import { locationCompanyOf } from '../../masters/parties/company.ts';
import { listedAs, numberOfPlace, numbersInUse } from '../../masters/parties/gst-party.ts';
import { among, rowsWhere } from '../shared/clauses.ts';
import type { Request } from '../shared/request.ts';
import { filingNumber } from './filing-number.ts';
import { inYears } from './gst-checks.ts';
import { isIssued } from './gst-lines.ts';

/*
 * A sales return tells which numbers were given out in its period, and how many of them were cancelled. Places with different GST
 * numbers can count in one series, and somebody may enter a late bill: each number stands in one return, and so does one that no
 * voucher has any more.
 */

/** What the portal calls the documents that a business gives to its buyers. */
const kinds: [doc_num: number, trade: Trade][] = [
  [1, 'Sale'],
  [4, 'Debit Note'],
  [5, 'Sale Return'],
];

/** A voucher with the list in which its number stands: documents of one kind, of one GST number, in one period. */
interface Numbered extends Data {
  list: string;
}

/** Tells the list of each voucher. Whatever is dated in the period of the return belongs together, and else each month does. */
function listing({ context, from, to }: Request): (row: Data) => string {
  const { store, place } = context;
  const inUse = new Set(numbersInUse(store, place.CompanyID));
  const periodOf = (day: string) => (from <= day && day <= to ? from : day.slice(0, 7));
  return ({ OwnGSTNo, GSTTrade, VouDate, LocationID }) => {
    const number = inUse.has(OwnGSTNo) ? OwnGSTNo : numberOfPlace(store, { ...place, LocationID }, VouDate);
    return listNamed(number, GSTTrade, periodOf(VouDate));
  };
}
const listNamed = (...parts: string[]) => parts.join(' ');

/**
 * All numbers of a series that somebody has given out, in order. A deleted voucher was cancelled, unless its number was given out again
 * or will be: only the last ones of a series are.
 */
function withDeleted(kept: readonly Data[], deleted: readonly Data[]): Data[] {
  const taken = new Set(kept.map(({ VouNo }) => VouNo));
  const last = Math.max(...taken);
  const gone = new Map(deleted.map((row): [number, Data] => [row.VouNo, { ...row, IsCancelled: 1 }]));
  return [...kept, ...[...gone.values()].filter(({ VouNo }) => VouNo < last && !taken.has(VouNo))].sort(
    (one, other) => one.VouNo - other.VouNo,
  );
}

/** How many numbers of each list nobody knows. They belong to the list of the number before, as far as that goes on behind them. */
function missingIn(series: readonly Numbered[]): Map<string, number> {
  const missing = new Map<string, number>();
  const ends = new Map(series.map(({ list, VouNo }): [string, number] => [list, VouNo]));
  const begun = new Set<string>();
  series.forEach(({ list, VouNo, GSTTrade }, index) => {
    const next = series[index + 1];
    if (GSTTrade) {
      // The list of the last number is the last of these.
      begun.delete(list);
      begun.add(list);
    }
    const numbers = next ? next.VouNo - VouNo - 1 : 0;
    const open = [...begun].filter((name) => ends.get(name)! > VouNo).at(-1);
    if (numbers > 0 && open !== undefined) missing.set(open, (missing.get(open) ?? 0) + numbers);
  });
  return missing;
}

/**
 * What each series counts, by its first kind of document: invoices for goods and for services with the same frame around their numbers
 * share one count. Series that give buyers no documents are left out.
 */
function countsOf({ context: { store } }: Request): Map<number, Trade> {
  const counts = new Map<number, Trade>();
  for (const series of store.list('VoucherType')) {
    const kind = kindOf(series);
    const [document] = kind ? listedAs(kind) : [];
    if (document) counts.set(series.VoucherTypeID, document);
  }
  return counts;
}

/**
 * Series and places can share a count, each from a "Start No" of its own. Answers the part of it to which a number belongs: nobody has
 * given out what lies between two parts.
 */
function partsOf({ context: { store, place } }: Request, rows: readonly Data[]): (row: Data) => number {
  const numbered = new Map(rows.map((row) => [`${row.VoucherTypeID} ${row.LocationID} ${row.Frame}`, row]));
  const begins = [...numbered.values()].map(({ VoucherTypeID, LocationID, Frame }) => {
    const pair = locationCompanyOf(store, { ...place, LocationID });
    return { Frame, first: seriesAt(store, VoucherTypeID, pair).StartingNo ?? 0 };
  });
  return ({ Frame, VouNo }) =>
    Math.max(0, ...begins.filter((own) => own.Frame === Frame && own.first <= VouNo).map(({ first }) => first));
}

/** The numbers that were given out in the period, by the kind of their documents and the frame around them. */
export function issuedDocuments(request: Request): Data[] {
  const { context, from, to } = request;
  const listOf = listing(request);
  const counts = countsOf(request);
  const columns = 'VoucherTypeID, GSTTrade, VouNo, FullNo, Frame, IsCancelled, OwnGSTNo, VouDate, LocationID';
  const tables = ['vouchers', 'deleted_vouchers'];
  const inPeriod = tables.map((table) => `SELECT Frame FROM ${table} WHERE ${isIssued} AND VouDate BETWEEN ? AND ?`);
  const inSeries = [
    ['CompanyID = ?', context.place.CompanyID],
    inYears(request),
    among('VoucherTypeID', counts.keys()),
    [`Frame IN (${inPeriod.join(' UNION ')})`, from, to, from, to],
  ] satisfies Parameters<typeof rowsWhere>[2];
  const found = tables.map((table) =>
    rowsWhere(context, [`SELECT ${columns} FROM ${table}`], inSeries, 'ORDER BY VouNo'),
  );
  const partOf = partsOf(request, found[0]);
  const [kept, deleted] = found.map((rows) =>
    Map.groupBy(rows, (row) => `${counts.get(row.VoucherTypeID)} ${row.Frame} ${partOf(row)}`),
  );
  const series = [...kept].map(([key, rows]) => {
    const own = withDeleted(rows, deleted.get(key) ?? []).map((row): Numbered => ({ ...row, list: listOf(row) }));
    return { own, missing: missingIn(own) };
  });

  return kinds.flatMap(([doc_num, trade]) => {
    const list = listNamed(filingNumber(request), trade, from);
    const docs = series.flatMap(({ own, missing }) => {
      const given = own.filter((row) => row.list === list);
      if (!given.length) return [];
      const totnum = given.length + (missing.get(list) ?? 0);
      const net_issue = given.filter(({ IsCancelled }) => !IsCancelled).length;
      return [{ from: given[0].FullNo, to: given.at(-1)!.FullNo, totnum, cancel: totnum - net_issue, net_issue }];
    });
    return docs.length ? [{ doc_num, docs: docs.map((entry, index) => ({ num: index + 1, ...entry })) }] : [];
  });
}
