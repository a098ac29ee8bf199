/*
 * Sends whole requests to a test server and looks into its book to see what they stored. The tests
 * follow masters from saving to deleting, send forged fields, put odd values into an older record,
 * and try the rights of roles and the sign-in of users. They share one server, one book and the
 * sessions of an administrator and a clerk, so what one test leaves behind is there for the next.
 */
import { afterAll, expect, test } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import { masterFields, type Shape } from '../../../src/app/core/master-fields.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { type Kind, kinds } from '../../basics/store.ts';
import { plainTexts } from '../../steps/plain-texts.ts';
import { Records } from '../../steps/records.ts';
import { startTestServer } from '../../testing/server.ts';

const { book, call, signIn, stop } = await startTestServer();
afterAll(stop);
const Company = { CompanyID: 1, LocationID: 1 };
const people = { administrator: await signIn('administrator'), clerk: await signIn('clerk') };
/**
 * The body is spread last, so a test can replace the session or the company if it needs to.
 */
const ask = (operation: string, body: Data, who: keyof typeof people = 'administrator') =>
  call(operation, { ...people[who], Company, ...body });

/** Some replies hold the record in a field. */
const recordIn = (reply: Data): Data => reply.MOPTable ?? reply.PTTable ?? reply;

// Each row names the kind, the fields to save, the three operations and the request field that
// carries the record. The kind must also be the stem of the id field, because names such as
// `WarehouseID` are built from it.
test.each<[kind: string, record: Data, save: string, fill: string, remove: string, key: string]>([
  ['Currency', { CurrencyName: 'US Dollar' }, 'SaveCurrency', 'FillCurrency', 'DeleteCurrency', 'CurrencyDTO'],
  ['Scrip', { ScripName: 'Tamaraikulam Mills' }, 'SaveScrip', 'FillScrip', 'DeleteScrip', 'ScripMasterDTO'],
  [
    'ModeOfPayment',
    { ModeOfPaymentName: 'Coupon', ModeOfPaymentType: 'Coupon', AccountID: 9 },
    'SaveModeOfPayment',
    'FillModeOfPaymentDetails',
    'DeleteModeOfPayment',
    'MOPDto',
  ],
  ['News', { NewsTitle: 'Closed on Friday' }, 'SaveNews', 'FillNews', 'DeleteNews', 'NewsDTO'],
  ['FAQ', { Subject: 'How do I print?' }, 'SaveFAQ', 'FillFAQ', 'DeleteFAQ', 'FAQDTO'],
  [
    'Project',
    { ProjectName: 'Lighting' },
    'SaveProjectMaster',
    'FillProjectMaster',
    'DeleteProjectMaster',
    'ProjectDTO',
  ],
  ['Warehouse', { WarehouseName: 'Yard' }, 'SaveWarehouse', 'FillWarehouseDetails', 'DeleteWarehouse', 'WarehouseDTO'],
  ['Division', { DivisionName: 'Projects' }, 'SaveDivision', 'FillDivision', 'DeleteDivision', 'DivDTO'],
  ['Role', { RoleName: 'Store keeper' }, 'SaveRoleMaster', 'FillRoleMaster', 'DeleteRoleMaster', 'RMDTO'],
])('a %s is saved, found again, changed and deleted', async (kind, record, save, fill, remove, key) => {
  // The clerk asks while nothing is stored yet, so the refusal can only concern the right and not
  // a name already taken.
  expect(await ask(save, { [key]: record }, 'clerk')).toBe('Permission denied.');
  expect(await ask(save, { [key]: record })).toBe('');
  // A save answers no id, so the record is found by the fields that were sent.
  const stored = book.store
    .list(kind)
    .find((one) => Object.entries(record).every(([field, text]) => one[field] === text))!;
  const id = stored[`${kind}ID`];
  // Some operations name a record by its id, others by the record.
  const named = { IDFieldValue: id, [`${kind}ID`]: id, [key]: stored };
  const filled = await ask(fill, named);
  expect(recordIn(filled)).toEqual(stored);
  // Takes the first of these texts that the save knows for its record. A new kind with none of
  // them needs another name in this list.
  const text = ['Remarks', 'Description', 'NewsURL', 'AccountName'].find((field) => field in masterFields[save][key])!;
  // The whole stored record goes back with one text changed; the next check shows that the other
  // fields have stayed.
  expect(await ask(save, { [key]: { ...stored, [text]: 'changed' } })).toBe('');
  expect(book.store.get(kind, id)).toMatchObject({ ...record, [text]: 'changed' });
  expect(await ask(remove, named)).toBe('');
  const gone = await ask(fill, named);
  expect(recordIn(gone)[`${kind}ID`]).toBe(0);
});

