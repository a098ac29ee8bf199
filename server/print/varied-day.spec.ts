import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import type { BillType } from '../../src/app/core/constants/vocabulary.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { idOf as screenID } from '../../src/app/core/constants/screens.ts';
import { later, today } from '../basics/time.ts';
import { add } from '../reports/shared/request.ts';
import { adjustWith, type Typed } from '../testing/clerk.ts';
import { textOf } from '../testing/pages.ts';
import { startReader } from '../testing/reader.ts';

/*
 * One day at a shop, on which everybody pays in a way of his own. Whoever counts the till in the evening has to find in each
 * list, and on each paper, what lies there.
 */

const { ask, data, goOn, one, run, save, store, stop, type } = await startReader();
afterAll(stop);

const idOf = (name: string): number => store.find('ModeOfPayment', name)!.ModeOfPaymentID;
const rows = (ways: Data): Data[] =>
  Object.entries(ways).map(([name, Amount]) => ({ ModeOfPaymentID: idOf(name), Amount }));
const goods: Typed['goods'] = [[1, 10]];
const buyer = (): number =>
  store.put('Account', { ...store.get('Account', 104), AccountID: 0, AccountName: `Buyer ${Math.random()}` }).AccountID;

async function stored(body: Data, ways: Data = {}): Promise<number> {
  const { Message, Transaction } = await ask('SaveVoucher', { ...body, ListOfBMPDTO: rows(ways) });
  expect(Message).toBe('');
  return Transaction.VouID;
}
const sell = async (series: string, party: number, BillType: BillType, ways?: Data): Promise<number> =>
  stored(await type(series, party, { goods, bill: { BillType } }), ways);

/** The bill of an order for which something was paid in advance. */
async function sellOrdered(series: string, advance: number, BillType: BillType, ways?: Data): Promise<number> {
  const order = await type('Sales Order', buyer(), { goods, details: { Advance: advance } });
  const { VVDTO: state, VMDTO, BDList, number } = await goOn(await stored(order, { Cash: advance }), series);
  const TDTO = { ...VMDTO.T, VouID: 0, VouNo: number, VoucherTypeID: state.VT.VoucherTypeID, Amount: 850 };
  return stored({ VVDTO: { ...state, TDTO, BMDTO: { BillType } }, BDList }, ways);
}

async function sellAndCollect(): Promise<number> {
  const party = buyer();
  const VouID = await sell('GST Invoice', party, 'CREDIT');
  const receipt = await type('Receipt', party, { header: { ContraID: 1, Amount: 850 } });
  await stored({ ...receipt, ListOfOutstandingsDTO: await adjustWith(ask)(party, -850, 'Receipt') });
  return VouID;
}

async function exchange(): Promise<number> {
  const settings = store.get('Setting', 1)!;
  const { AccountID: ExchangeAccountID } = store.put('Account', { AccountName: 'Exchange', GroupID: 25 });
  const Company = { ...settings.Company, ExchangeAccountID, MaintainSalesReturnWithExchangeAccount: true };
  store.put('Setting', { ...settings, Company });
  const VouID = await save('Sales Return', buyer(), { goods: [[1, 1]], bill: { BillType: 'CASH' } });
  store.put('Setting', settings);
  return VouID;
}

/** Brings one piece of an earlier bill, which is not paid yet, back over the counter, and takes so many others along. */
async function bringBackUnpaid(others: number): Promise<number> {
  const agreed = { Rate: 100, IsRateTyped: true };
  const header = { VouDate: `${later(today(), -1)}T06:00:00.000Z` };
  const party = store.put('Account', { AccountName: `Buyer ${Math.random()}`, GroupID: 22, IsBillwiseOn: true });
  const unpaid = await save('GST Invoice', party.AccountID, {
    header,
    goods: [[1, 2, agreed]],
    bill: { BillType: 'CREDIT' },
  });
  const RefBillingID = one(`SELECT BillingID FROM items WHERE VouID = ${unpaid}`);
  const taken: Typed['goods'] = others ? [[1, others, agreed]] : [];
  const back = { ...agreed, IsReturn: true, RefBillingID };
  return stored(await type('Counter Sale', party.AccountID, { goods: [[1, -1, back], ...taken] }));
}

