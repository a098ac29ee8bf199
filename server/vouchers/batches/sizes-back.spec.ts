import { afterAll, expect, test } from 'vitest';
import { BVDTO } from '../../../src/app/core/records/voucher-dialogs.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { today } from '../../basics/time.ts';
import { freshNumbers, startDice } from '../../testing/chance.ts';
import { startClerk } from '../../testing/clerk.ts';
import { sum } from '../record/sums-of-rows.ts';
import { worthOn } from '../stock/worth.ts';

const { ask, database, one, open, stop, store, type } = await startClerk();
afterAll(stop);

const sizes = ['M', 'L', 'XL'];
/** So many pieces of each size. */
type Sizes = number[];
const all = (pieces: Sizes): number => pieces.reduce((total, some) => total + some, 0);

let count = 0;
/** A shirt that is kept by its sizes. */
const shirt = (): number => {
  const name = `Shirt ${++count}`;
  const known = { ...store.get('Product', 1), ProductID: 0, Barcode: '', ProductType: 'MANUAL TRACKING' };
  return store.put('Product', { ...known, ProductName: name, AliasName: name }).ProductID;
};

/** The size of a shirt; 0 until the first of it has come. */
const batchOf = (ProductID: number, name: string): number =>
  store.namesakes('Batch', name).find((batch) => batch.ProductID === ProductID)?.BatchID ?? 0;

const rowsOf = (VouID: number): unknown[] =>
  database
    .prepare('SELECT BillingID FROM items WHERE VouID = ?')
    .all(VouID)
    .map((row) => row.BillingID);

/** What stands on the screen of a voucher before it is saved. */
interface Shown {
  VVDTO: Data;
  BDList: Data[];
  BatchInwardJSON: Data[];
}

async function save({ VVDTO, BDList, BatchInwardJSON }: Shown): Promise<number> {
  const charges = sum((VVDTO.ExpensesCombo ?? []) as Data[], 'Amount');
  VVDTO.TDTO.Amount = Math.round(sum(BDList, 'NetAmount') + charges);
  const reply = await ask('SaveVoucher', { VVDTO, BDList, BatchInwardJSON });
  expect(reply.Message).toBe('');
  return reply.Transaction.VouID;
}

/** Enters a voucher with one row, in which all sizes of a shirt come or go at one rate. */
async function enter(series: string, party: number, ProductID: number, pieces: Sizes, Rate: number): Promise<number> {
  const rate = { Rate, IsRateTyped: true };
  const typed = await type(series, party, {
    goods: [[ProductID, all(pieces), rate]],
  });
  const [{ BillingID }] = typed.BDList;
  const BatchInwardJSON = sizes.flatMap((BatchName, size) => {
    const BatchID = batchOf(ProductID, BatchName);
    const PurchaseRate = series === 'GST Invoice' ? undefined : Rate;
    const batch = { BillingID, ProductID, BatchID, BatchName, Qty: pieces[size], PurchaseRate, QueryWarehouseID: 1 };
    return pieces[size] ? [batch] : [];
  });
  return save({ ...typed, BatchInwardJSON } as unknown as Shown);
}

/** Takes over of the last document of a party what is typed for each size in the list that is offered with him. */
async function takeOver(series: string, party: number, VouID: number, typed: Sizes): Promise<Shown> {
  const { VVDTO: begun } = await type(series, party, {});
  const { VVDTO: state, ReportData } = await ask('LoadVoucherAccountComboValues', { VVDTO: begun, BDJSON: '[]' });
  const rows = rowsOf(VouID);
  const lines = (ReportData as Data[]).filter(({ BillingID }) => rows.includes(BillingID));
  const ListOfRData = lines.map((line) => ({ ...line, ImportQty: typed[sizes.indexOf(line.BatchName)] }));
  const taken = await ask('PendingItemsValidateAndProceed', { VVDTO: state, ListOfRData, BDJSON: '[]' });
  expect(taken.Message).toBe('');
  return { VVDTO: taken.VVDTO, BDList: taken.BDCombo, BatchInwardJSON: taken.BatchCombo };
}

