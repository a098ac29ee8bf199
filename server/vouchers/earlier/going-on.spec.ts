import { afterAll, expect, onTestFinished, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import { taxIncluded } from '../../../src/app/core/gst-taxes.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { later, today } from '../../basics/time.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, bill, goOn, one, open, save, stock, store, type, stop } = await startClerk();
afterAll(stop);

test('an order goes into invoices until nothing is left of it', async () => {
  const order = await save('Sales Order', 104, { goods: [[2, 10]] });
  const first = await goOn(order, 'GST Invoice');
  expect(first.BDList[0].Qty).toBe(10);
  expect((await bill(first, 4)).Message).toBe('');
  const second = await goOn(order, 'GST Invoice');
  expect(second.BDList[0].Qty).toBe(6);
  expect((await bill(second, 6)).Message).toBe('');
  expect((await goOn(order, 'GST Invoice')).Message).toMatch(/taken over already/);
  expect((await ask('DeleteVoucher', { VouID: order })).Message).toMatch(/already used in Sale/);
});

test('an order of which more was delivered can still be changed, but not below what is billed', async () => {
  const order = await save('Sales Order', 104, { goods: [[2, 10]] });
  expect((await bill(await goOn(order, 'GST Invoice'), 12)).Message).toBe('');
  const { VVDTO: state, BDList } = await open(order);
  const change = (Qty: number) => ask('SaveVoucher', { VVDTO: state, BDList: [{ ...BDList[0], Qty }] });
  state.TDTO.Remarks = 'For the new shop';
  expect((await change(9)).Message).toMatch(/already imported/);
  expect((await change(10)).Message).toBe('');
});

test('a bill takes what was paid in advance with its order, and gives it free when it is gone', async () => {
  const party = 104;
  const { ModeOfPaymentID } = store.find('ModeOfPayment', 'Cash')!;
  const typed = await type('Job Card', party, { goods: [[2, 10]] });
  typed.VVDTO.BMDDTO.Advance = 100;
  const card = await ask('SaveVoucher', { ...typed, ListOfBMPDTO: [{ ModeOfPaymentID, Amount: 100 }] });
  expect(card.Message).toBe('');
  const { VouID } = card.Transaction;
  const receipt = one(`SELECT VouID FROM vouchers WHERE SourceVouID = ${VouID}`);
  const openOf = (bill: number) => one(`SELECT round(sum(Debit - Credit), 2) FROM bills WHERE RefVouID = ${bill}`);
  const worth = (bill: number) => one(`SELECT Amount FROM vouchers WHERE VouID = ${bill}`);
  expect(openOf(receipt)).toBe(-100);

  const first = (await bill(await goOn(VouID, 'GST Invoice'), 4)).Transaction.VouID;
  expect([openOf(first), openOf(receipt)]).toEqual([worth(first) - 100, 0]);
  const second = (await bill(await goOn(VouID, 'GST Invoice'), 6)).Transaction.VouID;
  expect(openOf(second)).toBe(worth(second));
  const { VVDTO: state, BDList } = await open(first);
  expect((await ask('SaveVoucher', { VVDTO: state, BDList })).Message).toBe('');
  expect([openOf(first), openOf(receipt)]).toEqual([worth(first) - 100, 0]);
  // Less was paid than somebody had written: the bill is owed again, as a bill.
  const changed = await open(VouID);
  const pay = (Advance: number, ...Agreed: string[]) => {
    changed.VVDTO.BMDDTO.Advance = Advance;
    const ListOfBMPDTO = [{ ModeOfPaymentID, Amount: Advance }];
    return ask('SaveVoucher', { VVDTO: changed.VVDTO, BDList: changed.BDList, ListOfBMPDTO, Agreed });
  };
  const { Message: question } = await pay(60);
  expect(question).toMatch(/^100\.00 of this advance has paid for Sale \d+\. What is missing/);
  expect((await pay(60, question)).Message).toBe('');
  expect([openOf(first), openOf(receipt)]).toEqual([worth(first) - 60, 0]);
  expect(one(`SELECT count(*) FROM bills WHERE RefVouID = ${first} AND RefType = 'OA'`)).toBe(0);
  changed.VVDTO.TDTO.LastEntry = undefined;
  expect((await pay(100)).Message).toBe('');
  expect(await ask('CancelVoucher', { VouID: first })).toBe('');
  expect(openOf(receipt)).toBe(-100);

  // The till gets what the advance leaves of a cash bill, however often that is saved.
  const cash = await goOn(VouID, 'GST Invoice');
  cash.VVDTO.BMDTO.BillType = 'CASH';
  const third = (await bill(cash, 4)).Transaction.VouID;
  const inTill = () => one(`SELECT sum(Debit - Credit) FROM postings WHERE AccountID = 1 AND VouID = ${third}`);
  expect([inTill(), openOf(receipt)]).toEqual([worth(third) - 100, 0]);
  const again = await open(third);
  expect((await ask('SaveVoucher', { VVDTO: again.VVDTO, BDList: again.BDList })).Message).toBe('');
  expect([inTill(), openOf(receipt)]).toEqual([worth(third) - 100, 0]);
});

