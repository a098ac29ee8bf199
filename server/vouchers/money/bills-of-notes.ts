import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { sum } from '../record/sums-of-rows.ts';
import type { VoucherBefore } from '../record/voucher.ts';
import { settledBy } from './double-entry.ts';
import { openBills } from './open-bills.ts';

interface Note {
  kind: VoucherKind;
  AccountID: number;
  Amount: number;
}

/**
 * Which bills a note settles. Its screen asks for none, so it takes the oldest goods that are owed for, and goes with them when they come
 * back. `told` is what a stored note settles, or what somebody has said: that stays, as far as the note is still worth it, and so does
 * what stood on account before it was changed.
 */
export function billsOfNote(
  context: Context,
  { kind, AccountID, Amount }: Note,
  told: readonly Data[],
  before?: VoucherBefore,
): Data[] {
  const references: Data[] = [];
  const side = kind.behaviour;
  const take = (reference: Data, most: number): number => {
    const part = Math.max(0, Math.min(most, roundTo(Amount - Math.abs(sum(references, 'Amount')), 2)));
    if (part) references.push({ ...reference, Amount: side * part });
    return part;
  };
  for (const reference of told) take(reference, settledBy(reference));

  let left = told.length ? 0 : Amount;
  if (before?.AccountID === AccountID) left = roundTo(Amount - before.Amount, 2);
  if (left <= 0) return references;
  for (const { RefVouID, FullNo, VoucherType, Pending } of openBills(context, AccountID, before?.VouID)) {
    if (Pending * side >= 0 || (VoucherType !== 'Sale' && VoucherType !== 'Purchase')) continue;
    const known = references.filter((own) => own.RefVouID === RefVouID);
    const open = roundTo(Math.abs(Pending) - Math.abs(sum(known, 'Amount')), 2);
    const own = { RefType: 'AR', LedgerSNo: '1', AccountID, RefID: RefVouID, RefVouID, RefNo: FullNo, RefName: FullNo };
    left = roundTo(left - take(own, Math.min(left, open)), 2);
  }
  return references;
}
