import { afterAll, expect, onTestFinished, test } from 'vitest';
import { BVDTO } from '../../../src/app/core/records/voucher-dialogs.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { later, today } from '../../basics/time.ts';
import { startClerk } from '../../testing/clerk.ts';

const { ask, database, goOn, open, stop, store, type } = await startClerk();
afterAll(stop);

const [vendor, customer] = [201, 104];
const [piece, pack] = ['PCS', 'BOX'].map((name): number => store.find('UnitName', name)!.ComboID);

/** Goods in batches that are sold by the piece and by the pack. */
function goods(ProductName: string, rates: Data, Unit: number, ofPack: Data = {}): number {
  const { ProductID: _, Units: __, Rates: ___, ...known } = store.get('Product', 1)!;
  const AliasName = ProductName.toUpperCase();
  const product = { ...known, ProductName, AliasName, Barcode: '', UnitID: piece, ProductType: 'MANUAL TRACKING' };
  const own = { SalesRate: 0, MRP: 0, PurchaseRate: 0, CostRate: 0, ...rates };
  return store.put('Product', {
    ...product,
    ...own,
    Units: [
      { ProductUnitID: 1, UnitID: piece, Unit: 1, Conversion: 1, ...own },
      { ProductUnitID: 2, UnitID: pack, ParentUnitID: piece, Unit, Conversion: Unit, ...ofPack },
    ],
  }).ProductID;
}

interface Row {
  state: Data;
  row: Data;
}

async function begin(series: string, party: number, ProductID: number, UnitID = piece): Promise<Row> {
  const { VVDTO: state, BDList } = await type(series, party, { goods: [[ProductID, 0]] });
  const [row] = BDList;
  const asked = { BDJSON: [{ ...row, UnitID }], VVDTO: state, StartsFromSpecificColum: state.ColUnitID };
  const { BDDTO } = await ask('CalculateAllValues', asked);
  return { state, row: { ...row, UnitID, ...BDDTO } };
}

/** Types into the dialog of the batches, cell by cell, and answers the voucher with what comes of it. */
async function choose({ state, row }: Row, typed: Data, batches: Data[] = []): Promise<Data> {
  const asked = { VVDTO: state, BVDTO: BVDTO(), BatchInwardJSON: batches, BDJSON: [row] };
  const { BVDTO: dialog, BatchCombo } = await ask('LoadInitialBatchValues', asked);
  let batch: Data = BatchCombo.find((one: Data) => one.BatchName === typed.of || one.BatchName === typed.BatchName) ?? {
    BillingID: row.BillingID,
  };
  const columns: Data = { PurchaseRate: 'ColRate' };
  for (const [field, value] of Object.entries(typed).filter(([name]) => name !== 'of')) {
    const codes = { ...dialog, CurrentCol: dialog[columns[field] ?? `Col${field}`] };
    const cell = { ...batch, ProductID: row.ProductID, [field]: value };
    const reply = await ask('BatchCellValueChanged', { VVDTO: state, BVDTO: codes, BatchInwardJSON: [cell] });
    expect(reply.Message).toBe('');
    batch = reply.BatchDTO;
  }
  const chosen = { VVDTO: state, BVDTO: dialog, BatchInwardJSON: batches, BDJSON: [batch] };
  const done = await ask('BatchValidateAndProceed', chosen);
  expect(done.Message).toBe('');
  const filled = { VVDTO: state, BDJSON: [{ ...row, Qty: 0 }], BatchInwardJSON: done.BatchCombo };
  const { BDDTO, BatchCombo: BatchInwardJSON } = await ask('BatchAfterUpdateBehaviourWise', filled);
  return { VVDTO: state, BDList: [{ ...row, ...BDDTO }], BatchInwardJSON };
}

async function save(body: Data, answer = /^$/): Promise<number> {
  body.VVDTO.TDTO.Amount = Math.round(body.BDList[0].NetAmount);
  const { Message, Transaction } = await ask('SaveVoucher', body);
  expect(Message).toMatch(answer);
  return Transaction?.VouID;
}

/** What one of a unit costs on a new voucher, if it is of a batch. */
async function rate(series: string, ProductID: number, BatchName: string, UnitID = piece): Promise<number> {
  const party = series.startsWith('Purchase') ? vendor : customer;
  return (await choose(await begin(series, party, ProductID, UnitID), { BatchName, Qty: 1 })).BDList[0].Rate;
}

