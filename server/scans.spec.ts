/*
 * Runs common operations against a test server and looks at how SQLite would carry out their
 * queries. The book's prepare is wrapped so that the text of each query is noted on its way
 * through; after an operation, every noted text is explained and its plan is searched for full
 * scans of the tables that grow with trade.
 */
import { afterAll, expect, test } from 'vitest';
import { idOf, type Screen } from '../src/app/core/constants/screens.ts';
import { RptDTO } from '../src/app/core/records/report.ts';
import type { Data } from '../src/app/kit/data.ts';
import { startTestServer } from './test-server.ts';
import { dayText, today } from './time.ts';

const { book, call, signIn, stop } = await startTestServer();
afterAll(stop);
const session = { ...(await signIn('administrator')), Company: { CompanyID: 1, LocationID: 1 } };

/** Every query that the server asked the book since the set was emptied. */
const asked = new Set<string>();
/**
 * The original is kept and bound to its database, so the explaining below is not itself noted.
 */
const prepare = book.database.prepare.bind(book.database);
book.database.prepare = (sql) => {
  asked.add(sql);
  return prepare(sql);
};

const day = dayText(today());
/**
 * The test table is built while the module loads, so this number must be known before any test
 * runs.
 */
const unused = await call('CreateAndReturnAccountID', { ...session, AMDTO: { AccountName: 'Nobody' } });
const report = (name: Screen, more: Data): [string, string, Data] => [
  name,
  'report',
  { ScreenID: idOf(name), RptDTO: { ...RptDTO(), FromDate: day, ToDate: day, ...more } },
];

// A small book hides it, but after some years of trade such a search takes seconds, and everybody waits for it.
test.each<[string, string, Data]>([
  ['leafing', 'GetPreviousNextEqualVouIDDetail', { VoucherTypeID: 1, VouDate: day, VouNo: 9, Type: 'P' }],
  ['the last rate', 'GetPreviousSuppliedRate', { ProductID: 1, AccountID: 101, VoucherType: 'Sale' }],
  ['a product search', 'products', { RptDTO: { SearchValue: 'led' } }],
  ['deleting an account', 'DeleteAccount', { AMDTO: { AccountID: unused } }],
  report('SalesRegister', { RegisterType: 'Detailed Register' }),
  report('Ledger', { AccountIDs: '101' }),
  report('PendingBills', { AccountIDs: '101' }),
  report('StockRegister', { ProductIDs: '1' }),
  report('GSTReports', { RegisterType: 'GSTR-1', Status_Sort: 'GST Summary' }),
])('%s reads no table from end to end', async (_, operation, body) => {
  asked.clear();
  await call(operation, { ...session, ...body });
  // EXPLAIN QUERY PLAN only describes the steps and does not carry out the query, so even a DELETE
  // can be examined this way.
  const steps = [...asked].flatMap((sql) => prepare(`EXPLAIN QUERY PLAN ${sql}`).all() as Data[]);
  // A scan that stays within a covering index passes, as it does not touch the table itself.
  const scans = steps.filter(({ detail }) =>
    /^SCAN (vouchers|items|postings|movements|bills)(?!.*COVERING)/.test(detail),
  );
  // An operation that prepared nothing would pass the next check without having been examined.
  expect(steps).not.toEqual([]);
  expect(scans).toEqual([]);
});
