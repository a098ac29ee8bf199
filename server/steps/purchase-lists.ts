import type { Records } from './records.ts';

/**
 * Price lists of suppliers took the purchase rate for "SALES RATE", with which every new list began. They say now what they reckon from,
 * and goods go on to cost what they did.
 */
export function purchaseLists(records: Records): void {
  const change = records.database.prepare(
    "UPDATE price_rows SET ApplicableOn = 'PURCHASE RATE' WHERE PricelistID = ? AND ApplicableOn = 'SALES RATE'",
  );
  records.change('PriceList', (list) => {
    if (list.PricelistVoucherType !== 'Purchase') return;
    change.run(list.PricelistID);
    if (list.ApplicableOn === 'SALES RATE') list.ApplicableOn = 'PURCHASE RATE';
  });
}
