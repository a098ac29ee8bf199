import { afterAll, expect, test } from 'vitest';
import { leftOfAdvance, leftToPay } from '../../../src/app/core/left-to-pay.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { today } from '../../basics/time.ts';
import { adjustWith, startClerk } from '../../testing/clerk.ts';
import { paidInAdvance } from './advances.ts';
import { howPaid } from './how-paid.ts';

const { ask, bill, database, goOn, one, open, owed, save, store, type, stop } = await startClerk();
afterAll(stop);
const [cash, upi, notes, credit] = ['Cash', 'UPI', 'Credit Note', 'Credit'].map(
  (name) => store.find('ModeOfPayment', name)!.ModeOfPaymentID,
);
const till = () => one('SELECT coalesce(sum(Debit - Credit), 0) FROM postings WHERE AccountID = 1');

/** An order of ten regulators for which 300 are paid in advance. */
async function order(series: string, party: number, mode = cash): Promise<number> {
  const typed = await type(series, party, { goods: [[2, 10]], bill: { BillType: 'CREDIT', AmountReceived: 300 } });
  typed.VVDTO.BMDDTO.Advance = 300;
  const { Message, Transaction } = await ask('SaveVoucher', {
    ...typed,
    ListOfBMPDTO: [{ ModeOfPaymentID: mode, Amount: 300 }],
  });
  expect(Message).toBe('');
  return Transaction.VouID;
}

test.each([
  ['Job Card', 'whose bills are followed', true],
  ['Sales Order', 'whose bills are not', false],
])('what a %s has taken in advance from somebody %s is not paid a second time', async (series, _, IsBillwiseOn) => {
  const own = { AccountID: 0, AccountName: series, IsBillwiseOn };
  const party = store.put('Account', { ...store.get('Account', 104), ...own }).AccountID;
  const before = till();
  const { VVDTO: state, VMDTO, BDList, number } = await goOn(await order(series, party), 'Counter Sale');
  // The counter has ways of its own to take money.
  expect([VMDTO.BM.BillType, VMDTO.BM.AmountReceived]).toEqual([state.VTLoc.DefaultBillType, 0]);
  const Amount = Math.round(BDList.reduce((sum: number, row: Data) => sum + row.NetAmount, 0));
  expect(leftToPay(Amount, state.Deposits, BDList)).toBe(Amount - 300);
  expect(leftToPay(Amount, state.Deposits, [])).toBe(Amount);
  // A bill of 100 would leave 200 of it on the account. One of other goods takes nothing from there, and says nothing of it.
  const leaves = (amount: number, rows: Data[]) => leftOfAdvance(amount, state.Deposits, rows);
  expect([leaves(Amount, BDList), leaves(100, BDList), leaves(100, [])]).toEqual([0, 200, 0]);

  const TDTO = { ...VMDTO.T, VouID: 0, VouNo: number, VoucherTypeID: state.VT.VoucherTypeID, Amount };
  const pay = (paid: number) =>
    ask('SaveVoucher', {
      VVDTO: { ...state, IsPOSMode: true, TDTO, BMDTO: VMDTO.BM },
      BDList,
      ListOfBMPDTO: [{ ModeOfPaymentID: upi, Amount: paid }],
    });
  expect((await pay(Amount)).Message).toBe('The payments do not add up to the amount.');
  const { Message, Transaction } = await pay(Amount - 300);
  expect([Message, till() - before, owed(party)]).toEqual(['', 300, 0]);

  // Whoever opens the bill again finds it paid.
  const opened = await ask('FillVoucherDetails', { VVDTO: { TDTO: { VouID: Transaction.VouID } } });
  const { BDList: items, BMPList } = opened.VMDTO;
  expect(leftToPay(Amount, opened.VVDTO.Deposits, items)).toBe(BMPList[0].Amount);
});

