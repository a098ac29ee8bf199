import { describe, expect, it } from 'vitest';
import type { Data } from '../data.ts';
import type { Column } from './column.ts';
import { findRows, type Line, linesOf, type Lists, sortRows, type Texts, textsOf, totalsOf } from './report-rows.ts';

const party: Column = { field: 'Party', group: 0 };
const city: Column = { field: 'City' };
const day: Column = { field: 'Day', kind: 'date' };
const amount: Column = { field: 'Amount', kind: 'amount', sum: true };
const columns = [party, city, day, amount];
const rows = [
  { Party: 'Thendral', City: 'Madurai', Day: '2026-04-12T00:00:00', Amount: 500 },
  { Party: 'Kanchana', City: 'Dindigul', Day: '2026-04-02T00:00:00', Amount: 1200.5 },
  { Party: 'Thendral', City: 'Theni', Day: '2026-12-01T00:00:00', Amount: -100 },
  { Party: 'Abirami', City: 'madurai', Day: null, Amount: 70 },
];
interface Filters {
  texts?: Texts;
  lists?: Lists;
}
const find = (rows: Data[], { texts = new Map(), lists = new Map() }: Filters) => findRows(rows, texts, lists);
const amountsOf = (rows: readonly Data[]) => rows.map((row) => row.Amount);

describe('a report', () => {
  it.each<[string, Filters, number[]]>([
    ['a part of a text, whatever its case', { texts: new Map([[city, ' MADU']]) }, [500, 70]],
    ['a comparison', { texts: new Map([[amount, '>= 500']]) }, [500, 1200.5]],
    ['an amount as it reads', { texts: new Map([[amount, '1200.50']]) }, [1200.5]],
    ['ticked texts', { lists: new Map([[party, new Set(['Abirami', 'Kanchana'])]]) }, [1200.5, 70]],
    ['ticked texts, whatever their case', { lists: new Map([[city, new Set(['Madurai'])]]) }, [500, 70]],
    ['nothing ticked', { lists: new Map([[party, new Set<string>()]]) }, []],
  ])('is filtered by %s', (_, filters, expected) => expect(amountsOf(find(rows, filters))).toEqual(expected));

  it('is sorted by what a column means, and keeps the order of equals', () => {
    const sorted = (column: Column, down = false) => amountsOf(sortRows(rows, { column, down }));
    expect(sorted(day)).toEqual([70, 1200.5, 500, -100]);
    expect(sorted(amount, true)).toEqual([1200.5, 500, 70, -100]);
    expect(sorted(party)).toEqual([70, 1200.5, 500, -100]);
    expect(sorted(city)).toEqual([1200.5, 500, 70, -100]);
  });

  it('is grouped in the order of its rows, with sums under each group and under all', () => {
    const read = ({ row, group, sums }: Line) => (row ? row.Amount : sums ? sums.get(amount) : group!.text);
    expect(linesOf(rows, columns, [party]).map(read)).toEqual([
      'Thendral',
      500,
      -100,
      400,
      'Kanchana',
      1200.5,
      1200.5,
      'Abirami',
      70,
      70,
    ]);
    expect(totalsOf(rows, columns).get(amount)).toBe(1670.5);
    const closed = linesOf(rows, columns, [party], new Set(['\nthendral']));
    expect(closed.map(read).slice(0, 2)).toEqual(['Thendral', 'Kanchana']);
  });

  it('takes texts that differ in their case only as one', () => {
    expect(textsOf(rows, city)).toEqual(['Dindigul', 'Madurai', 'Theni']);
    const lines = linesOf(rows, [party, city], [city]);
    expect(lines.flatMap(({ group }) => group?.text ?? [])).toEqual(['Madurai', 'Dindigul', 'Theni']);
  });

  it('has no line for sums that nobody sees', () => {
    const lines = linesOf(rows, [party, { ...amount, shown: false }], [party]);
    expect(lines.filter(({ sums }) => sums)).toEqual([]);
  });

  it('repeats no sum where there is one group, and keeps what the last line leaves out', () => {
    const sumsIn = (some: readonly Data[], column: Column) =>
      linesOf(some, [party, column], [party]).flatMap(({ sums }) => sums?.get(column) ?? []);
    const [one] = Map.groupBy(rows, ({ Party }) => Party).values();
    expect(sumsIn(one, amount)).toEqual([]);
    expect(sumsIn(one, { ...amount, sum: 'groups' })).toEqual([400]);
  });

  it('may add up other fields in its last line than in its columns', () => {
    const due: Column = { field: 'Tax', sum: true, totalOf: 'Due' };
    const taxes = [{ Side: 'Sales', Tax: 18, Due: 18 }, { Side: 'Purchases', Tax: 5, Due: -5 }]; // prettier-ignore
    const lines = linesOf(taxes, [due], [{ field: 'Side' }]);
    expect(lines.flatMap(({ sums }) => sums?.get(due) ?? [])).toEqual([18, 5]);
    expect(totalsOf(taxes, [due]).get(due)).toBe(13);
  });

  it('shows every row that passes once, in groups that add up to the last line', () => {
    let seed = 7;
    const any = (count: number) => (seed = (seed * 16807) % 2147483647) % count;
    for (let round = 0; round < 200; round++) {
      const some = Array.from({ length: any(40) }, (_, id) => ({
        id,
        City: ['Theni', 'theni', 'Madurai', ''][any(4)],
        Party: `P${any(5)}`,
        Amount: any(900) - 300,
      }));
      const limit = any(300);
      const found = find(some, { texts: new Map([[amount, `> ${limit}`]]) });
      const sorted = sortRows(found, { column: amount, down: true });
      const lines = linesOf(sorted, columns, [city, party].slice(any(3)));
      const expected = some.filter((row) => row.Amount > limit);
      const shown = lines.flatMap(({ row }) => row ?? []);
      expect(new Set(shown)).toEqual(new Set(expected));
      expect(shown).toHaveLength(expected.length);
      const total = expected.reduce((sum, row) => sum + row.Amount, 0);
      expect(totalsOf(found, columns).get(amount)).toBe(total);
      const outer = lines.flatMap((line) => (line.sums && line.group!.level === 0 ? line.sums.get(amount)! : []));
      if (outer.length) expect(outer.reduce((sum, one) => sum + one, 0)).toBe(total);
    }
  });
});
