import type { Data } from '../../src/app/kit/data.ts';
import type { Records } from './records.ts';
import { isIndia, stateCode } from './states.ts';

/**
 * Vouchers keep what their party was to GST when they were saved, and rows have their taxes in columns of their own:
 * returns add them up without reading the texts. Existing vouchers get what their party is today.
 */
export function gstParty(records: Records): void {
  const { database } = records;
  for (const column of ['GSTNo', 'PartyKind', 'StateCode'])
    database.exec(`ALTER TABLE vouchers ADD COLUMN ${column} TEXT NOT NULL DEFAULT ''`);
  for (const column of ['GSTRate', 'TaxableValue', 'CGST', 'SGST', 'IGST', 'Cess'])
    database.exec(`ALTER TABLE items ADD COLUMN ${column} REAL NOT NULL DEFAULT 0`);
  database.exec(`
    UPDATE items SET GSTRate = coalesce(data ->> '$.GSTRate', 0),
      TaxableValue = round(TaxableAmount + coalesce(data ->> '$.ExpenseAmount', 0), 2),
      CGST = coalesce(data ->> '$.Tax1Amount', 0), SGST = coalesce(data ->> '$.Tax2Amount', 0),
      IGST = coalesce(data ->> '$.IGSTAmount', 0), Cess = coalesce(data ->> '$.Tax3Amount', 0);
    DROP INDEX items_by_voucher;
    -- Returns are added up from the index alone.
    CREATE INDEX items_by_voucher ON items (VouID, GSTRate, TaxableValue, CGST, SGST, IGST, Cess);
  `);

  const homes = new Map(records.list('Location').map(({ LocationID, State }) => [LocationID, stateCode(State)]));
  const places = database.prepare('SELECT DISTINCT AccountID, LocationID FROM vouchers').all();
  const accounts = new Map(records.list('Account').map((account) => [account.AccountID, account]));
  const keep = database.prepare(
    'UPDATE vouchers SET GSTNo = ?, PartyKind = ?, StateCode = ? WHERE AccountID = ? AND LocationID = ?',
  );
  for (const { AccountID, LocationID } of places) {
    const { Detail = {}, Addresses = [] }: Data = accounts.get(AccountID) ?? {};
    const { State, Country } = Addresses[0] ?? {};
    const number = String(Detail.GSTNo ?? '')
      .trim()
      .toUpperCase();
    const known = ['SEZ', 'Composition', 'Regular'].includes(Detail.RegistrationType);
    const kind = known ? Detail.RegistrationType : number ? 'Regular' : 'Unregistered';
    const code = /^\d\d/.test(number) ? number.slice(0, 2) : stateCode(State) || (homes.get(LocationID) ?? '');
    keep.run(number, isIndia(Country) ? kind : 'Overseas', isIndia(Country) ? code : '96', AccountID, LocationID);
  }
}
