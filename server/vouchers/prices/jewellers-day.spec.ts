import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { withRatesAt } from '../../masters/goods/products.ts';
import { labelsOf } from '../../reports/labels.ts';
import { looseGold } from '../../steps/loose-gold.ts';
import { Records } from '../../steps/records.ts';
import { freshNumbers, startDice } from '../../testing/chance.ts';
import type { Goods } from '../../testing/clerk.ts';
import { textOf } from '../../testing/pages.ts';
import { startReader } from '../../testing/reader.ts';
import { sum } from '../record/sums-of-rows.ts';
import { priceInPiece } from './price-of-a-piece.ts';

// A jeweller's day: gold at 7,400 a gram, and at 7,500 from noon. What each piece costs was reckoned on paper.

const { ask, book, data, database, one, open, owed, run, save, stop, store, type } = await startReader();
afterAll(stop);

const setting = store.get('Setting', 1)!;
store.put('Setting', {
  ...setting,
  Company: { ...setting.Company, BusinessVertical: 'JEWELLERY (RETAIL)', MaintainInventoryByWeightForJewel: true },
});
const gram: number = store.put('UnitName', { ComboName: 'GM' }).ComboID;
const article = (ProductName: string, more: Data): number => {
  const { ProductID: _, Units: __, ...known } = store.get('Product', 1)!;
  const own = { ...known, ProductName, AliasName: ProductName.toUpperCase(), Barcode: '', Decimals: 3, ...more };
  return store.put('Product', withRatesAt(store, own, 1, { SalesRate: 7400, MRP: 0 })).ProductID;
};
const inBatches = { ProductType: 'MANUAL TRACKING' };
const chain = article('Chain', { ...inBatches, UnitID: gram });
const coin = article('Coin', { ...inBatches, UnitID: gram });
const ring = article('Ring', inBatches);
const scrap = article('Old gold', { UnitID: gram });

const charges = { WastageRate: 8, MCPerQty: 500, OtherCharges: 45 };
const pieces: [ProductID: number, batch: Data][] = [
  [chain, { BatchName: 'CH-9', Qty: 9, GrossWeight: 9.5, NetWeight: 9, ...charges }],
  [chain, { BatchName: 'CH-15', Qty: 15.6, MCPerPC: 1200, StoneAmount: 300, HallmarkCharges: 45 }],
  [chain, { BatchName: 'CH-PLAIN', Qty: 10 }],
  [coin, { BatchName: 'COINS', Qty: 80, GrossWeight: 80, NetWeight: 80, AvgWeight: 8, HallmarkCharges: 50 }],
  [ring, { BatchName: 'R-1', Qty: 1, SalesRate: 25000, GrossWeight: 4, ...charges }],
];
const bought = await type('Purchase', 201, { goods: pieces.map(([id, { Qty }]) => [id, Qty, { Rate: 6000 }]) });
const batches = pieces.map(([ProductID, batch], index) => {
  const { BillingID } = bought.BDList[index];
  return { BillingID, ProductID, QueryWarehouseID: 1, PurchaseRate: 6000, SalesRate: 7400, ...batch };
});
const purchase = (await ask('SaveVoucher', { ...bought, BatchInwardJSON: batches })).Transaction.VouID;

/** Scans codes at the counter, one after the other, on a bill that may have begun with an order. */
async function scan(codes: readonly string[], bill: Data = {}, type_ = 'SALES'): Promise<Data> {
  const { VVDTO } = bill.VVDTO ? bill : await type('Counter Sale', 0, {});
  let all: Data = { ...bill, VVDTO };
  for (const TxtProductCodeText of codes) {
    const asked = { VVDTO: { ...all.VVDTO, CmbTypeText: type_, TxtProductCodeText } };
    all = await ask('POSSelectProduct', {
      ...asked,
      BDListJSON: all.BDCombo ?? [],
      BatchInwardJSON: all.BatchCombo ?? [],
    });
    expect(all.VVDTO.ErrorMessage).toBe('');
  }
  return all;
}
const told = ({ BDCombo }: Data) => BDCombo.map(({ BatchName, Qty, Amount }: Data) => [BatchName, Qty, Amount]);
async function pay({ VVDTO, BDCombo: BDList, BatchCombo: BatchInwardJSON }: Data, who?: string): Promise<number> {
  VVDTO.TDTO.Amount = Math.round(sum(BDList, 'NetAmount'));
  const { Message, Transaction } = await ask('SaveVoucher', { VVDTO, BDList, BatchInwardJSON }, who);
  expect(Message).toBe('');
  return Transaction.VouID;
}
const place = { CompanyID: 1, LocationID: 1 };
const atCounter = { ...book, isAdmin: true, place } as unknown as Parameters<typeof labelsOf>[0];
const lies = (ProductID: number) => one(`SELECT sum(Qty) FROM lying WHERE ProductID = ${ProductID}`);

