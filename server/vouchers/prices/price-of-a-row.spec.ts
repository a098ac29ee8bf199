import { expect, test } from 'vitest';
import { price, type Terms } from './price-of-a-row.ts';

test('what is sold at a rate that holds the tax costs that rate, not a coin more', () => {
  const terms: Terms = { interstate: false, inclusive: true, cashDiscount: 0, specialDiscount: 0, taxed: true };
  for (const GSTRate of [5, 12, 18, 28, 40])
    for (const interstate of [false, true])
      for (let coins = 1; coins < 20000; coins += 37) {
        const Rate = coins / 100;
        const row = price({ ProductID: 1, Qty: 1, Rate, GSTRate }, { ...terms, interstate });
        expect(row.NetAmount, `${GSTRate} % of ${Rate}`).toBe(Rate);
        const tax = Number(row.Tax1Amount) + Number(row.Tax2Amount) + Number(row.IGSTAmount);
        expect(Math.abs(tax - (Number(row.TaxableAmount) * GSTRate) / 100)).toBeLessThan(0.02);
      }
});
