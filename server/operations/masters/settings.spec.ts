import { globSync, readFileSync } from 'node:fs';
import { afterAll, expect, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { today } from '../../basics/time.ts';
import { settingGroups, special } from '../../masters/business/setting-groups.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { newPeople } from '../../people/first-passwords.ts';
import { startTestServer } from '../../testing/server.ts';

const { book, ask, call, stop } = await startTestServer();
afterAll(stop);
const { store } = book;

/** Changes one setting as the grid does: by its caption. */
async function set(SetupMode: string, VoucherTypeID: unknown, name: string, SettingValue: unknown): Promise<any> {
  const whose = { SetupMode, VoucherTypeID };
  const { CompanySettingsCombo: rows } = await ask('LoadCompanySettingComboValues', whose);
  const row = rows.find(({ SettingName }: Data) => SettingName === name);
  const CompanySettingComboList = [{ ...row, SettingValue, IsChanged: true }];
  return ask('SaveCompanySettingComboValues', { ...whose, CompanySettingComboList });
}

const files = globSync(['src/app/**/*.{ts,html}', 'server/**/*.ts']).filter(
  (file) => !/spec|records\/|setting-groups|steps|seed/.test(file),
);
const code = files.map((file) => readFileSync(file, 'utf8')).join('\n');

test('every setting is read by something', () => {
  // Families of fields are read by the part of their names that changes.
  const stem = (field: string) =>
    field
      .replace(/^Account(\w+)Mandatory$/, '$1')
      .replace(/^(DetailCustom)\d+$/, '$1')
      .replace(/^Cost\dCaption$/, 'Cost');
  const unread = [...Object.values(settingGroups).flat(), ...special]
    .map(({ field }) => stem(field))
    .filter((field) => !new RegExp(`\\b${field}(\\b|\\$)`).test(code));
  expect([...new Set(unread)]).toEqual([]);
});

test('what is set counts with the next request, and only what can be chosen is stored', async () => {
  expect((await set('GlobalCompanySettings', '', 'Round Grand Total To', '5')).RoundGrandTotalTo).toBe(5);
  expect((await ask('GetCompanyVariable', {})).RoundGrandTotalTo).toBe(5);
  await set('GlobalCompanySettings', '', 'Round Grand Total To', '');
  expect((await ask('GetCompanyVariable', {})).RoundGrandTotalTo).toBeUndefined();
  // A record is chosen by its name, and kept by its id.
  expect((await set('GlobalCompanySettings', '', 'Sales Person', 'Arun Selvam')).SalespersonID).toBe(2);
  expect((await set('GlobalCompanySettings', '', 'Sales Person', '')).SalespersonID).toBeUndefined();
  expect((await set('AccountMasterSetup', idOf('Customer'), 'Credit Limit Exceed', 'Shout')).Message).toMatch(
    /"Shout"/,
  );
  const sale = store.find('VoucherType', 'GST Invoice')!.VoucherTypeID;
  await set('VoucherSettings', String(sale), 'Sales Person Required', 'Yes');
  const VVDTO = { TDTO: { VoucherTypeID: sale, VouDate: new Date() }, VT: { VoucherTypeID: sale } };
  expect((await ask('GetMaximumVouNo', { VVDTO })).VSets.SalesPersonRequired).toBe(true);
  await set('VoucherSettings', String(sale), 'Sales Person Required', 'No');
  expect((await ask('LoadCompanySettingComboValues', { SetupMode: 'GlobalCompanySettings' }, 'clerk')).Message).toBe(
    'Permission denied.',
  );
});

test('reports know the settings on which their columns depend', async () => {
  const { BusinessVertical } = store.get('Setting', 1)!.Company;
  await set('GlobalCompanySettings', '', 'Business Vertical', 'PHARMA & HEALTHCARE');
  const { RDTO } = await ask('LoadReportComboValues', { ScreenID: idOf('BatchList'), RptDTO: {} });
  expect(RDTO.BusinessVertical).toBe('PHARMA & HEALTHCARE');
  await set('GlobalCompanySettings', '', 'Business Vertical', BusinessVertical);
});

test('a window that was open before a field became mandatory cannot save without it', async () => {
  const AMDTO = { AccountName: 'Nila Stores', PrintName: 'Nila Stores', GroupID: 22, AccountType: 'GENERAL' };
  const account = (more: Data) => ask('SaveAccountMaster', { AMDTO: { ...AMDTO, ...more }, SaveAll: true });
  await set('AccountMasterSetup', idOf('Customer'), 'Account Alias Mandatory', 'Yes');
  expect((await account({})).Message).toBe('Invalid Alias');
  expect((await account({ AliasName: 'NILA' })).Message).toBe('');

  const { ProductDTO, PDetailsCombo, PUCombo, PULCombo } = await ask('FillProductDetails', { ProductID: 1 });
  const [PDJSON, PUJSON, PULJSON] = [PDetailsCombo, PUCombo, PULCombo].map((rows) => JSON.stringify(rows));
  const product = (more: Data) =>
    ask('SaveProduct', { PMDTO: { ...ProductDTO, ...more, Revision: undefined }, PDJSON, PUJSON, PULJSON });
  await set('ProductMasterSetup', idOf('ProductMaster'), 'Product Brand Mandatory', 'Yes');
  expect((await product({ BrandName: '' })).Message).toBe('Product Brand is required.');
  expect((await product({ BrandName: 'Own' })).Message).toBe('');
  await set('AccountMasterSetup', idOf('Customer'), 'Account Alias Mandatory', 'No');
  await set('ProductMasterSetup', idOf('ProductMaster'), 'Product Brand Mandatory', 'No');
});

test('special permissions hold for everybody in a role, at once, and can be copied', async () => {
  const role = store.find('Role', 'Billing Clerk')!.RoleID;
  const rows = async (IDFieldValue: number, CopyMode = false): Promise<Data[]> =>
    (await ask('FillRoleSpecialPermissions', { IDFieldValue, CopyMode })).CompanySettingsCombo;
  const told = (await rows(role)).map((row) =>
    row.Field === 'CanViewCostRate' ? { ...row, SettingValue: 'Yes' } : row,
  );
  const rateOfStock = async (): Promise<unknown> => {
    const RptDTO = { FromDate: '2026-04-01', ToDate: today() };
    return (await ask('report', { ScreenID: idOf('StockSummary'), RptDTO }, 'clerk')).ReportData[0].ClRate;
  };
  expect((await ask('GetUserVariable', {}, 'clerk')).CanViewCostRate).toBeFalsy();
  expect(await rateOfStock()).toBeUndefined();
  await ask('SaveRoleSpecialPermissions', { IDFieldValue: role, CompanySettingComboList: told });
  expect(await ask('GetUserVariable', {}, 'clerk')).toMatchObject({
    CanViewCostRate: true,
    TradingVoucherEditingDays: 3,
  });
  expect(await rateOfStock()).toBeGreaterThan(0);
  const accountant = store.find('Role', 'Accountant')!.RoleID;
  await ask('SaveRoleSpecialPermissions', {
    IDFieldValue: accountant,
    CompanySettingComboList: await rows(role, true),
  });
  expect(store.get('Role', accountant)!.Special.CanViewCostRate).toBe(true);
});

test('a role that is saved keeps the screens that another window granted, and is offered its own accounts', async () => {
  const { RoleID } = store.find('Role', 'Billing Clerk')!;
  const opened = await ask('FillRoleMaster', { IDFieldValue: RoleID });
  const ScreenID = idOf('TrialBalance');
  await ask('SaveRoleScreenSettings', { RoleScreenSettingComboList: [{ ScreenID, RoleID, CanView: true }] });
  expect(await ask('SaveRoleMaster', { RMDTO: { ...opened, AccountIDs: '101,103' } })).toBe('');
  expect((await ask('GetRoleScreenSettings', { ScreenID }, 'clerk')).CanView).toBe(true);
  const search = { AMDTO: { AccountName: '', ScreenID: idOf('Sales') } };
  const found: Data[] = await ask('GetAccountMasterSearchList', search, 'clerk');
  expect(found.map(({ AccountID }) => AccountID).sort()).toEqual([101, 103]);
  // A receipt begins with the till, which opens without a refusal and keeps its balance to itself.
  expect(await ask('GetAccountBalance', { AccountID: defaultLedgers(store).Cash }, 'clerk')).toBe('');
  expect(await ask('SaveRoleMaster', { RMDTO: { ...opened, ParentRoleID: RoleID } })).toMatch(/below itself/);
  await ask('SaveRoleMaster', { RMDTO: { ...opened, AccountIDs: '' } });
});

const administrator = () => store.find('User', 'Meenakshi')!;
const inactive = (kind: string, id: number) => ({ ...store.get(kind, id), IsInactive: true });

test.each<[what: string, operation: string, body: () => Data]>([
  ['be deleted', 'DeleteUserMaster', () => ({ IDFieldValue: administrator().UserID })],
  ['be deactivated', 'SaveUserMaster', () => ({ UserDTO: { ...administrator(), IsInactive: true }, UADTO: {} })],
  [
    'be demoted',
    'SaveUserMaster',
    () => ({ UserDTO: { ...administrator(), RoleID: store.find('Role', 'Billing Clerk')!.RoleID }, UADTO: {} }),
  ],
  ['lose the location', 'SaveUserMaster', () => ({ UserDTO: { ...administrator(), UserLocations: '2' }, UADTO: {} })],
  ['lose the company', 'DeleteCompany', () => ({ IDFieldValue: 1 })],
  ['work at a closed location', 'SaveLocation', () => ({ LMDTO: inactive('Location', 1) })],
  ['work for a closed company', 'SaveCompany', () => ({ CMDTO: inactive('Company', 1), LCMDTO: {} })],
])('who sets up the business cannot %s by his own hand', async (_, operation, body) => {
  expect(await ask(operation, body())).toMatch(/^You /);
  expect((await ask('GetUserVariable', {})).IsAdmin).toBe(true);
});

test('a new company works at every location, and a new location takes over the products of another', async () => {
  expect(
    await ask('SaveCompany', { CMDTO: { CompanyName: 'Vaigai Lights' }, LCMDTO: { GSTNo: '33AABFS4821K1ZA' } }),
  ).toBe('');
  const { CompanyID } = store.find('Company', 'Vaigai Lights')!;
  const product = store.get('Product', 1)!;
  store.put('Product', { ...product, Rates: [{ LocationID: 1, ProductUnitID: 1, SalesRate: 99 }] });
  const LMDTO = { LocationName: 'Theni', ImportProducts: true, ImportLocationID: 1 };
  expect(await ask('SaveLocation', { LMDTO })).toBe('');
  const { LocationID } = store.find('Location', 'Theni')!;
  expect(store.get('Product', 1)!.Rates).toContainEqual({ LocationID, ProductUnitID: 1, SalesRate: 99 });
  const renamed = { ...store.get('Location', LocationID), LocationName: 'Theni West' };
  expect(await ask('SaveLocation', { LMDTO: renamed })).toBe('');
  // Goods are sent to each place once, however many companies work there.
  const { LocationTransferCombo } = await ask('LoadVoucherComboValues', { VoucherType: 'Location Outward' });
  const places = LocationTransferCombo.map((entry: Data) => entry.LocationName);
  expect(places.filter((name: string) => name.startsWith('Theni'))).toEqual(['Theni West']);
  const Company = { CompanyID, LocationID };
  expect((await ask('GetCompanyVariable', { Company })).LocationCompanyID).toBeGreaterThan(0);
  expect(await ask('DeleteLocation', { IDFieldValue: LocationID })).toBe('');
  expect(store.list('LocationCompany').some((pair) => pair.LocationID === LocationID)).toBe(false);
  expect(await ask('SaveLocation', { LMDTO: { LocationName: 'Karaikudi' } })).toBe('');
  // What still names the other one by its id does not mean this one.
  expect(store.find('Location', 'Karaikudi')!.LocationID).toBeGreaterThan(LocationID);
  expect(store.get('Product', 1)!.Rates).not.toContainEqual(expect.objectContaining({ LocationID }));
});

test('who has not said what follows from his limits keeps what held for all until then', async () => {
  const limits = (name: string) => store.find('Account', name)!.CreditLimitExceed;
  const [own, other] = store.list('Account').filter(({ GroupID }) => GroupID === 22);
  store.put('Account', { ...own, CreditLimitExceed: 'Allow' });
  await set('AccountMasterSetup', '', 'Credit Limit Exceed', 'Block');
  await set('AccountMasterSetup', '', 'Credit Limit Exceed', 'AccountWise');
  expect([limits(own.AccountName), limits(other.AccountName)]).toEqual(['Allow', 'Block']);
  await set('AccountMasterSetup', '', 'Credit Limit Exceed', 'Allow');
});

test('a ledger to which bills post cannot be emptied', async () => {
  const CSDTO = await ask('FillCompanySetup', {});
  const save = (more: Data) => ask('SaveCompanySetup', { CSDTO: { ...CSDTO, ...more } });
  expect(await save({ RoundOffAccountID: 0 })).toBe('RoundOff A/c is required.');
  expect(await save({ CommissionAccountID: 0 })).toBe('');
});

test('voucher types: a series takes its ways from its kind, and bad numbers are refused in words', async () => {
  const save = (VTDTO: Data) => ask('SaveVouchertypes', { VTDTO });
  expect(await save({ VoucherType: 'Sale', VoucherName: 'Export Invoice', AliasName: 'EXP' })).toBe('');
  const type = store.find('VoucherType', 'Export Invoice')!;
  expect(type).toMatchObject({ Kind: 'Sale', Behaviour: 1, AffectLedger: true, AffectStock: true });
  expect(type.Expenses.length).toBeGreaterThan(0);
  const { LocationCompanyCombo } = await ask('LoadVoucherTypeLocationsComboValues', type);
  const { VTLocTable } = await ask('FillVoucherTypeLocations', {
    IDFieldValue: LocationCompanyCombo[0].VoucherTypeLocationID,
  });
  const number = (more: Data) => ask('SaveVoucherTypeLocations', { VTLocDTO: { ...VTLocTable, ...more } });
  expect(await number({ StartingNo: 101, EndingNo: 100 })).toBe('End No cannot be below Start No.');
  expect(await number({ StartingNo: 101, EndingNo: 900 })).toBe('');
  const VTEDTO = { VoucherTypeID: type.VoucherTypeID, AccountID: type.Expenses[0].AccountID };
  expect(await ask('SaveVoucherTypeExpenses', { VTEDTO })).toMatch(/already/);
  expect(await ask('DeleteVouchertypes', { VTDTO: store.find('VoucherType', 'GST Invoice') })).toMatch(/has vouchers/);
  expect(await ask('DeleteVouchertypes', { VTDTO: type })).toBe('');
  expect(await save({ VoucherType: 'Sale', VoucherName: 'Scrap Invoice', AliasName: 'SCR' })).toBe('');
  const next = store.find('VoucherType', 'Scrap Invoice')!;
  const place = VTLocTable.VoucherTypeLocationID % 10_000;
  const { VTLocTable: own } = await ask('FillVoucherTypeLocations', {
    IDFieldValue: next.VoucherTypeID * 10_000 + place,
  });
  expect(next.VoucherTypeID).toBeGreaterThan(type.VoucherTypeID);
  expect(own.StartingNo).toBe(1);
});

test('people sign in with what the user master calls them', async () => {
  const UserDTO = { UserName: 'Kavitha', AliasName: 'kavi', Password: 'neelam-7', RePassword: 'neelam-7' };
  expect(await ask('SaveUserMaster', { UserDTO, UADTO: {} })).toBe('');
  expect(await ask('SaveUserMaster', { UserDTO: { ...UserDTO, UserName: 'Other', AliasName: 'Kavitha' } })).toMatch(
    /"kavitha"/,
  );
  const signsIn = async (UserName: string) =>
    !!(await call('ValidateLogin', { UserName, Password: 'neelam-7' })).UserSessionID;
  expect([await signsIn('Kavitha'), await signsIn('KAVI')]).toEqual([true, true]);
  const { UMTable } = await ask('FillUserMasterDetails', { IDFieldValue: store.find('User', 'Kavitha')!.UserID });
  expect(await ask('SaveUserMaster', { UserDTO: { ...UMTable, UserName: 'Kavitha Rajan', AliasName: 'raja' } })).toBe(
    '',
  );
  expect([await signsIn('kavitha rajan'), await signsIn('raja'), await signsIn('kavi')]).toEqual([true, true, false]);
});

test('new passwords let the administrator in, also when somebody else has got his old name', async () => {
  const { UserID } = administrator();
  const save = (user: Data) => ask('SaveUserMaster', { UserDTO: { Password: '', RePassword: '', ...user }, UADTO: {} });
  // The name of the first start is his until he has an alias.
  const called = { ...administrator(), UserName: 'Kavitha' };
  expect(await save({ ...called, AliasName: 'kavitha r' })).toBe('');
  expect(await save({ ...store.find('User', 'Arun Selvam'), UserName: 'Meenakshi', AliasName: '' })).toBe('');
  const [{ login, password }] = newPeople(book, true);
  expect(await call('ValidateLogin', { UserName: login, Password: password })).toMatchObject({ Message: '', UserID });
});
