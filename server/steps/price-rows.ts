import type { Records } from './records.ts';

/** The rows of price lists stand in a table: a list of all products would be read whole for every line that is typed. */
export function priceRows({ database }: Records): void {
  database.exec(`
    -- A row prices one product, or all goods of a group, category and brand; 0 stands for any.
    CREATE TABLE price_rows (
      PricelistDetailID INTEGER PRIMARY KEY, PricelistID INTEGER NOT NULL, SNo INTEGER NOT NULL,
      ProductID INTEGER NOT NULL, GroupID INTEGER NOT NULL, CategoryID INTEGER NOT NULL, BrandID INTEGER NOT NULL,
      ApplicableOn TEXT NOT NULL, Method TEXT NOT NULL, Rate REAL NOT NULL
    );
    CREATE UNIQUE INDEX price_rows_by_goods ON price_rows (PricelistID, ProductID, GroupID, CategoryID, BrandID);
    CREATE INDEX price_rows_by_product ON price_rows (ProductID);
  `);
}
