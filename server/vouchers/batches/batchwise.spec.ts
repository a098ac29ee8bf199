/*
 * Checks how goods divided over batches are bought, sold, moved and sent back, by asking a running
 * test server what the screens ask it. A voucher is begun with `begin`, its batches may be read
 * through `offered`, and `save` writes it and answers the server's message; `lying` then counts
 * what the movements leave. All tests share one store and one database, so stock that one leaves
 * is there for the next, and their order matters: T-31 is bought in one test and delivered in a
 * later one. Shared settings are put back by the tests that change them, except that the first
 * leaves batches switched on for all products.
 */
import { afterAll, expect, test } from 'vitest';
import { withoutBatch } from '../../../src/app/core/constants/vocabulary.ts';
import { BVDTO } from '../../../src/app/core/records/voucher-dialogs.ts';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { today } from '../../basics/time.ts';
import { startTestServer } from '../../testing/server.ts';

const { book, ask, stop } = await startTestServer();
afterAll(stop);
const { store, database } = book;

/**
 * The copy drops `ProductID`, so that `store.put` makes a new product instead of writing over
 * product 1. Later tests reuse `known` for articles whose stock must begin empty.
 */
const { ProductID: _, ...known } = store.get('Product', 1)!;
const ProductID: number = store.put('Product', {
  ...known,
  ProductName: 'Tablets',
  AliasName: 'TAB',
  Barcode: '',
}).ProductID;

/** Begins a voucher with one row of an article, as a screen does. */
async function begin(series: string, AccountID: number, article = ProductID): Promise<{ state: Data; row: Data }> {
  // The state that the server answers replaces the first one, and is filled further with the
  // values of the party. A stock transfer has no party and passes 0, so that step is left out for
  // it.
  const VT = store.find('VoucherType', series)!;
  const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: `${today()}T06:00:00.000Z`, VouID: 0, AccountID };
  let state: Data = await ask('GetMaximumVouNo', { VVDTO: { ...VVDTO(), VT, TDTO } });
  state.AMDto = { AccountID };
  if (AccountID) ({ VVDTO: state } = await ask('LoadVoucherAccountComboValues', { VVDTO: state, BDJSON: '[]' }));
  const row = { SNo: 1, ProductID: article };
  const { BDDTO } = await ask('FillVoucherProductDetails', { BDJSON: JSON.stringify([row]), VVDTO: state });
  // What the server answers lies over the typed fields. It brings the `BillingID`, by which
  // batches name the row they belong to.
  return { state, row: { ...row, ...BDDTO } };
}

/**
 * Saves a begun voucher with its one row at a rate of 10, and answers the message, which is empty
 * when it was saved. The amounts are calculated by the server first, as the voucher needs its
 * total before it can be sent. A voucher that was refused can be passed in again with other
 * batches.
 */
async function save({ state, row }: { state: Data; row: Data }, Qty: number, batches: Data[] = []): Promise<string> {
  const BDJSON = JSON.stringify([{ ...row, Qty, Rate: 10 }]);
  const { BDDTO } = await ask('CalculateAllValues', { BDJSON, VVDTO: state, StartsFromSpecificColum: 1 });
  const item = { ...row, Qty, Rate: 10, ...BDDTO };
  // The row is the only one, so its rounded net amount is the total of the voucher. This writes
  // into the caller's state.
  state.TDTO.Amount = Math.round(item.NetAmount);
  return (await ask('SaveVoucher', { VVDTO: state, BDList: [item], BatchInwardJSON: batches })).Message;
}

/** Opens the dialog in which the row is divided over batches. */
const divide = ({ state, row }: { state: Data; row: Data }): Promise<Data> =>
  ask('LoadInitialBatchValues', { VVDTO: state, BVDTO: BVDTO(), BatchInwardJSON: '[]', BDJSON: [row] });
const offered = async (voucher: { state: Data; row: Data }): Promise<Data[]> => (await divide(voucher)).BatchCombo;
/**
 * Adds up what came in less what left, for each batch over all warehouses. Goods without a batch
 * find none in the store and get an empty name, so 10 bought and 2 sold of them read as ['', 8].
 */
