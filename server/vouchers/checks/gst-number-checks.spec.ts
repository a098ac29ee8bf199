import { afterAll, expect, onTestFinished, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import type { Typed } from '../../testing/clerk.ts';
import { startReader } from '../../testing/reader.ts';

// The shop files in Tamil Nadu and the branch in Kerala. What one of them has taxed is nothing to the other.

const { ask, database, goTo, open, run, save, stop, store, type } = await startReader();
afterAll(stop);

const [customer, supplier] = [103, 105];
const [shop, branch] = [1, 2];
const lamp = 1;
const tell = (place: number, more: Data) =>
  store.put('LocationCompany', { ...store.get('LocationCompany', place), ...more });
tell(branch, { State: 'Kerala', GSTNo: '32AAKFM4821P1ZZ' });

/** Goes on with the first row of a paper at a place, and answers what it reads. */
async function goOnAt(place: number, series: string, party: number, source: number): Promise<string> {
  goTo(place);
  const { BillingID } = database.prepare('SELECT BillingID FROM items WHERE VouID = ?').get(source)!;
  const typed = await type(series, party, { goods: [[lamp, 1, { RefBillingID: BillingID as number }]] });
  const reply = await ask('SaveVoucher', typed);
  const { VVDTO } = await type(series, party, {});
  const chosen = { VVDTO, ListOfRData: [{ BillingID, ImportQty: 1 }], BDJSON: '[]' };
  const offered = reply.Message && (await ask('PendingItemsValidateAndProceed', chosen)).Message;
  goTo(shop);
  expect(offered).toBe(reply.Message);
  return reply.Message;
}

test.each([
  ['GST Invoice', 'Sales Return', customer, 'Enter the return'],
  ['Purchase', 'Purchase Return', supplier, 'Enter the return'],
  ['Delivery Note', 'GST Invoice', customer, 'Bill it'],
  ['Receipt Note', 'Purchase', supplier, 'Bill it'],
])('of a %s no %s is written under another GST number', async (first, next, party, advice) => {
  const paper = await save(first, party, { goods: [[lamp, 2]], header: { DocNo: first } });
  const told = await goOnAt(branch, next, party, paper);
  expect(told).toMatch(
    new RegExp(`stands in ${first} .*, under GST number 33AAKFM4821P1ZX. ${advice} at "Madurai Main"`),
  );
  expect(await goOnAt(shop, next, party, paper)).toBe('');
});

test('of several places under one number the one that wrote the bill is named, unless it is closed', async () => {
  const bill = await save('GST Invoice', customer, { goods: [[lamp, 1]] });
  const location = store.get('Location', shop)!;
  store.put('Location', { ...location, IsInactive: true });
  const told = () => goOnAt(branch, 'Sales Return', customer, bill);
  expect(await told()).toMatch(/at "Madurai Main", which is closed and has to be opened for it\.$/);
  const { LocationID } = store.put('Location', { ...location, LocationID: 0, LocationName: 'Market' });
  const pair = { ...store.get('LocationCompany', shop), LocationID, LocationCompanyName: 'Market' };
  const { LocationCompanyID } = store.put('LocationCompany', { ...pair, LocationCompanyID: 0 });
  onTestFinished(() => {
    store.remove('LocationCompany', LocationCompanyID);
    store.remove('Location', LocationID);
    store.put('Location', location);
  });
  expect(await told()).toMatch(/at "Market"\.$/);

  // Once both are open, the customer is sent to where he has bought.
  store.put('Location', location);
  goTo(LocationID);
  const other = await save('GST Invoice', customer, { goods: [[lamp, 1]] });
  expect(await told()).toMatch(/at "Madurai Main"\.$/);
  expect(await goOnAt(branch, 'Sales Return', customer, other)).toMatch(/at "Market"\.$/);
  await ask('CancelVoucher', { VouID: other });
});

test('the counter says at once where goods belong that another GST number has sold', async () => {
  const named = store.put('Account', {
    ...store.get('Account', customer),
    AccountID: 0,
    AccountName: 'Guest',
    Detail: {},
  });
  await save('Counter Sale', named.AccountID, { goods: [[lamp, 1]] });
  goTo(branch);
  const { VVDTO } = await type('Counter Sale', named.AccountID, {});
  const TxtProductCodeText = store.get('Product', lamp)!.AliasName;
  const scanned = {
    VVDTO: { ...VVDTO, CmbTypeText: 'RETURN', TxtProductCodeText },
    BDListJSON: [],
    BatchInwardJSON: [],
  };
  expect((await ask('POSSelectProduct', scanned)).Message).toMatch(/Enter the return at "Madurai Main"/);
  goTo(shop);
  expect((await ask('POSSelectProduct', scanned)).BDCombo).toMatchObject([{ Qty: -1 }]);
});

test.each([
  ['Sales Return', /Choose its account again in Sales Return SR-\d+, too/],
  ['Counter Sale', /Choose its account again in Counter Sale C\S+, too/],
] as const)('who enters the GST number of a customer into his bill learns of its %s', async (name, told) => {
  const { Detail, ...known } = store.get('Account', customer)!;
  const { AccountID } = store.put('Account', { ...known, AccountID: 0, AccountName: `Late ${name}`, Detail: {} });
  const bill = await save('GST Invoice', AccountID, { goods: [[lamp, 3]] });
  const { RefBillingID } = database.prepare('SELECT BillingID AS RefBillingID FROM items WHERE VouID = ?').get(bill)!;
  const goods: Typed['goods'] =
    name === 'Sales Return' ? [[lamp, 1]] : [[lamp, -1, { IsReturn: true, RefBillingID: Number(RefBillingID) }]];
  const back = await save(name, AccountID, { goods });
  store.put('Account', { ...store.get('Account', AccountID), Detail });
  const chosenAgain = async (VouID: number) => {
    const { VVDTO, BDList } = await open(VouID);
    const reply = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: JSON.stringify(BDList) });
    return { VVDTO: reply.VVDTO, BDList };
  };
  const body = await chosenAgain(bill);
  const { Message, AsksFirst } = await ask('SaveVoucher', body);
  expect([Message, AsksFirst]).toEqual([expect.stringMatching(told), true]);
  expect((await ask('SaveVoucher', { ...body, Agreed: [Message] })).Message).toBe('');
  expect((await ask('SaveVoucher', await chosenAgain(back))).Message).toBe('');
  expect((await ask('SaveVoucher', await chosenAgain(bill))).Message).toBe('');
  const counted = 'SELECT coalesce(SoldKind, PartyKind) AS kind FROM items JOIN vouchers USING (VouID) WHERE VouID = ?';
  expect(database.prepare(counted).get(back)!.kind).toBe('Regular');
});

