/*
 * Checks on a test server which rate a voucher gives to one lamp, whose usual price is 72. list
 * saves a price list and may tie it to an account; sell opens a voucher for a party, fill asks for
 * the row of the lamp, and rateFor does both and answers the rate. The tests go from single lists
 * through dates, series and typed rates to saved bills, and end with purchases that set the price
 * themselves. All share one store: lists and the links of two accounts are cleared before each
 * test, and other changes are put back by the test that makes them.
 */
import { afterAll, beforeEach, expect, onTestFinished, test } from 'vitest';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { dayText, later, today } from '../../basics/time.ts';
import { seriesAtID } from '../../masters/business/settings.ts';
import { withRatesAt } from '../../masters/goods/products.ts';
import { startTestServer } from '../../testing/server.ts';

const { book, call, signIn, stop } = await startTestServer();
afterAll(stop);
const { store, database } = book;
/**
 * Signed in once for all tests. What signing in answers is laid into each request by ask and tells
 * the server who is asking.
 */
const people = {
  administrator: await signIn('administrator'),
  clerk: await signIn('clerk'),
  customer: await signIn('customer'),
};
type Person = keyof typeof people;
/**
 * The body comes last, so a test can replace anything that stands before it, even the place.
 */
const ask = (operation: string, body: Data, who: Person = 'administrator') =>
  call(operation, { ...people[who], Company: { CompanyID: 1, LocationID: 1 }, ...body });

/** A lamp at 72, its MRP 90, taxed at 18 %. */
const lamp = store.find('Product', 'LED Bulb 9 W B22 Cool White')!;
const lamps = store.find('ProductGroup', 'Lamps')!.ComboID;
const [dealer, other] = [102, 103];

/**
 * Reckons from the sales rate unless more says otherwise, since more is laid over the rest.
 */
const row = (Method: string, Rate1: number, more: Data = {}): Data => ({
  ApplicableOn: 'SALES RATE',
  Method,
  Rate1,
  ...more,
});
/**
 * Saves a list and ties it to the dealer unless told otherwise. With a party of 0 it belongs to
 * nobody, for tests that tie it to a series, to an AccountID or to a bill.
 */
async function list(rows: Data[], more: Data = {}, party = dealer): Promise<number> {
  const PLMasterDTO = { PricelistName: 'Dealers', AliasName: 'DLR', PricelistVoucherType: 'Sale', ...more };
  expect(await ask('SavePriceList', { PLMasterDTO, ListOfPLDetailsDTO: rows, ListOfDeletedIDs: [] })).toBe('');
  const { PricelistID } = store.find('PriceList', PLMasterDTO.PricelistName)!;
  if (party) store.put('Account', { ...store.get('Account', party), PricelistID });
  return PricelistID;
}

// The rows and records are deleted straight from the tables, so the accounts have to be loosened
// too, or they would point to lists that are gone.
beforeEach(() => {
  database.exec("DELETE FROM price_rows; DELETE FROM records WHERE kind = 'PriceList'");
  for (const party of [dealer, other]) store.put('Account', { ...store.get('Account', party), PricelistID: 0 });
});

/** A new voucher with one lamp, as a screen types it; the party may come after the product. */
async function sell(AccountID: number, { series = 'GST Invoice', who = 'administrator' as Person, details = {} } = {}) {
  const VT = store.find('VoucherType', series)!;
  const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: `${today()}T06:00:00.000Z`, VouID: 0 };
  const state = await ask('GetMaximumVouNo', { VVDTO: { ...VVDTO(), VT, TDTO } }, who);
  // Laid over the blank voucher before the party is chosen, so that Taxation, for one, counts from
  // the first row on.
  Object.assign(state.BMDDTO, details);
  return choose(state, AccountID, [], who);
}
/**
 * Sends the rows that are on the bill along with the party, and the reply brings them back with
 * the rates of that party.
 */
