import { afterAll, expect, test, vi } from 'vitest';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { accountGroups } from '../masters/business/groups.ts';
import { startReader } from '../testing/reader.ts';
import { add, round } from './shared/request.ts';

vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-24T12:00:00+05:30') });
const { ask, run, save, type, stop, store, article, database } = await startReader();
afterAll(stop);

const [shop, godown] = [1, 2];
const scrap = store.put('Account', { AccountName: 'Scrap Sales, Old', GroupID: accountGroups.sales });
const settings = store.get('Setting', 1)!;
store.put('Setting', { ...settings, Company: { ...settings.Company, EnableMultipleTrading: true } });
const { VoucherTypeID } = store.find('VoucherType', 'GST Invoice')!;
store.put('VoucherSettings', {
  ...store.get('VoucherSettings', VoucherTypeID),
  VoucherTypeID,
  DetailCustom1: 'Colour',
});

/** Types a bill of 24 December with freight of 150, or a note without, and says in which warehouses the goods of its rows lay. */
async function divided(
  series: string,
  party: number,
  goods: Data[],
  places: [row: number, warehouse: number, Qty: number][],
) {
  const rows = goods.map(({ id, Qty, ...more }): [number, number, Data] => [id, Qty, { IsRateTyped: true, ...more }]);
  const { VVDTO, BDList } = await type(series, party, { goods: rows });
  const charges = VVDTO.ExpensesCombo.slice(0, 1);
  for (const freight of charges) freight.Amount = 150;
  const { BDCombo } = await ask('ReCalculateAllDetails', { VVDTO, BDListJSON: JSON.stringify(BDList) });
  VVDTO.TDTO.Amount = Math.round(add(BDCombo, 'NetAmount') + add(charges, 'Amount'));
  const splits = places.map(([row, WarehouseID, Qty]) => ({ BillingID: BDCombo[row].BillingID, WarehouseID, Qty }));
  const saved = await ask('SaveVoucher', { VVDTO, BDList: BDCombo, WarehouseInwardJSON: JSON.stringify(splits) });
  expect(saved.Message).toBe('');
  return saved.Transaction.VouID;
}

const [lamp, plug, wire] = [
  await article([]),
  await article([], { TradingAccountID: scrap.AccountID }),
  await article([]),
];
await divided(
  'Purchase',
  201,
  [lamp, plug, wire].map((id) => ({ id, Qty: 100, Rate: 10 })),
  [0, 1, 2].flatMap((row): [number, number, number][] => [
    [row, shop, 50],
    [row, godown, 50],
  ]),
);
/** 3 lamps from the shop, 5 plugs from the godown, and 8 pieces of wire, of which 2 lay in the shop: 1,500 with 18 % tax. */
const bill = await divided(
  'GST Invoice',
  102,
  [
    { id: lamp, Qty: 3, Rate: 200, Custom1: 'Red' },
    { id: plug, Qty: 5, Rate: 100, Custom1: 'Blue' },
    { id: wire, Qty: 8, Rate: 50, Custom1: 'Red, matt' },
  ],
  [
    [0, shop, 3],
    [1, godown, 5],
    [2, shop, 2],
    [2, godown, 6],
  ],
);
const asked = { FromDate: '2026-12-24', ToDate: '2026-12-24', AccountIDs: '102', VoucherType: 'Sale' };
const figures = (rows: Data[], pieces: string, amount: string) => [add(rows, pieces), round(add(rows, amount))];

const filters: [string, Data, pieces: number, amount: number][] = [
  ['nothing', {}, 16, 1947],
  ['the shop', { WarehouseIDs: String(shop) }, 5, 908.6],
  ['the godown', { WarehouseIDs: String(godown) }, 11, 1038.4],
  ['both', { WarehouseIDs: '1,2' }, 16, 1947],
  ['a colour', { SelectedBDCustom1Names: 'Red' }, 3, 778.8],
  ['a colour with a comma', { SelectedBDCustom1Names: 'Red, matt' }, 8, 519.2],
  ['a trading account', { SelectedRegisterTradingAccounts: 'Scrap Sales, Old' }, 5, 649],
  ['a colour in the shop', { SelectedBDCustom1Names: 'Red, matt', WarehouseIDs: String(shop) }, 2, 129.8],
  ['what no row is', { SelectedBDCustom1Names: 'Red', WarehouseIDs: String(godown) }, 0, 0],
];

test.each(filters)('of a bill count the rows that were asked for: %s', async (_, filter, pieces, amount) => {
  const told = async (screen: Screen, count: string, value: string, more: Data = {}) =>
    figures(await run(screen, { ...asked, ...more, ...filter }), count, value);
  expect({
    register: await told('SalesRegister', 'TotalQty', 'Amount', { RegisterType: 'General Register' }),
    rows: await told('SalesRegister', 'Qty', 'Amount', { RegisterType: 'Detailed Register' }),
    analysis: await told('ProductWiseNormal', 'Qty', 'NetAmount'),
    history: await told('TradingHistory', 'Qty', 'NetAmount'),
    customers: (await told('TopNReports', 'Qty', 'Amount', { RegisterType: 'Customers' }))[1],
    summary: await told('BusinessSummary', 'SalesQty', 'TotalSale'),
  }).toEqual({
    register: [pieces, amount],
    rows: [pieces, amount],
    analysis: [pieces, amount],
    history: [pieces, amount],
    customers: amount,
    summary: [pieces, amount],
  });
});

