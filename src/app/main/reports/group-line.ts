import { ZeroIfNull } from '../../core/session/values.ts';
import type { Data } from '../../kit/data.ts';

export type StatementSide = 'Credit' | 'Debit';

/**
 * The heading of a group in a two-sided statement. It comes as "Sales: 1200.00", without an amount of its own, which would
 * count twice.
 */
export function groupLineOf(row: Data, side: StatementSide): { name: string; sum: string } | undefined {
  if (ZeroIfNull(row[side])) return undefined;
  const text = row[`${side}Description`] ?? row[`${side}AccountName`] ?? '';
  const [, name, sum] = /^(.*): (-?[\d.]+)$/.exec(text) ?? [];
  return sum ? { name, sum } : undefined;
}
