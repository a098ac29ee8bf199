import type { Context } from '../../basics/context.ts';
import { ledgers } from '../../masters/business/program-ledgers.ts';
import { stockWorth } from '../../vouchers/stock/worth.ts';
import { type Request, round } from '../shared/request.ts';

/** What people entered on the stock ledger itself, such as the difference between calculated and counted stock. */
export const correctedStock = ({ database, place }: Context, day: string): number =>
  Number(
    database
      .prepare(
        `SELECT coalesce(sum(Debit - Credit), 0) AS amount FROM postings
         WHERE AccountID = ? AND CompanyID = ? AND VouDate <= ?`,
      )
      .get(ledgers.stock, place.CompanyID, day)!.amount,
  );

/** What the goods are worth in the books at the end of each day. */
export const stockValues = (request: Request, days: readonly string[]): number[] => {
  const { database, place } = request.context;
  return stockWorth(database, place.CompanyID, days).map((worth, index) =>
    round(worth + correctedStock(request.context, days[index])),
  );
};