const choose = async (state: Data, AccountID: number, rows: Data[], who?: Person) => {
  const asked = { ...state, AMDto: { AccountID } };
  return ask('LoadVoucherAccountComboValues', { VVDTO: asked, BDJSON: JSON.stringify(rows) }, who);
};
/**
 * Answers the row alone. What the reply says of the voucher itself is dropped, which a test that
 * goes on with the bill has to bear in mind.
 */
const fill = async (state: Data, who?: Person): Promise<Data> => {
  const BDJSON = JSON.stringify([{ SNo: 1, ProductID: lamp.ProductID, Qty: 1 }]);
  return (await ask('FillVoucherProductDetails', { BDJSON, VVDTO: state }, who)).BDDTO;
};
const rateFor = async (AccountID: number, how = {}) => (await fill((await sell(AccountID, how)).VVDTO)).Rate;

// In order: the rate expected, the rows, what else the list says, and what the voucher says. 10 %
// off 72 is 64.8, and 10 % more is 79.2. From the MRP it is 90 / 1.18 * 0.9 = 68.64, or 81 where
// rates hold the tax. Rounded, 64.8 becomes 65. Where 72 is expected beside a discount, the list
// or its row does not hold: another group, inactive, for purchases, or not begun.
test.each<[price: number, rows: Data[], list?: Data, details?: Data]>([
  [64.8, [row('DISCOUNT %', 10, { GroupID: lamps })]],
  [79.2, [row('MARKUP %', 10, { ProductID: lamp.ProductID })]],
  // The lamp's own row wins over that of its group, and 0 is no price.
  [60, [row('DISCOUNT %', 5, { GroupID: lamps }), row('RATE', 60, { ProductID: lamp.ProductID })]],
  [72, [row('RATE', 0, { ProductID: lamp.ProductID })]],
  [72, [row('DISCOUNT %', 10, { GroupID: lamps + 1 })]],
  // 90 with its tax is 76.27 without.
  [68.64, [row('DISCOUNT %', 10, { GroupID: lamps, ApplicableOn: 'MRP' })]],
  [81, [row('DISCOUNT %', 10, { GroupID: lamps, ApplicableOn: 'MRP' })], {}, { Taxation: 1 }],
  [65, [row('DISCOUNT %', 10, { GroupID: lamps })], { IsRounded: true }],
  [72, [row('DISCOUNT %', 10, { GroupID: lamps })], { IsInactive: true }],
  [72, [row('DISCOUNT %', 10, { GroupID: lamps })], { PricelistVoucherType: 'Purchase' }],
  [72, [row('DISCOUNT %', 10, { GroupID: lamps })], { ApplicableFrom: '2090-01-01T00:00:00' }],
  [64.8, [row('DISCOUNT %', 10, { GroupID: lamps })], { ApplicableFrom: today(), ApplicableUpTo: today() }],
])('a dealer pays %d by %j %j', async (price, rows, more, details) => {
  await list(rows, more);
  expect(await rateFor(dealer, { details })).toBe(price);
  // The other account has no list and pays the usual rate each time, so a list that held for
  // everybody would show here.
  expect(await rateFor(other, { details })).toBe(72);
});

test('a list that reckons from the cost sells goods without one at the usual rate', async () => {
  onTestFinished(() => void store.put('Product', lamp));
  // 20 % on a cost of 40 makes 48. On a cost of 0 it would make 0, and the usual 72 is expected
  // instead.
  await list([row('MARKUP %', 20, { GroupID: lamps, ApplicableOn: 'COST RATE' })]);
  for (const [CostRate, rate] of [
    [40, 48],
    [0, 72],
  ]) {
    store.put('Product', withRatesAt(store, lamp, 1, { CostRate }));
    expect(await rateFor(dealer)).toBe(rate);
  }
});

test('the row that names most of group and brand holds', async () => {
  const brand = store.put('ProductBrand', { ComboName: 'Vel' });
  store.put('Product', { ...lamp, BrandName: 'Vel' });
  const both = { GroupID: lamps, BrandID: brand.ComboID };
  // The row for the brand alone comes first and takes off more, which would make 36. The one that
  // names both wins and makes 72 * 0.75 = 54.
  await list([row('DISCOUNT %', 50, { BrandID: brand.ComboID }), row('DISCOUNT %', 25, both)]);
  expect(await rateFor(dealer)).toBe(54);
  store.put('Product', lamp);
});

