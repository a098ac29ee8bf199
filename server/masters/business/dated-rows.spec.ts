import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { dashedDay } from '../../../src/app/kit/dates.ts';
import { dayOf, dayText, later, today } from '../../basics/time.ts';
import { startTestServer } from '../../testing/server.ts';
import { ratesOf, ratesOn } from './gst.ts';
import { seriesAtID } from './settings.ts';

const { ask, book, stop } = await startTestServer();
afterAll(stop);
const { store } = book;
const next = later(today(), 20);
const ApplicableFrom = dayText(next);

test('the next tax rate is typed over the one that holds, which holds until then', async () => {
  const fill = () => ask('FillGSTMaster', { SearchString: 'D' });
  const { GSTCDTO, GstMasterCombo } = await fill();
  const { GSTClassID } = GSTCDTO;
  const shown = GstMasterCombo.at(-1);
  const save = (typed: Data) => ask('SaveGSTMaster', { GSTCDTO, GSTDTO: { ...shown, ...typed } });
  const rates = () =>
    [later(next, -1), next, later(next, 5)].map((day) => ratesOn(store, day).get(GSTClassID)!.IGSTRate);

  // Without its day it would hold since the first one, for which bills were written.
  expect(await save({ IGSTRate: 28 })).toMatchObject({
    Message: expect.stringMatching(/^Class D would have 28 % since 01-07-2017, and bills with 18 %/),
    AsksFirst: true,
  });
  const typed = { ApplicableFrom, IGSTRate: 28 };
  // Sent again, because its reply was lost, it is the same save.
  expect([await save(typed), await save(typed)]).toEqual(['', '']);
  expect(rates()).toEqual([18, 28, 28]);
  expect(await save({ ...typed, IGSTRate: 40 })).toBe('Class D has a rate from this day already.');

  // What holds nowhere yet is corrected as it stands there.
  const planned = (await fill()).GstMasterCombo.at(-1);
  const later5 = dayText(later(next, 5));
  expect(await ask('SaveGSTMaster', { GSTCDTO, GSTDTO: { ...planned, ApplicableFrom: later5 } })).toBe('');
  expect(rates()).toEqual([18, 18, 28]);

  // An empty rate is none, and no tax is meant by nobody who has just emptied a box.
  const fresh = { GSTClassID, GSTClassName: 'D', ApplicableFrom: dayText(later(next, 9)) };
  const add = (GSTDTO: Data) => ask('SaveGSTMaster', { GSTCDTO, GSTDTO: { ...fresh, ...GSTDTO } });
  expect(await add({})).toBe('Enter the rate. Goods without tax have the rate 0.');
  expect(await add({ IGSTRate: 0 })).toMatchObject({
    Message: expect.stringMatching(/will bear no tax/),
    AsksFirst: true,
  });
  expect(ratesOf(store, GSTClassID)).toHaveLength(2);
});

test('the next prefix is typed over the one that holds', async () => {
  const VoucherTypeID = store.find('VoucherType', 'Receipt')!.VoucherTypeID;
  const asked = { IDFieldValue: seriesAtID(VoucherTypeID, 1) };
  const typeOver = async (index: number, typed: Data) => {
    const { VTLocTable, VTPrefixSuffixCombo } = await ask('FillVoucherTypeLocations', asked);
    const VTPrefixSuffixList = VTPrefixSuffixCombo.with(index, { ...VTPrefixSuffixCombo[index], ...typed });
    expect(await ask('SaveVoucherTypeLocations', { VTLocDTO: VTLocTable, VTPrefixSuffixList })).toBe('');
    const rows: Data[] = (await ask('FillVoucherTypeLocations', asked)).VTPrefixSuffixCombo;
    expect(new Set(rows.map((row) => row.VTPrefixSuffixID)).size).toBe(rows.length);
    return rows.map((row) => [dayOf(row.ApplicableFrom), row.Prefix]);
  };
  expect(await typeOver(0, { ApplicableFrom, Prefix: 'NEXT-' })).toEqual([
    ['', 'REC-'],
    [next, 'NEXT-'],
  ]);
  const after = later(next, 5);
  expect(await typeOver(1, { ApplicableFrom: dayText(after) })).toEqual([
    ['', 'REC-'],
    [after, 'NEXT-'],
  ]);
});

test('the next prices of a customer are typed over those that he has', async () => {
  const prices = { PricelistName: 'Stores', AliasName: 'S', PricelistVoucherType: 'Sale', AccountID: 103 };
  const row = { ApplicableOn: 'SALES RATE', Method: 'RATE', ProductID: 1, Rate1: 60 };
  const save = (PLMasterDTO: Data, ListOfPLDetailsDTO: Data[]) =>
    ask('SavePriceList', { PLMasterDTO, ListOfPLDetailsDTO, ListOfDeletedIDs: [] });
  expect(await save(prices, [row])).toBe('');
  const stored = await ask('FillPriceList', { IDFieldValue: store.find('PriceList', 'Stores')!.PricelistID });
  expect(await save({ ...stored.PListTable, ApplicableFrom }, [{ ...stored.PLDetailsCombo[0], Rate1: 65 }])).toBe('');
  const lists = async () =>
    Promise.all(
      store
        .list('PriceList')
        .filter(({ AccountID }) => AccountID === 103)
        .map(async ({ PricelistID }) => {
          const { PListTable, PLDetailsCombo } = await ask('FillPriceList', { IDFieldValue: PricelistID });
          const [from, upTo] = [PListTable.ApplicableFrom, PListTable.ApplicableUpTo].map(dayOf);
          return [PListTable.PricelistName, from, upTo, PLDetailsCombo.map(({ Rate1 }: Data) => Rate1)];
        }),
    );
  const name = `Stores from ${dashedDay(next)}`;
  expect(await lists()).toEqual([
    ['Stores', '', later(next, -1), [60]],
    [name, next, '', [65]],
  ]);
  // They begin a week later after all, and then not at all: he is never without prices.
  const { PricelistID } = store.find('PriceList', name)!;
  const asked = await ask('FillPriceList', { IDFieldValue: PricelistID });
  expect(await save({ ...asked.PListTable, ApplicableFrom: dayText(later(next, 7)) }, asked.PLDetailsCombo)).toBe('');
  expect((await lists())[0]).toEqual(['Stores', '', later(next, 6), [60]]);
  expect(await ask('DeletePriceList', { IDFieldValue: PricelistID })).toBe('');
  expect(await lists()).toEqual([['Stores', '', '', [60]]]);
});
