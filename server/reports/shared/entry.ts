import type { Screen } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import type { Report } from './request.ts';

/** Options of a report that belong together, by their fields. */
export interface Options {
  fields: readonly string[];
  /** The page of the options dialog that opens for them. The others depend on the screen alone. */
  page?: 'Account' | 'Product' | 'Register' | 'Batch' | 'Outstandings' | 'TradingCustomFields';
}
export const options = (fields: string, page?: Options['page']): Options => ({
  fields: fields.trim().split(/\s+/),
  page,
});

/** A report: what makes its rows, and what can be asked on its screen. */
export interface Entry {
  rows: Report;
  /** The options that it knows. The dialog leaves out all others. */
  options: readonly Options[];
  /** Reads the books of all chosen companies at once. Other reports are made for one after the other. */
  merges?: true;
  types?: readonly string[];
  /** The type with which it begins, where that depends on what the business has entered. It is the first unless given. */
  begins?: (context: Context) => string;
  status?: readonly string[];
  /** A second list, which may depend on the business; it is shown unless it is empty. */
  summary?: readonly string[] | ((context: Context) => readonly string[]);
  /** Further fields above the report, with their captions. */
  parts?: Record<string, string>;
  /** The entries of the menu of other views. */
  views?: readonly string[];
  /** Other parts of the layout record. */
  more?: Data;
  /** The parameters at the start. */
  DTO?: Data;
  /** Where the period begins; with the year unless given. What is open stays in the list until it is done, however old. */
  since?: 'month' | 'books';
  /** The period ends with the year, not today: what is still to come counts too. */
  ahead?: true;
}
export type Entries = Partial<Record<Screen, Entry>>;

// What reports of many kinds know.
export const since = options('FromDate');
export const until = options('ToDate');
export const companies = options('SelectedCompanyNames');
export const locations = options('SelectedLocationNames');
export const users = options('SelectedUserNames');
export const warehouses = options('SelectedWarehouseNames');

/** What holds on a day, such as open bills. */
export const onDay = [until, companies, locations, users];
/** What was entered in a period. */
export const inPeriod = [since, ...onDay];
/** The goods that lie somewhere on a day. */
export const lying = [until, companies, locations, warehouses];

/** Which accounts count. */
export const parties = options(
  `SelectedAccountNames SelectedAccountGroupNames SelectedSubGroupNames SelectedStreetNames SelectedAreaNames
   SelectedCityNames SelectedPostalCodeNames SelectedStateNames SelectedCountryNames SelectedZoneNames SelectedGradeNames
   SelectedIndustryNames SelectedTransportNames SelectedSalesPersonNames SelectedPriceListNames AccountType`,
  'Account',
);
/** Which products count. */
export const goods = options(
  `SelectedProductNames SelectedProductGroupNames SelectedProductCategoryNames SelectedProductBrandNames
   SelectedDivisionNames SelectedSectionNames SelectedSubsectionNames SelectedMfrNames SelectedDrugNames ProductType
   SelectedTradingAccountNames SelectedPreferredVendorNames SelectedPackingNames SelectedUnitNames SelectedHSNCodeNames
   BatchWiseProductsFilter MultipleUnitProducts SelectedGSTClassNames ShowProductsHavingMfgDate ShowProductsHavingExpiry`,
  'Product',
);

// Fields that stand above several reports.
export const account = { AccountName: 'Account Name' };
export const product = { ProductName: 'Product Name' };
export const days = { DueDays: 'Days' };
/** A box that adds up what is known of each product. */
export const productSummary = {
  parts: { ProductWise: '' },
  more: { ChkProductwiseText: 'Product Summary' },
};
