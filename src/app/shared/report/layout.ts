import { idOf } from '../../core/constants/screens.ts';
import type { Column } from '../../kit/grid/column.ts';
import { batchDateKind } from '../batches/batch-dates.ts';
import type { Condition, Shown } from './conditions.ts';
import { definitionOf, type FieldName, type Secret } from './fields.ts';

/** Levels of grouping that the register screen works out for each run. */
type Level =
  | ('ShowCompany' | 'ShowLocation' | 'VoucherTypeGrouped' | 'GroupIndex' | 'CategoryIndex' | 'BrandIndex')
  | ('MonthGrouped' | 'DayGrouped' | 'AccountGroupGrouped' | 'TBGrouped' | 'SalesPersonGroupID')
  | (
      | 'AccountHeading'
      | 'SeriesGrouped'
      | 'AccountGrouped'
      | 'SellerGrouped'
      | 'BillsOSGrouped'
      | 'VendorGrouped'
      | 'GoodsGrouped'
    )
  | (0 | 1 | 2);

/**
 * A column by its field: `+` adds it up under each group and under all rows, `^` pins it at the left, `@` groups the rows
 * by it at a level.
 */
export type ColumnName = `${FieldName}${'' | '+' | '^'}${'' | `@${Level}`}`;

/** Columns that show only while a condition holds. */
export interface Part {
  when: Condition;
  columns: readonly (ColumnName | Part)[];
}
export const where = (when: Condition, ...columns: (ColumnName | Part)[]): Part => ({ when, columns });

/** How one kind of report looks. */
export interface Layout {
  id: string;
  when: Condition;
  columns: readonly (ColumnName | Part)[];
  /** What phones show next to the name, because the rows are about that. */
  tells?: readonly FieldName[];
  /** What phones tell beside them. */
  phones?: readonly string[];
  /** Added up only there. */
  groupSums?: readonly FieldName[];
  totals?: readonly FieldName[];
  /** Totals that add up another field than the one above them. */
  customTotals?: Readonly<Record<string, string>>;
  /** What the last line says of them, by the column in which it stands. */
  totalTexts?: Readonly<Record<string, string>>;
  widths?: Readonly<Record<string, number>>;
  sort?: FieldName;
  /** Rows have check boxes; this field of the ticked rows goes to the server. */
  select?: string;
  page?: number;
  /** Long texts go on in further lines. */
  wrap?: true;
  groupPanel?: true;
  /** A double click acts on the cell, not on the row. */
  cellOpen?: true;
  /** Its rows are batches: a double click opens one, wherever it is. */
  ofBatches?: true;
  paint?: true;
  noFilterRow?: true;
  noHeaderFilter?: true;
}

/** The name of a column without its marks. */
const plainName = (name: ColumnName) => /^[^+^@]+/.exec(name)![0] as FieldName;

const fill = (caption: string, { DTO }: Shown) => caption.replace(/\{(\w+)\}/g, (_, field) => String(DTO[field] ?? ''));

/** Every field that a layout can show, whatever is chosen. */
export const fieldsOf = ({ columns }: Pick<Part, 'columns'>): string[] =>
  columns.flatMap((entry) => (typeof entry === 'string' ? definitionOf(plainName(entry)).field : fieldsOf(entry)));

/** The columns of a layout, with what they tell that not everybody may know, and whether they are shown of this report. */
export const secretsIn = (
  { columns }: Pick<Part, 'columns'>,
  shown: Shown,
  visible = true,
): { field: string; tells: readonly Secret[]; visible: boolean }[] =>
  columns.flatMap((entry) => {
    if (typeof entry !== 'string') return secretsIn(entry, shown, visible && entry.when(shown));
    const { field, tells = [] } = definitionOf(plainName(entry));
    return { field, tells, visible };
  });

/** What is above zero, and what below: among the bills that the business has to pay, what it owes stands above. */
const sidesOf = (screen: number): [above: string, below: string] =>
  screen === idOf('BillsPayable') ? ['Cr', 'Dr'] : ['Dr', 'Cr'];

/** The columns of a layout for the report on the screen. Hidden ones may still group. */
export function columnsOf(layout: Layout, shown: Shown): Column[] {
  const { groupSums = [], totals = [], customTotals = {}, totalTexts = {}, widths = {}, sort } = layout;
  const base = (name: string) => name.split('$')[0];
  const inGroups = groupSums.map(base);
  const inTotals = totals.map(base);

  const column = (name: ColumnName, visible: boolean): Column => {
    const [, fieldName, mark, level] = /^(.*?)([+^]?)(?:@(\w+))?$/.exec(name)!;
    const { field, caption, drCr, lookup, tells: _, ...definition } = definitionOf(fieldName as FieldName);
    const given = level === undefined ? undefined : /^\d$/.test(level) ? Number(level) : shown.register[level];
    const group = given >= 0 ? given : undefined;
    // Company and location show only where there are several.
    const several = !['ShowCompany', 'ShowLocation', 'SalesPersonGroupID'].includes(level) || group !== undefined;
    const inGroup = mark === '+' || inGroups.includes(field);
    const inTotal = mark === '+' || inTotals.includes(field);
    const isBatchDate = field === 'MfgDate' || field === 'Expiry';
    return {
      ...definition,
      field,
      ...(isBatchDate && { kind: batchDateKind(shown.company, field, 'date') }),
      group,
      width: widths[field] ?? definition.width,
      ...(caption && { caption: fill(caption, shown) }),
      ...((inGroup || inTotal) && { sum: inGroup && inTotal ? true : inGroup ? 'groups' : 'total' }),
      ...(field in customTotals && { totalOf: customTotals[field] }),
      ...(field in totalTexts && { totalText: totalTexts[field] }),
      ...(mark === '^' && { pinned: 'left' }),
      ...(sort === field && { sort: 'asc' }),
      ...(lookup && { lookup: () => ({ rows: shown.RDTO[lookup.list] ?? [], id: lookup.value, name: lookup.text }) }),
      ...(drCr && { sides: sidesOf(shown.screen) }),
      shown: visible && several,
    };
  };
  const walk = (columns: readonly (ColumnName | Part)[], visible: boolean): Column[] =>
    columns.flatMap((entry) =>
      typeof entry === 'string' ? column(entry, visible) : walk(entry.columns, visible && entry.when(shown)),
    );
  const own = walk(layout.columns, true);
  // Rows of several companies stand below the name of theirs, also where a layout has no place for it.
  const namesCompany = own.some(({ field }) => field === 'Company' || field === 'CompanyName');
  return namesCompany ? own : [column('Company@ShowCompany', true), ...own];
}
