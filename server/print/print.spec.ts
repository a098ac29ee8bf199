import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { getDocument, OPS, Util } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { expect, test, vi } from 'vitest';
import { labelPlaces } from '../../src/app/core/label-places.ts';
import { startTestServer } from '../testing/server.ts';
import { printLabels } from './labels.ts';
import { Paper } from './paper.ts';
import { inWords } from './words.ts';

test.each([
  [0, 'Zero Rupees Only'],
  [0.5, 'Zero Rupees And Fifty Paise Only'],
  [19, 'Nineteen Rupees Only'],
  [100_303.5, 'One Lakh Three Hundred Three Rupees And Fifty Paise Only'],
  [10_000_000, 'One Crore Rupees Only'],
  [
    1_234_567_890,
    'One Hundred Twenty Three Crore Forty Five Lakh Sixty Seven Thousand Eight Hundred Ninety Rupees Only',
  ],
])('%d in words', (amount, words) => expect(inWords(amount)).toBe(words));

test.each([
  ['Murugan Stores', ['Mukta-Regular']],
  ['முருகன் Stores', ['Mukta-Regular', 'MuktaMalar-Regular']],
  ['श्री Stores', ['Mukta-Regular', 'Mukta-Regular']],
  ['లక్ష్మీ ಲಕ್ಷ್ಮೀ', ['Mukta-Regular', 'NotoSansKannada-Regular', 'NotoSansTelugu-Regular']],
  ['ലക്ഷ്മി লক্ষ্মী', ['Mukta-Regular', 'NotoSansBengali-Regular', 'NotoSansMalayalam-Regular']],
  ['લક્ષ્મી ਲਕਸ਼ਮੀ', ['Mukta-Regular', 'MuktaMahee-Regular', 'MuktaVaani-Regular']],
  ['ଲକ୍ଷ୍ମୀ لکشمی', ['Mukta-Regular', 'NotoNaskhArabic-Regular', 'NotoSansOriya-Regular']],
  ['Resistor 47 Ω', ['LiberationSans', 'Mukta-Regular']],
  ['Pipe ⌀ 20', ['Mukta-Regular']],
])('%s is written in fonts that have its letters', async (name, fonts) => {
  const paper = new Paper('Names');
  paper.page();
  paper.text(name);
  const file = (await paper.bytes()).toString('latin1');
  const used = [...file.matchAll(/\/FontName \/[A-Z]+\+([\w-]+)/g)].map(([, font]) => font);
  expect(used.sort()).toEqual(fonts);
});

test('a text of several scripts is searched and copied where it stands', async () => {
  const paper = new Paper('Names');
  paper.page();
  paper.text('முருகன் Stores');
  const file = await getDocument({ data: new Uint8Array(await paper.bytes()), verbosity: 0 }).promise;
  const { fnArray, argsArray } = await (await file.getPage(1)).getOperatorList();
  let place = [1, 0, 0, 1, 0, 0];
  const outer: number[][] = [];
  const places = new Map<number, number[]>();
  fnArray.forEach((step, index) => {
    if (step === OPS.save) outer.push(place);
    if (step === OPS.restore) place = outer.pop()!;
    if (step === OPS.transform) place = Util.transform(place, argsArray[index]);
    places.set(step, place);
  });
  expect(places.get(OPS.showText)).toBeDefined();
  expect(places.get(OPS.endMarkedContent)).toEqual(places.get(OPS.showText));
});

test('the label of an article "7" bears blanks as well, by which screens know a scanner', async () => {
  const bars = async (code: string) => {
    const label = { name: 'Lamp', code, caption: '', price: 0, copies: 1 };
    const data = new Uint8Array(await printLabels([label], { NoOfRows: 8, NoOfColumns: 3 }));
    const file = await getDocument({ data, verbosity: 0 }).promise;
    const { fnArray, argsArray } = await (await file.getPage(1)).getOperatorList();
    return JSON.stringify(argsArray.filter((_, index) => fnArray[index] === OPS.constructPath));
  };
  expect(await bars('7')).toBe(await bars('7  '));
  expect(await bars('7')).not.toBe(await bars('8'));
});

