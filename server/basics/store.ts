import type { DatabaseSync, StatementSync } from 'node:sqlite';
import type { Data } from '../../src/app/kit/data.ts';
import { prepared } from './database.ts';

/** What the store knows of a kind of master: the fields that hold its id and its name. */
export interface Kind {
  id: string;
  name: string;
  /** Several records may have the same name. */
  repeats?: boolean;
  /** The first id that people's own records get. Those below belong to the program, which may add some at an update. */
  first?: number;
}

/**
 * The kinds of masters. Lookup lists (cities, units, product groups and the rest of `ComboTypes`) share the fields of
 * `Combo`; each is a kind of its own.
 */
export const kinds = {
  Account: { id: 'AccountID', name: 'AccountName', first: 101 },
  AccountGroup: { id: 'GroupID', name: 'GroupName', first: 101 },
  Product: { id: 'ProductID', name: 'ProductName' },
  Company: { id: 'CompanyID', name: 'CompanyName' },
  Location: { id: 'LocationID', name: 'LocationName' },
  LocationCompany: { id: 'LocationCompanyID', name: 'LocationCompanyName' },
  Warehouse: { id: 'WarehouseID', name: 'WarehouseName' },
  Division: { id: 'DivisionID', name: 'DivisionName' },
  User: { id: 'UserID', name: 'UserName' },
  Role: { id: 'RoleID', name: 'RoleName' },
  VoucherType: { id: 'VoucherTypeID', name: 'VoucherName' },
  VoucherSettings: { id: 'VoucherTypeID', name: 'VoucherTypeID' },
  VoucherTypeLocation: { id: 'VoucherTypeLocationID', name: 'VoucherTypeLocationID' },
  VoucherTypePrint: { id: 'VoucherTypePrintID', name: 'PrintFormatName', repeats: true },
  GSTClass: { id: 'GSTClassID', name: 'GSTClassName' },
  GSTRate: { id: 'GSTMasterID', name: 'GSTClassName' },
  Transport: { id: 'TransportID', name: 'TransportName' },
  ModeOfPayment: { id: 'ModeOfPaymentID', name: 'ModeOfPaymentName' },
  Currency: { id: 'CurrencyID', name: 'CurrencyName' },
  Batch: { id: 'BatchID', name: 'BatchName', repeats: true },
  BOM: { id: 'BOMID', name: 'ProductName', repeats: true },
  PriceList: { id: 'PricelistID', name: 'PricelistName' },
  Contract: { id: 'ContractID', name: 'AccountName', repeats: true },
  ContractRecurrence: { id: 'ContractRecurrenceID', name: 'Remarks', repeats: true },
  BarcodeMaster: { id: 'BarcodeID', name: 'BarcodeName' },
  BarcodeGenerator: { id: 'BarcodeGeneratorID', name: 'BarcodeGeneratorName' },
  SMSGateway: { id: 'SMSAccountID', name: 'SMSAccountUserName' },
  SMSCommunication: { id: 'CommunicationScreenID', name: 'TemplateName', repeats: true },
  Project: { id: 'ProjectID', name: 'ProjectName' },
  Task: { id: 'TaskID', name: 'TaskName', repeats: true },
  Scrip: { id: 'ScripID', name: 'ScripName' },
  News: { id: 'NewsID', name: 'NewsTitle', repeats: true },
  FAQ: { id: 'FAQID', name: 'Subject', repeats: true },
  Matrix: { id: 'MatrixID', name: 'MatrixName' },
  MatrixList: { id: 'ComboTypeID', name: 'ComboType' },
  ClosingStock: { id: 'ClosingStockID', name: 'LocationCompanyName' },
  RestaurantTable: { id: 'TableID', name: 'TableNo' },
  PendingCheque: { id: 'PendingChequeID', name: 'AccountName', repeats: true },
  /** Pictures, under the record that they show. */
  Document: { id: 'DocumentID', name: 'Owner', repeats: true },
  Setting: { id: 'ComboID', name: 'ComboName' },
} satisfies Record<string, Kind>;

const combo: Kind = { id: 'ComboID', name: 'ComboName' };

/** The kinds that are no lookup lists, as SQL lists them. */
const named = Object.keys(kinds)
  .map((kind) => `'${kind}'`)
  .join(', ');

export const kindOf = (kind: string): Kind => (kinds as Record<string, Kind>)[kind] ?? combo;

