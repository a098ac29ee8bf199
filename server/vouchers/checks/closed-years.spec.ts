import { afterAll, expect, test, vi } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { accountGroups } from '../../masters/business/groups.ts';
import { ledgers } from '../../masters/business/program-ledgers.ts';
import { startReader } from '../../testing/reader.ts';

/*
 * Somebody closes the year until March 2027, and touches it again in April.
 */
vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-03-31T15:00:00Z') });
const { article, ask, call, one, open, save, signIn, store, stop, type } = await startReader();
afterAll(stop);

const bought = (pieces: number, Rate: number) => ['Purchase', 201, '2027-03-10', pieces, { Rate }] as const;
const [cheap, dear, alike, wood, table] = [
  await article([[...bought(10, 100)]]),
  await article([[...bought(10, 200)], ['GST Invoice', 102, '2027-03-11', 5, { Rate: 300 }]]),
  await article([]),
  await article([]),
  await article([]),
];
const at = (Rate: number, more: Data = {}) => ({ Rate, IsRateTyped: true, ...more });
const on = (day: string) => ({ header: { VouDate: `${day}T06:30:00.000Z` } });
const sold = await save('GST Invoice', 102, { ...on('2027-03-12'), goods: [[cheap, 1, at(300)]] });
const note = await save('Receipt Note', 201, { ...on('2027-03-12'), goods: [[wood, 10]] });
await save('Production', 0, {
  ...on('2027-03-13'),
  goods: [
    [table, 10, { ListName: 'Production List' }],
    [wood, 10, { ListName: 'Consumption List' }],
  ],
});
const insurance = store.put('Account', { AccountName: 'Fire Insurance', GroupID: accountGroups.bank });
await save('Payment', insurance.AccountID, { header: { ContraID: 9, Amount: 50, ...on('2027-03-14').header } });

vi.setSystemTime(new Date('2027-03-31T19:00:00Z'));
const year = { CompanyID: 1, LocationID: 1, YearFrom: '2026-04-01T00:00:00' };
const session = { ...(await signIn('administrator')), Company: year };
const yearEnd = async (counted = 0) => {
  const { Message, AMDTO, TradingAccountCombo } = await call('LoadYearEndComboValues', session);
  expect(Message).toBe('');
  const BDJSON = JSON.stringify([{ Amount: TradingAccountCombo[0].Amount - counted }]);
  expect(await call('ProceedYearEnd', { ...session, AMDTO, BDJSON })).toEqual({ Message: '' });
};
await yearEnd(1);

const closed = 'The year until 31-03-2027 is closed, and ';
const anew =
  '.\nThen its year end has to be deleted and done anew: "P.Year" in the menu leads to that year, then "Year End" under Miscellaneous.';
const bill = (day: string, Rate: number) =>
  type('Purchase', 201, {
    ...on(day),
    goods: [[wood, 10, at(Rate, { RefBillingID: one(`SELECT BillingID FROM items WHERE VouID = ${note}`) })]],
  });

/** A voucher whose rows name accounts. */
const listed = async (series: string, party: number, day: string, LedgerList: Data[]) => ({
  ...(await type(series, party, on(day))),
  LedgerList,
});

