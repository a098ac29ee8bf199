import { type Data, isEmpty, isOn, read } from '../kit/data.ts';
import { toDate } from '../kit/dates.ts';
import { AccountTypes, GSTRegistrationTypes } from './constants/vocabulary.ts';

/*
 * Fields that the business makes mandatory in its settings. The screens of accounts and products ask for them before they
 * save, and so does the server: a window that was open before the setting changed does not know of it.
 */

/** An account with the one address and the one bank account that are being typed, and those that are stored. */
interface Account extends Data {
  AccountDTO: Data;
  DetailDTO: Data;
  AddressDTO: Data;
  BankDTO: Data;
  ExistingAddresses: readonly Data[];
  ExistingBanks: readonly Data[];
}

interface Setup {
  Company: Data;
  AMSetup: Data;
}

/** The settings are called `AccountDoorNoMandatory` and the like, the messages "Invalid Door No". */
interface MandatoryField {
  name: string;
  path: string;
  message: string;
  /** Who has such a field at all. */
  asked: (account: Account, isParty: boolean) => boolean;
}

/** Who has an address or a bank already need not type another; the one that is being typed has to be complete. */
const isDue = (entry: Data, stored: readonly Data[]) =>
  !stored.length || Object.entries(entry).some(([field, value]) => value && value !== true && field !== 'AddressType');

/** Customers and vendors have an address; ledgers have not. */
export const hasAddress = ({ AddressDTO, ExistingAddresses }: Account, isParty: boolean): boolean =>
  isParty && isDue(AddressDTO, ExistingAddresses);
const isTrading = ({ AccountDTO }: Account, isParty: boolean) =>
  isParty && AccountDTO.AccountType === AccountTypes.GENERAL;
const hasBank = (account: Account, isParty: boolean) =>
  isTrading(account, isParty) && isDue(account.BankDTO, account.ExistingBanks);

const table = (asked: MandatoryField['asked'], record: string, text: string): MandatoryField[] =>
  text
    .trim()
    .split('\n')
    .map((line) => line.trim().split('|'))
    .map(([name, field, caption]) => ({ name, path: record + field, message: `Invalid ${caption}`, asked }));

export const mandatoryTax = table(
  isTrading,
  'DetailDTO.',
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

export const mandatoryFields: readonly MandatoryField[] = [
  ...table(
    () => true,
    '',
    `Alias|AccountDTO.AliasName|Alias
    Subgroup|SelectedSubGroups|Subgroup
    Remarks|AccountDTO.Remarks|Remarks`,
  ),
  ...table(
    hasAddress,
    'AddressDTO.',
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
  ),
  ...mandatoryTax,
  ...table(
    isTrading,
    '',
    `CreditLimit|DetailDTO.CreditLimit|Credit Limit
    CreditDays|DetailDTO.CreditDays|Credit Days
    PriceList|AccountDTO.PricelistID|Price List
    Grade|DetailDTO.Grade|Grade
    Industry|DetailDTO.Industry|Industry
    SalesPerson|AccountDTO.SalesPersonUserID|Sales Person`,
  ),
  ...table(
    hasBank,
    'BankDTO.',
    `BankName|BankName|Bank Name
    BankLocation|BankLocation|Bank Location
    IFSCCode|IFSCCode|IFSC Code
    SwiftCode|SwiftCode|Swift Code
    Holder|AccountName|Account Holder
    Number|AccountNumber|Account Number`,
  ),
];

/** Mandatory fields that are not asked for from everybody. */
const exceptions: Record<string, (account: Account, setup: Setup) => boolean> = {
  GST: ({ DetailDTO: { RegistrationType } }, { Company }) =>
    isOn(Company.EnableLogistics) ||
    (RegistrationType !== GSTRegistrationTypes.Consumer && RegistrationType !== GSTRegistrationTypes.Unregistered),
  PriceList: (_, { Company }) => isOn(Company.EnablePriceList) && !isOn(Company.MaintainCustomerWisePriceList),
};

export const isMandatory = ({ AMSetup }: Pick<Setup, 'AMSetup'>, name: string): boolean =>
  isOn(AMSetup[`Account${name}Mandatory`]);

/** Whether an account lacks a field on which the business insists. */
export function lacks(
  account: Account,
  { name, path, asked }: MandatoryField,
  isParty: boolean,
  setup: Setup,
): boolean {
  const value = read(account, path);
  // A day that nobody entered may come as the first one of all.
  const isMissing = path.endsWith('Expiry') ? !toDate(value) : isEmpty(value);
  return (
    isMissing && isMandatory(setup, name) && asked(account, isParty) && (exceptions[name]?.(account, setup) ?? true)
  );
}

/** What each product needs in this business: what is said when it is missing, and where the product keeps it. */
export function neededInProducts({
  Company,
  PMSetup,
}: {
  Company: Data;
  PMSetup: Data;
}): [message: string, path: string][] {
  const isTaxed = isOn(Company.EnableGST) && isOn(Company.EnableGeneralTaxation);
  const fields: [message: string, path: string, isNeeded?: boolean][] = [
    ['Name is required.', 'ProductDTO.ProductName'],
    ['Print Name is required.', 'ProductDTO.PrintName'],
    ['Product Code is required.', 'ProductDTO.AliasName', isOn(PMSetup.ProductCodeMandatory)],
    ['Group Name is required. A new name makes a group.', 'ProductDTO.GroupName'],
    ['Product Category is required.', 'ProductDTO.CategoryName', isOn(PMSetup.ProductCategoryMandatory)],
    ['Product Brand is required.', 'ProductDTO.BrandName', isOn(PMSetup.ProductBrandMandatory)],
    ['Unit is required.', 'ProductDTO.UnitID'],
    ['HSNCode is required.', 'ProductDTO.HSNCode', isTaxed],
    ['GST Class is required.', 'ProductDTO.GSTClassID', isTaxed],
    ['MRP is required.', 'PULDTO.MRP', isOn(PMSetup.ProductMRPMandatory)],
  ];
  return fields.filter(([, , isNeeded = true]) => isNeeded).map(([message, path]) => [message, path]);
}
