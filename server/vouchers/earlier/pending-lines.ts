import { withoutBatch } from '../../../src/app/core/constants/vocabulary.ts';
import { isReturn, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { daysBetween, dayText, today } from '../../basics/time.ts';
import { number, only } from '../../basics/values.ts';
import { type Currency, readTyped, rowIn } from '../record/currency.ts';
import { countOf } from '../record/sums-of-rows.ts';
import { partsLeft } from '../stock/where-goods-lie.ts';
import { linesToBill, type OpenRow } from './open-lines.ts';
import { lastSoldLines } from './sold-lines.ts';

/**
 * The open lines of a party that a voucher of this kind can take, as somebody chooses from them. Goods in several batches have a line
 * for each: of three telephones only one may be dead. `HasOlderLines` says that a return can take more than these.
 */
export function pendingLines(
  context: Context,
  kind: VoucherKind,
  party: number,
  currency: Currency,
): { ReportData: Data[]; HasOlderLines?: boolean } {
  if (!kind.takesFrom || !party) return { ReportData: [] };
  const { lines, hasOlder } = isReturn(kind)
    ? lastSoldLines(context, kind, party)
    : { lines: linesToBill(context, kind.takesFrom, party), hasOlder: false };
  const told = lines.flatMap((line) => partsOf(context, line).map((part) => toldLine(context, line, part, currency)));
  return { ReportData: numbered(told), HasOlderLines: hasOlder };
}

export const numbered = (lines: readonly Data[]): Data[] => lines.map((line, index) => ({ ...line, SNo: index + 1 }));

/** So much of a line, in its own unit, that is of one batch. Goods that are not kept in batches have 0 there. */
export interface LinePart {
  BatchID: number;
  open: number;
}

/** How a line is divided over batches. Free pieces lie among the others, and come along with them. */
export function partsOf({ database }: Context, { BillingID, Pending, data }: OpenRow, except = 0): LinePart[] {
  const left = new Map<number, number>();
  for (const { BatchID, pieces } of partsLeft(database, BillingID, except))
    if (pieces > 0) left.set(BatchID, (left.get(BatchID) ?? 0) + pieces);
  if (![...left.keys()].some(Boolean)) return [{ BatchID: 0, open: Pending }];
  const holds = number(readTyped(data).Conversion) || 1;
  let rest = Pending;
  return [...left].flatMap(([BatchID, pieces]) => {
    const open = Math.min(rest, roundTo(pieces / holds, 4));
    rest = roundTo(rest - open, 4);
    return open > 0 ? [{ BatchID: BatchID || withoutBatch.BatchID, open }] : [];
  });
}

/** A line as the dialog tells it, with its rate in the currency of the voucher in hand. */
export function toldLine(
  { store, place }: Context,
  line: OpenRow,
  { BatchID, open }: LinePart,
  currency: Currency,
): Data {
  const row = rowIn(store, readTyped(line.data), currency);
  const { BillingID, VoucherType, VoucherTypeID, FullNo, VouDate, LocationID } = line;
  const elsewhere = LocationID === place.LocationID ? '' : `, ${store.get('Location', LocationID)?.LocationName}`;
  return {
    ...only('ProductID ProductCode ProductName BatchName UnitID', row),
    Qty: countOf(row),
    Rate: number(row.Qty) && row.Rate,
    IsFree: !number(row.Qty),
    ...(BatchID && { BatchID, BatchName: store.get('Batch', BatchID)?.BatchName ?? '' }),
    UnitName: store.get('UnitName', row.UnitID)?.ComboName ?? '',
    BillingID,
    VoucherType,
    DocNo: `${store.get('VoucherType', VoucherTypeID)?.VoucherName} ${FullNo}${elsewhere}`,
    VouDate: dayText(VouDate),
    OD: daysBetween(VouDate, today()),
    Pending: open,
    ImportQty: 0,
  };
}
