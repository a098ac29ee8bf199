import { typeAgain } from './type-again.ts';

test.each([
  ['a letter leads to an entry, and once more to the next', ['s', 's', 's'], ['SAMPLE', 'SALES', 'SAMPLE']],
  ['arrows lead to the one beside', ['ArrowDown', 'ArrowUp', 'ArrowUp'], ['RETURN', 'SALES']],
  ['all letters of a word count', [...'samp'], ['SAMPLE']],
  ['a word begins anew after a rest', ['r', '', 's'], ['RETURN', 'SAMPLE']],
  ['what no entry begins with changes nothing', [...'rs'], ['RETURN']],
])('in a list, %s', (_, keys, chosen) => {
  document.body.innerHTML = '<select><option>SALES</option><option>RETURN</option><option>SAMPLE</option></select>';
  const list = document.querySelector('select')!;
  const heard: string[] = [];
  list.addEventListener('change', () => heard.push(list.value));
  list.focus();
  let time = 0;
  for (const key of keys) {
    const event = new KeyboardEvent('keydown', { key });
    // They are handed on all at once: what counts is when they were pressed.
    Object.defineProperty(event, 'timeStamp', { value: (time += key ? 80 : 2000) });
    if (key) typeAgain(event);
  }
  expect(heard).toEqual(chosen);
});

test('an editor reports at its end what was handed to it', () => {
  document.body.innerHTML = '<input>';
  const box = document.querySelector('input')!;
  const heard: string[] = [];
  box.addEventListener('change', () => heard.push(box.value));
  box.focus();
  for (const key of '12') typeAgain(new KeyboardEvent('keydown', { key }));
  box.blur();
  expect(heard).toEqual(['12']);
});
