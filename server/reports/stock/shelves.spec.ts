/*
 * Plays 150 random steps on a server of its own: it posts, changes, cancels and removes vouchers
 * and now and then revalues the stock. After each step the kept stock must equal a fresh sum of
 * the movements, and the quick total worth must equal the one added up per goods. Every thirtieth
 * step also compares the financial reports with the stock reports. The steps build on each other
 * through the lists of living vouchers, open notes and purchases, so the order of dice rolls
 * decides the whole run.
 */
import { expect, onTestFinished, test } from 'vitest';
import { idOf, type Screen } from '../../../src/app/core/constants/screens.ts';
import { type KindName, voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { yearOf } from '../../basics/time.ts';
import { ledgers } from '../../masters/business/program-ledgers.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { freshNumbers, startDice } from '../../testing/chance.ts';
import { startTestServer } from '../../testing/server.ts';
import { cancel, post, remove } from '../../vouchers/saving/posting.ts';
import { stockWorth, worthOn } from '../../vouchers/stock/worth.ts';
import { bearable, revalue } from '../../vouchers/stock/year-end-of-goods.ts';

/**
 * Sales and purchases stand here twice, so each is drawn 2 times in 13 and the others once.
 */
const kinds: KindName[] = [
  'Sale',
  'Sale',
  'Sale Return',
  'Purchase',
  'Purchase',
  'Purchase Return',
  'Sale Challan',
  'Purchase Challan',
  'Stock Transfer',
  'Location Outward',
  'Location Inward',
  'Stock Outward',
  'Stock Inward',
];

// The number seeds the dice and stands in the name of the test, so a failing run can be repeated
// by adding its number beside 11.
test.each([11, ...freshNumbers])('all books name one worth of the goods, whatever happens (%d)', async (number) => {
  const { book, call, signIn, stop } = await startTestServer();
  onTestFinished(stop);
  const { database } = book;
  const session = { ...(await signIn('administrator')), Company: { CompanyID: 1, LocationID: 1 } };
  const year = yearOf(String(database.prepare('SELECT max(VouDate) AS day FROM vouchers').get()!.day));
  const roll = startDice(number);
  // Counts months from April: 0 gives 04 and 8 gives 12.
  const month = (number: number) => String(4 + number).padStart(2, '0');
  const run = async (screen: Screen, more: Data): Promise<Data[]> =>
    (await call('report', { ...session, ScreenID: idOf(screen), RptDTO: more })).ReportData;
  // Rounds after each addition, so that long lists do not gather fractions that would break the
  // exact comparisons below.
  const sum = (rows: Data[], field: string) =>
    rows.reduce((total, row) => roundTo(total + (Number(row[field]) || 0), 2), 0);

  const alive: number[] = [];
  const notes: number[] = [];
  const purchases: Data[] = [];
  // Takes the entry out of the list, so that a removed voucher is not removed again and a note is
  // not billed twice.
  const take = (list: number[]) => list.splice(roll(list.length), 1)[0];
  const blank = {
    ...{ CompanyID: 1, FinYear: year, AccountID: 102, ContraID: 0, SalesPersonUserID: 0, billwise: false },
    ...{ entries: [], payments: [], expenses: [], references: [], splits: [], defaults: defaultLedgers(book.store) },
  };
  /** Somebody says on a day what the stock is worth, as at the end of a year. */
  const endYear = (VouNo: number): number => {
    const VouDate = `${year}-${month(roll(8))}-28`;
    const change = bearable(database, 1, VouDate, roll(900_000) - 500_000);
    // The second side mirrors the first: a change of 300 debits the stock and credits what was
    // brought forward, one of -300 does the reverse. Neither column goes below zero.
    const sides = [ledgers.stock, ledgers.broughtForward].map((AccountID, index) => {
      const debit = index ? -change : change;
      return { AccountID, Debit: Math.max(0, debit), Credit: Math.max(0, -debit) };
    });
    const TDTO = { IsTransferEntry: true, BorneByGoods: change };
    const id = post(database, {
      ...{ ...blank, VoucherTypeID: 23, kind: voucherKinds.Journal, LocationID: 1, VouNo, VouDate, DueDate: VouDate },
      ...{ Amount: Math.abs(change), items: [], entries: sides, records: { TDTO, BMDTO: {}, BMDDTO: {} } },
    });
    // Needs the number of the posted voucher, and gets the same change as its entries, so that
    // goods and ledger move by one amount.
    revalue(database, 1, VouDate, id, change);
    return id;
  };
  for (let step = 1; step <= 150; step++) {
    const action = roll(8);
    // With no voucher alive, a roll of 0 or 1 falls through to the branches below, so the first
    // step posts something too.
    if (action === 0 && alive.length) remove(database, take(alive));
    else if (action === 1 && alive.length) cancel(database, take(alive));
    else if (!roll(25)) alive.push(endYear(step));
    else {
      const kind = voucherKinds[kinds[roll(kinds.length)]];
      // A voucher posted under a number in use replaces the former one, perhaps as another kind.
      // It leaves the list here and comes back with the number that the post answers.
      const VouID = action === 2 && alive.length ? take(alive) : undefined;
      const BillingID = 1_000_000 + step;
      const billsNote = (kind.name === 'Sale' || kind.name === 'Purchase') && notes.length && !roll(3);
      const [Qty, Free, Rate] = [1 + roll(300), roll(4) ? 0 : roll(5), 1 + roll(9999) / 100];
      const charge = kind.ledger && !roll(3) ? roll(900) / 10 : 0;
      const row: Data = { BillingID, RefBillingID: billsNote ? take(notes) : 0, ProductID: 1 + roll(3), Qty, Free };
      // What goes back names its purchase more often than not.
      const came = kind.name === 'Purchase Return' && roll(4) && purchases[roll(purchases.length)];
      // The product has to follow the purchase, or the return would name a row of other goods.
      // Purchases stay in their list when their voucher is cancelled or removed, so a return may
      // also name one that is gone.
      if (came) Object.assign(row, { RefBillingID: came.BillingID, ProductID: came.ProductID });
      if (kind.name === 'Purchase') purchases.push(row);
      const TaxableAmount = roundTo(Qty * Rate, 2);
      const VouDate = `${year}-${month(roll(8))}-${10 + roll(18)}`;
      alive.push(
        post(database, {
          ...blank,
          VouID,
          VoucherTypeID: 90,
          kind,
          LocationID: 1 + roll(2),
          VouDate,
          VouNo: step,
          Amount: roundTo(TaxableAmount + charge, 2),
          DueDate: VouDate,
          records: { TDTO: {}, BMDTO: {}, BMDDTO: { FromWarehouseID: 1, ToWarehouseID: 2 } },
          items: [{ ...row, TaxableAmount }],
          expenses: charge ? [{ AddLess: '+', Amount: charge }] : [],
        }),
      );
      if (kind.unbilled && !VouID) notes.push(BillingID);
    }
    const merging = { MergeFromID: 2, MergeToID: 1, ComboType: 'Warehouse' };
    // Comes between two rounds of reports, so the last round, at step 150, reads books in which
    // the warehouses were merged.
    if (step === 135) expect(await call('MergeEntries', { ...session, ...merging })).toMatchObject({ Message: '' });
    const places = 'CompanyID, ProductID, BatchID, LocationID, WarehouseID';
    const kept = database.prepare(`SELECT * FROM lying ORDER BY ${places}`).all();
    const afresh = `SELECT ${places}, round(sum(QtyIn - QtyOut), 4) AS Qty, round(sum(Owned), 4) AS Owned
      FROM movements GROUP BY ${places} ORDER BY ${places}`;
    // Compares whole rows, so both sides need the same order and rounding. A place whose pieces
    // are all gone still has a group in the fresh sum, and so must keep its row with 0.
    expect(kept).toEqual(database.prepare(afresh).all());
    const days = [`${year}-07-20`, `${year}-12-31`];
    const reckoned = [...worthOn(database, 1, days).values()];
    expect(stockWorth(database, 1, days)).toEqual(
      days.map((_, index) => reckoned.reduce((sum, own) => roundTo(sum + own[index], 2), 0)),
    );
    if (step % 30) continue;

    for (const [from, to] of [
      [0, 11],
      [4, 6],
    ]) {
      // Periods begin and end on the 15th, while vouchers fall on days 10 to 28, so a boundary
      // month can have some on either side. Month 11 becomes March of the next year: 11 - 12 = -1,
      // and 4 - 1 = 3.
      const day = (number: number) =>
        `${year + Number(number > 8)}-${month(number > 8 ? number - 12 : number)}-15T00:00:00`;
      const period = { FromDate: day(from), ToDate: day(to), ShowOpeningBalance: true };
      const [trial, sheet, profit] = [
        await run('TrialBalance', period),
        await run('BalanceSheet', period),
        await run('ProfitLoss', period),
      ];
      const register = await run('StockRegister', { ...period, ShowAmount: true });
      const summary = await run('StockSummary', { ...period, RegisterType: 'Detailed Stock Summary' });
      expect([sum(trial, 'OpeningDr'), sum(trial, 'ClosingDr')]).toEqual([
        sum(trial, 'OpeningCr'),
        sum(trial, 'ClosingCr'),
      ]);
      expect(sum(sheet, 'Debit')).toBe(sum(sheet, 'Credit'));
      const closing = sheet.find((row) => row.DebitAccountName === 'Closing Stock')!.Debit;
      // Three ways to the closing worth of the balance sheet: the profit and loss account, the sum
      // over the goods, and what came less what went. The last holds only if the opening stock
      // counts among what came.
      expect([
        profit.find((row) => row.CreditDescription === 'Closing Stock')!.Credit,
        sum(summary, 'ClAmount'),
        roundTo(sum(register, 'InwAmount') - sum(register, 'OutAmount'), 2),
      ]).toEqual([closing, closing, closing]);
      const opening = profit.find((row) => row.DebitDescription === 'Opening Stock')!.Debit;
      expect(sum(summary, 'OpAmount')).toBe(opening);
      expect(sum(summary, 'OutAmount')).toBe(sum(register, 'OutAmount'));
    }
  }
});
