import { withoutBatch } from '../../../src/app/core/constants/vocabulary.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { batchLabelled } from '../../masters/goods/label-codes.ts';
import { isGone, keepsBatches } from '../../masters/goods/products.ts';

/**
 * What a typed or scanned code stands for: an article, perhaps one batch of it; or why nobody can say. `isOfBatch` tells that the
 * code is that of the batch itself, and not of an article that has no other here.
 */
type Found = { product: Data; batch?: Data; isOfBatch?: boolean } | { problem: string };

const same = (one: unknown, other: string): boolean =>
  String(one ?? '')
    .trim()
    .toLowerCase() === other;

/** Every batch of a name: two articles may have batches that are called alike. */
const batchesNamed = ({ store }: Context, code: string): Data[] =>
  store.list('Batch', code).filter(({ BatchName }) => same(BatchName, code));

/** The batches of an article that lie at this location. */
function batchesHere({ database, store, place }: Context, product: Data): Data[] {
  if (!keepsBatches(store, product)) return [];
  const rows = database
    .prepare(
      `SELECT BatchID, sum(QtyIn - QtyOut) AS pieces FROM movements
       WHERE CompanyID = ? AND ProductID = ? AND LocationID = ? GROUP BY BatchID`,
    )
    .all(place.CompanyID, product.ProductID, place.LocationID);
  return rows
    .filter(({ pieces }) => roundTo(Number(pieces), 4) > 0)
    .flatMap(({ BatchID }): Data | Data[] =>
      BatchID ? (store.get('Batch', BatchID) ?? []) : [{ ...withoutBatch, ProductID: product.ProductID }],
    );
}

/**
 * Looks a code up: one of our own labels, a product's code, barcode or exact name, or a batch. Whoever scans an article
 * that is kept in batches gets the only one that lies here. What is inactive is found for those alone who take it back.
 */
export function findCode(context: Context, text: unknown, withInactive = false): Found {
  const { store, place } = context;
  const typed = String(text ?? '').trim();
  const code = typed.toLowerCase();
  if (!code) return { problem: 'Enter a product code.' };
  const isSold = (product: Data | undefined): product is Data =>
    !!product && (withInactive || !isGone(product, place.LocationID));
  const isOffered = (batch: Data) => withInactive || !isOn(batch.IsInactive);

  const label = batchLabelled(context, typed);
  if (label) {
    const batch = store.get('Batch', label);
    const product = store.get('Product', batch?.ProductID);
    if (!batch || !product) return { problem: `The goods with the label "${typed}" are not in the books any more.` };
    if (isSold(product) && isOffered(batch)) return { product, batch, isOfBatch: true };
    return { problem: `"${product.ProductName}" (${batch.BatchName}) is inactive.` };
  }

  const products = store.productsCoded(code).filter(isSold);
  // Older books may have two codes that differ in capitals only.
  const codes = ({ AliasName, Barcode }: Data) => [AliasName, Barcode].map((own) => String(own ?? '').trim());
  const own =
    products.find((product) => codes(product).includes(typed)) ??
    products.find((product) => codes(product).some((name) => same(name, code)));
  const labelled = own
    ? []
    : batchesWith(context, code).filter(({ product, batch }) => isSold(product) && isOffered(batch));
  if (labelled.length === 1) return { ...labelled[0], isOfBatch: true };
  if (labelled.length) {
    const names = labelled.map(({ product }) => `"${product.ProductName}"`).join(', ');
    return { problem: `Several products have a batch "${typed}": ${names}. Scan the label of the right one.` };
  }
  const product = own ?? products.find(({ ProductName }) => same(ProductName, code));
  if (!product) return { problem: `No product has the code "${typed}".` };
  return withOnlyBatch(context, product, withInactive);
}

/** An article that somebody has chosen, with the only batch of it that lies here. */
export function findChosen(context: Context, ProductID: unknown, withInactive = false): Found {
  const product = context.store.get('Product', ProductID);
  if (!product) return { problem: 'This product does not exist any more.' };
  if (!withInactive && isGone(product, context.place.LocationID))
    return { problem: `"${product.ProductName}" is inactive.` };
  return withOnlyBatch(context, product, withInactive);
}

function withOnlyBatch(context: Context, product: Data, withInactive: boolean): Found {
  const [only, another] = batchesHere(context, product).filter((batch) => withInactive || !isOn(batch.IsInactive));
  return { product, batch: another ? undefined : only };
}

/** The batches that a label can mean: those of its name, or the one that has the code of its product before its name. */
function batchesWith(context: Context, code: string): { product: Data; batch: Data }[] {
  const { store } = context;
  const withProduct = (batch: Data) => {
    const product = store.get('Product', batch.ProductID);
    return product ? [{ product, batch }] : [];
  };
  const named = batchesNamed(context, code).flatMap(withProduct);
  if (named.length || !code.includes(' ')) return named;
  // Either part may hold blanks itself, so all batches are looked through at once, and not for each blank.
  return store
    .batchesEnding(code)
    .flatMap(withProduct)
    .filter(({ product, batch }) => same(`${String(product.AliasName ?? '').trim()} ${batch.BatchName}`, code))
    .slice(0, 1);
}
