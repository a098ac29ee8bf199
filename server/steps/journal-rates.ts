import type { Data } from '../../src/app/kit/data.ts';
import type { Records } from './records.ts';

/**
 * Taxes of GST journals whose class nobody had chosen counted as exempt, and the credit for them was lost. They get the class
 * whose rate on that day gives the same tax.
 */
export function journalRates(records: Records): void {
  const { database } = records;
  const rates = records
    .list('GSTRate')
    .map((rate): Data => ({
      ...rate,
      from: String(rate.ApplicableFrom).slice(0, 10),
      percent: Number(rate.IGSTRate) || 0,
    }))
    .sort((one, other) => one.from.localeCompare(other.from));
  const rows = database
    .prepare(
      `SELECT BillingID, VouDate, TaxableValue, items.CGST + items.SGST + items.IGST AS tax FROM items JOIN vouchers USING (VouID)
       WHERE GSTTrade <> '' AND ProductID = 0 AND GSTRate = 0 AND items.CGST + items.SGST + items.IGST <> 0`,
    )
    .all() as { BillingID: number; VouDate: string; TaxableValue: number; tax: number }[];
  const tell = database.prepare(
    `UPDATE items SET GSTRate = ?1, data = json_set(data, '$.GSTRate', ?1, '$.GSTClassID', ?2) WHERE BillingID = ?3`,
  );
  for (const { BillingID, VouDate, TaxableValue, tax } of rows) {
    const onThatDay = new Map(rates.filter(({ from }) => from <= VouDate).map((rate) => [rate.GSTClassID, rate]));
    const isOff = ({ percent }: Data) => Math.abs((TaxableValue * percent) / 100 - tax);
    const [best] = [...onThatDay.values()]
      .filter((rate) => rate.percent && isOff(rate) <= 1)
      .sort((one, other) => isOff(one) - isOff(other) || Number(one.Tax3Rate ?? 0) - Number(other.Tax3Rate ?? 0));
    if (best) tell.run(best.percent, best.GSTClassID, BillingID);
  }
}
