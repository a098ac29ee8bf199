import { afterAll, expect, onTestFinished, test } from 'vitest';
import { GSTStatTypes } from '../../../src/app/core/constants/vocabulary.ts';
import type { KindName } from '../../../src/app/core/constants/voucher-kinds.ts';
import { underLut } from '../../../src/app/core/gst-taxes.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { dayText, later, today } from '../../basics/time.ts';
import { accountGroups } from '../../masters/business/groups.ts';
import { startLedgerHouse } from '../../testing/ledger-house.ts';

const { account, balance, database, defaults, expense, pending, registered, save, stop, store } =
  await startLedgerHouse();
afterAll(stop);
store.put('LocationCompany', { ...store.get('LocationCompany', 9), State: 'Tamil Nadu' });

const [customers, vendors] = [accountGroups.customers, accountGroups.vendors];
const party = (group: number) => account(group, { IsBillwiseOn: false, ...registered });
const taxed = { SNo: 1, TaxableAmount: 1000, Tax1Amount: 90, Tax2Amount: 90 };
const days = { FromDate: `${today().slice(0, 8)}01T00:00:00`, ToDate: `${today()}T00:00:00` };

/** What form 3B says of the taxes, by its rows, as far as they are in use. */
async function form(): Promise<Data> {
  const rows = await pending('GSTForm3B', days);
  return Object.fromEntries(
    rows.map(({ Description, TaxableAmount, IGST, CGST, SGST }) => [
      /^\([a-z]\)( \(\d\))?/i.exec(Description)?.[0] ?? Description,
      [TaxableAmount, IGST, CGST, SGST],
    ]),
  );
}
/** What something has changed in it. */
async function changes(work: () => Promise<unknown>): Promise<Data> {
  const before = await form();
  await work();
  const changed = Object.entries<number[]>(await form()).map(([name, sums]): [string, number[]] => [
    name,
    sums.map((sum, index) => sum - (before[name]?.[index] ?? 0)),
  ]);
  return Object.fromEntries(changed.filter(([, sums]) => sums.some(Boolean)));
}

test.each<[what: string, name: KindName, group: number, type: number, owed: number, form: Data]>([
  ['a debit note to a customer', 'GST Outward', customers, 9, 1180, { '(a)': [1000, 0, 90, 90] }],
  ['a debit note to a supplier', 'GST Outward', vendors, 9, 1180, { '(A) (5)': [-1000, 0, -90, -90] }],
  ['a credit note to a customer', 'GST Inward', customers, 7, -1180, { '(a)': [-1000, 0, -90, -90] }],
])('%s stands on the side of its party', async (_, name, group, GSTStatType, owed, told) => {
  const AccountID = party(group);
  const header = { AccountID, ContraID: expense, GSTStatType, DocNo: 'N-1' };
  let id = 0;
  const note = async (Remarks: string) => (id = await save(name, { ...header, Remarks }, { BDList: [taxed] }, id));
  expect(await changes(() => note(''))).toEqual(told);
  expect(balance(AccountID)).toBe(owed);
  // It was filed there, whatever he has become since.
  store.put('Account', { ...store.get('Account', AccountID), GroupID: customers + vendors - group });
  expect(await changes(() => note('Corrected'))).toEqual({});
});

test('a credit note of a supplier is entered where it lessens what he is owed', async () => {
  const header = { AccountID: party(vendors), ContraID: expense, GSTStatType: GSTStatTypes.CreditNote, DocNo: 'N-2' };
  await expect(save('GST Inward', header, { BDList: [taxed] })).rejects.toThrow(
    'Enter it under "GST Outward", as "Debit Note".',
  );
});

test('a debit note to a customer has its place in the return of the sales', async () => {
  const AccountID = party(customers);
  const header = { AccountID, ContraID: expense, GSTStatType: GSTStatTypes.DebitNote, DocNo: 'INV-7' };
  const rows = { BDList: [{ ...taxed, HSNCode: '998314' }], VVDTO: { BMDDTO: { DCDate: '2026-03-05' } } };
  const id = await save('GST Outward', header, rows);
  const asked = { ...days, RegisterType: 'GSTR-1', Status_Sort: 'Credit/Debit Notes (9B) (Registered)' };
  const notes = await pending('GSTReports', asked);
  const charged = { NoteType: 'D', TaxableAmount: 1000, Amount: 1180 };
  const invoice = { InvoiceNo: 'INV-7', InvoiceDate: expect.stringContaining('2026-03-05') };
  expect(notes.find(({ VouID }) => VouID === id)).toMatchObject({ ...charged, ...invoice });
  const codes = await pending('GSTReports', { ...asked, Status_Sort: 'HSN Code Summary' });
  expect(codes.find(({ HSNCode }) => HSNCode === '998314')).toMatchObject({ TaxableAmount: 1000, NetAmount: 1180 });
});

