import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { dayOf, daysBetween, dayText } from '../../basics/time.ts';
import { ids, number } from '../../basics/values.ts';
import { accountGroups, groupsBelow } from '../../masters/business/groups.ts';
import { usedIDs } from '../../masters/business/references.ts';
import { sellersOfAccounts } from '../../masters/parties/accounts.ts';
import { balancesOn } from '../accounts/balances.ts';
import { askedFor } from '../accounts/bill-reports.ts';
import { billsOf } from '../accounts/open-bills.ts';
import { companies, days, type Entries, goods, inPeriod, onDay, parties, since, until } from '../shared/entry.ts';
import { add, agedUntil, counted, only, type Report, type Request, round, withNumbers } from '../shared/request.ts';
import { placeAsked, vouchersOf } from '../shared/voucher-registers.ts';
import { balancesOf } from '../stock/movements.ts';
import { taxInRates } from '../stock/own-rates.ts';
import { accountRow, productRow } from './master-rows.ts';

const usedIn = ({ context: { database } }: Request, table: string, field: string) =>
  new Set(
    database
      .prepare(`SELECT DISTINCT ${field} AS id FROM ${table}`)
      .all()
      .map(({ id }) => Number(id)),
  );

const accountList: Report = (request) => {
  const { DTO, context, chosenAccounts } = request;
  const place = placeAsked(request);
  const type = String(DTO.RegisterType);
  const rows = context.store
    .list('Account')
    .filter(({ AccountID }) => chosenAccounts.has(AccountID))
    .map((account): Data => {
      const known = chosenAccounts.get(account.AccountID);
      // The complete list shows the numbers of the person to ask for, the others those of the party.
      return type === 'Complete List'
        ? { ...place, ...known, ...accountRow(account) }
        : { ...place, ...accountRow(account), ...known };
    });
  if (type === 'Unused Accounts') {
    const used = usedIDs(context.database, 'Account');
    return withNumbers(rows.filter(({ AccountID, IsFixed }) => !IsFixed && !used.has(AccountID)));
  }
  if (type === 'Duplicate Mobile') {
    const digits = ({ MobileNo }: Data) => String(MobileNo ?? '').replace(/\D/g, '');
    const same = Map.groupBy(rows, digits);
    return withNumbers(
      rows
        .filter((row) => digits(row) && same.get(digits(row))!.length > 1)
        .sort((one, other) => digits(one).localeCompare(digits(other))),
    );
  }
  const parties = type === 'Credit Days/Limit' || type === 'GST Details' || type === 'Address Book';
  const traders = groupsBelow(context.store, accountGroups.customers, accountGroups.vendors);
  return withNumbers(
    rows
      .filter(({ GroupID }) => !parties || traders.has(GroupID))
      .filter(({ GSTNo }) => type !== 'GST Details' || !isOn(DTO.ChkProductWise) || !GSTNo),
  );
};

const productList: Report = (request) => {
  const { DTO, context, products } = request;
  const place = placeAsked(request);
  const type = String(DTO.RegisterType);
  const stock = balancesOf(request, '9999-12-31');
  const used = usedIn(request, 'items', 'ProductID');
  const filled = isOn(DTO.ChkProductWise) || DTO.Status_Sort === 'In Stock';
  const rows = context.store
    .list('Product')
    .filter(({ ProductID }) => products.has(ProductID))
    .map((product): Data => {
      const known = products.get(product.ProductID)!;
      const Stock = stock.get(product.ProductID) ?? 0;
      return { ...place, ...productRow(context, product), ...known, Stock, LandingCost: known.CostRate };
    });
  if (type === 'Unused Products') {
    const named = usedIDs(context.database, 'Product');
    return withNumbers(rows.filter(({ ProductID }) => !named.has(ProductID)));
  }
  if (type === 'Margin Setup') {
    const suppliers = ids(DTO.AccountIDs);
    const taxIn = taxInRates(context);
    return rows
      .filter(({ PreferedVendorID }) => !suppliers.length || suppliers.includes(PreferedVendorID))
      .map((row) => {
        const earned = row.SalesRate / taxIn(row.ProductID);
        return {
          ...only('Group ProductName PreferedVendor PurchaseRate CostRate SalesRate MRP ProductID')(row),
          ProfitPercent: earned ? round((1 - row.CostRate / earned) * 100) : 0,
          MarkupPercent: row.CostRate ? round((earned / row.CostRate - 1) * 100) : 0,
        };
      });
  }
  if (type === 'Rate List') return rows.filter(({ Stock }) => !filled || Stock > 0);
  return withNumbers(rows.filter(({ ProductID }) => !isOn(DTO.ChkProductWise) || used.has(ProductID)));
};

/** Which of the trades a sales person serves, as the register types name them; all of them unless his record says one. */
const trades = ['All', 'For Sales Only', 'For Purchase Only'];

const people: Report = ({ DTO, context: { store } }) =>
  withNumbers(
    store
      .list('User')
      .filter(({ IsSalesPerson }) => IsSalesPerson)
      .filter(
        ({ SalesPersonType }) => !trades.indexOf(DTO.RegisterType) || trades[SalesPersonType] === DTO.RegisterType,
      )
      .map(({ UserID, UserName, MobileNo = '', EMail = '', Address = {} }) => {
        const { Area = '', City = '' } = Address;
        return { UserID, UserName, Area, City, MobileNo, Email: EMail };
      }),
  );

