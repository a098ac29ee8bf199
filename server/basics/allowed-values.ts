import type { Sort } from '../../src/app/core/field-sorts.ts';
import type { Shape } from '../../src/app/core/master-fields.ts';
import type { Fields } from '../../src/app/core/voucher-row-fields.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { Refusal } from './context.ts';
import { readJson } from './json.ts';
import { refuseLongTexts } from './long-texts.ts';

/** A day, with the hour where it has one. */
const dayAndHour = /^\d{4}-\d\d-\d\d(T[\d:.]*)?$/;

function isMoment(text: string): boolean {
  const day = text.slice(0, 10);
  // The 31st of a shorter month would be read as a day of the next one.
  const exists = new Date(`${day}T00:00:00Z`).getUTCDate() === Number(day.slice(8));
  return dayAndHour.test(text) && exists && !Number.isNaN(Date.parse(text));
}

/** The columns in which people type a price, a discount or a cost. */
const typedColumns = /^((Discount|Scheme)(Rate|Amount)|DiscountPerQty|CostRate|MarkUp|SalesRate)$/;

/** What each sort of field makes of a value that somebody has sent; undefined where nobody can have typed it there. */
const readers: Readonly<Record<Sort, (value: string | number | boolean) => unknown>> = {
  number: (value) => (value === '' ? null : Number.isFinite(Number(value)) ? Number(value) : undefined),
  // A form without a text may hold that it has none.
  text: (value) => (typeof value === 'boolean' ? undefined : String(value)),
  flag: isOn,
  field: (value) => (value === '' || typedColumns.test(String(value)) ? value : undefined),
  day: (value) => {
    const text = String(value);
    if (text && !isMoment(text)) throw new Refusal('There is no such day.');
    return value;
  },
};

/** The value of a field as it holds it; undefined for one that nobody can have typed. */
function valueOf(value: unknown, sort: Sort): unknown {
  if (value === null) return null;
  return isPlain(value) ? readers[sort](value) : undefined;
}

/** The values of these fields in a record, each as its field holds it. A record in the place of a value is none that was typed. */
export function pick(fields: Fields, record: Data = {}): Data {
  const told = partOf(fields, record);
  refuseLongTexts(told);
  return told;
}

/** What a request says by a record, by a list of them, or by the text of either. */
export function partOf(shape: Shape, said: unknown): any {
  if (typeof said === 'string') return JSON.stringify(partOf(shape, readJson(said)));
  if (Array.isArray(said)) return said.map((row) => partOf(shape, row));
  const record: Data = said && typeof said === 'object' ? said : {};
  const told: Data = {};
  for (const [field, sort] of Object.entries(shape)) {
    if (!Object.hasOwn(record, field)) continue;
    const value: unknown = record[field];
    const read = typeof sort === 'string' ? valueOf(value, sort) : value && partOf(sort, value);
    if (read !== undefined) told[field] = read;
  }
  return told;
}

const isPlain = (value: unknown): value is string | number | boolean =>
  ['string', 'number', 'boolean'].includes(typeof value);