test('registers tell in which warehouses goods lay', async () => {
  const [main, other] = [shop, godown].map((id) => store.get('Warehouse', id)!.WarehouseName);
  const told = async (RegisterType: string, more: Data = {}) =>
    (await run('SalesRegister', { ...asked, RegisterType, ...more })).map(({ Warehouse }) => Warehouse);
  expect(await told('Detailed Register')).toEqual([main, other, `${main}, ${other}`]);
  expect(await told('Detailed Register', { WarehouseIDs: String(godown) })).toEqual([other, other]);
  expect(await told('General Register')).toEqual([`${main}, ${other}`]);
  expect(await told('General Register', { WarehouseIDs: String(godown) })).toEqual([other]);
  expect(await told('General Register', { ProductIDs: String(plug) })).toEqual([other]);
  // So do those of notes that wait for their bill.
  await divided('Delivery Note', 103, [{ id: wire, Qty: 2, Rate: 50 }], [[0, godown, 2]]);
  const notes = await run('PendingSalesChallan', { AccountIDs: '103', RegisterType: 'Product Wise Details' });
  expect(notes.at(-1)).toMatchObject({ ProductID: wire, Warehouse: other });
});

/** Another view of the register, as its menu opens it. */
const view = async (SummaryType: string, more: Data): Promise<Data[]> => {
  const RptDTO = { RegisterType: 'General Register', ...asked, ...more, SummaryType, ScreenID: idOf('SalesRegister') };
  return (await ask('GetSummaryReport', { RptDTO })).ReportData;
};

test('what was sold of one warehouse earned as much, and its summary names no other one', async () => {
  const there = { WarehouseIDs: String(godown) };
  const [month] = await run('BusinessSummary', { ...asked, ...there });
  expect(month).toMatchObject({ SalesValue: 800, Incomes: 880 });
  const sums = (rows: Data[]) => rows.map(({ Description, Qt, Total }) => [Description, Qt, Total]);
  expect(sums(await view('Warehouse Summary', there))).toEqual([
    [store.get('Warehouse', godown)!.WarehouseName, 5, 649],
    [store.get('Warehouse', godown)!.WarehouseName, 6, 389.4],
  ]);
});

test('what a customer has paid of a bill, and still owes, is told for the goods that were asked for', async () => {
  database.prepare('UPDATE bills SET Debit = 947 WHERE VouID = ? AND RefVouID = VouID').run(bill);
  const told = { RegisterType: 'General Register', ShowAdjustment: true, ShowProductDetails: true };
  expect(await run('SalesRegister', { ...asked, ...told })).toMatchObject([{ Amount: 1947, Balance: 947 }]);
  const ProductDetails = `${store.get('Product', plug)!.ProductName} × 5`;
  expect(await run('SalesRegister', { ...asked, ...told, ProductIDs: String(plug) })).toMatchObject([
    { Amount: 649, Balance: 315.67, ProductDetails },
  ]);
});

test('names with commas are one name, alone and among others', async () => {
  const remarks = ['Urgent', 'Urgent, by lorry', 'By lorry'];
  for (const Remarks of remarks) await save('GST Invoice', 103, { header: { Remarks }, goods: [[lamp, 1]] });
  const found = async (SelectedRemarks: string) =>
    (
      await run('SalesRegister', { ...asked, AccountIDs: '103', RegisterType: 'General Register', SelectedRemarks })
    ).map((row) => row.Remarks);
  for (const one of remarks) expect(await found(one)).toEqual([one]);
  expect(await found('Urgent, By lorry')).toEqual(['Urgent', 'By lorry']);
  expect(await found('By lorry, Urgent, by lorry')).toEqual(['Urgent, by lorry', 'By lorry']);

  const groups = ['Sockets', 'Switches, Sockets', 'Switches'];
  [lamp, plug, wire].forEach((id, n) => store.put('Product', { ...store.get('Product', id), GroupName: groups[n] }));
  const goods = async (SelectedProductGroupNames: string) =>
    (await run('SalesRegister', { ...asked, RegisterType: 'Detailed Register', SelectedProductGroupNames })).map(
      (row) => row.ProductID,
    );
  for (const [n, group] of groups.entries()) expect(await goods(group)).toEqual([[lamp, plug, wire][n]]);
  expect(await goods('Sockets, Switches, Sockets')).toEqual([lamp, plug]);
});

test('other views of the bills that nobody has printed are about these alone', async () => {
  database.prepare('UPDATE vouchers SET PrintCount = 1 WHERE VouID = ?').run(bill);
  const unprinted = { ...asked, AccountIDs: '', RegisterType: 'Un-Printed Voucher List' };
  const listed = await run('SalesRegister', unprinted);
  expect(listed.map(({ VouID }) => VouID)).not.toContain(bill);
  expect(round(add(await view('Account Summary', unprinted), 'Total'))).toBe(round(add(listed, 'Amount')));
});
