/*
 * Sells two articles to buyers in two states and reads the e-Way Summary of those sales. One
 * article carries a GST class made here and the other has none, so the report has to split a
 * single bill by its rates and still give each row its own tax total.
 */
import { afterAll, expect, test } from 'vitest';
import { idOf } from '../../src/app/core/constants/screens.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { today } from '../basics/time.ts';
import { startReader } from '../testing/reader.ts';

const { article, ask, save, stop, store } = await startReader();
afterAll(stop);

test('a way bill tells one code by itself for each rate of its taxes', async () => {
  const GSTDTO = { ApplicableFrom: '2026-04-01T00:00:00', Tax1Rate: 9, Tax3Rate: 12 };
  expect(await ask('SaveGSTMaster', { GSTCDTO: { GSTClassName: 'With Cess' }, GSTDTO })).toBe('');
  const { GSTClassID } = store.find('GSTClass', 'With Cess')!;
  const [lamp, heater] = [{}, { GSTClassID }].map(async (more) => article([['Purchase', 201, today(), 50]], more));
  const rate = { Rate: 100, IsRateTyped: true };
  const buyers = ['Tamil Nadu', 'Kerala'].map((State): number => {
    const own = { AccountID: 0, AccountName: State, Detail: {}, Addresses: [{ City: 'Somewhere', State }] };
    // AccountID 0 in own overrides the 102 of the copied record, so each buyer is stored under a
    // new number.
    return store.put('Account', { ...store.get('Account', 102), ...own }).AccountID;
  });
  await save('GST Invoice', buyers[0], {
    goods: [
      [await lamp, 1, rate],
      [await heater, 1, rate],
    ],
  });
  await save('GST Invoice', buyers[1], { goods: [[await lamp, 1, rate]] });

  const RptDTO = { AccountIDs: buyers.join(), SummaryType: 'e-Way Summary', ScreenID: idOf('SalesRegister') };
  const { ReportData } = await ask('GetSummaryReport', { RptDTO });
  // Every line is worth 100: 9 + 9 = 18 within the state, 12 of cess more makes 30, and across
  // states the 18 is IGST alone.
  expect(ReportData.map((row: Data) => [row.CGSTRate, row.IGSTRate, row.CessRate, row.TotalTax])).toEqual([
    [9, 0, 0, 18],
    [9, 0, 12, 30],
    [0, 18, 0, 18],
  ]);
});
