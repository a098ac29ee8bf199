import { afterAll, expect, test } from 'vitest';
import { underLut } from '../../../src/app/core/gst-taxes.ts';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { today } from '../../basics/time.ts';
import { accountGroups } from '../../masters/business/groups.ts';
import { seriesAtID } from '../../masters/business/settings.ts';
import { type Goods, startClerk } from '../../testing/clerk.ts';

const { store, ask, stop, one, type, save } = await startClerk();
afterAll(stop);
const first = store.find('VoucherType', 'GST Invoice')!;

/** A further series of invoices, with rates, days and habits of its own. */
const series = (VoucherName: string, settings: Data, habits: Data): number => {
  const { VoucherTypeID } = store.put('VoucherType', { ...first, VoucherTypeID: 0, VoucherName });
  store.put('VoucherSettings', { VoucherTypeID, ...settings });
  const VoucherTypeLocationID = seriesAtID(VoucherTypeID, 1);
  store.put('VoucherTypeLocation', { VoucherTypeLocationID, VoucherTypeID, LocationCompanyID: 1, ...habits });
  return VoucherTypeID;
};
const shop = series('Shop', { TaxIncludedInProductRates: true }, { CreditDays: 7, DefaultBillType: 'CASH' });
const plain = series('Plain', { EnableMultipleCurrency: false }, { CreditDays: 30, DefaultBillType: 'CREDIT' });

const dollar = store.put('Currency', { CurrencyName: 'Dollar', CurrencySymbol: '$', DefaultRate: 80 }).CurrencyID;
const party = (AccountName: string, Country: string, more: Data = {}): number =>
  store.put('Account', { AccountName, GroupID: accountGroups.customers, Addresses: [{ Country }], ...more }).AccountID;
const parties = {
  neighbour: party('Neighbour', 'India'),
  'one who pays at once': party('At Once', 'India', { AccountType: 'CASH' }),
  'one who is billed with the tax in the rates': party('Inclusive', 'India', { Detail: { Taxation: 1 } }),
  'one abroad, billed without tax in dollars': party('Abroad', 'Sri Lanka', {
    Detail: { Taxation: underLut, CreditDays: 45, CurrencyID: dollar },
  }),
  'one who is said to be billed without tax, though he is no exporter': party('At Home', 'India', {
    Detail: { Taxation: underLut },
  }),
};

const into = (state: Data, VoucherTypeID: number): Promise<Data> =>
  ask('GetMaximumVouNo', { VVDTO: { ...state, TDTO: { ...state.TDTO, VoucherTypeID } }, BDJSON: '[]' });
const begin = (VoucherTypeID: number): Promise<Data> =>
  into(
    { ...VVDTO(), VT: store.get('VoucherType', VoucherTypeID), TDTO: { VouDate: today(), VouID: 0 } },
    VoucherTypeID,
  );
const choose = async (state: Data, AccountID: number): Promise<Data> =>
  (await ask('LoadVoucherAccountComboValues', { VVDTO: { ...state, AMDto: { AccountID } }, BDJSON: '[]' })).VVDTO;
const termsOf = ({ TDTO, BMDTO, BMDDTO }: Data): Data => ({
  BillType: BMDTO.BillType,
  DueDays: BMDDTO.DueDays || 0,
  Taxation: BMDDTO.Taxation,
  CurrencyID: TDTO.CurrencyID || 1,
});

test.each(Object.entries(parties))('%s has the terms of a series that is chosen after him', async (_, AccountID) => {
  const ids = [first.VoucherTypeID, shop, plain];
  for (const before of ids)
    for (const after of ids) {
      const expected = termsOf(await choose(await begin(after), AccountID));
      const later = await into(await choose(await begin(before), AccountID), after);
      expect([before, after, termsOf(later)]).toEqual([before, after, expected]);
      // Nor does it matter who was chosen by mistake.
      const stranger = parties['one abroad, billed without tax in dollars'];
      const another = await choose(await into(await choose(await begin(before), stranger), after), AccountID);
      expect([before, after, termsOf(another)]).toEqual([before, after, expected]);
    }
});

