import { afterAll, expect, it } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { daysBetween, later } from '../../basics/time.ts';
import { startLedgerHouse } from '../../testing/ledger-house.ts';

const { stop, ask, bank, account, balance, save, entry, year } = await startLedgerHouse();
afterAll(stop);

it.each([
  ['at once', [12]],
  ['by month', Array<number>(12).fill(1)],
  ['by quarter, and the year once more at its end', [3, 3, 12]],
])('depreciation entered %s is that of the year', async (_, parts) => {
  const asset = account(9, { Detail: { DepreciationRate: 15 } });
  const buy = (VouDate: string, amount: number) =>
    save('Journal', { VouDate }, { LedgerList: [entry(1, asset, amount), entry(2, bank, -amount)] });
  await buy(`${year}-04-01`, 235_833.33);
  await buy(`${year}-10-01`, 10_000);
  const monthEnd = (months: number) =>
    later(`${year + Number(months > 8)}-${String(((months + 3) % 12) + 1).padStart(2, '0')}-01`, -1);
  let months = 0;
  const enter = async (count: number) => {
    const from = count === 12 ? 0 : months;
    const ToDate = monthEnd(from + count);
    const RptDTO = { FromDate: from ? later(monthEnd(from), 1) : `${year}-04-01`, ToDate, AccountIDs: String(asset) };
    months = from + count;
    const request = { ScreenID: idOf('DepreciationChart'), RptDTO, ListOfDeletedIDs: [asset], ListOfRData: [] };
    const { Message, AsksFirst } = await ask('UpdateReportDetails', request);
    return AsksFirst ? (await ask('UpdateReportDetails', { ...request, Agreed: [Message] })).Message : Message;
  };
  for (const part of parts) expect(await enter(part)).toBe('');
  const [days, half] = [`${year}-04-01`, `${year}-10-01`].map((day) => daysBetween(day, `${year + 1}-04-01`));
  const loss = 235_833.33 * 0.15 + (10_000 * 0.15 * half) / days;
  expect(balance(asset)).toBe(roundTo(245_833.33 - loss, 2));
  expect(await enter(12)).toMatch(/already/);
});

it('proposes the last day of each period, unless somebody typed another', async () => {
  const ScreenID = idOf('DepreciationChart');
  const show = async (RptDTO: Data): Promise<Data> => (await ask('report', { ScreenID, RptDTO })).RDTO;
  const half = await show({ FromDate: `${year}-04-01`, ToDate: `${year}-09-30`, VouDate: `${year}-12-01` });
  expect(half.VouDate).toBe(`${year}-09-30T00:00:00`);
  const whole = await show({ ...half, ToDate: `${year + 1}-03-31` });
  expect(whole.VouDate).toBe(`${year + 1}-03-31T00:00:00`);
  expect((await show({ ...whole, VouDate: `${year}-12-01` })).VouDate).toBe(`${year}-12-01T00:00:00`);
});
