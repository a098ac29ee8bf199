import { directionOf } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { askFirst, type Context, Refusal } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import type { Voucher } from '../record/voucher.ts';
import { lyingIn, mostElsewhere, rowsNameWarehouses } from '../stock/warehouses-of-rows.ts';

/**
 * Looks at the shelves before a voucher is stored. What it answers looks once more afterwards, and refuses goods of which the
 * usual warehouse had too few while another one has some, unless somebody has said from where they leave. What was saved before
 * stays as it is. The refusal names the row, so that the screen can ask.
 */
export function watchSources(context: Context, voucher: Voucher): (VouID: number) => void {
  const { kind, items, VoucherTypeID, LocationID } = voucher;
  if (!rowsNameWarehouses(context, kind, VoucherTypeID)) return () => undefined;
  const divided = new Set(voucher.splits.map(({ BillingID }) => BillingID));
  const rows = items.filter((row) => directionOf(kind, row) === 1 && !row.BatchID && !divided.has(row.BillingID));
  const lying = (row: BDDTO) => lyingIn(context, voucher, row.ProductID);
  const before = new Map(rows.map((row) => [row.ProductID, lying(row)]));
  return (VouID) => {
    const left = prepared(
      context.database,
      'SELECT WarehouseID FROM movements WHERE VouID = ? AND BillingID = ? AND LocationID = ? AND QtyOut > 0',
    );
    // The row that was typed last is the one for which too little was left.
    for (const row of rows.toReversed()) {
      const now = lying(row);
      for (const from of left.all(VouID, row.BillingID!, LocationID)) {
        const WarehouseID = Number(from.WarehouseID);
        const [had, has] = [before.get(row.ProductID)!, now].map((shelves) => shelves.get(WarehouseID) ?? 0);
        if (has >= Math.min(0, had) || !mostElsewhere(context, now, WarehouseID)) continue;
        const { WarehouseName } = context.store.get('Warehouse', WarehouseID) ?? {};
        // What the voucher itself took before it was changed can be taken again.
        const free = lyingIn(context, voucher, row.ProductID, VouID).get(WarehouseID) ?? 0;
        const there = roundTo(Math.max(0, free) / (number(row.Conversion) || 1), 4);
        throw new Refusal(
          `"${WarehouseName}" has only ${there} of "${row.ProductName}". Say from which warehouses it leaves.`,
          { UnsaidRow: items.indexOf(row) + 1 },
        );
      }
    }
  };
}

/** What lies of some goods on one shelf. */
interface Lying {
  BatchID: number;
  ProductID: number;
  LocationID: number;
  WarehouseID: number;
  Qty: number;
}

/**
 * Changes a voucher, or takes it away. Where less than nothing is left then of a batch that it brought, because that was sold
 * meanwhile, the person says first that he means it: what was sold would have cost nothing. So he does where its goods were put on
 * another shelf: this one would owe them.
 */
export function askAboutShelves<T>(context: Context, id: number, change: () => T): T {
  const { database, store } = context;
  const moved = prepared(
    database,
    `SELECT DISTINCT CompanyID, ProductID, BatchID FROM movements
     WHERE (BatchID > 0 OR QtyIn > 0) AND VouID IN (SELECT VouID FROM vouchers WHERE VouID = ?1 OR SourceVouID = ?1)`,
  ).all(id) as Data[];
  const lying = prepared(database, 'SELECT * FROM lying WHERE CompanyID = ? AND ProductID = ? AND BatchID = ?');
  const shelves = (): Lying[] =>
    moved.flatMap(
      ({ CompanyID, ProductID, BatchID }) => lying.all(CompanyID, ProductID, BatchID) as unknown as Lying[],
    );
  const keyOf = ({ ProductID, BatchID, LocationID, WarehouseID }: Lying) =>
    `${ProductID} ${BatchID} ${LocationID} ${WarehouseID}`;
  const before = new Map(shelves().map((shelf) => [keyOf(shelf), shelf.Qty]));
  const result = change();
  const now = shelves();
  // Goods without batches can be sold before they are bought. Where another shelf or place has some, they have gone there.
  const isElsewhere = ({ ProductID }: Lying) => now.some((other) => other.ProductID === ProductID && other.Qty > 0);
  const missing = now.filter(
    (shelf) => shelf.Qty < Math.min(0, before.get(keyOf(shelf)) ?? 0) && (shelf.BatchID || isElsewhere(shelf)),
  );
  const left = missing.map(({ ProductID, BatchID, WarehouseID, Qty }) => {
    const { ProductName } = store.get('Product', ProductID)!;
    return BatchID
      ? `${Qty} of batch "${store.get('Batch', BatchID)?.BatchName}" of "${ProductName}"`
      : `${Qty} of "${ProductName}" in "${store.get('Warehouse', WarehouseID)?.WarehouseName}"`;
  });
  if (left.length)
    askFirst(context, `Goods of this voucher have left already. Then ${left.join(', ')} would be in stock.`);
  return result;
}
