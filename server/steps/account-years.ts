import type { Records } from './records.ts';

/** The last day of the financial year in which a posting counts. */
const yearEnd = (row: string) =>
  `printf('%04d-03-31', substr(${row}.VouDate, 1, 4) + (substr(${row}.VouDate, 6, 2) > '03'))`;

/** Adds a posting to its year, or takes it away again. */
const count = (row: 'new' | 'old', sign: '+' | '-') => `
  INSERT INTO account_years
    VALUES (${row}.CompanyID, ${row}.AccountID, ${yearEnd(row)}, ${sign}${row}.Debit, ${sign}${row}.Credit)
  ON CONFLICT DO UPDATE SET Debit = round(Debit + excluded.Debit, 4), Credit = round(Credit + excluded.Credit, 4);`;

/**
 * What was debited and credited to each account in each financial year, kept by the database itself, whatever happens to postings.
 * Else every balance would add up all that was ever posted.
 */
export function accountYears({ database }: Records): void {
  database.exec(`
    CREATE TABLE account_years (
      CompanyID INTEGER NOT NULL, AccountID INTEGER NOT NULL, LastDay TEXT NOT NULL, Debit REAL NOT NULL, Credit REAL NOT NULL,
      PRIMARY KEY (CompanyID, AccountID, LastDay)
    ) WITHOUT ROWID;
    INSERT INTO account_years
      SELECT CompanyID, AccountID, ${yearEnd('postings')} AS LastDay, round(sum(Debit), 4), round(sum(Credit), 4)
      FROM postings GROUP BY CompanyID, AccountID, LastDay;
    CREATE TRIGGER account_posted AFTER INSERT ON postings BEGIN ${count('new', '+')} END;
    CREATE TRIGGER account_posted_back AFTER DELETE ON postings BEGIN ${count('old', '-')} END;
    CREATE TRIGGER posting_changed AFTER UPDATE ON postings BEGIN ${count('old', '-')} ${count('new', '+')} END;
  `);
}
