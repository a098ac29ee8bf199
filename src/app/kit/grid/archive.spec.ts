import { unzipSync } from 'fflate';
import { expect, it } from 'vitest';
import { archive } from './archive.ts';

it('a packed file holds its parts in their order, and the sum by which others check it', async () => {
  const file = archive();
  const bytes = (text: string) => new TextEncoder().encode(text);
  // Nobody waits for the part before.
  const written = [
    file.write('figures', bytes('12345')),
    file.write('figures', bytes('6789')),
    file.write('towns', bytes('Theni')),
  ];
  const whole = new Uint8Array(await (await file.end()).arrayBuffer());
  await Promise.all(written);

  const texts = Object.entries(unzipSync(whole)).map(([name, part]) => [name, new TextDecoder().decode(part)]);
  expect(texts).toEqual([
    ['figures', '123456789'],
    ['towns', 'Theni'],
  ]);
  // The list at the end of the file, by which other programs go. The sum of these nine figures is known everywhere.
  const list = new DataView(whole.buffer, new TextDecoder('latin1').decode(whole).indexOf('PK\x01\x02'));
  expect([list.getUint32(16, true), list.getUint32(24, true)]).toEqual([0xcbf43926, 9]);
});
