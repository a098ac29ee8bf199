/*
 * Changes user 2's commission rate between two steps, 2.5 before agreedRates and 4 before
 * everySeller, and expects bills to hold 2.5 after both. The later step must therefore keep what
 * the earlier one wrote into the vouchers.
 */
import { afterAll, expect, test } from 'vitest';
import { startTestServer } from '../testing/server.ts';
import { agreedRates } from './agreed-rates.ts';
import { everySeller } from './every-seller.ts';
import { Records } from './records.ts';

const { book, stop } = await startTestServer();
afterAll(stop);
const { database, store } = book;

test('bills of older books keep the rates by which reports have told them', () => {
  // DISTINCT leaves one row only when all vouchers asked for agree. A missing path gives null,
  // which String and JSON.parse turn into null again.
  const told = (where: string) =>
    database
      .prepare(
        `SELECT DISTINCT data -> '$.Commissions' AS earned, data ->> '$.InterestRate' AS interest FROM vouchers WHERE ${where}`,
      )
      .all()
      .map(({ earned, interest }) => [JSON.parse(String(earned)), interest]);
  // Bills of this program name their sellers; those of older ones did not.
  database.exec("UPDATE vouchers SET data = json_remove(data, '$.Commissions')");
  const seller = store.get('User', 2)!;
  store.put('User', { ...seller, CommissionRate: 2.5 });
  const party = store.get('Account', 102)!;
  store.put('Account', { ...party, Detail: { ...party.Detail, InterestRate: 18 } });
  agreedRates(new Records(database));
  store.put('User', { ...seller, CommissionRate: 4 });
  everySeller(new Records(database));
  const agreed = [{ SalesPersonUserID: 2, CommissionRate: 2.5, ApplyCommissionPerPC: false }];
  const bills = "VoucherType = 'Sale' AND SalesPersonUserID = 2";
  expect(told(`${bills} AND AccountID = 102`)).toEqual([[agreed, 18]]);
  expect(told(`${bills} AND AccountID = 103`)).toEqual([[agreed, null]]);
  // The step writes commissions only to sales, purchases and their returns, so receipts have none.
  expect(told("VoucherType = 'Receipt' AND AccountID <> 102")).toEqual([[null, null]]);
});
