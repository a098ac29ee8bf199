import type { Screen } from '../../../src/app/core/constants/screens.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { at, type Context } from '../../basics/context.ts';
import { remembered } from '../../basics/remembered.ts';
import { Store } from '../../basics/store.ts';
import { dayOf, firstDayOf, today } from '../../basics/time.ts';
import { ids, number } from '../../basics/values.ts';
import { accountGroups, groupsBelow } from '../../masters/business/groups.ts';
import { atOwnLocations, ownVouchers, workplaces } from '../../masters/business/rights.ts';
import { ownAccounts } from '../../masters/business/roles.ts';
import { detailsAt, ratesAt } from '../../masters/goods/products.ts';
import { streetOf } from '../../masters/parties/addresses.ts';
import type { Clause } from './clauses.ts';
import { accountFilter, none, productFilter, voucherFilter } from './filters.ts';
import { rowFilter, vouchersWith } from './row-filters.ts';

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
  /** The accounts of the caller, and the products, that pass the filters. */
  chosenAccounts: ReadonlyMap<number, Data>;
  products: ReadonlyMap<number, Data>;
  /** Whether the parameters leave accounts or products out. */
  someAccounts: boolean;
  someProducts: boolean;
  /** The companies whose books are read; the one in which the person works unless others were chosen. */
  companies: readonly number[];
  /** What a voucher must meet to count, besides its company, day and kind; nothing while all of them do. */
  vouchers: Clause[];
  /** What a row of such a voucher must meet to count, besides its product; nothing while all of them do. */
  rows: Clause[];
  /** Whether the parameters may leave out some rows of a voucher that counts. */
  someRows: boolean;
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
/** An address as reports can write it. Older books may hold a record in the place of a text, and one must not stop them all. */
const readable = (address: Data = {}): Data =>
  Object.values(address).some((value) => value && typeof value === 'object')
    ? Object.fromEntries(Object.entries(address).filter(([, value]) => typeof value !== 'object'))
    : address;

const accountOf = (account: Data, groups: ReadonlyMap<number, string>, subgroups: ReadonlyMap<number, string>) => {
  const { AccountID, AccountName, AliasName = '', GroupID, UseAsDrCr, Detail = {}, Addresses = [] } = account;
  const { Subgroups = [] } = account;
  const main = readable(Addresses[0]);
  const { Street = '', Area = '', City = '', PostalCode = '', State = '', Country = '', Zone = '' } = main;
  const { MobileNo = '', PhoneNo = '', EMail = '' } = main;
  return {
    AccountID,
    AccountName,
    AliasName,
    GroupID,
    UseAsDrCr,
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
    BillingAddress: [streetOf(main), City, PostalCode].filter(Boolean).join(', '),
    SubGroup: Subgroups.map(({ SubgroupID }: Data) => subgroups.get(SubgroupID)).join(', '),
  };
};

/** A product with its rates at a place. */
const productOf = (product: Data, rates: Data, Division: string, CommodityCode: unknown) => {
  const { ProductID, ProductName, AliasName = '', PrintName = '', GroupName = '', UnitName = '' } = product;
  const { CategoryName = '', BrandName = '', Mfr = '', Drug = '', Packing = '', HSNCode = '' } = product;
  const { MRP, SalesRate, WholesaleRate, CostRate, PurchaseRate } = rates;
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
    Division,
    CommodityCode,
    MfrName: Mfr,
    Drug,
    Packing,
    GSTRate: number(product.GSTRate),
    MRP: number(MRP),
    SalesRate: number(SalesRate),
    WsRate: number(WholesaleRate),
    CostRate: number(CostRate),
    PurchaseRate: number(PurchaseRate),
  };
};

/** The vouchers that a report is to be about; none where it is asked for one that is not saved yet. */
export const vouchersAsked = ({ VouIDs }: Data): number[] | undefined =>
  String(VouIDs ?? '').trim() ? ids(VouIDs) : undefined;

/** Reports about accounts and what they owe. Their "Sales Person" is the one who looks after the account. */
const ofAccounts: readonly Screen[] = [
  'Ledger',
  'GroupLedger',
  'TrialBalance',
  'DebtorsList',
  'CreditorsList',
  'BillsReceivable',
  'BillsPayable',
  'PendingBills',
  'PaymentReminder',
  'CollectionBook',
  'CollectionRegister',
  'InterestCalculation',
  'AccountList',
  'NewCustomers',
  'NewVendors',
  'NoSalesCustomers',
  'CreditLimitExceededCustomers',
];

