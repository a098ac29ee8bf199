import { directionOf, voucherKinds } from '../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import type { Context } from '../context.ts';
import { ofBatch } from '../masters/batches.ts';
import { batchByPiece, type TradeUnit, unitOfRow } from '../masters/units.ts';
import { dayOf } from '../time.ts';
import { number } from '../values.ts';
import { itemsOf } from './access.ts';
import { currencyOf, readTyped } from './currency.ts';
import { kindOfSeries } from './series.ts';
import { weighAnew } from './stock-weights.ts';

/*
 * A batch is sold at what the purchase that was saved last says of it. Should that one leave the books, the others count again.
 */

const days = ['MfgDate', 'Expiry'];
/** What a purchase says of its batches, and can correct. */
export const saidOfBatches =
  `PurchaseRate Discount CostRate AdditionalCost1 AdditionalCost2 AdditionalCost3 AdditionalCost4 AdditionalCost5
  MarkUp SalesRate MRP PackingID MfrID GrossWeight StoneWeight NetWeight AvgWeight Touch MfgDate Expiry`.split(/\s+/);

export const saysOther = (field: string, one: Data, other: Data): boolean =>
  days.includes(field)
    ? dayOf(one[field]) !== dayOf(other[field])
    : Math.abs(number(one[field]) - number(other[field])) > 1e-6;

/** What a voucher says of a batch, as the batch itself keeps it: by the piece, and in the currency of the books. */
export const batchInBooks = (unit: TradeUnit, worth: number, { PurchaseRate, ...said }: Data): Data =>
  batchByPiece(unit, { ...said, ...(PurchaseRate && { PurchaseRate: roundTo(PurchaseRate * worth, 2) }) });

/** The types of documents that bring goods into the business, as a query reads them. */
export const bringing = JSON.stringify(
  Object.values(voucherKinds).flatMap(({ trade, stock, behaviour, type }) =>
    stock && trade === 'buys' && behaviour !== 1 ? [type] : [],
  ),
);

/** The vouchers that have brought goods of a batch, the last one first. */
const broughtBy = ({ database, store }: Context, batchID: unknown): Data[] =>
  database
    .prepare(
      `SELECT DISTINCT VouID, VoucherTypeID, vouchers.VouDate, vouchers.data FROM movements CROSS JOIN vouchers USING (VouID)
       WHERE movements.${ofBatch} AND QtyIn > 0 AND VoucherType IN (SELECT value FROM json_each(?))
       ORDER BY vouchers.VouDate DESC, VouID DESC`,
    )
    .all(number(store.get('Batch', batchID)?.ProductID), number(batchID), bringing);

/** Whether one voucher alone has brought a batch. Whoever corrects the name there means the batch, and no other one. */
export function isBroughtBy(context: Context, batchID: unknown, VouID: unknown): boolean {
  const brought = broughtBy(context, batchID);
  return brought.length === 1 && brought[0].VouID === number(VouID);
}

/** What a purchase says of its batches, as these keep it. */
function saidBy(context: Context, { VouID, VoucherTypeID, VouDate, records }: Data): Data[] {
  const kind = kindOfSeries(context.store, VoucherTypeID);
  const rows = new Map(itemsOf(context, VouID).map((row) => [row.BillingID, row]));
  const { ForexRate } = currencyOf(context.store, records.TDTO);
  return ((records.BIList ?? []) as Data[]).flatMap((batch) => {
    const row = rows.get(batch.BillingID);
    const isBought = row && number(batch.BatchID) > 0 && kind.trade === 'buys' && directionOf(kind, row) === -1;
    return isBought ? [batchInBooks(unitOfRow(context, row, VouDate), ForexRate, batch)] : [];
  });
}

/**
 * A purchase leaves the books, or some of its batches leave it. What it has said of them is again what the purchase before had
 * said. Whatever was changed elsewhere since stays.
 */
export function takeBackSaid(context: Context, voucher: Data, isGone = (_: Data): boolean => true): void {
  const { store } = context;
  if (!((voucher.records.BIList ?? []) as Data[]).some(isGone)) return;
  for (const said of saidBy(context, voucher).filter(isGone)) {
    const stored = store.get('Batch', said.BatchID);
    const others = broughtBy(context, said.BatchID)
      .filter(({ VouID }) => VouID !== voucher.VouID)
      .flatMap((other) => saidBy(context, { ...other, records: readTyped(other.data) }))
      .filter(({ BatchID }) => BatchID === said.BatchID);
    if (!stored || !others.length) continue;
    const own = saidOfBatches.filter((field) => said[field] && !saysOther(field, said, stored));
    const before = own.map((field) => [field, others.find((other) => other[field])?.[field]]);
    weighAnew(context.database, store.put('Batch', { ...stored, ...Object.fromEntries(before) }));
  }
}
