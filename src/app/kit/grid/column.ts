import type { Data } from '../data.ts';

/**
 * What a column holds. It decides alignment, format, filter and, where the column can be edited, the editor. A typed month is
 * its first day, or its last. What is due on a day may have an hour. Pictures are addresses, and only report grids show them.
 */
export type ColumnKind =
  | ('text' | 'number' | 'amount' | 'quantity' | 'date' | 'month' | 'monthEnd')
  | ('datetime' | 'due' | 'flag' | 'picture' | 'button');

/** Pairs of id and name, with the fields that hold them. */
export interface Lookup {
  rows: readonly Data[];
  id: string;
  name: string;
  /** One of the rows is always chosen: whoever empties the cell gets back what stood there. */
  always?: boolean;
  /** The rows are proposals: what is typed counts as it is, unless one of them is chosen. Ids and names are the same texts. */
  free?: boolean;
  /** What is said to whoever types while there is nothing to choose from yet. */
  empty?: string;
}

/**
 * All of the columns, beginning with those that show these fields. A phone has room for a few columns only, so the
 * important ones have to come first.
 */
export const leading = (columns: readonly Column[], ...fields: string[]): Column[] => [
  ...fields.flatMap((field) => columns.filter((column) => column.field === field)),
  ...columns.filter((column) => !fields.includes(column.field)),
];

/** A lookup whose ids are the texts themselves, such as "Dr" and "Cr". */
export const texts = (list: readonly string[]): Lookup => ({
  rows: list.map((text) => ({ text })),
  id: 'text',
  name: 'text',
});

/** One of these texts, which is never missing. */
export const oneOf = (...list: readonly string[]): Lookup => ({ ...texts(list), always: true });

/** Amounts that read 1234.50 without commas, also in tables that people fill in. */
export const unspaced = { kind: 'number', decimals: 2 } as const;

/** A cell of the last line: "wrong" is to be mended, and "final" gets the double rule of accounts that agree. */
export interface Closing {
  text?: string;
  look?: 'wrong' | 'final';
}

/** One column, in the language that report grids and entry grids share. */
export interface Column<Row = any> {
  field: string;
  /** Without one, the field name in words. */
  caption?: string;
  kind?: ColumnKind;
  /** Places after the point, where the kind's own do not fit. */
  decimals?: number;
  /** Amounts that read without their sign, with the side on which they stand: above zero and below, such as Dr and Cr. */
  sides?: readonly [above: string, below: string];
  /** The cell holds an id and shows the name that goes with it. */
  lookup?: Lookup | (() => Lookup | undefined);
  /** What the cell holds, where that is not its field alone. */
  value?: (row: Row) => unknown;
  /** What the cell shows in place of its value. */
  text?: (row: Row) => string;
  /** What the filter box above the column looks through, where that is more than the cells show. */
  found?: (row: Row) => string;
  shown?: boolean | (() => boolean);
  pinned?: 'left' | 'right';
  /** Reports: keeps its place, and stays at the edge of the table where that would be out of sight. */
  held?: true;
  /** Reports: tells what the report is about. Phones show it before all others. */
  leads?: true;
  width?: number;
  /** Takes the room that is left, and never less than its width. Texts without a width do so anyway. */
  grows?: boolean;
  align?: 'left' | 'right' | 'center';
  /** Rows are grouped by this column; the number is the level, from 0. A hidden column may group too. */
  group?: number;
  /** Entry grids: what stands beside the heading of a group, told from its rows: "21 of 26 screens". */
  figure?: (rows: readonly Row[]) => string;
  /** Summed in the groups' footers and in the last line; "count" counts the rows there. */
  sum?: boolean | 'groups' | 'total' | 'count';
  /** Entry grids: what the last line says here in place of a sum, or how the sum stands out, told from all sums by field. */
  closing?: (sums: Readonly<Record<string, number>>) => Closing | undefined;
  /** The field that the last line adds up, where it is not the column's own. */
  totalOf?: string;
  /** Reports: what the last line says here of its sums, where the captions above do not tell it. */
  totalText?: string;
  sort?: 'asc' | 'desc';
  /** Entry grids: whether the cell can be typed into. A function is the veto before an edit. */
  editable?: boolean | ((row: Row) => boolean);
  /** Entry grids: a day that is typed without its year is never before this one. */
  since?: () => Date;
  /** Entry grids: what is wrong with a typed value. It then stays in its cell, and the row keeps the old one. */
  problem?: (row: Row, value: any) => string | undefined;
  /** Entry grids: takes a typed value in place of the field, where more than the field depends on it. */
  put?: (row: Row, value: any) => unknown;
  /** Entry grids: runs after the cell has changed. */
  changed?: (row: Row, value: any) => void;
  /** Entry grids: what is different in this row, such as its editor or the list to choose from. */
  own?: (row: Row) => Partial<Column<Row>>;
  /** Entry grids: a second line in the cell, in small letters. The rows have to be high enough for it. */
  below?: (row: Row) => string | undefined;
  /** Entry grids: how a cell stands out. "Yes" and "No" do so by themselves in lists to complete. */
  weight?: (row: Row) => 'bold' | 'pale' | undefined;
  /**
   * What a button does; in other cells of an entry grid, what a click or typing starts in place of an edit. The key that
   * was typed comes along; a dialog that is opened with it gets the keys after it too.
   */
  run?: (row: Row, typed?: string) => unknown;
  /** Entry grids: what is typed anywhere into a blank row starts this column's `run`. */
  begins?: true;
  /** Whether `run` holds for this row. Unless given, it does as long as the grid is not locked. */
  runs?: (row: Row) => unknown;
  /** Entry grids: what Alt+↓ opens beside a cell that is typed into, as it does a list. */
  beside?: (row: Row) => unknown;
  /** The picture on a button; its caption is what it is called. */
  icon?: string;
}
