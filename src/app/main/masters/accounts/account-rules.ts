import { AccountTypes, GSTRegistrationTypes } from '../../../core/constants/vocabulary.ts';
import { idOf } from '../../../core/constants/screens.ts';
import { ZeroIfNull } from '../../../core/session/values.ts';
import { type Data, isOn, read } from '../../../kit/data.ts';
import { toDate } from '../../../kit/dates.ts';
import type { Rule } from '../../../shared/record-screen/record-kind.ts';
import { isEmpty, type RecordScreen } from '../../../shared/record-screen/record-screen.ts';
import type { AccountMasterData } from './account-record.ts';

type AccountRule = Rule<AccountMasterData>;
type Screen = RecordScreen<AccountMasterData>;

/** Ledgers have neither addresses nor trading details. */
export const isLedger = (screen: Screen): boolean => screen.ScreenID === idOf('OtherAccounts');
/** The groups in which customers and vendors are filed, by the screen that keeps them. */
export const partyGroups: Record<number, number> = { [idOf('Customer')]: 22, [idOf('Vendor')]: 25 };
/** The common screen keeps ledgers too; there the group tells whether an account has an address and trades. */
const isParty = ({ AccountDTO: { GroupID } }: AccountMasterData, screen: Screen): boolean => {
  if (screen.ScreenID !== idOf('AccountMaster')) return !isLedger(screen);
  const groups: Data[] = screen.lists?.AccountGroupCombo ?? [];
  const group = groups.find((group) => group.GroupID === GroupID) ?? {};
  const line = [GroupID, group.ParentGroupID, group.RootParentID];
  return isOn(group.IsAddressRequired) || Object.values(partyGroups).some((id) => line.includes(id));
};
/** Who has an address or a bank already need not type another; the one that is being typed has to be complete. */
const isDue = (entry: Data, stored: readonly Data[]) =>
  !stored.length || Object.entries(entry).some(([field, value]) => value && value !== true && field !== 'AddressType');
const hasAddress = (record: AccountMasterData, screen: Screen) =>
  isParty(record, screen) && isDue(record.AddressDTO, record.ExistingAddresses);
const isTrading = (record: AccountMasterData, screen: Screen) =>
  isParty(record, screen) && record.AccountDTO.AccountType === AccountTypes.GENERAL;
const hasBank = (record: AccountMasterData, screen: Screen) =>
  isTrading(record, screen) && isDue(record.BankDTO, record.ExistingBanks);

/**
 * Fields that the account setup can make mandatory: its switch, the field, and what is said. The switches are called
 * `AccountDoorNoMandatory` and the like, the messages "Invalid Door No".
 */
type Mandatory = readonly [name: string, path: string, message: string];

const table = (record: string, text: string): Mandatory[] =>
  text
    .trim()
    .split('\n')
    .map((line) => line.trim().split('|'))
    .map(([name, field, message]) => [name, `${record}.${field}`, `Invalid ${message}`]);

export const mandatoryAddress = table(
  'AddressDTO',
  `DoorNo|DoorNo|Door No
  Street|Street|Street
  Address1|Address1|Address 1
  Address2|Address2|Address 2
  Address3|Address3|Address 3
  Address4|Address4|Address 4
  Area|Area|Area
  City|City|City
  State|State|State
  Country|Country|Country
  Zone|Zone|Zone
  ContactPerson|ContactPerson|Contact Person
  Phone|PhoneNo|Phone
  Fax|FaxNo|Fax
  Mobile|MobileNo|Mobile
  Email|EMail|Email
  Website|Website|Website
  TransportMark|TransportMark|Transport Mark`,
);
export const mandatoryTax = table(
  'DetailDTO',
  `TIN|TINNo|TIN
  CST|CSTNo|CST
  GST|GSTNo|GST
  DLNo|DLNo|Drug License No
  DLExpiry|DLExpiry|Drug License Expiry
  ECCNo|ECCodeNo|ECC No
  Division|Division|Division
  CommissioneRate|Commissionerate|Commissione Rate
  Range|Range|Range
  TaxCode|TaxcodeID|Tax Code`,
);
const mandatoryDetails: Mandatory[] = [
  ...table('DetailDTO', 'CreditLimit|CreditLimit|Credit Limit\nCreditDays|CreditDays|Credit Days'),
  ...table('AccountDTO', 'PriceList|PricelistID|Price List'),
  ...table('DetailDTO', 'Grade|Grade|Grade\nIndustry|Industry|Industry'),
  ...table('AccountDTO', 'SalesPerson|SalesPersonUserID|Sales Person'),
];
const mandatoryBank = table(
  'BankDTO',
  `BankName|BankName|Bank Name
  BankLocation|BankLocation|Bank Location
  IFSCCode|IFSCCode|IFSC Code
  SwiftCode|SwiftCode|Swift Code
  Holder|AccountName|Account Holder
  Number|AccountNumber|Account Number`,
);

export const isMandatory = ({ app }: Screen, name: string): boolean => isOn(app.AMSetup[`Account${name}Mandatory`]);

/** Mandatory fields that are not asked for from everybody. */
const exceptions: Record<string, (record: AccountMasterData, screen: Screen) => unknown> = {
  GST: ({ DetailDTO: { RegistrationType } }, { app }) =>
    isOn(app.Company.EnableLogistics) ||
    (RegistrationType !== GSTRegistrationTypes.Consumer && RegistrationType !== GSTRegistrationTypes.Unregistered),
  PriceList: (_, { app }) => isOn(app.Company.EnablePriceList) && !isOn(app.Company.MaintainCustomerWisePriceList),
};

const mandatory =
  (applies: (record: AccountMasterData, screen: Screen) => boolean) =>
  ([name, path, message]: Mandatory): AccountRule => [
    message,
    path,
    (record, screen) => {
      const value = read(record, path);
      const missing = path.endsWith('Expiry') ? !toDate(value) : isEmpty(value);
      const asked = exceptions[name]?.(record, screen) ?? true;
      return missing && applies(record, screen) && isMandatory(screen, name) && asked;
    },
  ];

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
  mandatory(() => true)(['Alias', 'AccountDTO.AliasName', 'Invalid Alias']),
  [
    'Invalid Subgroup',
    'SelectedSubGroups',
    ({ SelectedSubGroups }, screen) => isMandatory(screen, 'Subgroup') && !SelectedSubGroups.length,
  ],
  mandatory(() => true)(['Remarks', 'AccountDTO.Remarks', 'Invalid Remarks']),
  ...mandatoryAddress.map(mandatory(hasAddress)),
  ...[...mandatoryTax, ...mandatoryDetails].map(mandatory(isTrading)),
  ...mandatoryBank.map(mandatory(hasBank)),
  ['Invalid Credit Days', 'DetailDTO.CreditDays', ({ DetailDTO }) => ZeroIfNull(DetailDTO.CreditDays) > 1000],
  [
    'State is required.',
    'AddressDTO.State',
    (record, screen) =>
      isOn(screen.app.Company.EnableGST) &&
      hasAddress(record, screen) &&
      isEmpty(record.AddressDTO.StateID) &&
      isEmpty(record.AddressDTO.State) &&
      ['', 'INDIA'].includes((screen.app.Company.Country ?? '').toUpperCase()),
  ],
];
