import { createRequire } from 'node:module';
import type PDFDocument from 'pdfkit';

export type PdfFile = InstanceType<typeof PDFDocument>;

/** How a text is written. Without a width it stands on one line. */
export interface TextStyle {
  size: number;
  bold?: boolean;
  width?: number;
  align?: 'left' | 'right' | 'center';
}

/** A font file holds the letters of one script. Digits, spaces and whatever else is written in Latin. */
const scripts = [
  { script: 'extended', font: 'mukta/files/mukta-latin-ext', letters: /[\u0100-\u024f\u1e00-\u1eff₹]/u },
  { script: 'devanagari', font: 'mukta/files/mukta-devanagari', letters: /\p{scx=Devanagari}/u },
  { script: 'tamil', font: 'mukta-malar/files/mukta-malar-tamil', letters: /\p{scx=Tamil}/u },
];

const fontFile = (font: string, weight: number) =>
  createRequire(import.meta.url).resolve(`@fontsource/${font}-${weight}-normal.woff`);

/** Names the fonts of a file: "text" and "bold" for Latin, "text tamil" and so on for the others. */
export function registerFonts(file: PdfFile): void {
  for (const [name, weight] of [
    ['text', 400],
    ['bold', 600],
  ] as const) {
    file.registerFont(name, fontFile('mukta/files/mukta-latin', weight));
    for (const { script, font } of scripts) file.registerFont(`${name} ${script}`, fontFile(font, weight));
  }
}

/** The parts of a text that one font can write. Marks that only join letters stay with those before them. */
function partsOf(text: string): { script: string; text: string }[] {
  const parts: { script: string; text: string }[] = [];
  for (const letter of text) {
    const last = parts.at(-1);
    const script = scripts.find(({ letters }) => letters.test(letter))?.script ?? '';
    if (last && (last.script === script || /[\u200c\u200d]/.test(letter))) last.text += letter;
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
function linesOf(file: PdfFile, text: string, style: TextStyle): string[] {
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
    for (const part of partsOf(line)) {
      use(file, style, part.script).text(part.text, at, y + index * height, { lineBreak: false });
      at += file.widthOfString(part.text);
    }
    file.y = y + (index + 1) * height;
  });
}
