import { describe, expect, it } from 'vitest';
import type { Column } from './column.ts';
import { arrange, type Line, textsOf, type View } from './report-rows.ts';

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
const view = (more: Partial<View> = {}): View => ({
  ...{ texts: new Map(), lists: new Map(), groups: [], closed: new Set() },
  ...more,
});
const amounts = (more: Partial<View>) => arrange(rows, columns, view(more)).rows.map((row) => row['Amount']);

describe('a report', () => {
  it.each<[string, Partial<View>, number[]]>([
    ['a part of a text, whatever its case', { texts: new Map([[city, ' MADU']]) }, [500, 70]],
    ['a comparison', { texts: new Map([[amount, '>= 500']]) }, [500, 1200.5]],
    ['an amount as it reads', { texts: new Map([[amount, '1200.50']]) }, [1200.5]],
    ['ticked texts', { lists: new Map([[party, new Set(['Abirami', 'Kanchana'])]]) }, [1200.5, 70]],
    ['nothing ticked', { lists: new Map([[party, new Set<string>()]]) }, []],
  ])('is filtered by %s', (_, filters, expected) => expect(amounts(filters)).toEqual(expected));

  it('is sorted by what a column means, and keeps the order of equals', () => {
    expect(amounts({ sort: { column: day, down: false } })).toEqual([70, 1200.5, 500, -100]);
    expect(amounts({ sort: { column: amount, down: true } })).toEqual([1200.5, 500, 70, -100]);
    expect(amounts({ sort: { column: party, down: false } })).toEqual([70, 1200.5, 500, -100]);
  });

  it('is grouped in the order of its rows, with sums under each group and under all', () => {
    const read = ({ row, group, sums }: Line) => (row ? row['Amount'] : sums ? sums.get(amount) : group!.text);
    const { lines, sums } = arrange(rows, columns, view({ groups: [party] }));
    expect(lines.map(read)).toEqual(['Thendral', 500, -100, 400, 'Kanchana', 1200.5, 1200.5, 'Abirami', 70, 70]);
    expect(sums.get(amount)).toBe(1670.5);
    const closed = arrange(rows, columns, view({ groups: [party], closed: new Set(['/Thendral']) }));
    expect(closed.lines.map(read).slice(0, 2)).toEqual(['Thendral', 'Kanchana']);
    expect(closed.sums.get(amount)).toBe(1670.5);
  });

  it('offers each text of a column once', () => {
    expect(textsOf(rows, party)).toEqual(['Abirami', 'Kanchana', 'Thendral']);
  });
});
