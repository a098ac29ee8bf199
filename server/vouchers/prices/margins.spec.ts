import { afterAll, expect, onTestFinished, test } from 'vitest';
import { SalesPrices } from '../../../src/app/core/constants/vocabulary.ts';
import { BVDTO } from '../../../src/app/core/records/voucher-dialogs.ts';
import { taxIncluded } from '../../../src/app/core/gst-taxes.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { ratesAt } from '../../masters/goods/products.ts';
import { freshNumbers, startDice } from '../../testing/chance.ts';
import { startClerk } from '../../testing/clerk.ts';

// Whoever sells by margin types what he has paid, and what he adds to that. What the goods are sold for from then on follows.

const { ask, goOn, one, open, save, stop, store, type } = await startClerk();
afterAll(stop);

const vendor = 201;
const setting = store.get('Setting', 1)!;
store.put('Setting', {
  ...setting,
  Company: { ...setting.Company, DefaultMargin: 20 },
  PMSetup: { ...setting.PMSetup, EnableMarginBasedSalesRate: true },
});

const { ProductID: _, Units: __, Rates: ___, ...known } = store.get('Product', 1)!;
let count = 0;

/** Goods that are sold at 150, on which the business usually earns half of what they cost. */
function goods(more: Data = {}, ofBox: Data = {}): number {
  const ProductName = `Goods ${++count}`;
  const Details = [{ LocationID: 1, DefaultMarkup: 50 }];
  const rates = { SalesRate: 150, PurchaseRate: 100, CostRate: 0, MRP: 0 };
  const named = { ProductName, AliasName: ProductName, Barcode: '', UnitID: piece, Details };
  const own = { ...rates, ...more };
  const Units = [
    { ProductUnitID: 1, UnitID: piece, Unit: 1, Conversion: 1, ...own },
    { ProductUnitID: 2, UnitID: box, ParentUnitID: piece, Unit: 12, Conversion: 12, ...ofBox },
  ];
  return store.put('Product', { ...known, ...named, ...own, Units }).ProductID;
}

const [piece, box] = ['PCS', 'BOX'].map((name): number => store.find('UnitName', name)!.ComboID);

/** What one of a unit costs on a new bill. */
async function soldAt(ProductID: number, UnitID = piece): Promise<number> {
  const { VVDTO, BDList } = await type('GST Invoice', 104, { goods: [[ProductID, 1]] });
  return (await cell({ VVDTO, BDList }, 'UnitID', UnitID)).BDList[0].Rate;
}

/** What the master of a product says here. */
const ratesOf = (ProductID: number): Data => ratesAt(store.get('Product', ProductID)!, 1);

/** Types into a cell of a purchase, and saves that. */
async function cell({ VVDTO, BDList, ...lists }: Data, column: string, value: unknown, at = 0): Promise<Data> {
  const row = { ...BDList[at], [column === 'Markup' ? 'MarkUp' : column]: value };
  const { BDDTO } = await ask('CalculateAllValues', {
    BDJSON: [row],
    VVDTO,
    StartsFromSpecificColum: VVDTO[`Col${column}`],
  });
  return { ...lists, VVDTO, BDList: BDList.with(at, { ...row, ...BDDTO }) };
}

async function keep(voucher: Data): Promise<number> {
  const { TDTO } = voucher.VVDTO;
  TDTO.Amount = Math.round(voucher.BDList.reduce((total: number, row: Data) => total + row.NetAmount, 0));
  const { Message, Transaction } = await ask('SaveVoucher', voucher);
  expect(Message).toBe('');
  return Transaction.VouID;
}

async function withCashDiscount({ VVDTO, BDList }: Data, CDRate: number): Promise<Data> {
  const state = { ...VVDTO, BMDTO: { ...VVDTO.BMDTO, CDRate } };
  const reply = await ask('CheckCD', { VVDTO: state, BDListJSON: BDList });
  return { VVDTO: reply.VVDTO, BDList: reply.BDCombo };
}

test('goods that were ordered are sold by what their bill says', async () => {
  const ProductID = goods();
  const order = await save('Purchase Order', vendor, { goods: [[ProductID, 2, { Rate: 200 }]] });
  const { VVDTO, VMDTO, BDList, number } = await goOn(order, 'Purchase');
  const TDTO = { ...VMDTO.T, VouID: 0, VouNo: number, VoucherTypeID: VVDTO.VT.VoucherTypeID };
  await keep({ VVDTO: { ...VVDTO, TDTO }, BDList });
  expect(await soldAt(ProductID)).toBe(300);
});

