import { idOf, type Screen } from '../../core/constants/screens.ts';
import type { RptDTO } from '../../core/records/report.ts';
import type { Company } from '../../core/records/session.ts';
import { ZeroIfNull } from '../../core/session/values.ts';
import { type Data, isOn } from '../../kit/data.ts';

/** Which kind of report a screen shows, for all register types or for those named. The layouts ask for these flags. */
const kinds: [flag: string, screens: Screen[], types?: string[]][] = [
  [
    'ShowReceiptPaymentRegister',
    ['ReceiptRegister', 'PaymentRegister', 'ChequeReturnRegister'],
    ['All Entries', 'Account Summary'],
  ],
  ['ShowJournalContraRegister', ['ReceiptRegister', 'PaymentRegister', 'ChequeReturnRegister'], ['Detailed']],
  ['ShowJournalContraRegister', ['JournalRegister', 'ContraRegister']],
  [
    'ShowPDCReceiptPaymentRegister',
    ['PDCPaymentRegister', 'PDCReceiptRegister'],
    ['Pending Vouchers', 'Passed Vouchers', 'All Vouchers'],
  ],
  [
    'DebitCrediNoteRegister',
    ['DebitNotesRegister', 'CreditNotesRegister'],
    ['All Entries', 'Account Summary', 'Detailed', 'Daily Summary'],
  ],
  ['ShowSalespersonAddressReport', ['SalespersonAddressReport']],
  [
    'ShowAccountListRegister',
    ['AccountList'],
    ['Complete List', 'Duplicate Mobile', 'Credit Days/Limit', 'Address Book', 'GST Details', 'Unused Accounts'],
  ],
  ['ShowProductListRegister', ['ProductList'], ['Complete List', 'Unused Products', 'Rate List']],
  ['ShowBatchListRegister', ['BatchList']],
  ['ShowGSTReport', ['GSTReports', 'GSTDetails']],
  ['ShowGSTForms3B', ['GSTForm3B'], ['']],
  [
    'ShowStockSummary',
    ['StockSummary'],
    [
      'Detailed Stock Summary',
      'Closing Stock Summary',
      'Damage Stock Summary',
      'Columnar Warehouse Wise',
      'Nil Stock Summary',
      'Batch Wise Stock',
      'Batch Wise Stock (Opening)',
    ],
  ],
  ['ShowStockRegister', ['StockRegister']],
  ['StockSalesRegister', ['StockAndSales']],
  ['ShowBatchMoveMent', ['BatchMovement']],
  ['StockAgingRegister', ['StockAgeingAnalysis']],
  ['ExpiryStockRegister', ['ExpiryStockList']],
  ['ReorderRegister', ['ReorderStatus'], ['On Minimum Qty', 'On Miximum Qty', 'On Turnover']],
  ['DayBook', ['DayBook']],
  ['Ledger', ['Ledger']],
  ['GroupLedger', ['GroupLedger']],
  ['CollectionBook', ['CollectionBook']],
  ['TrialBalance', ['TrialBalance']],
  ['ProfitLoss', ['ProfitLoss', 'EstimatedProfitLoss']],
  ['BusinessSummary', ['BusinessSummary']],
];

export const isScreen = (id: number, ...screens: Screen[]): boolean => screens.some((name) => idOf(name) === id);

export interface Levels extends Data {
  ShowCompany: number;
  ShowLocation: number;
}
/** No report yet: no kind, and nothing grouped. */
const noLevels = (): Levels => ({
  ShowCompany: -1,
  ShowLocation: -1,
  VoucherTypeGrouped: -1,
  TBGrouped: -1,
  MonthGrouped: -1,
  DayGrouped: -1,
  AccountGroupGrouped: -1,
  AccountHeading: -1,
  SeriesGrouped: -1,
  AccountGrouped: -1,
  SellerGrouped: -1,
  BillsOSGrouped: -1,
  VendorGrouped: -1,
  GoodsGrouped: -1,
  GroupIndex: -1,
  CategoryIndex: -1,
  BrandIndex: -1,
  SalesPersonGroupID: -1,
});

/** The companies and locations that the rows of reports have named, in the order in which they first appeared. */
export interface Places {
  companies: Set<string>;
  locations: Set<string>;
}
export const noPlaces = (): Places => ({ companies: new Set(), locations: new Set() });

/** Of which company and place a row tells. Some reports call them by their longer names. */
export const placeOf = (row: Data): { company: string; location: string } => ({
  company: row.Company || row.CompanyName || '',
  location: row.Location || row.LocationName || '',
});

