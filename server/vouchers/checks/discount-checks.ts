import { isReturn } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { discountForAll } from '../../../src/app/core/voucher-rules.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { setup } from '../../masters/business/settings.ts';
import { detailsAt } from '../../masters/goods/products.ts';
import { besideRows, freeWith } from '../earlier/free-beside.ts';
import { openLine } from '../earlier/open-lines.ts';
import { givenAway, type Granted, percentOff } from '../prices/discounts-and-gifts.ts';
import type { Voucher, VoucherBefore } from '../record/voucher.ts';

function grantedIn({ store }: Context, { kind, AccountID }: Voucher): Granted {
  const { CDRate, SPDRate } = store.get('Account', AccountID)?.Detail ?? {};
  const everybody = discountForAll(kind.type, kind.name === 'Sale Challan', setup(store).Company);
  return { CDRate: Math.max(number(CDRate), everybody), SPDRate: number(SPDRate) };
}

/** Where to look for a discount that is too high though the row's own is not. */
function whereElse({ Qty, Rate, DiscountAmount, SchemeAmount }: BDDTO, most: number): string {
  const own = percentOff(number(Qty) * number(Rate), number(DiscountAmount) + number(SchemeAmount));
  return own > most ? '' : ' Free pieces, and what is taken off below the rows, count as well.';
}

/** Rows without the free pieces that an earlier document brings: a small part of it may have more than its share, and the next one none. */
const withoutAgreed = (context: Context, rows: readonly BDDTO[], except?: number): BDDTO[] =>
  rows.map((row) => {
    if (!number(row.Free) || !number(row.RefBillingID)) return row;
    const others = rows.filter((other) => other !== row);
    const line = besideRows(openLine(context, row.RefBillingID, except), others);
    return { ...row, Free: Math.max(0, number(row.Free) - freeWith(line, number(row.Qty))) };
  });

/** Products say how much of their worth is given away at most. What a row had already, it may keep. */
export function checkDiscounts(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { kind, items, expenses, LocationID } = voucher;
  if (kind.trade !== 'sells' || kind.internal || isReturn(kind)) return;
  const granted = grantedIn(context, voucher);
  const percentsOf = (rows: readonly BDDTO[], charges: readonly Data[]) =>
    // The amounts are rounded, the limit is not.
    givenAway(rows, charges, granted).map(({ worth, off }) => roundTo(percentOff(worth, off - 0.03), 4));
  const rates = percentsOf(withoutAgreed(context, items, before?.VouID), expenses);
  const old: BDDTO[] = before?.items ?? [];
  const oldRates = percentsOf(old, before?.records.ExpensesCombo ?? []);
  items.forEach((row, index) => {
    const most = number(detailsAt(context.store.get('Product', row.ProductID) ?? {}, LocationID).MaxDiscountRate);
    const had = oldRates[old.findIndex(({ BillingID }) => BillingID === row.BillingID)] ?? 0;
    if (most && rates[index] > Math.max(most, had))
      throw new Refusal(
        `"${row.ProductName}" is sold with ${most} % discount at most: its "Max Disc%" says so.${whereElse(row, most)}`,
      );
  });
}
