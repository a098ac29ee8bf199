import type { Call } from '../../core/calls/call.ts';
import type { Screen } from '../../core/constants/screens.ts';
import type { Data } from '../../kit/data.ts';
import type { Field, Group } from '../../kit/form/field.ts';
import type { Column } from '../../kit/grid/column.ts';
import type { Command } from '../../kit/page/command.ts';
import type { RecordScreen } from './record-screen.ts';

/** A field of a record. Those marked `free` can be typed into while the record is only shown; Save stores them too. */
export interface RecordField<Record = any> extends Field<Record> {
  free?: boolean;
}

export interface RecordGroup<Record = any> extends Group<Record> {
  fields: readonly RecordField<Record>[];
}

export interface Table<Record = any> {
  label: string;
  columns: readonly Column[];
  rows: (record: Record) => readonly Data[];
  /** Adds a row: when Enter goes past the last, and by a button with this caption. */
  more?: (record: Record) => unknown;
  add?: string;
}

/** What stands together on a record's screen: fields, then a table, then buttons of their own. */
export interface Pane<Record = any> {
  groups?: readonly RecordGroup<Record>[];
  table?: Table<Record>;
  commands?: (screen: RecordScreen<Record & Data>) => readonly Command[];
}

export interface Tab<Record = any> extends Pane<Record> {
  title: string;
  shown?: (screen: RecordScreen<Record & Data>) => unknown;
}

/**
 * What a record must be before it is saved: the message, the field it is about, and what breaks the rule; unless given,
 * that the field is empty. The first broken rule is told, and the cursor goes to its field.
 */
export type Rule<Record extends Data = any> = readonly [
  message: string,
  path: string,
  broken?: (record: Record, screen: RecordScreen<Record>) => unknown,
];

/** One kind of record: how it is made, found, checked and stored, and what its screen looks like. */
export interface RecordKind<Record extends Data = any> extends Pane<Record> {
  /** The screen whose rights count, where no route names one. */
  screen?: Screen;
  /** A new record. */
  make: (screen: RecordScreen<Record>) => Record;
  /** Where its id stands; 0 or nothing there means that it was never saved. */
  id: string;
  tabs?: readonly Tab<Record>[];
  /** Buttons at the end of the bar. */
  more?: (screen: RecordScreen<Record>) => readonly Command[];
  /** Buttons in place of the usual ones. */
  bar?: (screen: RecordScreen<Record>) => readonly Command[];

  /** The lists of its selects, loaded anew for every new record. */
  load?: (screen: RecordScreen<Record>) => Call;
  /** Runs when the lists have come while the record is still new. */
  loaded?: (record: Record, screen: RecordScreen<Record>) => void;

  /** What a screen leaves out here it can't do: show a stored record, delete it, or find one. */
  fill?: (id: number, screen: RecordScreen<Record>) => Call;
  /** The record in the reply of `fill`, where it is not the reply itself. */
  taken?: (reply: any, screen: RecordScreen<Record>) => Record;
  rules?: readonly Rule<Record>[];
  /** Completes the record before it is checked and saved. */
  prepare?: (record: Record, screen: RecordScreen<Record>) => void;
  save: (record: Record, screen: RecordScreen<Record>) => Call;
  /** In place of a notice and the next new record. */
  saved?: (reply: any, screen: RecordScreen<Record>) => unknown;
  remove?: (record: Record, screen: RecordScreen<Record>) => Call;

  /** Lets the person pick a record; answers its id. `typed` is the text in which the key was pressed. */
  search?: (screen: RecordScreen<Record>, typed: string) => Promise<number | undefined>;
  /** What the merge dialog calls records of this kind; none where they can't be merged. */
  merge?: string;
  mergeTitle?: string;
  /** Whether editing may begin; unless given, the role's right to edit decides, without a word. */
  mayEdit?: (screen: RecordScreen<Record>) => unknown;
  /** The screen opens for everybody. Without this, whoever may neither see nor add its records is sent home. */
  stays?: boolean;
  /** Runs once the screen is open, such as to show a record that another window asked for. */
  begin?: (screen: RecordScreen<Record>) => unknown;
  texts?: { saved?: string; deleted?: string; sure?: string };
}
