import { stateCode } from '../../../src/app/core/constants/states.ts';
import { cleanGstNumber } from '../../../src/app/core/gst-number.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import type { Place } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { dayText, firstDayOf, lastDayOf, today, yearOf } from '../../basics/time.ts';
import { accountGroups, groupsBelow } from '../business/groups.ts';
import { chargesCess } from '../business/gst.ts';
import { ledgers } from '../business/program-ledgers.ts';
import { isJeweller, setup } from '../business/settings.ts';
import { usualWarehouse } from '../goods/warehouses.ts';
import { registeredOn } from './gst-number-of-place.ts';

/** The id under which a company works at a location; 0 where it does not. */
export const locationCompanyOf = (store: Store, { CompanyID, LocationID }: Omit<Place, 'year'>): number =>
  store.list('LocationCompany').find((pair) => pair.CompanyID === CompanyID && pair.LocationID === LocationID)
    ?.LocationCompanyID ?? 0;

/** Where customers deal with the business, who choose no place: the oldest company and location that are open. */
export function firstPlace(store: Store): Omit<Place, 'year'> {
  const [CompanyID, LocationID] = (['Company', 'Location'] as const).map((kind) =>
    Math.min(...store.list(kind).flatMap((record): number[] => (record.IsInactive ? [] : [record[`${kind}ID`]]))),
  );
  return { CompanyID, LocationID };
}

/** What a company and a location say of the company there. */
export function detailsFrom(store: Store, place: Omit<Place, 'year'>): Data {
  const { CompanyName, Email } = store.get('Company', place.CompanyID) ?? {};
  const { Street: Address1, Area, City, PostalCode, State, Country } = store.get('Location', place.LocationID) ?? {};
  return { PrintName: CompanyName, EMail: Email, Address1, Area, City, PostalCode, State, Country };
}

/** Every company at every location. With several companies, a location alone does not tell them apart. */
export function namedPlaces(store: Store): Data[] {
  const companies = store.names('Company');
  return store.list('LocationCompany').map((pair) => ({
    ...pair,
    LocationsCompanies:
      companies.size > 1
        ? `${companies.get(pair.CompanyID)}, ${pair.LocationCompanyName}`
        : String(pair.LocationCompanyName),
  }));
}

/**
 * What a company is called at a location, where it is found there, and what stands on its papers. As long as nobody has
 * told that of the two together, it follows from each of them. State and GST number are those of a day.
 */
export function companyAt(store: Store, place: Omit<Place, 'year'>, day = today()): Data {
  const own = store.get('LocationCompany', locationCompanyOf(store, place)) ?? {};
  const told = Object.entries(own).filter(([, value]) => value !== '' && value !== null);
  const details: Data = { ...detailsFrom(store, place), ...Object.fromEntries(told) };
  const { GSTNo, State } = registeredOn(own, day);
  const state = State || details.State;
  return { ...details, State: state, GSTNo: GSTNo || numberInState(store, place.CompanyID, state, day) };
}

/**
 * GST knows a company by one number in each state. A place without one of its own files under that of the company, or of
 * another place, in the same state. Where nobody has told the state, the first number decides about it.
 */
function numberInState(store: Store, companyID: number, state: unknown, day: string): string {
  const places = store
    .list('LocationCompany')
    .filter(({ CompanyID }) => CompanyID === companyID)
    .sort((one, other) => one.LocationCompanyID - other.LocationCompanyID)
    .map((pair) => registeredOn(pair, day));
  return (
    [store.get('Company', companyID), ...places]
      .map((known) => cleanGstNumber(known?.GSTNo))
      .find((number) => number && number.startsWith(stateCode(state))) ?? ''
  );
}

/** The first day of a company's books. What they begin with is there the day before. */
export const booksBegin = (store: Store, companyID: unknown): string =>
  firstDayOf(store.get('Company', companyID)?.FirstYear ?? yearOf(today()));

/** The currencies in which vouchers and price lists can be written. */
export const currenciesInUse = (store: Store): Data[] =>
  store.list('Currency').filter((currency) => !currency.IsInactive);

/** The record that the client keeps of the company, location and year it works in. */
export function companyVariables(store: Store, { CompanyID, LocationID, year }: Place): Data {
  const { Screens: _, ...company } = store.get('Company', CompanyID) ?? {};
  const location = store.get('Location', LocationID) ?? {};
  const { State, Country, GSTNo } = companyAt(store, { CompanyID, LocationID });
  const [first, last] = [firstDayOf(year), lastDayOf(year)];
  return {
    ...setup(store).Company,
    ...setup(store).Ledgers,
    ...company,
    LocationID,
    LocationName: location.LocationName,
    LocationCompanyID: locationCompanyOf(store, { CompanyID, LocationID }),
    EnableTax3: chargesCess(store),
    IsJewel: isJeweller(store),
    ExpensesGroupIDs: [...groupsBelow(store, accountGroups.expenses)].join(),
    EnableMultiCurrency: currenciesInUse(store).length > 1,
    IsHeadOffice: !!location.IsHeadOffice,
    State,
    Country,
    GSTNo,
    CompanyCount: store.list('Company').length,
    LocationCount: store.list('Location').length,
    IsRunningYear: year === yearOf(today()),
    FinYear: `${year}-${String(year + 1).slice(2)}`,
    DefaultWarehouseID: usualWarehouse(store, LocationID),
    HavingBatchProducts: store.has('Batch'),
    ProfitLossAccountID: ledgers.broughtForward,
    BeginDate: dayText(booksBegin(store, CompanyID)),
    YearFrom: dayText(first),
    YearTo: dayText(last),
    ReportFromDate: dayText(first),
    ReportToDate: dayText(year === yearOf(today()) ? today() : last),
  };
}

const days = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'];

/** The hours of a week at a location; until somebody has set them, a day goes from nine to six. */
export const businessHours = (store: Store, LocationID: number): Data[] =>
  store.get('Location', LocationID)?.Hours ??
  days.map((DayName) => ({ LocationID, DayName, StartTime: '09:00', EndTime: '18:00' }));
