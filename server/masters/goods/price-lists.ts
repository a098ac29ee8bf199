import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { dashedDay } from '../../../src/app/kit/dates.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { transaction } from '../../basics/database.ts';
import type { Store } from '../../basics/store.ts';
import { dayOf, later, today } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { digestOf } from '../../people/tries.ts';
import { isNext } from '../business/dated-rows.ts';
import { demandKeeping, drop, keep } from '../business/keeping.ts';
import { setup } from '../business/settings.ts';
import { productsFor, ratesIn } from './products.ts';

/** How a row of a price list makes a price, and of what. */
export const priceMethods = ['RATE', 'DISCOUNT %', 'MARKUP %'];
export const priceBases = ['SALES RATE', 'MRP', 'COST RATE', 'PURCHASE RATE'];

/** The lists by which goods are grouped, with the fields in which a product names its entry and a price row has its id. */
const groupings = [
  ['ProductGroup', 'GroupName', 'GroupID'],
  ['ProductCategory', 'CategoryName', 'CategoryID'],
  ['ProductBrand', 'BrandName', 'BrandID'],
] as const;

/** Products know their group, category and brand by name; price lists and clients need the ids. */
function groupingOf(store: Store): (product: Data) => Data {
  const ids = groupings.map(([kind, name, id]) => {
    const entries = [...store.names(kind)].map(([entry, called]) => [called.toLowerCase(), entry] as const);
    return { name, id, known: new Map(entries) };
  });
  return (product) =>
    Object.fromEntries(
      ids.map(({ name, id, known }) => [id, known.get(String(product[name] ?? '').toLowerCase()) ?? 0]),
    );
}

/** The ids of the group, category and brand of a single product. */
export const goodsOf = (store: Store, product: Data): Data =>
  Object.fromEntries(
    groupings.map(([kind, name, id]) => [id, store.find(kind, String(product[name] ?? ''))?.ComboID ?? 0]),
  );

/** What a row shows of its product. */
function productColumns(context: Context): (product: Data) => Data {
  const complete = productsFor(context);
  const grouping = groupingOf(context.store);
  return (product) => {
    const { ProductID, ProductName, AliasName, UnitID, GSTRate, HSNCode, ...rates } = complete(product);
    const told = { TaxRate: GSTRate, HSNCode, ...ratesIn(rates) };
    return { ProductID, ProductCode: AliasName, ProductName, UnitID, ...told, ...grouping(product) };
  };
}

/** The rows of a list as its screen shows them. */
export function priceRows(context: Context, listID: number): Data[] {
  const columns = productColumns(context);
  const products = new Map(context.store.list('Product').map((product) => [product.ProductID, product]));
  return context.database
    .prepare('SELECT * FROM price_rows WHERE PricelistID = ? ORDER BY SNo')
    .all(listID)
    .map(({ Rate, ...row }, index) => {
      const product = products.get(row.ProductID);
      return { ...row, SNo: index + 1, Rate1: Rate, IsTemp: false, ...(product && columns(product)) };
    });
}

/** A row for every product that is sold. The screen proposes its price, and nothing is stored yet. */
export function proposedRows(context: Context): Data[] {
  const columns = productColumns(context);
  const here = productsFor(context);
  return context.store
    .list('Product')
    .filter((product) => !here(product).IsInActive)
    .map((product, index) => ({ PricelistDetailID: 0, SNo: index + 1, IsTemp: false, ...columns(product) }));
}

/** The rows stand in a table. By their digest the record tells two saves apart that differ in nothing but prices. */
const digestOfPrices = (rows: readonly Data[]): string =>
  digestOf(
    rows.map((row) => [
      row.ProductID,
      row.GroupID,
      row.CategoryID,
      row.BrandID,
      row.ApplicableOn,
      row.Method,
      row.Rate1,
    ]),
  );

/**
 * Stores a list with its rows, and answers its id. Stored rows that are neither sent nor taken out stay: others may have added
 * them.
 */
export function savePriceList(context: Context, list: Data, sent: readonly Data[], gone: readonly unknown[]): number {
  demandKeeping(context, 'PriceList', list, ['PriceList']);
  const { database, store } = context;
  if (!String(list.AliasName ?? '').trim()) throw new Refusal('Alias is required.');
  const from = beginOf(store, list);
  const upTo = dayOf(list.ApplicableUpTo);
  if (from && upTo && upTo < from) throw new Refusal('The period ends before it begins.');
  const rows = sent.filter((row) =>
    ['ProductID', 'GroupID', 'CategoryID', 'BrandID'].some((field) => number(row[field])),
  );
  // The blank row for the next goods takes the terms of the list, too. Alone, it would be a list that prices nothing.
  if (!rows.length && sent.some((row) => number(row.Rate1)))
    throw new Refusal('The rate is for no goods yet. Choose a product, group, category or brand in its row.');
  for (const row of rows) checkRow(context, row);
  const before = store.get('PriceList', list.PricelistID);
  const areNext: boolean = isNext(before, list);
  if (before && areNext) return beginNext(context, before, list, rows);
  const isOld = list.Revision !== undefined && list.Revision !== before?.Revision;
  return transaction(database, () => {
    const record = { ...list, ApplicableFrom: from, ApplicableUpTo: upTo, Prices: digestOfPrices(rows) };
    const { PricelistID } = keep(context, 'PriceList', record, ['PriceList']);
    // An old list that is not refused has been stored already, and its reply got lost.
    if (before && isOld) return PricelistID;
    if (before && from && from !== dayOf(before.ApplicableFrom))
      moveEnd(context, before, { ApplicableUpTo: later(from, -1), FollowedBy: PricelistID });
    const remove = database.prepare('DELETE FROM price_rows WHERE PricelistDetailID = ? AND PricelistID = ?');
    for (const id of gone) remove.run(number(id), PricelistID);
    // Two rows may have changed places, so all of them leave first.
    for (const row of rows) remove.run(number(row.PricelistDetailID), PricelistID);
    const add = database.prepare('INSERT OR IGNORE INTO price_rows VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)');
    rows.forEach((row, index) => {
      const ProductID = number(row.ProductID);
      // Which group a product belongs to is the product's own affair.
      const goods = ['GroupID', 'CategoryID', 'BrandID'].map((field) => (ProductID ? 0 : number(row[field])));
      const terms = [row.ApplicableOn, row.Method, number(row.Rate1)];
      const id = number(row.PricelistDetailID) || null;
      if (!add.run(id, PricelistID, index + 1, ProductID, ...goods, ...terms).changes)
        throw new Refusal(`${calledBy(context, row)} stands in the list twice.`);
    });
    return PricelistID;
  });
}

