/*
 * Plays the counter against a test server: codes are scanned, the bill grows, and it is saved or
 * goods come back. The variables state, rows and batches hold the open bill and start afresh
 * before each test. Each scan() sends them and puts the rows and batches of the reply in their
 * place, so scans have to run one after the other. What is saved goes through SaveVoucher, and the
 * results are read from the replies or straight from the database. Store and database are shared
 * by all tests, which is why many of them put a changed record back.
 */
import { afterAll, beforeEach, expect, it, onTestFinished } from 'vitest';
import { idOf } from '../../../src/app/core/constants/screens.ts';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { today } from '../../basics/time.ts';
import { withRatesAt } from '../../masters/goods/products.ts';
import { startTestServer } from '../../testing/server.ts';

const { book, call, signIn, stop } = await startTestServer();
afterAll(stop);
const { database, store } = book;
/**
 * Goes along with the calls below: who is signed in, and that he works at location 1 of company 1.
 */
const session = { ...(await signIn('administrator')), Company: { CompanyID: 1, LocationID: 1 } };
const VT = store.list('VoucherType').find(({ Kind }) => Kind === 'Counter Sale')!;

/**
 * The position in the list makes the codes: the lamp is K-0, the wire K-1, the kit K-2, the cable
 * K-3. Only the lamp, at index 0, is kept without batches.
 */
const [lamp, wire, kit, cable] = ['Lamp', 'Wire', 'Kit', 'Cable'].map((name, index) =>
  store.put('Product', {
    ...store.get('Product', 1),
    ProductID: 0,
    ProductName: `${name} of the counter`,
    AliasName: `K-${index}`,
    Barcode: `890000000000${index}`,
    ProductType: index ? 'MANUAL TRACKING' : 'GENERAL',
  }),
);
/**
 * Puts stock into the books without a purchase. The movement hangs on the voucher with the lowest
 * number, and BillingID 0 ties it to no row. All pieces count as owned.
 */
const lay = ({ ProductID, BatchID }: Data, pieces: number, warehouse = 1) => {
  if (pieces)
    database
      .prepare(
        `INSERT INTO movements (VouID, BillingID, VouDate, CompanyID, LocationID, WarehouseID, ProductID, BatchID, QtyIn,
           QtyOut, Owned) SELECT min(VouID), 0, '2026-04-01', 1, 1, ?, ?, ?, ?, 0, ? FROM vouchers`,
      )
      .run(warehouse, ProductID, BatchID, pieces, pieces);
};
/**
 * Each batch asks 50 for itself, which the tests of rates below count on.
 */
const batch = (BatchName: string, { ProductID }: Data, pieces: number): Data => {
  const added = store.put('Batch', { BatchName, ProductID, SalesRate: 50 });
  lay(added, pieces);
  return added;
};
/**
 * One batch number on two products, so the number alone does not say what was scanned. W-77
 * belongs to the cable alone.
 */
const shared = [batch('2026-A', wire, 10), batch('2026-A', kit, 10)];
const single = batch('W-77', cable, 9);

let state: Data;
let rows: Data[];
let batches: Data[];
beforeEach(() => {
  state = { ...VVDTO(), VT, TDTO: { VoucherTypeID: VT.VoucherTypeID }, ScreenID: idOf('POS') };
  rows = [];
  batches = [];
});
async function scan(TxtProductCodeText: string, more: Data = {}): Promise<string> {
  // What a test passes in "more" holds for this scan alone and wins over the state, such as RETURN
  // or a typed rate.
  const asked = { ...state, ...more, TxtProductCodeText };
  const bill = { BDListJSON: JSON.stringify(rows), BatchInwardJSON: JSON.stringify(batches) };
  const reply = await call('POSSelectProduct', { ...session, VVDTO: asked, ...bill });
  // The reply replaces the bill, so a later scan can count on the rows of an earlier one.
  [rows, batches] = [reply.BDCombo, reply.BatchCombo];
  return reply.VVDTO.ErrorMessage;
}

