import type { Data } from '../../../src/app/kit/data.ts';
import { divide, roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { sum } from '../record/sums-of-rows.ts';
import { letOffLess } from './discounts-in-vouchers.ts';
import { discountsFor, letOffOf } from './let-off.ts';
import { dropSecondLetOff } from './returned-cheques.ts';
import { cameBack, worthOfBill } from './returns-and-exchanges.ts';

/*
 * Bills, and the money that paid them, change or go after their party was let off something. Then receipts and returns say anew how
 * much of that discount is theirs.
 */

/**
 * A bill goes, or comes to less: what its party was let off for the goods is no money that it has paid. `left` is the part of the bill
 * that stays. Its receipts say so from now on, and their logs tell why. Notes are papers of their own, and stay on the account.
 */
export function lessenLetOff(context: Context, { VouID, AccountID, VoucherType, FullNo }: Data, left: number): void {
  const { database } = context;
  const given = left < 1 ? discountsFor(database, VouID, AccountID).filter(({ isNote }) => !isNote) : [];
  if (!given.length) return;
  // What came back has taken its part along already. Goods that were added later were let off nothing.
  const back = sum(cameBack(database, VouID), 'worth');
  const before = worthOfBill(database, VouID);
  const kept = before * left;
  const goneOf = ({ worth }: Data) => Math.min(1, Math.max(0, 1 - (kept - back) / ((worth || before) - back || 1)));
  for (const { AccountID: ledger, Amount } of letOffOf(database, VouID, AccountID)) {
    const own = given.filter((row) => row.AccountID === ledger);
    const standing = Math.min(Amount, sum(own, 'Amount'));
    const shares = divide(
      standing,
      own.map(({ Amount }) => Amount),
    );
    own.forEach((row, index) => {
      const { VouID: money } = row;
      const part = roundTo(shares[index] * goneOf(row), 2);
      if (!part) return;
      const discount = { bill: VouID, party: AccountID, ledger, part, worth: kept };
      letOffLess(context, money, discount, `with ${VoucherType} ${FullNo}`);
    });
  }
}

/** A voucher is about to go, and with it the discounts that hold no more without it. */
export function dropLetOff(context: Context, voucher: Data): void {
  lessenLetOff(context, voucher, 0);
  dropSecondLetOff(context, voucher);
}