/** Reports about the business as a whole. Whoever has a right on one sees all of it, whatever accounts his role names. */
const whole: readonly Screen[] = ['BusinessSummary'];

/** All accounts by name, as they are stored. Reading thousands of them took longer than many a report. */
const storedAccounts = remembered('Account', (database): readonly Data[] => new Store(database).list('Account'));

/** Reads what every report needs. An account holder's reports know no account but his own. */
export function requestOf(name: Screen, DTO: Data, asked: Context): Request {
  const companies = companiesOf(DTO, asked);
  const context = at(asked, { CompanyID: companies[0] });
  const { store, place, caller } = context;
  const groups = store.names('AccountGroup');
  const subgroups = store.names('Subgroup');
  const chosen = DTO.SelectedAccountNames === none ? [0] : ids(DTO.AccountIDs);
  const own = caller.kind === 'Account' ? [caller.id] : chosen;
  const inGroups = ids(DTO.AccountGroupIDs);
  // An account that was chosen by itself counts, whatever groups were chosen before.
  const below =
    !own.length &&
    inGroups.length &&
    // A line of a report about groups counts the accounts of its own group alone, and so does what stands behind it.
    (DTO.OwnAccountsOf === DTO.AccountGroupIDs ? new Set(inGroups) : groupsBelow(store, ...inGroups));
  const sellersChosen = DTO.SelectedSalesPersonNames === none ? [0] : ids(DTO.SalesPersonUserIDs);
  const trades = !ofAccounts.includes(name);
  const stored = storedAccounts(context.database);
  const fits = accountFilter(DTO, context, trades ? [] : sellersChosen, stored);
  const sellers = [trades ? sellersChosen : [], ids(DTO.RegisterSalesPersonIDs)].filter(({ length }) => length);
  const rows = rowFilter(DTO, context, sellers);
  const known = whole.includes(name) ? atOwnLocations(context) : ownVouchers(context);

  const mine = whole.includes(name) ? undefined : ownAccounts(asked);
  const traders = mine && groupsBelow(store, accountGroups.customers, accountGroups.vendors);
  const accounts = new Map<number, Data>();
  const chosenAccounts = new Map<number, Data>();
  let someAccounts = false;
  for (const record of stored) {
    const { AccountID, GroupID } = record;
    const account = accountOf(record, groups, subgroups);
    const isMine = !mine || mine.has(AccountID);
    // A customer or vendor of others has neither name nor address here, a ledger such as "Cash" has its name.
    const { GroupName, AccountName } = account;
    const told = { AccountID, GroupID, GroupName, AccountName: traders?.has(GroupID) ? '' : AccountName };
    accounts.set(AccountID, isMine ? account : told);
    const isWanted = (!own.length || own.includes(AccountID)) && (!below || below.has(GroupID)) && fits(record);
    if (!isWanted) someAccounts = true;
    else if (isMine) chosenAccounts.set(AccountID, account);
  }

  // Ledgers and balances never ask for products.
  let goods: Pick<Request, 'products' | 'someProducts'> | undefined;
  return {
    name,
    DTO,
    context,
    accounts,
    chosenAccounts,
    someAccounts,
    companies,
    to: dayOf(DTO.ToDate) || '9999-12-31',
    from: dayOf(DTO.FromDate) || firstDayOf(place.year),
    rows,
    vouchers: voucherFilter(DTO, context, [
      ...(known === 'true' ? [] : [[known] satisfies Clause]),
      ...vouchersWith(rows),
    ]),
    get products() {
      return (goods ??= goodsOf(context, DTO)).products;
    },
    get someProducts() {
      return (goods ??= goodsOf(context, DTO)).someProducts;
    },
    get someRows() {
      return rows.length > 0 || this.someProducts;
    },
  };
}

