import { afterAll, beforeEach, expect, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { later, today } from '../../basics/time.ts';
import { seriesAt } from '../../masters/business/settings.ts';
import { startTestServer } from '../../testing/server.ts';

const { book, ask, stop } = await startTestServer();
afterAll(stop);
const { store } = book;
const VT = store.find('VoucherType', 'GST Invoice')!;
const order = store.find('VoucherType', 'Sales Order')!;
const setting = store.get('Setting', 1)!;
const role = store.find('Role', 'Billing Clerk')!;
const local = 103;
const [lamp, switchID] = [1, 2];

beforeEach(() => {
  store.put('Setting', setting);
  store.put('Role', role);
  numbering({});
  series({ SalesPersonRequired: false, BlockCashModeOfPayments: false });
});

const company = (Company: Data) =>
  void store.put('Setting', { ...setting, Company: { ...setting.Company, ...Company } });
function numbering(more: Data): void {
  store.put('VoucherTypeLocation', { ...seriesAt(store, VT.VoucherTypeID, 1), ...usual, ...more });
}
const series = (more: Data, { VoucherTypeID } = VT) =>
  void store.put('VoucherSettings', { ...store.get('VoucherSettings', VoucherTypeID), VoucherTypeID, ...more });
const usual = { IsInactive: false, FixedBillType: false, DefaultBillType: 'CREDIT', MaxProductsInBill: 0 };

interface Bill {
  who?: string;
  AccountID?: number;
  products?: number[];
  daysAgo?: number;
  BillType?: string;
  /** Whom each row names as its seller. */
  sellers?: number[];
}

/** Writes an invoice as its screen does. Answers the reply, and the first row as the server priced it. */
async function sell({
  who,
  AccountID = local,
  products = [lamp],
  daysAgo = 0,
  BillType,
  sellers = [],
}: Bill): Promise<Data> {
  const VouDate = `${later(today(), -daysAgo)}T06:00:00.000Z`;
  const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate, VouID: 0 };
  const begun = await ask('GetMaximumVouNo', { VVDTO: { ...VVDTO(), VT, TDTO } }, who);
  const asked = { ...begun, AMDto: { AccountID }, BMDTO: { ...begun.BMDTO, ...(BillType && { BillType }) } };
  const { Message, VVDTO: state } = await ask('LoadVoucherAccountComboValues', { VVDTO: asked, BDJSON: '[]' }, who);
  if (Message) return { Message };
  const BDList: Data[] = [];
  for (const ProductID of products) {
    const row = { SNo: BDList.length + 1, ProductID, Qty: 10 };
    const { BDDTO } = await ask('FillVoucherProductDetails', { BDJSON: JSON.stringify([row]), VVDTO: state }, who);
    BDList.push({ ...row, ...BDDTO, SalesPersonUserID: sellers[BDList.length] });
  }
  const Amount = Math.round(BDList.reduce((all, row) => all + row.NetAmount, 0));
  const reply = await ask('SaveVoucher', { VVDTO: { ...state, TDTO: { ...state.TDTO, Amount } }, BDList }, who);
  return { ...reply, row: BDList[0], began: begun.BMDTO.BillType };
}

const elsewhere = store.put('Account', {
  ...store.get('Account', local),
  AccountID: 0,
  AccountName: 'Periyar Electricals',
  Detail: {},
  Addresses: [{ AccountAddressID: 1, State: 'Kerala', Country: 'India' }],
}).AccountID;

test.each<[what: string, set: () => void, bill: Bill, answer: string]>([
  ['three days back', () => {}, { who: 'clerk', daysAgo: 3 }, ''],
  ['four days back', () => {}, { who: 'clerk', daysAgo: 4 }, 'You can date a voucher 3 days back at most.'],
  ['over the border', () => {}, { AccountID: elsewhere }, ''],
  [
    'over the border without IGST',
    () => company({ EnableIGST: false }),
    { AccountID: elsewhere },
    'This party is in another state, and IGST is not in use here.',
  ],
  ['in the state without IGST', () => company({ EnableIGST: false }), {}, ''],
  [
    'with too many rows',
    () => numbering({ MaxProductsInBill: 1 }),
    { products: [lamp, switchID] },
    'A voucher of this series has 1 row at most.',
  ],
  [
    'of another bill type',
    () => numbering({ DefaultBillType: 'CASH', FixedBillType: true }),
    { BillType: 'CREDIT' },
    'The bill type of this series is CASH.',
  ],
  ['without the order of the customer', () => company({ PODetailsRequired: true }), {}, 'Enter P.O.Details'],
  ['without a sales person', () => series({ SalesPersonRequired: true }), {}, 'Sales Person is required.'],
  [
    'of which nobody has sold the second row',
    () => series({ SalesPersonRequired: true }),
    { products: [lamp, switchID], sellers: [2] },
    'Sales Person is required.',
  ],
  [
    'of which each row names its sales person',
    () => series({ SalesPersonRequired: true }),
    { products: [lamp, switchID], sellers: [2, 1] },
    '',
  ],
  [
    'for cash where none is taken',
    () => series({ BlockCashModeOfPayments: true }),
    { BillType: 'CASH' },
    'Cash is not taken in vouchers of this series.',
  ],
  ['without the bill type', () => numbering({ DefaultBillType: 'PROMPT' }), {}, 'Choose the bill type.'],
  [
    'of a series that has ended here',
    () => numbering({ IsInactive: true }),
    {},
    'You cannot write vouchers of this series here.',
  ],
  [
    'of a series that is not his',
    () => store.put('Role', { ...role, VoucherTypeIDs: String(order.VoucherTypeID) }),
    { who: 'clerk' },
    'You cannot write vouchers of this series here.',
  ],
  [
    'to a customer who is not his',
    () => store.put('Role', { ...role, AccountIDs: '101' }),
    { who: 'clerk' },
    'Your role does not work with this account.',
  ],
])('an invoice %s', async (_, set, bill, answer) => {
  set();
  expect((await sell(bill)).Message).toBe(answer);
});

