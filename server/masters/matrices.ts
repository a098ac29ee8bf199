import type { Data } from '../../src/app/kit/data.ts';
import type { Store } from '../store.ts';

/** The lists by which goods can differ, such as sizes and colours. Each stands in a slot of its own, from 1 to 10. */
export const dimensions = (store: Store): Data[] =>
  store.list('MatrixList').sort((one, other) => one.Slot - other.Slot);

/** The lookup list that holds the values of a slot. */
export const valuesOf = (slot: unknown): string => `Matrix${Number(slot)}`;