/** Saves what was scanned as a cash bill. */
async function save(BatchInwardJSON: Data[], BMDDTO: Data = {}, who: Data = {}): Promise<Data> {
  const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: `${today()}T00:00:00`, VouID: 0 };
  const asked = { ...VVDTO(), VT, TDTO, IsPOSMode: true, AMDto: {}, BMDTO: { BillType: 'CASH' }, BMDDTO };
  const shown = await call('GetMaximumVouNo', { ...session, VVDTO: asked });
  // The rows are calculated anew before saving, so a quantity or rate that a test has set by hand
  // gets its net amount here.
  const BDList: Data[] = (await call('ReCalculateAllDetails', { ...session, VVDTO: shown, BDListJSON: rows })).BDCombo;
  const Amount = BDList.reduce((total, { NetAmount }) => total + NetAmount, 0);
  const told = { ...shown, TDTO: { ...shown.TDTO, Amount } };
  // Another user given as "who" replaces the administrator but keeps the company. The batches are
  // handed in by the caller, so that a test can leave them out or split them otherwise.
  return call('SaveVoucher', { ...session, ...who, VVDTO: told, BDList, BatchInwardJSON });
}

// The last column is the batch that the row must get, 0 for the lamp. "K-1" needs no batch number,
// since the wire has one batch in stock.
it.each([
  ['a product code, however written', ' k-0 ', lamp, 0],
  ['a barcode', '8900000000000', lamp, 0],
  ['an exact name', 'Lamp of the counter', lamp, 0],
  ['a batch of one product', 'w-77', cable, single.BatchID],
  ['a label that names product and batch', 'K-2 2026-A', kit, shared[1].BatchID],
  ['a product of which one batch is here', 'K-1', wire, shared[0].BatchID],
])('finds %s', async (_, code, product, BatchID) => {
  expect(await scan(code)).toBe('');
  expect(rows).toMatchObject([{ ProductID: product.ProductID, BatchID, Qty: 1 }]);
});

// The text "Lamp of the counter" is now the name of one product and the code of another.
it('bills what was chosen, whatever has its name as a code', async () => {
  const special = { ...lamp, ProductID: 0, ProductName: 'Lamp special', AliasName: lamp.ProductName, Barcode: '' };
  const { ProductID } = store.put('Product', special);
  // A ProductID settles it, as when somebody picks from a list. The next scan has the text alone,
  // and there the code wins over the name.
  expect(await scan(lamp.ProductName, { ProductID: lamp.ProductID })).toBe('');
  expect(await scan(lamp.ProductName)).toBe('');
  expect(rows.map((row) => row.ProductID)).toEqual([lamp.ProductID, ProductID]);
  // Without its code the second lamp no longer answers to the name of the first in later tests.
  store.put('Product', { ...special, ProductID, AliasName: '' });
});

it('names the products that share a batch number, and the code that nobody knows', async () => {
  // Small letters find "2026-A" as well. The order of the two names is left open.
  expect(await scan('2026-a')).toMatch(/Wire.*Kit|Kit.*Wire/);
  expect(await scan('nothing')).toContain('"nothing"');
  // Neither scan has added a row: a code that is not clear bills nothing.
  expect(rows).toEqual([]);
});

it.each([
  ['has locked', { Locked: true }, 'Batch "W-77" is locked.'],
  ['knows to be expired', { Expiry: '2026-11-30' }, 'Batch "W-77" expired on 30/11/2026.'],
])('bills no batch that somebody %s, but takes it back', async (_, change, problem) => {
  store.put('Batch', { ...single, ...change });
  expect(await scan('w-77')).toBe(problem);
  expect(await scan('w-77', { CmbTypeText: 'RETURN' })).toBe('');
  // Later tests scan W-77 again, so it gets its old state back.
  store.put('Batch', single);
});

/**
 * The product stays active as such, and is switched off for location 1, where the session works.
 */
const elsewhere = { Details: [{ LocationID: 1, IsInactive: true }] };
// The flag is written IsInActive on a product, but IsInactive on a batch and in the details of a
// place. The third case reaches an inactive product through the number of its batch.
it.each<[what: string, kind: 'Product' | 'Batch', record: Data, change: Data, code: string, problem: string]>([
  ['an article', 'Product', lamp, { IsInActive: true }, 'K-0', 'No product has the code "K-0".'],
  ['one that this place has no more', 'Product', lamp, elsewhere, 'K-0', 'No product has the code "K-0".'],
  ['the batch of one', 'Product', cable, { IsInActive: true }, 'w-77', 'No product has the code "w-77".'],
  ['a batch', 'Batch', single, { IsInactive: true }, 'w-77', 'No product has the code "w-77".'],
])('sells nothing that is inactive, and takes it back: %s', async (_, kind, record, change, code, problem) => {
  store.put(kind, { ...record, ...change });
  // The refusal is worded as for an unknown code, and repeats the code as it was typed.
  expect(await scan(code)).toBe(problem);
  expect(await scan(code, { CmbTypeText: 'RETURN' })).toBe('');
  store.put(kind, record);
});

