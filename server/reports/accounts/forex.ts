import type { Data } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { ownCurrency } from '../../vouchers/record/currency.ts';
import { among, rowsWhere } from '../shared/clauses.ts';
import { round } from '../shared/request.ts';

/**
 * Tells amounts of the books in the currency in which their voucher was written. Vouchers in the company's own have none of
 * these fields, so that sums hold foreign money only.
 */
export function forexOf(context: Context, vouchers: Iterable<number>): (voucher: unknown, amounts: Data) => Data {
  const currencies = context.store.list('Currency');
  // Most businesses have one, and need not have all their vouchers read for it.
  if (currencies.length < 2) return () => ({});
  const symbols = new Map(
    currencies.map(({ CurrencyID, CurrencySymbol, CurrencyName }) => [
      CurrencyID as unknown,
      CurrencySymbol || CurrencyName,
    ]),
  );
  const rows = rowsWhere(
    context,
    [
      "SELECT VouID, data ->> '$.TDTO.CurrencyID' AS CurrencyID, data ->> '$.TDTO.ForexRate' AS ForexRate FROM vouchers",
    ],
    [among('VouID', vouchers), ['CurrencyID <> ? AND ForexRate > 0', ownCurrency(context.store)]],
  );
  const foreign = new Map(rows.map((row) => [row.VouID as unknown, row]));
  return (voucher, amounts) => {
    const { CurrencyID, ForexRate } = foreign.get(voucher) ?? {};
    if (!ForexRate) return {};
    const exchanged = Object.entries(amounts).map(([field, amount]) => [field, round(number(amount) / ForexRate)]);
    return { Currency: symbols.get(CurrencyID) ?? '', ForexRate, ...Object.fromEntries(exchanged) };
  };
}