test('goods come back once, at the rate and tax at which they were sold', async () => {
  const [party, product] = [107, 4];
  const sold = await save('GST Invoice', party, {
    goods: [[product, 10, { Rate: 150, DiscountRate: 10 }]],
    bill: { CDRate: 5 },
  });
  const start = await type('Sales Return', party, {});
  const offered = async () =>
    (await ask('LoadVoucherAccountComboValues', { VVDTO: start.VVDTO, BDJSON: '[]' })).ReportData as Data[];
  const [line] = await offered();
  expect(line).toMatchObject({ ProductID: product, Pending: 10 });
  const take = async (ImportQty: number) => {
    const ListOfRData = [{ ...line, ImportQty }];
    const { BDCombo } = await ask('PendingItemsValidateAndProceed', { VVDTO: start.VVDTO, ListOfRData, BDJSON: '[]' });
    const state = await ask('GetMaximumVouNo', { VVDTO: start.VVDTO });
    state.TDTO = { ...state.TDTO, AccountID: party, Amount: Math.round(BDCombo[0].NetAmount) };
    return { VVDTO: state, BDList: BDCombo as Data[] };
  };
  // 150 less 10 % and 5 % are 128.25 a piece.
  const back = await take(4);
  expect(back.BDList[0]).toMatchObject({ Qty: 4, TaxableAmount: 513, NetAmount: 605.34 });
  expect((await ask('SaveVoucher', back)).Message).toBe('');
  expect((await offered())[0]).toMatchObject({ Pending: 6 });
  const more = await take(6);
  const row = { ...more.BDList[0], Qty: 7 };
  const { BDDTO } = await ask('CalculateAllValues', { BDJSON: JSON.stringify([row]), VVDTO: more.VVDTO });
  more.VVDTO.TDTO.Amount = Math.round(BDDTO.NetAmount);
  expect((await ask('SaveVoucher', { ...more, BDList: [{ ...row, ...BDDTO }] })).Message).toMatch(/^Only 6 of/);
  expect((await ask('DeleteVoucher', { VouID: sold })).Message).toMatch(/already used in Sale Return/);
});

test('whoever bills a party is offered what has left before what was only ordered', async () => {
  await save('Sales Order', 106, { goods: [[3, 3]] });
  await save('Delivery Note', 106, { goods: [[3, 2]] });
  const { VVDTO } = await type('GST Invoice', 106, {});
  const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: '[]' });
  const types = ReportData.map(({ VoucherType }: Data) => VoucherType);
  expect([types[0], types.at(-1)]).toEqual(['Sale Challan', 'Sale Order']);
});

test.each([
  ['SchemeAmount', { SchemeBy: 'SchemeAmount', SchemeAmount: 100 }],
  ['DiscountAmount', { DiscountBy: 'DiscountAmount', DiscountAmount: 100 }],
])('the %s of a row goes along with the pieces that are billed, and with those that come back', async (field, less) => {
  const { AccountID } = store.put('Account', { ...store.get('Account', 104), AccountID: 0, AccountName: field });
  const off = (VouID: number) => one(`SELECT data ->> '$.${field}' FROM items WHERE VouID = ${VouID}`);
  const order = await save('Sales Order', AccountID, { goods: [[2, 10, { Rate: 72, ...less }]] });
  const first = await bill(await goOn(order, 'GST Invoice'), 4);
  const second = await bill(await goOn(order, 'GST Invoice'), 6);
  expect([first, second].map(({ Transaction }) => off(Transaction.VouID))).toEqual([40, 60]);
  const { VVDTO, BDList } = await type('Sales Return', AccountID, { goods: [[2, 6]] });
  const { BDDTO } = await ask('CalculateAllValues', { BDJSON: [{ ...BDList[0], Qty: 3 }], VVDTO });
  expect(BDDTO.TaxableAmount).toBe(3 * 62);
});

