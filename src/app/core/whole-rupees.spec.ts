import { inWholeRupees } from './whole-rupees.ts';

test('both halves of GST stay alike when a bill comes to whole rupees', () => {
  const row = { TaxableAmount: 85.71, Tax1Amount: 7.71, Tax2Amount: 7.71, Tax3Amount: 10.29, NetAmount: 111.42 };
  const plain = { ...row, Tax3Amount: 0, NetAmount: 101.13 };
  const whole = { TaxableAmount: 86, Tax1Amount: 7.85, Tax2Amount: 7.85, Tax3Amount: 10.3, NetAmount: 112 };
  expect(inWholeRupees([row])).toMatchObject([whole]);
  expect(inWholeRupees([plain])).toMatchObject([{ Tax1Amount: 7.5, Tax2Amount: 7.5, Tax3Amount: 0, NetAmount: 101 }]);
});
