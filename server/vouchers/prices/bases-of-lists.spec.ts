import { afterAll, beforeEach, expect, onTestFinished, test } from 'vitest';
import { taxIncluded } from '../../../src/app/core/gst-taxes.ts';
import { SalesPrices } from '../../../src/app/core/constants/vocabulary.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { withRatesAt } from '../../masters/goods/products.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, database, store, stop, type } = await startClerk();
afterAll(stop);
const [customer, vendor] = [103, 201];
const { ProductID: _, ...known } = store.get('Product', 1)!;
const named = (name: string) => ({ ProductName: name, AliasName: name, Barcode: '' });

/** Bought at 48 and sold at 72, which is 90 with the tax of 18 % at most. */
const rates = { PurchaseRate: 48, CostRate: 50, SalesRate: 72, MRP: 90 };
const lamp = store.put('Product', withRatesAt(store, { ...known, ...named('Lamp') }, 1, rates)).ProductID;
const dollar = store.put('Currency', { CurrencyName: 'US Dollar', CurrencySymbol: '$', DefaultRate: 80 }).CurrencyID;
for (const series of ['GST Invoice', 'Purchase']) {
  const { VoucherTypeID } = store.find('VoucherType', series)!;
  store.put('VoucherSettings', { VoucherTypeID, EnableMultipleCurrency: true });
}

beforeEach(() => database.exec("DELETE FROM price_rows; DELETE FROM records WHERE kind = 'PriceList'"));

/** Gives a party a list with one row. */
async function give(party: number, ProductID: number, row: Data, list: Data = {}): Promise<void> {
  const PricelistVoucherType = party === vendor ? 'Purchase' : 'Sale';
  const PLMasterDTO = { PricelistName: 'Agreed', AliasName: 'A', PricelistVoucherType, ...list };
  const sent = { PLMasterDTO, ListOfPLDetailsDTO: [{ ProductID, ...row }], ListOfDeletedIDs: [] };
  expect(await ask('SavePriceList', sent)).toBe('');
  const { PricelistID } = store.find('PriceList', 'Agreed')!;
  store.put('Account', { ...store.get('Account', party), PricelistID });
}

const less = (Rate1: number, ApplicableOn: string) => ({ Method: 'DISCOUNT %', ApplicableOn, Rate1 });
const price = (Rate1: number) => ({ Method: 'RATE', ApplicableOn: 'SALES RATE', Rate1 });

test.each([
  ['SALES RATE', 54, 45.76],
  ['PURCHASE RATE', 36, 36],
  ['COST RATE', 37.5, 37.5],
  ['MRP', 57.2, 57.2],
])('a supplier who gives a quarter off reckons from the %s', async (base, rate, whereSalesAreTaxed) => {
  await give(vendor, lamp, less(25, base));
  const cost = async () => (await type('Purchase', vendor, { goods: [[lamp, 1]] })).BDList[0].Rate;
  expect(await cost()).toBe(rate);
  const setting = store.get('Setting', 1)!;
  onTestFinished(() => void store.put('Setting', setting));
  store.put('Setting', { ...setting, Company: { ...setting.Company, SalesPrices: SalesPrices.WithTax } });
  expect(await cost()).toBe(whereSalesAreTaxed);
});

test('goods without a price of their own cost what is printed on them', async () => {
  const product = withRatesAt(store, { ...known, ...named('Salt') }, 1, { ...rates, SalesRate: 0 });
  const { ProductID } = store.put('Product', product);
  const price = async (Taxation: number) =>
    (await type('GST Invoice', customer, { details: { Taxation }, goods: [[ProductID, 1]] })).BDList[0].Rate;
  expect([await price(0), await price(taxIncluded)]).toEqual([76.27, 90]);
});

test.each([
  ['COST RATE', 55, 64.9],
  ['PURCHASE RATE', 52.8, 62.3],
])(
  'whoever sells for a tenth more than the %s earns that, also where prices hold the tax',
  async (base, rate, withTax) => {
    await give(customer, lamp, { Method: 'MARKUP %', ApplicableOn: base, Rate1: 10 });
    const price = async (Taxation: number) =>
      (await type('GST Invoice', customer, { details: { Taxation }, goods: [[lamp, 1]] })).BDList[0].Rate;
    expect([await price(0), await price(taxIncluded)]).toEqual([rate, withTax]);
  },
);

// The dollar is usually worth 80.
test.each<[what: string, row: Data, CurrencyID: number, header: Data, rate: number]>([
  ['percentages go by the rate of the bill', less(10, 'SALES RATE'), dollar, { ForexRate: 100 }, 0.65],
  ['a price is as it stands there', price(2), dollar, { ForexRate: 100 }, 2],
  ['a price in rupees goes by the rate of the bill', price(70), 0, { ForexRate: 100 }, 0.7],
  ['a bill in rupees knows no other rate', price(2), dollar, { CurrencyID: 0 }, 160],
])('in a list of another currency %s', async (_, row, CurrencyID, header, rate) => {
  await give(customer, lamp, row, { CurrencyID });
  const { BDList } = await type('GST Invoice', customer, {
    header: { CurrencyID: dollar, ...header },
    goods: [[lamp, 1]],
  });
  expect(BDList[0].Rate).toBe(rate);
});

test('what is added to the cost is added to that of each batch', async () => {
  const phone = { ...known, ...named('Phone'), ProductType: 'MANUAL TRACKING' };
  const own = { PurchaseRate: 0, CostRate: 9000, SalesRate: 13_900, MRP: 0 };
  const { ProductID } = store.put('Product', withRatesAt(store, phone, 1, own));
  const batches: Data[] = [];
  for (const [BatchName, Rate] of [
    ['Small', 10_800],
    ['Large', 15_000],
  ] as const) {
    const bought = await type('Purchase', vendor, { goods: [[ProductID, 1, { Rate, IsRateTyped: true }]] });
    const [{ BillingID, UnitID }] = bought.BDList;
    const batch = { BillingID, ProductID, UnitID, BatchName, QueryWarehouseID: 1, Qty: 1 };
    const BatchInwardJSON = [{ ...batch, PurchaseRate: Rate, CostRate: Rate }];
    expect((await ask('SaveVoucher', { ...bought, BatchInwardJSON })).Message).toBe('');
    batches.push({ ...batch, BatchID: store.find('Batch', BatchName)!.BatchID });
  }
  await give(customer, ProductID, { Method: 'MARKUP %', ApplicableOn: 'COST RATE', Rate1: 10 });
  const { VVDTO, BDList } = await type('GST Invoice', customer, { goods: [[ProductID, 0]] });
  const BatchInwardJSON = batches.map((batch) => ({ ...batch, BillingID: BDList[0].BillingID }));
  const { BDDTO, BDCombo } = await ask('BatchAfterUpdateBehaviourWise', { VVDTO, BDJSON: BDList, BatchInwardJSON });
  expect([BDDTO, ...BDCombo].map(({ Rate }) => Rate)).toEqual([11_880, 16_500]);
});
