import { consumed, isReturn } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { amountText } from '../../../src/app/kit/numbers.ts';
import { askFirst, type Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { unitOfRow } from '../../masters/goods/units.ts';
import { currencyOf } from '../record/currency.ts';
import { rowsBefore } from '../record/stored-rows.ts';
import { money, movedBy } from '../record/sums-of-rows.ts';
import type { Voucher, VoucherBefore } from '../record/voucher.ts';

/** The lowest price that is printed on the goods of a row, for one of its unit; 0 where none is. */
function highestPrice(context: Context, { VouDate, splits }: Voucher, row: BDDTO): number {
  const printed = splits.filter(({ BillingID }) => BillingID === row.BillingID).map((batch: Data) => number(batch.MRP));
  const known = printed.filter(Boolean);
  return known.length ? Math.min(...known) : number(row.NewRates?.MRP) || unitOfRow(context, row, VouDate).MRP;
}

/**
 * Nobody buys goods for more than he may sell them for. Where it looks so, strips were mostly counted as tablets: the bill of the
 * supplier is right then, and the stock is not.
 */
export function askAboutCosts(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { kind, items, records, byProgram } = voucher;
  if (kind.trade !== 'buys' || kind.behaviour !== -1 || !kind.stock || isReturn(kind) || byProgram) return;
  const { ForexRate } = currencyOf(context.store, records.TDTO);
  const saved = rowsBefore(before);
  const isOld = (row: BDDTO) => {
    const old = saved.get(row.BillingID);
    return !!old && (['ProductID', 'UnitID', 'Qty', 'Rate'] as const).every((field) => old[field] === row[field]);
  };
  const dear = items.flatMap((row) => {
    const pieces = movedBy([row]);
    const each = pieces > 0 && !isOld(row) ? money((number(row.NetAmount) * ForexRate) / pieces) : 0;
    const MRP = each ? highestPrice(context, voucher, row) : 0;
    const unit = context.store.get('UnitName', row.UnitID)?.ComboName ?? 'piece';
    return MRP && each > MRP
      ? `One ${unit} of "${row.ProductName}" costs ${amountText(each)} with its tax, and its MRP is ${amountText(MRP)}.`
      : [];
  });
  if (dear.length) askFirst(context, `${dear.join('\n')}\nCheck quantity, unit and rate.`);
}

const usesNothing = (rows: readonly BDDTO[]): boolean => !rows.some(({ ListName }) => ListName === consumed);

/**
 * Whoever makes goods of nothing has mostly passed over what he used: it would lie in stock for ever. Milk is made of nothing each day, and
 * so it was the last time.
 */
export function askWhatWasUsed(
  { kind, items, CompanyID, byProgram }: Voucher,
  context: Context,
  before?: VoucherBefore,
): void {
  if (!kind.parts || byProgram || !usesNothing(items) || (before && usesNothing(before.items))) return;
  const last = prepared(
    context.database,
    `SELECT EXISTS (SELECT 1 FROM movements AS used WHERE used.VouID = made.VouID AND used.Owned < 0) AS usedSome
     FROM movements AS made JOIN vouchers USING (VouID)
     WHERE made.CompanyID = ? AND ProductID = ? AND VoucherType = 'Production' AND Owned > 0
     ORDER BY made.VouDate DESC, VouID DESC LIMIT 1`,
  );
  const usesSome = ({ ProductID, NoInventory }: BDDTO) =>
    !NoInventory && last.get(CompanyID, number(ProductID))?.usedSome !== 0;
  if (items.some(usesSome))
    askFirst(
      context,
      `The "${consumed}" is empty. What this was made of stays in stock then, and is no part of its cost.`,
    );
}
