import type { DatabaseSync } from 'node:sqlite';
import type { Records } from './records.ts';

const stockLedger = 18;

/** Reckoned amounts may miss a half by a hair, so they are rounded to six places before. */
const toPaisa = (amount: number): number => Math.round(Math.round(amount * 1_000_000) / 10_000) / 100;
const toPieces = (quantity: number): number => Math.round(quantity * 10_000) / 10_000;

/**
 * What a year end said of the stock stayed in its ledger for ever, though the goods were sold. It belongs to the goods that lay there:
 * movements without pieces say how much more or less each of them is worth. What was signed for the last day of a year stays as it was.
 *
 * Some shops count a few of their goods, and say at the year end what all of them are worth. What would more than double the worth of those
 * that are counted belongs to the others, and stays in the stock ledger when these are sold.
 */
export function stockOfYearEnds({ database }: Records): void {
  const years = database
    .prepare(
      `SELECT vouchers.CompanyID, (FinYear + 1) || '-03-31' AS day, coalesce(min(stock.VouID), min(vouchers.VouID)) AS entry,
         round(sum(Debit - Credit), 2) AS amount
       FROM vouchers LEFT JOIN postings AS stock ON stock.VouID = vouchers.VouID AND +stock.AccountID = ${stockLedger}
       WHERE NOT IsCancelled AND data ->> '$.TDTO.IsTransferEntry'
       GROUP BY vouchers.CompanyID, FinYear ORDER BY vouchers.CompanyID, FinYear`,
    )
    .all();
  const keep = database.prepare("UPDATE vouchers SET data = json_set(data, '$.TDTO.BorneByGoods', ?) WHERE VouID = ?");
  /** How much more than was paid for them the goods of each company were worth at its last year end, or less. */
  const borne = new Map<unknown, number>();
  for (const { CompanyID, day, entry, amount } of years) {
    if (!amount && !borne.has(CompanyID)) continue;
    const before = borne.get(CompanyID) ?? 0;
    const goods = goodsOn(database, Number(CompanyID), String(day));
    const paid = toPaisa(goods.reduce((sum, product) => sum + product.paid, 0));
    const worth = toPaisa(goods.reduce((sum, product) => sum + product.worth, 0));
    const said = Math.max(0, toPaisa(paid + before + Number(amount)));
    const signed = said <= worth * 2 ? said : worth;
    if (signed !== worth) revalue(database, Number(entry), String(day), goods, signed / worth);
    const now = toPaisa(signed - paid);
    keep.run(toPaisa(now - before), entry);
    borne.set(CompanyID, now);
  }
}

/** Pieces that came with one row of a purchase and lie there still: what was paid for each, and what it is worth since earlier year ends. */
interface Lot {
  row: number;
  pieces: number;
  paid: number;
  worth: number;
}

/** Some goods that lay there on a day. */
interface Lying {
  ProductID: number;
  BatchID: number;
  paid: number;
  worth: number;
  lots: Lot[];
}

const total = (lots: readonly Lot[], field: 'paid' | 'worth'): number =>
  lots.reduce((sum, lot) => sum + lot[field] * lot.pieces, 0);

/** What lay there at the end of a day: first in, first out. */
function goodsOn(database: DatabaseSync, company: number, day: string): Lying[] {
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
    const lots = lotsOf(Number(row.pieces), bought.iterate(company, ProductID, BatchID, day));
    const [paid, worth] = (['paid', 'worth'] as const).map((field) => Math.max(0, toPaisa(total(lots, field))));
    return { ProductID, BatchID, paid, worth, lots };
  });
}

/** From which purchases so many pieces are; the newest comes first, and what went back of it stands before it. */
function lotsOf(count: number, bought: Iterable<Record<string, unknown>>): Lot[] {
  const lots: Lot[] = [];
  let [left, pieces, cost, more, row] = [count, 0, 0, 0, 0];
  const take = () => {
    const taken = Math.min(pieces, left);
    if (taken > 0) {
      const paid = cost / pieces;
      lots.push({ row, pieces: taken, paid, worth: more ? Math.max(0, paid + more) : paid });
      left = toPieces(left - taken);
    }
    // More went back than came with this row: the rest is taken off the purchase before.
    if (pieces >= 0) [pieces, cost] = [0, 0];
    more = 0;
  };
  for (const { Owned, Cost, LotRow } of bought) {
    if (LotRow !== row) take();
    if (left <= 0) break;
    if (Owned) [pieces, cost] = [toPieces(pieces + Number(Owned)), cost + Number(Cost)];
    else more += Number(Cost);
    row = Number(LotRow);
  }
  take();
  return lots;
}

/** Makes all goods worth so many times more, each to the paisa. */
function revalue(database: DatabaseSync, entry: number, day: string, goods: readonly Lying[], times: number): void {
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
    const target = toPaisa(counted * times - given);
    given += target;
    const exact = total(lots, 'worth');
    for (const lot of target === worth ? [] : lots)
      write.run(entry, day, (lot.worth * (target - exact)) / exact, lot.row, ProductID, BatchID);
  }
}
