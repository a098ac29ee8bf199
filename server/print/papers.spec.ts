import { join } from 'node:path';
import { afterAll, expect, onTestFinished, test } from 'vitest';
import { accountGroups } from '../../src/app/core/constants/account-groups.ts';
import { printCopies } from '../../src/app/core/constants/print-copies.ts';
import { type KindName, voucherKinds } from '../../src/app/core/constants/voucher-kinds.ts';
import { VVDTO } from '../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { today } from '../basics/time.ts';
import { rename } from '../masters/business/references.ts';
import { textOf } from '../testing/pages.ts';
import { startTestServer } from '../testing/server.ts';

const { book, ask, data, stop } = await startTestServer();
afterAll(stop);
const { store, database } = book;

/** Saves a voucher with its rows, priced as the server prices them. Answers its id. */
async function save(
  name: KindName,
  header: Data,
  { goods = [], ...lists }: Data = {},
  more: Data = {},
): Promise<number> {
  const VT = store.list('VoucherType').find(({ Kind }) => Kind === voucherKinds[name].name)!;
  const TDTO = { VouDate: `${today()}T06:00:00.000Z`, ...header, VoucherTypeID: VT.VoucherTypeID, VouID: 0 };
  let state = await ask('GetMaximumVouNo', { VVDTO: { ...VVDTO(), VT, TDTO } });
  if (goods.length && header.AccountID) {
    const asked = { VVDTO: { ...state, AMDto: { AccountID: header.AccountID } }, BDJSON: '[]' };
    state = (await ask('LoadVoucherAccountComboValues', asked)).VVDTO;
  }
  const { ExpensesCombo = [], BMDTO } = more;
  Object.assign(state, { ExpensesCombo });
  Object.assign(state.BMDTO, BMDTO);
  Object.assign(state.BMDDTO, more.BMDDTO);
  if (goods.some(([, , Free]: number[]) => Free))
    store.put('VoucherSettings', { VoucherTypeID: VT.VoucherTypeID, FreeQtyRequired: true });
  const rows: Data[] = [];
  for (const [ProductID, Qty, Free, also] of goods) {
    const row = { SNo: rows.length + 1, ProductID, Qty, Free };
    const { BDDTO } = await ask('FillVoucherProductDetails', { BDJSON: JSON.stringify([row]), VVDTO: state });
    const filled = { ...row, ...BDDTO, Qty, Free, ...also };
    const priced = { BDJSON: JSON.stringify([filled]), VVDTO: state, StartsFromSpecificColum: state.ColRate };
    rows.push({ ...filled, ...(await ask('CalculateAllValues', priced)).BDDTO });
  }
  const charges = BMDTO?.Expenses ?? 0;
  if (rows.length) state.TDTO.Amount = Math.round(rows.reduce((sum, row) => sum + row.NetAmount, charges));
  const reply = await ask('SaveVoucher', { BDList: rows, ...lists, VVDTO: state });
  expect(reply.Message).toBe('');
  return reply.Transaction.VouID;
}

/** What each page of a printed voucher says. */
async function pagesOf(VouID: number): Promise<string[]> {
  const name = await ask('PrintReport', { VouID, VTPID: 1, ListOfCopies: ['Original'] });
  return textOf(join(data, 'files', name));
}

const customer = 103;
const bank = 9;
const inGroup = (GroupID: number): number => store.list('Account').find((one) => one.GroupID === GroupID)!.AccountID;
const [vendor, expense] = [inGroup(accountGroups.vendors), inGroup(accountGroups.otherExpenses)];
const income = store.put('Account', { AccountName: 'Repairs', GroupID: accountGroups.otherIncome }).AccountID;
const abroad = store.put('Account', {
  ...store.get('Account', customer),
  AccountID: 0,
  AccountName: 'Ceylon Lights',
  Detail: { Taxation: 2 },
  Addresses: [{ AccountAddressID: 9001, City: 'Colombo', Country: 'Sri Lanka' }],
}).AccountID;
const yen = store.put('Currency', {
  ...{ CurrencyName: 'Yen', CurrencySymbol: '¥', DefaultRate: 0.5 },
  ...{ DecimalPlaces: 0, ShowAmountInMillions: true },
}).CurrencyID;
const rice = { ProductName: 'Rice', AliasName: 'RICE', Barcode: '' };
const { GSTClassID } = store.list('GSTRate').find(({ IGSTRate }) => !IGSTRate)!;
const untaxed = store.put('Product', { ...store.get('Product', 1), ...rice, ProductID: 0, GSTClassID }).ProductID;
const service = { SNo: 1, ReferenceDetails: 'Repair of the lift', TaxableAmount: 1000, Tax1Amount: 90, Tax2Amount: 90 };
const underLut = { BMDDTO: { Taxation: 2 } };

