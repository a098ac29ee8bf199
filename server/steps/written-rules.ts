import type { Data } from '../../src/app/kit/data.ts';
import type { Records } from './records.ts';

/**
 * Vouchers keep to which ledgers their taxes and roundings go, and how their charges are taxed: whoever corrects an old one posts
 * nothing of it elsewhere. Many are written by the same rules, so each set of these is stored once. Existing vouchers have the
 * ledgers of today.
 */
export function writtenRules({ database }: Records): void {
  database.exec(`
    CREATE TABLE written_rules (RulesID INTEGER PRIMARY KEY, data TEXT NOT NULL UNIQUE);
    ALTER TABLE vouchers ADD COLUMN RulesID INTEGER REFERENCES written_rules;
    ALTER TABLE deleted_vouchers ADD COLUMN RulesID INTEGER;
  `);
  const row = database
    .prepare("SELECT data ->> '$.Ledgers' AS ledgers FROM records WHERE kind = 'Setting' AND id = 1")
    .get();
  if (!row?.ledgers) return;
  const named = Object.entries<number>(JSON.parse(String(row.ledgers)) as Data)
    .filter(([field]) => field.endsWith('AccountID'))
    .map(([field, id]) => [field.replace('AccountID', ''), Number(id) || 0]);
  database
    .prepare('INSERT INTO written_rules VALUES (1, ?)')
    .run(JSON.stringify({ Ledgers: Object.fromEntries(named) }));
  database.exec('UPDATE vouchers SET RulesID = 1');
}
