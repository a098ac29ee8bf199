import { afterAll, describe, expect, test } from 'vitest';
import { idOf } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { searchOperations } from '../operations/vouchers/searches.ts';
import { startTestServer } from '../testing/server.ts';
import { gstClasses, ratesOf } from './business/gst.ts';
import { productNames } from './goods/product-names.ts';

const { book, call, signIn, stop } = await startTestServer();
afterAll(stop);
const { store, database } = book;
const Company = { CompanyID: 1, LocationID: 1 };
const sessions: Record<string, Data> = Object.fromEntries(
  await Promise.all(['administrator', 'clerk', 'waiter', 'customer'].map(async (role) => [role, await signIn(role)])),
);
const ask = (operation: string, body: Data, role = 'administrator') =>
  call(operation, { Company, ...body, ...sessions[role] });
const reasonOf = (reply: any) => (typeof reply === 'string' ? reply : (reply.Message ?? ''));

const customer = { AMDTO: { AccountName: 'New', PrintName: 'New', GroupID: 22 }, ADDTO: {}, SaveAll: true };
const ledger = { ...customer, AMDTO: { ...customer.AMDTO, GroupID: 18 } };

describe('rights', () => {
  test.each<[who: string, operation: string, body: Data]>([
    ['clerk', 'SaveCombo', { ComboDTO: { ComboName: 'X' }, ComboType: 'City' }],
    ['clerk', 'SaveAccountMaster', { ...ledger, ScreenID: idOf('Customer') }],
    ['clerk', 'SaveAccountMaster', { ...customer, AMDTO: store.get('Account', 102) }],
    ['clerk', 'DeleteAccount', { AMDTO: { AccountID: 102 } }],
    ['clerk', 'MergeEntries', { MergeFromID: 102, MergeToID: 103, ComboType: 'AccountName' }],
    ['clerk', 'FillAccountDetails', { AccountID: 1 }],
    ['waiter', 'GetMultiSelectDataForOptions', { SearchString: 'Remarks', RptDTO: {} }],
    ['waiter', 'GetMultiSelectDataForOptions', { SearchString: 'BDCustom1', RptDTO: {} }],
    ['waiter', 'GetMultiSelectDataForOptions', { SearchString: 'Street', RptDTO: {} }],
    ['waiter', 'GetComboDTForOptions', { ComboType: 'Street' }],
    ['customer', 'SaveAccountMaster', customer],
    ['customer', 'FillAccountDetails', { AccountID: 102 }],
    ['customer', 'LoadProductMasterComboValues', {}],
    ['customer', 'GetMultiSelectDataForOptions', { SearchString: 'AccountName', RptDTO: {} }],
  ])('a %s gets nothing by %s', async (role, operation, body) => {
    expect(reasonOf(await ask(operation, body, role))).toBe('Permission denied.');
  });

  test('the sales person screen makes nobody more than a sales person', async () => {
    const UserDTO = { UserName: 'Selvi', IsAdmin: true, RoleID: 1, Login: 'selvi', UserID: 0 };
    expect(await ask('SaveUserMaster', { UserDTO, UADTO: { City: 'Theni' }, IsFromSalesperson: true })).toBe('');
    const { IsAdmin, RoleID, Login, IsSalesPerson } = store.find('User', 'Selvi')!;
    expect([IsAdmin, RoleID, Login, IsSalesPerson]).toEqual([undefined, undefined, undefined, true]);
  });

  test('what is entered of a sales person stands in the list of addresses', async () => {
    const UserDTO = { UserName: 'Kumaran', MobileNo: '98430 11223', EMail: 'kumaran@example.com', UserID: 0 };
    const UADTO = { Area: 'Anna Nagar', City: 'Theni' };
    expect(await ask('SaveUserMaster', { UserDTO, UADTO, IsFromSalesperson: true })).toBe('');
    const asked = { ScreenID: idOf('SalespersonAddressReport'), RptDTO: { RegisterType: 'All' } };
    const { MobileNo, EMail: Email } = UserDTO;
    expect((await ask('report', asked)).ReportData).toContainEqual(
      expect.objectContaining({ UserName: 'Kumaran', ...UADTO, MobileNo, Email }),
    );
  });

  test('a lookup list is no way to other records', async () => {
    const entry = { ComboDTO: { ComboName: 'Root', IsAdmin: true }, ComboType: 'User' };
    expect(await ask('SaveCombo', entry)).toBe('This list does not exist.');
  });
});