test('rows follow another party and another list, but for typed rates', async () => {
  // Tied to no account: it comes into play when its ID is put on the bill by hand.
  const cheap = await list([row('RATE', 50, { ProductID: lamp.ProductID })], { PricelistName: 'Cheap' }, 0);
  await list([row('DISCOUNT %', 10, { GroupID: lamps })]);
  const { VVDTO: state } = await sell(other);
  const free = { ...(await fill(state)), Qty: 1 };
  const typing = {
    BDJSON: JSON.stringify([{ ...free, Rate: 60 }]),
    VVDTO: state,
    StartsFromSpecificColum: state.ColRate,
  };
  // That the rate was typed is told by the column from which the reckoning starts. From here on
  // the row carries what the server has noted, and its 60 stays through all that follows.
  const typed = { ...free, Rate: 60, ...(await ask('CalculateAllValues', typing)).BDDTO };
  const rates = ({ BDCombo }: Data) => BDCombo.map(({ Rate }: Data) => Rate);
  const reply = await choose(state, dealer, [free, typed]);
  expect(rates(reply)).toEqual([64.8, 60]);
  // This is how somebody chooses a list on the bill himself, against that of the party.
  const BMDDTO = { ...reply.VVDTO.BMDDTO, PricelistID: cheap };
  const recalculate = { VVDTO: { ...reply.VVDTO, BMDDTO }, BDListJSON: JSON.stringify(reply.BDCombo) };
  const chosen = await ask('ReCalculateAllDetails', recalculate);
  expect(rates(chosen)).toEqual([50, 60]);
  // Whoever corrects the party keeps the list that he chose himself, and loses that of the former one.
  expect(rates(await choose(chosen.VVDTO, other, chosen.BDCombo))).toEqual([50, 60]);
  expect(rates(await choose(reply.VVDTO, other, reply.BDCombo))).toEqual([72, 60]);
});

test('a customer list holds for the one whom it names, in its time', async () => {
  const setting = store.get('Setting', 1)!;
  // With this setting a list finds its customer by the AccountID in it. That is why both lists
  // below are saved with a party of 0 and the account points to none.
  store.put('Setting', { ...setting, Company: { ...setting.Company, MaintainCustomerWisePriceList: true } });
  const rows = [row('DISCOUNT %', 10, { GroupID: lamps })];
  await list(rows, { PricelistName: 'Over', AccountID: dealer, ApplicableUpTo: '2020-03-31T00:00:00' }, 0);
  expect(await rateFor(dealer)).toBe(72);
  // Without a last day it holds from its first day on, while the one before ended in 2020.
  await list(rows, { PricelistName: 'Now', AccountID: dealer, ApplicableFrom: '2020-04-01T00:00:00' }, 0);
  expect([await rateFor(dealer), await rateFor(other)]).toEqual([64.8, 72]);
  store.put('Setting', setting);
});

test('the next prices of a list are typed over those that hold, and whoever has the list gets them in time', async () => {
  const PricelistID = await list([row('RATE', 60, { ProductID: lamp.ProductID })]);
  const next = later(today(), 20);
  // Sent again, because its reply was lost, it is the same save.
  const typed = await typedOver(PricelistID, next, 65);
  expect([await ask('SavePriceList', typed), await ask('SavePriceList', typed)]).toEqual(['', '']);
  // The account still points to the list that was opened. The day before the next prices begin it
  // gives 60, and from that day on 65.
  expect([await rateFor(dealer), await rateOn(later(next, -1)), await rateOn(next)]).toEqual([60, 60, 65]);
});

