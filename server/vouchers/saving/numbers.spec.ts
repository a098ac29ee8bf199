import { afterAll, beforeEach, expect, test } from 'vitest';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { later, today, yearOf } from '../../basics/time.ts';
import { seriesAtID } from '../../masters/business/settings.ts';
import { startTestServer } from '../../testing/server.ts';

const { book, call, signIn, stop } = await startTestServer();
afterAll(stop);
const { database, store } = book;
const session = await signIn('administrator');
const year = String(yearOf(today())).slice(2);

const ask = (operation: string, body: Data, LocationID = 1) =>
  call(operation, { ...session, Company: { CompanyID: 1, LocationID }, ...body });

/** A receipt, as a screen holds it before the save: with the number that was offered when it opened. */
async function receipt(series = 'Receipt', location = 1): Promise<Data> {
  const VT = store.find('VoucherType', series)!;
  const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: `${today()}T06:00:00.000Z`, VouID: 0, AccountID: 102 };
  const state = await ask('GetMaximumVouNo', { VVDTO: { ...VVDTO(), VT, TDTO } }, location);
  return { ...state, TDTO: { ...state.TDTO, ContraID: 9, Amount: 10 } };
}
const save = (state: Data, location = 1) => ask('SaveVoucher', { VVDTO: state }, location);
const numberOf = async (series: string, location = 1) =>
  (await save(await receipt(series, location), location)).Transaction.QueryVouNo;

function numbering(series: string, location: number, settings: Data): void {
  const VoucherTypeLocationID = seriesAtID(store.find('VoucherType', series)!.VoucherTypeID, location);
  store.put('VoucherTypeLocation', { VoucherTypeLocationID, VTPrefixSuffixList: [], ...settings });
}
const prefixed = (...prefixes: [from: string, Prefix: string][]) =>
  prefixes.map(([ApplicableFrom, Prefix]) => ({ ApplicableFrom, Prefix }));

beforeEach(() => database.exec("DELETE FROM vouchers; DELETE FROM records WHERE kind = 'VoucherTypeLocation'"));

test('twenty people write into one series at once: no refusal, no gap, no number twice', async () => {
  const person = async () => {
    for (let n = 0; n < 5; n++) {
      const state = await receipt();
      // Whoever else saves in the meantime takes the number that was offered here.
      await new Promise((resolve) => setTimeout(resolve, Math.random() * 20));
      expect(await save(state)).toMatchObject({ Message: '', Transaction: { VouID: expect.any(Number) } });
    }
  };
  await Promise.all(Array.from({ length: 20 }, person));
  const numbers = database.prepare('SELECT VouNo FROM vouchers ORDER BY VouNo').all();
  expect(numbers.map(({ VouNo }) => VouNo)).toEqual(Array.from({ length: 100 }, (_, index) => index + 1));
});

test('a save whose reply was lost is sent again, and the voucher exists once', async () => {
  const person = async (_: unknown, who: number) => {
    for (let n = 0; n < 10; n++) {
      const state = await receipt();
      state.TDTO.SaveKey = `${who}-${n}`;
      const lost = (who + n) % 10 === 0;
      const first = await save(state);
      if (lost) expect(await save(state)).toEqual(first);
    }
  };
  await Promise.all(Array.from({ length: 10 }, person));
  expect(database.prepare('SELECT count(*) AS count, max(VouNo) AS last FROM vouchers').get()).toEqual({
    count: 100,
    last: 100,
  });
});

test('what changed before the second try is taken over, unless somebody else was quicker', async () => {
  const state = await receipt();
  state.TDTO.SaveKey = 'changed';
  const { Transaction } = await save(state);
  const again = { ...state, TDTO: { ...state.TDTO, Amount: 25 } };
  expect(await save(again)).toEqual({ Message: '', Transaction });
  expect(database.prepare('SELECT VouNo, Amount FROM vouchers').all()).toEqual([{ VouNo: 1, Amount: 25 }]);

  const opened = { ...state, TDTO: { ...state.TDTO, VouID: Transaction.VouID, SaveKey: 'edit', Amount: 30 } };
  expect((await save(opened)).Message).toBe('');
  expect((await save(state)).Message).toMatch(/has changed this voucher in the meantime/);
  // The reply of an edit can be lost as well.
  expect((await save(opened)).Message).toBe('');
});

