import { idOf, type Screen } from '../../../src/app/core/constants/screens.ts';
import { kindOf, voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import { ScreenPermission } from '../../../src/app/core/records/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { ids } from '../../basics/values.ts';
import { accountScreens } from './groups.ts';
import { ownAccounts, roleOf, scopeOf } from './roles.ts';
import { defaultLedgers } from './settings.ts';

/*
 * What the caller may do. Every operation asks here: a right belongs to a screen, and whatever can be opened on one of
 * several screens needs the right on one of them. The client asks early to hide commands; what counts is decided here.
 */

export type Right = keyof ScreenPermission & `Can${string}`;

/** The screens of account holders, who meet no account but their own there. They can order. */
const holderScreens: readonly Screen[] = ['SalesOrder', 'PendingSalesOrder', 'Ledger', 'VendorStockAndSales'];

/** Everything that the caller may do on a screen. */
export function permissionOf(context: Context, screenID: number): ScreenPermission {
  const { store, caller, isAdmin } = context;
  const rights = ScreenPermission();
  const all = (value: boolean) => Object.fromEntries(Object.keys(rights).map((right) => [right, value]));
  if (isAdmin) return { ...rights, ...all(true) };
  if (caller.kind === 'Account' && screenID === idOf('ContractMaster')) {
    // A customer sees his contract, and makes it while there is none.
    const isCustomer = accountScreens(store, store.get('Account', caller.id)?.GroupID)[0] === 'Customer';
    const has = store.list('Contract').some((contract) => contract.AccountID === caller.id);
    return { ...rights, CanView: isCustomer, CanAdd: isCustomer && !has };
  }
  if (caller.kind === 'Account') {
    const open = holderScreens.some((name) => idOf(name) === screenID);
    return { ...rights, CanAdd: screenID === idOf('SalesOrder'), CanView: open, CanPrint: open, CanExport: open };
  }
  const granted = (roleOf(context)?.Screens as Data[] | undefined)?.find((screen) => screen.ScreenID === screenID);
  return { ...rights, ...granted };
}

/** Whether the caller has a right on one of the screens. What no screen opens is for administrators alone. */
export const may = (context: Context, right: Right, ...screens: readonly Screen[]): boolean =>
  context.isAdmin || screens.some((screen) => permissionOf(context, idOf(screen))[right]);

/** Refuses unless the caller has the right on one of the screens. */
export function demand(context: Context, right: Right, ...screens: readonly Screen[]): void {
  if (!may(context, right, ...screens)) throw new Refusal('Permission denied.');
}

/** Refuses the holders of accounts: lists and masters are for staff. */
export function demandStaff({ caller }: Context): void {
  if (caller.kind !== 'User') throw new Refusal('Permission denied.');
}

/** The companies or locations that the record of a user names; undefined for who works at all of them. */
export function placesNamed(user: Data | undefined, kind: 'Company' | 'Location'): number[] | undefined {
  const named = ids(user?.[{ Company: 'UserCompanies', Location: 'UserLocations' }[kind]]);
  return named.length ? named : undefined;
}

/** The companies or locations to which the caller is bound. */
const boundTo = ({ store, caller, isAdmin }: Context, kind: 'Company' | 'Location'): number[] | undefined =>
  isAdmin || caller.kind === 'Account' ? undefined : placesNamed(store.get('User', caller.id), kind);

/** The companies and locations in which the caller may work: all, unless the user's record names some. */
export function workplaces(context: Context, kind: 'Company' | 'Location'): Data[] {
  const chosen = boundTo(context, kind);
  return context.store
    .list(kind)
    .filter((record) => !record.IsInactive && (!chosen || chosen.includes(record[`${kind}ID`])));
}

/**
 * The names of the locations of which a report tells the caller: those that he has chosen, as far as he works there, or else all of his
 * own. Nothing where it leaves none out. Whoever chose only places where he does not work reads which, since he finds nothing.
 */
export function locationsTold(context: Context, { LocationIDs, SelectedLocationNames }: Data): string {
  const [own, chosen] = [boundTo(context, 'Location'), ids(LocationIDs)];
  if (!own) return chosen.length ? SelectedLocationNames : '';
  const all = context.store.list('Location');
  const told = all.filter(
    ({ LocationID }) => own.includes(LocationID) && (!chosen.length || chosen.includes(LocationID)),
  );
  if (!told.length) return SelectedLocationNames;
  return told.length < all.length ? told.map(({ LocationName }) => LocationName).join(', ') : '';
}

/** The condition that keeps a query to the vouchers of the caller's own locations, if he is bound to some. */
export const atOwnLocations = (context: Context, column = 'LocationID'): string => {
  const chosen = boundTo(context, 'Location');
  return chosen ? `${column} IN (${chosen.join(', ')})` : 'true';
};

/** The condition that a voucher was entered by the caller himself. */
export const isOwnEntry = ({ caller }: Context): string =>
  `EXISTS (SELECT 1 FROM actions WHERE actions.VouID = vouchers.VouID AND Action = 'Saved' AND UserID = ${caller.id})`;

/**
 * The condition that keeps a query to vouchers about accounts of the caller's role, if it names some, and to those about no
 * account, such as a transfer of goods. A bill for "Cash" is known to whoever wrote it.
 */
function aboutOwnAccounts(context: Context): string {
  const accounts = ownAccounts(context);
  if (!accounts) return 'true';
  const own = `IN (${[...accounts].join(', ')})`;
  const posted = 'EXISTS (SELECT 1 FROM postings WHERE postings.VouID = vouchers.VouID';
  return `(vouchers.AccountID ${own} OR ${posted} AND postings.AccountID ${own})
    OR vouchers.AccountID = 0 AND NOT ${posted}) OR vouchers.AccountID = ${defaultLedgers(context.store).Cash} AND ${isOwnEntry(context)})`;
}

/** The condition that keeps a query to the vouchers that the caller may know: "true" for whoever knows all. */
export const ownVouchers = (context: Context): string =>
  [atOwnLocations(context), aboutOwnAccounts(context)].filter((condition) => condition !== 'true').join(' AND ') ||
  'true';

/** Refuses to tell or change anything of an account that the caller's role leaves out. Not even its name is for him. */
export function demandAccount(context: Context, AccountID: unknown): void {
  const account = context.store.get('Account', AccountID);
  if (account && !scopeOf(context).account(account)) throw new Refusal('Your role does not work with this account.');
}

export const isBoundElsewhere = (context: Context, LocationID: unknown): boolean =>
  boundTo(context, 'Location')?.includes(Number(LocationID)) === false;

const documents = Object.values(voucherKinds).filter(({ internal }) => !internal);

/** The screens on which people buy and sell goods. */
export const trading: readonly Screen[] = documents
  .filter(({ rows }) => rows === 'items')
  .flatMap(({ screens }) => screens);

const accounting = documents.filter(({ rows }) => rows !== 'items').flatMap(({ screens }) => screens);

/**
 * Whether the caller may know what stands on an account and which of its bills are open. Whoever writes vouchers sees it of
 * customers and vendors, and of the other ledgers whoever enters money or reads the ledger.
 */
export function seesBalance(context: Context, account: Data | undefined): boolean {
  if (context.caller.kind === 'Account') return account?.AccountID === context.caller.id;
  if (account && !scopeOf(context).account(account)) return false;
  const isParty = accountScreens(context.store, account?.GroupID)[0] !== 'OtherAccounts';
  const screens = [...accounting, 'Ledger' as const, ...(isParty ? trading : [])];
  return may(context, 'CanView', ...screens) || may(context, 'CanAdd', ...screens);
}

/**
 * Whether the caller may know where a party lives, how it is reached and on what terms it buys: whoever knows its balance does,
 * and whoever sees its record.
 */
export function seesParty(context: Context, account: Data | undefined): boolean {
  if (account && !scopeOf(context).account(account)) return false;
  return seesBalance(context, account) || may(context, 'CanView', ...accountScreens(context.store, account?.GroupID));
}

/** Refuses whoever can open none of these screens: he may neither see nor add anything there. */
export function demandScreen(context: Context, ...screens: readonly Screen[]): void {
  if (!may(context, 'CanView', ...screens)) demand(context, 'CanAdd', ...screens);
}

/** Refuses to tell anything about a voucher of a foreign kind. Prices, costs and terms follow from the series that it names. */
export function demandSeries(context: Context, voucher: Data | null | undefined): void {
  for (const id of new Set([voucher?.VT?.VoucherTypeID, voucher?.TDTO?.VoucherTypeID])) {
    const screens = kindOf(context.store.get('VoucherType', id))?.screens;
    if (screens) demandScreen(context, ...screens);
  }
}

/** Refuses to work for a company or at a location that the caller's record does not name. */
export function demandPlace(context: Context): void {
  const { CompanyID, LocationID } = context.place;
  const company = context.store.get('Company', CompanyID);
  const location = context.store.get('Location', LocationID);
  // Whoever is in the middle of his work there reads why he can't go on.
  const closed = company?.IsInactive ? company.CompanyName : location?.IsInactive ? location.LocationName : undefined;
  if (closed) throw new Refusal(`"${closed}" is closed. To go on, sign out and choose another place.`);
  const mayWork =
    (!CompanyID || workplaces(context, 'Company').some((one) => one.CompanyID === CompanyID)) &&
    (!LocationID || workplaces(context, 'Location').some((one) => one.LocationID === LocationID));
  if (!mayWork) throw new Refusal('You do not work for this company at this location.');
}
