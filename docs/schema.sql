-- The tables of a book as they are today, after all steps: a test compares this file with a new book. To change them, add a step:
-- see server/steps/steps.ts.

-- Masters and settings: whole records under their kind and id, such as Account 101.
CREATE TABLE records (
  kind TEXT NOT NULL,
  id INTEGER NOT NULL,
  name TEXT NOT NULL COLLATE NOCASE,
  data TEXT NOT NULL,
  PRIMARY KEY (kind, id)
) WITHOUT ROWID;
CREATE INDEX records_by_name ON records (kind, name);
CREATE INDEX products_by_code ON records (lower(trim(json_extract(data, '$.AliasName')))) WHERE kind = 'Product';
CREATE INDEX products_by_barcode ON records (lower(trim(json_extract(data, '$.Barcode')))) WHERE kind = 'Product';
CREATE INDEX accounts_by_login ON records ((data ->> '$.Login') COLLATE NOCASE) WHERE kind = 'Account';
CREATE INDEX batches_of_products ON records (data ->> '$.ProductID') WHERE kind = 'Batch';
CREATE INDEX accounts_of_groups ON records (data ->> '$.GroupID') WHERE kind = 'Account';
CREATE TRIGGER product_added AFTER INSERT ON records WHEN new.kind = 'Product' BEGIN
  INSERT INTO numbers VALUES ('ProductMark', random() >> 12) ON CONFLICT DO UPDATE SET value = excluded.value;
END;
CREATE TRIGGER product_changed AFTER UPDATE ON records WHEN new.kind = 'Product' BEGIN
  INSERT INTO numbers VALUES ('ProductMark', random() >> 12) ON CONFLICT DO UPDATE SET value = excluded.value;
END;
CREATE TRIGGER product_removed AFTER DELETE ON records WHEN old.kind = 'Product' BEGIN
  INSERT INTO numbers VALUES ('ProductMark', random() >> 12) ON CONFLICT DO UPDATE SET value = excluded.value;
END;
CREATE TRIGGER account_added AFTER INSERT ON records WHEN new.kind = 'Account' BEGIN
  INSERT INTO numbers VALUES ('AccountMark', random() >> 12) ON CONFLICT DO UPDATE SET value = excluded.value;
END;
CREATE TRIGGER account_changed AFTER UPDATE ON records WHEN new.kind = 'Account' BEGIN
  INSERT INTO numbers VALUES ('AccountMark', random() >> 12) ON CONFLICT DO UPDATE SET value = excluded.value;
END;
CREATE TRIGGER account_removed AFTER DELETE ON records WHEN old.kind = 'Account' BEGIN
  INSERT INTO numbers VALUES ('AccountMark', random() >> 12) ON CONFLICT DO UPDATE SET value = excluded.value;
END;

-- Who is signed in, by the digest of his key.
CREATE TABLE sessions (
  hash TEXT PRIMARY KEY,
  kind TEXT NOT NULL,
  id INTEGER NOT NULL,
  seen INTEGER NOT NULL
) WITHOUT ROWID;

-- Counters, and marks that change with what is remembered: products, accounts, and the movements of every 16 products.
CREATE TABLE numbers (
  name TEXT PRIMARY KEY,
  value INTEGER NOT NULL
) WITHOUT ROWID;