test.each<[what: string, question: string, operation: string, body: () => Promise<Data>]>([
  [
    'a forgotten invoice',
    `its stock would be worth 200.00 less and its profit would be 400.00 more${anew}`,
    'SaveVoucher',
    () => type('GST Invoice', 102, { ...on('2027-03-25'), goods: [[cheap, 2, at(300)]] }),
  ],
  [
    'an invoice that is moved there',
    `its stock would be worth 100.00 less and its profit would be 200.00 more${anew}`,
    'SaveVoucher',
    async () => {
      const id = await save('GST Invoice', 102, { ...on('2027-04-01'), goods: [[cheap, 1, at(300)]] });
      const opened = await open(id);
      opened.VVDTO.TDTO.VouDate = '2027-03-25T06:30:00.000Z';
      return opened;
    },
  ],
  [
    'money that was received then',
    'its balance sheet would change.',
    'SaveVoucher',
    () => type('Receipt', 102, { header: { ContraID: 9, Amount: 10, ...on('2027-03-25').header } }),
  ],
  [
    'a balance with which the books began, in a year that was never closed',
    'its balance sheet would change.',
    'SaveVoucher',
    () => listed('Opening Balance', 102, '2026-04-01', [{ SNo: 1, AccountID: 102, Amount: 500 }]),
  ],
  [
    'a correction of what the stock is worth',
    `its stock would be worth 70.00 more and its profit would be 70.00 more${anew}`,
    'SaveVoucher',
    () =>
      listed('Journal', 0, '2027-03-25', [
        { SNo: 1, DrCr: 'Dr', AccountID: ledgers.stock, Debit: 70, Credit: 0 },
        { SNo: 2, DrCr: 'Cr', AccountID: 9, Debit: 0, Credit: 70 },
      ]),
  ],
  [
    'an invoice that is deleted',
    `its stock would be worth 100.00 more and its profit would be 200.00 less${anew}`,
    'DeleteVoucher',
    async () => ({ VouID: sold }),
  ],
  [
    'an invoice that is cancelled',
    `its stock would be worth 100.00 more and its profit would be 200.00 less${anew}`,
    'CancelVoucher',
    async () => ({ VouID: sold }),
  ],
  [
    'a bank account that was an expense all the time',
    `its profit would be 50.00 less${anew}`,
    'SaveAccountMaster',
    async () => ({
      AMDTO: { ...insurance, GroupID: accountGroups.otherExpenses, AccountType: 'GENERAL' },
      SaveAll: true,
    }),
  ],
  [
    'an invoice of this year, of which money of the last one has let off a part',
    `its profit would be 5.00 more${anew}`,
    'DeleteVoucher',
    async () => {
      const VouID = await save('GST Invoice', 102, { ...on('2027-04-01'), goods: [[cheap, 1, at(300)]] });
      const { VVDTO } = await type('Receipt', 102, { header: { ContraID: 9, Amount: 95, ...on('2027-03-25').header } });
      const ListOfOutstandingsDTO = [{ RefType: 'AR', LedgerSNo: '1', RefVouID: VouID, Amount: -95, Discount: 5 }];
      const { Message } = await ask('SaveVoucher', { VVDTO, ListOfOutstandingsDTO });
      expect((await ask('SaveVoucher', { VVDTO, ListOfOutstandingsDTO, Agreed: [Message] })).Message).toBe('');
      return { VouID };
    },
  ],
  [
    'a bill of this year for wood that was used then',
    `its stock would be worth 320.00 more and its profit would be 320.00 more${anew}`,
    'SaveVoucher',
    () => bill('2027-04-01', 80),
  ],
])('whoever changes a closed year is asked once: %s', async (_, question, operation, body) => {
  const sent = await body();
  const { Message, AsksFirst } = await ask(operation, sent);
  expect([Message, AsksFirst]).toEqual([`${closed}${question}`, true]);
});

test('nobody is asked about what changes no closed year, and whoever means it is not asked again', async () => {
  const { BDList, VVDTO } = await open(sold);
  VVDTO.TDTO.Remarks = 'By lorry';
  expect((await ask('SaveVoucher', { BDList, VVDTO })).Message).toBe('');
  await save('GST Invoice', 102, { ...on('2027-04-01'), goods: [[cheap, 1, at(300)]] });
  const typed = await bill('2027-04-01', 80);
  const { Message } = await ask('SaveVoucher', typed);
  const { Transaction } = await ask('SaveVoucher', { ...typed, Agreed: [Message] });
  // Once the year end is taken back, the year is open.
  await yearEnd();
  expect(await ask('DeleteVoucher', { VouID: Transaction.VouID })).toMatch('Deleted');
  await yearEnd(1);
});

test('whoever merges products is told what becomes of a closed year', async () => {
  const merge = (MergeFromID: number, MergeToID: number, Agreed: unknown[] = []) =>
    call('MergeEntries', { ...session, MergeFromID, MergeToID, ComboType: 'Product', Agreed });
  // What never moved changes nothing.
  expect(await merge(alike, cheap)).toMatchObject({ Message: '' });
  const { Message, AsksFirst } = await merge(dear, cheap);
  expect([Message, AsksFirst]).toEqual([
    `${closed}its stock would be worth 500.00 more and its profit would be 500.00 more${anew}`,
    true,
  ]);
  expect(store.get('Product', dear)).toBeDefined();
  expect(await merge(dear, cheap, [Message])).toMatchObject({ Message: '' });
  expect(store.get('Product', dear)).toBeUndefined();
});