const city = (name: string) => store.find('City', name)!.ComboID;
const unit = (name: string) => store.find('UnitName', name)!.ComboID;

test.each<[operation: string, body: Data, reason: string]>([
  ['SaveCombo', { ComboDTO: { ComboName: ' madurai ' }, ComboType: 'City' }, '"madurai" exists already.'],
  ['DeleteCombo', { ComboID: city('Theni'), ComboType: 'City' }, '"Theni" is in use and cannot be deleted.'],
  ['DeleteCombo', { ComboID: unit('MTR'), ComboType: 'UnitName' }, '"MTR" is in use and cannot be deleted.'],
  ['DeleteCombo', { ComboID: unit('KG'), ComboType: 'UnitName' }, ''],
  ['DeleteAccountGroup', { GroupID: 22 }, '"Sundry Debtors" is part of the system and cannot be deleted.'],
  [
    'SaveAccountGroup',
    { AGDTO: { ...store.get('AccountGroup', 1), ParentGroupID: 22 } },
    'A group cannot stand below itself.',
  ],
  ['DeleteAccount', { AMDTO: { AccountID: 101 } }, '"Sri Kanchana Stores" is in use and cannot be deleted.'],
  ['DeleteProduct', { PMDTO: { ProductID: 1 } }, '"LED Bulb 9 W B22 Cool White" is in use and cannot be deleted.'],
  [
    'SaveGSTMaster',
    {
      GSTCDTO: { GSTClassName: 'D' },
      GSTDTO: { GSTClassName: 'D', Tax1Rate: 3, Tax2Rate: 7, ApplicableFrom: '2041-04-01T00:00:00' },
    },
    'CGST and SGST have to be the same.',
  ],
  ['DeleteUserMaster', { IDFieldValue: 1 }, 'You cannot take away your own access.'],
])('%s %j: %s', async (operation, body, reason) => expect(await ask(operation, body)).toBe(reason));

test('an Indian state is one of the list, however it is typed; a wrong GST number stops nobody', async () => {
  const save = (AccountName: string, AADTO: Data) =>
    ask('SaveAccountMaster', {
      ...customer,
      AMDTO: { ...customer.AMDTO, AccountName },
      ADDTO: { GSTNo: ' 33aabfs4821k1z5 ' },
      AADTO: { City: 'Karur', ...AADTO },
    });
  expect(reasonOf(await save('Nowhere Stores', { State: 'Tamil Land' }))).toBe('"Tamil Land" is no state of India.');
  expect(store.find('Account', 'Nowhere Stores')).toBeUndefined();
  expect(reasonOf(await save('Karur Stores', { State: 'TAMILNADU' }))).toBe('');
  expect(store.find('Account', 'Karur Stores')).toMatchObject({
    Detail: { GSTNo: '33AABFS4821K1Z5' },
    Addresses: [{ State: 'Tamil Nadu' }],
  });
  expect(reasonOf(await save('Colombo Stores', { State: 'Western', Country: 'Sri Lanka' }))).toBe('');
});

test('whatever named a merged account names the other one afterwards', async () => {
  const one = (sql: string) => Number(Object.values(database.prepare(sql).get()!)[0]);
  const total = () => one('SELECT round(sum(Debit - Credit), 2) FROM postings WHERE AccountID IN (102, 103)');
  const [before, vouchers] = [total(), one('SELECT count(*) FROM vouchers WHERE AccountID IN (102, 103)')];
  await ask('MergeEntries', { MergeFromID: 102, MergeToID: 103, ComboType: 'AccountName' });
  expect(store.get('Account', 102)).toBeUndefined();
  expect(one('SELECT count(*) FROM vouchers WHERE AccountID = 103')).toBe(vouchers);
  expect([total(), one('SELECT count(*) FROM postings WHERE AccountID = 102')]).toEqual([before, 0]);
  expect(one(`SELECT count(*) FROM vouchers WHERE instr(data, '"AccountID":102')`)).toBe(0);
  expect(store.list('Task').filter((task) => task.AccountID === 102)).toEqual([]);
});

