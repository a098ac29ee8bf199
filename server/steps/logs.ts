import type { Records } from './records.ts';

/**
 * Who signed in, and what was written to customers and vendors. Both stay when the session, the voucher or the account goes.
 * Of earlier mails only their receivers are known.
 */
export function logs({ database }: Records): void {
  database.exec(`
    CREATE TABLE sign_ins (
      SignInID INTEGER PRIMARY KEY, At TEXT NOT NULL, UserID INTEGER NOT NULL, Person TEXT NOT NULL, Workstation TEXT NOT NULL
    );
    CREATE TABLE messages (
      MessageID INTEGER PRIMARY KEY, At TEXT NOT NULL, Way TEXT NOT NULL, CompanyID INTEGER NOT NULL, UserID INTEGER NOT NULL,
      Person TEXT NOT NULL, VouID INTEGER NOT NULL, Receiver TEXT NOT NULL, Address TEXT NOT NULL, Subject TEXT NOT NULL,
      Message TEXT NOT NULL
    );
    INSERT INTO messages (At, Way, CompanyID, UserID, Person, VouID, Receiver, Address, Subject, Message)
      SELECT At, 'Email', CompanyID, UserID, Person, VouID, coalesce(account.name, ''), actions.Remarks, '', ''
      FROM actions JOIN vouchers USING (VouID)
      LEFT JOIN records AS account ON account.kind = 'Account' AND account.id = AccountID
      WHERE Action = 'Mailed' ORDER BY ActionID;
  `);
}
