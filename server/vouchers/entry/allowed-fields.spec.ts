import { afterAll, expect, onTestFinished, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import {
  type KindName,
  kindsOfScreen,
  type VoucherKind,
  voucherKinds,
} from '../../../src/app/core/constants/voucher-kinds.ts';
import { on } from '../../../src/app/core/records/presets.ts';
import type { BMDDTO, BMDTO, TDTO } from '../../../src/app/core/records/voucher.ts';
import { saidByCustomers, saidOf, type SaidPath, sortOf } from '../../../src/app/core/voucher-fields.ts';
import { itemFieldsOf, itemSorts, orderedFields, taxSorts } from '../../../src/app/core/voucher-row-fields.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { later, today } from '../../basics/time.ts';
import { startClerk, type Typed } from '../../testing/clerk.ts';

const { ask, database, letters, store, one, owed, open, save, type, stop } = await startClerk();
afterAll(stop);

const goods: Typed = { goods: [[1, 2]] };
/** Every field that the records of a voucher have, whoever sets it. */
const fields = {
  TDTO: on(`
    VouID VouNo QueryVouNo IsVouNoTyped SaveKey VouDate VoucherTypeID LocationCompanyID AccountID ContraID ContraAccountName
    Amount Discount CurrencyID ForexRate PartyCurrencyID PartyTerms DocNo Remarks BankName ChequeNo ChequeAmount SalesPersonUserID
    ProductBrandID GSTStatType ReferenceVouID CancelledReasonID CancelledRemarks IsTransferEntry Flag IsApproved IsCancelled
    IsAudited IsDraft OnHold IsMonitor IsInUse IsChequeReturn IsCashEntry IsRounded
    DepreciationFrom DepreciationTo PaysGoods ModeOfPaymentID BorneByGoods
  `) satisfies Record<keyof TDTO, boolean>,
  BMDTO: on(`
    VouID BillType TaxCodeID TaxHead InvoiceDate CDRate SPDRate Round Expenses Advance BillingAddressID ShippingAddressID
    LocationTransferID AmountReceived AmountRefund IsExchanged PartyTerms
  `) satisfies Record<keyof BMDTO, boolean>,
  BMDDTO: on(`
    VouID LRNo LRDate TransportID TransportGST VehicleNo FreightAmount FreightToPayPaid Cases DocumentsThrough eWayBillNo
    PortCode ShippingBillNo ShippingBillDate PONo PODate DCNo DCDate DueDate DueDays Reference Advance AdvanceBalance Taxation
    PricelistID FromWarehouseID ToWarehouseID ApplicableFrom ApplicableUpTo AssignedToUserID CurrentStatus PartyTerms
    Delivered Despatched Received InstructionsFollowed ReprintRequired LRPrinted NoTax DoNotAffectStock IsTaxInclusive
    TaxOnExpenses AdjustInNextBill IsMultipleJobwork InchWiseBilling IsIGST IsSelfDelivery
  `) satisfies Record<keyof BMDDTO, boolean>,
};
/** By these a request says which voucher it means, and that it is the same try. */
const asked = ['TDTO.VouID', 'TDTO.SaveKey'];

const money = { header: { ContraID: 1, Amount: 10 } };
const journal = [1, 103].map((AccountID, index) => ({ SNo: 1, AccountID, ...[{ Debit: 5 }, { Credit: 5 }][index] }));
const note = { LedgerList: [{ SNo: 1, AccountID: 1, Amount: 10 }] };
const taxed = { BDList: [{ SNo: 1, TaxableAmount: 100, GSTClassID: 1 }] };
const branch = store.list('LocationCompany').find(({ LocationID }) => LocationID !== 1)!.LocationCompanyID;

/** The least that a document needs, where that is not two bulbs for a party. */
const least: Partial<Record<KindName, [typed: Typed, lists?: Data]>> = {
  'Stock Transfer': [{ ...goods, details: { FromWarehouseID: 1, ToWarehouseID: 2 } }],
  'Location Outward': [{ ...goods, bill: { LocationTransferID: branch } }],
  'Stock Journal': [{ goods: [[1, 2, { InwardOutward: 'Inward' }]] }],
  'Physical Stock': [{ goods: [[2, 0, { CountedQty: 3 }]] }],
  Production: [
    {
      goods: [
        [1, 2, { ListName: 'Production List' }],
        [3, 1, { ListName: 'Consumption List' }],
      ],
    },
  ],
  Receipt: [money],
  'PDC Receipt': [money],
  Payment: [money],
  'PDC Payment': [money],
  'Debit Note': [money, note],
  'Credit Note': [money, note],
  Journal: [{}, { LedgerList: journal }],
  Contra: [{}, { LedgerList: journal.map((row, index) => ({ ...row, AccountID: [1, 9][index] })) }],
  'GST Inward': [{ header: { ...money.header, GSTStatType: 5 } }, taxed],
  'GST Outward': [{ header: { ...money.header, GSTStatType: 8 } }, taxed],
};
/** These are written by the program, or once when the books begin. */
const others: KindName[] = ['Location Inward', 'Opening Stock', 'Opening Balance', 'Reference Adjustment'];

const kindsOf = ({ IsAdmin, Screens = [] }: Data): VoucherKind[] =>
  IsAdmin
    ? Object.values(voucherKinds)
    : [
        ...new Set(
          (Screens as Data[]).filter(({ CanAdd }) => CanAdd).flatMap(({ ScreenID }) => kindsOfScreen(ScreenID)),
        ),
      ];
const roles = store.list('Role').flatMap((role) =>
  kindsOf(role)
    .filter(({ name }) => !others.includes(name))
    .map((kind) => ({ role: String(role.RoleName), name: kind.name })),
);

test.each([...roles, { role: 'customer', name: 'Sale Order' as const }])(
  '$role, $name: nothing is stored that the screen cannot say',
  async ({ role, name }) => {
    const kind = voucherKinds[name];
    const clerk = store.find('User', 'Arun Selvam')!;
    onTestFinished(() => void store.put('User', clerk));
    const { RoleID, IsAdmin } = store.find('Role', role) ?? {};
    if (RoleID && !IsAdmin) store.put('User', { ...clerk, RoleID });
    const who = RoleID ? (IsAdmin ? 'administrator' : 'clerk') : role;

    const series = store
      .list('VoucherType')
      .find(({ Kind, VoucherName }) => (Kind ?? VoucherName) === (Kind ? name : kind.series))!;
    const [typed, lists] = least[name] ?? [goods];
    const party = kind.internal || kind.rows === 'ledger' ? 0 : kind.trade === 'buys' ? 201 : 103;
    const said = who === 'customer' ? saidByCustomers : saidOf(kind);
    const saidInRow = Object.keys(who === 'customer' ? orderedFields : itemFieldsOf(kind, []));
    for (const forged of ['forged', 97531]) {
      const body: Data = { ...(await type(series.VoucherName, party, { ...typed, who })), ...lists };
      for (const [record, names] of Object.entries(fields))
        for (const field of [...Object.keys(names), 'Unheard'])
          if (![...said, ...asked].some((path) => path === `${record}.${field}`))
            body.VVDTO[record][field] = field === 'PartyTerms' ? { DueDays: forged } : forged;
      const rowFields = [...Object.keys(itemSorts), ...Object.keys(taxSorts), 'Custom1', 'Unheard'];
      const more = Object.fromEntries(
        rowFields.filter((field) => !saidInRow.includes(field)).map((field) => [field, forged]),
      );
      // What `Typed` holds is read in place of what was stored.
      Object.assign(more, {
        Typed: { Rate: forged },
        NewRates: kind.trade === 'sells' && { MRP: forged },
        Remarks: { forged },
      });
      body.BDList = body.BDList.map((row: Data) => ({ ...row, ...more, BillingID: row.BillingID }));
      body.LedgerList = body.LedgerList?.map((row: Data) => ({ ...row, Unheard: forged }));
      body.ExpensesCombo = [{ AccountID: 104, Amount: forged }];
      const { Message, Transaction } = await ask('SaveVoucher', body, who);
      expect(Message).toBe('');
      const stored = ['vouchers', 'items', 'movements', 'postings', 'bills'].map((table) =>
        database.prepare(`SELECT * FROM ${table} WHERE VouID = ?`).all(Transaction.VouID),
      );
      expect(JSON.stringify(stored)).not.toMatch(String(forged));
    }
  },
);

test('Waiter: a ticket says which dishes a table wants, and nothing else', async () => {
  const forged = Object.fromEntries([...Object.keys(itemSorts), 'TableNo', 'Seats'].map((field) => [field, 'forged']));
  const PDTOList = [{ ...forged, ProductID: 1, Qty: 2 }];
  const body = { ...forged, VVDTO: { TDTO: forged, BMDTO: forged }, PDTOList, IDFieldValue: '5', SaveKey: 'T5' };
  expect(await ask('SubmitKOT', body, 'waiter')).toBe(true);
  const stored = ['tries', 'vouchers', 'records'].map((table) => database.prepare(`SELECT * FROM ${table}`).all());
  expect(JSON.stringify([stored, letters().at(-1)])).not.toMatch('forged');
});

test('what the settings have taken off a screen is not stored', async () => {
  const { VoucherTypeID } = store.find('VoucherType', 'Sales Order')!;
  onTestFinished(() => void store.remove('VoucherSettings', VoucherTypeID));
  store.put('VoucherSettings', { VoucherTypeID, EnableAdvanceAmountOption: false, DetailCustom2: 'Colour' });
  const body = await type('Sales Order', 103, { ...goods, details: { Advance: 500 } });
  Object.assign(body.BDList[0], { Custom1: 'Big', Custom2: 'Red' });
  const before = owed(103);
  const { Message, Transaction } = await ask('SaveVoucher', {
    ...body,
    ListOfBMPDTO: [{ ModeOfPaymentID: 1, Amount: 500 }],
  });
  expect([Message, owed(103)]).toEqual(['', before]);
  const { VMDTO } = await ask('FillVoucherDetails', { VVDTO: { TDTO: { VouID: Transaction.VouID } } });
  expect([VMDTO.BMD.Advance ?? 0, VMDTO.BDList[0].Custom1, VMDTO.BDList[0].Custom2]).toEqual([0, undefined, 'Red']);
});

test('a number is stored as a number, and a day that does not exist is refused', async () => {
  const needed = ['TDTO.VoucherTypeID', 'TDTO.AccountID', 'TDTO.Amount'];
  const paths = saidOf(voucherKinds.Sale).filter((path) => !needed.includes(path)) as SaidPath[];
  const forge = async (among: SaidPath[]) => {
    const body = await type('GST Invoice', 103, goods);
    for (const path of among) {
      const [record, field] = path.split('.');
      body.VVDTO[record][field] = 'forged';
    }
    Object.assign(body.BDList[0], {
      DiscountBy: 'forged',
      PricelistID: 'forged',
      SalesPersonUserID: 'forged',
      Free: 'forged',
    });
    return ask('SaveVoucher', body);
  };
  const { Message, Transaction } = await forge(paths.filter((path) => sortOf[path] === 'number'));
  expect(Message).toBe('');
  const stored = database.prepare('SELECT vouchers.*, items.* FROM vouchers JOIN items USING (VouID) WHERE VouID = ?');
  expect(JSON.stringify(stored.get(Transaction.VouID))).not.toMatch('forged');
  for (const path of paths.filter((path) => sortOf[path] === 'day'))
    expect([path, (await forge([path])).Message]).toEqual([path, 'There is no such day.']);
  for (const DeliveryDateTime of ['2026-02-30T10:00:00', '2026-12-24T99:99:99']) {
    const body = await type('GST Invoice', 103, { goods: [[1, 2, { DeliveryDateTime }]] });
    expect((await ask('SaveVoucher', body)).Message).toBe('There is no such day.');
  }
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
  const AMDTO = { AccountName: 'Long', PrintName: 'Long', GroupID: 22, AccountType: 'GENERAL' };
  const customer = { ScreenID: idOf('Customer'), SaveAll: true, AMDTO, AADTO: { Street: 'x'.repeat(10_000) } };
  expect((await ask('SaveAccountMaster', customer, 'clerk')).Message).toMatch(/2,000 letters at most/);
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
  Object.assign(BatchInwardJSON[0], { BatchName: 'M-2', Description: 'forged', MRP: 1, PurchaseRate: 1 });
  const { Message, Transaction } = await ask('SaveVoucher', { ...body, BatchInwardJSON });
  expect(Message).toBe('');
  const stored = database.prepare(
    `SELECT vouchers.data ->> '$.BIList[0]' AS split, items.data ->> '$.BatchName' AS row
     FROM vouchers JOIN items USING (VouID) WHERE VouID = ?`,
  );
  const { split, row } = stored.get(Transaction.VouID)!;
  expect([JSON.parse(String(split)), row]).toEqual([expect.objectContaining({ BatchName: 'M-1', Qty: 2 }), 'M-1']);
  expect(JSON.parse(String(split))).not.toHaveProperty('MRP');
  expect(split).not.toMatch(/forged|PurchaseRate/);
});

test.each([
  [0, 255],
  [10, 250],
])('an order of the customer himself is rounded as those of the staff: to multiples of %s', async (step, Amount) => {
  const setting = store.get('Setting', 1)!;
  store.put('Setting', { ...setting, Company: { ...setting.Company, RoundGrandTotalTo: step } });
  const body = await type('Sales Order', 0, { goods: [[1, 3]], who: 'customer' });
  expect(body.BDList[0].NetAmount).toBe(254.88);
  const { Transaction } = await ask('SaveVoucher', body, 'customer');
  store.put('Setting', setting);
  expect(one(`SELECT Amount FROM vouchers WHERE VouID = ${Transaction.VouID}`)).toBe(Amount);
});