async function gramCosts(ProductID: number, SalesRate: number): Promise<Data> {
  const { PULDTO } = await ask('LoadChangeRatesComboValues', { ProductID });
  return (await ask('SaveChangeRates', { PULDTO: { ...PULDTO, SalesRate } })).LeftBehind;
}

test('each piece costs its metal and what was made of it, and coins leave one by one', async () => {
  const bill = await scan(['CH-9', 'CH-15', 'CH-PLAIN', 'COINS', 'COINS', 'R-1']);
  expect(told(bill)).toEqual([
    ['CH-9', 9, 76473],
    ['CH-15', 15.6, 116985],
    ['CH-PLAIN', 10, 74000],
    ['COINS', 16, 118500],
    ['R-1', 1, 25000],
  ]);
  for (const { Amount, NetAmount, GSTRate } of bill.BDCombo)
    expect(NetAmount).toBeCloseTo(Amount * (1 + GSTRate / 100), 1);

  const { ReportData } = await ask('BarcodeReport', { RptDTO: { VouIDs: String(purchase) } });
  expect(ReportData.map(({ PrintCopies }: Data) => PrintCopies)).toEqual([1, 1, 1, 10, 1]);
  const labels = labelsOf(atCounter, [...ReportData, { ProductID: scrap, BatchID: 0, PrintCopies: 1 }]);
  const { GSTRate } = bill.BDCombo[0];
  const paid = [76473, 116985, 74000, 59250, 25000, 7400].map((price) =>
    expect.closeTo(price * (1 + GSTRate / 100), 1),
  );
  expect(labels.map(({ price }) => price)).toEqual(paid);
  expect(labels.map(({ caption }) => caption).slice(-2)).toEqual(['Price', 'Price per GM']);
  const words = ['9 GM  CH-9', '15.6 GM  CH-15', '10 GM  CH-PLAIN', '8 GM  COINS', '  R-1', '  '];
  expect(labels.map(({ weight, batch }) => `${weight}  ${batch}`)).toEqual(words);
});

test('a rate that is typed before the piece is chosen is for its metal', async () => {
  const { VVDTO } = await type('Counter Sale', 0, {});
  const state = { ...VVDTO, TxtRateText: '7300' };
  const { BDCombo } = await scan(['CH-9'], { VVDTO: state });
  expect(told({ BDCombo })).toEqual([['CH-9', 9, 75501]]);
  // The cashier may not change rates.
  const asked = { VVDTO: { ...state, TxtProductCodeText: 'CH-9' }, BDListJSON: [], BatchInwardJSON: [] };
  expect(told(await ask('POSSelectProduct', asked, 'cashier'))).toEqual([['CH-9', 9, 76473]]);
  // Old gold is bought for its metal alone.
  expect(told(await scan(['CH-9'], { VVDTO: state }, 'RETURN'))).toEqual([['CH-9', -9, -65700]]);

  const choose = async (row: Data, BatchName: string, Qty: number) => {
    const { BatchID } = store.find('Batch', BatchName)!;
    const { BillingID } = row;
    const BatchInwardJSON = [{ BillingID, ProductID: chain, BatchID, BatchName, Qty, QueryWarehouseID: 1 }];
    return (await ask('BatchAfterUpdateBehaviourWise', { VVDTO, BDJSON: [row], BatchInwardJSON })).BDDTO;
  };
  // Another piece brings its own charges, and so does the first one of a row at the desk.
  expect(await choose(BDCombo[0], 'CH-PLAIN', 10)).toMatchObject({ Amount: 73000 });
  const { BDList } = await type('GST Invoice', 104, { goods: [[chain, 9, { Rate: 7300, IsRateTyped: true }]] });
  const row = await choose(BDList[0], 'CH-9', 9);
  expect(row).toMatchObject({ Amount: 75501 });
  // What is typed for a piece that is known holds for all of it.
  expect(await choose({ ...row, Rate: 8000, MetalRate: 0 }, 'CH-PLAIN', 10)).toMatchObject({ Amount: 80000 });
});

