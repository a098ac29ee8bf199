import {
  billingCycles,
  businessDomains,
  contractVerticals,
  smsRoutes,
  solutionTypes,
} from '../../../core/constants/contracts.ts';
import { idOf } from '../../../core/constants/screens.ts';
import { thisDay } from '../../../core/this-day.ts';
import { type Data, write } from '../../../kit/data.ts';
import type { Column } from '../../../kit/grid/column.ts';
import type { AccountChoice, GridChoice } from '../../../shared/dialogs/searches.ts';
import { PickBox } from '../../../shared/pick-box.ts';
import { accountField, chosen, flag, number } from '../../../shared/record-screen/fields.ts';
import type { RecordField, RecordGroup, Tab } from '../../../shared/record-screen/record-kind.ts';
import { type Contract, isInner, isStaff } from './contract-record.ts';

type ContractField = RecordField<Contract>;

/** Fields of one of the contract's records: a name alone is a text. */
const of = (record: string, ...fields: (string | ContractField)[]): ContractField[] =>
  fields.map((field) => {
    const own = typeof field === 'string' ? { path: field } : field;
    return { ...own, path: `${record}.${own.path}` };
  });

/** A text that proposes the names of a list, and takes any other. */
const named = (path: string, caption?: string, span?: number): ContractField => ({
  path,
  caption,
  span,
  editor: 'suggest',
  list: { from: `${path}Combo`, id: path, name: path },
});

/** A box that picks another contract; the record keeps its id and caption. */
const contractField = (name: string, span: number): ContractField => ({
  path: `ContractDTO.${name}`,
  span,
  editor: PickBox,
  kind: 'Contract',
  filter: () => ({ ShowUnprintedOnly: true }),
  shown: (_, screen) => isStaff(screen),
  commit: (record, choice?: GridChoice) => {
    write(record, `ContractDTO.${name}ID`, choice?.ID ?? 0);
    write(record, `ContractDTO.${name}`, choice?.Description ?? '');
  },
});

export const contractHead: RecordGroup<Contract>[] = [
  {
    columns: 3,
    fields: [
      accountField('ContractDTO.AccountID', 'ContractDTO.AccountName', {
        caption: 'Company Name',
        shown: (_, screen) => isStaff(screen),
        filter: () => ({ ScreenID: idOf('Customer') }),
        commit: async ({ ContractDTO }, account: AccountChoice | undefined, screen) => {
          ContractDTO.AccountID = account?.AccountID ?? 0;
          ContractDTO.AccountName = account?.AccountName ?? '';
          // His contract comes to the screen, or his address into this one.
          if (account && !screen.id) await screen.FillDetails();
        },
      }),
      ...of('ContractDTO', { path: 'CustomerCode', editor: 'shown' }, 'ContractName'),
    ],
  },
];

const inner: ContractField[] = of(
  'ContractDTO',
  chosen('CashBankAccountID', 'CashBankAccountCombo', 'AccountID', 'AliasName', 'Billing Account'),
  { path: 'DBUserName', caption: 'DBUserName' },
  { path: 'DBPassword', caption: 'DBPassword', editor: 'password', autocomplete: 'new-password' },
  { path: 'PublicIP', caption: 'PublicIP' },
  number('Port'),
  number('RemotePort'),
  flag('IsInActive', 'Is In Active'),
  'SpecialSettings',
  { path: 'SMSRoute', caption: 'SMS Route', editor: 'select', list: ['', ...smsRoutes] },
  { path: 'SMSUserName', caption: 'SMS UserName' },
  { path: 'SMSPassword', caption: 'SMS Password', editor: 'password', autocomplete: 'new-password' },
  { path: 'SenderIDs', caption: 'SenderIDs' },
  number('MaxSMSLimitPerDay', 'Max SMS Limit Per Day'),
);

