/*
 * Checks through a running test server what becomes of the value that a year end gives to the
 * stock. Each test founds a business, posts vouchers straight into its database, closes or opens
 * years by server calls and then reads the stock back from the reports. The fixed cases trace
 * small sums, while the ones with dice keep a simple model of the goods beside the books and
 * compare the two. The server, the session, CompanyID and the counter for numbers are shared by
 * all tests, so a test has to call found() before it enters anything.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { idOf, type Screen } from '../../../src/app/core/constants/screens.ts';
import { consumed, type KindName, produced, voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { later } from '../../basics/time.ts';
import { ledgers } from '../../masters/business/program-ledgers.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { add } from '../../reports/shared/request.ts';
import { freshNumbers, startDice } from '../../testing/chance.ts';
import { Records } from '../../steps/records.ts';
import { stockOfYearEnds } from '../../steps/stock-of-year-ends.ts';
import { startTestServer } from '../../testing/server.ts';
import { post } from '../../vouchers/saving/posting.ts';

// Only Date is replaced, so that real timers go on running for the server. The clock is set before
// the server starts, and it stands after March 2029, when the last year closed here ends.
vi.useFakeTimers({ toFake: ['Date'], now: new Date('2030-06-15T12:00:00+05:30') });
const server = await startTestServer();
const { database, store } = server.book;
const defaults = defaultLedgers(store);
let session: Data;
let CompanyID = 1;
beforeAll(async () => {
  session = await server.signIn('administrator');
});
afterAll(async () => {
  vi.useRealTimers();
  await server.stop();
});

/** A business that begins in April 2026 with empty books. The one before is given up, so that nobody is asked about its years. */
function found(): void {
  // At the first call CompanyID is still 1, and the second condition keeps the vouchers of that
  // company. Later calls clear what the test before has entered.
  database.prepare('DELETE FROM vouchers WHERE CompanyID = ? AND CompanyID > 1').run(CompanyID);
  CompanyID++;
  store.put('Company', { CompanyID, CompanyName: `Shop ${CompanyID}`, FirstYear: 2026 });
  store.put('LocationCompany', { LocationCompanyName: `Shop ${CompanyID}`, CompanyID, LocationID: 1 });
}

/**
 * The body is spread last, so a caller could replace the session or the company for one call.
 */
const ask = async (operation: string, year: number, body: Data = {}) => {
  const Company = { CompanyID, LocationID: 1, YearFrom: `${year}-04-01T00:00:00` };
  return server.call(operation, { ...session, Company, ...body });
};
/**
 * The request names 2029 as its year whatever period is asked for; the period itself goes into
 * RptDTO.
 */
const run = async (screen: Screen, from: string, to: string): Promise<Data[]> => {
  const RptDTO = { FromDate: `${from}T00:00:00`, ToDate: `${to}T00:00:00`, ShowOpeningBalance: true };
  return (await ask('report', 2029, { ScreenID: idOf(screen), RptDTO })).ReportData;
};

/**
 * One counter serves both BillingID and VouNo, and it is not set back between businesses, so no
 * number that it gives is repeated in this run.
 */
let number = 1_000_000;
/** Enters a voucher with so many pieces of an article, or with two accounts. `made` is what the article becomes. */
function enter(
  name: KindName,
  VouDate: string,
  row: Data | undefined,
  entries: Data[] = [],
  made: Data[] = [],
): Data & { VouID: number } {
  // The row comes last, so its own TaxableAmount wins over the product. Without one, 7 pieces at
  // 33.33 come to 233.31. With no row there is no item, and the amount is taken from the first
  // entry.
  const item = row && { BillingID: ++number, TaxableAmount: roundTo(row.Qty * row.Rate, 2), ...row };
  const VouID = post(database, {
    VoucherTypeID: store.list('VoucherType').find((series) => series.Kind === name)!.VoucherTypeID,
    kind: voucherKinds[name],
    CompanyID,
    LocationID: 1,
    FinYear: Number(later(VouDate, -90).slice(0, 4)),
    VouDate,
    VouNo: ++number,
    AccountID: row ? 102 : 0,
    ContraID: 0,
    SalesPersonUserID: 0,
    Amount: Number(item?.TaxableAmount ?? entries[0].Debit),
    billwise: false,
    DueDate: VouDate,
    records: { TDTO: {}, BMDTO: {}, BMDDTO: {} },
    items: [...(item ? [item] : []), ...made.map((other) => ({ BillingID: ++number, ...other }))],
    entries,
    payments: [],
    expenses: [],
    references: [],
    splits: [],
    defaults,
  });
  // A later return needs the BillingID to name the purchase it belongs to. A voucher with entries
  // alone gives back just its VouID.
  return { ...item, VouID };
}