/** A bill at the counter with all that somebody has ordered. */
async function ordered(AccountID: number): Promise<Data> {
  const { VVDTO } = await type('Counter Sale', AccountID, {});
  const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: '[]' });
  const ListOfRData = ReportData.map((line: Data) => ({ ...line, ImportQty: line.Pending }));
  return ask('PendingItemsValidateAndProceed', { VVDTO, BDJSON: '[]', ListOfRData });
}

test('of chains that were ordered at several rates each has that of the order nearest to its weight', async () => {
  const { AccountID } = store.put('Account', { AccountName: 'Sisters', GroupID: 22, IsBillwiseOn: true });
  const at = (Rate: number) => ({ Rate, IsRateTyped: true });
  const goods: Goods[] = [
    [chain, 15, at(7300)],
    [chain, 9.2, at(7000)],
  ];
  await save('Sales Order', AccountID, { goods });
  expect(told(await scan(['CH-9', 'CH-15'], await ordered(AccountID)))).toEqual([
    ['CH-15', 15.6, 15.6 * 7300 + 1545],
    ['CH-9', 9, 9 * 7000 * 1.08 + 4545],
  ]);
});

test('an order is billed at its rate for a gram, with the weight and the charges of the piece that is there', async () => {
  const { AccountID } = store.put('Account', { AccountName: 'Bride', GroupID: 22, IsBillwiseOn: true });
  const agreed = { Rate: 7300, IsRateTyped: true };
  const goods: Goods[] = [
    [chain, 15, agreed],
    [coin, 16, agreed],
  ];
  const order = await type('Sales Order', AccountID, { goods, bill: { BillType: 'CREDIT', AmountReceived: 50000 } });
  order.VVDTO.BMDDTO.Advance = 50000;
  const { ModeOfPaymentID } = store.find('ModeOfPayment', 'Cash')!;
  const till = () => one('SELECT coalesce(sum(Debit - Credit), 0) FROM postings WHERE AccountID = 1');
  const before = till();
  expect((await ask('SaveVoucher', { ...order, ListOfBMPDTO: [{ ModeOfPaymentID, Amount: 50000 }] })).Message).toBe('');
  // What somebody types for this sale he means, and the coins that are still to come stay at what was agreed.
  const typed = await ordered(AccountID);
  typed.VVDTO.TxtRateText = '7600';
  expect(told(await scan(['CH-15', 'COINS'], typed)).slice(0, 2)).toEqual([
    ['CH-15', 15.6, 15.6 * 7600 + 1545],
    ['COINS', 8, 58450],
  ]);
  const bill = await scan(['CH-15', 'COINS', 'COINS'], await ordered(AccountID));
  expect(told(bill)).toEqual([
    ['CH-15', 15.6, 15.6 * 7300 + 1545],
    ['COINS', 8, 58450],
    ['COINS', 8, 58450],
  ]);
  // The cashier may not change rates, and need not.
  const VouID = await pay(bill, 'cashier');
  // 15.6 times that is 1,15,425.00.
  const paper = await ask('PrintReport', { VouID, VTPID: 1, ListOfCopies: ['Original'] });
  expect((await textOf(join(data, 'files', paper)))[0]).toMatch(
    /net 15.6 g, metal 1,13,880\.00 \(7,300\.00 per GM\), making 1,200\.00, stones 300\.00, hallmark 45\.00 .*15\.6 GM 7,399\.0385 1,15,425\.00/,
  );
  expect([lies(chain), lies(coin)]).toEqual([19, 64]);
  // The advance was paid once: 2,32,325.00 and its tax are in the till.
  expect([till() - before, owed(AccountID)]).toEqual([Math.round(232325 * 1.18), 0]);
  // At the desk, too, the label of a piece brings all of it back.
  const { VVDTO } = await type('Sales Return', AccountID, {});
  const { BatchID } = store.find('Batch', 'CH-15')!;
  const BDJSON = JSON.stringify([{ SNo: 1, ProductID: chain, BatchID }]);
  expect((await ask('FillVoucherProductDetails', { BDJSON, VVDTO })).VVDTO.SoldLines).toMatchObject([{ Whole: 15.6 }]);
});

