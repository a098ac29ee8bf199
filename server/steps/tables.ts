/*
 * Brings a book to the first full set of tables, whether it is empty, complete or older. One
 * script of CREATE ... IF NOT EXISTS serves all three cases, since it adds what is absent and
 * leaves the rest alone. That also means it cannot alter a table or index that exists, so outdated
 * indexes are dropped first, and an outdated vouchers table is copied aside, dropped, made again
 * and refilled. The refill counts on the transaction and the switched-off foreign keys that
 * update() sets up before it runs the steps.
 */
import type { Records } from './records.ts';

/**
 * The tables that books began with. Masters are whole records under their kind and id. Vouchers are kept so that every
 * report is a query: the header, its rows, what they post to the ledger, move in stock, and leave open as bills.
 */
const schema = `
  CREATE TABLE IF NOT EXISTS records (
    kind TEXT NOT NULL, id INTEGER NOT NULL, name TEXT NOT NULL COLLATE NOCASE, data TEXT NOT NULL,
    PRIMARY KEY (kind, id)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS records_by_name ON records (kind, name);

  CREATE TABLE IF NOT EXISTS secrets (
    kind TEXT NOT NULL, id INTEGER NOT NULL, login TEXT NOT NULL COLLATE NOCASE UNIQUE, hash TEXT NOT NULL,
    PRIMARY KEY (kind, id)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS sessions (
    hash TEXT PRIMARY KEY, kind TEXT NOT NULL, id INTEGER NOT NULL, seen INTEGER NOT NULL
  ) WITHOUT ROWID;

  CREATE TABLE IF NOT EXISTS numbers (name TEXT PRIMARY KEY, value INTEGER NOT NULL) WITHOUT ROWID;
  INSERT OR IGNORE INTO numbers VALUES ('BillingID', 0);

  CREATE TABLE IF NOT EXISTS vouchers (
    VouID INTEGER PRIMARY KEY AUTOINCREMENT, VoucherTypeID INTEGER NOT NULL, VoucherType TEXT NOT NULL,
    CompanyID INTEGER NOT NULL, LocationID INTEGER NOT NULL, FinYear INTEGER NOT NULL,
    VouDate TEXT NOT NULL, VouNo INTEGER NOT NULL, AccountID INTEGER NOT NULL DEFAULT 0,
    ContraID INTEGER NOT NULL DEFAULT 0, SalesPersonUserID INTEGER NOT NULL DEFAULT 0,
    Amount REAL NOT NULL DEFAULT 0, IsCancelled INTEGER NOT NULL DEFAULT 0, PrintCount INTEGER NOT NULL DEFAULT 0, LogTime TEXT NOT NULL,
    SourceVouID INTEGER REFERENCES vouchers ON DELETE CASCADE, data TEXT NOT NULL
  );
  CREATE UNIQUE INDEX IF NOT EXISTS vouchers_by_number ON vouchers (VoucherTypeID, CompanyID, FinYear, VouNo);
  CREATE INDEX IF NOT EXISTS vouchers_by_source ON vouchers (SourceVouID);
  CREATE INDEX IF NOT EXISTS vouchers_by_date ON vouchers (VouDate);
  CREATE INDEX IF NOT EXISTS vouchers_by_type ON vouchers (VoucherType, VouDate);
  CREATE INDEX IF NOT EXISTS vouchers_by_party ON vouchers (AccountID, VoucherType);
  CREATE INDEX IF NOT EXISTS vouchers_by_contra ON vouchers (ContraID);
  CREATE INDEX IF NOT EXISTS remarks ON vouchers (CompanyID, trim(data ->> '$.TDTO.Remarks'))
    WHERE trim(data ->> '$.TDTO.Remarks') <> '';

  CREATE TABLE IF NOT EXISTS items (
    BillingID INTEGER PRIMARY KEY, VouID INTEGER NOT NULL REFERENCES vouchers ON DELETE CASCADE, SNo INTEGER NOT NULL,
    RefBillingID INTEGER NOT NULL,
    ProductID INTEGER NOT NULL, Qty REAL NOT NULL, Amount REAL NOT NULL, TaxableAmount REAL NOT NULL,
    TaxAmount REAL NOT NULL, data TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS items_by_voucher ON items (VouID);
  CREATE INDEX IF NOT EXISTS items_by_reference ON items (RefBillingID);
  CREATE INDEX IF NOT EXISTS items_by_product ON items (ProductID);

  CREATE TABLE IF NOT EXISTS postings (
    PostingID INTEGER PRIMARY KEY, VouID INTEGER NOT NULL REFERENCES vouchers ON DELETE CASCADE,
    VouDate TEXT NOT NULL, CompanyID INTEGER NOT NULL, AccountID INTEGER NOT NULL, ContraID INTEGER NOT NULL,
    Debit REAL NOT NULL, Credit REAL NOT NULL
  );
  CREATE INDEX IF NOT EXISTS postings_by_voucher ON postings (VouID);
  -- Balances are added up from the index alone.
  CREATE INDEX IF NOT EXISTS balances ON postings (AccountID, VouDate, CompanyID, Debit, Credit);

  CREATE TABLE IF NOT EXISTS movements (
    MovementID INTEGER PRIMARY KEY, VouID INTEGER NOT NULL REFERENCES vouchers ON DELETE CASCADE,
    BillingID INTEGER NOT NULL, VouDate TEXT NOT NULL, LocationID INTEGER NOT NULL, WarehouseID INTEGER NOT NULL,
    ProductID INTEGER NOT NULL, BatchID INTEGER NOT NULL, QtyIn REAL NOT NULL, QtyOut REAL NOT NULL, Rate REAL NOT NULL
  );
  CREATE INDEX IF NOT EXISTS movements_by_voucher ON movements (VouID);
  CREATE INDEX IF NOT EXISTS movements_by_row ON movements (BillingID);
  -- So is the stock on the shelves.
  CREATE INDEX IF NOT EXISTS shelves ON movements (ProductID, LocationID, WarehouseID, VouDate, QtyIn, QtyOut, VouID);

  CREATE TABLE IF NOT EXISTS bills (
    BillID INTEGER PRIMARY KEY, VouID INTEGER NOT NULL REFERENCES vouchers ON DELETE CASCADE,
    AccountID INTEGER NOT NULL, RefType TEXT NOT NULL, RefNo TEXT NOT NULL, RefVouID INTEGER NOT NULL,
    VouDate TEXT NOT NULL, DueDate TEXT NOT NULL, Debit REAL NOT NULL, Credit REAL NOT NULL
  );
  CREATE INDEX IF NOT EXISTS bills_by_voucher ON bills (VouID);
  -- What is owed is added up from the index as well.
  CREATE INDEX IF NOT EXISTS debts ON bills (AccountID, RefVouID, VouID, VouDate, DueDate, Debit, Credit);
  CREATE INDEX IF NOT EXISTS bills_by_reference ON bills (RefVouID);

  CREATE TABLE IF NOT EXISTS actions (
    ActionID INTEGER PRIMARY KEY, VouID INTEGER NOT NULL, At TEXT NOT NULL, Action TEXT NOT NULL, Person TEXT NOT NULL,
    Remarks TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS actions_by_voucher ON actions (VouID);
`;

