import type { Records } from './records.ts';

/** Form 3B adds vouchers up in the order of their index, without sorting them. */
export function gstOrder({ database }: Records): void {
  database.exec(`
    DROP INDEX vouchers_for_gst;
    CREATE INDEX vouchers_for_gst ON vouchers (CompanyID, IsCancelled, GSTTrade, PartyKind, StateCode, VouDate)
      WHERE GSTTrade <> '';
  `);
}
