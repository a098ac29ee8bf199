import type { Data } from '../src/app/kit/data.ts';
import type { Place } from './context.ts';
import { chargesCess } from './masters/gst.ts';
import type { Store } from './store.ts';
import { dayText, today, yearOf } from './time.ts';

/** The id under which a company works at a location; 0 where it does not. */
export const locationCompanyOf = (store: Store, { CompanyID, LocationID }: Omit<Place, 'year'>): number =>
  store.list('LocationCompany').find((pair) => pair.CompanyID === CompanyID && pair.LocationID === LocationID)
    ?.LocationCompanyID ?? 0;

/** The first day of a company's books. What they begin with is there the day before. */
export const booksBegin = (store: Store, companyID: unknown): string =>
  `${store.get('Company', companyID)?.FirstYear ?? yearOf(today())}-04-01`;

/** The record that the client keeps of the company, location and year it works in. */
export function companyVariables(store: Store, { CompanyID, LocationID, year }: Place): Data {
  const { Screens: _, ...company } = store.get('Company', CompanyID) ?? {};
  const location = store.get('Location', LocationID) ?? {};
  const [first, last] = [`${year}-04-01`, `${year + 1}-03-31`];
  return {
    ...store.get('Setting', 1)?.Company,
    ...company,
    LocationID,
    LocationName: location.LocationName,
    LocationCompanyID: locationCompanyOf(store, { CompanyID, LocationID }),
    EnableTax3: chargesCess(store),
    State: location.State,
    Country: location.Country,
    CompanyCount: store.list('Company').length,
    LocationCount: store.list('Location').length,
    FinYear: `${year}-${String(year + 1).slice(2)}`,
    BeginDate: dayText(booksBegin(store, CompanyID)),
    YearFrom: dayText(first),
    YearTo: dayText(last),
    ReportFromDate: dayText(first),
    ReportToDate: dayText(year === yearOf(today()) ? today() : last),
  };
}
