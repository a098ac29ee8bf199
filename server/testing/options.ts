import { afterAll, expect, vi } from 'vitest';
import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import type { RptDTO } from '../../src/app/core/records/report.ts';
import { type Data, isEmpty } from '../../src/app/kit/data.ts';
import type { Field } from '../../src/app/kit/form/field.ts';
import type { Column } from '../../src/app/kit/grid/column.ts';
import { valueText } from '../../src/app/kit/grid/value-text.ts';
import { fieldsOf } from '../../src/app/shared/dialogs/search-kinds.ts';
import { meetPlaces, noPlaces, registerOf } from '../../src/app/shared/report/kinds.ts';
import { pagesOf } from '../../src/app/shared/report/option-pages.ts';
import { type Table, tablesOf } from '../../src/app/shared/report/tables.ts';
import type { Context } from '../basics/context.ts';
import { dayText, later, today, yearOf } from '../basics/time.ts';
import { companyVariables } from '../masters/parties/company.ts';
import { hasChoices, pickListOperations } from '../operations/masters/pick-lists.ts';
import { rowsFor } from '../reports/all-reports.ts';
import { notOffered, offerOf } from '../reports/offers.ts';
import { requestOf } from '../reports/shared/request.ts';
import { startTestServer } from './server.ts';
import { vary } from './varied-book.ts';

/** Some days before today, as fields hold them. */
export const days = (...ago: number[]) => ago.map((days) => dayText(later(today(), -days)));

/** Every way in which the fields above a report can stand. */
export function ways(begins: Data, RDTO: Data): Data[] {
  const lists = { RegisterType: 'RegisterTypeCombo', Status_Sort: 'StatusCombo', SummaryOn: 'SummaryCombo' };
  return Object.entries(lists).reduce(
    (ways, [field, list]) =>
      RDTO[list].length ? ways.flatMap((DTO) => RDTO[list].map((entry: string) => ({ ...DTO, [field]: entry }))) : ways,
    [begins],
  );
}

/** What some reports must be asked for before they show anything. */
const asked: Partial<Record<Screen, Data>> = {
  Ledger: { AccountIDs: '101,102,103,104,105,106,107,108,109,110,201,202' },
  SearchEngine: { SearchValue: 'PO' },
};
/** Options that others need beside them to show. */
const beside = {
  ShowAgeing: true,
  ShowAmount: true,
  ShowProfits: true,
  ShowClearedInvoices: true,
  ShowTransactions: true,
};

/** Whether no row has anything in a column. */
export const isBlank = (rows: readonly Data[], { field }: Column) => rows.every((row) => isEmpty(row[field]));

/**
 * Somebody who tries the options of reports, in books that have two of everything that they ask for. The sample's vouchers follow
 * the calendar: on a day of its own, each option always has something to change.
 */
