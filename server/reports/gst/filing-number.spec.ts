import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { dayText, later, today, yearOf } from '../../basics/time.ts';
import { numbersBefore } from '../../masters/parties/gst-number-of-place.ts';
import { numberOfPlace, stateOfPlace } from '../../masters/parties/gst-party.ts';
import { startReader } from '../../testing/reader.ts';

// The shop files in Tamil Nadu. Its branch did so too, until it got a number of its own.

const { ask, database, dated, goTo, open, run, save, stop, store } = await startReader();
afterAll(stop);

const [customer, supplier] = [103, 105];
const [shop, branch] = [1, 2];
const [old, own, other, mended] = ['33AAKFM4821P1ZX', '33AABFS4821K1ZA', '33AAUFA5530B1ZS', '33AABCR4862J1ZT'];
const began = later(today(), -10);
const on = (days: number) => `${later(began, days)}T06:30:00.000Z`;

/** The GST number of the business that stands on a paper. */
function numberOn(VouID: number): string {
  const find =
    'SELECT paper_heads.data AS head FROM vouchers JOIN paper_heads ON HeadID = BusinessHead WHERE VouID = ?';
  return /GSTIN (\w+)/.exec(String(database.prepare(find).get(VouID)!.head))![1];
}

/** Types something into the form of the company at a place, and says yes to what is asked. Answers the question. */
async function tell(LocationID: number, told: Data): Promise<string> {
  const { CompanyMasterTable: CMDTO, LCMDTO } = await ask('FillCompanyMaster', {
    LCMDTO: { CompanyID: 1, LocationID },
  });
  const body = { CMDTO, LCMDTO: { ...LCMDTO, ...told } };
  const asked = await ask('SaveCompany', body);
  if (!asked) return '';
  const question = asked.Message ?? asked;
  expect(await ask('SaveCompany', { ...body, Agreed: [question] })).toBe('');
  return question;
}

async function at<Result>(place: number, work: () => Promise<Result>): Promise<Result> {
  goTo(place);
  const result = await work();
  goTo(shop);
  return result;
}
const year = dayText(`${yearOf(began)}-04-01`);
const listed = async (place: number, more: Data = {}, RegisterType = 'GSTR-1'): Promise<number[]> =>
  (await at(place, () => run('GSTDetails', { RegisterType, ReportType: 'All Vouchers', FromDate: year, ...more }))).map(
    ({ VouID }) => VouID,
  );
const sell = (place: number, days: number) =>
  at(place, () => save('GST Invoice', customer, { goods: [[1, 1]], header: { VouDate: on(days) } }));

test('a place keeps the returns of its earlier number, whatever is corrected or typed late', async () => {
  const header = { DocNo: 'S-1', VouDate: on(-5) };
  const purchase = await at(branch, () => save('Purchase', supplier, { goods: [[1, 10]], header }));
  // Nobody had told the program of the new number yet when the second one was written.
  const [before, known] = [await sell(branch, -1), await sell(branch, 1)];
  expect(await tell(branch, { GSTNo: own, GSTNoFrom: dayText(began) })).toBe('');
  const [late, after] = [await sell(branch, -2), await sell(branch, 0)];

  const { VVDTO, BDList, references } = await open(purchase);
  const chosen = { VVDTO, BDJSON: JSON.stringify(BDList) };
  const again = await ask('LoadVoucherAccountComboValues', chosen);
  const { Message } = await ask('SaveVoucher', { VVDTO: again.VVDTO, BDList, ListOfOutstandingsDTO: references });
  expect(Message).toBe('');

  expect(await listed(shop, {}, 'GSTR-2')).toContain(purchase);
  expect(await listed(branch, {}, 'GSTR-2')).toEqual([]);
  const ofShop = await listed(shop);
  expect([before, known, late, after].map((id) => ofShop.includes(id))).toEqual([true, true, true, false]);
  expect(await listed(branch)).toEqual([after]);
  // Papers bear the number under which they are filed.
  expect([late, after].map(numberOn)).toEqual([old, own]);

  // What was wrong from the beginning is mended for all papers, and the question says which it is.
  expect(await tell(branch, { GSTNo: other })).toMatch(/^Was 33AABFS4821K1ZA wrong from the beginning\?/);
  expect(await listed(branch)).toEqual([after]);
  expect(await listed(shop)).toEqual(ofShop);
  for (const GSTNo of [mended, old]) {
    expect(await tell(shop, { GSTNo })).toMatch(/wrong from the beginning/);
    expect(await listed(shop)).toEqual(ofShop);
  }

  // Without its day, the number would be that of all earlier bills.
  expect(await tell(branch, { GSTNoFrom: '' })).toMatch(/^"Dindigul Branch" has worked under 33AAKFM4821P1ZX/);
  await tell(branch, { GSTNoFrom: dayText(began) });

  // Who gives a bill another day changes what follows from it.
  const moved = await dated(await open(late), on(1));
  expect((await ask('SaveVoucher', moved)).Message).toBe('');
  expect(await listed(branch)).toEqual([after, late]);
});

