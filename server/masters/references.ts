import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../src/app/kit/data.ts';
import { kindOf } from '../store.ts';
import { ids as idsIn } from '../values.ts';

/** By which fields other records name a master: by its id, or by its name alone. */
interface Naming {
  ids?: string;
  /** Fields that hold the ids of several, such as "3,17". */
  lists?: string;
  names?: string;
  /** The kinds of masters that do so; unless given, all of them, and vouchers too. */
  among?: string;
  /** Every voucher that names one does so in a column as well, and is found by it. */
  inColumns?: true;
}

const namings: Record<string, Naming> = {
  Account: {
    ids: `AccountID ContraID SupplierAccountID InfluenceAccountID TradingAccountID SalesAccountID PurchaseAccountID
      IGSTSalesAccountID IGSTPurchaseAccountID`,
    lists: 'AccountIDs',
    inColumns: true,
  },
  AccountGroup: { ids: 'GroupID ParentGroupID', lists: 'AccountGroupIDs', among: 'Account AccountGroup Role' },
  Product: { ids: 'ProductID RecurringProductID', inColumns: true },
  User: {
    ids: 'SalesPersonUserID AssignedToUserID OwnerUserID CreatedByUserID RespondedByUserID ClearedByUserID',
  },
  Company: { ids: 'CompanyID DefaultCompanyID', lists: 'UserCompanies', among: 'User' },
  Location: { ids: 'LocationID DefaultLocationID', lists: 'UserLocations', among: 'User Warehouse' },
  LocationCompany: { ids: 'LocationCompanyID LocationTransferID' },
  Division: { ids: 'DivisionID DefaultDivisionID', lists: 'UserDivisions', among: 'User Product' },
  Role: { ids: 'RoleID ParentRoleID', among: 'User Role' },
  VoucherType: { ids: 'VoucherTypeID', lists: 'VoucherTypeIDs', among: 'Role', inColumns: true },
  Transport: { ids: 'TransportID', names: 'TransportName' },
  Warehouse: {
    ids: 'WarehouseID ParentWarehouseID FromWarehouseID ToWarehouseID DefaultWarehouseID InwardWarehouseID OutwardWarehouseID',
  },
  GSTClass: { ids: 'GSTClassID TaxClassID', among: 'Product ProductGroup HSNCode CommodityCode' },
  UnitName: { ids: 'UnitID AlternateUnitID', names: 'UnitName' },
  ProductGroup: { names: 'GroupName', among: 'Product' },
  ProductCategory: { names: 'CategoryName', among: 'Product' },
  ProductBrand: { names: 'BrandName', among: 'Product' },
  CostCategory: { ids: 'ParentComboID', among: 'CostCenter' },
  Matrix: { ids: 'MatrixID', among: 'Product' },
  BOM: { ids: 'BOMID', among: 'BOM' },
  ModeOfPayment: { ids: 'ModeOfPaymentID CreditNoteMOPID' },
  PriceList: { ids: 'PricelistID PriceListID' },
  Contract: { ids: 'ContractID ParentContractID CloudParentContractID', among: 'Contract Task' },
  Project: { ids: 'ProjectID', among: 'Task' },
  ProjectTaskCategory: { ids: 'TaskCategoryID', lists: 'ProjectCategories', among: 'Project Task' },
  ProjectTaskPriority: { ids: 'PriorityID SMSTemplateID', among: 'ProjectTaskCategory Task' },
  ProjectTaskStatus: { ids: 'StatusID', among: 'Task' },
};

const words = (text = '') => text.split(/\s+/).filter(Boolean);

/** Lists of what people and places have. No voucher has a field for them, so none is searched. */
const ofPeople = words(`Street Area City PostalCode State Country Zone Subgroup Grade Industry Referral Designation
  Nationality Gender`);

/** Lookup lists are named after their kind: a city by `City` or `CityID`. */
const namingOf = (kind: string): Naming =>
  namings[kind] ?? { ids: /^Matrix\d/.test(kind) ? `${kind}ID ${kind}` : `${kind}ID`, names: kind };

