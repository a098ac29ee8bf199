import type { DatabaseSync } from 'node:sqlite';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { transaction } from '../../basics/database.ts';
import { Store } from '../../basics/store.ts';
import { dayOf, dayText, today } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { drop, forget, keep } from '../business/keeping.ts';
import { batchAt, ofBatch, pricesOfPlaces } from './batch-prices.ts';
import { batchTypedAt } from './batches-by-hand.ts';
import { markUpOf, soldFor } from './mark-ups.ts';
import { seesCosts } from './products.ts';
import { gramsInOne, weightsOfOne } from './weighed-pieces.ts';

const money = (value: number): number => roundTo(value, 2);

/** What a batch shows of the purchase that brought it. It is looked up each time and never stored with the batch. */
const ofPurchase = ['ProductName', 'PurchaseQty', 'AccountName', 'DocNo', 'VouDate'];
/** What only those see who may know what goods cost. */
const costs = ['PurchaseRate', 'Discount', 'CostRate', 'AdditionalCost', 'MarkUp'].concat(
  [1, 2, 3, 4, 5].map((place) => `AdditionalCost${place}`),
);

/** The prices of a batch. Those that were typed for a pack have more places by the piece than anybody wants to read. */
const prices = ['PurchaseRate', 'CostRate', 'SalesRate', 'MRP'];
const readable = (price: unknown): number => roundTo(number(price), 4);

export const batchesOf = (store: Store, productID: unknown): Data[] => store.batchesOf(number(productID));

/**
 * The batch of a product that leaves this place next, among those that have a price: the one that expires first. Where none lies
 * here, the newest one.
 */
export function nextBatch({ database, store, place }: Context, productID: unknown): Data | undefined {
  const lying = database
    .prepare('SELECT DISTINCT BatchID FROM lying WHERE CompanyID = ? AND LocationID = ? AND ProductID = ? AND Qty > 0')
    .all(place.CompanyID, place.LocationID, number(productID));
  const expiry = (batch: Data) => expiryOf(batch) || '9999';
  const leaves = (batch: Data | undefined): batch is Data =>
    number(batch?.SalesRate) > 0 && !isOn(batch!.Locked) && !isOn(batch!.IsInactive) && expiry(batch!) >= today();
  const [next] = lying
    .map(({ BatchID }) => batchAt(place, store.get('Batch', BatchID)))
    .filter(leaves)
    .toSorted((one, other) => expiry(one).localeCompare(expiry(other)));
  return (
    next ??
    batchesOf(store, productID)
      .map((batch) => batchAt(place, batch))
      .findLast(leaves)
  );
}

/** Under what the photographs of a batch are kept. */
export const photographOwner = (batchID: unknown): string => `Batch ${number(batchID)}`;

function purchaseOf({ database, store }: Context, { ProductID, BatchID }: Data): Data {
  const first = database
    .prepare(
      `SELECT VouID, AccountID, FullNo, vouchers.VouDate, vouchers.data ->> '$.TDTO.DocNo' AS DocNo, sum(QtyIn) AS PurchaseQty
       FROM movements CROSS JOIN vouchers USING (VouID) WHERE movements.${ofBatch} AND QtyIn > 0
       GROUP BY VouID ORDER BY vouchers.VouDate, VouID LIMIT 1`,
    )
    .get(number(ProductID), number(BatchID)) as Data | undefined;
  if (!first) return {};
  const { AccountName = '' } = store.get('Account', first.AccountID) ?? {};
  const { PurchaseQty, DocNo, FullNo, VouDate } = first;
  return { PurchaseQty, AccountName, DocNo: DocNo || FullNo, VouDate: dayText(VouDate) };
}

/** The last day on which a batch may be sold; "" if it does not expire. */
export const expiryOf = ({ Expiry }: Data): string => dayOf(Expiry);

/** A batch as its screen shows it, which writes "Markup" and "Weight" where vouchers write "MarkUp" and "GrossWeight". */
export function toldBatch(context: Context, stored: Data): Data {
  const { Prices: _, ByHand: __, ...batch } = batchAt(context.place, stored);
  const shown = Object.fromEntries(
    prices.filter((field) => batch[field]).map((field) => [field, readable(batch[field])]),
  );
  const hidden = seesCosts(context) ? {} : Object.fromEntries(costs.map((field) => [field, 0]));
  const { MarkUp, GrossWeight: Weight, ...record } = { ...batch, ...shown, ...hidden } as Data;
  return { ...record, Markup: MarkUp, Weight, ...purchaseOf(context, batch) };
}

