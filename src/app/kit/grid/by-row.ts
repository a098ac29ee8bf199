import { computed, type Signal, type ValueEqualityFn } from '@angular/core';
import type { Data } from '../data.ts';
import { bare, live } from '../live.ts';

/**
 * Works something out for each row, and again only when something in that row changes. A sum over thousands of rows
 * then costs a key no more than one over ten.
 */
export function byRow<T>(work: (row: Data) => T, equal?: ValueEqualityFn<T>): (row: Data) => T {
  const known = new WeakMap<Data, Signal<T>>();
  return (row) => {
    let value = known.get(bare(row));
    if (!value) known.set(bare(row), (value = computed(() => work(live(row)), { equal })));
    return value();
  };
}
