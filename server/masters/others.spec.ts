import { afterAll, expect, test } from 'vitest';
import { VVDTO } from '../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { defaultLedgers, ledgerPurposes } from '../settings.ts';
import { startTestServer } from '../test-server.ts';
import { today } from '../time.ts';

// What happens to others when a master is deleted, merged, renamed or set inactive: bills that are written afterwards
// have to be right.
const { book, ask, stop } = await startTestServer();
afterAll(stop);
const { database, store } = book;

const reasonOf = (reply: any): string => (typeof reply === 'string' ? reply : (reply.Message ?? ''));
const ledger = async (AccountName: string, GroupID = 16): Promise<number> => {
  const AMDTO = { AccountName, PrintName: AccountName, GroupID };
  return (await ask('SaveAccountMaster', { AMDTO, ADDTO: {}, SaveAll: true })).AMDTO.AccountID;
};
const removeLedger = async (AccountID: number) => reasonOf(await ask('DeleteAccount', { AMDTO: { AccountID } }));
const mergeLedgers = async (MergeFromID: number, MergeToID: number) =>
  reasonOf(await ask('MergeEntries', { MergeFromID, MergeToID, ComboType: 'AccountName' }));

/** Sells one piece of an article for a rate, as a screen does. Answers the id of the invoice. */
async function sell(ProductID: number, Rate: number): Promise<number> {
  const VT = store.find('VoucherType', 'GST Invoice')!;
  const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: `${today()}T06:00:00.000Z`, VouID: 0, AccountID: 104 };
  let state: Data = await ask('GetMaximumVouNo', { VVDTO: { ...VVDTO(), VT, TDTO } });
  state.AMDto = { AccountID: 104 };
  ({ VVDTO: state } = await ask('LoadVoucherAccountComboValues', { VVDTO: state, BDJSON: '[]' }));
  const row = { SNo: 1, ProductID };
  const { BDDTO } = await ask('FillVoucherProductDetails', { BDJSON: JSON.stringify([row]), VVDTO: state });
  const typed = { ...row, ...BDDTO, Qty: 1, Rate };
  const BDJSON = JSON.stringify([typed]);
  const reply = await ask('CalculateAllValues', { BDJSON, VVDTO: state, StartsFromSpecificColum: 1 });
  const sold = { ...typed, ...reply.BDDTO };
  state.TDTO.Amount = Math.round(sold.NetAmount);
  const saved = await ask('SaveVoucher', { VVDTO: state, BDList: [sold] });
  expect(saved.Message).toBe('');
  return saved.Transaction.VouID;
}
const posted = (VouID: number, AccountID: number) =>
  database
    .prepare('SELECT round(sum(Debit - Credit), 2) AS sum FROM postings WHERE VouID = ? AND AccountID = ?')
    .get(VouID, AccountID)!.sum;

test('a default ledger stays, whatever it is for, and a merged one hands its work over', async () => {
  for (const purpose of ledgerPurposes) {
    const AccountID = await ledger(`Own ${purpose}`);
    const shown = await ask('FillCompanySetup', {});
    expect(await ask('SaveCompanySetup', { CSDTO: { ...shown, [`${purpose}AccountID`]: AccountID } })).toBe('');
    expect(await removeLedger(AccountID)).toBe(`"Own ${purpose}" is in use and cannot be deleted.`);
  }
  const [old, next] = [defaultLedgers(store).RoundOff, await ledger('Paise')];
  expect(await mergeLedgers(old, next)).toBe('');
  expect(defaultLedgers(store).RoundOff).toBe(next);
  // Nobody gets the number of the one that went.
  expect(await ledger('Tea And Coffee')).toBeGreaterThan(next);
  expect(posted(await sell(1, 10.4), next)).not.toBe(0);
});

test.each<[where: string, name: (AccountID: number) => void]>([
  [
    'the charge of a contract',
    (CashBankAccountID) => store.put('ContractRecurrence', { Remarks: '', CashBankAccountID }),
  ],
  [
    'the tax code of a customer',
    (TaxcodeID) => store.put('Account', { ...store.get('Account', 105), Detail: { TaxcodeID } }),
  ],
  [
    'the tax code of a series',
    (DefaultTaxCodeID) => store.put('VoucherTypeLocation', { VoucherTypeLocationID: 990_001, DefaultTaxCodeID }),
  ],
  ['the ledgers of a setting', (id) => store.put('Setting', { ...store.get('Setting', 1), GoldStockAccountID: id })],
])('%s keeps its ledger in the book', async (where, name) => {
  const AccountID = await ledger(`For ${where}`);
  name(AccountID);
  expect(await removeLedger(AccountID)).toBe(`"For ${where}" is in use and cannot be deleted.`);
});
