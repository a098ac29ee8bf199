import { type Data, isOn } from '../../../src/app/kit/data.ts';
import type { Store } from '../../basics/store.ts';
import { entriesOf } from '../business/lookups.ts';

/** The lists by which goods can differ, such as sizes and colours. Each stands in a slot of its own, from 1 to 10. */
export const dimensions = (store: Store): Data[] =>
  store.list('MatrixList').sort((one, other) => one.Slot - other.Slot);

/** The lookup list that holds the values of a slot. */
export const valuesOf = (slot: unknown): string => `Matrix${Number(slot)}`;

/** The lists by which the goods of a product differ. */
export function dimensionsOf(store: Store, { MatrixID }: Data): Data[] {
  const matrix = store.get('Matrix', MatrixID);
  return matrix ? dimensions(store).filter(({ Slot }) => isOn(matrix[`Matrix${Slot}Required`])) : [];
}

/** Batches know the values of the first five slots by their ids, those of the others by their names. */
export const valueKey = (slot: number): 'ComboID' | 'ComboName' => (slot <= 5 ? 'ComboID' : 'ComboName');

/** The name of the value that a batch has in each slot: "Large", "Red". */
export function valuesIn(store: Store): (batch: Data, slot: number) => string {
  const names = new Map<number, ReadonlyMap<unknown, string>>();
  return (batch, slot) => {
    const own =
      names.get(slot) ?? new Map(entriesOf(store, valuesOf(slot)).map((row) => [row[valueKey(slot)], row.ComboName]));
    names.set(slot, own);
    return own.get(batch[`Matrix${slot}`]) ?? '';
  };
}
