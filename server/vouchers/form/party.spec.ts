import { afterAll, expect, onTestFinished, test } from 'vitest';
import { idOf, type Screen } from '../../../src/app/core/constants/screens.ts';
import { GSTStatTypes } from '../../../src/app/core/constants/vocabulary.ts';
import { underLut } from '../../../src/app/core/gst-taxes.ts';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { today } from '../../basics/time.ts';
import { accountGroups } from '../../masters/business/groups.ts';
import { withRatesAt } from '../../masters/goods/products.ts';
import { startTestServer } from '../../testing/server.ts';
import { price } from '../prices/price-of-a-row.ts';

const { book, ask, stop } = await startTestServer();
afterAll(stop);
const { store } = book;
const VT = store.find('VoucherType', 'GST Invoice')!;
const plain = 103;
const onTerms = store.put('Account', {
  ...store.get('Account', plain),
  AccountID: 0,
  AccountName: 'Vaigai Stores',
  AccountType: 'CASH',
  Detail: { CDRate: 2, Taxation: 1 },
}).AccountID;

/** A new invoice, or another voucher, for which these parties were chosen, one after the other. */
async function begin(parties: readonly number[], typed: Data = {}, series = VT, header: Data = {}): Promise<Data> {
  const TDTO = { VoucherTypeID: series.VoucherTypeID, VouDate: `${today()}T06:00:00.000Z`, VouID: 0, ...header };
  let state = await ask('GetMaximumVouNo', { VVDTO: { ...VVDTO(), VT: series, TDTO } });
  state.BMDTO = { ...state.BMDTO, ...typed };
  for (const AccountID of parties)
    state = (await ask('LoadVoucherAccountComboValues', { VVDTO: { ...state, AMDto: { AccountID } }, BDJSON: '[]' }))
      .VVDTO;
  return state;
}

test.each<[what: string, parties: number[], typed: Data, terms: unknown[]]>([
  ['of a party without any', [plain], {}, ['CREDIT', 0, 0]],
  ['of the party', [onTerms], {}, ['CASH', 2, 1]],
  ['of the last party that was chosen', [onTerms, plain], {}, ['CREDIT', 0, 0]],
  ['that somebody typed', [onTerms], { CDRate: 5 }, ['CASH', 5, 1]],
])('an invoice has the terms %s', async (_, parties, typed, terms) => {
  const { BMDTO, BMDDTO } = await begin(parties, typed);
  expect([BMDTO.BillType, BMDTO.CDRate || 0, BMDDTO.Taxation || 0]).toEqual(terms);
});

test('where the rates of a series contain the tax, they do so whoever was chosen before', async () => {
  const { VoucherTypeID } = VT;
  store.put('VoucherSettings', { VoucherTypeID, TaxIncludedInProductRates: true });
  onTestFinished(() => store.remove('VoucherSettings', VoucherTypeID));
  const inclusive = await begin([onTerms, plain]);
  expect(inclusive.BMDDTO.Taxation).toBe(1);
  // Somebody has said that the tax is added to this bill.
  const state = { ...inclusive, BMDDTO: { ...inclusive.BMDDTO, Taxation: 0 } };
  const { VVDTO } = await ask('LoadVoucherAccountComboValues', { VVDTO: state, BDJSON: '[]' });
  expect(VVDTO.BMDDTO.Taxation).toBe(0);
});

