import { isInBatches } from '../../../src/app/core/constants/vocabulary.ts';
import { voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { type Context, type Handler, Refusal } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { compareNames, number } from '../../basics/values.ts';
import { accountGroups, groupsBelow, lineOf } from '../../masters/business/groups.ts';
import { seesParty } from '../../masters/business/rights.ts';
import { scopeOf } from '../../masters/business/roles.ts';
import { setup } from '../../masters/business/settings.ts';
import { type NamedProduct, productNames } from '../../masters/goods/product-names.ts';
import { keepsBatches, productsFor } from '../../masters/goods/products.ts';
import { groupsFor } from '../../masters/parties/accounts.ts';
import { mainAddress, streetOf } from '../../masters/parties/addresses.ts';
import { productFilter } from '../../reports/shared/filters.ts';
import { findCode } from '../../vouchers/batches/scanned-codes.ts';
import { parties } from '../../vouchers/checks/credit-limits.ts';
import { foundAccounts } from '../../masters/parties/found-accounts.ts';
import { balanceOf } from '../../vouchers/money/balances.ts';

const holds = (text: unknown, part: string) =>
  String(text ?? '')
    .toLowerCase()
    .includes(part);

/** Hits that begin with the text come first, whatever order they had. */
const beginningFirst = (rows: Data[], name: string, part: string): Data[] => {
  const begins = (row: Data) => holds(row[name].slice(0, part.length), part);
  return [...rows.filter(begins), ...rows.filter((row) => !begins(row))];
};

/**
 * What a bill is written for, an "Expense" or asset, is no account that could have sent it. A "Vendor" can be a customer who supplies, too.
 * Other searches want all of them.
 */
function accountsOf(store: Store, kind: unknown): (account: Data) => boolean {
  if (kind === 'Vendor') {
    const vendors = groupsBelow(store, accountGroups.vendors);
    return ({ GroupID, UseAsDrCr }) => vendors.has(GroupID) || isOn(UseAsDrCr);
  }
  if (kind !== 'Expense' && kind !== 'Account') return () => true;
  const { assets, income, expenses, customers } = accountGroups;
  const owned = groupsBelow(store, assets, income, expenses);
  const people = groupsBelow(store, customers, accountGroups.bank, accountGroups.cash);
  return ({ GroupID }) => (owned.has(GroupID) && !people.has(GroupID)) === (kind === 'Expense');
}

/** Tests accounts for `seesParty`. All of a group are seen by the same people. */
function partiesSeen(context: Context): (account: Data) => boolean {
  const seen = new Map<unknown, boolean>();
  return (account) => {
    const { GroupID } = account;
    if (!seen.has(GroupID)) seen.set(GroupID, seesParty(context, account));
    return seen.get(GroupID)!;
  };
}
const inactive = ({ IsInActive }: Data): Data => (IsInActive ? { IsInActive: true } : {});

/** What people search while they type. */
export const searchOperations: Record<string, Handler> = {
  GetAccountMasterSearchList: ({ AMDTO, VoucherType }, context) => {
    const { AccountName = '', IncludeInactive, AcGroupIDs, ScreenID, Type } = AMDTO;
    const { store } = context;
    const trades = Object.values(voucherKinds).some(({ type, rows }) => type === VoucherType && rows === 'items');
    const part = String(AccountName).trim().toLowerCase();
    const wanted = AcGroupIDs ? String(AcGroupIDs).split(',').map(Number) : undefined;
    // Accounts below a group belong to it.
    const groups = groupsFor(context, ScreenID)
      .map((group) => group.GroupID)
      .filter((id) => !wanted || lineOf(store, id).some((group) => wanted.includes(group.GroupID)));
    const isKnown = partiesSeen(context);
    // No bills are written any more for who is inactive, but what is open is still paid.
    const isStillPaid = ({ AccountID }: Data) => !!VoucherType && !trades && balanceOf(context, AccountID) !== 0;
    const hits = foundAccounts(context.database)
      .filter((account) => holds(account.AccountName, part) || holds(account.AliasName, part))
      .filter((account) => IncludeInactive || !account.IsInActive || isStillPaid(account))
      .filter(({ GroupID }) => groups.includes(GroupID))
      .filter(scopeOf(context).account)
      .filter(accountsOf(store, Type))
      .filter(trades ? parties(store) : () => true)
      .map((account) => {
        const { AccountID, AccountName, GroupID, AliasName } = account;
        const { Area, City, MobileNo } = isKnown(account) ? account : { Area: '', City: '', MobileNo: '' };
        return { AccountID, AccountName, GroupID, AliasName, Area, City, MobileNo, ...inactive(account) };
      });
    return beginningFirst(hits, 'AccountName', part).slice(0, 1000);
  },

  GetAccountDetailByAccountID: ({ AccountID }, context) => {
    const { store } = context;
    const account = store.get('Account', AccountID);
    // Of accounts that are not his, nobody learns so much as the name.
    if (!account || !scopeOf(context).account(account)) return { AccountID: 0 };
    if (!seesParty(context, account)) return { AccountID, AccountName: account.AccountName };
    const address = mainAddress(account);
    const { Area, City, PostalCode, State, MobileNo, PhoneNo, EMail, ContactPerson } = address;
    const { TransportName, TransportMark } = address;
    return {
      AccountID,
      AccountName: account.AccountName,
      TransportName,
      TransportMark,
      GroupName: store.get('AccountGroup', account.GroupID)?.GroupName,
      Salesperson: store.get('User', account.SalesPersonUserID)?.UserName,
      QueryDoorNoStreet: streetOf(address),
      QueryAddress1: Area,
      QueryAddress2: [City, PostalCode].filter(Boolean).join(' '),
      QueryAddress3: State,
      QueryContactPerson: ContactPerson,
      QueryEMail: EMail,
      QueryMobileNo: MobileNo,
      QueryPhoneNo: PhoneNo,
      QueryGSTNo: account.Detail?.GSTNo,
    };
  },

  /** What somebody means who types a code in place of another one. */
  GetProductByCode: ({ SearchString, IncludeInactive }, context) => {
    const found = findCode(context, SearchString, isOn(IncludeInactive));
    if ('problem' in found) throw new Refusal(found.problem);
    const { ProductID } = found.product;
    const { BatchID = 0, BatchName = '' } = (found.isOfBatch && found.batch) || {};
    return { Message: '', ProductID, BatchID, BatchName, IsDivided: keepsBatches(context.store, found.product) };
  },

  products: ({ RptDTO: asked }, context) => {
    const { SearchValue = '', ChargeType, ProductBrandIDs, IncludeInactive, FirstHits } = asked;
    const { store, caller } = context;
    const fits = productFilter(asked, context, () => store.list('Product'));
    const part = String(SearchValue).trim().toLowerCase();
    const brands = ProductBrandIDs
      ? String(ProductBrandIDs)
          .split(',')
          .map((id) => store.get('ProductBrand', id)?.ComboName)
      : undefined;
    const complete = productsFor(context);
    const isWanted = (product: Data) =>
      (!brands || (product.BrandName && brands.includes(product.BrandName))) &&
      (IncludeInactive || !product.IsInActive) &&
      (!ChargeType || product.ChargeType === ChargeType);
    const whole = (found: Data): Data[] => {
      const product = (!fits || fits(found)) && complete(found);
      return product && isWanted(product) ? [product] : [];
    };
    // Lists to choose from are whole.
    const byName = () => store.list('Product').sort((one, other) => compareNames(one.ProductName, other.ProductName));
    const most = Math.min(number(FirstHits) || 1000, 1000);
    const shown = part ? productsNamed(context, part, most, whole) : byName().flatMap(whole);
    const isStaff = caller.kind === 'User';
    const seesStock = isStaff || isOn(setup(store).Company.ShowStockBalanceInProductSearchList);
    const stock = seesStock ? stockOf(context, shown) : undefined;
    return shown.map((product) => {
      const { ProductID, ProductName, GroupName, AliasName, UnitName, SalesRate, CostRate, MRP, GSTRate } = product;
      return {
        ...inactive(product),
        ProductID,
        ProductName,
        GroupName,
        AliasName,
        UnitName,
        MRP,
        GSTRate,
        ...(stock && { Stock: stock.get(ProductID) ?? 0 }),
        IsExact: !!product.IsExact,
        IsDivided: isInBatches(product),
        ...(product.BatchID && { BatchID: product.BatchID, BatchName: product.BatchName }),
        ...(isStaff && { SalesRate, CostRate }),
      };
    });
  },
};

/**
 * The products that a typed text finds, those first whose name begins with it. `IsExact` marks one that it names whole, or by
 * its code: Enter chooses that one, however many others come before it. A search runs at every key, so of the others only so many
 * are read as are asked for.
 */
function productsNamed(context: Context, part: string, most: number, whole: (found: Data) => Data[]): Data[] {
  const { database, store } = context;
  const named = productNames(database).filter(
    ({ codes: [name, code, barcode] }) => name.includes(part) || code.includes(part) || barcode === part,
  );
  // The label of a batch names its product too.
  if (!named.length) return labelled(context, part).flatMap(whole);
  const begins = ({ codes: [name] }: NamedProduct) => name.startsWith(part);
  const shown: Data[] = [];
  for (const { ProductID, codes } of [...named.filter(begins), ...named.filter((own) => !begins(own))]) {
    const IsExact = codes.includes(part);
    if (shown.length < most || IsExact) shown.push(...whole({ ...store.get('Product', ProductID), IsExact }));
  }
  return shown;
}

function labelled(context: Context, code: string): Data[] {
  const found = findCode(context, code, true);
  if ('problem' in found) return [];
  const { BatchID, BatchName } = (found.isOfBatch && found.batch) || {};
  return [{ ...found.product, IsExact: true, BatchID, BatchName }];
}

/** What lies of these products at the location, by their ids. */
function stockOf({ database, place }: Context, products: readonly Data[]): Map<number, number> {
  const rows = database
    .prepare(
      `SELECT ProductID, round(sum(Qty), 4) AS stock FROM lying
       WHERE CompanyID = ? AND LocationID = ? AND ProductID IN (SELECT value FROM json_each(?)) GROUP BY ProductID`,
    )
    .all(place.CompanyID, place.LocationID, JSON.stringify(products.map(({ ProductID }) => ProductID)));
  return new Map(rows.map(({ ProductID, stock }) => [Number(ProductID), Number(stock)]));
}
