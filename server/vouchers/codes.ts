import { type Data, isOn } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import type { Context } from '../context.ts';
import { number } from '../values.ts';

/** What a typed or scanned code stands for: an article, perhaps one batch of it; or why nobody can say. */
export type Found = { product: Data; batch?: Data } | { problem: string };

const same = (one: unknown, other: string): boolean =>
  String(one ?? '')
    .trim()
    .toLowerCase() === other;

/** Every batch of a name: two articles may have batches that are called alike. */
const batchesNamed = ({ store }: Context, code: string): Data[] =>
  store.list('Batch', code).filter(({ BatchName, IsInactive }) => same(BatchName, code) && !isOn(IsInactive));

/** Labels of batches whose name alone would not do begin with the code of their article. */
export const labelOf = (context: Context, product: Data, batch: Data): string =>
  batchesNamed(context, String(batch.BatchName).trim().toLowerCase()).length > 1
    ? `${product.AliasName} ${batch.BatchName}`
    : String(batch.BatchName);

/** The batches of an article that lie at this location. */
function batchesHere({ database, store, place }: Context, product: number): Data[] {
  const rows = database
    .prepare(
      `SELECT BatchID, sum(QtyIn - QtyOut) AS pieces FROM movements
       WHERE CompanyID = ? AND ProductID = ? AND LocationID = ? AND BatchID > 0 GROUP BY BatchID`,
    )
    .all(place.CompanyID, product, place.LocationID);
  return rows
    .filter(({ pieces }) => roundTo(Number(pieces), 4) > 0)
    .flatMap(({ BatchID }) => store.get('Batch', BatchID) ?? []);
}

/**
 * Looks a code up: a product's code, barcode or exact name, a batch, or one of our own labels. Whoever scans an article
 * that is kept in batches gets the only one that lies here.
 */
export function findCode(context: Context, text: unknown): Found {
  const { store } = context;
  const typed = String(text ?? '').trim();
  const code = typed.toLowerCase();
  if (!code) return { problem: 'Enter a product code.' };
  const batches = batchesNamed(context, code);
  const products = store
    .productsCoded(code)
    .filter(({ IsInActive, IsInactive }) => !isOn(IsInActive) && !isOn(IsInactive));
  const own = products.find(({ AliasName, Barcode }) => [AliasName, Barcode].some((name) => same(name, code)));
  if (!own && batches.length === 1) {
    const [batch] = batches;
    const product = store.get('Product', batch.ProductID);
    if (product) return { product, batch };
  }
  if (!own && batches.length > 1) {
    const names = batches.map(({ ProductID }) => `"${store.get('Product', ProductID)?.ProductName}"`).join(', ');
    return { problem: `Several products have a batch "${typed}": ${names}. Scan the label of the right one.` };
  }
  const labelled = own ? undefined : ofLabel(context, code);
  if (labelled) return labelled;
  const product = own ?? products.find(({ ProductName }) => same(ProductName, code));
  if (!product) return { problem: `No product has the code "${typed}".` };
  const [only, another] = batchesHere(context, number(product.ProductID));
  return { product, batch: another ? undefined : only };
}

/** Product code and batch name with a blank between them. Either may hold blanks itself. */
function ofLabel(context: Context, code: string): Found | undefined {
  for (let at = code.indexOf(' '); at > 0; at = code.indexOf(' ', at + 1)) {
    const [article, name] = [code.slice(0, at), code.slice(at + 1)];
    for (const batch of batchesNamed(context, name)) {
      const product = context.store.get('Product', batch.ProductID);
      if (product && same(product.AliasName, article)) return { product, batch };
    }
  }
  return undefined;
}
