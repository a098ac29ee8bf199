/*
 * Starts one ledger house, posts journals into its database, enters depreciation through the
 * server's requests and compares balances with sums worked out by hand. Tests that look at a
 * balance make an asset of their own with assetWith, so that earlier postings do not change their
 * figures, though all share the database and the session. The helper enter sends the chart's
 * update request and repeats it once if the server asks back. An empty message means that the
 * entry was made, while a refusal comes back as text.
 */
import { afterAll, expect, it } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { daysBetween, later } from '../../basics/time.ts';
import { startLedgerHouse } from '../../testing/ledger-house.ts';

const { stop, ask, bank, account, balance, save, saveAgain, entry, year, database, defaults, session, store } =
  await startLedgerHouse();
afterAll(stop);

const ScreenID = idOf('DepreciationChart');
/** An asset with what was paid for it, and what it was sold for, by day. */
async function assetWith(DepreciationRate: number, posted: Record<string, number>): Promise<number> {
  const asset = account(9, { Detail: { DepreciationRate } });
  // Each day becomes a journal of its own against the bank. A negative amount credits the asset,
  // which is how a sale is posted.
  for (const [VouDate, amount] of Object.entries(posted))
    await save('Journal', { VouDate }, { LedgerList: [entry(1, asset, amount), entry(2, bank, -amount)] });
  return asset;
}
/** Enters the depreciation of a period, and agrees to what is asked. */
async function enter(assets: number[], FromDate: string, ToDate: string, { Company, ...more }: Data = {}) {
  const RptDTO = { FromDate, ToDate, ...more };
  // ListOfDeletedIDs carries the chosen assets here, not anything to delete.
  const request = { ScreenID, RptDTO, ListOfDeletedIDs: assets, ListOfRData: [], ...(Company && { Company }) };
  const { Message, AsksFirst } = await ask('UpdateReportDetails', request);
  // Agreed repeats the very text of the question. A second question would come back as the message
  // and fail a test that expects ''.
  return AsksFirst ? (await ask('UpdateReportDetails', { ...request, Agreed: [Message] })).Message : Message;
}

it.each([
  ['at once', [12]],
  ['by month', Array<number>(12).fill(1)],
  ['by quarter, and the year once more at its end', [3, 3, 12]],
])('depreciation entered %s is that of the year', async (_, parts) => {
  const asset = await assetWith(15, { [`${year}-04-01`]: 235_833.33, [`${year}-10-01`]: 10_000 });
  // The last day of the given month of the year, as the day before the next month begins: 8 gives
  // 1 December less a day, 30 November; 9 passes into the next year and gives 31 December.
  const monthEnd = (months: number) =>
    later(`${year + Number(months > 8)}-${String(((months + 3) % 12) + 1).padStart(2, '0')}-01`, -1);
  let months = 0;
  const goOn = (count: number): Promise<string> => {
    // A count of 12 starts again in April, so that after two quarters the whole year is asked for
    // and only its rest may be entered.
    const from = count === 12 ? 0 : months;
    months = from + count;
    return enter([asset], from ? later(monthEnd(from), 1) : `${year}-04-01`, monthEnd(months));
  };
  for (const part of parts) expect(await goOn(part)).toBe('');
  const [days, half] = [`${year}-04-01`, `${year}-10-01`].map((day) => daysBetween(day, `${year + 1}-04-01`));
  // The later 10,000 loses value only for its own days. With 182 of 365 days that is 747.95,
  // beside 35,375.00 for the rest, and leaves 209,710.39 however the year was divided.
  const loss = 235_833.33 * 0.15 + (10_000 * 0.15 * half) / days;
  expect(balance(asset)).toBe(roundTo(245_833.33 - loss, 2));
  expect(await goOn(12)).toMatch(/already/);
});

// The ledgers are functions, so that an account is made only when its case runs.
it.each([
  ['on the ledger of the settings', () => defaults.Depreciation],
  ['on one of their own', () => account(16, { AccountName: 'Vehicles, depreciation' })],
])('enters only the rest of what somebody has typed %s, whatever he wrote beside it', async (_, ledger) => {
  const asset = await assetWith(15, { [`${year}-04-01`]: 100_000 });
  const typed = { VouDate: `${year}-09-30`, Remarks: 'First half of the year' };
  await save('Journal', typed, { LedgerList: [entry(1, ledger(), 7000), entry(2, asset, -7000)] });
  expect(await enter([asset], `${year}-04-01`, `${year + 1}-03-31`)).toBe('');
  // The year's loss is 15,000. As 7,000 was typed, only 8,000 is added.
  expect(balance(asset)).toBe(85_000);
});

it('takes what leaves the accumulated depreciation with a sold part for no loss of the year', async () => {
  const asset = await assetWith(15, { [`${year}-04-01`]: 100_000 });
  const accumulated = account(8, { AccountName: 'Accumulated Depreciation' });
  const LedgerList = [entry(1, accumulated, 20_000), entry(2, asset, -20_000)];
  await save('Journal', { VouDate: `${year}-04-01` }, { LedgerList });
  expect(await enter([asset], `${year}-04-01`, `${year + 1}-03-31`)).toBe('');
  // The 20,000 lowers the value to 80,000 and is not taken for depreciation already entered: 15%
  // of 80,000 is 12,000.
  expect(balance(asset)).toBe(68_000);
});

