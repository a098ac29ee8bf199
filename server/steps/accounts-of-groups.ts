import type { Records } from './records.ts';

/** Each voucher that is opened asks for the accounts of money, and a business has thousands of others. */
export function accountsOfGroups({ database }: Records): void {
  database.exec("CREATE INDEX accounts_of_groups ON records (data ->> '$.GroupID') WHERE kind = 'Account'");
}
