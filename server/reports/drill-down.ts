import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import { RptDTO } from '../../src/app/core/records/report.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { fieldsOf } from '../../src/app/shared/dialogs/search-kinds.ts';
import { optionPages } from '../../src/app/shared/report/option-pages.ts';
import type { Context } from '../context.ts';
import { dayOf, dayText, later } from '../time.ts';
import { ids, number } from '../values.ts';
import { entryOf } from './all-reports.ts';
import { dimensionsOf, isAnalysis, months, topFieldOf } from './analyses.ts';
import { companies, goods, locations, parties, users, warehouses } from './entry.ts';
import { none } from './filters.ts';
import { miscalculated } from './gst-checks.ts';
import { monthOf, only } from './request.ts';
import { moving, posting, tradeFilters } from './trading.ts';

/** The list of taxes beside those that are due, as its layout knows it. */
const calculations = 'GST Calculations Mismatch Report';

interface Target {
  ScreenID: number;
  RDTO: Data;
}

/** The parameters that keep an analysis to one entry of a dimension, by the field of the dimension. */
const filters: Record<string, string> = {
  Area: 'SelectedAreaNames',
  City: 'SelectedCityNames',
  State: 'SelectedStateNames',
  Zone: 'SelectedZoneNames',
  Country: 'SelectedCountryNames',
  SubGroup: 'SelectedSubGroupNames',
  Group: 'SelectedProductGroupNames',
  Category: 'SelectedProductCategoryNames',
  Brand: 'SelectedProductBrandNames',
  MfrName: 'SelectedMfrNames',
  Drug: 'SelectedDrugNames',
};

/** The fields of ids that belong to each field of names on the pages of the options dialog. */
const idsBeside = new Map(
  optionPages
    .flatMap(({ groups }) => groups.flatMap(({ fields }) => fields))
    .filter(({ several }) => several)
    .map(({ path, kind }) => [path, fieldsOf(String(kind)).ids]),
);
/** What a report can be asked about: the places, parties, goods and vouchers that count. */
const subjects = [companies, locations, users, warehouses, parties, goods, tradeFilters, moving, posting];

/** What one report was asked about, as far as the next one can be asked for it. */
function handedOn(screen: Screen, DTO: Data): Data {
  const known = entryOf(screen).options;
  const fields = subjects.filter((group) => known.includes(group)).flatMap((group) => group.fields);
  return only([...fields, ...fields.flatMap((field) => idsBeside.get(field) ?? [])].join(' '))(DTO);
}

/** The accounts of a group, without those of the groups below it. */
const groupOf = (id: unknown, SelectedAccountGroupNames: string): Data => ({
  AccountGroupIDs: String(id),
  OwnAccountsOf: String(id),
  SelectedAccountGroupNames,
});

/** The last day of the month in which a day lies. */
const lastOf = (day: string): string =>
  new Date(Date.UTC(Number(day.slice(0, 4)), Number(day.slice(5, 7)), 0)).toISOString().slice(0, 10);

/** The days that a row adds up, where it stands for a day or a month. */
function daysOf({ RegisterType, ReportView }: Data, { VouID, VouDate }: Data): Data | undefined {
  const day = dayOf(VouDate);
  const monthly = /^Monthly/.test(RegisterType) || number(ReportView) === 1;
  if (number(VouID) || !day || !(monthly || /^Daily/.test(RegisterType) || number(ReportView) === 2)) return undefined;
  return { FromDate: dayText(monthly ? `${day.slice(0, 8)}01` : day), ToDate: dayText(monthly ? lastOf(day) : day) };
}

/** Reports of goods whose rows belong to a place each. Others name one, and add up all. */
const eachPlace: readonly Screen[] = [
  'StockSummary',
  'StockAndSales',
  'StockAgeingAnalysis',
  'ReorderStatus',
  'TrackReport',
  'ExceptionsReport',
];

/** The row that somebody has chosen, and how a report is opened for it. */
interface Chosen {
  name: Screen;
  DTO: Data;
  row: Data;
  /** By which fields an analysis has added the row up. */
  fields: readonly string[];
  days?: Data;
  open: (screen: Screen, parameters: Data) => Target;
  ledger: (account: number, name: string) => Target;
}