/** Stores a batch. Two products may have batches of one name, one product may not. */
export function saveBatch(context: Context, { Markup, Weight: GrossWeight, ...sent }: Data): void {
  const { store } = context;
  const stored = store.get('Batch', sent.BatchID);
  const before = batchAt(context.place, stored);
  const BatchName = String(sent.BatchName ?? '').trim();
  const ProductID = number(before?.ProductID ?? sent.ProductID);
  const product = store.get('Product', ProductID);
  if (!product) throw new Refusal('Open this from a product, so that the batch belongs to one.');
  const same = batchesOf(store, ProductID).find(
    (other) => other.BatchID !== before?.BatchID && String(other.BatchName).toLowerCase() === BatchName.toLowerCase(),
  );
  if (same) throw new Refusal(`"${product.ProductName}" has a batch "${same.BatchName}" already.`);
  const batch: Data = { ...sent, MarkUp: number(Markup), GrossWeight, ProductID, BatchName };
  for (const field of ['MfgDate', 'Expiry']) if (batch[field]) batch[field] = dayOf(batch[field]);
  for (const field of ofPurchase) delete batch[field];
  // Labels may have been printed while somebody had the batch open.
  batch.PrintCount = number(before?.PrintCount);
  if (!seesCosts(context)) for (const field of costs) batch[field] = before?.[field] ?? 0;
  // A price that nobody has changed stays exact.
  for (const field of prices)
    if (before && number(batch[field]) === readable(before[field])) batch[field] = before[field];
  if (['PurchaseRate', 'CostRate', 'SalesRate', 'MRP'].some((field) => number(batch[field]) < 0))
    throw new Refusal('Rates cannot be negative.');
  // Other places go on with the prices that they have.
  const isPriced = !before || pricesOfPlaces.some((field) => number(batch[field]) !== number(before[field]));
  if (!isPriced) for (const field of pricesOfPlaces) delete batch[field];
  const kept = stored ? batchTypedAt(context, context.place, stored, batch) : batch;
  transaction(context.database, () => weighAnew(context.database, keep(context, 'Batch', kept, ['ProductMaster'])));
}

/** Takes a product out of the book, unless something needs it. Its batches go along: whatever has one of them has the product too. */
export function dropProduct(context: Context, productID: unknown): void {
  transaction(context.database, () => {
    for (const { BatchID } of batchesOf(context.store, productID)) forget(context, 'Batch', BatchID);
    drop(context, 'Product', productID, ['ProductMaster']);
  });
}

/** How many times higher the rates are that hold the tax of some goods: those at which they are bought, and at which they are sold. */
export interface TaxInRates {
  bought: number;
  sold: number;
}

/**
 * What follows from a typed rate. The purchase rate less its discount, with all further costs, is the cost; the mark-up on
 * it makes the sales rate; and a typed sales rate changes the mark-up.
 */
export function batchRates(batch: Data, typed: string, tax: TaxInRates): Data {
  const further = [1, 2, 3, 4, 5].reduce((sum, place) => sum + number(batch[`AdditionalCost${place}`]), 0);
  const bought = (number(batch.PurchaseRate) * (1 - number(batch.Discount) / 100)) / tax.bought;
  const isCostTyped = ['CostRate', 'SalesRate', 'MarkUp'].includes(typed);
  const CostRate = isCostTyped ? number(batch.CostRate) : money(bought + further);
  // What is added to the cost afterwards has to be earned too.
  const cost = CostRate + number(batch.AdditionalCost);
  const markup = number(batch.Markup);
  const follows = typed !== 'SalesRate' && (markup || typed === 'MarkUp') && cost;
  const SalesRate = follows ? soldFor(cost, markup, tax.sold, batch.MRP) : number(batch.SalesRate);
  const Markup = follows || !cost || !SalesRate ? markup : markUpOf(cost, SalesRate, tax.sold);
  return { ...batch, CostRate, SalesRate, Markup };
}

/** Goods that came without batches have none to name when they leave. So not all products can begin with them while some lie here. */
export function refuseLooseGoods({ database, store }: Context): void {
  const loose = database.prepare('SELECT ProductID FROM lying WHERE BatchID = 0 AND Qty LIMIT 1').get();
  if (!loose) return;
  const { ProductName } = store.get('Product', loose.ProductID) ?? {};
  throw new Refusal(
    `Goods lie here without batches, such as "${ProductName}". Only while there are none can all products be kept in batches.`,
  );
}

/** Gives all that ever moved of a batch, or of a product without batches, so much weight for one of its first unit. */
const weighMoved = (database: DatabaseSync, { ProductID, BatchID }: Data, gross: number, net = gross): unknown =>
  database
    .prepare(
      `UPDATE movements SET GrossWeight = round((QtyIn + QtyOut) * ?, 4), NetWeight = round((QtyIn + QtyOut) * ?, 4)
       WHERE ${ofBatch}`,
    )
    .run(gross, net, number(ProductID), number(BatchID));

/** Gives all that ever moved of a batch the weight that the batch has now. */
export function weighAnew(database: DatabaseSync, batch: Data): void {
  if (!number(batch.GrossWeight)) return;
  const { GrossWeight, NetWeight } = weightsOfOne(new Store(database), batch);
  weighMoved(database, batch, GrossWeight, NetWeight);
}

/**
 * Weighs what came before the business said that it is a jeweller's. A batch of goods by the gram weighs what lies of it, or what was
 * brought of it where all is sold, unless somebody has typed its weight. Without a batch a gram weighs a gram.
 */
export function weighLate(context: Context): void {
  const { database, store } = context;
  const lying = database.prepare(`SELECT sum(Qty) AS pieces FROM lying WHERE ${ofBatch} AND Qty > 0`);
  for (const product of store.list('Product')) {
    const each = gramsInOne(store, product);
    if (!each) continue;
    weighMoved(database, { ProductID: product.ProductID }, each);
    for (const batch of batchesOf(store, product.ProductID)) {
      const pieces = lying.get(product.ProductID, batch.BatchID)!.pieces || purchaseOf(context, batch).PurchaseQty;
      const weight = number(batch.GrossWeight) ? 0 : roundTo(number(pieces) * each, 4);
      weighAnew(database, weight ? store.put('Batch', { ...batch, GrossWeight: weight, NetWeight: weight }) : batch);
    }
  }
}
