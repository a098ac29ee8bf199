/*
 * Merges a dear product into a cheap one after the year of their vouchers was closed, and expects
 * a question instead of silent success. The first call changes nothing; the second hands the
 * question back in `Agreed` and goes through.
 */
import { afterAll, expect, onTestFinished, test, vi } from 'vitest';
import { today, yearOf } from '../basics/time.ts';
import { startReader } from '../testing/reader.ts';

const { call, signIn, store, article, stop } = await startReader();
afterAll(stop);

test('whoever merges products is told what becomes of a closed year', async () => {
  const year = yearOf(today());
  const bought = (pieces: number, Rate: number) => ['Purchase', 201, today(), pieces, { Rate }] as const;
  // Apart, 10 at 100 and the remaining 5 at 200 are worth 2000. As one product, first in, first
  // out, the 5 sold come from the cheap lot: 5 at 100 and 10 at 200 remain, 2500, hence 500.00
  // more.
  const [cheap, dear, alike] = [
    await article([[...bought(10, 100)]]),
    await article([[...bought(10, 200)], ['GST Invoice', 102, today(), 5, { Rate: 300 }]]),
    await article([]),
  ];
  // Only the date is faked, so real timers still run while calls are awaited.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${year + 1}-04-10T06:00:00Z`) });
  onTestFinished(() => void vi.useRealTimers());
  const Company = { CompanyID: 1, LocationID: 1, YearFrom: `${year}-04-01T00:00:00` };
  const session = { ...(await signIn('administrator')), Company };
  const { AMDTO, TradingAccountCombo } = await call('LoadYearEndComboValues', session);
  const BDJSON = JSON.stringify([{ Amount: TradingAccountCombo[0].Amount - 1 }]);
  expect(await call('ProceedYearEnd', { ...session, AMDTO, BDJSON })).toEqual({ Message: '' });

  const merge = (MergeFromID: number, MergeToID: number, Agreed: unknown[] = []) =>
    call('MergeEntries', { ...session, MergeFromID, MergeToID, ComboType: 'Product', Agreed });
  // What never moved changes nothing.
  expect(await merge(alike, cheap)).toMatchObject({ Message: '' });
  const { Message, AsksFirst } = await merge(dear, cheap);
  expect([Message, AsksFirst]).toEqual([
    `The year until 31-03-${year + 1} is closed, and its stock would be worth 500.00 more and its profit would be 500.00 more.
Then its year end has to be deleted and done anew.`,
    true,
  ]);
  // The question came up after the fold had been tried, so finding the product here proves that
  // the transaction was undone.
  expect(store.get('Product', dear)).toBeDefined();
  expect(await merge(dear, cheap, [Message])).toMatchObject({ Message: '' });
  expect(store.get('Product', dear)).toBeUndefined();
});
