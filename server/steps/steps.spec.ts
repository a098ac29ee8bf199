/*
 * Tries the steps on real SQLite books. Some tests take a file that is laid down anew from
 * first-book.sql each time; they change it through DatabaseSync where they need to, close it, and
 * let openDatabase bring it up to date. Others take a new book in memory, which has been through
 * the steps already, put rows into it as they once were, and call a single step again by hand.
 */
import { chmodSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { voucherKinds } from '../../src/app/core/constants/voucher-kinds.ts';
import { VVDTO } from '../../src/app/core/records/voucher-state.ts';
import { startTestServer } from '../testing/server.ts';
import { openDatabase } from './open-database.ts';
import { Records } from './records.ts';
import { type Step, steps } from './steps.ts';

let folder: string;
let file: string;

/** A book as the first program wrote it, with a group "Retailers" that somebody had added. */
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zorvik-steps-'));
  file = join(folder, 'Old.book');
  const book = new DatabaseSync(file);
  // One transaction around the whole script spares a write to disk for each statement.
  book.exec(`BEGIN; ${readFileSync(join(import.meta.dirname, 'first-book.sql'), 'utf8')} COMMIT`);
  book.close();
});
afterEach(() => rmSync(folder, { recursive: true }));

test('a book of the first program shows its home page and takes a new voucher', async () => {
  // mkdtemp makes folders that only their owner can enter, so this one is opened up first;
  // otherwise the check below would prove nothing.
  chmodSync(folder, 0o755);
  const { call, signIn, book, stop } = await startTestServer(folder);
  // The first program left its books open to everybody on the machine.
  expect(statSync(folder).mode & 0o777).toBe(0o700);
  const session = {
    ...(await signIn('administrator')),
    Company: { CompanyID: 1, LocationID: 1, YearFrom: '2026-04-01' },
  };
  const home = await call('GetDashboardCardSummary', session);
  // 50,00,000 of capital, two receipts and a payment.
  const { total } = book.database
    .prepare('SELECT sum(Debit - Credit) AS total FROM postings WHERE AccountID = 9')
    .get()!;
  expect(home).toMatchObject({ BankBalance: total, CashBalance: 0, PendingSOrder: expect.any(Number) });
  expect(home.RecentTransactions).toHaveLength(10);
  expect(home.BankBalance).toBeGreaterThan(0);

  const VT = book.store.find('VoucherType', 'Receipt')!;
  const TDTO = {
    VoucherTypeID: VT.VoucherTypeID,
    VouDate: '2026-12-01T00:00:00',
    AccountID: 102,
    ContraID: 1,
    Amount: 500,
  };
  // The answer carries the number, and is spread over the fields below before they are saved.
  const { TDTO: numbered } = await call('GetMaximumVouNo', { ...session, VVDTO: { ...VVDTO(), VT, TDTO } });
  const saved = await call('SaveVoucher', { ...session, VVDTO: { ...VVDTO(), VT, TDTO: { ...TDTO, ...numbered } } });
  expect(saved.Message).toBe('');
  // The three receipts of the year count on behind their prefix.
  expect(saved.Transaction.QueryVouNo).toBe('REC-0004');
  // Cash stood at 0 before, so the whole 500 comes from the voucher just saved.
  expect((await call('GetDashboardCardSummary', session)).CashBalance).toBe(500);

  // The added group made room for one of the program, and its account went along.
  const { GroupID, ParentGroupID } = book.store.find('AccountGroup', 'Retailers')!;
  expect([GroupID, ParentGroupID, book.store.get('Account', 102)!.GroupID]).toEqual([126, 22, 126]);
  await stop();
});

test('tasks that told their status in words name an entry of its list', () => {
  // DatabaseSync runs no steps, so the tasks are in the book before openDatabase sees it.
  const old = new DatabaseSync(file);
  const insert = old.prepare("INSERT INTO records (kind, id, name, data) VALUES ('Task', ?, ?, ?)");
  ['Closed', 'Waiting', 'closed', ''].forEach((Status, index) =>
    insert.run(index + 1, `Task ${index}`, JSON.stringify({ TaskID: index + 1, TaskName: `Task ${index}`, Status })),
  );
  old.close();
  const book = openDatabase(file);
  // A task that kept its Status, or whose StatusID leads nowhere, is missing from this list and
  // makes it too short.
  const statuses = book
    .prepare(
      `SELECT status.name FROM records task JOIN records status
       ON status.kind = 'ProjectTaskStatus' AND status.id = task.data ->> '$.StatusID'
       WHERE task.kind = 'Task' AND task.data ->> '$.Status' IS NULL ORDER BY task.id`,
    )
    .all();
  // "closed" shares the entry of "Closed", and an empty status becomes "Open".
  expect(statuses.map(({ name }) => name)).toEqual(['Closed', 'Waiting', 'Closed', 'Open']);
  book.close();
});

