import { follows, isReturn } from '../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import type { Context } from '../context.ts';
import { taxIncluded, underLut } from '../masters/gst-party.ts';
import { mayChangeRates } from '../masters/roles.ts';
import { number } from '../values.ts';
import type { StoredVoucher } from './access.ts';
import { hasMoved } from './parts.ts';
import { findLine } from './pending.ts';
import { movedBy } from './pricing.ts';
import { rateFor, withPrices } from './rates.ts';
import { takeOver } from './rows.ts';
import { kindIn } from './series.ts';

/**
 * The same goods once more, also those that came back over the counter. Whether the old voucher is used up does not matter. Who
 * may not change rates copies at those of today.
 */
export function copied(context: Context, state: Data, voucher: StoredVoucher, row: BDDTO): Data | undefined {
  if (!movedBy([row])) return undefined;
  if (voucher.IsCancelled && number(row.RefBillingID)) return takenAgain(context, state, voucher, row);
  const same = taken(context, state, voucher, row);
  // Nobody sees free pieces where the series has no column for them.
  const Free = isOn(state.VSets.FreeQtyRequired) ? same.Free : 0;
  const copy = { ...same, Free, RefBillingID: 0, POBillingID: 0, DeliveryDateTime: null };
  if (mayChangeRates(context) || kindIn(context, state).internal) return copy;
  const product = context.store.get('Product', row.ProductID)!;
  return { ...copy, ...rateFor(context, withPrices(context, state), product, row), IsRateTyped: false };
}

/** So much of a row as a new one of its own. */
function taken(context: Context, state: Data, { kind, records }: StoredVoucher, row: BDDTO, quantity = row.Qty): Data {
  const { Taxation } = records.BMDDTO;
  const [Pending, PendingFree] = [number(row.Qty), number(row.Free)];
  const line = { row, kind, inclusive: Taxation === taxIncluded, untaxed: Taxation === underLut, Pending, PendingFree };
  return takeOver(context, state, line, number(quantity));
}

/**
 * What a cancelled voucher had taken of an earlier one is open there, and its copy takes that again. Goods that had moved with a
 * note would else leave, or come, a second time. Of what others have taken in the meantime nothing is left for it.
 */
function takenAgain(context: Context, state: Data, voucher: StoredVoucher, row: BDDTO): Data | undefined {
  const kind = kindIn(context, state);
  const source = findLine(context, row.RefBillingID);
  const isMoved = hasMoved(context.database, row.RefBillingID, kind);
  // Of an order more may be sold than is open, and one that is gone or done binds nobody.
  const isBound = isMoved || isReturn(kind);
  // A copy of another kind is a document of its own: a delivery note does not go on with a delivery note.
  if (!source || !follows(kind, source.kind) || (!isBound && source.Pending <= 0))
    return copied(context, state, voucher, { ...row, RefBillingID: 0, POBillingID: 0 });
  if (source.Pending <= 0) return undefined;
  const quantity = isBound ? Math.min(number(row.Qty), source.Pending) : number(row.Qty);
  if (!mayChangeRates(context)) return takeOver(context, state, source, quantity);
  const { RefBillingID, POBillingID } = row;
  const popups = isMoved && { EnableBatchPopup: false, EnableWarehousePopup: false };
  return { ...taken(context, state, voucher, row, quantity), RefBillingID, POBillingID, ...popups };
}
