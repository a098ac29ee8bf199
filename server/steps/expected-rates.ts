import type { Records } from './records.ts';

/**
 * Material that is used before it is bought costs what was expected of it, until its bill comes. Rows lost that rate to what all of their
 * goods had cost, which then counted as the price of those still missing. The rate that stands in the row was expected.
 */
export function expectedRates({ database }: Records): void {
  database.exec(`
    UPDATE items SET data = json_set(data, '$.CostRate', round(TaxableAmount / Qty, 4))
    WHERE Qty > 0 AND TaxableAmount > 0
      AND VouID IN (SELECT VouID FROM vouchers WHERE VoucherType IN ('Production', 'Stock Journal'))
      AND (data ->> '$.ListName' = 'Consumption List' OR data ->> '$.InwardOutward' = 'Outward');
  `);
}
