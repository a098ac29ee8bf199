import { afterAll, expect, onTestFinished, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { today } from '../../basics/time.ts';
import { ledgers } from '../../masters/business/program-ledgers.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, database, one, open, openBills, owed, save, store, type, stop } = await startClerk();
afterAll(stop);

test('a cash sale stands against sales and cash in the ledger of its party', async () => {
  const id = await save('GST Invoice', 102, { goods: [[1, 5]], bill: { BillType: 'CASH' } });
  const sides = database
    .prepare('SELECT ContraID FROM postings WHERE VouID = ? AND AccountID = 102 ORDER BY Credit')
    .all(id);
  expect(sides.map(({ ContraID }) => ContraID)).toEqual([ledgers.sales, defaultLedgers(store).Cash]);
});

test('a receipt begins with the account that this person used last, whoever took money since', async () => {
  const [till, bank] = [1, 9];
  const begins = async (who: string) => (await type('Receipt', 0, { who })).VVDTO.TDTO.ContraID;
  const take = (ContraID: number, who?: string) => save('Receipt', 102, { header: { ContraID, Amount: 10 }, who });
  const role = store.find('Role', 'Billing Clerk')!;
  const receipts = { ScreenID: idOf('Receipts'), CanView: true, CanAdd: true };
  store.put('Role', { ...role, Screens: [...role.Screens, receipts] });
  onTestFinished(() => void store.put('Role', role));
  await take(bank, 'clerk');
  await take(till);
  expect([await begins('clerk'), await begins('administrator')]).toEqual([bank, till]);
  await take(till, 'clerk');
  await take(bank);
  expect([await begins('clerk'), await begins('administrator')]).toEqual([till, bank]);
});

test('who pays all that he owes, or owes for one bill alone, has nothing to choose', async () => {
  const { AccountID } = store.put('Account', { AccountName: 'Pays at the end', GroupID: 22, IsBillwiseOn: true });
  const proposed = async (paid: number, ListOfOutstandingsDTO: Data[] = [], VType = 'Receipt') => {
    const AVDTO = { AccountID, TxtAmountEditValue: -paid, VType, LedgerSNo: '1' };
    const asked = { AVDTO, VouID: 0, ListOfOutstandingsDTO };
    const { OutstandingCombo, AVDTO: state } = await ask('GetOutstandingAdjustmentList', asked);
    return [...OutstandingCombo.map((row: Data) => row.AdjustedAmount), state.TxtDifferenceEditValue];
  };
  const ids = [await save('GST Invoice', AccountID, { goods: [[1, 1, { Rate: 100 }]] })];
  expect([await proposed(100), await proposed(118)]).toEqual([
    [100, 0],
    [118, 0],
  ]);
  ids.push(await save('GST Invoice', AccountID, { goods: [[1, 2, { Rate: 100 }]] }));
  expect([await proposed(200), await proposed(400)]).toEqual([
    [0, 0, -200],
    [118, 236, -46],
  ]);
  // Whoever pays all after a correction has nothing to choose either. Else what was chosen stays, and the dialog says if it is too much.
  const all = [118, 236].map((Amount, at) => ({ RefType: 'AR', LedgerSNo: '1', RefID: ids[at], Amount: -Amount }));
  expect([
    await proposed(100, all),
    await proposed(400, all.slice(0, 1)),
    await proposed(200, all.slice(0, 1)),
  ]).toEqual([
    [118, 236, 254],
    [118, 236, -46],
    [118, 0, -82],
  ]);
  const onAccount = { RefType: 'AD', LedgerSNo: '1', Amount: -400 };
  expect([await proposed(400, [onAccount]), await proposed(400, [], 'Journal')]).toEqual([
    [0, 0, -400],
    [0, 0, -400],
  ]);
});

test('money stays with the customer when the bill that it paid is deleted', async () => {
  const VouID = await save('GST Invoice', 105, { goods: [[1, 10]] });
  const AVDTO = { AccountID: 105, TxtAmountEditValue: -300, VType: 'Receipt', LedgerSNo: '1' };
  const { OutstandingCombo, AVDTO: state } = await ask('GetOutstandingAdjustmentList', { AVDTO, VouID: 0 });
  const rows = OutstandingCombo.map((row: Data) => ({ ...row, AdjustedAmount: row.RefID === VouID ? 300 : 0 }));
  const chosen = await ask('SaveAdjustmentDetails', { AVDTO: state, OutstandingListJSON: JSON.stringify(rows) });
  const receipt = await type('Receipt', 105, { header: { ContraID: 1, Amount: 300 } });
  const saved = await ask('SaveVoucher', { ...receipt, ListOfOutstandingsDTO: chosen.OutstandingCombo });
  expect(saved.Message).toBe('');
  const pending = one(`SELECT round(sum(Debit - Credit), 2) FROM bills WHERE RefVouID = ${VouID}`);
  expect(pending).toBe(one(`SELECT Amount FROM vouchers WHERE VouID = ${VouID}`) - 300);
  await ask('DeleteVoucher', { VouID });
  const { VVDTO: opened, references } = await open(saved.Transaction.VouID);
  expect((await ask('SaveVoucher', { VVDTO: opened, ListOfOutstandingsDTO: references })).Message).toBe('');
  expect(openBills(105)).toBe(owed(105));
  expect(one('SELECT count(*) FROM bills WHERE RefVouID NOT IN (SELECT VouID FROM vouchers)')).toBe(0);
});

test('goods that are exchanged stand to the credit of their customer, and nothing is paid out', async () => {
  const settings = store.get('Setting', 1)!;
  const { AccountID } = store.put('Account', { AccountName: 'Exchange', GroupID: 25 });
  const returned = async (party: number) => {
    const [owes, till] = [owed(party), owed(1)];
    await save('Sales Return', party, { goods: [[1, 1]], bill: { BillType: 'CASH' } });
    return [owed(party) < owes, owed(1) < till];
  };
  const set = (Company: Data) =>
    store.put('Setting', { ...settings, Company: { ...settings.Company, ExchangeAccountID: AccountID, ...Company } });
  set({});
  expect([await returned(103), await returned(AccountID)]).toEqual([
    [false, true],
    [true, false],
  ]);
  set({ MaintainSalesReturnWithExchangeAccount: true });
  expect(await returned(103)).toEqual([true, false]);
  store.put('Setting', settings);
});

test('a bill that is no longer paid in parts is owed whole', async () => {
  const pay = (Amount: number) => ({ ListOfBMPDTO: [{ ModeOfPaymentID: 3, AccountID: 9, Amount }] });
  const before = owed(103);
  const body = await type('GST Invoice', 103, { goods: [[1, 10]], bill: { BillType: 'OTHERS' } });
  expect((await ask('SaveVoucher', { ...body, ...pay(1) })).Message).toMatch(/add up/);
  const { Transaction } = await ask('SaveVoucher', { ...body, ...pay(850) });
  expect(owed(103)).toBe(before);
  const { VVDTO: state, BDList } = await open(Transaction.VouID);
  state.BMDTO.BillType = 'CREDIT';
  expect((await ask('SaveVoucher', { VVDTO: state, BDList, ...pay(850) })).Message).toBe('');
  expect(owed(103)).toBe(before + 850);

  // Unless every bill says how it was paid.
  const settings = store.get('Setting', 1)!;
  store.put('Setting', { ...settings, Company: { ...settings.Company, ShowProductGroupTaxSummaryInDayGlance: true } });
  const again = await open(Transaction.VouID);
  expect((await ask('SaveVoucher', { VVDTO: again.VVDTO, BDList: again.BDList, ...pay(850) })).Message).toBe('');
  expect(owed(103)).toBe(before);
  store.put('Setting', settings);
});

test('credit notes pay what they are worth, and are free again when the bill is owed whole', async () => {
  const [party, notes] = [109, 5];
  const note = await save('Sales Return', party, { goods: [[1, 2]] });
  const unused = () => one(`SELECT round(sum(Credit - Debit), 2) FROM bills WHERE RefVouID = ${note}`);
  const worth = unused();
  const body = await type('GST Invoice', party, { goods: [[1, 10]], bill: { BillType: 'OTHERS' } });
  const { Amount } = body.VVDTO.TDTO;
  const ListOfOutstandingsDTO = [{ RefType: 'AR', RefVouID: note, Amount: worth }];
  const pay = (byNotes: number) => ({
    ListOfOutstandingsDTO,
    ListOfBMPDTO: [
      { ModeOfPaymentID: notes, Amount: byNotes },
      ...(byNotes < Amount ? [{ ModeOfPaymentID: 1, Amount: Amount - byNotes }] : []),
    ],
  });
  expect((await ask('SaveVoucher', { ...body, ...pay(Amount) })).Message).toMatch(
    /^The chosen credit notes pay 170.00/,
  );
  const saved = await ask('SaveVoucher', { ...body, ...pay(worth) });
  expect([saved.Message, unused()]).toEqual(['', 0]);
  const { VVDTO: state, BDList } = await open(saved.Transaction.VouID);
  state.BMDTO.BillType = 'CREDIT';
  expect((await ask('SaveVoucher', { VVDTO: state, BDList, ...pay(worth) })).Message).toBe('');
  expect([unused(), openBills(party)]).toEqual([worth, owed(party)]);
});

test('a journal settles the bills of the parties that it names', async () => {
  const [Debit, Credit] = [250, 250];
  const bill = await save('GST Invoice', 105, { goods: [[1, 10]] });
  const LedgerList = [
    { SNo: 1, DrCr: 'Dr', AccountID: 201, Debit },
    { SNo: 2, DrCr: 'Cr', AccountID: 105, Credit },
  ];
  const ListOfOutstandingsDTO = [{ RefType: 'AR', LedgerSNo: '2', RefVouID: bill, Amount: -250 }];
  const journal = { ...(await type('Journal', 0, { header: { Amount: 250 } })), LedgerList, ListOfOutstandingsDTO };
  expect((await ask('SaveVoucher', journal)).Message).toBe('');
  const left = one(`SELECT sum(Debit - Credit) FROM bills WHERE RefVouID = ${bill}`);
  expect(left).toBe(one(`SELECT Amount FROM vouchers WHERE VouID = ${bill}`) - 250);
  expect([105, 201].map(openBills)).toEqual([105, 201].map(owed));
});

test('who pays a bill in two ways reads both in his ledger', async () => {
  const body = await type('GST Invoice', 103, { goods: [[1, 10]], bill: { BillType: 'OTHERS' } });
  const ways = [
    { ModeOfPaymentID: 1, Amount: 150 },
    { ModeOfPaymentID: 3, Amount: 700 },
  ];
  const { Transaction } = await ask('SaveVoucher', { ...body, ListOfBMPDTO: ways });
  const paid = database
    .prepare('SELECT Credit, ContraID FROM postings WHERE VouID = ? AND AccountID = 103 AND Credit > 0 ORDER BY Credit')
    .all(Transaction.VouID);
  expect(paid.map(({ Credit, ContraID }) => [Credit, ContraID])).toEqual([
    [150, 1],
    [700, 9],
  ]);
});

test.each([
  ['bill by bill', false],
  ['altogether', true],
])('only who may change rates lets a customer off what he owes, %s, and the owner reads it', async (_, isWhole) => {
  const settings = store.get('Setting', 1)!;
  const clerk = store.find('Role', 'Billing Clerk')!;
  onTestFinished(() => (store.put('Role', clerk), void store.put('Setting', settings)));
  const Screens = [{ ScreenID: idOf('Receipts'), CanView: true, CanAdd: true, CanEdit: true }];
  store.put('Role', { ...clerk, Screens, Special: {} });
  store.put('Setting', { ...settings, Company: { ...settings.Company, DisableBillwise: isWhole } });
  const RefVouID = await save('GST Invoice', 104, { goods: [[1, 10]] });
  const pay = async (Discount: number, who: string) => {
    const header = { ContraID: 1, Amount: 850 - Discount, ...(isWhole && { Discount }) };
    const body = await type('Receipt', 104, { header, who });
    const reference = { RefType: 'AR', LedgerSNo: '1', RefVouID, Amount: Discount - 850, Discount };
    return ask('SaveVoucher', { ...body, ...(!isWhole && { ListOfOutstandingsDTO: [reference] }) }, who);
  };
  expect((await pay(765, 'clerk')).Message).toMatch(/^You cannot let anybody off what he owes/);
  const { Message, Transaction } = await pay(765, 'administrator');
  expect(Message).toBe('');
  const RptDTO = { RegisterType: 'Bill Discount More Than', SearchValue: 89, FromDate: today(), ToDate: today() };
  const { ReportData } = await ask('report', { ScreenID: idOf('ExceptionsReport'), RptDTO });
  const own = ReportData.filter(({ VouID }: Data) => VouID === Transaction.VouID);
  expect(own).toMatchObject([{ DiscountPercent: 90 }]);

  // A clerk may mend its remark, and gives it to nobody else.
  const edit = async (more: Data, bill: Data = {}) => {
    const { VVDTO: state, references } = await open(Transaction.VouID);
    const ListOfOutstandingsDTO = references.map((row: Data) => ({ ...row, ...bill }));
    const VVDTO = { ...state, TDTO: { ...state.TDTO, ...more } };
    return (await ask('SaveVoucher', { VVDTO, ListOfOutstandingsDTO }, 'clerk')).Message;
  };
  expect(await edit({ Remarks: 'By hand' })).toBe('');
  const other = await save('GST Invoice', 105, { goods: [[1, 10]] });
  expect(await edit({ AccountID: 105 }, { RefVouID: other })).toMatch(/^You cannot let anybody off/);
});

test('a receipt begins with the account of the last one', async () => {
  for (const ContraID of [1, 9]) {
    await save('Receipt', 104, { header: { ContraID, Amount: 10 } });
    expect((await type('Receipt', 0, {})).VVDTO.TDTO.ContraID).toBe(ContraID);
  }
});
