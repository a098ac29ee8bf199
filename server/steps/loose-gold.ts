import type { Records } from './records.ts';
import { weighedProducts } from './weighed-products.ts';

/**
 * What jewellers sell by the gram weighed nothing in stock where it had no batch, such as old gold, or where nobody had typed the weight
 * of its batch. A gram weighs a gram, and such a batch what was brought of it first.
 */
export function looseGold(records: Records): void {
  const { database } = records;
  const move = database.prepare(`
    UPDATE movements SET GrossWeight = max(GrossWeight, round((QtyIn + QtyOut) * :each, 4)),
        NetWeight = round((QtyIn + QtyOut) * :each, 4)
      WHERE ProductID = :product AND NOT NetWeight`);
  const weigh = database.prepare(`
    UPDATE records SET data = json_set(data, '$.GrossWeight', came.weight, '$.NetWeight', came.weight)
      FROM (SELECT BatchID, round(QtyIn * :each, 4) AS weight, min(VouDate || printf('%012d', VouID)) FROM movements
        WHERE ProductID = :product AND BatchID AND QtyIn > 0 GROUP BY BatchID) AS came
      WHERE kind = 'Batch' AND id = came.BatchID AND NOT coalesce(data ->> '$.GrossWeight', 0)`);
  for (const weighed of weighedProducts(records)) {
    weigh.run(weighed);
    move.run(weighed);
  }
}
