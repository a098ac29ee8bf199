import type { BDDTO } from './records/voucher.ts';

/** What the other rows of a count say of the goods of a row. */
export type CountedTogether = Required<Pick<BDDTO, 'CountedBeside' | 'IsCountedAbove'>>;

export const isCounted = ({ CountedQty }: Pick<BDDTO, 'CountedQty'>): boolean =>
  CountedQty !== undefined && CountedQty !== null && CountedQty !== '';

const piecesOf = ({ CountedQty, Conversion }: BDDTO): number => Number(CountedQty) * (Number(Conversion) || 1);

/**
 * The same goods may lie on several shelves, each counted in a row of its own. The first of these rows bears the difference of them
 * all. Answers for each row what it has to know of the others.
 */
export function countedTogether(rows: readonly BDDTO[]): Map<BDDTO, CountedTogether> {
  const same = Map.groupBy(rows.filter(isCounted), (row) => `${row.ProductID} ${Number(row.CountedBatchID) || 0}`);
  const told = new Map(rows.map((row) => [row, { CountedBeside: 0, IsCountedAbove: false }]));
  for (const [first, ...others] of same.values()) {
    told.get(first)!.CountedBeside = others.reduce((sum, row) => sum + piecesOf(row), 0);
    for (const row of others) told.get(row)!.IsCountedAbove = true;
  }
  return told;
}
