import type { Records } from './records.ts';

/**
 * Goods that come back at the counter count for the state of the bill that sold them. Where their customer had moved across a border
 * since, they bore the taxes of the one side and counted for the other, and no return could be filed for the month.
 */
export function soldSides({ database }: Records): void {
  database.exec(`
    ALTER TABLE items ADD COLUMN SoldKind TEXT;
    ALTER TABLE items ADD COLUMN SoldState TEXT;
    UPDATE items SET SoldKind = PartyKind, SoldState = StateCode,
        data = json_set(data, '$.SoldKind', PartyKind, '$.SoldState', StateCode)
      FROM (
        SELECT back.BillingID AS row, bill.PartyKind, bill.StateCode
        FROM items AS back JOIN vouchers AS own ON own.VouID = back.VouID
          JOIN items AS sold ON sold.BillingID = back.RefBillingID JOIN vouchers AS bill ON bill.VouID = sold.VouID
        WHERE back.Qty < 0 AND own.GSTTrade = 'Sale' AND bill.PartyKind <> ''
          AND iif(own.StateCode <> own.HomeState OR own.PartyKind IN ('SEZ', 'Overseas'), back.CGST, back.IGST) <> 0
      )
      WHERE row = BillingID;
    DROP INDEX items_by_voucher;
    CREATE INDEX items_by_voucher ON items (VouID, GSTRate, TaxableValue, CGST, SGST, IGST, Cess, SoldState);
    CREATE INDEX items_of_moved ON items (VouID) WHERE SoldState IS NOT NULL;
  `);
}
