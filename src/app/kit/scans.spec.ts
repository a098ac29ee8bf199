import { Scans } from './scans.ts';

const listen = (heard: string[], codes: string[]) =>
  new Scans(
    (events) => heard.push(...events.map(({ key }) => key)),
    (code) => codes.push(code),
  );

/** Types keys with these pauses between them, and answers what became of them. */
function type(keys: string[], pause: number, taking = true) {
  vi.useFakeTimers();
  const heard: string[] = [];
  const codes: string[] = [];
  const scans = listen(heard, codes);
  if (taking) scans.takers.push(() => 0);
  for (const key of keys) {
    const event = { key, isTrusted: true, preventDefault: () => 0, stopImmediatePropagation: () => 0 };
    if (!scans.takes(event as unknown as KeyboardEvent)) heard.push(key);
    vi.advanceTimersByTime(pause);
  }
  vi.runAllTimers();
  vi.useRealTimers();
  return { codes, heard: heard.join(' ') };
}

test.each([
  ['a scanner', [...'8901001', 'Enter', ...'8901014', 'Enter'], 5, ['8901001', '8901014'], ''],
  ['somebody who types fast', ['1', '2', '0', '0', 'Enter'], 60, [], '1 2 0 0 Enter'],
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
  const press = (key: string) =>
    scans.takes({ key, isTrusted: true, preventDefault: () => 0, stopImmediatePropagation: () => 0 } as never);
  for (const key of '8901') press(key);
  // The clock goes on while nothing else does, and the timer comes before the keys that wait.
  vi.setSystemTime(Date.now() + 100);
  vi.advanceTimersByTime(30);
  for (const key of [...'001', 'Enter']) press(key);
  vi.runAllTimers();
  vi.useRealTimers();
  expect({ codes, heard }).toEqual({ codes: ['8901001'], heard: [] });
});

test('where nobody takes codes, keys wait for nothing', () => {
  expect(type([...'8901001', 'Enter'], 5, false).heard).toBe('8 9 0 1 0 0 1 Enter');
});