test("an account holder's password is never told, and an empty one keeps the old", async () => {
  const save = async (ADDTO: Data, AccountID?: number) =>
    (await ask('SaveAccountMaster', { ...customer, AMDTO: { ...customer.AMDTO, AccountID }, ADDTO })).AMDTO?.AccountID;
  const signsIn = async (UserName: string) =>
    !!(await call('ValidateLogin', { UserName, Password: 'kavithai' })).UserSessionID;
  const id = await save({ AccountUserName: 'new', AccountPassword: 'kavithai', GSTNo: '33' });
  expect(await signsIn('new')).toBe(true);
  const { AMTable, DetailsDTO } = await ask('FillAccountDetails', { AccountID: id });
  expect(DetailsDTO).toEqual({ AccountUserName: 'new', AccountPassword: '', GSTNo: '33' });
  expect(JSON.stringify([AMTable, store.get('Account', id)])).not.toContain('kavithai');
  await save({ ...DetailsDTO, AccountUserName: 'newer' }, id);
  expect([await signsIn('new'), await signsIn('newer')]).toEqual([false, true]);
  // Merged into another account, its holder goes on with that one.
  expect(reasonOf(await ask('MergeEntries', { MergeFromID: id, MergeToID: 108, ComboType: 'AccountName' }))).toBe('');
  expect(await signsIn('newer')).toBe(true);
  await save({ AccountUserName: '' }, 108);
  expect(await signsIn('newer')).toBe(false);
});

test('a product is taxed by the rate of the day', async () => {
  const { GSTClassID } = store.find('GSTClass', 'D')!;
  const rate = {
    ...store.list('GSTRate').find((row) => row.GSTClassID === GSTClassID),
    GSTMasterID: 0,
    IGSTRate: 20,
    Tax1Rate: 10,
    Tax2Rate: 10,
  };
  const GSTDTO = { ...rate, ApplicableFrom: '2040-03-31T18:30:00.000Z' };
  expect(await ask('SaveGSTMaster', { GSTCDTO: { GSTClassID }, GSTDTO })).toBe('');
  const taxOn = async (VouDate: string) => (await ask('GetPDTO', { ProductID: 1, TDTO: { VouDate } })).GSTRate;
  expect([await taxOn('2040-03-31T00:00:00'), await taxOn('2040-04-01T00:00:00')]).toEqual([18, 20]);
});

test('a search knows products by the names that they have now', async () => {
  const found = async (SearchValue: string) =>
    (await ask('products', { RptDTO: { SearchValue } })).map((row: Data) => [row.ProductName, row.IsExact]);
  const product = store.get('Product', 1)!;
  const { ProductName, AliasName } = product;
  expect(await found(AliasName)).toEqual([[ProductName, true]]);
  store.put('Product', { ...product, ProductName: 'Zebra Lamp' });
  expect(await found('zebra')).toEqual([['Zebra Lamp', false]]);
  database.exec('BEGIN');
  store.put('Product', { ...product, ProductName: 'Quagga Lamp' });
  expect(productNames(database).some(({ name }) => name === 'Quagga Lamp')).toBe(true);
  database.exec('ROLLBACK');
  expect(await found('quagga')).toEqual([]);
  store.put('Product', product);
});

test('a search reads the first hits only, and one that is named whole besides', async () => {
  const found = async (SearchValue: string, FirstHits?: number): Promise<Data[]> =>
    ask('products', { RptDTO: { SearchValue, FirstHits } });
  const all = await found('l');
  expect(await found('l', 5)).toEqual(all.slice(0, 5));
  const last = all.at(-1)!;
  const product = store.get('Product', last.ProductID)!;
  store.put('Product', { ...product, AliasName: 'l' });
  expect(await found('l', 5)).toEqual([...all.slice(0, 5), { ...last, AliasName: 'l', IsExact: true }]);
  store.put('Product', product);
});

test('a search knows accounts by the names and numbers that they have now', async () => {
  const found = async (AccountName: string) =>
    (await ask('GetAccountMasterSearchList', { AMDTO: { AccountName } })).map((row: Data) => [
      row.AccountName,
      row.MobileNo,
    ]);
  const account = store.get('Account', 105)!;
  const [address] = account.Addresses;
  expect(await found('zebra')).toEqual([]);
  store.put('Account', { ...account, AccountName: 'Zebra Stores', Addresses: [{ ...address, MobileNo: '98000 1' }] });
  expect(await found('zebra')).toEqual([['Zebra Stores', '98000 1']]);
  store.put('Account', account);
  expect(await found('zebra')).toEqual([]);
});

