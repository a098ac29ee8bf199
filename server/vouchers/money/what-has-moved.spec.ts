/*
 * Plays out sales, returns, exchanges and payments, then saves an older voucher again, or with
 * other quantities, and compares balances, cash or the party's books with what held before. All
 * tests share one running set-up with its database and cash account. So each makes its own party,
 * and cash is measured as a difference from a reading taken earlier in the same test. Two pieces
 * usually make a bill of 236, 118 each, and most expected sums follow from that.
 */
import { afterAll, expect, onTestFinished, test } from 'vitest';
import { startCourses } from '../../testing/courses.ts';

/* What was paid out, let off or exchanged on its day stays, whatever has become of the bill since. */

const courses = await startCourses();
const { ask, atTheCounter, atTheDesk, booksOf, bounce, cash, customer, database, exchange, goods, noteFor, other } =
  courses;
const { open, owed, pay, save, saveAgain, withPieces, sell, stop, store, trades } = courses;
afterAll(stop);
const { customer: sales } = trades;
type Trade = typeof sales;
/**
 * Takes the highest id as the newest voucher of the party, so it must be asked right after the
 * step that wrote the voucher, before anything else is saved for that party.
 */
const last = (party: number) =>
  Number(database.prepare('SELECT max(VouID) AS id FROM vouchers WHERE AccountID = ?').get(party)!.id);

for (const isFollowed of [true, false])
  test.each([
    [
      'it is paid on account since',
      0,
      async (trade: Trade, party: number, back: () => Promise<number>) => {
        // The goods come back while the bill is wholly unpaid, so no cash goes out. The 300 that
        // follow name no bill, and must not turn the stored return into one that pays out.
        const id = await back();
        await pay(trade, party, 300, { isNamed: false });
        return id;
      },
    ],
    [
      'its cheque has bounced since',
      118,
      async (trade: Trade, party: number, back: () => Promise<number>) => {
        // Here the money comes first: the cheque covers all 236, so one piece brings 118 in cash.
        // That stays paid out even when the bounce makes the bill owed again.
        const cheque = await pay(trade, party, 236, { ChequeNo: '7', isNamed: isFollowed });
        const id = await back();
        await bounce(trade, cheque);
        return id;
      },
    ],
    [
      'a part of the rest is let off since',
      0,
      async (trade: Trade, party: number, back: () => Promise<number>) => {
        const id = await back();
        await pay(trade, party, 100, { Discount: 18, isNamed: isFollowed });
        return id;
      },
    ],
  ])(
    `a remark on a return changes nothing, though %s (bills followed: ${isFollowed})`,
    async (name, paidOut, happens) => {
      for (const [trade, take] of [
        [sales, atTheDesk(1, 'CASH')],
        [sales, atTheCounter(1)],
        [trades.supplier, atTheDesk(1, 'CASH')],
      ] as const) {
        const isBuying = trade === trades.supplier;
        const { Detail, Addresses, GroupID } = store.get('Account', trade.model)!;
        const party = customer(`${name} ${trade.bill} ${take} ${isFollowed}`, {
          IsBillwiseOn: isFollowed,
          ...(isBuying && { Detail, Addresses, GroupID }),
        });
        const bill = await sell(trade, party, { paid: 0 });
        const till = owed(cash);
        // The return is handed over as a callback because each case decides itself whether it
        // comes before or after the payment. The answer is the id of the return, which is saved
        // again below.
        const back = await happens(trade, party, async () => {
          await take(trade, party, bill);
          return last(party);
        });
        // For a supplier the cash runs the other way; the side of the trade turns the sign, so
        // that one expected sum serves sales and purchases.
        expect((till - owed(cash)) * trade.side).toBeCloseTo(paidOut);
        const before = booksOf(party);
        await saveAgain(back);
        expect(booksOf(party)).toEqual(before);
      }
    },
  );