/** Closes a year with this worth of its stock. */
async function close(year: number, typed: number): Promise<void> {
  // Closing takes two calls: the values loaded by the first are sent back in the second, together
  // with the typed worth as a JSON string. The exact comparison at the end also fails if the
  // server asks a question instead of closing.
  const { AMDTO, Message } = await ask('LoadYearEndComboValues', year);
  expect(Message).toBe('');
  const AMDTOs = { ...AMDTO, AccountName: 'Capital', IsBillwiseOn: true };
  const BDJSON = JSON.stringify([{ Amount: typed }]);
  expect(await ask('ProceedYearEnd', year, { AMDTO: AMDTOs, BDJSON })).toEqual({ Message: '' });
}
/**
 * The same operation opens a year when it is told that the year end is done. This works without a
 * question only while no later year is closed.
 */
const reopen = async (year: number) =>
  expect(await ask('ProceedYearEnd', year, { AMDTO: { IsYearEndDone: true } })).toEqual({ Message: '' });

/** The amount beside a text, on whatever side of a statement it stands. */
const amountOf = (rows: readonly Data[], text: string): number =>
  rows.reduce<number>((found, row) => {
    // A statement has two sides in one row, and their texts stand under Description or
    // AccountName. If the text is found nowhere the result is 0, so a missing stock line counts as
    // no stock.
    const side = (['Debit', 'Credit'] as const).find(
      (name) => (row[`${name}Description`] ?? row[`${name}AccountName`]) === text,
    );
    return side ? row[side] : found;
  }, 0);

/** What the stock is worth in each statement at the end of a day; all of them have to say the same. */
async function stockOn(day: string): Promise<number> {
  const [year, next] = [`${later(day, -90).slice(0, 4)}-04-01`, later(day, 1)];
  // The third figure is the opening stock of the following day, which has to continue the closing
  // stock of this one.
  const told = [
    amountOf(await run('ProfitLoss', year, day), 'Closing Stock'),
    amountOf(await run('BalanceSheet', year, day), 'Closing Stock'),
    amountOf(await run('ProfitLoss', next, next), 'Opening Stock'),
  ];
  // Comparing whole lists shows all three figures when one of them differs.
  expect(told).toEqual(told.map(() => told[0]));
  return told[0];
}

/** The trial balance of a day: it comes to nothing, and tells with what the stock of its year has begun. */
async function beganWith(day: string): Promise<number> {
  const rows = await run('TrialBalance', day, day);
  // Rounding removes the tiny remainders that adding fractions leaves, which would otherwise fail
  // a comparison with exactly 0.
  expect(roundTo(add(rows, 'NetClosing'), 2)).toBe(0);
  return rows.find(({ AccountID }) => AccountID === ledgers.stock)?.NetClosing ?? 0;
}

test('what a year end says of the stock goes down as its goods are sold', async () => {
  found();
  const cloth = { ProductID: 1, Rate: 500 };
  enter('Purchase', '2026-05-01', { ...cloth, Qty: 60 });
  await close(2026, 29_000);
  expect([await stockOn('2027-03-31'), await beganWith('2027-04-01')]).toEqual([29_000, 29_000]);
  enter('Sale', '2027-04-10', { ...cloth, Qty: 30 });
  // The 60 pieces cost 30,000 and were closed at 29,000, so half of them are worth 14,500.
  expect(await stockOn('2027-04-10')).toBe(14_500);
  enter('Purchase', '2027-04-11', { ...cloth, Qty: 10 });
  enter('Sale', '2027-04-12', { ...cloth, Qty: 30 });
  // The older goods leave first: the 30 left from last year take their 14,500 along, and the 10
  // new pieces stay at their own price of 500.
  expect(await stockOn('2027-04-12')).toBe(5000);
  enter('Sale', '2027-04-13', { ...cloth, Qty: 10 });
  expect(await stockOn('2027-04-13')).toBe(0);
  // The trial balance still tells the value at the start of the year, though all goods are gone.
  expect(await beganWith('2027-04-13')).toBe(29_000);
  await reopen(2026);
  expect(await stockOn('2027-03-31')).toBe(30_000);
});

