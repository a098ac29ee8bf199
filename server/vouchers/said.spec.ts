import { afterAll, expect, test } from 'vitest';
import { type KindName, voucherKinds } from '../../src/app/core/constants/voucher-kinds.ts';
import { saidByCustomers, saidOf } from '../../src/app/core/voucher-fields.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { later, today } from '../time.ts';
import { startClerk, type Typed } from './test-clerk.ts';

const { ask, database, store, one, owed, open, save, type, stop } = await startClerk();
afterAll(stop);

const goods: Typed = { goods: [[1, 2]] };
const money = { header: { ContraID: 1, Amount: 10 } };
const entries = {
  LedgerList: [1, 103].map((AccountID, index) => ({ SNo: 1, AccountID, ...[{ Debit: 5 }, { Credit: 5 }][index] })),
};

const moved = { ...goods, details: { FromWarehouseID: 1, ToWarehouseID: 2 } };
const remade: Typed = { goods: [[1, 2, { InwardOutward: 'Inward' }]] };

/** The least that a document needs, by what it is, and some fields that its screen has not though others do. */
const least: [name: KindName, who: string, lacks: string, typed: Typed, lists?: Data][] = [
  ['Sale', 'clerk', 'TDTO.DocNo BMDTO.LocationTransferID BMDTO.AmountReceived BMDDTO.CurrentStatus', goods],
  ['Counter Sale', 'clerk', 'TDTO.BankName BMDTO.InvoiceDate BMDDTO.Advance', goods],
  ['Sale Order', 'customer', 'TDTO.VouDate TDTO.SalesPersonUserID BMDTO.CDRate BMDDTO.DueDate BMDDTO.PONo', goods],
  ['Sale Order', 'administrator', 'BMDTO.BillType BMDDTO.AssignedToUserID', goods],
  ['Job Card', 'administrator', 'BMDTO.BillType BMDDTO.LRNo BMDDTO.DueDays', goods],
  ['Purchase', 'administrator', 'BMDDTO.PortCode BMDDTO.ToWarehouseID', goods],
  ['Stock Transfer', 'administrator', 'TDTO.AccountID TDTO.CurrencyID BMDTO.CDRate BMDDTO.Taxation', moved],
  ['Stock Journal', 'administrator', 'BMDDTO.FromWarehouseID BMDDTO.LRNo BMDTO.Round', remade],
  ['Receipt', 'administrator', 'TDTO.GSTStatType TDTO.DocNo BMDDTO.DueDays', money],
  ['PDC Receipt', 'administrator', 'TDTO.SalesPersonUserID BMDTO.BillingAddressID', money],
  [
    'Debit Note',
    'administrator',
    'TDTO.ChequeNo TDTO.Discount',
    money,
    { LedgerList: [{ SNo: 1, AccountID: 1, Amount: 10 }] },
  ],
  ['Journal', 'administrator', 'TDTO.AccountID TDTO.ContraID BMDDTO.DueDate', {}, entries],
];

/** Every field of the stored records that some screen has, and those that only the program writes. */
const allPaths = [
  ...new Set(Object.values(voucherKinds).flatMap(saidOf)),
  ...['ReferenceVouID', 'IsTransferEntry', 'IsChequeReturn', 'IsRounded', 'ChequeAmount'].map((name) => `TDTO.${name}`),
  ...['CancelledReasonID', 'QueryVouNo', 'PartyTerms', 'Unheard'].map((name) => `TDTO.${name}`),
  ...['TaxCodeID', 'PartyTerms', 'Unheard'].map((name) => `BMDTO.${name}`),
  ...['DeliveryDate', 'PartyTerms', 'Unheard'].map((name) => `BMDDTO.${name}`),
];

