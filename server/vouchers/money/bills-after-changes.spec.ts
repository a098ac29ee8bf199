import { afterAll, expect, it, vi } from 'vitest';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { later, today } from '../../basics/time.ts';
import { freshNumbers, startDice } from '../../testing/chance.ts';
import { startLedgerHouse } from '../../testing/ledger-house.ts';

// These books begin with this year, and some of the cheques are weeks old.
vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-23T12:00:00+05:30') });
const {
  database,
  store,
  stop,
  session,
  ask,
  adjust,
  bank,
  account,
  expense,
  balance,
  openBills,
  openOf,
  save,
  saveAgain,
  entry,
  owe,
  receive,
  paying,
  spread,
  pending,
  year,
} = await startLedgerHouse();
afterAll(stop);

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

it.each([
  ['each on its own day', null, [2, 1]],
  ['all on the day that somebody has typed', 0, [0, 0]],
])('passes post-dated cheques together, %s', async (_, typed, days) => {
  const ago = (count: number) => later(today(), -count);
  const cheque = (count: number) =>
    save('PDC Receipt', { AccountID: account(), ContraID: bank, Amount: 70, VouDate: `${ago(count)}T00:00:00` });
  const ListOfVouIDs = [await cheque(2), await cheque(1)];
  const VouDate = typed === null ? null : ago(typed);
  expect(await ask('PassPostDatedCheques', { ListOfVouIDs, VouDate })).toEqual({ Message: '' });
  const made = database.prepare("SELECT VouDate FROM vouchers WHERE data ->> '$.TDTO.ReferenceVouID' = ?");
  expect(ListOfVouIDs.map((id) => made.get(id)!.VouDate)).toEqual(days.map(ago));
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
  expect((await ask('ReturnCheque', { ...body, VouID: cash })).Message).toContain('went into "Cash"');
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
  // Who began in mid-year has cheques of November, which stand in the balance that he has entered.
  const late = { ...old, VouDate: `${year}-11-20` };
  expect((await ask('SavePendingBankEntries', { AccountID: own, EntryList: [late] })).Message).toContain(
    `Old Party: type 31-03-${year}, the day before the books began`,
  );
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

const usual = 5;

it.each([usual, ...freshNumbers])(
  'keeps ledgers, bills and the bank in step, whatever happens (%d)',
  async (number) => {
    const own = account(17);
    const parties = [account(), account(), account()];
    const roll = startDice(number);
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
    // Few numbers leave one out, but this one has them all.
    if (number === usual) expect([...done].sort()).toEqual(Object.keys(actions).sort());
    const { Balance, ReportData } = await ask('LoadBankReconciliation', { AccountID: own, FromDate: `${year}-04-01` });
    const waits = ReportData.reduce((sum: number, row: Data) => sum + row.DrAmount - row.CrAmount, 0);
    expect([Balance, waits]).toEqual([balance(own), expect.closeTo(balance(own), 2)]);
    const sheet = await pending('BalanceSheet', { FromDate: `${year}-04-01`, ToDate: today() });
    const shown = sheet.map((row) => (row.DrAccountID === own ? row.Debit : row.CrAccountID === own ? -row.Credit : 0));
    expect(Math.abs(shown.find(Boolean))).toBe(Math.abs(balance(own)));
  },
);