test('a price list and another currency say what the metal costs, and charges come on top', async () => {
  const tenthLess = { ProductID: chain, ApplicableOn: 'SALES RATE', Method: 'DISCOUNT %', Rate1: 10 };
  const PLMasterDTO = { PricelistName: 'Family', AliasName: 'F', PricelistVoucherType: 'Sale' };
  const rows = { ListOfPLDetailsDTO: [tenthLess], ListOfDeletedIDs: [] };
  expect(await ask('SavePriceList', { PLMasterDTO, ...rows })).toBe('');
  const { PricelistID } = store.find('PriceList', 'Family')!;
  const { VVDTO } = await type('Counter Sale', 0, {});
  const listed = { ...VVDTO, BMDDTO: { ...VVDTO.BMDDTO, PricelistID } };
  expect(told(await scan(['CH-9'], { VVDTO: listed }))).toEqual([['CH-9', 9, 69280.2]]);
  const { CurrencyID } = store.put('Currency', { CurrencyName: 'Dollar', DecimalPlaces: 2 });
  const foreign = { ...VVDTO, TDTO: { ...VVDTO.TDTO, CurrencyID, ForexRate: 80 } };
  const [{ Amount }] = (await scan(['CH-9'], { VVDTO: foreign })).BDCombo;
  expect(Amount * 80).toBeCloseTo(76473, -1);
});

test('a new price of the day reaches every piece, and what was billed stays', async () => {
  const sold = await pay(await scan(['CH-9', 'COINS']));
  expect(await gramCosts(chain, 7500)).toEqual({});
  expect(told(await scan(['CH-PLAIN']))).toEqual([['CH-PLAIN', 10, 75000]]);

  const { VVDTO, BDList } = await open(sold);
  const { VMDTO } = await ask('FillVoucherDetails', { VVDTO });
  const again = {
    VVDTO: { ...VVDTO, TDTO: { ...VVDTO.TDTO, Remarks: 'Gift' } },
    BDList,
    BatchInwardJSON: VMDTO.BIList,
  };
  expect((await ask('SaveVoucher', again)).Message).toBe('');
  expect((await open(sold)).BDList).toMatchObject([{ Amount: 76473 }, { Amount: 59250 }]);

  const back = await scan(['CH-9'], {}, 'RETURN');
  expect(told(back)).toEqual([['CH-9', -9, -76473]]);
  // Before it lies here again nobody can sell it, and a rate that is typed for that says nothing of what was paid.
  const sale = { ...back.VVDTO, CmbTypeText: 'SALES', TxtProductCodeText: 'CH-9', TxtRateText: '8000' };
  const refused = await ask('POSSelectProduct', { VVDTO: sale, BDListJSON: back.BDCombo, BatchInwardJSON: [] });
  expect([refused.VVDTO.ErrorMessage, told(refused)]).toEqual([expect.stringMatching(/in stock/), told(back)]);
  await pay(back);
  expect(told(await scan(['CH-9']))).toEqual([['CH-9', 9, 9 * 7500 * 1.08 + 4545]]);
});

test('what was made of a piece can be typed into its purchase afterwards', async () => {
  const { VVDTO, BDList } = await open(purchase);
  const { VMDTO } = await ask('FillVoucherDetails', { VVDTO });
  const BatchInwardJSON = VMDTO.BIList.map((batch: Data) => ({
    ...batch,
    ...(batch.BatchName === 'CH-PLAIN' && { MCPerQty: 100 }),
  }));
  expect((await ask('SaveVoucher', { VVDTO, BDList, BatchInwardJSON })).Message).toBe('');
  expect(told(await scan(['CH-PLAIN']))).toEqual([['CH-PLAIN', 10, 76000]]);
});

