import { ScreenIDs } from '../../../core/constants/screen-ids.ts';
import type { Data } from '../../../kit/data.ts';
import type { RecordScreen } from '../../../shared/record-screen/record-screen.ts';
import { AccountMasterData } from './account-record.ts';
import { accountRules } from './account-rules.ts';

interface Case {
  screen?: keyof typeof ScreenIDs;
  company?: Data;
  setup?: string;
  account?: Data;
  detail?: Data;
  address?: Data;
  bank?: Data;
  stored?: Data[];
}

/** What is said of an account that lacks nothing but what the case takes away. */
function problem({ screen = 'ID_ButtonCustomer', company, setup = '', stored = [], ...parts }: Case): string {
  const record = AccountMasterData();
  Object.assign(
    record.AccountDTO,
    { AccountName: 'A', PrintName: 'A', GroupID: 22, AccountType: 'GENERAL' },
    parts.account,
  );
  Object.assign(record.DetailDTO, parts.detail);
  Object.assign(record.AddressDTO, { State: 'Kerala' }, parts.address);
  Object.assign(record.BankDTO, parts.bank);
  record.ExistingAddresses = stored;
  const AMSetup = Object.fromEntries(setup.split(' ').map((name) => [`Account${name}Mandatory`, true]));
  const context = { ScreenID: ScreenIDs[screen], app: { Company: { EnableGST: true, ...company }, AMSetup } };
  return accountRules.find(([, , broken]) => broken?.(record, context as unknown as RecordScreen))?.[0] ?? '';
}

const common = { screen: 'ID_ButtonAccountMaster' } as const;

it.each<[string, string, Case]>([
  ['a complete account', '', {}],
  ['credit for 1000 days', '', { detail: { CreditDays: 1000 } }],
  ['credit for longer', 'Invalid Credit Days', { detail: { CreditDays: 1001 }, screen: 'ID_ButtonOtherAccounts' }],
  [
    'a short TIN',
    'TIN No Must Be 11 Digit Number.',
    { detail: { TINNo: '1234567890' }, company: { Country: 'INDIA' } },
  ],
  ['a short TIN elsewhere', '', { detail: { TINNo: '1234567890' }, company: { Country: 'India' } }],
  ['no state', 'State is required.', { address: { State: '' }, company: { Country: 'india' } }],
  ['no state on a ledger', '', { address: { State: '' }, screen: 'ID_ButtonOtherAccounts' }],
  ['no state on rent in the common screen', '', { address: { State: '' }, ...common, account: { GroupID: 12 } }],
  ['no state on a customer there', 'State is required.', { address: { State: '' }, ...common }],
  ['no further address', '', { address: { State: '' }, stored: [{ State: 'Kerala' }] }],
  ['half a further address', 'State is required.', { address: { State: '', City: 'Theni' }, stored: [{}] }],
  ['no GST number', 'Invalid GST', { setup: 'GST', detail: { RegistrationType: 'Regular' } }],
  ['no GST number of a consumer', '', { setup: 'GST', detail: { RegistrationType: 'Consumer' } }],
  [
    'no GST number of a carried consumer',
    'Invalid GST',
    { setup: 'GST', detail: { RegistrationType: 'Consumer' }, company: { EnableLogistics: 1 } },
  ],
  ['a cash account', 'Invalid Street', { setup: 'GST Grade BankName Street', account: { AccountType: 'CASH' } }],
  ['a bank number alone', 'Enter a valid bank name.', { setup: 'Alias', bank: { AccountNumber: '1' } }],
  [
    'expenses taxed at the source',
    'Invalid nature of payment',
    { account: { IsTDSApplicable: true, GroupID: 12 }, company: { ExpensesGroupIDs: '12,25' } },
  ],
  [
    'a group whose number is part of another',
    'Invalid deductee type',
    { account: { IsTDSApplicable: true, GroupID: 2 }, company: { ExpensesGroupIDs: '12,25' } },
  ],
  [
    'a credit vendor of a branch',
    'Credit Customers / Vendors Can Be Added/Edited Only At HO',
    { screen: 'ID_ButtonVendor', company: { BlockCreditCustomersCreationAtLocations: true } },
  ],
])('judges %s', (_, expected, given) => expect(problem(given)).toBe(expected));
