/*
 * Rebuilds the movements table with company, owned pieces and cost in place of a rate. Everything
 * happens in one script: a new table is filled under the name worth, first from the old movements
 * and then from bills that settle earlier notes, and finally takes over the old name. The second
 * pass reads both the rows of the first and the old movements, so the old table and the temporary
 * charge totals may go only after it. Later year-end steps read Owned, Cost and VouDate from the
 * result.
 */
import type { Records } from './records.ts';

/** Whether the goods of a voucher were bought: it says what was paid for them. */
const bought = "VoucherType IN ('Purchase', 'Purchase Return', 'Stock Inward', 'Opening Stock')";

/**
 * Movements tell which company the goods belong to, how many pieces change hands, and what was paid for them: goods are
 * worth that, and no longer a rate of their product.
 */
export function stockWorth({ database }: Records): void {
  // A row's cost is its taxable amount plus its share of the charges, by the pieces moved. With
  // goods of 1000, charges of 50 and a row of 200 for 10 pieces, moving 4 in costs 200 * 1.05 * 4
  // / 10 = 84; moving out makes it negative. Zero goods add no charges, and zero pieces leave Cost
  // null. Opening stock of FinYear 2024 is dated 2024-03-31, so it already lies there when that
  // year begins. A challan owns 0 until billed: if 6 and 4 pieces left and 4 are billed, the bill
  // owns -2.4 and -1.6. Index names are free again once the old table is dropped.
  database.exec(`
    CREATE TABLE worth (
      MovementID INTEGER PRIMARY KEY, VouID INTEGER NOT NULL REFERENCES vouchers ON DELETE CASCADE,
      BillingID INTEGER NOT NULL, VouDate TEXT NOT NULL,
      CompanyID INTEGER NOT NULL, LocationID INTEGER NOT NULL, WarehouseID INTEGER NOT NULL,
      ProductID INTEGER NOT NULL, BatchID INTEGER NOT NULL, QtyIn REAL NOT NULL, QtyOut REAL NOT NULL,
      -- Pieces that change hands, below zero when they go; and what was paid for them, where they were bought.
      Owned REAL NOT NULL, Cost REAL
    );

    -- The charges of a bill are shared by its rows.
    CREATE TEMP TABLE paid AS
      SELECT VouID, coalesce((
        SELECT sum(CASE WHEN charge.value ->> '$.AddLess' = '-' THEN -1 ELSE 1 END * (charge.value ->> '$.Amount'))
        FROM json_each(vouchers.data, '$.ExpensesCombo') AS charge), 0) AS charges,
        (SELECT sum(TaxableAmount) FROM items WHERE items.VouID = vouchers.VouID) AS goods
      FROM vouchers WHERE ${bought};
    CREATE UNIQUE INDEX temp.paid_by_voucher ON paid (VouID);

    INSERT INTO worth SELECT MovementID, movements.VouID, movements.BillingID,
      CASE WHEN VoucherType = 'Opening Stock' THEN FinYear || '-03-31' ELSE movements.VouDate END,
      vouchers.CompanyID, movements.LocationID, WarehouseID, movements.ProductID, BatchID, QtyIn, QtyOut,
      CASE WHEN VoucherType LIKE '%Challan%' THEN 0 ELSE QtyIn - QtyOut END,
      CASE WHEN ${bought} THEN round(
        TaxableAmount * (1 + coalesce(charges / nullif(goods, 0), 0)) * (QtyIn - QtyOut)
          / nullif(items.Qty + coalesce(items.data ->> '$.Free', 0), 0), 2) END
    FROM movements JOIN vouchers ON vouchers.VouID = movements.VouID JOIN items ON items.BillingID = movements.BillingID
      LEFT JOIN paid ON paid.VouID = movements.VouID;

    -- Goods that left or came with a note change hands when they are billed, and do not move again.
    INSERT INTO worth (VouID, BillingID, VouDate, CompanyID, LocationID, WarehouseID, ProductID, BatchID, QtyIn, QtyOut,
      Owned, Cost)
    SELECT bill.VouID, items.BillingID, bill.VouDate, bill.CompanyID, note.LocationID, note.WarehouseID, note.ProductID,
      note.BatchID, 0, 0, (note.QtyIn - note.QtyOut) * items.Qty / whole.pieces,
      CASE WHEN ${bought} THEN round(TaxableAmount * (1 + coalesce(charges / nullif(goods, 0), 0))
        * (note.QtyIn + note.QtyOut) / whole.pieces, 2) END
    FROM items JOIN vouchers AS bill ON bill.VouID = items.VouID JOIN worth AS note ON note.BillingID = items.RefBillingID
      JOIN (SELECT BillingID, sum(QtyIn + QtyOut) AS pieces FROM movements GROUP BY BillingID) AS whole
        ON whole.BillingID = note.BillingID
      LEFT JOIN paid ON paid.VouID = bill.VouID
    WHERE note.Owned = 0 AND VoucherType IN ('Sale', 'Purchase') AND NOT IsCancelled;

    DROP TABLE paid;
    DROP TABLE movements;
    ALTER TABLE worth RENAME TO movements;
    CREATE INDEX movements_by_voucher ON movements (VouID);
    CREATE INDEX movements_by_row ON movements (BillingID);
    -- The stock on the shelves and what it is worth are added up from these alone.
    CREATE INDEX shelves
      ON movements (CompanyID, ProductID, BatchID, LocationID, WarehouseID, VouDate, QtyIn, QtyOut, Owned);
    CREATE INDEX bought ON movements (CompanyID, ProductID, BatchID, VouDate, VouID, Owned, Cost)
      WHERE Cost IS NOT NULL;
  `);
}
