import { contractRules } from '../../../src/app/core/constants/contracts.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { askFirst, type Context, Refusal } from '../../basics/context.ts';
import { transaction } from '../../basics/database.ts';
import { refuseLongTexts } from '../../basics/long-texts.ts';
import type { Store } from '../../basics/store.ts';
import { thisMoment } from '../../basics/time.ts';
import { number, only } from '../../basics/values.ts';
import { drop, refuseOvertaken } from '../business/keeping.ts';
import { learn } from '../business/lookups.ts';
import { demand, demandAccount } from '../business/rights.ts';
import { mainAddress } from './addresses.ts';
import { chargesOf, isDue, saveCharges, textOfCharge } from './contract-charges.ts';

/** What everybody sees of a contract who may see it at all, the customer too. */
const open = `
  ContractName SubDomain CreatedDateTime Remarks SolutionType BillingCycle BusinessDomain BusinessVertical
  CloudDoNotSendFailureAlerts CloudDisableBackup CloudDisableRestore
`;
/** Who looks after the customer, and other contracts, are named to staff. */
const forStaff = 'SalesPersonUserID ParentContractID CloudParentContractID';
/** How the customer's installation is reached and billed. Passwords are never kept. */
const internal = `
  CashBankAccountID DBUserName PublicIP Port RemotePort IsInActive SpecialSettings SMSRoute SMSUserName SenderIDs
  MaxSMSLimitPerDay
`;
const placeFields = `
  DoorNo Street StreetID Address1 Address2 Address3 Address4 Area AreaID City CityID PostalCode PostalCodeID Country CountryID
  State StateID
`;
const addressFields = `
  AddressType LocationName ${placeFields} ContactPerson MobileNo PhoneNo FaxNo EMail Website
`;
const detailFields = 'PANNo GSTNo';

const fieldsFor = ({ caller, isAdmin }: Context): string =>
  [open, caller.kind === 'User' ? forStaff : '', isAdmin ? internal : ''].join(' ');

/** Each customer has one contract. */
export const contractOf = (store: Store, accountID: unknown): Data | undefined =>
  store.list('Contract').find((contract) => contract.AccountID === number(accountID));

export const customerCode = ({ ContractID }: Data): string => `C-${String(ContractID).padStart(4, '0')}`;

/** What a contract is called among others: no two customers have the same name. */
export function captionOf(store: Store, contract: Data | undefined): string {
  const { AccountName } = store.get('Account', contract?.AccountID) ?? {};
  return [AccountName, contract?.ContractName].filter(Boolean).join(' - ');
}

/** What somebody bills under a contract that has ended was forgotten there, or is meant. */
export function askAboutEnded(context: Context, contract: Data | undefined): void {
  if (isOn(contract?.IsInActive)) askFirst(context, `The contract of ${captionOf(context.store, contract)} has ended.`);
}

/** Nobody is reminded of the charges of a contract that ends: what is due by then, and has no invoice, is named once more. */
function askAboutUnbilled(context: Context, contract: Data): void {
  if (!isOn(contract.IsInActive)) return;
  const unbilled = chargesOf(context, contract.ContractID)
    .filter((charge) => charge.VoucherType !== 'Sale' && isDue(charge, { ...contract, IsInActive: false }))
    .map(textOfCharge);
  if (unbilled.length)
    askFirst(context, `This contract ends, and these charges were never billed:\n${unbilled.join('\n')}`);
}

/** Where the customer is reached about a contract: as his own record says, unless the contract says otherwise. */
export const addressOf = (store: Store, contract: Data | undefined): Data => ({
  ...only(addressFields, mainAddress(store.get('Account', contract?.AccountID))),
  ...contract?.AddressDTO,
});

/** A contract for whoever owes its charges. One who has given it up is reached as his own record says. */
export const contractWith = (contract: Data | undefined, AccountID: number): Data =>
  contract?.AccountID === AccountID ? contract : { AccountID };

const detailsOf = (store: Store, contract: Data | undefined): Data => ({
  ...only(detailFields, store.get('Account', contract?.AccountID)?.Detail),
  ...contract?.DetailDTO,
});

