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
  const foundBy = (id: unknown) =>
    new Map(find.all(number(id)).map((shelf): [string, Data] => [Object.values(shelf).slice(0, 3).join(' '), shelf]));
  const before = foundBy(paper.VouID);
  const result = change();
  const id = number(result) || number(paper.VouID);
  const now = foundBy(id);
  const changed = [...new Map([...before, ...now])].filter(([key]) => before.get(key)?.found !== now.get(key)?.found);
  const others = changed.length ? countsOfOthers(context, paper, id) : [];
  const lying = prepared(
    database,
    `SELECT Qty FROM lying WHERE CompanyID = ? AND LocationID = ? AND ProductID = ? AND BatchID = ? AND WarehouseID = ?`,
  );
  const told = changed.flatMap(([, { ProductID, BatchID, WarehouseID }]) => {
    const same = others.filter(
      (other) =>
        other.ProductID === ProductID &&
        [0, BatchID].includes(other.BatchID) &&
        [0, WarehouseID].includes(other.WarehouseID),
    );
    if (!same.length) return [];
    const left = lying.get(paper.CompanyID, paper.LocationID, ProductID, BatchID, WarehouseID)?.Qty ?? 0;
    const batch = BatchID ? `, ${store.get('Batch', BatchID)?.BatchName},` : '';
    const counts = same.map(({ FullNo, pieces }) => `${pieces} in ${FullNo}`).join(', ');
    return `"${store.get('Product', ProductID)?.ProductName}"${batch} was also counted: ${counts}. Then ${left} would be in stock.`;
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