/** Would read as no text, and stop every list that shows it. */
const strange = { toString: 'x', valueOf: 'x' };

// Runs once for each save in `masterFields`. The replies are not looked at, since a save may well
// refuse such a body; what counts is that nothing forged reaches the records.
test.each(Object.entries(masterFields))('%s stores no forged field', async (save, shapes) => {
  const { store, database } = book;
  /** A stored record of the kind whose id and name are said there; for entries of lists a city. */
  const sample = (shape: Shape): Data => {
    // `Setting` is passed over. If no kind fits the shape, `kind` is undefined and a city serves
    // as the sample.
    const [kind] =
      Object.entries<Kind>(kinds).find(
        ([kind, { id, name }]) => kind !== 'Setting' && id in shape && name in shape && store.has(kind),
      ) ?? [];
    return store.list(kind ?? 'City')[0];
  };
  const forge = (shape: Shape, isNew: boolean): Data => {
    // Ids and the revision are not forged, because a stored record could not be found by a forged
    // id.
    const fields = Object.keys(shape).filter((field) => field !== 'Revision' && !field.endsWith('ID'));
    const names = fields.filter((field) => /Name$|^NewsTitle$|^Subject$|^ComboType$/.test(field));
    // Names stay readable, made up for a new record and as stored for an old one, so that a save
    // does not stop at the name before it comes to the forged fields.
    const known = isNew ? Object.fromEntries(names.map((field) => [field, 'Somebody'])) : sample(shape);
    const others = fields.filter((field) => !names.includes(field)).map((field) => [field, strange]);
    // The last two are added whether the shape has them or not.
    return { ...known, ...Object.fromEntries(others), Forged: strange, IsFixed: strange };
  };
  for (const isNew of [false, true]) {
    // The name of a request field tells its form: with `JSON` at the end it is a list written as
    // text, with `List` in it an array, otherwise the record itself.
    const body = Object.entries(shapes).map(([key, shape]) => {
      const row = forge(shape, isNew);
      return [key, /JSON$/.test(key) ? JSON.stringify([row]) : /List/.test(key) ? [row] : row];
    });
    await ask(save, { SaveAll: true, ComboType: 'City', ...Object.fromEntries(body) });
  }
  // `toString` finds the odd value under whatever field it was stored, `Forged` finds the extra
  // field by its name.
  const forged = database.prepare(
    `SELECT kind, data FROM records WHERE instr(data, 'toString') OR instr(data, 'Forged')`,
  );
  expect(forged.all()).toEqual([]);
});

test('settings store no forged field either', async () => {
  const forged = (record: Data, ...texts: string[]): Data => ({
    ...record,
    ...Object.fromEntries(texts.map((field) => [field, strange])),
    Forged: strange,
  });
  // The stored settings are loaded first, so that what is sent back differs from them only by the
  // forged fields.
  const setup = await ask('FillCompanySetup', {});
  const hours: Data[] = await ask('FillBusinessHoursDetails', { IDFieldValue: 1 });
  const { VTLocTable } = await ask('FillVoucherTypeLocations', { IDFieldValue: 10_001 });
  const format = { VoucherTypeID: 1, LocationCompanyID: 1, PrintFormatName: 'Forged by a clerk' };
  const cheque = { VouType: 'Receipt', AccountName: 'Anbu', Amount: 5, VouDate: '2020-01-05' };
  const saves: [string, Data][] = [
    ['SaveGSTSetup', { CSDTO: forged(setup, 'Tax1Caption') }],
    ['SaveBusinessHours', { STList: hours.map((day) => forged(day)) }],
    [
      'SaveVoucherTypeLocations',
      { VTLocDTO: forged(VTLocTable, 'FooterMessage'), VTPrefixSuffixList: [forged({ Prefix: 'A' }, 'Suffix')] },
    ],
    ['SaveVoucherTypePrints', { VTPDTO: forged(format, 'PrintTitle') }],
    ['SavePendingBankEntries', { AccountID: 9, EntryList: [forged(cheque, 'ChequeNo')] }],
  ];
  for (const [save, body] of saves) {
    const reply = await ask(save, body);
    // Some saves answer a plain text and others a record with a `Message`; either has to be empty.
    // The second argument names the save when the check fails.
    expect(reply.Message ?? reply, save).toBe('');
  }
  // Here the quotes belong to the search. The format name "Forged by a clerk" may be stored, and
  // only a field or text that is exactly `Forged` counts.
  const stored = book.database.prepare(
    "SELECT data FROM records WHERE instr(data, 'toString') OR instr(data, '\"Forged\"')",
  );
  expect(stored.all()).toEqual([]);
});

