import type { Data } from '../../../kit/data.ts';

/** A figure at the right of a line, green for what is owed to the business or came in, red for the opposite. */
export interface Figure {
  text: string;
  tone?: 'good' | 'bad';
}
/** What a card shows of a row: a line with figures, and smaller lines below it. */
export interface Entry {
  text: string;
  figures: readonly Figure[];
  detail?: string;
  /** Stands at the right of the detail. */
  beside?: string;
  more?: readonly string[];
  look?: 'band' | 'head' | 'part';
  /** The row that a tap opens. Balances and sums have none. */
  row?: Data;
}