test('money in advance pays the bill of its goods once, and is a credit note for any other', async () => {
  const own = { AccountID: 0, AccountName: 'Paid once', IsBillwiseOn: true };
  const party = store.put('Account', { ...store.get('Account', 104), ...own }).AccountID;
  const { VVDTO: state, VMDTO, BDList, number } = await goOn(await order('Sales Order', party), 'GST Invoice');
  const others = await type('GST Invoice', party, { goods: [[2, 10]], bill: { BillType: 'OTHERS' } });
  const offered = async (rows: Data[]) => {
    const AVDTO = { AccountID: party, LedgerSNo: '1', VType: 'Sale', TxtAmountEditValue: 500 };
    return (await ask('GetOutstandingAdjustmentList', { AVDTO, VouID: 0, BDList: rows })).OutstandingCombo;
  };
  expect(await offered(BDList)).toEqual([]);
  const [{ RefID: RefVouID }] = await offered(others.BDList);

  const ListOfOutstandingsDTO = [{ RefType: 'AR', RefVouID, Amount: 300 }];
  const pay = (body: Data, byCash: number) => {
    const ListOfBMPDTO = [
      { ModeOfPaymentID: notes, Amount: 300 },
      { ModeOfPaymentID: cash, Amount: byCash },
    ];
    return ask('SaveVoucher', { ...body, ListOfOutstandingsDTO, ListOfBMPDTO });
  };
  const { Amount } = others.VVDTO.TDTO;
  const TDTO = { ...VMDTO.T, VouID: 0, VouNo: number, VoucherTypeID: state.VT.VoucherTypeID, Amount };
  const ordered = { VVDTO: { ...state, TDTO, BMDTO: { ...VMDTO.BM, BillType: 'OTHERS' } }, BDList };
  expect((await pay(ordered, Amount - 600)).Message).toMatch(/^The chosen credit notes pay 0\.00, not 300\.00/);
  expect([(await pay(others, Amount - 300)).Message, owed(party)]).toEqual(['', 0]);
});

test('a bill that was paid before anybody wrote down the advance can be corrected: that paid a part of it', async () => {
  const own = { AccountID: 0, AccountName: 'Written down later', IsBillwiseOn: true };
  const party = store.put('Account', { ...store.get('Account', 104), ...own }).AccountID;
  const VouID = await save('Sales Order', party, { goods: [[2, 10]] });
  const invoice = (await bill(await goOn(VouID, 'GST Invoice'), 10)).Transaction.VouID;
  const pay = async (id: number, ListOfBMPDTO: Data[], ListOfOutstandingsDTO: Data[] = [], Advance = 0) => {
    const { VVDTO: state, BDList } = await open(id);
    state.BMDTO.BillType = 'OTHERS';
    state.BMDDTO.Advance = Advance;
    const left = leftToPay(state.TDTO.Amount, state.Deposits, BDList);
    const { Message } = await ask('SaveVoucher', { VVDTO: state, BDList, ListOfBMPDTO, ListOfOutstandingsDTO });
    return [Message, left];
  };
  const Amount = one(`SELECT Amount FROM vouchers WHERE VouID = ${invoice}`);
  expect(await pay(invoice, [{ ModeOfPaymentID: cash, Amount }])).toEqual(['', Amount]);
  expect((await pay(VouID, [{ ModeOfPaymentID: cash, Amount: 300 }], [], 300))[0]).toBe('');
  const RefVouID = one(`SELECT VouID FROM vouchers WHERE SourceVouID = ${VouID}`);
  const byNote = [
    { ModeOfPaymentID: notes, Amount: 300 },
    { ModeOfPaymentID: cash, Amount: Amount - 300 },
  ];
  // The bill takes nothing of it by itself, as all was paid.
  expect(await pay(invoice, byNote, [{ RefType: 'AR', RefVouID, Amount: 300 }])).toEqual(['', Amount]);
  expect(owed(party)).toBe(0);
});

test.each([
  ['nothing', 0, []],
  ['what stays owed, under its name,', 50, [{ RefNo: 'Rest', open: 50 }]],
])('%s is left of a bill that an advance, a credit note and cash have paid', async (what, owes, left) => {
  const own = { AccountID: 0, AccountName: `Left is ${what}`, IsBillwiseOn: true };
  const party = store.put('Account', { ...store.get('Account', 104), ...own }).AccountID;
  const { VVDTO: state, VMDTO, BDList, number } = await goOn(await order('Sales Order', party), 'GST Invoice');
  await save('Receipt', party, { header: { ContraID: 1, Amount: 100 } });
  const Amount = Math.round(BDList.reduce((sum: number, row: Data) => sum + row.NetAmount, 0));
  const AVDTO = {
    AccountID: party,
    LedgerSNo: '1',
    VType: 'Sale',
    TxtAmountEditValue: Amount - 300,
    TxtRefNameText: 'Rest',
  };
  const { OutstandingCombo } = await ask('GetOutstandingAdjustmentList', { AVDTO, VouID: 0, BDList });
  const chosen = OutstandingCombo.map((row: Data) => ({ ...row, AdjustedAmount: 100 }));
  const { OutstandingCombo: ListOfOutstandingsDTO } = await ask('SaveAdjustmentDetails', {
    AVDTO,
    OutstandingListJSON: JSON.stringify(chosen),
  });
  const TDTO = { ...VMDTO.T, VouID: 0, VouNo: number, VoucherTypeID: state.VT.VoucherTypeID, Amount };
  const ListOfBMPDTO = [
    { ModeOfPaymentID: notes, Amount: 100 },
    { ModeOfPaymentID: credit, Amount: owes },
    { ModeOfPaymentID: cash, Amount: Amount - 400 - owes },
  ];
  const VVDTO = { ...state, TDTO, BMDTO: { ...VMDTO.BM, BillType: 'OTHERS' } };
  expect((await ask('SaveVoucher', { VVDTO, BDList, ListOfOutstandingsDTO, ListOfBMPDTO })).Message).toBe('');
  const rests = database.prepare(
    'SELECT RefNo, round(sum(Debit - Credit), 2) AS open FROM bills WHERE AccountID = ? GROUP BY RefVouID HAVING open',
  );
  expect([owed(party), rests.all(party)]).toEqual([owes, left]);
});

