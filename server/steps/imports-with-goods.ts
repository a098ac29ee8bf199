import type { Records } from './records.ts';

/**
 * Journals about imports pay the tax alone now. Those that paid for the goods, too, say so, or the next correction would change what
 * they come to.
 */
export function importsWithGoods({ database }: Records): void {
  database.exec(`
    UPDATE vouchers SET data = json_set(data, '$.TDTO.PaysGoods', json('true'))
    WHERE GSTTrade = 'Import' AND abs(Amount - coalesce(data ->> '$.BMDTO.Expenses', 0) - coalesce(data ->> '$.BMDTO.Round', 0)
      - (SELECT total(TaxAmount) FROM items WHERE items.VouID = vouchers.VouID)) > 0.005`);
}
