import { afterAll, expect, test } from 'vitest';
import { idOf, type Screen } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { kindOf } from '../../basics/store.ts';
import { today } from '../../basics/time.ts';
import { batchReports } from '../../reports/stock/batch-reports.ts';
import { stockReports } from '../../reports/stock/stock-reports.ts';
import { type Goods, startClerk } from '../../testing/clerk.ts';
import { billOfMaterials, bomOf } from '../goods/bill-of-materials.ts';
import { defaultLedgers } from './settings.ts';

// What happens to others when a master is deleted, merged, renamed or set inactive: bills that are written afterwards
// have to be right.
const { ask, bill, database, goOn, save, store, stop } = await startClerk();
afterAll(stop);

const reasonOf = (reply: any): string => (typeof reply === 'string' ? reply : (reply.Message ?? ''));
const ledger = async (AccountName: string, GroupID = 16): Promise<number> => {
  const AMDTO = { AccountName, PrintName: AccountName, GroupID };
  return (await ask('SaveAccountMaster', { AMDTO, ADDTO: {}, SaveAll: true })).AMDTO.AccountID;
};
const removeLedger = async (AccountID: number) => reasonOf(await ask('DeleteAccount', { AMDTO: { AccountID } }));
const mergeLedgers = async (MergeFromID: number, MergeToID: number) =>
  reasonOf(await ask('MergeEntries', { MergeFromID, MergeToID, ComboType: 'AccountName' }));

/** Sells an article for a rate. Answers the id of the invoice. */
const sell = (ProductID: number, Rate: number, Qty = 1): Promise<number> =>
  save('GST Invoice', 104, { goods: [[ProductID, Qty, { Rate }]] });
const posted = (VouID: number, AccountID: number) =>
  database
    .prepare('SELECT round(sum(Debit - Credit), 2) AS sum FROM postings WHERE VouID = ? AND AccountID = ?')
    .get(VouID, AccountID)!.sum;

test('a default ledger stays, whatever it is for, and a merged one hands its work over', async () => {
  for (const purpose of Object.keys(defaultLedgers(store))) {
    const AccountID = await ledger(`Own ${purpose}`);
    const shown = await ask('FillCompanySetup', {});
    expect(await ask('SaveCompanySetup', { CSDTO: { ...shown, [`${purpose}AccountID`]: AccountID } })).toBe('');
    expect(await removeLedger(AccountID)).toBe(`"Own ${purpose}" is in use and cannot be deleted.`);
  }
  const [old, next] = [defaultLedgers(store).RoundOff, await ledger('Paise')];
  expect(await mergeLedgers(old, next)).toBe('');
  expect(defaultLedgers(store).RoundOff).toBe(next);
  // Nobody gets the number of the one that went.
  expect(await ledger('Tea And Coffee')).toBeGreaterThan(next);
  expect(posted(await sell(1, 10.4), next)).not.toBe(0);
});

test.each<[where: string, name: (AccountID: number) => void]>([
  [
    'the charge of a contract',
    (CashBankAccountID) => store.put('ContractRecurrence', { Remarks: '', CashBankAccountID }),
  ],
  [
    'the tax code of a customer',
    (TaxcodeID) => store.put('Account', { ...store.get('Account', 105), Detail: { TaxcodeID } }),
  ],
  [
    'the tax code of a series',
    (DefaultTaxCodeID) => store.put('VoucherTypeLocation', { VoucherTypeLocationID: 990_001, DefaultTaxCodeID }),
  ],
  ['the ledgers of a setting', (id) => store.put('Setting', { ...store.get('Setting', 1), GoldStockAccountID: id })],
])('%s keeps its ledger in the book', async (where, name) => {
  const AccountID = await ledger(`For ${where}`);
  name(AccountID);
  expect(await removeLedger(AccountID)).toBe(`"For ${where}" is in use and cannot be deleted.`);
});

const product = (ProductName: string, more: Data = {}): number => {
  const { ProductID: _, Units: __, ...known } = store.get('Product', 1)!;
  return store.put('Product', { ...known, AliasName: '', Barcode: '', ...more, ProductName }).ProductID;
};
const entry = (kind: string, ComboName: string): number =>
  (store.find(kind, ComboName) ?? store.put(kind, { ComboName })).ComboID;

