import { Scans } from './scans.ts';

const listen = (heard: string[], codes: string[]) =>
  new Scans(
    (events) => heard.push(...events.map(({ key }) => key)),
    (code) => codes.push(code),
  );

const press = (scans: Scans, key: string, timeStamp = Date.now()) =>
  scans.takes({ key, timeStamp, isTrusted: true, preventDefault: () => 0, stopImmediatePropagation: () => 0 } as never);

/** Types keys with these pauses between them, and answers what became of them. */
function type(keys: string[], pause: number, taking = true) {
  vi.useFakeTimers();
  const heard: string[] = [];
  const codes: string[] = [];
  const scans = listen(heard, codes);
  if (taking) scans.takers.push(() => 0);
  for (const key of keys) {
    if (!press(scans, key)) heard.push(key);
    vi.advanceTimersByTime(pause);
  }
  vi.runAllTimers();
  vi.useRealTimers();
  return { codes, heard: heard.join(' ') };
}

test.each([
  ['a scanner', [...'8901001', 'Enter', ...'8901014', 'Enter'], 5, ['8901001', '8901014'], ''],
  ['a scanner that goes on with Tab', [...'8901001', 'Tab'], 5, ['8901001'], ''],
  ['a scanner that reads short labels', [...'104', 'Enter', ...'7  ', 'Enter'], 5, ['104', '7'], ''],
  ['a balance', [...'3.8', 'Tab', ...'12.05', 'Enter'], 5, [], '3 . 8 Tab 1 2 . 0 5 Enter'],
  ['a box that is ticked', [' '], 5, [], ' '],
  ['somebody who types fast', ['1', '2', '0', '0', 'Enter'], 60, [], '1 2 0 0 Enter'],
  ['a hand that knows a rate by heart', ['1', '0', '4', 'Enter'], 35, [], '1 0 4 Enter'],
  ['two keys at once', ['1', '2', 'Enter'], 5, [], '1 2 Enter'],
  ['a word that is taken back', [...'rice', 'Backspace'], 5, [], 'r i c e Backspace'],
])('%s', (_, keys, pause, codes, heard) => {
  expect(type(keys, pause)).toEqual({ codes, heard });
});

test('a page that was at work hears a code late, and whole', () => {
  vi.useFakeTimers();
  const heard: string[] = [];
  const codes: string[] = [];
  const scans = listen(heard, codes);
  scans.takers.push(() => 0);
  const start = Date.now();
  for (const [index, key] of [...'8901'].entries()) press(scans, key, start + 5 * index);
  // The clock goes on while nothing else does, and the timer comes before the keys that wait.
  vi.setSystemTime(Date.now() + 100);
  vi.advanceTimersByTime(30);
  for (const [index, key] of [...'001', 'Enter'].entries()) press(scans, key, start + 20 + 5 * index);
  vi.runAllTimers();
  vi.useRealTimers();
  expect({ codes, heard }).toEqual({ codes: ['8901001'], heard: [] });
});

test.each([
  ['a page that was at work hears its keys at once', 90, 90],
  ['its fingers know the end by heart', 90, 20],
])('a hand is no scanner, although %s', (_, first, last) => {
  const heard: string[] = [];
  const codes: string[] = [];
  const scans = listen(heard, codes);
  scans.takers.push(() => 0);
  let time = 0;
  for (const [index, key] of [...'EL-0912', 'Enter'].entries())
    if (!press(scans, key, (time += index < 3 ? first : last))) heard.push(key);
  expect({ codes, heard: heard.join('') }).toEqual({ codes: [], heard: 'EL-0912Enter' });
});

test('what is left of a code whose beginning was given back is none by itself', () => {
  const heard: string[] = [];
  const codes: string[] = [];
  const scans = listen(heard, codes);
  scans.takers.push(() => 0);
  for (const [index, key] of [...'EL-0912', 'Enter'].entries()) {
    if (!press(scans, key, 5 * index)) heard.push(key);
    if (key === 'L') scans.end();
  }
  expect({ codes, heard: heard.join('') }).toEqual({ codes: [], heard: 'EL-0912Enter' });
});

test('where nobody takes codes, keys wait for nothing', () => {
  expect(type([...'8901001', 'Enter'], 5, false).heard).toBe('8 9 0 1 0 0 1 Enter');
});
