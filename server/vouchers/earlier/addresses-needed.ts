import { isReturn, voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { addressOf, nameOfAddress } from '../../masters/parties/addresses.ts';
import { isOpenToBills, leftOfLine } from './open-lines.ts';

/** What bills and notes go on with: orders, jobs and notes. Offers that nobody took up are never closed, and hold nothing. */
const orders = new Set(Object.values(voucherKinds).flatMap((kind) => (isReturn(kind) ? [] : (kind.takesFrom ?? []))));

/** An address stays as long as an order is open that says where its goods go. The bill would send them to another one. */
export function refuseNeededAddress({ database, store }: Context, account: Data, id: number): void {
  const order = database
    .prepare(
      `SELECT VoucherTypeID, FullNo FROM vouchers JOIN items USING (VouID)
       WHERE vouchers.AccountID = ? AND NOT IsCancelled AND +VoucherType IN (${[...orders].map((type) => `'${type}'`)})
         AND ? IN (vouchers.data ->> '$.BMDTO.BillingAddressID', vouchers.data ->> '$.BMDTO.ShippingAddressID')
         AND ${isOpenToBills} AND ${leftOfLine('0')} > 0 ORDER BY VouDate, VouID LIMIT 1`,
    )
    .get(account.AccountID, id);
  if (!order) return;
  const name = `${store.get('VoucherType', order.VoucherTypeID)?.VoucherName} ${order.FullNo}`;
  throw new Refusal(
    `${name} is still open and names "${nameOfAddress(addressOf(account, id))}". Bill or change it first.`,
  );
}
