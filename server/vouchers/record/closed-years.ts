import type { DatabaseSync } from 'node:sqlite';

/** The entries with which years were closed, by company and the calendar year in which each year began. */
const yearEnds = "VoucherType = 'Journal' AND NOT IsCancelled AND data ->> '$.TDTO.IsTransferEntry'";

/** What the year end has entered for a year. */
export const yearEndOf = (database: DatabaseSync, company: number, year: number): number[] =>
  database
    .prepare(`SELECT VouID FROM vouchers WHERE CompanyID = ? AND FinYear = ? AND ${yearEnds}`)
    .all(company, year)
    .map(({ VouID }) => Number(VouID));

/** All years that are closed, of every company. */
export const closedYears = (database: DatabaseSync): { CompanyID: number; year: number }[] =>
  database
    .prepare(`SELECT DISTINCT CompanyID, FinYear FROM vouchers WHERE ${yearEnds} ORDER BY CompanyID, FinYear`)
    .all()
    .map(({ CompanyID, FinYear }) => ({ CompanyID: Number(CompanyID), year: Number(FinYear) }));