test.each<
  [from: string, to: string, kind: string, ids: () => Promise<[number, number]> | [number, number], why: RegExp]
>([
  ['goods in batches', 'others', 'Product', () => [product('M1', { ProductType: 'IMEI TRACKING' }), 1], /in batches/],
  ['goods', 'those of another unit', 'Product', () => [product('M2', { UnitID: entry('UnitName', 'KG') }), 1], /"KG"/],
  ['goods', 'a service', 'Product', () => [product('M7'), product('M8', { NoInventory: true })], /in stock/],
  [
    'goods',
    'what they are made of',
    'Product',
    () => {
      const [lamp, board, chip] = ['Lamp', 'Board', 'Chip'].map((name) => product(`M9 ${name}`));
      const made = (ProductID: number, of: number) =>
        store.put('BOM', { ProductID, Qty: 1, Materials: [{ ProductID: of, Qty: 1 }], ByProducts: [] });
      made(lamp, board);
      made(board, chip);
      return [chip, lamp];
    },
    /made of the other/,
  ],
  ['a customer', 'a ledger', 'AccountName', async () => [104, await ledger('M3')], /customer/],
  ['a loan', 'an expense', 'AccountName', async () => [await ledger('M4', 13), await ledger('M5')], /balance sheet/],
  ['a state', 'another', 'State', () => [entry('State', 'Kerala'), entry('State', 'Goa')], /Taxes depend/],
  [
    'a unit',
    'one that some product has too',
    'UnitName',
    () => {
      const units = ['BOX', 'PACK'].map((name) => entry('UnitName', name)) as [number, number];
      product('M6', { Units: units.map((UnitID, index) => ({ ProductUnitID: index + 1, UnitID, Conversion: 1 })) });
      return units;
    },
    /both units/,
  ],
])('%s cannot be merged into %s, not even by an administrator', async (_, __, ComboType, ids, why) => {
  const [MergeFromID, MergeToID] = await ids();
  expect(reasonOf(await ask('MergeEntries', { MergeFromID, MergeToID, ComboType }))).toMatch(why);
});

test('merged customers have one contract with all charges, and merged goods one batch of each name', async () => {
  const charges = (account: number) => {
    const contract = store.list('Contract').find(({ AccountID }) => AccountID === account)?.ContractID;
    return store.list('ContractRecurrence').filter(({ ContractID }) => ContractID === contract).length;
  };
  const before = charges(101);
  expect([before, charges(102)]).toEqual([expect.any(Number), 0]);
  expect(await mergeLedgers(101, 102)).toBe('');
  expect(charges(102)).toBe(before);
  expect(store.list('Contract').some(({ AccountID }) => AccountID === 101)).toBe(false);

  const [from, to] = ['W1', 'W2'].map((name) => product(name, { ProductType: 'MANUAL TRACKING' }));
  for (const ProductID of [from, from, to]) {
    const BatchName = store.list('Batch').some((batch) => batch.ProductID === from) && ProductID === from ? 'B' : 'A';
    store.put('Batch', { ProductID, BatchName });
  }
  const merged = await ask('MergeEntries', { MergeFromID: from, MergeToID: to, ComboType: 'Product' });
  expect(reasonOf(merged)).toBe('');
  const names = store.list('Batch').flatMap(({ ProductID, BatchName }) => (ProductID === to ? [BatchName] : []));
  expect(names).toEqual(['A', 'B']);
});

test('merged goods are made as the one that stays, and that can be changed', async () => {
  const [from, to, part] = ['Y1', 'Y2', 'Y3'].map((name) => product(name));
  const save = (ProductID: number, Qty: number, more: Data = {}) =>
    ask('SaveBillOfMaterials', {
      BOMDTO: { ProductID, Qty: 1, Materials: [{ ProductID: part, Qty }], ByProducts: [], ...more },
    });
  expect([reasonOf(await save(from, 5)), reasonOf(await save(to, 7))]).toEqual(['', '']);
  expect(reasonOf(await ask('MergeEntries', { MergeFromID: from, MergeToID: to, ComboType: 'Product' }))).toBe('');
  expect(billOfMaterials(database, to)).toMatchObject({ materials: [{ ProductID: part, Qty: 7 }] });
  const { BOMID } = bomOf(database, to)!;
  expect(reasonOf(await save(to, 8, { BOMID }))).toBe('');
});

