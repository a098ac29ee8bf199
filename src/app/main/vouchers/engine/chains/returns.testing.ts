import type { BDDTO } from '../../../../core/records/voucher.ts';
import { sum, ZeroIfNull } from '../../../../core/session/values.ts';
import type { Data } from '../../../../kit/data.ts';
import { joinRow } from '../row-kind.ts';
import { isDivided } from '../splits.ts';
import type { VoucherFormEngine } from '../voucher-form-engine.ts';
import { answers, divide } from './answers.testing.ts';
import { codes, open, save, stockUp, write } from './clerk.testing.ts';
import { type Chain, plainBill } from './mechanisms.testing.ts';
import { as } from './people.testing.ts';
import { openShop, type Shop } from './shop.testing.ts';

/*
 * However goods were sold, and however they are taken back: the money back is what was paid for these pieces, exactly these pieces
 * move, and nothing comes back twice.
 */

export const sales: Record<string, Partial<Chain>> = {
  'at the desk, never paid': { discount: 'on the bill' },
  'at a price that was typed, with the tax': { tax: 'in the rates', price: 'typed', paid: 'in cash' },
  'by a delivery note': { rows: 'delivered', discount: 'on the row' },
  'from an order': { rows: 'ordered', paid: 'by card' },
  'over the counter': { rows: 'scanned', discount: 'on the bill', paid: 'in cash' },
  'by a tile': { rows: 'touched', paid: 'in cash' },
};
export const purchases: Record<string, Partial<Chain>> = {
  'bought, with a discount on the whole bill': { trade: 'buys', discount: 'on the bill' },
  'bought by a receipt note': { trade: 'buys', rows: 'delivered', discount: 'on the row' },
};
export const atTheDesk = ['from the list', 'typed at the desk', 'typed on a phone'] as const;
export const atTheCounter = ['scanned', 'chosen in a row', 'touched'] as const;
type Way = (typeof atTheDesk)[number] | (typeof atTheCounter)[number];
const isAtTheCounter = (way: Way) => (atTheCounter as readonly Way[]).includes(way);
const goods = ['plain', 'in two warehouses', 'in two batches', 'in boxes', 'a service'] as const;

let shop: Shop;

/** Brings an article onto a return, and says so many pieces where somebody asks. Answers why not, if it does not come. */
async function bring(form: VoucherFormEngine, way: Way, chain: Chain, pieces: number): Promise<string> {
  const { rows, counter, rowKind } = form;
  const ProductID = shop.goods[chain.goods];
  if (!isAtTheCounter(way)) {
    const row: BDDTO = way === 'typed on a phone' ? rowKind.make() : form.BDList.find((own) => rows.isEmpty(own))!;
    const chosen = rows.choose(row, { ProductID });
    const [refused] = await rows.calculated();
    if (refused) return rows.stateOf(refused).refused!;
    await chosen;
    if (row.Qty !== pieces && isDivided(row)) await form.stock.OpenPopup(row);
    else if (row.Qty !== pieces) rows.ColQtyChanged(row, (target) => (target.Qty = pieces));
    await rows.calculated();
    if (way !== 'typed on a phone') return '';
    joinRow(rowKind, row);
    rowKind.sum();
    rowKind.entered?.(row);
    return '';
  }
  form.VVDTO.CmbTypeText = 'RETURN';
  const back = () => -sum(rows.filled(), 'Qty');
  while (back() < pieces) {
    const before = back();
    if (way === 'scanned') counter.take(codes[chain.goods]);
    else if (way === 'touched') await rows.GetEmptyRowAndFillDetails(ProductID, 0, '');
    else
      await rows.choose(
        form.BDList.find((own) => rows.isEmpty(own))!,
        { ProductID },
      );
    await vi.waitFor(() => expect(back() > before || shop.said.length > 0).toBe(true), 900_000);
    if (shop.said.length) return shop.said.splice(0).join();
  }
  return '';
}

