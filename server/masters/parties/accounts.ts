import type { DatabaseSync } from 'node:sqlite';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import { isIndia, stateCode, stateName, stateProblem } from '../../../src/app/core/constants/states.ts';
import { AccountTypes } from '../../../src/app/core/constants/vocabulary.ts';
import { cleanGstNumber } from '../../../src/app/core/gst-number.ts';
import { lacks, mandatoryFields } from '../../../src/app/core/mandatory-fields.ts';
import { partyTerms } from '../../../src/app/core/party-terms.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { prepared, transaction } from '../../basics/database.ts';
import type { Store } from '../../basics/store.ts';
import { ids, number } from '../../basics/values.ts';
import { endAccess, hasPassword, setPassword } from '../../people/secrets.ts';
import { endSessions } from '../../people/sessions.ts';
import { accountGroups, accountScreens, groupsWithRoots, lineOf, refuseOtherSide } from '../business/groups.ts';
import { keep } from '../business/keeping.ts';
import { choicesOf, learn } from '../business/lookups.ts';
import { moneyGroups } from '../business/program-ledgers.ts';
import { demand } from '../business/rights.ts';
import { mayChangeRates } from '../business/roles.ts';
import { setup } from '../business/settings.ts';

/** The cash and bank accounts as lists offer them. Some lists show the alias, which few of these accounts have. */
export const moneyAccounts = (store: Store): Data[] =>
  choicesOf(store, 'Account', 'AliasName GroupID', store.accountsIn(moneyGroups)).map((account) => ({
    ...account,
    AliasName: account.AliasName || account.AccountName,
  }));

/** Who looks after each account, by name; "" where nobody does. */
export function sellersOfAccounts(store: Store): ReadonlyMap<number, string> {
  const users = store.names('User');
  return new Map(
    store.list('Account').map(({ AccountID, SalesPersonUserID }) => [AccountID, users.get(SalesPersonUserID) ?? '']),
  );
}

/** What an account has several of: the list in its record, and the id of an entry. */
export const entryKinds = {
  Address: { list: 'Addresses', id: 'AccountAddressID', reply: 'ExistingAddresses' },
  Contact: { list: 'Contacts', id: 'AccountContactID', reply: 'ExistingContacts' },
  Bank: { list: 'Banks', id: 'AccountBankID', reply: 'ExistingBanks' },
} as const;
export type EntryKind = keyof typeof entryKinds;

/**
 * The groups in which a screen files its accounts; the common screen has them all. The first one is preset: most new ledgers are
 * expenses, and one that became a bank account unnoticed would be missing in the profit.
 */
export function groupsFor({ store }: Context, screenID: unknown): Data[] {
  const screens = {
    [idOf('Customer')]: 'Customer',
    [idOf('Vendor')]: 'Vendor',
    [idOf('OtherAccounts')]: 'OtherAccounts',
  };
  const wanted = screens[Number(screenID)];
  const usual =
    { Customer: accountGroups.customers, Vendor: accountGroups.vendors }[wanted] ?? accountGroups.otherExpenses;
  return groupsWithRoots(store)
    .filter(({ GroupID, ParentGroupID }) => ParentGroupID && (!wanted || accountScreens(store, GroupID)[0] === wanted))
    .sort((one, other) => Number(other.GroupID === usual) - Number(one.GroupID === usual));
}

/** The entries in the order in which others use them: the primary one first, and never two of them. */
function ordered(entries: readonly Data[], primary = entries.find((entry) => entry.IsPrimary) ?? entries[0]): Data[] {
  const rest = entries.filter((entry) => entry !== primary).map((entry) => ({ ...entry, IsPrimary: false }));
  return primary ? [{ ...primary, IsPrimary: true }, ...rest] : [];
}

/** An address as it is stored: a state of India bears the name that all others know it by. */
export function located(address: Data): Data {
  const problem = stateProblem(address);
  if (problem) throw new Refusal(problem);
  const name = isIndia(address.Country) && stateName(stateCode(address.State));
  return name ? { ...address, State: name } : address;
}

