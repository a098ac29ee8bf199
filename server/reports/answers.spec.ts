/*
 * Saves vouchers through one started reader and checks that the figures of its reports follow from
 * them. The tests share the store and the database, and what one saves is there for the next.
 * Hence those that expect exact figures make their own article or a copy of an account, and ask
 * the report for that alone or pick out its row. Within a test the order of the steps counts: the
 * same question is often asked before and after a further voucher, and the difference is the
 * point.
 */
import { afterAll, expect, onTestFinished, test, vi } from 'vitest';
import type { Data } from '../../src/app/kit/data.ts';
import { startReader } from '../testing/reader.ts';
import { add } from './shared/request.ts';

// Only Date is replaced, so real timers still run while the reader works. The day has to stand
// before the reader starts, since later expectations count back from 24 December 2026.
vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-24T12:00:00+05:30') });
const { database, run, ask, save, goOn, type, one, store, stop, article } = await startReader();
afterAll(stop);

/**
 * 06:30 UTC is noon at +05:30, so the voucher falls on the same calendar day in both.
 */
const on = (day: string): Data => ({ VouDate: `${day}T06:30:00.000Z` });

test('interest of some months is that of all of them together', async () => {
  const interest = async (FromDate: string, ToDate: string) =>
    add(
      await run('InterestCalculation', { FromDate, ToDate, SearchValue: 18, ApplyMasterInterestRates: false }),
      'Interest',
    );
  const ends = ['2026-04-30', '2026-05-31', '2026-06-30', '2026-07-31', '2026-08-31', '2026-09-30', '2026-10-31'];
  let months = 0;
  // Puts 01 in place of the day, so 2026-04-30 asks from 2026-04-01, and the seven periods cover
  // the whole one without gap or overlap.
  for (const end of ends) months += await interest(`${end.slice(0, 8)}01`, end);
  const whole = await interest('2026-04-01', '2026-10-31');
  // Without this, two sums of nothing would agree as well.
  expect(whole).toBeGreaterThan(1000);
  // A precision of -1 allows a difference of less than 5, which leaves room for the rounding of
  // the single months.
  expect(months).toBeCloseTo(whole, -1);
});

test('a cheque that came back has paid nothing, and interest goes on', async () => {
  // A copy of account 102 under an ID of its own, so that the reports asked for it tell of this
  // one invoice alone.
  const { AccountID } = store.put('Account', {
    ...store.get('Account', 102),
    AccountID: 0,
    AccountName: 'Kottur Stores',
  });
  const lamp = await article([['Purchase', 201, '2026-04-10', 50]]);
  await save('GST Invoice', AccountID, { header: on('2026-05-01'), goods: [[lamp, 10]] });
  const asked = { AccountIDs: String(AccountID), SearchValue: 18, FromDate: '2026-05-01' };
  const before = await run('InterestCalculation', asked);
  expect(before).toMatchObject([{ Days: expect.any(Number) }]);
  // The receipt takes its amount from the report, so it settles the bill exactly.
  const [{ Amount }] = before;
  const [{ VouID }] = await run('BillsReceivable', { AccountIDs: String(AccountID), SummaryOn: 'Detailed' });
  const { VVDTO } = await type('Receipt', AccountID, {
    header: { ...on('2026-08-01'), Amount, ContraID: 9, ChequeNo: '77' },
  });
  // Ties the receipt to the invoice. The same Amount stands here and in the header of the receipt.
  const ListOfOutstandingsDTO = [{ RefType: 'AR', RefID: VouID, RefVouID: VouID, Amount, AccountID }];
  const { Message, Transaction } = await ask('SaveVoucher', { VVDTO, ListOfOutstandingsDTO });
  expect(Message).toBe('');
  // This proves that the receipt did clear the bill. Otherwise the comparison after the return
  // could hold although nothing had ever changed.
  expect(await run('InterestCalculation', asked)).toMatchObject([
    { ClearedDate: expect.stringMatching(/^2026-08-01/) },
  ]);
  await ask('ReturnCheque', { VouID: Transaction.VouID, VouDate: '2026-08-10', DealerCharges: 0 });
  // With the cheque returned, the interest must be what it was before the receipt, to within 0.05.
  expect(add(await run('InterestCalculation', asked), 'Interest')).toBeCloseTo(add(before, 'Interest'), 1);

  const returned = await run('ChequeReturnRegister', { RegisterType: 'Detailed' });
  const journals = one("SELECT count(*) FROM vouchers WHERE data ->> '$.TDTO.IsChequeReturn'");
  // A voucher may fill several rows of the register, so its distinct VouIDs are compared with the
  // number of flagged vouchers.
  expect(new Set(returned.map((row) => row.VouID)).size).toBe(journals);
});