test('whoever looks for a vendor finds those who supply, also customers who do both', async () => {
  const names = async () =>
    (await ask('GetAccountMasterSearchList', { AMDTO: { Type: 'Vendor' } })).map((row: Data) => row.AccountName);
  const [customer, vendor] = [store.get('Account', 105)!, store.get('Account', 201)!];
  expect(await names()).toContain(vendor.AccountName);
  expect(await names()).not.toContain(customer.AccountName);
  store.put('Account', { ...customer, UseAsDrCr: true });
  expect(await names()).toContain(customer.AccountName);
  store.put('Account', customer);
});

test('half of a tax says all of it, and classes of one rate say what tells them apart', async () => {
  const GSTDTO = { GSTClassName: 'K', ApplicableFrom: '2026-04-01T00:00:00', Tax1Rate: 9 };
  expect(await ask('SaveGSTMaster', { GSTCDTO: { GSTClassName: 'K' }, GSTDTO })).toBe('');
  const { GSTClassID } = store.find('GSTClass', 'K')!;
  expect(ratesOf(store, GSTClassID)).toMatchObject([{ IGSTRate: 18, Tax1Rate: 9, Tax2Rate: 9 }]);
  const names = gstClasses(store).map(({ GSTClass }) => GSTClass);
  expect(names).toEqual(expect.arrayContaining(['5% (B)', '5% (C, 12% until 21-09-2025)', '40% (F)', '18% (K)']));
});

/** How each master is filled and saved; the record that travels stands under the last name in the reply. */
test.each<[fill: string, asked: Data, part: string, save: string, sent: (record: Data, all: Data) => Data]>([
  ['FillCurrency', { CurrencyDTO: { CurrencyID: 1 } }, '', 'SaveCurrency', (CurrencyDTO) => ({ CurrencyDTO })],
  ['FillTransportDetails', { TransportID: 1 }, '', 'SaveTransport', (TransportDTO) => ({ TransportDTO })],
  ['FillAccountGroup', { GroupID: 22 }, '', 'SaveAccountGroup', (AGDTO) => ({ AGDTO })],
  [
    'FillComboMaster',
    { ComboID: city('Theni') },
    'ComboDTO',
    'SaveCombo',
    (ComboDTO) => ({ ComboDTO, ComboType: 'City' }),
  ],
  ['FillUserMasterDetails', { IDFieldValue: 2 }, 'UMTable', 'SaveUserMaster', (UserDTO) => ({ UserDTO })],
  [
    'FillUserMasterDetails',
    { IDFieldValue: 2 },
    'UMTable',
    'SaveUserMaster',
    (UserDTO) => ({ UserDTO, IsFromSalesperson: true }),
  ],
  ['FillRoleMaster', { IDFieldValue: 1 }, '', 'SaveRoleMaster', (RMDTO) => ({ RMDTO })],
  ['FillVoucherTypes', { VoucherTypeID: 1 }, 'VTTable', 'SaveVouchertypes', (VTDTO) => ({ VTDTO })],
  ['FillLocationMaster', { IDFieldValue: 1 }, 'LMTable', 'SaveLocation', (LMDTO) => ({ LMDTO })],
  [
    'FillCompanyMaster',
    { LCMDTO: { CompanyID: 1 } },
    'LCMDTO',
    'SaveCompany',
    (LCMDTO, { CompanyMasterTable }) => ({ CMDTO: CompanyMasterTable, LCMDTO }),
  ],
  [
    'FillContractDetails',
    { ContractDTO: { ContractID: 1 } },
    'ContractDTO',
    'SaveContract',
    (ContractDTO) => ({ ContractDTO }),
  ],
  [
    'FillAccountDetails',
    { AccountID: 104 },
    'AMTable',
    'SaveAccountMaster',
    (AMDTO) => ({ AMDTO, ADDTO: {}, SaveAll: true }),
  ],
  [
    'FillProductDetails',
    { ProductID: 7 },
    'ProductDTO',
    'SaveProduct',
    (PMDTO, { PUCombo, PULCombo, PDetailsCombo }) => ({
      PMDTO,
      PUJSON: JSON.stringify(PUCombo),
      PULJSON: JSON.stringify(PULCombo),
      PDJSON: JSON.stringify(PDetailsCombo),
    }),
  ],
])('two people edit one record: %s %j', async (fill, asked, part, save, sent) => {
  const open = async (): Promise<Data> => ask(fill, asked);
  const [first, second] = [await open(), await open()];
  const store = (all: Data, text: string) => {
    const record = part ? all[part] : all;
    return ask(save, sent({ ...record, Remarks: text, AliasName: text }, all));
  };
  expect(reasonOf(await store(first, 'by the first'))).toBe('');
  // His reply may have been lost: the same again is no other change.
  expect(reasonOf(await store(first, 'by the first'))).toBe('');
  expect(reasonOf(await store(second, 'by the second'))).toMatch(/^Somebody has changed .* in the meantime/);
  expect(reasonOf(await store(await open(), 'by the second'))).toBe('');
});