test('a strip costs what a strip costs, and a tablet what a tablet costs', async () => {
  const setting = store.get('Setting', 1)!;
  onTestFinished(() => void store.put('Setting', setting));
  store.put('Setting', { ...setting, Company: { ...setting.Company, DefaultMargin: 50 } });
  const tablet = goods('Tablet', {}, 10);
  await save(
    await choose(await begin('Purchase', vendor, tablet, pack), { BatchName: 'T1', Qty: 3, PurchaseRate: 100 }),
  );
  expect(await rate('GST Invoice', tablet, 'T1', pack)).toBe(150);
  expect(await rate('GST Invoice', tablet, 'T1')).toBe(15);
  // A strip too many is refused in words that nobody takes for strips.
  const strips = await choose(await begin('GST Invoice', customer, tablet, pack), { of: 'T1', Qty: 3 });
  for (const row of [...strips.BDList, ...strips.BatchInwardJSON]) row.Qty = 4;
  await save(strips, /^Only 30 PCS of batch "T1"/);
  // What goes back without its invoice is claimed for what it has cost.
  expect(await rate('Purchase Return', tablet, 'T1')).toBe(10);
  const scanned = { VVDTO: (await begin('Counter Sale', customer, tablet)).state, BDListJSON: [], BatchInwardJSON: [] };
  scanned.VVDTO.TxtProductCodeText = 'T1';
  expect((await ask('POSSelectProduct', scanned)).BDCombo).toMatchObject([{ Rate: 15, SalesRate: 15 }]);
});

test('a typed mark-up is added to what the goods cost, also where only their row says it, or says it later', async () => {
  const battery = goods('Inverter', {}, 10);
  const { state, row } = await begin('Purchase', vendor, battery);
  const priced = async (Rate: number, { VVDTO, BDList: [one], ...rest }: Data) => {
    const asked = { BDJSON: [{ ...one, Rate }], VVDTO, StartsFromSpecificColum: VVDTO.ColRate };
    const { BDDTO } = await ask('CalculateAllValues', asked);
    return { ...rest, VVDTO, BDList: [{ ...one, Rate, ...BDDTO }] };
  };
  const bought = await priced(10800, { VVDTO: state, BDList: [row] });
  const chosen = await choose({ state, row: bought.BDList[0] }, { BatchName: 'I1', Qty: 1, MarkUp: 30 });
  expect(chosen.BatchInwardJSON).toMatchObject([{ PurchaseRate: 10800, SalesRate: 14040 }]);
  const dearer = await priced(9000, chosen);
  const shown = { ...dearer, BVDTO: BVDTO(), BDJSON: dearer.BDList };
  const { BatchCombo } = await ask('LoadInitialBatchValues', shown);
  expect(BatchCombo).toMatchObject([{ PurchaseRate: 9000, Amount: 9000, SalesRate: 11700 }]);
  await save(dearer);
  expect(await rate('GST Invoice', battery, 'I1')).toBe(11700);
  // Nothing was known of the rate when the mark-up was typed.
  const unpriced = await choose(await begin('Purchase', vendor, battery), { BatchName: 'I2', Qty: 1, MarkUp: 30 });
  await save(await priced(1000, unpriced));
  expect(await rate('GST Invoice', battery, 'I2')).toBe(1300);
});

test.each([
  ['Opening Stock', 0, 150],
  ['Opening Stock', 0, 0],
  ['Stock Inward', vendor, 150],
  ['Stock Inward', vendor, 0],
])('%s in batches is worth the cost that was typed for it', async (series, party, PurchaseRate) => {
  const ProductID = goods(`Lamp of ${series}, ${PurchaseRate}`, { PurchaseRate, SalesRate: 200 }, 10);
  const typed = { BatchName: `L${PurchaseRate}`, Qty: 4, CostRate: 120 };
  const { BDList } = await choose(await begin(series, party, ProductID), typed);
  expect(BDList[0]).toMatchObject({ Rate: 120, Amount: 480 });
});

test('an order of goods that are priced in their batches alone has the price of those that leave next', async () => {
  const syrup = goods('Syrup', {}, 10);
  const ordered = async () => (await type('Sales Order', customer, { goods: [[syrup, 5]] })).BDList[0];
  for (const batch of [
    { BatchName: 'Y1', Expiry: '2099-12-31', SalesRate: 82, MRP: 95 },
    { BatchName: 'Y2', Expiry: today(), SalesRate: 75, MRP: 90 },
    { BatchName: 'Y3', Expiry: '2020-12-31', SalesRate: 60 },
  ])
    await save(await choose(await begin('Purchase', vendor, syrup), { ...batch, Qty: 5, PurchaseRate: 50 }));
  expect(await ordered()).toMatchObject({ Rate: 75, MRP: 90, Amount: 375 });
  expect(await rate('GST Invoice', syrup, 'Y1')).toBe(82);
  await save(await choose(await begin('Purchase', vendor, syrup), { BatchName: 'Y4', Qty: 5, PurchaseRate: 50 }));
  expect(await rate('GST Invoice', syrup, 'Y4')).toBe(75);
});