test('what a customer was let off is told of each place, and less what came back with a cheque', async () => {
  const settings = store.get('Setting', 1)!;
  // Registered before the change, so the settings come back even when an expectation fails. Later
  // tests read the same store.
  onTestFinished(() => void store.put('Setting', settings));
  store.put('Setting', { ...settings, Company: { ...settings.Company, DisableBillwise: true } });
  const { AccountID } = store.put('Account', {
    ...store.get('Account', 102),
    AccountID: 0,
    AccountName: 'Melur Stores',
  });
  const pay = (Discount: number, day: string) =>
    save('Receipt', AccountID, { header: { ...on(day), Amount: 500, Discount, ContraID: 9, ChequeNo: '78' } });
  // The payments are saved one after the other. The second is kept to be moved to another place,
  // the third to be returned.
  const [, there, cheque] = [await pay(10, '2026-08-01'), await pay(20, '2026-08-02'), await pay(40, '2026-08-03')];
  // Moves the receipt with the discount of 20 to place 2 directly in the table; the other two stay
  // at place 1.
  database.prepare('UPDATE vouchers SET LocationID = 2 WHERE VouID = ?').run(there);
  const letOff = async (more: Data) =>
    (await run('SmartDebtorAnalysis', { FromDate: '2026-08-01', ...more })).find((row) => row.AccountID === AccountID)
      ?.Discount;
  // Everywhere 10 + 20 + 40 = 70, at place 1 10 + 40 = 50, at place 2 the 20 that was moved.
  expect([await letOff({}), await letOff({ LocationIDs: '1' }), await letOff({ LocationIDs: '2' })]).toEqual([
    70, 50, 20,
  ]);
  await ask('ReturnCheque', { VouID: cheque, VouDate: '2026-08-10', DealerCharges: 0 });
  // The return takes off the 40 of its cheque from its own day on: 70 - 40 = 30 in all and 50 - 40
  // = 10 at place 1, but still 70 up to the day before.
  expect([await letOff({}), await letOff({ ToDate: '2026-08-09' }), await letOff({ LocationIDs: '1' })]).toEqual([
    30, 70, 10,
  ]);
});

test('customers without sales are those who bought nothing for so long, whatever the period', async () => {
  // The period has five days and DueDays 30, so a report that looked at the period alone would
  // name too many customers.
  const asked = { FromDate: '2026-12-20', ToDate: '2026-12-24', DueDays: 30 };
  const named = (await run('NoSalesCustomers', asked)).map(({ AccountID }) => AccountID);
  // 24 November is 30 days before the day set above; a sale on that very day no longer counts.
  const silent = (id: number) =>
    one(`SELECT count(*) FROM vouchers WHERE VoucherType = 'Sale' AND AccountID = ${id} AND VouDate > '2026-11-24'`) ===
    0;
  const customers = (await run('AccountList', { RegisterType: 'Address Book' }))
    .filter(({ GroupID }) => GroupID === 22)
    .map(({ AccountID }) => AccountID);
  // Both lists are sorted in the same way, because the order of the report does not matter here.
  expect(named.sort()).toEqual(customers.filter(silent).sort());
});

