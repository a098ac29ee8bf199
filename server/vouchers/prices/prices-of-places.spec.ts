/*
 * Checks that one batch of goods can have a price of its own at each place. The helpers buy, send
 * and price batches through the server, and asked reads the price back from a counter sale and
 * from the batch record. One clerk moves between places with goTo, and what he does counts for the
 * place where he stands. send, say and asked bring him back to the shop, while buy and save leave
 * him where he is, so a test has to go to the branch again after asking.
 */
import { afterAll, expect, test } from 'vitest';
import { idOf, type Screen } from '../../../src/app/core/constants/screens.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { withRatesAt } from '../../masters/goods/products.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, goTo, open, store, stop, type } = await startClerk();
afterAll(stop);
const [shop, branch] = [1, 2];
const [vendor, customer] = [201, 104];

/** Goods in batches, which come at their own prices. */
let count = 0;
/**
 * Makes a new article with the given rates at the shop. The count keeps names and aliases apart,
 * and the MRP is 0 unless a test gives one.
 */
function goods(rates: Data = {}): number {
  const { ProductID: _, ...known } = withRatesAt(store, store.get('Product', 1)!, shop, { MRP: 0, ...rates });
  const own = { ProductName: `Polish ${++count}`, AliasName: `POL${count}`, Barcode: '' };
  return store.put('Product', { ...known, ...own, ProductType: 'MANUAL TRACKING' }).ProductID;
}
/**
 * The helpers find a batch by its name alone, so the usual name has to differ from article to
 * article.
 */
const nameOf = (ProductID: number) => `P-${ProductID}`;

async function save(body: Data): Promise<number> {
  const { Message, Transaction } = await ask('SaveVoucher', body);
  expect(Message).toBe('');
  return Transaction.VouID;
}

/**
 * Buys five at 40 at the place where the clerk stands, so goTo comes first. The same name at
 * another place means the same batch. BillingID ties the batch to its row on the bill.
 */
async function buy(ProductID: number, SalesRate: number, BatchName = nameOf(ProductID)): Promise<number> {
  const body = await type('Purchase', vendor, { goods: [[ProductID, 5, { Rate: 40, IsRateTyped: true }]] });
  const [{ BillingID, UnitID }] = body.BDList;
  const batch = { BillingID, ProductID, UnitID, BatchName, QueryWarehouseID: 1, Qty: 5, PurchaseRate: 40, SalesRate };
  return save({ ...body, BatchInwardJSON: [batch] });
}

/** All of a row comes from the batch of its product. */
function inBatch({ BillingID, ProductID, UnitID, Qty }: Data): Data {
  // No SalesRate goes along, so a voucher with this batch says nothing of its price.
  const { BatchID, BatchName } = store.find('Batch', nameOf(ProductID))!;
  return { BillingID, ProductID, UnitID, BatchID, BatchName, QueryWarehouseID: 1, Qty };
}

/** Sends some of a batch from one place to another. Answers the voucher. */
async function send(ProductID: number, from: number, to: number, Qty: number): Promise<number> {
  // The receiver is named on the voucher by its LocationCompanyID, not by its LocationID.
  const { LocationCompanyID } = store.list('LocationCompany').find(({ LocationID }) => LocationID === to)!;
  goTo(from);
  const bill = { LocationTransferID: LocationCompanyID };
  const body = await type('Location Outward', 0, { goods: [[ProductID, Qty]], bill });
  const sent = await save({ ...body, BatchInwardJSON: [inBatch(body.BDList[0])] });
  goTo(shop);
  return sent;
}

/** A place gives a batch a price of its own. */
async function say(ProductID: number, place: number, SalesRate: number): Promise<void> {
  // The record is opened at the place itself and goes back whole, with nothing but the price
  // changed.
  goTo(place);
  const { BatchTable } = await ask('FillBatchMaster', { BatchID: store.find('Batch', nameOf(ProductID))!.BatchID });
  expect(await ask('SaveBatchMaster', { BatchDTO: { ...BatchTable, SalesRate } })).toBe('');
  goTo(shop);
}