test('a bill stays paid when its advance came otherwise than somebody had written, and takes what came later', async () => {
  const own = { AccountID: 0, AccountName: 'Paid otherwise', IsBillwiseOn: true };
  const party = store.put('Account', { ...store.get('Account', 104), ...own }).AccountID;
  const VouID = await order('Sales Order', party);
  const invoice = (await bill(await goOn(VouID, 'GST Invoice'), 10)).Transaction.VouID;
  const worth = one(`SELECT Amount FROM vouchers WHERE VouID = ${invoice}`);
  const left = () => one(`SELECT sum(Debit - Credit) FROM bills WHERE RefVouID = ${invoice}`);
  expect(left()).toBe(worth - 300);

  const pay = async (byCash: number, byPhone: number, who?: string) => {
    const { VVDTO: state, BDList } = await open(VouID);
    state.BMDDTO.Advance = byCash + byPhone;
    const ListOfBMPDTO = [
      { ModeOfPaymentID: cash, Amount: byCash },
      { ModeOfPaymentID: upi, Amount: byPhone },
    ];
    return (await ask('SaveVoucher', { VVDTO: state, BDList, ListOfBMPDTO }, who)).Message;
  };
  for (const [byCash, byPhone] of [
    [100, 200],
    [0, 300],
    [200, 250],
  ]) {
    expect(await pay(byCash, byPhone)).toBe('');
    expect([left(), owed(party)]).toEqual([worth - byCash - byPhone, worth - byCash - byPhone]);
  }
  // Whoever could make it less would keep the rest, and the customer owe it.
  expect(await pay(200, 0, 'clerk')).toMatch(
    /^450\.00 of this advance has paid for Sale \d+\. Somebody who may cancel/,
  );
});

test('an advance that paid another bill of its customer is not taken from that without a word', async () => {
  const own = { AccountID: 0, AccountName: 'Paid another', IsBillwiseOn: true };
  const party = store.put('Account', { ...store.get('Account', 104), ...own }).AccountID;
  const VouID = await order('Sales Order', party);
  await save('GST Invoice', party, { goods: [[2, 10]] });
  const adjustment = await type('Reference Adjustment', party, {});
  const money = -adjustment.VVDTO.TDTO.Amount;
  const ListOfOutstandingsDTO = await adjustWith(ask)(party, money, 'Reference Adjustment');
  expect((await ask('SaveVoucher', { ...adjustment, ListOfOutstandingsDTO })).Message).toBe('');
  const taken = /^300\.00 of this advance has paid for Reference Adjustment .* owed again/;
  expect((await ask('DeleteVoucher', { VouID })).Message).toMatch(taken);
  const { VVDTO: state, BDList } = await open(VouID);
  state.TDTO.AccountID = state.AMDto.AccountID = 103;
  const ListOfBMPDTO = [{ ModeOfPaymentID: cash, Amount: 300 }];
  expect((await ask('SaveVoucher', { VVDTO: state, BDList, ListOfBMPDTO })).Message).toMatch(taken);
});

test('money in advance has a customer: the till would lack it until his order is billed', async () => {
  const typed = await type('Sales Order', 1, { goods: [[2, 10]] });
  typed.VVDTO.BMDDTO.Advance = 300;
  for (const ModeOfPaymentID of [cash, upi])
    expect((await ask('SaveVoucher', { ...typed, ListOfBMPDTO: [{ ModeOfPaymentID, Amount: 300 }] })).Message).toMatch(
      /^Choose the customer/,
    );
});

