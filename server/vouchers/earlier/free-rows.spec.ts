import { afterAll, expect, test } from 'vitest';
import { roundedBefore } from '../../../src/app/core/left-to-pay.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { freshNumbers, startDice } from '../../testing/chance.ts';
import { type Goods, startClerk } from '../../testing/clerk.ts';
import { sum } from '../record/sums-of-rows.ts';

const { ask, save, type, goOn, stock, store, one, stop } = await startClerk();
afterAll(stop);

for (const { VoucherTypeID } of store.list('VoucherType'))
  store.put('VoucherSettings', { VoucherTypeID, FreeQtyRequired: true });

/** Ten are sold, and ten more are free in a row of their own. */
const scheme = (ProductID: number): Data => ({
  goods: [
    [ProductID, 10],
    [ProductID, 0, { Free: 10 }],
  ],
});
/** Somebody who has no open documents yet, and some goods of his own. */
function parties(like: number, name: string): number[] {
  const { AccountID } = store.put('Account', { ...store.get('Account', like), AccountID: 0, AccountName: name });
  const goods = {
    ...store.get('Product', 1),
    ProductID: 0,
    ProductName: `Bulb of ${name}`,
    AliasName: '',
    Barcode: '',
  };
  return [AccountID, store.put('Product', goods).ProductID];
}

const offered = async (series: string, party: number): Promise<Data> => {
  const { VVDTO } = await type(series, party, {});
  const { ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO, BDJSON: '[]' });
  return { VVDTO, lines: ReportData };
};
/** Takes so much of each line that is offered, as far as somebody says it, and answers the rows. */
async function take(series: string, party: number, ...quantities: number[]): Promise<Data> {
  const { VVDTO, lines } = await offered(series, party);
  const ListOfRData = lines.map((line: Data, index: number) => ({ ...line, ImportQty: quantities[index] ?? 0 }));
  const reply = await ask('PendingItemsValidateAndProceed', { VVDTO, ListOfRData, BDJSON: '[]' });
  expect(reply.Message).toBe('');
  return { VVDTO: reply.VVDTO, BDList: reply.BDCombo, BatchInwardJSON: reply.BatchCombo };
}
async function saveTaken(taken: Data, BDList: Data[] = taken.BDList): Promise<string> {
  const { TDTO, Deposits = [] } = taken.VVDTO;
  TDTO.Amount = Math.round(sum(BDList, 'NetAmount') - roundedBefore(Deposits, BDList));
  return (await ask('SaveVoucher', { ...taken, BDList })).Message;
}
const counts = (rows: Data[]) => rows.map(({ Qty, Free }) => [Qty, Free]);

test.each([
  ['Sales Order', 'GST Invoice', 104],
  ['Sales Order', 'Delivery Note', 104],
  ['Delivery Note', 'GST Invoice', 104],
  ['Purchase Order', 'Receipt Note', 201],
  ['Receipt Note', 'Purchase', 201],
])('what is free in a row of a %s comes along into a %s', async (first, then, like) => {
  const [party, product] = parties(like, `${first} and ${then}`);
  const document = await save(first, party, scheme(product));
  const moved = stock(product);
  expect(counts((await goOn(document, then)).BDList)).toEqual([
    [10, 0],
    [0, 10],
  ]);

  // Each part brings its share, and what of that is left out comes with the last one.
  const taken = await take(then, party, 4);
  expect(counts(taken.BDList)).toEqual([
    [4, 0],
    [0, 4],
  ]);
  const [sold, free] = taken.BDList;
  expect(await saveTaken(taken, [sold, { ...free, Free: 3 }])).toBe('');
  expect((await offered(then, party)).lines).toMatchObject([
    { Pending: 6 },
    { Pending: 7, Qty: 10, Rate: 0, IsFree: true },
  ]);
  expect(await saveTaken(await take(then, party, 6))).toBe('');
  expect((await goOn(document, then)).Message).toMatch(/taken over already/);

  const own = one(`SELECT sum(Owned) FROM lying WHERE ProductID = ${product}`);
  const hasMoved = first.endsWith('Note') ? moved : moved + (like === 104 ? -20 : 20);
  expect([stock(product), own]).toEqual([hasMoved, then.endsWith('Note') ? 0 : hasMoved]);
});