/** Columns that hold ids outside of the records, by table. */
const columns: Record<string, Record<string, string>> = {
  Account: { vouchers: 'AccountID ContraID', postings: 'AccountID', bills: 'AccountID' },
  Product: { items: 'ProductID', movements: 'ProductID' },
  User: { vouchers: 'SalesPersonUserID' },
  Warehouse: { movements: 'WarehouseID' },
  Company: { vouchers: 'CompanyID' },
  Location: { vouchers: 'LocationID', movements: 'LocationID' },
  VoucherType: { vouchers: 'VoucherTypeID' },
  ProductGroup: { price_rows: 'GroupID' },
  ProductCategory: { price_rows: 'CategoryID' },
  ProductBrand: { price_rows: 'BrandID' },
};

/** Columns that repeat what stands in another row of the voucher: they change with it, but nobody is found by them. */
const repeated: Record<string, [table: string, field: string][]> = {
  Account: [['postings', 'ContraID']],
  // A price alone keeps no product in the book.
  Product: [['price_rows', 'ProductID']],
};

/**
 * Whether a record names a master, itself or in the records inside it. With `to`, every mention is changed on the way: it
 * names that master afterwards.
 */
function mentions(record: unknown, naming: Naming, from: Data, to?: Data): boolean {
  if (record === null || typeof record !== 'object') return false;
  let found = false;
  for (const value of Object.values(record)) if (mentions(value, naming, from, to)) found = true;
  if (Array.isArray(record)) return found;
  const fields = record as Data;
  for (const field of words(naming.ids)) {
    if (fields[field] !== from.id) continue;
    found = true;
    if (!to) continue;
    fields[field] = to.id;
    // The name stands beside the id: AccountID and AccountName.
    const beside = field.replace(/ID$/, 'Name');
    if (fields[beside] === from.name) fields[beside] = to.name;
  }
  for (const field of words(naming.names)) {
    if (fields[field] !== from.name) continue;
    found = true;
    if (to) fields[field] = to.name;
  }
  for (const field of words(naming.lists)) {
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
  const texts = [
    ...words(ids).map((field) => `${field}":${master.id}`),
    ...words(lists).map((field) => `${field}":"`),
    ...words(names).map((field) => `${field}":${JSON.stringify(master.name)}`),
  ];
  return texts.filter((text) => !texts.some((other) => other !== text && text.endsWith(other)));
}

/** The rows whose text holds one of the needles: a few candidates out of many. */
function* candidates(database: DatabaseSync, kind: string, master: Data, needles = textsOf(kind, master)) {
  const { among, inColumns } = namingOf(kind);
  const holds = needles.map(() => 'instr(data, ?)').join(' OR ');
  const own = `NOT (kind = ? AND id = ?)${among ? ` AND kind IN (${words(among).map((name) => `'${name}'`)})` : ''}`;
  const named = (inColumns ? columnsOf(kind) : []).map(
    ([table, field]) => `SELECT VouID FROM ${table} WHERE ${field} = ?`,
  );
  const vouchers = {
    where: inColumns ? `VouID IN (${named.join(' UNION ALL ')})` : 'true',
    values: named.map(() => master.id),
  };
  const tables = [
    { table: 'records', where: own, values: [kind, master.id] },
    ...(among || ofPeople.includes(kind) ? [] : ['vouchers', 'items'].map((table) => ({ table, ...vouchers }))),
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
  for (const { record } of candidates(database, kind, master))
    if (mentions(record, namingOf(kind), master)) return true;
  return false;
}

/** The ids of all masters of a kind that another master or a voucher names. For kinds that are known by their ids alone. */
export function usedIDs(database: DatabaseSync, kind: string): ReadonlySet<unknown> {
  const used = new Set<unknown>();
  for (const [table, field] of columnsOf(kind))
    for (const row of database.prepare(`SELECT DISTINCT ${field} AS id FROM ${table}`).iterate()) used.add(row.id);
  const fields = new Set(words(namingOf(kind).ids));
  for (const row of database.prepare('SELECT kind, id, data FROM records').iterate())
    JSON.parse(String(row.data), (field, value) => {
      // What a master says of itself does not count.
      if (fields.has(field) && !(row.kind === kind && row.id === value)) used.add(value);
      return value;
    });
  return used;
}

/** Everything that named the first master names the second afterwards. */
export function rename(database: DatabaseSync, kind: string, from: Data, to: Data): void {
  const [old, next] = [idAndName(kind, from), idAndName(kind, to)];
  const isMerged = next.id !== old.id;
  // A new name concerns only what holds the old one.
  const needles = isMerged ? undefined : [JSON.stringify(old.name)];
  for (const { table, place, record } of [...candidates(database, kind, old, needles)]) {
    if (!mentions(record, namingOf(kind), old, next)) continue;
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