test('a new record whose reply was lost is stored once, whatever kind it is', async () => {
  const save = (ComboName: string, TryKey: string) =>
    ask('SaveCombo', { ComboDTO: { ComboName }, ComboType: 'Street', TryKey });
  expect([await save('Car Street', 'first'), await save('Car Street', 'first')]).toEqual(['', '']);
  expect(await save('Car Street', 'another')).toBe('"Car Street" exists already.');
  // Typed on before he knew: no second one comes beside it.
  expect(await save('Car Street North', 'first')).toMatch(/^This was stored at the first try/);
  expect(store.list('Street', 'Car Street')).toHaveLength(1);
  // Whoever reads the book can't try out passwords with what is remembered.
  expect(database.prepare("SELECT 1 FROM tries WHERE Key LIKE '%first%'").get()).toBeUndefined();

  // Only what enters something is kept: a report would fill the book.
  const known = () => database.prepare('SELECT count(*) AS tries FROM tries').get()!.tries;
  const before = known();
  await ask('report', { ScreenID: idOf('AccountList'), RptDTO: {}, TryKey: 'report' });
  expect(known()).toBe(before);

  // What was refused may be tried again with the same key.
  const account = { ...customer, AMDTO: { ...customer.AMDTO, AccountName: '' }, TryKey: 'account' };
  expect(reasonOf(await ask('SaveAccountMaster', account))).not.toBe('');
  account.AMDTO.AccountName = 'Tried Twice';
  const first = await ask('SaveAccountMaster', account);
  expect(first.AMDTO.AccountID).toBeGreaterThan(0);
  expect(await ask('SaveAccountMaster', account)).toEqual(first);

  // What somebody has deleted since is not called stored. It comes back only on purpose, and once.
  const { AccountID } = first.AMDTO;
  expect(await ask('DeleteAccount', { AMDTO: { AccountID } })).toBe('');
  const { AsksFirst, Message } = await ask('SaveAccountMaster', account);
  expect([AsksFirst, Message]).toEqual([true, expect.stringMatching(/deleted since/)]);
  const anew = await ask('SaveAccountMaster', { ...account, Agreed: [Message] });
  expect(anew.AMDTO.AccountID).toBeGreaterThan(AccountID);
  expect(await ask('SaveAccountMaster', account)).toEqual(anew);
});

test('who may delete customers merges them, but no customer into a vendor', async () => {
  const role = store.find('Role', 'Billing Clerk')!;
  store.put('Role', { ...role, Screens: [{ ScreenID: idOf('Customer'), CanView: true, CanDelete: true }] });
  const merge = async (MergeFromID: number, MergeToID: number) =>
    reasonOf(await ask('MergeEntries', { MergeFromID, MergeToID, ComboType: 'AccountName' }, 'clerk'));
  expect([await merge(105, 201), await merge(105, 106)]).toEqual(['Permission denied.', '']);
  store.put('Role', role);
});