/**
 * What a contract says otherwise than the record of its customer, such as whom to ask for. All else follows that record. What the form
 * still shows of an `earlier` customer goes with him. A place of its own stays whole, or its street would stand in his next town.
 */
function saidOtherwise(told: Data, customer: Data, earlier?: Data): Data {
  const isAs = (other: Data, field: string) => String(told[field] ?? '') === String(other[field] ?? '');
  const isOwn = (field: string) => !isAs(customer, field) && !(earlier && isAs(earlier, field));
  // The id of a city means nothing without its name.
  const own = Object.fromEntries(Object.entries(told).filter(([field]) => isOwn(field.replace(/ID$/, ''))));
  const places = placeFields.trim().split(/\s+/);
  if (!places.some((field) => field in own)) return own;
  return { ...own, ...Object.fromEntries(places.map((field) => [field, told[field] ?? ''])) };
}

/** A contract as the caller may see it. */
export function contractFor(context: Context, contract: Data): Data {
  const { store, caller } = context;
  const { ContractID, AccountID, ParentContractID, CloudParentContractID, CloudLastBackupCompletionDateTime } =
    contract;
  const caption = (id: unknown) => captionOf(store, store.get('Contract', id));
  return {
    ...only(fieldsFor(context), contract),
    Revision: number(contract.Revision),
    ContractID,
    AccountID,
    AccountName: store.get('Account', AccountID)?.AccountName ?? '',
    CustomerCode: customerCode(contract),
    CloudLastBackupCompletionDateTime,
    AddressDTO: addressOf(store, contract),
    DetailDTO: detailsOf(store, contract),
    ...(caller.kind === 'User' && {
      ParentContract: caption(ParentContractID),
      CloudParentContract: caption(CloudParentContractID),
    }),
  };
}

/** A contract that is being begun for a customer: what is typed already, and his address. */
export const begunFor = (store: Store, typed: Data, AccountID: number): Data => ({
  ...typed,
  ContractID: 0,
  AccountID,
  AccountName: store.get('Account', AccountID)?.AccountName ?? '',
  AddressDTO: addressOf(store, { AccountID }),
  DetailDTO: detailsOf(store, { AccountID }),
});

/** The contracts above and below this one. */
export function relatedTo(store: Store, { ContractID, ParentContractID, CloudParentContractID }: Data): Data[] {
  const kindOf = (other: Data): string | undefined => {
    if (other.ContractID === ParentContractID) return 'Parent';
    if (other.ContractID === CloudParentContractID) return 'Cloud Parent';
    if (other.ParentContractID === ContractID) return 'Child';
    return other.CloudParentContractID === ContractID ? 'Cloud Child' : undefined;
  };
  return store.list('Contract').flatMap((other) => {
    const ReportType = kindOf(other);
    const { AccountName } = store.get('Account', other.AccountID) ?? {};
    const row = { ContractID: other.ContractID, CustomerCode: customerCode(other), AccountName, ReportType };
    return ReportType ? [{ ...row, ContractName: other.ContractName ?? '' }] : [];
  });
}

/** Why a customer can't have this sub-domain; empty when it is free. */
export function subDomainProblem(store: Store, wanted: unknown, own?: number): string {
  const name = String(wanted ?? '').toLowerCase();
  if (!/^[a-z\d]{1,10}$/.test(name)) return 'A sub-domain has 1 to 10 letters and digits.';
  const taken = store.list('Contract').some((contract) => contract.SubDomain === name && contract.ContractID !== own);
  return taken || ['www', 'signup', 'example', 'lvh'].includes(name) ? `The sub-domain "${name}" is taken.` : '';
}

function refuseLoop(store: Store, contract: Data, link: 'ParentContractID' | 'CloudParentContractID'): void {
  const above = new Set<unknown>();
  for (let id = number(contract[link]); id; id = number(store.get('Contract', id)?.[link])) {
    if (id === contract.ContractID) throw new Refusal('A contract cannot stand below itself.');
    if (above.has(id)) return;
    above.add(id);
  }
}

/**
 * Stores a contract as its screen tells it. What the caller was not shown stays as it was, and so do charges and books
 * that are not in the request. A customer may add his own contract, once.
 */