it('takes codes that differ in capitals for one, but in older books the exact one wins', async () => {
  // Saves a product, and hides the function of the same name that saves bills.
  const save = (ProductName: string, AliasName: string) =>
    call('SaveProduct', { ...session, PMDTO: { ProductName, AliasName, ChargeType: 'OneTime' }, PUJSON: '[]' });
  const refused = await save('Another lamp', 'k-0');
  expect(refused.Message).toBe('The code "K-0" belongs to "Lamp of the counter".');
  // Put straight into the store, past the check that has just refused this code. Such twins can so
  // exist in the books.
  const twin = store.put('Product', { ...lamp, ProductID: 0, ProductName: 'Twin', AliasName: 'k-0', Barcode: '' });
  for (const [code, { ProductID }] of [
    ['K-0', lamp],
    ['k-0', twin],
  ] as const) {
    // Each code starts an empty bill, so that the one row found is its own.
    rows = [];
    await scan(code);
    expect(rows).toMatchObject([{ ProductID }]);
  }
  store.remove('Product', twin.ProductID);
});

it('says why there is no batch to choose from, and lets the last of a batch come back', async () => {
  // These are the numbers of two more batches of the kit, and hide the batches of the bill.
  const batches = [batch('K-OLD', kit, 2), batch('K-NEW', kit, 2)].map(({ BatchID }) => BatchID);
  // Everything of the kit has gone out, the batch "2026-A" included, so nothing of it lies here.
  database.prepare('UPDATE movements SET QtyOut = QtyIn WHERE ProductID = ?').run(kit.ProductID);
  expect(await scan('K-2')).toBe('No batch of "Kit of the counter" that can be sold is in stock here.');
  expect(await scan('K-2', { CmbTypeText: 'RETURN' })).toBe('');
  const asked = { ...session, VVDTO: { ...state, CmbTypeText: 'RETURN' }, BVDTO: {}, BDJSON: [kit] };
  const { BatchCombo } = await call('LoadInitialBatchValues', asked);
  // For a return all three are offered, although none has stock.
  expect(BatchCombo.map(({ BatchID }: Data) => BatchID)).toEqual([shared[1].BatchID, ...batches]);
  // Two of them can come back at once, though none lies here.
  const counted = { ...asked, BatchInwardJSON: [{ ...BatchCombo[0], Qty: 2 }] };
  expect((await call('BatchCellValueChanged', counted)).Message).toBe('');
  // The only one that lies here need not be the one that comes back: somebody has to say it.
  lay(shared[1], 1, 1);
  rows = [];
  expect(await scan('K-2', { CmbTypeText: 'RETURN' })).toBe('');
  // An empty message with no row means that the choice is still open. A sale would take the single
  // batch in stock by itself, as "K-1" does above.
  expect(rows).toEqual([]);
});

