import { afterAll, expect, test, vi } from 'vitest';
import { idOf, type Screen } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { startReader } from '../../testing/reader.ts';

vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-24T12:00:00+05:30') });
const { ask, run, save, store, type, stop } = await startReader();
afterAll(stop);

test.each([102, 201])('who buys and sells owes as customers do, and is owed as vendors are', async (like) => {
  const home = async (): Promise<Data> => ask('GetDashboardCardSummary', {});
  const { Debtors, Creditors } = await home();
  const { AccountID }: Data = store.put('Account', {
    ...store.get('Account', like),
    ...{ AccountID: 0, AccountName: `Both ${like}`, UseAsDrCr: true, IsBillwiseOn: true },
  });
  const trade = async (series: string, pieces: number) =>
    save(series, AccountID, {
      header: { VouDate: '2026-06-01' },
      goods: [[1, pieces, { Rate: 100, IsRateTyped: true }]],
    });
  const asked = { AccountIDs: String(AccountID), SummaryOn: 'Detailed' };
  const told = async (field: string, ...screens: Screen[]) => {
    const lists = await Promise.all(screens.map(async (screen) => run(screen, asked)));
    return lists.map((rows) => rows.map((row) => row[field]));
  };

  await trade('GST Invoice', 10);
  expect(await told('ClosingDr', 'DebtorsList', 'CreditorsList')).toEqual([[1180], []]);
  await trade('Purchase', 20);
  const { VVDTO } = await type('Receipt', AccountID, { header: { ContraID: 1, Amount: 180 } });
  expect((await ask('SaveVoucher', { VVDTO })).Message).toBe('');
  expect(await told('Balance', 'BillsReceivable', 'BillsPayable')).toEqual([[1180, -180], [2360]]);
  // Behind what he owes or is owed stand the bills of that side.
  const [owed] = await run('BillsPayable', { ...asked, SummaryOn: 'Summary' });
  const { ScreenID, RDTO } = await ask('DrillDown', { ScreenID: idOf('BillsPayable'), RptDTO: asked, RData: owed });
  const { ReportData } = await ask('report', { ScreenID, RptDTO: RDTO });
  expect(ReportData.map(({ Balance }: Data) => Balance)).toEqual([owed.Balance]);
  // What he paid without a word is for what he bought. What he sold is paid by the business.
  expect(await told('Balance', 'PaymentReminder')).toEqual([[1000]]);
  expect(await told('ClosingCr', 'DebtorsList', 'CreditorsList')).toEqual([[], [1360]]);
  expect(await home()).toMatchObject({ Debtors, Creditors: Creditors + 1360 });
});