/** What happens, how it is paid, and what the paper says of it. */
const day: [what: string, () => Promise<number>, ways: Data, paper: RegExp][] = [
  ['in cash', () => sell('GST Invoice', buyer(), 'CASH'), { Cash: 850 }, /Paid in cash/],
  ['by card', () => sell('GST Invoice', buyer(), 'OTHERS', { Card: 850 }), { Card: 850 }, /Paid by Card/],
  [
    'in two ways',
    () => sell('Counter Sale', buyer(), 'OTHERS', { Cash: 100, UPI: 750 }),
    { Cash: 100, UPI: 750 },
    /Paid by (Cash 100.00, UPI 750.00|UPI 750.00, Cash 100.00)/,
  ],
  [
    'with a deposit',
    () => sellOrdered('GST Invoice', 300, 'CASH'),
    { Advance: 300, Cash: 550 },
    /Paid by advance 300.00, Cash 550.00 .* Advance 300.00, paid in cash 550.00/,
  ],
  [
    'with a deposit at the counter',
    () => sellOrdered('Counter Sale', 300, 'CASH', { UPI: 550 }),
    { Advance: 300, UPI: 550 },
    /Paid by advance 300.00, UPI 550.00/,
  ],
  ['wholly by a deposit', () => sellOrdered('GST Invoice', 850, 'CASH'), { Advance: 850 }, /Paid by advance /],
  ['on credit', () => sell('GST Invoice', buyer(), 'CREDIT'), { Credit: 850 }, /Due \d\d/],
  ['later', sellAndCollect, { Credit: 850 }, /Due \d\d/],
  ['for "Cash" at the desk', () => sell('GST Invoice', 1, 'CREDIT'), { Cash: 850 }, /Paid in cash/],
  ['at the counter', () => sell('Counter Sale', 0, 'CASH'), { Cash: 850 }, /Paid in cash/],
  ['by telephone', () => sell('Counter Sale', 0, 'CASH', { UPI: 850 }), { UPI: 850 }, /Paid by UPI/],
  [
    'back in cash',
    () => save('Sales Return', buyer(), { goods: [[1, 1]], bill: { BillType: 'CASH' } }),
    { Cash: -85 },
    /Given back in cash/,
  ],
  ['by what he owes less', () => bringBackUnpaid(0), { Credit: -118 }, /Credited to the account 118.00/],
  ['for more than he brings back', () => bringBackUnpaid(2), { Cash: 118 }, /Paid in cash/],
  ['in exchange', exchange, { 'Credit Note': -85 }, /Kept as credit for an exchange/],
];

/** What a register says in the columns that have the names of modes of payment, all of its rows together. */
async function columnsOf(RegisterType: string): Promise<Data> {
  const asked = { FromDate: today(), ToDate: today(), ShowIncludeReturns: true, RegisterType };
  const { ReportData, RDTO } = await ask('report', { ScreenID: screenID('SalesRegister'), RptDTO: asked });
  const columns = Array.from({ length: 20 }, (_, n) => [RDTO[`Pivot${n + 1}Caption`], `Pivot${n + 1}`]);
  return Object.fromEntries(
    [['Advance', 'Advance'], ...columns.filter(([caption]) => caption)].map(([caption, field]) => [
      caption,
      add(ReportData, field),
    ]),
  );
}
const till = () => one('SELECT coalesce(sum(Debit - Credit), 0) FROM postings WHERE AccountID = 1');

/** By what each figure has grown on this day. */
const since = (before: Data, now: Data): Data =>
  Object.fromEntries(
    Object.entries(now).flatMap(([name, sum]) =>
      sum === (before[name] ?? 0) ? [] : [[name, sum - (before[name] ?? 0)]],
    ),
  );

const bills = new Map<string, number>();
const registers = ['Daily Payment Summary', 'Columnar (Tender Summary)'];
const begun = { till: till(), registers: await Promise.all(registers.map(columnsOf)) };
for (const [what, happens] of day) bills.set(what, await happens());

const paidBy = (name: string) => day.filter(([, , ways]) => name in ways);
const total = (name: string) => paidBy(name).reduce((sum, [, , ways]) => sum + ways[name], 0);

test('the summary of a day and that of the bills tell what the till got', async () => {
  const expected = Object.fromEntries(
    day.flatMap(([, , ways]) => Object.keys(ways)).map((name) => [name, total(name)]),
  );
  for (const [index, register] of registers.entries())
    expect(since(begun.registers[index]!, await columnsOf(register)), register).toEqual(expected);
  // Besides its bills the till got what was paid in advance, and later.
  expect(till() - begun.till).toBe(total('Cash') + 300 + 300 + 850 + 850);
  const ledger = await run('Ledger', { AccountIDs: '1', FromDate: today(), Vouchers: 'Trading Vouchers Only' });
  const own = ledger.filter(({ VouID }) => [...bills.values()].includes(VouID));
  expect(add(own, 'Debit') - add(own, 'Credit')).toBe(total('Cash'));
});

test.each(['Cash', 'Card', 'UPI', 'Credit'])(
  'who looks for bills that were paid by %s finds them all',
  async (name) => {
    const asked = { FromDate: today(), ShowIncludeReturns: true, ShowAdjustment: true };
    const found = await run('SalesRegister', { ...asked, ModeOfPaymentIDs: String(idOf(name)) });
    const own = found.filter(({ VouID }) => [...bills.values()].includes(VouID));
    expect(own.map(({ VouID }) => VouID).sort()).toEqual(
      paidBy(name)
        .map(([what]) => bills.get(what))
        .sort(),
    );
    for (const { VouID, AmountReceived } of own) {
      const [, , ways] = day.find(([what]) => bills.get(what) === VouID)!;
      const money = ['Cash', 'Card', 'UPI'].reduce((sum, way) => sum + (ways[way] ?? 0), 0);
      expect(AmountReceived).toBe(money);
    }
  },
);

test.each(day)('the paper of who pays %s says so', async (what, _, __, told) => {
  const name = await ask('PrintReport', { VouID: bills.get(what), VTPID: 1, ListOfCopies: ['Original'] });
  expect((await textOf(join(data, 'files', name))).join()).toMatch(told);
});