test.each(least)('%s: nothing is stored that the screen of a %s cannot say', async (name, who, lacks, typed, lists) => {
  const kind = voucherKinds[name];
  const series = store
    .list('VoucherType')
    .find(({ Kind, VoucherName }) => (Kind ?? VoucherName) === (Kind ? name : kind.series))!;
  const body = {
    ...(await type(series.VoucherName, kind.internal || kind.rows === 'ledger' ? 0 : 103, { ...typed, who })),
    ...lists,
  };
  const said: readonly string[] = who === 'customer' ? saidByCustomers : saidOf(kind);
  for (const path of [...allPaths.filter((path) => !said.includes(path)), ...lacks.split(' ')]) {
    const [record, field] = path.split('.');
    body.VVDTO[record][field] = field === 'PartyTerms' ? { DueDays: 'forged' } : 'forged';
  }
  // What `Typed` holds is read in place of what was stored.
  const more = {
    Unheard: 'forged',
    Typed: { Rate: 'forged' },
    TradingAccountID: 'forged',
    Remarks: { text: 'forged' },
  };
  for (const row of [...(body.BDList ?? []), ...(body.LedgerList ?? [])]) Object.assign(row, more);
  const { Message, Transaction } = await ask('SaveVoucher', body, who);
  expect(Message).toBe('');
  const { VouID } = Transaction;
  const stored = database
    .prepare('SELECT data FROM vouchers WHERE VouID = ?1 UNION ALL SELECT data FROM items WHERE VouID = ?1')
    .all(VouID);
  expect(JSON.stringify(stored)).not.toMatch('forged');
});

test('a row bears the name and the code of its product, and a fixed seller himself', async () => {
  const { Company, ...others } = store.get('Setting', 1)!;
  store.put('Setting', { ...others, Company: { ...Company, FixSalesPersonInSaleAsPerMasters: true } });
  const clerk = store.find('User', 'Arun Selvam')!;
  store.put('User', { ...clerk, IsSalesPerson: true });
  const body = await type('GST Invoice', 103, { ...goods, who: 'clerk' });
  Object.assign(body.BDList[0], { ProductName: 'Gold Ring', ProductCode: 'G', HSNCode: '7113' });
  body.VVDTO.TDTO.SalesPersonUserID = 1;
  const { Transaction } = await ask('SaveVoucher', body, 'clerk');
  store.put('Setting', { ...others, Company });
  store.put('User', clerk);
  const stored = database
    .prepare('SELECT SalesPersonUserID, items.data FROM vouchers JOIN items USING (VouID) WHERE VouID = ?')
    .get(Transaction.VouID)!;
  const { ProductName, AliasName: ProductCode, HSNCode } = store.get('Product', 1)!;
  expect(JSON.parse(String(stored.data))).toMatchObject({ ProductName, ProductCode, HSNCode });
  expect(stored.SalesPersonUserID).toBe(clerk.UserID);
});

test('a seller does not say what goods have cost, and nobody writes a book into a remark', async () => {
  const service = store.put('Product', {
    ...store.get('Product', 1),
    ProductID: 0,
    ProductName: 'Fitting',
    AliasName: 'F',
    NoInventory: true,
  });
  const body = await type('GST Invoice', 103, { goods: [[service.ProductID, 2]], who: 'clerk' });
  body.BDList[0].CostRate = 1;
  const { Transaction } = await ask('SaveVoucher', body, 'clerk');
  const cost = one(`SELECT data ->> '$.CostRate' FROM items WHERE VouID = ${Transaction.VouID}`);
  expect(cost).toBe(service.CostRate);
  body.VVDTO.TDTO.Remarks = 'x'.repeat(10_000);
  expect((await ask('SaveVoucher', body, 'clerk')).Message).toMatch(/2,000 letters at most/);
});

test('what follows from the figures of a bill is reckoned, whatever is sent', async () => {
  const body = await type('GST Invoice', 103, { goods: [[1, 2]], who: 'clerk' });
  const { Amount, BasicAmount, Tax1Rate, Tax2Rate, NetAmount } = body.BDList[0];
  const own = { Amount, BasicAmount, Tax1Rate, Tax2Rate };
  Object.assign(body.BDList[0], { Amount: 9999, BasicAmount: 9999, Tax1Rate: 1, Tax2Rate: 1 });
  // The bill bears no such tax, and only other vouchers have the rest.
  const foreign = { IGSTRate: 3, TaxAmount: 5, GSTClassID: 1, InwardOutward: 'Inward', CountedQty: 7, IsReturn: true };
  Object.assign(body.BDList[0], foreign);
  body.VVDTO.BMDTO.Round = 700;
  const { Transaction } = await ask('SaveVoucher', body, 'clerk');
  const { data, head } = database
    .prepare('SELECT items.data, vouchers.data AS head FROM items JOIN vouchers USING (VouID) WHERE VouID = ?')
    .get(Transaction.VouID)!;
  const row = JSON.parse(String(data));
  expect(row).toMatchObject(own);
  expect(Object.keys(foreign).filter((field) => row[field])).toEqual([]);
  expect(JSON.parse(String(head)).BMDTO.Round).toBeCloseTo(Math.round(NetAmount) - NetAmount, 2);
});

