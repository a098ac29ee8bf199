import { afterAll, expect, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { startClerk } from '../../testing/clerk.ts';

// Whoever sells by margin types what he has paid, and what he adds to that. What the goods are sold for from then on follows.

const { ask, goOn, open, save, stop, store, type } = await startClerk();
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
function goods(more: Data = {}): number {
  const ProductName = `Goods ${++count}`;
  const Details = [{ LocationID: 1, DefaultMarkup: 50 }];
  const rates = { SalesRate: 150, PurchaseRate: 100, CostRate: 0, MRP: 0 };
  return store.put('Product', {
    ...known,
    ProductName,
    AliasName: ProductName,
    Barcode: '',
    Details,
    ...rates,
    ...more,
  }).ProductID;
}

const soldAt = (ProductID: number): Promise<number> =>
  type('GST Invoice', 104, { goods: [[ProductID, 1]] }).then(({ BDList }) => BDList[0].Rate);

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
