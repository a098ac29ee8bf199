import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { Refusal } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';

/** Nobody trades so many pieces in a row, or at such a price: the code of an article has come into the figure. */
const most: readonly [field: keyof BDDTO, name: string, figure: number][] = [
  ['Qty', 'quantity', 1e9],
  ['CountedQty', 'quantity', 1e9],
  ['Free', 'quantity', 1e9],
  ['Rate', 'rate', 1e10],
  ['SalesRate', 'rate', 1e10],
  ['CostRate', 'rate', 1e10],
  ['MRP', 'MRP', 1e10],
];

/** What is wrong with a row in which a figure says what nobody can mean; undefined for nothing. What stands in the books may stay. */
export function beyondMeaning(row: Data, old?: Data): string | undefined {
  for (const [field, name, figure] of most) {
    const typed = number(row[field]);
    if (Math.abs(typed) < figure || number(old?.[field]) === typed) continue;
    return `"${row.ProductName ?? 'A product'}" cannot have the ${name} ${typed}. It may be a code that was scanned.`;
  }
  return undefined;
}

export function refuseBeyondMeaning(rows: readonly BDDTO[], saved: ReadonlyMap<unknown, BDDTO>): void {
  for (const [index, row] of rows.entries()) {
    const problem = beyondMeaning(row, saved.get(row.BillingID));
    if (problem) throw new Refusal(`Row ${index + 1}: ${problem}`);
  }
}
