import { computed, type ModelSignal, type Signal } from '@angular/core';
import type { Data } from '../data.ts';
import { bare } from '../live.ts';

/** Which rows of a report are ticked, in the order in which that was done. `shown` are those that pass its filters. */
export function reportTicks(ticked: ModelSignal<readonly Data[]>, shown: Signal<readonly Data[]>) {
  const known = computed(() => new Set(ticked().map((row) => bare(row))));
  const has = (row: Data): boolean => known().has(bare(row));
  const hasAll = computed(() => shown().length > 0 && shown().every(has));
  return {
    has,
    hasAll,
    turn: (row: Data): void =>
      ticked.update((ticked) => (has(row) ? ticked.filter((other) => bare(other) !== bare(row)) : [...ticked, row])),
    /** Ticks all that is shown, or nothing of it any more. What the filters hide stays as it is. */
    turnAll(): void {
      const off = hasAll();
      const rows = new Set(shown().map((row) => bare(row)));
      ticked.update((ticked) => [...ticked.filter((row) => !rows.has(bare(row))), ...(off ? [] : shown())]);
    },
  };
}
