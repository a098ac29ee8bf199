import { createRequire } from 'node:module';
import type PDFDocument from 'pdfkit';

export type PdfFile = InstanceType<typeof PDFDocument>;

/** How a text is written. Without a width it stands on one line. */
interface TextStyle {
  size: number;
  bold?: boolean;
  width?: number;
  align?: 'left' | 'right' | 'center';
}

const ofHouse = (font: string) => (name: 'text' | 'bold') =>
  `@fontsource/${font}-${name === 'text' ? 400 : 600}-normal.woff`;
const latin = ofHouse('mukta/files/mukta-latin');

/** The scripts of India, by the packages that write them. Each is read only when a text needs it. */
const indian = Object.entries({
  Devanagari: 'mukta',
  Tamil: 'mukta-malar',
  Gujarati: 'mukta-vaani',
  Gurmukhi: 'mukta-mahee',
  Telugu: 'noto-sans-telugu',
  Kannada: 'noto-sans-kannada',
  Malayalam: 'noto-sans-malayalam',
  Bengali: 'noto-sans-bengali',
  Oriya: 'noto-sans-oriya',
  Arabic: 'noto-naskh-arabic',
}).map(([name, font]) => {
  const script = name.toLowerCase();
  return { script, font: ofHouse(`${font}/files/${font}-${script}`), letters: new RegExp(`\\p{scx=${name}}`, 'u') };
});

/** A font file holds the letters of one script. Digits, spaces and whatever else is written in Latin. */
const scripts = [
  { script: 'extended', font: ofHouse('mukta/files/mukta-latin-ext'), letters: /[\u0100-\u024f\u1e00-\u1eff₹]/u },
  ...indian,
  {
    // Units and formulas: 47 Ω, 10 µF, ≤ 5″, √3.
    script: 'signs',
    font: (name: 'text' | 'bold') =>
      `pdfjs-dist/standard_fonts/LiberationSans-${name === 'text' ? 'Regular' : 'Bold'}.ttf`,
    letters: /[\u0370-\u052f\u2032\u2033\u2100-\u2121\u2123-\u2190\u2192\u2194-\u2211\u2213\u2214\u2216-\u2300]/u,
  },
];

/** So far below its top a line has its letters stand, as a share of their size: in all fonts, whatever room each of them takes. */
const ascent = 1.13;

const { resolve } = createRequire(import.meta.url);

/** Names the fonts of a file: "text" and "bold" for Latin, "text tamil" and so on for the others. */
export function registerFonts(file: PdfFile): void {
  for (const name of ['text', 'bold'] as const) {
    file.registerFont(name, resolve(latin(name)));
    for (const { script, font } of scripts) file.registerFont(`${name} ${script}`, resolve(font(name)));
  }
}

/** The parts of a text that one font can write. Marks that only join letters stay with those before them. */
function partsOf(text: string): { script: string; text: string }[] {
  const parts: { script: string; text: string }[] = [];
  // No font has the sign for a diameter; its twin is a letter.
  for (const letter of text.replaceAll('\u2300', 'Ø')) {
    const last = parts.at(-1);
    const script = scripts.find(({ letters }) => letters.test(letter))?.script ?? '';
    // Urdu runs from right to left, and so do its words.
    const joins = /[\u200c\u200d]/.test(letter) || (last?.script === 'arabic' && letter === ' ');
    if (last && (last.script === script || joins)) last.text += letter;
    else parts.push({ script, text: letter });
  }
  return parts;
}

const isLatin = (text: string): boolean => !scripts.some(({ letters }) => letters.test(text));

const use = (file: PdfFile, { size, bold }: TextStyle, script = ''): PdfFile =>
  file.font(`${bold ? 'bold' : 'text'} ${script}`.trim()).fontSize(size);

/** How wide a text is on one line. */
export const widthOf = (file: PdfFile, text: string, style: TextStyle): number =>
  partsOf(text).reduce((all, part) => all + use(file, style, part.script).widthOfString(part.text), 0);

/** Breaks a text into lines between its words, and a word that is too long for a line between its letters. */
export function linesOf(file: PdfFile, text: string, style: TextStyle): string[] {
  const { width = Infinity } = style;
  const isTooWide = (part: string) => widthOf(file, part.trimEnd(), style) > width;
  const letters = (word: string) => Array.from(new Intl.Segmenter().segment(word), ({ segment }) => segment);
  return text.split('\n').flatMap((paragraph) => {
    const lines = [''];
    const words = paragraph.match(/\S+\s*|\s+/g) ?? [];
    for (const part of words.flatMap((word) => (isTooWide(word) ? letters(word) : [word]))) {
      const line = lines.at(-1)!;
      if (line && isTooWide(line + part)) lines.push(part);
      else lines[lines.length - 1] = line + part;
    }
    return lines.map((line) => line.trimEnd());
  });
}

export function heightOf(file: PdfFile, text: string, style: TextStyle): number {
  if (isLatin(text)) return use(file, style).heightOfString(text || ' ', { width: style.width });
  return linesOf(file, text, style).length * use(file, style).currentLineHeight(true);
}

/** Writes a text in whatever scripts it has, and goes on below it. */
export function write(file: PdfFile, text: string, x: number, y: number, style: TextStyle): void {
  const { width, align = 'left' } = style;
  if (isLatin(text)) {
    use(file, style).text(text, x, y, width ? { width, align } : { lineBreak: false });
    return;
  }
  const height = use(file, style).currentLineHeight(true);
  linesOf(file, text, style).forEach((line, index) => {
    const rest = width ? width - widthOf(file, line, style) : 0;
    let at = x + { left: 0, center: rest / 2, right: rest }[align];
    // The signs of Indian scripts are drawn in another order than they are written. Whoever searches or copies gets these.
    file.markContent('Span', { actual: line });
    for (const part of partsOf(line)) {
      const foot = y + index * height + ascent * style.size;
      use(file, style, part.script).text(part.text, at, foot, { lineBreak: false, baseline: 'alphabetic' });
      at += file.widthOfString(part.text);
    }
    endSpan(file, style.size);
    file.y = y + (index + 1) * height;
  });
}

/**
 * Ends a text that is told apart from its signs. Viewers put what is searched and copied where the coordinates and the font
 * of its end say, so these are the ones of the text once more.
 */
function endSpan(file: PdfFile, size: number): void {
  const [font] = Object.keys((file.page as unknown as { fonts: object }).fonts);
  file.save().transform(1, 0, 0, -1, 0, file.page.height);
  file.addContent(`BT /${font} ${size} Tf () Tj ET`);
  file.endMarkedContent();
  file.restore();
}
