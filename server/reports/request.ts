import type { Screen } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import type { Context } from '../context.ts';
import { streetOf } from '../masters/addresses.ts';
import { groupsBelow } from '../masters/groups.ts';
import type { Store } from '../store.ts';
import { dayOf } from '../time.ts';
import { ids, number } from '../values.ts';

/** One report that was asked for. */
export interface Request {
  name: Screen;
  /** The parameters; reports complete them, and the client gets them back. */
  DTO: Data;
  context: Context;
  from: string;
  to: string;
  /** All accounts with what reports say of them, by id. */
  accounts: ReadonlyMap<number, Data>;
  /** The accounts and products that pass the filters. */
  chosenAccounts: ReadonlyMap<number, Data>;
  products: ReadonlyMap<number, Data>;
  /** Whether the parameters leave products out. */
  someProducts: boolean;
}
export type Report = (request: Request) => Data[];

export const round = (value: number): number => roundTo(value, 2);
/** Adds a field up. Sums keep four places, which quantities need; amounts have two anyway. */
export const add = (rows: readonly Data[], field: string, signOf: (row: Data) => number = () => 1): number =>
  roundTo(
    rows.reduce((sum, row) => sum + number(row[field]) * signOf(row), 0),
    4,
  );
/** Keeps some fields of a row, in this order. */
export const only = (fields: string) => {
  const names = fields.split(' ');
  return (row: Data): Data => Object.fromEntries(names.map((name) => [name, row[name]]));
};
export const withNumbers = (rows: readonly Data[]): Data[] => rows.map((row, index) => ({ ...row, SNo: index + 1 }));
/** A part of a query, with its values. */
export type Clause = [sql: string, ...values: (string | number)[]];

export const among = (column: string, values: Iterable<unknown>): Clause => [
  `${column} IN (SELECT value FROM json_each(?))`,
  JSON.stringify([...values]),
];

/** Asks the book for the rows that meet all conditions, one after the other; `rest` groups and sorts them. */
export const eachWhere = ({ database }: Context, select: Clause, conditions: Clause[], rest = ''): Iterable<Data> =>
  database
    .prepare(`${select[0]} WHERE ${conditions.map(([sql]) => sql).join(' AND ')} ${rest}`)
    .iterate(...[select, ...conditions].flatMap(([, ...values]) => values));

export const rowsWhere = (...query: Parameters<typeof eachWhere>): Data[] => [...eachWhere(...query)];

/** Filters by names: the parameter with the names, and the field of the master. */
const ofAccounts: Record<string, string> = {
  SelectedCityNames: 'City',
  SelectedAreaNames: 'Area',
  SelectedStateNames: 'State',
  SelectedZoneNames: 'Zone',
  SelectedCountryNames: 'Country',
  SelectedStreetNames: 'Street',
  SelectedPostalCodeNames: 'PostalCode',
};
const ofProducts: Record<string, string> = {
  SelectedProductGroupNames: 'Group',
  SelectedProductCategoryNames: 'Category',
  SelectedMfrNames: 'MfrName',
  SelectedProductBrandNames: 'Brand',
  SelectedDrugNames: 'Drug',
  SelectedHSNCodeNames: 'HSNCode',
  SelectedUnitNames: 'UnitName',
  SelectedPackingNames: 'Packing',
};

function named(DTO: Data, filters: Record<string, string>): (master: Data) => boolean {
  const wanted = Object.entries(filters)
    .map(([field, own]) => ({ own, names: String(DTO[field] ?? '').toLowerCase() }))
    .filter(({ names }) => names);
  return (master) =>
    wanted.every(({ own, names }) => {
      const name = String(master[own]).toLowerCase();
      // A name may hold commas itself.
      return name && `, ${names}, `.includes(`, ${name}, `);
    });
}

const accountOf = (account: Data, groups: ReadonlyMap<number, string>, subgroups: ReadonlyMap<number, string>) => {
  const { AccountID, AccountName, AliasName = '', GroupID, Detail = {}, Addresses = [], Subgroups = [] } = account;
  const {
    Street = '',
    Area = '',
    City = '',
    PostalCode = '',
    State = '',
    Country = '',
    Zone = '',
  } = Addresses[0] ?? {};
  const { MobileNo = '', PhoneNo = '', EMail = '' } = Addresses[0] ?? {};
  return {
    AccountID,
    AccountName,
    AliasName,
    GroupID,
    GroupName: groups.get(GroupID) ?? '',
    MobileNo,
    PhoneNo,
    Street,
    Area,
    City,
    PostalCode,
    State,
    Country,
    Zone,
    Email: EMail,
    GSTNo: Detail.GSTNo ?? '',
    PhoneNos: [MobileNo, PhoneNo].filter(Boolean).join(', '),
    RegistrationType: Detail.RegistrationType ?? '',
    CreditDays: number(Detail.CreditDays),
    CreditLimit: number(Detail.CreditLimit),
    BillingAddress: [streetOf(Addresses[0] ?? {}), City, PostalCode].filter(Boolean).join(', '),
    SubGroup: Subgroups.map(({ SubgroupID }: Data) => subgroups.get(SubgroupID)).join(', '),
  };
};

