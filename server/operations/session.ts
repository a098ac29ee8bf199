import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { ScreenPermission } from '../../src/app/core/records/screens.ts';
import { companyVariables } from '../company.ts';
import { type Context, type Handler, Refusal } from '../context.ts';
import { endSession } from '../secrets.ts';

/** The companies and locations in which the caller may work: all, unless the user's record names some. */
const allowed = (context: Context, kind: 'Company' | 'Location', field: string): Data[] => {
  const user = context.caller.kind === 'User' ? context.store.get('User', context.caller.id) : undefined;
  const ids = String(user?.[field] ?? '');
  const chosen = ids && !context.isAdmin ? ids.split(',').map(Number) : undefined;
  return context.store
    .list(kind)
    .filter((record) => !record.IsInactive && (!chosen || chosen.includes(record[`${kind}ID`])));
};

/** Refuses to work for a company or at a location that the caller's record does not name. */
export function demandPlace(context: Context): void {
  const { CompanyID, LocationID } = context.place;
  const mayWork =
    (!CompanyID || allowed(context, 'Company', 'UserCompanies').some((one) => one.CompanyID === CompanyID)) &&
    (!LocationID || allowed(context, 'Location', 'UserLocations').some((one) => one.LocationID === LocationID));
  if (!mayWork) throw new Refusal('You do not work for this company at this location.');
}

const pick = (record: Data, ...fields: string[]) => Object.fromEntries(fields.map((field) => [field, record[field]]));

/** The screens of account holders, who meet no account but their own there. They can order, and nothing more. */
const holderScreens: readonly Screen[] = ['SalesOrder', 'PendingSalesOrder', 'Ledger', 'VendorStockAndSales'];

/** What a person may do on a screen. */
export function permissionOf({ store, caller, isAdmin }: Context, screenID: number): ScreenPermission {
  const rights = ScreenPermission();
  const all = (value: boolean) => Object.fromEntries(Object.keys(rights).map((right) => [right, value]));
  if (isAdmin) return { ...rights, ...all(true) };
  if (caller.kind === 'Account') {
    const open = holderScreens.some((name) => idOf(name) === screenID);
    return { ...rights, CanAdd: screenID === idOf('SalesOrder'), CanView: open, CanPrint: open, CanExport: open };
  }
  const role = store.get('Role', store.get('User', caller.id)?.RoleID);
  const granted = (role?.Screens as Data[] | undefined)?.find((screen) => screen.ScreenID === screenID);
  return { ...rights, ...granted };
}

export const sessionOperations: Record<string, Handler> = {
  LogoutUser: ({ UserSessionID }, { database }) => {
    endSession(database, UserSessionID);
    return '';
  },

  GetUserVariable: (_, { store, caller }) => store.get('User', caller.id) ?? {},

  GetRoleScreenDetails: (_, { store, caller }) => {
    const role = store.get('Role', store.get('User', caller.id)?.RoleID);
    const screens = (role?.Screens ?? []) as Data[];
    return screens.filter(({ CanView, CanAdd }) => CanView || CanAdd).map(({ ScreenID }) => ScreenID);
  },

  GetRoleScreenSettings: ({ ScreenID }, context) => permissionOf(context, ScreenID),

  GetCompanyList: (_, context) =>
    allowed(context, 'Company', 'UserCompanies').map((company) => pick(company, 'CompanyID', 'CompanyName')),

  GetLocationList: (_, context) =>
    allowed(context, 'Location', 'UserLocations').map((location) => pick(location, 'LocationID', 'LocationName')),

  /** Account holders choose no company: they deal with the first. */
  GetCompanyVariable: (_, context) => {
    demandPlace(context);
    const { store, place } = context;
    if (place.CompanyID) return companyVariables(store, place);
    const [first] = store.list('LocationCompany').sort((a, b) => a.LocationCompanyID - b.LocationCompanyID);
    return companyVariables(store, { ...place, CompanyID: first.CompanyID, LocationID: first.LocationID });
  },
  GetOtherCompanyVariable: (_, context) => {
    demandPlace(context);
    return companyVariables(context.store, context.place);
  },
  GetProductSetupVariable: (_, { store }) => store.get('Setting', 1)?.PMSetup ?? {},
  GetAccountSetupVariable: (_, { store }) => store.get('Setting', 1)?.AMSetup ?? {},

  GoPreviousYear: (_, context) => inYear(context, -1),
  GoNextYear: (_, context) => inYear(context, 1),
};

/** The company in the year before or after; outside its books there is none. */
function inYear({ store, place }: Context, step: number): Data {
  const year = place.year + step;
  const { FirstYear, LastYear } = store.get('Company', place.CompanyID) ?? {};
  if (year < FirstYear) return { Message: 'No previous year' };
  if (year > LastYear) return { Message: 'No next year' };
  return companyVariables(store, { ...place, year });
}