test('a text that is none, in an older book, stops no report', async () => {
  const account = book.store.get('Account', 103)!;
  // Goes straight into the store, past the operation that saves accounts.
  book.store.put('Account', { ...account, Addresses: [{ ...account.Addresses[0], MobileNo: strange, City: strange }] });
  // The report is asked while the odd values are still there, so it has to cope with them itself.
  // Only afterwards does `plainTexts` turn them into empty texts.
  const { ReportData } = await ask('report', { ScreenID: idOf('SalesRegister'), RptDTO: {} });
  expect(ReportData.length).toBeGreaterThan(0);
  plainTexts(new Records(book.database));
  expect(book.store.get('Account', 103)!.Addresses[0]).toMatchObject({ MobileNo: '', City: '' });
  // The other tests use the same book, so the account is put back as it was.
  book.store.put('Account', account);
});

test('a role gets rights on any screen, and keeps them until they are taken away', async () => {
  const ScreenID = idOf('TrialBalance');
  const may = async () => (await ask('GetRoleScreenSettings', { ScreenID }, 'clerk')).CanView;
  const { RoleID } = book.store.find('Role', 'Billing Clerk')!;
  // Only one screen is sent, but the reply also holds others, among them the trial balance that is
  // changed below.
  const RoleScreenSettingComboList = [{ ScreenID: idOf('Sales'), ScreenName: 'Sale', Category: 'Sales' }];
  const load = async (): Promise<Data[]> =>
    (await ask('FillRoleScreenSettings', { IDFieldValue: RoleID, RoleScreenSettingComboList })).RoleScreenSettingCombo;
  const rows = await load();
  expect(rows[0]).toMatchObject({ ScreenName: 'Sale', CanAdd: true, CanDelete: false });
  expect(new Set(rows.map((row) => row.ScreenName)).size).toBe(rows.length);
  for (const CanView of [true, false]) {
    // Loaded anew in each round, because the save of the round before may have changed the
    // revisions.
    const changed = (await load()).map((row) => (row.ScreenID === ScreenID ? { ...row, CanView } : row));
    expect(await ask('SaveRoleScreenSettings', { RoleScreenSettingComboList: changed })).toBe('');
    expect(await may()).toBe(CanView);
  }
  // The rights must be back where they began, while the revisions may have moved on.
  const withoutRevision = (all: Data[]) => all.map(({ Revision: _, ...row }) => row);
  expect(withoutRevision(await load())).toEqual(withoutRevision(rows));
  const own = rows.map((row) => ({ ...row, CanView: true }));
  expect(await ask('SaveRoleScreenSettings', { RoleScreenSettingComboList: own }, 'clerk')).toBe('Permission denied.');
});

test('an administrator lets people in and changes their passwords, which ends their sessions', async () => {
  const user = { UserName: 'Priya', AliasName: 'PR', UserLocations: '1' };
  const save = (UserDTO: Data, who?: 'clerk') =>
    ask('SaveUserMaster', { UserDTO, UADTO: {}, IsFromSalesperson: false }, who);
  // The user is stored as "Priya" and signs in as "priya", so capitals in the name make no
  // difference.
  const enter = async (Password: string) =>
    (await call('ValidateLogin', { UserName: 'priya', Password })).UserSessionID;
  expect(await save({ ...user, Password: 'nila', RePassword: 'nila' }, 'clerk')).toBe('Permission denied.');
  // A new user needs a password; the change further down, without one, is accepted and keeps the
  // old.
  expect(await save(user)).toBe('Invalid Password.');
  expect(await save({ ...user, Password: 'nila', RePassword: 'nila' })).toBe('');
  const UserSessionID = await enter('nila');
  const stored = await call('GetUserVariable', { UserSessionID });
  expect(stored).toMatchObject(user);
  expect(JSON.stringify(stored)).not.toContain('nila');
  expect(await save({ ...stored, Remarks: 'on leave' })).toBe('');
  // The same session still answers, so a save without a new password does not end it.
  expect((await call('GetUserVariable', { UserSessionID })).Remarks).toBe('on leave');
  const again = await call('GetUserVariable', { UserSessionID });
  expect(await save({ ...again, Password: 'kadal', RePassword: 'kadal' })).toBe('');
  expect((await call('GetUserVariable', { UserSessionID })).Message).toMatch(/^Invalid user session/);
  // The old password gives no session, hence undefined, and the new one does.
  expect([await enter('nila'), !!(await enter('kadal'))]).toEqual([undefined, true]);
});
