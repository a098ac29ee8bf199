import type { DatabaseSync } from 'node:sqlite';
import { ComboTypes } from '../../../src/app/core/constants/vocabulary.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { kindOf, kinds } from '../../basics/store.ts';
import { ids as idsIn } from '../../basics/values.ts';
import { joinEntries } from './lists-after-merges.ts';

/**
 * By which fields other records name a master. Each field that ends with the id of its kind does: "SupplierAccountID" names
 * an account, and "TradingAccountIDs" several. Only what is called otherwise is listed here.
 */
interface Naming {
  ids?: string;
  /** Fields that hold the ids of several, such as "3,17". */
  lists?: string;
  names?: string;
  /** The kinds of masters that do so; unless given, all of them, and vouchers too. */
  among?: string;
  /**
   * How vouchers follow. They are papers that others hold too: a new name changes none of them, and a merge only what names
   * the master. An HSN code stays as it was declared, and banks that people typed are put right everywhere.
   */
  onPaper?: 'stays' | 'follows';
  /** Every voucher that posts or moves anything names it in a column as well, and is found by it. */
  inColumns?: true;
}

const namings: Record<string, Naming> = {
  Account: { ids: 'ContraID TaxcodeID TaxCodeID DefaultTaxCodeID', inColumns: true },
  AccountGroup: { among: 'Account AccountGroup Role Setting' },
  Product: { inColumns: true },
  User: { ids: 'SalespersonID' },
  Company: { lists: 'UserCompanies', among: 'User' },
  Location: { lists: 'UserLocations', among: 'User Warehouse' },
  LocationCompany: { ids: 'LocationTransferID' },
  Division: { lists: 'UserDivisions', among: 'User Product' },
  Role: { among: 'User Role' },
  VoucherType: { among: 'Role', inColumns: true },
  Transport: { names: 'TransportName' },
  GSTClass: { ids: 'TaxClassID', among: 'Product ProductGroup HSNCode CommodityCode' },
  HSNCode: { names: 'HSNCode', onPaper: 'stays' },
  BankName: { names: 'BankName', onPaper: 'follows' },
  UnitName: { ids: 'UnitID AlternateUnitID ParentUnitID WarehouseUnitID OldUnitID', names: 'UnitName' },
  ProductGroup: { names: 'GroupName', among: 'Product' },
  ProductCategory: { names: 'CategoryName', among: 'Product' },
  ProductBrand: { names: 'BrandName', among: 'Product' },
  CostCategory: { ids: 'ParentComboID', among: 'CostCenter' },
  TDSNatureOfPayments: { ids: 'NatureOfPaymentID', among: 'Account' },
  TDSDeducteeTypes: { ids: 'DeducteeTypeID', among: 'Account' },
  Matrix: { among: 'Product' },
  BOM: { among: 'BOM' },
  ModeOfPayment: { ids: 'CreditNoteMOPID' },
  PriceList: { ids: 'PriceListID' },
  Contract: { among: 'Contract ContractRecurrence Task' },
  Project: { among: 'Task' },
  ProjectTaskCategory: { ids: 'TaskCategoryID', lists: 'ProjectCategories', among: 'Project Task' },
  ProjectTaskPriority: { ids: 'PriorityID SMSTemplateID', among: 'ProjectTaskCategory Task' },
  ProjectTaskStatus: { ids: 'StatusID', among: 'Task' },
  Warehouse: { ids: 'CountedIn' },
};

const words = (text = '') => text.split(/\s+/).filter(Boolean);

/** Lists of what people and places have. No voucher has a field for them, so none is searched. */
const ofPeople = words(`Street Area City PostalCode State Country Zone Subgroup Grade Industry Referral Designation
  Nationality Gender`);

/** Lookup lists are named after their kind: a city by `City` or `CityID`. */
const namingOf = (kind: string): Naming =>
  namings[kind] ?? { ids: /^Matrix\d/.test(kind) ? kind : undefined, names: kind };

/** How the fields end that hold the id of a master: the field of its own id, or the name of its lookup list. */
const endingOf = (kind: string): string => (kind in kinds ? kindOf(kind).id : `${kind}ID`);

/** The longest comes first: "VoucherTypeLocationID" names no location, and "ProductGroupID" no group of accounts. */
const endings = [...Object.keys(kinds), ...Object.values(ComboTypes)]
  .map(endingOf)
  .sort((one, other) => other.length - one.length);
const known = new Map<string, string | undefined>();

/** How a field ends that holds the id of a master, or the ids of several; undefined for any other field. */
function idEnding(field: string): string | undefined {
  if (!/IDs?$/.test(field)) return undefined;
  if (!known.has(field)) {
    const one = field.replace(/s$/, '');
    known.set(
      field,
      endings.find((ending) => one.endsWith(ending)),
    );
  }
  return known.get(field);
}