test('whoever opens a year again is asked about later ones that are closed', async () => {
  found();
  enter('Purchase', '2026-05-01', { ProductID: 1, Qty: 60, Rate: 500 });
  await close(2026, 29_000);
  enter('Sale', '2027-05-01', { ProductID: 1, Qty: 30, Rate: 700 });
  await close(2027, 14_000);
  // The question itself is the key to going on: its text must come back in Agreed. Until then the
  // closed value of 29,000 stays as it is.
  const again = (Agreed: unknown[] = []) => ask('ProceedYearEnd', 2026, { AMDTO: { IsYearEndDone: true }, Agreed });
  const { Message, AsksFirst } = await again();
  expect([Message, AsksFirst]).toEqual([expect.stringContaining('The year until 31-03-2028'), true]);
  expect(await stockOn('2027-03-31')).toBe(29_000);
  expect(await again([Message])).toEqual({ Message: '' });
  expect(await stockOn('2027-03-31')).toBe(30_000);
});

test.each(['now', 'by an older program'])(
  'goods that nobody counts stay when the few others are sold: closed %s',
  async (by) => {
    found();
    const cloth = { ProductID: 1, Rate: 100 };
    enter('Purchase', '2026-05-01', { ...cloth, Qty: 10 });
    if (by === 'now') await close(2026, 500_000);
    else {
      // A negative amount means that the stock is worth more than its goods: 1000 for the goods
      // and 499,000 on top make the same 500,000.
      endOf(2026, -499_000);
      stockOfYearEnds(new Records(database));
    }
    enter('Sale', '2027-05-01', { ...cloth, Qty: 5 });
    // A rise of 499,000 is more than the goods are worth, so they don't bear it. Each piece stays
    // at 100, and selling 5 takes away 500.
    expect([await stockOn('2027-03-31'), await stockOn('2027-05-01')]).toEqual([500_000, 499_500]);
    await close(2027, 450_000);
    enter('Sale', '2028-05-01', { ...cloth, Qty: 5 });
    // Closing at 450,000 lowered the stock by 49,500. The 5 pieces left could bear 500 of it and
    // are worth nothing since, so selling them changes nothing.
    expect(await stockOn('2028-05-01')).toBe(450_000);
  },
);

test('what was made of the goods since costs what they are worth now', async () => {
  found();
  enter('Purchase', '2027-03-01', { ProductID: 1, Qty: 10, Rate: 100 });
  const wood = { ProductID: 1, Qty: 4, Rate: 0, ListName: consumed };
  const table = { ProductID: 2, Qty: 4, Rate: 0, ListName: produced };
  enter('Production', '2027-03-31', wood, [], [table]);
  enter('Production', '2027-04-20', wood, [], [table]);
  // The books are closed weeks later, as they mostly are.
  await close(2026, 500);
  // Closing halves the 1000 that the goods cost. The production of April was entered before that,
  // yet its 4 tables now take over 50 for each piece, not 100.
  expect([await stockOn('2027-03-31'), await stockOn('2027-04-20')]).toEqual([500, 500]);
  enter('Sale', '2027-04-21', { ProductID: 1, Qty: 2, Rate: 300 });
  // The last 2 pieces of wood go at 50 each, which leaves 8 tables at 50.
  expect(await stockOn('2027-04-21')).toBe(400);
  await reopen(2026);
  expect([await stockOn('2027-03-31'), await stockOn('2027-04-21')]).toEqual([1000, 800]);
});

test('goods that went to the supplier take their part along, and what never was in stock stays', async () => {
  found();
  const cloth = { ProductID: 1, Rate: 100 };
  const { BillingID } = enter('Purchase', '2026-05-01', { ...cloth, Qty: 100 });
  // All goods are worth nothing any more, but the supplier takes most of them back at their price.
  await close(2026, 0);
  enter('Purchase', '2027-04-02', { ...cloth, Qty: 5 });
  enter('Purchase Return', '2027-04-03', { ...cloth, Qty: 99, RefBillingID: BillingID });
  // The 99 pieces go back from the purchase that was closed at 0, so they take nothing along. One
  // worthless piece and the 5 new ones at 100 remain.
  expect(await stockOn('2027-04-03')).toBe(500);

  found();
  // Nobody counts these goods here, and they are worth something all the same.
  await close(2026, 7000);
  enter('Purchase', '2027-04-02', { ...cloth, Qty: 5 });
  enter('Sale', '2027-04-03', { ...cloth, Qty: 5 });
  expect(await stockOn('2027-04-03')).toBe(7000);
});