/**
 * A number for one more entry of an account. Vouchers go on naming an address that was deleted: had the next one its number, goods would
 * go where nobody ordered them.
 */
export function newEntryID(
  database: DatabaseSync,
  { AccountID }: Data,
  kind: EntryKind,
  entries: readonly Data[],
): number {
  const last = prepared(
    database,
    `SELECT max(coalesce(data ->> '$.BMDTO.BillingAddressID', 0), coalesce(data ->> '$.BMDTO.ShippingAddressID', 0)) AS id
     FROM vouchers WHERE AccountID = ? ORDER BY id DESC LIMIT 1`,
  );
  const named = kind === 'Address' && number(AccountID) ? number(last.get(AccountID)?.id) : 0;
  return Math.max(named, ...entries.map((entry) => number(entry[entryKinds[kind].id]))) + 1;
}

/** An account with one more entry, or with one changed. */
function withEntry(database: DatabaseSync, account: Data, kind: EntryKind, entry: Data): Data {
  const { list, id } = entryKinds[kind];
  const before: Data[] = account[list] ?? [];
  const stored = { ...entry, [id]: Number(entry[id]) || newEntryID(database, account, kind, before) };
  const known = before.some((other) => other[id] === stored[id]);
  const entries = known ? before.map((other) => (other[id] === stored[id] ? stored : other)) : [...before, stored];
  return { ...account, [list]: ordered(entries, entry.IsPrimary ? stored : undefined) };
}

export function withoutEntry(account: Data, kind: EntryKind, entryID: unknown): Data {
  const { list, id } = entryKinds[kind];
  return { ...account, [list]: ordered((account[list] ?? []).filter((entry: Data) => entry[id] !== Number(entryID))) };
}

/** Whether somebody typed anything into an entry. */
const isFilled = (entry: Data = {}): boolean =>
  Object.entries(entry).some(([field, value]) => field !== 'AddressType' && value && value !== true);

/** The account as a request tells it, in the form in which it is stored. */
function told(before: Data, { AMDTO, ADDTO = {}, ...body }: Data): Data {
  const { AccountPassword: _, AccountUserName = '', ...Detail } = ADDTO;
  if (Detail.GSTNo) Detail.GSTNo = cleanGstNumber(Detail.GSTNo);
  const { Addresses, Contacts, Banks } = before;
  return {
    ...AMDTO,
    Detail,
    Addresses,
    Contacts,
    Banks,
    Login: String(AccountUserName ?? '').trim(),
    Subgroups: ids(body.SelectedSubGroupIDs).map((SubgroupID) => ({ SubgroupID })),
    LocationCompanyIDs: ids(body.SelectedLocationCompanyIDs),
  };
}

/** Refuses what the business does not want without some field, or not from here. */
function refuseLacking({ store, place }: Context, body: Data, before: Data = {}): void {
  const { AMDTO, ADDTO = {}, AADTO = {}, ABDTO = {}, SaveAll, SelectedSubGroupIDs } = body;
  if (!SaveAll) return;
  const settings = setup(store);
  const isParty = accountScreens(store, AMDTO.GroupID)[0] !== 'OtherAccounts';
  const account = {
    AccountDTO: AMDTO,
    DetailDTO: ADDTO,
    AddressDTO: AADTO,
    BankDTO: ABDTO,
    ExistingAddresses: before.Addresses ?? [],
    ExistingBanks: before.Banks ?? [],
    SelectedSubGroups: ids(SelectedSubGroupIDs),
  };
  const missing = mandatoryFields.find((field) => lacks(account, field, isParty, settings));
  if (missing) throw new Refusal(missing.message);
  const isElsewhere = !isOn(store.get('Location', place.LocationID)?.IsHeadOffice);
  const hasCredit = isParty && AMDTO.AccountType === AccountTypes.GENERAL;
  if (hasCredit && isElsewhere && isOn(settings.Company.BlockCreditCustomersCreationAtLocations))
    throw new Refusal('Credit Customers / Vendors Can Be Added/Edited Only At HO');
}

