import { afterAll, expect, it, onTestFinished, vi } from 'vitest';
import { idOf, type Screen } from '../../../src/app/core/constants/screens.ts';
import { type KindName, voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { later, today, yearOf } from '../../basics/time.ts';
import { ledgers } from '../../masters/business/program-ledgers.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { Records } from '../../steps/records.ts';
import { steps } from '../../steps/steps.ts';
import { adjustWith } from '../../testing/clerk.ts';
import { startTestServer } from '../../testing/server.ts';

const { book, call, signIn, stop } = await startTestServer();
afterAll(stop);
const { database, store } = book;
// A company of its own, so that its books hold nothing but what is entered here.
store.put('Company', {
  CompanyID: 2,
  CompanyName: 'Ledger House',
  FirstYear: yearOf(today()),
  GSTNo: '33AAKFM4821P1ZX',
});
store.put('LocationCompany', { LocationCompanyID: 9, CompanyID: 2, LocationID: 1, LocationCompanyName: 'Main' });
const year = yearOf(today());
const session = {
  ...(await signIn('administrator')),
  Company: { CompanyID: 2, LocationID: 1, YearFrom: `${year}-04-01T00:00:00` },
};
const ask = (operation: string, body: Data = {}) => call(operation, { ...session, ...body });
const adjust = adjustWith(ask);
const defaults = defaultLedgers(store);
const bank = 9;

let names = 0;
const account = (GroupID = 22, more: Data = {}): number =>
  store.put('Account', { AccountName: `Account ${++names}`, GroupID, IsBillwiseOn: GroupID === 22, ...more }).AccountID;
const expense = account(16);
const registered = { Detail: { GSTNo: '33AABFS4821K1ZA' } };

const balance = (id: number): number =>
  Number(
    database
      .prepare(
        'SELECT round(coalesce(sum(Debit - Credit), 0), 2) AS sum FROM postings WHERE AccountID = ? AND CompanyID = 2',
      )
      .get(id)!.sum,
  );
const openBills = (id: number): number =>
  Number(
    database
      .prepare(
        `SELECT round(coalesce(sum(bills.Debit - bills.Credit), 0), 2) AS sum FROM bills JOIN vouchers USING (VouID)
         WHERE bills.AccountID = ? AND CompanyID = 2`,
      )
      .get(id)!.sum,
  );

/** What is open of each bill of an account, and what stands on account. */
const openOf = (id: number): unknown[][] =>
  database
    .prepare(
      `SELECT RefVouID, round(sum(Debit - Credit), 2) AS open FROM bills WHERE AccountID = ? GROUP BY 1 HAVING open
       ORDER BY 1`,
    )
    .all(id)
    .map(({ RefVouID, open }) => [RefVouID, open]);

/** Saves a voucher, or changes one, and answers its id; what the server refuses is thrown. */
async function save(name: KindName, header: Data, lists: Data = {}, id = 0): Promise<number> {
  const kind = voucherKinds[name];
  const VT = store.list('VoucherType').find((series) => series.Kind === name)!;
  const TDTO = { VouDate: `${today()}T00:00:00`, ...header, VoucherTypeID: VT.VoucherTypeID, VouID: id };
  const asked = { ...VVDTO(), VT, TDTO, ScreenID: idOf(kind.screens[0]), ...lists.VVDTO };
  const state = id ? asked : await ask('GetMaximumVouNo', { VVDTO: asked });
  const VouNo = id ? database.prepare('SELECT VouNo FROM vouchers WHERE VouID = ?').get(id)!.VouNo : state.TDTO.VouNo;
  state.TDTO.VouNo = VouNo;
  const reply = await ask('SaveVoucher', { ...lists, VVDTO: state });
  if (reply.Message) throw new Error(reply.Message);
  return reply.Transaction.VouID;
}

/** Opens a saved voucher, changes its party or nothing, and saves it. */
async function saveAgain(VouID: number, AccountID = 0): Promise<Data> {
  const { VVDTO: state, VMDTO } = await ask('FillVoucherDetails', { VVDTO: { ...VVDTO(), TDTO: { VouID } } });
  const { Message } = await ask('EditVoucher', { VouID });
  if (Message) return { Message };
  const isOther = AccountID && AccountID !== VMDTO.T.AccountID;
  const TDTO = { ...VMDTO.T, ...(isOther && { AccountID }), Remarks: 'Opened again' };
  // Another party has other bills.
  const ListOfOutstandingsDTO = isOther ? [] : VMDTO.OutstandingList;
  return ask('SaveVoucher', { VVDTO: { ...state, TDTO }, LedgerList: VMDTO.LedgerList, ListOfOutstandingsDTO });
}

const entry = (SNo: number, AccountID: number, amount: number): Data => ({
  SNo,
  AccountID,
  Debit: Math.max(0, amount),
  Credit: Math.max(0, -amount),
});

/** A bill of a party, as a journal makes it. */
const owe = async (party: number, amount: number, id = 0): Promise<number> =>
  save('Journal', {}, { LedgerList: [entry(1, party, amount), entry(2, expense, -amount)] }, id);

/** A cheque of a party, on account unless it pays bills. */
const receive = (AccountID: number, Amount: number, id = 0, ListOfOutstandingsDTO: Data[] = []): Promise<number> =>
  save('Receipt', { AccountID, ContraID: bank, Amount, ChequeNo: '7' }, { ListOfOutstandingsDTO }, id);

const paying = (RefVouID: number, Amount: number, more: Data = {}): Data => ({
  RefType: 'AR',
  RefID: RefVouID,
  RefVouID,
  LedgerSNo: '1',
  Amount: -Amount,
  ...more,
});

/** Spreads what stands on account of a party over its open bills, if anything does. */
async function spread(party: number): Promise<number | undefined> {
  const VT = store.list('VoucherType').find(({ Kind }) => Kind === 'Reference Adjustment')!;
  const asked = { ...VVDTO(), VT, TDTO: { VoucherTypeID: VT.VoucherTypeID }, AMDto: { AccountID: party } };
  const { VVDTO: state } = await ask('LoadVoucherAccountComboValues', { VVDTO: asked, BDJSON: '[]' });
  if (!state.TDTO.Amount) return undefined;
  const ListOfOutstandingsDTO = await adjust(party, -state.TDTO.Amount, 'Reference Adjustment');
  return save('Reference Adjustment', { AccountID: party }, { ListOfOutstandingsDTO });
}

const pending = async (screen: Screen, more: Data = {}): Promise<Data[]> =>
  (await ask('report', { ScreenID: idOf(screen), RptDTO: more })).ReportData;

it('closes a bill that is paid with a discount', async () => {
  const [party, before] = [account(), balance(bank)];
  const bill = await owe(party, 1000);
  const header = { AccountID: party, ContraID: bank, Amount: 950 };
  const receipt = await save('Receipt', header, { ListOfOutstandingsDTO: [paying(bill, 950, { Discount: 50 })] });
  expect([balance(party), openBills(party), balance(bank) - before]).toEqual([0, 0, 950]);
  expect(balance(defaults.Discount)).toBe(50);
  await ask('DeleteVoucher', { VouID: receipt });
  expect([balance(party), openBills(party), balance(bank)]).toEqual([1000, 1000, before]);
});

it.each([1000.4, 999.6])('rounds off a bill of %d that is paid with 1000, where rests are', async (amount) => {
  const settings = store.get('Setting', 1)!;
  store.put('Setting', { ...settings, Company: { ...settings.Company, EnableRoundOffInReceiptPayment: true } });
  const [party, rounded, discounts] = [account(), balance(defaults.RoundOff), balance(defaults.Discount)];
  await owe(party, amount);
  const AVDTO = { AccountID: party, TxtAmountEditValue: -1000, VType: 'Receipt', LedgerSNo: '1' };
  const { OutstandingCombo, AVDTO: state } = await ask('GetOutstandingAdjustmentList', { AVDTO, VouID: 0 });
  const rows = [{ ...OutstandingCombo[0], AdjustedAmount: Math.min(1000, amount) }];
  const chosen = await ask('SaveAdjustmentDetails', { AVDTO: state, OutstandingListJSON: JSON.stringify(rows) });
  expect(chosen.Message).toBe('');
  const header = { AccountID: party, ContraID: bank, Amount: 1000 };
  await save('Receipt', header, { ListOfOutstandingsDTO: chosen.OutstandingCombo });
  store.put('Setting', settings);
  expect([balance(party), openBills(party)]).toEqual([0, 0]);
  expect(
    [balance(defaults.RoundOff) - rounded, balance(defaults.Discount) - discounts].map((sum) => sum.toFixed(2)),
  ).toEqual([(amount - 1000).toFixed(2), '0.00']);
});

it.each<[string, KindName, Data, Data, string]>([
  [
    'a cheque without a bank',
    'PDC Receipt',
    { AccountID: expense, Amount: 5 },
    {},
    'Cash or bank account is required.',
  ],
  ['a receipt of nothing', 'Receipt', { AccountID: expense, ContraID: bank, Amount: 0 }, {}, 'Amount cannot be zero.'],
  [
    'unequal sides',
    'Journal',
    {},
    { LedgerList: [entry(1, expense, 30.3), entry(2, bank, -30.31)] },
    'Debit And Credit Should Be Equal',
  ],
  [
    'the profit and loss account',
    'Journal',
    {},
    { LedgerList: [entry(1, expense, 30), entry(2, ledgers.broughtForward, -30)] },
    'Profit & Loss Account Cannot Be Used In Regular Entries',
  ],
  [
    'an account that does not exist',
    'Journal',
    {},
    { LedgerList: [entry(1, 9999, 30), entry(2, bank, -30)] },
    'An account of this voucher does not exist any more.',
  ],
  [
    'a GST journal without stat type',
    'GST Inward',
    { AccountID: bank, ContraID: expense },
    {},
    'Stat Type is required.',
  ],
  [
    'taxed goods of a seller without GST number',
    'GST Inward',
    { AccountID: bank, ContraID: expense, GSTStatType: 5 },
    {},
    'This Account Doesnot Have GST No. It Should Be A Reverse Charge Entry.',
  ],
  [
    'a credit note of GST on the side of sales',
    'GST Outward',
    { AccountID: bank, ContraID: expense, GSTStatType: 7 },
    {},
    '"Credit Note" cannot be chosen for GST Outward.',
  ],
])('refuses %s', async (_, name, header, lists, message) => {
  await expect(save(name, header, lists)).rejects.toThrow(message);
});

it('adds three amounts up to the paisa', async () => {
  const LedgerList = [entry(1, expense, 10.1), entry(2, expense, 20.2), entry(3, bank, -30.3)];
  expect(await save('Journal', {}, { LedgerList })).toBeGreaterThan(0);
});

it.each([
  ['taxed', 5, 1180, [90, 90]],
  ['under reverse charge', 6, 1000, [0, 0]],
])('books an expense that is %s', async (_, GSTStatType, amount, taxes) => {
  const [party, before] = [account(25, registered), [defaults.CGST, defaults.SGST].map(balance)];
  const row = { SNo: 1, TaxableAmount: 1000, Tax1Amount: 90, Tax2Amount: 90, IGSTAmount: 0 };
  const header = { AccountID: party, ContraID: expense, GSTStatType, DocNo: 'A-1', Amount: 999 };
  const id = await save('GST Inward', header, { BDList: [row] });
  expect(balance(party)).toBe(-amount);
  expect([defaults.CGST, defaults.SGST].map((tax, index) => balance(tax) - before[index])).toEqual(taxes);
  const opened = await ask('FillVoucherDetails', { VVDTO: { ...VVDTO(), TDTO: { VouID: id } } });
  expect(opened.VMDTO.BDList).toMatchObject([row]);
  expect(opened.VMDTO.T.Amount).toBe(amount);
});

it('tax without a GST class counts under the class that gives it, also in older books', async () => {
  const credit = async (): Promise<Data> => {
    const RptDTO = { FromDate: `${year}-04-01T00:00:00`, ToDate: `${today()}T00:00:00` };
    const { ReportData } = await ask('report', { ScreenID: idOf('GSTForm3B'), RptDTO });
    return ReportData.find(({ Description }: Data) => Description === '(A) (5) All other ITC');
  };
  const header = { AccountID: account(25, registered), ContraID: expense, GSTStatType: 5, DocNo: 'A-1' };
  // The bill has rounded its taxes.
  const row = { SNo: 1, TaxableAmount: 1004, Tax1Amount: 90, Tax2Amount: 90, IGSTAmount: 0 };
  const before = (await credit()).CGST;
  const VouID = await save('GST Inward', header, { BDList: [row] });
  expect((await credit()).CGST - before).toBe(90);
  database
    .prepare(`UPDATE items SET GSTRate = 0, data = json_remove(data, '$.GSTRate', '$.GSTClassID') WHERE VouID = ?`)
    .run(VouID);
  expect((await credit()).CGST).toBe(before);
  steps.journalRates(new Records(database));
  expect((await credit()).CGST - before).toBe(90);
  const unknown = { ...row, Tax1Amount: 70, Tax2Amount: 70 };
  await expect(save('GST Inward', header, { BDList: [unknown] })).rejects.toThrow('Choose the GST class of row 1');
});

it('a new bill is called and due as it was typed', async () => {
  const party = account(25, { IsBillwiseOn: true, ...registered });
  const AVDTO = { AccountID: party, LedgerSNo: '1', VType: 'Journal', TxtAmountEditValue: -1180 };
  const named = { ...AVDTO, TxtRefNameText: 'S-17', TxtDaysText: 30 };
  const references = (await ask('SaveAdjustmentDetails', { AVDTO: named })).OutstandingCombo;
  const row = { SNo: 1, TaxableAmount: 1000, Tax1Amount: 90, Tax2Amount: 90, IGSTAmount: 0 };
  const header = { AccountID: party, ContraID: expense, GSTStatType: 5, DocNo: 'A-1' };
  const VouID = await save('GST Inward', header, { BDList: [row], ListOfOutstandingsDTO: references });
  const due = `${later(today(), 30)}T00:00:00`;
  const bills = await pending('BillsPayable', { AccountIDs: String(party), SummaryOn: 'Detailed' });
  expect(bills).toMatchObject([{ ReferenceNo: 'S-17', DueDate: due }]);
  const next = { AVDTO: { ...AVDTO, VType: 'Payment', TxtAmountEditValue: 500 }, VouID: 0 };
  expect((await ask('GetOutstandingAdjustmentList', next)).OutstandingCombo).toMatchObject([{ RefName: 'S-17' }]);
  const again = { AVDTO, VouID, ListOfOutstandingsDTO: references };
  expect((await ask('GetOutstandingAdjustmentList', again)).AVDTO.TxtDaysText).toBe(30);
});

it.each<[KindName, number]>([
  ['Debit Note', 1],
  ['Credit Note', -1],
])('books a %s against the ledger of its row', async (name, sign) => {
  const [party, before] = [account(), balance(expense)];
  await save(name, { AccountID: party }, { LedgerList: [{ SNo: 1, AccountID: expense, Amount: 250 }] });
  expect([balance(party), balance(expense) - before]).toEqual([250 * sign, -250 * sign]);
});

it('begins an account with a balance once, the day before the books', async () => {
  const party = account();
  const row = { AccountID: party, Amount: -500, SNo: 1 };
  const id = await save('Opening Balance', { AccountID: party, Amount: 500 }, { LedgerList: [row] });
  expect([balance(party), openBills(party)]).toEqual([-500, -500]);
  expect(database.prepare('SELECT VouDate FROM postings WHERE VouID = ? LIMIT 1').get(id)).toEqual({
    VouDate: `${year}-03-31`,
  });
  await expect(save('Opening Balance', { AccountID: party }, { LedgerList: [row] })).rejects.toThrow('already exists');
  const VoucherTypeID = store.list('VoucherType').find(({ Kind }) => Kind === 'Opening Balance')!.VoucherTypeID;
  const list = (await ask('LoadOpeningBalanceReport', { VoucherTypeID })).ReportData;
  expect(list).toMatchObject([{ VouID: id, Amount: 500, AmountDrCr: 'Cr' }, { VouID: 0 }]);
});

it('spreads what stands on account over bills, and moves no money', async () => {
  const party = account();
  const bill = await owe(party, 800);
  await save('Receipt', { AccountID: party, ContraID: bank, Amount: 500 });
  const VT = store.list('VoucherType').find(({ Kind }) => Kind === 'Reference Adjustment')!;
  const asked = { ...VVDTO(), VT, TDTO: { VoucherTypeID: VT.VoucherTypeID }, AMDto: { AccountID: party } };
  const { VVDTO: state } = await ask('LoadVoucherAccountComboValues', { VVDTO: asked, BDJSON: '[]' });
  expect([state.TDTO.Amount, state.VT.Behaviour]).toEqual([500, -1]);
  await save('Reference Adjustment', { AccountID: party }, { ListOfOutstandingsDTO: [paying(bill, 500)] });
  expect([balance(party), openBills(party)]).toEqual([300, 300]);
  const left = database
    .prepare(
      'SELECT RefVouID, round(sum(Debit - Credit), 2) AS left FROM bills WHERE AccountID = ? GROUP BY 1 HAVING left',
    )
    .all(party);
  expect(left).toEqual([{ RefVouID: bill, left: 300 }]);
});

it.each([
  ['the number of the other side', 'KS-1907', 'KS-1907'],
  ['its own number where there is no other', '', 'GO-0002'],
])('calls a bill by %s, in its list and where it is paid', async (_, DocNo, name) => {
  const party = account();
  const header = { AccountID: party, ContraID: expense, GSTStatType: 8, DocNo };
  // Nobody has to give it a name.
  const asked = { AccountID: party, LedgerSNo: '1', VType: 'Journal', BehaviourValue: 1, TxtAmountEditValue: 800 };
  const { Message, OutstandingCombo: ListOfOutstandingsDTO } = await ask('SaveAdjustmentDetails', { AVDTO: asked });
  expect(Message).toBe('');
  const VouID = await save('GST Outward', header, { BDList: [{ SNo: 1, TaxableAmount: 800 }], ListOfOutstandingsDTO });
  const { VMDTO } = await ask('FillVoucherDetails', { VVDTO: { ...VVDTO(), TDTO: { VouID } } });
  expect(VMDTO.T.DocNo).toBe(name);
  const AVDTO = { AccountID: party, LedgerSNo: '1', VType: 'Receipt', TxtAmountEditValue: -800 };
  const { OutstandingCombo } = await ask('GetOutstandingAdjustmentList', {
    AVDTO,
    VouID: 0,
    ListOfOutstandingsDTO: [],
  });
  expect(OutstandingCombo[0].RefName).toBe(name);
  const bills = await pending('BillsReceivable', { SummaryOn: 'Detailed', AccountIDs: String(party) });
  expect(bills.map(({ ReferenceNo }) => ReferenceNo)).toEqual([name]);
});

it('spreads a credit note over the bills of its party like money on account', async () => {
  const party = account();
  const bill = await owe(party, 800);
  const LedgerList = [{ SNo: 1, AccountID: expense, Amount: 300 }];
  const note = await save('Credit Note', { AccountID: party }, { LedgerList });
  const VT = store.list('VoucherType').find(({ Kind }) => Kind === 'Reference Adjustment')!;
  const asked = { ...VVDTO(), VT, TDTO: { VoucherTypeID: VT.VoucherTypeID }, AMDto: { AccountID: party } };
  const { VVDTO: state } = await ask('LoadVoucherAccountComboValues', { VVDTO: asked, BDJSON: '[]' });
  expect(state.TDTO.Amount).toBe(300);
  await save('Reference Adjustment', { AccountID: party }, { ListOfOutstandingsDTO: [paying(bill, 300)] });
  expect(openOf(party)).toEqual([[bill, 500]]);
  // Without the note the party owes all of it again.
  await ask('DeleteVoucher', { VouID: note });
  expect([balance(party), openBills(party)]).toEqual([800, 800]);
});

it('turns a post-dated cheque into money, all that are ticked or none', async () => {
  const [party, before] = [account(), balance(bank)];
  const bill = await owe(party, 5000);
  const cheque = { AccountID: party, ContraID: bank, Amount: 5000, ChequeNo: '118119', BankName: 'Ponni Bank' };
  const next = { ...cheque, VouDate: `${later(today(), 400)}T00:00:00` };
  const ListOfOutstandingsDTO = [paying(bill, 5000)];
  const id = await save('PDC Receipt', cheque, { ListOfOutstandingsDTO });
  const notDue = await save('PDC Receipt', next);
  expect([balance(party), openBills(party), balance(bank)]).toEqual([5000, 5000, before]);

  const due = async () => (await ask('ListPostDatedCheques', { Type: '1', VouDate: today() })).ReportData;
  expect(await due()).toMatchObject([{ VouID: id, ChequeNo: '118119' }]);
  const refused = await ask('PassPostDatedCheques', { ListOfVouIDs: [id, notDue], VouDate: today() });
  expect([refused.Message, balance(party)]).toEqual([expect.stringContaining('is not due yet'), 5000]);

  expect(await ask('PassPostDatedCheques', { ListOfVouIDs: [id], VouDate: today() })).toEqual({ Message: '' });
  expect([balance(party), openBills(party), balance(bank) - before]).toEqual([0, 0, 5000]);
  expect(await due()).toEqual([]);
  expect((await ask('DeleteVoucher', { VouID: id })).Message).toContain('already used in Receipt');
  const { VouID } = database.prepare('SELECT max(VouID) AS VouID FROM vouchers').get()!;
  await ask('DeleteVoucher', { VouID });
  expect([openBills(party), (await due()).length]).toEqual([5000, 1]);
});

it('a cheque keeps its bills when it is opened again, and is passed once', async () => {
  const [party, other] = [account(), account()];
  const bill = await owe(party, 2000);
  const header = { AccountID: party, ContraID: bank, Amount: 2000, ChequeNo: '130' };
  const cheque = await save('PDC Receipt', header, { ListOfOutstandingsDTO: [paying(bill, 2000)] });
  expect((await saveAgain(cheque)).Message).toBe('');
  await ask('PassPostDatedCheques', { ListOfVouIDs: [cheque], VouDate: today() });
  expect(openOf(party)).toEqual([]);
  const { VouID } = database.prepare('SELECT max(VouID) AS VouID FROM vouchers').get()!;
  expect((await saveAgain(Number(VouID), other)).Message).toBe('');
  const { ReportData } = await ask('ListPostDatedCheques', { Type: '1', VouDate: today() });
  expect(ReportData.filter((row: Data) => row.VouID === cheque)).toEqual([]);
});

it('a post-dated cheque can come back, also when nobody typed its number', async () => {
  const party = account();
  const cheque = await save('PDC Receipt', { AccountID: party, ContraID: bank, Amount: 700 });
  await ask('PassPostDatedCheques', { ListOfVouIDs: [cheque], VouDate: today() });
  await save('Receipt', { AccountID: party, ContraID: bank, Amount: 300 });
  const { ReportData } = await ask('ListReceivedCheques', { AccountID: party });
  expect(ReportData).toMatchObject([{ Amount: 700 }]);
});

it('a bill that becomes smaller than what was paid of it gives the rest back, from the last payment first', async () => {
  const party = account();
  const bill = await owe(party, 1000);
  const receipts: number[] = [];
  for (const Amount of [300, 700]) {
    const header = { AccountID: party, ContraID: bank, Amount };
    receipts.push(await save('Receipt', header, { ListOfOutstandingsDTO: [paying(bill, Amount)] }));
  }
  const become = (worth: number) =>
    save('Journal', {}, { LedgerList: [entry(1, party, worth), entry(2, expense, -worth)] }, bill);
  await become(600);
  expect(openOf(party)).toEqual([[receipts[1], -400]]);
  // What is left of it stays so when the receipt is opened again.
  expect((await saveAgain(receipts[1])).Message).toBe('');
  expect(openOf(party)).toEqual([[receipts[1], -400]]);
  await become(200);
  expect(openOf(party)).toEqual([
    [receipts[0], -100],
    [receipts[1], -700],
  ]);
});

it('two rows of a journal do not settle the same bill twice', async () => {
  const party = account();
  const bill = await owe(party, 500);
  const first = { ...paying(bill, 400), AccountID: party };
  const AVDTO = { AccountID: party, LedgerSNo: '2', VType: 'Journal', TxtAmountEditValue: -500 };
  const shown = await ask('GetOutstandingAdjustmentList', { AVDTO, VouID: 0, ListOfOutstandingsDTO: [first] });
  expect(shown.OutstandingCombo).toMatchObject([{ RefID: bill, Pending: 100 }]);
  const LedgerList = [entry(1, party, -400), entry(2, party, -400), entry(3, bank, 800)];
  const ListOfOutstandingsDTO = [first, { ...first, LedgerSNo: '2' }];
  await expect(save('Journal', {}, { LedgerList, ListOfOutstandingsDTO })).rejects.toThrow('more than once');
});

it('a saved adjustment shows what it settled, and can be changed', async () => {
  const party = account();
  const bill = await owe(party, 800);
  const receipt = await save('Receipt', { AccountID: party, ContraID: bank, Amount: 500 });
  const header = { AccountID: party };
  const id = await save('Reference Adjustment', header, { ListOfOutstandingsDTO: [paying(bill, 300)] });
  const { VVDTO: state, VMDTO } = await ask('FillVoucherDetails', { VVDTO: { ...VVDTO(), TDTO: { VouID: id } } });
  expect([state.VT.Behaviour, VMDTO.T.Amount]).toEqual([-1, 500]);
  const AVDTO = { AccountID: party, LedgerSNo: '1', TxtAmountEditValue: -500 };
  const asked = { AVDTO, VouID: id, ListOfOutstandingsDTO: VMDTO.OutstandingList };
  expect((await ask('GetOutstandingAdjustmentList', asked)).OutstandingCombo).toMatchObject([{ AdjustedAmount: 300 }]);
  await save('Reference Adjustment', header, { ListOfOutstandingsDTO: [paying(bill, 450)] }, id);
  expect(openOf(party)).toEqual([
    [bill, 350],
    [receipt, -50],
  ]);
});

it('opens the bills again when a cheque comes back, and charges what that cost', async () => {
  const [party, before] = [account(), balance(bank)];
  const bill = await owe(party, 1000);
  const header = { AccountID: party, ContraID: bank, Amount: 1200, ChequeNo: '77' };
  const receipt = await save('Receipt', header, { ListOfOutstandingsDTO: [paying(bill, 1000)] });
  const body = { VouID: receipt, VouDate: today(), BankCharges: 118, DealerCharges: 200 };
  expect(await ask('ReturnCheque', body)).toEqual({ Message: '' });
  expect([balance(party), openBills(party), balance(bank) - before]).toEqual([1200, 1200, -118]);
  expect((await ask('ReturnCheque', body)).Message).toContain('returned already');
  // Somebody took cash, and typed the number of a cheque.
  const cash = await save('Receipt', { AccountID: account(), ContraID: 1, Amount: 5, ChequeNo: '78' });
  expect((await ask('ReturnCheque', { ...body, VouID: cash })).Message).toBe('Choose a received cheque.');
  const [row] = await pending('ChequeReturnRegister', { FromDate: today(), ToDate: today() });
  expect(row).toMatchObject({ Amount: 1200, ChequeNo: '77' });
  await ask('DeleteVoucher', { VouID: row.VouID });
  expect([balance(party), openBills(party), balance(bank) - before]).toEqual([-200, -200, 1200]);
});

it('names what waits between the books and the bank, through every edit of a voucher', async () => {
  const own = account(17);
  const party = account();
  const receipt = await save('Receipt', { AccountID: party, ContraID: own, Amount: 700 });
  const payment = await save('Payment', { AccountID: party, ContraID: own, Amount: 300 });
  const old = { VouType: 'Payment', AccountID: party, AccountName: 'Old Party', VouDate: `${year}-03-20`, Amount: 50 };
  expect(await ask('SavePendingBankEntries', { AccountID: own, EntryList: [old, {}] })).toEqual({ Message: '' });
  const load = (Type: string) => ask('LoadBankReconciliation', { AccountID: own, Type, FromDate: `${year}-03-01` });
  const first = await load('Pending Only');
  expect(first.ReportData.map(({ DrAmount, CrAmount }: Data) => DrAmount - CrAmount)).toEqual([-50, 700, -300]);
  const BankDateList = [{ VouID: receipt, BRSBankDate: `${today()}T00:00:00` }];
  expect(await ask('SaveBankDates', { AccountID: own, BankDateList })).toEqual({ Message: '' });
  await save('Receipt', { AccountID: party, ContraID: own, Amount: 750 }, {}, receipt);
  const then = await load('Pending Only');
  expect([then.ReportData.map(({ VouID }: Data) => VouID), then.Balance]).toEqual([
    [first.ReportData[0].VouID, payment],
    450,
  ]);
  expect((await load('All')).ReportData).toHaveLength(3);
  // In another year it still waits, and explains the balance.
  const { Company } = session;
  const nextYear = { AccountID: own, FromDate: `${year + 1}-04-01`, ToDate: `${year + 1}-04-01`, Company };
  expect((await ask('LoadBankReconciliation', nextYear)).ReportData.map(({ VouID }: Data) => VouID)).toEqual([
    first.ReportData[0].VouID,
    payment,
  ]);
  const early = { VouID: payment, BRSBankDate: `${later(today(), -1)}T00:00:00` };
  expect((await ask('SaveBankDates', { AccountID: own, BankDateList: [early] })).Message).toMatch(/cannot .* before/);
  const taken = { VouID: receipt, BRSBankDate: null };
  // Whoever still sees it without a date does not undo the one that somebody else has typed.
  const other = { ...taken, BRSBankDate: `${year}-03-31T00:00:00`, StoredBankDate: null };
  expect((await ask('SaveBankDates', { AccountID: own, BankDateList: [other] })).Message).toContain(
    'Somebody else has typed',
  );
  expect((await load('All')).ReportData[1].BRSBankDate).toContain(today());
  await ask('SaveBankDates', { AccountID: own, BankDateList: [taken] });
  expect((await load('Pending Only')).ReportData).toHaveLength(3);

  // A voucher that is dated later than the bank had it waits anew.
  const header = { AccountID: party, ContraID: own, Amount: 5 };
  const moved = await save('Receipt', header);
  const cleared = { VouID: moved, BRSBankDate: today() };
  expect(await ask('SaveBankDates', { AccountID: own, BankDateList: [cleared] })).toEqual({ Message: '' });
  const waits = async () => (await load('Pending Only')).ReportData.some(({ VouID }: Data) => VouID === moved);
  await save('Receipt', header, {}, moved);
  expect(await waits()).toBe(false);
  database.prepare('UPDATE bank_dates SET BankDate = ? WHERE VouID = ?').run(later(today(), -1), moved);
  await save('Receipt', header, {}, moved);
  expect(await waits()).toBe(true);
});

it.each<[what: string, change: (vouchers: Record<'bill' | 'money' | 'party', number>) => unknown, open: Data]>([
  [
    'the cheque comes back',
    ({ money }) => ask('ReturnCheque', { VouID: money, VouDate: today(), DealerCharges: 50 }),
    { bill: 1000, last: 50 },
  ],
  ['the receipt is deleted', ({ money }) => ask('DeleteVoucher', { VouID: money }), { bill: 1000 }],
  ['the receipt is cancelled', ({ money }) => ask('CancelVoucher', { VouID: money }), { bill: 1000 }],
  ['the receipt is smaller', ({ money, party }) => receive(party, 400, money), { bill: 600 }],
  ['somebody else had paid', ({ money }) => receive(account(), 1000, money), { bill: 1000 }],
  ['the bill is smaller', ({ bill, party }) => owe(party, 700, bill), { money: -300 }],
  ['the bill is deleted', ({ bill }) => ask('DeleteVoucher', { VouID: bill }), { money: -1000 }],
])('money on account pays a bill later, and then %s', async (_, change, open) => {
  const party = account();
  const vouchers: Data = { bill: await owe(party, 1000), money: await receive(party, 1000) };
  await spread(party);
  expect(openOf(party)).toEqual([]);
  await change({ ...vouchers, party } as Parameters<typeof change>[0]);
  vouchers.last = database.prepare('SELECT max(VouID) AS id FROM vouchers').get()!.id;
  expect(openOf(party)).toEqual(Object.entries(open).map(([name, amount]) => [vouchers[name], amount]));
});

it('a bill that was paid with money that is gone is open under its own name', async () => {
  const party = account();
  const money = await receive(party, 1000);
  const bill = await save(
    'Journal',
    {},
    {
      LedgerList: [entry(1, party, 1000), entry(2, expense, -1000)],
      ListOfOutstandingsDTO: [paying(money, -1000, { RefNo: 'REC-1' })],
    },
  );
  expect(openOf(party)).toEqual([]);
  await ask('DeleteVoucher', { VouID: money });
  const [{ FullNo }] = database.prepare('SELECT FullNo FROM vouchers WHERE VouID = ?').all(bill);
  expect(await pending('BillsReceivable', { AccountIDs: String(party) })).toMatchObject([
    { ReferenceNo: FullNo, Balance: 1000 },
  ]);
});

it('a bill is due when it says so itself, whatever settles a part of it or opens it again', async () => {
  const party = account();
  const days = { RefType: 'NR', RefNo: 'Rent', LedgerSNo: '1', Amount: 1000, DueDays: 45 };
  const LedgerList = [entry(1, party, 1000), entry(2, expense, -1000)];
  const bill = await save('Journal', {}, { LedgerList, ListOfOutstandingsDTO: [days] });
  const money = await receive(party, 100, 0, [paying(bill, 100)]);
  await ask('ReturnCheque', { VouID: money, VouDate: today() });
  await save(
    'Journal',
    {},
    {
      LedgerList: [entry(1, party, -100), entry(2, expense, 100)],
      ListOfOutstandingsDTO: [paying(bill, 100)],
    },
  );
  const [row] = await pending('BillsReceivable', { AccountIDs: String(party) });
  expect(row).toMatchObject({ Balance: 900, DueDate: `${later(today(), 45)}T00:00:00`, overdue: false });
  const AVDTO = { AccountID: party, LedgerSNo: '1', VType: 'Receipt', TxtAmountEditValue: -900 };
  const { OutstandingCombo } = await ask('GetOutstandingAdjustmentList', { AVDTO, VouID: 0 });
  expect(OutstandingCombo).toMatchObject([{ Balance: 900, OD: 0 }]);
});

it('accounts that become one begin with one balance, and what the bank had cleared stays cleared', async () => {
  const merge = async (MergeFromID: number, MergeToID: number) =>
    expect(await ask('MergeEntries', { MergeFromID, MergeToID, ComboType: 'AccountName' })).toMatchObject({
      Message: '',
    });
  const begin = (AccountID: number, Amount: number, id = 0) =>
    save('Opening Balance', { AccountID }, { LedgerList: [{ AccountID, Amount }] }, id);
  const [from, to] = [account(), account()];
  const opening = await begin(from, 1000);
  await begin(to, -300);
  await receive(from, 400, 0, [paying(opening, 400)]);
  await merge(from, to);
  const openings = database.prepare(
    "SELECT VouID, Amount FROM vouchers WHERE AccountID = ? AND VoucherType = 'Opening Balance'",
  );
  expect(openings.all(to)).toEqual([{ VouID: opening, Amount: 700 }]);
  expect([balance(to), openOf(to)]).toEqual([300, [[opening, 300]]]);
  await begin(to, 900, opening);
  expect([balance(to), openOf(to)]).toEqual([500, [[opening, 500]]]);

  const even = account();
  await begin(even, -900);
  await merge(even, to);
  expect([openings.all(to), balance(to)]).toEqual([[], -400]);
  expect(openBills(to)).toBe(-400);

  // What a journal had moved between the two is owed by nobody, so the cheque for it stands on account.
  const [one, other] = [account(), account()];
  const moved = await save('Journal', {}, { LedgerList: [entry(1, other, 80), entry(2, one, -80)] });
  const cheque = await receive(other, 80, 0, [paying(moved, 80)]);
  await merge(one, other);
  expect(openOf(other)).toEqual([[cheque, -80]]);

  const banks = [account(17), account(17)];
  const paid = await save('Receipt', { AccountID: to, ContraID: banks[0], Amount: 100 });
  const BankDateList = [{ VouID: paid, BRSBankDate: `${today()}T00:00:00` }];
  await ask('SaveBankDates', { AccountID: banks[0], BankDateList });
  await merge(banks[0], banks[1]);
  const waiting = { AccountID: banks[1], Type: 'Pending Only', FromDate: `${year}-04-01` };
  expect((await ask('LoadBankReconciliation', waiting)).ReportData).toEqual([]);
});

it('keeps ledgers, open bills and the bank in step, whatever happens to vouchers', async () => {
  const own = account(17);
  const parties = [account(), account(), account()];
  let seed = 5;
  const roll = (sides: number) => (seed = (seed * 48271) % 2147483647) % sides;
  const oneOf = <Item>(list: readonly Item[]): Item | undefined => list[roll(Math.max(1, list.length))];
  const amount = () => 1 + roll(60000) / 100;
  const money = "('Receipt', 'Payment')";
  const vouchers = (condition: string) =>
    database
      .prepare(
        `SELECT VouID, VoucherType FROM vouchers WHERE ${condition} AND NOT IsCancelled AND CompanyID = 2
           AND (ContraID = ? OR VoucherType NOT IN ${money})`,
      )
      .all(own) as Data[];
  const ofParties = `EXISTS (SELECT 1 FROM bills WHERE bills.VouID = vouchers.VouID AND bills.AccountID IN (${parties.join()}))`;

  const actions: Record<string, (party: number) => Promise<unknown>> = {
    bill: (party) => owe(party, amount() + 100),
    'bill changed': async () => {
      const { VouID } = oneOf(vouchers(`VoucherType = 'Journal' AND ${ofParties}`)) ?? {};
      const party = VouID && database.prepare('SELECT AccountID FROM postings WHERE VouID = ?').get(VouID)!.AccountID;
      const worth = amount();
      const LedgerList = [entry(1, party, worth), entry(2, expense, -worth)];
      return VouID && save('Journal', {}, { LedgerList }, VouID);
    },
    money: async (AccountID) => {
      const [name, Amount] = [roll(3) ? ('Receipt' as const) : ('Payment' as const), amount()];
      const sign = name === 'Receipt' ? -1 : 1;
      const ListOfOutstandingsDTO = roll(4) ? await adjust(AccountID, sign * Amount, name) : [];
      return save(name, { AccountID, ContraID: own, Amount, ChequeNo: '7' }, { ListOfOutstandingsDTO });
    },
    cheque: async (AccountID) => {
      const Amount = amount();
      const ListOfOutstandingsDTO = await adjust(AccountID, -Amount, 'Receipt');
      return save('PDC Receipt', { AccountID, ContraID: own, Amount, ChequeNo: '8' }, { ListOfOutstandingsDTO });
    },
    passed: async () => {
      const { ReportData } = await ask('ListPostDatedCheques', { Type: '1', VouDate: today() });
      const { VouID } = oneOf(ReportData as Data[]) ?? {};
      return VouID && ask('PassPostDatedCheques', { ListOfVouIDs: [VouID], VouDate: today() });
    },
    returned: async () => {
      const { ReportData } = await ask('ListReceivedCheques');
      const { VouID } = oneOf((ReportData as Data[]).filter(({ AccountID }) => parties.includes(AccountID))) ?? {};
      return VouID && ask('ReturnCheque', { VouID, VouDate: today(), DealerCharges: roll(2) * 50 });
    },
    opened: async () => {
      const { VouID, VoucherType } = oneOf(vouchers(`(VoucherType IN ${money} OR ${ofParties})`)) ?? {};
      const isMoney = VoucherType === 'Receipt' || VoucherType === 'Payment';
      if (VouID && roll(2)) await ask('PrintReport', { VouID });
      return VouID && saveAgain(VouID, isMoney && roll(2) ? oneOf(parties) : 0);
    },
    adjusted: spread,
    gone: async () => {
      const { VouID } = oneOf(vouchers(ofParties)) ?? {};
      return VouID && ask(roll(2) ? 'DeleteVoucher' : 'CancelVoucher', { VouID });
    },
    'not followed for a while': async (AccountID) => {
      const follow = (IsBillwiseOn: boolean) =>
        ask('SaveAccountMaster', { AMDTO: { ...store.get('Account', AccountID), IsBillwiseOn }, SaveAll: true });
      await follow(false);
      await save('Receipt', { AccountID, ContraID: own, Amount: amount() });
      return follow(true);
    },
  };

  const settledTwice = database.prepare(
    `SELECT AccountID, RefVouID, sum((Debit - Credit) * (VouID = RefVouID)) AS worth, sum(Debit - Credit) AS open
     FROM bills GROUP BY 1, 2 HAVING worth * open < -0.001 OR abs(open) > abs(worth) + 0.001`,
  );
  // An adjustment moves money, and has no bill. A bill bears its own name.
  const strangers = database.prepare(
    `SELECT FullNo, RefNo FROM bills JOIN vouchers USING (VouID)
     WHERE RefVouID = VouID AND (VoucherType = 'Reference Adjustment' OR RefNo <> FullNo) AND CompanyID = 2`,
  );
  const before = strangers.all();
  const done = new Set<string>();
  for (let step = 0; step < 300; step++) {
    const [name, act] = oneOf(Object.entries(actions))!;
    const reply = await act(oneOf(parties)!).catch((failure: Error) => ({ Message: failure.message }));
    if (reply && !(reply as Data).Message) done.add(name);
    expect(parties.map(openBills), `${step} ${name}`).toEqual(parties.map(balance));
    expect(settledTwice.all(), `${step} ${name}`).toEqual([]);
    expect(strangers.all(), `${step} ${name}`).toEqual(before);
  }
  expect([...done].sort()).toEqual(Object.keys(actions).sort());
  const { Balance, ReportData } = await ask('LoadBankReconciliation', { AccountID: own, FromDate: `${year}-04-01` });
  const waits = ReportData.reduce((sum: number, row: Data) => sum + row.DrAmount - row.CrAmount, 0);
  expect([Balance, waits]).toEqual([balance(own), expect.closeTo(balance(own), 2)]);
  const sheet = await pending('BalanceSheet', { FromDate: `${year}-04-01`, ToDate: today() });
  const shown = sheet.map((row) => (row.DrAccountID === own ? row.Debit : row.CrAccountID === own ? -row.Credit : 0));
  expect(Math.abs(shown.find(Boolean))).toBe(Math.abs(balance(own)));
});

it('depreciation is a tenth in a leap year too, and is entered in the year that was chosen', async () => {
  const asset = account(9, { Detail: { DepreciationRate: 10 } });
  await save('Journal', {}, { LedgerList: [entry(1, asset, 1000), entry(2, bank, -1000)] });
  // The next year to come whose February has a day more.
  const leap = Math.ceil((yearOf(today()) + 2) / 4) * 4;
  const period = { FromDate: `${leap - 1}-04-01`, ToDate: `${leap}-03-31` };
  const RptDTO = { ...period, VouDate: today(), AccountIDs: String(asset) };
  const { ReportData, RDTO } = await ask('report', { ScreenID: idOf('DepreciationChart'), RptDTO });
  expect([ReportData[0].Depreciation, RDTO.VouDate]).toEqual([100, `${period.ToDate}T00:00:00`]);
});

it('tells from whom tax was held back, in whatever order it was entered', async () => {
  const landlord = account(25, { Detail: { PANNo: 'ABCDE1234F' } });
  const rent = [entry(1, expense, 10_000), entry(2, landlord, -9000), entry(3, defaults.TDS, -1000)];
  await save('Journal', {}, { LedgerList: rent });
  await save('Journal', {}, { LedgerList: [entry(1, landlord, 500), entry(2, defaults.TDS, -500)] });
  const { ReportData } = await ask('report', { ScreenID: idOf('TDSReport'), RptDTO: {} });
  expect(ReportData.map(({ AccountID, PANNo, Amount }: Data) => [AccountID, PANNo, Amount])).toEqual([
    [landlord, 'ABCDE1234F', 1000],
    [landlord, 'ABCDE1234F', 500],
  ]);
});

it('closes a year that is over with two entries, and takes both back', async () => {
  const income = account(19);
  await save('Journal', {}, { LedgerList: [entry(1, bank, 10_000), entry(2, income, -10_000)] });
  const ofYear = (first: number) => ({ Company: { ...session.Company, YearFrom: `${first}-04-01T00:00:00` } });
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${year + 1}-04-10T06:00:00Z`) });
  Object.assign(session, await signIn('administrator'));
  onTestFinished(() => void vi.useRealTimers());
  // In April the year in hand is the new one.
  for (const operation of ['LoadYearEndComboValues', 'ProceedYearEnd'])
    expect((await ask(operation, ofYear(year + 1))).Message).toBe(
      `This year can be closed from 31-03-${year + 2} on. The one until 31-03-${year + 1} is still open: choose "P.Year" in the menu, and open this screen again.`,
    );
  const state = await ask('LoadYearEndComboValues');
  expect(state).toMatchObject({ IsProductUnitExist: false, TradingAccountCombo: [{ Amount: 0 }] });
  const capital = account(13);
  const AMDTO = { ...state.AMDTO, IsBillwiseOn: true, AccountName: store.get('Account', capital)!.AccountName };
  const BDJSON = JSON.stringify([{ Amount: 300 }]);
  // Whoever means the year before is told, also when the profit stays where it is.
  const earlier = { ...AMDTO, IsBillwiseOn: false, ApprovedDate: '2020-03-31' };
  expect((await ask('ProceedYearEnd', { AMDTO: earlier, BDJSON })).Message).toMatch(
    /^This closes the year until 31-03-/,
  );
  expect(await ask('ProceedYearEnd', { AMDTO, BDJSON })).toEqual({ Message: '' });
  const profit = -balance(capital);
  expect(profit).toBeGreaterThan(0);
  expect([balance(ledgers.stock), balance(ledgers.broughtForward)]).toEqual([300, profit - 300]);
  // Somebody else pressed the same button on a screen that still says "Proceed".
  expect((await ask('ProceedYearEnd', { AMDTO, BDJSON })).Message).toContain('somebody else');
  const { AMDTO: done } = await ask('LoadYearEndComboValues');
  expect(await ask('ProceedYearEnd', { AMDTO: done, BDJSON })).toEqual({ Message: '' });
  expect([balance(ledgers.stock), balance(ledgers.broughtForward), balance(capital)]).toEqual([0, 0, 0]);
  // The next year earns nothing, so there is nothing to close.
  vi.setSystemTime(new Date(`${year + 2}-04-10T06:00:00Z`));
  Object.assign(session, await signIn('administrator'));
  expect((await ask('LoadYearEndComboValues', ofYear(year + 2))).Message).toBe(
    `This year can be closed from 31-03-${year + 3} on.`,
  );
});