export async function startChooser() {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-23T12:00:00+05:30') });
  const { book, data, stop } = await startTestServer();
  afterAll(stop);
  vary(book);
  const place = { CompanyID: 1, LocationID: 1, year: yearOf(today()) };
  const context = { ...book, caller: { kind: 'User', id: 1 }, isAdmin: true, place, files: data } as unknown as Context;
  const company = companyVariables(book.store, place);

  /** What is offered above a report, and in its dialog, with what it must be asked for. */
  function offered(name: Screen, begins: Data = {}) {
    const { RDTO, RegDTO } = offerOf(name, begins, context);
    RegDTO.NotOffered = notOffered(name, RegDTO, context, (list) => hasChoices(context, list));
    return { RDTO: { ...RDTO, ...asked[name] }, RegDTO };
  }

  /** A report as people see it: its rows, and the tables that show them. */
  function tablesFor(name: Screen, parameters: Data, RDTO: Data): { rows: Data[]; tables: readonly Table[] } {
    const DTO = structuredClone(parameters);
    const rows = rowsFor(requestOf(name, DTO, context));
    const screen = idOf(name);
    const register = registerOf(screen, DTO as RptDTO, RDTO, company, meetPlaces(noPlaces(), rows));
    const user = { CanViewCostRate: 1, CanViewProfits: 1 };
    return { rows, tables: tablesOf({ screen, title: '', DTO: DTO as RptDTO, RDTO, register, company, user }, rows) };
  }

  /** Its columns, groups and cells as text. "" when it has no rows. */
  function seen(name: Screen, parameters: Data, RDTO: Data): string {
    const { rows, tables } = tablesFor(name, parameters, RDTO);
    if (!rows.length) return '';
    return tables
      .flatMap(({ columns }) => {
        // The screen leaves out a level of groups that no row names.
        const used = columns.filter((column) =>
          column.group === undefined ? (column.shown ?? true) : !isBlank(rows, column),
        );
        const heads = used.map((column) => `${column.caption ?? column.field} ${column.group ?? ''}`);
        const lines = rows.map((row) => used.map((column) => valueText(column, row[column.field])).join('|'));
        // Columns that know nothing of these rows would stand there empty.
        expect([name, heads, lines.some((line) => /[^|]/.test(line))]).toEqual([name, heads, true]);
        return [heads.join('|'), ...lines];
      })
      .join('\n');
  }

  /** Something about the vouchers of the type that a report shows. */
  const known = (sql: string, { VoucherType = 'Sale' }: Data): unknown =>
    book.database
      .prepare(
        `SELECT ${sql} AS known FROM vouchers WHERE VoucherType = ? AND CompanyID = 1 AND Amount > 0 AND VouDate BETWEEN ? AND ?`,
      )
      .get(VoucherType, later(today(), -100), later(today(), -3))!.known;

  /** What somebody could type where there is nothing to choose from. */
  const typed: Record<string, unknown[] | ((DTO: Data) => unknown[])> = {
    FromDate: days(60, 30, 20, 2),
    ToDate: days(8, 20, 30, 60),
    PurchaseDateFrom: days(100),
    PurchaseDateTo: days(20, 200),
    VehicleNo: ['tn 58 a 1'],
    LRNo: ['LR 1'],
    InvoiceNo: ['1', '2', '3', '4', '5', '6'],
    Amount: (DTO) => [known('Amount', DTO)],
    BillsFrom: (DTO) => [known('max(VouNo)', DTO)],
    BillsTo: (DTO) => [known('min(VouNo)', DTO)],
    ShowODMoreThanDays: [20],
    ShowODLessThanDays: [20],
    SalesRate: [100],
    SalesRateTo: [5000],
    OfferDiscount: [4],
    MarginFrom: [30],
    MarginTo: [30],
    ...Object.fromEntries([1, 2, 3, 4].map((n) => [`Age${n}`, [17 + n]])),
  };

  /** What a person could choose in place of what the option holds. */
  function choices(field: Field, DTO: Data, RDTO: Data): Data[] {
    const { path, editor, kind, several } = field;
    if (several) {
      const { ids, names } = fieldsOf(kind as string);
      const asked = { SearchString: (kind as string).replace('Register', ''), RptDTO: DTO };
      const { OptionData } = pickListOperations.GetMultiSelectDataForOptions!(asked, context) as Data;
      return OptionData.map(({ ID, Description }: Data) => ({
        ...(ids && { [ids]: String(ID) }),
        [names!]: Description,
      }));
    }
    if (editor === 'flag') return [{ [path]: !DTO[path] }];
    const values = typed[path] ?? [];
    if (editor !== 'select')
      return (typeof values === 'function' ? values(DTO) : values).map((value) => ({ [path]: value }));
    const list: any = typeof field.list === 'function' ? field.list({ ...DTO, RDTO } as any) : field.list;
    const entries: unknown[] = Array.isArray(list) ? list : list.from.map((row: Data) => row[list.id]);
    return entries.filter((entry) => entry !== DTO[path]).map((entry) => ({ [path]: entry }));
  }

  /** A report shows something, and each of its options changes that. */
  function check(name: Screen): void {
    const { RDTO, RegDTO } = offered(name);
    const first = { ...RDTO, FromDate: days(120)[0] };
    const begins = [first, { ...first, ...beside }].flatMap((DTO) => ways(DTO, RegDTO));
    const before = new Map(begins.map((DTO) => [DTO, seen(name, DTO, RegDTO)]));
    expect([...before.values()].some(Boolean)).toBe(true);
    const changes = (field: Field) =>
      begins.some((DTO) =>
        choices(field, DTO, RegDTO).some((choice) => {
          const after = seen(name, { ...DTO, ...choice }, RegDTO);
          return after && after !== before.get(DTO);
        }),
      );
    const idle = pagesOf(idOf(name), RegDTO, false).flatMap(({ title, groups }) =>
      groups.flatMap(({ fields }) => fields.filter((field) => !changes(field)).map(({ path }) => `${title}: ${path}`)),
    );
    expect(idle).toEqual([]);
  }

  return { check, offered, seen, tablesFor };
}