it('takes a batch from where it lies, first from the warehouse of the bill, and never more than there is', async () => {
  // One piece lies in warehouse 1 and two in warehouse 2, from which the bill is made.
  const spread = batch('C-88', cable, 1);
  lay(spread, 2, 2);
  const BMDDTO = { FromWarehouseID: 2 };
  const scans = [1, 2, 3, 4].map(() => 'C-88');
  const told: string[] = [];
  // One after the other, since each scan sends the rows that the last one has returned.
  for (const code of scans) told.push(await scan(code, { BMDDTO }));
  expect(told).toEqual(['', '', '', 'Only 3 of batch "C-88" are in stock.']);
  expect(rows.map(({ Qty }) => Qty)).toEqual([3]);
  // Warehouse 2 is emptied first, then the third piece comes from warehouse 1. The row stays one,
  // with two splits under it.
  expect(batches.map(({ QueryWarehouseID, Qty }) => [QueryWarehouseID, Qty])).toEqual([
    [2, 2],
    [1, 1],
  ]);

  // A row that names its batch alone takes it from the warehouse of the bill.
  expect((await save([], BMDDTO)).Message).toBe('Only 2 of batch "C-88" are in stock.');
  // With its splits the same bill passes, and the movements leave both warehouses as scanned.
  const { Message, Transaction } = await save(batches, BMDDTO);
  expect(Message).toBe('');
  const left = database.prepare('SELECT WarehouseID, sum(QtyOut) AS gone FROM movements WHERE VouID = ? GROUP BY 1');
  expect(left.all(Transaction.VouID).map(({ WarehouseID, gone }) => [WarehouseID, gone])).toEqual([
    [1, 1],
    [2, 2],
  ]);

  // What comes back goes where it was, as far as nobody has brought it back before.
  const series = store.list('VoucherType').find(({ Kind }) => Kind === 'Sale Return')!;
  const header = { VoucherTypeID: series.VoucherTypeID, VouDate: `${today()}T00:00:00`, VouID: 0, AccountID: 1 };
  const asked = { ...VVDTO(), VT: series, TDTO: header, AMDto: { AccountID: 1 }, BMDTO: { BillType: 'CASH' } };
  const begun = await call('GetMaximumVouNo', { ...session, VVDTO: asked });
  // The sale has one row, and the return refers to it by this number.
  const sold = database.prepare('SELECT BillingID FROM items WHERE VouID = ?').get(Transaction.VouID)!.BillingID;
  // Fetches so many pieces of the sold row into a return, saves it, and answers the warehouses
  // they went to. Saving matters: the next call has to find these pieces as already returned.
  const takeBack = async (ImportQty: number): Promise<[number, number][]> => {
    const ListOfRData = [{ BillingID: sold, ImportQty }];
    const back = { ...session, VVDTO: begun, ListOfRData, BDJSON: [] };
    const { BDCombo, BatchCombo } = await call('PendingItemsValidateAndProceed', back);
    const told = { ...begun, TDTO: { ...begun.TDTO, Amount: Math.round(BDCombo[0].NetAmount) } };
    const returned = { ...session, VVDTO: told, BDList: BDCombo, BatchInwardJSON: BatchCombo };
    expect((await call('SaveVoucher', returned)).Message).toBe('');
    return BatchCombo.map((split: Data) => [split.QueryWarehouseID, split.Qty]);
  };
  // The sale took 1 from warehouse 1 and 2 from warehouse 2. Two pieces coming back fill warehouse
  // 1 and one place in warehouse 2, which leaves one place there for the third. The list is
  // evaluated in order, so the first return is saved before the second begins.
  expect([await takeBack(2), await takeBack(1)]).toEqual([
    [
      [1, 1],
      [2, 1],
    ],
    [[2, 1]],
  ]);
});

it.each([
  ['of the batch', true, 50],
  ['of its product, for all batches', false, 70],
])('the rate is the same at the desk and at the counter: that %s', async (_, ApplyRatesFromProductMaster, rate) => {
  const setting = store.get('Setting', 1)!;
  // Puts the setting back even if an expectation below fails.
  onTestFinished(() => void store.put('Setting', setting));
  store.put('Setting', { ...setting, Company: { ...setting.Company, ApplyRatesFromProductMaster } });
  // The product asks 70 and its batch 50, so the rate shows which of them was used.
  store.put('Product', withRatesAt(store, cable, 1, { SalesRate: 70 }));
  expect(await scan('w-77')).toBe('');
  expect(rows[0].Rate).toBe(rate);

  const desk = { ...state, VT: store.list('VoucherType').find(({ Kind }) => Kind === 'Sale')!, DontUpdateRates: true };
  // Chooses the batch for a row as the dialog of the desk does, and answers the row with its new
  // rate.
  const choose = async (row: Data) => {
    const asked = { VVDTO: desk, BDJSON: [row], BatchInwardJSON: [{ ...single, BillingID: row.BillingID, Qty: 2 }] };
    return (await call('BatchAfterUpdateBehaviourWise', { ...session, ...asked })).BDDTO;
  };
  const row = { ProductID: cable.ProductID, BillingID: 5, Rate: 70 };
  const chosen = await choose(row);
  expect(chosen.Rate).toBe(rate);
  // Typed rates, those of an order, and those of a bill that only gets another quantity stay.
  const settled = [
    { ...row, IsRateTyped: true },
    { ...row, RefBillingID: 9 },
    { ...chosen, Rate: 65 },
  ];
  // This says most where the batch asks 50: the typed rate and that of the order stay at 70, and
  // the 65 on a row that has its batch already stays as well.
  expect((await Promise.all(settled.map(choose))).map(({ Rate }) => Rate)).toEqual([70, 70, 65]);
});

