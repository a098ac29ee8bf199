import { afterAll, expect, it, onTestFinished, vi } from 'vitest';
import { idOf, type Screen } from '../../../src/app/core/constants/screens.ts';
import { GSTStatTypes } from '../../../src/app/core/constants/vocabulary.ts';
import type { KindName } from '../../../src/app/core/constants/voucher-kinds.ts';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { later, today, yearOf } from '../../basics/time.ts';
import { accountGroups } from '../../masters/business/groups.ts';
import { ledgers } from '../../masters/business/program-ledgers.ts';
import { Records } from '../../steps/records.ts';
import { steps } from '../../steps/steps.ts';
import { startLedgerHouse } from '../../testing/ledger-house.ts';

const {
  database,
  store,
  stop,
  signIn,
  session,
  ask,
  defaults,
  bank,
  account,
  expense,
  registered,
  balance,
  openBills,
  save,
  entry,
  owe,
  paying,
  pending,
  year,
} = await startLedgerHouse();
afterAll(stop);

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

it.each([
  ['OLD-1', 'OLD-2'],
  ['OLD-1', ''],
  ['', ''],
])('old bills "%s" and "%s" of a party need a journal each, as they are due on different days', async (...names) => {
  const [party, other] = [account(22, { AccountName: 'Old Debtor' }), account()];
  const made = (LedgerSNo: number, RefNo: string, Amount: number, DueDays: number) =>
    ({ RefType: 'NR', LedgerSNo, RefNo, Amount, DueDays }) as Data;
  const bills = [made(1, names[0], 1000, 10), made(2, names[1], 500, 60)];
  const rows = [entry(1, party, 1000), entry(2, party, 500), entry(3, expense, -1500)];
  const both = save('Journal', {}, { LedgerList: rows, ListOfOutstandingsDTO: bills });
  await expect(both).rejects.toThrow('makes one bill of "Old Debtor". Enter the next one in another journal.');
  // Each of them may stand beside those of others.
  for (const { RefNo, Amount, DueDays } of bills) {
    const LedgerList = [entry(1, party, Amount), entry(2, other, 70), entry(3, expense, -Amount - 70)];
    const ListOfOutstandingsDTO = [made(1, RefNo, Amount, DueDays), made(2, 'X-7', 70, 5)];
    await save('Journal', {}, { LedgerList, ListOfOutstandingsDTO });
  }
  const open = await pending('BillsReceivable', { AccountIDs: String(party) });
  expect(open.map(({ Balance, DueDate }) => [Balance, String(DueDate).slice(0, 10)])).toEqual([
    [1000, later(today(), 10)],
    [500, later(today(), 60)],
  ]);
});

