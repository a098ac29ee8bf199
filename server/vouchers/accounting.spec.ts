import { afterAll, expect, it } from 'vitest';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import { type KindName, voucherKinds } from '../../src/app/core/constants/voucher-kinds.ts';
import { VVDTO } from '../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { defaultLedgers } from '../settings.ts';
import { startTestServer } from '../test-server.ts';
import { later, today, yearOf } from '../time.ts';
import { ledgers } from './ledgers.ts';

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
const defaults = defaultLedgers(store);
const bank = 9;

let names = 0;
const account = (GroupID = 22, more: Data = {}): number =>
  store.put('Account', { AccountName: `Account ${++names}`, GroupID, IsBillwiseOn: GroupID === 22, ...more }).AccountID;
const expense = account(16);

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

const entry = (SNo: number, AccountID: number, amount: number): Data => ({
  SNo,
  AccountID,
  Debit: Math.max(0, amount),
  Credit: Math.max(0, -amount),
});

/** A bill of a party, as a journal makes it. */
const owe = async (party: number, amount: number): Promise<number> =>
  save('Journal', {}, { LedgerList: [entry(1, party, amount), entry(2, expense, -amount)] });

const paying = (RefVouID: number, Amount: number, more: Data = {}): Data => ({
  RefType: 'AR',
  RefID: RefVouID,
  RefVouID,
  LedgerSNo: '1',
  Amount: -Amount,
  ...more,
});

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
  ['a receipt without a bank', 'Receipt', { AccountID: expense, Amount: 5 }, {}, 'Cash or bank account is required.'],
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
    'a GST journal without stat type',
    'GST Inward',
    { AccountID: bank, ContraID: expense },
    {},
    'Stat Type is required.',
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
  const [party, before] = [account(25), [defaults.CGST, defaults.SGST].map(balance)];
  const row = { SNo: 1, TaxableAmount: 1000, Tax1Amount: 90, Tax2Amount: 90, IGSTAmount: 0 };
  const header = { AccountID: party, ContraID: expense, GSTStatType, DocNo: 'A-1', Amount: 999 };
  const id = await save('GST Inward', header, { BDList: [row] });
  expect(balance(party)).toBe(-amount);
  expect([defaults.CGST, defaults.SGST].map((tax, index) => balance(tax) - before[index])).toEqual(taxes);
  const opened = await ask('FillVoucherDetails', { VVDTO: { ...VVDTO(), TDTO: { VouID: id } } });
  expect(opened.VMDTO.BDList).toMatchObject([row]);
  expect(opened.VMDTO.T.Amount).toBe(amount);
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

it('opens the bills again when a cheque comes back, and charges what that cost', async () => {
  const [party, before] = [account(), balance(bank)];
  const bill = await owe(party, 1000);
  const header = { AccountID: party, ContraID: bank, Amount: 1200, ChequeNo: '77' };
  const receipt = await save('Receipt', header, { ListOfOutstandingsDTO: [paying(bill, 1000)] });
  const body = { VouID: receipt, VouDate: today(), BankCharges: 118, DealerCharges: 200 };
  expect(await ask('ReturnCheque', body)).toEqual({ Message: '' });
  expect([balance(party), openBills(party), balance(bank) - before]).toEqual([1200, 1200, -118]);
  expect((await ask('ReturnCheque', body)).Message).toContain('returned already');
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
  await ask('SaveBankDates', { AccountID: own, BankDateList: [{ VouID: receipt, BRSBankDate: null }] });
  expect((await load('Pending Only')).ReportData).toHaveLength(3);
});

it('keeps ledgers, open bills and the bank in step, whatever happens to vouchers', async () => {
  const own = account(17);
  const parties = [account(), account(), account()];
  let seed = 5;
  const roll = (sides: number) => (seed = (seed * 48271) % 2147483647) % sides;
  const bills = new Map<number, { id: number; amount: number }[]>(parties.map((party) => [party, []]));
  const alive: { id: number; name: 'Receipt' | 'Payment'; party: number }[] = [];
  for (let step = 0; step < 120; step++) {
    const party = parties[roll(parties.length)];
    const action = roll(6);
    if (action === 0) {
      const amount = 100 + roll(90000) / 100;
      bills.get(party)!.push({ id: await owe(party, amount), amount });
    } else if (action === 1 && alive.length) {
      const [{ id }] = alive.splice(roll(alive.length), 1);
      await ask(roll(2) ? 'DeleteVoucher' : 'CancelVoucher', { VouID: id });
    } else {
      const changed = action === 2 && alive.length ? alive.splice(roll(alive.length), 1)[0] : undefined;
      const name = changed?.name ?? (roll(3) ? 'Receipt' : 'Payment');
      const payer = changed?.party ?? party;
      const Amount = 1 + roll(20000) / 100;
      const bill =
        name === 'Receipt' && !changed ? bills.get(payer)!.find(({ amount }) => amount >= Amount) : undefined;
      if (bill) bill.amount -= Amount;
      const lists = { ListOfOutstandingsDTO: bill ? [paying(bill.id, Amount)] : [] };
      const id = await save(name, { AccountID: payer, ContraID: own, Amount }, lists, changed?.id);
      alive.push({ id, name, party: payer });
    }
  }
  expect(parties.map(openBills)).toEqual(parties.map(balance));
  const { Balance, ReportData } = await ask('LoadBankReconciliation', { AccountID: own, FromDate: `${year}-04-01` });
  const waits = ReportData.reduce((sum: number, row: Data) => sum + row.DrAmount - row.CrAmount, 0);
  expect([Balance, waits]).toEqual([balance(own), expect.closeTo(balance(own), 2)]);
  const sheet = await pending('BalanceSheet', { FromDate: `${year}-04-01`, ToDate: today() });
  const shown = sheet.map((row) => (row.DrAccountID === own ? row.Debit : row.CrAccountID === own ? -row.Credit : 0));
  expect(Math.abs(shown.find(Boolean))).toBe(Math.abs(balance(own)));
});

it('closes a year with two entries, and takes both back', async () => {
  const income = account(19);
  await save('Journal', {}, { LedgerList: [entry(1, bank, 10_000), entry(2, income, -10_000)] });
  const state = await ask('LoadYearEndComboValues');
  expect(state).toMatchObject({ IsProductUnitExist: false, TradingAccountCombo: [{ Amount: 0 }] });
  const capital = account(13);
  const AMDTO = { ...state.AMDTO, IsBillwiseOn: true, AccountName: store.get('Account', capital)!.AccountName };
  const BDJSON = JSON.stringify([{ Amount: 300 }]);
  expect(await ask('ProceedYearEnd', { AMDTO, BDJSON })).toEqual({ Message: '' });
  const profit = -balance(capital);
  expect(profit).toBeGreaterThan(0);
  expect([balance(ledgers.stock), balance(ledgers.broughtForward)]).toEqual([300, profit - 300]);
  // Somebody else pressed the same button on a screen that still says "Proceed".
  expect((await ask('ProceedYearEnd', { AMDTO, BDJSON })).Message).toContain('somebody else');
  const { AMDTO: done } = await ask('LoadYearEndComboValues');
  expect(await ask('ProceedYearEnd', { AMDTO: done, BDJSON })).toEqual({ Message: '' });
  expect([balance(ledgers.stock), balance(ledgers.broughtForward), balance(capital)]).toEqual([0, 0, 0]);
});
