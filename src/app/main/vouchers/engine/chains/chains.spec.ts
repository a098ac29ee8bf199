import { type Chain, cents, chains, names, reckon } from './mechanisms.testing.ts';
import { goOn, stockUp, write } from './clerk.testing.ts';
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
});

/** What the books should say in the end, by what was reckoned for the bill and for the piece that came back. */
function expected(chain: Chain): ReturnType<typeof state> {
  const worth = chain.currency === 'dollars' ? 80 : 1;
  const left = chain.then === 'made smaller' ? 3 : chain.then === 'cancelled' ? 0 : 4;
  const none = { taxes: 0, total: 0 };
  const bill = left ? reckon(chain, left) : none;
  const back = chain.then === 'partly returned' ? reckon(chain, 1, false) : none;
  const total = cents(cents(bill.total * worth) - cents(back.total * worth));
  const owed = chain.paid === 'later' ? total : 0;
  return {
    owed,
    open: owed,
    money: total - owed,
    taxes: -cents(cents(bill.taxes * worth) - cents(back.taxes * worth)) + 0,
    // What a delivery note took away stays away, whatever becomes of the bill.
    stock: chain.goods === 'a service' ? 0 : Number(back !== none) - (chain.rows === 'delivered' ? 4 : left),
  };
}

test('each pair of mechanisms meets in a bill that is right', async () => {
  for (const chain of chains()) {
    const name = names.map((mechanism) => chain[mechanism]).join(', ');
    // Invoices and counter sales say for themselves whether their charges are taxed.
    for (const series of [1, 2])
      await set('VoucherSettings', 'EnableTaxOnExpenses', chain.charges === 'taxed freight', series);
    const before = state();
    await goOn(shop, chain, await write(shop, chain));
    const after = Object.entries(state()).map(([field, value]) => [
      field,
      cents(value - before[field as keyof typeof before]) + 0,
    ]);
    expect(Object.fromEntries(after), name).toEqual(expected(chain));
  }
}, 120_000);
