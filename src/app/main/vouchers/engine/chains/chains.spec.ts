import { type Chain, cents, chains, names, reckon, returned } from './mechanisms.testing.ts';
import { goOn, lastVoucher, saveAgain, stockUp, write } from './clerk.testing.ts';
import { openShop, set, type Shop } from './shop.testing.ts';

/*
 * A bill that went another way is the same bill. The client's own engine, without its page, writes bills against a real
 * server. In them each pair of mechanisms meets at least once, and what the books say equals what the test has reckoned.
 */

let shop: Shop;
beforeAll(async () => {
  shop = await openShop();
  await stockUp(shop);
}, 60_000);
afterAll(() => shop?.close());

const sum = (sql: string): number => cents(Number(Object.values(shop.books.prepare(sql).get()!)[0] ?? 0));
const ledger = (...names: string[]) =>
  sum(`SELECT sum(Debit - Credit) FROM postings JOIN records ON kind = 'Account' AND id = AccountID
       WHERE name IN (${names.map((name) => `'${name}'`)})`);

/** What the books say of the parties and goods of these bills. */
const state = () => ({
  owed: ledger('Home Stores', 'Away Stores', 'Colombo Stores'),
  open: sum(`SELECT sum(Debit - Credit) FROM bills JOIN records ON kind = 'Account' AND id = AccountID
             WHERE name IN ('Home Stores', 'Away Stores', 'Colombo Stores')`),
  money: ledger('Cash', 'Malligai Bank Current A/c'),
  taxes: ledger('CGST', 'SGST', 'IGST'),
  stock: sum('SELECT sum(QtyIn - QtyOut) FROM movements'),
  cost: sum(`SELECT sum(items.data ->> '$.CostValue' * iif(VoucherType = 'Sale Return', -1, 1))
             FROM items JOIN vouchers USING (VouID) WHERE NOT IsCancelled AND VoucherType IN ('Sale', 'Sale Return')`),
  late: sum('SELECT count(*) FROM bills WHERE DueDate > VouDate'),
});

/** What each piece has cost that so many sold ones take along, free ones included, in the order in which they come back. */
function costOfEach({ goods, free }: Chain, sold: number): number[] {
  const pieces = sold && sold + Number(free === 'a piece');
  const dearer = goods === 'in two batches' ? sold - 2 : 0;
  const each = goods === 'in batches' || goods === 'in two batches' ? 50 : 60;
  return Array.from({ length: pieces }, (_, index) => (index < pieces - dearer ? each : 70));
}

/** What the books should say in the end, by what was reckoned for the bill and for the piece that came back. */
function expected(chain: Chain): ReturnType<typeof state> {
  const worth = chain.currency === 'dollars' ? 80 : 1;
  const left = chain.then === 'made smaller' ? 3 : chain.then === 'cancelled' ? 0 : 4;
  const none = { taxes: 0, total: 0 };
  const bill = left ? reckon(chain, left) : none;
  const back = returned(chain).map((pieces) => reckon(chain, pieces, false));
  const less = (field: 'taxes' | 'total') =>
    cents(back.reduce((rest, part) => rest - cents(part[field] * worth), cents(bill[field] * worth)));
  const total = less('total');
  const owed = chain.paid === 'later' ? total : 0;
  const costs = costOfEach(chain, left);
  const free = Number(chain.free === 'a piece');
  const pieces = returned(chain).reduce((sum, some) => sum + some, 0);
  const came = pieces === 4 ? 4 + free : pieces;
  const size = chain.goods === 'a service' ? 0 : chain.goods === 'in boxes' ? 5 : 1;
  return {
    owed,
    open: owed,
    money: total - owed,
    taxes: -less('taxes') + 0,
    // What a delivery note took away stays away, whatever becomes of the bill.
    stock: size * (came - (chain.rows === 'delivered' ? 4 + free : costs.length)) + 0,
    cost: size * costs.slice(came).reduce((sum, cost) => sum + cost, 0),
    late: 0,
  };
}

test('each pair of mechanisms meets in a bill that is right', async () => {
  for (const chain of chains()) {
    const name = names.map((mechanism) => chain[mechanism]).join(', ');
    // Invoices and counter sales say for themselves whether their charges are taxed.
    for (const series of [1, 2])
      await set('VoucherSettings', 'EnableTaxOnExpenses', chain.charges === 'taxed freight', series);
    const [before, since] = [state(), lastVoucher(shop)];
    await goOn(shop, chain, await write(shop, chain));
    await saveAgain(shop, since);
    const after = Object.entries(state()).map(([field, value]) => [
      field,
      cents(value - before[field as keyof typeof before]) + 0,
    ]);
    expect(Object.fromEntries(after), name).toEqual(expected(chain));
  }
}, 120_000);
