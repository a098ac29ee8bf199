import { typeAgain } from './type-again.ts';

test('a letter or arrow that had to wait chooses in a list', () => {
  document.body.innerHTML = '<select><option>SALES</option><option>RETURN</option><option>SAMPLE</option></select>';
  const list = document.querySelector('select')!;
  const chosen: string[] = [];
  list.addEventListener('change', () => chosen.push(list.value));
  list.focus();
  for (const key of ['r', 's', 's', 'x', 'ArrowDown', 'ArrowUp', 'ArrowUp'])
    typeAgain(new KeyboardEvent('keydown', { key }));
  expect(chosen).toEqual(['RETURN', 'SAMPLE', 'SALES', 'RETURN', 'SALES']);
});
