import type { Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import type { Context } from '../basics/context.ts';
import { dayOf, dayText, later } from '../basics/time.ts';
import { ids, number } from '../basics/values.ts';
import { accountGroups } from '../masters/business/groups.ts';
import { type Asked, type Chosen, groupOf, lastOf, type Target } from './chosen-row.ts';
import { companies, locations, users, warehouses } from './shared/entry.ts';
import { none } from './shared/filters.ts';
import { monthOf } from './shared/request.ts';
import { months } from './trade/analyses.ts';

/*
 * Behind a sum stand the vouchers that make it up, or the next smaller part where these would be too many to find anything.
 */

/** The parameters that keep an analysis to one entry of a dimension, by the field of the dimension. */
const filters: Record<string, keyof Asked> = {
  Area: 'SelectedAreaNames',
  City: 'SelectedCityNames',
  State: 'SelectedStateNames',
  Zone: 'SelectedZoneNames',
  Country: 'SelectedCountryNames',
  Group: 'SelectedProductGroupNames',
  Category: 'SelectedProductCategoryNames',
  Brand: 'SelectedProductBrandNames',
  MfrName: 'SelectedMfrNames',
  Drug: 'SelectedDrugNames',
};

/** The parameters that keep an analysis to one entry of a dimension. */
function keptTo(field: string, name: string, { DTO, row }: Chosen, { store }: Context): Asked {
  if (field === 'SalesPerson')
    return { SalesPersonUserIDs: String(row.SalesPersonUserID), SelectedSalesPersonNames: name };
  if (field === 'AccountName') return { AccountIDs: String(row.AccountID), SelectedAccountNames: name };
  if (field === 'ProductName') return { ProductIDs: String(row.ProductID), SelectedProductNames: name };
  if (field === 'SubGroup') return { SelectedSubGroupNames: name, OwnSubgroupsOf: name };
  if (field !== 'GroupName') return { [filters[field]]: name };
  // Accounts that were chosen one by one count whatever their group, so only those of this group may be left.
  const chosen = ids(DTO.AccountIDs).flatMap((id) => store.get('Account', id) ?? []);
  const here = chosen.filter(({ GroupID }) => GroupID === row.GroupID);
  if (!here.length) return groupOf(row.GroupID, name);
  const listed = (field: string) => here.map((account) => account[field]).join(', ');
  return { AccountIDs: listed('AccountID'), SelectedAccountNames: listed('AccountName') };
}

/** Behind a sum of an analysis stand the vouchers that make it up, by account, or by group of goods. */
export function behindSum(chosen: Chosen, context: Context): Target | undefined {
  const { fields, row, open } = chosen;
  if (!fields.length) return undefined;
  const ofGoods = fields.some((field) => /^(ProductName|Group|Category|Brand|MfrName|Drug)$/.test(field));
  const kept = fields.map((field, n) => keptTo(field, row[`F${n + 1}`] || row.Description || none, chosen, context));
  return open(ofGoods ? 'ProductGroupWiseNormal' : 'AccountWiseNormal', {
    ...Object.assign({}, ...kept),
    Status_Sort: 'Detailed',
  });
}

/** What each line of the monthly analyses adds up: trade with its returns, or money. */
const monthlyLines: Record<string, [screen: Screen, asked: Asked]> = {
  Sales: ['AccountWiseNormal', { VoucherType: 'Sale', Status_Sort: 'Detailed' }],
  Purchases: ['AccountWiseNormal', { VoucherType: 'Purchase', Status_Sort: 'Detailed' }],
  Receipts: ['ReceiptRegister', { RegisterType: 'All Entries' }],
  Payments: ['PaymentRegister', { RegisterType: 'All Entries' }],
};

/** A report that tells of some groups of accounts alone. */
const ofGroup = (group: number, { store }: Context): Asked => {
  const name: string = store.get('AccountGroup', group)?.GroupName ?? '';
  return { AccountGroupIDs: String(group), SelectedAccountGroupNames: name };
};

/** What the figures of the business summary add up, by their columns. */
function summarized(DTO: Data, context: Context): [screen: Screen, asked: Asked] | undefined {
  const { Sales, Purchases, Receipts, Payments } = monthlyLines;
  const column = String(DTO.ColumnName);
  if (column === 'Month') return ['ProfitLoss', {}];
  if (/^(CostValue|Profit)$/.test(column)) return [Sales[0], { ...Sales[1], ShowProfits: true }];
  if (column === 'CashReceipt') return [Receipts[0], { ...Receipts[1], ...ofGroup(accountGroups.cash, context) }];
  if (column === 'CashPayment') return [Payments[0], { ...Payments[1], ...ofGroup(accountGroups.cash, context) }];
  if (column === 'Incomes' || column === 'Expenses') {
    const group = ofGroup(column === 'Incomes' ? accountGroups.income : accountGroups.expenses, context);
    // The statement is about the whole company, and tells nothing of a place or a person.
    const isPart = [companies, locations, users, warehouses].some(({ fields: [names] }) => DTO[names]);
    return isPart
      ? ['TrialBalance', { ShowTransactions: true, Status_Sort: 'Detailed', ...group }]
      : ['ProfitLoss', {}];
  }
  if (column === 'TotalReceipt') return Receipts;
  if (column === 'TotalPayment') return Payments;
  if (/Sale|OutputTax/.test(column)) return Sales;
  return /Purchase|InputTax/.test(column) ? Purchases : undefined;
}

/** The first days of the months of a period. */
function monthsIn({ FromDate, ToDate }: Data): string[] {
  const [from, to] = [FromDate, ToDate].map(dayOf);
  const all: string[] = [];
  for (let first = `${from.slice(0, 8)}01`; first <= to; first = later(lastOf(first), 1)) all.push(first);
  return all;
}

/** Behind a month stand the vouchers of its line. Where months stand beside each other, the chosen column names one. */
export function behindMonth({ name, DTO, row, open }: Chosen, context: Context): Target | undefined {
  const isSummary = name === 'BusinessSummary';
  if (!isSummary && !/^(Trading|Accounting)MonthlyAnalysis$/.test(name)) return undefined;
  const line = isSummary ? summarized(DTO, context) : monthlyLines[row.Description];
  if (!line) return undefined;
  const [screen, asked] = line;
  const column = months.indexOf(DTO.ColumnName);
  if (!isSummary && column < 0) return open(screen, asked);
  const OnlyMonth = String(((column + 3) % 12) + 1).padStart(2, '0');
  const [first, ...others] = monthsIn(DTO).filter((first) =>
    isSummary ? monthOf(first) === row.Month : first.slice(5, 7) === OnlyMonth,
  );
  if (!first) return undefined;
  // A period of more than a year adds up the same month of several.
  if (others.length) return open(screen, { ...asked, OnlyMonth });
  // One that begins or ends within a month counts only its own days of it.
  const [FromDate, ToDate] = [DTO.FromDate, DTO.ToDate].map(dayOf);
  return open(screen, {
    ...asked,
    FromDate: dayText(first < FromDate ? FromDate : first),
    ToDate: dayText(lastOf(first) > ToDate ? ToDate : lastOf(first)),
  });
}

/** Reports of what vendors brought, and what became of it. */
const ofVendors: readonly Screen[] = ['VendorPerformance', 'VendorStockAndSales', 'PurchaseVsSales'];

/**
 * Behind what was bought stand the bills of the vendor, and behind what was sold those of the customers. Everything else of a
 * vendor is told by his goods, and of a city by its vendors.
 */
export function behindVendor({ name, DTO, row, open }: Chosen): Target | undefined {
  if (!ofVendors.includes(name)) return undefined;
  const { AccountID, AccountName, ProductID, ProductName, City } = row;
  const column = String(DTO.ColumnName);
  const byCity = /^City/.test(DTO.RegisterType);
  const vendor = {
    ...(number(AccountID) && { AccountIDs: String(AccountID) }),
    // Some goods came from nobody, who is named so.
    ...((number(AccountID) || AccountName === none) && { SelectedAccountNames: AccountName }),
    ...(byCity && { SelectedCityNames: City || none }),
  };
  const product = number(ProductID) ? { ProductIDs: String(ProductID), SelectedProductNames: ProductName } : undefined;
  const lines = { ...product, Status_Sort: 'Detailed' };
  if (/^Purchase/.test(column))
    return open(product ? 'ProductGroupWiseNormal' : 'AccountWiseNormal', {
      ...vendor,
      ...lines,
      VoucherType: 'Purchase',
    });
  if (product && /^(Sales|Profit)/.test(column))
    return open('ProductGroupWiseNormal', { ...lines, VoucherType: 'Sale', ShowProfits: column.startsWith('Profit') });
  if (product || !Object.keys(vendor).length) return undefined;
  const RegisterType = vendor.SelectedAccountNames ? 'Vendor (Product Wise)' : 'City (Vendor Wise)';
  return open('VendorPerformance', { ...vendor, RegisterType });
}

/** Behind what a sales person earns stand the rows of bills that were his. */
export function behindSeller({ name, row, open }: Chosen): Target | undefined {
  if (name !== 'SalesPersonIncentives') return undefined;
  return open(name, { Status_Sort: 'Detailed', EarnedByUserID: number(row.SalesPersonUserID) });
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
export function behindTotal({ name, DTO, row, open }: Chosen): Target | undefined {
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