-- The header of each document. Columns are what reports ask for; "data" is the whole record, as its screen holds it.
CREATE TABLE vouchers (
  VouID INTEGER PRIMARY KEY AUTOINCREMENT,
  VoucherTypeID INTEGER NOT NULL,
  VoucherType TEXT NOT NULL,
  CompanyID INTEGER NOT NULL,
  LocationID INTEGER NOT NULL,
  FinYear INTEGER NOT NULL,
  VouDate TEXT NOT NULL,
  VouNo INTEGER NOT NULL,
  AccountID INTEGER NOT NULL DEFAULT 0,
  ContraID INTEGER NOT NULL DEFAULT 0,
  SalesPersonUserID INTEGER NOT NULL DEFAULT 0,
  Amount REAL NOT NULL DEFAULT 0,
  IsCancelled INTEGER NOT NULL DEFAULT 0,
  PrintCount INTEGER NOT NULL DEFAULT 0,
  LogTime TEXT NOT NULL,
  SourceVouID INTEGER REFERENCES vouchers ON DELETE CASCADE,
  data TEXT NOT NULL,
  GSTNo TEXT NOT NULL DEFAULT '',
  PartyKind TEXT NOT NULL DEFAULT '',
  StateCode TEXT NOT NULL DEFAULT '',
  GSTTrade TEXT NOT NULL DEFAULT '',
  FullNo TEXT NOT NULL DEFAULT '',
  Frame TEXT NOT NULL DEFAULT '#',
  BusinessHead INTEGER REFERENCES paper_heads,
  PartyHead INTEGER REFERENCES paper_heads,
  OwnGSTNo TEXT NOT NULL DEFAULT '',
  HomeState TEXT NOT NULL DEFAULT '',
  RulesID INTEGER REFERENCES written_rules,
  SentVouID INTEGER
);
CREATE INDEX sent_inside ON vouchers (CompanyID, SentVouID) WHERE SentVouID IS NOT NULL;
CREATE INDEX received_inside ON vouchers (CompanyID, VouDate) WHERE SentVouID > 0;
CREATE INDEX vouchers_by_source ON vouchers (SourceVouID);
CREATE INDEX vouchers_by_date ON vouchers (VouDate);
CREATE INDEX vouchers_by_type ON vouchers (VoucherType, VouDate);
CREATE INDEX vouchers_by_party ON vouchers (AccountID, VoucherType);
CREATE INDEX vouchers_by_contra ON vouchers (ContraID);
CREATE INDEX remarks ON vouchers (CompanyID, trim(data ->> '$.TDTO.Remarks')) WHERE trim(data ->> '$.TDTO.Remarks') <>
  '';
CREATE UNIQUE INDEX vouchers_by_number ON vouchers (VoucherTypeID, CompanyID, FinYear, Frame, VouNo);
CREATE INDEX made_from ON vouchers (data ->> '$.TDTO.ReferenceVouID') WHERE data ->> '$.TDTO.ReferenceVouID' IS NOT
  NULL;
CREATE INDEX bank_names ON vouchers (trim(data ->> '$.TDTO.BankName')) WHERE trim(data ->> '$.TDTO.BankName') <> '';
CREATE INDEX discounts_of_parties ON vouchers (AccountID) WHERE data ->> '$.DiscountList' IS NOT NULL;
CREATE INDEX year_ends ON vouchers (CompanyID, FinYear) WHERE data ->> '$.TDTO.IsTransferEntry';
CREATE INDEX supplier_bills ON vouchers (AccountID, lower(trim(data ->> '$.TDTO.DocNo'))) WHERE
  trim(data ->> '$.TDTO.DocNo') <> '';
CREATE INDEX vouchers_for_gst ON vouchers (CompanyID, IsCancelled, GSTTrade, PartyKind, StateCode, VouDate, OwnGSTNo,
  LocationID) WHERE GSTTrade <> '';

-- The rows of goods, or of amounts under a tax.
CREATE TABLE items (
  BillingID INTEGER PRIMARY KEY,
  VouID INTEGER NOT NULL REFERENCES vouchers ON DELETE CASCADE,
  SNo INTEGER NOT NULL,
  RefBillingID INTEGER NOT NULL,
  ProductID INTEGER NOT NULL,
  Qty REAL NOT NULL,
  Amount REAL NOT NULL,
  TaxableAmount REAL NOT NULL,
  TaxAmount REAL NOT NULL,
  data TEXT NOT NULL,
  GSTRate REAL NOT NULL DEFAULT 0,
  TaxableValue REAL NOT NULL DEFAULT 0,
  CGST REAL NOT NULL DEFAULT 0,
  SGST REAL NOT NULL DEFAULT 0,
  IGST REAL NOT NULL DEFAULT 0,
  Cess REAL NOT NULL DEFAULT 0,
  SoldKind TEXT,
  SoldState TEXT
);
CREATE INDEX items_by_reference ON items (RefBillingID);
CREATE INDEX items_by_product ON items (ProductID);
CREATE INDEX items_by_voucher ON items (VouID, GSTRate, TaxableValue, CGST, SGST, IGST, Cess, SoldState);
CREATE INDEX items_of_moved ON items (VouID) WHERE SoldState IS NOT NULL;
CREATE INDEX bookings ON items (data ->> '$.DeliveryDateTime') WHERE data ->> '$.DeliveryDateTime' IS NOT NULL AND
  RefBillingID = 0;

