import { afterAll, expect, test } from 'vitest';
import { leftToPay } from '../../../src/app/core/left-to-pay.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { freshNumbers, startDice } from '../../testing/chance.ts';
import { startClerk, type Typed } from '../../testing/clerk.ts';

const { ask, goOn, one, open, owed, store, type, stop } = await startClerk();
afterAll(stop);
const modes = new Map(store.list('ModeOfPayment').map((mode) => [mode.ModeOfPaymentName, mode.ModeOfPaymentID]));
const ways = ['Cash', 'UPI', 'Card', 'Credit'] as const;
const cashBook = () => one('SELECT round(coalesce(sum(Debit - Credit), 0), 2) FROM postings WHERE AccountID = 1');
const total = (rows: readonly Data[]) => Math.round(rows.reduce((sum, row) => sum + row.NetAmount, 0));

/** A paid bill as the person at the till remembers it. */
interface Paid {
  party: number;
  cash: number;
  owed: number;
}

test.each([3, 11, 29, ...freshNumbers])('the drawer holds what the cash book says (%d)', async (seed) => {
  const dice = startDice(seed);
  const parties = [true, false].map(
    (IsBillwiseOn) =>
      store.put('Account', {
        ...store.get('Account', 104),
        AccountID: 0,
        AccountName: `Guest ${seed} ${IsBillwiseOn}`,
        IsBillwiseOn,
      }).AccountID,
  );
  const before = cashBook();
  let drawer = 0;
  const debts = new Map(parties.map((party) => [party, 0]));
  const owe = (party: number, amount: number) => debts.set(party, debts.get(party)! + amount);
  const orders: { id: number; party: number }[] = [];
  const bills = new Map<number, Paid>();

  /** Pays an amount in one or two ways, and puts what is cash into the drawer. */
  const pay = (party: number, due: number, among: readonly (typeof ways)[number][]) => {
    const first = among[dice(among.length)];
    const part = dice(2) ? due : Math.floor(due / 2);
    const rows: [(typeof ways)[number], number][] = [
      [first, part],
      [among[(among.indexOf(first) + 1) % among.length], due - part],
    ];
    const of = (way: string) => rows.reduce((sum, [name, amount]) => sum + (name === way ? amount : 0), 0);
    drawer += of('Cash');
    owe(party, of('Credit'));
    const told = rows.map(([name, Amount]) => ({ ModeOfPaymentID: modes.get(name), Amount }));
    return { ListOfBMPDTO: told.filter(({ Amount }) => Amount), paid: { party, cash: of('Cash'), owed: of('Credit') } };
  };
  const save = async (body: Data): Promise<number> => {
    const { Message, Transaction } = await ask('SaveVoucher', body);
    expect(Message).toBe('');
    return Transaction.VouID;
  };

  const day = {
    order: async () => {
      const party = parties[dice(2)];
      const typed = await type('Sales Order', party, { goods: [[1 + dice(4), 2 + dice(9)]] });
      const Advance = (1 + dice(3)) * 50;
      typed.VVDTO.BMDDTO.Advance = Advance;
      const { ListOfBMPDTO } = pay(party, Advance, ['Cash', 'UPI']);
      owe(party, -Advance);
      orders.push({ id: await save({ ...typed, ListOfBMPDTO }), party });
    },
    billed: async () => {
      const order = orders.shift();
      if (!order) return;
      const { VVDTO, VMDTO, BDList, number } = await goOn(order.id, 'Counter Sale');
      const Amount = total(BDList);
      const left = leftToPay(Amount, VVDTO.Deposits, BDList);
      // The advance stood to the credit of the customer until now.
      owe(order.party, Amount - left);
      const { ListOfBMPDTO, paid } = pay(order.party, left, ways);
      const TDTO = { ...VMDTO.T, VouID: 0, VouNo: number, VoucherTypeID: VVDTO.VT.VoucherTypeID, Amount };
      const id = await save({ VVDTO: { ...VVDTO, TDTO, BMDTO: VMDTO.BM }, BDList, ListOfBMPDTO });
      bills.set(id, { ...paid, owed: paid.owed + Amount - left });
    },
    sold: async () => {
      const party = parties[dice(2)];
      const typed = await type('Counter Sale', party, { goods: [[1 + dice(4), 1 + dice(5)]] });
      const { ListOfBMPDTO, paid } = pay(party, typed.VVDTO.TDTO.Amount, ways);
      bills.set(await save({ ...typed, ListOfBMPDTO }), paid);
    },
    back: async () => {
      const goods: Typed['goods'] = [[1 + dice(4), -1, { IsReturn: true }]];
      const typed = await type('Counter Sale', 0, { goods, bill: { BillType: 'CASH' } });
      await save(typed);
      drawer += typed.VVDTO.TDTO.Amount;
    },
    savedAgain: async () => {
      const [id] = [...bills.keys()].slice(-1);
      if (!id) return;
      const { VVDTO, BDList } = await open(id);
      const { VMDTO } = await ask('FillVoucherDetails', { VVDTO: { TDTO: { VouID: id } } });
      await save({ VVDTO, BDList, ListOfBMPDTO: VMDTO.BMPList });
    },
    cancelled: async () => {
      const [entry] = bills;
      if (!entry) return;
      const [id, { party, cash, owed }] = entry;
      bills.delete(id);
      expect(await ask('CancelVoucher', { VouID: id })).toBe('');
      drawer -= cash;
      owe(party, -owed);
    },
  };
  const hours = Object.values(day);
  for (let hour = 0; hour < 25; hour++) {
    await hours[dice(hours.length)]();
    expect([cashBook() - before, ...parties.map(owed)]).toEqual([drawer, ...parties.map((party) => debts.get(party))]);
  }
});
