import { afterAll, expect, onTestFinished, test } from 'vitest';
import type { Screen } from '../../../src/app/core/constants/screens.ts';
import { roundedBefore } from '../../../src/app/core/left-to-pay.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { later, today } from '../../basics/time.ts';
import { adjustWith, type Typed } from '../../testing/clerk.ts';
import { startReader } from '../../testing/reader.ts';
import { sum } from '../record/sums-of-rows.ts';

const { ask, bill, goOn, open, openBills, owed, run, save, store, type, stop } = await startReader();
afterAll(stop);

/*
 * Two pieces at 118 are bought on credit and paid in some way. Then they come back, or their bill goes. Whatever happened, all who ask
 * what is still open are told what the party owes in the end; and nobody gets more than he has paid.
 */

const [cash, bank] = [1, 9];
const day = later(today(), -20);
const adjust = adjustWith(ask);

interface Trade {
  bill: string;
  money: 'Receipt' | 'Payment';
  returns: string;
  /** Above zero where the party owes the business. */
  side: 1 | -1;
  model: number;
}
const trades: Record<'customer' | 'supplier', Trade> = {
  customer: { bill: 'GST Invoice', money: 'Receipt', returns: 'Sales Return', side: 1, model: 104 },
  supplier: { bill: 'Purchase', money: 'Payment', returns: 'Purchase Return', side: -1, model: 201 },
};

const goods = (() => {
  const product = {
    ...store.get('Product', 1),
    ProductID: 0,
    ProductName: 'Kettle',
    AliasName: 'KETTLE',
    GSTClassID: 4,
  };
  return store.put('Product', product).ProductID;
})();
const { AMSetup } = store.get('Setting', 1)!;
store.put('Setting', { ...store.get('Setting', 1), AMSetup: { ...AMSetup, CreditDaysExceed: 'Alert' } });
const header = { VouDate: `${day}T06:00:00.000Z` };

const customer = (AccountName: string, more: Data = {}): number =>
  store.put('Account', { AccountName, GroupID: 22, IsBillwiseOn: true, Detail: { CreditDays: 5 }, ...more }).AccountID;

/** Pays something, for bills that are named or for none. */
async function pay({ money, side }: Trade, party: number, Amount: number, more: Data = {}): Promise<number> {
  const { Discount = 0, isNamed = true, ...own } = more;
  // Without bills to name it is let off as a whole.
  const whole = isNamed ? {} : { Discount };
  const body = await type(money, party, { header: { ...header, ContraID: bank, Amount, ...whole, ...own } });
  const [bill] = isNamed ? await adjust(party, -side * (Amount + Discount), money) : [];
  const settled = bill && { ...bill, Amount: -side * Amount, Discount };
  const reply = await ask('SaveVoucher', { ...body, ListOfOutstandingsDTO: settled ? [settled] : [] });
  expect(reply.Message).toBe('');
  return reply.Transaction.VouID;
}

interface Course {
  paid: number;
  off?: number;
  /** It was paid with the order of a customer. */
  isAdvance?: true;
  pay?: (trade: Trade, party: number) => Promise<unknown>;
}

/** How a bill of 236 was paid, what that has brought, and which part of the price was let off. */
const courses: Record<string, Course> = {
  'not paid': { paid: 0 },
  'paid in parts': {
    paid: 150,
    pay: async (trade, party) => {
      for (const amount of [50, 100]) await pay(trade, party, amount);
    },
  },
  paid: { paid: 236, pay: (trade, party) => pay(trade, party, 236) },
  'paid with a discount': { paid: 200, off: 36 / 236, pay: (trade, party) => pay(trade, party, 200, { Discount: 36 }) },
  'paid on account': { paid: 236, pay: (trade, party) => pay(trade, party, 236, { isNamed: false }) },
  'partly paid on account': { paid: 100, pay: (trade, party) => pay(trade, party, 100, { isNamed: false }) },
  'paid in part with the order': { paid: 100, isAdvance: true },
  'paid by a cheque that came back': {
    paid: 0,
    async pay(trade, party) {
      const VouID = await pay(trade, party, 200, { Discount: 36, ChequeNo: '7' });
      if (trade.side > 0) expect((await ask('ReturnCheque', { VouID, VouDate: day })).Message).toBe('');
      else await ask('DeleteVoucher', { VouID });
    },
  },
};

