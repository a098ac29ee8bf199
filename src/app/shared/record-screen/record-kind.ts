import type { Call } from '../../core/calls/call.ts';
import type { Screen } from '../../core/constants/screens.ts';
import type { Data } from '../../kit/data.ts';
import type { Field, Group } from '../../kit/form/field.ts';
import type { Column } from '../../kit/grid/column.ts';
import type { EnterKey } from '../../kit/grid/entry-grid.ts';
import type { RowState } from '../../kit/grid/entry-row.ts';
import type { Command } from '../../kit/page/command.ts';
import type { Term } from '../../kit/page/reckoning.ts';
import type { RecordScreen } from './record-screen.ts';

type ScreenOf<Record> = RecordScreen<Record & Data>;

/** A field of a record. Its functions get the screen too, which knows the lists, the company and the device. */
export interface RecordField<Record = any> extends Omit<
  Field<Record>,
  'caption' | 'shown' | 'locked' | 'commit' | 'filter'
> {
  /** Says what is shown or where the search looks: nobody loses anything with it, and it can be changed at any time. */
  finds?: boolean;
  caption?: string | ((record: Record, screen: ScreenOf<Record>) => string | undefined);
  shown?: (record: Record, screen: ScreenOf<Record>) => unknown;
  locked?: (record: Record, screen: ScreenOf<Record>) => unknown;
  /** Runs after the person changed the value, and hears the one before. Answers false to take the change back. */
  commit?: (record: Record, value: any, screen: ScreenOf<Record>, before?: any) => unknown;
  filter?: (record: Record, screen: ScreenOf<Record>) => Data;
}

export interface RecordGroup<Record = any> extends Omit<Group<Record>, 'fields' | 'shown'> {
  fields: readonly RecordField<Record>[];
  shown?: (record: Record, screen: ScreenOf<Record>) => unknown;
}

/** Some rows, or the path of their list in the record. */
export type Rows<Record, Row> = string | ((record: Record, screen: ScreenOf<Record>) => readonly Row[] | undefined);

/** Rows that are typed, in the entry grid of the kit. What `enter`, `blank` and the others mean is told there. */
export interface Table<Record = any, Row = any> {
  label: string;
  columns: readonly Column<Row>[] | ((screen: ScreenOf<Record>) => readonly Column<Row>[]);
  rows: Rows<Record, Row>;
  /** Adds a row: when Enter goes past the last, and by a button with the caption `add`. */
  more?: (record: Record, screen: ScreenOf<Record>) => unknown;
  add?: string;
  /**
   * A button in each row takes it out. This is the field of a row's id: the ids of stored rows that are gone stand in the
   * screen's `removed`. Needs the rows as a path.
   */
  remove?: string;
  /** Unless given, the rows are locked as the fields are. */
  locked?: (record: Record, screen: ScreenOf<Record>) => unknown;
  /** Takes the room that the page has left, for long lists. Where several do so, a number is the share of each. */
  grows?: boolean | number;
  empty?: string | ((record: Record) => string);
  /** Boxes under the headers leave out the rows that don't fit; so does a text, such as one that a field holds. */
  filtered?: boolean;
  /** A click on a header sorts the rows. */
  sortable?: boolean;
  search?: (record: Record) => string;
  /** What can be typed is white, everything else grey, and the rows in the screen's `changed` are marked. */
  completes?: boolean;
  enter?: EnterKey;
  /** Rows into which nothing was typed. While the rows can be edited, `more` sees to it that the last one is such a row. */
  blank?: (row: Row) => unknown;
  state?: (row: Row) => RowState | undefined;
  entered?: (row: Row, screen: ScreenOf<Record>) => unknown;
  /** Somebody double-clicked the row. */
  opened?: (row: Row, screen: ScreenOf<Record>) => unknown;
}

/** Rows that are only looked at, which the person can sort and filter. */
export interface List<Record = any, Row = any> {
  label: string;
  columns: readonly Column<Row>[] | ((screen: ScreenOf<Record>) => readonly Column<Row>[]);
  rows: Rows<Record, Row>;
  /** Rows a page, in place of scrolling through all. */
  page?: number;
  /** Takes the room that the page has left, for long lists. Where several do so, a number is the share of each. */
  grows?: boolean | number;
  /** Somebody double-clicked the row, or pressed Enter on it. */
  opened?: (row: Row, screen: ScreenOf<Record>) => unknown;
}

