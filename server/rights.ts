import { idOf, type Screen } from '../src/app/core/constants/screens.ts';
import { ScreenPermission } from '../src/app/core/records/screens.ts';
import type { Data } from '../src/app/kit/data.ts';
import { type Context, Refusal } from './context.ts';
import { accountScreens } from './masters/groups.ts';

/*
 * What the caller may do. Every operation asks here: a right belongs to a screen, and whatever can be opened on one of
 * several screens needs the right on one of them. The client asks early to hide commands; what counts is decided here.
 */

export type Right = keyof ScreenPermission & `Can${string}`;

/** The screens of account holders, who meet no account but their own there. They can order. */
const holderScreens: readonly Screen[] = ['SalesOrder', 'PendingSalesOrder', 'Ledger', 'VendorStockAndSales'];

/** Everything that the caller may do on a screen. */
export function permissionOf({ store, caller, isAdmin }: Context, screenID: number): ScreenPermission {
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
  const role = store.get('Role', store.get('User', caller.id)?.RoleID);
  const granted = (role?.Screens as Data[] | undefined)?.find((screen) => screen.ScreenID === screenID);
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

/** The companies and locations in which the caller may work: all, unless the user's record names some. */
export function workplaces(context: Context, kind: 'Company' | 'Location'): Data[] {
  const { store, caller, isAdmin } = context;
  const user = caller.kind === 'User' ? store.get('User', caller.id) : undefined;
  const ids = String(user?.[{ Company: 'UserCompanies', Location: 'UserLocations' }[kind]] ?? '');
  const chosen = ids && !isAdmin ? ids.split(',').map(Number) : undefined;
  return store.list(kind).filter((record) => !record.IsInactive && (!chosen || chosen.includes(record[`${kind}ID`])));
}

/** Refuses to work for a company or at a location that the caller's record does not name. */
export function demandPlace(context: Context): void {
  const { CompanyID, LocationID } = context.place;
  const mayWork =
    (!CompanyID || workplaces(context, 'Company').some((one) => one.CompanyID === CompanyID)) &&
    (!LocationID || workplaces(context, 'Location').some((one) => one.LocationID === LocationID));
  if (!mayWork) throw new Refusal('You do not work for this company at this location.');
}