it('enters what was paid to anybody where the business is not under GST', async () => {
  const settings = store.get('Setting', 1)!;
  store.put('Setting', { ...settings, Company: { ...settings.Company, EnableGST: false } });
  onTestFinished(() => void store.put('Setting', settings));
  const before = [balance(defaults.Cash), balance(expense)];
  const header = { AccountID: defaults.Cash, ContraID: expense, GSTStatType: 5, DocNo: 'T-1' };
  await save('GST Inward', header, { BDList: [{ SNo: 1, TaxableAmount: 590 }] });
  expect([balance(defaults.Cash) - before[0], balance(expense) - before[1]]).toEqual([-590, 590]);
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

it.each<[Screen, group: string]>([
  ['OtherAccounts', 'Indirect Expenses'],
  ['AccountMaster', 'Indirect Expenses'],
  ['Customer', 'Sundry Debtors'],
  ['Vendor', 'Sundry Creditors'],
])('files a new account of the screen %s under "%s", unless somebody chooses another group', async (screen, group) => {
  const { AccountGroupCombo } = await ask('LoadAccountComboValues', { ScreenID: idOf(screen) });
  expect(AccountGroupCombo[0].GroupName).toBe(group);
});

it('counts incomes and expenses so far in the first year of the books, also when their group is mended later', async () => {
  const [bank, rent] = [17, 16];
  const insurance = account(bank);
  const id = await save(
    'Opening Balance',
    { AccountID: insurance },
    { LedgerList: [{ AccountID: insurance, Amount: 900 }] },
  );
  const counts = () => database.prepare('SELECT DISTINCT VouDate FROM postings WHERE VouID = ?').all(id);
  const move = async (GroupID: number) => {
    const AMDTO = { ...store.get('Account', insurance), GroupID, AccountType: 'GENERAL' };
    expect((await ask('SaveAccountMaster', { AMDTO, SaveAll: true })).Message).toBe('');
  };
  expect(counts()).toEqual([{ VouDate: `${year}-03-31` }]);
  await move(rent);
  expect(counts()).toEqual([{ VouDate: `${year}-04-01` }]);
  await save('Opening Balance', { AccountID: insurance }, { LedgerList: [{ AccountID: insurance, Amount: 950 }] }, id);
  expect(counts()).toEqual([{ VouDate: `${year}-04-01` }]);
  await move(bank);
  expect(counts()).toEqual([{ VouDate: `${year}-03-31` }]);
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

it.each([
  ['says what it has not settled', 100, 0, 'Amount Yet To Be Adjusted : 100.00'],
  ['says nothing once all is settled', 100, 100, ''],
  ['becomes a bill of its own where no other is left', 1500, 1000, ''],
])('a journal that credits somebody who owes 1000 %s', async (_, credited, AdjustedAmount, told) => {
  const party = account();
  await owe(party, 1000);
  const entered = { VType: 'Journal', BehaviourValue: 1, TxtAmountEditValue: -credited };
  const AVDTO = { AccountID: party, LedgerSNo: '1', ...entered };
  const { OutstandingCombo } = await ask('GetOutstandingAdjustmentList', { AVDTO, VouID: 0 });
  const OutstandingListJSON = JSON.stringify([{ ...OutstandingCombo[0], AdjustedAmount }]);
  expect((await ask('SaveAdjustmentDetails', { AVDTO, OutstandingListJSON })).Message).toBe(told);
  // Whoever bills a service means a bill of its own.
  const service = { AVDTO, OutstandingListJSON, VVDTO: { IsPOSMode: true } };
  expect((await ask('SaveAdjustmentDetails', service)).Message).toBe('');
});

it.each([
  [
    'a supplier says that his bill is as open as before',
    accountGroups.vendors,
    -2360,
    'Amount Yet To Be Adjusted : 590.00',
  ],
  ['a customer is a bill of its own', accountGroups.customers, -100, ''],
])('a debit note to %s', async (_, group, before, told) => {
  const party = account(group, { IsBillwiseOn: true });
  await owe(party, before);
  const AVDTO = { AccountID: party, LedgerSNo: '1', VType: 'Journal', BehaviourValue: 1, TxtAmountEditValue: 590 };
  const { OutstandingCombo: OutstandingListJSON } = await ask('GetOutstandingAdjustmentList', { AVDTO, VouID: 0 });
  const VVDTO = { IsPOSMode: true, TDTO: { GSTStatType: GSTStatTypes.DebitNote } };
  expect((await ask('SaveAdjustmentDetails', { AVDTO, VVDTO, OutstandingListJSON })).Message).toBe(told);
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

  const [mason, painter] = [account(25), account(25)];
  const other = account(12, { AccountName: 'TDS On Contracts' });
  const held = async (...rows: [id: number, amount: number][]) => {
    const LedgerList = rows.map(([id, amount], index) => entry(index + 1, id, amount));
    const VouID = await save('Journal', {}, { LedgerList });
    const { ReportData: all } = await ask('report', { ScreenID: idOf('TDSReport'), RptDTO: {} });
    return all.flatMap((row: Data) => (row.VouID === VouID ? [[row.AccountID, row.Amount]] : []));
  };
  const told = [
    [mason, 1],
    [painter, 3],
  ];
  const [work, first, second] = [
    [bank, 400],
    [mason, -99],
    [painter, -297],
  ] as [number, number][];
  expect(await held(work, first, [other, -1], second, [other, -3])).toEqual(told);
  expect(await held(work, first, second, [other, -1], [defaults.TDS, -3])).toEqual(told);
  expect(await held([bank, 399], [mason, -99], second, [other, -3])).toEqual([[painter, 3]]);
  // What a customer holds back is no tax that the business owes.
  const receivable = account(12, { AccountName: 'TDS Receivable' });
  expect(await held([receivable, 200], [mason, -200])).toEqual([]);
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
