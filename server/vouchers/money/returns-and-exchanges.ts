import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { sum } from '../record/sums-of-rows.ts';

/*
 * What came back of a bill, and what stands in its place. Goods can be exchanged for others on the bill of these: as far as they pay
 * for them, what was owed of the old ones is owed of the new ones, and stays open under its own bill.
 */

/** The bill that a party has by a voucher. */
export interface OwnBill {
  bill: number;
  party: number;
}

/** What one return has taken back of a bill. */
interface Back {
  VouID: number;
  /** What its rows come to, with their taxes, and how many pieces of the first unit of their goods they are. */
  worth: number;
  pieces: number;
  /** What it credits for them: their part of its amount, so that what it was rounded by counts too. */
  credited: number;
  /** By how much that is more than they came to, because whole rupees are paid. */
  rounded: number;
  /** What they paid of other goods on the same voucher: these stand in their place, and so does what is owed of them. */
  exchanged: number;
}

/** How many pieces of the first unit of its goods a row has, without those that are free. */
const piecesIn = (row: string): string => `abs(${row}.Qty) * coalesce(nullif(${row}.data ->> '$.Conversion', 0), 1)`;

/** What came back of a bill, the earliest first; `except` is the voucher in hand. Nothing else goes on with the lines of a bill. */
export function cameBack(database: DatabaseSync, bill: number, except = 0): Back[] {
  const rows = prepared(
    database,
    `SELECT VouID, Amount, worth, pieces, data ->> '$.BMDTO.Round' AS round,
       (SELECT sum(TaxableAmount + TaxAmount) FROM items WHERE items.VouID = own.VouID) AS total,
       (SELECT sum(abs(TaxableAmount + TaxAmount)) FROM items WHERE items.VouID = own.VouID) AS moved
     FROM (
       SELECT taken.VouID, abs(sum(taken.TaxableAmount + taken.TaxAmount)) AS worth,
         sum(${piecesIn('taken')}) AS pieces
       FROM items AS sold CROSS JOIN items AS taken ON taken.RefBillingID = sold.BillingID AND taken.RefBillingID > 0
       WHERE sold.VouID = ?1 AND taken.VouID <> ?2 GROUP BY taken.VouID
     ) AS own JOIN vouchers USING (VouID) WHERE NOT IsCancelled ORDER BY VouID`,
  ).all(bill, except) as Data[];
  return rows.map(({ VouID, Amount, worth, pieces, round, total, moved }) => {
    const isReturn = moved && Math.abs(Math.abs(total) - moved) < 0.005;
    if (!isReturn) {
      // Goods that come back stand below zero there, beside those that are sold.
      const allBack = (moved - total) / 2;
      const credited = creditedInExchange(database, VouID, allBack > 0 ? worth / allBack : 0);
      const exchanged = roundTo(Math.max(0, worth - credited), 2);
      return { VouID, worth: roundTo(worth, 2), pieces, credited, exchanged, rounded: 0 };
    }
    const share = worth / moved;
    return {
      VouID,
      worth: roundTo(worth, 2),
      pieces,
      credited: roundTo(Math.abs(Amount) * share, 2),
      exchanged: 0,
      rounded: roundTo(number(round) * Math.sign(total) * share, 2),
    };
  });
}

/**
 * How much goods have brought that came back on a bill for others: only what all of them are worth more than these is credited or paid out.
 * The postings tell it, as older bills were paid in full beside them. `share` is the part of the goods that are asked about.
 */
function creditedInExchange(database: DatabaseSync, id: number, share: number): number {
  const { Amount, owed } = prepared(
    database,
    `SELECT Amount, (SELECT total(Debit - Credit) FROM postings WHERE postings.VouID = vouchers.VouID AND AccountID = vouchers.AccountID) AS owed
     FROM vouchers WHERE VouID = ?`,
  ).get(id) as Data;
  return roundTo(Math.max(0, -owed, -Amount) * share, 2);
}

