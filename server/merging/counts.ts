import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';

/**
 * A row of a count says how much lay there of all that is called like its goods. Where two articles were counted on one paper, or two
 * batches, and become one, that is as much as of both: the difference would else be found anew when somebody opens the count.
 */
export function joinCounts(database: DatabaseSync, kind: 'Product' | 'Batch', from: Data, to: Data): void {
  const find = database.prepare(
    `SELECT VouID, BillingID, data ->> '$.Stock' AS Stock, data ->> '$.Found' AS Found FROM items
     WHERE ProductID = ? AND coalesce(data ->> '$.CountedBatchID', 0) = ? AND data ->> '$.CountedQty' IS NOT NULL`,
  );
  const change = database.prepare(
    "UPDATE items SET data = json_set(data, '$.Stock', ?, '$.Found', ?) WHERE BillingID = ?",
  );
  const rowsOf = ({ ProductID, BatchID }: Data) =>
    Map.groupBy(find.all(ProductID, kind === 'Batch' ? BatchID : 0), ({ VouID }) => VouID);
  const others = rowsOf(to);
  for (const [VouID, rows] of rowsOf(from)) {
    const beside = others.get(VouID);
    if (!beside) continue;
    const both = (field: string) => roundTo(Number(rows[0][field]) + Number(beside[0][field]), 4);
    for (const { BillingID } of [...rows, ...beside]) change.run(both('Stock'), both('Found'), BillingID);
  }
}
