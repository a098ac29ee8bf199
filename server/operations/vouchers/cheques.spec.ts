import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { dayText, today } from '../../basics/time.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, database, goTo, one, store, type, stop } = await startClerk();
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