const address: ContractField[] = [
  ...of(
    'ContractDTO.AddressDTO',
    { path: 'DoorNo', caption: 'Door#' },
    named('Street', 'Street', 2),
    ...[1, 2, 3, 4].map((line) => ({ path: `Address${line}`, caption: `Add#${line}` })),
    named('Area'),
    named('City'),
    named('PostalCode', 'PinCode'),
    named('Country'),
    named('State'),
  ),
  { path: 'ContractDTO.DetailDTO.PANNo', caption: 'PAN' },
  ...of(
    'ContractDTO.AddressDTO',
    { path: 'ContactPerson', caption: 'Contact' },
    { path: 'MobileNo', caption: 'Mobile', editor: 'phone' },
    { path: 'PhoneNo', caption: 'Phone', editor: 'phone' },
    { path: 'FaxNo', caption: 'Fax' },
    { path: 'EMail', caption: 'EMail', editor: 'email' },
    'Website',
  ),
  { path: 'ContractDTO.DetailDTO.GSTNo', caption: 'GSTNo' },
  chosen('ContractDTO.SalesPersonUserID', 'SalesPersonCombo', 'UserID', 'UserName', {
    caption: 'Support Manager',
    shown: (_, screen) => isStaff(screen),
  }),
];

/** A choice that a contract needs; it begins with none. */
const needed = (path: string, texts: readonly string[]): ContractField => ({
  path,
  editor: 'select',
  list: ['', ...texts],
});

const terms: ContractField[] = [
  contractField('ParentContract', 2),
  ...of(
    'ContractDTO',
    needed('SolutionType', solutionTypes),
    needed('BillingCycle', billingCycles),
    needed('BusinessDomain', businessDomains),
    needed('BusinessVertical', contractVerticals),
    { path: 'SubDomain' },
    { path: 'CreatedDateTime', caption: 'Created Date', editor: 'date' },
    { path: 'Remarks', editor: 'area', span: 2 },
  ),
];

const cloud: ContractField[] = [
  ...of(
    'ContractDTO',
    { path: 'CloudLastBackupCompletionDateTime', caption: 'Last Cloud Backup', editor: 'shown' },
    flag('CloudDoNotSendFailureAlerts', 'Do Not Send Cloud Backup Failure Alerts'),
    flag('CloudDisableBackup', 'Disable Cloud Backup'),
    flag('CloudDisableRestore', 'Disable Cloud Backup Restore'),
  ),
  contractField('CloudParentContract', 4),
];

const changed = (book: Data) => (book.Changed = true);
const day = (field: string, caption?: string): Column => ({ field, caption, kind: 'date' });
const tick = (field: string, caption?: string): Column => ({ field, caption, kind: 'flag' });

const bookColumns: Column[] = [
  { field: 'DBName', caption: 'DB Name' },
  { field: 'CompanyName' },
  day('LastTransactionDate'),
  day('BookCreationDate'),
  tick('IsInActiveOnMobile', 'Is InActive On Mobile'),
  { ...tick('IsLocked'), editable: true, changed },
  { ...tick('IsPersonal'), editable: true, changed },
  { ...day('DataAccessibleUpto'), since: thisDay, editable: true, changed },
  tick('DBIsMissing', 'DB Is Missing'),
  day('LogDateTime', 'LogDateTime'),
];

const relatedColumns: Column[] = [
  { field: 'CustomerCode' },
  { field: 'AccountName' },
  { field: 'ContractName' },
  { field: 'ReportType', caption: 'Type' },
];

const backupColumns: Column[] = [
  { field: 'FileNo', kind: 'number' },
  { field: 'FileName' },
  { field: 'FileSizeInMB', caption: 'File Size In MB', kind: 'number' },
  tick('Uploaded'),
  day('UploadDateTime', 'Upload Date'),
  { field: 'NumberOfTimeRestored', caption: 'Restore Count', kind: 'number' },
];

/** The tabs of a contract; the one of its charges stands among them. `open` shows another contract. */
export const contractTabs = (charges: Tab<Contract>, open: (row: Data) => unknown): Tab<Contract>[] => [
  {
    title: 'Internal Details',
    shown: isInner,
    groups: [{ fields: inner }],
    table: { label: 'Books', columns: bookColumns, rows: 'ContractBookList' },
  },
  { title: 'Address Details', groups: [{ fields: address }] },
  { title: 'Contract Details', groups: [{ fields: terms }] },
  charges,
  {
    title: 'Related Contracts',
    list: {
      label: 'Related Contracts',
      columns: relatedColumns,
      rows: 'RelatedContractList',
      grows: true,
      opened: open,
    },
  },
  {
    title: 'Cloud Backup Details',
    groups: [{ fields: cloud }],
    list: { label: 'Cloud Backups', columns: backupColumns, rows: 'ReportData', grows: true, opened: open },
  },
];
