import { goodsOn, revalue, toPaisa } from './stock-of-year-ends.ts';
import type { Records } from './records.ts';

const stockLedger = 18;

/**
 * What year ends have said of the stock is divided among its goods again. The step that did so first passed over years at whose end all
 * goods were sold that an earlier one had valued: what was signed for their last day changed. Books run both in one go, so no year
 * was closed in between.
 */
export const yearEndsOfSoldGoods = (records: Records): void => divideYearEnds(records, Infinity);

/** Divides what all year ends have said among their goods, unless these would be worth more than so many times as much. */
export function divideYearEnds({ database }: Records, most: number): void {
  database.exec(`
    DELETE FROM movements WHERE BillingID < 0 AND Owned = 0 AND Cost IS NOT NULL;
    UPDATE vouchers SET data = json_remove(data, '$.TDTO.BorneByGoods') WHERE data ->> '$.TDTO.IsTransferEntry';
  `);
  const years = database
    .prepare(
      `SELECT CompanyID, (FinYear + 1) || '-03-31' AS day, min(VouID) AS first, json_group_array(VouID) AS entries FROM vouchers
       WHERE NOT IsCancelled AND data ->> '$.TDTO.IsTransferEntry' GROUP BY CompanyID, FinYear ORDER BY CompanyID, FinYear`,
    )
    .all();
  const said = database.prepare(
    `SELECT VouID, round(sum(Debit - Credit), 2) AS amount FROM postings
     WHERE AccountID = ${stockLedger} AND VouID IN (SELECT value FROM json_each(?)) GROUP BY VouID`,
  );
  const keep = database.prepare("UPDATE vouchers SET data = json_set(data, '$.TDTO.BorneByGoods', ?) WHERE VouID = ?");
  /** How much more than was paid for them the goods of each company were worth at its last year end, or less. */
  const borne = new Map<unknown, number>();
  for (const { CompanyID, day, first, entries } of years) {
    const own = said.get(String(entries));
    if (!own && !borne.has(CompanyID)) continue;
    const before = borne.get(CompanyID) ?? 0;
    const entry = Number(own?.VouID ?? first);
    const goods = goodsOn(database, Number(CompanyID), String(day));
    const paid = toPaisa(goods.reduce((sum, product) => sum + product.paid, 0));
    const worth = toPaisa(goods.reduce((sum, product) => sum + product.worth, 0));
    // Goods that are worth nothing by now can bear nothing.
    const stock = Math.max(0, toPaisa(paid + before + Number(own?.amount ?? 0)));
    const signed = worth > 0 && stock <= worth * most ? stock : worth;
    if (worth > 0) revalue(database, entry, String(day), goods, signed / worth);
    const now = toPaisa(signed - paid);
    keep.run(toPaisa(now - before), entry);
    borne.set(CompanyID, now);
  }
}