-- What vouchers enter in the ledger.
CREATE TABLE postings (
  PostingID INTEGER PRIMARY KEY,
  VouID INTEGER NOT NULL REFERENCES vouchers ON DELETE CASCADE,
  VouDate TEXT NOT NULL,
  CompanyID INTEGER NOT NULL,
  AccountID INTEGER NOT NULL,
  ContraID INTEGER NOT NULL,
  Debit REAL NOT NULL,
  Credit REAL NOT NULL
);
CREATE INDEX postings_by_voucher ON postings (VouID);
CREATE INDEX balances ON postings (AccountID, VouDate, CompanyID, Debit, Credit);
CREATE TRIGGER account_posted AFTER INSERT ON postings BEGIN
  INSERT INTO account_years VALUES (new.CompanyID, new.AccountID, printf('%04d-03-31', substr(new.VouDate, 1, 4) +
    (substr(new.VouDate, 6, 2) > '03')), +new.Debit, +new.Credit) ON CONFLICT DO UPDATE SET Debit = round(Debit +
    excluded.Debit, 4), Credit = round(Credit + excluded.Credit, 4);
END;
CREATE TRIGGER account_posted_back AFTER DELETE ON postings BEGIN
  INSERT INTO account_years VALUES (old.CompanyID, old.AccountID, printf('%04d-03-31', substr(old.VouDate, 1, 4) +
    (substr(old.VouDate, 6, 2) > '03')), -old.Debit, -old.Credit) ON CONFLICT DO UPDATE SET Debit = round(Debit +
    excluded.Debit, 4), Credit = round(Credit + excluded.Credit, 4);
END;
CREATE TRIGGER posting_changed AFTER UPDATE ON postings BEGIN
  INSERT INTO account_years VALUES (old.CompanyID, old.AccountID, printf('%04d-03-31', substr(old.VouDate, 1, 4) +
    (substr(old.VouDate, 6, 2) > '03')), -old.Debit, -old.Credit) ON CONFLICT DO UPDATE SET Debit = round(Debit +
    excluded.Debit, 4), Credit = round(Credit + excluded.Credit, 4);
  INSERT INTO account_years VALUES (new.CompanyID, new.AccountID, printf('%04d-03-31', substr(new.VouDate, 1, 4) +
    (substr(new.VouDate, 6, 2) > '03')), +new.Debit, +new.Credit) ON CONFLICT DO UPDATE SET Debit = round(Debit +
    excluded.Debit, 4), Credit = round(Credit + excluded.Credit, 4);
END;

-- Which bills vouchers open and settle, for parties whose bills are followed one by one.
CREATE TABLE bills (
  BillID INTEGER PRIMARY KEY,
  VouID INTEGER NOT NULL REFERENCES vouchers ON DELETE CASCADE,
  AccountID INTEGER NOT NULL,
  RefType TEXT NOT NULL,
  RefNo TEXT NOT NULL,
  RefVouID INTEGER NOT NULL,
  VouDate TEXT NOT NULL,
  DueDate TEXT NOT NULL,
  Debit REAL NOT NULL,
  Credit REAL NOT NULL
);
CREATE INDEX bills_by_voucher ON bills (VouID);
CREATE INDEX debts ON bills (AccountID, RefVouID, VouID, VouDate, DueDate, Debit, Credit);
CREATE INDEX bills_by_reference ON bills (RefVouID);