export function meetPlaces(places: Places, rows: readonly Data[]): Places {
  for (const row of rows) {
    const { company, location } = placeOf(row);
    if (company) places.companies.add(company);
    if (location) places.locations.add(location);
  }
  return places;
}

/** The kind of the report that a reply holds, and the levels by which its rows are grouped. */
export function registerOf(screen: number, DTO: RptDTO, RDTO: Data, company: Company, places: Places): Levels {
  const register = noLevels();
  const type = DTO.RegisterType.toLowerCase();
  for (const [flag, screens, types] of kinds)
    if (isScreen(screen, ...screens) && (!types || types.some((text) => text.toLowerCase() === type)))
      register[flag] = true;

  if (places.companies.size > 1) register.ShowCompany = 0;
  // Whoever has several places has to read of which one a report tells, also where it tells of one alone.
  if (places.locations.size > 1 || (places.locations.size && isOn(RDTO.HasSeveralLocations))) register.ShowLocation = 1;

  if (isOn(RDTO.IsTradingRegister) && !/^(daily|monthly) payment summary$/.test(type)) {
    register.VoucherTypeGrouped = 2;
    nest(register, 3, {
      MonthGrouped: isOn(DTO.ShowMonthlyTotal),
      DayGrouped: isOn(DTO.ShowDailyTotal),
      SeriesGrouped: isOn(DTO.ShowVoucherTypeTotal),
      AccountGrouped: isOn(DTO.ShowAccountWiseTotal),
      SellerGrouped: isOn(DTO.ShowSalesmanWiseTotal),
    });
  }
  if (isScreen(screen, 'Ledger', 'GroupLedger')) {
    const view = ZeroIfNull(DTO.ReportView);
    nest(register, isScreen(screen, 'Ledger') ? 0 : 1, {
      AccountHeading: isScreen(screen, 'Ledger') && (isOn(DTO.ShowCityName) || isOn(DTO.ShowBillingAddress)),
      MonthGrouped: isOn(DTO.ShowMonthlyTotal) && view !== 1,
      DayGrouped: isOn(DTO.ShowDailyTotal) && view === 0,
      VoucherTypeGrouped: isOn(DTO.ShowLedgerVoucherTypeWise) && view === 0,
      AccountGroupGrouped: isOn(DTO.ShowAccountGroupTotal) && view === 0,
    });
  }
  if (isOn(DTO.ShowGrouped)) register.BillsOSGrouped = 0;
  register[DTO.BatchReportType === 'Vendor Wise' ? 'VendorGrouped' : 'GoodsGrouped'] = 2;
  if (isScreen(screen, 'TrialBalance') && DTO.Grouping !== 'Alphabetical' && DTO.Status_Sort !== 'Summary')
    register.TBGrouped = 0;
  if (isScreen(screen, 'StockSummary')) {
    const primary = { Category: 'CategoryIndex', Brand: 'BrandIndex' }[DTO.PrimaryColumn as string] ?? 'GroupIndex';
    register[primary] = 2;
  }
  if (isScreen(screen, 'StockSummary', 'StockRegister'))
    register.ShowSplQty = isOn(company.EnableMultipleUnit) && !isOn(company.ShowPrimaryUnitInInventory);
  if (isScreen(screen, 'SmartDebtorAnalysis', 'SmartCreditorsAnalysis') && isOn(DTO.ChkProductWise))
    register.SalesPersonGroupID = 1;
  return register;
}

/** The chosen levels lie one inside the other; the others group nothing. */
function nest(register: Levels, first: number, levels: Record<string, boolean>): void {
  const chosen = Object.keys(levels).filter((level) => levels[level]);
  chosen.forEach((level, index) => (register[level] = first + index));
}

const sides = ['Debit', 'Credit'];
/** Amounts that show nothing in place of 0.00. */
export function blanksOf(screen: number, DTO: RptDTO): string[] {
  const parts = (starts: string, ends: string) =>
    starts.split(' ').flatMap((start) => ends.split(' ').map((end) => start + end));
  if (isScreen(screen, 'TrialBalance') && !isOn(DTO.ShowIndianStyle)) return parts('Opening Closing', 'Dr Cr');
  if (
    isScreen(
      screen,
      'BalanceSheet',
      'ProfitLoss',
      'EstimatedProfitLoss',
      'Ledger',
      'GroupLedger',
      'DayBook',
      'TrialBalance',
      'DebtorsList',
      'CreditorsList',
    )
  )
    return sides;
  if (isScreen(screen, 'StockRegister')) return parts('Inw Out', 'Qty Rate Amount');
  if (isScreen(screen, 'StockSummary')) return parts('Op Inw Out Cl', 'Qty Rate Amount');
  return [];
}
