import { IncrementalSearch } from './incremental-search.ts';

it('has one request under way and ends with the newest text', async () => {
  const asked: string[] = [];
  const answers: (() => void)[] = [];
  const search = new IncrementalSearch((text) => {
    asked.push(text);
    return new Promise((resolve) => answers.push(() => resolve([{ text }])));
  });
  // Letters that waited for the dialog come all at once: only what they spell is asked for.
  void search.search('b');
  void search.search('a');
  await Promise.resolve();
  const done = search.search('ab');
  answers.shift()!();
  await Promise.resolve().then(() => undefined);
  answers.shift()?.();
  await done;
  expect(asked).toEqual(['a', 'ab']);
  expect(search.hits()).toEqual([{ text: 'ab' }]);
});

it('tries a lost search again, and shows no hits of another text meanwhile', async () => {
  const asked: string[] = [];
  const search = new IncrementalSearch(async (text, refused) => {
    asked.push(text);
    if (text === 'a' || asked.length === 3) return [{ text }];
    refused('Lost');
    return undefined;
  }, 0);
  await search.search('a');
  await search.search('ab');
  expect(asked).toEqual(['a', 'ab', 'ab']);
  expect([search.hits(), search.complaint()]).toEqual([[{ text: 'ab' }], '']);
  await search.search('abc');
  expect([search.hits(), search.complaint()]).toEqual([[], 'Lost']);
  const before = asked.length;
  await search.search('abc');
  await search.search('');
  expect(asked.slice(before)).toEqual(Array(4).fill('abc'));
});

it('asks for the first hits while somebody types, and for the others when they are needed', async () => {
  const all = Array.from({ length: 100 }, (_, place) => ({ place }));
  let isLost = true;
  const search = new IncrementalSearch(async (_, _refused, first) =>
    first || !isLost ? all.slice(0, first) : undefined,
  );
  await search.search('a');
  expect([search.hits().length, search.isPart()]).toEqual([60, true]);
  const marked = search.hits()[59];
  await search.rest();
  expect([search.hits().length, search.isPart()]).toEqual([60, true]);
  isLost = false;
  await search.rest();
  expect([search.hits().length, search.isPart()]).toEqual([100, false]);
  expect(search.hits()[59]).toBe(marked);
});
