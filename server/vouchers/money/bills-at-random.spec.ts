import { afterAll, expect, onTestFinished, test } from 'vitest';
import type { Data } from '../../../src/app/kit/data.ts';
import { later } from '../../basics/time.ts';
import { freshNumbers, startDice } from '../../testing/chance.ts';
import { startCourses } from '../../testing/courses.ts';

const { ask, database, one, open, openBills, owed, save, stop, store, ...trade } = await startCourses();
afterAll(stop);
trade.meanAll();
const {
  atTheCounter,
  atTheDesk,
  booksOf,
  cash,
  customer,
  day,
  exchange,
  goods,
  gstNoteFor,
  header,
  noteFor,
  offered,
  other,
  pay,
} = trade;
const { reported, saveAgain, sell, sold, tried, withPieces } = trade;
const { customer: sales, supplier: purchases } = trade.trades;

const settledTwice = database.prepare(
  `SELECT RefVouID, sum((Debit - Credit) * (VouID = RefVouID)) AS worth, sum(Debit - Credit) AS open
   FROM bills WHERE AccountID = ? GROUP BY 1 HAVING worth * open < -0.001 OR abs(open) > abs(worth) + 0.001`,
);

const returns = database.prepare(
  "SELECT VouID FROM vouchers WHERE AccountID = ? AND VoucherType = 'Journal' AND data ->> '$.TDTO.IsChequeReturn'",
);

const returnsOf = database.prepare(
  "SELECT VouID FROM vouchers WHERE AccountID = ? AND VoucherType IN ('Sale Return', 'Purchase Return') AND NOT IsCancelled",
);

const oldest = database.prepare(
  `SELECT sum(Debit - Credit) * ?2 AS open FROM bills JOIN vouchers ON vouchers.VouID = RefVouID
   WHERE bills.AccountID = ?1 GROUP BY RefVouID HAVING open > 0 ORDER BY vouchers.VouDate, RefVouID LIMIT 1`,
);

const isReturned = database.prepare(
  "SELECT 1 FROM vouchers WHERE data ->> '$.TDTO.ReferenceVouID' = ? AND NOT IsCancelled",
);

/** Whose bills they are. Money is set against single ones where these are followed, unless the business has switched that off. */
const parties = {
  customer: { isFollowed: true, isNamed: true, isBought: false },
  'customer whose bills nobody follows': { isFollowed: false, isNamed: false, isBought: false },
  'customer who pays no single bills': { isFollowed: true, isNamed: false, isBought: false },
  supplier: { isFollowed: true, isNamed: true, isBought: true },
  'supplier whose bills nobody follows': { isFollowed: false, isNamed: false, isBought: true },
  'supplier whom we pay no single bills': { isFollowed: true, isNamed: false, isBought: true },
};
type Party = keyof typeof parties;
const all = Object.keys(parties) as Party[];
const [followed, unfollowed, switchedOff] = all;

