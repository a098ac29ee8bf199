import { type Data, words } from '../../src/app/kit/data.ts';
import { captionOf, cellText } from '../../src/app/kit/grid/cell-text.ts';
import type { Column } from '../../src/app/kit/grid/column.ts';
import { type Search, searchRows } from '../../src/app/kit/grid/report-rows.ts';
import { sumText } from '../../src/app/kit/grid/sum-text.ts';
import { blanksOf } from '../../src/app/shared/report/kinds.ts';
import { filtersOf, periodOf, shortened } from '../../src/app/shared/report/subject.ts';
import { tablesOf } from '../../src/app/shared/report/tables.ts';
import { Refusal } from '../basics/context.ts';
import { shownOf } from '../reports/permitted.ts';
import type { Request } from '../reports/shared/request.ts';
import { Paper, type PrintColumn } from './paper.ts';

const figures = ['amount', 'number', 'quantity'];

/** Texts are as wide as the longest of the first rows. The widest one takes the room that all others leave. */
function printedColumns(columns: readonly Column[], rows: readonly Data[]): PrintColumn<Data>[] {
  const longest = (column: Column) => Math.max(8, ...rows.slice(0, 60).map((row) => cellText(column, row).length));
  const texts = columns
    .filter(({ kind = 'text' }) => kind === 'text')
    .map((column) => [column, longest(column)] as const);
  const [widest] = texts.toSorted(([, one], [, other]) => other - one);
  const lengths = new Map(texts);
  return columns.map((column) => {
    const right = figures.includes(column.kind ?? '');
    const length = lengths.get(column);
    const usual = right ? 74 : column.kind === 'date' ? 60 : 80;
    const width = column === widest?.[0] ? undefined : length ? Math.min(160, 12 + length * 4.4) : usual;
    return { title: column.caption ?? words(column.field), width, right, text: (row) => cellText(column, row) };
  });
}

/** What was typed or chosen above the columns of a table, such as "Account Name: gst". */
const searchedFor = (columns: readonly Column[], { texts, lists }: Search): string[] => {
  // The list behind a funnel calls an empty cell so, too.
  const chosen = lists.map(([field, wanted]) => [field, wanted.map((text) => text || '(Blanks)').join(', ')] as const);
  return [...texts, ...chosen].flatMap(([field, text]) => {
    const column = columns.find((one) => one.field === field);
    return column && text.trim() ? [`${captionOf(column)}: ${shortened(text.trim())}`] : [];
  });
};

/**
 * Draws a report as it stands on the screen: the same columns, groups and sums, and of each table the rows that its filters leave, in
 * their order.
 */
export async function printReport(
  request: Request,
  title: string,
  RDTO: Data,
  all: Data[],
  searches: readonly Search[],
): Promise<Buffer> {
  const { DTO } = request;
  const shown = shownOf(request, title, RDTO, all);
  const { screen, company } = shown;
  for (const field of blanksOf(screen, shown.DTO)) for (const row of all) row[field] ||= null;

  const tables = tablesOf(shown, all).map(({ columns }, index) => {
    const rows = searches[index] ? searchRows(all, columns, searches[index]) : all;
    const visible = columns.filter(({ shown, group }) => shown && group === undefined);
    return { rows, columns, visible, printed: printedColumns(visible, rows) };
  });
  if (!tables.some(({ rows }) => rows.length)) throw new Refusal('No Records Found');
  const paper = new Paper(
    title,
    tables.map(({ printed }) => printed),
  );
  // The account stands beside the title.
  const filters = [
    DTO.OwnGSTNo,
    ...filtersOf(screen, { ...DTO, SelectedAccountNames: '' }, RDTO),
    ...tables.flatMap(({ columns }, index) => (searches[index] ? searchedFor(columns, searches[index]) : [])),
  ]
    .filter(Boolean)
    .join(' · ');
  let page = 0;
  paper.heading = () => {
    page++;
    paper.text(company.CompanyName ?? '', { bold: true, size: 15, center: true });
    paper.text(DTO.SelectedAccountNames ? `${title}: ${DTO.SelectedAccountNames}` : title, {
      bold: true,
      size: 11,
      center: true,
    });
    if (filters) paper.text(filters, { center: true });
    const period = periodOf(DTO, RDTO);
    paper.text(page > 1 ? `${period}, page ${page}` : period, { center: true });
    paper.rule();
  };
  paper.page();
  for (const { rows, columns, visible, printed } of tables) {
    const levels = columns.filter(({ group }) => group !== undefined).sort((one, other) => one.group! - other.group!);
    const sumsOf = (own: readonly Data[]) =>
      visible.map((column) =>
        column.sum
          ? sumText(
              column,
              own.reduce((total, row) => total + (Number(row[column.field]) || 0), 0),
            )
          : '',
      );
    const groups = Map.groupBy(rows, (row) =>
      levels
        .map((level) => cellText(level, row))
        .filter(Boolean)
        .join(' · '),
    );
    const inGroups = visible.some(({ sum }) => sum);
    const inTotal = visible.some(({ sum }) => sum && sum !== 'groups') && groups.size > 1;
    paper.table(printed, [
      ...[...groups].map(([heading, own]) => ({ heading, rows: own, sums: inGroups ? sumsOf(own) : undefined })),
      ...(inTotal ? [{ rows: [], sums: sumsOf(rows) }] : []),
    ]);
  }
  return paper.bytes();
}
