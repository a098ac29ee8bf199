import { withConversions } from '../../../src/app/core/conversions.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { productsAt, rateFields, unitsOf } from './products.ts';

/** A unit in which goods change hands, with its rates at the place on a day. */
export interface TradeUnit extends Data {
  UnitID: number;
  PurchaseRate: number;
  CostRate: number;
  SalesRate: number;
  MRP: number;
  /** How many of the product's first unit one of it holds. */
  Conversion: number;
  /**
   * For how many pieces one of it is charged: a box of 100 at 180 for 90, where a piece costs 2, and a strip of 12 at 119.50 for a
   * little less than 12, where a tablet costs 9.96.
   */
  ChargedFor: Record<BatchPrice | 'PurchaseRate', number>;
}

/** The prices that each batch can have for itself. It keeps them by the piece, in the product's first unit. */
const batchPrices = ['SalesRate', 'MRP'] as const;
type BatchPrice = (typeof batchPrices)[number];

/** The units of a product, as it is stored. One without rates of its own costs as much as the pieces that it holds. */
function tradeUnits(context: Context, product: Data, day = ''): TradeUnit[] {
  const first = productsAt(context, day)(product);
  return withConversions(unitsOf(product)).map((unit, index) => {
    const Conversion = index ? number(unit.Conversion) : 1;
    const here = (product.Rates as Data[] | undefined)?.find(
      (row) => row.ProductUnitID === unit.ProductUnitID && row.LocationID === context.place.LocationID,
    );
    const rates = rateFields.map((field) => [
      field,
      (index && (number(here?.[field]) || number(unit[field]))) || roundTo(number(first[field]) * Conversion, 4),
    ]);
    const own = Object.fromEntries(rates);
    const chargedFor = (field: string) => {
      const piece = number(first[field]);
      const isSame = !piece || !own[field] || own[field] === roundTo(piece * Conversion, 4);
      return isSame ? Conversion : own[field] / piece;
    };
    const ChargedFor = Object.fromEntries([...batchPrices, 'PurchaseRate'].map((field) => [field, chargedFor(field)]));
    const taxes = { GSTRate: first.GSTRate, Tax3Rate: first.Tax3Rate };
    return { UnitID: unit.UnitID, Conversion, ...own, ...taxes, ChargedFor } as TradeUnit;
  });
}

/** What one of a unit costs if it is of a batch; 0 for prices that nobody gave to the batch. */
export const pricesOfBatch = ({ ChargedFor }: TradeUnit, batch: Data = {}): Record<BatchPrice, number> =>
  Object.fromEntries(batchPrices.map((field) => [field, payable(number(batch[field]) * ChargedFor[field])])) as Record<
    BatchPrice,
    number
  >;

/** What was paid for a batch, for each piece of it. */
const batchCosts = ['PurchaseRate', 'CostRate', ...[1, 2, 3, 4, 5].map((place) => `AdditionalCost${place}`)];

/** A batch with its prices for one of a unit, as rows and dialogs tell them. */
export function batchInUnit(unit: TradeUnit, batch: Data): Data {
  const costs = batchCosts.filter((field) => number(batch[field]));
  const { SalesRate, MRP } = pricesOfBatch(unit, batch);
  return {
    ...batch,
    ...Object.fromEntries(costs.map((field) => [field, payable(number(batch[field]) * unit.Conversion)])),
    ...(SalesRate && { SalesRate }),
    ...(MRP && { MRP }),
  };
}

/** The same batch as it is stored, with prices by the piece. */
export function batchByPiece({ Conversion, ChargedFor }: TradeUnit, batch: Data): Data {
  // What a batch has cost is shared by all of its pieces.
  const holds: Record<string, number> = { ...ChargedFor, PurchaseRate: Conversion };
  const prices = [...batchCosts, ...batchPrices].filter((field) => number(batch[field]));
  const pieces = prices.map((field) => [field, roundTo(number(batch[field]) / (holds[field] ?? Conversion), 8)]);
  return { ...batch, ...Object.fromEntries(pieces) };
}

/**
 * A batch whose row got another unit after its prices were typed. Like the quantity, they are now those of the new unit. Those that
 * came from the product do so again.
 */
export function batchInOther(before: TradeUnit, now: TradeUnit, batch: Data): Data {
  const usual = batchPrices.filter((field) => number(batch[field]) === before[field]);
  const { UnitID, Conversion } = now;
  return { ...batch, ...Object.fromEntries(usual.map((field) => [field, now[field]])), UnitID, Conversion };
}

/** A price by the piece may have been typed for a pack, and be none that anybody can pay. */
function payable(price: number): number {
  const typed = roundTo(price, 4);
  return Math.abs(price - typed) < 1e-5 ? typed : roundTo(price, 2);
}

/**
 * The units that a row can choose from: those of its product, and its own if the product has it no more. What came from another
 * document keeps its unit, unless it goes back.
 */
export function unitNames({ store }: Context, { ProductID, UnitID, RefBillingID }: Data, goesBack = false): Data[] {
  const own = [number(UnitID)].filter(Boolean);
  const isKept = number(RefBillingID) && !goesBack;
  const all = isKept ? own : unitsOf(store.get('Product', ProductID) ?? {}).map((unit) => unit.UnitID);
  return [...new Set([...all, ...own])].map((id) => ({
    ComboID: id,
    ComboName: store.get('UnitName', id)?.ComboName ?? '',
  }));
}

/** In what stock is counted, for goods that also go in packs: rows may speak of these. */
export function pieceNameOf(store: Store, ProductID: unknown): string {
  const units = unitsOf(store.get('Product', ProductID) ?? {});
  return units.length > 1 ? (store.get('UnitName', units[0].UnitID)?.ComboName ?? '') : '';
}

/** The unit of a row, which has to be one of its product. */
export function unitOf(context: Context, product: Data, unitID: unknown, day = ''): TradeUnit {
  const units = tradeUnits(context, product, day);
  const unit = number(unitID) ? units.find(({ UnitID }) => UnitID === number(unitID)) : units[0];
  const name = context.store.get('UnitName', unitID)?.ComboName ?? 'This';
  if (!unit) throw new Refusal(`${name} is no unit of "${product.ProductName}".`);
  return unit;
}

/** The unit in which a row counts, also where the product has lost it since. */
export function unitOfRow(context: Context, row: Data, day = ''): TradeUnit {
  const product = context.store.get('Product', row.ProductID) ?? {};
  const units = tradeUnits(context, product, day);
  const known = units.find(({ UnitID }) => UnitID === number(row.UnitID));
  if (known || !number(row.UnitID)) return known ?? units[0];
  const Conversion = number(row.Conversion) || 1;
  const rates = rateFields.map((field) => [field, roundTo(number(units[0][field]) * Conversion, 4)]);
  const ChargedFor = { SalesRate: Conversion, MRP: Conversion, PurchaseRate: Conversion };
  return { ...units[0], UnitID: number(row.UnitID), Conversion, ...Object.fromEntries(rates), ChargedFor } as TradeUnit;
}
