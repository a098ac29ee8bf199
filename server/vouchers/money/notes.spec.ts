import { afterAll, expect, onTestFinished, test } from 'vitest';
import { later } from '../../basics/time.ts';
import { startCourses } from '../../testing/courses.ts';

/* A note without goods is a paper of its own: whatever becomes of the bills beside it, it stays what it was. */

const courses = await startCourses();
const {
  ask,
  atTheCounter,
  atTheDesk,
  cash,
  customer,
  database,
  day,
  goods,
  gstNoteFor,
  noteFor,
  open,
  openBills,
  other,
} = courses;
const { owed, pay, save, sell, stop, store, trades, withPieces } = courses;
afterAll(stop);
courses.meanAll();

type Trade = (typeof trades)['customer'];
interface Case {
  trade: Trade;
  party: number;
  bill: number;
}
type Happens = (own: Case) => Promise<unknown>;

const back =
  (pieces: number, how: 'CREDIT' | 'CASH'): Happens =>
  ({ trade, party, bill }) =>
    atTheDesk(pieces, how)(trade, party, bill);
const backAtCounter: Happens = ({ party, bill }) => atTheCounter(2)(trades.customer, party, bill);
const cancelled: Happens = async ({ bill }) => expect(await ask('CancelVoucher', { VouID: bill })).toBe('');
const deleted: Happens = async ({ bill }) =>
  expect(await ask('DeleteVoucher', { VouID: bill })).toMatch(/Successfully/);
const halved: Happens = async ({ bill }) =>
  expect((await ask('SaveVoucher', await withPieces(await open(bill), 1))).Message).toBe('');

/** What comes before: a second bill of 354, money for the rest of the first, or a note that names the first or is older than that. */
interface Before {
  second?: true;
  paid?: number;
  isTold?: true;
  isOlder?: true;
}

const table: [name: string, before: Before, happens: Happens, owes: number, refund: number][] = [
  ['the goods of the older bill come back', { second: true }, back(2, 'CREDIT'), 324, 0],
  ['the older bill is cancelled', { second: true }, cancelled, 324, 0],
  ['the older bill is deleted', { second: true }, deleted, 324, 0],
  ['half of the older bill comes back', { second: true }, back(1, 'CREDIT'), 442, 0],
  ['the older bill is corrected to half', { second: true }, halved, 442, 0],
  ['the goods of the bill come back that it names', { second: true, isTold: true }, back(2, 'CREDIT'), 354, 0],
  ['the bill is cancelled that it names', { second: true, isTold: true }, cancelled, 324, 0],
  ['all comes back on credit', { paid: 206 }, back(2, 'CREDIT'), -206, 0],
  ['all comes back for cash', { paid: 206 }, back(2, 'CASH'), 0, 206],
  ['all comes back at the counter', { paid: 206 }, backAtCounter, 0, 206],
  ['the only bill is cancelled', { paid: 206 }, cancelled, -236, 0],
  ['the only bill becomes half', { paid: 206 }, halved, -118, 0],
  ['it is older than the bill, which becomes half', { isOlder: true }, halved, 88, 0],
  ['it is older than the bill, whose goods come back', { isOlder: true }, back(2, 'CREDIT'), -30, 0],
  ['it is older than the bill, whose goods come back for cash', { isOlder: true }, back(2, 'CASH'), -30, 0],
  ['it is older than the bill, of which the rest is paid', { isOlder: true, paid: 206 }, back(2, 'CASH'), -30, 206],
];

