import type { DatabaseSync } from 'node:sqlite';
import type { Records } from './records.ts';

const stockLedger = 18;

export const toPaisa = (amount: number): number => Math.round(amount * 100) / 100;
const toPieces = (quantity: number): number => Math.round(quantity * 10_000) / 10_000;

/**
 * What a year end said of the stock stayed in its ledger for ever, though the goods were sold. It belongs to the goods that lay there:
 * movements without pieces say how much more or less each of them is worth. What was signed for the last day of a year stays as it was.
 */
export function stockOfYearEnds({ database }: Records): void {
  const years = database
    .prepare(
      `SELECT CompanyID, (FinYear + 1) || '-03-31' AS day, json_group_array(VouID) AS entries FROM vouchers
       WHERE NOT IsCancelled AND data ->> '$.TDTO.IsTransferEntry' GROUP BY CompanyID, FinYear ORDER BY CompanyID, FinYear`,
    )
    .all();
  const said = database.prepare(
    `SELECT VouID, round(sum(Debit - Credit), 2) AS amount FROM postings
     WHERE AccountID = ${stockLedger} AND VouID IN (SELECT value FROM json_each(?)) GROUP BY VouID`,
  );
  const keep = database.prepare("UPDATE vouchers SET data = json_set(data, '$.TDTO.BorneByGoods', ?) WHERE VouID = ?");
  /** How much of what was said the goods of each company bear already. */
  const borne = new Map<unknown, number>();
  for (const { CompanyID, day, entries } of years) {
    const before = borne.get(CompanyID) ?? 0;
    const own = said.get(String(entries));
    const amount = Number(own?.amount ?? 0);
    if (!before && !amount) continue;
    const goods = goodsOn(database, Number(CompanyID), String(day));
    const [paid, now] = (['paid', 'worth'] as const).map((field) =>
      toPaisa(goods.reduce((sum, product) => sum + product[field], 0)),
    );
    if (now <= 0) continue;
    const signed = Math.max(0, toPaisa(paid + before + amount));
    const entry = Number(own?.VouID ?? JSON.parse(String(entries))[0]);
    revalue(database, entry, String(day), goods, signed / now);
    const part = toPaisa(signed - paid - before);
    borne.set(CompanyID, before + part);
    if (part) keep.run(part, entry);
  }
}

/** One piece of a purchase row, and how many of them lie there. */
interface Lot {
  row: number;
  each: number;
  pieces: number;
}

/** Some goods that lay there on a day: what was paid for them, and what they are worth since the year ends before. */
interface Lying {
  ProductID: number;
  BatchID: number;
  paid: number;
  worth: number;
  lots: Lot[];
}

/** What lay there at the end of a day: first in, first out. */
export function goodsOn(database: DatabaseSync, company: number, day: string): Lying[] {
  const bought = database.prepare(
    `SELECT Owned, Cost, LotRow FROM movements
     WHERE CompanyID = ? AND ProductID = ? AND BatchID = ? AND VouDate <= ? AND Cost IS NOT NULL
     ORDER BY LotDate DESC, LotVouID DESC, LotRow DESC, Owned`,
  );
  const owned = database
    .prepare(
      `SELECT ProductID, BatchID, round(sum(Owned), 4) AS pieces FROM movements WHERE CompanyID = ? AND VouDate <= ?
       GROUP BY ProductID, BatchID HAVING round(sum(Owned), 4) > 0`,
    )
    .all(company, day);
  return owned.map((row) => {
    const [ProductID, BatchID] = [Number(row.ProductID), Number(row.BatchID)];
    const rows = bought.all(company, ProductID, BatchID, day);
    let [left, paid, spent, pieces, each] = [Number(row.pieces), 0, 0, 0, 0];
    const lots: Lot[] = [];
    rows.forEach(({ Owned, Cost, LotRow }, index) => {
      if (Owned) [pieces, spent] = [toPieces(pieces + Number(Owned)), spent + Number(Cost)];
      else each += Number(Cost);
      if (rows[index + 1]?.LotRow === LotRow) return;
      // More went back than came with this row: the rest is taken off the purchase before.
      if (pieces >= 0) {
        const taken = Math.min(pieces, left);
        if (taken > 0) {
          const cost = spent / pieces;
          paid += cost * taken;
          lots.push({ row: Number(LotRow), each: each ? Math.max(0, cost + each) : cost, pieces: taken });
        }
        left = toPieces(left - Math.max(0, taken));
        [pieces, spent] = [0, 0];
      }
      each = 0;
    });
    const worth = lots.reduce((sum, lot) => sum + lot.each * lot.pieces, 0);
    return { ProductID, BatchID, paid: Math.max(0, toPaisa(paid)), worth: Math.max(0, toPaisa(worth)), lots };
  });
}

/** Makes all goods worth so many times more, each to the paisa. */
export function revalue(
  database: DatabaseSync,
  entry: number,
  day: string,
  goods: readonly Lying[],
  times: number,
): void {
  const write = database.prepare(
    `INSERT INTO movements (VouID, BillingID, VouDate, CompanyID, LocationID, WarehouseID, ProductID, BatchID, QtyIn, QtyOut, Owned,
       Cost, LotDate, LotVouID, LotRow)
     SELECT ?, -BillingID, ?, CompanyID, LocationID, WarehouseID, ProductID, BatchID, 0, 0, 0, ?, LotDate, LotVouID, LotRow FROM movements
     WHERE BillingID = ? AND ProductID = ? AND BatchID = ? AND Owned > 0 AND Cost IS NOT NULL LIMIT 1`,
  );
  let [counted, given] = [0, 0];
  for (const { ProductID, BatchID, worth, lots } of goods) {
    if (!worth) continue;
    counted += worth;
    const target = toPaisa(toPaisa(counted * times) - given);
    given += target;
    const exact = lots.reduce((sum, lot) => sum + lot.each * lot.pieces, 0);
    for (const { row, each } of target === worth ? [] : lots)
      write.run(entry, day, (each * (target - exact)) / exact, row, ProductID, BatchID);
  }
}
