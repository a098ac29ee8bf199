import { read, write } from '../../kit/data.ts';
import type { AccountChoice } from '../dialogs/searches.ts';
import '../pick-box.ts';
import { isEmpty } from './record-screen.ts';
import type { RecordField } from './record-kind.ts';

/**
 * A name and the name for printing. The second follows the first as long as it is empty, so that most people never have
 * to type it.
 */
export function nameFields(name: string, print: string): RecordField[] {
  const follow = (record: any) => {
    if (isEmpty(read(record, print))) write(record, print, read(record, name));
  };
  return [
    { path: name, commit: follow },
    { path: print, commit: follow },
  ];
}

/** A box that picks an account; the record keeps its id and name. */
export const accountField = (id: string, name: string, more: Partial<RecordField> = {}): RecordField => ({
  path: name,
  editor: 'pick',
  kind: 'account',
  commit: (record, account?: AccountChoice) => {
    write(record, id, account?.AccountID ?? 0);
    write(record, name, account?.AccountName ?? '');
  },
  ...more,
});