test.each<[what: string, type: number, row: Data, paid: number, taxes: number[], form: Data]>([
  [
    'the monthly payment',
    GSTStatTypes.MonthlyGSTPayment,
    { Tax1Amount: 50, Tax2Amount: 50, IGSTAmount: 30 },
    130,
    [50, 50, 30],
    {},
  ],
  [
    'more credit',
    GSTStatTypes.IncreaseOfITC,
    { Tax1Amount: 7, Tax2Amount: 7, IGSTAmount: 5 },
    19,
    [7, 7, 5],
    { '(A) (5)': [0, 5, 7, 7] },
  ],
  [
    'credit of one tax that is set off against another',
    GSTStatTypes.GSTAccountAdjustment,
    { Tax1Amount: 60, Tax2Amount: 40, IGSTAmount: -100 },
    0,
    [60, 40, -100],
    {},
  ],
  // Customs take the tax, and the goods stand in the bill of their supplier.
  [
    'the tax on an import',
    GSTStatTypes.IGSTPaymentForImport,
    { TaxableAmount: 1000, Tax1Amount: 90, Tax2Amount: 90 },
    180,
    [0, 0, 180],
    { '(A) (1)': [1000, 180, 0, 0] },
  ],
])('%s needs no expense and no value', async (_, GSTStatType, row, paid, taxes, told) => {
  const ledgers = [defaults.CGST, defaults.SGST, defaults.IGST, defaults.Cash];
  const before = ledgers.map(balance);
  const faults = () => pending('GSTReports', { ...days, RegisterType: 'Mismatch / Exceptions' });
  const known = await faults();
  const pay = () =>
    save('GST Inward', { AccountID: defaults.Cash, GSTStatType, DocNo: 'CH-1' }, { BDList: [{ SNo: 1, ...row }] });
  expect(await changes(pay)).toEqual(told);
  expect(ledgers.map((ledger, index) => balance(ledger) - before[index])).toEqual([...taxes, 0 - paid]);
  expect(await faults()).toEqual(known);
});

const zone = { GSTNo: '33AABFS4821K1ZA', RegistrationType: 'SEZ' };
test.each<[what: string, name: KindName, type: number, Detail: Data, form: Data]>([
  ['a credit note to an SEZ next door', 'GST Inward', GSTStatTypes.CreditNote, zone, { '(b)': [-1000, -180, 0, 0] }],
  [
    'a bill for a service to one under an undertaking',
    'GST Outward',
    GSTStatTypes.GSTOutward_Service,
    { ...zone, Taxation: underLut },
    { '(b)': [1000, 0, 0, 0] },
  ],
])('%s is taxed as an invoice for goods', async (_, name, GSTStatType, Detail, told) => {
  const AccountID = account(customers, { IsBillwiseOn: false, Detail });
  const header = { AccountID, ContraID: expense, GSTStatType, DocNo: 'N-3' };
  expect(await changes(() => save(name, header, { BDList: [taxed] }))).toEqual(told);
});

test('a supplier under the composition scheme charges no tax, and his bill says so at once', async () => {
  const Detail = { GSTNo: '33AABFS4821K1ZA', RegistrationType: 'Composition' };
  const header = { AccountID: account(vendors, { Detail }), ContraID: expense, GSTStatType: 5, DocNo: 'N-4' };
  await expect(save('GST Inward', header, { BDList: [taxed] })).rejects.toThrow('may not charge tax');
  const told = { 'From a supplier under composition scheme, exempt and nil rated': [1180, 0, 0, 0] };
  const whole = { BDList: [{ SNo: 1, TaxableAmount: 1180 }] };
  expect(await changes(() => save('GST Inward', header, whole))).toEqual(told);
});

test('a journal across a border bears IGST, whatever its screen showed when it was typed', async () => {
  const AccountID = account(customers, { IsBillwiseOn: false, Detail: { GSTNo: '29AABCR1718E1ZL' } });
  const header = { AccountID, ContraID: expense, GSTStatType: GSTStatTypes.GSTOutward_Service };
  expect(await changes(() => save('GST Outward', header, { BDList: [taxed] }))).toEqual({ '(a)': [1000, 180, 0, 0] });
});

test('a remark on a note leaves the rate of its tax as it was, though its class has another one now', async () => {
  const rate = store.list('GSTRate').find(({ IGSTRate }) => IGSTRate === 18)!;
  const rows = [{ ...taxed, GSTClassID: rate.GSTClassID }];
  const header = { AccountID: party(customers), ContraID: expense, GSTStatType: GSTStatTypes.DebitNote, DocNo: 'N-9' };
  const id = await save('GST Outward', header, { BDList: rows });
  const stored = () => JSON.parse(String(database.prepare('SELECT data FROM items WHERE VouID = ?').get(id)!.data));
  const before = stored();
  store.put('GSTRate', { ...rate, IGSTRate: 40, Tax1Rate: 20, Tax2Rate: 20 });
  onTestFinished(() => void store.put('GSTRate', rate));
  await save('GST Outward', { ...header, Remarks: 'Checked' }, { BDList: [before] }, id);
  expect(stored()).toEqual(before);
});

test.each<[name: KindName, group: number, type: number]>([
  ['GST Outward', customers, GSTStatTypes.GSTOutward_Service],
  ['GST Inward', vendors, GSTStatTypes.GSTInward_Purchase],
])('before the business came under GST, a journal bears no tax: %s', async (name, group, GSTStatType) => {
  const header = { AccountID: party(group), ContraID: expense, GSTStatType };
  const bill = (DocNo: string, row: Data, id = 0) => save(name, { ...header, DocNo }, { BDList: [row] }, id);
  const old = await bill('N-10', taxed);
  const setting = store.get('Setting', 1)!;
  store.put('Setting', { ...setting, Company: { ...setting.Company, GSTStartDate: dayText(later(today(), 1)) } });
  onTestFinished(() => void store.put('Setting', setting));
  await expect(bill('N-11', taxed)).rejects.toThrow('The business was not under GST on this day');
  await bill('N-11', { SNo: 1, TaxableAmount: 1180 });
  // What bears tax already can still be corrected.
  await bill('N-10', { ...taxed, TaxableAmount: 1001 }, old);
});
