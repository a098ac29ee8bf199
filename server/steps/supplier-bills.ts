import type { Records } from './records.ts';

/** Whoever enters the bill of a supplier is told if that was done before. */
export function supplierBills({ database }: Records): void {
  database.exec(`
    CREATE INDEX supplier_bills ON vouchers (AccountID, lower(trim(data ->> '$.TDTO.DocNo')))
      WHERE trim(data ->> '$.TDTO.DocNo') <> '';
  `);
}
