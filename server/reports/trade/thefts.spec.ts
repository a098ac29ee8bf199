import { afterAll, expect, test, vi } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { type Goods, startClerk, type Typed as Begun } from '../../testing/clerk.ts';

// Nobody edits the bills of a year that has just begun.
vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-23T12:00:00+05:30') });
const { ask, database, one, open, store, stop, type } = await startClerk();
afterAll(stop);

const [october, november, monday] = ['2026-10-31', '2026-11-30', '2026-12-23'].map((day) => `${day}T00:00:00`);
const [customer, other, vendor] = [103, 105, 201];
const [bulb, fan] = [3, 7];
const [cash, bank] = [1, 9];
const expense = store.put('Account', { AccountName: 'Tea', GroupID: 16 }).AccountID;
store.put('VoucherSettings', { ...store.find('VoucherType', 'GST Invoice'), FreeQtyRequired: true });
const stranger = store.put('Account', { AccountName: 'Bought Elsewhere', GroupID: 22 }).AccountID;
const nameOf = (id: number) => store.get('Account', id)!.AccountName;

interface Typed extends Begun {
  more?: Data;
}

/** What somebody makes of a saved voucher: its head, its first row, and more of the request. */
interface Edit {
  TDTO?: Data;
  BMDTO?: Data;
  BMDDTO?: Data;
  row?: Data;
  more?: Data;
}

async function edit(VouID: number, { TDTO, BMDTO, BMDDTO, row, more }: Edit): Promise<void> {
  const { VVDTO: opened, BDList: rows = [], references } = await open(VouID);
  const VVDTO = {
    ...opened,
    ...(TDTO?.AccountID && { AMDto: { AccountID: TDTO.AccountID } }),
    TDTO: { ...opened.TDTO, ...TDTO },
    BMDTO: { ...opened.BMDTO, ...BMDTO },
    BMDDTO: { ...opened.BMDDTO, ...BMDDTO },
  };
  const BDList: Data[] = [];
  for (const [index, own] of rows.entries()) {
    const typed = index ? own : { ...own, ...row };
    const { BDDTO } = await ask('CalculateAllValues', { BDJSON: [typed], VVDTO, StartsFromSpecificColum: 1 });
    BDList.push({ ...typed, ...BDDTO });
  }
  const total = BDList.reduce((sum, { NetAmount }) => sum + NetAmount, 0);
  if (BDList.length) VVDTO.TDTO.Amount = Math.round(total);
  const isMoney = !BDList.length;
  const body = { VVDTO, BDList, ...(isMoney && { ListOfOutstandingsDTO: TDTO ? [] : references }), ...more };
  await stored(body);
}

/** Saves what was typed, and says yes to whatever is asked. Answers the id. */
async function stored(body: Data): Promise<number> {
  const agreed: string[] = [];
  for (;;) {
    const reply = await ask('SaveVoucher', { ...body, Agreed: agreed });
    if (!reply.AsksFirst) {
      expect(reply.Message).toBe('');
      return reply.Transaction.VouID;
    }
    agreed.push(reply.Message);
  }
}

/** A list of the Exceptions Report about this Monday alone. All vouchers here are older. */
async function read(RegisterType: string): Promise<Data[]> {
  const RptDTO = { RegisterType, FromDate: monday, ToDate: monday };
  return (await ask('report', { ScreenID: idOf('ExceptionsReport'), RptDTO })).ReportData;
}

const sold = (Qty = 10, typed: Typed = {}): Typed => ({ goods: [[bulb, Qty]], ...typed });
const money = (Amount: number, ContraID = cash): Typed => ({ header: { Amount, ContraID } });
const paid: Typed = { bill: { BillType: 'CASH' } };

/** Mode 3 pays into the bank. */
const byCard = (Amount: number) => ({ ListOfBMPDTO: [{ ModeOfPaymentID: 3, Amount }] });

/** A way to pay that leads to the same bank. */
const scanned = store.put('ModeOfPayment', {
  ...store.get('ModeOfPayment', 3),
  ModeOfPaymentID: 0,
  ModeOfPaymentName: 'Telephone',
}).ModeOfPaymentID;

