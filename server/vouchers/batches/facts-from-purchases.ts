import {
  directionOf,
  isBilled,
  type VoucherKind,
  voucherKinds,
} from '../../../src/app/core/constants/voucher-kinds.ts';
import { taxIncluded } from '../../../src/app/core/gst-taxes.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context, Place } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import {
  batchAt,
  batchSaidAt,
  isPrice,
  ofBatch,
  pricesOfPlaces,
  withoutPricesAt,
} from '../../masters/goods/batch-prices.ts';
import { saidOfBatches, saysOther, typedFor, withoutCorrections } from '../../masters/goods/batches-by-hand.ts';
import { weighAnew } from '../../masters/goods/batches.ts';
import { markUpOf } from '../../masters/goods/mark-ups.ts';
import { batchByPiece, type TradeUnit, unitOfRow } from '../../masters/goods/units.ts';
import { currencyOf, readTyped } from '../record/currency.ts';
import { kindOfSeries, taxInSales } from '../record/series.ts';
import { itemsOf } from '../record/stored-rows.ts';
import { taxRateOf } from '../record/sums-of-rows.ts';
import type { VoucherBefore } from '../record/voucher.ts';

/*
 * A batch is sold at what the purchase that was saved last says of it. Should that one leave the books, the others count again.
 * The bill of a receipt note says what the batches that came with the note have cost in the end.
 */

/** What a voucher says of a batch, as the batch itself keeps it: by the piece, and in the currency of the books. */
export const batchInBooks = (unit: TradeUnit, worth: number, { PurchaseRate, ...said }: Data): Data =>
  batchByPiece(unit, { ...said, ...(PurchaseRate && { PurchaseRate: roundTo(PurchaseRate * worth, 2) }) });

/** The types of documents that bring goods into the business, as a query reads them. */
export const bringing = JSON.stringify(
  Object.values(voucherKinds).flatMap(({ trade, stock, behaviour, type }) =>
    stock && trade === 'buys' && behaviour !== 1 ? [type] : [],
  ),
);

/** The vouchers that have brought goods of a batch, or billed them. The one that was entered last comes first, whatever its date. */
const saying = ({ database, store }: Context, batchID: unknown): Data[] =>
  database
    .prepare(
      `SELECT VouID, VoucherTypeID, vouchers.CompanyID, vouchers.LocationID, vouchers.VouDate, vouchers.data, max(QtyIn) AS came
       FROM movements CROSS JOIN vouchers USING (VouID)
       WHERE movements.${ofBatch} AND (QtyIn > 0 OR Owned > 0) AND VoucherType IN (SELECT value FROM json_each(?))
       GROUP BY VouID ORDER BY VouID DESC`,
    )
    .all(number(store.get('Batch', batchID)?.ProductID), number(batchID), bringing);

/** Whether one voucher alone has brought a batch. Whoever corrects the name there means the batch, and no other one. */
export function isBroughtBy(context: Context, batchID: unknown, VouID: unknown): boolean {
  const brought = saying(context, batchID).filter(({ came }) => came > 0);
  return brought.length === 1 && brought[0].VouID === number(VouID);
}

/** What of a voucher its batches need, be it stored or about to be. */
export interface BatchPaper {
  kind: VoucherKind;
  VouDate: string;
  items: readonly BDDTO[];
  /** What one of its currency is worth, in which the batches were paid. */
  worth: number;
  /** Whether its rates hold the tax. */
  isInclusive: boolean;
}

/** What of it says how its rates are meant. */
export type Priced = Pick<BatchPaper, 'kind' | 'worth' | 'isInclusive'>;

const paperOf = (context: Context, { VouID, VoucherTypeID, VouDate, records }: Data): BatchPaper => ({
  kind: kindOfSeries(context.store, VoucherTypeID),
  VouDate,
  items: itemsOf(context, VouID),
  worth: currencyOf(context.store, records.TDTO).ForexRate,
  isInclusive: records.BMDDTO?.Taxation === taxIncluded,
});

/** How much of what a rate says is tax, in per cent. Where a supplier charges none, his rates hold none. */
export const taxInRate = ({ isInclusive }: Pick<BatchPaper, 'isInclusive'>, row: Data): number =>
  isInclusive ? taxRateOf(row) : 0;

/** What goods have cost that were bought for one of the currency of a paper. Where that pays their tax, too, it is less. */
export const costForOne = (paper: Pick<BatchPaper, 'worth' | 'isInclusive'>, row: Data): number =>
  paper.worth / (1 + taxInRate(paper, row) / 100);

/**
 * At what rate the goods of a batch stand in a row: what their supplier gets for them. Where no bill follows, nobody is paid, and they are
 * worth all that they have cost.
 */
export const rateInRow = (paper: Priced, row: Data, { CostRate, PurchaseRate }: Data): number =>
  roundTo((!isBilled(paper.kind) && number(CostRate) / costForOne(paper, row)) || number(PurchaseRate), 4);

/** What is added to the cost of a batch for its sale, in per cent. */
export const markUpIn = ({ CostRate, SalesRate, MarkUp }: Data, tax: number): number =>
  number(SalesRate) && number(CostRate) ? markUpOf(CostRate, SalesRate, tax) : number(MarkUp);

const isBought = ({ kind }: BatchPaper, row: Data): boolean => kind.trade === 'buys' && directionOf(kind, row) === -1;

/** What a purchase says of the batches that it brings, as these keep it. */
function saidOfOwn(context: Context, purchase: BatchPaper, batches: readonly Data[]): Data[] {
  const rows = new Map(purchase.items.map((row) => [row.BillingID, row]));
  return batches.flatMap((batch) => {
    const row = rows.get(batch.BillingID);
    if (!row || !isBought(purchase, row) || !(number(batch.BatchID) > 0)) return [];
    return [batchInBooks(unitOfRow(context, row, purchase.VouDate), purchase.worth, batch)];
  });
}

