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
  const before = foundBy(context, paper.VouID);
  const result = change();
  const id = number(result) || number(paper.VouID);
  const now = foundBy(context, id);
  const changed = [...before, ...now]
    .filter(([shelf]) => before.get(shelf)?.found !== now.get(shelf)?.found)
    .map(([, goods]) => goods);
  if (!changed.length) return result;
  const isChanged = ({ ProductID, BatchID, WarehouseID }: Data) =>
    changed.some(
      (shelf) =>
        shelf.ProductID === ProductID &&
        [0, shelf.BatchID].includes(BatchID) &&
        [0, shelf.WarehouseID].includes(WarehouseID),
    );
  const counts = countsOfOthers(context, paper, id).filter(isChanged);
  const told = [...Map.groupBy(counts, shelfOf).values()].map((same) => textOf(context, paper, same));
  if (told.length) askFirst(context, `${told.join('\n')}\nWhat lies on several shelves is counted together.`);
  return result;
}

const shelfOf = ({ ProductID, BatchID, WarehouseID }: Data): string => `${ProductID} ${BatchID} ${WarehouseID}`;

/** What a count has found too much or too little on each shelf. */
const foundBy = ({ database }: Context, id: unknown): Map<string, Data> =>
  new Map(
    prepared(
      database,
      `SELECT ProductID, BatchID, WarehouseID, round(sum(QtyIn - QtyOut), 4) AS found FROM movements WHERE VouID = ?
       GROUP BY ProductID, BatchID, WarehouseID`,
    )
      .all(number(id))
      .map((shelf) => [shelfOf(shelf), shelf]),
  );

/** Other counts of the same goods, and what would lie there of all that they have counted, in whatever batches and warehouses. */
function textOf({ database, store }: Context, { CompanyID, LocationID }: Paper, same: readonly Data[]): string {
  const { ProductID, BatchID, WarehouseID } = same[0];
  const { pieces } = prepared(
    database,
    `SELECT round(total(Qty), 4) AS pieces FROM lying
     WHERE CompanyID = ? AND LocationID = ? AND ProductID = ? AND ? IN (0, BatchID) AND ? IN (0, WarehouseID)`,
  ).get(CompanyID, LocationID, ProductID, BatchID, WarehouseID)!;
  const batch = BatchID ? `, ${store.get('Batch', BatchID)?.BatchName},` : '';
  const numbers = same.map((count) => `${count.pieces} in ${count.FullNo}`).join(', ');
  return `"${store.get('Product', ProductID)?.ProductName}"${batch} was also counted: ${numbers}. Then ${pieces} would be in stock.`;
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
