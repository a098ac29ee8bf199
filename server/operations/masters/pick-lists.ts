import type { Screen } from '../../../src/app/core/constants/screens.ts';
import { kindOf as kindOfSeries } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import type { Context, Handler } from '../../basics/context.ts';
import { kindOf } from '../../basics/store.ts';
import { ids } from '../../basics/values.ts';
import { accountGroups, groupsBelow } from '../../masters/business/groups.ts';
import { lookupScreens } from '../../masters/business/lookups.ts';
import { demand, demandStaff, ownVouchers } from '../../masters/business/rights.ts';
import { scopeOf } from '../../masters/business/roles.ts';
import { valuesOf } from '../../masters/goods/matrices.ts';
import { gatherBanks } from '../../masters/parties/banks.ts';
import { captionOf, customerCode } from '../../masters/parties/contracts.ts';
import { reportsWith } from '../../reports/all-reports.ts';
import { rowCaptions } from '../../reports/offers.ts';
import { expenseList } from './voucher-type-operations.ts';

/** Makes the test for the records of one list. */
type Filter = (asked: Data, context: Context) => (record: Data) => boolean;
const salesPersons: Filter = () => (user) => !!user.IsSalesPerson;
const inGroups =
  (...above: number[]): Filter =>
  (_, { store }) => {
    const groups = groupsBelow(store, ...above);
    return ({ GroupID }) => groups.has(GroupID);
  };
const vendors = inGroups(accountGroups.vendors);
/** Reports ask for a type such as "Sale", the setup of the series for one kind of it, such as "Counter Sale". */
const ofType: Filter =
  ({ VoucherType: asked }) =>
  (series) =>
    !asked || series.VoucherType === asked || kindOfSeries(series)?.name === asked;

/** A warehouse without a location stands for all of them. */
const atLocations: Filter = (asked) => {
  const locations = ids(asked.LocationIDs);
  return ({ LocationID }) => !locations.length || !LocationID || locations.includes(LocationID);
};
const ofSeries: Filter = (asked) => {
  const [series, places] = [ids(asked.VoucherTypeIDs), ids(asked.LocationCompanyIDs)];
  return (format) => series.includes(format.VoucherTypeID) && places.includes(format.LocationCompanyID);
};

/** Pick lists that are not called like the masters they show, or show only some of them. */
const lists: Record<string, [kind: string, filter?: Filter]> = {
  Warehouse: ['Warehouse', atLocations],
  VoucherTypePrint: ['VoucherTypePrint', ofSeries],
  User: ['User', () => (user) => !user.IsFixed],
  AccountName: ['Account'],
  PreferredVendor: ['Account', vendors],
  BatchSupplier: ['Account', vendors],
  BatchCity: ['City'],
  BatchSubgroup: ['Subgroup'],
  TradingAccount: ['Account', inGroups(accountGroups.purchase, accountGroups.sales)],
  ProductName: ['Product'],
  SalesPerson: ['User', salesPersons],
  RoleMaster: ['Role'],
  ProjectMaster: ['Project'],
  MatrixMaster: ['Matrix'],
  Pricelist: ['PriceList'],
  Section: ['ProductSection'],
  Subsection: ['ProductSubSection'],
  TaxClass: ['GSTClass'],
  ToLocation: ['Location'],
  FromWarehouse: ['Warehouse'],
  ToWarehouse: ['Warehouse'],
  VoucherType: ['VoucherType', ofType],
  OutstandingVoucherType: ['VoucherType', ofType],
};

const listOf = (name: string) => (Object.hasOwn(lists, name) ? lists[name] : ([name] as const));

/** What people wrote, and where customers live, is for those alone who read a report that can ask for it, or keep that list. */
const demandReader = (context: Context, option: string, ...others: readonly Screen[]): void =>
  demand(context, 'CanView', ...reportsWith(option), ...others);

function rows(context: Context, list: string, asked: Data = {}): Data[] {
  demandStaff(context);
  if (list === 'Street') demandReader(context, 'SelectedStreetNames', ...lookupScreens(list), 'Merge');
  if (list === 'BankName') gatherBanks(context);
  const [kind, filter] = listOf(list);
  // Customers and vendors of others are not found here either.
  const isKnown = kind === 'Account' && list !== 'TradingAccount' ? scopeOf(context).account : () => true;
  return context.store
    .list(kind)
    .filter(isKnown)
    .filter(filter?.(asked, context) ?? (() => true));
}

/** Whether there is anything to choose in a list. A single company or location is no choice. */
export function hasChoices({ store }: Context, list: string): boolean {
  const [kind] = listOf(list);
  if (rowText.test(list)) return Object.hasOwn(rowCaptions(store), list);
  return (
    /^(Outstanding)?Remarks$/.test(list) || store.names(kind).size > Number(/^(Company|Location|Warehouse)$/.test(kind))
  );
}

/** The whole list of a kind of master, each row with its id and name. */
const all =
  (kind: string): Handler =>
  (_, context) => {
    const { id, name } = kindOf(kind);
    return rows(context, kind).map((record) => ({ [id]: record[id], [name]: record[name] }));
  };

const rowText = /^BDCustom(\d+)$/;