test('goods between two GST numbers travel with an invoice, and inside one nobody asks', async () => {
  const sent = () => type('Location Outward', 0, { goods: [[lamp, 1]], bill: { LocationTransferID: branch } });
  const body = await sent();
  const { Message, AsksFirst } = await ask('SaveVoucher', body);
  expect([Message, AsksFirst]).toEqual([expect.stringContaining('bill "Dindigul Branch" as a customer'), true]);
  expect((await ask('SaveVoucher', { ...body, Agreed: [Message] })).Message).toBe('');
  tell(branch, { State: 'Tamil Nadu', GSTNo: '' });
  expect((await ask('SaveVoucher', await sent())).Message).toBe('');
});

test('a branch that gets a GST number of its own leaves its earlier bills in the returns of the old one', async () => {
  const listed = async (place: number) => {
    goTo(place);
    const rows = await run('GSTDetails', { RegisterType: 'GSTR-1', ReportType: 'All Vouchers' });
    goTo(shop);
    return rows.map(({ VouID }) => VouID);
  };
  goTo(branch);
  const earlier = await save('GST Invoice', customer, { goods: [[lamp, 1]] });
  expect(await listed(shop)).toContain(earlier);
  tell(branch, { GSTNo: '33AABFS4821K1ZA' });
  goTo(branch);
  const later = await save('GST Invoice', customer, { goods: [[lamp, 1]] });
  const [ofShop, ofBranch] = [await listed(shop), await listed(branch)];
  expect([ofShop.includes(earlier), ofShop.includes(later)]).toEqual([true, false]);
  expect(ofBranch).toEqual([later]);
  // Nobody files under a number that was only mistyped: each bill belongs to that of its place, then.
  tell(shop, { GSTNo: '33AAUFA5530B1ZS' });
  expect(await listed(shop)).toEqual(ofShop.filter((id) => id !== earlier));
});