/** Whoever sells at the rates of the business gives nobody terms of his own either. */
function refuseTerms(context: Context, account: Data, before?: Data): void {
  if (mayChangeRates(context)) return;
  const told = (record?: Data) => [
    ...partyTerms.AccountDTO.map((field) => record?.[field] || 0),
    ...partyTerms.DetailDTO.map((field) => number(record?.Detail?.[field])),
  ];
  const old = told(before);
  if (told(account).some((term, index) => term !== old[index]))
    throw new Refusal('You cannot change the discounts, prices and credit of a customer or vendor.');
}

/**
 * Takes over the password of the form: an empty one keeps the old, a new one signs the holder out everywhere. Without a name
 * he comes in no more.
 */
function changeAccess({ database }: Context, { AccountID, Login }: Data, password: unknown): void {
  if (!Login) endAccess(database, 'Account', AccountID);
  else if (password) {
    setPassword(database, 'Account', AccountID, String(password));
    endSessions(database, 'Account', AccountID);
  } else if (!hasPassword(database, 'Account', AccountID)) throw new Refusal(`Enter a password for "${Login}".`);
}

/** Stores an account with the entries that were filled in, or one entry alone. Answers the account. */
export function saveAccount(context: Context, body: Data): Data {
  const { store, database } = context;
  const { AMDTO, ADDTO, ACDTO = {}, ABDTO = {}, SaveAll } = body;
  const AADTO = SaveAll || body.SaveAddress ? located(body.AADTO ?? {}) : {};
  const before = store.get('Account', AMDTO?.AccountID);
  const entries: [EntryKind, Data, unknown][] = [
    ['Address', AADTO, body.SaveAddress],
    ['Contact', ACDTO, body.SaveContact],
    ['Bank', ABDTO, body.SaveBank],
  ];
  if (!before && !SaveAll) throw new Refusal('Save the account first.');
  // After "Save & New" the next address is empty. If it was stored like that, bills would offer it, and later saves ask for its state.
  if (!SaveAll && !entries.some(([, entry, alone]) => alone && isFilled(entry)))
    throw new Refusal('Nothing is entered here yet.');
  if (before) demand(context, 'CanEdit', ...accountScreens(store, before.GroupID));
  const account = entries
    .filter(([, entry, alone]) => (SaveAll ? isFilled(entry) : alone))
    .reduce(
      (result, [kind, entry]) => withEntry(database, result, kind, entry),
      SaveAll ? told(before ?? {}, body) : before!,
    );
  if (!lineOf(store, account.GroupID).length) throw new Refusal('Group is required.');
  if (before?.IsFixed) refuseOtherSide(store, before.AccountName, before.GroupID, account.GroupID);
  refuseLacking(context, { ...body, AADTO }, before);
  refuseTerms(context, account, before);

  return transaction(database, () => {
    const { Revision } = AMDTO;
    const kept = keep(context, 'Account', { ...account, Revision }, accountScreens(store, account.GroupID));
    if (SaveAll) changeAccess(context, kept, ADDTO?.AccountPassword);
    const { Street, Area, City, PostalCode, State, Country, Zone } = AADTO;
    const { Referral, Grade, Industry } = ADDTO ?? {};
    learn(store, { Street, Area, City, PostalCode, State, Country, Zone, Referral, Grade, Industry });
    learn(store, { Designation: ACDTO.Designation, Nationality: ACDTO.Nationality });
    return kept;
  });
}

/** An account in the parts that its screen shows. Passwords are never among them. */
export function accountParts(account: Data): Data {
  const {
    Detail,
    Addresses,
    Contacts,
    Banks,
    Subgroups = [],
    LocationCompanyIDs = [],
    Login = '',
    ...AMTable
  } = account;
  return {
    AMTable,
    DetailsDTO: { ...Detail, AccountUserName: Login, AccountPassword: '' },
    SelectedSubgroupIDs: Subgroups.map((entry: Data) => entry.SubgroupID),
    SelectedLocationCompanyIDs: LocationCompanyIDs,
    ExistingAddresses: Addresses ?? [],
    ExistingContacts: Contacts ?? [],
    ExistingBanks: Banks ?? [],
    ExistingBankLocations: [],
  };
}
