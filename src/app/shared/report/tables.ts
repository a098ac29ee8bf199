import { ZeroIfNull } from '../../core/session/values.ts';
import type { Data } from '../../kit/data.ts';
import type { Column } from '../../kit/grid/column.ts';
import type { Shown } from './conditions.ts';
import { definitionOf, type FieldName } from './fields.ts';
import { keepInSight } from './in-sight.ts';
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
    return fitting.map((layout) => {
      const columns = withoutSecrets(withoutEmpty(columnsOf(layout, shown), rows), layout, shown, rows);
      const isTold = ({ field }: Column) => !!layout.tells?.some((told) => told === field);
      return {
        layout,
        columns: keepInSight(columns, rows).map((column) => (isTold(column) ? { ...column, leads: true } : column)),
      };
    });
  return [{ layout: ownLayout, columns: keepInSight(ownColumns(rows), rows) }];
}

/**
 * What only some jewellers keep, what only some bills charge, when goods expire, and their unit, which sums of several have not.
 * These columns show where a row knows it.
 */
const rare = /^(Gold|Silver|MakingCharges|Stone|TareWeight|Expenses$|Expiry$|UnitName$)|Fine(Weight)?$/;
const texts = ['Expiry', 'UnitName'];
const knows = (row: Data, field: string) => (texts.includes(field) ? !!row[field] : ZeroIfNull(row[field]) !== 0);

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
