import { expect, test } from 'vitest';
import { mailedPapers } from './mailed-papers.ts';
import { openDatabase } from './open-database.ts';
import { Records } from './records.ts';

test('people mail what they print, unless somebody has decided about that', () => {
  const database = openDatabase(':memory:');
  const records = new Records(database);
  const [sales, receipts] = [{ ScreenID: 1246, CanPrint: true }, { ScreenID: 1250 }];
  const reminders = { ScreenID: 67, CanEmail: true };
  records.add('Role', { RoleName: 'Desk', Screens: [sales, receipts, reminders] });
  records.add('Role', { RoleName: 'Store', Screens: [sales, { ...receipts, CanEmail: true }] });
  records.add('Role', { RoleName: 'Nothing yet' });
  mailedPapers(records);
  const mails = (name: string) =>
    (records.find('Role', name)!.Screens ?? []).map(({ CanEmail = false }: { CanEmail?: boolean }) => CanEmail);
  expect(['Desk', 'Store', 'Nothing yet'].map(mails)).toEqual([[true, false, true], [false, true], []]);
  database.close();
});