function chosenIn(name: Screen, DTO: Data, row: Data, { store }: Context): Chosen {
  const fields = isAnalysis(name) ? dimensionsOf(name).map(([field]) => field) : [];
  if (name === 'TopNReports') fields.push(topFieldOf(DTO));
  // Where several companies or places stand below each other, the row belongs to one of them.
  const several = ids(DTO.CompanyIDs).length > 0 || isOn(DTO.MergeAllLocationCompanies);
  const company = several && row.Company ? store.find('Company', row.Company) : undefined;
  const byPlace = fields.length > 0 || entryOf(name).merges;
  const atPlace = eachPlace.includes(name)
    ? store.find('Location', row.Location || '')?.LocationID
    : byPlace && number(row.LocationID);
  const own = {
    ...(company && { CompanyIDs: String(company.CompanyID), SelectedCompanyNames: company.CompanyName }),
    ...(atPlace && { LocationIDs: String(atPlace), SelectedLocationNames: row.Location }),
  };
  const open = (screen: Screen, parameters: Data): Target => {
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

/** Behind the lines of a return stand its vouchers or goods. */
function behindReturn({ name, DTO, row, open }: Chosen): Target | undefined {
  if (name === 'GSTForm3B') return open('GSTForm3B', { ReportType: row.Description, ScreenTitle: 'GST 3B Details' });
  if (name !== 'GSTReports') return undefined;
  const { RegisterType, Status_Sort } = DTO;
  // What the tax should be stands beside what it is.
  if (RegisterType === 'Mismatch / Exceptions' && row.Description === miscalculated)
    return open('GSTForm3B', { RegisterType: calculations, ScreenTitle: calculations });
  const hsn = Status_Sort === 'HSN Code Summary';
  const ReportType = hsn ? row.HSNCode : row.GSTNo || row.Description;
  const ScreenTitle = hsn ? 'HSN Details' : 'GST Voucher Details';
  return open('GSTDetails', { RegisterType, ReportType, ScreenTitle });
}

/** Where both sides stand in one row, the chosen column tells which is meant. */
function behindSide({ DTO, row, ledger }: Chosen): Target | undefined {
  const side = /^(Credit|Debit)/.exec(DTO.ColumnName ?? '')?.[1];
  if (!side) return undefined;
  const [id, text] = side === 'Credit' ? ['CrAccountID', 'CreditDescription'] : ['DrAccountID', 'DebitDescription'];
  return number(row[id]) ? ledger(row[id], row[text]) : undefined;
}

/** The parameters that keep an analysis to one entry of a dimension. */
function keptTo(field: string, name: string, { DTO, row }: Chosen, { store }: Context): Data {
  if (field === 'SalesPerson')
    return { SalesPersonUserIDs: String(row.SalesPersonUserID), SelectedSalesPersonNames: name };
  if (field === 'AccountName') return { AccountIDs: String(row.AccountID), SelectedAccountNames: name };
  if (field === 'ProductName') return { ProductIDs: String(row.ProductID), SelectedProductNames: name };
  if (field !== 'GroupName') return { [filters[field]]: name };
  // Accounts that were chosen one by one count whatever their group, so only those of this group may be left.
  const chosen = ids(DTO.AccountIDs).flatMap((id) => store.get('Account', id) ?? []);
  const here = chosen.filter(({ GroupID }) => GroupID === row.GroupID);
  if (!here.length) return groupOf(row.GroupID, name);
  const listed = (field: string) => here.map((account) => account[field]).join(', ');
  return { AccountIDs: listed('AccountID'), SelectedAccountNames: listed('AccountName') };
}

/** Behind a sum of an analysis stand the vouchers that make it up, by account, or by group of goods. */
function behindSum(chosen: Chosen, context: Context): Target | undefined {
  const { fields, row, open } = chosen;
  if (!fields.length) return undefined;
  const ofGoods = fields.some((field) => /^(ProductName|Group|Category|Brand|MfrName|Drug)$/.test(field));
  const kept = fields.map((field, n) => keptTo(field, row[`F${n + 1}`] || row.Name || none, chosen, context));
  return open(ofGoods ? 'ProductGroupWiseNormal' : 'AccountWiseNormal', {
    ...Object.assign({}, ...kept),
    Status_Sort: 'Detailed',
  });
}

/** What each line of the monthly analyses adds up: trade with its returns, or money. */
const monthlyLines: Record<string, [screen: Screen, asked: Data]> = {
  Sales: ['AccountWiseNormal', { VoucherType: 'Sale', Status_Sort: 'Detailed' }],
  Purchases: ['AccountWiseNormal', { VoucherType: 'Purchase', Status_Sort: 'Detailed' }],
  Receipts: ['ReceiptRegister', { RegisterType: 'All Entries' }],
  Payments: ['PaymentRegister', { RegisterType: 'All Entries' }],
};

/** Which of these lines a figure of the business summary belongs to, by its column. What it earned has no vouchers of its own. */
const summarized: Record<string, string> = {
  TotalSale: 'Sales',
  SalesQty: 'Sales',
  SalesValue: 'Sales',
  SalesReturnValue: 'Sales',
  OutputTax: 'Sales',
  TotalPurchase: 'Purchases',
  PurchaseQty: 'Purchases',
  PurchaseValue: 'Purchases',
  PurchaseReturnValue: 'Purchases',
  InputTax: 'Purchases',
  TotalReceipt: 'Receipts',
  TotalPayment: 'Payments',
};

/** The first days of the months that a figure adds up: where they stand beside each other, the chosen column names one. */
function monthsOf({ DTO, row }: Chosen): string[] {
  const [from, to] = [dayOf(DTO.FromDate), dayOf(DTO.ToDate)];
  const all: string[] = [];
  for (let first = `${from.slice(0, 8)}01`; first <= to; first = later(lastOf(first), 1)) all.push(first);
  if (row.Month) return all.filter((first) => monthOf(first) === row.Month);
  return all.filter((first) => months[(Number(first.slice(5, 7)) + 8) % 12] === DTO.ColumnName);
}

/** Behind a month stand the vouchers of its line. */
function behindMonth(chosen: Chosen): Target | undefined {
  const { name, DTO, row, open } = chosen;
  if (!/^(Trading|Accounting)MonthlyAnalysis$|^BusinessSummary$/.test(name)) return undefined;
  const line = monthlyLines[row.Description ?? summarized[DTO.ColumnName]];
  if (!line) return undefined;
  const [screen, asked] = line;
  if (!row.Month && !months.includes(DTO.ColumnName)) return open(screen, asked);
  const [first, ...others] = monthsOf(chosen);
  // A period of more than a year adds up the same month of several.
  if (!first || others.length) return undefined;
  // One that begins or ends within a month counts only its own days of it.
  const [FromDate, ToDate] = [DTO.FromDate, DTO.ToDate].map(dayOf);
  return open(screen, {
    ...asked,
    FromDate: dayText(first < FromDate ? FromDate : first),
    ToDate: dayText(lastOf(first) > ToDate ? ToDate : lastOf(first)),
  });
}

/** The type of a report that lists what another type of it adds up by account or by product. */
const listed: Partial<Record<Screen, Record<string, string>>> = {
  ...Object.fromEntries(
    ['ReceiptRegister', 'PaymentRegister', 'ChequeReturnRegister', 'DebitNotesRegister', 'CreditNotesRegister'].map(
      (name) => [name, { 'Account Summary': 'All Entries' }],
    ),
  ),
  PendingSalesOrder: { 'Product Summary': 'Product Wise Details' },
  PendingPurchaseOrder: { 'Product Summary': 'Product Wise Details' },
};

/** Behind a sum of a register stand its own vouchers: a ledger would tell of everything else, too. */
function behindTotal({ name, DTO, row, open }: Chosen): Target | undefined {
  const RegisterType = listed[name]?.[DTO.RegisterType];
  if (!RegisterType) return undefined;
  const { AccountID, AccountName, ProductID, ProductName } = row;
  return open(name, {
    RegisterType,
    ContraID: DTO.ContraID,
    ...(number(AccountID) && { AccountIDs: String(AccountID), SelectedAccountNames: AccountName }),
    ...(number(ProductID) && { ProductIDs: String(ProductID), SelectedProductNames: ProductName }),
  });
}

/** Behind a product or an account stands what became of it, and behind a line of a list its master. */
function behindRecord({ name, row, days, open, ledger }: Chosen): Target | undefined {
  const { AccountID, AccountName, ProductID, ProductName } = row;
  if (name === 'AccountList') return open('AccountMaster', { AccountIDs: String(AccountID) });
  if (name === 'ProductList') return open('ProductMaster', { ProductIDs: String(ProductID) });
  if (number(ProductID))
    return open('StockRegister', { ProductIDs: String(ProductID), SelectedProductNames: ProductName, ...days });
  if (!number(AccountID)) return undefined;
  if (name !== 'BillsReceivable' && name !== 'BillsPayable') return ledger(AccountID, AccountName ?? row.Name);
  const chosen = { AccountIDs: String(AccountID), SelectedAccountNames: AccountName };
  return open('PendingBills', { ...chosen, SummaryOn: 'Detailed' });
}

/** Behind a line that adds up others stand these. */
function behindOthers({ name, DTO, row, days, open }: Chosen): Target | undefined {
  if (name === 'Daily') return open('DayBook', { FromDate: row.VouDate, ToDate: row.VouDate });
  // A day or a month leads to its vouchers.
  if (days) return open(name, { RegisterType: entryOf(name).types?.find((type) => !/ly /.test(type)), ...days });
  if (!number(row.GroupID)) return undefined;
  const mark = { 'City Wise': 'SelectedCityNames', 'SubGroup Wise': 'SelectedSubGroupNames' }[DTO.Grouping as string];
  const group = groupOf(row.GroupID, row.GroupName);
  if (!mark) return open('TrialBalance', { ...group, Status_Sort: 'Detailed' });
  // What has no city stands by its group.
  return open(name, { ...(row.Heading === none && group), [mark]: row.Heading, Status_Sort: 'Detailed' });
}

/** The report behind a row: the ledger of its account, the register of its product, or the next smaller part. */
export function drillDown(name: Screen, DTO: Data, row: Data, context: Context): Target {
  const chosen = chosenIn(name, DTO, row, context);
  for (const behind of [behindReturn, behindSide, behindMonth, behindSum, behindTotal, behindRecord, behindOthers]) {
    const target = behind(chosen, context);
    if (target) return target;
  }
  return { ScreenID: 0, RDTO: {} };
}
