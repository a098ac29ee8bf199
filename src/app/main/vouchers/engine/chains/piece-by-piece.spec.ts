/*
 * Sells or buys some pieces under a given rule of rounding, returns them one at a time, and
 * compares the sum of the returns with the first bill. `round` sets the rule for the whole shop,
 * so the cases must run one after another. `write` makes both the bill and its returns, and
 * answers what the books say it is worth.
 */
import { isReturn, type KindName, voucherKinds } from '../../../../core/constants/voucher-kinds.ts';
import { answers } from './answers.testing.ts';
import { codes, open, save, stockUp } from './clerk.testing.ts';
import { type Chain, plainBill } from './mechanisms.testing.ts';
import { goTo, openShop, set, type Shop } from './shop.testing.ts';

/*
 * However a bill is rounded, and however few of its pieces come back at a time: together they bring what was asked for them, and none is
 * refused because it brings nothing.
 */

let shop: Shop;
beforeAll(async () => {
  shop = await openShop(true);
  await stockUp(shop, 'here');
});
afterAll(() => shop?.close());

const series = (kind: KindName) =>
  Number(
    shop.books.prepare("SELECT id FROM records WHERE kind = 'VoucherType' AND data ->> '$.Kind' = ?").get(kind)!.id,
  );

/** Says how totals are rounded from now on. */
async function round(step: number, isWhole: boolean): Promise<void> {
  await set('GlobalCompanySettings', 'RoundGrandTotalTo', String(step));
  for (const kind of ['Sale', 'Sale Return', 'Counter Sale', 'Purchase Return'] as const)
    await set('VoucherSettings', 'RoundedTaxableAmountAndTax', isWhole, series(kind));
  await goTo(shop, 'here');
}

/** Writes a voucher about so many pieces, and answers what it comes to. */
async function write(kind: KindName, chain: Chain, pieces: number, Rate = 0): Promise<number> {
  // A counter sale is written here only to take something back, so it counts as a return.
  const isBack = isReturn(voucherKinds[kind]) || kind === 'Counter Sale';
  const form = await open(kind, answers(chain, pieces, { takesOver: isBack }));
  await form.loading.chooseParty({ AccountID: await shop.partyOf(chain) });
  if (chain.currency === 'dollars' && !isBack) {
    form.VVDTO.TDTO.CurrencyID = shop.dollar;
    await form.header.OnCurrencyChanged();
  }
  if (chain.trade === 'buys') form.VVDTO.TDTO.DocNo = `P ${Rate}`;
  // A return gets neither rate nor quantity here: these have to come from the bill it takes back.
  if (!isBack) {
    if (chain.charges !== 'none') form.VVDTO.ExpensesCombo[0].Amount = 10;
    const [row] = form.BDList;
    await form.rows.choose(row, { ProductID: shop.goods.plain });
    form.rows.CalculateAllValues(row, (target) => Object.assign(target, { Qty: pieces, Rate }), form.VVDTO.ColRate);
  }
  if (kind === 'Counter Sale') {
    // The mode is set before the code is taken, so that the article comes back instead of being
    // sold.
    form.VVDTO.CmbTypeText = 'RETURN';
    form.counter.take(codes.plain);
    // `take` is not awaited. Waiting for a row or a message ends the wait on a refusal too, and
    // `save` follows either way.
    await vi.waitFor(() => expect(form.rows.filled().length + shop.said.length).toBe(1));
  }
  await form.rows.calculated();
  const id = await save(shop, form);
  // Without the sign, returns can be added up and compared with the bill.
  return Number(shop.books.prepare('SELECT abs(Amount) AS worth FROM vouchers WHERE VouID = ?').get(id)!.worth);
}

type Case = [how: string, step: number, isWhole: boolean, rate: number, pieces: number, more?: Partial<Chain>];
/**
 * Six pieces at 38.50 come to 272.58 with 18% tax, so 273, but one alone to 45.44, so 45: six
 * times that is only 270. Four at 3 come to 14.16, so 15 in steps of five, while one at 3.54 would
 * already bring 5, and three of them the whole bill.
 */
const cases: Case[] = [
  ['to whole rupees', 0, false, 38.5, 6],
  ['in its value and its tax', 0, true, 38.5, 6],
  ['in its value and its tax, down', 0, true, 38.4, 6],
  ['to multiples of five', 5, false, 3, 4],
  ['to multiples of five, over the counter', 5, false, 3, 4, { rows: 'scanned' }],
  ['in its value and its tax, over the counter', 0, true, 38.4, 6, { rows: 'scanned' }],
  ['to multiples of ten', 10, true, 33.3, 5],
  ['to cents', 5, true, 0.39, 12, { currency: 'dollars' }],
  ['to cents, down', 0, false, 0.38, 12, { currency: 'dollars' }],
  ['in its value and its tax, beside freight', 0, true, 38.5, 6, { charges: 'taxed freight' }],
  ['by its supplier', 10, true, 38.5, 6, { trade: 'buys' }],
];

test('a bill comes back piece by piece', async () => {
  for (const [how, step, isWhole, rate, pieces, more] of cases) {
    await round(step, isWhole);
    const chain: Chain = { ...plainBill, ...more };
    const [bill, desk] =
      chain.trade === 'buys' ? (['Purchase', 'Purchase Return'] as const) : (['Sale', 'Sale Return'] as const);
    // Only the returns go over the counter; the bill itself is written at the desk.
    const back = chain.rows === 'scanned' ? 'Counter Sale' : desk;
    const sold = await write(bill, chain, pieces, rate);
    const returned: number[] = [];
    // One return is saved before the next begins, since each depends on what the earlier ones have
    // left.
    for (let piece = 0; piece < pieces; piece++) returned.push(await write(back, chain, 1));
    const all = returned.reduce((sum, own) => sum + own, 0);
    // Freight was paid for the way: 10 and their tax.
    const stays = chain.charges === 'none' ? 0 : 12;
    // A soft expectation lets the remaining cases run, and its message shows what each piece
    // brought.
    expect.soft(all, `rounded ${how}: ${returned.join(' + ')}`).toBeCloseTo(sold - stays, 2);
  }
});