/** Takes so many pieces back, the last ones first, and answers why it does not do so. */
async function takeBack(chain: Chain, way: Way, pieces: number): Promise<string> {
  let isListClosed = way !== 'from the list';
  const known = answers(chain, pieces);
  const questions = {
    ...known,
    pending: async (question: { lines: Data[] }) => {
      // What was sold in boxes comes back in boxes: these are dearer than the pieces that stand beside them.
      const last = question.lines.toSorted(
        (one, other) =>
          other.BillingID - one.BillingID ||
          ZeroIfNull(other.BatchID) - ZeroIfNull(one.BatchID) ||
          ZeroIfNull(other.Rate) - ZeroIfNull(one.Rate),
      );
      return isListClosed
        ? undefined
        : answers(chain, pieces, { takesOver: true }).pending!({ ...question, lines: last } as never);
    },
    batches: (question: Parameters<typeof divide>[0]) => divide(question, ([own]) => [{ ...own, Qty: pieces }]),
  };
  const desk = chain.trade === 'sells' ? 'Sale Return' : 'Purchase Return';
  const rows = ({ 'typed on a phone': 'on a phone', touched: 'touched' } as const)[way as string];
  const form = await open(isAtTheCounter(way) ? 'Counter Sale' : desk, questions, { rows });
  await form.loading.chooseParty({ AccountID: await shop.partyOf(chain) });
  isListClosed = false;
  if (way !== 'from the list') {
    const problem = await bring(form, way, chain, pieces);
    if (problem) return problem;
  } else if (!form.rows.filled().length) return 'All have come back.';
  await form.rows.calculated();
  await save(shop, form, 'in cash');
  return '';
}

const figure = (sql: string) => Number(Object.values(shop.books.prepare(sql).get()!)[0]);
const paid = () =>
  figure(`SELECT total(Debit - Credit) FROM postings
          WHERE AccountID IN (SELECT id FROM records WHERE kind = 'Account' AND data ->> '$.GroupID' IN (17, 18, 22, 25))`);
/** What lies of some goods, by batch and warehouse. */
const lying = (ProductID: number) =>
  shop.books
    .prepare(
      'SELECT BatchID, WarehouseID, Qty FROM lying WHERE ProductID = ? AND Qty <> 0 ORDER BY BatchID, WarehouseID',
    )
    .all(ProductID);

async function check(chain: Chain, way: Way): Promise<void> {
  const ProductID = shop.goods[chain.goods];
  const [money, shelves] = [paid(), lying(ProductID)];
  const id = await write(shop, chain);
  const last = shop.books
    .prepare("SELECT Qty, data ->> '$.NetAmount' AS net FROM items WHERE VouID = ? ORDER BY BillingID DESC")
    .get(id)!;
  const before = paid();
  expect(await takeBack(chain, way, 2)).toBe('');
  const worth = (2 * Number(last.net)) / Number(last.Qty);
  // Whole rupees are paid.
  expect(Math.abs(Math.abs(before - paid()) - worth)).toBeLessThanOrEqual(1);
  expect(await takeBack(chain, way, 2)).toBe('');
  expect(Math.abs(paid() - money)).toBeLessThanOrEqual(1.5);
  expect(lying(ProductID)).toEqual(shelves);
  // Whoever may change rates can say that one more is older than the books.
  await as(shop.seller, async () => expect(await takeBack(chain, way, 1)).toMatch(/have (come|gone) back/));
}

/** Takes back what was sold or bought in each of these ways, in each of those. A file of its own for each keeps all processors busy. */
export function testReturns(bills: Record<string, Partial<Chain>>, ways: readonly Way[]): void {
  beforeAll(async () => {
    shop = await openShop(true);
    await stockUp(shop, 'here');
  });
  afterAll(() => shop?.close());

  test('what comes back is worth what was paid, and comes back once', async () => {
    for (const [name, bill] of Object.entries(bills))
      for (const way of ways)
        for (const own of goods)
          await check({ ...plainBill, ...bill, goods: own }, way).catch((failure) => {
            shop.said.splice(0);
            expect.soft(String(failure), `${name}, ${way}, ${own}`).toBe('');
          });
  });
}
