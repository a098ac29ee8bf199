/*
 * Runs the step on hand-written opening vouchers of two companies and reads back on which day
 * their postings stand. Vouchers and postings go straight into the tables, dated 2026-03-31 as
 * older books had them, and the step then has to move some and leave the others. The ids tell the
 * cases apart: 901 to 903 belong to a company without a year end, 904 to one that has signed its
 * year.
 */
import { afterAll, expect, test } from 'vitest';
import { openDatabase } from './open-database.ts';
import { openingsOfProfit } from './openings-of-profit.ts';
import { Records } from './records.ts';

const book = openDatabase(':memory:');
// `openDatabase` ends by switching foreign keys on, so this has to come after it.
book.exec('PRAGMA foreign_keys = OFF');
afterAll(() => book.close());

test('incomes and expenses so far move into the first year, unless that was signed', () => {
  const [cash, rent, insurance] = [1, 13, 201];
  const records = new Records(book);
  // The new group hangs under group 16, not directly under income or expenses, so voucher 903
  // moves only if the step follows parents through several levels.
  const { GroupID } = records.add('AccountGroup', { GroupName: 'Premiums', ParentGroupID: 16 });
  records.add('Account', { AccountID: insurance, AccountName: 'Fire Insurance', GroupID });
  const write = (VouID: number, CompanyID: number, type: string, account: number, data = {}) => {
    book
      .prepare(
        `INSERT INTO vouchers (VouID, VoucherTypeID, VoucherType, CompanyID, LocationID, FinYear, VouDate, VouNo, AccountID, ContraID,
           SalesPersonUserID, Amount, LogTime, GSTNo, PartyKind, StateCode, HomeState, OwnGSTNo, GSTTrade, data)
         VALUES (?, 1, ?, ?, 1, 2026, '2026-04-01', ?, ?, 0, 0, 500, '', '', '', '', '', '', '', ?)`,
      )
      .run(VouID, type, CompanyID, VouID, account, JSON.stringify(data));
    book
      .prepare(
        `INSERT INTO postings (VouID, VouDate, CompanyID, AccountID, ContraID, Debit, Credit)
         VALUES (?1, '2026-03-31', ?2, ?3, 20, 500, 0), (?1, '2026-03-31', ?2, 20, ?3, 0, 500)`,
      )
      .run(VouID, CompanyID, account);
  };
  write(901, 1, 'Opening Balance', cash);
  write(902, 1, 'Opening Balance', rent);
  write(903, 1, 'Opening Balance', insurance);
  write(904, 2, 'Opening Balance', rent);
  // This transfer entry signs year 2026 of company 2, so 904 stays on 2026-03-31, while 902 with
  // the same account in company 1 moves to 2026-04-01.
  write(905, 2, 'Journal', 11, { TDTO: { IsTransferEntry: true } });
  openingsOfProfit(records);
  // Each voucher has two postings. DISTINCT makes one row of them as long as both have the same
  // day; if one side alone had moved, the voucher would come twice and the comparison would fail.
  const days = book.prepare('SELECT DISTINCT VouID, VouDate FROM postings WHERE VouID < 905 ORDER BY VouID').all();
  expect(days.map(({ VouID, VouDate }) => [VouID, VouDate])).toEqual([
    [901, '2026-03-31'],
    [902, '2026-04-01'],
    [903, '2026-04-01'],
    [904, '2026-03-31'],
  ]);
});