test('reports forget goods whose last voucher is deleted, and open when the product is gone as well', async () => {
  const ProductID = product('Passing');
  const VouID = await save('Purchase', 201, { goods: [[ProductID, 5]] });
  const opened = async () => {
    const about: string[] = [];
    for (const name of Object.keys({ ...stockReports, ...batchReports }) as Screen[]) {
      const { RDTO } = await ask('LoadReportComboValues', { ScreenID: idOf(name), RptDTO: {} });
      const RptDTO = { ...RDTO, RegisterType: RDTO.RegisterType && 'Detailed Stock Summary', Status_Sort: 'All' };
      const { ReportData, Message } = await ask('report', { ScreenID: idOf(name), RptDTO });
      expect([name, Message]).toEqual([name, '']);
      if (ReportData?.some((row: Data) => row.ProductName === 'Passing')) about.push(name);
    }
    return about;
  };
  expect(await opened()).toEqual(expect.arrayContaining(['StockSummary', 'StockRegister', 'BatchMovement']));
  expect(await ask('DeleteVoucher', { VouID })).toMatch(/Deleted/);
  expect(await opened()).toEqual([]);
  const { BatchID } = store.put('Batch', { ProductID, BatchName: 'Left' });
  expect(await ask('DeleteProduct', { PMDTO: { ProductID } })).toBe('');
  expect(store.get('Batch', BatchID)).toBeUndefined();
  expect(await opened()).toEqual([]);
});

test.each<[what: string, group: () => Data, refusal: RegExp | '']>([
  [
    'a group of the system is renamed',
    () => ({ ...store.get('AccountGroup', 22), GroupName: 'Debts' }),
    /keeps its name/,
  ],
  ['it moves', () => ({ ...store.get('AccountGroup', 22), ParentGroupID: 16 }), /its place/],
  ['it gets a remark', () => ({ ...store.get('AccountGroup', 22), Remarks: 'Customers' }), ''],
  [
    'an own one leaves the balance sheet',
    () => ({ ...own(), ParentGroupID: 16 }),
    /stays within assets and liabilities/,
  ],
  ['it becomes a liability', () => ({ ...own(), ParentGroupID: 25 }), ''],
  ['a new one has no place', () => ({ GroupName: 'Nowhere' }), /Parent Group is required/],
])('groups of accounts: %s', async (_, group, refusal) => {
  expect(reasonOf(await ask('SaveAccountGroup', { AGDTO: group() }))).toMatch(refusal || /^$/);
});
function own(): Data {
  return (
    store.find('AccountGroup', 'Retailers') ?? store.put('AccountGroup', { GroupName: 'Retailers', ParentGroupID: 22 })
  );
}

test('a price that changes at one place stays elsewhere', async () => {
  const ProductID = product('Priced', { SalesRate: 100, Rates: [], Units: undefined });
  const rateAt = async (LocationID: number) =>
    (
      await ask('GetPDTO', {
        ProductID,
        TDTO: { VouDate: `${today()}T00:00:00` },
        Company: { CompanyID: 1, LocationID },
      })
    ).SalesRate;
  for (const LocationID of [2, 1]) {
    const Company = { CompanyID: 1, LocationID };
    const { PULDTO } = await ask('LoadChangeRatesComboValues', { ProductID, Company });
    const changed = { PULDTO: { ...PULDTO, SalesRate: 100 + LocationID }, Company };
    expect(await ask('SaveChangeRates', changed)).toMatchObject({ Message: '' });
    expect(await rateAt(LocationID)).toBe(100 + LocationID);
    expect(await rateAt(3 - LocationID)).toBe(LocationID === 2 ? 100 : 102);
  }
});

test('a new name changes masters, and no paper', async () => {
  const HSNCode = '85395000';
  const ProductID = product('Renamed goods', { HSNCode });
  const VouID = await sell(ProductID, 50);
  const code = store.get('HSNCode', entry('HSNCode', HSNCode))!;
  expect(await ask('SaveCombo', { ComboDTO: { ...code, ComboName: '85399090' }, ComboType: 'HSNCode' })).toBe('');
  expect(store.get('Product', ProductID)!.HSNCode).toBe('85399090');
  const sold = database.prepare("SELECT data ->> '$.HSNCode' AS code FROM items WHERE VouID = ?").get(VouID);
  expect(sold!.code).toBe(HSNCode);
  const state = store.find('State', 'Kerala');
  const renamed = await ask('SaveCombo', { ComboDTO: { ...state, ComboName: 'Keralam' }, ComboType: 'State' });
  expect(renamed).toMatch(/^Taxes depend on the name "Kerala"/);
});

