import { DatabaseSync } from 'node:sqlite';

/**
 * One book: everything that one business writes down. Masters are whole records under their kind and id. Vouchers are
 * kept so that every report is a query: the header, its rows, what they post to the ledger, move in stock, and leave open
 * as bills.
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

/** Opens the book in a file, or a new one in memory. */
export function openDatabase(file: string): DatabaseSync {
  const database = new DatabaseSync(file);
  database.exec('PRAGMA journal_mode = WAL; PRAGMA foreign_keys = ON; PRAGMA busy_timeout = 2000;');
  database.exec(schema);
  return database;
}

/** Runs work that is stored whole or not at all. */
export function transaction<T>(database: DatabaseSync, work: () => T): T {
  if (database.isTransaction) return work();
  database.exec('BEGIN IMMEDIATE');
  try {
    const result = work();
    database.exec('COMMIT');
    return result;
  } catch (failure) {
    database.exec('ROLLBACK');
    throw failure;
  }
}
