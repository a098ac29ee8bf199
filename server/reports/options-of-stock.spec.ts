import { expect, test } from 'vitest';
import type { Screen } from '../../src/app/core/constants/screens.ts';
import { days, isBlank, startChooser } from '../testing/options.ts';
import { reportNames, tellsStock } from './all-reports.ts';

const { check, offered, tablesFor } = await startChooser();

test.each(reportNames.filter(tellsStock))('%s shows something, and each of its options changes that', check);

test.each<Screen>(['StockSummary', 'StockRegister'])('%s tells quantities where goods have several units', (name) => {
  const { RDTO, RegDTO } = offered(name);
  // Goods lay there before.
  const asked = { ...RDTO, FromDate: days(30)[0], RegisterType: 'Detailed Stock Summary' };
  const { rows, tables } = tablesFor(name, asked, RegDTO);
  const shown = tables.flatMap(({ columns }) => columns.filter((column) => column.shown ?? true));
  expect(shown.filter((column) => isBlank(rows, column)).map(({ field }) => field)).toEqual([]);
  expect(shown.filter(({ field }) => /^Cl(Qty|Spl)$/.test(field))).toHaveLength(1);
});