it('bills batches that were chosen from the list as the desk does: a line for each price', async () => {
  const chosen = ['W-81', 'W-82', 'W-83'].map((name) => batch(name, cable, 5));
  // Only W-82 gets another price, so it cannot share a line with the other two.
  store.put('Batch', { ...chosen[1], SalesRate: 55 });
  for (const [index, { BatchID }] of chosen.entries())
    expect(await scan('K-3', { BatchID, WarehouseID: 1, BilledQty: index + 1 })).toBe('');
  // W-81 brings 1 piece and W-83 brings 3, which makes 4 at 50. The 2 of W-82 stand alone at 55.
  expect(rows.map(({ BatchName, Qty, Rate }) => [BatchName, Qty, Rate])).toEqual([
    ['W-81, W-83', 4, 50],
    ['W-82', 2, 55],
  ]);
  // Pairs the pieces of each split with the place of its row, as the BillingID itself is not known
  // beforehand.
  const pieces = batches.map(({ BillingID, Qty }) => [Qty, rows.findIndex((row) => row.BillingID === BillingID)]);
  expect(pieces.sort()).toEqual([
    [1, 0],
    [2, 1],
    [3, 0],
  ]);
  // Each label keeps its line.
  await scan('W-81');
  expect(rows.map(({ BatchName }) => BatchName)).toEqual(['W-81, W-83', 'W-82', 'W-81']);
});

it('takes the goods of a row from one batch, where the business says so', async () => {
  const { BatchID, BatchName } = batch('W-78', cable, 5);
  await scan('W-77');
  // Two pieces in the row match the two splits of one piece each.
  rows[0].Qty = 2;
  const both = [...batches, { ...batches[0], BatchID, BatchName }];
  const settings = store.get('Setting', 1)!;
  const Company = { ...settings.Company, DisableMultipleBatchSelectionInOutward: true };
  store.put('Setting', { ...settings, Company });
  // The dialog says so at once, not only when the bill is saved.
  const asked = { VVDTO: { ...state, TDTO: {} }, BVDTO: { IsOutward: true }, BDJSON: both };
  expect((await call('BatchValidateAndProceed', { ...session, ...asked })).Message).toMatch(/one batch/);
  expect((await save(both)).Message).toMatch(/one batch/);
  // With the old setting the same bill is accepted, so it was the setting alone that refused it.
  store.put('Setting', settings);
  expect((await save(both)).Message).toBe('');
});

it('goes on with an older bill, whose rows name their batch alone', async () => {
  await scan('w-77');
  await scan('w-77');
  // Makes the bill look like an older one: the row still has its BatchID, but no splits belong to
  // it.
  [rows, batches] = [[{ ...rows[0], EnableBatchPopup: false }], []];
  expect(await scan('w-77')).toBe('');
  expect(rows).toMatchObject([{ Qty: 3, EnableBatchPopup: true }]);
  // The split covers all 3 pieces, also the two that had lost theirs, and not just the one scanned
  // last.
  expect(batches).toMatchObject([{ BatchID: single.BatchID, QueryWarehouseID: 1, Qty: 3 }]);
});

it('counts the same article on its line, but another rate and what comes back on lines of their own', async () => {
  await scan('K-0');
  await scan('K-0');
  // A typed rate opens a line of its own, and so does the return after it, though both are the
  // same article.
  await scan('K-0', { TxtRateText: '12.5' });
  await scan('K-0', { CmbTypeText: 'RETURN' });
  expect(rows.map(({ Qty }) => Qty)).toEqual([2, 1, -1]);
  // Desks and purchases weigh them too, so stock has to lose that much.
  expect(rows.map(({ GrossWeight }) => GrossWeight)).toEqual([2, 1, -1]);
  expect(rows[1].Rate).toBe(12.5);
  // The first line holds two pieces, so the one that comes back is worth minus half of it.
  expect(rows[2].NetAmount).toBe(-rows[0].NetAmount / 2);
});