const lying = () =>
  database
    .prepare('SELECT BatchID, sum(QtyIn - QtyOut) AS pieces FROM movements WHERE ProductID = ? GROUP BY BatchID')
    .all(ProductID)
    .map(({ BatchID, pieces }) => [store.get('Batch', BatchID)?.BatchName ?? '', pieces]);

test('all products in batches: what came before stays sellable, and what comes now has one', async () => {
  expect(await save(await begin('Purchase', 201), 10)).toBe('');
  // Nobody can choose that any more while goods lie there without batches. Older books have done so.
  const SetupMode = 'GlobalCompanySettings';
  const change = { Field: 'MaintainBatchwiseForAllProducts', SettingValue: 'Yes', IsChanged: true };
  const told = await ask('SaveCompanySettingComboValues', { SetupMode, CompanySettingComboList: [change] });
  expect(told.Message).toMatch(/^Goods lie here without batches, such as/);
  const setting = store.get('Setting', 1)!;
  // The request has just refused this setting, so the test writes it into the store directly, past
  // that check. It stays on for the tests that follow.
  store.put('Setting', { ...setting, Company: { ...setting.Company, MaintainBatchwiseForAllProducts: true } });

  const purchase = await begin('Purchase', 201);
  expect(purchase.row.EnableBatchPopup).toBe(true);
  // The quantity is 5, but no batch comes with it. The refusal writes nothing, so the same
  // purchase is saved below once its batch is named.
  expect(await save(purchase, 5)).toBe('Choose the batch of "Tablets".');
  const { BillingID } = purchase.row;
  const BatchName = 'T-27';
  // The batch has a name and no `BatchID`, as it is new: this purchase brings it into being.
  expect(await save(purchase, 5, [{ BillingID, ProductID, BatchName, Qty: 5, PurchaseRate: 10 }])).toBe('');

  const sale = await begin('GST Invoice', 104);
  const lots = await offered(sale);
  // The 10 pieces from before the setting are offered as a lot of their own, beside the 5 of the
  // new batch.
  expect(lots.map(({ BatchName, Stock }) => [BatchName, Stock])).toEqual([
    [withoutBatch.BatchName, 10],
    [BatchName, 5],
  ]);
  // Whoever presses Enter alone has not said that none are sold.
  const dialog = { ...BVDTO(), TxtQtyText: 3, IsOutward: true };
  const ended = { VVDTO: sale.state, BVDTO: dialog, BatchInwardJSON: '[]', BDJSON: lots };
  expect((await ask('BatchValidateAndProceed', ended)).Message).toContain('3 are to be divided');
  // Sends the dialog again with some of its fields changed and with other rows. The voucher stays
  // the same, so the answers differ only by what was typed.
  const proceed = async (shown: Data, rows: Data[]) =>
    ask('BatchValidateAndProceed', { ...ended, BVDTO: { ...dialog, ...shown }, BDJSON: rows });
  const [first, ...others] = lots;
  const twoOfFirst = [{ ...first, Qty: 2 }, ...others];
  expect((await proceed({}, twoOfFirst)).Message).toContain('3 are to be divided, and 2 are.');
  // Now 2 are sold and 1 is free. Two pieces in the first lot cover the sold ones alone, so the
  // free one is still asked for until a row has it in `Free`.
  const free = { TxtQtyText: 2, TxtFreeText: 1 };
  expect((await proceed(free, twoOfFirst)).Message).toContain('1 free are to be divided.');
  expect((await proceed(free, [{ ...first, Qty: 2, Free: 1 }, ...others])).Message).toBe('');
  // The counter takes what was typed above from the batch in hand, as long as that has enough.
  expect((await proceed({ IsPOSMode: true, CurrentIndex: 1 }, lots)).BatchCombo).toMatchObject([{ BatchName, Qty: 3 }]);
  // Neither lot holds 60, the larger having 10, so the counter cannot take them from one batch and
  // has to ask.
  expect((await proceed({ IsPOSMode: true, TxtQtyText: 60 }, lots)).Message).toContain('60 are to be divided');
  expect((await proceed({ IsPOSMode: true, TxtQtyText: 0 }, lots)).BatchCombo).toHaveLength(1);
  // What the dialog accepted counts only when its rows are sent along with the voucher. Here none
  // are, so the sale is refused.
  expect(await save(sale, 3)).toBe('Choose the batch of "Tablets".');
  expect(
    await save(sale, 3, [
      { ...lots[0], Qty: 2 },
      { ...lots[1], Qty: 1 },
    ]),
  ).toBe('');
  // Of the 3 sold, 2 came from goods without a batch and 1 from T-27: 10 - 2 = 8 and 5 - 1 = 4.
  expect(lying()).toEqual([
    ['', 8],
    [BatchName, 4],
  ]);
});

