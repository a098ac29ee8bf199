import { type Context, Refusal } from '../../basics/context.ts';
import { later, today } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { isMoney } from '../../masters/business/program-ledgers.ts';
import { demand, may, type Right } from '../../masters/business/rights.ts';
import { personOf, scopeOf } from '../../masters/business/roles.ts';
import { madeFrom } from '../earlier/open-lines.ts';
import { stored } from '../record/stored-vouchers.ts';
import type { StoredVoucher } from '../record/voucher.ts';

/**
 * The paper of a bill that was paid on the spot, or of a receipt, is all that tells what somebody took. Once it is printed, only
 * those change or delete it who may cancel it. What a customer still owes stands in his ledger, where he sees it.
 */
function refusePrinted(context: Context, { PrintCount, kind, records, AccountID }: StoredVoucher): void {
  const { BMDTO, BMPList = [] } = records;
  const isReceipt = kind.name === 'Receipt';
  // A bill for "Cash" is paid, whatever its type: there is no customer who would owe it.
  const isOwed = BMDTO?.BillType !== 'CASH' && !isMoney(context.store.get('Account', AccountID) ?? {});
  const isPaid = !isOwed || BMPList.some((payment) => payment.AccountID);
  const tookMoney = isReceipt || (kind.trade === 'sells' && kind.ledger && isPaid);
  if (!PrintCount || !tookMoney || may(context, 'CanCancel', ...kind.screens)) return;
  throw new Refusal(
    isReceipt
      ? 'This receipt is printed. Somebody who may cancel it can change it.'
      : 'This bill is printed. Goods come back by a return; somebody who may cancel the bill can change it.',
  );
}

/** The stored voucher, if the caller may do this to it. What came from another location is changed there. */
export function changeable(context: Context, id: unknown, right: Right, verb: string): StoredVoucher {
  const voucher = stored(context, id);
  const { rows, opening, screens } = voucher.kind;
  demand(context, right, ...screens);
  if (!scopeOf(context).series(voucher.VoucherTypeID))
    throw new Refusal('Your role does not work with vouchers of this series.');
  if (right !== 'CanCancel') refusePrinted(context, voucher);
  // Whoever finishes what he has just begun adds it still.
  if (rows === 'items' && !opening && right !== 'CanAdd') refuseClosedDay(context, voucher.VouDate);
  if (voucher.SourceVouID) {
    const { kind, FullNo } = stored(context, voucher.SourceVouID);
    throw new Refusal(
      kind.advance
        ? `This receipt belongs to ${kind.series} ${FullNo}. ${verb} that one instead.`
        : `Cannot ${verb} Location Inward Voucher directly. Use Location Outward instead.`,
    );
  }
  const { IsTransferEntry, IsChequeReturn } = voucher.records.TDTO ?? {};
  if (IsTransferEntry) throw new Refusal('This entry belongs to the year end. "Delete Year End" takes it back.');
  if (IsChequeReturn && verb === 'Edit')
    throw new Refusal('The return of a cheque cannot be edited. Delete it, and return the cheque again.');
  const made = voucher.kind.rows === 'amount' && madeFrom(context, voucher);
  if (made) throw new Refusal(`This voucher is already used in ${made.VoucherType} ${made.FullNo}.`);
  return voucher;
}

/**
 * Refuses to change what lies too far back for the caller: his role says for how many days vouchers with goods stay open to
 * him. What has been billed and declared long ago stays as it is.
 */
export function refuseClosedDay(context: Context, day: string): void {
  if (context.isAdmin || context.caller.kind === 'Account') return;
  const days = number(personOf(context).TradingVoucherEditingDays);
  if (day >= later(today(), -days)) return;
  const open = days > 1 ? `the last ${days} days` : days ? 'today and yesterday' : 'today';
  throw new Refusal(`You can change vouchers of ${open} only.`);
}