/** What people wrote into a column of their own, each text once. */
function rowTexts(context: Context, column: string): Data[] {
  demandReader(context, `SelectedBD${column}Names`);
  const written = context.database
    .prepare(
      `SELECT DISTINCT trim(items.data ->> '$.${column}') AS Description FROM items JOIN vouchers USING (VouID)
       WHERE CompanyID = ? AND ${ownVouchers(context)} AND trim(items.data ->> '$.${column}') NOT IN ('', '0') ORDER BY 1`,
    )
    .all(context.place.CompanyID);
  return written.map((row, index) => ({ ID: index + 1, ...row }));
}

/** What people wrote below their vouchers, each text once. */
function remarks(context: Context): Data[] {
  demandReader(context, 'SelectedRemarks');
  const written = context.database
    .prepare(
      `SELECT DISTINCT trim(data ->> '$.TDTO.Remarks') AS Description FROM vouchers
       WHERE CompanyID = ? AND ${ownVouchers(context)} AND trim(data ->> '$.TDTO.Remarks') <> '' ORDER BY 1`,
    )
    .all(context.place.CompanyID);
  return written.map((row, index) => ({ ID: index + 1, ...row }));
}

/**
 * What can have a label: batches, and articles that have none. They are found by code and name. An article stands there by its
 * id below zero, so that it is not taken for a batch.
 */
function articles(context: Context): Data[] {
  demandStaff(context);
  const { store } = context;
  const batches = Map.groupBy(store.list('Batch'), ({ ProductID }): number => ProductID);
  return store.list('Product').flatMap(({ ProductID, ProductName, AliasName }) => {
    const about = [ProductName, AliasName].filter(Boolean).join(' · ');
    const own = batches.get(ProductID) ?? [];
    if (!own.length) return [{ ID: -ProductID, Description: about }];
    return own.map(({ BatchID, BatchName }) => ({ ID: BatchID, Description: `${BatchName} · ${about}` }));
  });
}

/** Contracts are found by everything that tells them apart: customer, name and code. */
function contracts(context: Context, { SearchValue = '' }: Data): Data[] {
  demandStaff(context);
  const part = String(SearchValue).trim().toLowerCase();
  const isKnown = scopeOf(context).account;
  return context.store
    .list('Contract')
    .filter(({ AccountID }) => isKnown(context.store.get('Account', AccountID) ?? {}))
    .map((contract) => ({
      ID: contract.ContractID,
      Description: captionOf(context.store, contract),
      code: customerCode(contract),
    }))
    .filter(({ Description, code }) => `${Description}\n${code}`.toLowerCase().includes(part))
    .map(({ ID, Description }) => ({ ID, Description }))
    .sort((one, other) => one.Description.localeCompare(other.Description));
}

/** What an entry is called. Sizes and dates are batches of many products, so these name theirs. */
const describedIn = ({ store }: Context, kind: string): ((record: Data) => string) => {
  const { name } = kindOf(kind);
  if (kind !== 'Batch') return (record) => record[name];
  const products = store.names('Product');
  return ({ BatchName, ProductID }) => [BatchName, products.get(ProductID)].filter(Boolean).join(', ');
};

/** What the search and pick dialogs offer. */
export const pickListOperations: Record<string, Handler> = {
  GetMultiSelectDataForOptions: ({ SearchString, RptDTO }, context) => {
    if (/^(Outstanding)?Remarks$/.test(SearchString)) return { OptionData: remarks(context) };
    const [, own] = rowText.exec(SearchString) ?? [];
    if (own) return { OptionData: rowTexts(context, `Custom${Number(own)}`) };
    if (SearchString === 'Article') return { OptionData: articles(context) };
    if (SearchString === 'Contract') return { OptionData: contracts(context, RptDTO) };
    if (SearchString === 'VoucherTypeExpenses') {
      demandStaff(context);
      return { OptionData: expenseList(context.store, RptDTO.VoucherTypeIDs) };
    }
    // The values of a matrix list are a list of their own.
    const list =
      SearchString === 'MatrixDetails'
        ? valuesOf(context.store.get('MatrixList', RptDTO.ComboTypeID)?.Slot)
        : SearchString;
    const [kind] = listOf(list);
    const { id } = kindOf(kind);
    const textOf = describedIn(context, kind);
    const found = rows(context, list, RptDTO);
    return { OptionData: found.map((record) => ({ ID: record[id], Description: textOf(record) })) };
  },
  GetComboDTForOptions: ({ ComboType }, context) =>
    rows(context, ComboType).map(({ ComboID, ComboName }) => ({ ComboID, [ComboType.replaceAll(' ', '')]: ComboName })),
  GetVoucherTypeListForSearch: ({ VoucherType }, context) =>
    rows(context, 'VoucherType', { VoucherType }).map(({ VoucherTypeID, VoucherName }) => ({
      VoucherTypeID,
      VoucherName,
    })),
  GetSalesPersonDTForOptions: (_, context) =>
    rows(context, 'SalesPerson').map(({ UserID, UserName }) => ({ UserID, UserName })),
  GetAccountMasterDTForOptions: all('Account'),
  GetAccountGroupDTForOptions: all('AccountGroup'),
  GetTransportMasterDTForOptions: all('Transport'),
  GetModeOfPaymentDTForOptions: all('ModeOfPayment'),
  GetLocationMasterDTForOptions: all('Location'),
  GetWarehouseDTForOptions: all('Warehouse'),
  GetRoleMasterList: all('Role'),
  GetCompanyMasterList: all('Company'),
  GetUserMasterList: all('User'),
  GetBarcodeMasterList: all('BarcodeMaster'),
  GetBarcodeGeneratorMasterList: all('BarcodeGenerator'),
};