test('a discount on the whole bill makes all of its goods cheaper, also when it is corrected', async () => {
  const own = [goods(), goods()];
  const typed = await type('Purchase', vendor, { goods: own.map((id) => [id, 2, { Rate: 100 }]) });
  const discounted = await cell(await withCashDiscount(typed, 10), 'Qty', 3, 1);
  expect(discounted.BDList).toMatchObject([{ CostRate: 90 }, { CostRate: 90 }]);
  const VouID = await keep(discounted);
  expect(await Promise.all(own.map(soldAt))).toEqual([135, 135]);

  await keep(await withCashDiscount(await open(VouID), 20));
  expect(await Promise.all(own.map(soldAt))).toEqual([120, 120]);
});

test('a mark-up that somebody typed stays, whatever he types after it', async () => {
  const ProductID = goods();
  const typed = await type('Purchase', vendor, { goods: [[ProductID, 1]] });
  const dearer = await cell(await cell(typed, 'Markup', 40), 'Rate', 110);
  expect(dearer.BDList).toMatchObject([{ MarkUp: 40, SalesRate: 154 }]);
});

test('a cost that somebody typed counts until he types another rate', async () => {
  const typed = await type('Purchase', vendor, { goods: [[goods(), 1, { Rate: 100 }]] });
  const { VVDTO, BDList } = await cell(typed, 'CostRate', 80);
  expect(BDList).toMatchObject([{ CostRate: 80, SalesRate: 120 }]);
  // The screen empties the cost beside a new rate.
  const dearer = await cell({ VVDTO, BDList: [{ ...BDList[0], CostRate: 0 }] }, 'Rate', 110);
  expect((await withCashDiscount(dearer, 10)).BDList).toMatchObject([{ CostRate: 99, SalesRate: 148.5 }]);
});

test.each([
  ['has its own price', { SalesRate: 1600 }, 'SalesRate', 2000, [2000, 150]],
  ['has its own price, as much as its pieces', { SalesRate: 1800 }, 'SalesRate', 2000, [2000, 150]],
  ['costs what its pieces do', {}, 'SalesRate', 2400, [2400, 200]],
])('a box that %s is sold at what was typed for it', async (_, ofBox, column, value, expected) => {
  const ProductID = goods({ Details: [] }, ofBox);
  const typed = await cell(await type('Purchase', vendor, { goods: [[ProductID, 1]] }), 'UnitID', box);
  await keep(await cell(await cell(typed, 'Rate', 1200), column, value));
  expect([await soldAt(ProductID, box), await soldAt(ProductID)]).toEqual(expected);
});

test('a box that costs more is sold for more, and so are its pieces', async () => {
  const ProductID = goods({}, { SalesRate: 1600 });
  const typed = await cell(await type('Purchase', vendor, { goods: [[ProductID, 1]] }), 'UnitID', box);
  await keep(await cell(typed, 'Rate', 2400));
  expect([await soldAt(ProductID, box), await soldAt(ProductID)]).toEqual([3600, 337.5]);
  // A slip of the finger that is corrected leaves nothing behind, as little as goods that cost less again.
  await keep(
    await cell(await cell(await type('Purchase', vendor, { goods: [[ProductID, 1]] }), 'UnitID', box), 'Rate', 1200),
  );
  expect([await soldAt(ProductID, box), await soldAt(ProductID)]).toEqual([1800, 168.75]);
});

test('what was typed for a piece is no price of the box that is chosen then', async () => {
  const ProductID = goods({ MRP: 180 });
  const typed = await type('Purchase', vendor, { goods: [[ProductID, 1, { Rate: 100 }]] });
  const priced = await cell(await cell(typed, 'MRP', 200), 'SalesRate', 170);
  await keep(await cell(await cell(priced, 'UnitID', box), 'Rate', 1200));
  expect(ratesOf(ProductID)).toMatchObject({ MRP: 180, SalesRate: 150 });
});