test('what left with a delivery note counts as turnover, and what is on order is not ordered again', async () => {
  const ProductIDs = String(
    await article([
      ['Purchase', 201, '2026-04-10', 10],
      ['GST Invoice', 102, '2026-12-01', 5],
      ['Delivery Note', 102, '2026-12-02', 3],
    ]),
  );
  const asked = { ProductIDs, LocationIDs: '1', FromDate: '2026-12-01', RegisterType: 'On Turnover' };
  // The level is what left in the period, 5 + 3 = 8. Of 10 pieces 2 remain, so 6 are short.
  expect(await run('ReorderStatus', asked)).toMatchObject([{ ReorderLevel: 8, Stock: 2, Shortage: 6 }]);
  await save('Purchase Order', 201, { goods: [[Number(ProductIDs), 4]] });
  // The 4 on order count like stock: 8 - 2 - 4 = 2.
  expect(await run('ReorderStatus', asked)).toMatchObject([{ ReorderLevel: 8, PurchaseOrderQty: 4, Shortage: 2 }]);
  await save('Purchase Order', 201, { goods: [[Number(ProductIDs), 2]] });
  // Two more on order bring the shortage to 0, and the article leaves the report.
  expect(await run('ReorderStatus', asked)).toEqual([]);
});

test('orders count in the warehouse that they name, and once', async () => {
  const lamp = await article([['Purchase', 201, '2026-04-10', 10]]);
  // Without a warehouse the details are left out altogether, which is the case of an order that
  // names none.
  const order = (series: string, party: number, pieces: number, FromWarehouseID?: number) =>
    save(series, party, { goods: [[lamp, pieces]], ...(FromWarehouseID && { details: { FromWarehouseID } }) });
  await save('Stock Transfer', 0, { goods: [[lamp, 4]], details: { FromWarehouseID: 1, ToWarehouseID: 2 } });
  await order('Sales Order', 102, 3);
  await order('Sales Order', 102, 2, 2);
  await order('Purchase Order', 201, 7, 2);
  const lying = async (more: Data) =>
    (await run('StockSummary', { ProductIDs: String(lamp), LocationIDs: '1', AffectOrders: true, ...more })).map(
      ({ Stock, PendingDespatchQty }) => [Stock, PendingDespatchQty],
    );
  // Orders change the stock: 10 - 3 - 2 + 7 = 12, with 3 + 2 = 5 still to be sent.
  expect(await lying({})).toEqual([[12, 5]]);
  // An order without a warehouse counts in the first: 10 - 4 - 3 = 3. The second has 4 - 2 + 7 =
  // 9.
  expect(await lying({ WarehouseIDs: '1' })).toEqual([[3, 3]]);
  expect(await lying({ WarehouseIDs: '2' })).toEqual([[9, 2]]);
  expect((await lying({ WithWarehouse: true })).sort()).toEqual([
    [3, 3],
    [9, 2],
  ]);
  // What comes to the other warehouse helps nobody here.
  await order('Sales Order', 102, 8);
  const asked = { ProductIDs: String(lamp), LocationIDs: '1', WarehouseIDs: '1' };
  // Here 3 + 8 = 11 pieces are promised and 6 lie there, so 5 are short; the 7 on order for
  // warehouse 2 do not count.
  expect(await run('ReorderStatus', asked)).toMatchObject([{ Stock: 6, PurchaseOrderQty: 0, Shortage: 5 }]);
});

test('a purchase is held against its order, also behind a receipt note', async () => {
  const lamp = await article([]);
  const order = await save('Purchase Order', 201, { goods: [[lamp, 10, { Rate: 100, IsRateTyped: true }]] });
  // Makes the next voucher out of an earlier one: takes over its first row, has the values
  // calculated anew and saves it with VouID 0 and the next number. Calculated values are spread
  // last and win over those taken over.
  const next = async (source: number, series: string, more: Data = {}) => {
    const { VVDTO, VMDTO, BDList, number } = await goOn(source, series);
    const TDTO = { ...VMDTO.T, VouID: 0, VouNo: number, VoucherTypeID: VVDTO.VT.VoucherTypeID };
    const row = { ...BDList[0], ...more };
    const { BDDTO } = await ask('CalculateAllValues', {
      BDJSON: JSON.stringify([row]),
      VVDTO,
      StartsFromSpecificColum: 1,
    });
    TDTO.Amount = Math.round(BDDTO.NetAmount);
    const { Message, Transaction } = await ask('SaveVoucher', {
      VVDTO: { ...VVDTO, TDTO },
      BDList: [{ ...row, ...BDDTO }],
    });
    expect(Message).toBe('');
    return Transaction.VouID;
  };
  const note = await next(order, 'Receipt Note');
  // The purchase follows from the note and not from the order, so the report has to go back two
  // steps to find the rate of 100.
  await next(note, 'Purchase', { Rate: 110, IsRateTyped: true });
  const differences = await run('RateDifferenceReport_OrderWithPurchase', { ProductIDs: String(lamp) });
  expect(differences).toMatchObject([{ OrderRate: 100, Rate: 110, RateDifference: 10 }]);
});