test.each([7, 41, 2026, ...freshNumbers])('goods bear what their years have typed: %i', async (chance) => {
  found();
  const roll = startDice(chance);
  /** Pieces of each article that lie there, the oldest first: the purchase, how many are left, and what one is worth. */
  const goods = [1, 2, 3].map((ProductID) => ({
    ProductID,
    lots: [] as { row: Data; left: number; each: number }[],
  }));
  /** What somebody typed on the stock ledger, and what no goods could bear. */
  let typed = 0;
  // The model isn't rounded, which is why it is compared with the reports to one decimal place
  // only.
  const borne = () => goods.flatMap(({ lots }) => lots).reduce((sum, { left, each }) => sum + left * each, 0);
  let day = '2026-04-05';

  const steps = [
    ({ ProductID, lots }: (typeof goods)[number]) => {
      const [Qty, Rate] = [1 + roll(40), 1 + roll(900)];
      lots.push({ row: enter('Purchase', day, { ProductID, Qty, Rate }), left: Qty, each: Rate });
    },
    ({ ProductID, lots }: (typeof goods)[number]) => {
      let Qty = roll(1 + lots.reduce((sum, { left }) => sum + left, 0));
      if (Qty) enter(roll(4) ? 'Sale' : 'Stock Outward', day, { ProductID, Qty, Rate: 1000 });
      // With lots of 5 and 8 pieces, a sale of 7 empties the first and takes 2 from the second.
      // Qty can't exceed what is left, so the stock doesn't go below zero.
      for (const lot of lots) {
        const gone = Math.min(lot.left, Qty);
        [lot.left, Qty] = [lot.left - gone, Qty - gone];
      }
    },
    ({ ProductID, lots }: (typeof goods)[number]) => {
      // A return takes from the lot it names, even if older ones are left. Without lots the dice
      // still get a 1, and the step ends with no quantity.
      const lot = lots[roll(lots.length || 1)];
      const Qty = lot ? roll(lot.left + 1) : 0;
      if (!Qty) return;
      enter('Purchase Return', day, { ProductID, Qty, Rate: lot.row.Rate, RefBillingID: lot.row.BillingID });
      lot.left -= Qty;
    },
    () => {
      const amount = 1 + roll(50);
      typed += amount;
      enter('Journal', day, undefined, [
        { AccountID: ledgers.stock, Debit: amount },
        { AccountID: 11, Credit: amount },
      ]);
    },
  ];
  const signed = new Map<string, number>();
  for (const year of [2026, 2027, 2028]) {
    for (let count = 4 + roll(8); count > 0; count--) {
      // Purchases and sales stand twice in the list, so they come up twice as often as returns and
      // journals.
      steps[[0, 0, 1, 1, 2, 3][roll(6)]](goods[roll(3)]);
      if (!roll(5)) expect(await stockOn(day)).toBeCloseTo(borne() + typed, 1);
      // At most 11 steps of at most 28 days keep the entries before 31 March, even in a year that
      // starts on 20 April.
      day = later(day, 1 + roll(28));
    }
    const last = `${year + 1}-03-31`;
    const before = await stockOn(last);
    expect(before).toBeCloseTo(borne() + typed, 1);
    if (roll(5)) {
      const said = roll(6) ? roundTo((before * (60 + roll(80))) / 100, 2) : roll(3) * 5000;
      if (said !== before) await close(year, said);
      // Some years are opened and closed once more, to show that opening brings back the exact
      // value from before.
      if (said !== before && !roll(3)) {
        await reopen(year);
        expect(await stockOn(last)).toBe(before);
        await close(year, said);
      }
      expect([await stockOn(last), await beganWith(later(last, 1))]).toEqual([said, said]);
      if (said !== before) signed.set(last, said);
      const [all, change] = [borne(), said - before];
      // With goods worth 1000, a rise of 400 is borne by them, but one of 1500 goes wholly to the
      // ledger. Of a loss of 1200 they bear 1000, and the ledger takes 200.
      const taken = change > all ? 0 : Math.max(change, -all);
      typed += change - taken;
      // Each lot changes by the same share: 400 on 1000 makes a piece of 50 worth 70. Goods worth
      // nothing are left out, as there is nothing to divide by.
      for (const lot of goods.flatMap(({ lots }) => lots)) if (all > 0.005) lot.each *= 1 + taken / all;
    }
    day = later(last, 1 + roll(20));
  }
  await beganWith(day);
  // Nothing that is closed by now was changed by what came after it.
  for (const [last, said] of signed) expect(await stockOn(last)).toBe(said);
});

