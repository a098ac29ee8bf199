/*
 * Runs vouchers through the server and checks from which warehouse goods leave, where they go when
 * they come back, and whether a shortage is refused, turned into a question or let through. A hook
 * first buys 370 pieces of one article, and the first test moves them step by step, so its
 * expectations hold in that order alone. Later tests mainly copy this article under another name
 * to begin without stock. They still share the database with its warehouses and settings, so what
 * a test changes there for itself has to be put back.
 */
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { type Goods, startClerk } from '../../testing/clerk.ts';

const { ask, database, open, save, stop, store, type } = await startClerk();
afterAll(stop);

const [customer, supplier] = [103, 105];
const [shop, godown] = [1, 2];
/**
 * The hook below fills both before the first test runs. `wire` is also the pattern from which
 * later tests make their own articles.
 */
let wire = 0;
let bought: Data;
/** What lies in the shop and in the godown. */
const lying = () =>
  [shop, godown].map((WarehouseID) =>
    Number(
      database
        .prepare(
          'SELECT coalesce(sum(QtyIn - QtyOut), 0) AS pieces FROM movements WHERE ProductID = ? AND WarehouseID = ?',
        )
        .get(wire, WarehouseID)!.pieces,
    ),
  );

/** Saves a voucher whose rows are divided over these warehouses, each with its quantity. */
async function divided(series: string, party: number, goods: Goods[], places: [warehouse: number, Qty: number][]) {
  const typed = await type(series, party, { goods });
  // Each split finds its row by BillingID, and here all of them get that of the first row. So
  // `goods` has to hold a single row, and the quantities in `places` have to add up to its own.
  const splits = places.map(([WarehouseID, Qty]) => ({ BillingID: typed.BDList[0].BillingID, WarehouseID, Qty }));
  return ask('SaveVoucher', { ...typed, WarehouseInwardJSON: JSON.stringify(splits) });
}

beforeAll(async () => {
  // Without its old id the copy is stored as an article of its own, which has no movements yet.
  const { ProductID: _, ...cable } = store.get('Product', 9)!;
  wire = store.put('Product', { ...cable, ProductName: 'Earth Wire', AliasName: 'W-1' }).ProductID;
  bought = await divided(
    'Purchase',
    supplier,
    [[wire, 370]],
    [
      [shop, 70],
      [godown, 300],
    ],
  );
  expect([bought.Message, lying()]).toEqual(['', [70, 300]]);
});

test('goods leave from where they lie, and come back to where they were taken from', async () => {
  // No warehouse is named here, so the server has to find one by itself. `more` adds fields to the
  // row, such as the earlier row to which a return refers.
  const trade = async (series: string, party: number, Qty: number, more?: Data): Promise<Data> =>
    ask('SaveVoucher', await type(series, party, { goods: [[wire, Qty, more]] }));
  // A return knows its origin by RefBillingID. The first row found is enough, because the vouchers
  // that are passed in have just one.
  const sourceOf = ({ Transaction }: Data) => ({
    RefBillingID: database.prepare('SELECT BillingID FROM items WHERE VouID = ?').get(Transaction.VouID)!.BillingID,
  });

  // Nobody has said where the 200 come from, so they would leave the shop, which has 70. That the
  // godown could fill the order does not help: the row has to say so itself, and until then
  // nothing moves.
  const refused = await trade('GST Invoice', customer, 200);
  expect(refused).toMatchObject({ Message: expect.stringContaining('"Main Store" has only 70'), UnsaidRow: 1 });
  expect(lying()).toEqual([70, 300]);
  // Once they are divided, the same 200 pass: 70 - 20 = 50 and 300 - 180 = 120.
  const sold = await divided(
    'GST Invoice',
    customer,
    [[wire, 200]],
    [
      [shop, 20],
      [godown, 180],
    ],
  );
  expect([sold.Message, lying()]).toEqual(['', [50, 120]]);
  // Of goods that are there nobody has to say it.
  expect([(await trade('GST Invoice', customer, 50)).Message, lying()]).toEqual(['', [0, 120]]);

  // The sale took 20 from the shop and 180 from the godown, and its parts are used up in the order
  // of the warehouses. So the 120 that come back fill the 20 of the shop first and leave 100 for
  // the godown: 0 + 20 and 120 + 100.
  const back = await trade('Sales Return', customer, 120, sourceOf(sold));
  expect([back.Message, lying()]).toEqual(['', [20, 220]]);
  // What was put into the shop is gone from there by now.
  const claimed = await trade('Purchase Return', supplier, 30, sourceOf(bought));
  // The purchase put 70 into the shop, so all 30 would leave from there, where 20 lie. The 220 in
  // the godown are not drawn upon.
  expect(claimed.Message).toContain('"Main Store" has only 20');
  expect((await trade('Purchase Return', supplier, 20, sourceOf(bought))).Message).toBe('');
  expect(lying()).toEqual([0, 220]);
});