/**
 * The batches that came with the receipt notes which a bill names, each as its note has it, and as it is billed: a piece has cost
 * as much more as the bill charges for it.
 */
function billedBatches(context: Context, bill: BatchPaper): { noted: Data; billed: Data }[] {
  const { database } = context;
  const noteOf = prepared(database, 'SELECT VouID FROM items WHERE BillingID = ?');
  const voucher = prepared(database, 'SELECT VouID, VoucherTypeID, VouDate, data FROM vouchers WHERE VouID = ?');
  const taxIn = (paper: BatchPaper, row: Data) => 1 + taxInRate(paper, row) / 100;
  const paidForPiece = (paper: BatchPaper, row: Data) =>
    (number(row.Rate) * paper.worth) / unitOfRow(context, row, paper.VouDate).Conversion / taxIn(paper, row);
  const named = bill.items.filter((row) => number(row.RefBillingID) && isBought(bill, row));
  const byNote = Map.groupBy(named, ({ RefBillingID }) => number(noteOf.get(number(RefBillingID))?.VouID));
  return [...byNote].flatMap(([VouID, rows]) => {
    const found = voucher.get(VouID);
    const records = readTyped(found?.data ?? '{}');
    if (!records.BIList?.length) return [];
    const note = paperOf(context, { ...found, records });
    const batches = Map.groupBy(saidOfOwn(context, note, records.BIList), ({ BillingID }) => BillingID);
    const notedRows = new Map(note.items.map((row) => [row.BillingID, row]));
    return rows.flatMap((row) => {
      const source = notedRows.get(row.RefBillingID)!;
      const more = roundTo(paidForPiece(bill, row) - paidForPiece(note, source), 2);
      return (batches.get(row.RefBillingID) ?? []).map((noted) => ({
        noted,
        billed: more ? atMore(noted, more, taxIn(note, source), taxInSales(context, row)) : noted,
      }));
    });
  });
}

/** A batch of which each piece has cost so much more. The rates at which it was bought and is sold may hold its tax. */
function atMore(batch: Data, more: number, taxBought: number, taxSold: number): Data {
  const costs = {
    PurchaseRate: roundTo(number(batch.PurchaseRate) + more * taxBought, 2),
    CostRate: roundTo(number(batch.CostRate) + more, 2),
  };
  return { ...batch, ...costs, MarkUp: markUpIn({ ...batch, ...costs }, taxSold) };
}

/** What a purchase says of its batches, as these keep it. */
function saidBy(context: Context, voucher: Data): Data[] {
  if (kindOfSeries(context.store, voucher.VoucherTypeID).trade !== 'buys') return [];
  const purchase = paperOf(context, voucher);
  const billed = billedBatches(context, purchase).map((batch) => batch.billed);
  return [...saidOfOwn(context, purchase, voucher.records.BIList ?? []), ...billed];
}

/**
 * Batches have cost what the bill of their receipt note says. One that is saved again says only what was changed in it. Answers the
 * batches that are billed.
 */
export function takeBilledCosts(
  context: Context,
  bill: BatchPaper & { place: Omit<Place, 'year'> },
  before?: VoucherBefore,
): Data[] {
  const { store } = context;
  const earlier = before ? saidBy(context, before) : [];
  return billedBatches(context, bill).map(({ noted, billed }) => {
    const last = earlier.find(({ BatchID }) => BatchID === billed.BatchID) ?? noted;
    const { PurchaseRate, CostRate, MarkUp } = billed;
    if (saysOther('PurchaseRate', billed, last)) {
      const stored = store.get('Batch', billed.BatchID)!;
      store.put('Batch', batchSaidAt(context, bill.place, stored, { PurchaseRate, CostRate, MarkUp }));
    }
    return billed;
  });
}

/**
 * A purchase leaves the books, or some of its batches leave it. What it has said of them is again what the purchase before had
 * said. Whatever was changed elsewhere since stays.
 */
export function takeBackSaid(context: Context, voucher: Data, isGone = (_: Data): boolean => true): void {
  const { store } = context;
  for (const said of saidBy(context, voucher).filter(isGone)) {
    const known = store.get('Batch', said.BatchID);
    const stored = known && withoutCorrections(known, voucher.VouID);
    const place = { CompanyID: voucher.CompanyID, LocationID: voucher.LocationID };
    const others = saying(context, said.BatchID)
      .filter(({ VouID }) => VouID !== voucher.VouID)
      .flatMap((other) =>
        saidBy(context, { ...other, records: readTyped(other.data) }).map((told) => ({ other, told })),
      )
      .filter(({ told }) => told.BatchID === said.BatchID);
    if (!stored || !others.length) continue;
    const here = others.filter(
      ({ other }) => other.CompanyID === place.CompanyID && other.LocationID === place.LocationID,
    );
    const shown = batchAt(place, stored);
    const own = saidOfBatches.filter((field) => said[field] && !saysOther(field, said, shown));
    const before = own.map((field) => {
      const typed = typedFor(place, stored, field);
      const among = (isPrice(field) ? here : others).filter(({ other }) => other.VouID > number(typed?.VouID));
      return [field, among.find(({ told }) => told[field])?.told[field] ?? typed?.Value];
    });
    const kept = batchSaidAt(context, place, stored, Object.fromEntries(before));
    // Where the batch was bought this once, it is sold again for what the others ask, unless somebody has typed a price there.
    const isPriced = here.length || pricesOfPlaces.some((field) => typedFor(place, stored, field));
    weighAnew(context.database, store.put('Batch', isPriced ? kept : withoutPricesAt(place, kept)));
  }
}