it('proposes the last day of each period, unless somebody typed another', async () => {
  const show = async (RptDTO: Data): Promise<Data> => (await ask('report', { ScreenID, RptDTO })).RDTO;
  const half = await show({ FromDate: `${year}-04-01`, ToDate: `${year}-09-30`, VouDate: `${year}-12-01` });
  expect(half.VouDate).toBe(`${year}-09-30T00:00:00`);
  // The answer before is sent back with its proposed day, as a screen would do. That day counts as
  // nobody's choice and moves with the period.
  const whole = await show({ ...half, ToDate: `${year + 1}-03-31` });
  expect(whole.VouDate).toBe(`${year + 1}-03-31T00:00:00`);
  expect((await show({ ...whole, VouDate: `${year}-12-01` })).VouDate).toBe(`${year}-12-01T00:00:00`);
});

it('takes no more from an asset than it is worth, and goes on with the others', async () => {
  const [begin, end] = [`${year}-04-01`, `${year + 1}-03-31`];
  // The sale leaves 7,500, and no more than that may be entered.
  const sold = await assetWith(15, { [begin]: 100_000, [`${year}-10-01`]: -92_500 });
  const kept = await assetWith(15, { [begin]: 100_000 });
  expect(await enter([sold], begin, end)).toBe('');
  expect(balance(sold)).toBe(0);
  // Nothing is left to enter for the sold asset, which alone would be refused; beside another it
  // is passed over.
  expect(await enter([sold, kept], begin, end)).toBe('');
  expect([sold, kept].map(balance)).toEqual([0, 85_000]);
});

it('takes the loss of a second year from what the first has left, and knows entries with another remark', async () => {
  const end = `${year + 2}-03-31`;
  const asset = await assetWith(10, { [`${year}-04-01`]: 1000 });
  expect(await enter([asset], `${year}-04-01`, `${year + 1}-03-31`)).toBe('');
  await saveAgain(Number(database.prepare('SELECT max(VouID) AS id FROM vouchers').get()!.id));
  const { ReportData } = await ask('report', { ScreenID, RptDTO: { FromDate: `${year}-04-01`, ToDate: end } });
  // The loss is 100 in the first year and 10% of the remaining 900 in the second, so 190 and not
  // 200.
  expect(ReportData.find(({ AccountID }: Data) => AccountID === asset)).toMatchObject({
    OpeningValue: 1000,
    Depreciation: 190,
  });
});

const branch = { LocationIDs: '2' };
it.each([
  ['all at once', [{}, branch]],
  ['first at the branch', [branch, {}]],
  [
    'by somebody who works for another company',
    [{ CompanyIDs: '2', Company: { CompanyID: 1, LocationID: 1 } }, branch],
  ],
])('the loss of an asset is entered once where it stands, %s', async (_, charts) => {
  store.put('LocationCompany', { LocationCompanyID: 10, CompanyID: 2, LocationID: 2, LocationCompanyName: 'Branch' });
  const own = { ...session.Company };
  const furniture = await assetWith(10, { [`${year}-04-01`]: 6000 });
  session.Company = { ...own, LocationID: 2 };
  const LedgerList = [entry(1, furniture, 4000), entry(2, bank, -4000)];
  await save('Journal', { VouDate: `${year}-04-01` }, { LedgerList });
  // Without this, the requests below would still come from the branch.
  session.Company = own;

  const period = [`${year}-04-01`, `${year + 1}-03-31`] as const;
  await enter([furniture], ...period, charts[0]);
  // These answers are not checked, since some charts find everything entered and others still have
  // a rest.
  for (const chart of [...charts.toReversed(), branch]) await enter([furniture], ...period, chart);
  for (const chart of charts) expect(await enter([furniture], ...period, chart)).toMatch(/is entered already\.$/);
  const byPlace = database.prepare(
    `SELECT CompanyID, LocationID, sum(Debit - Credit) AS worth FROM postings JOIN vouchers USING (VouID, CompanyID)
     WHERE postings.AccountID = ? GROUP BY 1, 2`,
  );
  // The loss of 1,000 is divided by what stands at each place: 600 of 6,000 and 400 of 4,000.
  expect(byPlace.all(furniture).map((row) => Object.values(row))).toEqual([
    [2, 1, 5400],
    [2, 2, 3600],
  ]);
});

it('two companies on one chart enter nothing, as nobody knows whose asset is meant', async () => {
  const asset = await assetWith(10, { [`${year}-04-01`]: 1000 });
  const both = { CompanyIDs: '1,2' };
  expect(await enter([asset], `${year}-04-01`, `${year + 1}-03-31`, both)).toMatch(/^Each company enters its own/);
  expect(balance(asset)).toBe(1000);
});