/** Says in the dialog of batches how many of each size the only row has. */
async function divide({ VVDTO, BDList: [row], BatchInwardJSON }: Shown, typed: Sizes): Promise<Shown> {
  const asked = { VVDTO, BVDTO: BVDTO(), BatchInwardJSON, BDJSON: [row] };
  const { BVDTO: dialog, BatchCombo } = await ask('LoadInitialBatchValues', asked);
  const chosen = (BatchCombo as Data[]).map((batch) => ({ ...batch, Qty: typed[sizes.indexOf(batch.BatchName)] }));
  const done = await ask('BatchValidateAndProceed', { VVDTO, BVDTO: dialog, BatchInwardJSON: [], BDJSON: chosen });
  expect(done.Message).toBe('');
  const filling = { VVDTO, BDJSON: [{ ...row, Qty: 0, Free: 0 }], BatchInwardJSON: done.BatchCombo };
  const { BDDTO, BDCombo, BatchCombo: own } = await ask('BatchAfterUpdateBehaviourWise', filling);
  const rows = [{ ...row, ...BDDTO }, ...BDCombo];
  const { BDCombo: BDList } = await ask('ReCalculateAllDetails', { VVDTO, BDListJSON: JSON.stringify(rows) });
  return { VVDTO, BDList, BatchInwardJSON: own };
}

/** How many pieces of each size lie there. */
const lying = (ProductID: number): Sizes =>
  sizes.map((name) => {
    const BatchID = batchOf(ProductID, name);
    return one(
      `SELECT coalesce(sum(QtyIn - QtyOut), 0) FROM movements WHERE ProductID = ${ProductID} AND BatchID = ${BatchID}`,
    );
  });

const each = (one: Sizes, other: Sizes, sign: 1 | -1): Sizes => one.map((pieces, size) => pieces + sign * other[size]);

test.each([75, 9, 2026, ...freshNumbers])('of several sizes those go back that were typed: %i', async (number) => {
  const roll = startDice(number);
  const ProductID = shirt();
  const [first, later] = [100 + roll(100), 100 + roll(300)];
  const some = (most: Sizes): Sizes => {
    const part = most.map((pieces) => roll(pieces + 1));
    return part.some(Boolean) ? part : most;
  };
  const sent = sizes.map(() => 1 + roll(12));
  let lies = sent;
  const worth = () => worthOn(database, 1, [today()], [ProductID]).get(ProductID)?.[0] ?? 0;

  // Some come with a note, and are billed in parts.
  const isNoted = !roll(3);
  const came = await enter(isNoted ? 'Receipt Note' : 'Purchase', 201, ProductID, sent, first);
  const billed = isNoted ? some(sent) : sent;
  const purchase = isNoted ? await save(await takeOver('Purchase', 201, came, billed)) : came;
  expect([lying(ProductID), worth()]).toEqual([lies, first * all(billed)]);

  // The next ones of a size are dearer or cheaper: what came before has cost the same still.
  const next = sizes.map((_, size) => (size === 1 ? 1 + roll(5) : 0));
  await enter('Purchase', 202, ProductID, next, later);
  lies = each(lies, next, 1);

  let back = some(billed);
  let shown = await takeOver('Purchase Return', 201, purchase, back);
  if (rowsOf(purchase).length === 1 && roll(2)) {
    back = some(billed);
    shown = await divide(shown, back);
  }
  await save(shown);
  lies = each(lies, back, -1);
  const left = all(billed) - all(back);
  expect([lying(ProductID), worth()]).toEqual([lies, roundTo(left * first + next[1] * later, 2)]);

  const sold = some(lies);
  const sale = await enter('GST Invoice', 104, ProductID, sold, 500);
  const returned = some(sold);
  const id = await save(await takeOver('Sales Return', 104, sale, returned));
  expect(lying(ProductID)).toEqual(each(each(lies, sold, -1), returned, 1));

  // Other sizes had come back: somebody takes out the row, and chooses them from the same bill.
  const { VVDTO: state } = await open(id);
  const others = some(sold);
  const [BillingID] = rowsOf(sale);
  const ListOfRData = sizes.map((name, size) => ({
    BillingID,
    BatchID: batchOf(ProductID, name),
    ImportQty: others[size],
  }));
  const taken = await ask('PendingItemsValidateAndProceed', { VVDTO: state, ListOfRData, BDJSON: '[]' });
  await save({ VVDTO: taken.VVDTO, BDList: taken.BDCombo, BatchInwardJSON: taken.BatchCombo });
  expect(lying(ProductID)).toEqual(each(each(lies, sold, -1), others, 1));
});
