import type { WritableSignal } from '@angular/core';
import type { Column } from './column.ts';
import type { Sort } from './report-rows.ts';

/** By which column the rows of a table are sorted, and how its headers change that. */
export const sorting = (sort: WritableSignal<Sort | undefined>) => ({
  sort,
  /** Up, down, and as the rows came. */
  sortBy(column: Column): void {
    const before = sort();
    if (before?.column !== column) sort.set({ column, down: false });
    else sort.set(before.down ? undefined : { column, down: true });
  },
  sorted(column: Column): 'ascending' | 'descending' | null {
    const by = sort();
    if (by?.column !== column) return null;
    return by.down ? 'descending' : 'ascending';
  },
});