/** What the batch costs at a place, on a bill, on its label and in its own record. */
async function asked(place: number, ProductID: number, BatchName = nameOf(ProductID)): Promise<unknown> {
  goTo(place);
  const { BatchID } = store.find('Batch', BatchName)!;
  const { VVDTO } = await type('Counter Sale', customer, {});
  // One piece is scanned by its batch onto an empty bill. The bill is never saved, so asking sells
  // nothing.
  const scanned = { VVDTO: { ...VVDTO, BatchID, BilledQty: 1 }, BDListJSON: [], BatchInwardJSON: [] };
  const { BDCombo } = await ask('POSSelectProduct', scanned);
  const { BatchTable } = await ask('FillBatchMaster', { BatchID });
  goTo(shop);
  // Bill and record have to agree, and one number can then stand for both.
  expect(BatchTable.SalesRate).toBe(BDCombo[0].Rate);
  return BDCombo[0].Rate;
}

test('what a purchase says of the price of a batch holds where it was bought', async () => {
  const polish = goods();
  const first = await buy(polish, 150);
  goTo(branch);
  const second = await buy(polish, 180);
  expect([await asked(shop, polish), await asked(branch, polish)]).toEqual([150, 180]);
  // Neither follows the other one any more, whoever corrects a price and wherever he sits.
  const { VVDTO, BDList } = await open(first);
  const { BillingID, UnitID } = BDList[0];
  const { BatchID, BatchName } = store.find('Batch', nameOf(polish))!;
  const corrected = { BillingID, UnitID, ProductID: polish, BatchID, BatchName, QueryWarehouseID: 1, Qty: 5 };
  goTo(branch);
  // The clerk sits at the branch but corrects the purchase of the shop. The 160 goes to the shop,
  // where the goods were bought, and the branch stays at 180.
  await save({ VVDTO, BDList, BatchInwardJSON: [{ ...corrected, PurchaseRate: 40, SalesRate: 160 }] });
  expect([await asked(shop, polish), await asked(branch, polish)]).toEqual([160, 180]);
  // Its goods are gone there, and with them what it has said.
  expect(await ask('DeleteVoucher', { VouID: second })).toMatch(/Deleted/);
  // The shop's price stands in the batch itself and that of the branch in Prices, which is empty
  // once its purchase is deleted.
  expect(store.get('Batch', BatchID)).toMatchObject({ SalesRate: 160, Prices: [] });
});

test('a branch that buys a batch at the price that it finds keeps that', async () => {
  const polish = goods();
  await buy(polish, 150);
  goTo(branch);
  // 150 is what the batch costs already, and still it counts as the branch's own price: the 170 of
  // the shop must not reach it.
  await buy(polish, 150);
  const { BatchID } = store.find('Batch', nameOf(polish))!;
  goTo(shop);
  const { BatchTable } = await ask('FillBatchMaster', { BatchID });
  expect(await ask('SaveBatchMaster', { BatchDTO: { ...BatchTable, SalesRate: 170 } })).toBe('');
  expect([await asked(shop, polish), await asked(branch, polish)]).toEqual([170, 150]);
});

test('goods that are sent on cost what they did where they come from', async () => {
  expect(await ask('SaveLocation', { LMDTO: { LocationName: 'Market', State: 'Tamil Nadu', Country: 'India' } })).toBe(
    '',
  );
  const { LocationID: market } = store.find('Location', 'Market')!;
  const polish = goods();
  await buy(polish, 150);
  goTo(branch);
  await buy(polish, 180);
  await send(polish, branch, market, 2);
  // One after the other, because asked moves the only clerk from place to place.
  const all = async () => [await asked(shop, polish), await asked(branch, polish), await asked(market, polish)];
  expect(await all()).toEqual([150, 180, 180]);
  // It follows its sender until it has a price of its own, which more goods do not change.
  await say(polish, branch, 185);
  expect(await all()).toEqual([150, 185, 185]);
  await say(polish, market, 190);
  // These come from the shop, where the batch costs 150, and the market keeps the 190 that it has
  // said.
  await send(polish, shop, market, 1);
  expect(await all()).toEqual([150, 185, 190]);

  // Whoever corrects a transfer later gives its goods no other price.
  const wax = goods();
  await buy(wax, 150);
  await send(wax, shop, branch, 4);
  const sent = await send(wax, branch, market, 2);
  // The branch had no price of its own when it sent the wax on, so the market has the 150 of the
  // shop and does not follow this 180.
  await say(wax, branch, 180);
  expect([await asked(branch, wax), await asked(market, wax)]).toEqual([180, 150]);
  goTo(branch);
  const { VVDTO, BDList } = await open(sent);
  const TDTO = { ...VVDTO.TDTO, Remarks: 'By lorry' };
  await save({ VVDTO: { ...VVDTO, TDTO }, BDList, BatchInwardJSON: [inBatch(BDList[0])] });
  goTo(shop);
  expect([await asked(branch, wax), await asked(market, wax)]).toEqual([180, 150]);
});