/** Accounts of a group that joined in the period: on the day in their record, or with their first voucher. */
const newAccounts =
  (group: number): Report =>
  (request) => {
    const { context, chosenAccounts, from, to } = request;
    const place = placeAsked(request);
    const groups = groupsBelow(context.store, group);
    const everybody = context.store.list('Account');
    const sellers = sellersOfAccounts(context.store);
    const joined = new Map(everybody.map((account) => [account.AccountID, dayOf(account.Detail?.DateOfIncorporation)]));
    const first = context.database
      .prepare(
        'SELECT AccountID, min(VouDate) AS day FROM vouchers WHERE CompanyID = ? AND NOT IsCancelled GROUP BY AccountID',
      )
      .all(context.place.CompanyID) as Data[];
    for (const { AccountID, day } of first) if (!joined.get(AccountID)) joined.set(AccountID, day);
    return withNumbers(
      [...chosenAccounts.values()]
        .filter(({ AccountID, GroupID }) => {
          const day = joined.get(AccountID);
          return day && day >= from && day <= to && groups.has(GroupID);
        })
        .map((account) => ({
          ...place,
          ...account,
          Alias: account.AliasName,
          SalesPerson: sellers.get(account.AccountID),
          DateOfIncorporation: dayText(joined.get(account.AccountID)!),
        })),
    );
  };

/** Customers who bought nothing for some days. */
const withoutSales: Report = (request) => {
  const { DTO, context, chosenAccounts, to } = request;
  const place = placeAsked(request);
  const customers = groupsBelow(context.store, accountGroups.customers);
  const sales = Map.groupBy(vouchersOf(request, ['Sale']), ({ AccountID }) => AccountID);
  const conditions = counted(request, 'postings');
  // Also one before the period says how long it is since.
  const lastSale = context.database.prepare(
    `SELECT postings.VouDate AS day FROM postings JOIN vouchers USING (VouID)
     WHERE postings.AccountID = ? AND postings.VouDate <= ? AND postings.CompanyID = ? AND VoucherType = 'Sale'
       AND vouchers.AccountID = postings.AccountID ${conditions.map(([sql]) => `AND ${sql}`).join(' ')}
     ORDER BY postings.VouDate DESC LIMIT 1`,
  );
  const values = conditions.flatMap(([, ...own]) => own);
  return withNumbers(
    [...chosenAccounts.values()]
      .filter(({ GroupID }) => customers.has(GroupID))
      .map((account): Data => {
        const own = sales.get(account.AccountID) ?? [];
        const last = lastSale.get(account.AccountID, to, context.place.CompanyID, ...values)?.day as string | undefined;
        const SalesValue = add(own, 'Amount');
        const since = last
          ? { LastSalesDate: dayText(last), Days: daysBetween(last, agedUntil(request)) }
          : { Days: null };
        return { ...place, ...account, Group: account.GroupName, SalesValue, ...since };
      })
      .filter(({ Days }) => Days === null || Days >= (number(DTO.DueDays) || 30)),
  );
};

const overLimit: Report = (request) => {
  const balances = balancesOn(request, request.to);
  // Whoever owes nothing in all is not late, though his money was never set against his bills.
  const late = askedFor(billsOf(request, false)).filter(({ onAccount }) => !onAccount);
  const bills = Map.groupBy(late, ({ AccountID }) => AccountID);
  const place = placeAsked(request);
  return [...request.chosenAccounts.values()].flatMap((account) => {
    const { AccountID, GroupName, CreditDays, CreditLimit } = account;
    const row = { ...place, ...account, Group: GroupName };
    const balance = balances.get(AccountID) ?? 0;
    const oldest = Math.max(0, ...(bills.get(AccountID) ?? []).map(({ age }) => age));
    return [
      ...(CreditLimit && balance > CreditLimit
        ? [{ ...row, Description: 'Credit Limit', CrDays_Limit: CreditLimit, Bills_AcBalance: balance }]
        : []),
      ...(CreditDays && oldest > CreditDays
        ? [{ ...row, Description: 'Credit Days', CrDays_Limit: CreditDays, Bills_AcBalance: oldest }]
        : []),
    ];
  });
};

const newProducts: Report = (request) => {
  const { context, products, from, to } = request;
  const place = placeAsked(request);
  const first = context.database
    .prepare('SELECT ProductID, min(VouDate) AS day FROM movements WHERE CompanyID = ? GROUP BY ProductID')
    .all(context.place.CompanyID);
  const fresh = new Set(
    first.filter(({ day }) => String(day) >= from && String(day) <= to).map(({ ProductID }) => Number(ProductID)),
  );
  return withNumbers(
    [...products.values()]
      .filter(({ ProductID }) => fresh.has(ProductID))
      .map((product) => ({ ...place, ...product, GroupName: product.Group })),
  );
};

export const listReports = {
  AccountList: {
    rows: accountList,
    options: [parties],
    types: ['Complete List', 'Address Book', 'Credit Days/Limit', 'GST Details', 'Duplicate Mobile', 'Unused Accounts'],
    more: { CmdEfilingText: 'E-Filing' },
  },
  ProductList: {
    rows: productList,
    options: [goods],
    types: ['Complete List', 'Rate List', 'Margin Setup', 'Unused Products'],
    status: ['All', 'In Stock'],
    more: { LayoutAccountNameText: 'Account Name' },
    DTO: { ShowPurchaseRate: true, ShowCostRate: true, ShowSalesRate: true, ShowMRP: true },
  },
  SalespersonAddressReport: { rows: people, options: [], types: trades },
  NewCustomers: { rows: newAccounts(accountGroups.customers), options: [since, until, companies, parties] },
  NewVendors: { rows: newAccounts(accountGroups.vendors), options: [since, until, companies, parties] },
  NoSalesCustomers: { rows: withoutSales, options: [...inPeriod, parties], parts: days, DTO: { DueDays: 30 } },
  CreditLimitExceededCustomers: { rows: overLimit, options: [...onDay, parties] },
  NewProducts: { rows: newProducts, options: [since, until, companies] },
} satisfies Entries;
