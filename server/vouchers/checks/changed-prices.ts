import { isOn } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { holdsTax } from '../record/series.ts';
import type { ScreenState, Voucher } from '../record/voucher.ts';

/** For a bill that its screen brings up to date by itself. */
export const lookAgain = 'This bill was calculated anew. Look at it, and save again.';

/**
 * A screen may have stood open while the business decided whether its prices contain the tax. Its bill follows, and the person is told:
 * `Taxation` says in the reply how prices are taxed now. What somebody agreed, with a party or in an order, stays.
 */
export function refuseOldPrices(
  context: Context,
  shown: ScreenState,
  { kind, items, AccountID, records }: Voucher,
): void {
  if (context.caller.kind !== 'User' || kind.rows !== 'items' || kind.trade !== 'sells' || !shown.VSets) return;
  const before = Number(isOn(shown.VSets.TaxIncludedInProductRates));
  const Taxation = Number(holdsTax(context, shown));
  if (before === Taxation || number(records.BMDDTO.Taxation) !== before) return;
  const usual = number(context.store.get('Account', AccountID)?.Detail?.Taxation);
  const isAgreed = (!!usual && usual === before) || (!kind.pos && items.some((row) => number(row.RefBillingID)));
  if (isAgreed) return;
  const rule = Taxation ? 'Prices contain the tax now.' : 'Tax is added to the prices now.';
  throw new Refusal(`${rule} ${lookAgain}`, { Taxation });
}
