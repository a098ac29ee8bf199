import { kinds } from './kinds.ts';
import type { Records } from './records.ts';

/**
 * In earlier books each lookup list counts its entries from 1. Now a number stands for one entry of all lists, so the others
 * get new ones. Units keep theirs: products and rows name them by number, the other lists by name.
 */
export function listNumbers(records: Records): void {
  const rows = records.database.prepare('SELECT DISTINCT kind FROM records').all();
  const lists = rows.map((row) => String(row.kind)).filter((kind) => !Object.hasOwn(kinds, kind));
  lists.sort((one, other) => Number(other === 'UnitName') - Number(one === 'UnitName'));
  const numbers = lists.flatMap((kind) => records.list(kind).map((entry) => Number(entry.ComboID)));
  let last = Math.max(0, ...numbers);
  const taken = new Set<unknown>();
  for (const kind of lists)
    records.change(kind, (entry) => {
      if (taken.has(entry.ComboID)) entry.ComboID = ++last;
      taken.add(entry.ComboID);
    });
}