test('what is nowhere in stock is sold without a question, and what was saved is changed without one', async () => {
  const { ProductID: _, ...other } = store.get('Product', wire)!;
  const { ProductID } = store.put('Product', { ...other, ProductName: 'Bell Wire', AliasName: 'W-2' });
  // The shop is 5 short after this sale, and the purchase below does not fill the gap, as its 8
  // pieces go to the godown.
  const VouID = await save('GST Invoice', customer, { goods: [[ProductID, 5]] });
  await divided('Purchase', supplier, [[ProductID, 8]], [[godown, 8]]);
  const change = async (Qty: number) => {
    // The voucher is opened anew for each change, so that it starts from what was saved last. The
    // server works out the row for the new quantity before the head takes over its rounded net
    // amount.
    const { VVDTO, BDList } = await open(VouID);
    const { BDDTO } = await ask('CalculateAllValues', { BDJSON: [{ ...BDList[0], Qty }], VVDTO });
    const row = { ...BDList[0], Qty, ...BDDTO };
    VVDTO.TDTO.Amount = Math.round(row.NetAmount);
    return (await ask('SaveVoucher', { VVDTO, BDList: [row] })).Message;
  };
  // Four are fewer than the five that were saved, so this passes although the shop has none and
  // the godown has 8.
  expect(await change(4)).toBe('');
  await divided('Purchase', supplier, [[ProductID, 6]], [[shop, 6]]);
  // Two of six are left in the shop, and the four that were sold can be sold again.
  expect([await change(6), await change(7)]).toEqual(['', expect.stringContaining('has only 6')]);
});

test('where the head names the warehouse, more leaves it than lies there only on purpose', async () => {
  const { ProductID: _, ...other } = store.get('Product', wire)!;
  const { ProductID } = store.put('Product', { ...other, ProductName: 'Batten', AliasName: 'W-6' });
  await divided('Purchase', supplier, [[ProductID, 100]], [[godown, 100]]);
  // The question that a shortage in the godown brings. `there` counts what the voucher in hand has
  // taken itself as still lying there.
  const says = (there: number) => ({ Message: `"Godown" has only ${there} of "Batten".`, AsksFirst: true });

  const details = { FromWarehouseID: godown, ToWarehouseID: shop };
  const carry = async (Qty: number) => type('Stock Transfer', 0, { goods: [[ProductID, Qty]], details });
  // Of the 100 in the godown 110 cannot leave without a question. The 90 that are carried next
  // leave 10 behind.
  expect(await ask('SaveVoucher', await carry(110))).toMatchObject(says(100));
  const carried = await ask('SaveVoucher', await carry(90));
  expect(carried.Message).toBe('');
  const { VVDTO, BDList } = await open(carried.Transaction.VouID);
  const change = async (Qty: number, Agreed: string[] = []) => {
    const { BDDTO } = await ask('CalculateAllValues', { BDJSON: [{ ...BDList[0], Qty }], VVDTO });
    VVDTO.TDTO.Amount = Math.round(BDDTO.NetAmount);
    return ask('SaveVoucher', { VVDTO, BDList: [{ ...BDList[0], Qty, ...BDDTO }], Agreed });
  };
  // The 90 of the voucher itself count as there again, 10 + 90 = 100, so 104 are too many. The 95
  // pass and leave 5 in the godown.
  expect(await change(104)).toMatchObject(says(100));
  expect((await change(95)).Message).toBe('');

  const { VoucherTypeID } = store.find('VoucherType', 'GST Invoice')!;
  const settings = store.get('VoucherSettings', VoucherTypeID);
  // With this setting a sale names its warehouse in the head too, and its rows no longer do.
  store.put('VoucherSettings', { ...settings, VoucherTypeID, EnableVoucherWiseWarehouseSelection: true });
  // This runs even when an expectation fails. Later tests sell with the same series and divide its
  // rows over warehouses.
  onTestFinished(() => void store.put('VoucherSettings', { ...settings, VoucherTypeID }));
  const sell = async (Qty: number, FromWarehouseID: number) =>
    ask(
      'SaveVoucher',
      await type('GST Invoice', customer, { goods: [[ProductID, Qty]], details: { FromWarehouseID } }),
    );
  // The transfer left 100 - 95 = 5 here. Selling these empties the godown, on which the sale of 99
  // from the shop relies.
  expect(await sell(7, godown)).toMatchObject(says(5));
  expect((await sell(5, godown)).Message).toBe('');
  // Nothing is left elsewhere: it can be sold before it is bought.
  expect((await sell(99, shop)).Message).toBe('');
});