/** A receipt that settles so much more of a bill than was paid. */
const owedBill = one(
  `SELECT RefVouID FROM bills WHERE AccountID = ${customer} GROUP BY 1 HAVING sum(Debit - Credit) > 1000`,
);
const letOff = (Discount: number) => ({
  ListOfOutstandingsDTO: [{ AccountID: customer, RefType: 'AR', RefVouID: owedBill, Amount: -500, Discount }],
});

const advances = store.put('Account', { AccountName: 'Advances To Staff', GroupID: 1 }).AccountID;
const journal = (Amount: number, AccountID = expense, giver = cash) => ({
  LedgerList: [
    { SNo: 1, DrCr: 'Dr', AccountID, Amount, Debit: Amount, Credit: 0 },
    { SNo: 2, DrCr: 'Cr', AccountID: giver, Amount, Debit: 0, Credit: Amount },
  ],
});

const thefts: [what: string, series: string, party: number, typed: Typed, edit: Edit, told: string][] = [
  [
    'a debt moves to another customer',
    'GST Invoice',
    customer,
    sold(),
    { TDTO: { AccountID: other } },
    'NAME became OTHER',
  ],
  [
    'a receipt moves to another customer',
    'Receipt',
    customer,
    money(500),
    { TDTO: { AccountID: other } },
    'NAME became OTHER',
  ],
  [
    'a delivery that nobody billed yet moves to a friend',
    'Delivery Note',
    customer,
    sold(),
    { TDTO: { AccountID: other } },
    'NAME became OTHER',
  ],
  ['a payment moves to another vendor', 'Payment', vendor, money(500), { TDTO: { AccountID: other } }, 'became OTHER'],
  [
    'money leaves the till of its day',
    'Receipt',
    customer,
    money(500),
    { TDTO: { VouDate: october } },
    'date 30-11-2026 became 31-10-2026',
  ],
  [
    'a receipt becomes smaller',
    'Receipt',
    customer,
    money(500),
    { TDTO: { Amount: 200 } },
    'Cash 500.00 became 200.00',
  ],
  [
    'money goes to the bank, as they say',
    'Receipt',
    customer,
    money(500),
    { TDTO: { ContraID: bank } },
    'Cash 500.00 became 0.00, BANK 0.00 became 500.00',
  ],
  [
    'a customer is let off a part',
    'Receipt',
    customer,
    money(500),
    { more: letOff(300) },
    'Discount .*0.00 became -?300.00',
  ],
  ['who got money got more', 'Payment', vendor, money(1000), { TDTO: { Amount: 9000 } }, '1,000.00 became 9,000.00'],
  [
    'a bill that was paid is owed',
    'GST Invoice',
    customer,
    sold(10, paid),
    { BMDTO: { BillType: 'CREDIT' } },
    'Cash 1,156.00 became 0.00',
  ],
  [
    'cash was a card',
    'GST Invoice',
    customer,
    sold(10, paid),
    { BMDTO: { BillType: 'OTHERS' }, more: byCard(1156) },
    'BANK 0.00 became 1,156.00',
  ],
  [
    'ten pieces become five at twice the rate',
    'GST Invoice',
    customer,
    sold(),
    { row: { Qty: 5, Rate: 196 } },
    '10 became 5, .* at 98.00 became 196.00',
  ],
  [
    'seven pieces came back in the evening, they say',
    'GST Invoice',
    customer,
    { goods: [[bulb, 10, { DiscountRate: 10, DiscountBy: 'DiscountRate' }]] },
    { row: { Qty: 3 } },
    '^amount [\\d,.]+ became [\\d,.]+, LED [^,]* 10 became 3$',
  ],
  [
    'ten pieces become twenty at half the rate',
    'GST Invoice',
    customer,
    sold(),
    { row: { Qty: 20, Rate: 49 } },
    '10 became 20, .* at 98.00 became 49.00',
  ],
  ['five pieces were free', 'GST Invoice', customer, sold(), { row: { Free: 5 } }, 'free .* 0 became 5'],
  [
    'a customer has a discount',
    'GST Invoice',
    customer,
    sold(),
    { row: { DiscountRate: 50, DiscountBy: 'DiscountRate' } },
    'discount on .* 0.00 became 490.00',
  ],
  [
    'dearer goods left for the price of these',
    'GST Invoice',
    customer,
    sold(),
    { row: { ProductID: fan, ProductName: 'Fan', Rate: 98 } },
    '10 became 0, .* 0 became 10',
  ],
  [
    'a friend pays next year',
    'GST Invoice',
    customer,
    sold(),
    { BMDDTO: { DueDays: 400, DueDate: null } },
    'due day .* became 04-01-2028',
  ],
  [
    'the commission is for somebody else',
    'GST Invoice',
    customer,
    sold(),
    { TDTO: { SalesPersonUserID: 2 } },
    'sales person .* became Arun Selvam',
  ],
  ['more came back than did', 'Sales Return', customer, sold(2, paid), { row: { Qty: 8 } }, '2 became 8'],
  ['more of a delivery came back than did', 'Delivery Return', customer, sold(2), { row: { Qty: 8 } }, '2 became 8'],
  ['fewer pieces came in than were bought', 'Purchase', vendor, sold(), { row: { Qty: 6 } }, '10 became 6'],
  ['a vendor got more than his price', 'Purchase', vendor, sold(), { row: { Rate: 150 } }, 'became 150.00'],
  ['more was broken', 'Stock Outward', customer, sold(2), { row: { Qty: 7 } }, '2 became 7'],
  [
    'a cheque of next week is smaller',
    'PDC Receipt',
    customer,
    money(500, bank),
    { TDTO: { Amount: 200 } },
    'BANK 500.00 became 200.00',
  ],
  [
    'a cheque of next week pays for more than it brings',
    'PDC Receipt',
    customer,
    money(500, bank),
    { more: letOff(300) },
    'Discount 0.00 became 300.00',
  ],
  [
    'the commission for the work is for somebody else',
    'GST Invoice',
    customer,
    sold(),
    { row: { SalesPersonUserID: 2 } },
    'by none became Arun Selvam',
  ],
  [
    'the advance of a clerk was an expense',
    'Journal',
    0,
    { more: journal(500, advances) },
    { more: journal(500) },
    'Advances To Staff 500.00 became 0.00',
  ],
  [
    'an expense was higher',
    'Journal',
    0,
    { more: journal(100) },
    { more: journal(900) },
    'Cash -100.00 became -900.00',
  ],
];