const ways = [
  ['Sales Order', 'Delivery Note', 104],
  ['Delivery Note', 'GST Invoice', 104],
  ['Purchase Order', 'Receipt Note', 201],
] as const;
test.each([1, 2, 3, ...freshNumbers])(
  'parts at random bring each free piece once, as soon as it is due: %i',
  async (dice) => {
    const [first, then, like] = ways[dice % 3];
    const roll = startDice(dice);
    const [party, tea] = parties(like, `Tea ${dice}`);
    const [, cup] = parties(like, `Cups ${dice}`);
    const [Qty, Free] = [20 + roll(20), 2 + roll(5)];
    const goods: Goods[] = [
      [tea, Qty, { Free }],
      [cup, 0, { Free }],
    ];
    await save(first, party, { goods });
    const given = { [tea]: 0, [cup]: 0 };
    for (let left = Qty; left > 0;) {
      const part = Math.min(left, 1 + roll(6));
      left -= part;
      const taken = await take(then, party, part);
      for (const { ProductID, Free: pieces } of taken.BDList) given[ProductID] += pieces;
      const due = Math.floor((Free * (Qty - left)) / Qty);
      expect([left, given[tea], given[cup]]).toEqual([left, due, due]);
      expect(await saveTaken(taken)).toBe('');
    }
    expect((await offered(then, party)).lines).toEqual([]);
  },
);

test('who takes an order into one note in two steps brings each free piece once', async () => {
  const [party, tea] = parties(104, 'Teapots');
  await save('Sales Order', party, { goods: [[tea, 20, { Free: 2 }]] });
  const { VVDTO, lines } = await offered('Delivery Note', party);
  let BDJSON: Data[] = [];
  for (const ImportQty of [5, 15]) {
    const ListOfRData = [{ ...lines[0], ImportQty }];
    ({ BDCombo: BDJSON } = await ask('PendingItemsValidateAndProceed', { VVDTO, ListOfRData, BDJSON }));
  }
  expect(counts(BDJSON)).toEqual([
    [5, 0],
    [15, 2],
  ]);
});

test('a part of an order has its free piece, though that is more than its product gives away', async () => {
  const [party, spoon] = parties(104, 'Spoons');
  store.put('Product', { ...store.get('Product', spoon)!, Details: [{ LocationID: 1, MaxDiscountRate: 10 }] });
  await save('Sales Order', party, { goods: [[spoon, 20, { Free: 2 }]] });
  const early = await take('Delivery Note', party, 5);
  expect(await saveTaken(early, [{ ...early.BDList[0], Free: 1 }])).toMatch(/10 % discount at most/);
  for (const pieces of [5, 5]) expect(await saveTaken(await take('Delivery Note', party, pieces))).toBe('');
  expect(await saveTaken(await take('GST Invoice', party, 5, 5))).toBe('');
});

test('free goods leave with the row above them, from one document to the next', async () => {
  const [party, kettle] = parties(104, 'Kettles');
  const [[, iron], [, pen], [, cup]] = ['Irons', 'Pens', 'Cups'].map((name) => parties(104, name));
  const goods: Goods[] = [
    [cup, 0, { Free: 2 }],
    [kettle, 5],
    [iron, 10],
    [pen, 0, { Free: 10 }],
  ];
  await save('Sales Order', party, { goods });
  const rows = ({ BDList }: Data) => BDList.map(({ ProductID, Qty, Free }: Data) => [ProductID, Qty || Free]);
  const note = await take('Delivery Note', party, 0, 5, 4);
  expect(rows(note)).toEqual([
    [kettle, 5],
    [cup, 2],
    [iron, 4],
    [pen, 4],
  ]);
  expect(await saveTaken(note)).toBe('');
  expect(rows(await take('GST Invoice', party, 5))).toEqual([
    [kettle, 5],
    [cup, 2],
  ]);
});