/** A price list as somebody sends it who has opened it, and typed another day and another price. */
async function typedOver(IDFieldValue: number, from: string, Rate1: number): Promise<Data> {
  const { PListTable, PLDetailsCombo } = await ask('FillPriceList', { IDFieldValue });
  // An empty day stays empty, which means from now on. The last day is emptied as well, so that
  // the new prices have no end.
  const PLMasterDTO = { ...PListTable, ApplicableFrom: from && dayText(from), ApplicableUpTo: '' };
  return { PLMasterDTO, ListOfPLDetailsDTO: [{ ...PLDetailsCombo[0], Rate1 }] };
}

/** What a lamp costs a dealer in a bill that gets another date. */
async function rateOn(VouDate: string): Promise<number> {
  const { VVDTO: state } = await sell(dealer);
  const moved = { ...state, TDTO: { ...state.TDTO, VouDate } };
  // The row is filled at today's price first and then sent with the new date. DateBefore tells the
  // server which day the row was priced for.
  const asked = { VVDTO: moved, BDListJSON: JSON.stringify([await fill(state)]), DateBefore: state.TDTO.VouDate };
  return (await ask('ReCalculateAllDetails', asked)).BDCombo[0].Rate;
}

/** What everybody pays in a series, until the test ends. */
function putOnSeries(name: string, PriceListID: number): void {
  const VoucherTypeLocationID = seriesAtID(store.find('VoucherType', name)!.VoucherTypeID, 1);
  store.put('VoucherTypeLocation', { VoucherTypeLocationID, PriceListID });
  // Registered with the running test, so this works inside a test alone. beforeEach does not clear
  // the series, and a list left there would price the bills of later tests.
  onTestFinished(() => void store.remove('VoucherTypeLocation', VoucherTypeLocationID));
}

test.each(['GST Invoice', 'Counter Sale'])('a blank page of %s has the prices of its first article', async (series) => {
  const happy = await list([row('RATE', 60, { GroupID: lamps })], { PricelistName: 'Happy hours' }, 0);
  const VT = store.find('VoucherType', series)!;
  const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: `${today()}T06:00:00.000Z`, VouID: 0 };
  // No party is chosen and BMDDTO is empty, so the list can come from nowhere but the series.
  const state = await ask('GetMaximumVouNo', { VVDTO: { ...VVDTO(), VT, TDTO, BMDDTO: {} } });
  let bill: Data = { VVDTO: state, BDCombo: [] };
  const add = async () => {
    const { VVDTO, BDCombo } = bill;
    if (series === 'Counter Sale') {
      // The counter answers with the whole bill, while the invoice answers with one row, which is
      // added to the others by hand.
      const asked = { ...VVDTO, TxtProductCodeText: lamp.AliasName, IsNamed: true };
      bill = await ask('POSSelectProduct', { VVDTO: asked, BDListJSON: BDCombo });
    } else {
      const typed = { SNo: BDCombo.length + 1, ProductID: lamp.ProductID, Qty: 1 };
      const reply = await ask('FillVoucherProductDetails', { BDJSON: [typed], VVDTO, BDListJSON: [...BDCombo, typed] });
      // The voucher of the reply goes on to the next article. Without it the second lamp would be
      // priced as on a blank page, at 72, since the series has lost its list by then.
      bill = { VVDTO: reply.VVDTO, BDCombo: [...BDCombo, { ...typed, ...reply.BDDTO }] };
    }
  };
  putOnSeries(series, happy);
  await add();
  // The hours end while he is served.
  putOnSeries(series, 0);
  await add();
  expect(bill.BDCombo.map(({ Rate }: Data) => Rate)).toEqual([60, 60]);
});