test.each<[string, () => Promise<number>, string[], string[]]>([
  [
    'a receipt',
    () =>
      save('Receipt', { AccountID: customer, ContraID: bank, Amount: 5, ChequeNo: '118119', BankName: 'Ponni Bank' }),
    ['Through Malligai Bank Current A/c', 'Cheque 118119, Ponni Bank'],
    ['Place of supply', 'Payment within the days agreed'],
  ],
  [
    'a receipt that lets something off, and leaves something on account',
    async () => {
      const bill = await save(
        'Sale',
        { AccountID: customer },
        { goods: [[5, 1, 0, { Rate: 100, IsRateTyped: true }]] },
      );
      const { Amount } = database.prepare('SELECT Amount FROM vouchers WHERE VouID = ?').get(bill)!;
      const settled = { RefType: 'AR', RefVouID: bill, LedgerSNo: '1', Amount: 5 - Number(Amount), Discount: 5 };
      const header = { AccountID: customer, ContraID: bank, Amount: 1000 };
      return save('Receipt', header, { ListOfOutstandingsDTO: [settled] });
    },
    ['Settled 118.00', 'On account 887.00', 'Discount -5.00', 'Total 1,000.00'],
    [],
  ],
  [
    'a credit note',
    () => save('Credit Note', { AccountID: customer }, { LedgerList: [{ SNo: 1, AccountID: expense, Amount: 250.5 }] }),
    [`${store.get('Account', expense)!.AccountName} 250.50`],
    ['Debit'],
  ],
  [
    'an appointment',
    () => {
      const booked = { DeliveryDateTime: `${today().slice(0, 4)}-12-30T09:00:00`, SalesPersonUserID: 2 };
      return save('Sale Order', { AccountID: customer }, { goods: [[1, 1, 0, booked]] });
    },
    [`, 30/12/${today().slice(0, 4)} 09:00, Arun Selvam`],
    [],
  ],
  [
    'a bill for a service',
    () =>
      save(
        'GST Inward',
        { AccountID: vendor, ContraID: expense, GSTStatType: 5, DocNo: 'A-1' },
        { BDList: [service] },
        { BMDTO: { Expenses: 50 } },
      ),
    ['Repair of the lift', 'Other expenses 50.00', 'Total 1,230.00', 'Place of supply Tamil Nadu (33)'],
    ['undefined', 'Round off'],
  ],
  [
    'a price that was lowered after the invoice',
    () =>
      save(
        'GST Inward',
        { AccountID: abroad, ContraID: expense, GSTStatType: 7, DocNo: 'INV-7' },
        { BDList: [{ ...service, Tax1Amount: 0, Tax2Amount: 0, GSTClassID: store.get('Product', 1)!.GSTClassID }] },
        { BMDDTO: { DCDate: '2026-11-07' } },
      ),
    [
      'CREDIT NOTE To ',
      'Place of supply Sri Lanka (96)',
      'Against invoice INV-7 of 07/11/2026',
      'Repair of the lift 1,000.00 0 ',
    ],
    ['Their No.'],
  ],
  [
    'a price that a supplier has lowered',
    () => {
      const { AccountID } = store.find('Account', 'Nandi Switchgear Works')!;
      const header = { AccountID, ContraID: expense, GSTStatType: 9, DocNo: 'K-7' };
      return save('GST Outward', header, { BDList: [service] });
    },
    ['DEBIT NOTE To Nandi Switchgear Works', 'Place of supply Tamil Nadu (33)', 'Their No. K-7'],
    [],
  ],
  [
    'what was brought back',
    () => save('Sale Return', { AccountID: customer }, { goods: [[1, 1]] }),
    ['CREDIT NOTE'],
    ['SALES RETURN'],
  ],
  [
    'a service that was sold',
    () => save('GST Outward', { AccountID: customer, ContraID: income, GSTStatType: 8 }, { BDList: [service] }),
    ['TAX INVOICE', 'Original for recipient', 'Repair of the lift', 'Total 1,180.00', 'price of the services'],
    ['GST OUTWARD'],
  ],
  [
    'a bill under reverse charge',
    () =>
      save('GST Inward', { AccountID: vendor, ContraID: expense, GSTStatType: 6, DocNo: 'A-2' }, { BDList: [service] }),
    ['Tax is payable on reverse charge: Yes', 'Total 1,000.00'],
    ['Round off'],
  ],
  [
    'an export without tax',
    () => save('Sale', { AccountID: abroad }, { goods: [[1, 10]] }, underLut),
    [
      'Colombo Sri Lanka',
      'TAX INVOICE',
      'IGST %',
      'without payment of integrated tax',
      'Place of supply Sri Lanka (96)',
    ],
    ['CGST', 'BILL OF SUPPLY'],
  ],
  [
    'an invoice in a currency without places',
    () => save('Sale', { AccountID: abroad, CurrencyID: yen, ForexRate: 0.5 }, { goods: [[1, 1000]] }, underLut),
    ['All amounts in Yen', '¥144,000', 'Yen One Hundred Forty Four Thousand Only', 'Indian Rupee 72,000.00 at 0.5'],
    ['144,000.00', '1,44,000'],
  ],
  [
    'an invoice whose rates hold the tax',
    () => save('Sale', { AccountID: customer }, { goods: [[1, 10]] }, { BMDDTO: { Taxation: 1 } }),
    ['Rates include GST'],
    [],
  ],
  [
    'an invoice for goods that bear no tax',
    () => save('Sale', { AccountID: customer }, { goods: [[untaxed, 10]] }, { BMDDTO: { Taxation: 1 } }),
    ['BILL OF SUPPLY'],
    ['Rates include GST'],
  ],
  [
    'pieces that are free',
    () => save('Sale', { AccountID: customer }, { goods: [[1, 10, 2]] }),
    ['Qty Free Unit', '10 2 PCS', 'Payment within the days agreed'],
    ['Rates include GST'],
  ],
  [
    'freight, of which the screen also tells the sum',
    () => {
      const ExpensesCombo = [{ OtherCharges: 'Freight', AccountID: 8, AddLess: '+', Amount: 80 }];
      const series = store.find('VoucherType', 'Sales Order')!;
      const { VoucherTypeID } = series;
      store.put('VoucherType', { ...series, Expenses: [{ AccountID: 8, AccountName: 'Freight' }] });
      store.put('VoucherSettings', { VoucherTypeID, EnableTaxOnExpenses: false });
      const more = { ExpensesCombo, BMDTO: { Expenses: 80 } };
      return save('Sale Order', { AccountID: customer }, { goods: [[1, 100]] }, more);
    },
    ['Freight 80.00'],
    ['Other expenses', 'Round off'],
  ],
  [
    'what goes back to a supplier',
    async () => {
      const bill = await save('Purchase', { AccountID: vendor, DocNo: 'KS-1907' }, { goods: [[1, 10]] });
      const { RefBillingID } = database
        .prepare('SELECT BillingID AS RefBillingID FROM items WHERE VouID = ?')
        .get(bill)!;
      return save('Purchase Return', { AccountID: vendor }, { goods: [[1, 4, 0, { RefBillingID }]] });
    },
    ['DEBIT NOTE', 'Against invoice KS-1907 of'],
    ['PUR-'],
  ],
  [
    'money for a supplier',
    async () => {
      const rent = { AccountID: vendor, ContraID: expense, GSTStatType: 6, DocNo: 'KS-1908' };
      const RefVouID = await save('GST Inward', rent, { BDList: [service] });
      const ListOfOutstandingsDTO = [{ RefType: 'AR', RefID: RefVouID, RefVouID, LedgerSNo: '1', Amount: 100 }];
      return save('Payment', { AccountID: vendor, ContraID: bank, Amount: 100 }, { ListOfOutstandingsDTO });
    },
    ['Journal KS-1908', 'Total 100.00'],
    [],
  ],
  [
    'goods that go to another warehouse',
    () => save('Stock Transfer', {}, { goods: [[2, 10]] }, { BMDDTO: { FromWarehouseID: 1, ToWarehouseID: 2 } }),
    ['From Main Store', 'To Godown'],
    ['Payment within the days agreed'],
  ],
  [
    'an order to a supplier',
    () => save('Purchase Order', { AccountID: vendor }, { goods: [[1, 10]] }),
    ['Place of supply Tamil Nadu (33)'],
    [],
  ],
])('%s says what it is about', async (_, make, told, untold) => {
  const [page, ...others] = await pagesOf(await make());
  expect(others).toEqual([]);
  for (const text of told) expect(page).toContain(text);
  for (const text of untold) expect(page).not.toContain(text);
});

