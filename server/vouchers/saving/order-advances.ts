import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { amountText, roundTo } from '../../../src/app/kit/numbers.ts';
import { askFirst, type Context, Refusal } from '../../basics/context.ts';
import { localTime, today } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { note } from '../../masters/business/action-log.ts';
import { isMoney } from '../../masters/business/program-ledgers.ts';
import { may } from '../../masters/business/rights.ts';
import { setup } from '../../masters/business/settings.ts';
import { advanceOf, goingOn, unfollowedRest } from '../money/advances.ts';
import { payBillsOf } from '../money/bills-after-changes.ts';
import { described } from '../record/log.ts';
import { stored } from '../record/stored-vouchers.ts';
import { sum } from '../record/sums-of-rows.ts';
import type { StoredVoucher, Voucher, VoucherBefore } from '../record/voucher.ts';
import { remove } from './posting.ts';
import { write } from './save.ts';

/*
 * What a customer pays with his order is money at once. For each way in which he pays the program writes a receipt on his
 * account. It goes with the order: who changes or deletes that, changes or deletes the receipt. What he pays later has a receipt of
 * the day on which it comes.
 */

/**
 * The printed order is the customer's receipt for his advance, and a bill that took the advance was paid by it. Only those take
 * something of it from him who may cancel the order, and read which bill is owed again. `left` is what he keeps.
 */
export function refuseLessAdvance(context: Context, order: StoredVoucher, left: number): void {
  const { kind, PrintCount, records } = order;
  if (!kind.advance || left >= advanceOf(records)) return;
  const isTrusted = may(context, 'CanCancel', ...kind.screens);
  if (PrintCount && !isTrusted)
    throw new Refusal(`This ${kind.series} is printed with its advance. Somebody who may cancel it can change that.`);
  const { taken, bill } = takenByOthers(context, order);
  if (left * (records.TDTO.ForexRate ?? 1) >= taken) return;
  const paid = `${amountText(taken)} of this advance has paid for ${bill}.`;
  if (!isTrusted) throw new Refusal(`${paid} Somebody who may cancel the ${kind.series} can change it.`);
  askFirst(context, `${paid} What is missing then is owed again.`);
}

const named = ({ VoucherType, FullNo }: Data) => `${VoucherType} ${FullNo}`;

/** How much others have taken of the advance of an order, in the money of the books, and the first of them. */
function takenByOthers(
  { database, store }: Context,
  { VouID, AccountID }: StoredVoucher,
): { taken: number; bill: string } {
  if (isOn(store.get('Account', AccountID)?.IsBillwiseOn)) {
    // Somebody may have paid any bill with it, also one that does not go on with the order.
    const bills = database
      .prepare(
        `SELECT taker.VoucherType, taker.FullNo, sum(Debit - Credit) AS part
         FROM vouchers AS receipt JOIN bills ON RefVouID = receipt.VouID JOIN vouchers AS taker ON taker.VouID = bills.VouID
         WHERE receipt.SourceVouID = ? AND taker.VouID <> receipt.VouID GROUP BY taker.VouID ORDER BY taker.VouID`,
      )
      .all(VouID) as Data[];
    return { taken: sum(bills, 'part'), bill: bills.length ? named(bills[0]) : '' };
  }
  const bill = database
    .prepare(
      `${goingOn} SELECT VoucherType, FullNo FROM takers JOIN vouchers ON VouID = id
       WHERE VoucherType = 'Sale' AND NOT IsCancelled ORDER BY VouID LIMIT 1`,
    )
    .get(VouID);
  if (!bill) return { taken: 0, bill: '' };
  const { paid } = database.prepare('SELECT sum(Amount) AS paid FROM vouchers WHERE SourceVouID = ?').get(VouID)!;
  const taken = roundTo(Number(paid) - unfollowedRest(database, VouID, AccountID), 2);
  return { taken, bill: named(bill) };
}

/** Lets the receipts of an order stand for themselves, and answers them. A cancelled order owes its money still. */
export function freeAdvance(context: Context, order: number): VoucherBefore[] {
  const { database } = context;
  const receipts = database.prepare('SELECT VouID FROM vouchers WHERE SourceVouID = ? ORDER BY VouID').all(order);
  database.prepare('UPDATE vouchers SET SourceVouID = NULL WHERE SourceVouID = ?').run(order);
  return receipts.map(({ VouID }) => ({ ...stored(context, VouID), items: [] }));
}

/** Takes receipts out of the books for good. What they had brought into the till is missed there. */
export function dropReceipts(context: Context, receipts: readonly VoucherBefore[]): void {
  for (const receipt of receipts) {
    remove(context.database, receipt.VouID);
    note(context, receipt.VouID, 'Deleted', described(receipt));
  }
}

/**
 * The cheque came back by which an advance was paid, so that the order has none of it any more. Its receipt stands for itself, beside
 * the entry that takes it back.
 */