// The first prices of a series hold since ten days ago, and the next ones were to begin in 20 days.
test.each<[what: string, typed: [list: string, inDays: number | undefined, rate: number], rates: number[]]>([
  ['get an earlier day than the first', ['next', -15, 65], [65, 65, 65, 65, 65]],
  ['begin at once', ['next', undefined, 65], [72, 60, 65, 65, 65]],
  ['begin later', ['next', 25, 65], [72, 60, 60, 60, 65]],
  ['get others after them', ['first', 25, 70], [72, 60, 60, 65, 70]],
  ['get others before them', ['first', 5, 70], [72, 60, 60, 65, 65]],
])('nobody is without prices where the next ones of a series %s', async (_, [which, inDays, rate], rates) => {
  // Both are counted from today: 60 holds since ten days ago, and 65 was to begin in 20 days.
  const [from, next] = [-10, 20].map((days) => later(today(), days));
  const rows = [row('RATE', 60, { ProductID: lamp.ProductID })];
  const first = await list(rows, { ApplicableFrom: dayText(from) }, 0);
  putOnSeries('GST Invoice', first);
  expect(await ask('SavePriceList', await typedOver(first, next, 65))).toBe('');
  // Either the list of the series is opened again, or the one that follows it, whose ID stands in
  // FollowedBy.
  const changed = which === 'first' ? first : store.get('PriceList', first)!.FollowedBy;
  const day = inDays === undefined ? '' : later(today(), inDays);
  expect(await ask('SavePriceList', await typedOver(changed, day, rate))).toBe('');
  // Twelve days ago is before the first prices, hence 72 unless the next ones are moved back to 15
  // days ago. Where they move from day 20 to day 25, day 20 still has 60 and day 30 has 65. Where
  // 70 begins on day 25, day 20 keeps 65 and day 30 has 70.
  const seen = [-12, -1, 0, 20, 30].map((days) => rateOn(later(today(), days)));
  expect(await Promise.all(seen)).toEqual(rates);
});

test('prices follow the date of the voucher, but for typed rates and a list that somebody chose', async () => {
  const rows = (rate: number) => [row('RATE', rate, { ProductID: lamp.ProductID })];
  const chosen = await list(rows(50), { PricelistName: 'Always' }, 0);
  // The dealer's list holds in one past month alone, so a bill of today starts at 72.
  await list(rows(65), { ApplicableFrom: '2020-11-01T00:00:00', ApplicableUpTo: '2020-11-30T00:00:00' });
  const { VVDTO: state } = await sell(dealer);
  const filled = { ...(await fill(state)), Qty: 1 };
  // Moves a bill to another day, with the day that it had as DateBefore, and answers the bill
  // again, so that calls can be chained.
  const dated = async (VouDate: string, { VVDTO, BDCombo }: Data) => {
    const moved = { ...VVDTO, TDTO: { ...VVDTO.TDTO, VouDate } };
    const asked = { VVDTO: moved, BDListJSON: JSON.stringify(BDCombo), DateBefore: VVDTO.TDTO.VouDate };
    return ask('ReCalculateAllDetails', asked);
  };
  const rates = ({ BDCombo }: Data) => BDCombo.map(({ Rate }: Data) => Rate);
  const typed = { ...filled, Rate: 60, IsRateTyped: true };
  const back = await dated('2020-11-10T00:00:00', { VVDTO: state, BDCombo: [filled, typed] });
  expect(rates(back)).toEqual([65, 60]);
  expect(rates(await dated('2020-12-10T00:00:00', back))).toEqual([72, 60]);
  // Now a list without dates is chosen on the bill. The same step into December gives 50 instead
  // of the usual 72.
  back.VVDTO.BMDDTO.PricelistID = chosen;
  expect(rates(await dated('2020-12-10T00:00:00', back))).toEqual([50, 60]);
});

test('goods that no list of a customer names cost him what the list of the series says', async () => {
  const PriceListID = await list([row('RATE', 70, { GroupID: lamps })], { PricelistName: 'Shop' }, 0);
  await list([row('DISCOUNT %', 10, { GroupID: lamps })]);
  putOnSeries('GST Invoice', PriceListID);
  expect([await rateFor(dealer), await rateFor(other)]).toEqual([64.8, 70]);
  // This list names the next product and not the lamp. Having a list of his own does not shut the
  // customer out from the 70 of the series.
  await list([row('RATE', 50, { ProductID: lamp.ProductID + 1 })], { PricelistName: 'One' }, other);
  expect(await rateFor(other)).toBe(70);
});

