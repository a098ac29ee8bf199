import { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { readTyped } from './currency.ts';
import type { StoredVoucher, VoucherBefore } from './voucher.ts';

const zero =
  `Free DiscountRate DiscountAmount DiscountPerQty SchemeRate SchemeAmount CDRate CDAmount SPDRate SPDAmount TaxAmount
  Tax1Rate Tax1Amount Tax2Rate Tax2Amount Tax3Rate Tax3Amount IGSTRate IGSTAmount ExpenseAmount PurchaseExpenses MarkUp
  OldBillingID RefBillingID POBillingID BatchID`.split(/\s+/);

/** What most rows of goods have nothing to say about. Books leave these fields out: that takes half of each row away. */
const empty: Data = {
  ...BDDTO(),
  ...Object.fromEntries(zero.map((field) => [field, 0])),
  DiscountBy: '',
  SchemeBy: '',
  BatchName: '',
};

/** A row of goods as it is stored. */
export const rowText = (row: BDDTO): string =>
  JSON.stringify(Object.fromEntries(Object.entries(row).filter(([field, value]) => value !== empty[field])));

/** A stored row with all its fields: whoever copies it over another one must not keep the old value of an empty one. */
export const storedRow = (text: unknown): Data => ({ ...empty, ...JSON.parse(String(text)) });

/** The same with the amounts that were typed, in the currency of its voucher. */
export const typedRowIn = (text: unknown): Data => ({ ...empty, ...readTyped(text) });

export const itemsOf = ({ database }: Context, id: number): BDDTO[] =>
  prepared(database, 'SELECT data FROM items WHERE VouID = ? ORDER BY SNo')
    .all(id)
    .map((row) => typedRowIn(row.data));

/** A stored voucher with its rows, for whatever changes it. */
export const withItems = (context: Context, voucher: StoredVoucher): VoucherBefore => ({
  ...voucher,
  items: itemsOf(context, voucher.VouID),
});

/** The rows that a voucher had before it was changed, by their ids; none of a new one. */
export const rowsBefore = (before?: VoucherBefore): ReadonlyMap<unknown, BDDTO> =>
  new Map((before?.items ?? []).map((row) => [row.BillingID, row]));

/** Gives numbers that no other row of any voucher has. */
function nextID({ database }: Context): () => number {
  const next = prepared(database, "UPDATE numbers SET value = value + 1 WHERE name = 'BillingID' RETURNING value");
  return () => Number(next.get()!.value);
}
export const billingID = (context: Context): number => nextID(context)();

/**
 * Gives the rows of a voucher their ids. A row keeps one only if it stands in this voucher already, because other vouchers
 * may refer to it. What else a request says is not believed: a forged id would be in the way of somebody else's row.
 */
export function rowIDs(context: Context, before?: VoucherBefore): (row: Data) => number {
  const own = new Set(((before?.items ?? []) as Data[]).map((row) => row.BillingID));
  const next = nextID(context);
  return ({ OldBillingID, BillingID }) => {
    const id = Number(OldBillingID || BillingID);
    return own.delete(id) ? id : next();
  };
}