test('goods that come back at the counter were not sold below their cost', async () => {
  const lamp = await article([['Purchase', 201, '2026-04-10', 10]]);
  const sold = (pieces: number, Rate: number, more: Data = {}) =>
    save('Counter Sale', 1, {
      header: on('2026-12-24'),
      goods: [[lamp, pieces, { Rate, IsRateTyped: true, ...more }]],
    });
  const first = await sold(3, 150);
  // The return refers to the row of the first sale, which therefore has to be saved before.
  await sold(-1, 150, { IsReturn: true, RefBillingID: one(`SELECT BillingID FROM items WHERE VouID = ${first}`) });
  const cheap = await sold(1, 90);
  const asked = { ProductIDs: String(lamp), RegisterType: 'Sold Less Than Cost Rate' };
  // The list must have exactly this one row, 100 - 90 = 10 below cost. The returned piece would
  // make a second one.
  expect(await run('ExceptionsReport', asked)).toMatchObject([{ VouID: cheap, Rate: 90, CostRate: 100, Loss: 10 }]);
});

test('groups of goods stand under their own name, in each warehouse by itself', async () => {
  // The comma belongs to the name; a report that split names at commas would make two groups of
  // it.
  const more = { GroupName: 'Torches, Old' };
  const lamps = [
    await article(
      [
        ['Purchase', 201, '2026-04-10', 10],
        ['GST Invoice', 102, '2026-04-12', 1, { Rate: 150 }],
      ],
      more,
    ),
    await article(
      [
        ['Purchase', 201, '2026-04-10', 20],
        ['GST Invoice', 102, '2026-04-12', 2, { Rate: 150 }],
      ],
      more,
    ),
  ];
  await save('Stock Transfer', 0, { goods: [[lamps[0], 4]], details: { FromWarehouseID: 1, ToWarehouseID: 2 } });
  const told = (own: Data) =>
    run('StockSummary', { ProductIDs: lamps.join(), ShowGrouped: true, RegisterType: 'Closing Stock Summary', ...own });
  // Stock is 9 + 18 = 27, and three pieces sold at 150 that cost 100 earn 3 × 50 = 150.
  expect(await told({ ShowProfits: true })).toMatchObject([{ ProductName: 'Torches, Old', Stock: 27, Profit: 150 }]);
  const [shop, godown] = [1, 2].map((id) => store.get('Warehouse', id)!.WarehouseName);
  expect(await told({ WithWarehouse: true })).toMatchObject([
    { ProductName: 'Torches, Old', Warehouse: shop, Stock: 23 },
    { ProductName: 'Torches, Old', Warehouse: godown, Stock: 4 },
  ]);
});

test('whoever asks for what came reads nothing of what went, also by month', async () => {
  const lamp = await article([
    ['Purchase', 201, '2026-04-10', 10],
    ['GST Invoice', 102, '2026-04-12', 3],
    ['GST Invoice', 102, '2026-05-12', 2],
  ]);
  const months = async (Vouchers: string) =>
    (
      await run('StockRegister', {
        ProductIDs: String(lamp),
        FromDate: '2026-04-01',
        ReportView: 1,

        Vouchers,
      })
    ).map(({ InwQty, OutQty, ClQty }) => [InwQty, OutQty, ClQty]);
  // The closing quantity still counts what went, 10 - 3 = 7, though OutQty says 0. May brought
  // nothing and has no row.
  expect(await months('Inward Vouchers Only')).toEqual([[10, 0, 7]]);
  expect(await months('Outward Vouchers Only')).toEqual([
    [0, 3, 7],
    [0, 2, 5],
  ]);
});
