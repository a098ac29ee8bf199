import type { DatabaseSync } from 'node:sqlite';
import { prepared } from '../../basics/database.ts';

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
