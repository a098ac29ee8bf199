import type { Data } from '../../src/app/kit/data.ts';
import type { Records } from './records.ts';

const costs = ['PurchaseRate', 'CostRate', ...[1, 2, 3, 4, 5].map((place) => `AdditionalCost${place}`)];

/**
 * Batches said what one of the unit had cost in which they came, such as a strip. All prices of a batch are by the piece now. A
 * batch whose rate somebody has corrected since is left as it is.
 */
export function batchCosts(records: Records): void {
  const bought = records.database.prepare(`
    SELECT split.value ->> '$.BatchID' AS id, split.value ->> '$.PurchaseRate' AS paid, items.data ->> '$.Conversion' AS holds
    FROM vouchers JOIN json_each(vouchers.data, '$.BIList') AS split ON split.value ->> '$.PurchaseRate' > 0
    JOIN items ON items.VouID = vouchers.VouID AND items.BillingID = split.value ->> '$.BillingID'
    WHERE VoucherType IN ('Purchase', 'Purchase Challan', 'Stock Inward', 'Opening Stock')
    ORDER BY vouchers.VouID DESC`);
  // The first purchase has said it.
  const first = new Map(bought.all().map((row) => [row.id, row] as const));
  records.change('Batch', (batch: Data) => {
    const { paid, holds } = first.get(batch.BatchID) ?? {};
    if (!(Number(holds) > 0) || Number(holds) === 1 || Number(paid) !== batch.PurchaseRate) return;
    for (const field of costs) if (batch[field]) batch[field] = Math.round((batch[field] / Number(holds)) * 1e8) / 1e8;
  });
}
