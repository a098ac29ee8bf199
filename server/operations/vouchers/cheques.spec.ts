import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { dayText, today } from '../../basics/time.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, database, goTo, one, save, store, type, stop } = await startClerk();
afterAll(stop);

const [bank, here, branch] = [9, 1, 2];
const settings = store.get('Setting', 1)!;
const set = (more: Data) => store.put('Setting', { ...settings, ...more });

/** What a party owes and where that stands, by place, and what was rounded off or let off, by its ledger. */
const standing = (party: number, ...others: readonly number[]) =>
  database
    .prepare(
      `SELECT LocationID, postings.AccountID, round(sum(Debit - Credit), 2) AS total
       FROM postings JOIN vouchers USING (VouID) WHERE postings.AccountID IN (SELECT value FROM json_each(?))
       GROUP BY 1, 2 HAVING total ORDER BY 1, 2`,
    )
    .all(JSON.stringify([party, bank, ...others]));

test.each([
  ['rounded off', 1000.4, { EnableRoundOffInReceiptPayment: true }],
  ['let off', 1036, {}],
])('a cheque of the branch comes back there, with what was %s, wherever and whenever', async (_, owed, rules) => {
  set({ Company: { ...settings.Company, ...rules } });
  const party = store.put('Account', { AccountName: `Owes ${owed}`, GroupID: 22, IsBillwiseOn: true }).AccountID;
  const others = [settings.Ledgers.DiscountAccountID, settings.Ledgers.RoundOffAccountID];
  goTo(branch);
  const LedgerList = [
    { SNo: 1, AccountID: party, Debit: owed, Credit: 0 },
    { SNo: 2, AccountID: 1, Debit: 0, Credit: owed },
  ];
  const journal = await ask('SaveVoucher', { ...(await type('Journal', 0, {})), LedgerList });
  const before = standing(party, ...others);
  const header = { ContraID: bank, Amount: 1000, ChequeNo: '118119' };
  const RefVouID = journal.Transaction.VouID;
  const ListOfOutstandingsDTO = [
    { RefType: 'AR', RefVouID, Amount: -1000, Discount: Math.round((owed - 1000) * 100) / 100 },
  ];
  const cheque = await ask('SaveVoucher', { ...(await type('PDC Receipt', party, { header })), ListOfOutstandingsDTO });
  expect(cheque.Message).toBe('');

  goTo(here);
  const passed = { ListOfVouIDs: [cheque.Transaction.VouID], VouDate: dayText(today()) };
  expect((await ask('PassPostDatedCheques', passed)).Message).toBe('');
  expect(standing(party).filter(({ AccountID }) => AccountID === party)).toEqual([]);

  const other = store.put('Account', { AccountName: `Discounts beside ${owed}`, GroupID: 16 }).AccountID;
  set({ Ledgers: { ...settings.Ledgers, DiscountAccountID: other, RoundOffAccountID: other } });
  const VouID = one('SELECT max(VouID) FROM vouchers');
  expect((await ask('ReturnCheque', { VouID, VouDate: dayText(today()) })).Message).toBe('');
  expect(standing(party, other, ...others)).toEqual(before);
  set({});
});

test.each([0, 8])(
  'a cheque of %i more is passed for what is left of its bill, the rest stands on account',
  async (Excess) => {
    const name = `Brings some back, ${Excess}`;
    const party = store.put('Account', { AccountName: name, GroupID: 22, IsBillwiseOn: true }).AccountID;
    const sold = await save('GST Invoice', party, { goods: [[1, 4, { Rate: 100, IsRateTyped: true }]] });
    const header = { ContraID: bank, Amount: 472 + Excess, ChequeNo: '118120' };
    const ListOfOutstandingsDTO = [{ RefType: 'AR', RefVouID: sold, Amount: -472 - Excess, Excess }];
    const cheque = await ask('SaveVoucher', {
      ...(await type('PDC Receipt', party, { header })),
      ListOfOutstandingsDTO,
    });
    await save('Sales Return', party, { goods: [[1, 1]] });
    const passed = { ListOfVouIDs: [cheque.Transaction.VouID], VouDate: dayText(today()) };
    expect((await ask('PassPostDatedCheques', passed)).Message).toBe('');
    const open = database.prepare(
      'SELECT RefVouID = ? AS isOfBill, round(sum(Debit - Credit), 2) AS left FROM bills WHERE AccountID = ? GROUP BY 1',
    );
    expect(open.all(sold, party)).toEqual([
      { isOfBill: 0, left: -118 },
      { isOfBill: 1, left: 0 },
    ]);
  },
);