/**
 * The next prices have a list of their own. The one until now ends the day before, and whoever has it goes on with the next
 * (`FollowedBy`).
 */
function beginNext(context: Context, before: Data, list: Data, rows: readonly Data[]): number {
  const from = dayOf(list.ApplicableFrom);
  const next = context.store.get('PriceList', before.FollowedBy);
  // The same again is a save whose reply was lost.
  if (next && dayOf(next.ApplicableFrom) === from && next.Prices === digestOfPrices(rows)) return next.PricelistID;
  const [eve, ends] = [later(from, -1), dayOf(before.ApplicableUpTo)];
  const isNamed = list.PricelistName !== before.PricelistName;
  const PricelistName = isNamed
    ? list.PricelistName
    : `${before.PricelistName.replace(/ from \d\d-\d\d-\d{4}$/, '')} from ${dashedDay(from)}`;
  return transaction(context.database, () => {
    const ended = { ...before, Revision: list.Revision, ApplicableUpTo: ends && ends < eve ? ends : eve };
    const kept = keep(context, 'PriceList', ended, ['PriceList']);
    // Others may have been typed over the same list before.
    const fresh = { ...list, PricelistID: 0, Revision: undefined, PricelistName, FollowedBy: before.FollowedBy };
    const FollowedBy = savePriceList(
      context,
      fresh,
      rows.map((row) => ({ ...row, PricelistDetailID: 0 })),
      [],
    );
    context.store.put('PriceList', { ...kept, FollowedBy });
    return FollowedBy;
  });
}

/** The list whose next prices some list has. */
const listBefore = (store: Store, id: unknown): Data | undefined =>
  number(id) ? store.list('PriceList').find(({ FollowedBy }) => FollowedBy === id) : undefined;

/**
 * The day from which a list holds, "" for any. Next prices end those before them, and so need one: whoever takes their day out wants
 * them now, unless they have begun already.
 */
function beginOf(store: Store, list: Data): string {
  const from = dayOf(list.ApplicableFrom);
  if (from || !listBefore(store, list.PricelistID)) return from;
  const planned = dayOf(store.get('PriceList', list.PricelistID)?.ApplicableFrom);
  return planned && planned < today() ? planned : today();
}

/** A list ends the day before its next prices begin. Where these get another day, or are deleted, that end moves along. */
function moveEnd({ store }: Context, next: Data, { ApplicableUpTo, FollowedBy }: Data): void {
  const before = listBefore(store, next.PricelistID);
  if (!before) return;
  const from = dayOf(next.ApplicableFrom);
  // Somebody may have given it another end by himself.
  const isOwnEnd = !!from && dayOf(before.ApplicableUpTo) !== later(from, -1);
  const Revision = number(before.Revision) + 1;
  store.put('PriceList', { ...before, FollowedBy, Revision, ...(!isOwnEnd && { ApplicableUpTo }) });
}

export function deletePriceList(context: Context, id: number): void {
  const { database, store } = context;
  const list = store.get('PriceList', id) ?? {};
  const { ApplicableUpTo, FollowedBy } = list;
  transaction(database, () => {
    drop(context, 'PriceList', id, ['PriceList']);
    database.prepare('DELETE FROM price_rows WHERE PricelistID = ?').run(id);
    moveEnd(context, list, { ApplicableUpTo, FollowedBy });
  });
}

/** The goods of a row, in words. */
function calledBy({ store }: Context, row: Data): string {
  const product = store.get('Product', row.ProductID)?.ProductName;
  const names = groupings.map(([kind, , id]) => store.get(kind, row[id])?.ComboName).filter(Boolean);
  return `"${product ?? names.join(', ')}"`;
}

export function checkRow(context: Context, row: Data): void {
  const rate = number(row.Rate1);
  if (!priceMethods.includes(row.Method) || !priceBases.includes(row.ApplicableOn))
    throw new Refusal(`Choose the method of ${calledBy(context, row)}.`);
  if (rate < 0) throw new Refusal(`The rate of ${calledBy(context, row)} cannot be negative.`);
  if (row.Method === 'DISCOUNT %' && rate > 100)
    throw new Refusal(`A discount cannot be above 100 %: ${calledBy(context, row)}.`);
}

/** The price lists that a person can choose; those for one kind of voucher, if it is told. */
export function openLists(store: Store, kind?: VoucherKind): Data[] {
  const isOffered = isOn(setup(store).Company.EnablePriceList) && (!kind || (kind.trade && !kind.internal));
  const side = { sells: 'Sale', buys: 'Purchase' }[kind?.trade as 'sells' | 'buys'];
  return (isOffered ? store.list('PriceList') : [])
    .filter((list) => !isOn(list.IsInactive) && (!side || list.PricelistVoucherType === side))
    .map(({ PricelistID, PricelistName, AccountID }) => ({ PricelistID, PriceListName: PricelistName, AccountID }));
}