/** Whether purchases and invoices name one warehouse for all of their goods. */
function namesOne(isOn: boolean): void {
  for (const name of ['Purchase', 'GST Invoice']) {
    const { VoucherTypeID } = store.find('VoucherType', name)!;
    store.put('VoucherSettings', { VoucherTypeID, EnableVoucherWiseWarehouseSelection: isOn });
  }
}

test('batches follow the one warehouse of their voucher, also when it is named after them', async () => {
  namesOne(true);
  const lot = { ProductID, BatchName: 'T-28', PurchaseRate: 10, QueryWarehouseID: 1 };
  // Saves a voucher of one piece that names `warehouse`, while its batch still names warehouse 1
  // unless `batch` says otherwise. Where the two differ, the result shows which of them holds.
  const from = async (name: string, party: number, warehouse: number, batch: Data) => {
    const { state, row } = await begin(name, party);
    state.BMDDTO.FromWarehouseID = warehouse;
    return save({ state, row }, 1, [{ ...lot, ...batch, BillingID: row.BillingID, Qty: 1 }]);
  };
  // The voucher names warehouse 2 and the batch 1. The goods must lie in 2 afterwards, on which
  // both sales below depend.
  expect(await from('Purchase', 201, 2, {})).toBe('');
  const { BatchID } = store.find('Batch', lot.BatchName)!;
  // The batch points to warehouse 2, where the piece lies, but the invoice names 1. The invoice
  // wins, and there is nothing in 1.
  expect(await from('GST Invoice', 104, 1, { BatchID, QueryWarehouseID: 2 })).toBe(
    'Nothing of batch "T-28" is in stock.',
  );
  // The other way round: the batch still says 1 and the invoice 2, so the piece is found.
  expect(await from('GST Invoice', 104, 2, { BatchID })).toBe('');
  namesOne(false);
});

test('an invoice still offers its batch, also from a warehouse that others leave out', async () => {
  const purchase = await begin('Purchase', 201);
  const lot = { ProductID, BatchName: 'T-31', PurchaseRate: 10, QueryWarehouseID: 2 };
  expect(await save(purchase, 5, [{ ...lot, BillingID: purchase.row.BillingID, Qty: 5 }])).toBe('');
  const sale = await begin('GST Invoice', 104);
  const own = (await offered(sale)).find(({ BatchName }) => BatchName === lot.BatchName);
  expect(await save(sale, 2, [{ ...own, Qty: 2 }])).toBe('');
  // Ids grow, so the highest is that of the invoice just saved. It is opened again below.
  const { VouID } = database.prepare('SELECT max(VouID) AS VouID FROM vouchers').get()!;
  const depot = store.get('Warehouse', 2)!;
  const isOffered = async () =>
    (await offered(await begin('GST Invoice', 104))).some(({ BatchName }) => BatchName === lot.BatchName);
  expect(await isOffered()).toBe(true);
  store.put('Warehouse', { ...depot, IsInactive: true });
  // A new invoice no longer offers the batch, as nothing is sold from an inactive warehouse,
  // though 3 of its 5 pieces still lie there.
  expect(await isOffered()).toBe(false);

  namesOne(true);
  const { VVDTO: state, VMDTO } = await ask('FillVoucherDetails', { VVDTO: { ...VVDTO(), TDTO: { VouID } } });
  const [row] = VMDTO.BDList;
  // The dialog reads the voucher's id and its warehouse from the state. Without the id it could
  // not leave out what this invoice has taken itself.
  Object.assign(state, { TDTO: VMDTO.T, BMDDTO: VMDTO.BMD });
  // Answers whether one warehouse holds for the whole voucher, followed by the warehouse and stock
  // of the rows that have a quantity.
  const opens = async () => {
    const asked = { VVDTO: state, BVDTO: BVDTO(), BatchInwardJSON: VMDTO.BIList, BDJSON: [row] };
    const { BVDTO: shown, BatchCombo } = await ask('LoadInitialBatchValues', asked);
    const chosen = BatchCombo.filter(({ Qty }: Data) => Qty);
    return [shown.VoucherWiseWarehouseEnabled, ...chosen.map((batch: Data) => [batch.QueryWarehouseID, batch.Stock])];
  };
  // Warehouse 2 is inactive by now, yet the invoice keeps its own batch. The stock is told as 5:
  // the 3 that lie there and the 2 that this invoice took.
  expect(await opens()).toEqual([false, [2, 5]]);
  // The warehouse is active again before the next look, so that the batch can disappear only
  // because the voucher names another one.
  store.put('Warehouse', depot);
  // Named anew, the warehouse holds for this batch too, of which nothing lies there.
  state.BMDDTO.FromWarehouseID = 3;
  expect(await opens()).toEqual([true]);
  namesOne(false);
});