test.each(thefts)('%s: an owner reads it on Monday', async (_, series, party, typed, change, told) => {
  const { more, ...own } = typed;
  const body = await type(series, party, { ...own, header: { VouDate: november, ...own.header } });
  const VouID = await stored({ ...body, ...more });
  await edit(VouID, change);
  const [entry] = (await read('Refunds, Reductions And New Names')).filter((row) => row.VouID === VouID);
  const words = told.replace('NAME', nameOf(customer)).replace('OTHER', nameOf(other)).replace('BANK', nameOf(bank));
  expect(entry).toMatchObject({ UserName: 'Meenakshi', Remarks: expect.stringMatching(words) });
});

/** A bill of the counter by which a piece comes back that an earlier one had sold, and perhaps others leave. */
async function backAtCounter(more: Data = {}, others: Goods[] = []): Promise<Typed> {
  const sale = await stored(await type('Counter Sale', 0, { goods: [[fan, 1]] }));
  const { BillingID, FullNo } = database
    .prepare('SELECT BillingID, FullNo FROM items JOIN vouchers USING (VouID) WHERE VouID = ?')
    .get(sale)!;
  sourceNo = String(FullNo);
  return { goods: [[fan, -1, { IsReturn: true, RefBillingID: Number(BillingID), ...more }], ...others] };
}
let sourceNo = '';