/** The fields of a record that hold the id of a master of this kind, or the ids of several. */
function idFields(fields: Data, kind: string): { one: string[]; several: string[] } {
  const { ids, lists } = namingOf(kind);
  const own = Object.keys(fields).filter((field) => idEnding(field) === endingOf(kind));
  return {
    one: [...own.filter((field) => field.endsWith('ID')), ...words(ids)],
    several: [...own.filter((field) => field.endsWith('IDs')), ...words(lists)],
  };
}

/** Where the name stands beside an id, unless it is called like it: AccountID and AccountName. */
const besides: Record<string, string> = { SupplierAccountID: 'PreferredVendor' };

/** Columns that hold ids outside of the records, by table. */
const columns: Record<string, Record<string, string>> = {
  Account: { vouchers: 'AccountID ContraID', postings: 'AccountID', bills: 'AccountID' },
  Product: { items: 'ProductID', movements: 'ProductID' },
  User: { vouchers: 'SalesPersonUserID' },
  Warehouse: { movements: 'WarehouseID' },
  Batch: { movements: 'BatchID' },
  Company: { vouchers: 'CompanyID' },
  Location: { vouchers: 'LocationID', movements: 'LocationID' },
  VoucherType: { vouchers: 'VoucherTypeID' },
  ProductGroup: { price_rows: 'GroupID' },
  ProductCategory: { price_rows: 'CategoryID' },
  ProductBrand: { price_rows: 'BrandID' },
};

/** Columns that repeat what stands in another row of the voucher: they change with it, but nobody is found by them. */
const repeated: Record<string, [table: string, field: string][]> = {
  Account: [
    ['postings', 'ContraID'],
    ['bank_dates', 'AccountID'],
  ],
  User: [
    ['actions', 'UserID'],
    ['sign_ins', 'UserID'],
    ['messages', 'UserID'],
  ],
  // Labels hang on goods that are the same goods still.
  Batch: [['labels', 'BatchID']],
  // A price alone keeps no product in the book.
  Product: [['price_rows', 'ProductID']],
};

/**
 * Whether a record names a master, itself or in the records inside it. With `to`, every mention is changed on the way: it
 * names that master afterwards, unless it keeps names that stand there without an id.
 */
function mentions(record: unknown, kind: string, from: Data, to?: Data, keepsNames = false): boolean {
  if (record === null || typeof record !== 'object') return false;
  let found = false;
  if (to && to.id !== from.id && joinEntries(record, endingOf(kind), from.id, to.id)) found = true;
  for (const value of Object.values(record)) if (mentions(value, kind, from, to, keepsNames)) found = true;
  if (Array.isArray(record)) return found;
  const fields = record as Data;
  const { one, several } = idFields(fields, kind);
  for (const field of one) {
    if (fields[field] !== from.id) continue;
    found = true;
    if (!to) continue;
    fields[field] = to.id;
    const beside = besides[field] ?? field.replace(/ID$/, 'Name');
    if (fields[beside] === from.name) fields[beside] = to.name;
  }
  for (const field of words(namingOf(kind).names)) {
    if (fields[field] !== from.name) continue;
    found = true;
    if (to && !keepsNames) fields[field] = to.name;
  }
  for (const field of several) {
    const given = idsIn(fields[field]);
    if (!given.includes(from.id)) continue;
    found = true;
    if (to) fields[field] = [...new Set(given.map((id) => (id === from.id ? to.id : id)))].join();
  }
  return found;
}

/** The columns in which vouchers name a master. */
const columnsOf = (kind: string): [table: string, field: string][] =>
  Object.entries(columns[kind] ?? {}).flatMap(([table, fields]) =>
    words(fields).map((field): [string, string] => [table, field]),
  );

/** What the text of a record holds that names a master. "AccountID" finds "SupplierAccountID" as well. */
function textsOf(kind: string, master: Data): string[] {
  const { ids, lists, names } = namingOf(kind);
  const ending = endingOf(kind);
  const texts = [
    ...[ending, ...words(ids)].map((field) => `${field}":${master.id}`),
    ...[`${ending}s`, ...words(lists)].map((field) => `${field}":"`),
    ...words(names).map((field) => `${field}":${JSON.stringify(master.name)}`),
  ];
  return texts.filter((text) => !texts.some((other) => other !== text && text.endsWith(other)));
}

/** Orders and quotations post nothing: no column tells which ledgers their charges have. */
const withoutPostings =
  'SELECT VouID FROM vouchers WHERE NOT EXISTS (SELECT 1 FROM postings WHERE postings.VouID = vouchers.VouID)';

