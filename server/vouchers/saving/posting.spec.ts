import { expect, it, onTestFinished } from 'vitest';
import { idOf, type Screen } from '../../../src/app/core/constants/screens.ts';
import { voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { Books } from '../../books.ts';
import { ledgers } from '../../masters/business/program-ledgers.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { startTestServer } from '../../testing/server.ts';
import { price } from '../prices/price-of-a-row.ts';
import { sum } from '../record/sums-of-rows.ts';
import type { Voucher } from '../record/voucher.ts';
import { cancel, post, remove } from './posting.ts';

const terms = { interstate: false, inclusive: false, cashDiscount: 0, specialDiscount: 0, taxed: true };

it.each([
  [
    'a discount by rate',
    { Qty: 120, Rate: 72, DiscountRate: 5 },
    '',
    { DiscountAmount: 432, TaxableAmount: 8208, Tax1Amount: 738.72, NetAmount: 9685.44 },
  ],
  [
    'a discount by amount',
    { Qty: 10, Rate: 100, DiscountAmount: 125 },
    'DiscountAmount',
    { DiscountRate: 12.5, TaxableAmount: 875, Tax2Amount: 78.75 },
  ],
  [
    'a discount for each piece',
    { Qty: 10, Rate: 100, DiscountPerQty: 2 },
    'DiscountPerQty',
    { DiscountAmount: 20, DiscountRate: 2 },
  ],
  ['a discount on nothing', { Qty: 0, Rate: 100, DiscountAmount: 5 }, 'DiscountAmount', { DiscountRate: 0 }],
  [
    'a scheme after the discount',
    { Qty: 1, Rate: 1000, DiscountRate: 10, SchemeRate: 10 },
    '',
    { SchemeAmount: 90, TaxableAmount: 810 },
  ],
])('prices %s', (_, row, changed, expected) => {
  expect(price({ GSTRate: 18, ...row }, terms, changed)).toMatchObject(expected);
});

it('gives no more away than the goods cost', () => {
  expect(() => price({ Qty: 1, Rate: 100, DiscountRate: 60 }, { ...terms, cashDiscount: 110 })).toThrow(/more than/);
});

it('leaves a discount as it was typed, however often the row is priced again', () => {
  const row = { Qty: 1000, Rate: 1000, GSTRate: 18, DiscountAmount: 12345.67 };
  const typed = price(row, terms, 'DiscountAmount');
  expect(price({ ...row, ...typed }, terms)).toEqual(typed);
});

it.each([
  [{ DiscountRate: 5 }, { DiscountRate: 5, DiscountAmount: 25 }],
  [{ DiscountAmount: 100 }, { DiscountRate: 20, DiscountAmount: 100 }],
  [{ DiscountPerQty: 2 }, { DiscountRate: 2, DiscountAmount: 10 }],
  [{ SchemeAmount: 60 }, { SchemeRate: 12, SchemeAmount: 60 }],
])('keeps what was typed when the quantity changes: %j', (typed, expected) => {
  const row = { Qty: 10, Rate: 100, ...typed };
  const priced = price(row, terms, Object.keys(typed)[0]);
  expect(price({ ...row, ...priced, Qty: 5 }, terms, 'Qty')).toMatchObject(expected);
});

it('charges one tax across the border, and takes it out of inclusive rates', () => {
  const row = { Qty: 1, Rate: 118, GSTRate: 18 };
  expect(price(row, { ...terms, interstate: true })).toMatchObject({
    Tax1Amount: 0,
    IGSTAmount: 21.24,
    NetAmount: 139.24,
  });
  expect(price(row, { ...terms, inclusive: true })).toMatchObject({ TaxableAmount: 100, NetAmount: 118 });
  expect(price({ ...row, Rate: 130, Tax3Rate: 12 }, { ...terms, inclusive: true })).toMatchObject({
    TaxableAmount: 100,
    Tax1Amount: 9,
    Tax3Amount: 12,
    NetAmount: 130,
  });
});

it('counts whole coins where a currency has no smaller ones, so that the printed amounts add up', () => {
  const row = { Qty: 3, Rate: 3316.67, GSTRate: 18, DiscountRate: 1 };
  expect(price(row, { ...terms, places: 0 }, 'DiscountRate')).toMatchObject({
    Amount: 9950,
    DiscountAmount: 100,
    TaxableAmount: 9850,
    Tax1Amount: 887,
    Tax2Amount: 887,
    NetAmount: 11624,
  });
});

it('keeps the books balanced and the stock equal to its movements, whatever happens to vouchers', () => {
  const { database, store } = new Books().open('Marudham Traders')!;
  const one = (sql: string) => Number(Object.values(database.prepare(sql).get()!)[0]);
  const balanced = () => {
    expect(one('SELECT abs(round(sum(Debit) - sum(Credit), 2)) FROM postings')).toBe(0);
    const unbalanced =
      'SELECT count(*) FROM (SELECT VouID FROM postings GROUP BY VouID HAVING abs(sum(Debit - Credit)) > 0.005)';
    expect(one(unbalanced)).toBe(0);
    expect(one('SELECT count(*) FROM movements LEFT JOIN items USING (BillingID) WHERE items.VouID IS NULL')).toBe(0);
  };
  balanced();
  const [stock, owed] = [
    'SELECT sum(QtyIn - QtyOut) FROM movements',
    'SELECT round(sum(Debit - Credit), 2) FROM bills',
  ].map(one);

  const row = { BillingID: 900001, ProductID: 1, Qty: 7, Rate: 99.99, GSTRate: 18 };
  const items = [{ ...row, ...price(row, terms) }];
  const voucher: Voucher = {
    VoucherTypeID: 1,
    kind: voucherKinds.Sale,
    CompanyID: 1,
    LocationID: 1,
    FinYear: 2026,
    VouDate: '2026-05-01',
    VouNo: 9000,
    AccountID: 101,
    ContraID: 0,
    SalesPersonUserID: 0,
    Amount: Math.round(sum(items, 'NetAmount')),
    billwise: true,
    DueDate: '2026-05-31',
    records: { TDTO: {}, BMDTO: {}, BMDDTO: {} },
    items,
    entries: [],
    payments: [],
    expenses: [{ AddLess: '+', Amount: 35.5 }],
    references: [],
    splits: [],
    defaults: defaultLedgers(store),
  };
  const id = post(database, voucher);
  balanced();
  expect(one('SELECT sum(QtyIn - QtyOut) FROM movements')).toBe(stock - 7);
  post(database, { ...voucher, VouID: id, Amount: 500, items: [{ ...items[0], Qty: 3 }] });
  balanced();
  expect(one('SELECT sum(QtyIn - QtyOut) FROM movements')).toBe(stock - 3);
  cancel(database, id);
  remove(database, post(database, { ...voucher, VouNo: 9001, items: [{ ...items[0], BillingID: 900002 }] }));
  balanced();
  expect(
    ['SELECT sum(QtyIn - QtyOut) FROM movements', 'SELECT round(sum(Debit - Credit), 2) FROM bills'].map(one),
  ).toEqual([stock, owed]);
});

it('posts goods to the ledgers of their GST class, and every report still agrees', async () => {
  const { book, call, signIn, stop } = await startTestServer();
  onTestFinished(stop);
  const { database, store } = book;
  const session = { ...(await signIn('administrator')), Company: { CompanyID: 1, LocationID: 1 } };
  const ask = (operation: string, body: Data) => call(operation, { ...session, ...body });
  const report = async (screen: Screen, changes: Data): Promise<Data[]> => {
    const ScreenID = idOf(screen);
    const { RDTO } = await ask('LoadReportComboValues', { ScreenID, RptDTO: {} });
    return (await ask('report', { ScreenID, RptDTO: { ...RDTO, ...changes } })).ReportData;
  };
  const taxes = () => report('GSTReports', { RegisterType: 'GSTR-1', Status_Sort: 'GST Summary' });
  const { VouID } = database
    .prepare(
      `SELECT VouID FROM vouchers JOIN items USING (VouID)
       WHERE VoucherType = 'Sale' AND json_extract(items.data, '$.GSTRate') = 18 ORDER BY VouID DESC`,
    )
    .get()!;
  const saveAgain = async () => {
    const { VVDTO: state, VMDTO } = await ask('FillVoucherDetails', { VVDTO: { ...VVDTO(), TDTO: { VouID } } });
    const { BDList } = await ask('EditVoucher', { VouID });
    // Its goods go to the ledgers of today once its account is chosen anew.
    const opened = { ...state, IsPartyAnew: true, TDTO: VMDTO.T, BMDTO: VMDTO.BM, BMDDTO: VMDTO.BMD };
    expect((await ask('SaveVoucher', { VVDTO: opened, BDList })).Message).toBe('');
    return sum(
      BDList.filter((row: Data) => row.GSTRate === 18),
      'TaxableAmount',
    );
  };
  /** What the trial balance, which has to balance, shows for the sales ledgers of 18%. */
  const sold = async () => {
    const trial = await report('TrialBalance', { Status_Sort: 'Detailed' });
    expect(sum(trial, 'ClosingDr')).toBe(sum(trial, 'ClosingCr'));
    return sum(
      trial.filter((row) => /^(IGST )?Sales 18%$/.test(row.AccountName)),
      'ClosingCr',
    );
  };

  const [before, rate] = [await taxes(), store.list('GSTRate').find((row) => row.IGSTRate === 18)!];
  const unnamed = { ...rate, SalesAccountID: 0, IGSTSalesAccountID: 0 };
  expect(await ask('CreateGSTClass', { GSTDTO: unnamed })).toEqual({ Message: '' });
  const amount = await saveAgain();
  expect(amount).toBeGreaterThan(0);
  expect(await sold()).toBe(amount);
  expect(await taxes()).toEqual(before);

  // Without a ledger in the class the goods go to the one for all sales, whatever their rows said before.
  expect(await ask('SaveGSTMaster', { GSTCDTO: { GSTClassID: rate.GSTClassID }, GSTDTO: unnamed })).toBe('');
  await saveAgain();
  expect(await sold()).toBe(0);
  const posted = database.prepare('SELECT AccountID FROM postings WHERE VouID = ?').all(VouID);
  expect(posted.map(({ AccountID }) => AccountID)).toContain(ledgers.sales);
});