test.each<[what: string, series: string, party: number, typed: () => Promise<Typed> | Typed, told: string]>([
  ['at the counter', 'Counter Sale', 0, () => backAtCounter(), '^[\\d,.]+ from Cash for 1 CEILING of Sale SOURCE$'],
  [
    'at the counter, above what was paid',
    'Counter Sale',
    0,
    () => backAtCounter({ Rate: 9000, IsRateTyped: true }),
    '^[\\d,.]+ more than was paid: [\\d,.]+ from Cash for 1 CEILING of Sale SOURCE$',
  ],
  [
    'for a piece that was never sold, on one bill with it',
    'Counter Sale',
    0,
    () => backAtCounter({}, [[fan, 1]]),
    '^1 CEILING of Sale SOURCE came back$',
  ],
  ['at the desk', 'Sales Return', customer, () => sold(1, paid), '^[\\d,.]+ from Cash for 1 LED .* of Sale \\d+$'],
  ['at the desk, on credit', 'Sales Return', customer, () => sold(1), '^1 LED .* of Sale \\d+ came back$'],
  ['by a delivery return', 'Delivery Return', customer, () => sold(1), '^1 LED .* of Sale Challan \\d+ came back$'],
  [
    'for goods of no bill',
    'Sales Return',
    stranger,
    () => sold(1, paid),
    '^[\\d,.]+ from Cash for 1 LED .* of no bill$',
  ],
  ['without any goods', 'Payment', customer, () => money(700), '^700.00 from Cash to Sri'],
  ['by a journal', 'Journal', 0, () => ({ more: journal(700, customer) }), '^700.00 from Cash to Sri'],
  [
    'by a journal that takes his debt',
    'Journal',
    0,
    () => ({ more: journal(700, expense, customer) }),
    '^700.00 less is owed by Sri',
  ],
  [
    'by a note of credit',
    'Credit Note',
    customer,
    () => ({ more: { LedgerList: [{ SNo: 1, AccountID: expense, Amount: 700 }] } }),
    '^700.00 less is owed by Sri',
  ],
])('who gave money back %s is read on Monday', async (_, series, party, typed, told) => {
  await stored(await type('GST Invoice', customer, sold(2, paid)));
  await stored(await type('Delivery Note', customer, sold(2)));
  const { more, ...own } = await typed();
  const VouID = await stored({ ...(await type(series, party, own)), ...more });
  const words = told.replace('CEILING', `${store.get('Product', fan)!.ProductName}`).replace('SOURCE', sourceNo);
  const entry = { UserName: 'Meenakshi', Remarks: expect.stringMatching(words) };
  expect((await read('Refunds, Reductions And New Names')).filter((row) => row.VouID === VouID)).toMatchObject([entry]);
  const [logged] = (await ask('report', { ScreenID: idOf('UserActionLog'), RptDTO: {} })).ReportData;
  expect(logged).toMatchObject({ VouID, Type: 'Saved', Remarks: entry.Remarks });
});

test('a piece that is sold and taken back on a bill of before is told', async () => {
  const VouID = await stored(await type('Counter Sale', 0, { goods: [[bulb, 1]] }));
  const { VVDTO, BDList } = await open(VouID);
  const { BDList: more } = await type('Counter Sale', 0, await backAtCounter({}, [[fan, 1]]));
  await stored({ VVDTO, BDList: [...BDList, ...more] });
  const [{ Remarks }] = await read('Refunds, Reductions And New Names');
  expect(Remarks).toMatch(/that came back 0 became -1/);
});

test('who is called otherwise since this week is told with what he owes', async () => {
  const { AccountID } = store.put('Account', { ...store.get('Account', customer), AccountID: 0, AccountName: 'Anbu' });
  await stored(await type('GST Invoice', AccountID, sold()));
  const { AMTable, DetailsDTO } = await ask('FillAccountDetails', { AccountID });
  const AMDTO = { ...AMTable, AccountName: 'Balu' };
  const { Message } = await ask('SaveAccountMaster', { AMDTO, ADDTO: DetailsDTO, SaveAll: true });
  expect(Message).toBe('');
  const [entry] = await read('Refunds, Reductions And New Names');
  const Remarks = 'Anbu is now called Balu, with a balance of 1,156.00';
  expect(entry).toMatchObject({ AccountName: 'Balu', UserName: 'Meenakshi', Remarks });
});

test('the new name of somebody without a voucher stands in the log, beside no voucher', async () => {
  const { AccountID } = store.put('Account', { AccountName: 'Chitra', GroupID: 22 });
  const { AMTable, DetailsDTO } = await ask('FillAccountDetails', { AccountID });
  await ask('SaveAccountMaster', { AMDTO: { ...AMTable, AccountName: 'Devi' }, ADDTO: DetailsDTO, SaveAll: true });
  const [told] = (await ask('report', { ScreenID: idOf('UserActionLog'), RptDTO: {} })).ReportData;
  expect(told).toMatchObject({ VouID: 0, ScreenName: 'Master', Remarks: 'Chitra is now called Devi' });
});

