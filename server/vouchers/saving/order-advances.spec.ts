import { afterAll, expect, test, vi } from 'vitest';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { daysBetween, later, today } from '../../basics/time.ts';
import { startTestServer } from '../../testing/server.ts';

// All days of an advance lie in one year.
vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-30T12:00:00+05:30') });
const { book, ask, stop } = await startTestServer();
afterAll(stop);
const { database, store } = book;
const [cash, bank, customer] = [1, 9, 103];
const mode = (ModeOfPaymentName: string, ModeOfPaymentType: string, AccountID: number): number =>
  store.put('ModeOfPayment', { ModeOfPaymentName, ModeOfPaymentType, AccountID }).ModeOfPaymentID;
const [byCash, byCard, byCheque, onCredit] = [
  mode('Till', 'Cash', cash),
  mode('Terminal', 'Card', bank),
  mode('Cheques', 'Cheque', bank),
  mode('On Account', 'Credit', 0),
];

const VT = store.find('VoucherType', 'Sales Order')!;
let seller = 0;
async function save(
  paid: [mode: number, Amount: number][],
  Advance: number,
  VouID = 0,
  who = 'administrator',
  daysAgo = 0,
): Promise<Data> {
  const TDTO = {
    VoucherTypeID: VT.VoucherTypeID,
    VouDate: `${later(today(), -daysAgo)}T06:00:00.000Z`,
    VouID,
    AccountID: customer,
    SalesPersonUserID: seller,
  };
  const state = await ask('GetMaximumVouNo', { VVDTO: { ...VVDTO(), VT, TDTO, AMDto: { AccountID: customer } } });
  expect(state.LblAdvanceVisible).toBe(true);
  const row = { SNo: 1, ProductID: 1, Qty: 10 };
  const { BDDTO } = await ask('FillVoucherProductDetails', { BDJSON: JSON.stringify([row]), VVDTO: state });
  const BMDDTO = { ...state.BMDDTO, Advance };
  const ListOfBMPDTO = paid.map(([ModeOfPaymentID, Amount]) => ({ ModeOfPaymentID, Amount }));
  state.TDTO.Amount = Math.round(BDDTO.NetAmount);
  return ask('SaveVoucher', { VVDTO: { ...state, BMDDTO }, BDList: [{ ...row, ...BDDTO }], ListOfBMPDTO }, who);
}
/** The same, entered on its own day, some days ago. */
async function savedEarlier(daysAgo: number, paid: [mode: number, Amount: number][], Advance: number): Promise<number> {
  const { VouID } = (await save(paid, Advance, 0, 'administrator', daysAgo)).Transaction;
  database.prepare("UPDATE vouchers SET LogTime = VouDate || 'T12:00:00' WHERE ? IN (VouID, SourceVouID)").run(VouID);
  return VouID;
}
const balance = (account: number) =>
  Number(database.prepare('SELECT sum(Debit - Credit) AS sum FROM postings WHERE AccountID = ?').get(account)!.sum);
const balances = () => [cash, bank, customer].map(balance);
const begun = balances();
const moved = () => balances().map((now, index) => Math.round((now - begun[index]) * 100) / 100);

test('an advance stands on the account of the sales person who took it, where the business says so', async () => {
  const settings = store.get('Setting', 1)!;
  store.put('Setting', { ...settings, Company: { ...settings.Company, PostAdvanceAmountInSalesPersonAccount: true } });
  expect((await save([], 500)).Message).toBe('Choose the sales person who took the advance.');
  seller = 2;
  expect((await save([], 500)).Message).toMatch(/has no account for the advance/);
  const { AccountID } = store.put('Account', { AccountName: 'Arun Selvam, advances', GroupID: 18 });
  store.put('User', { ...store.get('User', seller), AccountID });
  const { VouID } = (await save([], 500)).Transaction;
  expect([balance(AccountID), ...moved()]).toEqual([500, 0, 0, -500]);
  expect(await ask('DeleteVoucher', { VouID })).toBe('Voucher Deleted Successfully.');
  store.put('Setting', settings);
  seller = 0;
});

