import { directionOf } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { askFirst, type Context, Refusal } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import type { Voucher } from '../record/voucher.ts';
import { transfers } from '../stock/cost-of-pieces.ts';
import { lyingIn, mostElsewhere, namesSource, rowsNameWarehouses } from '../stock/warehouses-of-rows.ts';

/**
 * Looks at the shelves before a voucher is stored. What it answers looks once more afterwards, and asks where more has left a
 * warehouse than lay there. If another one has some, and the row can say from which they leave, the refusal names it, so that the
 * screen can ask; else the person says that he means it, unless nothing lay there: then the books are behind. What was saved before
 * stays as it is.
 */
export function watchSources(context: Context, voucher: Voucher): (VouID: number) => void {
  const { kind, items, VoucherTypeID, LocationID } = voucher;
  // Goods can be sold before they are bought. Only what lies there is carried to another warehouse or place.
  const isCarried = transfers.includes(kind.name);
  if (context.caller.kind !== 'User' || !(isCarried || namesSource(context, kind))) return () => undefined;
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
    const missing = rows.toReversed().flatMap((row) => {
      const now = lying(row);
      return left.all(VouID, row.BillingID!, LocationID).flatMap((from) => {
        const WarehouseID = Number(from.WarehouseID);
        const [had, has] = [before.get(row.ProductID)!, now].map((shelves) => shelves.get(WarehouseID) ?? 0);
        const elsewhere = mostElsewhere(context, now, WarehouseID);
        if (has >= Math.min(0, had) || !(isCarried || elsewhere)) return [];
        const { WarehouseName } = context.store.get('Warehouse', WarehouseID) ?? {};
        // What the voucher itself took before it was changed can be taken again.
        const free = lyingIn(context, voucher, row.ProductID, VouID).get(WarehouseID) ?? 0;
        const there = Math.max(0, roundTo(free / (number(row.Conversion) || 1), 4));
        return { row, elsewhere, there, text: `"${WarehouseName}" has only ${there} of "${row.ProductName}".` };
      });
    });
    const unsaid = rowsNameWarehouses(context, kind, VoucherTypeID) && missing.find(({ elsewhere }) => elsewhere);
    if (unsaid)
      throw new Refusal(`${unsaid.text} Say from which warehouses it leaves.`, {
        UnsaidRow: items.indexOf(unsaid.row) + 1,
      });
    // Whoever carries goods in the morning, and enters in the evening what has come, is not asked each time.
    const told = missing.filter(({ there }) => there).toReversed();
    if (told.length) askFirst(context, [...new Set(told.map(({ text }) => text))].join('\n'));
  };
}

/**
 * Changes a voucher, or takes it away. Where less than nothing is left then on a shelf to which it had brought goods, because these
 * were sold meanwhile or carried elsewhere, the person says first that he means it: what was sold would have cost nothing.
 */
export function askAboutShelves<T>(context: Context, id: number, change: () => T): T {
  const { database, store } = context;
  const shelves = prepared(
    database,
    `SELECT DISTINCT CompanyID, ProductID, BatchID, LocationID, WarehouseID FROM movements
     WHERE (BatchID > 0 OR QtyIn > 0) AND VouID IN (SELECT VouID FROM vouchers WHERE VouID = ?1 OR SourceVouID = ?1)`,
  ).all(id);
  const lying = prepared(
    database,
    'SELECT Qty FROM lying WHERE CompanyID = ? AND ProductID = ? AND BatchID = ? AND LocationID = ? AND WarehouseID = ?',
  );
  const piecesOn = (shelf: (typeof shelves)[number]) => number(lying.get(...Object.values(shelf))?.Qty);
  const before = shelves.map(piecesOn);
  const result = change();
  // Goods without batches can be sold before they are bought. Where another shelf or place has some, they have gone there.
  const elsewhere = prepared(database, 'SELECT 1 FROM lying WHERE CompanyID = ? AND ProductID = ? AND Qty > 0');
  const left = shelves.flatMap((shelf, index) => {
    const { CompanyID, ProductID, BatchID, WarehouseID } = shelf;
    const pieces = piecesOn(shelf);
    if (pieces >= Math.min(0, before[index]) || !(BatchID || elsewhere.get(CompanyID, ProductID))) return [];
    const { ProductName } = store.get('Product', ProductID)!;
    return BatchID
      ? `${pieces} of batch "${store.get('Batch', BatchID)?.BatchName}" of "${ProductName}"`
      : `${pieces} of "${ProductName}" in "${store.get('Warehouse', WarehouseID)?.WarehouseName}"`;
  });
  if (left.length)
    askFirst(context, `Goods of this voucher have left already. Then ${left.join(', ')} would be in stock.`);
  return result;
}
