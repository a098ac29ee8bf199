import PDFDocument from 'pdfkit';
import { heightOf, linesOf, registerFonts, widthOf, write } from './scripts.ts';

/** A column of a printed table. */
export interface PrintColumn<Row> {
  title: string;
  /** In points; the column without one takes what is left. */
  width?: number;
  right?: boolean;
  text: (row: Row, index: number) => string;
}

/** Rows that belong together, with the line above them and the sums below. */
interface PrintGroup<Row> {
  heading?: string;
  rows: readonly Row[];
  sums?: readonly string[];
}

export const margin = 36;
/** How wide a sheet is, upright and on its side. */
const [upright, lying] = [595.28, 841.89];

/** The smallest letters that people read without a glass, as a share of the usual ones. */
const smallest = 0.65;

/** How large the letters of a table usually are. */
const letters = 8.5;

/** How much room columns of these widths need, with some for the one that has none. */
const takenBy = (widths: readonly (number | undefined)[]): number =>
  widths.reduce<number>((sum, width = 0) => sum + width, 0) + (widths.every(Boolean) ? 0 : 90);

/** An A4 sheet on which text and tables are put from the top down. */
export class Paper {
  readonly file: InstanceType<typeof PDFDocument>;
  readonly width: number;
  /** Drawn at the top of every page. It ends with a rule. */
  heading: () => void = () => undefined;
  /** Where the page begins below its heading. */
  private top = 0;
  private pages = 0;
  /** How high is what follows the table in hand. Its last row stands on the same sheet, as far as one sheet holds both. */
  private following = 0;
  hasTable = false;

  /** A sheet on which wide tables are to come lies on its side. */
  constructor(title: string, tables: readonly (readonly PrintColumn<any>[])[] = []) {
    const isWide = tables.some((columns) => takenBy(columns.map(({ width }) => width)) > upright - 2 * margin);
    this.width = (isWide ? lying : upright) - 2 * margin;
    const layout = isWide ? 'landscape' : 'portrait';
    this.file = new PDFDocument({ size: 'A4', layout, margin, autoFirstPage: false });
    registerFonts(this.file);
    this.file.info.Title = title;
  }

  page(): void {
    this.pages++;
    this.file.addPage();
    this.heading();
    this.top = this.file.y;
  }

  get isOneSheet(): boolean {
    return this.pages === 1;
  }

  /** Starts a new page unless so many points are left on this one. */
  room(height: number): boolean {
    const { file } = this;
    const end = file.page.height - margin;
    if (file.y + height <= end) return false;
    // Whoever holds this sheet alone knows that something is missing. Into a margin the file would not write by itself.
    file.page.margins.bottom = 0;
    write(file, 'Continued on the next sheet', margin, end + 6, { size: 8, width: this.width, align: 'right' });
    this.page();
    return true;
  }

  /**
   * Draws parts of a paper below each other. Whoever gets a sheet with nothing but a total or a signature on it does not know
   * what it is for: a row of the last table always comes with them.
   */
  parts(...parts: readonly ((paper: Paper) => void)[]): void {
    // The head of a table and its row need some room, too.
    const held = this.file.page.height - margin - this.top - 80;
    parts.forEach((draw, index) => {
      const { height, hasTable } = measured(parts.slice(index + 1));
      // A long table that follows explains itself. Holding a row for it would leave half a sheet empty.
      this.following = height < (hasTable ? held / 2 : held) ? height : 0;
      draw(this);
    });
    this.following = 0;
  }

  text(
    text: string,
    { size = 9, bold = false, right = false, center = false, x = margin, width = this.width } = {},
  ): void {
    const { file } = this;
    const align = right ? 'right' : center ? 'center' : 'left';
    for (const line of linesOf(file, text, { size, bold, width })) {
      // The file would begin a page by itself, without the heading.
      this.room(heightOf(file, line, { size, bold }));
      write(file, line, x, file.y, { size, bold, width, align });
    }
  }

  /** Blocks side by side, each with its own lines; the first line of each stands out. */
  columns(blocks: readonly (readonly string[])[]): void {
    const top = this.file.y;
    const width = this.width / blocks.length;
    let bottom = top;
    blocks.forEach((lines, index) => {
      this.file.y = top;
      lines.filter(Boolean).forEach((line, at) => {
        this.text(line, { x: margin + index * width, width: width - 10, bold: !at, size: at ? 9 : 10 });
      });
      bottom = Math.max(bottom, this.file.y);
    });
    this.file.y = bottom;
  }

  /** Writes beside what `texts` writes at the left, from its end upwards, as far as that goes; at the right and so high. */
  beside(
    width: number,
    height: number,
    texts: (room: number) => void,
    block: (x: number, width: number) => void,
  ): void {
    const { file } = this;
    this.room(height);
    const [page, top] = [file.page, file.y];
    texts(this.width - width - 20);
    const bottom = file.y;
    file.y = Math.max(file.page === page ? top : this.top, bottom - height);
    this.room(height);
    block(margin + this.width - width, width);
    file.y = Math.max(bottom, file.y);
  }

