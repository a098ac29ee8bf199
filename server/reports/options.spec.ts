import { expect, test } from 'vitest';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import type { Column } from '../../src/app/kit/grid/column.ts';
import { pagesOf } from '../../src/app/shared/report/option-pages.ts';
import { days, startChooser, ways } from '../testing/options.ts';
import { entryOf, reportNames, tellsStock } from './all-reports.ts';
import { gstReports } from './gst/gst-reports.ts';
import { companies } from './shared/entry.ts';
import { tradingReports } from './trade/trading.ts';
import { neverKept } from './trade/voucher-log.ts';

const { check, offered, seen, tablesFor } = await startChooser();

/** Registers of trade and reports about stock know the most options. They are tried in files of their own. */
const others = reportNames.filter(
  (name) => !Object.hasOwn({ ...neverKept, ...tradingReports }, name) && !tellsStock(name),
);
/** Analyses share one entry. */
const analyses: Screen[] = ['AccountWiseNormal', 'ProductGroupWiseWithAccount'];

test.each([...others, ...analyses])('%s shows something, and each of its options changes that', check);

test('of two companies, each report says whose a row is', () => {
  const known = reportNames.filter((name) => entryOf(name).options.includes(companies) && !entryOf(name).merges);
  const silent = known.filter((name) => {
    // Each company files its own returns, and nobody reads two of them together.
    if (Object.hasOwn(gstReports, name)) return false;
    const { RDTO, RegDTO } = offered(name);
    const { rows, tables } = tablesFor(name, { ...RDTO, FromDate: days(250)[0], CompanyIDs: '1,2' }, RegDTO);
    const tells = ({ field, shown = true, group }: Column) =>
      /^Company(Name)?$/.test(field) && (shown || group !== undefined) && rows.every((row) => row[field]);
    return rows.length && !tables.every(({ columns }) => columns.some(tells));
  });
  expect(silent).toEqual([]);
});

test.each<Screen>(['SmartDebtorAnalysis', 'SmartCreditorsAnalysis'])(
  '%s groups accounts by who looks after them',
  (name) => {
    const { RDTO, RegDTO } = offered(name);
    expect(seen(name, { ...RDTO, ChkProductWise: true }, RegDTO)).toMatch(/^SalesPerson 1.*\n(Arun Selvam|Meenakshi)/);
  },
);

const severalForms = 'SalesRegister BillsReceivable TrialBalance Ledger GroupLedger StockRegister StockSummary';
test.each(severalForms.split(' ') as Screen[])(
  'exactly the check boxes that say nothing in a form of %s are closed there',
  (name) => {
    const { RDTO, RegDTO } = offered(name, { VoucherType: 'Sale' });
    const fields = pagesOf(idOf(name), RegDTO, false).flatMap(({ groups }) => groups.flatMap(({ fields }) => fields));
    const boxes = fields.filter(({ editor }) => editor === 'flag');
    // Some reports also tell months or days in place of their entries.
    const views = fields.some(({ path }) => path === 'ReportView') ? [0, 1, 2] : [0];
    // Whose balance is nil appears with the bills that are settled, and what was moved with all that went out.
    const begins = { ...RDTO, FromDate: days(120)[0], ShowClearedInvoices: true, ShowGoodsOutward: true };
    for (const DTO of views.flatMap((ReportView) => ways({ ...begins, ReportView }, RegDTO))) {
      const before = seen(name, DTO, RegDTO);
      const idle = boxes.filter(({ path }) => seen(name, { ...DTO, [path]: !DTO[path] }, RegDTO) === before);
      const locked = boxes.filter((box) => box.locked!(DTO));
      const form = [DTO.RegisterType, DTO.ReportView];
      expect([form, ...locked.map(({ path }) => path)]).toEqual([form, ...idle.map(({ path }) => path)]);
    }
  },
);
