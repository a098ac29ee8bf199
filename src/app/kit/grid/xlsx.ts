import { Zip, ZipDeflate } from 'fflate';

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

function cellXml(cell: Cell, place: string, style: number): string {
  const start = `<c r="${place}" s="${style}"`;
  if (cell === null || cell === '') return `${start}/>`;
  if (typeof cell === 'string')
    return `${start} t="inlineStr"><is><t xml:space="preserve">${escape(cell)}</t></is></c>`;
  return `${start}><v>${typeof cell === 'number' ? cell : dayNumber(cell)}</v></c>`;
}

/** Rows and cells say where they stand: some programs show nothing of those that don't. Rows are counted from 1. */
function rowXml({ cells, sums, level }: Row, row: number): string {
  const texts = cells.map((cell, column) => cellXml(cell, `${lettersOf(column)}${row}`, styleOf(column, sums)));
  return `<row r="${row}"${level ? ` outlineLevel="${level}"` : ''}>${texts.join('')}</row>`;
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
    <Override PartName="/xl/styles.xml" ContentType="${typePrefix}.styles+xml"/>
    <Override PartName="/xl/worksheets/sheet1.xml" ContentType="${typePrefix}.worksheet+xml"/></Types>`,
  '_rels/.rels': `${head}<Relationships xmlns="${packages}/relationships">
    <Relationship Id="r1" Type="${relations}/officeDocument" Target="xl/workbook.xml"/></Relationships>`,
  'xl/_rels/workbook.xml.rels': `${head}<Relationships xmlns="${packages}/relationships">
    <Relationship Id="r1" Type="${relations}/worksheet" Target="worksheets/sheet1.xml"/>
    <Relationship Id="r2" Type="${relations}/styles" Target="styles.xml"/></Relationships>`,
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

/** Makes a workbook of one sheet. Rows are written in portions, so that the page stays alive; `progress` gets the share done. */
export async function workbook(sheet: Sheet, progress: (share: number) => void = () => undefined): Promise<Blob> {
  const { columns, rows, rowOf, levels, heading } = sheet;
  const parts: BlobPart[] = [];
  const file = new Zip((failure, part) => {
    if (failure) throw failure;
    parts.push(part as Uint8Array<ArrayBuffer>);
  });
  const entry = (name: string) => {
    const packed = new ZipDeflate(name);
    file.add(packed);
    return (text: string, last = false) => packed.push(encoder.encode(text), last);
  };
  for (const [name, text] of Object.entries(frame(sheet))) entry(name)(text, true);

  const write = entry('xl/worksheets/sheet1.xml');
  const widths = columns.map(
    ({ width }, index) => `<col min="${index + 1}" max="${index + 1}" width="${width}" customWidth="1"/>`,
  );
  write(`${head}<worksheet xmlns="${main}"><sheetPr><pageSetUpPr fitToPage="1"/></sheetPr>
    <sheetViews><sheetView workbookViewId="0"><pane ySplit="1" topLeftCell="A2" state="frozen"/></sheetView></sheetViews>
    <sheetFormatPr defaultRowHeight="15" outlineLevelRow="${levels}"/><cols>${widths.join('')}</cols><sheetData>`);
  write(rowXml({ cells: columns.map(({ caption }) => caption), sums: true }, 1));
  const portion = 4000;
  for (let from = 0; from < rows.length; from += portion) {
    const some = rows.slice(from, from + portion).map((row, index) => rowXml(rowOf(row), from + index + 2));
    write(some.join(''));
    progress(Math.min(1, (from + portion) / rows.length));
    await new Promise((resolve) => setTimeout(resolve));
  }
  write(`</sheetData>${pageXml(heading)}</worksheet>`, true);
  file.end();
  return new Blob(parts, { type: `${typePrefix}.sheet` });
}

/** Hands a file to the person. */
export function download(file: Blob, name: string): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}