-- The log: what was done with each voucher, by whom.
CREATE TABLE actions (
  ActionID INTEGER PRIMARY KEY,
  VouID INTEGER NOT NULL,
  At TEXT NOT NULL,
  Action TEXT NOT NULL,
  Person TEXT NOT NULL,
  Remarks TEXT NOT NULL,
  UserID INTEGER NOT NULL DEFAULT 0,
  IsLoss INTEGER NOT NULL DEFAULT 0,
  Workstation TEXT NOT NULL DEFAULT ''
);
CREATE INDEX actions_by_voucher ON actions (VouID);

-- What goods do: pieces that move from or to a shelf, pieces that change hands ("Owned"), and what was paid for them. What was
-- bought, and what of it went back, stands under its lot. A "Cost" without pieces is what a year end has made each piece of a lot
-- worth more, or less.
CREATE TABLE movements (
  MovementID INTEGER PRIMARY KEY,
  VouID INTEGER NOT NULL REFERENCES vouchers ON DELETE CASCADE,
  BillingID INTEGER NOT NULL,
  VouDate TEXT NOT NULL,
  CompanyID INTEGER NOT NULL,
  LocationID INTEGER NOT NULL,
  WarehouseID INTEGER NOT NULL,
  ProductID INTEGER NOT NULL,
  BatchID INTEGER NOT NULL,
  QtyIn REAL NOT NULL,
  QtyOut REAL NOT NULL,
  Owned REAL NOT NULL,
  Cost REAL,
  LotDate TEXT NOT NULL DEFAULT '',
  LotVouID INTEGER NOT NULL DEFAULT 0,
  LotRow INTEGER NOT NULL DEFAULT 0,
  GrossWeight REAL NOT NULL DEFAULT 0,
  NetWeight REAL NOT NULL DEFAULT 0
);
CREATE INDEX movements_by_voucher ON movements (VouID);
CREATE INDEX movements_by_row ON movements (BillingID);
CREATE INDEX flow ON movements (CompanyID, ProductID, BatchID, VouDate, VouID, MovementID, LocationID, WarehouseID,
  QtyIn, QtyOut, Owned, Cost);
CREATE INDEX bought ON movements (CompanyID, ProductID, BatchID, LotDate, LotVouID, LotRow, Owned DESC, VouDate, Cost)
  WHERE Cost IS NOT NULL;
CREATE INDEX became_others ON movements (CompanyID, ProductID, BatchID, VouDate) WHERE Cost IS NULL AND LotVouID > 0;
CREATE INDEX movements_by_day ON movements (CompanyID, VouDate, ProductID, BatchID, LocationID, WarehouseID, QtyIn,
  QtyOut, Owned) WHERE VouDate <> '';
CREATE INDEX arrivals ON movements (CompanyID, ProductID, BatchID, LocationID, VouDate, VouID, MovementID)
  WHERE QtyIn > 0 OR QtyOut > 0 AND Cost < 0;
CREATE TRIGGER goods_moved AFTER INSERT ON movements BEGIN
  INSERT INTO lying (CompanyID, ProductID, BatchID, LocationID, WarehouseID, Qty, Owned) VALUES (new.CompanyID,
    new.ProductID, new.BatchID, new.LocationID, new.WarehouseID, +(new.QtyIn - new.QtyOut), +new.Owned) ON CONFLICT DO
    UPDATE SET Qty = round(Qty + excluded.Qty, 4), Owned = round(Owned + excluded.Owned, 4);
  INSERT INTO numbers VALUES ('Moved ' || (new.ProductID / 16), random() >> 12) ON CONFLICT DO UPDATE SET value =
    excluded.value;
