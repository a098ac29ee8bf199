import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { idOf, type Screen } from '../../../src/app/core/constants/screens.ts';
import { kindOf, type KindName, voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import { taxesOf, tradeOf, underLut } from '../../../src/app/core/gst-taxes.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { accountGroups } from '../../masters/business/groups.ts';
import { defaultLedgers, seriesAtID } from '../../masters/business/settings.ts';
import { locationCompanyOf } from '../../masters/parties/company.ts';
import { partyOf, stateOfPlace } from '../../masters/parties/gst-party.ts';
import { startTestServer } from '../../testing/server.ts';
import { price } from '../../vouchers/prices/price-of-a-row.ts';
import { sum } from '../../vouchers/record/sums-of-rows.ts';
import { post, remove } from '../../vouchers/saving/posting.ts';

const { book, call, signIn, stop, data } = await startTestServer();
afterAll(stop);
const { database, store } = book;
const session = { ...(await signIn('administrator')), Company: { CompanyID: 2, LocationID: 1 } };
store.put('Company', { CompanyID: 2, CompanyName: 'Filer', FirstYear: 2026, GSTNo: '33AAKFM4821P1ZX' });

const party = (AccountName: string, State: string, Detail: Data = {}, more: Data = {}): number =>
  store.put('Account', { AccountName, GroupID: 22, Detail, Addresses: [{ City: 'Somewhere', State, ...more }] })
    .AccountID;
const consumer = party('Consumer', 'Kerala');
const neighbour = party('Neighbour', 'Tamil Nadu');
const dealer = party('Dealer', 'Karnataka', { GSTNo: '29AABCR1718E1ZL' });
const other = party('Other Dealer', 'Karnataka', { GSTNo: '29AABCR1718E1ZL' });
const zone = party('Zone', 'Tamil Nadu', { GSTNo: '33AABFS4821K1ZA', RegistrationType: 'SEZ' });
const foreigner = party('Foreigner', 'Western', {}, { Country: 'Sri Lanka' });
const small = party('Small Trader', 'Kerala', { GSTNo: '32AATFM8856A1Z2', RegistrationType: 'Composition' });
const supplier = party('Supplier', 'Tamil Nadu', { GSTNo: '33AAUFA5530B1ZS' });
store.put('Account', { ...store.get('Account', supplier), GroupID: accountGroups.vendors });
const weaver = party('Weaver', 'Tamil Nadu');

/** A branch in another state has a GST number of its own, and numbers its documents in the same series. */
const { LocationID: branch } = store.put('Location', { LocationName: 'Bengaluru' });
store.put('LocationCompany', { CompanyID: 2, LocationID: branch, State: 'Karnataka', GSTNo: '29AAKFM4821P1ZM' });

let rows = 5_000_000;
let numbers = 0;
/** Enters a bill of 18 % unless its rows say otherwise. Answers its first row. */
function bill(name: KindName, AccountID: number, items: Data[], more: Data = {}, VouDate = '2026-11-10'): Data {
  const kind = voucherKinds[name];
  const { LocationID = 1, ...records } = more;
  const place = { CompanyID: 2, LocationID };
  const home = stateOfPlace(store, place);
  const terms = {
    ...taxesOf(partyOf(store, AccountID, home), home, kind, more.Taxation, tradeOf(kind, more.TDTO?.GSTStatType)),
    inclusive: more.Taxation === 1,
    cashDiscount: 0,
    specialDiscount: 0,
  };
  const priced = items.map((row) => {
    const full = { BillingID: ++rows, ProductID: 1, HSNCode: '85395200', GSTRate: 18, Qty: 1, ...row };
    return { ...full, ...price(full, terms) };
  });
  post(database, {
    ...place,
    VoucherTypeID: store.list('VoucherType').find((series) => kindOf(series) === kind)!.VoucherTypeID,
    kind,
    FinYear: 2026,
    VouDate,
    VouNo: ++numbers,
    AccountID,
    ContraID: 0,
    SalesPersonUserID: 0,
    // Under reverse charge the party gets no tax.
    Amount: sum(priced, more.TDTO?.GSTStatType === 6 ? 'TaxableAmount' : 'NetAmount'),
    billwise: false,
    DueDate: '2026-11-10',
    records: { TDTO: {}, BMDTO: {}, BMDDTO: {}, ...records },
    items: priced,
    entries: [],
    payments: [],
    expenses: [],
    references: [],
    splits: [],
    defaults: defaultLedgers(store),
  });
  return priced[0];
}
const month = { FromDate: '2026-11-01T00:00:00', ToDate: '2026-11-30T00:00:00' };
const make = async (period: Data = month, LocationID = 1): Promise<Data> => {
  const asked = { ScreenID: idOf('GSTReports'), RptDTO: period };
  const reply = await call('CmdResendClick', { ...session, ...asked, Company: { CompanyID: 2, LocationID } });
  if (reply.Message) return reply;
  expect(reply.APIURL).toMatch(/GSTR1_(33AAKFM4821P1ZX|29AAKFM4821P1ZM)_[01]\d202[56]\.json$/);
  return JSON.parse(readFileSync(join(data, reply.APIURL.replace('Files', 'files')), 'utf8'));
};
const report = async (screen: Screen, more: Data = {}, LocationID = 1): Promise<Data[]> => {
  const asked = { ScreenID: idOf(screen), RptDTO: { ...month, ...more } };
  return (await call('report', { ...session, ...asked, Company: { CompanyID: 2, LocationID } })).ReportData;
};

test('cess is added to the tax, or taken out of a rate that holds it', () => {
  const terms = { taxed: true, interstate: false, inclusive: false, cashDiscount: 0, specialDiscount: 0 };
  const row = { Qty: 1, Rate: 100, GSTRate: 18, Tax3Rate: 2 };
  expect(price(row, terms)).toMatchObject({ Tax1Amount: 9, Tax2Amount: 9, Tax3Amount: 2, NetAmount: 120 });
  // Freight of the bill bears it, too.
  expect(price({ ...row, ExpenseAmount: 50 }, terms)).toMatchObject({ Tax1Amount: 13.5, Tax3Amount: 3 });
  expect(price(row, { ...terms, inclusive: true })).toMatchObject({
    TaxableAmount: 83.33,
    Tax1Amount: 7.5,
    Tax3Amount: 1.67,
    NetAmount: 100,
  });
});

test('the sales return tells every document once, where the portal wants it', async () => {
  bill('Sale', consumer, [{ Rate: 100_000 }]);
  const large = bill('Sale', consumer, [{ Qty: 10, Rate: 20_000 }]);
  bill('Sale Return', consumer, [{ Rate: 20_000, RefBillingID: large.BillingID }]);
  const few = bill('Sale', neighbour, [{ Qty: 10, Rate: 100 }]);
  bill('Sale Return', neighbour, [{ Rate: 100, RefBillingID: few.BillingID }]);
  bill('Sale', dealer, [{ Rate: 100 }, { Rate: 100, GSTRate: 0, HSNCode: '10063020' }]);
  bill('Sale', zone, [{ Rate: 100 }]);
  const untaxed = [{ Rate: 30 }, { Rate: 20, GSTRate: 5 }];
  bill('Sale', zone, untaxed, { Taxation: underLut });
  // The branch declares its own sales.
  bill('Sale', neighbour, [{ Rate: 2000 }], { LocationID: branch });
  // A bill of December was entered before the last one of November.
  bill('Sale', dealer, [{ Rate: 10 }], {}, '2026-12-01');
  const papers = { PortCode: 'inmaa1', ShippingBillNo: '4711', ShippingBillDate: '2026-11-12T00:00:00' };
  bill('Sale', foreigner, [{ Rate: 100 }], { BMDDTO: papers });
  // Nothing is left of these in any sum.
  const broughtBack = { Rate: 60, HSNCode: '94054090' };
  const { BillingID } = bill('Sale', consumer, [broughtBack]);
  bill('Sale Return', consumer, [{ ...broughtBack, RefBillingID: BillingID }]);

  const file = await make();
  expect(file).toMatchObject({ gstin: '33AAKFM4821P1ZX', fp: '112026' });
  expect(file.b2cl).toEqual([
    {
      pos: '32',
      inv: [
        expect.objectContaining({
          val: 118_000,
          itms: [{ num: 1, itm_det: { rt: 18, txval: 100_000, iamt: 18_000, csamt: 0 } }],
        }),
        expect.objectContaining({ val: 236_000 }),
      ],
    },
  ]);
  expect(file.cdnur).toEqual([expect.objectContaining({ typ: 'B2CL', ntty: 'C', val: 23_600, pos: '32' })]);
  expect(file.b2cs).toEqual([
    { sply_ty: 'INTRA', typ: 'OE', pos: '33', rt: 18, txval: 900, camt: 81, samt: 81, csamt: 0 },
  ]);
  const [toDealer, toZone] = file.b2b;
  expect(toDealer).toMatchObject({ ctin: '29AABCR1718E1ZL', inv: [{ val: 218, pos: '29', inv_typ: 'R' }] });
  expect(toDealer.inv[0].itms).toEqual([
    { num: 1, itm_det: { rt: 18, txval: 100, iamt: 18, camt: 0, samt: 0, csamt: 0 } },
  ]);
  expect(file.nil.inv).toEqual([{ sply_ty: 'INTRB2B', nil_amt: 100, expt_amt: 0, ngsup_amt: 0 }]);
  expect(toZone.inv).toMatchObject([
    { val: 118, inv_typ: 'SEWP' },
    { val: 50, inv_typ: 'SEWOP', itms: [{ num: 1, itm_det: { rt: 0, txval: 50, iamt: 0 } }] },
  ]);
  expect(file.exp).toMatchObject([{ exp_typ: 'WPAY', inv: [{ val: 118, itms: [{ rt: 18, txval: 100, iamt: 18 }] }] }]);
  expect(file.exp[0].inv[0]).toMatchObject({ sbpcode: 'INMAA1', sbnum: '4711', sbdt: '12-11-2026' });
  expect(file.hsn.hsn_b2b.map((row: Data) => [row.num, row.hsn_sc, row.uqc, row.qty, row.txval])).toEqual([
    [1, '10063020', 'PCS', 1, 100],
    [2, '85395200', 'PCS', 2, 50],
    [3, '85395200', 'PCS', 2, 200],
  ]);
  expect(file.hsn.hsn_b2c.map((row: Data) => row.hsn_sc)).toEqual(['85395200']);
  expect(file.doc_issue.doc_det).toMatchObject([
    { doc_num: 1, docs: [{ num: 1, from: '1', to: '12', totnum: 10, cancel: 2, net_issue: 8 }] },
    { doc_num: 5, docs: [{ net_issue: 3 }] },
  ]);

  // A bill with goods of two sections stands behind both, each time with its part.
  for (const { Description, TaxableAmount, InvoiceValue } of await report('GSTReports', {
    RegisterType: 'GSTR-1',
    Status_Sort: 'GST Summary',
  })) {
    const behind = await report('GSTDetails', { RegisterType: 'GSTR-1', ReportType: Description });
    const sums = [sum(behind, 'TaxableAmount'), sum(behind, 'Amount')];
    expect([Description, ...sums]).toEqual([Description, TaxableAmount, InvoiceValue]);
  }

  const taxable = async (Status_Sort: string) =>
    sum(await report('GSTReports', { RegisterType: 'GSTR-1', Status_Sort }), 'TaxableAmount');
  expect(await taxable('B2B Invoices Summary')).toBe(await taxable('B2B Invoices (4A,4B,4C,6B,6C)'));

  const ofBranch = await make(month, branch);
  expect(ofBranch).toMatchObject({ gstin: '29AAKFM4821P1ZM', b2cs: [{ sply_ty: 'INTER', pos: '33', txval: 2000 }] });
  expect(ofBranch.doc_issue.doc_det).toMatchObject([{ docs: [{ totnum: 1, cancel: 0 }] }]);

  // The screen names the same sums.
  const summary = await report('GSTReports', { RegisterType: 'GSTR-1', Status_Sort: 'GST Summary' });
  const values = Object.fromEntries(summary.map((row) => [row.Description, row.InvoiceValue]));
  expect(values).toMatchObject({ 'B2C (Large) Invoices (5A,5B)': 354_000, 'Export Invoices (6A)': 118 });
  // A bill with taxed goods for 118 and untaxed ones for 100 counts with each part in its section.
  expect(values).toMatchObject({ 'B2B Invoices (4A,4B,4C,6B,6C)': 286, 'NIL Rated Invoices (8A,8B,8C,8D)': 100 });
  const notes = 'Credit/Debit Notes (9B) (Un-Registered)';
  expect(values[notes]).toBe(-23_600);
  const listed = await report('GSTReports', { RegisterType: 'GSTR-1', Status_Sort: notes });
  expect(listed).toMatchObject([{ NoteType: 'C', Amount: -23_600, CountedValue: -23_600, TaxableAmount: -20_000 }]);
});

test('only a whole month is filed, and what is wrong is named instead of a file', async () => {
  expect((await make({ ...month, FromDate: '2026-11-02T00:00:00' })).Message).toMatch(/one whole month/);
  // What has become of a customer since changes no old return.
  const moved = { Detail: { GSTNo: '32AATFM8856A1Z2' }, Addresses: [{ State: 'Kerala' }] };
  store.put('Account', { ...store.get('Account', dealer)!, ...moved });
  expect((await make()).gstin).toBe('33AAKFM4821P1ZX');

  const faulty = party('Mistyped', 'Tamil Nadu', { GSTNo: '33AABFS4821K1Z5' });
  bill('Sale', foreigner, [{ Rate: 10 }], { BMDDTO: { ShippingBillNo: '47', ShippingBillDate: '2026-11-12' } });
  bill('Sale', faulty, [{ Rate: 10 }]);
  bill('Sale Return', neighbour, [{ Rate: 10 }]);
  const told = (await make()).Message;
  expect(told).toMatch(new RegExp(`Shipping bill .*${numbers - 2}`));
  expect(told).toMatch(new RegExp(`GST number is not valid: .*${numbers - 1}`));
  expect(told).toMatch(new RegExp(`Return names no invoice: .*${numbers}`));
  const rows = await report('GSTReports', { RegisterType: 'Mismatch / Exceptions' });
  expect(rows.map((row) => row.Description)).toEqual([
    'GST number is not valid',
    'Return names no invoice',
    expect.stringMatching(/^Shipping bill/),
  ]);
});

test('form 3B claims only what a regular supplier charged', async () => {
  const before = new Map((await report('GSTForm3B')).map((row) => [row.Description, row]));
  const bought: [number, number][] = [
    [supplier, 1000],
    [weaver, 480],
    [small, 300],
  ];
  for (const [account, Rate] of bought) bill('Purchase', account, [{ Rate }]);
  bill('Purchase Return', supplier, [{ Rate: 100 }]);
  bill('Sale', small, [{ Rate: 200 }]);
  const form = await report('GSTForm3B');
  const change = (text: string) => {
    const [now, was] = [form.find((row) => row.Description === text)!, before.get(text)];
    return ['TaxableAmount', 'IGST', 'CGST'].map((field) => now[field] - (was?.[field] ?? 0));
  };
  expect(change('(A) (5) All other ITC')).toEqual([900, 0, 81]);
  expect(change('From a supplier under composition scheme, exempt and nil rated')).toEqual([300, 0, 0]);
  expect(change('Supplies made to composition taxable persons: Kerala')).toEqual([200, 36, 0]);
  expect(change('Supplies made to unregistered persons: Kerala')).toEqual([0, 0, 0]);

  // Tax less credit, under both numbers, is what the GST ledgers moved.
  const forms = [...form, ...(await report('GSTForm3B', {}, branch))];
  const due = forms.reduce((all, row) => all + (row.IntegratedTaxOrg ?? 0) + 2 * (row.CentralTaxOrg ?? 0), 0);
  const { owed } = database
    .prepare(
      'SELECT sum(Credit - Debit) AS owed FROM postings WHERE AccountID IN (4, 5, 6) AND CompanyID = 2 AND VouDate < ?',
    )
    .get('2026-12-01')!;
  expect(due).toBeCloseTo(Number(owed), 2);
});

test('a month of all kinds stands in the files once, and agrees with the GST ledgers', async () => {
  const october = { FromDate: '2026-10-01T00:00:00', ToDate: '2026-10-31T00:00:00' };
  const enter = (name: KindName, account: number, items: Data[], more: Data = {}) =>
    bill(name, account, items, more, '2026-10-15');
  const about = (GSTStatType: number, more: Data = {}) => ({ TDTO: { GSTStatType, DocNo: 'A-1' }, ...more });
  const embassy = party('Embassy', 'Delhi', { GSTNo: '0717USA00029UNB' });
  const twoRates = [{ Rate: 100 }, { Rate: 50, GSTRate: 5 }];

  for (const LocationID of [1, branch]) {
    const here = { LocationID };
    const sold = enter('Sale', other, [{ Rate: 100, Qty: 4, Tax3Rate: 2 }], here);
    enter('Sale Return', other, [{ Rate: 100, Tax3Rate: 2, RefBillingID: sold.BillingID }], here);
    enter('Sale', consumer, [{ Rate: 150_000 }], here);
    enter('Sale', neighbour, twoRates, here);
    enter('Sale', embassy, twoRates, here);
    enter('Sale', zone, twoRates, { ...here, Taxation: underLut });
    enter('Sale', foreigner, twoRates, here);
    enter('GST Outward', other, [{ Rate: 70, HSNCode: '998311' }], about(8, here));
    enter('GST Inward', other, [{ Rate: 30, HSNCode: '998311' }], about(7, here));
    enter('Purchase', supplier, [{ Rate: 500 }], here);
    enter('GST Inward', supplier, [{ Rate: 40 }], about(5, here));
    enter('GST Inward', weaver, [{ Rate: 60 }], about(6, here));
    enter('GST Outward', supplier, [{ Rate: 20 }], about(9, here));
    enter('GST Outward', other, [{ Rate: 25, HSNCode: '998311' }], about(9, here));
  }
  const documents: string[] = [];
  let [charged, issued, due] = [0, 0, 0];
  const taxOf = (items: Data[]) =>
    items
      .map((item) => item.itm_det ?? item)
      .reduce((all, tax) => all + tax.iamt + (tax.camt ?? 0) + (tax.samt ?? 0), 0);
  for (const LocationID of [1, branch]) {
    const file = await make(october, LocationID);
    const [parties, others] = [[...file.b2b, ...(file.b2cl ?? []), ...file.exp], [...file.cdnr]];
    for (const { inv } of parties)
      for (const { inum, itms } of inv) [charged] = [charged + taxOf(itms), documents.push(inum)];
    for (const { nt } of others)
      for (const { ntty, nt_num, itms } of nt)
        [charged] = [charged + taxOf(itms) * (ntty === 'D' ? 1 : -1), documents.push(nt_num)];
    for (const { iamt = 0, camt = 0, samt = 0 } of file.b2cs) charged += iamt + camt + samt;
    for (const { docs } of file.doc_issue.doc_det) for (const { net_issue } of docs) issued += net_issue;
    // One document with two rates is worth as much as on paper.
    const exports = { ...october, RegisterType: 'GSTR-1', Status_Sort: 'Export Invoices (6A)' };
    const exported = await report('GSTReports', exports, LocationID);
    expect([exported.length, sum(exported, 'CountedValue')]).toEqual([2, 170.5]);
    const form = await report('GSTForm3B', october, LocationID);
    due += form.reduce((all, row) => all + (row.IntegratedTaxOrg ?? 0) + 2 * (row.CentralTaxOrg ?? 0), 0);
  }
  // Of consumers at most the large bills are named; the others are added up.
  expect(new Set(documents).size).toBe(documents.length);
  expect(issued).toBe(20);
  const ledger = (only = '') =>
    Number(
      database
        .prepare(
          `SELECT sum(Credit - Debit) AS owed FROM postings JOIN vouchers USING (VouID)
           WHERE postings.AccountID IN (4, 5, 6) AND postings.CompanyID = 2 AND postings.VouDate = '2026-10-15' ${only}`,
        )
        .get()!.owed,
    );
  expect(charged).toBeCloseTo(ledger("AND GSTTrade IN ('Sale', 'Sale Return', 'Debit Note')"), 2);
  expect(due).toBeCloseTo(ledger(), 2);
});

test('a number that no voucher has any more is cancelled in one return', async () => {
  const september = { FromDate: '2026-09-01T00:00:00', ToDate: '2026-09-30T00:00:00' };
  const sold = (LocationID: number) => {
    const { BillingID } = bill('Sale', other, [{ Rate: 100 }], { LocationID }, '2026-09-15');
    return Number(database.prepare('SELECT VouID FROM items WHERE BillingID = ?').get(BillingID)!.VouID);
  };
  const first = numbers + 1;
  // The shop and the branch count in one series. One bill of each is deleted, and nobody ever used the next number.
  const bills = [1, branch, 1, branch, 1, branch].map(sold);
  remove(database, bills[2]);
  remove(database, bills[3]);
  numbers++;
  [1, branch].map(sold);
  const told = await Promise.all([1, branch].map((place) => make(september, place)));
  expect(told.map((file) => file.doc_issue.doc_det[0].docs)).toMatchObject([
    [{ from: `${first}`, to: `${first + 7}`, totnum: 4, cancel: 1, net_issue: 3 }],
    [{ from: `${first + 1}`, to: `${first + 8}`, totnum: 5, cancel: 2, net_issue: 3 }],
  ]);
});

test('the last invoice of a month that was deleted is cancelled in the return of that month', async () => {
  const sold = (VouDate: string) => {
    const { BillingID } = bill('Sale', other, [{ Rate: 100 }], {}, VouDate);
    return Number(database.prepare('SELECT VouID FROM items WHERE BillingID = ?').get(BillingID)!.VouID);
  };
  const first = numbers + 1;
  const told = async (month: string) =>
    (await make({ FromDate: `2026-${month}-01T00:00:00`, ToDate: `2026-${month}-30T00:00:00` })).doc_issue?.doc_det[0]
      .docs;
  sold('2026-04-29');
  remove(database, sold('2026-04-30'));
  // The next invoice may get its number.
  expect(await told('04')).toMatchObject([{ from: `${first}`, to: `${first}`, totnum: 1, cancel: 0 }]);
  sold('2026-06-01');
  expect(await told('04')).toMatchObject([
    { from: `${first}`, to: `${first + 1}`, totnum: 2, cancel: 1, net_issue: 1 },
  ]);
  expect(await told('06')).toMatchObject([{ from: `${first + 2}`, to: `${first + 2}`, totnum: 1, cancel: 0 }]);
});

test('invoices for goods and for services that count together leave no gap in each other', async () => {
  const may = { FromDate: '2026-05-01T00:00:00', ToDate: '2026-05-31T00:00:00' };
  const first = numbers + 1;
  for (const kind of ['Sale', 'GST Outward', 'Sale'] as const)
    bill(kind, other, [{ Rate: 100 }], kind === 'GST Outward' ? { TDTO: { GSTStatType: 8 } } : {}, '2026-05-10');
  expect((await make(may)).doc_issue.doc_det).toMatchObject([
    { doc_num: 1, docs: [{ from: `${first}`, to: `${first + 2}`, totnum: 3, cancel: 0 }] },
  ]);
});

test('a place that counts from a number of its own leaves no gap behind those of the others', async () => {
  const first = numbers + 1;
  const { VoucherTypeID } = store.list('VoucherType').find((series) => series.Kind === 'Sale')!;
  const pair = locationCompanyOf(store, { CompanyID: 2, LocationID: 1 });
  const own = { VoucherTypeLocationID: seriesAtID(VoucherTypeID, pair), VoucherTypeID, LocationCompanyID: pair };
  store.put('VoucherTypeLocation', { ...own, StartingNo: first + 1000 });
  const { LocationID } = store.put('Location', { LocationName: 'Dindigul' });
  const sold = (at: number) => bill('Sale', other, [{ Rate: 100 }], { LocationID: at }, '2026-07-20');
  sold(LocationID);
  numbers += 999;
  sold(1);
  numbers++;
  sold(1);
  const july = { FromDate: '2026-07-01T00:00:00', ToDate: '2026-07-31T00:00:00' };
  expect((await make(july)).doc_issue.doc_det[0].docs).toMatchObject([
    { from: `${first}`, to: `${first}`, totnum: 1, cancel: 0 },
    { from: `${first + 1000}`, to: `${first + 1002}`, totnum: 3, cancel: 1 },
  ]);
  store.remove('VoucherTypeLocation', own.VoucherTypeLocationID);
  database.exec("DELETE FROM vouchers WHERE VouDate = '2026-07-20'");
  numbers = first;
});

test('goods whose value is gone, but not their tax, stay in the list of codes', async () => {
  const august = { FromDate: '2026-08-01T00:00:00', ToDate: '2026-08-31T00:00:00' };
  const row = { Rate: 100, HSNCode: '99831100' };
  const { BillingID } = bill('Sale', other, [row], {}, '2026-08-10');
  bill('Sale Return', other, [{ ...row, GSTRate: 18, RefBillingID: BillingID }], {}, '2026-08-11');
  database.exec(`UPDATE items SET data = json_set(data, '$.IGSTAmount', 17) WHERE BillingID = ${BillingID}`);
  const { hsn } = await make(august);
  expect(hsn.hsn_b2b).toMatchObject([{ hsn_sc: '99831100', txval: 0, iamt: -1 }]);
});

test.each([
  ['a dealer has brought all back', '2026-01-31', dealer, 18, true, [[18, 0, 0]], []],
  ['a consumer has brought all back', '2026-02-28', consumer, 18, true, [], [[18, 0, 0]]],
  [
    'consumers alone bought, and some of it bears no tax',
    '2026-03-31',
    neighbour,
    0,
    false,
    [[0, 0, 0]],
    [[0, 1, 500]],
  ],
  ['consumers alone bought, all with tax', '2025-05-31', neighbour, 5, false, [], [[5, 1, 500]]],
])(
  'a list of codes that the portal wants is never empty: %s',
  async (_, last, buyer, GSTRate, isBack, registered, others) => {
    const row = { Rate: 500, GSTRate };
    const { BillingID } = bill('Sale', buyer, [row], {}, last);
    if (isBack) bill('Sale Return', buyer, [{ ...row, RefBillingID: BillingID }], {}, last);
    const { hsn } = await make({ FromDate: `${last.slice(0, 8)}01T00:00:00`, ToDate: `${last}T00:00:00` });
    const told = (rows: Data[]) => rows.map(({ rt, qty, txval }) => [rt, qty, txval]);
    expect([hsn.hsn_b2b, hsn.hsn_b2c].map(told)).toEqual([registered, others]);
    expect([...hsn.hsn_b2b, ...hsn.hsn_b2c].every(({ num, hsn_sc }) => num === 1 && hsn_sc === '85395200')).toBe(true);
  },
);

test('the list of codes knows units by their alias, their name and what they weigh', async () => {
  const units = { GM: '', Kilo: '', Strip: 'pac', Jar: '' };
  const goods = Object.entries(units).map(([ComboName, AliasName], at) => {
    const { ComboID: UnitID } = store.put('UnitName', { ComboName, AliasName });
    const { ProductID } = store.put('Product', { ProductName: ComboName, UnitID });
    return { ProductID, HSNCode: `711${at}`, Rate: 100 };
  });
  bill('Sale', neighbour, goods, {}, '2025-07-31');
  const { hsn } = await make({ FromDate: '2025-07-01T00:00:00', ToDate: '2025-07-31T00:00:00' });
  expect(hsn.hsn_b2c.map(({ uqc }: Data) => uqc)).toEqual(['GMS', 'KGS', 'PAC', 'OTH']);
});

test('companies file one by one, on the screen and in the file', async () => {
  const two = { ...month, CompanyIDs: '1,2' };
  const replies = [
    await call('report', { ...session, ScreenID: idOf('GSTForm3B'), RptDTO: two }),
    await call('report', { ...session, ScreenID: idOf('GSTReports'), RptDTO: two }),
    await make(two),
  ];
  for (const { Message } of replies) expect(Message).toMatch('Each company files its own return');
  expect(await report('GSTForm3B', { CompanyIDs: '1' })).not.toEqual([]);
});

test('one code at two rates is two rows, and behind each stand its own goods', async () => {
  const { ProductID } = store.put('Product', { ProductName: 'Heater', UnitID: store.get('Product', 1)!.UnitID });
  const five = { GSTRate: 5 };
  bill('Sale', neighbour, [{ Rate: 100 }, { Rate: 70, ...five }, { Rate: 40, ...five, ProductID }], {}, '2025-09-10');
  bill('Sale', neighbour, [{ Rate: 30, ...five }], {}, '2025-09-10');
  const september = { FromDate: '2025-09-01T00:00:00', ToDate: '2025-09-30T00:00:00' };
  const asked = { ...september, RegisterType: 'GSTR-1', Status_Sort: 'HSN Code Summary' };
  const codes = await report('GSTReports', asked);
  expect(codes.map((row) => [row.GSTRate, row.TaxableAmount])).toEqual([
    [5, 140],
    [18, 100],
  ]);
  const behind = codes.map(async (RData) => {
    const { ScreenID, RDTO } = await call('DrillDown', {
      ...session,
      ScreenID: idOf('GSTReports'),
      RptDTO: asked,
      RData,
    });
    expect(ScreenID).toBe(idOf('GSTDetails'));
    const goods = await report('GSTDetails', RDTO);
    return goods.map(({ ProductName, TaxableAmount }) => `${TaxableAmount} ${ProductName}`).sort();
  });
  const { ProductName: lamp } = store.get('Product', 1)!;
  expect(await Promise.all(behind)).toEqual([[`30 ${lamp}`, '40 Heater', `70 ${lamp}`], [`100 ${lamp}`]]);
});

test('the size of the invoice decides where a note stands, and parts one note where it has several', async () => {
  const june = { FromDate: '2026-06-01T00:00:00', ToDate: '2026-06-30T00:00:00' };
  const enter = (kind: KindName, items: Data[], more: Data = {}) => bill(kind, consumer, items, more, '2026-06-10');
  const [large, small] = [200_000, 1000].map((Rate) => enter('Sale', [{ Rate, Qty: 2 }]));
  const largeNumber = String(numbers - 1);
  enter('Sale Return', [
    { Rate: 200_000, RefBillingID: large.BillingID },
    { Rate: 1000, RefBillingID: small.BillingID },
  ]);
  const service = [{ Rate: 50, HSNCode: '998311' }];
  const told = { TDTO: { GSTStatType: 7, DocNo: largeNumber } };
  enter('GST Inward', service, told);
  const { cdnur, b2cs } = await make(june);
  expect(cdnur).toMatchObject([
    { typ: 'B2CL', ntty: 'C', val: 236_000, pos: '32', itms: [{ itm_det: { txval: 200_000, iamt: 36_000 } }] },
    { typ: 'B2CL', ntty: 'C', val: 59, pos: '32', itms: [{ itm_det: { txval: 50, iamt: 9 } }] },
  ]);
  expect(b2cs).toMatchObject([{ pos: '32', txval: 1000, iamt: 180 }]);
  // The screen tells each part once.
  const summary = await report('GSTReports', { ...june, RegisterType: 'GSTR-1', Status_Sort: 'GST Summary' });
  const values = summary.map(({ Description, InvoiceValue }) => [Description, InvoiceValue]);
  expect(values).toContainEqual(['Credit/Debit Notes (9B) (Un-Registered)', -236_059]);
  expect(values).toContainEqual(['B2C (Small) Invoices (7)', 1180]);
});

test('suppliers without a GST number stand apart in the return of purchases, those abroad too', async () => {
  const july = { FromDate: '2026-07-01T00:00:00', ToDate: '2026-07-31T00:00:00', RegisterType: 'GSTR-2' };
  for (const seller of [supplier, weaver, foreigner]) bill('Purchase', seller, [{ Rate: 100 }], {}, '2026-07-10');
  const sellers = async (Status_Sort: string) =>
    (await report('GSTReports', { ...july, Status_Sort })).map((row) => [row.AccountName, row.SupplyType]);
  expect(await sellers('B2B Invoices (3,4A)')).toEqual([['Supplier', undefined]]);
  expect(await sellers('B2B Invoices (Unregistered) (4B)')).toEqual([
    ['Weaver', 'Intra State'],
    ['Foreigner', 'Inter State'],
  ]);
});

test('what goes back to a supplier names his invoice as he does', async () => {
  const july = { FromDate: '2026-07-01T00:00:00', ToDate: '2026-07-31T00:00:00', RegisterType: 'GSTR-2' };
  const theirs = { TDTO: { DocNo: 'A/77' }, BMDTO: { InvoiceDate: '2026-07-09T00:00:00' } };
  const { BillingID } = bill('Purchase', supplier, [{ Rate: 100, Qty: 2 }], theirs, '2026-07-11');
  bill('Purchase Return', supplier, [{ Rate: 100, RefBillingID: BillingID }], {}, '2026-07-12');
  const Status_Sort = 'Credit/Debit Notes (6C)';
  expect(await report('GSTReports', { ...july, Status_Sort })).toMatchObject([
    { InvoiceNo: 'A/77', InvoiceDate: '2026-07-09T00:00:00', TaxableAmount: -100 },
  ]);
});

test('a paper of the counter is an invoice for what it sells, and a credit note for what it takes back', async () => {
  const july = { FromDate: '2026-07-01T00:00:00', ToDate: '2026-07-31T00:00:00' };
  const enter = (account: number, items: Data[]) => bill('Counter Sale', account, items, {}, '2026-07-15').BillingID;
  const back = (Rate: number, RefBillingID: number): Data => ({ Rate, Qty: -1, IsReturn: true, RefBillingID });
  const trader = party('Trader', 'Karnataka', { GSTNo: '29AABCR1718E1ZL' });
  const toTrader = enter(trader, [{ Rate: 100, Qty: 3 }]);
  const large = enter(consumer, [{ Rate: 50_000, Qty: 3 }]);
  const small = enter(consumer, [{ Rate: 200 }]);
  // He has moved since, and has another number.
  const Detail = { GSTNo: '33AAUFA5530B1ZS' };
  store.put('Account', { ...store.get('Account', trader)!, Detail, Addresses: [{ State: 'Tamil Nadu' }] });
  const sold = { SoldKind: 'Regular', SoldState: '29', TaxedAs: 'IGST' };
  enter(trader, [{ Rate: 250 }, { ...back(100, toTrader), ...sold }]);
  const exchange = numbers;
  enter(trader, [{ ...back(100, toTrader), ...sold }]);
  enter(consumer, [{ Rate: 300 }, back(50_000, large), back(200, small)]);

  const file = await make(july);
  const inState = file.b2b.find(({ ctin }: Data) => ctin === Detail.GSTNo);
  expect(inState.inv).toMatchObject([{ inum: String(exchange), val: 295, itms: [{ itm_det: { txval: 250 } }] }]);
  const note = { ntty: 'C', val: 118, pos: '29', itms: [{ itm_det: { txval: 100, iamt: 18, camt: 0 } }] };
  expect(file.cdnr).toMatchObject([
    {
      ctin: '29AABCR1718E1ZL',
      nt: [
        { ...note, nt_num: String(exchange) },
        { ...note, nt_num: String(exchange + 1) },
      ],
    },
  ]);
  expect(file.cdnur).toMatchObject([{ typ: 'B2CL', nt_num: String(exchange + 2), val: 59_000, pos: '32' }]);
  expect(file.b2cs).toMatchObject([{ pos: '32', txval: 300, iamt: 54 }]);
  const codes = [...file.hsn.hsn_b2b, ...file.hsn.hsn_b2c];
  expect(codes.map(({ qty, txval }: Data) => [qty, txval])).toEqual([
    [2, 350],
    [3, 100_300],
  ]);
  // The screen names the invoice that each note lessens.
  const notes = { ...july, RegisterType: 'GSTR-1', Status_Sort: 'Credit/Debit Notes (9B) (Registered)' };
  expect(await report('GSTReports', notes)).toMatchObject(
    [1, 2].map(() => ({ InvoiceNo: String(exchange - 3), Amount: -118 })),
  );
});

test('goods that were sold without a code are told under the one that they got since', async () => {
  const lamp = store.put('Product', { ProductName: 'Old Lamp' });
  const sold = ['', '94'].map((HSNCode) => ({ ProductID: lamp.ProductID, Rate: 50, HSNCode }));
  bill('Sale', neighbour, sold, {}, '2026-06-10');
  bill('Sale', neighbour, [{ Rate: 10, HSNCode: '' }], {}, '2026-06-10');
  const june = { FromDate: '2026-06-01T00:00:00', ToDate: '2026-06-30T00:00:00' };
  expect((await make(june)).Message).toMatch(new RegExp(`^HSN code is missing or .* ${numbers - 1}$`));
  store.put('Product', { ...lamp, HSNCode: '94054090' });
  const { hsn_b2c } = (await make(june)).hsn;
  expect(hsn_b2c).toContainEqual(expect.objectContaining({ hsn_sc: '94054090', txval: 100 }));
  const lines = await report('SalesRegister', { ...june, RegisterType: 'Detailed Register' });
  const lamps = lines.filter(({ ProductName }) => ProductName === 'Old Lamp');
  expect(lamps.map(({ HSNCode }) => HSNCode)).toEqual(['94054090', '94054090']);
});
