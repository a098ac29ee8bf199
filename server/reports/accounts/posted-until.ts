import { lastDayOf, yearOf } from '../../basics/time.ts';
import type { Clause } from '../shared/clauses.ts';
import type { Request } from '../shared/request.ts';

/**
 * The table of which sums of accounts are made: postings, but a whole year of an account as one row of its last day, unless one of
 * the days lies within it. It serves whoever asks for what was posted until these days, or between them. Where only some vouchers
 * count, it is the postings themselves.
 */
export function postedUntil(request: Request, days: readonly string[]): Clause {
  if (request.vouchers.length) return ['postings'];
  const company = request.context.place.CompanyID;
  const within = days.filter((day) => !day.endsWith('-03-31')).map((day) => lastDayOf(yearOf(day)));
  const years = JSON.stringify(within);
  return [
    `(SELECT CompanyID, AccountID, LastDay AS VouDate, Debit, Credit FROM account_years
        WHERE CompanyID = ? AND LastDay NOT IN (SELECT value FROM json_each(?))
      UNION ALL SELECT own.CompanyID, own.AccountID, own.VouDate, own.Debit, own.Credit
        FROM account_years CROSS JOIN postings own USING (CompanyID, AccountID)
        WHERE CompanyID = ? AND LastDay IN (SELECT value FROM json_each(?))
          AND own.VouDate > date(LastDay, '-1 year') AND own.VouDate <= LastDay)`,
    company,
    years,
    company,
    years,
  ];
}
