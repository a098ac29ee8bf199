import type { Records } from './records.ts';

/** A cheque stays passed as long as its receipt exists, whoever has paid by then: that receipt is found by the cheque alone. */
export function madeFrom({ database }: Records): void {
  database.exec(`
    CREATE INDEX made_from ON vouchers (data ->> '$.TDTO.ReferenceVouID')
      WHERE data ->> '$.TDTO.ReferenceVouID' IS NOT NULL;
  `);
}
