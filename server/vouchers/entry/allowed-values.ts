import type { Sort } from '../../../src/app/core/field-sorts.ts';
import type { Fields } from '../../../src/app/core/voucher-row-fields.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { Refusal } from '../../basics/context.ts';
import { refuseLongTexts } from '../../basics/long-texts.ts';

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
  text: String,
  flag: isOn,
  field: (value) => (value === '' || typedColumns.test(String(value)) ? value : undefined),
  day: (value) => {
    const text = String(value);
    if (text && !isMoment(text)) throw new Refusal('There is no such day.');
    return value;
  },
};

/** The values of these fields in a record, each as its field holds it. A record in the place of a value is none that was typed. */
export function pick(fields: Fields, record: Data = {}): Data {
  const told: Data = {};
  for (const [field, sort] of Object.entries(fields)) {
    const value: unknown = record[field];
    const read = value === null ? null : isPlain(value) ? readers[sort](value) : undefined;
    if (read !== undefined) told[field] = read;
  }
  refuseLongTexts(told);
  return told;
}

const isPlain = (value: unknown): value is string | number | boolean =>
  ['string', 'number', 'boolean'].includes(typeof value);
