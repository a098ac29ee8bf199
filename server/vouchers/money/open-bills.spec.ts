import { afterAll, expect, onTestFinished, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { later } from '../../basics/time.ts';
import type { Typed } from '../../testing/clerk.ts';
import { startCourses } from '../../testing/courses.ts';
import { sum } from '../record/sums-of-rows.ts';

/*
 * Whatever happened to a bill and its goods, all who ask what is still open are told what the party owes in the end; and nobody gets
 * more than he has paid.
 */

const {
  ask,
  open,
  one,
  openBills,
  owed,
  run,
  save,
  store,
  type,
  stop,
  cash,
  day,
  trades,
  unfollowed,
  goods,
  other,
  sold,
  customer,
  pay,
  courses,
  atTheCounter,
  ways,
  offered,
  reported,
  sell,
  adjust,
  bounce,
  database,
  isGoodAfterAll,
  withPieces,
} = await startCourses();
afterAll(stop);

for (const [who, trade] of [...Object.entries(trades), ...unfollowed])
  test.each(Object.entries(ways).filter(([, { isAtCounter }]) => trade.side > 0 || !isAtCounter))(
    `what is open for a ${who} is one answer: %s`,
    async (_, { kept, isPaidOut, changesBill, take }) => {
      const isFollowed = !trade.isUnfollowed;
      const settings = store.get('Setting', 1)!;
      onTestFinished(() => void store.put('Setting', settings));
      store.put('Setting', { ...settings, Company: { ...settings.Company, DisableBillwise: !isFollowed } });
      for (const [course, own] of Object.entries(courses)) {
        const { paid, off = 0, isOfCustomer, keepsBill, pay: payIt, then } = own;
        if ((isOfCustomer && trade.side < 0) || (keepsBill && changesBill)) continue;
        const named = { AccountID: 0, AccountName: `${who} ${course} ${_}`, IsBillwiseOn: isFollowed };
        const model = store.get('Account', trade.model)!;
        const Detail = trade.side > 0 ? { CreditDays: 5 } : model.Detail;
        const party = store.put('Account', { ...model, ...named, Detail }).AccountID;
        const bought = await sell(trade, party, own);
        const money = await payIt?.(trade, party);
        const till = owed(cash);
        await take(trade, party, bought);
        const refund = isPaidOut ? Math.max(0, paid - kept * 118 * (1 - off)) : 0;
        await then?.happens(trade, Number(money));
        const inTheEnd = then ?? { paid, off };
        const balance = kept * 118 * (1 - (inTheEnd.off ?? 0)) - inTheEnd.paid + refund;
        const debt = Math.max(0, balance);
        const found = {
          refund: (till - owed(cash)) * trade.side,
          ledger: owed(party) * trade.side,
          ...(isFollowed && {
            bills: openBills(party) * trade.side,
            list: await reported(trade.side > 0 ? 'BillsReceivable' : 'BillsPayable', party),
            offered: ((await offered(party, -1)) + (await offered(party, 1))) * trade.side,
          }),
          ...(isFollowed &&
            trade.side > 0 && {
              reminder: await reported('PaymentReminder', party),
              over: (await run('CreditLimitExceededCustomers', { AccountIDs: String(party) })).length,
              late: /Credit days/.test((await type('GST Invoice', party, {})).VVDTO.HText),
            }),
        };
        expect.soft(found, course).toEqual({
          refund: expect.closeTo(refund, 1),
          ledger: expect.closeTo(balance, 1),
          ...(isFollowed && {
            bills: expect.closeTo(balance, 1),
            list: expect.closeTo(balance, 1),
            offered: expect.closeTo(balance, 1),
          }),
          ...(isFollowed &&
            trade.side > 0 && {
              reminder: expect.closeTo(debt, 1),
              over: Number(debt > 0.01),
              late: debt > 0.01,
            }),
        });
      }
    },
  );

test.each([0, 10, 50])(
  'a discount by bill becomes %d for the whole: its bill takes away no more than that',
  async (Discount) => {
    const party = customer(`Whole ${Discount}`);
    const VouID = await sell(trades.customer, party, { paid: 0 });
    const money = await pay(trades.customer, party, 200, { Discount: 36 });
    const settings = store.get('Setting', 1)!;
    onTestFinished(() => void store.put('Setting', settings));
    store.put('Setting', { ...settings, Company: { ...settings.Company, DisableBillwise: true } });
    const { VVDTO, references } = await open(money);
    VVDTO.TDTO.Discount = Discount;
    expect((await ask('SaveVoucher', { VVDTO, ListOfOutstandingsDTO: references })).Message).toBe('');
    expect([owed(party), openBills(party)]).toEqual([36 - Discount, 36 - Discount]);

    await ask('CancelVoucher', { VouID });
    expect([owed(party), openBills(party)]).toEqual([-200, -200]);
    expect(one(`SELECT total(Debit - Credit) FROM postings WHERE VouID = ${money}`)).toBe(0);
  },
);

test.each([
  [36, 0, 10],
  [5, 0, 36],
  [10, 10, 10],
  [10, 0, 10],
])('bills with %d and %d off go, and one was paid %d too much: books stay even', async (first, second, Excess) => {
  const party = customer(`Too much ${first} ${second} ${Excess}`);
  const bills = [await sell(trades.customer, party, { paid: 0 }), await sell(trades.customer, party, { paid: 0 })];
  const [paid, other] = await adjust(party, -472, 'Receipt');
  const { VVDTO } = await type('Receipt', party, { header: { VouDate: day, ContraID: 9, Amount: 400 } });
  const ListOfOutstandingsDTO = [
    { ...paid, Amount: -200, Discount: first },
    { ...other, Amount: -200, Discount: second, Excess },
  ];
  const { Message, Transaction } = await ask('SaveVoucher', { VVDTO, ListOfOutstandingsDTO });
  expect([Message, owed(party)]).toEqual(['', 72 - first - second + Excess]);
  const uneven = () => one(`SELECT round(total(Debit - Credit), 2) FROM postings WHERE VouID = ${Transaction.VouID}`);
  for (const [index, VouID] of bills.entries()) {
    await ask('CancelVoucher', { VouID });
    expect([uneven(), openBills(party)]).toEqual([0, owed(party)]);
    expect(owed(party)).toBe(index ? Excess - 400 : Excess - second - 164);
  }
});

test('a cheque comes back after the goods that it had paid: their part of the bill is not owed', async () => {
  const trade = trades.customer;
  const party = customer('Late cheque');
  await sell(trade, party, { paid: 0 });
  const VouID = await pay(trade, party, 200, { Discount: 36, ChequeNo: '8' });
  await ways['one comes back at the desk'].take(trade, party, 0);
  expect([owed(party), await reported('BillsReceivable', party)]).toEqual([-100, -100]);
  expect((await ask('ReturnCheque', { VouID, VouDate: day })).Message).toBe('');
  expect([owed(party), await offered(party, -1), await offered(party, 1)]).toEqual([118, 118, 0]);

  // It was another one's cheque: these goods take their part of its discount along again, as if nothing had been.
  const entry = one("SELECT max(VouID) FROM vouchers WHERE data ->> '$.TDTO.IsChequeReturn'");
  await ask('DeleteVoucher', { VouID: entry });
  expect([owed(party), await offered(party, -1), await offered(party, 1)]).toEqual([-100, 0, -100]);
  await ways['one comes back at the desk'].take(trade, party, 0);
  expect([owed(party), openBills(party)]).toEqual([-200, -200]);
});

test.each([true, false])(
  'who brings back the goods of an older bill, too, gets no money for a cheque that came back (followed: %s)',
  async (isNamed) => {
    const party = customer(`Brings all ${isNamed}`, { IsBillwiseOn: isNamed });
    const { customer: trade } = trades;
    await sell(trade, party, { paid: 0 });
    const newer = await sell(trade, party, { paid: 0 });
    const cheque = await pay(trade, party, 236, { ChequeNo: '8', isNamed });
    await pay(trade, party, 236, { isNamed });
    const till = owed(cash);
    // Goods come back from the newest bill first.
    await ways['all come back at the desk, in cash'].take(trade, party, newer);
    expect(till - owed(cash)).toBe(236);
    await bounce(trade, cheque);
    await ways['all come back at the desk, in cash'].take(trade, party, 0);
    expect([owed(party), till - owed(cash)]).toEqual([0, 236]);
  },
);

test.each([true, false])(
  'an older bill takes back goods that were sold later, and nobody gets money for them (followed: %s)',
  async (IsBillwiseOn) => {
    const party = customer(`Added later ${IsBillwiseOn}`, { IsBillwiseOn });
    const irons = [[other, 2, { Rate: 100, IsRateTyped: true }]] as typeof sold;
    const older = await open(await save('Counter Sale', party, { goods: irons, bill: { BillType: 'CREDIT' } }));
    const newer = await sell(trades.customer, party, { paid: 0 });
    const RefBillingID = one(`SELECT BillingID FROM items WHERE VouID = ${newer}`);
    const row = { ...(await open(newer)).BDList[0], SNo: 2, BillingID: 0, RefBillingID, IsReturn: true };
    const { BDList } = await withPieces({ ...older, BDList: [row] }, -1);
    older.VVDTO.TDTO.Amount -= 118;
    expect((await ask('SaveVoucher', { ...older, BDList: [...older.BDList, ...BDList] })).Message).toBe('');
    expect(owed(party)).toBe(354);
    const till = owed(cash);
    await save('Sales Return', party, { goods: [[other, 2]], bill: { BillType: 'CASH' } });
    await ways['one comes back at the desk, in cash'].take(trades.customer, party, 0);
    expect([owed(party), till - owed(cash)]).toEqual([0, 0]);
  },
);

test('less came back of two unpaid bills than somebody had typed: the right one is open again', async () => {
  const party = customer('Fewer came back');
  const irons = await save('GST Invoice', party, { goods: [[other, 5, { Rate: 100, IsRateTyped: true }]] });
  const kettles = await sell(trades.customer, party, { paid: 0 });
  const slip = {
    goods: [
      [other, 5],
      [goods, 2],
    ] as Typed['goods'],
  };
  const back = await open(await save('Sales Return', party, slip));
  const [first, second] = back.BDList;
  const { BDList, VVDTO } = await withPieces({ ...back, BDList: [first] }, 3);
  VVDTO.TDTO.Amount += second.NetAmount;
  expect((await ask('SaveVoucher', { VVDTO, BDList: [...BDList, second] })).Message).toBe('');
  const left = database.prepare('SELECT round(sum(Debit - Credit), 2) AS open FROM bills WHERE RefVouID = ?');
  expect([irons, kettles].map((bill) => left.get(bill)!.open)).toEqual([236, 0]);
  const till = owed(cash);
  await save('Sales Return', party, { goods: [[other, 2]], bill: { BillType: 'CASH' } });
  expect([owed(party), owed(cash) - till]).toEqual([0, 0]);
});

test('a discount in rupees goes whole with goods that were billed in dollars', async () => {
  const { CurrencyID } = store.put('Currency', { CurrencyName: 'US Dollar', CurrencySymbol: '$', DefaultRate: 80 });
  const party = customer('Pays in dollars');
  const header = { CurrencyID, ForexRate: 80 };
  await save('GST Invoice', party, { header, goods: sold });
  await pay(trades.customer, party, 18_380, { Discount: 500 });
  expect(owed(party)).toBe(0);
  await save('Sales Return', party, { header, goods: [[goods, 2]] });
  expect([owed(party), openBills(party)]).toEqual([-18_380, -18_380]);
});

test('goods that came back are corrected while their cheque is returned, and it is good after all', async () => {
  const party = customer('Corrected meanwhile');
  await sell(trades.customer, party, { paid: 0 });
  const cheque = await pay(trades.customer, party, 200, { Discount: 36, ChequeNo: '8' });
  await ways['one comes back at the desk'].take(trades.customer, party, 0);
  await bounce(trades.customer, cheque);
  const back = one(`SELECT max(VouID) FROM vouchers WHERE AccountID = ${party} AND VoucherType = 'Sale Return'`);
  expect((await ask('SaveVoucher', await withPieces(await open(back), 2))).Message).toBe('');
  await isGoodAfterAll(cheque);
  expect([owed(party), openBills(party)]).toEqual([-200, -200]);
});

test.each([
  ['the first', [0]],
  ['the second', [1]],
  ['both', [0, 1]],
])('two cheques paid a bill, each with a discount, and goods came back: %s had not bounced', async (which, wrong) => {
  const party = customer(`Two cheques ${which}`);
  await sell(trades.customer, party, { paid: 0 });
  const cheques: number[] = [];
  for (const ChequeNo of ['8', '9']) cheques.push(await pay(trades.customer, party, 100, { Discount: 18, ChequeNo }));
  await ways['one comes back at the desk'].take(trades.customer, party, 0);
  expect(owed(party)).toBe(-100);
  for (const index of wrong) await bounce(trades.customer, cheques[index]);
  // He keeps one piece, and has paid 100. Its share of the other discount is his.
  expect(owed(party)).toBe(wrong.length > 1 ? 118 : 9);
  for (const index of wrong) {
    const entry = one(`SELECT max(VouID) FROM vouchers WHERE data ->> '$.TDTO.ReferenceVouID' = ${cheques[index]}`);
    await ask('DeleteVoucher', { VouID: entry });
  }
  expect([owed(party), openBills(party)]).toEqual([-100, -100]);
});

test('a cheque is good after all, and its bill was cancelled meanwhile: its discount is no money', async () => {
  const party = customer('Cancelled meanwhile');
  const VouID = await sell(trades.customer, party, { paid: 0 });
  const cheque = await pay(trades.customer, party, 200, { Discount: 36, ChequeNo: '8' });
  await bounce(trades.customer, cheque);
  expect(await ask('CancelVoucher', { VouID })).toBe('');
  await isGoodAfterAll(cheque);
  expect([owed(party), openBills(party)]).toEqual([-200, -200]);
});

test('a cheque on account that is good after all pays again what it had paid', async () => {
  const party = customer('Journal');
  const cheque = await pay(trades.customer, party, 100, { ChequeNo: '8', isNamed: false });
  const LedgerList = [
    { SNo: 1, DrCr: 'Dr', AccountID: party, Debit: 100 },
    { SNo: 2, DrCr: 'Cr', AccountID: cash, Credit: 100 },
  ];
  const journal = await type('Journal', 0, { header: { Amount: 100 } });
  const ListOfOutstandingsDTO = [{ RefType: 'AR', LedgerSNo: '1', RefVouID: cheque, Amount: 100 }];
  expect((await ask('SaveVoucher', { ...journal, LedgerList, ListOfOutstandingsDTO })).Message).toBe('');
  const left = () => [offered(party, 1), offered(party, -1)];
  expect(await Promise.all(left())).toEqual([0, 0]);
  await bounce(trades.customer, cheque);
  await isGoodAfterAll(cheque);
  expect(await Promise.all(left())).toEqual([0, 0]);
});

for (const [how, isFollowed, isWhole] of [
  ['bill by bill', true, false],
  ['with whole discounts', false, true],
  ['with whole discounts, though bills are followed', true, true],
] as const)
  test.each<[what: string, second: number, more: Data, pieces: number, credit: number]>([
    ['in money', 236, {}, 0, 236],
    ['in money that came before', 236, { VouDate: `${later(day, -3)}T06:00:00.000Z` }, 0, 236],
    ['with a discount, too', 200, { Discount: 36 }, 0, 200],
    // The piece that he keeps has a share of the first discount: of 36 for its own bill, or for both.
    ['with a discount, too, and three pieces come back', 200, { Discount: 36 }, 3, isWhole ? 527 : 536],
    ['in part, with a discount', 100, { Discount: 18 }, 0, 100],
  ])(
    `a cheque is good after all, and its bill was paid again %s: the price is the agreed one, and all else is money; ${how}`,
    async (what, second, more, pieces, credit) => {
      const settings = store.get('Setting', 1)!;
      onTestFinished(() => void store.put('Setting', settings));
      store.put('Setting', { ...settings, Company: { ...settings.Company, DisableBillwise: isWhole } });
      const [trade, party] = [trades.customer, customer(`Twice ${what} ${how}`, { IsBillwiseOn: isFollowed })];
      const bills = [await sell(trade, party, { paid: 0 }), await sell(trade, party, { paid: 0 })];
      // One cheque pays both bills.
      const [first, other] = isWhole ? [] : await adjust(party, -472, 'Receipt');
      const whole = isWhole && { Discount: 36 };
      const { VVDTO } = await type('Receipt', party, {
        header: { VouDate: day, ContraID: 9, Amount: 436, ChequeNo: '9', ...whole },
      });
      const ListOfOutstandingsDTO = isWhole ? [] : [{ ...first, Amount: -200, Discount: 36 }, other];
      const { Message, Transaction } = await ask('SaveVoucher', { VVDTO, ListOfOutstandingsDTO });
      expect([Message, owed(party)]).toEqual(['', 0]);
      await bounce(trade, Transaction.VouID);
      const again = await pay(trade, party, second, { ...more, isNamed: !isWhole });
      if (pieces) await save('Sales Return', party, { goods: [[goods, pieces]] });
      await isGoodAfterAll(Transaction.VouID);
      expect(owed(party)).toBe(-credit);
      const logged = database.prepare('SELECT Remarks FROM actions WHERE VouID = ? AND Remarks LIKE ?');
      expect(logged.all(again, 'discount%')).toHaveLength(more.Discount ? 1 : 0);
      if (isFollowed) expect(openBills(party)).toBe(-credit);
      if (isWhole) return;
      expect(one(`SELECT sum(Credit) FROM bills WHERE VouID = ${Transaction.VouID} AND RefVouID = ${bills[0]}`)).toBe(
        236,
      );
    },
  );

test.each([true, false])(
  'a bill of which one piece came back is paid with what is left, followed: %s',
  async (isFollowed) => {
    const party = customer(`Pays ${isFollowed}`, { IsBillwiseOn: isFollowed });
    const bought = await sell(trades.customer, party, { paid: 0 });
    await ways['one comes back at the desk'].take(trades.customer, party, 0);
    const till = owed(cash);
    for (const BillType of ['CASH', 'CASH']) {
      const { VVDTO, BDList } = await open(bought);
      VVDTO.BMDTO.BillType = BillType;
      expect((await ask('SaveVoucher', { VVDTO, BDList })).Message).toBe('');
      expect([owed(cash) - till, owed(party)]).toEqual([118, 0]);
    }
  },
);

test.each(['at the desk', 'at the counter'])(
  'small goods that come back one by one %s bring no more than they have cost',
  async (where) => {
    for (const party of [0, customer(`Pencils ${where}`)]) {
      const pencil = store.put('Product', {
        ...store.get('Product', goods),
        ProductID: 0,
        AliasName: `Pencil ${where} ${party}`,
      });
      const rate = { Rate: 2.2034, IsRateTyped: true };
      await save('Counter Sale', party, { goods: [[pencil.ProductID, 10, rate]], bill: { BillType: 'CASH' } });
      const till = owed(cash);
      for (let piece = 1; piece <= 10; piece++)
        if (where === 'at the desk')
          await save('Sales Return', party || cash, { goods: [[pencil.ProductID, 1]], bill: { BillType: 'CASH' } });
        else await atTheCounter(1, `Pencil ${where} ${party}`)(trades.customer, party, 0);
      expect(till - owed(cash)).toBe(26);
    }
  },
);

test.each<[course: string, way: string, received: number, open: number]>([
  ['not paid', 'all come back at the counter', 0, 0],
  ['not paid', 'one comes back at the desk', 0, 118],
  ['paid with a discount', 'nothing comes back', 200, 0],
  ['paid with a discount', 'all come back at the counter', 200, 0],
  ['paid in parts', 'one comes back at the desk', 150, 0],
  ['paid in part with the order', 'one comes back at the counter', 100, 18],
  ['paid by a cheque that came back', 'nothing comes back', 0, 236],
])('what was collected is money: %s, and %s', async (course, way, received, left) => {
  const party = customer(`Collected ${course} ${way}`);
  const bought = await sell(trades.customer, party, courses[course]);
  await courses[course].pay?.(trades.customer, party);
  await ways[way].take(trades.customer, party, bought);
  for (const screen of ['CollectionBook', 'CollectionRegister'] as const) {
    const rows = await run(screen, { AccountIDs: String(party), SelectedAccountNames: String(party), FromDate: day });
    expect(['Amount', 'AmountReceived', 'Balance'].map((field) => sum(rows, field))).toEqual([236, received, left]);
  }
});

test.each([
  ['later', 3],
  ['on an earlier day', 0],
])('interest runs until money came, though its bill was named %s', async (when, named) => {
  const party = customer(`Named ${when}`, { Detail: {} });
  const trade = trades.customer;
  await sell(trade, party, { paid: 0 });
  const late = { VouDate: `${later(day, 1)}T06:00:00.000Z`, isNamed: false };
  const receipt = await pay(trade, party, 236, late);
  const { VVDTO } = await type('Reference Adjustment', party, {});
  VVDTO.TDTO.VouDate = `${later(day, named)}T06:00:00.000Z`;
  const ListOfOutstandingsDTO = await adjust(party, -236, 'Reference Adjustment');
  expect((await ask('SaveVoucher', { VVDTO, ListOfOutstandingsDTO })).Message).toBe('');
  expect(receipt && owed(party)).toBe(0);
  const rows = await run('InterestCalculation', { AccountIDs: String(party), FromDate: day, SearchValue: 18 });
  expect(rows).toMatchObject([{ Amount: 236, Days: 1, ClearedDate: expect.stringContaining(later(day, 1)) }]);
  // The collection register counts it by the same day.
  for (const [until, AmountReceived] of [
    [0, 0],
    [2, 236],
    [3, 236],
  ]) {
    const asked = { AccountIDs: String(party), FromDate: day, ToDate: later(day, until) };
    expect(await run('CollectionRegister', asked)).toMatchObject([{ AmountReceived, Balance: 236 - AmountReceived }]);
    expect(await run('CollectionBook', asked)).toMatchObject([{ OD: 0 }]);
  }
});

test.each([true, false])(
  'a discount on a whole receipt is paid out by nobody either, bills followed: %s',
  async (isFollowed) => {
    const settings = store.get('Setting', 1)!;
    onTestFinished(() => void store.put('Setting', settings));
    store.put('Setting', { ...settings, Company: { ...settings.Company, DisableBillwise: true } });
    for (const [way, refund] of [
      ['one comes back at the desk, in cash', 100],
      ['all come back at the counter', 200],
    ] as const) {
      const party = customer(`Whole ${way} ${isFollowed}`, { IsBillwiseOn: isFollowed });
      await sell(trades.customer, party, { paid: 0 });
      await pay(trades.customer, party, 200, { Discount: 36, isNamed: false });
      expect(owed(party)).toBe(0);
      const till = owed(cash);
      await ways[way].take(trades.customer, party, 0);
      expect([till - owed(cash), owed(party)]).toEqual([refund, 0]);
    }
  },
);

test('what came back of a bill that was left owing at the counter is not paid there afterwards', async () => {
  const party = customer('Pays at the counter');
  const [Cash, Credit] = ['Cash', 'Credit'].map((name) => store.find('ModeOfPayment', name)!.ModeOfPaymentID);
  const by = (...parts: [mode: number, amount: number][]) => ({
    ListOfBMPDTO: parts.map(([ModeOfPaymentID, Amount]) => ({ ModeOfPaymentID, Amount })),
  });
  const { Transaction } = await ask('SaveVoucher', {
    ...(await type('Counter Sale', party, { goods: sold })),
    ...by([Credit, 236]),
  });
  await atTheCounter(1)(trades.customer, party, 0);
  const change = async (...parts: [mode: number, amount: number][]) => {
    const { VVDTO, BDList } = await open(Transaction.VouID);
    return (await ask('SaveVoucher', { VVDTO, BDList, ...by(...parts) })).Message;
  };
  expect(await change([Cash, 236])).toMatch(/^Only 118.00 of this bill is still owed/);
  expect([await change([Cash, 118], [Credit, 118]), owed(party)]).toEqual(['', 0]);
});