test('what a party brought goes when another one is chosen, and what somebody typed stays', async () => {
  const { TransportID } = store.put('Transport', { TransportName: 'Kaveri Lorry', TransportGSTNo: '33K' });
  const account = store.get('Account', plain)!;
  const generous = store.put('Account', {
    ...account,
    AccountID: 0,
    AccountName: 'Generous',
    IsBillwiseOn: true,
    Detail: { CreditDays: 45 },
    Addresses: [{ ...account.Addresses[0], TransportName: 'Kaveri Lorry' }],
  }).AccountID;
  const strict = store.put('Account', { AccountName: 'Strict', GroupID: account.GroupID }).AccountID;
  const brought = ({ AMDto, BMDDTO: { DueDays, TransportID, TransportGST } }: Data) => [
    DueDays,
    TransportID,
    TransportGST,
    AMDto.IsBillwiseOn,
  ];
  expect(brought(await begin([generous]))).toEqual([45, TransportID, '33K', true]);
  expect(brought(await begin([generous, strict]))).toEqual([0, 0, '', false]);
  const state = await begin([generous]);
  const BMDDTO = { ...state.BMDDTO, DueDays: 7, TransportGST: '33X' };
  const asked = { VVDTO: { ...state, BMDDTO, AMDto: { AccountID: strict } }, BDJSON: '[]' };
  expect(brought((await ask('LoadVoucherAccountComboValues', asked)).VVDTO)).toEqual([7, 0, '33X', false]);
});

test('goods leave from the warehouse of their customer, unless somebody chose another one', async () => {
  const [depot, attic] = ['Depot', 'Attic'].map(
    (WarehouseName) => store.put('Warehouse', { WarehouseName }).WarehouseID,
  );
  const account = { ...store.get('Account', plain), AccountID: 0, AccountName: 'Far Off' };
  const far = store.put('Account', { ...account, Detail: { DefaultWarehouseID: depot } }).AccountID;
  const begun = await begin([]);
  // Screens begin with the usual warehouse.
  const leaves = async (FromWarehouseID: number, ...parties: number[]) => leavesIn(0, FromWarehouseID, ...parties);
  const leavesIn = async (VouID: number, FromWarehouseID: number, ...parties: number[]) => {
    let state = { ...begun, TDTO: { ...begun.TDTO, VouID }, BMDDTO: { ...begun.BMDDTO, FromWarehouseID } };
    for (const AccountID of parties)
      state = (await ask('LoadVoucherAccountComboValues', { VVDTO: { ...state, AMDto: { AccountID } }, BDJSON: '[]' }))
        .VVDTO;
    return state.BMDDTO.FromWarehouseID;
  };
  expect([await leaves(1, far), await leaves(1, far, plain), await leaves(1, plain, far)]).toEqual([depot, 1, depot]);
  expect(await leaves(attic, plain, far)).toBe(attic);
  // Those of a saved bill have left already, whoever turns out to have bought them.
  const { VouID } = book.database.prepare("SELECT VouID FROM vouchers WHERE VoucherType = 'Sale' LIMIT 1").get()!;
  expect(await leavesIn(Number(VouID), 1, plain, far)).toBe(1);
});

test('a delivery note of the counter has the discount that the shop grants everybody, beyond all limits', async () => {
  const [setting, product] = [store.get('Setting', 1)!, store.get('Product', 1)!];
  onTestFinished(() => void (store.put('Setting', setting), store.put('Product', product)));
  const shop = { FixedCashDiscountForPOS: 10, POSWorkFlowSetup: 'Hold And Save' };
  store.put('Setting', { ...setting, Company: { ...setting.Company, ...shop } });
  store.put('Product', { ...product, Details: [{ LocationID: 1, MaxDiscountRate: 5 }] });
  const series = store.find('VoucherType', 'Delivery Note')!;
  const bill = await begin([plain]);
  const note = { ...bill, VT: series, BMDTO: { ...bill.BMDTO, CDRate: 10 } };
  const row = { SNo: 1, ProductID: 1, Qty: 3 };
  const { BDDTO } = await ask('FillVoucherProductDetails', { BDJSON: JSON.stringify([row]), VVDTO: note });
  const TDTO = { ...bill.TDTO, VoucherTypeID: series.VoucherTypeID, Amount: Math.round(BDDTO.NetAmount) };
  const { Message } = await ask('SaveVoucher', { VVDTO: { ...note, TDTO }, BDList: [{ ...row, ...BDDTO }] });
  expect(Message).toBe('');
});

