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
  bold?: boolean;
}

const encoder = new TextEncoder();
const escaped: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };
// Characters that no XML file may hold are left out.
const escape = (text: string) =>
  text.replace(/[\0-\x08\v\f\x0e-\x1f\ufffe\uffff]/g, '').replace(/[&<>"]/g, (sign) => escaped[sign]);

/** Each column has two styles, plain and bold; the first of all is for cells without one. */
const styleOf = (column: number, bold = false) => 1 + 2 * column + Number(bold);
const dayNumber = (date: Date) =>
  Date.UTC(date.getFullYear(), date.getMonth(), date.getDate(), date.getHours(), date.getMinutes()) / 86_400_000 +
  25_569;

function cellXml(cell: Cell, style: number): string {
  if (cell === null || cell === '') return '<c/>';
  if (typeof cell === 'string')
    return `<c t="inlineStr" s="${style}"><is><t xml:space="preserve">${escape(cell)}</t></is></c>`;
  return `<c s="${style}"><v>${typeof cell === 'number' ? cell : dayNumber(cell)}</v></c>`;
}

const rowXml = ({ cells, bold }: Row) =>
  `<row>${cells.map((cell, column) => cellXml(cell, styleOf(column, bold))).join('')}</row>`;

/** The numbers below 164 belong to formats that every program knows; 0 leaves a value as it is. */
function stylesXml(columns: readonly Head[]): string {
  const own = columns.map(({ format }, index) => (format ? 164 + index : 0));
  const formats = columns.flatMap(({ format }, index) =>
    format ? `<numFmt numFmtId="${own[index]}" formatCode="${escape(format)}"/>` : [],
  );
  const cells = own.flatMap((id) =>
    [0, 1].map((font) => `<xf numFmtId="${id}" fontId="${font}" applyNumberFormat="1" applyFont="1"/>`),
  );
  return `${head}<styleSheet xmlns="${main}">
    ${formats.length ? `<numFmts count="${formats.length}">${formats.join('')}</numFmts>` : ''}
    <fonts count="2"><font><sz val="11"/><name val="Calibri"/></font><font><b/><sz val="11"/><name val="Calibri"/></font></fonts>
    <fills count="1"><fill><patternFill patternType="none"/></fill></fills><borders count="1"><border/></borders>
    <cellStyleXfs count="1"><xf/></cellStyleXfs>
    <cellXfs count="${cells.length + 1}"><xf/>${cells.join('')}</cellXfs></styleSheet>`;
}

const main = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
const relations = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const packages = 'http://schemas.openxmlformats.org/package/2006';
const typePrefix = 'application/vnd.openxmlformats-officedocument.spreadsheetml';
const head = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>';

const frame = (title: string, columns: readonly Head[]): Record<string, string> => ({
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
  'xl/workbook.xml': `${head}<workbook xmlns="${main}" xmlns:r="${relations}"><sheets>
    <sheet name="${escape(title.replace(/[[\]*?:/\\]/g, ' ').slice(0, 31)) || 'Report'}" sheetId="1" r:id="r1"/></sheets></workbook>`,
  'xl/styles.xml': stylesXml(columns),
});

/** Makes a workbook of one sheet. Rows are written in portions, so that the page stays alive; `progress` gets the share done. */
export async function workbook(
  title: string,
  columns: readonly Head[],
  rows: readonly unknown[],
  rowOf: (row: any) => Row,
  progress: (share: number) => void = () => undefined,
): Promise<Blob> {
  const files = Object.entries(frame(title, columns)).map(([name, text]) => ({ name, parts: [encoder.encode(text)] }));
  const widths = columns.map(
    ({ width }, index) => `<col min="${index + 1}" max="${index + 1}" width="${width}" customWidth="1"/>`,
  );
  const parts = [
    encoder.encode(`${head}<worksheet xmlns="${main}"><sheetViews><sheetView workbookViewId="0">
      <pane ySplit="1" topLeftCell="A2" state="frozen"/></sheetView></sheetViews><cols>${widths.join('')}</cols><sheetData>`),
    encoder.encode(rowXml({ cells: columns.map(({ caption }) => caption), bold: true })),
  ];
  const portion = 4000;
  for (let from = 0; from < rows.length; from += portion) {
    const some = rows.slice(from, from + portion).map((row) => rowXml(rowOf(row)));
    parts.push(encoder.encode(some.join('')));
    progress(Math.min(1, (from + portion) / rows.length));
    await new Promise((resolve) => setTimeout(resolve));
  }
  parts.push(encoder.encode('</sheetData></worksheet>'));
  return zip([...files, { name: 'xl/worksheets/sheet1.xml', parts }]);
}

const crcTable = Uint32Array.from({ length: 256 }, (_, byte) => {
  for (let bit = 0; bit < 8; bit++) byte = byte & 1 ? 0xedb88320 ^ (byte >>> 1) : byte >>> 1;
  return byte;
});

function crcOf(parts: readonly Uint8Array[]): number {
  let crc = -1;
  for (const part of parts) for (const byte of part) crc = crcTable[(crc ^ byte) & 255] ^ (crc >>> 8);
  return ~crc >>> 0;
}

/** Packs files as the zip format wants them; the browser's own compression does the work. */
async function zip(files: readonly { name: string; parts: Uint8Array<ArrayBuffer>[] }[]): Promise<Blob> {
  const body: BlobPart[] = [];
  const directory: BlobPart[] = [];
  let offset = 0;
  let directorySize = 0;
  for (const { name, parts } of files) {
    const packed = await new Response(
      new Blob(parts).stream().pipeThrough(new CompressionStream('deflate-raw')),
    ).blob();
    const size = parts.reduce((sum, part) => sum + part.length, 0);
    const path = encoder.encode(name);
    // Version, flags, method "deflate", time, day, checksum, sizes, length of the name, no extras.
    const common = [
      [2, 20],
      [2, 0x800],
      [2, 8],
      [2, 0],
      [2, 33],
      [4, crcOf(parts)],
      [4, packed.size],
      [4, size],
      [2, path.length],
      [2, 0],
    ];
    const local = fields([[4, 0x04034b50], ...common]);
    const entry = fields([[4, 0x02014b50], [2, 20], ...common, [2, 0], [2, 0], [2, 0], [4, 0], [4, offset]]);
    body.push(local, path, packed);
    directory.push(entry, path);
    offset += local.length + path.length + packed.size;
    directorySize += entry.length + path.length;
  }
  const count = files.length;
  const end = fields([
    [4, 0x06054b50],
    [2, 0],
    [2, 0],
    [2, count],
    [2, count],
    [4, directorySize],
    [4, offset],
    [2, 0],
  ]);
  return new Blob([...body, ...directory, end], { type: `${typePrefix}.sheet` });
}

/** Numbers of 2 or 4 bytes, lowest byte first. */
const fields = (list: readonly (readonly number[])[]): Uint8Array<ArrayBuffer> =>
  Uint8Array.from(list.flatMap(([bytes, value]) => Array.from({ length: bytes }, (_, n) => (value >>> (8 * n)) & 255)));

/** Hands a file to the person. */
export function download(file: Blob, name: string): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}