/** A new party that is like another one, but for its terms. */
const partyLike = (AccountID: number, AccountName: string, Detail: Data): number =>
  store.put('Account', { ...store.get('Account', AccountID), AccountID: 0, AccountName, Detail }).AccountID;

test('a supplier who charges no tax gets what he was promised, whatever his orders say of the tax', async () => {
  const party = partyLike(201, 'Village Potter', {});
  await save('Purchase Order', party, { goods: [[1, 10, { Rate: 50 }]] });
  await save('Purchase Order', party, { goods: [[2, 10, { Rate: 41 }]], details: { Taxation: taxIncluded } });
  const { VVDTO: state } = await type('Purchase', party, {});
  const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO: state, BDJSON: '[]' });
  for (const lines of [ReportData, ReportData.toReversed()]) {
    const ListOfRData = lines.map((line: Data) => ({ ...line, ImportQty: line.Pending }));
    const { BDCombo } = await ask('PendingItemsValidateAndProceed', { VVDTO: state, ListOfRData, BDJSON: '[]' });
    const amounts = Object.fromEntries(BDCombo.map(({ ProductID, NetAmount }: Data) => [ProductID, NetAmount]));
    expect(amounts).toEqual({ 1: 500, 2: 410 });
  }
});

test('what was agreed in an order stays when its party, or by mistake another one, is chosen again', async () => {
  const party = partyLike(104, 'Usual Terms', { CDRate: 5, Taxation: taxIncluded });
  const other = partyLike(104, 'Other Terms', { CDRate: 2 });
  const agreed = await type('Sales Order', party, { goods: [[1, 10]] });
  // Nothing was taken off this time, and the tax came on top.
  const { BMDTO, BMDDTO } = agreed.VVDTO;
  const terms = { BMDTO: { ...BMDTO, CDRate: 0 }, BMDDTO: { ...BMDDTO, Taxation: 0 } };
  const header = { ...agreed.VVDTO, ...terms };
  const { BDDTO } = await ask('CalculateAllValues', { BDJSON: JSON.stringify(agreed.BDList), VVDTO: header });
  const row = { ...agreed.BDList[0], ...BDDTO };
  const TDTO = { ...header.TDTO, Amount: Math.round(row.NetAmount) };
  const { Message, Transaction } = await ask('SaveVoucher', { VVDTO: { ...header, TDTO }, BDList: [row] });
  expect(Message).toBe('');

  const { VVDTO, VMDTO, BDList } = await goOn(Transaction.VouID, 'GST Invoice');
  let state = { ...VVDTO, BMDTO: VMDTO.BM, BMDDTO: VMDTO.BMD };
  for (const AccountID of [party, other, party]) {
    const asked = { VVDTO: { ...state, AMDto: { AccountID } }, BDJSON: JSON.stringify(BDList) };
    const reply = await ask('LoadVoucherAccountComboValues', asked);
    state = reply.VVDTO;
    expect(reply.BDCombo[0].NetAmount).toBe(row.NetAmount);
  }
  // Once these goods are taken out, the bill has the terms of whom it is for.
  const next = await ask('LoadVoucherAccountComboValues', {
    VVDTO: { ...state, AMDto: { AccountID: other } },
    BDJSON: '[]',
  });
  expect(next.VVDTO.BMDTO.CDRate).toBe(2);
});