test('goods that come back in parts are called by their own batches', async () => {
  const sale = await begin('GST Invoice', 104);
  const [first, second] = await offered(sale);
  expect(
    await save(
      sale,
      2,
      [first, second].map((lot) => ({ ...lot, Qty: 1 })),
    ),
  ).toBe('');
  const { BillingID } = database.prepare('SELECT max(BillingID) AS BillingID FROM items').get()!;
  const names: string[] = [];
  // Both returns are only prepared and never saved, so the second still finds both pieces open.
  for (const ImportQty of [1, 2]) {
    const { state } = await begin('Sales Return', 104);
    const taken = { VVDTO: state, ListOfRData: [{ BillingID, ImportQty }], BDJSON: [] };
    names.push((await ask('PendingItemsValidateAndProceed', taken)).BDCombo[0].BatchName);
  }
  const called = [first, second].map(({ BatchID, BatchName }) => (BatchID === withoutBatch.BatchID ? '' : BatchName));
  // One piece comes back in the first batch, two come back in both. Goods without a batch add no
  // name: if the two lots were such goods and T-27, the names would be an empty one and then T-27.
  expect(names).toEqual([called[0], called.filter(Boolean).join(', ')]);
});

test('of two rings that were bought together, the one goes back that still lies there', async () => {
  const purchase = await begin('Purchase', 201);
  const { BillingID } = purchase.row;
  // One row of 2 pieces is divided over two batches of 1, so a return of a single piece has to
  // settle on one of them.
  const rings = ['T-50', 'T-51'].map((BatchName) => ({ BillingID, ProductID, BatchName, Qty: 1, PurchaseRate: 10 }));
  expect(await save(purchase, 2, rings)).toBe('');
  const bought = database.prepare('SELECT max(BillingID) AS BillingID FROM items').get()!;
  // Asks for one piece to go back, without saving it. The purchase thus stays wholly open, and
  // only the sale in between can change the second answer.
  const goesBack = async () => {
    const taken = { VVDTO: (await begin('Purchase Return', 201)).state, ListOfRData: [{ ...bought, ImportQty: 1 }] };
    const { BDCombo, BatchCombo } = await ask('PendingItemsValidateAndProceed', { ...taken, BDJSON: [] });
    return [BDCombo[0].BatchName, ...BatchCombo.map(({ BatchName }: Data) => BatchName)];
  };
  expect(await goesBack()).toEqual(['T-50', 'T-50']);
  const sale = await begin('GST Invoice', 104);
  const sold = (await offered(sale)).find(({ BatchName }) => BatchName === 'T-50')!;
  expect(await save(sale, 1, [{ ...sold, Qty: 1 }])).toBe('');
  expect(await goesBack()).toEqual(['T-51', 'T-51']);
});