END;
CREATE TRIGGER goods_moved_back AFTER DELETE ON movements BEGIN
  INSERT INTO lying (CompanyID, ProductID, BatchID, LocationID, WarehouseID, Qty, Owned) VALUES (old.CompanyID,
    old.ProductID, old.BatchID, old.LocationID, old.WarehouseID, -(old.QtyIn - old.QtyOut), -old.Owned) ON CONFLICT DO
    UPDATE SET Qty = round(Qty + excluded.Qty, 4), Owned = round(Owned + excluded.Owned, 4);
  INSERT INTO numbers VALUES ('Moved ' || (old.ProductID / 16), random() >> 12) ON CONFLICT DO UPDATE SET value =
    excluded.value;
END;
CREATE TRIGGER goods_changed AFTER UPDATE ON movements BEGIN
  INSERT INTO lying (CompanyID, ProductID, BatchID, LocationID, WarehouseID, Qty, Owned) VALUES (old.CompanyID,
    old.ProductID, old.BatchID, old.LocationID, old.WarehouseID, -(old.QtyIn - old.QtyOut), -old.Owned) ON CONFLICT DO
    UPDATE SET Qty = round(Qty + excluded.Qty, 4), Owned = round(Owned + excluded.Owned, 4);
  INSERT INTO numbers VALUES ('Moved ' || (old.ProductID / 16), random() >> 12) ON CONFLICT DO UPDATE SET value =
    excluded.value;
  INSERT INTO lying (CompanyID, ProductID, BatchID, LocationID, WarehouseID, Qty, Owned) VALUES (new.CompanyID,
    new.ProductID, new.BatchID, new.LocationID, new.WarehouseID, +(new.QtyIn - new.QtyOut), +new.Owned) ON CONFLICT DO
    UPDATE SET Qty = round(Qty + excluded.Qty, 4), Owned = round(Owned + excluded.Owned, 4);
  INSERT INTO numbers VALUES ('Moved ' || (new.ProductID / 16), random() >> 12) ON CONFLICT DO UPDATE SET value =
    excluded.value;
END;

-- The rows of price lists.
CREATE TABLE price_rows (
  PricelistDetailID INTEGER PRIMARY KEY,
  PricelistID INTEGER NOT NULL,
  SNo INTEGER NOT NULL,
  ProductID INTEGER NOT NULL,
  GroupID INTEGER NOT NULL,
  CategoryID INTEGER NOT NULL,
  BrandID INTEGER NOT NULL,
  ApplicableOn TEXT NOT NULL,
  Method TEXT NOT NULL,
  Rate REAL NOT NULL
);
CREATE UNIQUE INDEX price_rows_by_goods ON price_rows (PricelistID, ProductID, GroupID, CategoryID, BrandID);
CREATE INDEX price_rows_by_product ON price_rows (ProductID);

-- On which day the bank had it.
CREATE TABLE bank_dates (
  VouID INTEGER NOT NULL,
  AccountID INTEGER NOT NULL,
  BankDate TEXT NOT NULL,
  PRIMARY KEY (VouID, AccountID)
) WITHOUT ROWID;

-- Requests with the key of their try, so that none is carried out twice.
CREATE TABLE tries (
  TryID INTEGER PRIMARY KEY,
  Key TEXT NOT NULL UNIQUE,
  ID INTEGER NOT NULL,
  Digest TEXT NOT NULL,
  Entry INTEGER NOT NULL,
  Reply TEXT,
  Kind TEXT NOT NULL DEFAULT ''
);

-- Passwords, as digests.
CREATE TABLE secrets (
  kind TEXT NOT NULL,
  id INTEGER NOT NULL,
  hash TEXT NOT NULL,
  PRIMARY KEY (kind, id)
) WITHOUT ROWID;

-- How papers name the business and the party, as it was when they were written.
CREATE TABLE paper_heads (
  HeadID INTEGER PRIMARY KEY,
  data TEXT NOT NULL UNIQUE
);

