import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { today } from '../../basics/time.ts';
import { startReader } from '../../testing/reader.ts';

const { run, save, store, stop } = await startReader();
afterAll(stop);

const goods: [number, number, Data][] = [[1, 10, { Rate: 100, IsRateTyped: true }]];

test('the ledger of a vendor tells what was bought, also where it was paid at once', async () => {
  await save('Purchase', 201, { goods, bill: { BillType: 'CASH' } });
  await save('Purchase', 201, { goods });
  const rows = await run('Ledger', { AccountIDs: '201', FromDate: today(), ShowLedgerPurchaseSummary: true });
  expect(rows.at(-1)).toMatchObject({ Description: 'Purchases: 2,360.00 in 2 bills', Balance: -1180 });
});

test('dollars and euros that one customer owes have no sum', async () => {
  const owes = async (...currencies: [name: string, worth: number][]) => {
    const { AccountID }: Data = store.put('Account', {
      ...store.get('Account', 102),
      ...{ AccountID: 0, AccountName: `Buyer ${currencies.join()}` },
    });
    await save('GST Invoice', AccountID, { goods });
    for (const [CurrencyName, ForexRate] of currencies) {
      const { CurrencyID } =
        store.find('Currency', CurrencyName) ?? store.put('Currency', { CurrencyName, DefaultRate: ForexRate });
      await save('GST Invoice', AccountID, { goods, header: { CurrencyID, ForexRate } });
    }
    const [{ Currency, ForexBalance }] = await run('BillsReceivable', {
      ...{ AccountIDs: String(AccountID), SummaryOn: 'Summary' },
    });
    return [Currency, ForexBalance];
  };
  const setting = store.get('Setting', 1)!;
  store.put('Setting', { ...setting, Company: { ...setting.Company, EnableMultiCurrency: true } });
  expect(await owes(['Dollar', 80], ['Dollar', 80])).toEqual(['Dollar', 2360]);
  expect(await owes(['Dollar', 80], ['Euro', 90])).toEqual(['', undefined]);
});