test.each([
  ['Sales Order', 2, /^Sales Order \d+ has another shipping address\. This bill keeps its own\.$/],
  // What has gone to several sites already has no site that stands for all, so the bill names the office alone.
  ['Delivery Note', 4, /^$/],
])(
  'who bills a %s for another site as well is asked, as long as its goods are still here',
  async (series, site, question) => {
    const party = partyLike(104, `Builder with a ${series}`, {});
    for (const ShippingAddressID of [2, 0, 3])
      await save(series, party, { goods: [[1, 1]], bill: { BillingAddressID: 4, ShippingAddressID } });
    // The screen begins with the first address of the party, which is a site here.
    const { VVDTO } = await type('GST Invoice', party, { bill: { ShippingAddressID: 1 } });
    const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: '[]' });
    const ListOfRData = ReportData.map((line: Data) => ({ ...line, ImportQty: line.Pending }));
    const taken = await ask('PendingItemsValidateAndProceed', { VVDTO, ListOfRData, BDJSON: '[]' });
    expect(taken.VVDTO.BMDTO.ShippingAddressID).toBe(site);
    expect(taken.Question).toMatch(question);
  },
);

test('of people who open one order at once, one bills it', async () => {
  const order = await save('Sales Order', 104, { goods: [[3, 3]] });
  const [first, second] = [await goOn(order, 'GST Invoice'), await goOn(order, 'GST Invoice')];
  // More than was ordered may be sold.
  const { Message, Transaction } = await bill(first, 5);
  expect(Message).toBe('');
  expect((await bill(second, 3)).Message).toMatch(/^Nothing of .* is open any more/);
  const { VVDTO: state, BDList } = await open(Transaction.VouID);
  expect((await ask('SaveVoucher', { VVDTO: state, BDList })).Message).toBe('');
});

test('goods that have left with a note can only be billed', async () => {
  const note = await save('Delivery Note', 104, { goods: [[3, 7]] });
  expect(await ask('MakeInvoice', { VouID: note })).toMatchObject({ ScreenID: idOf('Sales'), IsUsed: true });
  const order = await goOn(note, 'Sales Order');
  expect((await bill(order, 7)).Message).toBe('A Sale Order cannot go on with a Sale Challan.');
});

test('a cancelled invoice can be copied, with what came free', async () => {
  const { VoucherTypeID } = store.find('VoucherType', 'GST Invoice')!;
  store.put('VoucherSettings', { VoucherTypeID, FreeQtyRequired: true });
  onTestFinished(() => store.remove('VoucherSettings', VoucherTypeID));
  const cancelled = await save('GST Invoice', 102, { goods: [[3, 4, { Free: 1 }]] });
  expect(await ask('CancelVoucher', { VouID: cancelled, CancelledRemarks: 'Wrong party' })).toBe('');
  const { VVDTO: state } = await type('GST Invoice', 102, {});
  const asked = { ...state, ImportMode: true, CopyMode: true, TDTO: { VouID: cancelled } };
  const { VMDTO } = await ask('FillVoucherDetails', { VVDTO: asked });
  expect(VMDTO.BDList).toMatchObject([{ ProductID: 3, Qty: 4, Free: 1, RefBillingID: 0 }]);
  expect(VMDTO.T).toMatchObject({ IsCancelled: false });
  expect(VMDTO.T).not.toHaveProperty('CancelledRemarks');
});

test.each([
  ['Delivery Note', 'GST Invoice', 104],
  ['Receipt Note', 'Purchase', 201],
])('the copy of a cancelled bill takes the goods of its %s again, and they move once', async (first, then, party) => {
  const note = await save(first, party, { goods: [[3, 10]] });
  const moved = stock(3);
  const cancelled = (await bill(await goOn(note, then), 8)).Transaction.VouID;
  expect(await ask('CancelVoucher', { VouID: cancelled })).toBe('');
  const copy = async (series = then) => {
    const { VVDTO: state } = await type(series, party, {});
    const asked = { ...state, ImportMode: true, CopyMode: true, TDTO: { ...state.TDTO, VouID: cancelled } };
    const reply = await ask('FillVoucherDetails', { VVDTO: asked });
    return { ...reply, BDList: reply.VMDTO?.BDList, number: state.TDTO.VouNo };
  };
  // Somebody bills three of them before.
  expect((await bill(await goOn(note, then), 3)).Message).toBe('');
  const copied = await copy();
  expect(copied.BDList).toMatchObject([{ ProductID: 3, Qty: 7, EnableBatchPopup: false }]);
  expect((await bill(copied, 7)).Message).toBe('');
  expect([stock(3), (await goOn(note, then)).Message]).toEqual([moved, expect.stringMatching(/taken over already/)]);
  expect((await copy()).Message).toMatch(/taken over already/);
  // Copied as another note, it is about goods of its own.
  expect((await bill(await copy(first), 8)).Message).toBe('');
  expect(Math.abs(stock(3) - moved)).toBe(8);
});