test('goods that came from a document of one party are not billed to another', async () => {
  const series = store.find('VoucherType', 'Delivery Note')!;
  const note = await begin([plain]);
  const delivered = await sell({ ...note, VT: series, TDTO: { ...note.TDTO, VoucherTypeID: series.VoucherTypeID } });
  expect(delivered.Message).toBe('');
  const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO: await begin([plain]), BDJSON: '[]' });
  const ListOfRData = [{ ...ReportData.at(-1), ImportQty: 1 }];
  const bill = await begin([plain]);
  const { BDCombo } = await ask('PendingItemsValidateAndProceed', { VVDTO: bill, ListOfRData, BDJSON: '[]' });

  const VVDTO = { ...bill, AMDto: { AccountID: onTerms } };
  const corrected = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: JSON.stringify(BDCombo) });
  const name = store.get('Account', plain)!.AccountName;
  expect(corrected.ForeignRows).toMatchObject([{ Source: expect.stringMatching(`^Delivery Note .* of "${name}"$`) }]);
  const saved = async (state: Data) => {
    const TDTO = { ...state.TDTO, Amount: Math.round(BDCombo[0].NetAmount) };
    return (await ask('SaveVoucher', { VVDTO: { ...state, TDTO }, BDList: BDCombo })).Message;
  };
  expect(await saved(corrected.VVDTO)).toMatch(/comes from Delivery Note .*choose that party/);
  // Whoever works with other customers does not learn this one's name by naming lines.
  const role = store.find('Role', 'Billing Clerk')!;
  store.put('Role', { ...role, AccountIDs: String(onTerms) });
  const asked = { VVDTO, BDJSON: JSON.stringify(BDCombo) };
  expect((await ask('LoadVoucherAccountComboValues', asked, 'clerk')).ForeignRows).toMatchObject([
    { Source: 'a document of another party' },
  ]);
  store.put('Role', role);
  expect(await saved(bill)).toBe('');
});

test('who sells himself stands on the bill where the business wants it, whoever buys', async () => {
  const setting = store.get('Setting', 1)!;
  const user = store.get('User', 1)!;
  onTestFinished(() => void (store.put('Setting', setting), store.put('User', user)));
  store.put('User', { ...user, IsSalesPerson: true });
  store.put('Setting', { ...setting, Company: { ...setting.Company, FixSalesPersonInSaleAsPerMasters: true } });
  expect((await begin([plain])).TDTO.SalesPersonUserID).toBe(user.UserID);
});

test('a special discount is shown where a party has one', async () => {
  const Detail = { SPDRate: 3 };
  const special = store.put('Account', {
    ...store.get('Account', plain),
    AccountID: 0,
    AccountName: 'Special',
    Detail,
  });
  const shown = async (AccountID: number) => (await begin([AccountID])).LblSpecialDiscountVisible;
  expect([await shown(special.AccountID), await shown(plain)]).toEqual([true, false]);
});

test.each<[series: string, where: string, Detail: Data, header: Data, isIntegrated: boolean]>([
  ['GST Invoice', 'Tamil Nadu', {}, {}, false],
  ['GST Invoice', 'Kerala', {}, {}, true],
  ['GST Invoice', 'Tamil Nadu', { GSTNo: '33AADFL6612M1ZA', RegistrationType: 'SEZ' }, {}, true],
  ['Purchase', 'Kerala', { GSTNo: '32AATFM8856A1Z2' }, {}, true],
  ['GST Inward', 'Tamil Nadu', {}, { GSTStatType: GSTStatTypes.GSTInward_Purchase }, false],
  // Customs take the tax of the border, wherever their office lies.
  ['GST Inward', 'Tamil Nadu', {}, { GSTStatType: GSTStatTypes.IGSTPaymentForImport }, true],
])(
  '%s for somebody in %s tells whether its rows bear IGST (%j %j)',
  async (series, State, Detail, header, expected) => {
    const Addresses = [{ City: 'Somewhere', State, Country: 'India' }];
    const AccountName = `Party ${series} ${State} ${JSON.stringify([Detail, header])}`;
    const { AccountID } = store.put('Account', { AccountName, GroupID: accountGroups.customers, Detail, Addresses });
    const state = await begin([AccountID], {}, store.find('VoucherType', series)!, header);
    expect(state.IsIGSTApplicable).toBe(expected);
  },
);

