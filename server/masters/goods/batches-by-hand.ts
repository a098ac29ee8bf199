import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../../src/app/kit/data.ts';
import type { Context, Place } from '../../basics/context.ts';
import { dayOf } from '../../basics/time.ts';
import { number, only } from '../../basics/values.ts';
import { batchAt, batchSaidAt, isPrice } from './batch-prices.ts';

/*
 * What people change of a batch beside its purchases, such as its price. Purchases that are entered later repeat it, and should one of
 * them leave the books, it is not theirs to take along. So a batch remembers what was typed, and before which voucher.
 */

type Where = Pick<Place, 'CompanyID' | 'LocationID'>;

/** What a purchase says of its batches, and can correct. */
export const saidOfBatches =
  `PurchaseRate Discount CostRate AdditionalCost1 AdditionalCost2 AdditionalCost3 AdditionalCost4 AdditionalCost5
  MarkUp SalesRate MRP PackingID MfrID GrossWeight StoneWeight NetWeight AvgWeight Touch WastageRate MCPerQty
  MCPerPC StoneAmount HallmarkCharges OtherCharges WholesaleWastageRate WholesaleMCPerQty WholesaleMCPerPC MeltingRate
  MfgDate Expiry`.split(/\s+/);

const days = ['MfgDate', 'Expiry'];

export const saysOther = (field: string, one: Data, other: Data): boolean =>
  days.includes(field)
    ? dayOf(one[field]) !== dayOf(other[field])
    : Math.abs(number(one[field]) - number(other[field])) > 1e-6;

/**
 * Something that was typed for a batch: which field, and the last voucher that had been entered by then. If an older purchase was corrected,
 * `CorrectedVouID` names that: it takes this along when it leaves the books.
 */
interface Typed extends Data {
  Field: string;
  Value: unknown;
  VouID: number;
  CorrectedVouID?: number;
}

const typedOf = ({ ByHand = [] }: Data): readonly Typed[] => ByHand;

/** Prices are typed for a place, everything else is true of the goods wherever they lie. */
const isSaid = (place: Where, field: string, { Field, CompanyID, LocationID }: Typed): boolean =>
  Field === field && (!isPrice(field) || (CompanyID === place.CompanyID && LocationID === place.LocationID));

/** What was typed last for a field of a batch at a place. */
export const typedFor = (place: Where, batch: Data, field: string): Typed | undefined =>
  typedOf(batch).find((typed) => isSaid(place, field, typed));

/**
 * A batch that remembers what somebody has typed for it just now, in place of what was typed before. Who corrects an older purchase also says
 * something newer than later ones.
 */
export function withTyped(
  database: DatabaseSync,
  place: Where,
  batch: Data,
  said: Data,
  CorrectedVouID?: number,
): Data {
  const fields = saidOfBatches.filter((field) => field in said);
  if (!fields.length) return batch;
  const VouID = lastVoucher(database);
  const others = typedOf(batch).filter((typed) => !fields.some((field) => isSaid(place, field, typed)));
  const own = fields.map((Field) => ({
    ...{ Field, Value: said[Field], VouID, CorrectedVouID },
    ...only('CompanyID LocationID', place),
  }));
  return { ...batch, ByHand: [...others, ...own] };
}

/** A batch without what the corrections of a purchase have said, which leaves the books. */
export const withoutCorrections = (batch: Data, purchase: number): Data =>
  batch.ByHand
    ? { ...batch, ByHand: typedOf(batch).filter(({ CorrectedVouID }) => CorrectedVouID !== purchase) }
    : batch;

/** A stored batch with what somebody has typed for it at a place. */
export function batchTypedAt(context: Pick<Context, 'database'>, place: Where, stored: Data, said: Data): Data {
  const shown = batchAt(place, stored);
  const changed = saidOfBatches.filter((field) => field in said && saysOther(field, said, shown));
  return withTyped(context.database, place, batchSaidAt(context, place, stored, said), only(changed.join(' '), said));
}

const lastVoucher = (database: DatabaseSync): number =>
  Number(database.prepare('SELECT coalesce(max(VouID), 0) AS last FROM vouchers').get()!.last);
