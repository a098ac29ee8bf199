import { isReturn } from '../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../src/app/core/records/voucher.ts';
import { discountForAll } from '../../src/app/core/voucher-rules.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { divide, roundTo } from '../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../context.ts';
import { detailsAt } from '../masters/products.ts';
import { setup } from '../settings.ts';
import { number } from '../values.ts';
import type { Voucher } from './posting.ts';
import { sum } from './pricing.ts';

/** The discounts on a whole bill that nobody has to allow: the customer's own terms, and what the shop grants everybody. */
interface Granted {
  CDRate: number;
  SPDRate: number;
}

function grantedIn({ store }: Context, { kind, AccountID }: Voucher): Granted {
  const { CDRate, SPDRate } = store.get('Account', AccountID)?.Detail ?? {};
  const everybody = discountForAll(kind.type, kind.name === 'Sale Challan', setup(store).Company);
  return { CDRate: Math.max(number(CDRate), everybody), SPDRate: number(SPDRate) };
}

/** What is left of a discount on the whole bill when the granted part is taken out. */
const beyond = (amount: unknown, rate: unknown, granted: number): number =>
  number(rate) > granted ? number(amount) * (1 - granted / number(rate)) : 0;

/** How many percent somebody takes off each row, its share of the discounts and minus lines at the foot included. */
function takenOff(items: readonly BDDTO[], charges: readonly Data[], granted: Granted): number[] {
  const minus = sum(
    charges.filter(({ AddLess }) => AddLess === '-'),
    'Amount',
  );
  const shares = divide(
    minus,
    items.map((row) => Math.max(0, number(row.TaxableAmount))),
  );
  return items.map((row, index) => {
    const off =
      number(row.DiscountAmount) +
      number(row.SchemeAmount) +
      beyond(row.CDAmount, row.CDRate, granted.CDRate) +
      beyond(row.SPDAmount, row.SPDRate, granted.SPDRate) +
      shares[index];
    const whole = number(row.Qty) * number(row.Rate);
    // The amounts are rounded, the limit is not.
    return whole > 0 ? roundTo((Math.max(0, off - 0.03) / whole) * 100, 4) : 0;
  });
}

/** Products say how much discount they are sold with at most. What a row had already, it may keep. */
export function checkDiscounts(voucher: Voucher, context: Context, before?: Data): void {
  const { kind, items, expenses, LocationID } = voucher;
  if (kind.trade !== 'sells' || kind.internal || isReturn(kind)) return;
  const granted = grantedIn(context, voucher);
  const rates = takenOff(items, expenses, granted);
  const old: BDDTO[] = before?.items ?? [];
  const oldRates = takenOff(old, before?.records.ExpensesCombo ?? [], granted);
  items.forEach((row, index) => {
    const most = number(detailsAt(context.store.get('Product', row.ProductID) ?? {}, LocationID).MaxDiscountRate);
    const had = oldRates[old.findIndex(({ BillingID }) => BillingID === row.BillingID)] ?? 0;
    if (most && rates[index] > Math.max(most, had))
      throw new Refusal(`"${row.ProductName}" is sold with ${most} % discount at most.`);
  });
}