/** The chosen companies, as far as the caller may see them; a merged report is about all of these. */
function companiesOf(DTO: Data, context: Context): readonly number[] {
  const [wanted, all] = [ids(DTO.CompanyIDs), isOn(DTO.MergeAllLocationCompanies)];
  const own = context.place.CompanyID;
  if (context.caller.kind === 'Account' || (!wanted.length && !all)) return [own];
  const seen = workplaces(context, 'Company').map(({ CompanyID }): number => CompanyID);
  const chosen = wanted.length ? seen.filter((id) => wanted.includes(id)) : seen;
  return chosen.length ? chosen : [own];
}

/** A report reads the books of another company as if the person worked there. */
export function inCompany(request: Request, company: number): Request {
  const { companies, context } = request;
  // A copy would read all products, and few reports ask for them.
  const isThere = companies.length === 1 && companies[0] === company && context.place.CompanyID === company;
  return isThere ? request : { ...request, companies: [company], context: at(context, { CompanyID: company }) };
}

/**
 * All products as reports know them at a location, by name. There can be many thousands, and somebody who looks at his stock
 * asks again and again, each time with another option.
 */
const productsAt = remembered('Product', () => new Map<string, ReadonlyMap<number, Data>>());

function allProducts({ database, store, place: { LocationID } }: Context): ReadonlyMap<number, Data> {
  const divisions = store.names('Division');
  // Names of divisions are no part of the products, and can change without them.
  const key = JSON.stringify([LocationID, ...divisions]);
  const known = productsAt(database);
  const products =
    known.get(key) ??
    new Map<number, Data>(
      store
        .list('Product')
        .map((product) => [
          product.ProductID,
          productOf(
            product,
            ratesAt(product, LocationID),
            divisions.get(product.DivisionID) ?? '',
            detailsAt(product, LocationID).CommodityCode ?? '',
          ),
        ]),
    );
  // One place is enough: people seldom ask for the goods of several in turn.
  known.clear();
  known.set(key, products);
  return products;
}

function goodsOf(context: Context, DTO: Data): Pick<Request, 'products' | 'someProducts'> {
  const everything = allProducts(context);
  let list: readonly Data[] | undefined;
  const stored = () => (list ??= context.store.list('Product'));
  const [own, fits] = [ids(DTO.ProductIDs), productFilter(DTO, context, stored)];
  if (!own.length && !fits) return { products: everything, someProducts: false };
  const fitting =
    fits &&
    new Set(
      stored()
        .filter(fits)
        .map(({ ProductID }) => ProductID),
    );
  const products = new Map(
    [...everything].filter(([id]) => (!own.length || own.includes(id)) && (!fitting || fitting.has(id))),
  );
  return { products, someProducts: products.size < everything.size };
}

/** Keeps the rows of a table to the vouchers that count. */
export const counted = ({ vouchers }: Request, table: string): Clause[] =>
  vouchers.length
    ? [
        [
          `${table}.VouID IN (SELECT VouID FROM vouchers WHERE ${vouchers.map(([sql]) => sql).join(' AND ')})`,
          ...vouchers.flatMap(([, ...values]) => values),
        ],
      ]
    : [];

const months = 'Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec'.split(' ');

/** "Apr 2026" */
export const monthOf = (day: string): string => `${months[Number(day.slice(5, 7)) - 1]} ${day.slice(0, 4)}`;

/** Adds fields up over groups of rows; a group keeps the other fields of its first row, and no unit that is not that of all. */
export function total(
  rows: readonly Data[],
  key: (row: Data) => unknown,
  fields: readonly string[],
  signOf?: (row: Data) => number,
): Data[] {
  return [...Map.groupBy(rows, key).values()].map((group) => ({
    ...group[0],
    ...(group.some(({ UnitName }) => UnitName !== group[0].UnitName) && { UnitName: '' }),
    ...Object.fromEntries(fields.map((field) => [field, add(group, field, signOf)])),
  }));
}

/** The day until which goods grow old and people are late: the end of the period, or today where that is still to come. */
export const agedUntil = ({ to }: Request): string => (to < today() ? to : today());

/** Which of the five brackets an age in days falls into. The limits are parameters; unless given, months. */
export function ageOf(DTO: Data, days: number): number {
  const limits = [30, 60, 90, 120].map((limit, index) => (DTO[`Age${index + 1}`] ||= limit));
  const bracket = limits.findIndex((limit) => days <= limit);
  return bracket < 0 ? 5 : bracket + 1;
}