test.each<[number, Party]>([
  [4, followed],
  [16, followed],
  [26, followed],
  [57, followed],
  [125376, followed],
  [403086, followed],
  [37, unfollowed],
  [59, unfollowed],
  [105, unfollowed],
  [120, unfollowed],
  [122, unfollowed],
  [131, unfollowed],
  [189643, unfollowed],
  [986305, unfollowed],
  [37, switchedOff],
  [59, switchedOff],
  [120, switchedOff],
  [774788, switchedOff],
  [8, 'supplier'],
  [9, 'supplier whose bills nobody follows'],
  [10, 'supplier whom we pay no single bills'],
  ...freshNumbers.map((number): [number, Party] => [number, all[number % all.length]]),
])('bills are paid, let off, made smaller and brought back in any order (%d, %s)', async (seed, who) => {
  const { isFollowed, isNamed, isBought } = parties[who];
  const own = isBought ? purchases : sales;
  const { side } = own;
  /** What the party owes for goods, or is owed. */
  const debt = () => owed(party) * side;
  const settings = store.get('Setting', 1)!;
  onTestFinished(() => void store.put('Setting', settings));
  store.put('Setting', { ...settings, Company: { ...settings.Company, DisableBillwise: !isNamed } });
  const dice = startDice(seed * 7919);
  const { Detail, Addresses, GroupID } = store.get('Account', own.model)!;
  const model = isBought ? { Detail, Addresses, GroupID } : {};
  const party = customer(`Guest ${seed}`, { ...model, IsBillwiseOn: isFollowed });
  const [bills, money, notes]: [number[], number[], number[]] = [[], [], []];
  const oneOf = (list: number[]) => list[dice(list.length || 1)];
  /** How many pieces the customer has still. */
  const pieces = (product = goods) =>
    one(`SELECT total(iif(VoucherType IN ('Sale Return', 'Purchase Return'), -1, 1) * Qty) FROM items JOIN vouchers USING (VouID)
         WHERE AccountID = ${party} AND NOT IsCancelled AND ProductID = ${product}`);
  const deskReturns = () => returnsOf.all(party).map(({ VouID }) => Number(VouID));
  const change = async (id: number | undefined, to: (opened: Data) => Data | Promise<Data>) =>
    id &&
    one(`SELECT NOT IsCancelled FROM vouchers WHERE VouID = ${id}`) &&
    ask('SaveVoucher', await to(await open(id)));

  /** Whatever was written can be saved again without a change, and its newest paper can go as if it had never come. */
  const check = async (name: string, before: Data, newest: number) => {
    const now = booksOf(party);
    const papers = now.vouchers.filter(
      ({ VouID, type, IsCancelled }: Data) => !IsCancelled && type !== 'Journal' && !isReturned.get(VouID),
    );
    for (const { VouID } of papers.length ? [papers.at(-1), papers[dice(papers.length)]] : []) {
      const after = await tried(async () => {
        await saveAgain(VouID);
        return booksOf(party);
      });
      expect(after, `${name}, then ${VouID} saved again`).toEqual(now);
    }
    const { VouID = 0 } = now.vouchers.at(-1) ?? {};
    if (VouID <= newest) return;
    const after = await tried(async () => {
      expect(await ask('DeleteVoucher', { VouID })).toMatch(/Successfully/);
      return booksOf(party);
    });
    expect(after, `${name}, then deleted`).toEqual(before);
  };

  const acts = {
    sold: async () => bills.push(await sell(own, party, { paid: 0 })),
    soldForCash: async () =>
      bills.push(await save(own.bill, party, { header, goods: sold, bill: { BillType: 'CASH' } })),
    paid: async () => {
      const left = isNamed ? (await offered(party, -side)) * side : debt();
      const Discount = dice(2) * 5;
      const next = oldest.get(party, side)?.open;
      // Somebody pays the oldest bill. Money that names none can pay them all.
      const Amount = isNamed || dice(2) ? 1 + dice(20) : left - Discount;
      if (left > 118 && (!isNamed || Number(next) > 25))
        money.push(await pay(own, party, Amount, { Discount, ChequeNo: '5', isNamed }));
    },
    paidOnAccount: async () => money.push(await pay(own, party, 50 + dice(200), { isNamed: false })),
    back: async () => pieces() > 0 && atTheDesk(1, dice(2) ? 'CASH' : 'CREDIT')(own, party, 0),
    backAtCounter: async () => !isBought && pieces() > 0 && atTheCounter(1)(sales, party, 0),
    chequeBack: async () => ask('ReturnCheque', { VouID: oneOf(money), VouDate: day }),
    chequeGoodAfterAll: async () => {
      const back = returns.all(party);
      return back.length && ask('DeleteVoucher', { VouID: back[dice(back.length)].VouID });
    },
    cancelled: async () => bills.length && ask('CancelVoucher', { VouID: oneOf(bills) }),
    moneyCancelled: async () => money.length && ask('CancelVoucher', { VouID: oneOf(money) }),
    // Left out: a bill is corrected to less after goods of it came back and a note took something off them. Nobody does that, and it would
    // cost the part of the note that went with these goods.
    smaller: async () => {
      const bill = oneOf(bills);
      const isBack =
        bill &&
        one(`SELECT count(*) FROM items WHERE RefBillingID IN (SELECT BillingID FROM items WHERE VouID = ${bill})`);
      return !(isBack && notes.length) && change(bill, (opened) => withPieces(opened, 1));
    },
    moreOrLessBack: () => change(oneOf(deskReturns()), (opened) => withPieces(opened, 1 + dice(2))),
    notBackAfterAll: async () => deskReturns().length && ask('DeleteVoucher', { VouID: oneOf(deskReturns()) }),
    exchanged: async () => {
      if (isBought || pieces() <= 0) return;
      const Rate = [100, 160, 50.5][dice(3)];
      bills.push(await exchange(party, 1, 1, Rate, dice(2) ? 'CASH' : 'CREDIT'));
    },
    // A note names a bill or none, and may be dated before what was sold since.
    scratched: async () => {
      const bill = isNamed && dice(2) ? oneOf(bills) : 0;
      const open = bill && side * one(`SELECT total(Debit - Credit) FROM bills WHERE RefVouID = ${bill}`);
      const named = open > 25 ? bill : 0;
      if (dice(3)) notes.push(await noteFor(party, 1 + dice(20), named, own, later(day, -dice(2))));
      else notes.push(await gstNoteFor(party, 1 + dice(20), named, own));
    },
    noteChanged: () =>
      change(oneOf(notes), async (opened) => {
        const { VMDTO } = await ask('FillVoucherDetails', { VVDTO: { TDTO: { VouID: opened.VVDTO.TDTO.VouID } } });
        const [row] = VMDTO.LedgerList ?? [];
        const LedgerList = row && [{ ...row, Amount: 1 + dice(20) }];
        return { ...opened, LedgerList, ListOfOutstandingsDTO: opened.references };
      }),
    noteCancelled: async () => notes.length && ask('CancelVoucher', { VouID: oneOf(notes) }),
  };
  const givenBack = `SELECT total(iif(${side} > 0, Credit, Debit)) FROM postings JOIN vouchers USING (VouID)
      WHERE vouchers.AccountID = ${party} AND postings.AccountID = ${cash}`;
  /** Only a person changes a note. */
  const notesNow = () => {
    const { vouchers, postings } = booksOf(party);
    const isOfNote = ({ VouID }: Data) => notes.includes(VouID);
    return [vouchers.filter(isOfNote), postings.filter(isOfNote)];
  };
  // Who got money back for goods that a cheque had paid, or the credit of an exchange, owes it again once that is gone.
  let owedAgain = 0;
  const hours = Object.entries(acts);
  for (let hour = 0; hour < 25; hour++) {
    const [name, act] = hours[dice(hours.length)];
    const before = booksOf(party);
    const [notesBefore, debtBefore] = [notesNow(), debt()];
    await act();
    if (!/note|scratched/.test(name)) expect(notesNow(), `${hour} ${name} changes a note`).toEqual(notesBefore);
    const isPaidNoMore = /^(chequeBack|moneyCancelled|cancelled)$/.test(name) && debt() > debtBefore;
    if (isPaidNoMore) owedAgain = one(givenBack);
    await check(`${hour} ${name}`, before, before.vouchers.at(-1)?.VouID ?? 0);
    if (!isNamed) continue;
    expect([openBills(party), settledTwice.all(party)], name).toEqual([owed(party), []]);
    if (!isBought) expect(await reported('PaymentReminder', party), name).toBeCloseTo(Math.max(0, owed(party)), 1);
  }
  // Who has nothing any more owes nothing, and no discount is left without its goods.
  while (pieces() > 0) await acts.back();
  while (pieces(other) > 0) await save('Sales Return', party, { goods: [[other, 1]], bill: { BillType: 'CASH' } });
  const letOff = `SELECT total(Debit - Credit) * ${side} FROM postings JOIN vouchers USING (VouID) WHERE vouchers.AccountID = ${party}
    AND postings.AccountID IN (SELECT id FROM records WHERE kind = 'Account' AND name LIKE 'Discount%')`;
  expect(debt()).toBeLessThan(owedAgain + 0.01);
  // He may have been let off a part of what he owes again, too. Notes stay as long as nobody takes them back.
  const noted = one(`SELECT total(Amount) FROM vouchers WHERE VouID IN (${notes.join() || 0})`);
  expect(one(letOff)).toBeGreaterThan(-0.05);
  expect(one(letOff)).toBeLessThan(owedAgain + noted + 0.05);
  // Nobody gets more money than he has given.
  const moved = `SELECT total(Debit - Credit) * ${side} FROM postings JOIN vouchers USING (VouID)
    WHERE vouchers.AccountID = ${party} AND postings.AccountID IN (${cash}, 9)`;
  expect(one(moved)).toBeGreaterThan(-owedAgain - 0.01);
});
