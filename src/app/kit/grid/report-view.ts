import { linkedSignal, type Signal } from '@angular/core';
import type { Column } from './column.ts';
import type { Lists, Sort, Texts } from './report-rows.ts';
import { sorting } from './sorting.ts';

const changed = <T>(set: ReadonlySet<T>, entry: T): ReadonlySet<T> => {
  const next = new Set(set);
  if (!next.delete(entry)) next.add(entry);
  return next;
};

/**
 * What the person makes of a report: order and widths of its columns, filters, sorting and groups. It lasts as long as the
 * columns; what was typed to find something goes on with the new ones, because its boxes are still there.
 */
export function reportView(columns: Signal<readonly Column[]>) {
  const anew = <T>(computation: () => T) =>
    linkedSignal<readonly Column[], T>({ source: columns, computation: () => computation() });
  const order = anew(() => [...columns()]);
  const sizes = anew((): ReadonlyMap<Column, number> => new Map());
  const texts = linkedSignal<readonly Column[], Texts>({
    source: columns,
    computation: (columns, before) =>
      new Map(
        [...(before?.value ?? [])].flatMap(([{ field }, text]) => {
          const column = columns.find((column) => column.field === field && column.shown !== false);
          return column ? [[column, text]] : [];
        }),
      ),
  });
  const lists = anew((): Lists => new Map());
  const closed = anew((): ReadonlySet<string> => new Set());
  const sort = anew((): Sort | undefined => {
    const column = columns().find(({ sort }) => sort);
    return column && { column, down: column.sort === 'desc' };
  });
  const groups = anew((): readonly Column[] =>
    columns()
      .filter(({ group }) => group !== undefined && group >= 0)
      .sort((one, other) => one.group! - other.group!),
  );

  return {
    order,
    sizes,
    texts,
    lists,
    closed,
    groups,
    ...sorting(sort),
    /** Groups by a column, or no longer. */
    group: (column: Column) =>
      groups.update((groups) =>
        groups.includes(column) ? groups.filter((other) => other !== column) : [...groups, column],
      ),
    toggle: (path: string) => closed.update((closed) => changed(closed, path)),
    type: (column: Column, text: string) => texts.update((texts) => new Map(texts).set(column, text)),
    /** Keeps to some of a column's texts; to all unless any are given. */
    list: (column: Column, chosen?: ReadonlySet<string>) =>
      lists.update((lists) => {
        const next = new Map(lists);
        if (chosen) next.set(column, chosen);
        else next.delete(column);
        return next;
      }),
    resize: (column: Column, width: number) => sizes.update((sizes) => new Map(sizes).set(column, width)),
    /** Moves a column to the place of another. */
    move: (column: Column, to: Column) =>
      order.update((order) => order.toSpliced(order.indexOf(column), 1).toSpliced(order.indexOf(to), 0, column)),
  };
}

export type ReportView = ReturnType<typeof reportView>;
