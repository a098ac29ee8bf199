import type { DatabaseSync } from 'node:sqlite';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { ledgers } from '../../masters/business/program-ledgers.ts';
import { borneByGoods } from '../record/closed-years.ts';
import { stockWorth } from './worth.ts';

/** What people entered on the stock ledger itself. What a year end has entered there is in the worth of its goods already. */
const correctedStock = (database: DatabaseSync, company: number, day: string): number =>
  Number(
    prepared(
      database,
      `SELECT coalesce(sum(Debit - Credit), 0) AS amount FROM postings
       WHERE AccountID = ? AND CompanyID = ? AND VouDate <= ?`,
    ).get(ledgers.stock, company, day)!.amount,
  ) - borneByGoods(database, company, day);

/** What the goods of a company are worth in the books at the end of each day. */
export const stockValues = (database: DatabaseSync, company: number, days: readonly string[]): number[] =>
  stockWorth(database, company, days).map((worth, index) =>
    roundTo(worth + correctedStock(database, company, days[index]), 2),
  );
