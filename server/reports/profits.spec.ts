/*
 * Asks a test server for its reports and checks that they agree on profit: of the whole business,
 * of each product, and of goods that a test has entered itself. All tests work on one database and
 * change it as they go, by removing a voucher, rewriting rows or posting new ones, so they count
 * on the order in which they stand. Reports are boiled down to sums or to sorted lines of text,
 * which can be compared however the rows were arranged.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import { type KindName, voucherKinds } from '../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { today, yearOf } from '../basics/time.ts';
import { defaultLedgers } from '../masters/business/settings.ts';
import { withRatesAt } from '../masters/goods/products.ts';
import { startTestServer } from '../testing/server.ts';
import { post, remove } from '../vouchers/saving/posting.ts';
import { add, total } from './shared/request.ts';

// In the first days of a year the sample has too little to tell.
vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-23T12:00:00+05:30') });
/**
 * The clock is set before this, so the server starts with the day above as its today. Timeouts
 * stay real, and what waits for one still ends.
 */
const { call, signIn, stop, book } = await startTestServer();
afterAll(stop);
const session = { ...(await signIn('administrator')), Company: { CompanyID: 1, LocationID: 1 } };
const run = async (screen: Screen, more: Data = {}): Promise<Data[]> =>
  (await call('report', { ...session, ScreenID: idOf(screen), RptDTO: more })).ReportData;

/**
 * Adds a field up by product, so that a report with a row for each batch can be held against one
 * with a row for each product. Sums of zero are dropped, as one report may list a product that
 * another leaves out. One decimal hides small differences: 12.34 and 12.31 both become "12.3".
 */
const byProduct = (rows: Data[], field: string) =>
  total(rows, ({ ProductID }) => ProductID, [field])
    .filter((row) => row[field])
    .map((row) => `${row.ProductName}: ${row[field].toFixed(1)}`)
    .sort();

test('the business summary and the books tell one profit, also of goods that were sold before they were bought', async () => {
  // The text in the last row of the summary is looked for in the statement. While that row is a
  // month nothing matches and told is false; once it is a note, told is the note itself, so both
  // reports must carry the same words.
  const profits = async () => {
    const statement = await run('ProfitLoss');
    const months = await run('BusinessSummary');
    const note = String(months.at(-1)!.Month);
    return {
      gross: statement.find((row) => row.DebitDescription === 'Gross Profit')!.Debit,
      months: add(months, 'Profit'),
      told: statement.some((row) => row.DebitDescription === note) && note,
    };
  };
  const before = await profits();
  expect(before).toEqual({ gross: before.months, months: before.months, told: false });
  // A purchase is entered only later.
  const late = book.database
    .prepare("SELECT VouID FROM vouchers WHERE VoucherType = 'Purchase' ORDER BY VouDate")
    .get()!;
  // Without this purchase some goods were sold that never came in, and these have no cost. Hence
  // gross has to rise, and the sum of the months with it.
  remove(book.database, Number(late.VouID));
  const { gross, months, told } = await profits();
  expect(gross).toBeGreaterThan(before.gross);
  expect([months, told]).toEqual([
    gross,
    expect.stringMatching(/^\d+ products were sold without a purchase or production\./),
  ]);
  // The next year has not sold them.
  const next = await run('ProfitLoss', { FromDate: '2027-04-01', ToDate: '2028-03-31' });
  expect(next.filter((row) => /without a purchase/.test(row.DebitDescription))).toEqual([]);
});