/** Buys goods of a batch, with what somebody says of that. */
async function buyBatch(ProductID: number, said: Data = {}, series = 'Purchase'): Promise<Data> {
  const { VVDTO, BDList } = await type(series, vendor, { goods: [[ProductID, 0]] });
  const [row] = BDList;
  const BatchName = `B${ProductID}`;
  const batch = { BillingID: row.BillingID, ProductID, BatchName, Qty: 2, PurchaseRate: 100, CostRate: 100, ...said };
  const asked = { VVDTO, BDJSON: [row], BatchInwardJSON: [batch] };
  const { BDDTO, BatchCombo } = await ask('BatchAfterUpdateBehaviourWise', asked);
  return { VVDTO, BDList: [{ ...row, ...BDDTO }], BatchInwardJSON: BatchCombo };
}

test('where all batches are sold at the rate of their product, a purchase says that one', async () => {
  const before = store.get('Setting', 1)!;
  onTestFinished(() => void store.put('Setting', before));
  store.put('Setting', { ...before, Company: { ...before.Company, ApplyRatesFromProductMaster: false } });
  const [row, dialog] = [1, 2].map(() => goods({ ProductType: 'MANUAL TRACKING' }));
  await keep(await cell(await buyBatch(row), 'SalesRate', 170));
  await keep(await buyBatch(dialog, { SalesRate: 160 }));
  expect([await soldAt(row), await soldAt(dialog)]).toEqual([170, 160]);
});

test('the bill of a receipt note says for how much its batches are sold', async () => {
  const ProductID = goods({ ProductType: 'MANUAL TRACKING' });
  const note = await keep(await buyBatch(ProductID, { SalesRate: 140 }, 'Receipt Note'));
  const { VVDTO, VMDTO, BDList, number } = await goOn(note, 'Purchase');
  const TDTO = { ...VMDTO.T, VouID: 0, VouNo: number, VoucherTypeID: VVDTO.VT.VoucherTypeID };
  const batch = () => store.find('Batch', `B${ProductID}`)!.SalesRate;
  const bill = await keep({ VVDTO: { ...VVDTO, TDTO }, BDList });
  expect([batch(), ratesOf(ProductID).SalesRate]).toEqual([140, 150]);
  await keep(await cell(await open(bill), 'SalesRate', 190));
  expect([batch(), ratesOf(ProductID).SalesRate]).toEqual([190, 150]);
});

/** What lies there when the books begin is dated so. */
const dateOf = (series: string): Data | undefined =>
  series === 'Opening Stock' ? { VouDate: `${store.get('Company', 1)!.FirstYear}-04-01T06:00:00.000Z` } : undefined;

/** Types into the dialog of the batches of a new row, cell by cell, and answers what it shows then. */
async function dialog(ProductID: number, series: string, typed: Data, details?: Data): Promise<Data> {
  const { VVDTO, BDList } = await type(series, vendor, { goods: [[ProductID, 0]], header: dateOf(series), details });
  const asked = { VVDTO, BVDTO: BVDTO(), BatchInwardJSON: [], BDJSON: BDList };
  const { BVDTO: codes } = await ask('LoadInitialBatchValues', asked);
  let batch: Data = { BillingID: BDList[0].BillingID, ProductID, BatchName: `B${ProductID}` };
  for (const [column, value] of Object.entries(typed)) {
    const field = { Rate: 'PurchaseRate', AddCost1: 'AdditionalCost1' }[column] ?? column;
    const CurrentCol = codes[`Col${column}`];
    const cell = { VVDTO, BVDTO: { ...codes, CurrentCol }, BatchInwardJSON: [{ ...batch, [field]: value }] };
    batch = (await ask('BatchCellValueChanged', cell)).BatchDTO;
  }
  return { VVDTO, BDList, batch };
}

test.each([
  ['sales prices', { SalesPrices: SalesPrices.WithTax }, {}, 100, 0],
  ['all prices', {}, { EnableTaxInclusiveOption: true }, 118, taxIncluded],
])('where %s hold the tax, nobody earns by that', async (_, company, masters, Rate, Taxation) => {
  const before = store.get('Setting', 1)!;
  onTestFinished(() => void store.put('Setting', before));
  const { Company, PMSetup } = before;
  store.put('Setting', { ...before, Company: { ...Company, ...company }, PMSetup: { ...PMSetup, ...masters } });
  const Details = [{ LocationID: 1, DefaultMarkup: 10 }];
  const typed = await type('Purchase', vendor, { goods: [[goods({ Details }), 1, { Rate }]], details: { Taxation } });
  expect(typed.BDList).toMatchObject([{ CostRate: 100, MarkUp: 10, SalesRate: 129.8 }]);
  expect((await cell(typed, 'SalesRate', 177)).BDList).toMatchObject([{ MarkUp: 50 }]);
  const inBatches = goods({ Details, ProductType: 'MANUAL TRACKING' });
  const { batch } = await dialog(inBatches, 'Purchase', { Qty: 1, Rate }, { Taxation });
  expect(batch).toMatchObject({ CostRate: 100, MarkUp: 10, SalesRate: 129.8 });
});

