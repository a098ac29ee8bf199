import type { Data } from '../../src/app/kit/data.ts';
import type { Records } from './records.ts';
import { stateCode } from './states.ts';

/**
 * Vouchers keep under which GST number of the business they were written, and in which state that was: a branch that gets a number
 * of its own takes none of its earlier bills along. Existing ones know both from the head of their paper.
 */
export function ownSides({ database }: Records): void {
  database.exec(`
    ALTER TABLE vouchers ADD COLUMN OwnGSTNo TEXT NOT NULL DEFAULT '';
    ALTER TABLE vouchers ADD COLUMN HomeState TEXT NOT NULL DEFAULT '';
  `);
  const change = database.prepare('UPDATE vouchers SET OwnGSTNo = ?, HomeState = ? WHERE BusinessHead = ?');
  const heads = database
    .prepare('SELECT HeadID, data FROM paper_heads WHERE HeadID IN (SELECT DISTINCT BusinessHead FROM vouchers)')
    .all();
  for (const { HeadID, data } of heads) {
    const { lines = [], state }: Data = JSON.parse(String(data));
    const [, number = ''] = /GSTIN ([\dA-Z]{15})/i.exec(lines.join('\n')) ?? [];
    change.run(number.toUpperCase(), stateCode(state) || number.slice(0, 2), HeadID);
  }
  database.exec(`
    DROP INDEX vouchers_for_gst;
    CREATE INDEX vouchers_for_gst
      ON vouchers (CompanyID, IsCancelled, GSTTrade, PartyKind, StateCode, VouDate, OwnGSTNo, LocationID)
      WHERE GSTTrade <> '';
  `);
}
