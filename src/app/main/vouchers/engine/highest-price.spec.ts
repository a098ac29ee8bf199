import { expect, test } from 'vitest';
import { voucherKinds } from '../../../core/constants/voucher-kinds.ts';
import { aboveHighestPrice } from './highest-price.ts';
import type { VoucherFormEngine } from './voucher-form-engine.ts';

const row = { ProductName: 'Syrup', Qty: 2, MRP: 100, NetAmount: 200, Tax1Rate: 2.5, Tax2Rate: 2.5 };
const told = 'Above its MRP of 100.00: Syrup at 105.00 with tax.';

test.each([
  ['the tax is in the rate', row, {}, undefined],
  ['the tax is added', { ...row, NetAmount: 210 }, {}, told],
  ['the tax is added to what was ordered', { ...row, NetAmount: 210 }, { kind: voucherKinds['Sale Order'] }, told],
  ['freight bears tax with the goods', { ...row, NetAmount: 205, ExpenseAmount: 100 }, {}, undefined],
  ['goods have no highest price', { ...row, MRP: 0, NetAmount: 210 }, {}, undefined],
  ['goods come back', { ...row, Qty: -2, NetAmount: -210 }, {}, undefined],
  ['goods are bought', { ...row, NetAmount: 210 }, { kind: voucherKinds.Purchase }, undefined],
  ['a saved bill is shown', { ...row, NetAmount: 210 }, { isOnlyShown: () => true }, undefined],
])('%s', (_, sold, more, expected) => {
  const form = {
    kind: voucherKinds.Sale,
    isOnlyShown: () => false,
    totals: { worth: 1 },
    rows: { filled: () => [sold] },
    ...more,
  };
  expect(aboveHighestPrice(form as unknown as VoucherFormEngine)).toBe(expected);
});
