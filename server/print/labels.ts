import bwip from 'bwip-js/node';
import { labelPlaces } from '../../src/app/core/label-places.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { amountText } from '../../src/app/kit/numbers.ts';
import { shortestCode } from '../../src/app/kit/scans.ts';
import { Refusal } from '../basics/context.ts';
import { number } from '../basics/values.ts';
import { Paper } from './paper.ts';
import { type PdfFile, widthOf, write } from './scripts.ts';

/** Points in a millimetre. */
const mm = 72 / 25.4;
/** The narrowest bar that scanners read from any office printer. */
const narrowest = 0.25 * mm;
/** Between the edge of a label and what is printed on it. Scanners need white beside the bars. */
const edge = 5 * mm;
const [heading, small] = [
  { size: 9, bold: true },
  { size: 8, bold: false },
];
const [sheetWidth, sheetHeight] = [210 * mm, 297 * mm];

/** The bars of a code: where each begins and how wide it is, in widths of the narrowest. */
function barsOf(code: string): { bars: [at: number, width: number][]; width: number } {
  // Screens take fewer signs for those of a hand, however fast they come. Nobody misses a code for the blanks behind it.
  const text = code.padEnd(shortestCode);
  const [{ sbs: widths }] = bwip.raw({ bcid: 'code128', text }) as unknown as { sbs: number[] }[];
  const bars: [number, number][] = [];
  let at = 0;
  // Bars and the gaps between them take turns.
  widths.forEach((width, index) => {
    if (index % 2 === 0) bars.push([at, width]);
    at += width;
  });
  return { bars, width: at };
}

const widthOfLabel = ({ NoOfColumns }: Data): number => sheetWidth / number(NoOfColumns);

/** Why no label of a layout can bear a code; "" for one that can be printed. */
export function problemOf(code: string, layout: Data): string {
  // Bars of other letters can be drawn, and scanners read something else from them.
  if (!/^[ -~]+$/.test(code)) return `"${code}" cannot be printed as a barcode. Use plain letters and digits.`;
  const width = widthOfLabel(layout);
  const isTooLong = barsOf(code).width * narrowest > width - 2 * edge + 0.01;
  return isTooLong ? `The code "${code}" is too long for a label of ${Math.round(width / mm)} mm.` : '';
}

/** Draws sheets of labels, row after row, as the layout says. */
export async function printLabels(labels: readonly Data[], layout: Data): Promise<Buffer> {
  const paper = new Paper('Labels');
  const file: PdfFile = paper.file;
  const [rows, columns] = [number(layout.NoOfRows), number(layout.NoOfColumns)];
  const [width, height] = [widthOfLabel(layout), sheetHeight / rows];
  const room = width - 2 * edge;
  const left = String(layout.BlankFields ?? '').toLowerCase();
  const isShown = (field: string) => !left.includes(field);
  const { begins } = labelPlaces(
    labels.map(({ copies }) => copies),
    layout,
  );
  let sheets = 0;

  for (const [index, { name, code, weight, batch = '', caption, price, copies }] of labels.entries()) {
    const problem = problemOf(code, layout);
    if (problem) throw new Refusal(problem);
    const { bars } = barsOf(code);
    // What a piece weighs has a line of its own above the bars, with the name of its batch: beside the price none has room for it. On low
    // labels it takes the place of the name of the article.
    const [above, tall] = weight ? [0.42, 0.26] : [0.33, 0.3];
    const isNamed = isShown('name') && !(weight && height < 22 * mm);
    const called = number(layout.ProductNameMaxLength) ? name.slice(0, number(layout.ProductNameMaxLength)) : name;
    for (let place = begins[index]; place < begins[index] + copies; place += 1) {
      const onSheet = place % (rows * columns);
      // The first label of a sheet may stay empty.
      for (; sheets * rows * columns <= place; sheets += 1) file.addPage({ size: 'A4', margin: 0 });
      const x = (onSheet % columns) * width + edge;
      const y = Math.floor(onSheet / columns) * height;
      const line = (text: string, top: number, size: number, bold: boolean, at = x) =>
        write(file, text, at, top, { size, bold });
      if (isNamed) line(fitted(file, called, room, heading), y + height * 0.1, 9, true);
      if (weight) line(fitted(file, `${weight}  ${batch}`, room, small), y + height * above - 11, 8, false);
      for (const [at, wide] of bars) file.rect(x + at * narrowest, y + height * above, wide * narrowest, height * tall);
      file.fill('#000');
      let beside = room;
      if (isShown('mrp') && price) {
        const amount = amountText(price);
        beside -= file.font('bold').fontSize(11).widthOfString(amount);
        line(amount, y + height * 0.68, 11, true, x + beside);
        beside -= file.font('text').fontSize(7).widthOfString(caption) + 3;
        line(caption, y + height * 0.715, 7, false, x + beside);
      }
      // The code stands there whole, for whoever has to type it.
      const words = weight ? code : fitted(file, `${code}  ${batch}`.trim(), beside - 3, small);
      line(words.startsWith(code) ? words : code, y + height * 0.7, 8, false);
    }
  }
  return paper.bytes();
}

/** As much of a text as one line holds. */
function fitted(file: PdfFile, whole: string, room: number, style: { size: number; bold: boolean }): string {
  let text = whole;
  while (text.length > 1 && widthOf(file, text, style) > room)
    text = `${text.replace(/…$/, '').slice(0, -1).trimEnd()}…`;
  return text;
}