test('delivered goods are billed as they were delivered, not chosen from the shelf again', async () => {
  const note = await begin('Delivery Note', 104);
  const last = (await offered(note)).find(({ BatchName }) => BatchName === 'T-31')!;
  // All that is left of T-31 goes out with the note. An invoice that wanted the batch chosen from
  // stock again would find none of it.
  expect(await save(note, last.Stock, [{ ...last, Qty: last.Stock }])).toBe('');
  const { BillingID } = database.prepare('SELECT max(BillingID) AS BillingID FROM items').get()!;
  const { state } = await begin('GST Invoice', 104);
  const taken = { VVDTO: state, ListOfRData: [{ BillingID, ImportQty: 1 }], BDJSON: [] };
  const { BDCombo } = await ask('PendingItemsValidateAndProceed', taken);
  expect(BDCombo[0].EnableBatchPopup).toBe(false);
  const { VouID } = database.prepare('SELECT max(VouID) AS VouID FROM vouchers').get()!;
  const invoice = await ask('FillVoucherDetails', { VVDTO: { ...state, ImportMode: true, TDTO: { VouID } } });
  // Taking over the whole note must give the same as taking one row of it: no choice of batches,
  // and none sent along.
  expect(invoice.VMDTO).toMatchObject({ BDList: [{ EnableBatchPopup: false }], BIList: [] });
});

test('an order takes the batch that lies there, where there is no other', async () => {
  const { ProductID: other } = store.put('Product', {
    ...known,
    ProductName: 'Plaster',
    AliasName: 'PLA',
    Barcode: '',
  });
  const buy = async (BatchName: string) => {
    const purchase = await begin('Purchase', 201, other);
    const batch = { BillingID: purchase.row.BillingID, ProductID: other, BatchName, Qty: 5, PurchaseRate: 10 };
    expect(await save(purchase, 5, [batch])).toBe('');
  };
  const order = await begin('Sales Order', 104, other);
  expect(await save(order, 4)).toBe('');
  // With `max` in the query, SQLite takes the bare `VouID` from the row that has the highest
  // `BillingID`, so both belong to the order just saved.
  const { VouID, BillingID } = database.prepare('SELECT VouID, max(BillingID) AS BillingID FROM items').get()!;
  const { state } = await begin('GST Invoice', 104);
  // Takes the order over in two ways, by a quantity of its row and as a whole document. It answers
  // the batch names of both, then the quantities of both.
  const goOn = async (ImportQty: number) => {
    const taken = { VVDTO: state, ListOfRData: [{ BillingID, ImportQty }], BDJSON: [] };
    const { BDCombo, BatchCombo } = await ask('PendingItemsValidateAndProceed', taken);
    const { VMDTO } = await ask('FillVoucherDetails', { VVDTO: { ...state, ImportMode: true, TDTO: { VouID } } });
    const named = [BDCombo, VMDTO.BDList].map(([row]: Data[]) => row.BatchName ?? '');
    return [...named, ...[BatchCombo, VMDTO.BIList].map((list: Data[]) => list.map(({ Qty }) => Qty))];
  };
  await buy('P-1');
  // P-1 is the only batch with stock, and its 5 pieces are enough either way: 3 as typed for the
  // row, 4 as ordered for the whole.
  expect(await goOn(3)).toEqual(['P-1', 'P-1', [3], [4]]);
  await buy('P-2');
  // With P-2 there are two batches to choose from, so neither way picks one and the rows stay
  // without a name.
  expect(await goOn(3)).toEqual(['', '', [], []]);
});

test('whoever buys medicines is asked until when they last', async () => {
  const setting = store.get('Setting', 1)!;
  const purchase = await begin('Purchase', 201);
  for (const [BusinessVertical, isAsked] of [
    ['GROCERY STORE', false],
    ['PHARMACY', true],
    ['PHARMA & HEALTHCARE', true],
  ]) {
    store.put('Setting', { ...setting, Company: { ...setting.Company, BusinessVertical } });
    expect((await divide(purchase)).BVDTO.ExpiryDateVisible).toBe(isAsked);
  }
  store.put('Setting', setting);
});

