import { inject } from '@angular/core';
import type { Company } from '../../core/records/session.ts';
import { AppService } from '../../core/session/app-service.ts';
import { isEmpty, isOn, read, words, write } from '../../kit/data.ts';
import type { Choices, EditorKind } from '../../kit/form/field.ts';
import type { AccountChoice } from '../dialogs/searches.ts';
import { PickBox } from '../pick-box.ts';
import type { RecordField } from './record-kind.ts';

/** What differs from the field as it is made: its caption, or several things. */
type More = string | Partial<RecordField>;
const field = (path: string, editor: EditorKind, more: More = {}): RecordField => ({
  path,
  editor,
  ...(typeof more === 'string' ? { caption: more } : more),
});

export const flag = (path: string, more?: More): RecordField => field(path, 'flag', more);
export const number = (path: string, more?: More): RecordField => field(path, 'number', more);

/** An entry of a list; the record keeps its id, and the caption leaves that word out. */
export const chosen = (path: string, from: Choices['from'], id: string, name: string, more?: More): RecordField => ({
  caption: words(path.replace(/ID$/, '')),
  list: { from, id, name },
  ...field(path, 'select', more),
});

/**
 * A name and the name for printing. The second follows the first as long as nobody typed another one, so that most people
 * never have to know of it, and a corrected name reaches the paper.
 */
export function nameFields(name: string, print: string): RecordField[] {
  const follow = (record: any, before?: unknown) => {
    const printed = read(record, print);
    if (isEmpty(printed) || printed === before) write(record, print, read(record, name));
  };
  return [
    { path: name, commit: (record, _, __, before) => follow(record, before) },
    { path: print, commit: (record) => follow(record) },
  ];
}

/** Tells beside a field that its record waits for a switch in the settings of the book. */
export function idleWithout(setting: keyof Company): Pick<RecordField, 'warning'> {
  const app = inject(AppService);
  const hint = `Nothing uses it before "${words(setting)}" is on, in Book Settings.`;
  return { warning: () => (isOn(app.Company[setting]) ? undefined : hint) };
}

/** A box that picks an account; the record keeps its id and name. */
export const accountField = (id: string, name: string, more: Partial<RecordField> = {}): RecordField => ({
  path: name,
  editor: PickBox,
  kind: 'account',
  commit: (record, account?: AccountChoice) => {
    write(record, id, account?.AccountID ?? 0);
    write(record, name, account?.AccountName ?? '');
  },
  ...more,
});
