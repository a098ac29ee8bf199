/*
 * Saves a sale and two papers by which goods came back, then runs the step over their log and
 * expects it to mark those two and leave the sale alone.
 */
import { afterAll, expect, test } from 'vitest';
import { startClerk } from '../testing/clerk.ts';
import { Records } from './records.ts';
import { refundsInLog } from './refunds-in-log.ts';

const { database, one, save, stop } = await startClerk();
afterAll(stop);

test('owners read what came back before refunds were told, and no sale', async () => {
  database.exec('DELETE FROM actions');
  const sold = await save('Counter Sale', 0, { goods: [[1, 2]] });
  const RefBillingID = one(`SELECT BillingID FROM items WHERE VouID = ${sold}`);
  const back = [
    await save('Counter Sale', 0, { goods: [[1, -1, { IsReturn: true, RefBillingID }]] }),
    await save('Sales Return', 103, { goods: [[1, 1]] }),
  ];
  // Wipes whatever saving had told, so that a mark found below can only come from the step.
  database.exec("UPDATE actions SET IsLoss = 0, Remarks = ''");
  refundsInLog(new Records(database));
  const told = database.prepare('SELECT VouID FROM actions WHERE IsLoss').all();
  expect(told.map(({ VouID }) => VouID)).toEqual(back);
});
