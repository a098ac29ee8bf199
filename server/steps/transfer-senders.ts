import type { Records } from './records.ts';

/** A branch that receives goods reads who sent them. Until now its voucher named the branch itself. */
export function transferSenders({ database }: Records): void {
  database.exec(`
    UPDATE vouchers SET data = json_set(vouchers.data, '$.BMDTO.LocationTransferID', sender.id)
    FROM vouchers AS source JOIN records AS sender ON sender.kind = 'LocationCompany'
      AND sender.data ->> '$.CompanyID' = source.CompanyID AND sender.data ->> '$.LocationID' = source.LocationID
    WHERE source.VouID = vouchers.SourceVouID AND vouchers.VoucherType = 'Location Inward'
  `);
}
