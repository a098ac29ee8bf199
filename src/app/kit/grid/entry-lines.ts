import { computed, type Signal, signal, untracked } from '@angular/core';
import type { Data } from '../data.ts';
import { bare, live } from '../live.ts';
import { byRow } from './by-row.ts';
import { cellText } from './cell-text.ts';
import type { Column } from './column.ts';
import { findRows, type Sort, sortRows, type Texts } from './report-rows.ts';
import { sorting } from './sorting.ts';

/** One line of an entry grid: a row, or the heading above some. Rows are bare: most of them are never drawn. */
export interface EntryLine {
  at: number;
  row?: Data;
  heading?: { text: string; figure: Signal<string | undefined> };
}

interface Table {
  rows: Signal<readonly Data[]>;
  columns: Signal<readonly Column[]>;
  search: Signal<string>;
  /** Rows that stand there whatever is looked for. */
  kept: (row: Data) => unknown;
}

/** Whether a text occurs in any field of a row, shown or not. */
const contains = (row: Data, text: string): boolean =>
  Object.values(row).some((value) =>
    String(value ?? '')
      .toLowerCase()
      .includes(text),
  );

/** Rows that follow each other with the same text. */
function runsOf(rows: readonly Data[], textOf: (row: Data) => string): Data[][] {
  const runs: Data[][] = [];
  let before: string | undefined;
  for (const row of rows) {
    const text = textOf(row);
    if (text !== before) runs.push([]);
    before = text;
    runs.at(-1)!.push(row);
  }
  return runs;
}

/** What an entry grid shows under each other. A column that groups gets a heading wherever its text changes. */
export function entryLines({ rows, columns, search, kept }: Table) {
  const texts = signal<Texts>(new Map());
  const all = computed(() => {
    // Follows rows that come and go; what stands in them is nobody's business here.
    void live(rows() as Data[]).length;
    return bare(rows()).map((row) => bare(row));
  });

  // Looked for only when the person types something else or the list is replaced: a row must not vanish because it was
  // edited, and a new one must show although it is empty.
  const leftOut = computed((): ReadonlySet<Data> => {
    const [list, typed, wanted] = [rows(), texts(), search().trim().toLowerCase()];
    return untracked(() => {
      if (!wanted && ![...typed.values()].some((text) => text.trim())) return new Set();
      const found = new Set(findRows(list, typed, new Map()).map((row) => bare(row)));
      return new Set(all().filter((row) => !kept(row) && !(found.has(row) && contains(row, wanted))));
    });
  });

  // A row stays where it is while it is edited, whatever it is sorted by.
  const by = sorting(signal<Sort | undefined>(undefined));
  const ordered = computed(() => {
    const [list, sort] = [all(), by.sort()];
    return untracked(() => sortRows(list, sort));
  });

  const group = computed(() => columns().find((column) => column.group !== undefined));
  const groupOf = byRow((row) => cellText(group()!, row));
  const lines = computed((): readonly EntryLine[] => {
    const isShown = (row: Data) => !leftOut().has(row);
    const grouping = group();
    if (!grouping) return (leftOut().size ? ordered().filter(isShown) : ordered()).map((row, at) => ({ at, row }));

    const found: EntryLine[] = [];
    for (const rows of runsOf(all(), groupOf)) {
      const shown = rows.filter(isShown);
      const text = groupOf(rows[0]!);
      // Like the sums, the figure tells of all rows, whatever is looked for.
      const figure = computed(() => grouping.figure?.(rows.map((row) => live(row))));
      if (shown.length && text) found.push({ at: found.length, heading: { text, figure } });
      for (const row of shown) found.push({ at: found.length, row });
    }
    return found;
  });

  return { all, lines, texts, ...by };
}