test.each<[string, KindName, number, boolean]>([
  ['what a supplier has sent', 'Purchase Challan', vendor, false],
  ['an order to a supplier', 'Purchase Order', vendor, false],
  ['goods that travel without an invoice', 'Sale Challan', customer, true],
  ['an invoice', 'Sale', customer, true],
])('a series hides prices of %s, unless the law wants them', async (_, name, AccountID, isPriced) => {
  const id = await save(name, { AccountID }, { goods: [[1, 10]] });
  const prices = /Taxable|Total \S*\d+\.\d\d|Rupees/;
  expect((await pagesOf(id))[0]).toMatch(prices);
  const { VoucherTypeID } = store.list('VoucherType').find(({ Kind }) => Kind === voucherKinds[name].name)!;
  const before = store.get('VoucherSettings', VoucherTypeID) ?? { VoucherTypeID };
  onTestFinished(() => void store.put('VoucherSettings', before));
  store.put('VoucherSettings', { ...before, HideRateAndAmountOptions: true });
  const [page] = await pagesOf(id);
  expect(page).toContain(store.get('Product', 1)!.ProductName);
  expect(prices.test(page)).toBe(isPriced);
});

test.each([11, 14, 17, 20, 23, 26, 29, 32])(
  'the last sheet of %i articles has one of them beside the total',
  async (count) => {
    const { ProductName } = store.get('Product', 1)!;
    const goods = Array.from({ length: count }, () => [1, 1, 0]);
    const pages = await pagesOf(await save('Sale', { AccountID: customer }, { goods }));
    expect(pages.at(-1)).toContain(ProductName);
    expect(pages.at(-1)).toContain('Authorised signatory');
  },
);