/** Indexes that have another shape since, or another name. */
const earlierIndexes = [
  'vouchers_by_source',
  'items_by_reference',
  'postings_by_account',
  'movements_by_product',
  'bills_by_account',
];

/**
 * Makes the tables, or those that are missing in a book from before steps were counted. Such a book may not know when a
 * voucher was entered, and may give the id of a deleted voucher to the next one.
 */
export function tables({ database }: Records): void {
  // This has to come before the schema runs: IF NOT EXISTS compares names only, so an index of an
  // earlier shape would stay. The schema makes vouchers_by_source and items_by_reference again;
  // the other three names do not return.
  for (const index of earlierIndexes) database.exec(`DROP INDEX IF EXISTS ${index}`);
  // An empty list when there is no vouchers table yet, as in a new book.
  const columns = database.prepare("SELECT name FROM pragma_table_info('vouchers')").all();
  // SQLite keeps the text of the CREATE statement here. AUTOINCREMENT has to be looked for in it,
  // because table_info does not report it.
  const made = database.prepare("SELECT sql FROM sqlite_schema WHERE name = 'vouchers'").get();
  const hasTime = columns.some(({ name }) => name === 'LogTime');
  // Without a vouchers table, or with one that has both LogTime and AUTOINCREMENT, adding what is
  // missing is enough. A table that has only one of the two is rebuilt, since ALTER TABLE cannot
  // add AUTOINCREMENT.
  if (!made || (hasTime && String(made.sql).includes('AUTOINCREMENT'))) {
    database.exec(schema);
    return;
  }
  // Values are copied by column name, so the old order of columns need not match the new one. Each
  // old column must still exist in the schema; a new one that is not named takes its default, such
  // as 0 for PrintCount.
  const same = columns.map(({ name }) => name).join(', ');
  // The copy holds the rows only, without keys or indexes, and must be complete before the table
  // goes.
  database.exec('CREATE TEMP TABLE kept AS SELECT * FROM vouchers');
  // With foreign keys on, dropping the table would first delete its rows and cascade to items,
  // postings, movements and bills. update() has turned them off, so those rows stay and find their
  // vouchers again after the refill.
  database.exec('DROP TABLE vouchers');
  // Now that the name is free, vouchers is made in its new shape, along with its indexes, which
  // went with the old table.
  database.exec(schema);
  // VouID is copied too, so references from other tables still fit, and AUTOINCREMENT goes on from
  // the highest id: after 57 comes 58, even if 57 is deleted later. LogTime may not be null and
  // has no default, so a voucher of 2024-04-05 without one gets 2024-04-05T00:00:00.
  database.exec(
    hasTime
      ? `INSERT INTO vouchers (${same}) SELECT ${same} FROM kept`
      : `INSERT INTO vouchers (${same}, LogTime) SELECT ${same}, VouDate || 'T00:00:00' FROM kept`,
  );
  // A temporary table would otherwise last as long as the connection, holding a second copy of all
  // vouchers.
  database.exec('DROP TABLE kept');
}