test('an advance that was paid in cash, and then by card, is in the list with its receipt', async () => {
  const order = await type('Sales Order', customer, { ...sold(), details: { Advance: 200 } });
  const VouID = await stored({ ...order, ListOfBMPDTO: [{ ModeOfPaymentID: 1, Amount: 200 }] });
  await edit(VouID, { more: byCard(200) });
  const told = (await read('Refunds, Reductions And New Names')).filter(({ VoucherType }) => VoucherType === 'Receipt');
  const words = `Cash 200.00 became 0.00, ${nameOf(bank)} 0.00 became 200.00`;
  expect(told.map(({ Remarks }) => Remarks)).toContain(words);
});

test('where goods are weighed, a lighter ring is told', async () => {
  const settings = store.get('Setting', 1)!;
  store.put('Setting', { ...settings, Company: { ...settings.Company, GrossWeightRequired: true } });
  const VouID = await stored(await type('GST Invoice', customer, { goods: [[bulb, 1, { GrossWeight: 12 }]] }));
  await edit(VouID, { row: { GrossWeight: 9 } });
  store.put('Setting', settings);
  const [{ Remarks }] = await read('Refunds, Reductions And New Names');
  expect(Remarks).toMatch(/^weight of .* 12 became 9$/);
});

test.each<[what: string, series: string, typed: Typed, edit: Edit, told: unknown]>([
  [
    'another cheque',
    'Receipt',
    { header: { Amount: 500, ContraID: bank, ChequeNo: '111' } },
    { TDTO: { ChequeNo: '222' } },
    'Cheque No 111 became 222',
  ],
  [
    'another bill that money pays',
    'Receipt',
    money(500),
    { more: { ListOfOutstandingsDTO: [{ AccountID: customer, RefType: 'AR', RefVouID: owedBill, Amount: -500 }] } },
    expect.stringMatching(/^pays for none became Sale \d+, 500.00$/),
  ],
  [
    'a later due day for the bill of a delivery',
    'Delivery Note',
    { ...sold(), details: { DueDays: 30 } },
    { BMDDTO: { DueDays: 400 } },
    'Due Days 30 became 400',
  ],
  ['another remark', 'GST Invoice', sold(), { TDTO: { Remarks: 'Paid' } }, 'Remarks none became Paid'],
  [
    'another mode of the same bank',
    'GST Invoice',
    { ...sold(10, { bill: { BillType: 'OTHERS' } }), more: byCard(1156) },
    { more: { ListOfBMPDTO: [{ ModeOfPaymentID: scanned, Amount: 1156 }] } },
    'paid by UPI became Telephone',
  ],
  ['nothing', 'GST Invoice', sold(), {}, ''],
])('the log tells of %s, the list of losses does not', async (_, series, { more, ...typed }, change, told) => {
  const VouID = await stored({ ...(await type(series, customer, typed)), ...more });
  await edit(VouID, change);
  const [entry] = (await ask('report', { ScreenID: idOf('UserActionLog'), RptDTO: {} })).ReportData;
  expect(entry).toMatchObject({ VouID, Remarks: told });
  expect((await read('Refunds, Reductions And New Names')).filter((row) => row.VouID === VouID)).toEqual([]);
});

test('what was broken in one warehouse is said to have lain in another one', async () => {
  const typed = await type('Stock Outward', customer, sold(4));
  const divided = ({ VVDTO, BDList }: Data, here: number, there: number) => {
    const { BillingID } = BDList[0];
    const parts = [here, there].map((Qty, index) => ({ BillingID, WarehouseID: index + 1, Qty }));
    return stored({ VVDTO, BDList, WarehouseInwardJSON: parts });
  };
  const VouID = await divided(typed, 3, 1);
  await divided(await open(VouID), 1, 3);
  const [{ Remarks }] = await read('Refunds, Reductions And New Names');
  expect(Remarks).toMatch(/^warehouse Main Store and Godown for 1 (LED .*) became Main Store and Godown for 3 \1$/);
});

