import { accountGroups } from '../../../core/constants/account-groups.ts';
import { stateProblem } from '../../../core/constants/states.ts';
import { AccountTypes, ExceedActions, GSTRegistrationTypes } from '../../../core/constants/vocabulary.ts';
import { isMandatory, mandatoryTax } from '../../../core/mandatory-fields.ts';
import { gstNumberProblem } from '../../../core/gst-number.ts';
import { partyTerms } from '../../../core/party-terms.ts';
import type { Company } from '../../../core/records/session.ts';
import { thisDay } from '../../../core/this-day.ts';
import { type Data, isEmpty, isOn, read } from '../../../kit/data.ts';
import { Ticks } from '../../../kit/form/ticks.ts';
import { accountField, chosen, flag, nameFields, number } from '../../../shared/record-screen/fields.ts';
import type { RecordField, RecordGroup, Tab } from '../../../shared/record-screen/record-kind.ts';
import type { RecordScreen } from '../../../shared/record-screen/record-screen.ts';
import { addresses, banks, contacts } from './account-entries.ts';
import type { AccountMasterData } from './account-record.ts';
import { holdsTraders, isLedger } from './account-rules.ts';

type AccountField = RecordField<AccountMasterData>;
type Screen = RecordScreen<AccountMasterData>;

/** The fields of one of the record's parts, by name; others stand among them whole. */
const of = (part: string, ...fields: (string | AccountField)[]): AccountField[] =>
  fields.map((field) =>
    typeof field === 'string' ? { path: `${part}.${field}` } : { ...field, path: `${part}.${field.path}` },
  );

const date = (path: string): AccountField => ({ path, editor: 'date' });
/** A text with proposals: the names of a list. */
const named = (path: string, field = path, more: Partial<AccountField> = {}): AccountField => ({
  path,
  editor: 'suggest',
  list: { from: `${field}Combo`, id: field, name: field },
  ...more,
});

const [accountName, printName] = nameFields('AccountDTO.AccountName', 'AccountDTO.PrintName');

/** A new account that goes to another kind of group is followed as is usual there. */
function followBills({ AccountDTO }: AccountMasterData, group: unknown, screen: Screen, before: unknown): void {
  const follows = holdsTraders(group, screen);
  if (!AccountDTO.AccountID && follows !== holdsTraders(before, screen)) AccountDTO.IsBillwiseOn = follows;
}

export const accountHead: RecordGroup<AccountMasterData>[] = [
  {
    fields: [
      accountName,
      ...of('AccountDTO', 'AliasName'),
      printName,
      ...of(
        'AccountDTO',
        { path: 'AccountType', editor: 'select', list: Object.values(AccountTypes) },
        chosen('GroupID', 'AccountGroupCombo', 'GroupID', 'GroupName', {
          caption: 'Account Group',
          commit: followBills,
        }),
      ),
      {
        path: 'SelectedSubGroups',
        caption: 'Sub Group:',
        editor: Ticks,
        placeholder: 'Select SubGroup...',
        list: { from: 'SubgroupCombo', id: 'ComboID', name: 'Subgroup' },
      },
      { path: 'AccountDTO.Remarks', span: 2 },
    ],
  },
];

/** Searches leave out whoever is inactive, so that nobody would think of what he owes any more. */
async function askWhoOwes({ AccountDTO }: AccountMasterData, isInactive: unknown, screen: Screen): Promise<void> {
  const balance: string = screen.reply?.Balance ?? '';
  if (!isInactive || !parseFloat(balance)) return;
  const text = `${balance} stands on this account. Receipts and payments still find it, bills do not.`;
  if (!(await screen.messages.warn('Are you sure?', text))) AccountDTO.IsInActive = false;
}

const address = (screen: () => Screen): AccountField[] => [
  addresses.chooser(screen),
  ...of(
    'AddressDTO',
    { path: 'AddressType', editor: 'select', list: ['Billing', 'Shipping'] },
    'LocationName',
    'DoorNo',
    named('Street', 'Street', { span: 2 }),
    'Address1',
    'Address2',
    'Address3',
    'Address4',
    ...['Area', 'City', 'PostalCode', 'Country'].map((field) => named(field)),
    named('State', 'State', { problem: ({ AddressDTO }) => stateProblem(AddressDTO) }),
    named('Zone'),
  ),
  { path: 'DetailDTO.PANNo', caption: 'PAN No' },
  ...of(
    'AddressDTO',
    'ContactPerson',
    { path: 'MobileNo', editor: 'phone' },
    { path: 'PhoneNo', editor: 'phone' },
    'FaxNo',
    { path: 'EMail', caption: 'EMail', editor: 'email' },
    'Website',
    named('TransportName', 'TransportName', {
      list: { from: 'TransportCombo', id: 'TransportName', name: 'TransportName' },
    }),
    'TransportMark',
    chosen('ModeOfTransport', 'TransportModeCombo', 'ModeOfTransport', 'ModeOfTransport'),
    number('TransportDistance'),
    flag('IsPrimary'),
  ),
];