test.each([
  ['GST Invoice', 'Sales Return', 104],
  ['Delivery Note', 'Delivery Return', 104],
  ['Purchase', 'Purchase Return', 201],
])('what was free in a row of a %s comes back with the last of the others', async (first, then, like) => {
  const [party, product] = parties(like, `${first} and ${then}`);
  const before = stock(product);
  await save(first, party, scheme(product));
  const damaged = await take(then, party, 2);
  expect(counts(damaged.BDList)).toEqual([[2, 0]]);
  expect(await saveTaken(damaged)).toBe('');
  const rest = await take(then, party, 8);
  expect(counts(rest.BDList)).toEqual([
    [8, 0],
    [0, 10],
  ]);
  expect(sum(rest.BDList, 'NetAmount')).toBeCloseTo(4 * sum(damaged.BDList, 'NetAmount'), 1);
  expect(await saveTaken(rest)).toBe('');
  expect(stock(product)).toBe(before);
  expect((await offered(then, party)).lines).toEqual([]);
});

test('who brings one piece after another brings no free one until the last', async () => {
  const [party, lamp] = parties(104, 'Lamps');
  await save('GST Invoice', party, { goods: [[lamp, 20, { Free: 2 }]] });
  const back: Data[] = [];
  for (const quantity of [9, 1, 10]) {
    const taken = await take('Sales Return', party, quantity);
    back.push(...taken.BDList);
    expect(await saveTaken(taken)).toBe('');
  }
  expect(counts(back)).toEqual([
    [9, 0],
    [1, 0],
    [10, 2],
  ]);
});

test('free goods that left with a note are billed once, for nothing or at a price after all', async () => {
  const [party, product] = parties(104, 'Gifts');
  const note = await save('Delivery Note', party, { goods: [[product, 0, { Free: 5 }]] });
  const [row] = (await goOn(note, 'GST Invoice')).BDList;
  expect(row).toMatchObject({ Qty: 0, Free: 5 });
  const bill = await take('GST Invoice', party, 3);
  const charged = { ...bill.BDList[0], Qty: 2, Free: 1 };
  const { BDDTO } = await ask('CalculateAllValues', { BDJSON: JSON.stringify([charged]), VVDTO: bill.VVDTO });
  expect(await saveTaken(bill, [{ ...charged, ...BDDTO, Free: 4 }])).toMatch(/^Only 5 of/);
  expect(await saveTaken(bill, [{ ...charged, ...BDDTO }])).toBe('');
  expect(counts((await take('GST Invoice', party, 2)).BDList)).toEqual([[0, 2]]);
  expect(await ask('MarkBillingDetailsAsDeleted', { BillingID: charged.RefBillingID })).toMatch(/already imported/);
});

test.each([
  ['Socks', 0, [[-2, 0]]],
  [
    'Shirts',
    1,
    [
      [-1, 72],
      [-1, 0],
    ],
  ],
])('nobody is paid at the counter for what he got free: %s of which he bought %i', async (name, bought, back) => {
  const [, product] = parties(104, name);
  const neighbour = { AccountName: `Neighbour with ${name}`, GroupID: 22, IsBillwiseOn: true };
  const { AccountID: party } = store.put('Account', neighbour);
  store.put('Product', { ...store.get('Product', product), AliasName: name });
  await save('GST Invoice', party, {
    goods: [[1, 1], [product, 0, { Free: 2 - bought }], ...(bought ? [[product, bought] as Goods] : [])],
  });
  const { VVDTO } = await type('Counter Sale', party, {});
  const scan = (BDListJSON: Data[]) => {
    const state = { ...VVDTO, CmbTypeText: 'RETURN', TxtProductCodeText: name };
    return ask('POSSelectProduct', { VVDTO: state, BDListJSON, BatchInwardJSON: [] });
  };
  const { BDCombo: once } = await scan([]);
  const { BDCombo: BDList } = await scan(once);
  expect(BDList.map(({ Qty, Rate }: Data) => [Qty, Rate])).toEqual(back);
  expect(await saveTaken({ VVDTO }, BDList)).toBe('');
  expect((await scan([])).VVDTO.POSAlertMessage).toMatch(/^All "Bulb of /);
});

test('what came free and is sold does not go back to the supplier', async () => {
  const [vendor, ProductID] = parties(201, 'Scheme');
  await save('Purchase', vendor, { goods: [[ProductID, 10, { Free: 2 }]] });
  await save('GST Invoice', 104, { goods: [[ProductID, 1]] });
  const taken = await take('Purchase Return', vendor, 10);
  expect(counts(taken.BDList)).toEqual([[10, 1]]);
  expect(await saveTaken(taken)).toBe('');
});