test('who may not change rates sells at those of the list; what is saved stays when the list changes', async () => {
  const clerk = store.find('Role', 'Billing Clerk')!;
  // Without any special right the clerk may not change rates, so the server has to compare what he
  // sends with what the list says.
  store.put('Role', { ...clerk, Special: {} });
  const PricelistID = await list([row('DISCOUNT %', 10, { GroupID: lamps })]);
  const save = async (Rate?: number) => {
    const { VVDTO: state } = await sell(dealer, { who: 'clerk' });
    // With a Rate the row counts as typed. Without one it keeps the 64.8 that the server has
    // filled in.
    const filled = { SNo: 1, ...(await fill(state, 'clerk')), Qty: 10, ...(Rate && { Rate, IsRateTyped: true }) };
    const calculation = { BDJSON: JSON.stringify([filled]), VVDTO: state, StartsFromSpecificColum: 1 };
    const item = { ...filled, ...(await ask('CalculateAllValues', calculation, 'clerk')).BDDTO };
    state.TDTO.Amount = Math.round(item.NetAmount);
    return ask('SaveVoucher', { VVDTO: state, BDList: [item] }, 'clerk');
  };
  // 72 less 10 % is 64.8, so a typed 64 is a change and is refused.
  expect((await save(64)).Message).toBe(`You cannot change the rate of "${lamp.ProductName}".`);
  const { Message, Transaction } = await save();
  expect(Message).toBe('');

  // Changes the list behind the back of the program. From here on, a bill that asked the list
  // again would no longer come to 64.8.
  database.prepare('UPDATE price_rows SET Rate = 50 WHERE PricelistID = ?').run(PricelistID);
  const opened = await ask('FillVoucherDetails', { VVDTO: { ...VVDTO(), TDTO: { VouID: Transaction.VouID } } });
  // An opened bill comes in parts, which are put together into the state that a screen would send
  // back.
  const VVDTOofIt = { ...opened.VVDTO, TDTO: opened.VMDTO.T, BMDDTO: opened.VMDTO.BMD };
  const again = { VVDTO: VVDTOofIt, BDListJSON: JSON.stringify(opened.VMDTO.BDList) };
  expect((await ask('ReCalculateAllDetails', again)).BDCombo[0].Rate).toBe(64.8);
  store.put('Role', clerk);
});

test('a saved bill whose taxation is corrected costs what it did, whatever the list says today', async () => {
  const clerk = store.find('Role', 'Billing Clerk')!;
  store.put('Role', { ...clerk, Special: {} });
  onTestFinished(() => void store.put('Role', clerk));
  // Reckoned from the MRP, because then the rate depends on whether it holds the tax.
  const PricelistID = await list([row('DISCOUNT %', 10, { GroupID: lamps, ApplicableOn: 'MRP' })]);
  const { VVDTO: state } = await sell(dealer);
  const typed = { SNo: 1, ...(await fill(state)), Qty: 10 };
  const { BDDTO } = await ask('CalculateAllValues', { BDJSON: [typed], VVDTO: state, StartsFromSpecificColum: 1 });
  state.TDTO.Amount = Math.round(BDDTO.NetAmount);
  const { Transaction } = await ask('SaveVoucher', { VVDTO: state, BDList: [{ ...typed, ...BDDTO }] });

  database.prepare('UPDATE price_rows SET Rate = 50 WHERE PricelistID = ?').run(PricelistID);
  const asked = { VVDTO: { ...VVDTO(), TDTO: { VouID: Transaction.VouID } } };
  const { VVDTO: shown, VMDTO } = await ask('FillVoucherDetails', asked);
  const { BDList } = await ask('EditVoucher', { VouID: Transaction.VouID });
  // Reckons the saved rows again with another taxation and answers a bill that can go in once
  // more.
  const taxed = async (Taxation: number, rows: Data[]) => {
    const VVDTO = { ...shown, TDTO: VMDTO.T, BMDTO: VMDTO.BM, BMDDTO: { ...VMDTO.BMD, Taxation } };
    return { VVDTO, BDList: (await ask('ReCalculateAllDetails', { VVDTO, BDListJSON: rows })).BDCombo };
  };
  const inclusive = await taxed(1, BDList);
  const back = await taxed(0, inclusive.BDList);
  // 68.64 with its 18 % is 80.9952, so 81, and 81 / 1.18 is 68.64 again. Going there and back
  // loses nothing.
  expect([BDList, inclusive.BDList, back.BDList].map(([{ Rate }]) => Rate)).toEqual([68.64, 81, 68.64]);
  // Somebody who may not change rates finds that it was for another customer, who pays prices with their tax.
  const account = store.get('Account', other)!;
  onTestFinished(() => void store.put('Account', account));
  // The other customer gets the same list, which says something else by now, and rates that hold
  // the tax.
  store.put('Account', { ...account, PricelistID, Detail: { ...account.Detail, Taxation: 1 } });
  const { VVDTO: chosen, BDCombo } = await choose(back.VVDTO, other, BDList, 'clerk');
  const TDTO = { ...chosen.TDTO, AccountID: other };
  const { Message } = await ask('SaveVoucher', { VVDTO: { ...chosen, TDTO }, BDList: BDCombo }, 'clerk');
  // He gets the saved price, now with its tax in it, and not that of the changed list. The clerk
  // is not told that he has changed a rate.
  expect([BDCombo[0].Rate, Message]).toEqual([81, '']);
});

