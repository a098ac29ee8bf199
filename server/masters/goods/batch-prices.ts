import type { DatabaseSync } from 'node:sqlite';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import type { Context, Place } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { number, only } from '../../basics/values.ts';
import { setup } from '../business/settings.ts';

/*
 * What a batch is sold for. The place that has brought it first says so, also for those to which its goods travel. Another one that
 * buys the same batch itself, such as a sister company, or that types a price of its own, has its own from then on: no place changes
 * what another one asks. What such a place sends on costs there what it does here: the receiver names it in `FromLocationID`.
 */

/**
 * What a query asks to find all that ever moved of a batch, by its product and its id. Movements are sorted by companies first: if
 * none is named, the database reads them all.
 */
export const ofBatch = `CompanyID IN (SELECT id FROM records WHERE kind = 'Company') AND ProductID = ? AND BatchID = ?`;

/** Whether batches are sold at prices of their own. Else all batches of a product are at its rate, whatever was once said of them. */
export const batchesHavePrices = (store: Store): boolean => isOn(setup(store).Company.ApplyRatesFromProductMaster);

/** At what a piece of a batch is sold; 0 where its product says it. */
export const batchRate = (store: Store, batch: Data | undefined): number =>
  batchesHavePrices(store) ? number(batch?.SalesRate) : 0;

type Where = Pick<Place, 'CompanyID' | 'LocationID'>;

export const pricesOfPlaces = ['SalesRate', 'MRP', 'MarkUp'] as const;
const fields = pricesOfPlaces.join(' ');
export const isPrice = (field: string): boolean => (pricesOfPlaces as readonly string[]).includes(field);

const isAt =
  ({ CompanyID, LocationID }: Where) =>
  (own: Data): boolean =>
    own.CompanyID === CompanyID && own.LocationID === LocationID;

const rowOf = (place: Where, batch: Data): Data | undefined => (batch.Prices as Data[] | undefined)?.find(isAt(place));

/** What a place says of the price, or the one from which its goods were sent. */
function ownPrices(place: Where, batch: Data): Data | undefined {
  const row = rowOf(place, batch);
  return row?.FromLocationID ? rowOf({ ...place, LocationID: row.FromLocationID }, batch) : row;
}

/** A batch with the prices that hold at a place. */
export function batchAt<Batch extends Data | undefined>(place: Where, batch: Batch): Batch {
  const own = batch && ownPrices(place, batch);
  return own ? { ...batch, ...only(fields, own) } : batch;
}

/** Whether a batch has the prices of another place as long as this one says nothing. */
export function followsOther(database: DatabaseSync, place: Where, batch: Data): boolean {
  const row = rowOf(place, batch);
  if (row) return !!row.FromLocationID;
  const first = database
    // Without the sign all movements might be read in their order, to find the first of this batch.
    .prepare(`SELECT CompanyID, LocationID FROM movements WHERE ${ofBatch} AND QtyIn > 0 ORDER BY +VouID LIMIT 1`)
    .get(number(batch.ProductID), number(batch.BatchID));
  return !!first && !isAt(place)(first);
}

/** A stored batch with what a place says of it. Its prices hold there, everything else is true of the goods wherever they lie. */
export function batchSaidAt({ database }: Pick<Context, 'database'>, place: Where, stored: Data, said: Data): Data {
  const isPriced = Object.keys(said).some(isPrice);
  if (!isPriced || !(rowOf(place, stored) || followsOther(database, place, stored))) return { ...stored, ...said };
  const own = {
    ...only(fields, batchAt(place, stored)),
    ...only(fields, said),
    ...only('CompanyID LocationID', place),
  };
  const facts = Object.fromEntries(Object.entries(said).filter(([field]) => !isPrice(field)));
  const others = ((stored.Prices ?? []) as Data[]).filter((row) => !isAt(place)(row));
  return { ...stored, ...facts, Prices: [...others, own] };
}

/** A batch into which another one is folded. Places that had a price of their own only for that one keep it. */
export function withPricesOf(from: Data, to: Data): Data {
  const own = ((from.Prices ?? []) as Data[]).filter((row) => !rowOf(row as Where, to));
  return own.length ? { ...to, Prices: [...((to.Prices ?? []) as Data[]), ...own] } : to;
}

/** A batch that has again the prices that hold elsewhere. */
export const withoutPricesAt = (place: Where, batch: Data): Data => ({
  ...batch,
  Prices: ((batch.Prices ?? []) as Data[]).filter((row) => !isAt(place)(row)),
});

/**
 * A batch of which some was sent to another place of the company, by the voucher with which it came in there. Where nothing of it ever
 * came by another one, and nobody has said a price, the sender's holds.
 */
export function batchSentTo(database: DatabaseSync, from: Where, to: Where, batch: Data, voucher: number): Data {
  const known = rowOf(to, batch);
  const sender = rowOf(from, batch);
  const FromLocationID = sender && (sender.FromLocationID ?? from.LocationID);
  const isSaid = known && !known.FromLocationID;
  if (isSaid || known?.FromLocationID === FromLocationID || FromLocationID === to.LocationID) return batch;
  const other = database
    .prepare(
      `SELECT 1 FROM movements WHERE ${ofBatch} AND CompanyID = ? AND LocationID = ? AND QtyIn > 0 AND VouID <> ?`,
    )
    .get(number(batch.ProductID), number(batch.BatchID), to.CompanyID, to.LocationID, voucher);
  if (other) return batch;
  const { Prices, ...rest } = withoutPricesAt(to, batch);
  const own = FromLocationID ? [{ ...only('CompanyID LocationID', to), FromLocationID }] : [];
  return { ...rest, Prices: [...Prices, ...own] };
}