// Two unpaid pieces worth 236 go back for one at the given rate plus 18 percent. At 300 that one
// costs 354: in cash the old debt of 236 stays and 118 is paid, on credit all 354 are owed. At 100
// the debt falls to 118 and nothing is handed out.
test.each([
  ['as much', 200, 'CASH', 236, 0],
  ['more', 300, 'CASH', 236, 118],
  ['more', 300, 'CREDIT', 354, 0],
  ['less', 100, 'CASH', 118, 0],
] as const)(
  'goods that nobody has paid are exchanged for others that cost %s (%d, %s)',
  async (_, Rate, how, debt, paid) => {
    const party = customer(`Swap ${Rate} ${how}`);
    await sell(sales, party, { paid: 0 });
    const till = owed(cash);
    const swap = await exchange(party, 2, 1, Rate, how);
    expect([owed(party), owed(cash) - till]).toEqual([debt, paid]);
    const before = booksOf(party);
    await saveAgain(swap);
    expect(booksOf(party)).toEqual(before);

    // Nobody has ever paid for them: who brings these back gets only what he gave for them.
    await save('Sales Return', party, { goods: [[other, 1]], bill: { BillType: 'CASH' } });
    expect([owed(party), owed(cash) - till]).toEqual([0, 0]);
  },
);

test.each([
  ['one after the other', [[other], [goods]]],
  ['together', [[other, goods]]],
])('an even swap moves nothing, though a part of the price was let off (all comes back %s)', async (how, returns) => {
  const party = customer(`Even swap ${how}`);
  await sell(sales, party, { paid: 0 });
  await pay(sales, party, 200, { Discount: 36 });
  const till = owed(cash);
  const swap = await exchange(party, 1, 1, 100, 'CASH');
  expect([owed(party), owed(cash) - till]).toEqual([0, 0]);
  const before = booksOf(party);
  await saveAgain(swap);
  expect(booksOf(party)).toEqual(before);
  // All that comes back brings what was paid for it.
  for (const back of returns)
    await save('Sales Return', party, { goods: back.map((own) => [own, 1]), bill: { BillType: 'CASH' } });
  // The 236 were settled with 200 in money and 36 let off, so all the goods together bring 200,
  // whether they come on one return or two.
  expect([owed(party), till - owed(cash)]).toEqual([0, 200]);
});

test('a slip in a quantity that is mended again leaves the discount as it was', async () => {
  const party = customer('Slip');
  const bill = await sell(sales, party, { paid: 0 });
  const money = await pay(sales, party, 200, { Discount: 36 });
  // Twenty pieces cost 2360, less 236 settled leaves 2124. At one piece only half the discount
  // counts: 118 - 200 - 18 = -100. Back at two, that half stays gone: 236 - 200 - 18 = 18.
  for (const [pieces, balance] of [
    [20, 2124],
    [2, 0],
    [1, -100],
    [2, 18],
  ]) {
    expect((await ask('SaveVoucher', await withPieces(await open(bill), pieces))).Message).toBe('');
    expect([pieces, owed(party)]).toEqual([pieces, balance]);
    // A remark on the receipt changes nothing of that.
    await saveAgain(money);
  }
});

test('goods and what they were exchanged for come back on one return: nothing is left open', async () => {
  const party = customer('Both back');
  await sell(sales, party, { paid: 0 });
  await exchange(party, 1, 1, 50);
  await save('Sales Return', party, {
    goods: [
      [goods, 1],
      [other, 1],
    ],
  });
  // The total alone could be 0 while one bill stands above zero and another below, so the balance
  // is also checked for each bill referred to.
  const open = database.prepare(
    'SELECT RefVouID, round(sum(Debit - Credit), 2) AS left FROM bills WHERE AccountID = ? GROUP BY 1 HAVING abs(left) > 0.005',
  );
  expect([owed(party), open.all(party)]).toEqual([0, []]);
});

