import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import { RptDTO } from '../../src/app/core/records/report.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { fieldsOf } from '../../src/app/shared/dialogs/search-kinds.ts';
import { placeOf } from '../../src/app/shared/report/kinds.ts';
import { optionPages } from '../../src/app/shared/report/option-pages.ts';
import type { Context } from '../basics/context.ts';
import { dayOf, dayText } from '../basics/time.ts';
import { ids, number } from '../basics/values.ts';
import { entryOf } from './all-reports.ts';
import { companies, goods, locations, parties, users, warehouses } from './shared/entry.ts';
import { only } from './shared/request.ts';
import { dimensionsOf, isAnalysis, topFieldOf } from './trade/analyses.ts';
import { moving, paying, posting, tradeFilters } from './trade/trading.ts';

/** A report or record that somebody is led to. */
export interface Target {
  ScreenID: number;
  RDTO: Data;
}

/**
 * What a row asks of the report behind it. Each field is named here: the next report would not notice one that is misspelled,
 * and show everything.
 */
export interface Asked extends Partial<Record<AskedText, string>> {
  ContraID?: number;
  EarnedByUserID?: number;
  ShowProfits?: boolean;
  ShowTransactions?: boolean;
}
type AskedText =
  | 'FromDate'
  | 'ToDate'
  | 'OnlyMonth'
  | 'VoucherType'
  | 'RegisterType'
  | 'ReportType'
  | 'ScreenTitle'
  | 'Status_Sort'
  | 'SummaryOn'
  | 'AccountIDs'
  | 'AccountGroupIDs'
  | 'ProductIDs'
  | 'SalesPersonUserIDs'
  | 'OwnAccountsOf'
  | 'OwnSubgroupsOf'
  | `Selected${SelectedName}Names`;
type SelectedName =
  | 'Account'
  | 'AccountGroup'
  | 'SubGroup'
  | 'Area'
  | 'City'
  | 'State'
  | 'Zone'
  | 'Country'
  | 'SalesPerson'
  | 'Product'
  | 'ProductGroup'
  | 'ProductCategory'
  | 'ProductBrand'
  | 'Mfr'
  | 'Drug';

/** The fields of ids that belong to each field of names on the pages of the options dialog. */
const idsBeside = new Map(
  optionPages
    .flatMap(({ groups }) => groups.flatMap(({ fields }) => fields))
    .filter(({ several }) => several)
    .map(({ path, kind }) => [path, fieldsOf(String(kind)).ids]),
);
/** What a report can be asked about: the places, parties, goods and vouchers that count. */
const subjects = [companies, locations, users, warehouses, parties, goods, tradeFilters, paying, moving, posting];

/** What one report was asked about, as far as the next one can be asked for it. */
function handedOn(screen: Screen, DTO: Data): Data {
  const known = entryOf(screen).options;
  const fields = subjects.filter((group) => known.includes(group)).flatMap((group) => group.fields);
  return only([...fields, ...fields.flatMap((field) => idsBeside.get(field) ?? [])].join(' '))(DTO);
}

/** The accounts of a group, without those of the groups below it. */
export const groupOf = (id: unknown, SelectedAccountGroupNames: string): Asked => ({
  AccountGroupIDs: String(id),
  OwnAccountsOf: String(id),
  SelectedAccountGroupNames,
});

/** The last day of the month in which a day lies. */
export const lastOf = (day: string): string =>
  new Date(Date.UTC(Number(day.slice(0, 4)), Number(day.slice(5, 7)), 0)).toISOString().slice(0, 10);

/** The days that a row adds up, where it stands for a day or a month. */
function daysOf(
  { RegisterType, ReportView }: Data,
  { VouID, VouDate }: Data,
): Pick<Asked, 'FromDate' | 'ToDate'> | undefined {
  const day = dayOf(VouDate);
  const monthly = /^Monthly/.test(RegisterType) || number(ReportView) === 1;
  if (number(VouID) || !day || !(monthly || /^Daily/.test(RegisterType) || number(ReportView) === 2)) return undefined;
  return { FromDate: dayText(monthly ? `${day.slice(0, 8)}01` : day), ToDate: dayText(monthly ? lastOf(day) : day) };
}

/** Reports whose rows belong to a place each. Others name one, and add up all. */
const eachPlace: readonly Screen[] = [
  ...(['ReceiptRegister', 'PaymentRegister', 'ChequeReturnRegister', 'DebitNotesRegister'] as const),
  ...(['CreditNotesRegister', 'IncomeAnalysis', 'ExpensesAnalysis'] as const),
  ...(['PendingSalesOrder', 'PendingPurchaseOrder'] as const),
  'StockSummary',
  'StockAndSales',
  'StockAgeingAnalysis',
  'ReorderStatus',
  'TrackReport',
  'ExceptionsReport',
  'SalesPersonIncentives',
];

/** The row that somebody has chosen, and how a report is opened for it. */
export interface Chosen {
  name: Screen;
  DTO: Data;
  row: Data;
  /** By which fields an analysis has added the row up. */
  fields: readonly string[];
  days?: Pick<Asked, 'FromDate' | 'ToDate'>;
  open: (screen: Screen, parameters: Asked) => Target;
  ledger: (account: number, name: string) => Target;
}

export function chosenIn(name: Screen, DTO: Data, row: Data, { store }: Context): Chosen {
  const fields = isAnalysis(name) ? dimensionsOf(name).map(([field]) => field) : [];
  if (name === 'TopNReports') fields.push(topFieldOf(DTO));
  // Where several companies or places stand below each other, the row belongs to one of them.
  const several = ids(DTO.CompanyIDs).length > 0 || isOn(DTO.MergeAllLocationCompanies);
  const told = placeOf(row);
  const company = several && told.company ? store.find('Company', told.company) : undefined;
  const byPlace = fields.length > 0 || entryOf(name).merges;
  const atPlace = eachPlace.includes(name)
    ? store.find('Location', told.location)?.LocationID
    : byPlace && number(row.LocationID);
  const own = {
    ...(company && { CompanyIDs: String(company.CompanyID), SelectedCompanyNames: company.CompanyName }),
    ...(atPlace && { LocationIDs: String(atPlace), SelectedLocationNames: told.location }),
  };
  const open = (screen: Screen, parameters: Asked): Target => {
    const { FromDate, ToDate, VoucherType } = DTO;
    const ScreenID = idOf(screen);
    const asked = handedOn(screen, { ...DTO, ...own });
    return { ScreenID, RDTO: { ...RptDTO(), FromDate, ToDate, VoucherType, ScreenID, ...asked, ...parameters } };
  };
  const days = daysOf(DTO, row);
  const ledger = (id: number, SelectedAccountNames: string) =>
    open('Ledger', {
      AccountIDs: String(id),
      SelectedAccountNames,
      AccountGroupIDs: String(store.get('Account', id)?.GroupID ?? ''),
      ...days,
    });
  return { name, DTO, row, fields, days, open, ledger };
}