test.each([
  ['without a GST number is taxed where his goods go', '', '32'],
  ['stays in the state of his GST number', '33AABFS4821K1ZA', '33'],
])('a customer %s', async (AccountName, GSTNo, code) => {
  const Addresses = ['Tamil Nadu', 'Kerala'].map((State, index) => ({
    AccountAddressID: index + 1,
    State,
    Country: 'India',
  }));
  const customer = { AccountName, GroupID: accountGroups.customers, Detail: { GSTNo }, Addresses };
  const { AccountID } = store.put('Account', customer);
  const state = await begin([AccountID]);
  expect(state.IsIGSTApplicable).toBe(false);
  const typed = { SNo: 1, ProductID: 1, Qty: 1 };
  const { BDDTO } = await ask('FillVoucherProductDetails', { BDJSON: JSON.stringify([typed]), VVDTO: state });
  const there = { ...state, BMDTO: { ...state.BMDTO, BillingAddressID: 1, ShippingAddressID: 2 } };
  const asked = { VVDTO: there, BDListJSON: JSON.stringify([{ ...typed, ...BDDTO }]) };
  const { VVDTO, BDCombo } = await ask('ReCalculateAllDetails', asked);
  VVDTO.TDTO.Amount = Math.round(BDCombo[0].NetAmount);
  const { Message, Transaction } = await ask('SaveVoucher', { VVDTO, BDList: BDCombo });
  const { StateCode } = book.database.prepare('SELECT StateCode FROM vouchers WHERE VouID = ?').get(Transaction.VouID)!;
  expect([Message, VVDTO.IsIGSTApplicable, BDCombo[0].IGSTAmount > 0, StateCode]).toEqual([
    '',
    code === '32',
    code === '32',
    code,
  ]);
  // The next one has his own addresses.
  expect(
    (await ask('LoadVoucherAccountComboValues', { VVDTO: { ...VVDTO, AMDto: { AccountID: plain } }, BDJSON: '[]' }))
      .VVDTO.BMDTO,
  ).not.toHaveProperty('ShippingAddressID');
});

test('only what goes abroad or to an SEZ can be billed without tax, and the next party pays it again', async () => {
  const [address] = store.get('Account', plain)!.Addresses;
  const Addresses = [{ ...address, Country: 'Sri Lanka' }];
  const abroad = store.put('Account', { AccountName: 'Galle Lamps', GroupID: accountGroups.customers, Addresses });
  const state = await begin([abroad.AccountID]);
  expect([state.CmbTaxationVisible, state.MayGoUntaxed]).toEqual([true, true]);
  const BMDDTO = { ...state.BMDDTO, Taxation: underLut };
  const next = async (AccountID: number) => {
    const VVDTO = { ...state, BMDDTO, AMDto: { AccountID } };
    const reply = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: '[]' });
    return [reply.VVDTO.MayGoUntaxed, reply.VVDTO.BMDDTO.Taxation];
  };
  expect([await next(abroad.AccountID), await next(plain)]).toEqual([
    [true, underLut],
    [false, 0],
  ]);

  // What was sold without tax comes back without it.
  const typed = { SNo: 1, ProductID: 1, Qty: 3 };
  const untaxed = { ...state, BMDDTO };
  const { BDDTO } = await ask('FillVoucherProductDetails', { BDJSON: JSON.stringify([typed]), VVDTO: untaxed });
  const row = { ...typed, ...BDDTO };
  expect([row.IGSTAmount, row.NetAmount]).toEqual([0, row.TaxableAmount]);
  const VVDTO = { ...untaxed, TDTO: { ...state.TDTO, Amount: row.NetAmount } };
  expect((await ask('SaveVoucher', { VVDTO, BDList: [row] })).Message).toBe('');
  const series = store.find('VoucherType', 'Sales Return')!;
  const back = async (Taxation: number) => {
    const TDTO = { ...state.TDTO, VoucherTypeID: series.VoucherTypeID };
    const VVDTO = { ...untaxed, VT: series, TDTO, BMDDTO: { Taxation } };
    const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: '[]' });
    const ListOfRData = [{ ...ReportData[0], ImportQty: 1 }];
    return ask('PendingItemsValidateAndProceed', { VVDTO, ListOfRData, BDJSON: '[]' });
  };
  // An empty return goes on with the taxation of the invoice.
  for (const taxation of [0, underLut]) {
    const { VVDTO, BDCombo } = await back(taxation);
    expect(VVDTO.BMDDTO.Taxation).toBe(underLut);
    expect(BDCombo[0]).toMatchObject({ Qty: 1, IGSTAmount: 0 });
  }
});

