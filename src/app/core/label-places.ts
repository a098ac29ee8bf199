import type { Data } from '../kit/data.ts';

/**
 * At which place the labels of each article begin, counted through all sheets from 0, and how many sheets that takes. The layout says
 * whether the next article goes on at once, in a row of its own, or after an empty label.
 */
export function labelPlaces(copies: readonly number[], layout: Data): { begins: number[]; sheets: number } {
  const { NoOfRows: rows, NoOfColumns: columns, NewProductMethod } = layout;
  const method = Number(NewProductMethod);
  const begins: number[] = [];
  let place = 0;
  for (const count of copies) {
    if (place && method === 1) place = Math.ceil(place / columns) * columns;
    if (place && method === 2) place += 1;
    begins.push(place);
    place += count;
  }
  return { begins, sheets: Math.ceil(place / (rows * columns)) };
}
