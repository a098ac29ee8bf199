import { type Data, isOn } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../context.ts';
import { may } from '../rights.ts';
import { setup } from '../settings.ts';
import { number } from '../values.ts';
import { stored, type StoredVoucher } from './access.ts';
import { remove, type Voucher } from './posting.ts';
import { sum } from './pricing.ts';
import { write } from './saving.ts';
import { advanceOf } from './used-advances.ts';

/*
 * What a customer pays with his order is money at once. For each way in which he pays the program writes a receipt on his
 * account. It goes with the order: who changes or deletes that, changes or deletes the receipt.
 */

/** The printed order is the customer's receipt for his advance. Only those lower that who may cancel the order. */
export function refuseLessAdvance(context: Context, order: Data, left: number): void {
  const { kind, PrintCount, records } = order as StoredVoucher;
  const isLower = !!kind.advance && left < advanceOf(records);
  if (!PrintCount || !isLower || may(context, 'CanCancel', ...kind.screens)) return;
  throw new Refusal(`This ${kind.series} is printed with its advance. Somebody who may cancel it can lower that.`);
}

/** Lets the receipts of an order stand for themselves, and answers them. A cancelled order owes its money still. */
export function freeAdvance(context: Context, order: number): Data[] {
  const { database } = context;
  const receipts = database.prepare('SELECT VouID FROM vouchers WHERE SourceVouID = ? ORDER BY VouID').all(order);
  database.prepare('UPDATE vouchers SET SourceVouID = NULL WHERE SourceVouID = ?').run(order);
  return receipts.map(({ VouID }) => ({ ...stored(context, VouID), items: [] }));
}

/** Who takes money from a customer owes it to the business until he hands it in. */
function takenBySeller({ store }: Context, { SalesPersonUserID }: Voucher, Amount: number): Data {
  const seller = store.get('User', SalesPersonUserID);
  if (!seller) throw new Refusal('Choose the sales person who took the advance.');
  if (!seller.AccountID) throw new Refusal(`"${seller.UserName}" has no account for the advance. Say how it was paid.`);
  return { AccountID: seller.AccountID, Amount, Remarks: seller.UserName };
}

/** Writes the receipts of an order, in place of those that it had. */
export function receiveAdvance(context: Context, order: number, voucher: Voucher, earlier: readonly Data[]): void {
  const { kind, records, payments, AccountID, VouDate } = voucher;
  const { ForexRate } = records.TDTO;
  if (!kind.advance) return;
  const { FullNo } = stored(context, order);
  const advance = advanceOf(records);
  if (advance < 0) throw new Refusal('The advance cannot be negative.');
  const told = advance ? payments.filter((payment) => number(payment.Amount)) : [];
  const isOnSeller = isOn(setup(context.store).Company.PostAdvanceAmountInSalesPersonAccount);
  const paid = advance && !told.length && isOnSeller ? [takenBySeller(context, voucher, advance)] : told;
  if (sum(paid, 'Amount') !== advance) throw new Refusal('The payments do not add up to the advance.');
  paid.forEach(({ AccountID: ContraID, Amount, Remarks, ModeOfPaymentName }, index) => {
    if (!ContraID) throw new Refusal(`An advance is money. It cannot be paid by "${ModeOfPaymentName}".`);
    const header = {
      AccountID,
      ContraID,
      Amount: roundTo(Amount * (ForexRate ?? 1), 2),
      Remarks: [`Advance on ${kind.series} ${FullNo}`, Remarks].filter(Boolean).join(', '),
    };
    write(context, 'Receipt', VouDate, header, {}, { SourceVouID: order }, earlier[index]);
  });
  for (const { VouID } of earlier.slice(paid.length)) remove(context.database, VouID);
}