test('bills that were not followed for a while come to what the ledger says', () => {
  const old = new DatabaseSync(file);
  // Takes out every third id, so that the open amounts no longer agree with the postings.
  old.exec('DELETE FROM bills WHERE BillID % 3 = 0');
  old.close();
  const book = openDatabase(file);
  // IS NOT also tells a missing sum from a number: an account with postings but no bills at all is
  // found, where <> would give NULL and hide it.
  const apart = book
    .prepare(
      `SELECT id, (SELECT round(sum(Debit - Credit), 2) FROM postings WHERE AccountID = id) AS ledger,
         (SELECT round(sum(Debit - Credit), 2) FROM bills WHERE AccountID = id) AS open
       FROM records WHERE kind = 'Account' AND data ->> '$.IsBillwiseOn' AND ledger IS NOT open`,
    )
    .all();
  expect(apart).toEqual([]);
  book.close();
});

test('an old book ends with the tables and the records of a new one', () => {
  const [old, young] = [openDatabase(file), openDatabase(':memory:')];
  // SQLite keeps the text of a statement as it was written, so spacing is evened out before
  // comparing.
  const schema = (book: DatabaseSync) =>
    book
      .prepare('SELECT sql FROM sqlite_schema WHERE sql IS NOT NULL ORDER BY name')
      .all()
      .map(({ sql }) => String(sql).replace(/\s+/g, ' ').replaceAll('( ', '(').replaceAll(' )', ')'));
  expect(schema(old)).toEqual(schema(young));
  const fixed = "SELECT kind, id FROM records WHERE kind IN ('AccountGroup', 'Account', 'VoucherType') AND id < 101";
  // The old book may hold more below id 101, but it must have everything that the new one has.
  expect(old.prepare(fixed).all()).toEqual(expect.arrayContaining(young.prepare(fixed).all()));
  old.close();
});

// The kinds come from the program and the series from the steps, so a kind that is added to the
// program without a series for it fails here.
test('every kind of document has a series that numbers it', () => {
  const book = openDatabase(':memory:');
  const series = book.prepare("SELECT data ->> '$.Kind' AS kind FROM records WHERE kind = 'VoucherType'").all();
  const numbered = new Set(series.map(({ kind }) => kind));
  expect(Object.keys(voucherKinds).filter((kind) => !numbered.has(kind))).toEqual([]);
  book.close();
});

test('a step that fails leaves the book as it was, with a copy beside it', () => {
  // This is the very list that openDatabase goes through, not a copy. The new entry lands at its
  // end, so the other steps have done their work by the time it throws.
  const failing: Record<string, Step> = steps;
  failing.failing = () => {
    throw new Error('no room');
  };
  try {
    expect(() => openDatabase(file)).toThrow('could not be updated (failing)');
  } finally {
    // Left in the list, it would break each later test in this file that opens a book.
    delete failing.failing;
  }
  // The book and its copy must both look untouched: no version counted, no LogTime column from the
  // steps that ran before the failure, and the items still there.
  for (const name of ['Old.book', 'Old.book-before-update-0']) {
    const book = new DatabaseSync(join(folder, name));
    expect(book.prepare('PRAGMA user_version').get()).toEqual({ user_version: 0 });
    expect(
      book.prepare("SELECT count(*) AS count FROM pragma_table_info('vouchers') WHERE name = 'LogTime'").get(),
    ).toEqual({ count: 0 });
    expect(book.prepare('SELECT count(*) AS count FROM items').get()!.count).toBeGreaterThan(0);
    book.close();
  }
  // The copy's name ends in "-before-update-0", so a search for ".book" at the end finds one book,
  // not two.
  expect(readdirSync(folder).filter((name) => name.endsWith('.book'))).toEqual(['Old.book']);
});

test('goods that moved in parts keep the places they need', () => {
  const book = openDatabase(':memory:');
  const product = (ProductID: number, Qty: number, Free: number) => {
    const data = JSON.stringify({ ProductID, ProductName: `P${ProductID}`, Decimals: 1 });
    book.prepare("INSERT INTO records VALUES ('Product', ?, ?, ?)").run(ProductID, `P${ProductID}`, data);
    book
      .prepare(
        `INSERT INTO items (BillingID, VouID, SNo, RefBillingID, ProductID, Qty, Amount, TaxableAmount, TaxAmount, data)
         VALUES (?, 1, 1, 0, ?, ?, 0, 0, 0, ?)`,
      )
      .run(ProductID, ProductID, Qty, JSON.stringify({ Free }));
  };
  // Has to come before the rows, as their voucher 1 is not added here.
  book.exec('PRAGMA foreign_keys = OFF');
  product(901, 2, 0);
  product(902, 2.125, 0);
  product(903, 2, 0.25);
  steps.quantityPlaces(new Records(book));
  const kept = book.prepare("SELECT data ->> '$.Decimals' AS places FROM records WHERE kind = 'Product' AND id > 900");
  // All start with 1 place. The whole quantity keeps it rather than dropping to 0, 2.125 needs 3,
  // and the free 0.25 needs 2 although its Qty is whole.
  expect(kept.all().map(({ places }) => places)).toEqual([1, 3, 2]);
  book.close();
});