/** The rows of a voucher with another quantity, and the voucher that comes to them. */
async function withPieces({ VVDTO, BDList }: Data, Qty: number): Promise<Data> {
  const row = { ...BDList[0], Qty };
  const { BDDTO } = await ask('CalculateAllValues', { BDJSON: [row], VVDTO });
  const rows = [{ ...row, ...BDDTO }];
  const Amount = Math.round(BDDTO.NetAmount - roundedBefore(VVDTO.Deposits, rows));
  return { VVDTO: { ...VVDTO, TDTO: { ...VVDTO.TDTO, Amount } }, BDList: rows };
}

/** How so many pieces of a bill come back, or it changes; `isPaidOut` where the party takes his money. */
interface Way {
  kept: number;
  isPaidOut?: true;
  isAtCounter?: true;
  take: (trade: Trade, party: number, bill: number) => Promise<unknown>;
}
const atTheDesk =
  (pieces: number, BillType: 'CREDIT' | 'CASH'): Way['take'] =>
  ({ returns }, party) =>
    save(returns, party, { goods: [[goods, pieces]], bill: { BillType } });
const atTheCounter =
  (pieces: number, TxtProductCodeText = 'KETTLE'): Way['take'] =>
  async (_, party) => {
    const { VVDTO } = await type('Counter Sale', party, {});
    const state = { ...VVDTO, CmbTypeText: 'RETURN', TxtProductCodeText };
    const scanned = await ask('POSSelectProduct', { VVDTO: state, BDListJSON: [], BatchInwardJSON: [] });
    const back = { VVDTO: scanned.VVDTO, BDList: scanned.BDCombo };
    const { Message } = await ask('SaveVoucher', await withPieces(back, -pieces));
    expect(Message).toBe('');
  };
const ways: Record<string, Way> = {
  'nothing comes back': { kept: 2, take: async () => undefined },
  'one comes back at the desk': { kept: 1, take: atTheDesk(1, 'CREDIT') },
  'all come back at the desk': { kept: 0, take: atTheDesk(2, 'CREDIT') },
  'one comes back at the desk, in cash': { kept: 1, isPaidOut: true, take: atTheDesk(1, 'CASH') },
  'all come back at the desk, in cash': { kept: 0, isPaidOut: true, take: atTheDesk(2, 'CASH') },
  'one after the other comes back at the desk, in cash': {
    kept: 0,
    isPaidOut: true,
    async take(...bill) {
      await atTheDesk(1, 'CASH')(...bill);
      await atTheDesk(1, 'CASH')(...bill);
    },
  },
  'one comes back at the counter': { kept: 1, isPaidOut: true, isAtCounter: true, take: atTheCounter(1) },
  'all come back at the counter': { kept: 0, isPaidOut: true, isAtCounter: true, take: atTheCounter(2) },
  'the bill is cancelled': {
    kept: 0,
    take: async (_, __, VouID) => expect(await ask('CancelVoucher', { VouID })).toBe(''),
  },
  'the bill becomes smaller': {
    kept: 1,
    take: async (_, __, VouID) =>
      expect((await ask('SaveVoucher', await withPieces(await open(VouID), 1))).Message).toBe(''),
  },
};

const offered = async (party: number, TxtAmountEditValue: number): Promise<number> => {
  const AVDTO = { AccountID: party, TxtAmountEditValue, VType: 'Receipt', LedgerSNo: '1' };
  const { OutstandingCombo } = await ask('GetOutstandingAdjustmentList', { AVDTO, VouID: 0 });
  return sum(OutstandingCombo, 'Balance');
};
const reported = async (screen: Screen, party: number): Promise<number> =>
  sum(await run(screen, { SelectedAccountNames: String(party), AccountIDs: String(party) }), 'Balance');

const sold = [[goods, 2, { Rate: 100, IsRateTyped: true }]] as Typed['goods'];

/** Two pieces for 236, ordered before where an advance is to pay for them. */
async function sell(trade: Trade, party: number, { isAdvance, paid }: Course): Promise<number> {
  if (!isAdvance) return save(trade.bill, party, { header, goods: sold });
  const order = await type('Sales Order', party, { header, goods: sold, details: { Advance: paid } });
  const ListOfBMPDTO = [{ ModeOfPaymentID: store.find('ModeOfPayment', 'Cash')!.ModeOfPaymentID, Amount: paid }];
  const ordered = await ask('SaveVoucher', { ...order, ListOfBMPDTO });
  const source = await goOn(ordered.Transaction.VouID, trade.bill);
  const { Message, Transaction } = await bill({ ...source, VMDTO: { T: { ...source.VMDTO.T, ...header } } }, 2);
  expect(Message).toBe('');
  return Transaction.VouID;
}