for (const [who, isFollowed, isNamed] of [
  ['customer', true, true],
  ['customer', false, true],
  ['customer', true, false],
  ['supplier', true, true],
  ['supplier', false, true],
] as const)
  test.each(table.filter(([, , happens]) => who === 'customer' || happens !== backAtCounter))(
    `a note of a ${who} stays as it is (bills followed: ${isFollowed}, named: ${isNamed}): %s`,
    async (name, { second, paid, isTold, isOlder }, happens, owes, refund) => {
      const settings = store.get('Setting', 1)!;
      onTestFinished(() => void store.put('Setting', settings));
      store.put('Setting', { ...settings, Company: { ...settings.Company, DisableBillwise: !isNamed } });
      const trade = trades[who];
      const { Detail, Addresses, GroupID } = store.get('Account', trade.model)!;
      const model = who === 'supplier' ? { Detail, Addresses, GroupID } : {};
      const party = customer(`${who} ${name} ${isFollowed} ${isNamed}`, { ...model, IsBillwiseOn: isFollowed });
      const early = isOlder && (await noteFor(party, 30, 0, trade, later(day, -1)));
      const bill = await sell(trade, party, { paid: 0 });
      const header = { VouDate: `${day}T06:00:00.000Z` };
      if (second) await save(trade.bill, party, { header, goods: [[other, 3, { Rate: 100, IsRateTyped: true }]] });
      const note = early || (await noteFor(party, 30, isTold ? bill : 0, trade));
      if (paid) await pay(trade, party, paid, { isNamed: isFollowed && isNamed });
      const till = owed(cash);
      // Whoever opens the bill to cancel it reads what would stay.
      const { VVDTO } = await open(bill);
      const isOfBill = isTold || (!second && !isOlder);
      expect(VVDTO.StaysOnAccount.replace(/ [^ ]+, 30/, ' No, 30')).toBe(
        [
          isOfBill && `${trade.note} No, 30.00, stays on the account.`,
          paid && isFollowed && isNamed && 'What was paid, 206.00, stays on the account.',
        ]
          .filter(Boolean)
          .join(' '),
      );
      await happens({ trade, party, bill });
      expect([owed(party) * trade.side + 0, (till - owed(cash)) * trade.side + 0]).toEqual([owes, refund]);
      if (isFollowed) expect(openBills(party)).toBe(owed(party));
      expect(database.prepare('SELECT Amount, IsCancelled FROM vouchers WHERE VouID = ?').get(note)).toEqual({
        Amount: 30,
        IsCancelled: 0,
      });
    },
  );

/** Kettles that are paid at the counter with a note, and the rest in cash. */
async function payWithNote(party: number, pieces: number, Amount: number): Promise<void> {
  const RefVouID = await noteFor(party, Amount);
  const by = (name: string) => store.find('ModeOfPayment', name)!.ModeOfPaymentID;
  const body = await courses.type('Counter Sale', party, {
    header: courses.header,
    goods: [[goods, pieces, { Rate: 100, IsRateTyped: true }]],
  });
  const reply = await ask('SaveVoucher', {
    ...body,
    ListOfOutstandingsDTO: [{ RefType: 'AR', RefVouID, Amount }],
    ListOfBMPDTO: [
      { ModeOfPaymentID: by('Credit Note'), Amount },
      { ModeOfPaymentID: by('Cash'), Amount: pieces * 118 - Amount },
    ],
  });
  expect([reply.Message, owed(party)]).toEqual(['', 0]);
}

test('who pays at the counter with a credit note gets only his money back', async () => {
  const party = customer('Pays with a note');
  await payWithNote(party, 2, 30);
  const till = owed(cash);
  await atTheCounter(2)(trades.customer, party, 0);
  expect([owed(party), till - owed(cash), openBills(party)]).toEqual([-30, 206, -30]);
});

test('a note on goods that were exchanged says nothing of what is owed of others', async () => {
  const party = customer('Pays with a large note');
  await payWithNote(party, 3, 300);
  // One kettle pays for one of three irons, and money for another.
  await courses.exchange(party, 1, 3, 100);
  await pay(trades.customer, party, 118);
  const till = owed(cash);
  await save('Sales Return', party, { goods: [[other, 1]], bill: { BillType: 'CASH' } });
  expect([owed(party), till - owed(cash)]).toEqual([0, 0]);
});