/** The masters, and with `papers` the vouchers too, whose text holds one of the needles: a few candidates out of many. */
function* candidates(
  database: DatabaseSync,
  kind: string,
  master: Data,
  needles = textsOf(kind, master),
  papers = true,
) {
  const { among, inColumns } = namingOf(kind);
  const holds = needles.map(() => 'instr(data, ?)').join(' OR ');
  const own = `NOT (kind = ? AND id = ?)${among ? ` AND kind IN (${words(among).map((name) => `'${name}'`)})` : ''}`;
  const named = (inColumns ? columnsOf(kind) : []).map(
    ([table, field]) => `SELECT VouID FROM ${table} WHERE ${field} = ?`,
  );
  const found = [...named, ...(kind === 'Account' ? [withoutPostings] : [])];
  const vouchers = {
    where: inColumns ? `VouID IN (${found.join(' UNION ALL ')})` : 'true',
    values: named.map(() => master.id),
  };
  const tables = [
    { table: 'records', where: own, values: [kind, master.id] },
    ...(among || ofPeople.includes(kind) || !papers
      ? []
      : ['vouchers', 'items'].map((table) => ({ table, ...vouchers }))),
  ];
  for (const { table, where, values } of tables) {
    const key = { records: 'kind, id', vouchers: 'VouID', items: 'BillingID' }[table];
    const rows = database.prepare(`SELECT ${key}, data FROM ${table} WHERE ${where} AND (${holds})`);
    for (const { data, ...place } of rows.iterate(...values, ...needles))
      yield { table, place, record: JSON.parse(String(data)) };
  }
}

const idAndName = (kind: string, record: Data): Data => {
  const { id, name } = kindOf(kind);
  return { id: record[id], name: record[name] };
};

/** Whether any other master or voucher names this one. */
export function isUsed(database: DatabaseSync, kind: string, record: Data): boolean {
  const master = idAndName(kind, record);
  for (const [table, field] of columnsOf(kind))
    if (database.prepare(`SELECT 1 FROM ${table} WHERE ${field} = ? LIMIT 1`).get(master.id)) return true;
  for (const { record } of candidates(database, kind, master)) if (mentions(record, kind, master)) return true;
  return false;
}

/** The ids of all masters of a kind that another master or a voucher names. For kinds that are known by their ids alone. */
export function usedIDs(database: DatabaseSync, kind: string): ReadonlySet<unknown> {
  const used = new Set<unknown>();
  for (const [table, field] of columnsOf(kind))
    for (const row of database.prepare(`SELECT DISTINCT ${field} AS id FROM ${table}`).iterate()) used.add(row.id);
  for (const row of database.prepare('SELECT kind, id, data FROM records').iterate())
    JSON.parse(String(row.data), (_, value) => {
      if (value === null || typeof value !== 'object') return value;
      const { one, several } = idFields(value, kind);
      const named = [...one.map((field) => value[field]), ...several.flatMap((field) => idsIn(value[field]))];
      // What a master says of itself does not count.
      for (const id of named) if (!(row.kind === kind && row.id === id)) used.add(id);
      return value;
    });
  return used;
}

/** Everything that named the first master names the second afterwards, vouchers as far as they follow. */
export function rename(database: DatabaseSync, kind: string, from: Data, to: Data): void {
  const [old, next] = [idAndName(kind, from), idAndName(kind, to)];
  const isMerged = next.id !== old.id;
  const { onPaper } = namingOf(kind);
  // A new name concerns only what holds the old one.
  const needles = isMerged ? undefined : [JSON.stringify(old.name)];
  for (const { table, place, record } of [
    ...candidates(database, kind, old, needles, isMerged || onPaper === 'follows'),
  ]) {
    const isPaper = table !== 'records';
    // Papers go on calling sold goods as they did.
    if (table === 'items' && kind === 'Product') record.PrintName ??= record.ProductName;
    if (!mentions(record, kind, old, next, isPaper && onPaper === 'stays')) continue;
    // Whoever has this master on the screen holds an old state of it from now on.
    if (table === 'records') record.Revision = (Number(record.Revision) || 0) + 1;
    const key = Object.keys(place)
      .map((field) => `${field} = ?`)
      .join(' AND ');
    database.prepare(`UPDATE ${table} SET data = ? WHERE ${key}`).run(JSON.stringify(record), ...Object.values(place));
  }
  if (!isMerged) return;
  // The columns lead to the vouchers, so they change last.
  for (const [table, field] of [...columnsOf(kind), ...(repeated[kind] ?? [])])
    database.prepare(`UPDATE OR IGNORE ${table} SET ${field} = ? WHERE ${field} = ?`).run(next.id, old.id);
}

/** What is left of a master that goes: prices for its goods, which nobody can buy any more. */
export function forgetPrices(database: DatabaseSync, kind: string, id: number): void {
  for (const [table, field] of [...columnsOf(kind), ...(repeated[kind] ?? [])])
    if (table === 'price_rows') database.prepare(`DELETE FROM price_rows WHERE ${field} = ?`).run(id);
}