test('the product search counts what lies at the location', () => {
  const stockAt = (LocationID: number) => {
    const context = {
      store,
      database,
      place: { CompanyID: 1, LocationID },
      caller: { kind: 'User', id: 1 },
      isAdmin: true,
    };
    const found = searchOperations.products(
      { RptDTO: { SearchValue: 'LED Bulb 9 W B22' } },
      context as never,
    ) as Data[];
    return found[0].Stock;
  };
  const all = stockAt(1) + stockAt(2);
  database.exec('UPDATE movements SET LocationID = 2 WHERE ProductID = 1');
  expect([stockAt(1), stockAt(2)]).toEqual([0, all]);
});

test('a name leads to one person, whoever gives it, and to nobody once it was given up', async () => {
  const signsIn = async (UserName: string, Password: string) =>
    !!(await call('ValidateLogin', { UserName, Password })).UserSessionID;
  const employ = (UserDTO: Data) => ask('SaveUserMaster', { UserDTO, UADTO: {}, IsFromSalesperson: true });
  const hire = (more: Data) =>
    ask('SaveUserMaster', { UserDTO: { RoleID: 2, Password: 'thamarai', RePassword: 'thamarai', ...more } });
  const taken = (name: string) => `The name "${name}" belongs to somebody else.`;
  // The administrator still signs in with the name of the first start.
  expect(await employ({ UserName: 'Selva', AliasName: ' Meenakshi' })).toBe(taken('meenakshi'));
  expect(await employ({ UserName: 'Kanchana' })).toBe(taken('kanchana'));
  expect(await hire({ UserName: 'Devi Raman', AliasName: 'devi' })).toBe('');
  const login = { ...customer, AMDTO: { ...customer.AMDTO, AccountName: 'Devi Stores' } };
  const save = async (AccountUserName: string) =>
    reasonOf(await ask('SaveAccountMaster', { ...login, ADDTO: { AccountUserName, AccountPassword: 'mullai' } }));
  expect(await save('DEVI RAMAN')).toBe(taken('devi raman'));

  const devi = store.find('User', 'Devi Raman')!;
  expect(await signsIn('devi raman', 'thamarai')).toBe(true);
  expect(await ask('SaveUserMaster', { UserDTO: { ...devi, UserName: 'Devi R' } })).toBe('');
  expect(await signsIn('Devi Raman', 'thamarai')).toBe(false);
  expect(await signsIn('Devi R', 'thamarai')).toBe(true);
  expect(await save('Devi Raman')).toBe('');
  expect(await signsIn('devi raman', 'mullai')).toBe(true);
});

test('who signs in goes on after a merge with the name, the password and the rights that he had', async () => {
  const hired = { UserName: 'Kavin', AliasName: 'kavin', RoleID: 2, Password: 'marutham', RePassword: 'marutham' };
  expect(await ask('SaveUserMaster', { UserDTO: hired })).toBe('');
  const { UserID: from } = store.find('User', 'Kavin')!;
  const { UserID: to } = store.put('User', { UserName: 'Kavin Kumar', IsSalesPerson: true });
  const merged = await ask('MergeEntries', { MergeFromID: from, MergeToID: to, ComboType: 'SalesPerson' });
  expect(reasonOf(merged)).toBe('');
  const reply = await call('ValidateLogin', { UserName: 'kavin', Password: 'marutham' });
  expect(reply.UserSessionID).toBeTruthy();
  expect(store.get('User', to)).toMatchObject({ UserName: 'Kavin Kumar', RoleID: 2, IsSalesPerson: true });
});

test('the names of a product are stored as their lists spell them', async () => {
  const { ProductDTO, PUCombo, PULCombo, PDetailsCombo } = await ask('FillProductDetails', { ProductID: 8 });
  const { GroupName } = ProductDTO;
  const PMDTO = { ...ProductDTO, GroupName: `${GroupName.toLowerCase()} `, BrandName: ' Never Heard Of ' };
  const [PUJSON, PULJSON, PDJSON] = [PUCombo, PULCombo, PDetailsCombo].map((rows) => JSON.stringify(rows));
  expect(reasonOf(await ask('SaveProduct', { PMDTO, PUJSON, PULJSON, PDJSON }))).toBe('');
  expect(store.get('Product', 8)).toMatchObject({ GroupName, BrandName: 'Never Heard Of' });
  expect(store.find('ProductBrand', 'Never Heard Of')).toBeTruthy();
});