test('what expires first is offered first, and goods that have all expired say so', async () => {
  const { state, row } = await begin('GST Invoice', 104);
  const { ProductID: other } = store.put('Product', { ...known, ProductName: 'Syrup', AliasName: 'SYR', Barcode: '' });
  const buy = async (BatchName: string, Expiry: string) => {
    const purchase = await begin('Purchase', 201, other);
    const batch = { BillingID: purchase.row.BillingID, ProductID: other, BatchName, Qty: 5, PurchaseRate: 10, Expiry };
    expect(await save(purchase, 5, [batch])).toBe('');
  };
  // The invoice was begun with another article, and its row is pointed at the syrup. It is never
  // saved, so it can ask again after each purchase.
  const sold = { state, row: { ...row, ProductID: other } };
  await buy('S-1', '2020-01-31');
  // A purchase may bring in goods that have expired, but they are the only ones here, so the sale
  // gets the reason instead of an empty list.
  expect((await divide(sold)).Message).toBe('Batch "S-1" expired on 31/01/2020.');
  await buy('S-2', '');
  await buy('S-3', '2099-01-31');
  await buy('S-4', '2098-01-31');
  // Its last day is one on which it is sold.
  await buy('S-5', today());
  // From the nearest date to the farthest: today, 2098, 2099. S-2 has no expiry date and comes
  // last, and S-1 is left out because it has expired.
  expect((await offered(sold)).map(({ BatchName }) => BatchName)).toEqual(['S-5', 'S-4', 'S-3', 'S-2']);
});

test('a purchase of metal asks what a piece weighs, and a sale tells it', async () => {
  const setting = store.get('Setting', 1)!;
  const purchase = await begin('Purchase', 201);
  expect((await divide(purchase)).BVDTO.AvgWgtVisible).toBe(false);
  store.put('Setting', { ...setting, PMSetup: { ...setting.PMSetup, EnableMetal: true } });
  expect((await divide(purchase)).BVDTO.AvgWgtVisible).toBe(true);
  // What was never weighed has no column for it.
  expect((await divide(await begin('GST Invoice', 104))).BVDTO.AvgWgtVisible).toBe(false);
  const { BillingID } = purchase.row;
  const batch = { BillingID, ProductID, BatchName: 'T-29', Qty: 5, PurchaseRate: 10, AvgWeight: 2.5 };
  expect(await save(purchase, 5, [batch])).toBe('');
  const sale = await begin('GST Invoice', 104);
  // Now that T-29 has a weight of 2.5, the same sale dialog that had no column for it a moment ago
  // shows one.
  expect((await divide(sale)).BVDTO.AvgWgtVisible).toBe(true);
  const lots = await offered(sale);
  expect(lots.find(({ BatchName }) => BatchName === 'T-29')).toMatchObject({ AvgWeight: 2.5 });
  store.put('Setting', setting);
});

test('the counter sells what has no batch as long as there is nothing else, and then asks', async () => {
  const VT = store.list('VoucherType').find(({ Kind }) => Kind === 'Counter Sale')!;
  const state = { ...VVDTO(), VT, TDTO: { VoucherTypeID: VT.VoucherTypeID } };
  // Types the alias that the article got at the top. `more` holds what a person has chosen after
  // being asked.
  const scan = (more: Data) =>
    ask('POSSelectProduct', {
      VVDTO: { ...state, TxtProductCodeText: 'TAB', ...more },
      BDListJSON: '[]',
      BatchInwardJSON: '[]',
    });
  // Several lots of the article have stock, so the counter adds no row yet and asks for the batch.
  const { VVDTO: asked } = await scan({});
  expect(asked).toMatchObject({ ShowBatchPopup: true, ProductID });
  const chosen = await scan({ ProductID, BatchID: withoutBatch.BatchID, WarehouseID: 1 });
  expect(chosen.BatchCombo).toMatchObject([{ BatchID: withoutBatch.BatchID, Qty: 1 }]);
  // Empties the batches without selling them: a purchase of 5 in and 0 out becomes 5 and 5, a sale
  // of 0 in and 1 out becomes 0 and 0. Goods without a batch have no id above 0 and keep their
  // stock, so they are the only lot left for the scan below.
  database.prepare('UPDATE movements SET QtyOut = QtyIn WHERE ProductID = ? AND BatchID > 0').run(ProductID);
  expect((await scan({})).BatchCombo).toMatchObject([{ BatchID: withoutBatch.BatchID, Qty: 1 }]);
});