test('gold without a batch is weighed at the counter, and its weight lies in stock', async () => {
  await save('Purchase', 201, { goods: [[scrap, 12.5, { Rate: 7000 }]] });
  const { BDCombo } = await scan(['OLD GOLD']);
  expect(BDCombo).toMatchObject([{ ProductID: scrap, Qty: 0, Rate: 7400 }]);
  expect((await scan(['OLD GOLD'], {}, 'RETURN')).BDCombo).toMatchObject([{ Qty: 0, IsReturn: true }]);
  // Older books knew no weight of it.
  database.exec(`UPDATE movements SET GrossWeight = 0, NetWeight = 0 WHERE ProductID = ${scrap}`);
  looseGold(new Records(database));
  const rows = await run('StockSummary', { MaintainInventoryByWeightForJewel: true });
  const weights = [chain, coin, scrap].map((id) => rows.find(({ ProductID }) => ProductID === id));
  // One of the chains has half a gram of stones.
  expect(weights).toMatchObject([
    { ClGWgt: 19.5, ClNWgt: 19 },
    { ClGWgt: 56, ClNWgt: 56 },
    { ClGWgt: 12.5, ClNWgt: 12.5 },
  ]);
  // Each batch weighs what is left of it.
  const left = await run('StockSummary', { RegisterType: 'Batch Wise Stock' });
  const weightsOf = (id: number) => {
    const own = left.filter(({ ProductID }) => ProductID === id);
    return [sum(own, 'Stock'), sum(own, 'GrossWeight'), sum(own, 'NetWeight')];
  };
  expect([chain, coin, scrap].map(weightsOf)).toEqual([
    [19, 19.5, 19],
    [56, 56, 56],
    [12.5, 12.5, 12.5],
  ]);
});

test('who brings old gold is asked whether it is his own, also once a refiner has bought some', async () => {
  await save('Purchase', 201, { goods: [[scrap, 20, { Rate: 7000 }]] });
  await save('GST Invoice', 104, { goods: [[scrap, 20, { Rate: 7000 }]] });
  const body = await type('Counter Sale', 0, { goods: [[scrap, -2, { IsReturn: true }]] });
  const { AsksFirst, Message } = await ask('SaveVoucher', body);
  expect([AsksFirst, Message]).toEqual([true, expect.stringMatching(/enter a purchase in his name/)]);
});

test.each([
  [2, /You sell 2 GM of "COINS". One piece weighs 8 GM/],
  [9, /You sell 9 GM/],
  [16, /^$/],
  [12.5, /^$/],
])('whoever types %d for coins of 8 g is asked where that may be how many they are', async (Qty, question) => {
  const { BatchID } = store.find('Batch', 'COINS')!;
  const body = await type('GST Invoice', 104, { goods: [[coin, Qty]] });
  const [{ BillingID }] = body.BDList;
  const BatchInwardJSON = [{ BillingID, ProductID: coin, BatchID, BatchName: 'COINS', Qty, QueryWarehouseID: 1 }];
  expect((await ask('SaveVoucher', { ...body, BatchInwardJSON })).Message).toMatch(question);
});

test.each([1, 2, ...freshNumbers])('the rate of a piece times its weight is what it costs on paper (%i)', (number) => {
  const dice = startDice(number);
  for (let piece = 0; piece < 200; piece += 1) {
    const [weight, rate] = [(1 + dice(300_000)) / 1000, (1 + dice(1_000_000)) / 100];
    const [wastage, each, once, stones] = [dice(30), dice(2000), dice(5000), dice(90_000)];
    const batch = { ProductID: chain, GrossWeight: weight + 1, NetWeight: weight };
    const charges = { WastageRate: wastage, MCPerQty: each, MCPerPC: once, StoneAmount: stones };
    const { Rate } = priceInPiece(store, { ...batch, ...charges }, rate);
    // Reckoned in whole numbers, so that nothing is lost: milligrams times paise, and one of a hundred.
    const [milligrams, paise] = [weight * 1000, rate * 100].map(Math.round);
    const exact = milligrams * (paise * (100 + wastage) + each * 10_000) + (once + stones) * 10_000_000;
    expect(
      Math.abs(Math.round(Rate * weight * 100) - exact / 100_000),
      JSON.stringify({ weight, rate, charges }),
    ).toBeLessThan(0.502);
  }
});