test('two unpaid bills with paise that come back together bring nothing', async () => {
  const party = customer('Paise');
  // Two bills of one piece each, at 85 plus tax, against a single return row of two pieces: the
  // row has to use up both debts exactly.
  for (const Rate of [85, 85]) await save('GST Invoice', party, { goods: [[other, 1, { Rate, IsRateTyped: true }]] });
  const till = owed(cash);
  await save('Sales Return', party, { goods: [[other, 2]], bill: { BillType: 'CASH' } });
  expect([owed(party), owed(cash) - till]).toEqual([0, 0]);
});

test('a remark on a receipt keeps its discount, though its bill was made smaller since', async () => {
  const party = customer('Smaller');
  const bill = await sell(sales, party, { paid: 0 });
  await pay(sales, party, 118);
  const money = await pay(sales, party, 18, { Discount: 100 });
  expect((await ask('SaveVoucher', await withPieces(await open(bill), 1))).Message).toBe('');
  // With half the goods gone, half of the 100 let off goes too. The first receipt alone now covers
  // the bill of 118, yet saving the second again must keep its 50.
  expect(owed(party)).toBe(118 - 118 - 18 - 50);
  const before = booksOf(party);
  await saveAgain(money);
  expect(booksOf(party)).toEqual(before);
});

test('goods that are added to an old return bring their discount, though that came after it', async () => {
  const party = customer('One more');
  const bill = await sell(sales, party, { paid: 0 });
  const till = owed(cash);
  await atTheDesk(1, 'CASH')(sales, party, bill);
  const back = last(party);
  await pay(sales, party, 100, { Discount: 18 });
  // The first piece only lowered the debt. The second was settled with 100 and a discount of 18,
  // so adding it to the old return pays out 100, not 118.
  expect((await ask('SaveVoucher', await withPieces(await open(back), 2))).Message).toBe('');
  expect([owed(party), owed(cash) - till]).toEqual([0, -100]);
});

test('a return of one, two, three pieces and one again ends as it began, though a discount came in between', async () => {
  const party = customer('More and less');
  const bill = await save('GST Invoice', party, { goods: [[goods, 3, { Rate: 100, IsRateTyped: true }]] });
  await atTheDesk(1, 'CREDIT')(sales, party, bill);
  const back = last(party);
  await pay(sales, party, 200, { Discount: 36 });
  // After the first return and the payment the balance is 0. Each further piece is worth 118 less
  // its 18 of discount, so it puts 100 in the party's favour, and taking it off again must undo
  // just that.
  for (const [pieces, balance] of [
    [2, -100],
    [3, -200],
    [2, -100],
    [1, 0],
  ]) {
    expect((await ask('SaveVoucher', await withPieces(await open(back), pieces))).Message).toBe('');
    expect([pieces, owed(party)]).toEqual([pieces, balance]);
  }
});

test.each([
  [true, [2]],
  [true, [1, 1]],
  [false, [2]],
  [false, [1, 1]],
])(
  'what a note let a customer off is not paid out with his goods (bills named: %s, back: %j)',
  async (isNamed, pieces) => {
    const settings = store.get('Setting', 1)!;
    // The settings are shared by all tests here, so the old ones are put back even if this one
    // fails.
    onTestFinished(() => void store.put('Setting', settings));
    store.put('Setting', { ...settings, Company: { ...settings.Company, DisableBillwise: !isNamed } });
    const party = customer(`Scratch ${isNamed} ${pieces}`);
    const bill = await sell(sales, party, { paid: 0 });
    await noteFor(party, 30);
    const money = await pay(sales, party, 206, { isNamed });
    const till = owed(cash);
    let back = 0;
    for (const count of pieces) {
      await atTheDesk(count, 'CASH')(sales, party, bill);
      back += count;
      // The note took 30 off the 236 and 206 were paid, so each piece brings 103, whether the two
      // come back at once or singly.
      expect([owed(party), owed(cash) - till]).toEqual([0, -103 * back]);
    }
    const before = booksOf(party);
    for (const id of [last(party), money]) await saveAgain(id);
    expect(booksOf(party)).toEqual(before);
  },
);