test('so it is where goods go to another place, and no warehouse here has more', async () => {
  const { ProductID: _, ...other } = store.get('Product', wire)!;
  const { ProductID } = store.put('Product', { ...other, ProductName: 'Joist', AliasName: 'W-7' });
  await save('Purchase', supplier, { goods: [[ProductID, 10]] });
  const send = async (Qty: number) =>
    ask(
      'SaveVoucher',
      await type('Location Outward', 0, { goods: [[ProductID, Qty]], bill: { LocationTransferID: 2 } }),
    );
  const Message = '"Main Store" has only 10 of "Joist".';
  // Sending 12 of 10 is a question even though no other warehouse could help. Once the 10 have
  // gone the shop stands at 0, and the two documents after that take it to -12 and -17.
  expect(await send(12)).toMatchObject({ Message, AsksFirst: true });
  expect((await send(10)).Message).toBe('');
  // What has come since is entered in the evening, and goes on meanwhile.
  for (const Qty of [12, 5]) expect((await send(Qty)).Message).toBe('');
});

test('half-finished goods are carried without a price', async () => {
  // It has a name and a unit but no rate, so the rows of both documents below have no price to go
  // by.
  const { ProductID } = store.put('Product', { ProductName: 'Frame', UnitID: 1 });
  const goods: Goods[] = [[ProductID, 5]];
  await save('Location Outward', 0, { goods, bill: { LocationTransferID: 2 } });
  await save('Stock Transfer', 0, { goods, details: { FromWarehouseID: shop, ToWarehouseID: godown } });
});

test('a receipt is corrected on purpose when its goods lie on another shelf by now', async () => {
  const { ProductID: _, ...other } = store.get('Product', wire)!;
  const { ProductID } = store.put('Product', { ...other, ProductName: 'Flat Wire', AliasName: 'W-4' });
  const VouID = await save('Purchase', supplier, { goods: [[ProductID, 50]] });
  const details = { FromWarehouseID: shop, ToWarehouseID: godown };
  await save('Stock Transfer', 0, { goods: [[ProductID, 50]], details });
  // `Agreed` holds the questions to which somebody has said yes, in the very words in which they
  // were asked.
  const receive = async (Qty: number, Agreed: string[] = []) => {
    const { VVDTO, BDList } = await open(VouID);
    const { BDDTO } = await ask('CalculateAllValues', { BDJSON: [{ ...BDList[0], Qty }], VVDTO });
    VVDTO.TDTO.Amount = Math.round(BDDTO.NetAmount);
    return ask('SaveVoucher', { VVDTO, BDList: [{ ...BDList[0], Qty, ...BDDTO }], Agreed });
  };
  // All 50 were carried to the godown, so the shop stands at 0. A receipt of 46 instead of 50
  // takes 4 more from it.
  const question = 'Goods of this voucher have left already. Then -4 of "Flat Wire" in "Main Store" would be in stock.';
  expect(await receive(46)).toMatchObject({ Message: question, AsksFirst: true });
  expect((await receive(46, [question])).Message).toBe('');
  // What is missing there already is no news, and neither is what was sold before it was bought.
  expect((await receive(46)).Message).toBe('');
  // This brings all 50 back, -4 + 50 = 46, and the sale takes the shop to 0. A receipt of 40
  // instead of 46 then makes it -6, but now the goods were sold and lie on no other shelf, so
  // nobody is asked.
  await save('Stock Transfer', 0, {
    goods: [[ProductID, 50]],
    details: { FromWarehouseID: godown, ToWarehouseID: shop },
  });
  await save('GST Invoice', customer, { goods: [[ProductID, 46]] });
  expect((await receive(40)).Message).toBe('');
});