test.each([
  ['whose bills are followed', true],
  ['whose bills are not', false],
])('a cheque in advance that comes back of somebody %s has paid nothing', async (_, IsBillwiseOn) => {
  const cheque = store.find('ModeOfPayment', 'Cheque')!.ModeOfPaymentID;
  for (const isBilledFirst of [false, true]) {
    const own = { AccountID: 0, AccountName: `Cheque ${IsBillwiseOn} ${isBilledFirst}`, IsBillwiseOn };
    const party = store.put('Account', { ...store.get('Account', 104), ...own }).AccountID;
    const VouID = await order('Sales Order', party, cheque);
    const source = isBilledFirst ? await goOn(VouID, 'GST Invoice') : undefined;
    const first = source && (await bill(source, 10)).Transaction.VouID;
    const { ReportData } = await ask('ListReceivedCheques', { AccountID: party });
    expect(ReportData).toMatchObject([{ Amount: 300, isCheque: true }]);
    expect((await ask('ReturnCheque', { VouID: ReportData[0].VouID, VouDate: today() })).Message).toBe('');
    // The order can be changed still, and says nothing of that money.
    const { VVDTO, BDList } = await open(VouID);
    expect([VVDTO.BMDDTO.Advance, (await ask('SaveVoucher', { VVDTO, BDList })).Message]).toEqual([0, '']);

    const invoice = first ?? (await bill(await goOn(VouID, 'GST Invoice'), 10)).Transaction.VouID;
    const worth = one(`SELECT Amount FROM vouchers WHERE VouID = ${invoice}`);
    const { advance, open: left } = howPaid(database, [invoice]).get(invoice)!;
    expect([isBilledFirst, owed(party), advance, left]).toEqual([isBilledFirst, worth, 0, worth]);
  }
});

// A customer orders five machines for 1,000 dollars each, when a dollar is worth 80.
test.each<[what: string, isFollowed: boolean, now: number, paid: number, left: number]>([
  ['is worth more', true, 84, 3000, 2000],
  ['is worth less', true, 76, 3000, 2000],
  ['is worth more, and all was paid', true, 84, 5000, 0],
  ['is worth less, and all was paid', true, 76, 5000, 0],
  ['is worth more, and nobody follows his bills', false, 84, 3000, 2000],
])('dollars that were paid in advance are as many later, when one %s', async (what, IsBillwiseOn, now, paid, left) => {
  const named = { CurrencyName: `Dollar that ${what}`, CurrencySymbol: '$', DefaultRate: 80 };
  const { CurrencyID } = store.put('Currency', named);
  const own = { AccountID: 0, AccountName: `Abroad, ${what}`, IsBillwiseOn, Detail: { CurrencyID } };
  const party = store.put('Account', { ...store.get('Account', 104), ...own }).AccountID;
  const machines: [number, number, Data] = [2, 5, { Rate: 1000, IsRateTyped: true }];
  const ordered = await type('Sales Order', party, { details: { Taxation: 1 }, goods: [machines] });
  ordered.VVDTO.BMDDTO.Advance = paid;
  const { Message, Transaction } = await ask('SaveVoucher', {
    ...ordered,
    ListOfBMPDTO: [{ ModeOfPaymentID: upi, Amount: paid }],
  });
  expect(Message).toBe('');
  const { VVDTO: state, VMDTO, BDList, number } = await goOn(Transaction.VouID, 'GST Invoice');
  const currency = { CurrencyID, ForexRate: now };
  const TDTO = {
    ...VMDTO.T,
    VouID: 0,
    VouNo: number,
    VoucherTypeID: state.VT.VoucherTypeID,
    Amount: 5000,
    ...currency,
  };
  const VVDTO = { ...state, TDTO, BMDTO: VMDTO.BM, BMDDTO: VMDTO.BMD };
  const shown = await ask('ReCalculateAllDetails', { VVDTO, BDListJSON: BDList });
  expect(leftToPay(5000, shown.VVDTO.Deposits, shown.BDCombo)).toBe(left);
  const saved = await ask('SaveVoucher', { VVDTO: shown.VVDTO, BDList: shown.BDCombo });
  expect(saved.Message).toBe('');
  const { VouID } = saved.Transaction;
  expect(paidInAdvance(database, VouID, currency)).toEqual({ advance: 5000 - left, left });
  const opened = await open(VouID);
  expect(leftToPay(5000, opened.VVDTO.Deposits, opened.BDList)).toBe(left);
});
