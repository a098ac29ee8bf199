import type { Data } from '../../src/app/kit/data.ts';
import { askFirst, type Context } from '../context.ts';

/** What lies of a batch on one shelf. */
interface Lying {
  BatchID: number;
  ProductID: number;
  LocationID: number;
  WarehouseID: number;
  Qty: number;
}

/**
 * Changes a voucher, or takes it away. Where a batch that it brought was sold meanwhile, so that less than nothing of it is
 * left, the person says first that he means it: what was sold would have cost nothing.
 */
export function askAboutBatches<T>(context: Context, id: number, change: () => T): T {
  const { database, store } = context;
  const moved = database
    .prepare(
      `SELECT DISTINCT CompanyID, ProductID, BatchID FROM movements
       WHERE BatchID > 0 AND VouID IN (SELECT VouID FROM vouchers WHERE VouID = ?1 OR SourceVouID = ?1)`,
    )
    .all(id) as Data[];
  const lying = database.prepare('SELECT * FROM lying WHERE CompanyID = ? AND ProductID = ? AND BatchID = ?');
  const shelves = (): Lying[] =>
    moved.flatMap(
      ({ CompanyID, ProductID, BatchID }) => lying.all(CompanyID, ProductID, BatchID) as unknown as Lying[],
    );
  const keyOf = ({ BatchID, LocationID, WarehouseID }: Lying) => `${BatchID} ${LocationID} ${WarehouseID}`;
  const before = new Map(shelves().map((shelf) => [keyOf(shelf), shelf.Qty]));
  const result = change();
  const missing = shelves().filter((shelf) => shelf.Qty < Math.min(0, before.get(keyOf(shelf)) ?? 0));
  const left = missing.map(({ ProductID, BatchID, Qty }) => {
    const { ProductName } = store.get('Product', ProductID)!;
    return `${Qty} of batch "${store.get('Batch', BatchID)?.BatchName}" of "${ProductName}"`;
  });
  if (left.length)
    askFirst(context, `Goods of this voucher have left already. Then ${left.join(', ')} would be in stock.`);
  return result;
}