test.each([
  [3, 8],
  [5, 13],
  [4, 14],
  [4, 21],
])('a label in %i columns and %i rows tells what gold weighs, and no text covers another', async (columns, rows) => {
  const gold = { name: 'Necklace', code: 'B00002', weight: '115.625 GM', batch: 'NECKLACE-17', caption: '' };
  const layout = { NoOfColumns: columns, NoOfRows: rows };
  const data = new Uint8Array(await printLabels([{ ...gold, price: 854_321.5, copies: 1 }], layout));
  const file = await getDocument({ data, verbosity: 0 }).promise;
  const { items } = await (await file.getPage(1)).getTextContent();
  const texts = new Map(items.flatMap((item) => ('str' in item ? [[item.str, item]] : [])));
  const [weight, code, price] = ['115.625 GM NECKLACE-17', 'B00002', '8,54,321.50'].map((text) => texts.get(text)!);
  expect(price.transform[4]).toBeGreaterThan(code.transform[4] + code.width);
  // Low labels have no room for the name.
  const name = texts.get('Necklace');
  expect(name ? name.transform[5] - weight.transform[5] : 9).toBeGreaterThan(8);
});

test.each([
  ['at once', 0, [24, 3], [24, 3]],
  ['in a row of its own', 1, [22, 3], [22, 3]],
  ['after an empty label', 2, [24, 3], [24, 3]],
  ['after an empty label on the same sheet', 2, [20, 3], [23]],
])(
  'the next article goes on %s, and never over labels that are printed',
  async (_, NewProductMethod, copies, sheets) => {
    const labels = copies.map((count, index) => ({
      name: '',
      code: `A${index}`,
      caption: '',
      price: 0,
      copies: count,
    }));
    const layout = { NoOfRows: 8, NoOfColumns: 3, NewProductMethod };
    const file = await getDocument({ data: new Uint8Array(await printLabels(labels, layout)), verbosity: 0 }).promise;
    const printed = Array.from({ length: file.numPages }, async (__, index) => {
      const { items } = await (await file.getPage(index + 1)).getTextContent();
      return items.filter((item) => 'str' in item && /^A\d$/.test(item.str)).length;
    });
    expect(await Promise.all(printed)).toEqual(sheets);
    expect(labelPlaces(copies, layout).sheets).toBe(sheets.length);
  },
);

test.each(['10µF', 'A½', 'விளக்கு', ''])('no label bears bars that scanners read otherwise than %j', async (code) => {
  const label = { name: 'Lamp', code, caption: '', price: 0, copies: 1 };
  await expect(printLabels([label], { NoOfRows: 8, NoOfColumns: 3 })).rejects.toThrow('Use plain letters and digits.');
});

test.each([
  [3, 'upright'],
  [8, 'lying'],
  [16, 'lying'],
])('%i columns of a report stand beside each other on a sheet that is %s', async (count, way) => {
  const columns = Array.from({ length: count }, (_, index) => ({
    title: `C${index}`,
    width: index ? 74 : undefined,
    text: () => `${index}00.00`,
  }));
  const paper = new Paper('Ledger', [columns]);
  expect(paper.width > 600).toBe(way === 'lying');
  const written = vi.spyOn(paper.file, 'text');
  paper.page();
  paper.table(columns, [{ rows: [1] }]);
  const figures = written.mock.calls.filter(([text]) => text.endsWith('00.00'));
  const places = figures.map(([, x]) => Number(x));
  expect(places).toHaveLength(count);
  places.slice(1).forEach((x, index) => expect(x - places[index]).toBeGreaterThan(30));
});

test('every kind of voucher prints, a sheet for each copy', async () => {
  const { data, book, call, signIn, stop } = await startTestServer();
  const body = { ...(await signIn('administrator')), Company: { CompanyID: 1, LocationID: 1 }, VTPID: 1 };
  for (const { VouID } of book.database
    .prepare('SELECT max(VouID) AS VouID FROM vouchers GROUP BY VoucherType')
    .all()) {
    const name = await call('PrintReport', { ...body, VouID, ListOfCopies: ['Original', 'Duplicate'] });
    const file = readFileSync(join(data, 'files', name), 'latin1');
    expect([file.slice(0, 5), file.match(/\/Type \/Page\b/g)?.length]).toEqual(['%PDF-', 2]);
  }
  await stop();
});

test('figures are never broken, and sums never stand on a page without a row, however long the table is', async () => {
  const columns = [
    { title: 'Goods', text: () => 'Lamp' },
    { title: 'Amount', width: 40, right: true, text: () => '98,76,54,321.05' },
  ];
  const sums = ['Total', '12,34,56,78,901.00'];
  for (let count = 44; count < 54; count++) {
    const paper = new Paper('Lamps');
    paper.page();
    paper.table(columns, [{ heading: 'Shop', rows: Array(count).fill(0), sums }]);
    const file = await getDocument({ data: new Uint8Array(await paper.bytes()), verbosity: 0 }).promise;
    const { items } = await (await file.getPage(file.numPages)).getTextContent();
    const texts = items.flatMap((item) => ('str' in item && item.str.trim() ? item.str : []));
    expect(texts.slice(-4)).toEqual(['Lamp', '98,76,54,321.05', ...sums]);
  }
});