test('whoever changes a price is told which batches keep theirs, and has them follow', async () => {
  const shirt = goods({ SalesRate: 1050 });
  await buy(shirt, 1050, 'Small');
  await buy(shirt, 1100, 'Large');
  const { PULDTO } = await ask('LoadChangeRatesComboValues', { ProductID: shirt });
  const change = async (SalesRate: number): Promise<Data> => {
    // Read anew for every change, since the one before has saved the product.
    const { Revision } = store.get('Product', shirt)!;
    return (await ask('SaveChangeRates', { PULDTO: { ...PULDTO, Revision, SalesRate }, PLDetailsDT: [] })).LeftBehind;
  };
  // Nothing is asked where only the cost changes.
  expect(await change(1050)).toEqual({});
  const { Question, LocationIDs } = await change(800);
  expect(Question).toMatch(/Large at 1,100.00, Small at 1,050.00/);
  expect(await asked(shop, shirt, 'Small')).toBe(1050);
  // The places come from the question and go back as the answer to it. Until then Small stays at
  // 1,050 although the product costs 800.
  expect(await ask('SaveRatesOfBatches', { ProductID: shirt, LocationIDs })).toBe('');
  expect([await asked(shop, shirt, 'Small'), await asked(shop, shirt, 'Large')]).toEqual([800, 800]);
});

test('two articles that become one keep what each place asks for their batches', async () => {
  const [double, polish] = [goods(), goods()];
  for (const [place, price] of [
    [shop, 150],
    [branch, 180],
  ]) {
    goTo(place);
    await buy(double, price, 'P-7');
  }
  goTo(shop);
  await buy(polish, 160, 'P-7');
  const merge = { MergeFromID: double, MergeToID: polish, ComboType: 'Product' };
  const asked = await ask('MergeEntries', merge);
  // If the program asks first, its own message is sent back as agreed, and the merge goes through
  // at the second call.
  const done = asked.AsksFirst ? await ask('MergeEntries', { ...merge, Agreed: [asked.Message] }) : asked;
  expect(done.Message).toBe('');
  const { SalesRate, Prices } = store.find('Batch', 'P-7')!;
  // At the shop 160 of the article that stays wins over 150 of the one that goes. The branch had a
  // price for the latter alone, so its 180 is taken over.
  expect([SalesRate, Prices]).toEqual([160, [expect.objectContaining({ LocationID: branch, SalesRate: 180 })]]);
});

test('reports hold what a branch has sold, and what lies there, against its own prices', async () => {
  const { ProductID: _, ...known } = store.get('Product', 1)!;
  const named = { ...known, ProductName: 'Candle', AliasName: 'CANDLE', Barcode: '', MRP: 0 };
  // 150 at the shop and 180 at the branch. The discount of 10 % below is for the branch alone.
  const priced = withRatesAt(store, withRatesAt(store, named, shop, { SalesRate: 150 }), branch, { SalesRate: 180 });
  const { ProductID } = store.put('Product', { ...priced, Details: [{ LocationID: branch, DiscountRate: 10 }] });
  goTo(branch);
  await save(await type('Purchase', vendor, { goods: [[ProductID, 5, { Rate: 40, IsRateTyped: true }]] }));
  await save(await type('GST Invoice', customer, { goods: [[ProductID, 2]] }));
  goTo(shop);
  await save(await type('GST Invoice', customer, { goods: [[ProductID, 1, { Rate: 140, IsRateTyped: true }]] }));
  const told = async (screen: Screen, more: Data): Promise<Data[]> =>
    (await ask('report', { ScreenID: idOf(screen), RptDTO: { ...more, ProductIDs: String(ProductID) } })).ReportData;
  const rates = await told('ExceptionsReport', { RegisterType: 'Sales Rate Variance From Product Master Rate' });
  // The branch sold at its own 180 and is not told. The shop typed 140 where its price is 150.
  expect(rates.map(({ MasterRate, Rate }) => [MasterRate, Rate])).toEqual([[150, 140]]);
  const discounts = 'Disc %  Variance From Product Master Disc %';
  expect(await told('ExceptionsReport', { RegisterType: discounts })).toEqual([]);
  const lying = await told('StockAgeingAnalysis', { StockValuationMethod: 'Sales Rate', LocationIDs: String(branch) });
  // 5 bought less 2 sold leave 3, which at the branch's 180 make 540. The shop's price would give
  // 450.
  expect(lying.map(({ Stock, Amount }) => [Stock, Amount])).toEqual([[3, 540]]);
});
