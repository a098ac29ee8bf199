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

test.each([
  ['a rate of 0 was typed', { Qty: 2, Rate: 0, IsRateTyped: true }, '', 0],
  ['a rate of 0 is typed now', { Qty: 2, Rate: 0 }, 'Rate', 0],
  ['all pieces are free', { Free: 2, Rate: 50 }, 'Free', 0],
  ['the quantity is still missing', { Rate: 50 }, '', 10],
  ['the rate is still missing', { Qty: 2 }, '', 10],
])('a discount in rupees on goods of which %s', (_, row, changed, discount) => {
  const terms: Terms = { interstate: false, inclusive: false, cashDiscount: 0, specialDiscount: 0, taxed: true };
  const typed = { DiscountBy: 'DiscountAmount', DiscountAmount: 10 };
  expect(price({ GSTRate: 18, ...typed, ...row }, terms, changed)).toMatchObject({ DiscountAmount: discount });
});
