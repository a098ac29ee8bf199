import { accountGroups } from '../../../core/constants/account-groups.ts';
import { AccountTypes } from '../../../core/constants/vocabulary.ts';
import { idOf } from '../../../core/constants/screens.ts';
import { hasAddress, lacks, mandatoryFields } from '../../../core/mandatory-fields.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { type Data, isEmpty, isOn } from '../../../kit/data.ts';
import type { Rule } from '../../../shared/record-screen/record-kind.ts';
import type { RecordScreen } from '../../../shared/record-screen/record-screen.ts';
import type { AccountMasterData } from './account-record.ts';

type AccountRule = Rule<AccountMasterData>;
type Screen = RecordScreen<AccountMasterData>;

/** Ledgers have neither addresses nor trading details. */
export const isLedger = (screen: Screen): boolean => screen.ScreenID === idOf('OtherAccounts');
/** The groups in which customers and vendors are filed, by the screen that keeps them. */
export const partyGroups: Record<number, number> = {
  [idOf('Customer')]: accountGroups.customers,
  [idOf('Vendor')]: accountGroups.vendors,
};
const groupNamed = (id: unknown, { lists }: Screen): Data =>
  lists?.AccountGroupCombo?.find(({ GroupID }: Data) => GroupID === id) ?? {};

/** Whether a group holds customers or vendors. The bills of new ones are followed, or no list would tell what they owe. */
export const holdsTraders = (group: unknown, screen: Screen): boolean => {
  const { ParentGroupID, RootParentID } = groupNamed(group, screen);
  const line = [group, ParentGroupID, RootParentID];
  return Object.values(partyGroups).some((id) => line.includes(id));
};

/** The common screen keeps ledgers too; there the group tells whether an account has an address and trades. */
const isParty = ({ AccountDTO: { GroupID } }: AccountMasterData, screen: Screen): boolean => {
  if (screen.ScreenID !== idOf('AccountMaster')) return !isLedger(screen);
  return isOn(groupNamed(GroupID, screen).IsAddressRequired) || holdsTraders(GroupID, screen);
};

/** Expenses are taxed at the source by what is paid, everybody else by who is paid. */
const isExpense = ({ AccountDTO }: AccountMasterData, { app }: Screen) =>
  (app.Company.ExpensesGroupIDs ?? '').split(',').some((id) => id.trim() && Number(id) === Number(AccountDTO.GroupID));

export const accountRules: AccountRule[] = [
  [' Account Name is required.', 'AccountDTO.AccountName'],
  ['Print Name is required.', 'AccountDTO.PrintName'],
  ['Group is required.', 'AccountDTO.GroupID'],
  [
    'Credit Customers / Vendors Can Be Added/Edited Only At HO',
    'AccountDTO.AccountType',
    ({ AccountDTO }, { app: { Company }, ScreenID }) =>
      (ScreenID === idOf('Customer') || ScreenID === idOf('Vendor')) &&
      !isOn(Company.IsHeadOffice) &&
      isOn(Company.BlockCreditCustomersCreationAtLocations) &&
      AccountDTO.AccountType === AccountTypes.GENERAL,
  ],
  [
    'Invalid nature of payment',
    'AccountDTO.NatureOfPaymentID',
    (record, screen) =>
      isOn(record.AccountDTO.IsTDSApplicable) &&
      isExpense(record, screen) &&
      isEmpty(record.AccountDTO.NatureOfPaymentID),
  ],
  [
    'Invalid deductee type',
    'AccountDTO.DeducteeTypeID',
    (record, screen) =>
      isOn(record.AccountDTO.IsTDSApplicable) &&
      !isExpense(record, screen) &&
      isEmpty(record.AccountDTO.DeducteeTypeID),
  ],
  [
    'TIN No Must Be 11 Digit Number.',
    'DetailDTO.TINNo',
    ({ DetailDTO }, { app }) =>
      !isEmpty(DetailDTO.TINNo) && app.Company.Country === 'INDIA' && String(DetailDTO.TINNo).length !== 11,
  ],
  [
    'Enter a valid bank name.',
    'BankDTO.BankName',
    ({ BankDTO }, screen) => !isLedger(screen) && !isEmpty(BankDTO.AccountNumber) && isEmpty(BankDTO.BankName),
  ],
  ...mandatoryFields.map((field): AccountRule => [
    field.message,
    field.path,
    (record, screen) => lacks(record, field, isParty(record, screen), screen.app),
  ]),
  ['Invalid Credit Days', 'DetailDTO.CreditDays', ({ DetailDTO }) => ZeroIfNull(DetailDTO.CreditDays) > 1000],
  [
    'State is required.',
    'AddressDTO.State',
    (record, screen) =>
      isOn(screen.app.Company.EnableGST) &&
      hasAddress(record, isParty(record, screen)) &&
      isEmpty(record.AddressDTO.StateID) &&
      isEmpty(record.AddressDTO.State) &&
      ['', 'INDIA'].includes((screen.app.Company.Country ?? '').toUpperCase()),
  ],
];
