import { alignOf, captionOf } from './cell-text.ts';
import type { Column, ColumnKind } from './column.ts';

/** A column as a grid draws it. */
export interface Place {
  column: Column;
  caption: string;
  /** Which keys a phone offers. */
  keyboard?: 'decimal' | 'numeric';
  /** Class names of its cells. */
  look: string;
  /** Where a pinned cell stays while the others scroll. */
  left?: string;
  right?: string;
}

/** What all rows of a grid share. */
export interface Plan {
  places: readonly Place[];
  /** The tracks of every row, so that columns meet although each row lays itself out. */
  tracks: string;
  width: string;
  /** The room that pinned columns take at the edges. */
  left: string;
  right: string;
}

/** Phones have larger letters, so everything is as much wider there. */
const units = (pixels: number): string => `calc(${pixels} * var(--unit))`;

const widths: Record<ColumnKind, number> = {
  text: 100,
  number: 52,
  amount: 80,
  quantity: 58,
  date: 92,
  month: 74,
  monthEnd: 74,
  datetime: 132,
  due: 132,
  flag: 56,
  picture: 90,
  button: 50,
};

const keyboards: Partial<Record<ColumnKind, Place['keyboard']>> = {
  number: 'decimal',
  amount: 'decimal',
  quantity: 'decimal',
  date: 'numeric',
  month: 'numeric',
  monthEnd: 'numeric',
};

export const keyboardOf = ({ kind }: Column): Place['keyboard'] => keyboards[kind ?? 'text'];

const padding = 14;

/**
 * How wide a cell with these words is, about: the small bold letters of the head are as wide as those
 * of the rows. Measuring would make the screen wait for its font.
 */
const widthOfWords = (words: string): number =>
  [...words].reduce(
    (sum, sign) => sum + (/[MWmw%]/.test(sign) ? 10.6 : /[A-Z&]/.test(sign) ? 8.2 : /[Ifijlrt .]/.test(sign) ? 4.4 : 7),
    padding,
  );

/** How wide a column has to be for figures that are too long for its usual width; 0 where they fit. */
export function grownWidth({ kind = 'text', width = widths[kind] }: Column, figures: readonly string[]): number {
  const needed = Math.ceil(Math.max(...figures.map((text) => text.length)) * 7.2) + padding;
  return needed > width ? needed : 0;
}

/** What else decides about the widths of a report's columns. */
interface Widths {
  /** Set by the person. */
  sizes: ReadonlyMap<Column, number>;
  /** Texts that should fit into a column. */
  texts: (column: Column) => readonly string[];
  /** Wider than this no text makes its column. */
  widest: number;
  /** Room beside each caption. */
  beside: number;
  /** Columns that stand before all others. */
  first: readonly Column[];
}

/**
 * Places the columns: pinned ones at their edges, each as wide as its kind and caption need, and as `least` says. Texts
 * take the rest; in a report its other columns take a little of it, so that figures don't crowd at the edge.
 */
export function planColumns(columns: readonly Column[], more?: Widths, least: readonly number[] = []): Plan {
  const pinned = (side?: 'left' | 'right') => columns.filter((column) => column.pinned === side);
  const ordered = [...new Set([...(more?.first ?? []), ...pinned('left'), ...pinned(), ...pinned('right')])];
  const sizes = ordered.map((column) => {
    const kind = column.kind ?? 'text';
    const caption = kind === 'button' ? 0 : widthOfWords(captionOf(column)) + (more?.beside ?? 0);
    const texts = (more?.texts(column) ?? []).map((text) =>
      kind === 'text' ? widthOfWords(text) + 2 : text.length * 7.2 + padding,
    );
    const longest = Math.min(more?.widest ?? 0, Math.max(0, ...texts));
    // In a report, only the person makes a column too narrow for its caption, and for texts that are a little longer.
    const needed = more ? Math.ceil(Math.max(caption, Math.min(longest, (column.width ?? 0) * 1.3))) : 0;
    const own = more?.sizes.get(column) ?? (column.width && Math.max(column.width, needed));
    const usual = Math.ceil(Math.max(widths[kind], caption, longest));
    return Math.max(own ?? usual, least[columns.indexOf(column)] ?? 0);
  });
  const texts = ordered.map(
    (column) =>
      !more?.sizes.get(column) &&
      (column.grows || (!column.width && (column.kind ?? 'text') === 'text' && (!column.pinned || !!more))),
  );
  const free = texts.map((text, index) => text && !ordered[index].lookup);
  // Where each column has a width of its own, all texts take the rest together: an empty band beside them looks broken.
  const isText = ({ kind = 'text', pinned }: Column) => kind === 'text' && !pinned;
  const grows = free.includes(true) ? free : more || texts.includes(true) ? texts : ordered.map(isText);
  const sum = (from: number, to: number) => sizes.slice(from, to).reduce((total, size) => total + size, 0);
  const shareOf = (index: number) => (grows[index] ? 4 : more && !more.sizes.has(ordered[index]) ? 1 : 0);
  const tracks = sizes.map((size, index) => {
    const share = shareOf(index);
    return share ? `minmax(${units(size)}, ${size * share}fr)` : units(size);
  });
  if (!sizes.some((_, index) => shareOf(index))) tracks.push('minmax(0, 1fr)');

  const left = units(sum(0, pinned('left').length));
  const right = units(sum(sizes.length - pinned('right').length, sizes.length));
  // Where some columns stand before all others, there is no room to hold more than these.
  const isHeld = (column: Column) => !!column.held && (!more?.first.length || more.first.includes(column));
  const staysAt = (side: 'left' | 'right', column: Column) => (column.pinned ? column.pinned === side : isHeld(column));
  /** How wide the columns are that stay at an edge, from one place to another. */
  const taken = (side: 'left' | 'right', from: number, to: number) =>
    units(sizes.slice(from, to).reduce((sum, size, n) => sum + (staysAt(side, ordered[from + n]) ? size : 0), 0));
  const edgesOf = (column: Column, index: number): Pick<Place, 'left' | 'right'> => ({
    ...(staysAt('left', column) && { left: taken('left', 0, index) }),
    ...(staysAt('right', column) && { right: taken('right', index + 1, sizes.length) }),
  });
  return {
    places: ordered.map((column, index) => ({
      column,
      caption: captionOf(column),
      keyboard: keyboardOf(column),
      look: `${alignOf(column)}${column.pinned ? ' pinned' : isHeld(column) ? ' pinned held' : ''}`,
      ...edgesOf(column, index),
    })),
    tracks: tracks.join(' '),
    width: units(sum(0, sizes.length)),
    left,
    right,
  };
}