-- Who signed in, when and where.
CREATE TABLE sign_ins (
  SignInID INTEGER PRIMARY KEY,
  At TEXT NOT NULL,
  UserID INTEGER NOT NULL,
  Person TEXT NOT NULL,
  Workstation TEXT NOT NULL,
  Company INTEGER NOT NULL DEFAULT 0,
  Location INTEGER NOT NULL DEFAULT 0
);
CREATE INDEX sign_ins_of_people ON sign_ins (UserID);

-- What was sent to customers and others.
CREATE TABLE messages (
  MessageID INTEGER PRIMARY KEY,
  At TEXT NOT NULL,
  Way TEXT NOT NULL,
  CompanyID INTEGER NOT NULL,
  UserID INTEGER NOT NULL,
  Person TEXT NOT NULL,
  VouID INTEGER NOT NULL,
  Receiver TEXT NOT NULL,
  Address TEXT NOT NULL,
  Subject TEXT NOT NULL,
  Message TEXT NOT NULL
);

-- What lies on each shelf now, kept by the triggers of "movements".
CREATE TABLE lying (
  CompanyID INTEGER NOT NULL,
  ProductID INTEGER NOT NULL,
  BatchID INTEGER NOT NULL,
  LocationID INTEGER NOT NULL,
  WarehouseID INTEGER NOT NULL,
  Qty REAL NOT NULL,
  Owned REAL NOT NULL,
  PRIMARY KEY (CompanyID, ProductID, BatchID, LocationID, WarehouseID)
) WITHOUT ROWID;
CREATE INDEX filled_warehouses ON lying (WarehouseID, LocationID);
CREATE TRIGGER shelf_emptied AFTER UPDATE ON lying WHEN new.Qty = 0 AND new.Owned = 0 BEGIN
  DELETE FROM lying WHERE CompanyID = new.CompanyID AND ProductID = new.ProductID AND BatchID = new.BatchID AND
    LocationID = new.LocationID AND WarehouseID = new.WarehouseID AND NOT EXISTS ( SELECT 1 FROM movements WHERE
    movements.CompanyID = lying.CompanyID AND movements.ProductID = lying.ProductID AND movements.BatchID =
    lying.BatchID AND movements.LocationID = lying.LocationID AND movements.WarehouseID = lying.WarehouseID);
END;

-- The codes on labels, which lead to their batch for ever.
CREATE TABLE labels (
  Code TEXT PRIMARY KEY COLLATE NOCASE,
  BatchID INTEGER NOT NULL,
  IsOwn INTEGER NOT NULL
) WITHOUT ROWID;
CREATE INDEX labels_of_batch ON labels (BatchID);

-- What deleted vouchers were.
CREATE TABLE deleted_vouchers (
  VouID INT,
  VoucherTypeID INT,
  VoucherType TEXT,
  CompanyID INT,
  LocationID INT,
  FinYear INT,
  VouDate TEXT,
  VouNo INT,
  AccountID INT,
  ContraID INT,
  SalesPersonUserID INT,
  Amount REAL,
  IsCancelled INT,
  PrintCount INT,
  LogTime TEXT,
  SourceVouID INT,
  data TEXT,
  GSTNo TEXT,
  PartyKind TEXT,
  StateCode TEXT,
  GSTTrade TEXT,
  FullNo TEXT,
  Frame TEXT,
  BusinessHead INT,
  PartyHead INT,
  OwnGSTNo TEXT,
  HomeState TEXT,
  RulesID INTEGER
);
CREATE UNIQUE INDEX deleted_by_id ON deleted_vouchers (VouID);

-- The settings by which vouchers were written.
CREATE TABLE written_rules (
  RulesID INTEGER PRIMARY KEY,
  data TEXT NOT NULL UNIQUE
);

-- What each account has moved in a year, by its last day, kept by the triggers of "postings".
CREATE TABLE account_years (
  CompanyID INTEGER NOT NULL,
  AccountID INTEGER NOT NULL,
  LastDay TEXT NOT NULL,
  Debit REAL NOT NULL,
  Credit REAL NOT NULL,
  PRIMARY KEY (CompanyID, AccountID, LastDay)
) WITHOUT ROWID;