/** Left to itself, the database would look through all records of the kind. */
const byName = 'SELECT data FROM records INDEXED BY records_by_name WHERE kind = ? AND name = ?';

const revised = (data: unknown): Data => ({ Revision: 0, ...JSON.parse(String(data)) });

/** What the business has decided is asked for a hundred times while one voucher is saved. */
const rules = ['Setting', 'VoucherType', 'VoucherSettings'];

/** Nobody can change a record that others will get, too. */
function freeze(value: Data): Data {
  for (const part of Object.values(value)) if (part && typeof part === 'object') freeze(part);
  return Object.freeze(value);
}

/** The masters of one book, whole records by kind and id. What every kind can do is written here once. */
export class Store {
  private readonly database: DatabaseSync;
  /** The rules that were read last, each with the text that it was made from. */
  private readonly read = new Map<string, { text: unknown; record: Data }>();

  constructor(database: DatabaseSync) {
    this.database = database;
  }

  /** The record with that id. It tells its revision, so that whoever sends it back is known to have seen this one. */
  get(kind: string, id: unknown): Data | undefined {
    const row = this.sql('SELECT data FROM records WHERE kind = ? AND id = ?').get(kind, Number(id) || 0);
    if (!row || !rules.includes(kind)) return row && revised(row.data);
    // Somebody may have changed them since, or taken his change back: the same text is the same record.
    const [key, text] = [`${kind} ${Number(id)}`, row.data];
    let known = this.read.get(key);
    if (known?.text !== text) this.read.set(key, (known = { text, record: freeze(revised(text)) }));
    return { ...known.record };
  }

  find(kind: string, name: string): Data | undefined {
    const row = this.sql(byName).get(kind, name);
    return row && JSON.parse(row.data as string);
  }

  /** All records of a kind that have this name: some kinds may have several. */
  namesakes(kind: string, name: string): Data[] {
    return this.records(byName, kind, name);
  }

  /** All records of a kind by name, or those whose name holds a text. */
  list(kind: string, part = ''): Data[] {
    if (part)
      return this.records(
        'SELECT data FROM records WHERE kind = ? AND instr(lower(name), lower(?)) ORDER BY name COLLATE NOCASE',
        kind,
        part,
      );
    // Records lie side by side in the order of their ids. Fetched one by one in that of their names, many take five times as long.
    const stored = new Map<unknown, Data>();
    for (const { id, data } of this.sql('SELECT id, data FROM records WHERE kind = ?').all(kind))
      stored.set(id, JSON.parse(data as string));
    const named = this.sql('SELECT id FROM records INDEXED BY records_by_name WHERE kind = ? ORDER BY name, id');
    return named.all(kind).map(({ id }) => stored.get(id)!);
  }

  /** The records of a kind that hold a text somewhere, by name. Few need to be read then, and the caller looks closer. */
  search(kind: string, text: string): Data[] {
    // The database knows upper and lower case of plain letters only.
    const part = /^[ -~]*$/.test(text) ? JSON.stringify(text.toLowerCase()).slice(1, -1) : '';
    return this.records(
      'SELECT data FROM records WHERE kind = ? AND instr(lower(data), ?) ORDER BY name COLLATE NOCASE',
      kind,
      part,
    );
  }

  /** The products that have this code, barcode or name. A cashier waits for them after every scan. */
  productsCoded(code: string): Data[] {
    // The indexes, too, know upper and lower case of plain letters only.
    if (/[^ -~]/.test(code)) return this.search('Product', code);
    const products = "SELECT id FROM records WHERE kind = 'Product' AND";
    return this.sql(
      `${products} name = ?1
       UNION ${products} lower(trim(json_extract(data, '$.AliasName'))) = ?1
       UNION ${products} lower(trim(json_extract(data, '$.Barcode'))) = ?1`,
    )
      .all(code.toLowerCase())
      .map(({ id }) => this.get('Product', id)!);
  }

  /** The batches of a product by name. */
  batchesOf(ProductID: number): Data[] {
    return this.records(
      "SELECT data FROM records WHERE kind = 'Batch' AND data ->> '$.ProductID' = ? ORDER BY name COLLATE NOCASE",
      ProductID,
    );
  }

