import type { DatabaseSync } from 'node:sqlite';
import type { Commission, VoucherRecords } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import type { Voucher } from './voucher.ts';

/*
 * What a seller earns with a bill is agreed when it is written, also that he earns nothing: a raise is for the bills that come after
 * it. What comes back is lost at the rate of the bill that sold it, which the report of what people earn looks up.
 *
 * Another rate of interest is for later bills, too. But a business thinks of interest only once somebody is late, so the first rate
 * that a party gets holds for what it owes already.
 */

type AgreedRates = Pick<VoucherRecords, 'Commissions' | 'InterestRate'>;

/** What `agreedRates` asks of a voucher that is stored already. */
export interface AgreedBefore {
  AccountID: number;
  Commissions: string | null;
  InterestRate: number | null;
}
export const agreedBefore = `AccountID, data -> '$.Commissions' AS Commissions, data ->> '$.InterestRate' AS InterestRate`;

/** Whom a row names as its seller, or else its voucher. */
export const namedIn = (row: string, voucher: string): string =>
  `coalesce(nullif(${row}.data ->> '$.SalesPersonUserID', 0), ${voucher}.SalesPersonUserID)`;

/** Who had sold what a row takes back, in a query of `items`: 0 for nobody, and nothing where it takes back no row of a bill. */
export const soldBefore = `(SELECT ${namedIn('sold', 'bill')} FROM items sold JOIN vouchers bill USING (VouID)
  WHERE sold.BillingID = items.RefBillingID AND bill.VoucherType IN ('Sale', 'Purchase'))`;

/**
 * Who has sold a row, in a query of `items` and their `vouchers`: of goods that come back whoever had sold them, of others whom the row
 * names itself, else whoever stands above all rows.
 */
export const soldBy = `coalesce(${soldBefore}, ${namedIn('items', 'vouchers')})`;

/** What a seller earns by today's rate. */
const commissionOf = (SalesPersonUserID: number, seller?: Data): Commission => ({
  SalesPersonUserID,
  CommissionRate: number(seller?.CommissionRate),
  ApplyCommissionPerPC: isOn(seller?.ApplyCommissionPerPC),
});

/** The rates of the sellers and the party of a voucher: those of `before` as long as they are the same people, else today's. */
export function agreedRates(database: DatabaseSync, voucher: Voucher, before?: AgreedBefore): AgreedRates {
  const { kind, items, AccountID, SalesPersonUserID } = voucher;
  if (!kind.ledger) return {};
  const store = new Store(database);
  const InterestRate =
    (before?.AccountID === AccountID && number(before.InterestRate)) ||
    number(store.get('Account', AccountID)?.Detail?.InterestRate);
  const sellers = kind.trade ? new Set([SalesPersonUserID, ...items.map((row) => number(row.SalesPersonUserID))]) : [];
  const agreed: Commission[] = JSON.parse(before?.Commissions ?? '[]');
  const Commissions = [...sellers]
    .filter((id) => id)
    .map((id) => agreed.find((other) => other.SalesPersonUserID === id) ?? commissionOf(id, store.get('User', id)));
  return { ...(InterestRate && { InterestRate }), ...(Commissions.length && { Commissions }) };
}

/** A party gets another rate of interest. What it owed before it had any follows the first one, and keeps it now. */
export function keepInterest({ database }: Context, before: Data | undefined, after: Data): void {
  const first = number(before?.Detail?.InterestRate);
  if (!first || first === number(after.Detail?.InterestRate)) return;
  database
    .prepare(
      `UPDATE vouchers SET data = json_set(data, '$.InterestRate', ?) WHERE AccountID = ? AND data ->> '$.InterestRate' IS NULL`,
    )
    .run(first, number(after.AccountID));
}