test('the home page counts what is still to come of an order', async () => {
  const pending = async () => (await ask('GetDashboardCardSummary', {})).PendingSOrder;
  const before = await pending();
  const order = await save('Sales Order', 102, { goods: [[2, 4]] });
  const whole = (await pending()) - before;
  expect((await bill(await goOn(order, 'GST Invoice'), 3)).Message).toBe('');
  expect((await pending()) - before).toBeCloseTo(whole / 4, 2);
});

test('goods of a challan leave once, and are billed once', async () => {
  const before = stock(3);
  const challan = await save('Delivery Note', 104, { goods: [[3, 10]] });
  const [mine, theirs] = [await goOn(challan, 'GST Invoice'), await goOn(challan, 'GST Invoice')];
  expect((await bill(mine, 8)).Message).toBe('');
  expect((await bill({ ...theirs, number: theirs.number + 1 }, 8)).Message).toMatch(/^Only 2 of/);
  expect(stock(3)).toBe(before - 10);
  // The challan can be changed, but not below what was billed.
  const { VVDTO: state, BDList } = await open(challan);
  const less = { ...BDList[0], Qty: 7 };
  expect((await ask('SaveVoucher', { VVDTO: state, BDList: [less] })).Message).toMatch(/^8 of .* already imported/);
});

test('goods that came by a stock inward are billed by a purchase, where the business works so', async () => {
  const settings = store.get('Setting', 1)!;
  const before = stock(3);
  const inward = async () =>
    one(`SELECT BillingID FROM items WHERE VouID = ${await save('Stock Inward', 201, { goods: [[3, 10]] })}`);
  const owned = await inward();
  store.put('Setting', { ...settings, Company: { ...settings.Company, LinkStockInwardWithPurchase: true } });
  const linked = await inward();
  const state = { ...(await type('Purchase', 201, {})).VVDTO, AMDto: { AccountID: 201 } };
  const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO: state, BDJSON: '[]' });
  const lines: Data[] = ReportData.filter(({ BillingID }: Data) => [owned, linked].includes(BillingID));
  expect(lines).toMatchObject([{ BillingID: linked, Pending: 10 }]);
  const asked = { VVDTO: state, ListOfRData: [{ ...lines[0], ImportQty: 10 }], BDJSON: '[]' };
  const { BDCombo } = await ask('PendingItemsValidateAndProceed', asked);
  state.TDTO.Amount = Math.round(BDCombo[0].NetAmount);
  const bill = (row: Data) => ask('SaveVoucher', { VVDTO: state, BDList: [{ ...BDCombo[0], ...row }] });
  expect((await bill({ RefBillingID: owned })).Message).toMatch(/cannot go on with a Stock Inward/);
  const { Message, Transaction } = await bill({});
  expect(Message).toBe('');
  expect(stock(3)).toBe(before + 20);
  expect(one(`SELECT sum(Owned) FROM movements WHERE VouID = ${Transaction.VouID}`)).toBe(10);
  store.put('Setting', settings);
});