test('what is inactive is marked in lists to choose from, and what the books need stays active', async () => {
  store.put('Matrix', { MatrixName: 'Old sizes', IsInactive: true });
  const { MatrixCombo } = await ask('LoadProductMasterComboValues', {});
  expect(MatrixCombo).toEqual([expect.objectContaining({ MatrixName: 'Old sizes', IsInactive: true })]);
  const groups = async () => (await ask('LoadProductGroupGallery', {})).map(({ ComboName }: Data) => ComboName);
  const [first] = await groups();
  const group = store.find('ProductGroup', first);
  expect(await ask('SaveCombo', { ComboDTO: { ...group, IsInactive: true }, ComboType: 'ProductGroup' })).toBe('');
  expect(await groups()).not.toContain(first);

  const CurrencyDTO = { ...store.get('Currency', 1), IsInactive: true };
  expect(await ask('SaveCurrency', { CurrencyDTO })).toMatch(/stays active/);
  const ComboDTO = { ...store.find('ProjectTaskStatus', 'Closed'), IsInactive: true };
  expect(await ask('SaveCombo', { ComboDTO, ComboType: 'ProjectTaskStatus' })).toMatch(/stays active/);
});

test('banks that people typed are merged, in vouchers and accounts', async () => {
  const receipt = database.prepare("SELECT VouID FROM vouchers WHERE VoucherType = 'Receipt' LIMIT 1").get()!.VouID;
  database
    .prepare("UPDATE vouchers SET data = json_set(data, '$.TDTO.BankName', 'Malligai') WHERE VouID = ?")
    .run(receipt!);
  store.put('Account', { ...store.get('Account', 106), Banks: [{ AccountBankID: 1, BankName: 'Malligai Bank' }] });
  const banks = async (): Promise<Data[]> =>
    (await ask('GetMultiSelectDataForOptions', { SearchString: 'BankName', RptDTO: {} })).OptionData;
  const [from, to] = await banks();
  expect([from.Description, to.Description]).toEqual(['Malligai', 'Malligai Bank']);
  expect(reasonOf(await ask('MergeEntries', { MergeFromID: from.ID, MergeToID: to.ID, ComboType: 'BankName' }))).toBe(
    '',
  );
  expect(await banks()).toEqual([to]);
});

test.each<[what: string, change: Data]>([
  ['unit', { UnitID: entry('UnitName', 'KG') }],
  ['way of being kept in batches', { MaintainBatchwise: true }],
  ['"No Inventory"', { NoInventory: true }],
])('once a voucher has a product, its %s stays, also where the form was opened before', async (what, change) => {
  const ProductID = product(`Settled by ${what}`);
  const save = async (more: Data) => {
    const { ProductDTO, PUCombo, PULCombo, PDetailsCombo } = await ask('FillProductDetails', { ProductID });
    const [units, rates, details] = [PUCombo, PULCombo, PDetailsCombo].map((rows) => JSON.stringify(rows));
    const body = { PMDTO: { ...ProductDTO, ...more }, PUJSON: units, PULJSON: rates, PDJSON: details };
    return (await ask('SaveProduct', body)).Message;
  };
  expect(await save({ Remarks: 'before' })).toBe('');
  await sell(ProductID, 50);
  expect(await save({ Remarks: 'after' })).toBe('');
  expect(await save(change)).toBe(`Vouchers have "Settled by ${what}" already, so its ${what} stays as it is.`);
});

