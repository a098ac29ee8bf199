import type { DatabaseSync } from 'node:sqlite';
import { isInBatches, isPharmacy } from '../../../src/app/core/constants/vocabulary.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { today } from '../../basics/time.ts';
import { number, only } from '../../basics/values.ts';
import { ratesOn, taxesInUse } from '../business/gst.ts';
import { specialRights } from '../business/roles.ts';
import { setup } from '../business/settings.ts';
import { taxInPurchases } from './mark-ups.ts';

export const rateFields = ['PurchaseRate', 'CostRate', 'SalesRate', 'MRP'];
export const ratesIn = (record: Data): Data =>
  Object.fromEntries(rateFields.map((field) => [field, Number(record[field]) || 0]));

/** The product's own unit is the first of its units. */
export const unitsOf = (product: Data): Data[] => {
  const { ProductID, UnitID, Unit = 1, Units } = product;
  const own = {
    ProductUnitID: 1,
    ProductID,
    ParentUnitID: 0,
    UnitID,
    SNo: 1,
    Unit,
    Conversion: Unit,
    ...ratesIn(product),
  };
  return Units?.length ? Units : [own];
};

/** The rows of a list for all locations: who has none of his own has what the product began with. */
const everywhere = (store: Store, rows: readonly Data[], common: Data): Data[] => [
  ...rows,
  ...store
    .list('Location')
    .filter(({ LocationID }) => !rows.some((row) => row.LocationID === LocationID))
    .map(({ LocationID }) => ({ ...common, LocationID })),
];

/** The rates of a product in its own unit at every location. */
function ratesEverywhere(store: Store, product: Data): Data[] {
  const { ProductUnitID } = unitsOf(product)[0];
  const own = ((product.Rates ?? []) as Data[]).filter((row) => row.ProductUnitID === ProductUnitID);
  return everywhere(store, own, { ProductUnitID, ...ratesIn(product) });
}

/** A product with other rates at one location. The others keep the rates that they have now, of their own or not. */
export function withRatesAt(store: Store, product: Data, location: number, rates: Data): Data {
  const units = unitsOf(product);
  const [{ ProductUnitID }] = units;
  const rows = ratesEverywhere(store, product).map((row) => (row.LocationID === location ? { ...row, ...rates } : row));
  const ofOthers = ((product.Rates ?? []) as Data[]).filter((row) => row.ProductUnitID !== ProductUnitID);
  // A location that opens later begins with those of the first.
  const common = ratesIn(rows[0]);
  return {
    ...product,
    ...common,
    Units: [{ ...units[0], ...common }, ...units.slice(1)],
    Rates: [...rows, ...ofOthers],
  };
}

/**
 * A product with other prices for one of a unit at a location. A box that has its own price gets the new one, wherever it is sold, and what
 * follows from a mark-up holds for its pieces, too: these have cost as much more. Others cost as much as their pieces.
 */
export function withRatesOfUnit(store: Store, product: Data, location: number, row: Data, rates: Data): Data {
  const [first, ...packs] = unitsOf(product);
  const pack = packs.find(({ UnitID }) => UnitID === row.UnitID);
  const own = Object.keys(rates).filter((field) => number(pack?.[field]));
  const ofPiece = Object.keys(rates)
    .filter((field) => !own.includes(field) || (field === 'SalesRate' && row.MarkUpBy === 'MarkUp'))
    .map((field) => {
      const each = roundTo(number(rates[field]) / (number(row.Conversion) || 1), 2);
      // Single pieces may be dearer than those of a box, and stay so.
      const piece = number(ratesAt(product, location)[field]);
      return [field, own.includes(field) ? roundTo((piece * number(rates[field])) / number(pack![field]), 2) : each];
    });
  const Units = [first, ...packs.map((unit) => (unit === pack ? { ...unit, ...only(own.join(' '), rates) } : unit))];
  const rated = own.length ? { ...product, Units } : product;
  return ofPiece.length ? withRatesAt(store, rated, location, Object.fromEntries(ofPiece)) : rated;
}

export const costFields = ['CostRate', 'PurchaseRate'];
const withoutCosts = (row: Data): Data => ({ ...row, ...Object.fromEntries(costFields.map((field) => [field, 0])) });

/** Whether any voucher has the product. */
export const isInVouchers = (database: DatabaseSync, productID: number): boolean =>
  !!database.prepare('SELECT 1 FROM items WHERE ProductID = ? LIMIT 1').get(productID);

/** A product in the parts that its screen shows, without costs for those who may not know them. */
export function productParts(context: Context, complete: Data): Data {
  const { store, database } = context;
  const told = seesCosts(context) ? (row: Data) => row : withoutCosts;
  const product: Data = { ...told(complete), Units: complete.Units?.map(told), Rates: complete.Rates?.map(told) };
  const { Details = [], Rates = [], Units: _, ...ProductDTO } = product;
  const units = unitsOf(product);
  const { ProductUnitID } = units[0];
  const others = (Rates as Data[]).filter((row) => row.ProductUnitID !== ProductUnitID);
  const supplier = store.get('Account', Details[0]?.SupplierAccountID);
  return {
    ProductDTO,
    IsProductUsedInVouchers: isInVouchers(database, product.ProductID),
    IsProductUnitExist: units.length > 1,
    PDetailsCombo: everywhere(store, Details, {}),
    PULCombo: [...ratesEverywhere(store, product), ...others],
    PUCombo: units,
    AMDTO: supplier ? { AccountID: supplier.AccountID, AccountName: supplier.AccountName } : {},
  };
}