test('what was deleted before the second try is stored anew only on purpose', async () => {
  const state = await receipt();
  state.TDTO.SaveKey = 'deleted';
  const { Transaction } = await save(state);
  expect(await ask('DeleteVoucher', { VouID: Transaction.VouID })).toMatch(/Deleted/);
  const question = await save(state);
  expect(question).toMatchObject({ AsksFirst: true, Message: expect.stringMatching(/deleted since/) });
  const anew = () => ask('SaveVoucher', { VVDTO: state, Agreed: [question.Message] });
  const stored = await anew();
  expect(stored.Message).toBe('');
  expect(await anew()).toEqual(stored);
  expect(database.prepare('SELECT count(*) AS count FROM vouchers').get()).toEqual({ count: 1 });
});

test.each([
  ['the next one', 2, 2],
  ['one further on', 12, 12],
  ['one that is taken', 1, /^Number 1 is taken. The next free one is 2\.$/],
  ['one far away', 100_000, /^Number 100000 is too far/],
  ['one beyond all counting', 2 ** 52, /too far/],
  ['less than one', -3, /too far/],
])('a person types %s', async (_, VouNo, outcome) => {
  await save(await receipt());
  const state = await receipt();
  Object.assign(state.TDTO, { VouNo, IsVouNoTyped: true });
  const { Message, Transaction } = await save(state);
  if (outcome instanceof RegExp) {
    expect(Message).toMatch(outcome);
    expect(Transaction).toEqual({ VouNo: 2 });
  } else expect(Transaction.VouNo).toBe(outcome);
});

test('a series begins where it was told, under the prefix of the day', async () => {
  const VTPrefixSuffixList = prefixed(
    ['2020-04-01', 'OLD/'],
    ['2026-04-01', 'EXP/<finyear_yy-yy>/'],
    ['2999-04-01', 'X'],
  );
  numbering('Receipt', 1, { StartingNo: 101, Length: 5, EndingNo: 102, VTPrefixSuffixList });
  const whole = `EXP/${year}-${Number(year) + 1}/00101`;
  expect(await numberOf('Receipt')).toBe(whole);
  // A later prefix renames nothing, not even with an edit.
  numbering('Receipt', 1, { VTPrefixSuffixList: prefixed(['2020-04-01', 'NEW/']) });
  const { VouID } = database.prepare('SELECT VouID FROM vouchers').get()!;
  const state = await receipt();
  state.TDTO = { ...state.TDTO, VouID, Amount: 11 };
  expect((await save(state)).Transaction.QueryVouNo).toBe(whole);
  expect(await numberOf('Receipt')).toBe('NEW/0001');
});

test('a prefix holds from its first day on', async () => {
  const tomorrow = later(today(), 1);
  numbering('Receipt', 1, { VTPrefixSuffixList: prefixed(['', 'OLD/'], [today(), 'NEW/'], [tomorrow, 'NEXT/']) });
  expect(await numberOf('Receipt')).toBe('NEW/0001');
});

test('what is moved into another year gets a number of that year, and back its next one', async () => {
  numbering('Receipt', 1, { VTPrefixSuffixList: prefixed(['', '<finyear_yy-yy>/']) });
  await save(await receipt());
  const { Transaction } = await save(await receipt());
  const state = await receipt();
  const move = async (VouDate: string) => {
    state.TDTO = { ...state.TDTO, VouID: Transaction.VouID, VouDate };
    return (await save(state)).Transaction.QueryVouNo;
  };
  const lastYear = `${yearOf(today())}-03-31`;
  expect(await move(lastYear)).toBe(`${Number(year) - 1}-${year}/0001`);
  const late = await receipt();
  await save({ ...late, TDTO: { ...late.TDTO, VouDate: `${yearOf(today())}-04-01` } });
  // Before the first one of a year comes the last of the year before, and after that the first one.
  const leaf = (VouDate: string, Type: string) =>
    ask('GetPreviousNextEqualVouIDDetail', { VoucherTypeID: state.TDTO.VoucherTypeID, VouDate, VouNo: 1, Type });
  const first = await leaf(today(), 'E');
  expect([await leaf(today(), 'P'), await leaf(lastYear, 'N')]).toEqual([Transaction.VouID, first]);
  // The first one of this year is still there.
  expect(await move(today())).toBe(`${year}-${Number(year) + 1}/0003`);
});

