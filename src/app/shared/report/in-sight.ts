import { ZeroIfNull } from '../../core/session/values.ts';
import type { Data } from '../../kit/data.ts';
import type { Column } from '../../kit/grid/column.ts';
import { valueText } from '../../kit/grid/value-text.ts';

/*
 * Few screens show all columns of a report. Whom or what its rows name, and the sum that they are about, stay in sight on every
 * one: phones show them first, and the sum stays at the edge of wider tables.
 */

type Columns = readonly Column[];

/** The sums that reports are about. Where there are several, the first of these counts. */
const subjects = ['Balance', 'Amount', 'NetAmount', 'InvoiceValue', 'ClAmount', 'NetClosing', 'Total', 'Depreciation'];

/** Lists without such a sum have two sides, which belong together, or tell what was earned. */
const sides = [['Debit', 'Credit', 'Balance'], ['Debit', 'Credit'], ['ClosingDr', 'ClosingCr'], ['Profit']];

/** Whether it has two sides with names of their own. Put elsewhere, an amount would stand beside a name of the other side. */
const isStatement = (seen: Columns): boolean =>
  ['Credit', 'Debit'].every((side) =>
    seen.some(({ field }) => field === `${side}Description` || field === `${side}AccountName`),
  );

/** The sums that tell most of the rows: both sides where there are many on each, or the one that most rows have. */
function fullest(sums: Columns, rows: readonly Data[]): Columns {
  const filled = ({ field }: Column) => rows.filter((row) => ZeroIfNull(row[field]) !== 0).length;
  const told = sums.filter(
    (column) => /^(Debit|Credit|ClosingDr|ClosingCr)$/.test(column.field) && filled(column) > rows.length / 10,
  );
  return told.length === 2 ? told : sums.toSorted((one, other) => filled(other) - filled(one)).slice(0, 1);
}

/** Whom or what the rows name. Where the name heads them, what stands before the sum tells them apart. */
function nameIn(seen: Columns, figure: Column | undefined): Column | undefined {
  const texts = seen.filter(({ kind, width, lookup }) => !kind && !width && !lookup);
  // Movements of an article are known by their day.
  const isName = ({ kind, lookup }: Column) => (!kind && !lookup) || (figure?.kind === 'number' && kind === 'date');
  const before = seen
    .slice(0, figure ? seen.indexOf(figure) : 0)
    .find((column) => isName(column) && !/^(Company|Location)/.test(column.field));
  return (
    seen.find(({ field }) => /^(Account|Product|User)Name$/.test(field)) ??
    texts.find(({ field }) => /Name$/.test(field)) ??
    before ??
    texts[0] ??
    seen.find(({ kind }) => kind === 'date')
  );
}

/** Sizes and rings of one product are told apart by their batch. Where the product heads the rows, that alone names them. */
function withBatch(name: Column | undefined, columns: Columns, seen: Columns, rows: readonly Data[]) {
  const isHeaded = columns.some(({ field, group }) => field === 'ProductName' && group !== undefined);
  const isOfGoods = isHeaded || name?.field === 'ProductName';
  const batch = seen.find(({ field }) => isOfGoods && field === 'Batch' && rows.some((row) => row.Batch));
  return batch && isHeaded ? [batch] : [name, batch];
}

const hasHour = (column: Column, row: Data) => valueText(column, row[column.field]).includes(':');

/** Marks the columns of a report that stay in sight. */
export function keepInSight(columns: Columns, rows: readonly Data[]): Column[] {
  const seen = columns.filter(({ shown, group }) => shown !== false && group === undefined);
  if (isStatement(seen)) return columns.map((column) => ({ ...column, ...(seen.includes(column) && { leads: true }) }));
  const sums = seen.filter(({ kind, sum }) => kind === 'amount' && sum);
  const [subject] = subjects.flatMap((field) => sums.find((column) => column.field === field) ?? []);
  // A report of movements is about pieces where it tells no amounts.
  const pieces = seen.filter(({ field }) => /^(Inw|Out|Cl)Qty$/.test(field));
  const figures = subject ? [subject] : sums.length ? fullest(sums, rows) : pieces;
  const name = nameIn(seen, figures[0]);
  // Of an appointment it matters when it is and with whom, before what it costs.
  const hour = seen.find((column) => column.kind === 'due' && rows.some((row) => hasHour(column, row)));
  const leading = hour
    ? [hour, name, seen.find(({ field }) => field === 'SalesPerson')]
    : [...withBatch(name, columns, seen, rows), ...figures];
  const both = sides.find((fields) => fields.every((field) => seen.some((column) => column.field === field)));
  const held = subject ? [subject.field] : (both ?? (sums.length ? [] : ['ClQty']));
  return columns.map((column) => ({
    ...column,
    ...(leading.includes(column) && { leads: true }),
    ...(held.includes(column.field) && { held: true }),
  }));
}