it('takes goods back at the counter: stock, tax, cost and money come back with them', async () => {
  const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: `${today()}T00:00:00`, VouID: 0 };
  const asked = { ...VVDTO(), VT, TDTO, IsPOSMode: true, AMDto: {}, BMDTO: { BillType: 'CASH' } };
  // The bill gets its number before anything is scanned, and the scans then go on from that state.
  state = { ...asked, ...(await call('GetMaximumVouNo', { ...session, VVDTO: asked })), ScreenID: idOf('POS') };
  await scan('EL-0912');
  await scan('FN-1201', { CmbTypeText: 'RETURN' });
  // Sends the bill as it stands, without calculating it anew, and hides the function of the same
  // name above.
  const save = async (who: Data = session) => {
    const Amount = rows.reduce((total, { NetAmount }) => total + NetAmount, 0);
    const told = { ...state, TDTO: { ...state.TDTO, Amount } };
    return call('SaveVoucher', { ...session, ...who, VVDTO: told, BDList: rows });
  };
  // A registered buyer needs a credit note for what he brings back.
  const registered = store.list('Account').find(({ Detail }) => Detail?.GSTNo)!.AccountID;
  const told = {
    ...state,
    AMDto: { AccountID: registered },
    TDTO: { ...state.TDTO, AccountID: registered, Amount: 1 },
  };
  const refusal = /GST number.*sale return/;
  const ofHim = {
    ...session,
    VVDTO: { ...told, CmbTypeText: 'RETURN', TxtProductCodeText: 'FN-1201' },
    BDListJSON: [],
  };
  // He is refused at the scan already, and again on saving, where the rows came from a bill
  // without him.
  expect((await call('POSSelectProduct', ofHim)).Message).toMatch(refusal);
  expect((await call('SaveVoucher', { ...session, VVDTO: told, BDList: rows })).Message).toMatch(refusal);

  const waiter = { ...session, ...(await signIn('clerk')) };
  // More comes back than is sold, so money would be paid out. The clerk may not do that, but the
  // administrator then saves the same bill.
  expect((await save(waiter)).Message).toMatch(/^Amount cannot be negative/);
  const { Message, Transaction } = await save();
  expect(Message).toBe('');

  const { VouID } = Transaction;
  // The text passed in ends in WHERE or AND, since the condition on the voucher is put right
  // behind it.
  const sum = (sql: string) => Number(database.prepare(`SELECT round(${sql} VouID = ?`).get(VouID)!.sum);
  // One piece goes out and another comes in, so the quantities cancel out.
  expect(sum('sum(QtyOut - QtyIn), 2) AS sum FROM movements WHERE')).toBe(0);
  expect(sum('sum(Debit - Credit), 2) AS sum FROM postings WHERE AccountID = 1 AND')).toBe(
    roundTo(rows[0].NetAmount + rows[1].NetAmount, 2),
  );
  // The cost follows the goods: positive for the row that is sold, negative for the one that comes
  // back.
  const costs = database.prepare('SELECT data FROM items WHERE VouID = ? ORDER BY SNo').all(VouID);
  expect(costs.map(({ data }) => Math.sign(JSON.parse(String(data)).CostValue))).toEqual([1, -1]);

  // Keeps the returned row but takes its mark away. A negative quantity is allowed by IsReturn,
  // not by the minus itself.
  rows = rows.slice(1).map((row) => ({ ...row, IsReturn: false, BillingID: 0 }));
  expect((await save()).Message).toBe('Qty cannot be negative.');
});

it.each([
  ['less', 48, 60],
  ['more', 60, 48],
])('goods that come back are worth what was paid for them, also if that was %s than today', async (_, then, now) => {
  // Each case has an article of its own, so the sale at the earlier price is the one the return
  // can find.
  const { ProductID } = store.put('Product', {
    ...lamp,
    ProductID: 0,
    ProductName: `Jeans ${then}`,
    AliasName: `J-${then}`,
  });
  const price = (SalesRate: number) =>
    store.put('Product', withRatesAt(store, store.get('Product', ProductID)!, 1, { SalesRate }));
  price(then);
  await scan(`J-${then}`);
  expect((await save([])).Message).toBe('');
  price(now);
  rows = [];
  await scan(`J-${then}`, { CmbTypeText: 'RETURN' });
  // In the first case 48 was paid and the price is 60 now: the row says 48.
  expect(rows).toMatchObject([{ Qty: -1, Rate: then }]);
  // A discount on the whole bill takes nothing off what was paid then.
  const fullyPaid = { ...rows[0] };
  rows = [];
  await scan(`J-${then}`, { CmbTypeText: 'RETURN', BMDTO: { CDRate: 4 } });
  // With 4 per cent off, 48 would shrink to 46.08, but the full 48 has to come back.
  expect(rows[0].TaxableAmount).toBeCloseTo(-then, 2);
  rows = [fullyPaid];

  // Who may not change rates pays back no more by typing it.
  await scan('K-0');
  // The clerk is refused a negative amount, as seen above, so enough lamps are sold along with the
  // return.
  rows[1].Qty = 20;
  const clerk = await signIn('clerk');
  const role = store.get('Role', store.find('User', 'Arun Selvam')!.RoleID)!;
  onTestFinished(() => void store.put('Role', role));
  store.put('Role', { ...role, Special: { ...role.Special, AllowRateChangeWhileBilling: false } });
  rows[0].Rate = 100;
  expect((await save([], {}, clerk)).Message).toMatch(/cannot change the rate/);
  // At the rate that was paid the same bill passes, so the return as such needs no right to change
  // rates.
  rows[0].Rate = then;
  expect((await save([], {}, clerk)).Message).toBe('');
});