test('a sale begins as the product says for the place, in its own ledger, and in parts as small as it allows', async () => {
  const Sales = await ledger('Sales Of Lamps', 15);
  const setting = store.get('Setting', 1)!;
  store.put('Setting', { ...setting, Company: { ...setting.Company, EnableMultipleTrading: true } });
  const Details = [{ LocationID: 1, DiscountRate: 10, POSAlertMessage: 'Ask for the old lamp.' }];
  const ProductID = product('Special', { AliasName: 'SP-1', TradingAccountID: Sales, Decimals: 0, Details });
  expect(posted(await sell(ProductID, 200), Sales)).toBe(-180);
  await expect(sell(ProductID, 200, 1.5)).rejects.toThrow(/"Special" is counted in whole numbers/);

  const VT = store.find('VoucherType', 'Counter Sale')!;
  const VVDTO = { VT, TDTO: { VoucherTypeID: VT.VoucherTypeID }, TxtProductCodeText: 'SP-1' };
  const scanned = await ask('POSSelectProduct', { VVDTO, BDListJSON: '[]', BatchInwardJSON: '[]' });
  expect(scanned.VVDTO).toMatchObject({ ErrorMessage: '', POSAlertMessage: 'Ask for the old lamp.' });
  expect(scanned.BDCombo).toMatchObject([{ DiscountRate: 10 }]);
});

/** Masters that the bill below names, by the field of their name, and how their screens send them. */
const named: [
  kind: string,
  find: () => Data,
  name: string,
  save: (record: Data) => Promise<unknown>,
  remove: (record: Data) => Promise<unknown>,
][] = [
  ...(['ProductGroup', 'ProductBrand', 'UnitName', 'HSNCode', 'City'] as const).map((kind): (typeof named)[number] => [
    kind,
    () =>
      store.find(
        kind,
        { ProductGroup: 'Test goods', ProductBrand: 'Test brand', UnitName: 'PCS', HSNCode: '85395000', City: 'Karur' }[
          kind
        ],
      )!,
    'ComboName',
    (ComboDTO) => ask('SaveCombo', { ComboDTO, ComboType: kind }),
    ({ ComboID }) => ask('DeleteCombo', { ComboID, ComboType: kind }),
  ]),
  [
    'Transport',
    () => store.find('Transport', 'Test lorries')!,
    'TransportName',
    (TransportDTO) => ask('SaveTransport', { TransportDTO }),
    ({ TransportID }) => ask('DeleteTransport', { TransportID }),
  ],
  [
    'User',
    () => store.find('User', 'Test seller')!,
    'UserName',
    (UserDTO) => ask('SaveUserMaster', { UserDTO, UADTO: {}, IsFromSalesperson: true }),
    ({ UserID }) => ask('DeleteUserMaster', { IDFieldValue: UserID }),
  ],
  [
    'Warehouse',
    () => store.get('Warehouse', 1)!,
    'WarehouseName',
    async (WarehouseDTO) => {
      const reply = await ask('SaveWarehouse', { WarehouseDTO });
      // Goods lie there, and it is closed all the same.
      return reply.AsksFirst ? ask('SaveWarehouse', { WarehouseDTO, Agreed: [reply.Message] }) : reply;
    },
    ({ WarehouseID }) => ask('DeleteWarehouse', { WarehouseID }),
  ],
  [
    'Account',
    () => store.get('Account', defaultLedgers(store).CGST)!,
    'AccountName',
    (AMDTO) => ask('SaveAccountMaster', { AMDTO, ADDTO: {}, SaveAll: true }),
    (AMDTO) => ask('DeleteAccount', { AMDTO }),
  ],
  [
    'Account',
    () => store.get('Account', 104)!,
    'AccountName',
    (AMDTO) => ask('SaveAccountMaster', { AMDTO, ADDTO: AMDTO.Detail, SaveAll: true }),
    (AMDTO) => ask('DeleteAccount', { AMDTO }),
  ],
];