test('a ring that nobody has priced costs what it weighs, at the price of another one', async () => {
  const ring = goods('Ring', {}, 10);
  for (const batch of [
    { BatchName: 'R1', GrossWeight: 10, SalesRate: 77000 },
    { BatchName: 'R2', GrossWeight: 4 },
  ])
    await save(await choose(await begin('Purchase', vendor, ring), { ...batch, Qty: 1, PurchaseRate: 20000 }));
  expect(await rate('GST Invoice', ring, 'R2')).toBe(30800);
});

test.each([
  ['cheaper than its pieces', 2, 100, 180, { BatchName: 'P1', Qty: 200 }, piece, 180, 2],
  ['typed for a pack', 2, 100, 180, { BatchName: 'P2', Qty: 2, SalesRate: 270 }, pack, 270, 3],
  ['no whole paisa for a piece', 9.96, 12, 119.5, { BatchName: 'P3', Qty: 2 }, pack, 119.5, 9.96],
  ['no whole paisa, bought by the piece', 9.96, 12, 119.5, { BatchName: 'P5', Qty: 24 }, piece, 119.5, 9.96],
  ['a rounded piece, and typed', 1.8, 1000, 1796, { BatchName: 'P6', Qty: 1, SalesRate: 1800 }, pack, 1800, 1.804],
  ['without a price of its own', 9.96, 12, 0, { BatchName: 'P4', Qty: 2, SalesRate: 119.5 }, pack, 119.5, 9.96],
])(
  'a pack has its own price in batches, too: %s',
  async (name, SalesRate, Unit, ofPack, batch, UnitID, one, single) => {
    const ProductID = goods(`Pack ${name}`, { SalesRate, MRP: SalesRate }, Unit, { SalesRate: ofPack, MRP: ofPack });
    await save(await choose(await begin('Purchase', vendor, ProductID, UnitID), { ...batch, PurchaseRate: 1 }));
    expect(await rate('GST Invoice', ProductID, batch.BatchName, pack)).toBe(one);
    expect(await rate('GST Invoice', ProductID, batch.BatchName)).toBe(single);
    // Whoever changes something else in its master leaves its prices as they are.
    const { BatchID } = store.find('Batch', batch.BatchName)!;
    const { BatchTable } = await ask('FillBatchMaster', { BatchID });
    expect(await ask('SaveBatchMaster', { BatchID, BatchDTO: { ...BatchTable, Description: 'Shelf 4' } })).toBe('');
    expect(await rate('GST Invoice', ProductID, batch.BatchName, pack)).toBe(one);
    const stored = store.find('Batch', batch.BatchName)!;
    store.put('Batch', { ...stored, SalesRate: 0, MRP: 0 });
    expect(await rate('GST Invoice', ProductID, batch.BatchName, pack)).toBe(ofPack || 119.52);
  },
);

test.each(['DeleteVoucher', 'CancelVoucher', 'SaveVoucher'])(
  'what a purchase said of a batch goes with it: %s',
  async (way) => {
    const ProductID = goods(`Drops ${way}`, { SalesRate: 70 }, 10);
    const BatchName = `D1 ${way}`;
    const buys = async (batch: Data, UnitID = piece, VouDate = today()) => {
      const begun = await begin('Purchase', vendor, ProductID, UnitID);
      begun.state.TDTO.VouDate = VouDate;
      return save(await choose(begun, { BatchName, Qty: 5, ...batch }));
    };
    // The bill that was entered last counts, also where it lay in a drawer for some days.
    await buys({ PurchaseRate: 30, SalesRate: 90, MRP: 110 });
    await buys({ PurchaseRate: 40, SalesRate: 100, MRP: 120 }, piece, later(today(), -3));
    const VouID = await buys({ PurchaseRate: 500, SalesRate: 1300, MRP: 1500 }, pack);
    expect(await rate('GST Invoice', ProductID, BatchName)).toBe(130);
    if (way === 'SaveVoucher') {
      // The goods were of another batch.
      const { VVDTO: state, BDList } = await open(VouID);
      await save(await choose({ state, row: BDList[0] }, { BatchName: 'D2', Qty: 5, PurchaseRate: 500 }));
    } else expect(await ask(way, { VouID })).toMatch(/^$|Deleted/);
    expect(store.find('Batch', BatchName)).toMatchObject({ PurchaseRate: 40, SalesRate: 100, MRP: 120 });
    // What somebody has typed since stays.
    const again = await buys({ SalesRate: 140 });
    store.put('Batch', { ...store.find('Batch', BatchName), SalesRate: 150 });
    await ask('DeleteVoucher', { VouID: again });
    expect(await rate('GST Invoice', ProductID, BatchName)).toBe(150);
  },
);

