import { IncrementalSearch } from './incremental-search.ts';

it('has one request under way and ends with the newest text', async () => {
  const asked: string[] = [];
  const answers: (() => void)[] = [];
  const search = new IncrementalSearch((text) => {
    asked.push(text);
    return new Promise((resolve) => answers.push(() => resolve([{ text }])));
  });
  void search.search('a');
  const done = search.search('ab');
  answers.shift()!();
  await Promise.resolve().then(() => undefined);
  answers.shift()?.();
  await done;
  expect(asked).toEqual(['a', 'ab']);
  expect(search.hits()).toEqual([{ text: 'ab' }]);
});

it('searches again after a request was lost', async () => {
  const asked: string[] = [];
  const search = new IncrementalSearch(async (text) => {
    asked.push(text);
    return asked.length === 1 ? undefined : [{ text }];
  });
  await search.search('a');
  await search.search('a');
  await search.search('ab');
  await search.search('');
  expect(asked).toEqual(['a', 'a', 'ab']);
  expect(search.hits()).toEqual([{ text: 'ab' }]);
});