/** What some return credits for the goods of a bill, or for others that stand in their place. */
type Credit = Pick<Back, 'VouID' | 'credited'>;

/**
 * What each return has credited for the goods of a bill, or for others that stand in their place, as far as these had paid for them: the
 * earliest first. One may take back both. `behind` are the bills from which the question came: an older bill can take back goods that
 * were sold later, so that two have goods of each other.
 */
export function creditsFor(database: DatabaseSync, bill: number, except = 0, behind: readonly number[] = []): Credit[] {
  if (behind.includes(bill)) return [];
  const credits = cameBack(database, bill, except).flatMap(({ VouID, credited, exchanged }) => {
    let left = exchanged;
    const later = exchanged ? creditsFor(database, VouID, except, [...behind, bill]) : [];
    return [
      { VouID, credited },
      ...later.map((own) => {
        const part = Math.min(left, own.credited);
        left = roundTo(left - part, 2);
        return { VouID: own.VouID, credited: part };
      }),
    ];
  });
  return [...Map.groupBy(credits, ({ VouID }) => VouID)]
    .map(([VouID, own]) => ({ VouID, credited: sum(own, 'credited') }))
    .sort((one, other) => one.VouID - other.VouID);
}

/** The bills whose goods were exchanged for others on a bill, and how much they have paid of these. */
export const exchangedFor = (database: DatabaseSync, id: number): { bill: number; exchanged: number }[] =>
  billsBehind(database, id).flatMap(({ bill }) => {
    const exchanged = bill === id ? 0 : (cameBack(database, bill).find(({ VouID }) => VouID === id)?.exchanged ?? 0);
    return exchanged ? { bill, exchanged } : [];
  });

/** What the goods of a bill came to. The tax on its freight stands in their rows, too, but does not come back with them. */
export const worthOfBill = (database: DatabaseSync, bill: number): number =>
  Number(
    prepared(
      database,
      `SELECT total(max(0, TaxableAmount + TaxAmount * min(1, coalesce(TaxableAmount / nullif(TaxableValue, 0), 1)))) AS worth
       FROM items WHERE VouID = ?`,
    ).get(bill)!.worth,
  );

/** How many pieces a bill has sold. */
export const piecesOfBill = (database: DatabaseSync, bill: number): number =>
  Number(
    prepared(database, `SELECT total(${piecesIn('items')}) AS pieces FROM items WHERE VouID = ? AND Qty > 0`).get(bill)!
      .pieces,
  );

/** Whether all goods of a bill have come back, or were exchanged for others. */
export const isEmptied = (database: DatabaseSync, bill: number, except = 0): boolean =>
  worthOfBill(database, bill) - sum(cameBack(database, bill, except), 'worth') < 0.005;

/** The bills whose goods a voucher takes back. */
const billsBehind = (database: DatabaseSync, id: number): OwnBill[] =>
  prepared(
    database,
    `SELECT DISTINCT bill.VouID AS bill, bill.AccountID AS party
     FROM items AS taken CROSS JOIN items AS sold ON sold.BillingID = taken.RefBillingID
       CROSS JOIN vouchers AS bill ON bill.VouID = sold.VouID
     WHERE taken.VouID = ? AND taken.RefBillingID > 0 AND bill.VoucherType IN ('Sale', 'Purchase')`,
  )
    .all(id)
    .map(({ bill, party }) => ({ bill: Number(bill), party: Number(party) }));

/** The same, with the bills for whose goods those were taken in exchange. */
export function allBehind(database: DatabaseSync, id: number): OwnBill[] {
  const found = new Map<number, OwnBill>();
  const follow = (voucher: number): void => {
    for (const own of billsBehind(database, voucher)) {
      if (found.has(own.bill)) continue;
      found.set(own.bill, own);
      follow(own.bill);
    }
  };
  follow(id);
  return [...found.values()];
}
