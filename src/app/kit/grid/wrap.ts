import type { Data } from '../data.ts';
import { cellText } from './cell-text.ts';
import type { Column } from './column.ts';
import type { Place } from './plan.ts';
import type { Line } from './report-rows.ts';

/** Into how many lines a text falls in a column so wide: words stay whole unless they are wider than the column. */
export function linesIn(text: string, room: number, widthOf: (part: string) => number): number {
  if (widthOf(text) <= room) return 1;
  const space = widthOf(' ');
  let count = 1;
  let used = 0;
  for (const word of text.split(/\s+/)) {
    const width = widthOf(word);
    if (used && used + space + width > room) {
      count++;
      used = 0;
    }
    used += (used && space) + width;
    for (; used > room; used -= room) count++;
  }
  return count;
}

/** Measures texts as they stand in a table, whose figures are all equally wide. */
export function measure(table: HTMLElement): (part: string) => number {
  const pen = document.createElement('canvas').getContext('2d')!;
  // Browsers don't tell such a font as a whole, and no pen draws figures like that.
  const { fontWeight, fontSize, fontFamily } = getComputedStyle(table);
  pen.font = `${fontWeight} ${fontSize} ${fontFamily}`;
  const figures = document.createElement('span');
  figures.style.position = 'absolute';
  figures.textContent = '0'.repeat(20);
  table.append(figures);
  const figure = figures.getBoundingClientRect().width / 20;
  figures.remove();

  const known = new Map<string, number>();
  return (part) => {
    const letters = part.replace(/\d/g, '');
    const width = known.get(letters) ?? pen.measureText(letters).width;
    known.set(letters, width);
    return width + (part.length - letters.length) * figure;
  };
}

/** What the heights of a report's lines follow from, in pixels. */
interface Wrapping {
  /** A line with one line of text. */
  height: number;
  /** Each further line of text. */
  step: number;
  /** The room for text in each column. */
  rooms: readonly number[];
  widthOf: (part: string) => number;
  /** How a cell stands out: in its words, its weight, and how far to the right it begins. */
  paint?: (column: Column, row: Data) => { text?: string; bold?: boolean; inset?: boolean } | undefined;
}

/** A line with a picture. */
const pictureHeight = 84;
/** By how much bold letters are wider than others. */
const boldness = 1.06;
/** How far to the right a cell stands that belongs to another one, as in the stylesheet. */
const inset = 10;

/** Where each line of a report begins when long texts wrap, and behind the last one where the report ends. */
export function topsOf(lines: readonly Line[], places: readonly Place[], wrapping: Wrapping): Float64Array {
  const { height, step, rooms, widthOf, paint } = wrapping;
  const boldWidthOf = (part: string) => widthOf(part) * boldness;
  const tops = new Float64Array(lines.length + 1);
  // Figures and days always fit, and would take longest to measure.
  const pictures = places.flatMap(({ column }) => (column.kind === 'picture' ? column.field : []));
  const texts = places.flatMap(({ column }, index) =>
    (column.kind ?? 'text') === 'text' ? { column, room: rooms[index] } : [],
  );
  lines.forEach(({ row }, index) => {
    let most = 1;
    if (row)
      for (const { column, room } of texts) {
        const look = paint?.(column, row);
        const text = look?.text ?? cellText(column, row);
        if (text)
          most = Math.max(most, linesIn(text, look?.inset ? room - inset : room, look?.bold ? boldWidthOf : widthOf));
      }
    const text = height + (most - 1) * step;
    tops[index + 1] = tops[index] + (pictures.some((field) => row?.[field]) ? Math.max(text, pictureHeight) : text);
  });
  return tops;
}

/** The line that stands at a height. */
export function lineAt(tops: Float64Array, top: number): number {
  let from = 0;
  let to = tops.length - 1;
  while (to - from > 1) {
    const middle = (from + to) >> 1;
    if (tops[middle] <= top) from = middle;
    else to = middle;
  }
  return from;
}