test('shelves on which nothing ever lay, by the vouchers that are left, are forgotten', () => {
  const book = openDatabase(':memory:');
  // With the trigger gone, it is left to the step to remove this row of zeros.
  book.exec('DROP TRIGGER shelf_emptied; INSERT INTO lying VALUES (1, 901, 0, 1, 1, 0, 0)');
  steps.emptiedShelves(new Records(book));
  expect(book.prepare('SELECT * FROM lying').all()).toEqual([]);
  book.close();
});

// Each case names the mode that the book has beforehand, if any, and the modes of type Credit
// expected afterwards. A mode that is there prevents a second one; a card mode named "Credit" only
// takes the name, so the new one becomes "On Credit".
test.each([
  ['gets a mode of payment for what stays owed', undefined, ['Credit']],
  ['keeps the one that it has', { ModeOfPaymentName: 'Pay Later', ModeOfPaymentType: 'Credit' }, ['Pay Later']],
  [
    'calls it otherwise where the name is taken',
    { ModeOfPaymentName: 'Credit', ModeOfPaymentType: 'Card' },
    ['On Credit'],
  ],
])('an older book %s', (_, own, names) => {
  const old = new DatabaseSync(file);
  // Has to be stored before openDatabase runs the steps, or they would not find the name taken.
  if (own) new Records(old).add('ModeOfPayment', { ...own, AccountID: 9 });
  old.close();
  const book = openDatabase(file);
  const modes = new Records(book)
    .list('ModeOfPayment')
    .filter(({ ModeOfPaymentType }) => ModeOfPaymentType === 'Credit');
  expect(modes.map(({ ModeOfPaymentName }) => ModeOfPaymentName)).toEqual(names);
  book.close();
});

test('goods that came back on a bill come in, with what they weigh, and are there as before', () => {
  const book = openDatabase(':memory:');
  // The movement is written in the old way, as -1 going out instead of 1 coming in. The weights
  // stand only on the batch, from where the step has to fetch them.
  book.exec(`
    PRAGMA foreign_keys = OFF;
    INSERT INTO records VALUES ('Batch', 77, 'Ring', '{"BatchID":77,"GrossWeight":5.25,"NetWeight":5}');
    INSERT INTO items (BillingID, VouID, SNo, RefBillingID, ProductID, Qty, Amount, TaxableAmount, TaxAmount, data)
      VALUES (1, 1, 1, 0, 901, -1, 0, 0, 0, '{"Qty":-1}');
    INSERT INTO movements (VouID, BillingID, VouDate, CompanyID, LocationID, WarehouseID, ProductID, BatchID, QtyIn, QtyOut, Owned)
      VALUES (1, 1, '2026-12-01', 1, 1, 1, 901, 77, 0, -1, 1);
  `);
  steps.exchangedGoods(new Records(book));
  expect(book.prepare('SELECT QtyIn, QtyOut, Owned, GrossWeight, NetWeight FROM movements').all()).toMatchObject([
    { QtyIn: 1, QtyOut: 0, Owned: 1, GrossWeight: 5.25, NetWeight: 5 },
  ]);
  // The row of the bill counts below zero, so its weight does, too, while the movement's is above.
  expect(JSON.parse(String(book.prepare('SELECT data FROM items').get()!.data))).toMatchObject({ GrossWeight: -5.25 });
  // 0 in less -1 out was one piece, and 1 in less 0 out still is.
  expect(book.prepare('SELECT Qty, Owned FROM lying').all()).toMatchObject([{ Qty: 1, Owned: 1 }]);
  book.close();
});

test('labels that hang on goods keep what they led to', () => {
  const book = openDatabase(':memory:');
  // The step makes this table itself, so the one of the new book has to go first.
  book.exec('DROP TABLE labels; PRAGMA foreign_keys = OFF');
  const add = book.prepare('INSERT INTO records VALUES (?, ?, ?, ?)');
  for (const [id, AliasName] of [
    [901, 'KURTA'],
    [902, 'BLOUSE'],
    [903, 'XL'],
  ] as const)
    add.run('Product', id, `P${id}`, JSON.stringify({ ProductID: id, AliasName }));
  // Names clash on purpose: "M" and "m" differ only in case, "S" belongs to two products, and "XL"
  // is also the alias of product 903.
  const batches: [id: number, name: string, product: number, printed: number][] = [
    [1, 'M', 901, 20],
    [2, 'm', 902, 5],
    [3, 'S', 901, 0],
    [4, 'S', 902, 5],
    [5, 'XL', 901, 5],
  ];
  for (const [BatchID, BatchName, ProductID, PrintCount] of batches)
    add.run('Batch', BatchID, BatchName, JSON.stringify({ BatchID, BatchName, ProductID, PrintCount }));
  steps.labels(new Records(book));
  const labelled = book.prepare('SELECT Code, BatchID FROM labels ORDER BY BatchID, Code').all();
  // Batch 3 was never printed and gets no label. The others get one of alias and name, but the
  // bare name goes only to batch 1: neither "S" nor "XL" leads to a batch by itself.
  expect(labelled.map(({ Code, BatchID }) => [Code, BatchID])).toEqual([
    ['KURTA M', 1],
    ['M', 1],
    ['BLOUSE m', 2],
    ['BLOUSE S', 4],
    ['KURTA XL', 5],
  ]);
  book.close();
});
