import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { startTestServer } from '../../testing/server.ts';

const { book, ask, stop } = await startTestServer();
afterAll(stop);
const { store } = book;

const series = store.find('VoucherType', 'GST Invoice')!.VoucherTypeID;
const [charge] = store.get('VoucherType', series)!.Expenses;
const role = store.find('Role', 'Billing Clerk')!.RoleID;
const bank = store.list('Account').find(({ GroupID }) => GroupID === 24 || GroupID === 17)!.AccountID;
const reasonOf = (reply: any): string => (typeof reply === 'string' ? reply : (reply.Message ?? ''));

/** A row of a list with other values in it. */
const changed = (rows: readonly Data[], index: number, change: Data): Data[] =>
  rows.map((row, at) => (at === index ? { ...row, ...change } : row));

/** How a screen asks for what it shows, and sends all of it back: the first person changes one thing, the second another. */
const screens: Record<string, [fill: string, asked: Data, save: string, sent: (shown: any, isFirst: boolean) => Data]> =
  {
    'the numbering of a series at a place': [
      'FillVoucherTypeLocations',
      { IDFieldValue: series * 10_000 + 1 },
      'SaveVoucherTypeLocations',
      ({ VTLocTable, VTPrefixSuffixCombo }, isFirst) => ({
        VTLocDTO: { ...VTLocTable, [isFirst ? 'CreditDays' : 'OfferMessage']: 7 },
        VTPrefixSuffixList: VTPrefixSuffixCombo,
      }),
    ],
    'a charge of a series': [
      'FillVoucherTypeExpenses',
      { VoucherTypeExpenseID: series * 10_000_000 + charge.AccountID },
      'SaveVoucherTypeExpenses',
      ({ VTExpDTO }, isFirst) => ({
        VTEDTO: { ...VTExpDTO, ...(isFirst ? { Less: !VTExpDTO.Less } : { AccountID: 101 }) },
      }),
    ],
    'the rights of a role': [
      'FillRoleScreenSettings',
      { IDFieldValue: role, RoleScreenSettingComboList: [] },
      'SaveRoleScreenSettings',
      ({ RoleScreenSettingCombo: rows }, isFirst) => ({
        RoleScreenSettingComboList: changed(rows, isFirst ? 0 : 1, { CanSMS: true }),
      }),
    ],
    'the special permissions of a role': [
      'FillRoleSpecialPermissions',
      { IDFieldValue: role },
      'SaveRoleSpecialPermissions',
      ({ CompanySettingsCombo: rows }, isFirst) => ({
        IDFieldValue: role,
        CompanySettingComboList: changed(
          rows,
          rows.findIndex(({ Field }: Data) => Field === (isFirst ? 'CanViewCostRate' : 'AllowRateChangeWhileBilling')),
          { SettingValue: 'Yes' },
        ),
      }),
    ],
    'the hours of a location': [
      'FillBusinessHoursDetails',
      { IDFieldValue: 1 },
      'SaveBusinessHours',
      (days, isFirst) => ({ STList: changed(days, isFirst ? 0 : 1, { StartTime: '07:00' }) }),
    ],
    'the default ledgers': [
      'FillCompanySetup',
      {},
      'SaveCompanySetup',
      (shown, isFirst) => ({ CSDTO: { ...shown, [isFirst ? 'CashAccountID' : 'RoundOffAccountID']: 101 } }),
    ],
    'the taxes': [
      'FillCompanySetup',
      {},
      'SaveGSTSetup',
      (shown, isFirst) => ({ CSDTO: { ...shown, [isFirst ? 'Tax1Caption' : 'Tax2Caption']: 'Tax' } }),
    ],
    'a GST rate': [
      'FillGSTMaster',
      { SearchString: 'D' },
      'SaveGSTMaster',
      ({ GSTCDTO, GstMasterCombo }, isFirst) => ({
        GSTCDTO,
        GSTDTO: { ...GstMasterCombo.at(-1), [isFirst ? 'SalesAccountID' : 'PurchaseAccountID']: 101 },
      }),
    ],
    'the cheques from before the books began': [
      'LoadPendingBankEntries',
      { AccountID: bank },
      'SavePendingBankEntries',
      ({ ReportData, Revision }, isFirst) => ({
        AccountID: bank,
        EntryList: [...ReportData, { AccountName: 'Old', Amount: isFirst ? 5 : 6, VouDate: '2010-04-01' }],
        Revision,
      }),
    ],
    'an address of an account': [
      'FillAccountDetails',
      { AccountID: 104 },
      'SaveAccountMaster',
      ({ AMTable, DetailsDTO, ExistingAddresses: [address] }, isFirst) => ({
        AMDTO: AMTable,
        ADDTO: DetailsDTO,
        AADTO: { ...address, [isFirst ? 'Website' : 'Street']: 'new' },
        SaveAddress: isFirst,
        SaveAll: !isFirst,
      }),
    ],
  };

test.each(Object.keys(screens))('two people change %s: the slower one is told', async (what) => {
  const [fill, asked, save, sent] = screens[what];
  const open = () => ask(fill, asked);
  const [first, second] = [await open(), await open()];
  expect(reasonOf(await ask(save, sent(first, true)))).toBe('');
  const stored = await open();
  expect(stored).not.toEqual(first);
  // His reply may have been lost: the same again is no other change.
  expect(reasonOf(await ask(save, sent(first, true)))).toBe('');
  expect(reasonOf(await ask(save, sent(second, false)))).toMatch(/^Somebody has changed .* in the meantime/);
  expect(reasonOf(await ask(save, sent(await open(), false)))).toBe('');
});

test('two people change different settings of one list: both hold', async () => {
  const group = { SetupMode: 'GlobalCompanySettings' };
  const open = async (): Promise<Data[]> => (await ask('LoadCompanySettingComboValues', group)).CompanySettingsCombo;
  const [first, second] = [await open(), await open()];
  const set = (rows: Data[], field: string) =>
    ask('SaveCompanySettingComboValues', {
      ...group,
      CompanySettingComboList: rows
        .filter(({ Field }) => Field === field)
        .map((row) => ({ ...row, SettingValue: '7', IsChanged: true })),
    });
  await set(first, 'RoundGrandTotalTo');
  await set(second, 'DefaultMargin');
  expect(store.get('Setting', 1)!.Company).toMatchObject({ RoundGrandTotalTo: 7, DefaultMargin: 7 });
});