/** What stands together on a record's screen: fields, then a list, then a table, then buttons of their own. */
export interface Pane<Record = any> {
  groups?: readonly RecordGroup<Record>[];
  /** For many fields on little room: captions stand beside the editors, and the groups beside each other. */
  dense?: boolean;
  list?: List<Record>;
  table?: Table<Record>;
  commands?: (screen: ScreenOf<Record>) => readonly Command[];
}

/** A pane below the first, with a heading. */
export interface Part<Record = any> extends Pane<Record> {
  title?: string;
  shown?: (screen: ScreenOf<Record>) => unknown;
}

export interface Tab<Record = any> extends Part<Record> {
  title: string;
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
  /** The title of the page, where that is not the route's. */
  title?: string;
  /** A new record. */
  make: (screen: RecordScreen<Record>) => Record;
  /** Where its id stands; 0 or nothing there means that it was never saved. A single record needs none. */
  id?: string;
  /** There is only this one record: it is filled at the start and has neither New nor Delete, Edit nor Search. */
  single?: boolean;
  /** Stored records can be changed at once: there is no Edit. */
  open?: boolean;

  /** Further panes below the first. */
  panes?: readonly Part<Record>[];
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
  fill?: (key: any, screen: RecordScreen<Record>) => Call;
  /** What `fill` gets, where that is not the id: a letter, a location, or the record itself. */
  key?: (record: Record) => unknown;
  /** The record in the reply of `fill`, where it is not the reply itself. */
  taken?: (reply: any, screen: RecordScreen<Record>) => Record;
  rules?: readonly Rule<Record>[];
  /** Completes the record before it is checked and saved. */
  prepare?: (record: Record, screen: RecordScreen<Record>) => void;
  /** Answers the call that stores it; false when the person, who was asked something, gave up. */
  save: (record: Record, screen: RecordScreen<Record>) => Call | Promise<Call | false>;
  /** What follows a save: the next new record, what is stored now, or the end of the dialog. */
  next?: 'new' | 'fill' | 'close';
  /** The session knows something of this record: that is loaded anew after each change. */
  renews?: boolean;
  /** Asks what shall become of others, now that this one is stored. */
  asksNext?: (reply: any, screen: RecordScreen<Record>) => unknown;
  /** In place of a notice and what follows it. */
  saved?: (reply: any, screen: RecordScreen<Record>) => unknown;
  remove?: (record: Record, screen: RecordScreen<Record>) => Call;
  /** Says why a stored record can't be deleted, if it can't. The server's own reasons are told anyway. */
  undeletable?: (record: Record, screen: RecordScreen<Record>) => string | false | undefined;

  /** Lets the person pick a record; answers what `fill` gets. `typed` is the text in which the key was pressed. */
  search?: (screen: RecordScreen<Record>, typed: string) => Promise<unknown>;
  /** What the merge dialog calls records of this kind; none where they can't be merged. */
  merge?: string;
  mergeTitle?: string;
  /** Whether editing may begin; unless given, the role's right to edit decides, without a word. */
  mayEdit?: (screen: RecordScreen<Record>) => unknown;
  /** The screen opens for everybody. Without this, whoever may neither see nor add its records is sent home. */
  stays?: boolean;
  /** Runs once the screen is open, such as to show a record that another window asked for. */
  begin?: (screen: RecordScreen<Record>) => unknown;
  texts?: Texts;
  /** Figures above the bar that make up a sum. */
  reckoning?: (record: Record, screen: RecordScreen<Record>) => readonly Term[];
  /** What the title bar says at its other end. */
  message?: (record: Record, screen: RecordScreen<Record>) => string | undefined;
}

/** What the screen says, where that differs from what other screens say. */
export interface Texts {
  saved?: string;
  deleted?: string;
  /** Asked before a record is deleted: Delete stands beside New, and nothing brings a record back. */
  sure?: string;
  /** Delete was pressed while no stored record is shown. */
  unchosen?: string;
  /** The reply of `fill` holds no record; "" where such a reply begins a new one. */
  missing?: string;
}