test('a long table of taxes begins below the last article, and no sheet is left half empty for it', async () => {
  const goods = store.list('Product').map(({ ProductID }) => [ProductID, 1, 0]);
  const last = store.get('Product', goods[44][0])!.ProductName;
  const pages = await pagesOf(await save('Sale', { AccountID: customer }, { goods: goods.slice(0, 45) }));
  expect(pages[1]).toContain(last);
  expect(pages[1]).toContain('Total tax');
  expect(pages.at(-1)).toContain('Authorised signatory');
});

test('an invoice of eight different articles takes one page, and each page of a long one bears its number', async () => {
  const articles = new Map(store.list('Product').map(({ HSNCode, ProductID }) => [HSNCode, ProductID]));
  const goods = [...articles.values()].map((id) => [id, 1]);
  const short = await pagesOf(
    await save('Sale', { AccountID: customer, Remarks: 'Before 6' }, { goods: goods.slice(0, 8) }),
  );
  expect(short).toHaveLength(1);
  const Remarks = 'முருகன் விளக்குகள்\n'.repeat(60);
  const long = await pagesOf(await save('Sale', { AccountID: customer, Remarks }, { goods: goods.slice(0, 19) }));
  expect(long.length).toBeGreaterThan(2);
  expect(long.map((page) => page.includes('Continued on the next sheet'))).toEqual(
    long.map((_, at) => at < long.length - 1),
  );
  for (const page of long) expect(page).toMatch(/^Original for recipient Marudham Traders .* No\. \d+ /);
  expect(long.join(' ').match(/முருகன்/g)).toHaveLength(60);
});

