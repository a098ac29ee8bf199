import { afterAll, describe, expect, test } from 'vitest';
import { VVDTO } from '../../src/app/core/records/voucher-state.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { startTestServer } from '../test-server.ts';
import { today } from '../time.ts';

const { book, call, signIn, stop } = await startTestServer();
afterAll(stop);
const { database, store } = book;
const sessions = {
  administrator: await signIn('administrator'),
  clerk: await signIn('clerk'),
  customer: await signIn('customer'),
};
type Person = keyof typeof sessions;

const ask = (operation: string, body: Data, who: Person = 'administrator') =>
  call(operation, { ...sessions[who], Company: { CompanyID: 1, LocationID: 1 }, ...body });
const one = (sql: string): number => Number(Object.values(database.prepare(sql).get()!)[0]) + 0;

type Goods = [ProductID: number, Qty: number, more?: Data];
interface Typed {
  goods?: Goods[];
  who?: Person;
  header?: Data;
  bill?: Data;
  details?: Data;
}

/** Types a voucher as a screen does: number, party, products, quantities. Answers what would be saved. */
async function type(series: string, AccountID: number, typed: Typed): Promise<Data> {
  const { goods = [], who, header, bill, details } = typed;
  const VT = store.find('VoucherType', series)!;
  const TDTO = { VoucherTypeID: VT['VoucherTypeID'], VouDate: `${today()}T06:00:00.000Z`, VouID: 0, AccountID };
  let state: Data = { ...VVDTO(), VT, TDTO: { ...TDTO, ...header }, BMDTO: { ...bill }, BMDDTO: { ...details } };
  state = await ask('GetMaximumVouNo', { VVDTO: state }, who);
  state['AMDto'] = { AccountID };
  if (AccountID) ({ VVDTO: state } = await ask('LoadVoucherAccountComboValues', { VVDTO: state, BDJSON: '[]' }, who));
  const BDList: Data[] = [];
  for (const [ProductID, Qty, more] of goods) {
    const row = { SNo: BDList.length + 1, ProductID };
    const { BDDTO } = await ask('FillVoucherProductDetails', { BDJSON: JSON.stringify([row]), VVDTO: state }, who);
    const BDJSON = JSON.stringify([{ ...row, ...BDDTO, Qty, ...more }]);
    const reply = await ask('CalculateAllValues', { BDJSON, VVDTO: state, StartsFromSpecificColum: 1 }, who);
    BDList.push({ ...row, ...BDDTO, Qty, ...more, ...reply.BDDTO });
  }
  const total = BDList.reduce((sum, row) => sum + row['NetAmount'], 0);
  state['TDTO'].Amount ||= Math.round(total);
  return { VVDTO: state, BDList };
}

async function save(series: string, AccountID: number, typed: Typed): Promise<number> {
  const reply = await ask('SaveVoucher', await type(series, AccountID, typed), typed.who);
  expect(reply.Message).toBe('');
  return reply.Transaction.VouID;
}

/** Opens a saved voucher for editing, as a screen holds it then. */
async function open(VouID: number): Promise<Data> {
  const { VVDTO: state, VMDTO } = await ask('FillVoucherDetails', { VVDTO: { ...VVDTO(), TDTO: { VouID } } });
  const { Message, BDList } = await ask('EditVoucher', { VouID });
  expect(Message).toBe('');
  return { VVDTO: { ...state, TDTO: VMDTO.T, BMDTO: VMDTO.BM, BMDDTO: VMDTO.BMD }, BDList };
}

const stock = (product: number) =>
  one(`SELECT coalesce(sum(QtyIn - QtyOut), 0) FROM movements WHERE ProductID = ${product}`);
const owed = (account: number) =>
  one(`SELECT round(coalesce(sum(Debit - Credit), 0), 2) FROM postings WHERE AccountID = ${account}`);