test.each([
  ['the whole price', 100, -59],
  ['a rate that is lowered by the note', 75, 0],
])('what a note with GST took off is no money (goods come back at %s)', async (price, Rate, owes) => {
  for (const isFollowed of [true, false])
    for (const trade of [trades.customer, trades.supplier]) {
      const { Detail, Addresses, GroupID } = store.get('Account', trade.model)!;
      const own = { Detail, Addresses, GroupID, IsBillwiseOn: isFollowed };
      const party = customer(`GST ${trade.bill} ${isFollowed} ${price}`, own);
      const bill = await sell(trade, party, { paid: 0 });
      await gstNoteFor(party, 50, isFollowed ? bill : 0, trade);
      await pay(trade, party, 177, { isNamed: isFollowed });
      const till = owed(cash);
      const typed = await courses.type(trade.returns, party, { goods: [[goods, 2]], bill: { BillType: 'CASH' } });
      const back = await withPieces({ ...typed, BDList: [{ ...typed.BDList[0], Rate }] }, 2);
      if (isFollowed) {
        const { Message } = await courses.tried(() => ask('SaveVoucher', { ...back, IsAskedFirst: true }));
        const asked = /^GST Note [^ ]+ took 59.00 off .* already\. .* Lower their rate, or 59.00 stays/;
        expect(Message).toMatch(owes ? asked : /^$/);
      }
      expect((await ask('SaveVoucher', back)).Message).toBe('');
      expect([owed(party) * trade.side + 0, (till - owed(cash)) * trade.side]).toEqual([owes, 177]);
    }
});

const givenAway: Happens = async ({ bill }) => {
  const opened = await open(bill);
  opened.VVDTO.TDTO.AccountID = opened.VVDTO.AMDto.AccountID = customer('Bought it in truth');
  expect((await ask('SaveVoucher', opened)).Message).toBe('');
};

test.each([
  ['is cancelled', 30, cancelled, -30],
  ['is of another party', 30, givenAway, -30],
  ['comes to less than the note', 200, halved, -82],
])('a note pays nobody when its bill %s', async (name, amount, happens, owes) => {
  const { customer: trade } = trades;
  for (const IsBillwiseOn of [true, false]) {
    const party = customer(`Bill ${name} ${IsBillwiseOn}`, { IsBillwiseOn });
    const bill = await sell(trade, party, { paid: 0 });
    await noteFor(party, amount);
    await happens({ trade, party, bill });
    await sell(trade, party, { paid: 0 });
    const till = owed(cash);
    await back(2, 'CASH')({ trade, party, bill });
    expect([owed(party), till - owed(cash)]).toEqual([owes, 0]);
  }
});

test('a note is no money either where the party paid on its account', async () => {
  const party = customer('Paid on account');
  const older = await sell(trades.customer, party, { paid: 0 });
  const newer = await sell(trades.customer, party, { paid: 0 });
  await gstNoteFor(party, 20, newer);
  await pay(trades.customer, party, 400, { isNamed: false });
  const till = owed(cash);
  for (const [bill, refund] of [
    [newer, 164],
    [older, 400],
  ]) {
    await back(2, 'CASH')({ trade: trades.customer, party, bill });
    expect([owed(party), Math.round(till - owed(cash)), openBills(party)]).toEqual([-23.6, refund, -23.6]);
  }
});

test.each([
  ['cancelled', 206, cancelled, -236, 0],
  ['brought back', 206, back(2, 'CASH'), -30, 206],
  ['brought back, and 10 of the note paid another one', 216, back(2, 'CASH'), 206, 216],
] as const)(
  'a note that an adjustment set against a bill is no money either (%s)',
  async (name, paid, happens, owes, refund) => {
    const party = customer(`Adjusted ${name}`);
    // Nothing was owed yet, so it stood on account.
    await noteFor(party, 30);
    const bill = await sell(trades.customer, party, { paid: 0 });
    await pay(trades.customer, party, paid);
    if (paid > 206) await save('GST Invoice', party, { goods: [[other, 2, { Rate: 100, IsRateTyped: true }]] });
    const { VVDTO } = await courses.type('Reference Adjustment', party, {});
    const ListOfOutstandingsDTO = await courses.adjust(party, -VVDTO.TDTO.Amount, 'Reference Adjustment');
    expect((await ask('SaveVoucher', { VVDTO, BDList: [], ListOfOutstandingsDTO })).Message).toBe('');
    const till = owed(cash);
    await happens({ trade: trades.customer, party, bill });
    expect([owed(party), till - owed(cash), openBills(party)]).toEqual([owes, refund, owes]);
  },
);