const contact = (screen: () => Screen): AccountField[] => [
  contacts.chooser(screen),
  ...of(
    'ContactDTO',
    'ContactPerson',
    named('Designation'),
    { path: 'MobileNo', editor: 'phone' },
    { path: 'PhoneNo', editor: 'phone' },
    { path: 'EMail', caption: 'EMail', editor: 'email' },
    date('BirthDate'),
    date('AnniversaryDate'),
    'SpouseName',
    named('Nationality'),
    chosen('GenderID', 'GenderCombo', 'ComboID', 'Gender'),
    flag('IsPrimary'),
    'Remarks',
  ),
];

const bank = (screen: () => Screen): AccountField[] => [
  banks.chooser(screen),
  ...of(
    'BankDTO',
    'BankName',
    'BankLocation',
    'IFSCCode',
    'SwiftCode',
    { path: 'AccountName', caption: 'Account Holder' },
    'AccountNumber',
    flag('IsPrimary'),
    'Remarks',
  ),
];

/** Most people who type a forgotten number leave the type as it is, so the number decides. Who means the type reads so here. */
const aboutRegistration = ({ GSTNo, RegistrationType }: Data): string =>
  GSTNo &&
  (RegistrationType === GSTRegistrationTypes.Unregistered || RegistrationType === GSTRegistrationTypes.Consumer)
    ? 'Whoever has a number is taxed as registered. Take it out if he is not.'
    : '';

const taxes = (screen: () => Screen): AccountField[] => {
  const fields = of(
    'DetailDTO',
    { path: 'RegistrationType', editor: 'select', list: { from: 'RegistrationTypes' } },
    {
      path: 'GSTNo',
      caption: 'GST No',
      warning: ({ DetailDTO, AddressDTO }) =>
        gstNumberProblem(DetailDTO.GSTNo, { state: AddressDTO.State, own: screen().app.Company.GSTNo }) ||
        aboutRegistration(DetailDTO),
    },
    flag('IsECommerce', { caption: 'Is E-Commerce' }),
    chosen('Taxation', 'Taxation', 'ComboID', 'ComboName'),
    chosen('TaxcodeID', 'TaxCodeCombo', 'AccountID', 'TaxAccount', { caption: 'Tax Code' }),
    { path: 'DLNo', caption: 'DL No' },
    { ...date('DLExpiry'), since: thisDay },
    'DoctorRegNo',
    'AadhaarNo',
  );
  // Numbers of former taxes are asked for only where the setup wants them, and shown where an account has one.
  const former = mandatoryTax.filter(({ path }) => !fields.some((field) => field.path === path));
  return [
    ...fields,
    ...former.map(({ name, path, message }): AccountField => ({
      path,
      caption: message.replace('Invalid ', ''),
      shown: (record) => isMandatory(screen().app, name) || !isEmpty(read(record, path)),
    })),
  ];
};

const details = (screen: () => Screen): AccountField[] => [
  ...of(
    'DetailDTO',
    'InsurancePolicy',
    named('Referral'),
    date('DateOfIncorporation'),
    number('CreditDays'),
    number('CreditLimit'),
    { ...number('CDRate'), caption: 'CD Rate' },
    { ...number('SPDRate'), caption: 'SPD Rate' },
    chosen('CurrencyID', 'CurrencyCombo', 'CurrencyID', 'CurrencyName'),
    ...['Industry', 'Grade'].map((field) => named(field, field, { editor: 'select' })),
    flag('ApplyQuotationRates'),
    chosen('DefaultWarehouseID', 'WarehouseCombo', 'WarehouseID', 'WarehouseName'),
  ),
  accountField('DetailDTO.InfluenceAccountID', 'DetailDTO.InfluenceAccountName', {
    span: 2,
    filter: () => ({ ScreenID: screen().ScreenID }),
  }),
  ...of('DetailDTO', number('InfluenceCommission')),
  ...of(
    'AccountDTO',
    chosen('SalesPersonUserID', 'SalesPersonCombo', 'UserID', 'UserName', { caption: 'Sales Person', span: 2 }),
    number('EmployeeCommission'),
    chosen('PricelistID', 'PricelistCombo', 'PricelistID', 'PriceListName', {
      caption: 'Price List',
      shown: (_, { app: { Company } }) => isOn(Company.EnablePriceList) && !isOn(Company.MaintainCustomerWisePriceList),
    }),
  ),
];

