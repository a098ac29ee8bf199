import type { Records } from './records.ts';
import { weighedProducts } from './weighed-products.ts';

/** A chain of 8.4 g that jewellers sell by the gram weighed 8.4 times 8.4 g in stock. */
export function goldByTheGram(records: Records): void {
  const change = records.database.prepare(`
    UPDATE movements SET NetWeight = round((QtyIn + QtyOut) * :each, 4),
        GrossWeight = round((QtyIn + QtyOut) * :each * (batch.data ->> '$.GrossWeight')
          / coalesce(nullif(batch.data ->> '$.NetWeight', 0), batch.data ->> '$.GrossWeight'), 4)
      FROM records AS batch
      WHERE movements.ProductID = :product AND batch.kind = 'Batch' AND batch.id = movements.BatchID
        AND batch.data ->> '$.GrossWeight' > 0`);
  for (const weighed of weighedProducts(records)) change.run(weighed);
}