test('a bill charges only what its series does, with the sign that this gives it', async () => {
  const body = await type('GST Invoice', 103, goods);
  const before = [owed(104), owed(16)];
  body.VVDTO.ExpensesCombo = [
    { AccountID: 104, AddLess: '-', Amount: 100 },
    { AccountID: 16, AddLess: '+', Amount: 4 },
  ];
  body.VVDTO.TDTO.Amount -= 4;
  expect((await ask('SaveVoucher', body, 'clerk')).Message).toBe('');
  expect([owed(104), owed(16)]).toEqual([before[0], before[1] + 4]);
});

test('a customer orders on the terms of the business, and holds no cheque back by it', async () => {
  const cheque = await save('PDC Receipt', 103, money);
  const { AccountID } = await ask('GetUserVariable', {}, 'customer');
  store.put('Account', { ...store.get('Account', AccountID), Detail: { CreditDays: 21 } });
  const order = await type('Sales Order', AccountID, { ...goods, who: 'customer' });
  Object.assign(order.VVDTO.TDTO, { ReferenceVouID: cheque, IsTransferEntry: true, VouDate: later(today(), -200) });
  Object.assign(order.VVDTO.BMDDTO, { DueDays: 365 });
  const { Transaction } = await ask('SaveVoucher', order, 'customer');
  const { VouDate, data } = database.prepare('SELECT * FROM vouchers WHERE VouID = ?').get(Transaction.VouID)!;
  expect([VouDate, JSON.parse(String(data)).BMDDTO.DueDays]).toEqual([today(), 21]);
  const listed = await ask('ListPostDatedCheques', { Type: 1, VouDate: today() });
  expect(listed.ReportData.map(({ VouID }: Data) => VouID)).toContain(cheque);
  expect(await ask('CancelVoucher', { VouID: Transaction.VouID })).toBe('');
});

test('an edit leaves what the program knows of a voucher, whatever comes back', async () => {
  const cheque = await save('PDC Receipt', 103, money);
  await ask('PassPostDatedCheques', { ListOfVouIDs: [cheque], VouDate: today() });
  const passed = one(`SELECT VouID FROM vouchers WHERE data ->> '$.TDTO.ReferenceVouID' = ${cheque}`);
  const { VVDTO, references } = await open(passed);
  Object.assign(VVDTO.TDTO, { ReferenceVouID: 0, Remarks: 'Corrected' });
  expect((await ask('SaveVoucher', { VVDTO, ListOfOutstandingsDTO: references })).Message).toBe('');
  const { TDTO } = JSON.parse(String(database.prepare('SELECT data FROM vouchers WHERE VouID = ?').get(passed)!.data));
  expect([TDTO.ReferenceVouID, TDTO.Remarks]).toEqual([cheque, 'Corrected']);
});

test('goods leave from no batch of others', async () => {
  const batch = store.put('Batch', { BatchName: 'M-1', ProductID: 2 });
  const body = await type('GST Invoice', 103, goods);
  const [{ BillingID }] = body.BDList;
  const BatchInwardJSON = [
    { BillingID, ProductID: 1, BatchID: batch.BatchID, BatchName: 'M-1', Qty: 2, QueryWarehouseID: 1 },
  ];
  expect((await ask('SaveVoucher', { ...body, BatchInwardJSON })).Message).toMatch('"M-1" is not one of');

  // A paper names the device that was sold, not the one that somebody would like to read there.
  store.put('Batch', { ...batch, ProductID: 1 });
  const bought = await type('Purchase', 201, goods);
  const brought = [{ ...BatchInwardJSON[0], BillingID: bought.BDList[0].BillingID }];
  expect((await ask('SaveVoucher', { ...bought, BatchInwardJSON: brought })).Message).toBe('');
  Object.assign(body.BDList[0], { BatchID: batch.BatchID, BatchName: 'M-2' });
  BatchInwardJSON[0].BatchName = 'M-2';
  const { Message, Transaction } = await ask('SaveVoucher', { ...body, BatchInwardJSON });
  expect(Message).toBe('');
  const names = database.prepare(
    `SELECT vouchers.data ->> '$.BIList[0].BatchName' AS split, items.data ->> '$.BatchName' AS row
     FROM vouchers JOIN items USING (VouID) WHERE VouID = ?`,
  );
  expect({ ...names.get(Transaction.VouID) }).toEqual({ split: 'M-1', row: 'M-1' });
});