test('receipts that take no cash refuse it, and begin with the last bank', async () => {
  const receipts = store.find('VoucherType', 'Receipt')!;
  const begin = () => {
    const TDTO = { VoucherTypeID: receipts.VoucherTypeID, VouDate: `${today()}T06:00:00.000Z`, VouID: 0 };
    return ask('GetMaximumVouNo', { VVDTO: { ...VVDTO(), VT: receipts, TDTO } });
  };
  const receive = async (ContraID: number) => {
    const state = await begin();
    const TDTO = { ...state.TDTO, AccountID: local, ContraID, Amount: 10 };
    return (await ask('SaveVoucher', { VVDTO: { ...state, TDTO } })).Message;
  };
  const [cash, bank] = [1, 9];
  expect([await receive(bank), await receive(cash), (await begin()).TDTO.ContraID]).toEqual(['', '', cash]);
  series({ BlockCashModeOfPayments: true }, receipts);
  expect((await begin()).TDTO.ContraID).toBe(bank);
  expect([await receive(bank), await receive(cash)]).toEqual(['', 'Cash is not taken in vouchers of this series.']);
  series({ BlockCashModeOfPayments: false }, receipts);
});

test('columns of a voucher follow the settings of its series', async () => {
  const shown = async () => {
    const state = { ...VVDTO(), VT, TDTO: { VoucherTypeID: VT.VoucherTypeID, VouDate: today(), VouID: 0 } };
    const { Custom2Visible, RateVisible, GrossWeightVisible } = await ask('GetMaximumVouNo', { VVDTO: state });
    return [Custom2Visible, RateVisible, GrossWeightVisible];
  };
  expect(await shown()).toEqual([false, true, false]);
  series({ DetailCustom2: 'Colour', HideRateAndAmountOptions: true });
  company({ GrossWeightRequired: true });
  expect(await shown()).toEqual([true, false, true]);
  series({ DetailCustom2: '', HideRateAndAmountOptions: false });
});

test('taxable value and tax come to whole rupees', async () => {
  series({ RoundedTaxableAmountAndTax: true });
  const { Message, Transaction, row } = await sell({ products: [lamp, switchID] });
  expect(Message).toBe('');
  const sums = "sum(TaxableAmount) AS taxable, sum(data ->> '$.Tax1Amount' + data ->> '$.Tax2Amount') AS tax";
  const { taxable, tax } = book.database
    .prepare(`SELECT ${sums} FROM items WHERE VouID = ?`)
    .get(Transaction.VouID) as Data;
  expect([taxable % 1, Math.abs(Math.round(tax) - tax) < 0.001]).toEqual([0, true]);
  // Whoever changes the bill goes on with what each row came to by itself.
  const { BDList } = await ask('EditVoucher', { VouID: Transaction.VouID });
  expect(BDList[0]).toMatchObject({ Tax1Amount: row.Tax1Amount, NetAmount: row.NetAmount });
  series({ RoundedTaxableAmountAndTax: false });
});

