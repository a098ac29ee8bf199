import type { Records } from './records.ts';

/**
 * Goods that came back on a bill come in, as those of a return do. They stood as less than nothing that went out, which each
 * report took for something else. Those that are weighed bring back what their batch says that a piece weighs.
 */
export function exchangedGoods({ database }: Records): void {
  database.exec(`
    CREATE TEMP TABLE exchanged AS
      SELECT MovementID, BillingID, coalesce(abs(QtyIn + QtyOut) * (batch.data ->> '$.GrossWeight'), 0) AS Gross,
        coalesce(abs(QtyIn + QtyOut) * (batch.data ->> '$.NetWeight'), 0) AS Net
      FROM movements LEFT JOIN records AS batch ON batch.kind = 'Batch' AND batch.id = BatchID
      WHERE QtyIn < 0 OR QtyOut < 0;
    UPDATE movements SET
        QtyIn = max(0, QtyIn) - min(0, QtyOut), QtyOut = max(0, QtyOut) - min(0, QtyIn),
        GrossWeight = round(coalesce(nullif(abs(GrossWeight), 0), Gross), 4),
        NetWeight = round(coalesce(nullif(abs(NetWeight), 0), Net), 4)
      FROM exchanged WHERE exchanged.MovementID = movements.MovementID;
    UPDATE items SET data = json_set(data, '$.GrossWeight', -weight.Gross, '$.NetWeight', -weight.Net)
      FROM (SELECT BillingID AS row, round(sum(Gross), 4) AS Gross, round(sum(Net), 4) AS Net FROM exchanged GROUP BY row)
        AS weight
      WHERE row = BillingID AND weight.Gross > 0 AND NOT coalesce(data ->> '$.GrossWeight', 0);
    DROP TABLE exchanged;
  `);
}