test('places with prefixes of their own count for themselves, and those that share one share the count', async () => {
  expect([await numberOf('Receipt'), await numberOf('Receipt', 2), await numberOf('Receipt')]).toEqual([
    'REC-0001',
    'REC-0002',
    'REC-0003',
  ]);
  numbering('Receipt', 2, { VTPrefixSuffixList: prefixed(['', 'D-']) });
  expect([await numberOf('Receipt', 2), await numberOf('Receipt'), await numberOf('Receipt', 2)]).toEqual([
    'D-0001',
    'REC-0004',
    'D-0002',
  ]);
  // A number that is typed to find a voucher means that of one's own place.
  const { VoucherTypeID } = store.find('VoucherType', 'Receipt')!;
  const find = { VoucherTypeID, VouDate: today(), VouNo: 1, Type: 'E' };
  const found = [
    await ask('GetPreviousNextEqualVouIDDetail', find),
    await ask('GetPreviousNextEqualVouIDDetail', find, 2),
  ];
  const names = found.map((id) => database.prepare('SELECT FullNo FROM vouchers WHERE VouID = ?').get(id)!.FullNo);
  expect(names).toEqual(['REC-0001', 'D-0001']);
  // Cheques have numbers of their own.
  expect(await numberOf('PDC Receipt')).toBe('PDC-0001');
});

test.each([
  // Those of the first place are used up after 3.
  [
    'a branch that begins further on leaves the numbers below to the others',
    {},
    { StartingNo: 4 },
    [1, 2, 4, 3, 5, 6, 7],
  ],
  ['a branch goes on behind what the business had counted before', { StartingNo: 4 }, {}, [4, 5, 6, 7, 8, 9, 10]],
])('%s', async (_, first, branch, numbers) => {
  numbering('Receipt', 1, first);
  numbering('Receipt', 2, branch);
  const given: string[] = [];
  for (const place of [1, 1, 2, 1, 2, 1, 2]) given.push(await numberOf('Receipt', place));
  expect(given.map(Number)).toEqual(numbers);
});

test('it makes no difference who writes first, nor how many series there are', async () => {
  const { VoucherTypeID: _, ...receipt } = store.find('VoucherType', 'Receipt')!;
  for (const VoucherName of ['Second', 'Third']) store.put('VoucherType', { ...receipt, VoucherName });
  numbering('Receipt', 1, { StartingNo: 138 });
  numbering('Receipt', 2, {});
  numbering('Second', 1, { StartingNo: 5001 });
  numbering('Third', 1, {});
  const given = [await numberOf('Receipt', 2)];
  for (const series of ['Receipt', 'Second', 'Third', 'Second']) given.push(await numberOf(series));
  expect(given.map(Number)).toEqual([138, 139, 5001, 140, 5002]);
});

test('no whole number stands on two papers, whatever is counted in it', async () => {
  numbering('Receipt', 1, { StartingNo: 20, Length: 0 });
  numbering('Receipt', 2, { Length: 0, VTPrefixSuffixList: prefixed(['', '2']) });
  expect([await numberOf('Receipt'), await numberOf('Receipt'), await numberOf('Receipt', 2)]).toEqual([
    '20',
    '21',
    '22',
  ]);
  expect([await numberOf('Receipt'), await numberOf('Receipt', 2)]).toEqual(['23', '24']);
  // Another prefix may be the former one with a digit more.
  numbering('Receipt', 2, { Length: 0, VTPrefixSuffixList: prefixed(['', '2'], [today(), '23']) });
  expect(await numberOf('Receipt', 2)).toBe('231');
});

test('documents that a return lists together never share a number', async () => {
  const bearing = (series: string) =>
    numbering(series, 1, { VTPrefixSuffixList: prefixed(['2020-04-01', '<finyear_yy-yy>/']) });
  const nextOf = async (series: string) => {
    const VT = store.find('VoucherType', series)!;
    const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: today() };
    return (await ask('GetMaximumVouNo', { VVDTO: { ...VVDTO(), VT, TDTO } })).TDTO.VouNo;
  };
  for (const series of ['GST Invoice', 'GST Outward', 'Sales Return', 'Receipt']) bearing(series);
  const { VoucherTypeID } = store.find('VoucherType', 'GST Invoice')!;
  const Frame = `${year}-${Number(year) + 1}/#`;
  database
    .prepare(
      `INSERT INTO vouchers (VoucherTypeID, VoucherType, CompanyID, LocationID, FinYear, VouDate, VouNo, FullNo, Frame,
         AccountID, Amount, LogTime, data) VALUES (?, 'Sale', 1, 1, ?, ?, 7, '', ?, 102, 1, '', '{}')`,
    )
    .run(VoucherTypeID, yearOf(today()), today(), Frame);
  expect([
    await nextOf('GST Invoice'),
    await nextOf('GST Outward'),
    await nextOf('Sales Return'),
    await nextOf('Receipt'),
  ]).toEqual([8, 8, 1, 1]);
});

test('a series that ends is said to end', async () => {
  numbering('Receipt', 1, { EndingNo: 1 });
  await save(await receipt());
  expect((await receipt()).Message).toMatch(/used up/);
});
