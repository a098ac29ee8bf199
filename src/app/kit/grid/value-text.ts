import { isOn } from '../data.ts';
import { dayText, monthText, timeText } from '../dates.ts';
import { fixedText, groupedText, roundTo, sidedText } from '../numbers.ts';
import type { Column, ColumnKind } from './column.ts';

export const plain = (value: unknown): string => (value === null || value === undefined ? '' : String(value));

const kinds: Record<ColumnKind, (value: any, decimals?: number) => string> = {
  text: plain,
  number: (value, decimals) => (decimals === undefined ? plain(value) : fixedText(value, decimals)),
  amount: (value, decimals = 2) => fixedText(value, decimals),
  quantity: (value, decimals = 4) => (typeof value === 'number' ? String(roundTo(value, decimals)) : plain(value)),
  date: dayText,
  month: monthText,
  monthEnd: monthText,
  datetime: timeText,
  due: (value) => timeText(value).replace(/ 00:00$/, ''),
  flag: (value) => (isOn(value) ? 'Yes' : ''),
  picture: () => '',
  button: () => '',
};

/** How a value reads in a column, whatever the row; also used for sums. */
export const valueText = (column: Column, value: unknown): string =>
  column.sides ? sidedText(Number(value) || 0, column.sides) : kinds[column.kind ?? 'text'](value, column.decimals);

/** How a value reads in a table that people fill in: its amounts have commas, as in the forms around it. */
export const entryValueText = (column: Column, value: unknown): string =>
  column.kind === 'amount' && !column.sides ? groupedText(value, column.decimals ?? 2) : valueText(column, value);
