import { type Data, isOn } from '../../src/app/kit/data.ts';
import { type Context, Refusal } from '../context.ts';
import { setup, voucherSettings } from '../settings.ts';
import { offeredModes } from './payments.ts';
import type { Voucher } from './posting.ts';

/**
 * Refuses a voucher without what the business wants people to say in it. Screens ask for it before they save, but a window
 * may have been open when the setting changed. What the program writes by itself is not asked.
 */
export function refuseUnfinished(voucher: Voucher, context: Context, before?: Data): void {
  const { kind, Amount, items, records, SalesPersonUserID, VoucherTypeID } = voucher;
  const { store, caller } = context;
  if (caller.kind !== 'User' || kind.rows !== 'items' || kind.internal) return;
  const series = voucherSettings(store, VoucherTypeID);
  const { PODetailsRequired } = setup(store).Company;
  const refuse = (broken: unknown, message: string) => {
    if (broken) throw new Refusal(message);
  };

  refuse(
    !Amount && !isOn(series.AllowZeroValueInVoucher) && !isOn(series.HideRateAndAmountOptions),
    'Amount cannot be zero.',
  );
  refuse(
    isOn(PODetailsRequired) && kind.trade === 'sells' && kind.behaviour === 1 && !records.BMDDTO.PONo,
    'Enter P.O.Details',
  );
  const sellers = store.list('User').filter((user) => user.IsSalesPerson);
  const isSold = SalesPersonUserID || items.some((row) => row.SalesPersonUserID);
  // Where one person sells, nobody has to be chosen.
  refuse(isOn(series.SalesPersonRequired) && sellers.length > 1 && !isSold, 'Sales Person is required.');

  const paid: Data[] = records.BMPList ?? [];
  const offered = offeredModes(context, VoucherTypeID, before?.records.BMPList ?? []);
  const other = paid.find((row) => !offered.some((mode) => mode.ModeOfPaymentID === row.ModeOfPaymentID));
  // An advance says by itself how it can be paid.
  refuse(other && !kind.advance, `"${other?.ModeOfPaymentName}" is not taken in vouchers of this series.`);
  const isCash = kind.ledger && records.BMDTO.BillType === 'CASH' && !paid.length;
  refuse(isCash && isOn(series.BlockCashModeOfPayments), 'Cash is not taken in vouchers of this series.');
}
