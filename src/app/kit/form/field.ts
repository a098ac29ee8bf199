import type { Type } from '@angular/core';
import type { Data } from '../data.ts';

/** The editors that every form can draw. Others are components, such as the box that opens a search. */
export type EditorKind =
  | 'text'
  | 'number'
  | 'amount'
  | 'date'
  | 'month'
  | 'monthEnd'
  | 'time'
  | 'flag'
  | 'select'
  | 'radio'
  | 'suggest'
  | 'area'
  | 'password'
  | 'email'
  | 'phone'
  | 'shown'
  | 'figure'
  | 'total'
  | 'final'
  | 'button';

/** The entries of a select, the radio buttons of a choice, or the proposals of a text box. */
export interface Choices {
  /** The rows, or the name of the list among the form's `lists` that holds them. */
  from: string | readonly Data[] | ((record: any) => readonly Data[] | undefined);
  /** The fields of a row that hold its id and name; without them the rows are texts. */
  id?: string;
  name?: string;
  /** One of the rows is always chosen: there is no entry for "none". */
  always?: boolean;
}

/** One field of a form. Its caption, unless given, is the field name in words. */
export interface Field<Record = any> {
  path: string;
  /**
   * A button has no value: `commit` is what it does. A component gets the field, the record, whether it is locked, and the
   * id for its input.
   */
  editor?: EditorKind | Type<unknown>;
  caption?: string | ((record: Record) => string | undefined);
  /** Only screen readers hear the caption. Belongs into forms with captions above. */
  quiet?: boolean;
  /** The key that a button tells beside its caption, such as "F8". A command of the screen listens to it. */
  key?: string;
  /** A button that stands out, because it is the next step. */
  next?: boolean;
  /** What the person came to type. Phones show it large. */
  main?: boolean;
  /** Sums up the fields above it, and stands out from them. */
  bold?: boolean;
  /** Enter passes over the field, because hardly anybody changes it. Tab leads there. */
  passed?: boolean;
  /** Texts that are stored as they read, or rows with an id. */
  list?: readonly string[] | ((record: Record) => readonly string[]) | Choices;
  shown?: (record: Record) => unknown;
  locked?: (record: Record) => unknown;
  /** Marked beside its caption; what a save demands is checked there. */
  required?: boolean;
  /** How the value reads where its record says more of that than the kind of its editor. */
  text?: (record: Record, value: any) => string;
  /** Dates: a day that is typed without its year is never before this one. */
  since?: (record: Record) => unknown;
  /** What is wrong with a typed value. It then stays in its box, and the record keeps the old one. */
  refused?: (record: Record, value: any) => string | undefined;
  /** Says what is wrong with the value, once the person has left the field. */
  problem?: (record: Record) => string | undefined;
  /** Told beside the editor as soon as it is true. It keeps nobody from saving. */
  warning?: (record: Record) => string | undefined;
  /** Runs after the person changed the value, and hears the one before; never for what the program writes. Answers false to take the change back. */
  commit?: (record: Record, value: any, before?: any) => unknown;
  /** A second editor under the same caption, such as the amount of a discount beside its rate. */
  second?: Field<Record>;
  /** Columns that the field takes. */
  span?: number;
  decimals?: number;
  length?: number;
  placeholder?: string;
  /** What the browser may fill in, by the names of the HTML attribute; nothing unless given. */
  autocomplete?: AutoFill;
  /** What a pick box looks for, such as "account". */
  kind?: string | ((record: Record) => string);
  /** A pick box that holds several entries; the record is then the parameters of a report, which has fields for them. */
  several?: boolean;
  /** What its search starts from, beside the typed text. */
  filter?: (record: Record) => Data;
  /** Runs when its search has ended, with or without a choice. */
  searched?: (record: Record) => unknown;
}

/** Fields that stand together, in as many columns as fit their number. */
export interface Group<Record = any> {
  caption?: string;
  columns?: number;
  fields: readonly Field<Record>[];
  shown?: (record: Record) => unknown;
}