for (const [who, trade] of Object.entries(trades))
  test.each(Object.entries(ways).filter(([, { isAtCounter }]) => trade.side > 0 || !isAtCounter))(
    `what is open for a ${who} is one answer: %s`,
    async (_, { kept, isPaidOut, take }) => {
      for (const [course, own] of Object.entries(courses)) {
        const { paid, off = 0, isAdvance, pay: payIt } = own;
        if (isAdvance && trade.side < 0) continue;
        const named = { AccountID: 0, AccountName: `${who} ${course} ${_}`, IsBillwiseOn: true };
        const model = store.get('Account', trade.model)!;
        const Detail = trade.side > 0 ? { CreditDays: 5 } : model.Detail;
        const party = store.put('Account', { ...model, ...named, Detail }).AccountID;
        const bought = await sell(trade, party, own);
        await payIt?.(trade, party);
        const till = owed(cash);
        await take(trade, party, bought);
        const worth = kept * 118 * (1 - off);
        const refund = isPaidOut ? Math.max(0, paid - worth) : 0;
        const balance = worth - paid + refund;
        const debt = Math.max(0, balance);
        const found = {
          refund: (till - owed(cash)) * trade.side,
          ledger: owed(party) * trade.side,
          bills: openBills(party) * trade.side,
          list: await reported(trade.side > 0 ? 'BillsReceivable' : 'BillsPayable', party),
          offered: ((await offered(party, -1)) + (await offered(party, 1))) * trade.side,
          ...(trade.side > 0 && {
            reminder: await reported('PaymentReminder', party),
            late: /Credit days/.test((await type('GST Invoice', party, {})).VVDTO.HText),
          }),
        };
        expect.soft(found, course).toEqual({
          refund: expect.closeTo(refund, 1),
          ledger: expect.closeTo(balance, 1),
          bills: expect.closeTo(balance, 1),
          list: expect.closeTo(balance, 1),
          offered: expect.closeTo(balance, 1),
          ...(trade.side > 0 && { reminder: expect.closeTo(debt, 1), late: debt > 0.01 }),
        });
      }
    },
  );

test('a cheque comes back after the goods that it had paid: their part of the bill is not owed', async () => {
  const trade = trades.customer;
  const party = customer('Late cheque');
  await sell(trade, party, { paid: 0 });
  const VouID = await pay(trade, party, 200, { Discount: 36, ChequeNo: '8' });
  await ways['one comes back at the desk'].take(trade, party, 0);
  expect([owed(party), await reported('BillsReceivable', party)]).toEqual([-100, -100]);
  expect((await ask('ReturnCheque', { VouID, VouDate: day })).Message).toBe('');
  expect([owed(party), await offered(party, -1), await offered(party, 1)]).toEqual([118, 118, 0]);
});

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

test('interest runs until money came, though its bill was named later', async () => {
  const party = customer('Named later', { Detail: {} });
  const trade = trades.customer;
  await sell(trade, party, { paid: 0 });
  const late = { VouDate: `${later(day, 1)}T06:00:00.000Z`, isNamed: false };
  const receipt = await pay(trade, party, 236, late);
  const { VVDTO } = await type('Reference Adjustment', party, {});
  const ListOfOutstandingsDTO = await adjust(party, -236, 'Reference Adjustment');
  expect((await ask('SaveVoucher', { VVDTO, ListOfOutstandingsDTO })).Message).toBe('');
  expect(receipt && owed(party)).toBe(0);
  const rows = await run('InterestCalculation', { AccountIDs: String(party), FromDate: day, SearchValue: 18 });
  expect(rows).toMatchObject([{ Amount: 236, Days: 1, ClearedDate: expect.stringContaining(later(day, 1)) }]);
  const [collected] = await run('CollectionRegister', { AccountIDs: String(party), FromDate: day });
  expect(collected).toMatchObject({ AmountReceived: 236, Days: 1 });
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