const productOf = (product: Data) => {
  const { ProductID, ProductName, AliasName = '', PrintName = '', GroupName = '', UnitName = '' } = product;
  const { CategoryName = '', BrandName = '', Mfr = '', Drug = '', Packing = '', HSNCode = '' } = product;
  const { MRP, SalesRate, CostRate, PurchaseRate, GSTRate } = product;
  return {
    ProductID,
    ProductName,
    ProductCode: AliasName,
    AliasName,
    PrintName,
    Group: GroupName,
    UnitName,
    HSNCode,
    Category: CategoryName,
    Brand: BrandName,
    MfrName: Mfr,
    Drug,
    Packing,
    GSTRate: number(GSTRate),
    MRP: number(MRP),
    SalesRate: number(SalesRate),
    CostRate: number(CostRate),
    PurchaseRate: number(PurchaseRate),
  };
};

/** Reads what every report needs. An account holder's reports know no account but his own. */
export function requestOf(name: Screen, DTO: Data, context: Context): Request {
  const { store, place, caller } = context;
  const groups = store.names('AccountGroup');
  const subgroups = store.names('Subgroup');
  const accounts = new Map<number, Data>();
  for (const account of store.list('Account')) accounts.set(account.AccountID, accountOf(account, groups, subgroups));

  const own = caller.kind === 'Account' ? [caller.id] : ids(DTO.AccountIDs);
  const [inGroups, inSubgroups] = [ids(DTO.AccountGroupIDs), String(DTO.SelectedSubGroupNames ?? '')];
  // An account that was chosen by itself counts, whatever groups were chosen before.
  const below = !own.length && inGroups.length && groupsBelow(store, ...inGroups);
  const accountFits = named(DTO, ofAccounts);
  const fits = (account: Data) =>
    (!own.length || own.includes(account.AccountID)) &&
    (!below || below.has(account.GroupID)) &&
    (!inSubgroups || (account.SubGroup && inSubgroups.includes(account.SubGroup))) &&
    accountFits(account);

  // Ledgers and balances never ask for products.
  let goods: Pick<Request, 'products' | 'someProducts'> | undefined;
  return {
    name,
    DTO,
    context,
    accounts,
    to: dayOf(DTO.ToDate) || '9999-12-31',
    from: dayOf(DTO.FromDate) || `${place.year}-04-01`,
    chosenAccounts: new Map([...accounts].filter(([, account]) => fits(account))),
    get products() {
      return (goods ??= goodsOf(store, DTO)).products;
    },
    get someProducts() {
      return (goods ??= goodsOf(store, DTO)).someProducts;
    },
  };
}

function goodsOf(store: Store, DTO: Data): Pick<Request, 'products' | 'someProducts'> {
  const own = ids(DTO.ProductIDs);
  const fits = named(DTO, ofProducts);
  const everything = store.list('Product');
  const products = everything
    .map(productOf)
    .filter((product) => (!own.length || own.includes(product.ProductID)) && fits(product));
  return {
    products: new Map(products.map((product) => [product.ProductID, product])),
    someProducts: products.length < everything.length,
  };
}

/** Whether any parameter leaves accounts out. */
export const filtersAccounts = ({ accounts, chosenAccounts }: Request): boolean => chosenAccounts.size < accounts.size;

const months = 'Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec'.split(' ');

/** "Apr 2026" */
export const monthOf = (day: string): string => `${months[Number(day.slice(5, 7)) - 1]} ${day.slice(0, 4)}`;

/** Adds fields up over groups of rows; a group keeps the other fields of its first row. */
export function total(
  rows: readonly Data[],
  key: (row: Data) => unknown,
  fields: readonly string[],
  signOf?: (row: Data) => number,
): Data[] {
  return [...Map.groupBy(rows, key).values()].map((group) => ({
    ...group[0],
    ...Object.fromEntries(fields.map((field) => [field, add(group, field, signOf)])),
  }));
}

/** Which of the five brackets an age in days falls into. The limits are parameters; unless given, months. */
export function ageOf(DTO: Data, days: number): number {
  const limits = [30, 60, 90, 120].map((limit, index) => (DTO[`Age${index + 1}`] ||= limit));
  const bracket = limits.findIndex((limit) => days <= limit);
  return bracket < 0 ? 5 : bracket + 1;
}
