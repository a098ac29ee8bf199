/*
 * Saves two cash returns of one party, the first before the exchange account is set and the second
 * after, and checks that exchangeReturns marks the second but not the first.
 */
import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../src/app/kit/data.ts';
import { startClerk } from '../testing/clerk.ts';
import { exchangeReturns } from './exchange-returns.ts';
import { Records } from './records.ts';

const { database, save, store, stop } = await startClerk();
afterAll(stop);

test('returns of older books are exchanges where nothing was paid out for them', async () => {
  const settings = store.get('Setting', 1)!;
  const decide = (more: Data) => store.put('Setting', { ...settings, Company: { ...settings.Company, ...more } });
  // What others bring back may lessen what they owe.
  const stranger = store.put('Account', { ...store.get('Account', 104), AccountID: 0, AccountName: 'Stranger' });
  const comesBack = () => save('Sales Return', stranger.AccountID, { goods: [[1, 1]], bill: { BillType: 'CASH' } });
  const paidOut = await comesBack();
  const { AccountID: ExchangeAccountID } = store.put('Account', { AccountName: 'Exchange', GroupID: 25 });
  // The stranger's account is not the exchange account, so the step can find the next return only
  // by the setting that holds for all returns.
  decide({ ExchangeAccountID, MaintainSalesReturnWithExchangeAccount: true });
  const exchanged = await comesBack();
  // Takes off any mark that saving has set, so that those found below come from the step alone.
  database.exec("UPDATE vouchers SET data = json_remove(data, '$.BMDTO.IsExchanged')");
  exchangeReturns(new Records(database));
  const marked = database.prepare("SELECT VouID FROM vouchers WHERE data ->> '$.BMDTO.IsExchanged'").all();
  const ids = marked.map(({ VouID }) => VouID);
  expect([ids.includes(exchanged), ids.includes(paidOut)]).toEqual([true, false]);
});