it('rings that come back at the counter bring their weight back', async () => {
  const setting = store.get('Setting', 1)!;
  onTestFinished(() => void store.put('Setting', setting));
  store.put('Setting', { ...setting, Company: { ...setting.Company, BusinessVertical: 'JEWELLERY (RETAIL)' } });
  const weights = { GrossWeight: 5.25, NetWeight: 5 };
  // Both rings weigh 5.25 gross, and each is the one piece of its batch.
  const rings = ['R-1', 'R-2'].map((name) => store.put('Batch', { ...batch(name, wire, 1), ...weights }));
  await scan('R-1');
  await scan('R-2');
  const bill = await save(batches);
  expect(bill.Message).toBe('');
  [rows, batches] = [[], []];
  await scan('R-1', { CmbTypeText: 'RETURN' });
  await scan('K-0');
  const exchange = await save(batches);
  expect(exchange.Message).toBe('');
  // The weight is added up with the direction of the pieces: out counts as minus, in as plus.
  // Stock laid in by the test stays out, as only the two bills are asked for.
  const weightOf = database.prepare(
    'SELECT sum(GrossWeight * sign(QtyIn - QtyOut)) AS gross FROM movements WHERE VouID IN (?, ?) AND BatchID = ?',
  );
  const moved = rings.map(({ BatchID }) => weightOf.get(bill.Transaction.VouID, exchange.Transaction.VouID, BatchID));
  // The first ring went out and came back: -5.25 + 5.25 = 0. The second is still sold.
  expect(moved.map((row) => row!.gross)).toEqual([0, -5.25]);

  // Somebody scans one of two chains that are alike, and types that both came back.
  store.put('Batch', { ...batch('CHAINS', wire, 2), GrossWeight: 2 });
  rows = [];
  await scan('CHAINS', { CmbTypeText: 'RETURN' });
  // The calculation has to know which column was typed in, and the reply names that of the
  // quantity.
  const { ColQty } = await call('GetMaximumVouNo', { ...session, VVDTO: state });
  const asked = { VVDTO: state, BDJSON: [{ ...rows[0], Qty: -2 }], StartsFromSpecificColum: ColQty };
  // One chain weighs 2, so two that come back weigh -4.
  expect((await call('CalculateAllValues', { ...session, ...asked })).BDDTO.GrossWeight).toBe(-4);
});

it('picks many goods from a list of the kind that is asked for', async () => {
  // A set, as many products share a group and only the groups found matter.
  const listed = async (RptDTO: Data) =>
    new Set<string>((await call('products', { ...session, RptDTO })).map(({ GroupName }: Data) => GroupName));
  expect((await listed({})).size).toBeGreaterThan(5);
  expect(await listed({ SelectedProductGroupNames: 'Lamps' })).toEqual(new Set(['Lamps']));
});

it('each box of sweets lies on the scales by itself', async () => {
  // Without its ProductID the copy becomes a new product. It is sold in fractions, with three
  // decimals.
  const { ProductID: _, Units: __, ...known } = store.get('Product', lamp.ProductID)!;
  store.put('Product', { ...known, ProductName: 'Laddu', AliasName: 'L-1', Barcode: '', Decimals: 3 });
  for (const weight of [0.25, 0.4]) {
    expect(await scan('L-1')).toBe('');
    // The weight is typed after the scan. The next scan must open a new line and not add 1 to it,
    // which would give 1.25.
    rows.at(-1)!.Qty = weight;
  }
  expect(rows.map(({ Qty }) => Qty)).toEqual([0.25, 0.4]);
});