test('a number goes away with its day only after a question', async () => {
  const bill = await sell(shop, 0);
  await tell(shop, { GSTNo: mended, GSTNoFrom: dayText(later(began, 1)) });
  // Somebody may notice only then that the number before was mistyped.
  for (const [GSTNoBefore, wrong] of [
    [own, old],
    [old, own],
  ]) {
    expect(await tell(shop, { GSTNoBefore })).toMatch(new RegExp(`^Was ${wrong} wrong from the beginning`));
    expect(await listed(shop, { SummaryOn: GSTNoBefore })).toContain(bill);
    expect(numberOn(bill)).toBe(GSTNoBefore);
  }
  expect(await tell(shop, { GSTNoFrom: '' })).toMatch(/^Was 33AAKFM4821P1ZX wrong from the beginning\?/);
  expect(await listed(shop)).toContain(bill);
  await tell(shop, { GSTNo: old });
});

test('a business that gets another number files earlier months under the one before', async () => {
  const [before, after] = [await sell(shop, -1), await sell(shop, 1)];
  await tell(shop, { GSTNo: mended, GSTNoFrom: dayText(later(began, 1)) });
  const afterwards = await sell(shop, 2);
  const whole = await listed(shop);
  expect([before, after, afterwards].map((id) => whole.includes(id))).toEqual([false, false, true]);
  // Bills that were written with the old number stay there, also those from after the day.
  const ofOld = await listed(shop, { SummaryOn: old });
  expect([before, after, afterwards].map((id) => ofOld.includes(id))).toEqual([true, true, false]);
  const earlier = await listed(shop, { ToDate: dayText(began) });
  expect([before, after].map((id) => earlier.includes(id))).toEqual([true, false]);
  // Nobody files under the old number any more, so what it has sold can come back.
  const back = await save('Sales Return', customer, { goods: [[1, 1]] });
  expect(await listed(shop)).toContain(back);
});

test.each([
  ['a mistyped one', '33AABFS4821K1Z5', '33AABFS4821K1ZA', true],
  ['one that was his until he got another', '33AAUFA5530B1ZS', '33AABFS4821K1ZA', false],
  ['a mistyped one, by which the bill was taxed as for another state', '32AABFS4821K1ZA', '33AABFS4821K1ZA', false],
])('the number of a customer gives way on his bills: %s', async (_, was, is, isMended) => {
  const { AccountID: __, Login: ___, ...known } = store.get('Account', customer)!;
  const named = { ...known, AccountName: `Buyer ${was}`, Detail: { ...known.Detail, GSTNo: was } };
  const { AccountID } = store.put('Account', named);
  const bill = await save('GST Invoice', AccountID, { goods: [[1, 1]] });
  const { AMTable, DetailsDTO } = await ask('FillAccountDetails', { AccountID });
  const told = { AMDTO: AMTable, ADDTO: { ...DetailsDTO, GSTNo: is }, SaveAll: true };
  expect((await ask('SaveAccountMaster', told)).Message).toBe('');
  const { GSTNo } = database.prepare('SELECT GSTNo FROM vouchers WHERE VouID = ?').get(bill)!;
  expect(GSTNo).toBe(isMended ? is : was);
});

const [first, second] = ['2026-04-01', '2026-10-01'];
const ended = { GSTNo: 'A', State: '', Until: '2026-09-30' };
test.each<[what: string, before: Data | undefined, number: string, from: string, earlier: Data[]]>([
  ['the number of a new place', undefined, 'A', '', []],
  ['a number without a day', { GSTNo: 'A' }, 'B', '', []],
  ['another one from a day on', { GSTNo: 'A' }, 'B', second, [ended]],
  ['a mended one', { GSTNo: 'B', EarlierGSTNos: [ended] }, 'C', second, [ended]],
  ['another day', { GSTNo: 'B', EarlierGSTNos: [ended] }, 'B', '2026-11-01', [{ ...ended, Until: '2026-10-31' }]],
  ['the first number, after others were filed with', {}, 'A', second, [{ ...ended, GSTNo: '' }]],
  [
    'an earlier day than all others',
    { GSTNo: 'B', EarlierGSTNos: [ended] },
    'C',
    first,
    [{ ...ended, Until: '2026-03-31' }],
  ],
])('%s leaves the days before to what held then', (_, before, GSTNo, from, earlier) => {
  expect(numbersBefore(before, { GSTNo }, from)).toEqual(earlier);
});

test('a number for next month changes nothing today', async () => {
  const now = numberOfPlace(store, { CompanyID: 1, LocationID: shop });
  await tell(shop, { GSTNo: '33AACFK7719B1ZY', GSTNoFrom: dayText(later(today(), 20)) });
  expect(numberOfPlace(store, { CompanyID: 1, LocationID: shop })).toBe(now);
  const { LCMDTO } = await ask('FillCompanyMaster', { LCMDTO: { CompanyID: 1, LocationID: shop } });
  expect(LCMDTO.GSTNo).toBe('33AACFK7719B1ZY');
});

test('a place that moves into another state lay in the one before until that day', async () => {
  const place = { CompanyID: 1, LocationID: branch };
  const moves = later(today(), -1);
  await tell(branch, { GSTNo: '32AABFS4821K1ZC', State: 'Kerala', GSTNoFrom: dayText(moves) });
  expect([later(moves, -1), moves].map((day) => stateOfPlace(store, place, day))).toEqual(['33', '32']);
});
