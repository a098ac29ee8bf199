import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { chargesOf } from '../../masters/parties/contract-charges.ts';
import { openBills, openOf, withoutCredit } from './open-bills.ts';

/**
 * The charges of which a customer still owes something, with that as `AmountDue`. Of one that has an invoice it is what is asked for
 * that: whatever stands to his credit has paid his oldest bills. Before, it is what nobody has marked as received.
 */
export const stillOwed = (context: Context, charges: readonly Data[]): Data[] =>
  charges.flatMap((charge) => {
    const isBilled = charge.VoucherType === 'Sale';
    const AmountDue = isBilled
      ? askedOf(context, charge.VouID)
      : roundTo(number(charge.AmountDue) - number(charge.AmountReceived), 2);
    // What a visit costs may be agreed later.
    const isToBeAgreed = !isBilled && !number(charge.AmountDue);
    return AmountDue > 0 || isToBeAgreed ? { ...charge, AmountDue } : [];
  });

function askedOf(context: Context, VouID: number): number {
  const { database, store, place } = context;
  const { AccountID, CompanyID } = database.prepare('SELECT * FROM vouchers WHERE VouID = ?').get(VouID) as Data;
  if (!isOn(store.get('Account', AccountID)?.IsBillwiseOn)) return openOf(database, [VouID]).get(VouID) ?? 0;
  const bills = withoutCredit(openBills({ ...context, place: { ...place, CompanyID } }, AccountID), 'Pending');
  return bills.find(({ RefVouID }) => RefVouID === VouID)?.Pending ?? 0;
}

/** The charges of a contract in one of its lists: "Pending", "Cleared" or "All". Whoever has paid his invoice has cleared the charge. */
export const chargesIn = (context: Context, contractID: number, list: unknown): Data[] =>
  chargesOf(context, contractID).filter((charge) => {
    const isPaid = charge.VoucherType === 'Sale' && !stillOwed(context, [charge]).length;
    return list === 'All' || (isOn(charge.Cleared) || isPaid) === (list === 'Cleared');
  });