/** What happens when the party exceeds one of its limits, where each account decides that for itself. */
const exceeding = (setting: 'CreditLimitExceed' | 'CreditDaysExceed' | 'DLExpiryExceed'): AccountField => ({
  path: setting,
  editor: 'select',
  list: [ExceedActions.Allow, ExceedActions.Alert, ExceedActions.Block],
  shown: (_, screen) => !isLedger(screen) && screen.app.AMSetup[setting] === ExceedActions.AccountWise,
});

const settings = (screen: () => Screen, company: Company): AccountField[] => {
  const inGroup = (id: number) => (record: AccountMasterData) => {
    const groups: Data[] = screen().lists?.AccountGroupCombo ?? [];
    const group = groups.find(({ GroupID }) => GroupID === record.AccountDTO.GroupID);
    return group?.GroupID === id || group?.RootParentID === id;
  };
  const withTDS = { shown: () => isOn(company.EnableTDS) };
  return [
    ...of(
      'AccountDTO',
      flag('IsBillwiseOn', { caption: 'Bill-wise', shown: () => !isOn(company.DisableBillwise) }),
      flag('UseAsDrCr', { caption: 'Use As Debtor And Creditor' }),
      flag('IsCostCenterOn', { caption: 'Cost Centers', shown: () => isOn(company.EnableCostCenter) }),
      flag('ListInDrCrNotes', { caption: 'List In Debit And Credit Notes' }),
      flag('IsTDSApplicable', { caption: 'TDS Applicable', ...withTDS }),
      chosen('NatureOfPaymentID', 'TDSNatureOfPaymentsCombo', 'ComboID', 'TDSNatureOfPayments', withTDS),
      chosen('DeducteeTypeID', 'TDSDeducteeTypesCombo', 'ComboID', 'TDSDeducteeTypes', withTDS),
      number('LimitOnSinglePaymentAmount'),
      ...(['CreditLimitExceed', 'CreditDaysExceed', 'DLExpiryExceed'] as const).map(exceeding),
    ),
    ...of(
      'DetailDTO',
      number('InterestRate'),
      // Partners share the profit, fixed assets lose their value.
      { path: 'ProfitSharingRatio', editor: 'number', shown: inGroup(accountGroups.partners) },
      { path: 'DepreciationRate', editor: 'number', shown: inGroup(accountGroups.fixedAssets) },
    ),
    ...of('AccountDTO', flag('IsFavorite'), flag('IsInActive', { caption: 'Is Inactive', commit: askWhoOwes })),
    ...of('DetailDTO', flag('StopTransactions'), { path: 'Reason', span: 4 }),
  ];
};

const terms: ReadonlySet<string> = new Set(
  Object.entries(partyTerms).flatMap(([part, fields]) => fields.map((field) => `${part}.${field}`)),
);
/** Fields of which those that hold terms of a party are only read by who may not change rates. */
const guarded = (fields: AccountField[]): AccountField[] =>
  fields.map((field) => (terms.has(field.path) ? { ...field, locked: (_, { app }) => !app.mayChangeRates() } : field));

const login: AccountField[] = of('DetailDTO', 'AccountUserName', {
  path: 'AccountPassword',
  editor: 'password',
  autocomplete: 'new-password',
});

export function accountTabs(screen: () => Screen, company: Company): Tab<AccountMasterData>[] {
  const party = (title: string, columns: number, ...fields: AccountField[][]): Tab<AccountMasterData> => ({
    title,
    shown: (screen) => !isLedger(screen),
    groups: fields.map((fields) => ({ columns, fields: guarded(fields) })),
  });
  return [
    { ...party('Address Details', 4, address(screen)), commands: (screen) => addresses.commands(screen) },
    { ...party('Key Contacts', 4, contact(screen)), commands: (screen) => contacts.commands(screen) },
    party('Tax Details', 5, taxes(screen)),
    party('Other Details', 5, details(screen), login),
    { ...party('Bank Details', 4, bank(screen)), commands: (screen) => banks.commands(screen) },
    { title: 'Settings', groups: [{ columns: 5, fields: guarded(settings(screen, company)) }] },
  ];
}