test('a jeweller sells by weight: rows weigh what the pieces of their batches do', async () => {
  const setting = store.get('Setting', 1)!;
  store.put('Setting', { ...setting, Company: { ...setting.Company, BusinessVertical: 'JEWELLERY (RETAIL)' } });
  const ring = store.put('Batch', { ProductID, BatchName: 'Ring 7', GrossWeight: 8.25, NetWeight: 8 });
  // The voucher has to begin after the setting was changed, because its state says whether the
  // weights are shown.
  const { state, row } = await begin('GST Invoice', 104);
  expect(state.GrossWeightVisible).toBe(true);
  const batch = { ...ring, BillingID: row.BillingID, Qty: 2 };
  const { BDDTO } = await ask('BatchAfterUpdateBehaviourWise', {
    VVDTO: state,
    BDJSON: [row],
    BatchInwardJSON: [batch],
  });
  // The weights of one piece are multiplied by the 2 pieces: 2 × 8.25 = 16.5 and 2 × 8 = 16.
  expect(BDDTO).toMatchObject({ Qty: 2, GrossWeight: 16.5, NetWeight: 16 });
  store.put('Setting', setting);
});

test('older vouchers are changed, and their goods come back, without a batch', async () => {
  const setting = store.get('Setting', 1)!;
  const everyBatch = (MaintainBatchwiseForAllProducts: boolean) =>
    store.put('Setting', { ...setting, Company: { ...setting.Company, MaintainBatchwiseForAllProducts } });
  // With the setting off, a sale without a batch is accepted, as in the time before batches. Then
  // it is switched on again, and what follows must cope with that older sale.
  everyBatch(false);
  const sale = await begin('GST Invoice', 104);
  expect(await save(sale, 2)).toBe('');
  everyBatch(true);
  const sold = database
    .prepare('SELECT VouID, BillingID FROM items WHERE ProductID = ? ORDER BY VouID DESC')
    .get(ProductID)!;
  const before = lying()[0][1];

  const { state } = await begin('Sales Return', 104);
  const taken = { VVDTO: state, ListOfRData: [{ BillingID: sold.BillingID, ImportQty: 1 }], BDJSON: [] };
  const { BDCombo, BatchCombo } = await ask('PendingItemsValidateAndProceed', taken);
  expect(BatchCombo).toMatchObject([{ ...withoutBatch, Qty: 1 }]);
  // This return has its rows from the older sale, already calculated, so it does not go through
  // `save` and sets its own total.
  state.TDTO.Amount = Math.round(BDCombo[0].NetAmount);
  expect((await ask('SaveVoucher', { VVDTO: state, BDList: BDCombo, BatchInwardJSON: BatchCombo })).Message).toBe('');
  expect(lying()[0]).toEqual(['', Number(before) + 1]);

  const { VVDTO: shown, VMDTO } = await ask('FillVoucherDetails', {
    VVDTO: { ...VVDTO(), TDTO: { VouID: sold.VouID } },
  });
  const { BDList } = await ask('EditVoucher', { VouID: sold.VouID });
  const changed = { ...shown, TDTO: { ...VMDTO.T, Remarks: 'changed' }, BMDTO: VMDTO.BM, BMDDTO: VMDTO.BMD };
  // No batches are sent along, and a new sale would be refused for that. This one was saved
  // without any, and may be changed without them.
  expect((await ask('SaveVoucher', { VVDTO: changed, BDList })).Message).toBe('');
});