test('an advance on an order is money at once, changes with the order, and stays when that is cancelled', async () => {
  expect((await save([[byCash, 400]], 500)).Message).toBe('The payments do not add up to the advance.');
  expect((await save([[onCredit, 500]], 500)).Message).toBe('An advance is money. It cannot be paid by "On Account".');
  expect(moved()).toEqual([0, 0, 0]);

  const order = await save(
    [
      [byCash, 300],
      [byCard, 200],
    ],
    500,
  );
  expect(order.Message).toBe('');
  expect(moved()).toEqual([300, 200, -500]);
  const { VouID } = order.Transaction;
  const receipts = () => database.prepare('SELECT VouID, FullNo FROM vouchers WHERE SourceVouID = ?').all(VouID);
  const [first] = receipts();
  expect((await ask('DeleteVoucher', { VouID: first.VouID })).Message).toMatch(/belongs to Sales Order \d+\. Delete/);

  expect((await save([[byCash, 250]], 250, VouID)).Message).toBe('');
  expect(moved()).toEqual([250, 0, -250]);
  expect(receipts()).toEqual([first]);

  expect(await ask('CancelVoucher', { VouID })).toBe('');
  expect(moved()).toEqual([250, 0, -250]);
  expect(await ask('DeleteVoucher', { VouID: first.VouID })).toBe('Voucher Deleted Successfully.');

  const another = (await save([[byCard, 80]], 80)).Transaction;
  expect(await ask('DeleteVoucher', { VouID: another.VouID })).toBe('Voucher Deleted Successfully.');
  expect(moved()).toEqual([0, 0, 0]);
  expect(
    database.prepare('SELECT count(*) AS count FROM bills WHERE RefVouID NOT IN (SELECT VouID FROM vouchers)').get(),
  ).toEqual({ count: 0 });
});

/** What the receipts of an order say: how many days ago money came, how, and how much. */
const receiptsOf = (order: number) =>
  database
    .prepare(
      `SELECT VouDate, Amount, data ->> '$.TDTO.ModeOfPaymentID' AS mode FROM vouchers WHERE SourceVouID = ? ORDER BY VouID`,
    )
    .all(order)
    .map(({ VouDate, Amount, mode }) => [daysBetween(String(VouDate), today()), mode, Amount]);

test('money that comes later has a receipt of its day, and that of the first day stays', async () => {
  const VouID = await savedEarlier(6, [[byCash, 1000]], 1000);
  const courses: [paid: [mode: number, Amount: number][], receipts: number[][]][] = [
    [
      [[byCash, 3000]],
      [
        [6, byCash, 1000],
        [0, byCash, 2000],
      ],
    ],
    // A slip, and more by another way.
    [
      [
        [byCash, 2500],
        [byCard, 500],
      ],
      [
        [6, byCash, 1000],
        [0, byCash, 1500],
        [0, byCard, 500],
      ],
    ],
    [
      [
        [byCash, 800],
        [byCard, 500],
      ],
      [
        [6, byCash, 800],
        [0, byCard, 500],
      ],
    ],
    [[[byCash, 800]], [[6, byCash, 800]]],
    // What was taken for cash had come by card, and now there is more.
    [
      [[byCard, 1000]],
      [
        [6, byCard, 800],
        [0, byCard, 200],
      ],
    ],
  ];
  for (const [paid, receipts] of courses) {
    const Advance = paid.reduce((total, [, Amount]) => total + Amount, 0);
    expect((await save(paid, Advance, VouID, 'administrator', 6)).Message).toBe('');
    expect(receiptsOf(VouID)).toEqual(receipts);
  }
  expect(await ask('DeleteVoucher', { VouID })).toBe('Voucher Deleted Successfully.');
  expect(moved()).toEqual([0, 0, 0]);

  // An order that gets another day has its money on that, and the rest where it was.
  const other = await savedEarlier(6, [[byCash, 1000]], 1000);
  for (const [Amount, daysAgo] of [
    [1500, 6],
    [1500, 5],
  ])
    expect((await save([[byCash, Amount]], Amount, other, 'administrator', daysAgo)).Message).toBe('');
  expect(receiptsOf(other)).toEqual([
    [5, byCash, 1000],
    [0, byCash, 500],
  ]);
  await ask('DeleteVoucher', { VouID: other });
});