  /** The batches with whose name a text in small letters ends, after a blank. The longest names come first. */
  batchesEnding(text: string): Data[] {
    return this.records(
      `SELECT data FROM records WHERE kind = 'Batch' AND substr(?1, -length(name) - 1) = ' ' || lower(name)
       ORDER BY length(name) DESC, name, id`,
      text,
    );
  }

  /**
   * The accounts of some groups by name. A business has thousands of parties, and few accounts for its money: left to itself,
   * the database would look through all of them.
   */
  accountsIn(groups: Iterable<unknown>): Data[] {
    return this.records(
      `SELECT data FROM records INDEXED BY accounts_of_groups
       WHERE kind = 'Account' AND data ->> '$.GroupID' IN (SELECT value FROM json_each(?)) ORDER BY name COLLATE NOCASE`,
      JSON.stringify([...groups]),
    );
  }

  /** The accounts whose holder signs in with this name. */
  accountsNamed(login: string): Data[] {
    return this.records(
      "SELECT data FROM records WHERE kind = 'Account' AND (data ->> '$.Login') = ? COLLATE NOCASE",
      login,
    );
  }

  /** The price lists that are for one customer or supplier alone. */
  priceListsOf(AccountID: number): Data[] {
    return this.records("SELECT data FROM records WHERE kind = 'PriceList' AND data ->> '$.AccountID' = ?", AccountID);
  }

  /** Whether there are any records of a kind. */
  has(kind: string): boolean {
    return !!this.sql('SELECT 1 FROM records WHERE kind = ? LIMIT 1').get(kind);
  }

  /** Whether goods have ever come into a warehouse at a location, or left it there. */
  hasMovedGoods(WarehouseID: number, LocationID: number): boolean {
    return !!this.sql('SELECT 1 FROM lying WHERE WarehouseID = ? AND LocationID = ? LIMIT 1').get(
      WarehouseID,
      LocationID,
    );
  }

  /** The names of all records of a kind, by id. */
  names(kind: string): Map<number, string> {
    const rows = this.sql('SELECT id, name FROM records WHERE kind = ?').all(kind);
    return new Map(rows.map(({ id, name }) => [Number(id), String(name)]));
  }

  /** Stores a record; one without an id becomes new. Answers it with its id. */
  put(kind: string, record: Data): Data {
    const { id: idField, name } = kindOf(kind);
    const id = Number(record[idField]) || this.nextID(kind);
    const stored = { ...record, [idField]: id };
    this.sql('INSERT OR REPLACE INTO records (kind, id, name, data) VALUES (?, ?, ?, ?)').run(
      kind,
      id,
      String(record[name] ?? '').trim(),
      JSON.stringify(stored),
    );
    return stored;
  }

  /** Takes a record out. Its id is never given again: whatever still holds it would name the next record. */
  remove(kind: string, id: number): void {
    this.sql('DELETE FROM records WHERE kind = ? AND id = ?').run(kind, id);
    this.sql(
      `INSERT INTO numbers VALUES (?, ?) ON CONFLICT (name) DO UPDATE SET value = max(value, excluded.value)`,
    ).run(kindOf(kind).id, id);
  }

  /** An entry of a lookup list and the kind of its list; the entries of all lists have ids of their own. */
  lookup(id: unknown): { kind: string; entry: Data } | undefined {
    const row = this.sql(`SELECT kind, data FROM records WHERE id = ? AND kind NOT IN (${named})`).get(Number(id) || 0);
    return row && { kind: String(row.kind), entry: revised(row.data) };
  }

  /** The records that a query finds. */
  private records(query: string, ...values: (string | number)[]): Data[] {
    return this.sql(query)
      .all(...values)
      .map((row) => JSON.parse(row.data as string));
  }

  private nextID(kind: string): number {
    const among = kind in kinds ? 'kind = ?' : `? <> '' AND kind NOT IN (${named})`;
    const { id } = this.sql(`SELECT coalesce(max(id), 0) + 1 AS id FROM records WHERE ${among}`).get(kind)!;
    const given = this.sql('SELECT value FROM numbers WHERE name = ?').get(kindOf(kind).id);
    return Math.max(Number(id), Number(given?.value ?? 0) + 1, kindOf(kind).first ?? 1);
  }

  private sql(text: string): StatementSync {
    return prepared(this.database, text);
  }
}

export interface Book {
  database: DatabaseSync;
  store: Store;
  /** Where it is stored; undefined for a book in memory. */
  file?: string;
}