test('what somebody said of a voucher stays in each series, also that it is due at once', async () => {
  const state = await choose(await begin(shop), parties.neighbour);
  Object.assign(state.BMDTO, { BillType: 'CREDIT' });
  Object.assign(state.BMDDTO, { DueDays: 0, Taxation: 0 });
  for (const VoucherTypeID of [plain, shop])
    expect(termsOf(await into(state, VoucherTypeID))).toMatchObject({ BillType: 'CREDIT', DueDays: 0, Taxation: 0 });
});

test('an order is billed at what was agreed, and due as its bill says, in whichever series', async () => {
  const order = await save('Sales Order', parties.neighbour, { goods: [[1, 1, { Rate: 100 }]] });
  const state = await begin(shop);
  const VVDTO = { ...state, ImportMode: true, TDTO: { ...state.TDTO, VouID: order } };
  const { VVDTO: begun, VMDTO } = await ask('FillVoucherDetails', { VVDTO });
  const bill = { ...begun, BMDTO: VMDTO.BM, BMDDTO: VMDTO.BMD };
  expect([VMDTO.BDList[0].NetAmount, termsOf(bill)]).toMatchObject([
    118,
    { BillType: 'CASH', DueDays: 7, Taxation: 0 },
  ]);
  const TDTO = { ...state.TDTO, VoucherTypeID: plain };
  for (const [VoucherTypeID, DueDays] of [
    [plain, 30],
    [shop, 7],
  ]) {
    const asked = { VVDTO: { ...bill, TDTO: { ...TDTO, VoucherTypeID } }, BDJSON: JSON.stringify(VMDTO.BDList) };
    expect(termsOf(await ask('GetMaximumVouNo', asked))).toMatchObject({ DueDays, Taxation: 0 });
  }
});

test('a charge comes along into a series that has none, be it typed or ordered', async () => {
  const AccountID = store.put('Account', { AccountName: 'Loading', GroupID: accountGroups.otherIncome }).AccountID;
  const orders = store.find('VoucherType', 'Sales Order')!;
  store.put('VoucherType', { ...orders, Expenses: [{ AccountID, AccountName: 'Loading', Less: false }] });
  store.put('VoucherType', { ...store.get('VoucherType', plain), Expenses: [] });
  const loading = { AccountID, OtherCharges: 'Loading', AddLess: '+', Amount: 100 };

  const goods = { goods: [[1, 1, { Rate: 1000 }] as Goods] };
  const order = await type('Sales Order', parties.neighbour, goods);
  order.VVDTO.ExpensesCombo[0].Amount = 100;
  const priced = async ({ VVDTO, BDList }: Data): Promise<Data> => {
    const reply = await ask('ReCalculateAllDetails', { VVDTO, BDListJSON: JSON.stringify(BDList) });
    reply.VVDTO.TDTO.Amount = 1298;
    return { VVDTO: reply.VVDTO, BDList: reply.BDCombo };
  };
  const { Message, Transaction } = await ask('SaveVoucher', await priced(order));
  expect(Message).toBe('');

  const state = await choose(await begin(plain), parties.neighbour);
  const made = { ...state, ImportMode: true, TDTO: { ...state.TDTO, VouID: Transaction.VouID } };
  expect((await ask('FillVoucherDetails', { VVDTO: made })).VMDTO.ExpenseList).toEqual([loading]);
  const BillingID = one(`SELECT BillingID FROM items WHERE VouID = ${Transaction.VouID}`);
  const lines = { VVDTO: state, ListOfRData: [{ BillingID, ImportQty: 1 }], BDJSON: '[]' };
  const taken = await ask('PendingItemsValidateAndProceed', lines);
  expect(taken.VVDTO.ExpensesCombo).toEqual([loading]);
  // It is there as well after another series was chosen, and chosen back.
  const there = await into(await into(taken.VVDTO, first.VoucherTypeID), plain);
  expect(there.ExpensesCombo).toEqual([loading]);
  const bill = await ask('SaveVoucher', await priced({ VVDTO: there, BDList: taken.BDCombo }));
  expect(bill.Message).toBe('');
  expect(one(`SELECT Credit FROM postings WHERE VouID = ${bill.Transaction.VouID} AND AccountID = ${AccountID}`)).toBe(
    100,
  );
});