test('goods leave the default warehouse, or the one that their product names', async () => {
  const left = async () => {
    const { VouID } = (await sell({})).Transaction;
    return book.database.prepare('SELECT WarehouseID FROM movements WHERE VouID = ?').get(VouID)!.WarehouseID;
  };
  const [main, other] = [1, 2].map((id) => store.get('Warehouse', id)!);
  // Nobody is asked from where they leave.
  company({ EnableMultipleWarehouse: false });
  expect(await left()).toBe(main.WarehouseID);
  store.put('Warehouse', { ...other, SetAsDefault: true });
  expect(await left()).toBe(other.WarehouseID);
  const product = store.get('Product', lamp)!;
  store.put('Product', { ...product, Details: [{ LocationID: 1, OutwardWarehouseID: main.WarehouseID }] });
  expect(await left()).toBe(other.WarehouseID);
  company({ FixOutwardWarehouseAsPerProductMaster: true });
  expect(await left()).toBe(main.WarehouseID);
  // Books of businesses that never kept stock have no movements. Here they would lack those of the bills in between.
  const row = { Field: 'DisableInventory', SettingValue: 'Yes', IsChanged: true };
  const refused = { SetupMode: 'GlobalCompanySettings', CompanySettingComboList: [row] };
  expect((await ask('SaveCompanySettingComboValues', refused)).Message).toMatch(/^Goods have moved already/);
  company({ DisableInventory: true });
  const { VouID } = (await sell({})).Transaction;
  expect(book.database.prepare('SELECT count(*) AS moves FROM movements WHERE VouID = ?').get(VouID)).toEqual({
    moves: 0,
  });
  store.put('Product', product);
  store.put('Warehouse', other);
});

test('the first bill begins with the bill type of its series', async () => {
  numbering({ DefaultBillType: 'CASH' });
  expect((await sell({})).began).toBe('CASH');
});

test('before the business came under GST, bills bear no tax', async () => {
  company({ GSTStartDate: `${today()}T00:00:00` });
  expect((await sell({})).row.GSTRate).toBe(18);
  const before = await sell({ daysAgo: 1 });
  expect([before.Message, before.row.GSTRate, before.row.NetAmount === before.row.TaxableAmount]).toEqual([
    '',
    0,
    true,
  ]);
});

test('cess is charged while the business says so', async () => {
  const { GSTClassID } = store.get('Product', lamp)!;
  const rate = store.list('GSTRate').find((row) => row.GSTClassID === GSTClassID)!;
  store.put('GSTRate', { ...rate, Tax3Rate: 12 });
  company({ EnableTax3: true });
  const { row, Transaction } = await sell({});
  expect(row.Tax3Rate).toBe(12);
  // The register tells it apart from the goods.
  const asked = {
    ScreenID: idOf('SalesRegister'),
    RptDTO: { VouIDs: String(Transaction.VouID), RegisterType: 'General Register' },
  };
  const [bill] = (await ask('report', asked)).ReportData;
  expect([bill.GrossAmount - bill.TotalDisc, bill.Cess]).toEqual([row.TaxableAmount, row.Tax3Amount]);
  company({ EnableTax3: false });
  expect((await sell({})).row.Tax3Rate).toBe(0);
  store.put('GSTRate', rate);
});

test('without GST no taxes are shown, but on bills that bear some', async () => {
  const taxed = await sell({});
  company({ EnableGST: false });
  const untaxed = await sell({});
  const shown = async ({ Transaction: { VouID } }: Data) => {
    const { VVDTO: state } = await ask('FillVoucherDetails', { VVDTO: { ...VVDTO(), VT, TDTO: { VouID } } });
    return [state.Tax1RateVisible, state.LblTotalTaxVisible];
  };
  expect(await shown(taxed)).toEqual([true, true]);
  expect(await shown(untaxed)).toEqual([false, false]);
});

test('a role that is kept to some series changes no voucher of another', async () => {
  const { VouID } = (await sell({ who: 'clerk' })).Transaction;
  store.put('Role', { ...role, VoucherTypeIDs: String(order.VoucherTypeID) });
  expect((await ask('EditVoucher', { VouID }, 'clerk')).Message).toMatch(/^Your role does not work with/);
  store.put('Role', { ...role, VoucherTypeIDs: String(VT.VoucherTypeID) });
  expect((await ask('EditVoucher', { VouID }, 'clerk')).Message).toBe('');
});

test.each(['GST Invoice', 'Sales Order', 'Purchase Order'])(
  'a %s that names one warehouse for all its goods still does once its party is chosen',
  async (name) => {
    const own = store.find('VoucherType', name)!;
    series({ EnableVoucherWiseWarehouseSelection: true }, own as typeof VT);
    const TDTO = { VoucherTypeID: own.VoucherTypeID, VouDate: `${today()}T06:00:00.000Z`, VouID: 0 };
    const begun = await ask('GetMaximumVouNo', { VVDTO: { ...VVDTO(), VT: own, TDTO } });
    const asked = { ...begun, AMDto: { AccountID: local } };
    const chosen = await ask('LoadVoucherAccountComboValues', { VVDTO: asked, BDJSON: '[]' });
    expect(chosen.VVDTO.LblFromWarehouseVisible).toBe(true);
    series({ EnableVoucherWiseWarehouseSelection: false }, own as typeof VT);
  },
);