test('an invoice names the HSN code that its goods got after they were sold, as the return does', async () => {
  const lamp = { ...store.get('Product', 1)!, ProductID: 0, ProductName: 'New Lamp', AliasName: 'NEW', Barcode: '' };
  const { ProductID } = store.put('Product', { ...lamp, HSNCode: '' });
  const sold = await save('Sale', { AccountID: customer }, { goods: [[ProductID, 1]] });
  expect((await pagesOf(sold)).join()).not.toContain('94051900');
  store.put('Product', { ...store.get('Product', ProductID)!, HSNCode: '94051900' });
  // Beside the article, and in the table of taxes.
  expect((await pagesOf(sold)).join().match(/94051900/g)).toHaveLength(2);
});

test('a bill tells what was paid in advance with its order, and what that leaves', async () => {
  const { ModeOfPaymentID } = store.find('ModeOfPayment', 'Cash')!;
  const paid = { goods: [[2, 10]], ListOfBMPDTO: [{ ModeOfPaymentID, Amount: 100 }] };
  const order = await save('Job Card', { AccountID: customer }, paid, { BMDDTO: { Advance: 100 } });
  expect((await pagesOf(order)).join()).toMatch(/Advance 100.00, left to pay \d/);
  const line = database.prepare('SELECT BillingID FROM items WHERE VouID = ?').get(order)!.BillingID;
  const bill = (BillType: string) =>
    save('Sale', { AccountID: customer }, { goods: [[2, 10, 0, { RefBillingID: line }]] }, { BMDTO: { BillType } });
  const owed = await bill('CREDIT');
  expect((await pagesOf(owed)).join()).toMatch(/Advance 100.00, left to pay \d/);
  expect(await ask('CancelVoucher', { VouID: owed })).toBe('');
  expect((await pagesOf(await bill('CASH'))).join()).toMatch(/Advance 100.00, paid in cash \d/);
});

test('a bill of the counter says what is left to pay, and that money was given back for goods', async () => {
  const [cash, credit] = ['Cash', 'Credit'].map((name) => store.find('ModeOfPayment', name)!.ModeOfPaymentID);
  const paid = [
    { ModeOfPaymentID: cash, Amount: 599 },
    { ModeOfPaymentID: credit, Amount: 156 },
  ];
  const part = { goods: [[2, 10]], ListOfBMPDTO: paid };
  const sold = await save('Counter Sale', { AccountID: customer }, part, { BMDTO: { BillType: 'OTHERS' } });
  expect((await pagesOf(sold)).join()).toMatch(/Paid by Cash 599.00 Left to pay 156.00, due \d\d\/\d\d\/\d{4}/);

  const inCash = { BMDTO: { BillType: 'CASH' } };
  const paidFor = await save('Counter Sale', { AccountID: 1 }, { goods: [[2, 5]] }, inCash);
  const { RefBillingID } = database
    .prepare('SELECT BillingID AS RefBillingID FROM items WHERE VouID = ?')
    .get(paidFor)!;
  const back = { goods: [[2, -2, 0, { IsReturn: true, RefBillingID }]] };
  const [page] = await pagesOf(await save('Counter Sale', { AccountID: 1 }, back, inCash));
  expect(page).toMatch(/CREDIT NOTE .*Given back in cash .*Against invoice C\S+ of/);
  expect(page).not.toMatch(/INVOICE|₹ -|Payment within/);
});

