import type { Archive } from './archive.ts';

/** A cell of a workbook. Numbers stay numbers; a text is a text, whatever it begins with. */
export type Cell = string | number | Date | null;

export interface Head {
  caption: string;
  width: number;
  /** How the numbers and days under it read, such as "0.00"; as they come without one. */
  format?: string;
}

export interface Row {
  cells: readonly Cell[];
  /** Sums stand out from the lines above them. */
  sums?: boolean;
  /** How many groups the row stands in. A spreadsheet can fold them up to their sums. */
  level?: number;
}

/** One sheet; its first row holds the captions. */
export interface Sheet {
  name: string;
  /** What is printed over every page: at the left, in the middle and at the right. */
  heading?: readonly string[];
  columns: readonly Head[];
  rows: readonly unknown[];
  rowOf: (row: any) => Row;
  /** The highest level of the rows. */
  levels: number;
}

const encoder = new TextEncoder();
/** How many rows or texts are written at once. The page lives on in between. */
const portion = 2000;
const escaped: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };
// Characters that no XML file may hold are left out.
const escape = (text: string) =>
  text.replace(/[\0-\x08\v\f\x0e-\x1f\ufffe\uffff]/g, '').replace(/[&<>"]/g, (sign) => escaped[sign]);

/** Each column has two styles, one for its lines and one for its sums; the first of all is for cells without one. */
const styleOf = (column: number, sums = false) => 1 + 2 * column + Number(sums);
const dayNumber = (date: Date) =>
  Date.UTC(date.getFullYear(), date.getMonth(), date.getDate(), date.getHours(), date.getMinutes()) / 86_400_000 +
  25_569;

/** The letters of a column: A to Z, then AA and so on. */
const lettersOf = (column: number): string =>
  (column < 26 ? '' : lettersOf(Math.floor(column / 26) - 1)) + String.fromCharCode(65 + (column % 26));

/** The texts of a workbook, each of them once: names and places stand in thousands of cells. A cell tells the number of its text. */
class Texts {
  private readonly numbers = new Map<string, number>();

  numberOf(text: string): number {
    const { numbers } = this;
    const known = numbers.get(text);
    if (known !== undefined) return known;
    numbers.set(text, numbers.size);
    return numbers.size - 1;
  }

  /** They are written in portions: one text of all could be too long. */
  *xml(): Generator<string> {
    yield `${head}<sst xmlns="${main}" uniqueCount="${this.numbers.size}">`;
    const all = [...this.numbers.keys()];
    for (let from = 0; from < all.length; from += portion)
      yield all
        .slice(from, from + portion)
        .map((text) => `<si><t xml:space="preserve">${escape(text)}</t></si>`)
        .join('');
    yield '</sst>';
  }
}

/** What stands around the number of a row where a cell begins, for lines and for sums. */
type Start = readonly [place: string, line: string, sums: string];
const startOf = (_: unknown, column: number): Start => [
  `<c r="${lettersOf(column)}`,
  `" s="${styleOf(column)}"`,
  `" s="${styleOf(column, true)}"`,
];

/** Rows and cells say where they stand: some programs show nothing of those that don't. Rows are counted from 1. */
function rowXml({ cells, sums, level }: Row, row: number, starts: readonly Start[], texts: Texts): string {
  const number = String(row);
  let xml = `<row r="${number}"${level ? ` outlineLevel="${level}"` : ''}>`;
  for (let column = 0; column < cells.length; column++) {
    const cell = cells[column];
    const [place, line, sum] = starts[column];
    xml += place + number + (sums ? sum : line);
    if (cell === null || cell === '') xml += '/>';
    else if (typeof cell === 'string') xml += ` t="s"><v>${texts.numberOf(cell)}</v></c>`;
    else xml += `><v>${typeof cell === 'number' ? cell : dayNumber(cell)}</v></c>`;
  }
  return `${xml}</row>`;
}

/** The numbers below 164 belong to formats that every program knows; 0 leaves a value as it is. */
function stylesXml(columns: readonly Head[]): string {
  const own = columns.map(({ format }, index) => (format ? 164 + index : 0));
  const formats = columns.flatMap(({ format }, index) =>
    format ? `<numFmt numFmtId="${own[index]}" formatCode="${escape(format)}"/>` : [],
  );
  const cells = own.flatMap((id) => [
    `<xf numFmtId="${id}" fontId="0" fillId="0" applyNumberFormat="1"/>`,
    `<xf numFmtId="${id}" fontId="1" fillId="2" applyNumberFormat="1" applyFont="1" applyFill="1"/>`,
  ]);
  // The first two fills are the same in every workbook.
  return `${head}<styleSheet xmlns="${main}">
    ${formats.length ? `<numFmts count="${formats.length}">${formats.join('')}</numFmts>` : ''}
    <fonts count="2"><font><sz val="11"/><name val="Calibri"/></font><font><b/><sz val="11"/><name val="Calibri"/></font></fonts>
    <fills count="3"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill>
      <fill><patternFill patternType="solid"><fgColor rgb="FFE8ECF4"/></patternFill></fill></fills>
    <borders count="1"><border/></borders><cellStyleXfs count="1"><xf/></cellStyleXfs>
    <cellXfs count="${cells.length + 1}"><xf/>${cells.join('')}</cellXfs></styleSheet>`;
}

const main = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
const relations = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const packages = 'http://schemas.openxmlformats.org/package/2006';
const typePrefix = 'application/vnd.openxmlformats-officedocument.spreadsheetml';
const head = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>';

const sheetName = (name: string) => name.replace(/[[\]*?:/\\']/g, ' ').slice(0, 31) || 'Report';

/** Everything but the sheet itself. The captions are printed again on every page. */
const frame = ({ name, columns }: Sheet): Record<string, string> => ({
  '[Content_Types].xml': `${head}<Types xmlns="${packages}/content-types">
    <Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>
    <Default Extension="xml" ContentType="application/xml"/>
    <Override PartName="/xl/workbook.xml" ContentType="${typePrefix}.sheet.main+xml"/>
    <Override PartName="/xl/sharedStrings.xml" ContentType="${typePrefix}.sharedStrings+xml"/>
    <Override PartName="/xl/styles.xml" ContentType="${typePrefix}.styles+xml"/>
    <Override PartName="/xl/worksheets/sheet1.xml" ContentType="${typePrefix}.worksheet+xml"/></Types>`,
  '_rels/.rels': `${head}<Relationships xmlns="${packages}/relationships">
    <Relationship Id="r1" Type="${relations}/officeDocument" Target="xl/workbook.xml"/></Relationships>`,
  'xl/_rels/workbook.xml.rels': `${head}<Relationships xmlns="${packages}/relationships">
    <Relationship Id="r1" Type="${relations}/worksheet" Target="worksheets/sheet1.xml"/>
    <Relationship Id="r2" Type="${relations}/styles" Target="styles.xml"/>
    <Relationship Id="r3" Type="${relations}/sharedStrings" Target="sharedStrings.xml"/></Relationships>`,
  'xl/workbook.xml': `${head}<workbook xmlns="${main}" xmlns:r="${relations}">
    <sheets><sheet name="${escape(sheetName(name))}" sheetId="1" r:id="r1"/></sheets>
    <definedNames><definedName name="_xlnm.Print_Titles" localSheetId="0">'${escape(sheetName(name))}'!$1:$1</definedName></definedNames></workbook>`,
  'xl/styles.xml': stylesXml(columns),
});

/** Sheets print as wide as a page, lying on its side. A "&" in a heading would begin a command. */
function pageXml(heading: readonly string[] = []): string {
  const parts = heading.flatMap((text, place) => (text ? `&${'LCR'[place]}${text.replaceAll('&', '&&')}` : []));
  return `<pageMargins left="0.4" right="0.4" top="0.75" bottom="0.6" header="0.3" footer="0.3"/>
    <pageSetup paperSize="9" orientation="landscape" fitToWidth="1" fitToHeight="0"/>
    <headerFooter><oddHeader>${escape(parts.join('').slice(0, 250))}</oddHeader><oddFooter>&amp;RPage &amp;P of &amp;N</oddFooter></headerFooter>`;
}

/**
 * Makes a workbook of one sheet. Rows are written in portions, so that the page stays alive; `progress` gets the share done.
 * While one portion is packed, the next one is written.
 */
export async function workbook(
  sheet: Sheet,
  archive: Archive,
  progress: (share: number) => void = () => undefined,
): Promise<Blob> {
  const { columns, rows, rowOf, levels, heading } = sheet;
  const write = (name: string, text: string) => archive.write(name, encoder.encode(text));
  for (const [name, text] of Object.entries(frame(sheet))) await write(name, text);

  const place = 'xl/worksheets/sheet1.xml';
  const widths = columns.map(
    ({ width }, index) => `<col min="${index + 1}" max="${index + 1}" width="${width}" customWidth="1"/>`,
  );
  const texts = new Texts();
  const starts = columns.map(startOf);
  const captions = rowXml({ cells: columns.map(({ caption }) => caption), sums: true }, 1, starts, texts);
  let before = write(
    place,
    `${head}<worksheet xmlns="${main}"><sheetPr><pageSetUpPr fitToPage="1"/></sheetPr>
    <sheetViews><sheetView workbookViewId="0"><pane ySplit="1" topLeftCell="A2" state="frozen"/></sheetView></sheetViews>
    <sheetFormatPr defaultRowHeight="15" outlineLevelRow="${levels}"/><cols>${widths.join('')}</cols><sheetData>${captions}`,
  );
  for (let from = 0; from < rows.length; from += portion) {
    let some = '';
    for (let row = from; row < Math.min(from + portion, rows.length); row++)
      some += rowXml(rowOf(rows[row]), row + 2, starts, texts);
    const packed = write(place, some);
    await before;
    before = packed;
    progress(from / rows.length);
  }
  await before;
  await write(place, `</sheetData>${pageXml(heading)}</worksheet>`);
  for (const part of texts.xml()) await write('xl/sharedStrings.xml', part);
  return new Blob([await archive.end()], { type: `${typePrefix}.sheet` });
}

/** Hands a file to the person. */
export function download(file: Blob, name: string): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}
