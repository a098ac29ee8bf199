import { GSTStatTypes } from '../../../src/app/core/constants/vocabulary.ts';
import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { paysCustoms } from '../../../src/app/core/gst-journals.ts';
import { taxesOf, tradeOf } from '../../../src/app/core/gst-taxes.ts';
import { isOn } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { setup } from '../../masters/business/settings.ts';
import { isCustomer } from '../../masters/parties/gst-party.ts';
import { kindIn } from '../record/series.ts';
import type { ScreenState, Sides } from '../record/voucher.ts';
import { sidesOf } from '../record/written-with.ts';

/** Whether a voucher bears tax, and whether it crosses a border. Journals are about a bill of their side until somebody says more. */
export function taxesIn(context: Context, kind: VoucherKind, sides: Sides, { TDTO, AMDto, BMDDTO }: ScreenState) {
  if (kind.rows === 'taxes' && paysCustoms(TDTO ?? {})) return { taxed: true, interstate: true };
  const usual = kind.trade === 'sells' ? GSTStatTypes.GSTOutward_Service : GSTStatTypes.GSTInward_Purchase;
  const party = number(AMDto?.AccountID) || number(TDTO?.AccountID);
  const trade = tradeOf(kind, TDTO?.GSTStatType || usual, isCustomer(context.store, party));
  return taxesOf(sides, sides.HomeState, kind, BMDDTO?.Taxation, trade);
}

/** Whether a supplier gets what his rates say, and nothing of it is tax, whatever the bill says of it. */
export function chargesNoTax(context: Context, state: ScreenState): boolean {
  const kind = kindIn(context, state);
  return kind.trade === 'buys' && !kind.internal && !taxesIn(context, kind, sidesOf(context, state), state).taxed;
}

/**
 * Refuses a bill rather than having it bear the wrong tax: as long as nobody knows in which state the business is, and
 * across its border where IGST is not in use.
 */
export function refuseBorder(
  context: Context,
  kind: VoucherKind,
  state: ScreenState,
  sides = sidesOf(context, state),
): void {
  const { store, place } = context;
  if (kind.rows !== 'items' || kind.internal) return;
  const { taxed, interstate } = taxesIn(context, kind, sides, state);
  if (taxed && !sides.HomeState) {
    const [company, location] = [store.get('Company', place.CompanyID), store.get('Location', place.LocationID)];
    throw new Refusal(
      `Enter the state of ${company?.CompanyName} at ${location?.LocationName} first, in Settings under Companies: it decides about the taxes.`,
    );
  }
  const isAllowed = isOn(setup(store).Company.EnableIGST ?? true);
  if (taxed && interstate && !isAllowed)
    throw new Refusal('This party is in another state, and IGST is not in use here.');
}
