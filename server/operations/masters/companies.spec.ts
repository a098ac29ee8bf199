/*
 * Drives the operations on companies, locations, closing stock and contracts of work places
 * through a clerk that is started once, so all tests share one store and one database. What a test
 * leaves behind stays: "Amman Stores" comes from the test on GST numbers and is looked up by the
 * one after it, so the order of the tests matters. `ask` goes without a session, while `call` is
 * given one from `signIn` wherever it matters who works.
 */
import { afterAll, expect, test, vi } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { today, yearOf } from '../../basics/time.ts';
import { booksBegin, companyAt } from '../../masters/parties/company.ts';
import { numberOfPlace, placesUnderNumber } from '../../masters/parties/gst-party.ts';
import { startClerk } from '../../testing/clerk.ts';

const { database, store, ask, call, signIn, stop, save, type } = await startClerk();
afterAll(stop);
const thisYear = yearOf(today());

test('a closed place is not offered, and customers sign in at the first that is open', async () => {
  const place = async () =>
    (await call('GetCompanyVariable', { Company: {}, ...(await signIn('customer')) })).LocationID;
  // The request comes from location 2, since nobody can close the place at which he works.
  // `Agreed` holds the questions that were answered with yes.
  const close = (IsInactive: boolean, Agreed: unknown[] = []) =>
    ask('SaveLocation', {
      Company: { CompanyID: 1, LocationID: 2 },
      LMDTO: { ...store.get('Location', 1), IsInactive },
      Agreed,
    });
  expect(await place()).toBe(1);
  const { Message, AsksFirst } = await close(true);
  expect([Message, AsksFirst]).toEqual([expect.stringMatching(/^Goods lie in "Madurai Main", such as "/), true]);
  // A question alone must not have saved anything: customers still begin at location 1.
  expect(await place()).toBe(1);
  // The same request goes through once it brings back the text of the question.
  expect(await close(true, [Message])).toBe('');
  expect(await place()).toBe(2);
  const here = await ask('LoadVoucherComboValues', { Company: { CompanyID: 1, LocationID: 1 }, VoucherType: 'Sale' });
  expect(here.Message).toBe('"Madurai Main" is closed. To go on, sign out and choose another place.');
  // Nobody sends goods there either.
  const { LocationTransferCombo } = await ask('LoadVoucherComboValues', {
    Company: { CompanyID: 1, LocationID: 2 },
    VoucherType: 'Location Outward',
  });
  // The closed place is still told, but marked as inactive. Matching against an array compares its
  // length too, so no further place may be in the list.
  expect(LocationTransferCombo).toMatchObject([{ LocationID: 1, IsInactive: true }]);
  // Opening asks nothing. It also gives location 1 back to the tests below, which work there.
  expect(await close(false)).toBe('');
});

test.each<[what: string, told: { CMDTO?: Data; LCMDTO?: Data }, year: number]>([
  ['its name alone', {}, thisYear],
  ['a begin date', { LCMDTO: { BeginDate: '2024-04-01T00:00:00' } }, 2024],
  ['a financial year', { CMDTO: { FinancialYearFrom: '2025-04-01T00:00:00' } }, 2025],
])('a company that was made with %s keeps its first year', async (what, { CMDTO, LCMDTO = {} }, year) => {
  const CompanyName = `Company with ${what}`;
  expect(await ask('SaveCompany', { CMDTO: { CompanyName, ...CMDTO }, LCMDTO })).toBe('');
  const { CompanyID } = store.find('Company', CompanyName)!;
  // Only `Date` is replaced, so real timers go on running while the server works. With the clock
  // in the next financial year, a first year that was worked out from today instead of stored
  // would come out one too high.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${thisYear + 1}-04-02T06:00:00Z`) });
  expect(booksBegin(store, CompanyID)).toBe(`${year}-04-01`);
  vi.useRealTimers();

  // Until there are vouchers it can be changed, by either of its two fields.
  const { CompanyMasterTable, LCMDTO: stored } = await ask('FillCompanyMaster', { LCMDTO: { CompanyID } });
  // Only `FinancialYearFrom` is changed here; `BeginDate` goes back as it was filled in. In the
  // row for 2024 it still says 2024-04-01, so 2023-04-01 is the one that differs and has to win.
  const moved = { ...CompanyMasterTable, FinancialYearFrom: '2023-04-01T00:00:00' };
  expect(await ask('SaveCompany', { CMDTO: moved, LCMDTO: stored })).toBe('');
  expect(store.get('Company', CompanyID)!.FirstYear).toBe(2023);
});

test('a renamed company has its new name on papers, until somebody types another for them', async () => {
  expect(await ask('SaveCompany', { CMDTO: { CompanyName: 'Kurinji' }, LCMDTO: {} })).toBe('');
  const { CompanyID } = store.find('Company', 'Kurinji')!;
  // Read anew each time, because the name on papers is put together from company and place.
  const printed = (LocationID: number) => companyAt(store, { CompanyID, LocationID }).PrintName;
  // Each row is saved on top of the one before. In the last, the company gets a new name while the
  // typed "Ravi & Sons" has to stay at location 1; location 2 goes along to "Ravi Agencies".
  for (const [CompanyName, PrintName] of [
    ['Kurinji', 'Kurinji'],
    ['Ravi Traders', 'Ravi Traders'],
    ['Ravi Traders', 'Ravi & Sons'],
    ['Ravi Agencies', 'Ravi & Sons'],
  ]) {
    const { CompanyMasterTable, LCMDTO } = await ask('FillCompanyMaster', { LCMDTO: { CompanyID } });
    const told = { CMDTO: { ...CompanyMasterTable, CompanyName }, LCMDTO: { ...LCMDTO, PrintName } };
    expect(await ask('SaveCompany', told)).toBe('');
    // The other place was never told another name.
    expect([printed(1), printed(2)]).toEqual([PrintName, CompanyName]);
  }
});

test('each company keeps its closing stock at a place, once', async () => {
  const { LocationCompanyCombo, TradingAccountCombo } = await ask('LoadClosingStockComboValues', {});
  const here = LocationCompanyCombo.filter((pair: Data) => pair.LocationID === 1);
  // With a single company at this place, the loop below could not show that several may each keep
  // their own stock there.
  expect(here.length).toBeGreaterThan(1);
  const save = ({ LocationCompanyID }: Data) =>
    ask('SaveClosingStock', {
      AccountID: 0,
      ClosingStockComboList: [{ LocationCompanyID, ParentGroupID: TradingAccountCombo[0].AccountID }],
    });
  for (const pair of here) expect(await save(pair)).toBe('');
  // `AccountID` 0 stands for a new record, so the pair that was saved in the loop counts as taken.
  expect(await save(here[0])).toMatch(/exists already/);
});

test('who stays signed in over 31 March goes on in the new year, unless he had chosen an earlier one', async () => {
  const own = await ask('GetCompanyVariable', {});
  // If this year is 2025, `FinYear` reads "2024-25". The rest is the company as a client would
  // send it back.
  const { FinYear: earlier, ...company } = await ask('GoPreviousYear', { Company: own });
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${thisYear + 1}-04-01T01:00:00Z`) });
  const session = await signIn('administrator');
  const later = async (Company: Data) => (await call('GetOtherCompanyVariable', { ...session, Company })).YearFrom;
  // Both go through the same call after the change of year: the one in the current year moves on
  // by one, the one set back by hand stays.
  const years = [await later(own), await later(company)];
  vi.useRealTimers();
  expect([own.YearFrom, earlier, ...years]).toEqual([
    `${thisYear}-04-01T00:00:00`,
    `${thisYear - 1}-${String(thisYear).slice(2)}`,
    `${thisYear + 1}-04-01T00:00:00`,
    `${thisYear - 1}-04-01T00:00:00`,
  ]);
});

test('a new branch lies in the state of the first place, and a new company has a GST number of its own', async () => {
  const first = companyAt(store, { CompanyID: 1, LocationID: 1 });
  expect(await ask('SaveLocation', { LMDTO: { LocationName: 'Sivakasi' } })).toBe('');
  const { LocationID } = store.find('Location', 'Sivakasi')!;
  // Only the state is taken over from the first place, not its city.
  expect(companyAt(store, { CompanyID: 1, LocationID })).toMatchObject({ State: first.State, City: undefined });

  // Both calls send the same company name, so the number alone decides between refusal and
  // success.
  const found = (GSTNo: string) => ask('SaveCompany', { CMDTO: { CompanyName: 'Amman Stores' }, LCMDTO: { GSTNo } });
  expect(await found(first.GSTNo)).toMatch(/is the GST number of/);
  expect(await found('')).toBe('');
});

test('what a customer owes to another company is told with his record', async () => {
  const { CompanyID } = store.find('Company', 'Amman Stores')!;
  // `AccountID` 0 makes this copy of account 101 a new customer, who owes nothing yet.
  const { AccountID } = store.put('Account', {
    ...store.get('Account', 101),
    AccountID: 0,
    AccountName: 'Nila Stores',
  });
  const balance = async () => (await ask('FillAccountDetails', { AccountID })).Balance;
  expect(await balance()).toBe('');
  const VouID = await save('GST Invoice', AccountID, { goods: [[1, 1]] });
  const owed = await balance();
  expect(owed).toMatch(/ Dr$/);
  // Moves the postings of the bill to the other company directly in the database. The balance,
  // still asked for from the first company, must not change by this.
  database.prepare('UPDATE postings SET CompanyID = ? WHERE VouID = ?').run(CompanyID, VouID);
  expect(await balance()).toBe(owed);
});

test('whoever signs in begins where he worked last, unless an administrator has him begin elsewhere since', async () => {
  const begins = async () => {
    const { DefaultCompanyID, DefaultLocationID } = await call('GetUserVariable', { ...(await signIn('clerk')) });
    return [DefaultCompanyID, DefaultLocationID];
  };
  // Read at each use, so that the save at the end starts from the record as it is by then.
  const clerk = () => store.find('User', 'Arun Selvam')!;
  store.put('User', { ...clerk(), UserLocations: '' });
  expect(await begins()).toEqual([1, 1]);
  // Choosing location 2 here is what makes it the last place of work.
  await call('GetCompanyVariable', { ...(await signIn('clerk')), Company: { CompanyID: 1, LocationID: 2 } });
  expect(await begins()).toEqual([1, 2]);
  expect(await ask('SaveUserMaster', { UserDTO: { ...clerk(), DefaultLocationID: 1 }, UADTO: {} })).toBe('');
  expect(await begins()).toEqual([1, 1]);
});

test('a branch files under the number of its company in the same state, and where there is none, a bill with tax asks', async () => {
  // Works like the screen: it loads the company at a place, changes some fields and sends
  // everything back. If the save answers with a question, it is sent again with that question
  // agreed to.
  const tell = async (LocationID: number, told: Data) => {
    const { CompanyMasterTable: CMDTO, LCMDTO } = await ask('FillCompanyMaster', {
      LCMDTO: { CompanyID: 1, LocationID },
    });
    const body = { CMDTO: { ...CMDTO, GSTNo: '' }, LCMDTO: { ...LCMDTO, ...told } };
    const question = (await ask('SaveCompany', body)).Message;
    if (question) expect(await ask('SaveCompany', { ...body, Agreed: [question] })).toBe('');
  };
  // Looks up the number of location 1 at each call, since the steps below change it.
  const places = () => placesUnderNumber(store, 1, numberOfPlace(store, { CompanyID: 1, LocationID: 1 }));
  await tell(1, { GSTNo: '33AABFS4821K1ZA' });
  expect(places()).toContain(2);
  // The screen shows that number at the branch, too, and saves it there: it follows all the same.
  await tell(2, {});
  // Location 2 follows to the new number only if the save before did not store the shown one as
  // its own.
  await tell(1, { GSTNo: '33AAUFA5530B1ZS' });
  expect(numberOfPlace(store, { CompanyID: 1, LocationID: 2 })).toBe('33AAUFA5530B1ZS');
  await tell(2, { State: 'Kerala' });
  expect(places()).not.toContain(2);

  // Without a number at location 1, the bill first comes back with a question, and is saved once
  // this is agreed to.
  await tell(1, { GSTNo: '' });
  const invoice = await type('GST Invoice', 101, { goods: [[1, 1]] });
  const { Message, AsksFirst } = await ask('SaveVoucher', invoice);
  expect([Message, AsksFirst]).toEqual([expect.stringContaining('no GST number for Madurai Main'), true]);
  expect((await ask('SaveVoucher', { ...invoice, Agreed: [Message] })).Message).toBe('');
});
