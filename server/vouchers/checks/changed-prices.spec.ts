import { afterAll, expect, test } from 'vitest';
import { SalesPrices } from '../../../src/app/core/constants/vocabulary.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, store, type, stop } = await startClerk();
afterAll(stop);

const sellAt = (prices: string) => {
  const setting = store.get('Setting', 1)!;
  store.put('Setting', { ...setting, Company: { ...setting.Company, SalesPrices: prices } });
};
const { WithTax, PlusTax } = SalesPrices;

test.each([
  ['Counter Sale', 'administrator', WithTax, PlusTax],
  ['Counter Sale', 'clerk', WithTax, PlusTax],
  ['Counter Sale', 'clerk', PlusTax, WithTax],
  ['GST Invoice', 'clerk', WithTax, PlusTax],
])('%s of %s: a screen that was opened %s follows when prices are %s', async (series, who, before, after) => {
  sellAt(before);
  const typed = await type(series, 103, { goods: [[1, 10]], who, bill: { BillType: 'CREDIT' } });
  typed.VVDTO.BMDDTO.Taxation = Number(before === WithTax);
  const reckon = async (): Promise<Data> => {
    const asked = { VVDTO: typed.VVDTO, BDListJSON: JSON.stringify(typed.BDList) };
    const { BDCombo } = await ask('ReCalculateAllDetails', asked, who);
    const Amount = Math.round(BDCombo.reduce((sum: number, row: Data) => sum + row.NetAmount, 0));
    return { ...typed, VVDTO: { ...typed.VVDTO, TDTO: { ...typed.VVDTO.TDTO, Amount } }, BDList: BDCombo };
  };
  const old = await reckon();
  sellAt(after);
  const { Message, Taxation } = await ask('SaveVoucher', old, who);
  expect([Message, Taxation]).toEqual([
    expect.stringMatching(/ now\. This bill was calculated anew/),
    Number(after === WithTax),
  ]);

  typed.VVDTO.BMDDTO.Taxation = Taxation;
  typed.VVDTO.VSets.TaxIncludedInProductRates = Taxation > 0;
  const bill = await reckon();
  expect(bill.VVDTO.TDTO.Amount > old.VVDTO.TDTO.Amount).toBe(after === PlusTax);
  expect((await ask('SaveVoucher', bill, who)).Message).toBe('');
});
