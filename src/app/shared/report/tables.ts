import { ZeroIfNull } from '../../core/session/values.ts';
import type { Data } from '../../kit/data.ts';
import type { Column } from '../../kit/grid/column.ts';
import { valueText } from '../../kit/grid/value-text.ts';
import type { Shown } from './conditions.ts';
import { definitionOf, type FieldName } from './fields.ts';
import { columnsOf, type Layout, secretsIn } from './layout.ts';
import { layouts } from './layouts/index.ts';

/** A layout with its columns for one report. */
export interface Table {
  layout: Layout;
  columns: Column[];
}

const ownLayout: Layout = { id: 'own columns', when: () => true, columns: [] };

/** The tables that show a report, one below the other. Rows that no layout fits show whatever they hold. */
export function tablesOf(shown: Shown, rows: readonly Data[]): Table[] {
  const fitting = layouts.filter(({ when }) => when(shown));
  if (fitting.length)
    return fitting.map((layout) => ({
      layout,
      columns: withSubject(withoutSecrets(withoutEmpty(columnsOf(layout, shown), rows), layout, shown, rows), rows),
    }));
  return [{ layout: ownLayout, columns: withSubject(ownColumns(rows), rows) }];
}

/** The sums that reports are about. Where there are several, the first of these counts. */
const subjects = ['Balance', 'Amount', 'NetAmount', 'InvoiceValue', 'ClAmount', 'NetClosing', 'Total'];

/** Lists without such a sum have two sides, which belong together, or tell what was earned. */
const sides = [['Debit', 'Credit', 'Balance'], ['Debit', 'Credit'], ['ClosingDr', 'ClosingCr'], ['Profit']];

const hasHour = (column: Column, row: Data) => valueText(column, row[column.field]).includes(':');

/** Marks whom or what the rows name, and the sum that they are about: these stay in sight on every screen. */
function withSubject(columns: readonly Column[], rows: readonly Data[]): Column[] {
  const seen = columns.filter(({ shown, group }) => shown !== false && group === undefined);
  // Each side of a statement has names of its own. Put elsewhere, an amount would stand beside a name of the other side.
  const isStatement = ['Credit', 'Debit'].every((side) =>
    seen.some(({ field }) => field === `${side}Description` || field === `${side}AccountName`),
  );
  if (isStatement) return columns.map((column) => ({ ...column, ...(seen.includes(column) && { leads: true }) }));
  const texts = seen.filter(({ kind, width, lookup }) => !kind && !width && !lookup);
  const sums = seen.filter(({ kind, sum }) => kind === 'amount' && sum);
  const [subject] = subjects.flatMap((field) => sums.find((column) => column.field === field) ?? []);
  // Of two sides, such as "Dr" and "Cr", the one that most rows stand on.
  const filled = ({ field }: Column) => rows.filter((row) => ZeroIfNull(row[field]) !== 0).length;
  const figure = subject ?? sums.toSorted((one, other) => filled(other) - filled(one))[0];
  // Where the name heads the rows, what stands before the sum tells them apart.
  const before = seen
    .slice(0, Math.max(seen.indexOf(figure), 0))
    .find(({ field, kind, lookup }) => !kind && !lookup && !/^(Company|Location)/.test(field));
  const name =
    seen.find(({ field }) => /^(Account|Product|User)Name$/.test(field)) ??
    texts.find(({ field }) => /Name$/.test(field)) ??
    before ??
    texts[0] ??
    seen.find(({ kind }) => kind === 'date');
  // Sizes and rings of one product are told apart by their batch. Where the product heads the rows, that alone names them.
  const isHeaded = columns.some(({ field, group }) => field === 'ProductName' && group !== undefined);
  const isOfGoods = isHeaded || name?.field === 'ProductName';
  const batch = seen.find(({ field }) => isOfGoods && field === 'Batch' && rows.some((row) => row.Batch));
  const names = batch && isHeaded ? [batch] : [name, batch];
  const others = sides.find((fields) => fields.every((field) => seen.some((column) => column.field === field)));
  const held = subject ? [subject.field] : (others ?? []);
  // Of an appointment it matters when it is and with whom, before what it costs.
  const hour = seen.find((column) => column.kind === 'due' && rows.some((row) => hasHour(column, row)));
  const leading = hour ? [hour, name, seen.find(({ field }) => field === 'SalesPerson')] : [...names, figure];
  return columns.map((column) => ({
    ...column,
    ...(leading.includes(column) && { leads: true }),
    ...(held.includes(column.field) && { held: true }),
  }));
}

/** What only some jewellers keep, what only some bills charge, and when goods expire. These columns show where a row knows it. */
const rare = /^(Gold|Silver|MakingCharges|Stone|TareWeight|Expenses$|Expiry$)|Fine(Weight)?$/;
const knows = (row: Data, field: string) => (field === 'Expiry' ? !!row[field] : ZeroIfNull(row[field]) !== 0);

export const withoutEmpty = (columns: Column[], rows: readonly Data[]): Column[] =>
  columns.filter(({ field }) => !rare.test(field) || rows.some((row) => knows(row, field)));

/** The server keeps some figures from those who may not know them. Columns that could only stand there empty are left out. */
function withoutSecrets(columns: Column[], layout: Layout, shown: Shown, rows: readonly Data[]): Column[] {
  const secrets = new Set(secretsIn(layout, shown).flatMap(({ field, tells }) => (tells.length ? field : [])));
  const isUntold = ({ field }: Column) => rows.length > 0 && rows.every((row) => row[field] === undefined);
  return columns.filter((column) => !secrets.has(column.field) || !isUntold(column));
}

/** Whether a field of rows that no layout fits becomes a column. */
export const isOwnColumn = (field: string, value: unknown): boolean =>
  !/ID$|^(Company|Location)(Name)?$/.test(field) && typeof value !== 'object';

/** Figures that say nothing when they are added up: those of money, and those that count. */
const unsummed = { amount: /Rate|MRP|Percent/, number: /SNo|Days|^OD$/ };

/**
 * A column for every field of the rows but ids; figures are summed, but for rates and the like. Companies and locations head
 * their rows where there are several.
 */
function ownColumns(rows: readonly Data[]): Column[] {
  const fields = new Map(rows.flatMap((row) => Object.entries(row)));
  const heads = (['Company', 'Location'] as const)
    .filter((field) => new Set(rows.map((row) => row[field])).size > 1)
    .map((field, group): Column => ({ field, group }));
  const own = [...fields]
    .filter(([field, value]) => isOwnColumn(field, value))
    .map(([field, value]) => {
      const { drCr: _, lookup: __, tells: ___, ...column } = definitionOf(field as FieldName);
      if (typeof value !== 'number') return column;
      const kind = column.kind ?? (unsummed.number.test(field) ? ('number' as const) : ('amount' as const));
      const sum = !Object.values(unsummed).some((fields) => fields.test(field));
      return { ...column, kind, ...(sum && { sum }) };
    });
  return [...heads, ...own];
}