test('stock and sales, batch movement and track report tell one profit of each product', async () => {
  // Somebody nearly gave a regulator away.
  const cheap = book.database
    .prepare(
      `SELECT BillingID, FullNo FROM items JOIN movements USING (BillingID) JOIN vouchers ON vouchers.VouID = items.VouID
       WHERE VoucherType = 'Sale' AND NOT IsCancelled ORDER BY items.Qty`,
    )
    .get()!;
  // The amount stands twice, in a column and in the JSON of the row, and both are set so that they
  // go on agreeing.
  book.database
    .prepare("UPDATE items SET TaxableAmount = 1, data = json_set(data, '$.TaxableAmount', 1) WHERE BillingID = ?")
    .run(cheap.BillingID);
  // Another was sold where none of its kind ever came, because nobody entered that it was sent there.
  const { BillingID } = book.database
    .prepare(
      `SELECT BillingID FROM movements JOIN vouchers USING (VouID)
       WHERE VoucherType = 'Sale' AND ProductID IN (
         SELECT ProductID FROM movements GROUP BY ProductID HAVING max(LocationID) = 1 AND sum(QtyIn - QtyOut) > 0)`,
    )
    .get()!;
  // The query took a product that was never at a location above 1, so the sale now stands where
  // nothing of it came in.
  book.database.prepare('UPDATE movements SET LocationID = 2 WHERE BillingID = ?').run(BillingID);

  const stock = await run('StockAndSales');
  const [batches, track] = [await run('BatchMovement', { Status_Sort: 'All' }), await run('TrackReport')];
  expect(track.filter(({ SalesValue }) => SalesValue === 1).map(({ OutInvNo }) => OutInvNo)).toEqual([cheap.FullNo]);
  expect(byProduct(batches, 'Profit')).toEqual(byProduct(stock, 'Profit'));
  expect(byProduct(track, 'Profit')).toEqual(byProduct(stock, 'Profit'));
  expect(byProduct(track, 'SalesValue')).toEqual(byProduct(batches, 'SalesValue'));
  const products = await run('BatchMovement', { Status_Sort: 'All', ShowSummaryOnly: true });
  expect(byProduct(products, 'Discount')).toEqual(byProduct(stock, 'Discount'));
});

/**
 * A step with goods of one kind. The last number says which of the steps before it the document names, and the list of what
 * each of its pieces has cost makes a batch of every one.
 */
type Step = [
  name: KindName,
  pieces: number,
  rate: number,
  named?: number,
  batches?: (readonly [id: number, rate: number])[],
];

/** Enters one step a day, with a product of their own, and answers its id. */
function trade(steps: readonly Step[]): number {
  // The copy gets 0 for an id, and the real one is read from what put answers. A product of its
  // own keeps each case apart from the sample.
  const product = {
    ...book.store.get('Product', 1),
    ProductID: 0,
    ProductName: `Lamp ${book.store.list('Product').length}`,
  };
  const { ProductID } = book.store.put('Product', product);
  const year = yearOf(today());
  // Ids of rows are worked out beforehand, so that a step can name an earlier one: step 1 of
  // product 40 has 2,040,001.
  const row = (index: number) => 1000 * ProductID + 2_000_000 + index;
  // The index becomes the last digit of the day, step 0 on the 10th and step 4 on the 14th of
  // April, so more than ten steps would give no valid date. A step that names none is told by
  // undefined, because 0 names the first step.
  steps.forEach(([name, Qty, Rate, named, batches = []], index) => {
    const VouDate = `${year}-04-1${index}`;
    post(book.database, {
      VoucherTypeID: book.store.find('VoucherType', voucherKinds[name].series)!.VoucherTypeID,
      kind: voucherKinds[name],
      CompanyID: 1,
      LocationID: 1,
      FinYear: year,
      VouDate,
      VouNo: 100 * ProductID + index,
      AccountID: 102,
      ContraID: 0,
      SalesPersonUserID: 0,
      Amount: Qty * Rate,
      billwise: false,
      DueDate: VouDate,
      records: { TDTO: {}, BMDTO: {}, BMDDTO: { FromWarehouseID: 1 } },
      items: [
        {
          BillingID: row(index),
          RefBillingID: named === undefined ? 0 : row(named),
          ProductID,
          Qty,
          Free: 0,
          TaxableAmount: Qty * Rate,
        },
      ],
      entries: [],
      payments: [],
      expenses: [],
      references: [],
      splits: batches.map(([BatchID, PurchaseRate]) => ({ BillingID: row(index), BatchID, PurchaseRate, Qty: 1 })),
      defaults: defaultLedgers(book.store),
    });
  });
  return ProductID;
}