/** Whether the caller may know what goods cost the business. */
export const seesCosts = (context: Context): boolean =>
  context.isAdmin || (context.caller.kind === 'User' && isOn(specialRights(context).CanViewCostRate));

/** What is usually paid for goods, without the tax that their purchase rate may hold. */
export const untaxedRate = (store: Store, rates: Data): number =>
  roundTo(number(rates.PurchaseRate) / taxInPurchases(store, rates), 4);

/** At what rate goods stay in the business and become others: what they cost, or else the usual price of a purchase. */
export const insideRate = (store: Store, rates: Data): number => number(rates.CostRate) || untaxedRate(store, rates);

/** Products as they are at the place on a day, with as much of them as the caller may know. */
export function productsFor(context: Context, day = ''): (product: Data) => Data {
  const complete = productsAt(context, day);
  if (seesCosts(context)) return complete;
  return (product) => ({ ...complete(product), CostRate: 0, PurchaseRate: 0 });
}

/** What a product has for itself at a location: its usual discounts, limits, shelves and so on. */
export const detailsAt = ({ Details = [] }: Data, LocationID: number): Data =>
  (Details as Data[]).find((row) => row.LocationID === LocationID) ?? {};

/** A product with something else for itself at one location. */
export function withDetailsAt(product: Data, LocationID: number, details: Data): Data {
  const { Details = [] } = product;
  const own = { ...detailsAt(product, LocationID), LocationID, ...details };
  const isKnown = (Details as Data[]).some((row) => row.LocationID === LocationID);
  return {
    ...product,
    Details: isKnown ? Details.map((row: Data) => (row.LocationID === LocationID ? own : row)) : [...Details, own],
  };
}

/** The same for lists. Where a location has nothing for itself, they tell what holds at the first one. */
export const detailsShown = (product: Data, LocationID: number): Data => {
  const own = detailsAt(product, LocationID);
  return own.LocationID ? own : (product.Details?.[0] ?? {});
};

/** What is usually added to the cost of a product at a location, in per cent. */
export const usualMarkUp = (store: Store, product: Data, LocationID: number): number =>
  number(detailsAt(product, LocationID).DefaultMarkup) || number(setup(store).Company.DefaultMargin);

/** Whether a product is bought and sold no more, at all or at one location. */
export const isGone = (product: Data, LocationID: number): boolean =>
  isOn(product.IsInActive) || isOn(detailsAt(product, LocationID).IsInactive);

/** How products are kept in stock: as each of them says, unless the business wants all in batches, or keeps no stock at all. */
export function keptInStock(store: Store): (product: Data) => { MaintainBatchwise: boolean; NoInventory: boolean } {
  const { MaintainBatchwiseForAllProducts, DisableInventory } = setup(store).Company;
  return (product) => ({
    MaintainBatchwise: isOn(MaintainBatchwiseForAllProducts) || isOn(product.MaintainBatchwise),
    NoInventory: isOn(DisableInventory) || isOn(product.NoInventory),
  });
}

/** Whether the goods of a product, as it is stored, are known by their batches. */
export const keepsBatches = (store: Store, product: Data): boolean =>
  isInBatches({ ...product, ...keptInStock(store)(product) });

/** Whether the goods of a product, as it is stored, have a date on which they expire. All goods of a pharmacy do. */
export const expires = (store: Store, product: Data): boolean =>
  isOn(product.HasExpiryDate) || isPharmacy(setup(store).Company);

type Complete = (product: Data) => Data;
const known = new WeakMap<Context, Map<string, Complete>>();

/** Gives products the rates of the place and the tax of a day. Rates and taxes are read once for a request, not for each row. */
export function productsAt(context: Context, day = ''): Complete {
  const days = known.get(context) ?? new Map<string, Complete>();
  known.set(context, days);
  const complete = days.get(day) ?? completeAt(context, day);
  days.set(day, complete);
  return complete;
}

/** What a product costs and is sold for at a location: by its own rates there, or by those of the product. */
export function ratesAt(product: Data, LocationID: number): Data {
  const { Rates = [] } = product;
  if (!Rates.length) return product;
  const { ProductUnitID } = unitsOf(product)[0];
  return (
    (Rates as Data[]).find((row) => row.LocationID === LocationID && row.ProductUnitID === ProductUnitID) ?? product
  );
}

function completeAt({ store, place }: Context, day: string): Complete {
  const taxes = ratesOn(store, day || today());
  const inUse = taxesInUse(store, day || today());
  const kept = keptInStock(store);
  return (product) => {
    const { Details: _, Units: __, Rates: ___, ...plain } = product;
    const rates = ratesAt(product, place.LocationID);
    const { IGSTRate = product.GSTRate, Tax3Rate = 0 } = taxes.get(product.GSTClassID) ?? {};
    return {
      ...plain,
      ...(rates !== product && { ...ratesIn(rates), WholesaleRate: rates.WholesaleRate }),
      ...inUse({ GSTRate: IGSTRate, Tax3Rate }),
      ...kept(product),
      IsInActive: isGone(product, place.LocationID),
    };
  };
}
