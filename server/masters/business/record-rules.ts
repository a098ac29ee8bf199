import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { kindOf } from '../../basics/store.ts';

/** Refuses a record that would stand below itself, be it through others. */
export function refuseLoop({ store }: Context, kind: string, parent: string, record: Data): void {
  const { id } = kindOf(kind);
  const seen = new Set<number>([Number(record[id]) || -1]);
  for (let above = Number(record[parent]); above; above = Number(store.get(kind, above)?.[parent])) {
    if (seen.has(above)) throw new Refusal('A record cannot stand below itself.');
    seen.add(above);
  }
}

/** One record of a kind is the default. */
export const onlyDefault =
  (kind: string, flag: string) =>
  (record: Data, { store }: Context): Data => {
    const { id } = kindOf(kind);
    if (isOn(record[flag]))
      for (const other of store.list(kind))
        if (isOn(other[flag]) && other[id] !== record[id]) store.put(kind, { ...other, [flag]: false });
    return record;
  };