const openBills = (account: number) =>
  one(`SELECT round(coalesce(sum(Debit - Credit), 0), 2) FROM bills WHERE AccountID = ${account}`);

describe('whatever is saved, edited, cancelled and deleted', () => {
  const effects: Record<string, { stock: 1 | -1 | 0; owed: 1 | -1 | 0; party: number }> = {
    'GST Invoice': { stock: -1, owed: 1, party: 102 },
    'Sales Return': { stock: 1, owed: -1, party: 102 },
    Purchase: { stock: 1, owed: -1, party: 201 },
    'Purchase Return': { stock: -1, owed: 1, party: 201 },
    'Delivery Note': { stock: -1, owed: 0, party: 102 },
    'Sales Order': { stock: 0, owed: 0, party: 102 },
    Receipt: { stock: 0, owed: -1, party: 102 },
    Payment: { stock: 0, owed: 1, party: 201 },
  };
  const products = [1, 2, 3];

  test.each([1, 2, 3])('the books balance, and stock and debts are what the vouchers say: run %i', async (seed) => {
    const roll = (sides: number) => (seed = (seed * 48271) % 2147483647) % sides;
    const before = { stock: products.map(stock), owed: [102, 201].map(owed) };
    const alive = new Map<number, { series: string; product: number; quantity: number }>();
    const amountOf = (id: number) => one(`SELECT Amount FROM vouchers WHERE VouID = ${id}`);

    for (let step = 0; step < 25; step++) {
      const ids = [...alive.keys()];
      const id = ids[roll(ids.length || 1)];
      const action = id ? roll(6) : 5;
      const [product, quantity] = [products[roll(3)], 1 + roll(20)];
      if (action === 0) {
        expect(await ask('DeleteVoucher', { VouID: id })).toBe('Voucher Deleted Successfully.');
        alive.delete(id);
      } else if (action === 1) {
        expect(await ask('CancelVoucher', { VouID: id })).toBe('');
        alive.delete(id);
      } else if (action === 2 && !/Receipt|Payment/.test(alive.get(id)!.series)) {
        const { VVDTO: state, BDList } = await open(id);
        const fresh = await type(alive.get(id)!.series, state.TDTO.AccountID, { goods: [[product, quantity]] });
        const { BillingID, OldBillingID } = BDList[0];
        state.TDTO.Amount = fresh['VVDTO'].TDTO.Amount;
        const row = { ...fresh['BDList'][0], BillingID, OldBillingID };
        expect((await ask('SaveVoucher', { VVDTO: state, BDList: [row] })).Message).toBe('');
        alive.set(id, { ...alive.get(id)!, product, quantity });
      } else {
        const series = Object.keys(effects)[roll(8)];
        const money = series === 'Receipt' || series === 'Payment';
        const typed = money
          ? { header: { ContraID: 9, Amount: 100 + roll(9000) } }
          : { goods: [[product, quantity]] as Goods[] };
        alive.set(await save(series, effects[series].party, typed), { series, product, quantity });
      }

      const told = [...alive].map(([voucher, { series, ...line }]) => ({
        ...line,
        ...effects[series],
        amount: amountOf(voucher),
      }));
      const sum = (values: number[]) => Math.round(values.reduce((total, value) => total + value, 0) * 100) / 100;
      expect(products.map(stock)).toEqual(
        products.map((own, at) =>
          sum([
            before.stock[at],
            ...told.filter(({ product }) => product === own).map((line) => line.stock * line.quantity),
          ]),
        ),
      );
      expect([102, 201].map(owed)).toEqual(
        [102, 201].map((own, at) =>
          sum([before.owed[at], ...told.filter(({ party }) => party === own).map((line) => line.owed * line.amount)]),
        ),
      );
      // Both parties' bills are followed one by one: together they are the balance.
      expect([102, 201].map(openBills)).toEqual([102, 201].map(owed));
      expect(one('SELECT round(sum(Debit - Credit), 2) FROM postings')).toBe(0);
    }
  });
});
