import type { Records } from './records.ts';

/** Returns are made for the places that share a GST number, so the index by which form 3B is added up names the place too. */
export function gstPlaces({ database }: Records): void {
  database.exec(`
    DROP INDEX vouchers_for_gst;
    CREATE INDEX vouchers_for_gst ON vouchers (CompanyID, IsCancelled, GSTTrade, PartyKind, StateCode, VouDate, LocationID)
      WHERE GSTTrade <> '';
  `);
}
