import type { DatabaseSync } from 'node:sqlite';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { lastDayOf } from '../../basics/time.ts';
import { accountGroups, groupsBelow } from '../../masters/business/groups.ts';

/** The entries with which years were closed, by company and the calendar year in which each year began. */
const vouchers = 'vouchers INDEXED BY year_ends';
const areYearEnds = "NOT IsCancelled AND vouchers.data ->> '$.TDTO.IsTransferEntry'";

/** What the year end has entered for a year. */
export const yearEndOf = (database: DatabaseSync, company: number, year: number): number[] =>
  prepared(database, `SELECT VouID FROM ${vouchers} WHERE CompanyID = ? AND FinYear = ? AND ${areYearEnds}`)
    .all(company, year)
    .map(({ VouID }) => Number(VouID));

/** A year of a company, by the calendar year in which it began. */
export interface Year {
  CompanyID: number;
  year: number;
}

/** All years that are closed, of every company. */
export const closedYears = (database: DatabaseSync): Year[] =>
  prepared(
    database,
    `SELECT DISTINCT CompanyID, FinYear FROM records CROSS JOIN ${vouchers} ON CompanyID = records.id
     WHERE kind = 'Company' AND ${areYearEnds} ORDER BY CompanyID, FinYear`,
  )
    .all()
    .map(({ CompanyID, FinYear }) => ({ CompanyID: Number(CompanyID), year: Number(FinYear) }));

/** How much of what year ends have entered on the stock ledger until the end of a day is part of what the goods are worth. */
export const borneByGoods = (database: DatabaseSync, company: number, day: string): number =>
  Number(
    prepared(
      database,
      `SELECT coalesce(sum(data ->> '$.TDTO.BorneByGoods'), 0) AS amount FROM ${vouchers}
       WHERE CompanyID = ? AND VouDate <= ? AND ${areYearEnds}`,
    ).get(company, day)!.amount,
  );

/** What a year has earned, without what its goods are worth. */
export function earnedIn({ database, store }: Context, { CompanyID, year }: Year): number {
  const nominal = groupsBelow(store, accountGroups.income, accountGroups.expenses);
  return prepared(
    database,
    'SELECT AccountID, Credit - Debit AS amount FROM account_years WHERE CompanyID = ? AND LastDay = ?',
  )
    .all(CompanyID, lastDayOf(year))
    .filter(({ AccountID }) => nominal.has(store.get('Account', AccountID)?.GroupID))
    .reduce((total, { amount }) => total + Number(amount), 0);
}