export function partFromOrder(context: Context, { VouID, SourceVouID, Amount, records }: StoredVoucher): void {
  const { database } = context;
  if (!SourceVouID) return;
  const order = stored(context, SourceVouID);
  const rate = order.records.TDTO.ForexRate || 1;
  // As it is stored: an order in another currency has its amounts in both.
  const less = (record: Data, field: string): Data => ({
    ...record,
    [field]: Math.max(0, roundTo(record[field] - Amount, 2)),
    ...(record.Typed && {
      Typed: { ...record.Typed, [field]: Math.max(0, roundTo(record.Typed[field] - Amount / rate, 2)) },
    }),
  });
  const { BMDDTO, BMPList = [], ...others }: Data = JSON.parse(order.data);
  const isSameMode = (row: Data) => row.ModeOfPaymentID === records.TDTO.ModeOfPaymentID;
  const data = {
    ...others,
    BMDDTO: less(BMDDTO, 'Advance'),
    BMPList: BMPList.map((row: Data) => (isSameMode(row) ? less(row, 'Amount') : row)).filter(
      (row: Data) => row.Amount,
    ),
  };
  database.prepare('UPDATE vouchers SET SourceVouID = NULL WHERE VouID = ?').run(VouID);
  database.prepare('UPDATE vouchers SET data = ? WHERE VouID = ?').run(JSON.stringify(data), order.VouID);
  const [before, left] = [order, stored(context, order.VouID)].map((paper) => amountText(advanceOf(paper.records)));
  const change = `advance ${before} became ${left}, because its cheque came back`;
  note(context, order.VouID, 'Edited', change);
}

/** Who takes money from a customer owes it to the business until he hands it in. */
function takenBySeller({ store }: Context, { SalesPersonUserID }: Voucher, Amount: number): Data {
  const seller = store.get('User', SalesPersonUserID);
  if (!seller) throw new Refusal('Choose the sales person who took the advance.');
  if (!seller.AccountID) throw new Refusal(`"${seller.UserName}" has no account for the advance. Say how it was paid.`);
  return { AccountID: seller.AccountID, Amount, Remarks: seller.UserName };
}

/** What one receipt of an order says, in the money of the books. One that was written before is written anew. */
interface Part {
  payment: Data;
  Amount: number;
  receipt?: VoucherBefore;
  Remarks?: string;
}

/**
 * Whether a paper of another day was first entered more than an hour ago. Slips are seen soon: what comes later is new money. On one day
 * it is all in one till.
 */
const isFromEarlier = ({ VouDate, LogTime }: StoredVoucher): boolean =>
  VouDate !== today() && LogTime < localTime(new Date(Date.now() - 60 * 60_000));

/**
 * Divides what is paid by now among the receipts of an order. Those from earlier keep what had come by then: what is more has come
 * today. Anything else was a slip, and is corrected where it stands.
 */
function partsPaid(paid: readonly Data[], rate: number, receipts: readonly VoucherBefore[]): Part[] {
  const left = new Map(paid.map((payment) => [payment, roundTo(payment.Amount * rate, 2)]));
  const parts: Part[] = [];
  // A receipt of which nothing is left in its own way to pay may have named the wrong one.
  for (const isOther of [false, true])
    for (const receipt of receipts.filter((own) => !parts.some((part) => part.receipt === own))) {
      const { ModeOfPaymentID, Remarks } = receipt.records.TDTO;
      const fits = (own: Data) => isOther || number(own.ModeOfPaymentID) === number(ModeOfPaymentID);
      const payment = paid.find((own) => left.get(own) && fits(own));
      if (!payment) continue;
      const all = left.get(payment)!;
      const Amount = isFromEarlier(receipt) ? Math.min(all, receipt.Amount) : all;
      const more = roundTo(all - Amount, 2);
      left.set(payment, more);
      // What is noted beside a way to pay is about the money that came last.
      parts.push({ payment, Amount, receipt, ...(more && { Remarks }) });
    }
  for (const [payment, Amount] of left) if (Amount) parts.push({ payment, Amount });
  return parts;
}

/** Writes the receipts of an order, in place of those that it had `before`. */
export function receiveAdvance(
  context: Context,
  order: number,
  voucher: Voucher,
  before: StoredVoucher | undefined,
  earlier: readonly VoucherBefore[],
): void {
  const { kind, records, payments, AccountID, VouDate } = voucher;
  if (!kind.advance) return;
  const { FullNo } = stored(context, order);
  const advance = advanceOf(records);
  if (advance < 0) throw new Refusal('The advance cannot be negative.');
  // The till would lack the money until the order is billed.
  const isTill = !earlier.length && isMoney(context.store.get('Account', AccountID) ?? {});
  const told = advance ? payments.filter((payment) => number(payment.Amount)) : [];
  const isOnSeller = isOn(setup(context.store).Company.PostAdvanceAmountInSalesPersonAccount);
  const paid = advance && !told.length && isOnSeller ? [takenBySeller(context, voucher, advance)] : told;
  if (sum(paid, 'Amount') !== advance) throw new Refusal('The payments do not add up to the advance.');
  const unpaid = paid.find((payment) => !payment.AccountID);
  if (unpaid) throw new Refusal(`An advance is money. It cannot be paid by "${unpaid.ModeOfPaymentName}".`);
  if (isTill && paid.length) throw new Refusal('Choose the customer: what he pays in advance stands on his account.');
  const parts = partsPaid(paid, records.TDTO.ForexRate ?? 1, earlier);
  for (const { payment, Amount, receipt, Remarks } of parts) {
    const about = [`Advance on ${kind.series} ${FullNo}`, payment.Remarks].filter(Boolean).join(', ');
    const { AccountID: ContraID, ModeOfPaymentID } = payment;
    const header = { AccountID, ContraID, Amount, ModeOfPaymentID, Remarks: Remarks ?? about };
    // What came with the order follows the day of that.
    const day = receipt?.VouDate ?? (before && isFromEarlier(before) ? today() : VouDate);
    const isFirst = day === before?.VouDate;
    write(context, 'Receipt', isFirst ? VouDate : day, header, {}, { SourceVouID: order }, receipt);
  }
  const written = parts.map(({ receipt }) => receipt);
  dropReceipts(
    context,
    earlier.filter((receipt) => !written.includes(receipt)),
  );
  payBillsOf(context.database, order);
}
