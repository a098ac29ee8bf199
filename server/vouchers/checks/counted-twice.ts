import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { askFirst, type Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import type { VoucherRow } from '../record/voucher.ts';
import { isCount, seriesOfCounts } from '../stock/counted-goods.ts';

/** A voucher that is stored, changed or taken away; a new one has no id yet. */
type Paper = Pick<VoucherRow, 'CompanyID' | 'LocationID' | 'VouDate'> & { kind: VoucherKind; VouID?: number };

/**
 * Stores a count, or takes it away; `change` answers the id of one that is stored. Where another voucher of that day or later has counted
 * the same goods, and this one changes what lies there all the same, the person says first that he means it: each of them may have
 * counted a shelf of his own.
 */
export function askAboutCounts<T>(context: Context, paper: Paper, change: () => T): T {
  if (!isCount(paper.kind)) return change();
  const { database, store } = context;
  const find = prepared(
    database,
    `SELECT ProductID, BatchID, WarehouseID, round(sum(QtyIn - QtyOut), 4) AS found FROM movements WHERE VouID = ?
     GROUP BY ProductID, BatchID, WarehouseID`,
  );
  const foundBy = (id: unknown) => new Set(find.all(number(id)).map((shelf) => JSON.stringify(shelf)));
  const before = foundBy(paper.VouID);
  const result = change();
  const id = number(result) || number(paper.VouID);
  const now = foundBy(id);
  const changed = [...before, ...now]
    .filter((shelf) => !before.has(shelf) || !now.has(shelf))
    .map((shelf): Data => JSON.parse(shelf));
  if (!changed.length) return result;
  const counts = countsOfOthers(context, paper, id).filter(({ ProductID, BatchID, WarehouseID }) =>
    changed.some(
      (shelf) =>
        shelf.ProductID === ProductID &&
        [0, shelf.BatchID].includes(BatchID) &&
        [0, shelf.WarehouseID].includes(WarehouseID),
    ),
  );
  // What would lie there is told of all that the other one has counted, in whatever batches and warehouses.
  const lying = prepared(
    database,
    `SELECT round(total(Qty), 4) AS pieces FROM lying
     WHERE CompanyID = ? AND LocationID = ? AND ProductID = ? AND ? IN (0, BatchID) AND ? IN (0, WarehouseID)`,
  );
  const goodsOf = ({ ProductID, BatchID, WarehouseID }: Data) => `${ProductID} ${BatchID} ${WarehouseID}`;
  const told = [...Map.groupBy(counts, goodsOf).values()].map((same) => {
    const { ProductID, BatchID, WarehouseID } = same[0];
    const { pieces: left } = lying.get(paper.CompanyID, paper.LocationID, ProductID, BatchID, WarehouseID)!;
    const batch = BatchID ? `, ${store.get('Batch', BatchID)?.BatchName},` : '';
    const numbers = same.map(({ FullNo, pieces }) => `${pieces} in ${FullNo}`).join(', ');
    return `"${store.get('Product', ProductID)?.ProductName}"${batch} was also counted: ${numbers}. Then ${left} would be in stock.`;
  });
  if (told.length) askFirst(context, `${told.join('\n')}\nWhat lies on several shelves is counted together.`);
  return result;
}

/** What other vouchers have counted at a place from the day of this one on; 0 stands for all batches, and for all warehouses. */
const countsOfOthers = (context: Context, { CompanyID, LocationID, VouDate }: Paper, except: number): Data[] =>
  prepared(
    context.database,
    `SELECT FullNo, ProductID, coalesce(items.data ->> '$.CountedBatchID', 0) AS BatchID,
       coalesce(items.data ->> '$.CountedIn', 0) AS WarehouseID,
       round(sum((items.data ->> '$.CountedQty') * coalesce(items.data ->> '$.Conversion', 1)), 4) AS pieces
     FROM vouchers CROSS JOIN items USING (VouID)
     WHERE VoucherType = 'Stock Journal' AND VouDate >= ? AND CompanyID = ? AND LocationID = ? AND NOT IsCancelled AND VouID <> ?
       AND VoucherTypeID IN (SELECT value FROM json_each(?))
     GROUP BY VouID, ProductID, BatchID, WarehouseID`,
  ).all(VouDate, CompanyID, LocationID, except, seriesOfCounts(context));