test('the log tells how many pieces of each batch left, where a row has several', async () => {
  const own = { ProductID: 0, ProductName: 'Syrup', AliasName: '', ProductType: 'MANUAL TRACKING' };
  const { ProductID } = store.put('Product', { ...store.get('Product', 1), ...own });
  const divided = ({ VVDTO, BDList }: Data, ...pieces: number[]) => {
    const { BillingID } = BDList[0];
    const parts = pieces.map((Qty, index) => ({ BillingID, ProductID, BatchName: `S-${index}`, Qty }));
    return stored({ VVDTO, BDList, BatchInwardJSON: parts });
  };
  const VouID = await divided(await type('Purchase', vendor, { goods: [[ProductID, 4, { Rate: 50 }]] }), 3, 1);
  await divided(await open(VouID), 2, 2);
  const [{ Remarks }] = (await ask('report', { ScreenID: idOf('UserActionLog'), RptDTO: {} })).ReportData;
  expect(Remarks).toContain('"3 S-0 and 1 S-1" became "2 S-0 and 2 S-1"');
});

test('a return that somebody enters today for last month is read today, and so are later edits of it', async () => {
  const buyer = store.put('Account', { AccountName: 'Buyer of last month', GroupID: 22 }).AccountID;
  const lastMonth = { ...sold(1), header: { VouDate: november } };
  await stored(await type('GST Invoice', buyer, lastMonth));
  const VouID = await stored(await type('Sales Return', buyer, lastMonth));
  const listed = async (list: string) => (await read(list)).filter((row) => row.VouID === VouID).length;
  expect(await listed('Voucher Date Vs Log Date')).toBe(1);
  for (const times of [0, 0, 1, 1]) {
    expect(await listed('Vouchers Edited More Than Once')).toBe(times);
    await edit(VouID, { TDTO: { Remarks: `${times}` } });
  }
});

test('a debt that somebody merged away, and an advance that went with its order, are told', async () => {
  const friend = store.put('Account', { AccountName: 'Friend', GroupID: 22 }).AccountID;
  const order = await type('Sales Order', friend, { ...sold(), details: { Advance: 200 } });
  const VouID = await stored({ ...order, ListOfBMPDTO: [{ ModeOfPaymentID: 1, Amount: 200 }] });
  await ask('DeleteVoucher', { VouID });
  expect(await read('Cancelled Vouchers')).toContainEqual(
    expect.objectContaining({ VoucherType: 'Receipt', AccountName: 'Friend', Amount: 200 }),
  );
  await stored(await type('GST Invoice', friend, sold()));
  await ask('MergeEntries', { MergeFromID: friend, MergeToID: customer, ComboType: 'AccountName' });
  const [{ Remarks }] = await read('Refunds, Reductions And New Names');
  expect(Remarks).toBe(`Friend became ${nameOf(customer)} everywhere, with a balance of 1,156.00`);
  // Whose account is gone is still known by name.
  expect((await read('Cancelled Vouchers')).map(({ AccountName }) => AccountName)).toContain('Friend');
});

test('what is cancelled or deleted stands in the other list, and in the log of its place', async () => {
  const bills: number[] = [];
  for (const remove of ['CancelVoucher', 'DeleteVoucher']) {
    const VouID = await stored(await type('GST Invoice', customer, { ...sold(), header: { VouDate: november } }));
    bills.push(one(`SELECT FullNo FROM vouchers WHERE VouID = ${VouID}`));
    await ask(remove, { VouID, CancelledRemarks: 'He never came' });
  }
  const told = (await read('Cancelled Vouchers')).filter(({ DocNo }) => bills.includes(Number(DocNo)));
  const entry = { AccountName: nameOf(customer), UserName: 'Meenakshi', Amount: 1156 };
  expect(told).toMatchObject([
    { ...entry, CancelledReason: 'Deleted' },
    { ...entry, CancelledReason: 'He never came' },
  ]);
  const logAt = async (LocationIDs: string) => {
    const RptDTO = { FromDate: monday, ToDate: monday, LocationIDs };
    const { ReportData } = await ask('report', { ScreenID: idOf('UserActionLog'), RptDTO });
    return ReportData.filter(({ Type }: Data) => Type === 'Deleted').map(({ ScreenName }: Data) => ScreenName);
  };
  expect(await logAt('1')).toContain(`Sale ${bills[1]}`);
  expect(await logAt('2')).not.toContain(`Sale ${bills[1]}`);
});