test('a title of its own is for what a series usually writes, not for what comes back in it or bears no tax', async () => {
  const inSeries = (name: KindName, PrintTitle: string) => {
    const { VoucherTypeID } = store.list('VoucherType').find(({ Kind }) => Kind === name)!;
    const format = { VoucherTypeID, LocationCompanyID: 1, PrintFormatName: 'Own', PrintTitle };
    const { VoucherTypePrintID } = store.put('VoucherTypePrint', format);
    onTestFinished(() => store.remove('VoucherTypePrint', VoucherTypePrintID));
  };
  inSeries('Counter Sale', 'CASH BILL');
  inSeries('Sale Return', 'GOODS RETURNED');
  inSeries('GST Outward', 'SERVICE BILL');
  const inCash = { BMDTO: { BillType: 'CASH' } };
  const overCounter = (goods: Data[]) => save('Counter Sale', { AccountID: 1 }, { goods }, inCash);
  const [sold, billed] = [
    await overCounter([[2, 5]]),
    await save('Sale', { AccountID: customer }, { goods: [[2, 5]] }),
  ];
  const line = database.prepare('SELECT BillingID AS RefBillingID FROM items WHERE VouID = ?');
  const serve = (AccountID: number, GSTStatType: number) =>
    save('GST Outward', { AccountID, ContraID: income, GSTStatType, DocNo: 'K-8' }, { BDList: [service] });
  const titles = {
    'CASH BILL': sold,
    'CREDIT NOTE': await overCounter([[2, -2, 0, { IsReturn: true, ...line.get(sold) }]]),
    'BILL OF SUPPLY': await overCounter([[untaxed, 1]]),
    'GOODS RETURNED': await save('Sale Return', { AccountID: customer }, { goods: [[2, 1, 0, line.get(billed)]] }),
    'SERVICE BILL': await serve(customer, 8),
    'DEBIT NOTE': await serve(vendor, 9),
  };
  for (const [title, id] of Object.entries(titles)) expect((await pagesOf(id))[0]).toContain(` ${title} `);
});

test('a format that says how many copies there are offers so many', async () => {
  const { VoucherTypeID } = store.list('VoucherType').find(({ Kind }) => Kind === 'Sale')!;
  const format = { VoucherTypeID, LocationCompanyID: 1, PrintFormatName: 'Five', BillCopies: 5 };
  const { VoucherTypePrintID } = store.put('VoucherTypePrint', format);
  onTestFinished(() => store.remove('VoucherTypePrint', VoucherTypePrintID));
  const VouID = await save('Sale', { AccountID: customer }, { goods: [[1, 1]] });
  const [offered] = (await ask('PrintVoucher', { VouID })).VTPCombo;
  expect(Object.keys(printCopies).filter((flag) => offered[flag])).toHaveLength(5);
});

test('a bill of a pharmacy says until when its goods are good', async () => {
  const settings = store.get('Setting', 1)!;
  onTestFinished(() => void store.put('Setting', settings));
  const { BatchID } = store.put('Batch', { ...store.find('Batch', '2026-A'), Expiry: '2099-03-31T00:00:00' });
  const VT = store.find('VoucherType', 'Counter Sale')!;
  const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: `${today()}T06:00:00.000Z`, VouID: 0 };
  const state = { ...VVDTO(), VT, TDTO, BMDTO: { BillType: 'CASH' }, IsPOSMode: true, TxtProductCodeText: '2026-A' };
  const lists = { BDListJSON: '[]', BatchInwardJSON: '[]' };
  const { BDCombo: BDList, BatchCombo } = await ask('POSSelectProduct', { VVDTO: state, ...lists });
  expect(BDList).toMatchObject([{ BatchID }]);
  const sold = { ...state, TDTO: { ...TDTO, Amount: Math.round(BDList[0].NetAmount) } };
  const bill = { VVDTO: sold, BDList, BatchInwardJSON: JSON.stringify(BatchCombo) };
  const { Transaction } = await ask('SaveVoucher', bill);
  expect((await pagesOf(Transaction.VouID))[0]).toContain('(2026-A)');
  const Company = { ...settings.Company, BusinessVertical: 'PHARMA & HEALTHCARE' };
  store.put('Setting', { ...settings, Company });
  expect((await pagesOf(Transaction.VouID))[0]).toContain('(2026-A exp. 03/2099)');
});