test.each([
  ['Opening Stock', { Qty: 2, Rate: 100, CostRate: 120 }],
  ['Opening Stock', { Qty: 2, Rate: 100, AddCost1: 20 }],
  ['Stock Inward', { Qty: 2, Rate: 100, AddCost1: 20 }],
  ['Stock Journal', { Qty: 2, Rate: 100, CostRate: 120 }],
  ['Stock Journal', { Qty: 2, Rate: 100, AddCost1: 20 }],
])('goods that nobody bills are worth what their batch has cost: %s with %j', async (series, typed) => {
  const ProductID = goods({ ProductType: 'MANUAL TRACKING' });
  const { VVDTO, BDList, batch } = await dialog(ProductID, series, typed);
  expect(batch).toMatchObject({ PurchaseRate: 100, CostRate: 120 });
  const asked = { VVDTO, BDJSON: [{ ...BDList[0], InwardOutward: 'Inward' }], BatchInwardJSON: [batch] };
  const { BDDTO, BatchCombo } = await ask('BatchAfterUpdateBehaviourWise', asked);
  expect(BDDTO).toMatchObject({ Rate: 120, Amount: 240 });
  await keep({ VVDTO, BDList: [BDDTO], BatchInwardJSON: BatchCombo });
  expect(one(`SELECT sum(Cost) FROM movements WHERE ProductID = ${ProductID}`)).toBe(240);
  expect(store.find('Batch', `B${ProductID}`)).toMatchObject({ PurchaseRate: 100, CostRate: 120 });
});

test.each(['Opening Stock', 'Stock Inward', 'Stock Journal'])(
  'where purchase rates hold the tax, %s is worth them without it',
  async (series) => {
    const before = store.get('Setting', 1)!;
    onTestFinished(() => void store.put('Setting', before));
    store.put('Setting', { ...before, PMSetup: { ...before.PMSetup, EnableTaxInclusiveOption: true } });
    const ProductID = goods({ PurchaseRate: 118 });
    const details = { Taxation: series === 'Stock Inward' ? taxIncluded : 0 };
    await save(series, vendor, {
      goods: [[ProductID, 2, { InwardOutward: 'Inward' }]],
      header: dateOf(series),
      details,
    });
    expect(one(`SELECT sum(Cost) FROM movements WHERE ProductID = ${ProductID}`)).toBe(200);
  },
);

test.each([7, ...freshNumbers])(
  'in whatever order a purchase is typed, its goods are sold by their cost (%d)',
  async (number) => {
    const dice = startDice(number);
    const own = [goods(), goods()];
    let typed = await type('Purchase', vendor, { goods: own.map((id) => [id, 1, { Rate: 100 }]) });
    const said: Data[] = own.map(() => ({ Qty: 1, Rate: 100, DiscountRate: 0, Markup: 50, SalesRate: 0 }));
    let cash = 0;
    for (let step = 0; step < 8; step++) {
      const at = dice(2);
      const column = ['Qty', 'Rate', 'DiscountRate', 'Markup', 'SalesRate', ''][dice(6)];
      if (!column) typed = await withCashDiscount(typed, (cash = dice(5) * 5));
      else {
        const value = 1 + dice(column === 'Rate' || column === 'SalesRate' ? 300 : 60);
        typed = await cell(typed, column, value, at);
        Object.assign(said[at], { [column]: value }, column === 'Markup' && { SalesRate: 0 });
      }
    }
    await keep(typed);
    for (const [index, { Qty, Rate, DiscountRate, Markup, SalesRate }] of said.entries()) {
      const paid = roundTo(Qty * Rate * (1 - DiscountRate / 100), 2);
      const cost = roundTo((paid - roundTo((paid * cash) / 100, 2)) / Qty, 2);
      expect(await soldAt(own[index])).toBeCloseTo(SalesRate || cost * (1 + Markup / 100), 1);
    }
  },
);
