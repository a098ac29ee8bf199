import { amountText } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { later, today } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { isMoney } from '../../masters/business/program-ledgers.ts';
import { demand, may, type Right } from '../../masters/business/rights.ts';
import { specialRights, scopeOf } from '../../masters/business/roles.ts';
import { madeFrom } from '../earlier/open-lines.ts';
import { howPaid } from '../money/how-paid.ts';
import { kindOfSeries } from '../record/series.ts';
import { stored } from '../record/stored-vouchers.ts';
import { sum } from '../record/sums-of-rows.ts';
import type { StoredVoucher, Voucher, VoucherBefore } from '../record/voucher.ts';

/**
 * The paper of a bill that was paid on the spot, or of a receipt, is all that tells what somebody took. Once it is printed, only
 * those change or delete it who may cancel it. What a customer still owes stands in his ledger, where he sees it.
 */
function refusePrinted(context: Context, { VouID, PrintCount, kind }: StoredVoucher): void {
  const isReceipt = kind.name === 'Receipt';
  const isSale = kind.trade === 'sells' && kind.ledger;
  if (!PrintCount || !(isReceipt || isSale) || may(context, 'CanCancel', ...kind.screens)) return;
  if (isSale && !howPaid(context.database, [VouID]).get(VouID)!.modes.length) return;
  throw new Refusal(
    isReceipt
      ? 'This receipt is printed. Somebody who may cancel it can change it.'
      : 'This bill is printed. Goods come back by a return; somebody who may cancel the bill can change it.',
  );
}

/**
 * Refuses to make another document of a stored one, or to move its debt: a tax invoice that became a quotation would take its tax
 * and its debt along, and leave its number to the next one. The customer whom a printed invoice names has it in his hand.
 */
export function refuseOther(context: Context, before: VoucherBefore, voucher: Voucher): void {
  const { kind, AccountID, VoucherTypeID, FinYear } = voucher;
  if (kind.name !== before.kind.name)
    throw new Refusal(`This is a ${before.kind.series}, and stays one. Cancel it, and enter the other document anew.`);
  const isRenumbered = VoucherTypeID !== before.VoucherTypeID || FinYear !== before.FinYear;
  if (kind.type === 'Sale' && before.PrintCount && isRenumbered)
    throw new Refusal('This invoice is printed, and would lose its number. Cancel it, and enter it anew.');
  const isOnPaper = before.PrintCount && kind.trade === 'sells' && kind.ledger;
  if (!isOnPaper || AccountID === before.AccountID || may(context, 'CanCancel', ...kind.screens)) return;
  throw new Refusal('This bill is printed, and names its customer. Somebody who may cancel it can change that.');
}

/** How much money a stored voucher takes out of the till and the banks, or will on the day of its cheque. */
export function spentBy({ database, store }: Context, id: number): number {
  const { VoucherTypeID, Amount } = prepared(database, 'SELECT * FROM vouchers WHERE VouID = ?').get(id)!;
  const { postDated, behaviour } = kindOfSeries(store, VoucherTypeID);
  if (postDated) return behaviour === 1 ? Number(Amount) : 0;
  const postings = prepared(database, 'SELECT AccountID, Credit - Debit AS amount FROM postings WHERE VouID = ?').all(
    id,
  );
  return sum(
    postings.filter(({ AccountID }) => isMoney(store.get('Account', AccountID) ?? {})),
    'amount',
  );
}

/** Who got money has signed for it. Only those say later that he got more who may cancel the voucher. */
export function refuseMoreSpent(context: Context, { kind }: StoredVoucher, before: number, after: number): void {
  if (before <= 0 || after <= before || may(context, 'CanCancel', ...kind.screens)) return;
  throw new Refusal(
    `${amountText(before)} was paid by this voucher. Somebody who may cancel it can raise that; or enter the rest as another one.`,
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
  // So is a bill whose cheque came back.
  const made = (rows === 'amount' || voucher.kind.type === 'Sale') && madeFrom(context, voucher);
  if (made) {
    const way = made.isChequeReturn
      ? ' Its cheque came back: delete that entry first, and return the cheque again afterwards.'
      : '';
    throw new Refusal(`This voucher is already used in ${made.VoucherType} ${made.FullNo}.${way}`);
  }
  return voucher;
}

/**
 * Refuses to change what lies too far back for the caller: his role says for how many days vouchers with goods stay open to
 * him. What has been billed and declared long ago stays as it is.
 */
function refuseClosedDay(context: Context, day: string): void {
  if (context.isAdmin || context.caller.kind === 'Account') return;
  const days = number(specialRights(context).TradingVoucherEditingDays);
  if (day >= later(today(), -days)) return;
  const open = days > 1 ? `the last ${days} days` : days ? 'today and yesterday' : 'today';
  throw new Refusal(`You can change vouchers of ${open} only.`);
}
