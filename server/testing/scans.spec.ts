/*
 * Runs server operations on a test book and asks SQLite how it would carry out the queries behind
 * them, failing where a big table is walked through instead of searched. The database's prepare is
 * wrapped, so that the text of a statement lands in one shared set when it is run. Each test
 * empties that set, does its work, and then explains what was gathered. The first test sends one
 * reading request at a time; the second plays whole stories of saving and holds them to a stricter
 * rule.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import { RptDTO } from '../../src/app/core/records/report.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { dayText, today } from '../basics/time.ts';
import { withRatesAt } from '../masters/goods/products.ts';
import { adjustWith, startClerk } from './clerk.ts';

const { ask, bill, book, call, goOn, open, save, signIn, stop, store, type } = await startClerk();
afterAll(stop);
const session = { ...(await signIn('administrator')), Company: { CompanyID: 1, LocationID: 1 } };

/** Every query that the server asked the book since the set was emptied. */
const asked = new Set<string>();
/**
 * The plain prepare is kept, so that the tests can explain queries without adding to the set they
 * are reading.
 */
const prepare = book.database.prepare.bind(book.database);
book.database.prepare = (sql) => {
  const statement = prepare(sql);
  // Many are prepared once, and asked again with every voucher.
  for (const way of ['all', 'get', 'iterate', 'run'] as const) {
    // Bound before the method is replaced on the next line; looked up later, it would be the
    // wrapper, calling itself without end.
    const ask = statement[way].bind(statement) as (...values: any[]) => any;
    statement[way] = (...values: any[]) => {
      asked.add(sql);
      return ask(...values);
    };
  }
  return statement;
};

const day = dayText(today());
const unused = await call('CreateAndReturnAccountID', { ...session, AMDTO: { AccountName: 'Nobody' } });
/**
 * One row for the table of tests below. The extra fields come last, so they win over the defaults
 * and over both dates.
 */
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
  // Explaining does not run the query, and values left unbound count as NULL, so none need be
  // given here.
  const steps = [...asked].flatMap((sql) => prepare(`EXPLAIN QUERY PLAN ${sql}`).all() as Data[]);
  // SQLite says SCAN where it walks through and SEARCH where it looks up. "SCAN items" is caught,
  // "SCAN items USING COVERING INDEX" is let through.
  const scans = steps.filter(({ detail }) =>
    /^SCAN (vouchers|items|postings|movements|bills)(?!.*COVERING)/.test(detail),
  );
  // An operation that asked nothing would have no scans either, and would pass without having
  // shown anything.
  expect(steps).not.toEqual([]);
  expect(scans).toEqual([]);
});

/** A ring is bought, weighed anew, sold, brought back and sold again; then its purchase is taken back. */
async function tradeRings(): Promise<void> {
  const article = { ...store.get('Product', 1), ProductID: 0, ProductType: 'MANUAL TRACKING' };
  // Its batches say what it costs.
  const { ProductID } = store.put('Product', withRatesAt(store, article, 1, { SalesRate: 0, MRP: 0 }));
  // Saves a voucher for one ring and answers its VouID. The fields of the ring are spread last, so
  // a stored batch given here replaces the defaults of the same name.
  const move = async (series: string, party: number, ring: Data): Promise<number> => {
    const typed = await type(series, party, { goods: [[ProductID, 1, { Rate: 900, IsRateTyped: true }]] });
    const { BillingID } = typed.BDList[0];
    const BatchInwardJSON = [{ BillingID, ProductID, QueryWarehouseID: 1, Qty: 1, ...ring }];
    const { Message, Transaction } = await ask('SaveVoucher', { ...typed, BatchInwardJSON });
    expect(Message).toBe('');
    return Transaction.VouID;
  };
  const bought = await move('Purchase', 201, { BatchName: 'Ring 9', GrossWeight: 5 });
  const ring = store.find('Batch', 'Ring 9')!;
  const { VVDTO, BDList } = await open(bought);
  const [{ BillingID }] = BDList;
  // The new weight of 6 must follow the spread, or the 5 of the stored batch would win.
  const BatchInwardJSON = [{ ...ring, BillingID, QueryWarehouseID: 1, Qty: 1, GrossWeight: 6 }];
  expect((await ask('SaveVoucher', { VVDTO, BDList, BatchInwardJSON })).Message).toBe('');
  for (const series of ['GST Invoice', 'Sales Return', 'GST Invoice', 'Sales Return']) await move(series, 104, ring);
  await ask('CancelVoucher', { VouID: bought });
}

/** Orders are paid in advance, by somebody whose bills are followed and by another one, and billed. */
async function billOrders(): Promise<void> {
  for (const IsBillwiseOn of [true, false]) {
    const { AccountID } = store.put('Account', { ...store.get('Account', 104), AccountID: 0, IsBillwiseOn });
    const typed = await type('Sales Order', AccountID, { goods: [[1, 5]], details: { Advance: 100 } });
    // The payment of 100 matches the advance typed into the order.
    const ListOfBMPDTO = [{ ModeOfPaymentID: store.find('ModeOfPayment', 'Cash')!.ModeOfPaymentID, Amount: 100 }];
    const { Message, Transaction } = await ask('SaveVoucher', { ...typed, ListOfBMPDTO });
    expect(Message).toBe('');
    expect((await bill(await goOn(Transaction.VouID, 'GST Invoice'), 5)).Message).toBe('');
  }
}

/** A customer pays a bill, which is cancelled then. */
async function cancelPaid(): Promise<void> {
  const VouID = await save('GST Invoice', 104, { goods: [[1, 5]] });
  const { VVDTO } = await type('Receipt', 104, { header: { ContraID: 9, Amount: 10 } });
  // Asked only after the invoice is saved, so that there is a bill which the 10 can be set
  // against.
  const ListOfOutstandingsDTO = await adjustWith(ask)(104, 10, 'Receipt');
  expect((await ask('SaveVoucher', { VVDTO, ListOfOutstandingsDTO })).Message).toBe('');
  await ask('CancelVoucher', { VouID });
}

// Whoever saves keeps everybody waiting: no query may read a table, or all vouchers of a type.
test.each([
  ['rings', tradeRings],
  ['orders', billOrders],
  ['a bill that is cancelled', cancelPaid],
])('saving %s looks up what it needs', async (_, work) => {
  asked.clear();
  const listed = vi.spyOn(store, 'list');
  await work();
  // A query that is itself an EXPLAIN cannot be explained again.
  const queries = [...asked].filter((sql) => !/^\s*EXPLAIN/.test(sql));
  // Here a scan of a covering index counts too, and so does an index that SQLite builds for one
  // query (AUTOMATIC). A search of vouchers_by_type fails if VoucherType is its only condition,
  // but passes if a further column narrows it. Only the names in the lookahead may be scanned.
  const scans = queries.flatMap((sql) =>
    (prepare(`EXPLAIN QUERY PLAN ${sql}`).all() as Data[])
      .filter(({ detail }) =>
        /^SCAN (?!json_each|\(|CONSTANT|own|given|sources|takers|parties)|vouchers_by_type \(VoucherType=\?\)$|AUTOMATIC/.test(
          detail,
        ),
      )
      .map(({ detail }) => `${detail}: ${sql}`),
  );
  expect(scans).toEqual([]);
  expect(listed.mock.calls.filter(([kind]) => ['Account', 'Batch', 'Product'].includes(kind))).toEqual([]);
});
