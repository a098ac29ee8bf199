import type { Data } from '../../kit/data.ts';
import type { EditorKind, Field, Group } from '../../kit/form/field.ts';
import type { Column } from '../../kit/grid/column.ts';
import type { Command } from '../../kit/page/command.ts';

/** A screen that is only laid out: what stands on it, and nothing behind it. */
export interface Outline {
  title: string;
  sections: readonly Section[];
  /** Its buttons stand greyed, unless the route brings what they do under their captions. Menus open all the same. */
  commands?: readonly Command[];
  /** Tables below the fields; typing into one can change a field of the record. */
  tables?: (record: Data) => readonly Table[];
  /** The sections are shown one after the other. */
  steps?: boolean;
  /** Only for those who may see or add what it will keep one day. */
  guarded?: boolean;
}

/** Fields that need no name of their own: nothing reads them. */
export type Box = Omit<Field, 'path'> & { path?: string };
export type Section = Omit<Group, 'fields'> & { fields: readonly Box[] };

export interface Table {
  caption: string;
  columns: readonly Column[];
  rows: readonly Data[];
}

export const section = (caption: string, columns: number, ...fields: readonly Box[][]): Section => ({
  caption,
  columns,
  fields: fields.flat(),
});

/** Boxes of one kind, one for each caption. */
const boxes =
  (editor: EditorKind, more: Partial<Box> = {}) =>
  (...captions: string[]): Box[] =>
    captions.map((caption) => ({ caption, editor, ...more }));

export const text = boxes('text');
export const amount = boxes('amount');
export const date = boxes('date');
export const time = boxes('time');
export const flag = boxes('flag');
export const shown = boxes('shown');
export const area = boxes('area', { span: 2 });
export const button = boxes('button', { locked: () => true });
export const choice = (caption: string, ...list: string[]): Box[] => boxes('radio', { list })(caption);

/** Lists whose entries nobody has decided yet; the first one is chosen. */
export const listing = (...names: string[]) =>
  boxes('select', { list: { from: names.map((name, at) => ({ id: at ? name : '', name })), id: 'id', name: 'name' } });
export const list = listing('first');

/** The buttons of a bar by their captions, with the keys that masters give them. */
export const bar = (...captions: string[]): Command[] => captions.map((caption) => ({ caption, key: keys[caption] }));
const keys: Record<string, string> = { Save: 'F10', Edit: 'F9', 'Cancel Edit': 'F2', New: 'F2', Search: 'F8' };
