import { goOn, lastVoucher, saveAgain, write } from './clerk.testing.ts';
import { type Chain, names } from './mechanisms.testing.ts';
import { as, isPlain } from './people.testing.ts';
import { cents, expected } from './reckoning.testing.ts';
import { goTo, set, type Shop } from './shop.testing.ts';

const accounts = (...groups: number[]) =>
  `SELECT id FROM records WHERE kind = 'Account' AND data ->> '$.GroupID' IN (${groups})`;
const parties = accounts(22, 25);
const posted = (accounts: string) => `SELECT total(Debit - Credit) FROM postings WHERE AccountID IN (${accounts})`;

/** What the books say of parties and goods. */
const questions: Record<keyof ReturnType<typeof expected>, string> = {
  owed: posted(parties),
  open: `SELECT total(Debit - Credit) FROM bills WHERE AccountID IN (${parties})`,
  money: posted(accounts(17, 18)),
  taxes: posted(accounts(12)),
  stock: 'SELECT total(QtyIn - QtyOut) FROM movements',
  // What sold goods have cost, and what was paid for those that were bought.
  cost: `SELECT (SELECT total(Cost) FROM movements) +
           (SELECT total(items.data ->> '$.CostValue' * iif(VoucherType = 'Sale Return', -1, 1))
            FROM items JOIN vouchers USING (VouID) WHERE NOT IsCancelled AND VoucherType IN ('Sale', 'Sale Return'))`,
  late: 'SELECT count(*) FROM bills WHERE DueDate > VouDate',
  // Goods leave from where they lie.
  missing: 'SELECT count(*) FROM lying WHERE Qty < 0',
};

const figures = ({ books }: Shop): Map<string, number> =>
  new Map(Object.entries(questions).map(([name, sql]) => [name, Number(Object.values(books.prepare(sql).get()!)[0])]));

/** Does what a chain says, and then looks whether the books have changed as they should. */
export async function check(shop: Shop, chain: Chain): Promise<void> {
  await goTo(shop, chain.place);
  const name = names.map((mechanism) => chain[mechanism]).join(', ');
  // Each series says for itself whether its charges are taxed.
  for (const series of [1, 2, 9])
    await set('VoucherSettings', 'EnableTaxOnExpenses', chain.charges === 'taxed freight', series);
  // Terms are given by others than who sells.
  await shop.partyOf(chain);
  const [before, since] = [figures(shop), lastVoucher(shop)];
  const work = async () => {
    await goOn(shop, chain, await write(shop, chain));
    await saveAgain(shop, since);
  };
  try {
    await (isPlain(chain) ? as(shop.seller, work) : work());
  } catch (failure) {
    throw new Error(`${name}: ${String(failure)}`, { cause: failure });
  }
  const changes = [...figures(shop)].map(([figure, value]) => [figure, cents(value - before.get(figure)!) + 0]);
  expect.soft(Object.fromEntries(changes), name).toEqual(expected(chain));
}
