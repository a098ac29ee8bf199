/*
 * Checks first-in, first-out stock valuation by posting vouchers into a database in memory and
 * comparing the worth with sums that can be done by hand. `enter` fills in a whole voucher around
 * one row, posts it and hands the row back, so that a later bill or return can refer to its
 * BillingID. The valuation functions then read the movements that posting left behind. All tests
 * share one database and one running number: the first adds up everything and has to run before
 * the others, while later ones use products of their own or compare with a worth taken just
 * before.
 */
import { expect, it } from 'vitest';
import { type KindName, voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { Store } from '../../basics/store.ts';
import { rename } from '../../masters/business/references.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { openDatabase } from '../../steps/open-database.ts';
import type { Voucher } from '../record/voucher.ts';
import { post } from '../saving/posting.ts';
import { type Bought, soldOf, stockWorth, worthOfLastBought, worthOn } from './worth.ts';

const database = openDatabase(':memory:');
let number = 0;

/** Posts a voucher of one row for product 1. */
function enter(kind: KindName, row: Data, more: Partial<Voucher> = {}): Data {
  const { Qty, Rate = 0 } = row;
  // `row` is spread last, so it may replace the product and also the BillingID. That is how a row
  // handed back earlier can be saved again as the same row.
  const item = { BillingID: ++number, ProductID: 1, TaxableAmount: Qty * Rate, ...row };
  const voucher: Voucher = {
    VoucherTypeID: 1,
    kind: voucherKinds[kind],
    CompanyID: 1,
    LocationID: 1,
    FinYear: 2026,
    VouDate: '2026-05-01',
    VouNo: number,
    AccountID: 101,
    ContraID: 0,
    SalesPersonUserID: 0,
    Amount: item.TaxableAmount,
    billwise: false,
    DueDate: '2026-05-31',
    records: { TDTO: {}, BMDTO: {}, BMDDTO: {} },
    items: [item],
    entries: [],
    payments: [],
    expenses: [],
    references: [],
    splits: [],
    defaults: defaultLedgers(new Store(database)),
    ...more,
  };
  post(database, voucher);
  return item;
}
/**
 * Neither figure is limited to a product, so goods entered by an earlier test would change both.
 */
const worth = () => {
  const { stock } = database.prepare('SELECT sum(QtyIn - QtyOut) AS stock FROM movements').get()!;
  return [stock, stockWorth(database, 1, ['2026-05-31'])[0]];
};

it('goods are worth what the last pieces bought have cost, one step after the other', () => {
  enter('Purchase', { Qty: 100, Rate: 48 });
  enter('Purchase', { Qty: 100, Rate: 60 });
  expect(worth()).toEqual([200, 10800]);
  // 90 pieces for 5400 remain of the second purchase, still 60 each.
  enter('Purchase Return', { Qty: 10, Rate: 60 });
  expect(worth()).toEqual([190, 10200]);
  enter('Sale', { Qty: 120, Rate: 72 });
  expect(worth()).toEqual([70, 4200]);
  // A sale return only raises the count. The 100 pieces now reach back into the first purchase: 90
  // at 60 and 10 at 48 make 5880.
  enter('Sale Return', { Qty: 30, Rate: 72 });
  expect(worth()).toEqual([100, 5880]);
  enter('Location Outward', { Qty: 20 });
  enter('Location Inward', { Qty: 20 }, { LocationID: 2 });
  // Goods on a receipt note lie there, but add no worth before they are billed: 150 pieces in
  // stock, still 5880.
  const note = enter('Purchase Challan', { Qty: 50, Rate: 60 });
  expect(worth()).toEqual([150, 5880]);
  // Dated in April, this is the oldest purchase although it was entered last. The 150 pieces that
  // count are 90 at 60 and 60 at 48, or 8280, and its rate of 40 is not reached.
  enter('Purchase', { Qty: 50, Rate: 40 }, { VouDate: '2026-04-02' });
  expect(worth()).toEqual([200, 8280]);
  enter('Purchase', { Qty: 100, Rate: 60 }, { expenses: [{ AddLess: '+', Amount: 500 }], Amount: 6500 });
  expect(worth()).toEqual([300, 14780]);
  // Free pieces share what was paid: 120 pieces for 6000.
  enter('Purchase', { Qty: 100, Rate: 60, Free: 20 });
  expect(worth()).toEqual([420, 20780]);
  // The oldest pieces leave first, 5 at 48, so the worth falls by 240.
  enter('Stock Outward', { Qty: 5 });
  expect(worth()).toEqual([415, 20540]);
  // The bill of the receipt note brings its worth, and no goods a second time.
  enter('Purchase', { Qty: 50, Rate: 60, RefBillingID: note.BillingID });
  expect(worth()).toEqual([415, 23540]);
});

it('what goes back to a supplier is taken off its purchase, wherever that is dated later', () => {
  const goods = { ProductID: 2 };
  const worthOfGoods = () => worthOn(database, 1, ['2026-06-30']).get(2)![0];
  const first = enter('Purchase', { ...goods, Qty: 100, Rate: 100 });
  enter('Purchase', { ...goods, Qty: 50, Rate: 10 }, { VouDate: '2026-05-02' });
  // The return shrinks the first purchase to 80 pieces for 8000, despite its later date. The 20
  // pieces left after the sale therefore all come from the purchase of 2 May, at 10 each.
  enter('Purchase Return', { ...goods, Qty: 20, Rate: 100, RefBillingID: first.BillingID }, { VouDate: '2026-05-20' });
  enter('Sale', { ...goods, Qty: 110, Rate: 120 }, { VouDate: '2026-05-21' });
  expect(worthOfGoods()).toBe(200);

  const freight = { expenses: [{ AddLess: '+', Amount: 500 }], Amount: 6500, VouDate: '2026-06-01' };
  const second = enter('Purchase', { ...goods, Qty: 100, Rate: 60 }, freight);
  // The return takes off 20 at 60 without freight, so 6500 less 1200 leaves 5300 for 80 pieces.
  // The one piece left after the sale is worth 66.25.
  enter('Purchase Return', { ...goods, Qty: 20, Rate: 60, RefBillingID: second.BillingID }, { VouDate: '2026-06-02' });
  enter('Sale', { ...goods, Qty: 99, Rate: 90 }, { VouDate: '2026-06-03' });
  expect(worthOfGoods()).toBe(66.25);
});

it('what went back follows its purchase to another day', () => {
  const goods = { ProductID: 7, Qty: 10 };
  const moved = enter('Purchase', { ...goods, Rate: 100 }, { VouDate: '2026-05-05' });
  enter('Purchase', { ...goods, Rate: 10 }, { VouDate: '2026-05-03' });
  const back = { ...goods, Qty: 5, Rate: 100, RefBillingID: moved.BillingID };
  enter('Purchase Return', back, { VouDate: '2026-05-06' });
  const { VouID } = database.prepare('SELECT VouID FROM items WHERE BillingID = ?').get(moved.BillingID)!;
  // Saves the same row under its old voucher, now before the purchase of 3 May. The return has to
  // move along: if it still ranked by 5 May, its 500 would be taken off the cheap purchase and the
  // 5 pieces left would be worth 0 instead of 50.
  enter('Purchase', moved, { VouID: Number(VouID), VouDate: '2026-05-01' });
  enter('Sale', { ...goods, Rate: 120 }, { VouDate: '2026-05-07' });
  expect(worthOn(database, 1, ['2026-05-31']).get(7)).toEqual([50]);
});

it('what goes back from one warehouse leaves the others the same worth as if all lay in one', () => {
  const freight = { expenses: [{ AddLess: '+', Amount: 500 }], Amount: 1500 };
  const half = (WarehouseID: number) => ({ BillingID: number + 1, WarehouseID, Qty: 5 });
  for (const splits of [[], [half(1), half(2)]]) {
    const goods = { ProductID: splits.length ? 5 : 6, Qty: 10, Rate: 100 };
    const { BillingID, ProductID } = enter('Purchase', goods, { ...freight, splits });
    const back = { ProductID, Qty: 5, Rate: 100, RefBillingID: BillingID };
    enter('Purchase Return', back, { VouDate: '2026-05-02' });
    // On the first day the return has not happened yet. Afterwards 5 pieces carry 1500 less 500,
    // because the freight stays with what was kept.
    expect(worthOn(database, 1, ['2026-05-01', '2026-05-31']).get(ProductID)).toEqual([1500, 1000]);
    const { VouID } = database.prepare('SELECT VouID FROM items WHERE BillingID = ?').get(BillingID)!;
    expect(soldOf(database, Number(VouID))).toEqual({ Stock: 1000, Sales: 0 });
  }
});

it('a purchase knows what of its goods is still there, and what was sold', () => {
  const [first, second] = [100, 200].map((Rate) => enter('Purchase', { ProductID: 4, Qty: 10, Rate }));
  enter('Sale', { ProductID: 4, Qty: 12, Rate: 300 });
  const sold = ({ BillingID }: Data) =>
    soldOf(database, Number(database.prepare('SELECT VouID FROM items WHERE BillingID = ?').get(BillingID)!.VouID));
  // 8 pieces are left and the newest count first: 8 of the second purchase's 10 make 1600 of its
  // 2000. `Sales` is what the sold goods have cost, not the 300 they were sold for.
  expect([sold(first), sold(second)]).toEqual([
    { Stock: 0, Sales: 1000 },
    { Stock: 1600, Sales: 400 },
  ]);
});

it('batches in one row keep their own cost', () => {
  // `number + 1` is the BillingID that the next `enter` gives its row, so these splits must be
  // made right before that call.
  const batch = (BatchID: number, PurchaseRate: number) => ({ BillingID: number + 1, BatchID, Qty: 1, PurchaseRate });
  const splits = [batch(7, 100), batch(8, 200)];
  const row = enter('Purchase', { ProductID: 3, Qty: 2, Rate: 150 }, { splits });
  const costs = () => database.prepare('SELECT BatchID, Cost FROM movements WHERE BillingID = ?').all(row.BillingID);
  expect(costs().map(({ BatchID, Cost }) => [BatchID, Cost])).toEqual([
    [7, 100],
    [8, 200],
  ]);
});

it('goods that were sold before they were bought are worth nothing until then', () => {
  expect(worthOfLastBought(-5, [])).toBe(0);
  expect(worthOfLastBought(5, [[10, 600, 1]])).toBe(300);
  expect(worthOfLastBought(5, [])).toBe(0);
  // More went back than came last: the rest is taken off the purchase before.
  const back: Bought = [-30, -300, 3];
  // 30 back against 20 bought leaves 10 pieces and 100 still to take off. The oldest purchase then
  // holds 90 pieces for 400.
  expect(worthOfLastBought(90, [back, [20, 200, 2], [100, 500, 1]])).toBe(400);
});

it('among many goods those are valued anew that moved, also once a save was taken back', () => {
  const days = ['2026-05-31', '2026-06-30'];
  // Adds up `worthOn`, which remembers nothing, as a check on the remembered sums of `stockWorth`.
  const afresh = () => {
    const all = [...worthOn(database, 1, days).values()];
    return days.map((_, index) =>
      roundTo(
        all.reduce((sum, own) => sum + own[index], 0),
        2,
      ),
    );
  };
  for (let ProductID = 100; ProductID < 300; ProductID += 8) enter('Purchase', { ProductID, Qty: 10, Rate: ProductID });
  const before = stockWorth(database, 1, days);
  expect(before).toEqual(afresh());

  enter('Sale', { ProductID: 100, Qty: 4 }, { VouDate: '2026-06-02' });
  enter('Purchase', { ProductID: 292, Qty: 1, Rate: 5 });
  // The purchase of 1 May adds 5 on both days. The sale in June takes 4 pieces at 100 off the
  // second day only.
  const after = [before[0] + 5, before[1] + 5 - 400];
  expect([stockWorth(database, 1, days), afresh()]).toEqual([after, after]);

  database.exec('BEGIN');
  enter('Purchase', { ProductID: 180, Qty: 1, Rate: 7 });
  // Asking inside the transaction makes `stockWorth` remember a worth that the rollback then
  // undoes.
  expect(stockWorth(database, 1, days)[0]).toBe(after[0] + 7);
  database.exec('ROLLBACK');
  expect(stockWorth(database, 1, days)).toEqual(after);
  // Products 180 and 188 share mark 11, since 16 products go to each, so a leftover of the undone
  // 7 would show up in this sum.
  enter('Purchase', { ProductID: 188, Qty: 1, Rate: 9 });
  expect(stockWorth(database, 1, days)[0]).toBe(after[0] + 9);
});

it('goods that become others are valued anew, too', () => {
  const [few, sold] = [400, 500];
  // Sold without a purchase, these 4 pieces count below zero and are worth nothing, so they do not
  // lessen the other product's 300 yet.
  enter('Sale', { ProductID: sold, Qty: 4 });
  enter('Purchase', { ProductID: few, Qty: 10, Rate: 30 });
  const [before] = stockWorth(database, 1, ['2026-05-31']);
  rename(database, 'Product', { ProductID: sold, ProductName: 'Sold' }, { ProductID: few, ProductName: 'Few' });
  // Together 6 pieces at 30 remain, so the worth drops from 300 to 180. The two products lie under
  // different marks, and both have to be valued anew.
  expect(stockWorth(database, 1, ['2026-05-31'])).toEqual([before - 4 * 30]);
});