test('the bill of a receipt note says what its batches have cost, until a later purchase does', async () => {
  const ProductID = goods('Ointment', { SalesRate: 90 }, 10);
  const batch = { BatchName: 'O1', Qty: 5, PurchaseRate: 60, SalesRate: 100 };
  const note = await save(await choose(await begin('Receipt Note', vendor, ProductID), batch));
  const cost = () => store.find('Batch', 'O1')!;
  const billAt = async (Rate: number, { VVDTO: state, BDList }: Data) => {
    const asked = { BDJSON: [{ ...BDList[0], Rate }], VVDTO: state, StartsFromSpecificColum: state.ColRate };
    const { BDDTO } = await ask('CalculateAllValues', asked);
    return save({ VVDTO: state, BDList: [{ ...BDList[0], Rate, ...BDDTO }] });
  };
  const { VVDTO: state, VMDTO, BDList, number } = await goOn(note, 'Purchase');
  const TDTO = { ...VMDTO.T, VouID: 0, VouNo: number, VoucherTypeID: state.VT.VoucherTypeID, DocNo: 'O 1' };
  const bill = await billAt(65, { VVDTO: { ...state, TDTO }, BDList });
  expect(cost()).toMatchObject({ PurchaseRate: 65, CostRate: 65, SalesRate: 100 });

  const dearer = { ...batch, PurchaseRate: 80, SalesRate: 160 };
  const later = await save(await choose(await begin('Purchase', vendor, ProductID), dearer));
  await billAt(65, await open(bill));
  expect(cost()).toMatchObject({ PurchaseRate: 80, SalesRate: 160 });
  await ask('DeleteVoucher', { VouID: later });
  expect(cost()).toMatchObject({ PurchaseRate: 65, CostRate: 65, SalesRate: 100 });

  await billAt(62, await open(bill));
  expect(cost()).toMatchObject({ PurchaseRate: 62 });
  await ask('DeleteVoucher', { VouID: bill });
  expect(cost()).toMatchObject({ PurchaseRate: 60, CostRate: 60 });
});

test('what is corrected in a purchase counts: the price and the name of a batch', async () => {
  const ProductID = goods('Battery', { SalesRate: 14000 }, 10);
  const first = { BatchName: 'G1', Qty: 5, PurchaseRate: 9000, SalesRate: 1390 };
  const VouID = await save(await choose(await begin('Purchase', vendor, ProductID), first));
  await save(await choose(await begin('GST Invoice', customer, ProductID), { BatchName: 'G1', Qty: 4 }));

  const edit = async (typed: Data, answer?: RegExp) => {
    const { VVDTO: state, BDList } = await open(VouID);
    const [row] = BDList;
    const saved = database.prepare("SELECT data ->> '$.BIList' AS list FROM vouchers WHERE VouID = ?").get(VouID)!;
    const batches = JSON.parse(String(saved.list)).map((batch: Data) => ({ ...batch, BillingID: row.BillingID }));
    await save(await choose({ state, row }, { of: batches[0].BatchName, ...typed }, batches), answer);
  };
  await edit({ SalesRate: 13900 });
  expect(await rate('GST Invoice', ProductID, 'G1')).toBe(13900);
  // Without a price of its own it is sold at that of its product.
  await edit({ SalesRate: 0 });
  expect(await rate('GST Invoice', ProductID, 'G1')).toBe(14000);
  await edit({ SalesRate: 13900 });
  await edit({ BatchName: 'G-1' });
  const lying = () =>
    database
      .prepare('SELECT BatchID, sum(QtyIn - QtyOut) AS pieces FROM movements WHERE ProductID = ? GROUP BY BatchID')
      .all(ProductID)
      .map(({ BatchID, pieces }) => [store.get('Batch', BatchID)!.BatchName, pieces]);
  expect(lying()).toEqual([['G-1', 1]]);

  // A second purchase says anew what the batch costs, and an old one that is saved again does not.
  const again = { BatchName: 'G-1', Qty: 2, SalesRate: 13500 };
  await save(await choose(await begin('Purchase', vendor, ProductID), again));
  await edit({ Qty: 6 });
  expect(await rate('GST Invoice', ProductID, 'G-1')).toBe(13500);
  // Two purchases have brought it now: another name in one of them is another batch.
  await edit({ BatchName: 'G-2' }, /left already.* -2 of batch "G-1"/);
});