/** Closes a year as older programs did: what is missing in the stock stays in its ledger. */
function endOf(year: number, missing: number): void {
  // A missing 1000 is credited to the stock and debited to the account brought forward; a negative
  // amount turns both sides round.
  const [Debit, Credit] = [Math.max(0, -missing), Math.max(0, missing)];
  const { VouID } = enter('Journal', `${year + 1}-03-31`, undefined, [
    { AccountID: ledgers.broughtForward, Debit: Credit, Credit: Debit },
    { AccountID: ledgers.stock, Debit, Credit },
  ]);
  // The year is written outright, so that the entry belongs to the year it closes. json('true')
  // stores a real boolean, where a plain 'true' would become text.
  database
    .prepare(
      `UPDATE vouchers SET FinYear = ?, data = json_set(data, '$.TDTO.IsTransferEntry', json('true')) WHERE VouID = ?`,
    )
    .run(year, VouID);
}

test('older books take over what their year ends have said, and keep what was signed', async () => {
  found();
  const [cloth, others] = [
    { ProductID: 1, Rate: 500 },
    { ProductID: 2, Rate: 33.33 },
  ];
  enter('Purchase', '2026-05-01', { ...cloth, Qty: 60 });
  enter('Purchase', '2026-05-01', { ...others, Qty: 7 });
  endOf(2026, 1000);
  enter('Sale', '2027-05-01', { ...cloth, Qty: 30 });
  endOf(2027, 200);
  const signed = async () => [await stockOn('2027-03-31'), await stockOn('2028-03-31')];
  const before = await signed();
  stockOfYearEnds(new Records(database));
  // Taking over moves the differences from the ledger to the goods without changing a signed
  // value.
  expect(await signed()).toEqual(before);
  await beganWith('2028-04-01');
  enter('Sale', '2028-05-01', { ...cloth, Qty: 30 });
  enter('Sale', '2028-05-01', { ...others, Qty: 7 });
  // Once all goods are sold, neither the 1000 nor the 200 may be left in the stock.
  expect(await stockOn('2028-05-01')).toBe(0);
});

test.each([3, 74, 2026, ...freshNumbers])(
  'older books keep what was signed, whatever was typed: %i',
  async (chance) => {
    found();
    const roll = startDice(chance);
    const left = [0, 0, 0];
    const signed = new Map<string, number>();
    for (const year of [2026, 2027, 2028]) {
      for (let month = 4; month < 10; month++) {
        const article = roll(3);
        const goods = { ProductID: article + 1, Rate: 1 + roll(900) };
        const day = `${year}-${String(month).padStart(2, '0')}-05`;
        const sold = roll(3) ? roll(left[article] + 1) : left[article];
        const bought = roll(2) && roll(30);
        // The sale is drawn from what was left before this day's purchase, so it is entered first
        // and can't exceed the stock.
        if (sold) enter('Sale', day, { ...goods, Qty: sold });
        // What one piece has cost may be half a paisa.
        const TaxableAmount = (1 + roll(900_000)) / 100;
        // The amount given here replaces quantity times rate: 2 pieces for 1.01 cost 0.505 each.
        if (bought) enter('Purchase', day, { ...goods, Qty: bought, TaxableAmount });
        left[article] += bought - sold;
      }
      if (!roll(4)) continue;
      const last = `${year + 1}-03-31`;
      const before = await stockOn(last);
      // Below zero it could not be signed.
      const said = roll(3) ? Math.max(0, roundTo((before * (60 + roll(80))) / 100, 2)) : roll(2) * 5000;
      // If the books say 12,000 and 11,000 is signed, 1000 is missing. Later years are then
      // measured with this entry already in the ledger.
      endOf(year, roundTo(before - said, 2));
      signed.set(last, said);
    }
    stockOfYearEnds(new Records(database));
    // The date is compared along with the value, so that a failure tells which year it was.
    for (const [last, said] of signed) expect([last, await stockOn(last)]).toEqual([last, said]);
    await beganWith('2029-04-01');
  },
);
