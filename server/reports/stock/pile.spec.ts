import { expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { freshNumbers, startDice } from '../../testing/chance.ts';
import { worthOfLastBought } from '../../vouchers/stock/worth.ts';
import { Pile } from './pile.ts';

test.each([5, ...freshNumbers])('a pile names the worth that the books do, whatever went back of it (%d)', (number) => {
  const roll = startDice(number);
  for (let round = 0; round < 40; round++) {
    const pile = new Pile();
    const bought: Data[] = [];
    for (let id = 1; id < 25; id++) {
      // What goes back names a purchase, or stands by itself. What comes may be a part of one that lies elsewhere.
      const [isBack, named] = [id > 1 && !roll(3), 1 + roll(id)];
      const Owned = isBack ? -1 - roll(30) : 1 + roll(50);
      const lot = (isBack || !roll(4)) && bought[named - 1]?.Owned > 0 ? bought[named - 1].LotRow : id;
      const place = { LotDate: '2026-05-01', LotVouID: lot, LotRow: lot };
      const row = { ...place, Owned, Cost: Owned * (1 + roll(90)) };
      // A year end says that each piece of a lot is worth more or less.
      const said = { ...place, Owned: 0, Cost: roll(40) - 20 };
      for (const own of roll(6) ? [row] : [row, said]) {
        pile.buy(own);
        bought.push(own);
      }
      const newest = bought.toSorted((one, other) => other.LotRow - one.LotRow || one.Owned - other.Owned);
      for (const left of [1, 7, 60, 400])
        expect(pile.worth(left)).toBeCloseTo(
          worthOfLastBought(
            left,
            newest.map((own) => [own.Owned, own.Cost, own.LotRow] as const),
          ),
          1,
        );
    }
  }
});
