import type { Records } from './records.ts';

/** Vouchers say what GST counts them as, so that its form is added up from two indexes alone. */
export function gstTrade({ database }: Records): void {
  database.exec(`
    ALTER TABLE vouchers ADD COLUMN GSTTrade TEXT NOT NULL DEFAULT '';
    UPDATE vouchers SET GSTTrade = VoucherType
      WHERE VoucherType IN ('Sale', 'Sale Return', 'Purchase', 'Purchase Return');
    CREATE INDEX vouchers_for_gst ON vouchers (VouDate, CompanyID, IsCancelled, GSTTrade, PartyKind, StateCode)
      WHERE GSTTrade <> '';
  `);
}