test('who enters the order of yesterday today, and mistypes its advance, corrects it on its own day', async () => {
  const { VouID } = (await save([[byCash, 500]], 500, 0, 'administrator', 1)).Transaction;
  await save([[byCash, 5000]], 5000, VouID, 'administrator', 1);
  expect(receiptsOf(VouID)).toEqual([[1, byCash, 5000]]);
  // A part of it had come by card, and was forgotten.
  const paid: [mode: number, Amount: number][] = [
    [byCash, 3000],
    [byCard, 2000],
  ];
  await save(paid, 5000, VouID, 'administrator', 1);
  expect(receiptsOf(VouID)).toEqual([
    [1, byCash, 3000],
    [1, byCard, 2000],
  ]);
  // What comes in the afternoon is no slip of the morning.
  vi.setSystemTime(new Date('2026-12-30T16:00:00+05:30'));
  await save([[byCash, 3500], paid[1]], 5500, VouID, 'administrator', 1);
  // All that comes on one day by one way to pay has one receipt.
  vi.setSystemTime(new Date('2026-12-30T18:00:00+05:30'));
  await save([[byCash, 3800], paid[1]], 5800, VouID, 'administrator', 1);
  expect(receiptsOf(VouID)).toEqual([
    [1, byCash, 3000],
    [1, byCard, 2000],
    [0, byCash, 800],
  ]);
  await ask('DeleteVoucher', { VouID });
});

test('one of two cheques in advance comes back', async () => {
  const VouID = await savedEarlier(6, [[byCheque, 1000]], 1000);
  await save([[byCheque, 3000]], 3000, VouID, 'administrator', 6);
  const first = database.prepare('SELECT min(VouID) AS id FROM vouchers WHERE SourceVouID = ?').get(VouID)!.id;
  expect((await ask('ReturnCheque', { VouID: first, VouDate: today() })).Message).toBe('');
  const { VMDTO } = await ask('FillVoucherDetails', { VVDTO: { TDTO: { VouID } } });
  expect([VMDTO.BMD.Advance, VMDTO.BMPList]).toMatchObject([2000, [{ Amount: 2000 }]]);
  expect((await save([[byCheque, 2000]], 2000, VouID, 'administrator', 6)).Message).toBe('');
  expect(receiptsOf(VouID)).toEqual([[0, byCheque, 2000]]);
});

test('an advance that was printed is lowered by those who may cancel its order', async () => {
  const { VouID } = (await save([[byCash, 500]], 500, 0, 'clerk')).Transaction;
  expect((await save([[byCash, 400]], 400, VouID, 'clerk')).Message).toBe('');
  await ask('PrintReport', { VouID, ListOfCopies: [], FromMasters: false }, 'clerk');
  expect((await save([[byCash, 40]], 40, VouID, 'clerk')).Message).toMatch(
    /^This Sales Order is printed with its advance/,
  );
  expect((await save([[byCash, 450]], 450, VouID, 'clerk')).Message).toBe('');
  expect((await save([[byCash, 40]], 40, VouID)).Message).toBe('');
});

test('whose role names the series of orders alone takes an advance with them', async () => {
  const role = store.get('Role', store.find('User', 'Arun Selvam')!.RoleID)!;
  store.put('Role', { ...role, VoucherTypeIDs: String(VT.VoucherTypeID) });
  const { Message, Transaction } = await save([[byCash, 300]], 300, 0, 'clerk');
  store.put('Role', role);
  expect(Message).toBe('');
  expect(await ask('DeleteVoucher', { VouID: Transaction.VouID })).toBe('Voucher Deleted Successfully.');
});
