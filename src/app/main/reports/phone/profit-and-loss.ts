import { ZeroIfNull } from '../../../core/session/values.ts';
import type { Data } from '../../../kit/data.ts';
import { fixedText } from '../../../kit/numbers.ts';
import { groupLineOf } from '../group-line.ts';
import type { Entry } from './entry.ts';

const result = /^(Gross|Net) (Profit|Loss)$/;
const sides = ['Credit', 'Debit'] as const;

/** The gross or net profit that the statement names; a loss is negative. */
export function profitOf(rows: readonly Data[], kind: 'Gross' | 'Net'): number {
  for (const row of rows)
    for (const side of sides) {
      const text = row[`${side}Description`];
      if (text === `${kind} Profit`) return ZeroIfNull(row[side]);
      if (text === `${kind} Loss`) return -ZeroIfNull(row[side]);
    }
  return 0;
}

/** One side of a section, what was spent with a minus. Groups have their accounts below. */
const linesOf = (rows: readonly Data[], side: 'Credit' | 'Debit'): Entry[] =>
  rows
    .filter((row) => row[`${side}Description`] && !result.test(row[`${side}Description`]))
    .map((row) => {
      const text: string = row[`${side}Description`];
      const minus = side === 'Debit' ? '-' : '';
      const group = groupLineOf(row, side);
      if (group) return { text: group.name, figures: [{ text: minus + fixedText(group.sum, 2) }], look: 'head' };
      const isAccount = ZeroIfNull(row[side === 'Debit' ? 'DrAccountID' : 'CrAccountID']) > 0;
      // A sentence tells something about the other lines.
      if (/\.$/.test(text)) return { text, figures: [] };
      const amount = fixedText(ZeroIfNull(row[side]), 2);
      return {
        text,
        figures: [{ text: isAccount || !ZeroIfNull(row[side]) ? amount : minus + amount }],
        look: isAccount ? 'part' : 'head',
      };
    });

/** The two sides of the statement below each other: what came in, what it cost, and what was left of it. */
export function profitAndLoss(rows: readonly Data[]): Entry[] {
  const sections = [...Map.groupBy(rows, ({ Section }) => Section).values()];
  const gross = profitOf(rows, 'Gross');
  return sections.flatMap((own, index) => [
    ...sides.flatMap((side) => linesOf(own, side)),
    ...(index
      ? []
      : [
          {
            text: gross < 0 ? 'Gross Loss' : 'Gross Profit',
            figures: [{ text: fixedText(Math.abs(gross), 2) }],
            look: 'band' as const,
          },
        ]),
  ]);
}
