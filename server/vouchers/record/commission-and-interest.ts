import type { DatabaseSync } from 'node:sqlite';
import { isDeepStrictEqual } from 'node:util';
import type { Commission, VoucherRecords } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import type { Voucher } from './voucher.ts';

/*
 * What a seller earns with a bill, and which interest its party owes on it, is agreed when it is written. A raise is for the bills
 * that come after it. Where nothing was agreed yet, the first rate that somebody enters holds, and no later one. What comes back is
 * lost at the rate of the bill that sold it, which the report of what people earn looks up.
 */

type AgreedRates = Pick<VoucherRecords, 'Commissions' | 'InterestRate'>;

/** What `agreedRates` asks of a voucher that is stored already. */
export interface AgreedBefore {
  AccountID: number;
  Commissions: string | null;
  InterestRate: number | null;
}
export const agreedBefore = `AccountID, data -> '$.Commissions' AS Commissions, data ->> '$.InterestRate' AS InterestRate`;

/** What a seller earns by today's rate. */
export const commissionOf = ({ UserID = 0, CommissionRate, ApplyCommissionPerPC }: Data = {}): Commission => ({
  SalesPersonUserID: UserID,
  CommissionRate: number(CommissionRate),
  ApplyCommissionPerPC: isOn(ApplyCommissionPerPC),
});

const commissionsIn = (row?: Pick<AgreedBefore, 'Commissions'>): Commission[] => JSON.parse(row?.Commissions ?? '[]');

/** The rates of the sellers and the party of a voucher: those of `before` as long as they are the same people, else today's. */
export function agreedRates(database: DatabaseSync, voucher: Voucher, before?: AgreedBefore): AgreedRates {
  const { kind, items, AccountID, SalesPersonUserID } = voucher;
  if (!kind.ledger) return {};
  const store = new Store(database);
  const InterestRate =
    (before?.AccountID === AccountID && number(before.InterestRate)) ||
    number(store.get('Account', AccountID)?.Detail?.InterestRate);
  const sellers = kind.trade ? new Set([SalesPersonUserID, ...items.map((row) => number(row.SalesPersonUserID))]) : [];
  const agreed = commissionsIn(before);
  const Commissions = [...sellers]
    .map((id) => agreed.find((other) => other.SalesPersonUserID === id) ?? commissionOf(store.get('User', id)))
    .filter(({ CommissionRate }) => CommissionRate);
  return { ...(InterestRate && { InterestRate }), ...(Commissions.length && { Commissions }) };
}

/** Somebody who sells gets another commission. Bills from before he had any follow the first one, and keep it now. */
export function keepCommission({ database }: Context, before: Data | undefined, after: Data | undefined): void {
  const [first, next] = [commissionOf(before), commissionOf(after)];
  if (!first.CommissionRate || isDeepStrictEqual(first, next)) return;
  database
    .prepare(
      `UPDATE vouchers SET data = json_set(data, '$.Commissions',
         json(json_insert(coalesce(data -> '$.Commissions', '[]'), '$[#]', json(?1))))
       WHERE VoucherType IN ('Sale', 'Sale Return', 'Purchase', 'Purchase Return')
         AND (SalesPersonUserID = ?2
           OR EXISTS (SELECT 1 FROM items WHERE items.VouID = vouchers.VouID AND items.data ->> '$.SalesPersonUserID' = ?2))
         AND NOT EXISTS (SELECT 1 FROM json_each(vouchers.data, '$.Commissions') WHERE value ->> '$.SalesPersonUserID' = ?2)`,
    )
    .run(JSON.stringify(first), first.SalesPersonUserID);
}

/** The same for a party that gets another rate of interest. */
export function keepInterest({ database }: Context, before: Data | undefined, after: Data): void {
  const first = number(before?.Detail?.InterestRate);
  if (!first || first === number(after.Detail?.InterestRate)) return;
  database
    .prepare(
      `UPDATE vouchers SET data = json_set(data, '$.InterestRate', ?) WHERE AccountID = ? AND data ->> '$.InterestRate' IS NULL`,
    )
    .run(first, number(after.AccountID));
}