export function saveContract(context: Context, body: Data): void {
  const { store, database, caller, isAdmin } = context;
  const told: Data = body.ContractDTO ?? {};
  const before = number(told.ContractID) ? store.get('Contract', told.ContractID) : undefined;
  if (number(told.ContractID) && !before) throw new Refusal('This record does not exist any more.');
  demand(context, before ? 'CanEdit' : 'CanAdd', 'ContractMaster');

  const AccountID = caller.kind === 'Account' ? caller.id : number(told.AccountID);
  if (caller.kind === 'User') for (const id of [before?.AccountID, AccountID]) demandAccount(context, id);
  const earlier = before && before.AccountID !== AccountID ? before : undefined;
  const own = (partOf: typeof addressOf, changes: Data) =>
    saidOtherwise(
      { ...partOf(store, before ?? { AccountID }), ...changes },
      partOf(store, { AccountID }),
      earlier && partOf(store, earlier),
    );
  const contract: Data = {
    ...before,
    ...only(fieldsFor(context), told),
    AccountID,
    AddressDTO: own(addressOf, only(addressFields, told.AddressDTO)),
    DetailDTO: own(detailsOf, only(detailFields, told.DetailDTO)),
    SubDomain: String(told.SubDomain ?? '').toLowerCase(),
    CreatedDateTime: told.CreatedDateTime || before?.CreatedDateTime || thisMoment(),
    Books: isAdmin ? withBooks(before?.Books, body.ContractBookList) : before?.Books,
  };
  for (const part of [contract, contract.AddressDTO, contract.DetailDTO])
    if (caller.kind === 'Account') refuseLongTexts(part);
  const [missing] = contractRules.find(([, field]) => !contract[field]) ?? [];
  if (missing) throw new Refusal(missing);
  const account = store.get('Account', AccountID);
  if (!account) throw new Refusal('This account does not exist any more.');
  const { AccountName } = account;
  const other = contractOf(store, AccountID);
  if (other && other.ContractID !== before?.ContractID) throw new Refusal(`"${AccountName}" has a contract already.`);
  const problem = contract.SubDomain && subDomainProblem(store, contract.SubDomain, before?.ContractID);
  if (problem) throw new Refusal(problem);
  refuseLoop(store, contract, 'ParentContractID');
  refuseLoop(store, contract, 'CloudParentContractID');

  if (before) refuseOvertaken(AccountName, told.Revision, before, contract);
  transaction(database, () => {
    const kept = store.put('Contract', { ...contract, AccountName, Revision: number(before?.Revision) + 1 });
    if (!before) context.entered?.('Contract', kept.ContractID);
    if (isAdmin) saveCharges(context, kept, body.ContractRecurrenceList ?? [], body.ListOfDeletedIDs ?? []);
    if (!isOn(before?.IsInActive)) askAboutUnbilled(context, kept);
    const { Street, Area, City, PostalCode, Country, State } = addressOf(store, kept);
    if (caller.kind === 'User') learn(store, { Street, Area, City, PostalCode, Country, State });
  });
}

/** The books of a customer are made where they are hosted; here only some of their flags change. */
const withBooks = (books: readonly Data[] = [], told: readonly Data[] = []): Data[] =>
  books.map((book) => {
    const changed = told.find((row) => row.Changed && row.ContractBookID === book.ContractBookID);
    return { ...book, ...only('IsLocked IsPersonal DataAccessibleUpto', changed) };
  });

/** Takes a contract out with its charges, unless one of them is billed or others still need the contract. */
export function deleteContract(context: Context, id: unknown): void {
  const { store, database } = context;
  demand(context, 'CanDelete', 'ContractMaster');
  const ContractID = number(id);
  demandAccount(context, store.get('Contract', ContractID)?.AccountID);
  const charges = store.list('ContractRecurrence').filter((charge) => charge.ContractID === ContractID);
  transaction(database, () => {
    const all = charges.map((charge) => charge.ContractRecurrenceID);
    saveCharges(context, { ContractID }, [], all);
    drop(context, 'Contract', ContractID, ['ContractMaster']);
  });
}
