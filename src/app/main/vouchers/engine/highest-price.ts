import type { BDDTO } from '../../../core/records/voucher.ts';
import { RoundValue, ZeroIfNull } from '../../../core/session/values.ts';
import { amountText } from '../../../kit/numbers.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

/** What one of a row costs its buyer: with the tax on the goods, and without that on their share of the freight. */
function priceForOne(row: BDDTO): number {
  const rates = (['Tax1Rate', 'Tax2Rate', 'Tax3Rate', 'IGSTRate'] as const).map((field) => ZeroIfNull(row[field]));
  const onFreight = (ZeroIfNull(row.ExpenseAmount) * rates.reduce((total, rate) => total + rate, 0)) / 100;
  return RoundValue((ZeroIfNull(row.NetAmount) - onFreight) / ZeroIfNull(row.Qty), 2);
}

/**
 * Nobody may sell goods for more than the price that is printed on them, which holds the tax. A bill that adds the tax to this
 * price says so, as long as it can be changed, and so does what promises it, such as an order.
 */
export function aboveHighestPrice(form: VoucherFormEngine): string | undefined {
  const isSale = form.kind.type === 'Sale' || form.kind.becomes?.includes('Sale');
  if (!isSale || form.isOnlyShown() || form.totals.worth !== 1) return undefined;
  const isDearer = (row: BDDTO) =>
    ZeroIfNull(row.Qty) > 0 && ZeroIfNull(row.MRP) > 0 && priceForOne(row) > ZeroIfNull(row.MRP);
  const row = form.rows.filled().find(isDearer);
  return (
    row && `Above its MRP of ${amountText(row.MRP)}: ${row.ProductName} at ${amountText(priceForOne(row))} with tax.`
  );
}
