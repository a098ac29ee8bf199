import { afterAll, expect, test } from 'vitest';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { today } from '../../basics/time.ts';
import { startTestServer } from '../../testing/server.ts';

const { book, ask, stop } = await startTestServer();
afterAll(stop);
const { database, store } = book;
const [cash, bank, customer] = [1, 9, 103];
const mode = (ModeOfPaymentName: string, ModeOfPaymentType: string, AccountID: number): number =>
  store.put('ModeOfPayment', { ModeOfPaymentName, ModeOfPaymentType, AccountID }).ModeOfPaymentID;
const [byCash, byCard, later] = [
  mode('Till', 'Cash', cash),
  mode('Terminal', 'Card', bank),
  mode('On Account', 'Credit', 0),
];

const VT = store.find('VoucherType', 'Sales Order')!;
let seller = 0;
async function save(
  paid: [mode: number, Amount: number][],
  Advance: number,
  VouID = 0,
  who = 'administrator',
): Promise<Data> {
  const TDTO = {
    VoucherTypeID: VT.VoucherTypeID,
    VouDate: `${today()}T06:00:00.000Z`,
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
  expect((await save([[later, 500]], 500)).Message).toBe('An advance is money. It cannot be paid by "On Account".');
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