  /** Captions and amounts in two columns at the right edge. The last one is the total, with the sign of its currency. */
  sums(lines: readonly (readonly [caption: string, amount: string])[], sign = '₹'): void {
    const { file } = this;
    const column = 120;
    // The amounts stand under those of the tables, whose cells keep this distance from the edge.
    const edge = margin + this.width - 3;
    lines.forEach(([caption, amount], index) => {
      const isTotal = index === lines.length - 1;
      const style = { size: isTotal ? 13 : 9, bold: isTotal, right: true };
      const top = file.y;
      this.text(caption, { ...style, width: this.width - column });
      file.y = top;
      this.text(amount, { ...style, x: edge - column, width: column });
      if (!isTotal || !sign) return;
      const [bottom, left] = [file.y, edge - file.widthOfString(amount)];
      file.font('bold extended').text(sign, left - file.widthOfString(sign) - 3, top, { lineBreak: false });
      file.y = bottom;
    });
  }

  rule(): void {
    const { file } = this;
    file.y += 3;
    file
      .moveTo(margin, file.y)
      .lineTo(margin + this.width, file.y)
      .lineWidth(0.5)
      .stroke('#76839a')
      .fillColor('#000');
    file.y += 3;
  }

  /** Draws a table. Its head stands once on every page, whatever its groups are. */
  table<Row>(columns: readonly PrintColumn<Row>[], groups: readonly PrintGroup<Row>[]): void {
    const { file } = this;
    this.hasTable = true;
    const written = groups.map(({ heading, rows, sums }) => ({
      heading,
      lines: rows.map((row, index) => columns.map(({ text }) => text(row, index))),
      sums,
    }));
    const usual = this.wideEnough(
      columns,
      written.flatMap(({ lines, sums }) => (sums ? [...lines, sums] : lines)),
    );
    const fixed = usual.reduce<number>((sum, width = 0) => sum + width, 0);
    // Where the columns need more than there is, all of them and their letters become smaller.
    const scale = Math.min(1, this.width / takenBy(usual));
    const widths = usual.map((width) => (width ? width * scale : this.width - fixed * scale));
    const size = letters * Math.max(scale, smallest);
    const styleOf = (index: number, bold: boolean) =>
      ({ size, bold, width: widths[index] - 6, align: columns[index].right ? 'right' : 'left' }) as const;
    const rowHeight = (texts: readonly string[], bold: boolean) =>
      Math.max(...texts.map((text, index) => heightOf(file, text, styleOf(index, bold)))) + 2;
    const draw = (texts: readonly string[], bold: boolean) => {
      const [top, bottom] = [file.y, file.y + rowHeight(texts, bold)];
      let x = margin;
      texts.forEach((text, index) => {
        write(file, text, x + 3, top, styleOf(index, bold));
        x += widths[index];
      });
      file.y = bottom;
    };
    const titles = columns.map(({ title }) => title);
    const head = () => {
      // The heading of a page ends with a rule of its own.
      if (file.y > this.top) this.rule();
      draw(titles, true);
      this.rule();
    };
    const line = (texts: readonly string[], { bold = false, below = 0 } = {}) => {
      if (this.room(rowHeight(texts, bold) + 2 + below)) head();
      draw(texts, bold);
    };

    // Sums never stand on a page without one of the rows that they add up.
    const belowLastOf = (group: (typeof written)[0]) =>
      (group.sums ? rowHeight(group.sums, true) + 8 : 0) + (group === written.at(-1) ? this.following : 0);
    const [{ lines: [only, another] = [] }] = written;
    this.room(rowHeight(titles, true) + 40 + (only && !another ? belowLastOf(written[0]) : 0));
    head();
    for (const group of written) {
      const { heading, lines, sums } = group;
      const belowLast = belowLastOf(group);
      if (heading) {
        // A heading never stands at the foot of a page without a row.
        if (this.room(40 + (lines.length === 1 ? belowLast : 0))) head();
        this.text(heading, { bold: true, size: 10 });
      }
      lines.forEach((texts, index) => line(texts, { below: index === lines.length - 1 ? belowLast : 0 }));
      if (lines.length) this.rule();
      if (!sums) continue;
      line(sums, { bold: true });
      this.rule();
    }
  }

  /** A figure that breaks reads as two others: its column becomes as wide as the longest one needs. */
  private wideEnough(
    columns: readonly PrintColumn<any>[],
    lines: readonly (readonly string[])[],
  ): (number | undefined)[] {
    return columns.map(({ width, right }, index) => {
      if (!width || !right) return width;
      const longest = lines.reduce((most, { [index]: text }) => (text.length > most.length ? text : most), '');
      return Math.max(width, widthOf(this.file, longest, { size: letters, bold: true }) + 6 / smallest);
    });
  }

  /** The finished file. */
  async bytes(): Promise<Buffer> {
    const parts: Buffer[] = [];
    this.file.on('data', (part: Buffer) => parts.push(part));
    const done = new Promise((resolve) => this.file.on('end', resolve));
    this.file.end();
    await done;
    return Buffer.concat(parts);
  }
}

/** How high parts of an upright paper are below each other (more than a sheet holds where they need several), and whether one is a table. */
function measured(parts: readonly ((paper: Paper) => void)[]): { height: number; hasTable: boolean } {
  if (!parts.length) return { height: 0, hasTable: false };
  const draft = new Paper('');
  draft.page();
  for (const draw of parts) draw(draft);
  return { height: draft.isOneSheet ? draft.file.y - margin : Infinity, hasTable: draft.hasTable };
}