/** Sells three bulbs on the terms of an invoice that was begun. */
async function sell(state: Data, DiscountRate = 0): Promise<Data> {
  const typed = { SNo: 1, ProductID: 1, Qty: 3 };
  const { BDDTO } = await ask('FillVoucherProductDetails', { BDJSON: JSON.stringify([typed]), VVDTO: state });
  const terms = { taxed: true, interstate: false, inclusive: false, cashDiscount: 0, specialDiscount: 0 };
  const row: Data = { ...typed, ...BDDTO, DiscountRate };
  Object.assign(row, price(row, terms, 'DiscountRate'));
  const VVDTO = { ...state, TDTO: { ...state.TDTO, Amount: Math.round(row.NetAmount) } };
  return { row, ...(await ask('SaveVoucher', { VVDTO, BDList: [row] })) };
}

test.each([
  [10, ''],
  [10.5, '"LED Bulb 9 W" is sold with 10 % discount at most: its "Max Disc%" says so.'],
])('a discount of %d %% where 10 are allowed', async (DiscountRate, message) => {
  const product = store.get('Product', 1)!;
  store.put('Product', { ...product, Details: [{ LocationID: 1, MaxDiscountRate: 10 }] });
  const { Message } = await sell(await begin([plain]), DiscountRate);
  expect(Message.replace(/^"[^"]+"/, '"LED Bulb 9 W"')).toBe(message);
});

const forAll = { party: onTerms, FixedCashDiscountForPOS: 3 };
test.each<[what: string, state: Data, isAllowed: boolean]>([
  ['a cash discount on the whole bill', { BMDTO: { CDRate: 90 } }, false],
  ['a special discount', { BMDTO: { SPDRate: 10.5 } }, false],
  ['a line that takes something off', { ExpensesCombo: [{ AccountID: 16, AddLess: '-', Amount: 100 }] }, false],
  ['all of them together within the limit', { BMDTO: { CDRate: 5, SPDRate: 5 } }, true],
  ['what the customer has agreed upon, and the limit beside it', { party: onTerms, BMDTO: { CDRate: 12 } }, true],
  ['more than both', { party: onTerms, BMDTO: { CDRate: 13 } }, false],
  ['what everybody gets, where that is more than his own terms', { ...forAll, BMDTO: { CDRate: 13 } }, true],
  ['and not both of them', { ...forAll, BMDTO: { CDRate: 14 } }, false],
])('the limit for discounts counts %s', async (_, { party = plain, BMDTO, ExpensesCombo, ...everybody }, isAllowed) => {
  const setting = store.get('Setting', 1)!;
  onTestFinished(() => void store.put('Setting', setting));
  store.put('Setting', { ...setting, Company: { ...setting.Company, ...everybody } });
  const [product, account] = [store.get('Product', 1)!, store.get('Account', party)!];
  onTestFinished(() => void (store.put('Product', product), store.put('Account', account)));
  const limited = { ...product, Details: [{ LocationID: 1, MaxDiscountRate: 10 }] };
  store.put('Product', withRatesAt(store, limited, 1, { SalesRate: 100 }));
  store.put('Account', { ...account, Detail: { CDRate: party === onTerms ? 2 : 0 } });
  const state = await begin([party]);
  const terms = { ...state, BMDTO: { ...state.BMDTO, ...BMDTO }, ...(ExpensesCombo && { ExpensesCombo }) };
  const { BDDTO } = await ask('FillVoucherProductDetails', {
    BDJSON: JSON.stringify([{ SNo: 1, ProductID: 1, Qty: 3 }]),
    VVDTO: terms,
  });
  const off = ExpensesCombo?.[0].Amount ?? 0;
  const VVDTO = { ...terms, TDTO: { ...state.TDTO, Amount: Math.round(BDDTO.NetAmount - off) } };
  const { Message } = await ask('SaveVoucher', { VVDTO, BDList: [{ SNo: 1, ProductID: 1, Qty: 3, ...BDDTO }] });
  expect(Message).toMatch(isAllowed ? /^$/ : /with 10 % discount at most/);
});

test('a party brings its sales person as long as he is active', async () => {
  const seller = store.put('User', { UserName: 'Selvi', IsSalesPerson: true });
  store.put('Account', { ...store.get('Account', onTerms), SalesPersonUserID: seller.UserID });
  const brought = async () => (await begin([onTerms])).TDTO.SalesPersonUserID;
  expect(await brought()).toBe(seller.UserID);
  store.put('User', { ...seller, IsInactive: true });
  expect(await brought()).toBe(0);
});

test('vouchers offer who sells or buys here, and know the names of all others', async () => {
  const people = {
    'Kumar (left)': { IsInactive: true },
    'Devi (buys)': { SalesPersonType: 2 },
    'Mani (sells)': { SalesPersonType: 1 },
    'Uma (at another place)': { UserLocations: '2' },
    'Vani (for another company)': { UserCompanies: '7' },
  };
  for (const [UserName, own] of Object.entries(people)) store.put('User', { UserName, IsSalesPerson: true, ...own });
  const offered = async (VoucherType: string) => {
    const { SalesPersonCombo } = await ask('LoadVoucherComboValues', { VoucherType });
    const ours: Data[] = SalesPersonCombo.filter(({ UserName }: Data) => Object.hasOwn(people, UserName));
    expect(ours).toHaveLength(5);
    return ours.filter((person) => !person.IsInactive).map(({ UserName }) => UserName);
  };
  expect([await offered('Sale'), await offered('Purchase')]).toEqual([['Mani (sells)'], ['Devi (buys)']]);
});

test.each([
  ['goods are booked on the ledger that the tax code of their buyer names', accountGroups.sales, true],
  ['a ledger for purchases gets no sales', accountGroups.purchase, false],
])('%s', async (AccountName, GroupID, isTaken) => {
  const TaxcodeID = store.put('Account', { AccountName, GroupID }).AccountID;
  store.put('Account', { ...store.get('Account', onTerms), Detail: { TaxcodeID } });
  const { row, Message } = await sell(await begin([onTerms]));
  const { sales } = book.database
    .prepare('SELECT sum(Credit) AS sales FROM postings WHERE AccountID = ?')
    .get(TaxcodeID)!;
  expect([Message, sales]).toEqual(['', isTaken ? row.TaxableAmount : null]);
});

test('an order is billed at what was agreed, whatever the party usually has; another order asks', async () => {
  const begin = (series: string, more: Data = {}) => ({
    ...VVDTO(),
    VT: store.find('VoucherType', series),
    TDTO: { VouDate: `${today()}T06:00:00.000Z`, VouID: 0 },
    AMDto: { AccountID: 103 },
    ...more,
  });
  const order = async (Taxation: number, CDRate: number) => {
    const state = begin('Sales Order', { BMDTO: { CDRate }, BMDDTO: { Taxation } });
    const row = { SNo: 1, ProductID: 1, Qty: 2 };
    const { BDDTO } = await ask('FillVoucherProductDetails', { BDJSON: JSON.stringify([row]), VVDTO: state });
    const asked = { BDJSON: JSON.stringify([{ ...row, ...BDDTO, Rate: 100 }]), VVDTO: state };
    const priced = { ...row, ...BDDTO, Rate: 100, ...(await ask('CalculateAllValues', asked)).BDDTO };
    Object.assign(state.TDTO, { Amount: Math.round(priced.NetAmount) });
    const { Transaction, Message } = await ask('SaveVoucher', { VVDTO: state, BDList: [priced] });
    expect(Message).toBe('');
    const id = book.database.prepare('SELECT BillingID FROM items WHERE VouID = ?').get(Transaction.VouID)!.BillingID;
    return { BillingID: id, ImportQty: 2 };
  };
  const take = (VVDTO: Data, ListOfRData: Data[], rows: Data[]) =>
    ask('PendingItemsValidateAndProceed', { VVDTO, ListOfRData, BDJSON: JSON.stringify(rows) });
  const [inclusive, discounted] = [await order(1, 0), await order(0, 10)];

  const first = await take(begin('GST Invoice'), [inclusive], []);
  expect([first.VVDTO.BMDDTO.Taxation, first.Question, first.BDCombo[0].NetAmount]).toEqual([1, '', 200]);
  const both = await take(first.VVDTO, [discounted], first.BDCombo);
  expect(both.Question).toMatch(/^Sales Order \S+ has another cash discount\. This bill keeps its own\.$/);
  // A piece costs what it did, with its tax.
  expect(both.BDCombo.map((row: Data) => row.NetAmount)).toEqual([200, 236]);
});

test('a voucher says how somebody is taxed whose GST number or state nobody has told', async () => {
  const make = async (AccountName: string, screen: Screen): Promise<number> =>
    ask('CreateAndReturnAccountID', { AMDTO: { AccountName, ScreenID: idOf(screen) } });
  const [potter, stranger] = [await make('Potter', 'GSTInward'), await make('Stranger', 'GSTOutward')];
  const [noNumber, noState] = ['No GST number, so no taxes', 'No state, so taxed as in Tamil Nadu'];
  const { GSTInward_Purchase, ReverseCharge, GSTOutward_Service } = GSTStatTypes;
  const cases: [series: string, AccountID: number, said: string, GSTStatType?: number, isAtCounter?: boolean][] = [
    ['Purchase', potter, noNumber],
    ['GST Inward', potter, noNumber, GSTInward_Purchase],
    ['GST Inward', potter, '', ReverseCharge],
    ['GST Inward', 201, '', GSTInward_Purchase],
    ['GST Invoice', stranger, noState],
    ['GST Invoice', stranger, '', 0, true],
    ['GST Outward', stranger, noState, GSTOutward_Service],
    ['GST Outward', plain, '', GSTOutward_Service],
  ];
  for (const [series, AccountID, said, GSTStatType = 0, isAtCounter = false] of cases) {
    const type = store.find('VoucherType', series)!;
    const TDTO = { VoucherTypeID: type.VoucherTypeID, GSTStatType };
    // Screens of journals say that they are at the counter, too.
    const state = { ...VVDTO(), VT: type, TDTO, AMDto: { AccountID }, IsPOSMode: isAtCounter || !!GSTStatType };
    const reply = await ask('LoadVoucherAccountComboValues', { VVDTO: state, BDJSON: '[]' });
    const told = GSTStatType ? reply.AboutTaxes : reply.VVDTO.AccountDetails;
    expect(told, `${series} ${AccountID} ${GSTStatType}`).toBe(said);
  }
});