test('so it is when they have gone to two branches', async () => {
  const { ProductID: _, ...other } = store.get('Product', wire)!;
  const { ProductID } = store.put('Product', { ...other, ProductName: 'Bell Wire', AliasName: 'W-5' });
  const VouID = await save('Purchase', supplier, { goods: [[ProductID, 50]] });
  // Together the branches get 30 + 20, the whole purchase, so the shop is at 0 and deleting the
  // purchase would leave it at -50.
  for (const [LocationName, Qty] of [
    ['Adyar', 30],
    ['Mylapore', 20],
  ] as const) {
    await ask('SaveLocation', { LMDTO: { LocationName } });
    const LocationTransferID = store.find('Location', LocationName)!.LocationID;
    await save('Location Outward', 0, { goods: [[ProductID, Qty]], bill: { LocationTransferID } });
  }
  expect(await ask('DeleteVoucher', { VouID })).toMatchObject({
    Message: expect.stringContaining('Then -50 of "Bell Wire" in "Main Store"'),
    AsksFirst: true,
  });
});

test('a warehouse in which goods lie is closed only on purpose', async () => {
  const { Revision: _, ...warehouse } = store.get('Warehouse', godown)!;
  // The godown still holds goods of the purchase in the hook. As no agreement is sent along, the
  // answer is a question and the warehouse stays open, which the next test needs for its purchase.
  const close = () => ask('SaveWarehouse', { WarehouseDTO: { ...warehouse, IsInactive: true } });
  const { Message, AsksFirst } = await close();
  expect([Message, AsksFirst]).toEqual([expect.stringMatching(/^Goods lie in/), true]);
  expect(store.get('Warehouse', godown)!.IsInactive).toBeFalsy();
});

test('goods that have left a warehouse which is closed by now are still taken from there', async () => {
  const { ProductID: _, ...other } = store.get('Product', wire)!;
  const { ProductID } = store.put('Product', { ...other, ProductName: 'Copper Wire', AliasName: 'W-3' });
  const places: [number, number][] = [
    [shop, 3],
    [godown, 9],
  ];
  await divided('Purchase', supplier, [[ProductID, 12]], places);
  const sold = await divided('GST Invoice', customer, [[ProductID, 4]], [[godown, 4]]);
  const warehouse = store.get('Warehouse', godown)!;
  // This goes straight to the store, since SaveWarehouse would ask first while goods lie there.
  store.put('Warehouse', { ...warehouse, IsInactive: true });
  onTestFinished(() => void store.put('Warehouse', warehouse));
  const { VVDTO, BDList } = await open(sold.Transaction.VouID);
  const offered = async (splits: Data[]) => {
    const { SLCombo } = await ask('GetWarehouseDetails', { VVDTO, BDDTO: BDList[0], WarehouseInwardJSON: splits });
    return SLCombo.map(({ WarehouseID, Qty, Stock }: Data) => [WarehouseID, Qty, Stock]);
  };
  // A closed warehouse is still offered when a split of the voucher names it, and its stock
  // includes the voucher's own pieces: 9 - 4 + 4 = 9. Without such a split it is left out.
  expect(await offered([{ WarehouseID: godown, Qty: 4 }])).toContainEqual([godown, 4, 9]);
  expect((await offered([])).map(([id]: number[]) => id)).not.toContain(godown);
});