test('whatever a bill names can be renamed, closed and merged, not deleted, and the next bill is the same', async () => {
  store.put('Transport', { TransportName: 'Test lorries' });
  const seller = store.put('User', { UserName: 'Test seller', IsSalesPerson: true });
  for (const [kind, name] of [
    ['ProductGroup', 'Test goods'],
    ['ProductBrand', 'Test brand'],
    ['HSNCode', '85395000'],
    ['City', 'Karur'],
  ])
    entry(kind, name);
  const party = store.get('Account', 104)!;
  const Addresses = [{ ...party.Addresses[0], City: 'Karur', TransportName: 'Test lorries' }];
  store.put('Account', { ...party, SalesPersonUserID: seller.UserID, Addresses });
  const ProductID = product('Named', {
    GroupName: 'Test goods',
    BrandName: 'Test brand',
    HSNCode: '85395000',
    Decimals: undefined,
  });

  const billed = async () => {
    const VouID = await sell(ProductID, 100);
    return database.prepare('SELECT Debit, Credit FROM postings WHERE VouID = ? ORDER BY Debit, Credit').all(VouID);
  };
  const before = await billed();
  for (const [kind, find, name, save, remove] of named) {
    const record = find();
    expect([kind, reasonOf(await remove(record))]).toEqual([kind, expect.stringMatching(/cannot be deleted/)]);
    const changed = { ...record, [name]: `${record[name]} II` };
    expect([kind, reasonOf(await save(changed))]).toEqual([kind, '']);
    expect([kind, await billed()]).toEqual([kind, before]);
    const { id } = kindOf(kind);
    const stored = store.get(kind, record[id])!;
    expect([
      kind,
      reasonOf(await save({ ...stored, IsInactive: true, ...(kind === 'Account' && { IsInActive: true }) })),
    ]).toEqual([kind, '']);
    expect([kind, await billed()]).toEqual([kind, before]);
    // The party itself has to stay for the next bill.
    if (record.AccountID === 104) continue;
    const twin = store.put(kind, { ...record, [id]: undefined, [name]: `${record[name]} III`, IsFixed: false });
    const ComboType = { User: 'SalesPerson', Account: 'AccountName' }[kind] ?? kind;
    const merged = await ask('MergeEntries', { MergeFromID: record[id], MergeToID: twin[id], ComboType });
    expect([kind, reasonOf(merged)]).toEqual([kind, record.IsFixed ? expect.stringMatching(/part of the system/) : '']);
    expect([kind, await billed()]).toEqual([kind, before]);
  }
});

test('a merged customer leaves his addresses, and old bills go on naming theirs', async () => {
  const ProductID = product('Delivered');
  const VouID = await sell(ProductID, 100);
  const old = store.get('Account', 104)!;
  const { AccountID } = store.put('Account', {
    ...old,
    AccountID: 0,
    AccountName: 'Palakkad Lamps',
    Addresses: [{ AccountAddressID: 1, City: 'Palakkad', State: 'Kerala', IsPrimary: true }],
  });
  expect(await mergeLedgers(104, AccountID)).toBe('');
  const { Addresses } = store.get('Account', AccountID)!;
  expect(Addresses.map(({ City }: Data) => City)).toEqual(['Palakkad', old.Addresses[0].City]);
  const head = database.prepare("SELECT data ->> '$.BMDTO.BillingAddressID' AS id FROM vouchers WHERE VouID = ?");
  expect(head.get(VouID)!.id).toBe(Addresses[1].AccountAddressID);
});

test('an address stays while an order needs it, and its number goes to no other one', async () => {
  const ProductID = product('Sent to the site');
  const { AccountID } = store.put('Account', { ...store.get('Account', 103), AccountID: 0, AccountName: 'Site Lamps' });
  const add = async (City: string): Promise<number> => {
    const AADTO = { LocationName: City, City, State: 'Tamil Nadu', Country: 'India' };
    const { Message } = await ask('SaveAccountMaster', { AMDTO: { AccountID }, AADTO, SaveAddress: true });
    expect(Message).toBe('');
    return store.get('Account', AccountID)!.Addresses.find((address: Data) => address.City === City).AccountAddressID;
  };
  const remove = async (IDFieldValue: number) =>
    reasonOf(await ask('DeleteAccountAddress', { AccountID, IDFieldValue }));
  const empty = {
    AMDTO: { AccountID },
    AADTO: { AddressType: 'Billing', StateID: 0, IsPrimary: false },
    SaveAddress: true,
  };
  expect(await ask('SaveAccountMaster', empty)).toMatchObject({ Message: 'Nothing is entered here yet.' });
  const theni = await add('Theni');
  const goods: Goods[] = [[ProductID, 2, { Rate: 100 }]];
  const order = await save('Sales Order', AccountID, { goods, bill: { ShippingAddressID: theni } });
  expect(await remove(theni)).toMatch(/^Sales Order .* is still open and names "Theni"/);
  expect(await bill(await goOn(order, 'GST Invoice'), 2)).toMatchObject({ Message: '' });
  expect(await remove(theni)).toBe('');
  expect(await add('Chennai')).toBeGreaterThan(theni);
});
