import { afterAll, expect, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { localTime, today } from '../../basics/time.ts';
import { startTestServer } from '../../testing/server.ts';

const { book, ask, stop } = await startTestServer();
afterAll(stop);
const { database, store } = book;

/** A bill of one bulb at the counter, as the cashier has typed it. */
async function typed(BillType: string, AccountID: number): Promise<Data> {
  const VT = store.find('VoucherType', 'Counter Sale')!;
  const TDTO = {
    VoucherTypeID: VT.VoucherTypeID,
    VouDate: `${today()}T06:00:00.000Z`,
    VouID: 0,
    AccountID,
    SaveKey: '',
  };
  const asked = { ...VVDTO(), VT, TDTO, BMDTO: { BillType }, AMDto: { AccountID }, IsPOSMode: true };
  const state = await ask('GetMaximumVouNo', { VVDTO: asked }, 'cashier');
  const row = { SNo: 1, ProductID: 1 };
  const { BDDTO } = await ask('FillVoucherProductDetails', { BDJSON: [row], VVDTO: state }, 'cashier');
  const fresh = { ...row, ...BDDTO, Qty: 5 };
  const reply = await ask(
    'CalculateAllValues',
    { BDJSON: [fresh], VVDTO: state, StartsFromSpecificColum: 1 },
    'cashier',
  );
  const line = { ...fresh, ...reply.BDDTO };
  Object.assign(state, { BMDTO: { ...state.BMDTO, BillType } });
  state.TDTO.Amount = Math.round(line.NetAmount);
  return { VVDTO: state, BDList: [line] };
}

test.each([
  ['paid on the spot', 'CASH', 'cashier', 103, /^This bill is printed/],
  ['paid on the spot', 'CASH', 'administrator', 103, /^$/],
  ['on credit', 'CREDIT', 'cashier', 103, /^$/],
  ['for "Cash"', 'CREDIT', 'cashier', 1, /^This bill is printed/],
])('a printed bill %s (%s) is changed by a %s', async (how, BillType, who, party, refusal) => {
  const body = await typed(BillType, party);
  body.VVDTO.TDTO.SaveKey = `${how} ${who}`;
  const { Transaction } = await ask('SaveVoucher', body, 'cashier');
  const { VouID } = Transaction;
  expect((await ask('EditVoucher', { VouID }, who)).Message).toBe('');
  // As an attachment it is paper, too.
  await ask('PrintReport', { VouID, ListOfCopies: [], FromMasters: true, TryKey: `${how} ${who}` }, 'cashier');
  expect((await ask('EditVoucher', { VouID }, who)).Message).toMatch(refusal);
  // Nor is it changed in the name of the first save.
  body.VVDTO.TDTO.Remarks = 'Typed on';
  expect((await ask('SaveVoucher', body, who)).Message).toMatch(refusal);
});

test('a printed receipt is deleted by those who may cancel it', async () => {
  const role = store.find('Role', 'Billing Clerk')!;
  const remove = (CanCancel: boolean) => {
    const Screens = [{ ScreenID: idOf('Receipts'), CanView: true, CanPrint: true, CanDelete: true, CanCancel }];
    store.put('Role', { ...role, Screens });
    return ask('DeleteVoucher', { VouID }, 'clerk');
  };
  const { VouID } = database.prepare("SELECT max(VouID) AS VouID FROM vouchers WHERE VoucherType = 'Receipt'").get()!;
  await ask('PrintReport', { VouID, ListOfCopies: [], FromMasters: false });
  expect(await remove(false)).toEqual({ Message: expect.stringMatching(/^This receipt is printed/) });
  expect(await remove(true)).toBe('Voucher Deleted Successfully.');
});

test('a clerk gives a printed invoice no other customer, and nobody makes a quotation of it', async () => {
  const {
    VouID,
    AccountID,
    VoucherTypeID: own,
  } = database
    .prepare("SELECT * FROM vouchers WHERE VoucherType = 'Sale' AND AccountID > 100 ORDER BY VouID DESC LIMIT 1")
    .get()!;
  const change = async (who: string, more: Data) => {
    const { VVDTO: state, VMDTO } = await ask('FillVoucherDetails', { VVDTO: { ...VVDTO(), TDTO: { VouID } } });
    const { BDList } = await ask('EditVoucher', { VouID });
    const opened = { ...state, TDTO: { ...VMDTO.T, ...more }, BMDTO: VMDTO.BM, BMDDTO: VMDTO.BMD };
    return (await ask('SaveVoucher', { VVDTO: opened, BDList }, who)).Message;
  };
  const role = store.find('Role', 'Billing Clerk')!;
  store.put('Role', { ...role, Screens: [{ ScreenID: idOf('Sales'), CanView: true, CanEdit: true }] });
  const quotation = store.find('VoucherType', 'Quotation')!.VoucherTypeID;
  expect(await change('administrator', { VoucherTypeID: quotation })).toMatch(/and stays one/);
  const another = { AccountID: AccountID === 105 ? 103 : 105 };
  database
    .prepare("UPDATE vouchers SET PrintCount = 1, data = json_set(data, '$.BMDTO.BillType', 'CREDIT') WHERE VouID = ?")
    .run(VouID);
  expect(await change('clerk', another)).toMatch(/names its customer/);
  const { VoucherTypeID: _, ...series } = store.get('VoucherType', own)!;
  const { VoucherTypeID } = store.put('VoucherType', { ...series, VoucherName: 'Second' });
  expect(await change('administrator', { VoucherTypeID })).toMatch(/would lose its number/);
  expect(await change('administrator', another)).toBe('');
  store.put('Role', role);
});

test('a clerk does not raise what was paid out', async () => {
  const VT = store.find('VoucherType', 'Payment')!;
  const pay = async (Amount: number, VouID = 0) => {
    const TDTO = {
      VoucherTypeID: VT.VoucherTypeID,
      VouDate: `${today()}T06:00:00`,
      VouID,
      AccountID: 201,
      ContraID: 1,
      Amount,
    };
    return ask('SaveVoucher', { VVDTO: { ...VVDTO(), VT, TDTO } }, 'clerk');
  };
  const role = store.find('Role', 'Billing Clerk')!;
  const Screens = [{ ScreenID: idOf('Payments'), CanView: true, CanAdd: true, CanEdit: true }];
  store.put('Role', { ...role, Screens });
  const { VouID } = (await pay(1000)).Transaction;
  expect((await pay(9000, VouID)).Message).toMatch(/^1,000.00 was paid/);
  expect((await pay(900, VouID)).Message).toBe('');
  store.put('Role', role);
});

test('a save is finished within ten minutes; later the bill that is stored has to be opened', async () => {
  const body = await typed('CASH', 103);
  body.VVDTO.TDTO.SaveKey = 'late';
  const { Transaction } = await ask('SaveVoucher', body, 'cashier');
  const stored = (minutes: number) =>
    database
      .prepare('UPDATE vouchers SET LogTime = ? WHERE VouID = ?')
      .run(localTime(new Date(Date.now() - minutes * 60_000)), Transaction.VouID);
  const typeOn = async (Remarks: string) => {
    body.VVDTO.TDTO.Remarks = Remarks;
    return (await ask('SaveVoucher', body, 'cashier')).Message;
  };
  stored(9);
  expect(await typeOn('soon')).toBe('');
  stored(11);
  expect(await typeOn('late')).toContain(`Sale ${Transaction.QueryVouNo}`);
});