test('a batch that was sold meanwhile is taken back only by somebody who means it', async () => {
  const purchase = await begin('Purchase', 201);
  const lot = { ProductID, BatchName: 'T-40', PurchaseRate: 10 };
  expect(await save(purchase, 5, [{ ...lot, BillingID: purchase.row.BillingID, Qty: 5 }])).toBe('');
  const VouID = Number(database.prepare('SELECT max(VouID) AS id FROM vouchers').get()!.id);
  const sale = await begin('GST Invoice', 104);
  const own = (await offered(sale)).find(({ BatchName }) => BatchName === lot.BatchName);
  expect(await save(sale, 4, [{ ...own, Qty: 4 }])).toBe('');

  const { VVDTO: state, VMDTO } = await ask('FillVoucherDetails', { VVDTO: { ...VVDTO(), TDTO: { VouID } } });
  // Saves the opened purchase again under its own id, with its row and its batch at the new
  // quantity.
  const smaller = (Qty: number) =>
    save({ state: { ...state, TDTO: VMDTO.T, BMDTO: VMDTO.BM }, row: VMDTO.BDList[0] }, Qty, [
      { ...VMDTO.BIList[0], Qty },
    ]);
  const question = (left: number) =>
    `Goods of this voucher have left already. Then ${left} of batch "T-40" of "Tablets" would be in stock.`;
  // Of the 5 bought, 4 are sold. A purchase of 3 would leave 3 - 4 = -1, while cancelling or
  // deleting it would leave 0 - 4 = -4.
  expect(await smaller(3)).toBe(question(-1));
  const asked = { Message: question(-4), AsksFirst: true };
  for (const operation of ['CancelVoucher', 'DeleteVoucher']) expect(await ask(operation, { VouID })).toEqual(asked);
  const left = () => lying().find(([name]) => name === lot.BatchName);
  // Still 5 - 4 = 1, so none of the questions above has changed anything before it was answered.
  expect(left()).toEqual([lot.BatchName, 1]);
  // Lowered to 4, the purchase just covers the 4 sold. That leaves 0, which needs no question.
  expect(await smaller(4)).toBe('');
  // The answer repeats the question word for word, with the same number in it. Only then do the
  // goods go, and the stock falls below zero.
  expect(await ask('CancelVoucher', { VouID, Agreed: [question(-4)] })).toBe('');
  expect(left()).toEqual([lot.BatchName, -4]);
});

test.each([
  ['Stock Transfer', 0, 2],
  ['Sales Return', 105, 1],
])('a %s, too, whose goods were sold from where it brought them', async (series, party, warehouse) => {
  const last = () => Number(database.prepare('SELECT max(VouID) AS id FROM vouchers').get()!.id);
  const lot = { ProductID, BatchName: `T-${series}`, PurchaseRate: 10, QueryWarehouseID: 1 };
  const purchase = await begin('Purchase', 201);
  expect(await save(purchase, 5, [{ ...lot, BillingID: purchase.row.BillingID, Qty: 5 }])).toBe('');
  const { BatchID } = store.find('Batch', lot.BatchName)!;
  const move = async (name: string, account: number, Qty: number, QueryWarehouseID: number) => {
    const { state, row } = await begin(name, account);
    // For other vouchers `Object.assign` gets `false`, which adds nothing. Only the transfer names
    // where its goods come from and where they go.
    Object.assign(state.BMDDTO, name === 'Stock Transfer' && { FromWarehouseID: 1, ToWarehouseID: 2 });
    const batch = { ...lot, BatchID, BillingID: row.BillingID, Qty, QueryWarehouseID };
    expect(await save({ state, row }, Qty, [batch])).toBe('');
    return last();
  };
  // Goods can only be returned after they were sold. This also empties the warehouse: otherwise
  // the 5 bought would cover the later sale, and deleting the return would leave enough.
  if (series === 'Sales Return') await move('GST Invoice', 104, 5, 1);
  const brought = await move(series, party, 3, 1);
  await move('GST Invoice', 104, 2, warehouse);
  // The transfer brought 3 into warehouse 2 and 2 were sold there, so without it that warehouse
  // has -2, although more lie in warehouse 1. For the return it is 5 - 5 + 3 - 2 = 1 in warehouse
  // 1, and without its 3 again -2.
  expect(await ask('DeleteVoucher', { VouID: brought })).toMatchObject({
    Message: expect.stringContaining(`Then -2 of batch "${lot.BatchName}"`),
    AsksFirst: true,
  });
});