test.each([
  ['piece', 'PCS'],
  ['gram', 'GM'],
])("a jeweller's bill says what each ring weighs that is sold by the %s", async (_, unit) => {
  const settings = store.get('Setting', 1)!;
  onTestFinished(() => void store.put('Setting', settings));
  const Company = { ...settings.Company, BusinessVertical: 'JEWELLERY (RETAIL)' };
  store.put('Setting', { ...settings, Company });
  const { ProductID: __, Units: ___, ...known } = store.get('Product', 2)!;
  const { ComboID: UnitID } = store.find('UnitName', unit) ?? store.put('UnitName', { ComboName: unit });
  const own = { UnitID, ProductName: `Ring ${unit}`, AliasName: `RING ${unit}`, ProductType: 'MANUAL TRACKING' };
  const ring = { ...known, ...own, Barcode: '' };
  const { ProductID } = store.put('Product', ring);
  const rings = [
    { BatchName: 'R-1', GrossWeight: 5.25, NetWeight: 5 },
    { BatchName: 'R-2', GrossWeight: 4, NetWeight: 4 },
  ];
  const move = (name: KindName, AccountID: number) => {
    const BillingID = 900_001;
    const quantityOf = ({ NetWeight }: Data) => (unit === 'GM' ? NetWeight : 1);
    const split = { ProductID, BillingID, QueryWarehouseID: 1 };
    const BatchInwardJSON = rings.map((batch) => ({ ...batch, ...split, Qty: quantityOf(batch) }));
    const weight = { GrossWeight: 9.25, NetWeight: 9 };
    const quantity = unit === 'GM' ? 9 : 2;
    return save(name, { AccountID }, { goods: [[ProductID, quantity, 0, { BillingID, ...weight }]], BatchInwardJSON });
  };
  await move('Purchase', vendor);
  const VouID = await move('Sale', customer);
  expect((await pagesOf(VouID))[0]).toContain('(R-1 5.25 g, R-2 4 g), gross 9.25 g, net 9 g');
  store.put('Setting', settings);
  expect((await pagesOf(VouID))[0]).toContain('(R-1, R-2) ');
});

test('a paper that is printed again says what held when it was written, until its account is chosen anew', async () => {
  const lamp = store.put('Product', {
    ...store.get('Product', 1),
    ProductID: 0,
    ProductName: 'Lamp',
    PrintName: 'Brass lamp',
  });
  const id = await save('Sale', { AccountID: customer }, { goods: [[lamp.ProductID, 1]] });
  expect((await pagesOf(id))[0]).toContain('Brass lamp');

  const [account, company] = [store.get('Account', customer)!, store.get('Company', 1)!];
  store.put('Account', { ...account, PrintName: 'Karpagam Lights & Co' });
  expect((await pagesOf(id))[0]).toContain(`To ${account.PrintName}`);
  const { VVDTO: state, VMDTO } = await ask('FillVoucherDetails', { VVDTO: { ...VVDTO(), TDTO: { VouID: id } } });
  const again = { ...state, TDTO: VMDTO.T, BMDTO: VMDTO.BM, BMDDTO: VMDTO.BMD };
  expect((await ask('SaveVoucher', { VVDTO: again, BDList: VMDTO.BDList })).Message).toBe('');
  expect((await pagesOf(id))[0]).toContain(`To ${account.PrintName}`);
  const chosen = await ask('LoadVoucherAccountComboValues', { VVDTO: again, BDJSON: JSON.stringify(VMDTO.BDList) });
  delete chosen.VVDTO.TDTO.LastEntry;
  expect((await ask('SaveVoucher', { VVDTO: chosen.VVDTO, BDList: chosen.BDCombo })).Message).toBe('');
  const before = await pagesOf(id);
  expect(before[0]).toContain('To Karpagam Lights & Co');

  const next = {
    ...account,
    AccountName: 'Moved',
    PrintName: 'Moved',
    Addresses: [{ City: 'Kochi', State: 'Kerala' }],
  };
  store.put('Account', { ...next, Detail: { GSTNo: '32AATFM8856A1Z2' } });
  store.put('Company', { ...company, CompanyName: 'Ravi Traders', GSTNo: '29AASFP4402Z1ZY' });
  store.put('Product', { ...lamp, ProductName: 'Old lamp', PrintName: 'Old lamp' });
  rename(database, 'Product', store.get('Product', lamp.ProductID)!, store.get('Product', 2)!);
  expect(await pagesOf(id)).toEqual(before);
});
