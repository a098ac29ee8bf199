import {
  consumed,
  directionOf,
  isRemaking,
  produced,
  tellsCosts,
  type VoucherKind,
} from '../../../src/app/core/constants/voucher-kinds.ts';
import { borneBy, madeAt, productionCost, usedAt } from '../../../src/app/core/production-cost.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { sumOfCharges } from '../../../src/app/core/session/values.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { insideRate, seesCosts } from '../../masters/goods/products.ts';
import { type TradeUnit, unitOf } from '../../masters/goods/units.ts';
import { sum } from '../record/sums-of-rows.ts';
import { isCount } from './counted-goods.ts';

/*
 * Documents whose rows say each for itself whether goods come or go. A row holds one quantity, never below zero, and its
 * direction; the fields of both sides are filled from these for the screens and registers that show them beside each other.
 */

/** The quantity and value of a row on the side on which it stands. */
export function onItsSide(kind: VoucherKind, row: BDDTO): Data {
  if (!isRemaking(kind)) return {};
  const direction = directionOf(kind, row);
  const [InwardQty, OutwardQty] = [direction === -1 ? number(row.Qty) : 0, direction === 1 ? number(row.Qty) : 0];
  const [InwardAmount, OutwardAmount] = [direction === -1, direction === 1].map((is) => (is ? number(row.Amount) : 0));
  return { InwardQty, OutwardQty, InwardAmount, OutwardAmount };
}

/**
 * The side on which goods stand in a copy of another kind: what went out in a journal becomes material of a production. Of what was
 * ordered or sold a production makes more.
 */
export function sideInCopy(kind: VoucherKind, source: VoucherKind, row: BDDTO): Data {
  if (!isRemaking(kind) || kind.name === source.name) return {};
  const direction = isRemaking(source) ? directionOf(source, row) : 0;
  if (kind.parts) return { ListName: direction === 1 ? consumed : produced };
  return direction ? { InwardOutward: direction === 1 ? 'Outward' : 'Inward' } : {};
}

/** What tells in a row of these documents, or in a batch, what its goods cost the business. */
const worths =
  `Rate Amount BasicAmount TaxableAmount NetAmount InwardAmount OutwardAmount PurchaseRate CostRate CostValue MarkUp
  AdditionalCost1 AdditionalCost2 AdditionalCost3 AdditionalCost4 AdditionalCost5`
    .split(/\s+/)
    .map((field) => [field, 0]);

/** Their rows, and the batches of these, for people who may not know what goods cost. */
export const withoutWorth = (row: BDDTO): Data => ({ ...row, ...Object.fromEntries(worths) });

/** Batches as they are told to the caller: what their goods cost is not for everybody. Whoever buys them has typed it. */
export const tellable = (context: Context, kind: VoucherKind): ((batch: Data) => Data) =>
  seesCosts(context) || tellsCosts(kind) ? (batch) => batch : withoutWorth;

/**
 * What one of a unit costs that stays in the business and becomes something else, which a batch may know better. The cost rate is what
 * is expected of it: productions share their cost by that.
 */
export function costsInside(store: Store, unit: TradeUnit, batch: Data = {}): Pick<BDDTO, 'Rate' | 'CostRate'> {
  const cost = number(batch.CostRate) * unit.Conversion;
  return { Rate: cost || insideRate(store, unit), CostRate: cost || unit.CostRate };
}

/** Who sees no costs leaves them empty: the row keeps those that it had, or bears what its product costs. */
export function withHiddenCosts(context: Context, row: BDDTO, saved: BDDTO | undefined, day: string): Data {
  if (seesCosts(context)) return row;
  if (saved && saved.ProductID === row.ProductID && saved.UnitID === row.UnitID)
    return { ...row, Rate: saved.Rate, CostRate: saved.CostRate };
  const product = context.store.get('Product', row.ProductID);
  if (!product) return row;
  const batch = context.store.get('Batch', row.CountedBatchID);
  return { ...row, ...costsInside(context.store, unitOf(context, product, row.UnitID, day), batch) };
}

/** Refuses rows that say not all: a quantity without a product, goods that neither come nor go, or none of them. */
export function checkRemaking(kind: VoucherKind, rows: readonly BDDTO[]): void {
  rows.forEach((row, index) => {
    const quantity = number(row.Qty) || number(row.InwardQty) || number(row.OutwardQty) || number(row.CountedQty);
    if (!number(row.ProductID)) {
      if (quantity) throw new Refusal(`Row ${index + 1} has a quantity, but no product.`);
      return;
    }
    if (number(row.Qty) < 0 || number(row.CountedQty) < 0)
      throw new Refusal(`The quantity of "${row.ProductName}" cannot be negative.`);
    if (isCount(kind)) return;
    if (!directionOf(kind, row))
      throw new Refusal(`Does "${row.ProductName}" come in or go out? Choose it in its row.`);
    if (!number(row.Qty)) throw new Refusal(`Enter the quantity of "${row.ProductName}".`);
  });
}

/** The rows of a production with what its products cost; those of other documents as they are. */
export function withCostOfMade(kind: VoucherKind, rows: BDDTO[], expenses: readonly Data[]): Data[] {
  if (!kind.parts) return rows;
  const { shares } = productionCost(rows, sumOfCharges(expenses));
  return rows.map((row) => (row.ListName === produced ? { ...row, ...madeAt(row, shares.get(row)!) } : row));
}

/** The rows of a production with what its goods have cost in the books, by their ids. By-products keep the value that was said of them. */
export function atCostOfBooks(rows: readonly BDDTO[], costs: ReadonlyMap<number, number>): BDDTO[] {
  const shown: Record<string, typeof madeAt> = { [produced]: madeAt, [consumed]: usedAt };
  return rows.map((row) => {
    const cost = costs.get(number(row.BillingID));
    return cost === undefined ? row : { ...row, ...shown[row.ListName!]?.(row, cost) };
  });
}

/** What a document of this kind is worth: a production what its products cost, others their larger side. */
export const worthOfRows = (kind: VoucherKind, rows: readonly BDDTO[]): number =>
  kind.parts
    ? sum(
        rows.filter(({ ListName }) => ListName === produced),
        'Amount',
      )
    : Math.max(sum(rows, 'InwardAmount'), sum(rows, 'OutwardAmount'));

/**
 * What the goods that come in have cost: what went out for them, and the charges. Where nothing went out, their own value
 * stands. Goods that a count has found have cost nothing.
 */
export function costOfComing(kind: VoucherKind, rows: readonly BDDTO[], gone: number, charges: number) {
  if (isCount(kind)) return undefined;
  if (kind.parts) {
    const { shares } = productionCost(rows, charges, gone);
    return rows.map((row) => shares.get(row) ?? 0);
  }
  const values = rows.map((row) => number(row.Amount));
  const total = roundTo((gone || sum(rows, 'Amount')) + charges, 2);
  return borneBy(rows, total, values);
}
