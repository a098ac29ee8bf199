import type { Command } from '../page/command.ts';
import type { Column } from './column.ts';
import type { Place } from './plan.ts';
import type { ReportView } from './report-view.ts';

interface Doings {
  made: ReportView;
  places: readonly Place[];
  /** Left out where the report has no lists to filter by, or no groups of the person's own. */
  filter?: () => void;
  group?: () => void;
  /** The column has come to another place. */
  moved: (place: number) => void;
}

/** What a column's header offers to those who don't drag and click. */
export function columnCommands(column: Column, { made, places, filter, group, moved }: Doings): Command[] {
  const at = places.findIndex((place) => place.column === column);
  const move = (caption: string, to: number): Command => ({
    caption,
    disabled: () => !places[to] || places[to].column.pinned !== column.pinned,
    run: () => {
      made.move(column, places[to].column);
      moved(to);
    },
  });
  return [
    { caption: 'Sort Ascending', run: () => made.sort.set({ column, down: false }) },
    { caption: 'Sort Descending', run: () => made.sort.set({ column, down: true }) },
    { caption: 'Clear Sorting', shown: () => made.sorted(column), run: () => made.sort.set(undefined) },
    { caption: 'Filter', shown: () => filter && column.kind !== 'button', run: filter },
    { caption: 'Group by This Column', shown: () => group, run: group },
    move('Move Left', at - 1),
    move('Move Right', at + 1),
  ];
}