/** Buys or sells some of a batch. */
async function move(series: string, party: number, ProductID: number, BatchName: string, more: Data): Promise<number> {
  const body = await type(series, party, { goods: [[ProductID, more.Qty, { Rate: 6000 }]] });
  const { BillingID } = body.BDList[0];
  const { BatchID } = store.find('Batch', BatchName) ?? {};
  const BatchInwardJSON = [{ BillingID, ProductID, BatchID, BatchName, QueryWarehouseID: 1, ...more }];
  const { Message, Transaction } = await ask('SaveVoucher', { ...body, BatchInwardJSON });
  expect(Message).toBe('');
  return Transaction.VouID;
}

test('the label of a chain that was cut tells what is left of it, and its price is that of the counter', async () => {
  await move('Purchase', 201, chain, 'CH-CUT', { Qty: 20, PurchaseRate: 6000, ...charges });
  const { BatchID } = store.find('Batch', 'CH-CUT')!;
  const label = () => labelsOf(atCounter, [{ ProductID: chain, BatchID, PrintCopies: 1 }])[0];
  expect(label().weight).toBe('20 GM');
  await move('GST Invoice', 104, chain, 'CH-CUT', { Qty: 12 });
  const [{ Qty, NetAmount }] = (await scan(['CH-CUT'])).BDCombo;
  expect(Qty).toBe(8);
  expect(label()).toMatchObject({ weight: '8 GM', price: expect.closeTo(NetAmount, 1) });
  // What is sold out has the label with which it came.
  await move('GST Invoice', 104, chain, 'CH-CUT', { Qty: 8 });
  expect(label().weight).toBe('20 GM');
});

test.each<[piece: string, ProductID: number, batch: Data, sold: number[], answer: RegExp]>([
  ['long chain', chain, { Qty: 9 }, [9], /was sold by .* to "Guest". Choose that account/],
  ['single ring', ring, { Qty: 1 }, [1], /to "Guest"/],
  ['chain cut for two people', chain, { Qty: 20 }, [12, 8], /^No bill here tells/],
  ['heap of silver', chain, { Qty: 500 }, [12.5], /^No bill here tells/],
])('somebody without a name brings a %s that was sold on one', async (BatchName, ProductID, batch, sold, answer) => {
  const trade = (series: string, party: number, more: Data) => move(series, party, ProductID, BatchName, more);
  const bring = async () => {
    const { VVDTO } = await type('Counter Sale', 0, {});
    const asked = { VVDTO: { ...VVDTO, CmbTypeText: 'RETURN', TxtProductCodeText: BatchName } };
    const reply = (await ask('POSSelectProduct', { ...asked, BDListJSON: [], BatchInwardJSON: [] })).VVDTO;
    return reply.ErrorMessage || reply.POSAlertMessage;
  };
  const guest = store.find('Account', 'Guest') ?? store.put('Account', { AccountName: 'Guest', GroupID: 22 });
  await trade('Purchase', 201, { PurchaseRate: 6000, ...batch });
  // Of several bills, one that was cancelled says nothing.
  await ask('CancelVoucher', { VouID: await trade('GST Invoice', 104, { Qty: sold[0] }) });
  // Guest is the last of its buyers.
  for (const [index, Qty] of sold.entries())
    await trade('GST Invoice', index === sold.length - 1 ? guest.AccountID : 104, { Qty });
  // It was weighed anew since.
  const { BatchID } = store.find('Batch', BatchName)!;
  store.put('Batch', { ...store.get('Batch', BatchID), GrossWeight: 70 });
  expect(await bring()).toMatch(answer);
});