test.each([
  ['Delivery Note', 'Delivery Return', 'GST Invoice', 104, -1],
  ['Receipt Note', 'Receipt Note Return', 'Purchase', 201, 1],
])('what came back from a %s is not billed', async (note, back, invoice, party, sign) => {
  const before = stock(3);
  const id = await save(note, party, { goods: [[3, 4]] });
  const open = async (series: string) => {
    const state = { ...(await type(series, party, {})).VVDTO, AMDto: { AccountID: party } };
    const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO: state, BDJSON: '[]' });
    const [line] = ReportData.filter(
      (row: Data) => row.BillingID === one(`SELECT BillingID FROM items WHERE VouID = ${id}`),
    );
    return { state, line };
  };
  const take = async (series: string, ImportQty: number) => {
    const { state, line } = await open(series);
    const asked = { VVDTO: state, ListOfRData: [{ ...line, ImportQty }], BDJSON: '[]' };
    const { BDCombo } = await ask('PendingItemsValidateAndProceed', asked);
    state.TDTO.Amount = Math.round(BDCombo[0].NetAmount);
    return (await ask('SaveVoucher', { VVDTO: state, BDList: BDCombo })).Message;
  };
  expect(await take(back, 1)).toBe('');
  expect([stock(3) - before, (await open(invoice)).line.Pending]).toEqual([3 * sign, 3]);
  expect(await take(invoice, 3)).toBe('');
  expect([stock(3) - before, (await open(invoice)).line]).toEqual([3 * sign, undefined]);
  expect(one(`SELECT sum(Owned) FROM movements WHERE VouID = (SELECT max(VouID) FROM vouchers)`)).toBe(3 * sign);
});

test.each([
  ['has ordered', 'Sales Order'],
  ['has given to be repaired', 'Job Card'],
])('the counter is offered what its customer %s, and his deposit pays for it', async (_, series) => {
  const order = await type(series, 104, { goods: [[1, 10]], details: { Advance: 300 } });
  const ListOfBMPDTO = [{ ModeOfPaymentID: 1, Amount: 300 }];
  const { Transaction } = await ask('SaveVoucher', { ...order, ListOfBMPDTO });
  // Its rates hold the tax, those of the order do not. The next article still costs what its shelf says.
  const begun = await type('Counter Sale', 0, { details: { Taxation: taxIncluded } });
  const state = { ...begun.VVDTO, AMDto: { AccountID: 104 } };
  const { ReportData, VVDTO } = await ask('LoadVoucherAccountComboValues', { VVDTO: state, BDJSON: '[]' });
  const BillingID = one(`SELECT BillingID FROM items WHERE VouID = ${Transaction.VouID}`);
  const line = ReportData.find((row: Data) => row.BillingID === BillingID);
  const asked = { VVDTO, ListOfRData: [{ ...line, ImportQty: 10 }], BDJSON: '[]' };
  const taken = await ask('PendingItemsValidateAndProceed', asked);
  const header = { ...state, ImportMode: true, TDTO: { ...state.TDTO, VouID: Transaction.VouID } };
  const made = await ask('FillVoucherDetails', { VVDTO: header });
  // A screen prices the rows of a voucher that has come by the details that came with it.
  const opened = { ...made.VVDTO, BMDDTO: made.VMDTO.BMD };
  for (const [shown, [row], question] of [
    [taken.VVDTO, taken.BDCombo, taken.Question],
    [opened, made.VMDTO.BDList, ''],
  ]) {
    expect([row.RefBillingID, row.NetAmount, question]).toEqual([BillingID, order.BDList[0].NetAmount, '']);
    expect([shown.BMDDTO.Taxation, shown.Deposits]).toEqual([taxIncluded, [{ rows: [BillingID], open: 300 }]]);
  }
  // Who brings something back is asked for no order.
  const back = await ask('LoadVoucherAccountComboValues', {
    VVDTO: { ...state, CmbTypeText: 'RETURN' },
    BDJSON: '[]',
  });
  expect(back.ReportData).toEqual([]);
});

test('an appointment costs what the counter asks, however rates were told when it was booked', async () => {
  const row = { DeliveryDateTime: `${later(today(), 1)}T10:00:00`, SalesPersonUserID: 2 };
  const order = await save('Sales Order', 104, { goods: [[1, 1, row]] });
  const BillingID = one(`SELECT BillingID FROM items WHERE VouID = ${order}`);
  const { VVDTO } = await type('Counter Sale', 104, { details: { Taxation: taxIncluded } });
  const asked = { VVDTO, ListOfRData: [{ BillingID, VouID: order, ImportQty: 1 }], BDJSON: '[]' };
  const [billed] = (await ask('PendingItemsValidateAndProceed', asked)).BDCombo;
  const [shelf] = (await type('Counter Sale', 104, { goods: [[1, 1]], details: { Taxation: taxIncluded } })).BDList;
  expect(billed).toMatchObject({ RefBillingID: BillingID, Rate: shelf.Rate, NetAmount: shelf.NetAmount });
});
