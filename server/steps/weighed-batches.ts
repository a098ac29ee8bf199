import type { Records } from './records.ts';

/** Goods in stock weigh what their batches say. Rings that were weighed anew left a rest behind when they had gone. */
export function weighedBatches({ database }: Records): void {
  database.exec(`
    UPDATE movements SET
        GrossWeight = round((QtyIn + QtyOut) * (batch.data ->> '$.GrossWeight'), 4),
        NetWeight = round((QtyIn + QtyOut) * coalesce(batch.data ->> '$.NetWeight', 0), 4)
      FROM records AS batch
      WHERE batch.kind = 'Batch' AND batch.id = movements.BatchID AND batch.data ->> '$.GrossWeight' > 0;
  `);
}