test('a customer orders at the prices of his list, whatever he sends', async () => {
  const { AccountID } = people.customer as Data;
  const holder = store.list('Account').find((account) => account.Login || account.Detail?.AccountUserName)!;
  // Taken from the sign-in, or else from the account that has a login, so that the list goes to
  // the one who orders.
  const party = AccountID ?? holder.AccountID;
  await list([row('DISCOUNT %', 10, { GroupID: lamps })], {}, party);
  const { VVDTO: state } = await sell(party, { series: 'Sales Order', who: 'customer' });
  // The rate of 1 is laid over the one that the server filled in, and must not be believed.
  const item = { SNo: 1, ...(await fill(state, 'customer')), Qty: 10, Rate: 1 };
  const { Message, Transaction } = await ask('SaveVoucher', { VVDTO: state, BDList: [item] }, 'customer');
  expect(Message).toBe('');
  const saved = database.prepare('SELECT data FROM items WHERE VouID = ?').get(Transaction.VouID)!;
  // Read from the table itself, so this is what was saved and not what a later reckoning makes of
  // it.
  expect(JSON.parse(String(saved.data)).Rate).toBe(64.8);
});

test('a purchase sets the rate at which its goods are sold from then on, at its own place', async () => {
  const [setting, before] = [store.get('Setting', 1)!, store.get('Product', lamp.ProductID)!];
  onTestFinished(() => void (store.put('Setting', setting), store.put('Product', before)));
  // With this setting a purchase reckons a sales rate from the cost and the mark-up.
  store.put('Setting', { ...setting, PMSetup: { ...setting.PMSetup, EnableMarginBasedSalesRate: true } });
  const { VoucherTypeID } = store.find('VoucherType', 'Purchase')!;
  // Goods that come free lower the cost of all, so the purchase needs its column for them.
  store.put('VoucherSettings', { VoucherTypeID, FreeQtyRequired: true });
  const { VVDTO: state } = await sell(201, { series: 'Purchase' });
  expect([state.MarkUpAndSalesRateVisible, state.CostRateVisible]).toEqual([true, true]);
  // Reckons the row as after typing in the named column. What was typed last decides which values
  // follow and which stay.
  const type = async (row: Data, column = '') => {
    const asked = { BDJSON: JSON.stringify([row]), VVDTO: state, StartsFromSpecificColum: state[`Col${column}`] };
    return { ...row, ...(await ask('CalculateAllValues', asked)).BDDTO };
  };
  let typed = await type(
    { ...(await fill(state)), SNo: 1, ProductID: lamp.ProductID, Qty: 9, Free: 1, Rate: 50 },
    'Rate',
  );
  // 9 are paid at 50 and 1 comes free: 450 / 10 = 45. The usual 72 is 1.6 times that, a mark-up of
  // 60 %.
  expect(typed).toMatchObject({ CostRate: 45, SalesRate: 72, MarkUp: 60 });
  typed = await type({ ...typed, MarkUp: 100 }, 'Markup');
  expect(typed.SalesRate).toBe(90);
  // A dearer purchase is sold dearer. What somebody types stays.
  typed = await type({ ...typed, Rate: 60 }, 'Rate');
  // The cost becomes 540 / 10 = 54, and with the typed mark-up of 100 % the sales rate follows to
  // 108.
  expect(typed).toMatchObject({ CostRate: 54, SalesRate: 108 });
  typed = await type({ ...typed, SalesRate: 81 }, 'SalesRate');
  // Now the sales rate is typed and the mark-up follows: 81 / 54 = 1.5, so 50 %.
  expect(typed.MarkUp).toBe(50);

  // VouID is still 0 in here, so each save with it writes a new purchase. To correct one, its own
  // VouID has to be put in, as is done below.
  const VVDTO = { ...state, TDTO: { ...state.TDTO, Amount: Math.round(typed.NetAmount) } };
  const save = (body: Data) => ask('SaveVoucher', body);
  const { Message, Transaction } = await save({ VVDTO, BDList: [typed] });
  expect(Message).toBe('');
  const rates = store.get('Product', lamp.ProductID)!.Rates as Data[];
  // The purchase was made at place 1, which now sells at 81. Place 2 stays at 72.
  expect(rates.map(({ LocationID, SalesRate }) => [LocationID, SalesRate])).toEqual(
    expect.arrayContaining([
      [1, 81],
      [2, 72],
    ]),
  );
  // Whoever corrects this purchase later does not bring its rate back.
  const { BDList } = await ask('EditVoucher', { VouID: Transaction.VouID });
  expect(BDList[0]).not.toHaveProperty('NewRates');
  // A new quantity alone is no reason to set a price, so nothing is to be written to the product.
  expect((await type({ ...BDList[0], Qty: 10 }, 'Qty')).NewRates).toEqual({});

  // Another cost brings its price along, unless somebody has given the goods a price of their own since.
  const dearer = async () => (await type({ ...BDList[0], Rate: 70 }, 'Rate')).NewRates;
  // The 81 was typed in this purchase, so it comes along as it is and does not rise with the cost.
  expect(await dearer()).toEqual({ SalesRate: 81 });
  const sold = store.get('Product', lamp.ProductID)!;
  store.put('Product', withRatesAt(store, sold, 1, { SalesRate: 99 }));
  // The goods cost 99 by now, which is no longer the 81 of this purchase, so it has no say in
  // their price.
  expect(await dearer()).toEqual({});
  store.put('Product', sold);

  // Nor does he type one over that of a newer purchase.
  const here = () => store.get('Product', lamp.ProductID)!.Rates.find(({ LocationID }: Data) => LocationID === 1);
  const newer = await type({ ...typed, SalesRate: 95 }, 'SalesRate');
  expect([(await save({ VVDTO, BDList: [newer] })).Message, here().SalesRate]).toEqual(['', 95]);
  const older = await type({ ...BDList[0], SalesRate: 60 }, 'SalesRate');
  // Saves the first purchase again under its own VouID, with 60 typed. It goes through without a
  // message, but the 95 of the newer one stays.
  const stored = { ...VVDTO, TDTO: { ...VVDTO.TDTO, VouID: Transaction.VouID } };
  expect([(await save({ VVDTO: stored, BDList: [older] })).Message, here().SalesRate]).toEqual(['', 95]);

  // A cost that somebody typed is there when he opens the purchase again.
  const costly = await save({ VVDTO, BDList: [await type({ ...typed, CostRate: 75 }, 'CostRate')] });
  const opened = await ask('EditVoucher', { VouID: costly.Transaction.VouID });
  // CostBy names the column from which the cost came, so that the typed 75 can be told from a cost
  // that was reckoned.
  expect(opened.BDList[0]).toMatchObject({ CostRate: 75, CostBy: 'CostRate' });
});