// In the first case 20 of 100 pieces at 100 go back. The sale of 110 takes the other 80 for 8000
// and 30 at 10 for 300, together 8300; it brings 16,500, so 8200 is profit and 20 pieces worth 200
// remain. Goods out on a note count in ClAmount but not in ClQty: in the second case 6 are left,
// and with the one still out 7 are worth 700.
test.each<[what: string, steps: Step[], told: { CostValue?: number; Profit: number; ClQty: number; ClAmount: number }]>(
  [
    [
      'what went back to a supplier is taken off the purchase that it names',
      [
        ['Purchase', 100, 100],
        ['Purchase', 50, 10],
        ['Purchase Return', 20, 100, 0],
        ['Sale', 110, 150],
      ],
      { CostValue: 8300, Profit: 8200, ClQty: 20, ClAmount: 200 },
    ],
    [
      'what is out on a note belongs to the business until it is billed',
      [
        ['Purchase', 10, 100],
        ['Sale Challan', 4, 150],
        ['Sale', 3, 150, 1],
      ],
      { CostValue: 300, Profit: 150, ClQty: 6, ClAmount: 700 },
    ],
    [
      'what came back from a note has cost what it did before',
      [
        ['Purchase', 10, 100],
        ['Sale Challan', 4, 150],
        ['Sale Challan Return', 2, 150, 1],
        ['Sale', 3, 150],
      ],
      { CostValue: 300, Profit: 150, ClQty: 5, ClAmount: 700 },
    ],
    [
      'what is left of a note is billed in full',
      [
        ['Purchase', 10, 100],
        ['Sale Challan', 4, 150],
        ['Sale Challan Return', 2, 150, 1],
        ['Sale', 2, 150, 1],
      ],
      { CostValue: 200, Profit: 100, ClQty: 8, ClAmount: 800 },
    ],
    [
      'what came back without naming its note comes from the last one',
      [
        ['Purchase', 10, 100],
        ['Sale Challan', 4, 150],
        ['Sale Challan Return', 2, 150],
        ['Sale', 3, 150],
      ],
      { CostValue: 300, Profit: 150, ClQty: 5, ClAmount: 700 },
    ],
    [
      'what the counter takes back on a bill comes in, and can be sold again',
      [
        ['Purchase', 3, 100],
        ['Sale', 2, 150],
        ['Sale', -1, 150],
        ['Sale', 1, 140],
      ],
      { Profit: 90, ClQty: 1, ClAmount: 100 },
    ],
    [
      'of two rings in one row each has its own cost',
      [
        [
          'Purchase',
          2,
          40_000,
          undefined,
          [
            [9001, 35_000],
            [9002, 45_000],
          ],
        ],
        ['Sale', 1, 40_000, undefined, [[9001, 0]]],
      ],
      { CostValue: 35_000, Profit: 5000, ClQty: 1, ClAmount: 45_000 },
    ],
    [
      'what went back of a receipt note was never bought',
      [
        ['Purchase', 10, 50],
        ['Purchase Challan', 10, 100],
        ['Purchase Challan Return', 3, 100, 1],
        ['Purchase', 7, 100, 1],
        ['Sale', 12, 150],
      ],
      { CostValue: 700, Profit: 1100, ClQty: 5, ClAmount: 500 },
    ],
    [
      'what was sold from an empty shelf has cost nothing yet',
      [['Sale', 5, 150]],
      { CostValue: 0, Profit: 750, ClQty: -5, ClAmount: 0 },
    ],
  ],
)('batch movement and track report agree with the books: %s', async (_, steps, told) => {
  const asked = { ProductIDs: String(trade(steps)), Status_Sort: 'All' };
  for (const screen of ['StockAndSales', 'BatchMovement', 'TrackReport'] as const) {
    const rows = await run(screen, asked);
    // Fields that a case does not tell are not compared, as CostValue in the case of the counter.
    const sums = Object.keys(told).map((field) => [field, add(rows, field)]);
    expect([screen, Object.fromEntries(sums)]).toEqual([screen, told]);
  }
  const bills = await run('AccountWiseNormal', asked);
  expect(add(bills, 'Profit')).toBe(told.Profit);
});

test('what was sold below its cost is found by what the goods had cost', async () => {
  const asked = { RegisterType: 'Sold Less Than Cost Rate' };
  // This needs what the tests above left behind, the sale that was given an amount of 1. The goods
  // of trade were sold above their cost, so one row is expected and no more.
  const below = await run('ExceptionsReport', asked);
  expect(below).toEqual([expect.objectContaining({ Loss: expect.any(Number) })]);
  // The product's own cost rate says nothing of what was paid for these goods.
  for (const product of book.store.list('Product'))
    book.store.put('Product', withRatesAt(book.store, product, 1, { CostRate: 0 }));
  expect(await run('ExceptionsReport', asked)).toMatchObject([{ Loss: below[0].Loss }]);
});
