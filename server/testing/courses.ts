import { expect } from 'vitest';
import type { Screen } from '../../src/app/core/constants/screens.ts';
import { roundedBefore } from '../../src/app/core/left-to-pay.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { later, today } from '../basics/time.ts';
import { sum } from '../vouchers/record/sums-of-rows.ts';
import { booksOf } from './books-of-party.ts';
import { adjustWith, type Typed } from './clerk.ts';
import { startNotes } from './notes.ts';
import { startReader } from './reader.ts';

interface Trade {
  bill: string;
  money: 'Receipt' | 'Payment';
  note: string;
  returns: string;
  /** Above zero where the party owes the business. */
  side: 1 | -1;
  model: number;
  /** Nobody sets its money against single bills. */
  isUnfollowed?: true;
}

interface Course {
  paid: number;
  off?: number;
  /** It was paid with the order of a customer. */
  isAdvance?: true;
  /** The bill itself was paid by a cheque. */
  isAtOnce?: true;
  /** Suppliers tell nothing of the kind. */
  isOfCustomer?: true;
  /** Only goods come back: its bill stays as it was. */
  keepsBill?: true;
  pay?: (trade: Trade, party: number) => Promise<number | void>;
  /** What becomes of the money after the goods came back, and what it has brought and let off in the end. */
  then?: { paid: number; off?: number; happens: (trade: Trade, money: number) => Promise<unknown> };
}

/** How so many pieces of a bill come back, or it changes; `isPaidOut` where the party takes his money. */
interface Way {
  kept: number;
  isPaidOut?: true;
  isAtCounter?: true;
  changesBill?: true;
  take: (trade: Trade, party: number, bill: number) => Promise<unknown>;
}

/**
 * A server with new books, and all that can become of a bill for two pieces at 118: how it is paid, and how its goods come back.
 */
export async function startCourses() {
  const reader = await startReader();
  const { ask, bill, database, goOn, one, open, run, save, store, type } = reader;
  const [cash, bank] = [1, 9];
  const day = later(today(), -20);
  const adjust = adjustWith(ask);

  const trades: Record<'customer' | 'supplier', Trade> = {
    customer: {
      bill: 'GST Invoice',
      money: 'Receipt',
      note: 'Credit Note',
      returns: 'Sales Return',
      side: 1,
      model: 104,
    },
    supplier: {
      bill: 'Purchase',
      money: 'Payment',
      note: 'Debit Note',
      returns: 'Purchase Return',
      side: -1,
      model: 201,
    },
  };
  const unfollowed = Object.entries(trades).map(([who, trade]) => [
    `${who} whose bills nobody follows`,
    { ...trade, isUnfollowed: true },
  ]) as [string, Trade][];

  const [goods, other] = ['Kettle', 'Iron'].map((ProductName): number => {
    const own = { ProductID: 0, ProductName, AliasName: ProductName.toUpperCase(), GSTClassID: 4 };
    return store.put('Product', { ...store.get('Product', 1), ...own }).ProductID;
  });
  const { AMSetup } = store.get('Setting', 1)!;
  store.put('Setting', { ...store.get('Setting', 1), AMSetup: { ...AMSetup, CreditDaysExceed: 'Alert' } });
  const header = { VouDate: `${day}T06:00:00.000Z` };

  const customer = (AccountName: string, more: Data = {}): number =>
    store.put('Account', { AccountName, GroupID: 22, IsBillwiseOn: true, Detail: { CreditDays: 5 }, ...more })
      .AccountID;

  /** Pays something, for bills that are named or for none. */
  async function pay(
    { money, side, isUnfollowed }: Trade,
    party: number,
    Amount: number,
    more: Data = {},
  ): Promise<number> {
    const { Discount = 0, isNamed = !isUnfollowed, ...own } = more;
    // Without bills to name it is let off as a whole.
    const whole = isNamed ? {} : { Discount };
    const body = await type(money, party, { header: { ...header, ContraID: bank, Amount, ...whole, ...own } });
    const [bill] = isNamed ? await adjust(party, -side * (Amount + Discount), money) : [];
    const settled = bill && { ...bill, Amount: -side * Amount, Discount };
    const reply = await ask('SaveVoucher', { ...body, ListOfOutstandingsDTO: settled ? [settled] : [] });
    expect(reply.Message).toBe('');
    return reply.Transaction.VouID;
  }

  /** A cheque was no money. Suppliers tell it, and the payment goes. */
  async function bounce({ side }: Trade, VouID: number): Promise<void> {
    if (side > 0) expect((await ask('ReturnCheque', { VouID, VouDate: day })).Message).toBe('');
    else await ask('DeleteVoucher', { VouID });
  }

  /** It was another one's cheque that came back. */
  async function isGoodAfterAll(cheque: number): Promise<void> {
    const entry = one(`SELECT max(VouID) FROM vouchers WHERE data ->> '$.TDTO.ReferenceVouID' = ${cheque}`);
    expect(await ask('DeleteVoucher', { VouID: entry })).toContain('Successfully');
  }

  const modeOf = (name: string): number => store.find('ModeOfPayment', name)!.ModeOfPaymentID;

  /** The cheque comes back by which the only bill of a party was paid at once. */
  async function bounceOfBill(party: number): Promise<void> {
    const VouID = one(`SELECT min(VouID) FROM vouchers WHERE AccountID = ${party}`);
    const { ReportData } = await ask('ListReceivedCheques', { AccountID: party });
    expect(ReportData).toMatchObject([{ VouID, Amount: 236 }]);
    const { ModeOfPaymentID } = ReportData[0];
    const asked = { VouID, ModeOfPaymentID, VouDate: day };
    expect((await ask('ReturnCheque', asked)).Message).toBe('');
    expect((await ask('ReturnCheque', asked)).Message).toContain('returned already');
  }
  const atOnce = { isAtOnce: true, isOfCustomer: true, keepsBill: true } as const;

  const byCheque = (trade: Trade, party: number) => pay(trade, party, 200, { Discount: 36, ChequeNo: '7' });

  /** How a bill of 236 was paid, what that has brought, and which part of the price was let off. */
  const courses: Record<string, Course> = {
    'not paid': { paid: 0 },
    'paid in parts': {
      paid: 150,
      pay: async (trade, party) => {
        for (const amount of [50, 100]) await pay(trade, party, amount);
      },
    },
    paid: { paid: 236, pay: (trade, party) => pay(trade, party, 236) },
    'paid with a discount': {
      paid: 200,
      off: 36 / 236,
      pay: (trade, party) => pay(trade, party, 200, { Discount: 36 }),
    },
    'paid on account': { paid: 236, pay: (trade, party) => pay(trade, party, 236, { isNamed: false }) },
    'partly paid on account': { paid: 100, pay: (trade, party) => pay(trade, party, 100, { isNamed: false }) },
    'paid in part with the order': { paid: 100, isAdvance: true, isOfCustomer: true },
    'paid by a cheque that came back': {
      paid: 0,
      async pay(trade, party) {
        await bounce(trade, await byCheque(trade, party));
      },
    },
    'paid by cheque at the counter': { ...atOnce, paid: 236 },
    'paid by a cheque at the counter that came back': {
      ...atOnce,
      paid: 0,
      pay: (_, party) => bounceOfBill(party),
    },
    'paid in money after the cheque of the counter came back': {
      ...atOnce,
      paid: 236,
      async pay(trade, party) {
        await bounceOfBill(party);
        await pay(trade, party, 236);
      },
    },
    'paid by a cheque at the counter that comes back in the end': {
      ...atOnce,
      paid: 236,
      pay: async (_, party) => party,
      then: { paid: 0, happens: (_, party) => bounceOfBill(party) },
    },
    'paid by a cheque at the counter that comes back, and is good after all': {
      ...atOnce,
      paid: 236,
      async pay(_, party) {
        await bounceOfBill(party);
        await isGoodAfterAll(one(`SELECT min(VouID) FROM vouchers WHERE AccountID = ${party}`));
      },
    },
    'paid in money after a cheque came back': {
      paid: 236,
      async pay(trade, party) {
        await bounce(trade, await byCheque(trade, party));
        await pay(trade, party, 236);
      },
    },
    'paid by a cheque that comes back in the end': {
      paid: 200,
      off: 36 / 236,
      pay: byCheque,
      then: { paid: 0, happens: bounce },
    },
    'paid again after a cheque came back, which is good after all in the end': {
      paid: 200,
      off: 36 / 236,
      isOfCustomer: true,
      // While a cheque is returned, nothing tells how much of its discount goes with a bill.
      keepsBill: true,
      async pay(trade, party) {
        const cheque = await byCheque(trade, party);
        await bounce(trade, cheque);
        await byCheque(trade, party);
        return cheque;
      },
      then: { paid: 400, off: 36 / 236, happens: (_, cheque) => isGoodAfterAll(cheque) },
    },
    'paid by a cheque that comes back twice, and is good after all': {
      paid: 200,
      off: 36 / 236,
      pay: byCheque,
      then: {
        paid: 200,
        off: 36 / 236,
        async happens(trade, cheque) {
          if (trade.side < 0) return;
          for (let time = 1; time <= 2; time++) {
            await bounce(trade, cheque);
            await isGoodAfterAll(cheque);
          }
        },
      },
    },
  };

  /** The rows of a voucher with another quantity, and the voucher that comes to them. */
  async function withPieces({ VVDTO, BDList }: Data, Qty: number): Promise<Data> {
    const row = { ...BDList[0], Qty };
    const { BDDTO } = await ask('CalculateAllValues', { BDJSON: [row], VVDTO });
    const rows = [{ ...row, ...BDDTO }];
    const Amount = Math.round(BDDTO.NetAmount - roundedBefore(VVDTO.Deposits, rows));
    return { VVDTO: { ...VVDTO, TDTO: { ...VVDTO.TDTO, Amount } }, BDList: rows };
  }

  const atTheDesk =
    (pieces: number, BillType: 'CREDIT' | 'CASH'): Way['take'] =>
    ({ returns }, party) =>
      save(returns, party, { goods: [[goods, pieces]], bill: { BillType } });
  const atTheCounter =
    (pieces: number, TxtProductCodeText = 'KETTLE'): Way['take'] =>
    async (_, party) => {
      const { VVDTO } = await type('Counter Sale', party, {});
      const state = { ...VVDTO, CmbTypeText: 'RETURN', TxtProductCodeText };
      let scanned = await ask('POSSelectProduct', { VVDTO: state, BDListJSON: [], BatchInwardJSON: [] });
      const [line] = scanned.VVDTO.SoldLines ?? [];
      if (!scanned.BDCombo.length) {
        // Of several bills he shows the last one.
        const ListOfRData = [{ ...line, ImportQty: pieces }];
        scanned = await ask('PendingItemsValidateAndProceed', { VVDTO: state, ListOfRData, BDJSON: [] });
      }
      const back = { VVDTO: scanned.VVDTO, BDList: scanned.BDCombo };
      const { Message } = await ask('SaveVoucher', await withPieces(back, -pieces));
      expect(Message).toBe('');
    };
  /** So many pieces come back at the counter for others of a new article. What these cost more is paid, or stays owed. */
  async function exchange(
    party: number,
    pieces: number,
    taken: number,
    Rate: number,
    BillType: 'CREDIT' | 'CASH' = 'CREDIT',
  ) {
    const back = { Qty: -pieces, IsReturn: true };
    const { VVDTO } = await type('Counter Sale', party, { header, bill: { BillType } });
    const state = { ...VVDTO, CmbTypeText: 'RETURN', TxtProductCodeText: 'KETTLE' };
    const { SoldLines, ...shown } = (
      await ask('POSSelectProduct', { VVDTO: state, BDListJSON: [], BatchInwardJSON: [] })
    ).VVDTO;
    const ListOfRData = [{ ...SoldLines?.[0], ImportQty: pieces }];
    const chosen = SoldLines?.length
      ? await ask('PendingItemsValidateAndProceed', { VVDTO: state, ListOfRData, BDJSON: [] })
      : await ask('POSSelectProduct', { VVDTO: state, BDListJSON: [], BatchInwardJSON: [] });
    const typed = [
      { ...chosen.BDCombo[0], ...back },
      {
        ...(await type('Counter Sale', party, { goods: [[other, taken, { Rate, IsRateTyped: true }]] })).BDList[0],
        SNo: 2,
      },
    ];
    const rows = await Promise.all(
      typed.map(async (row) => {
        const { BDDTO } = await ask('CalculateAllValues', { BDJSON: [row], VVDTO: shown });
        return { ...row, ...BDDTO };
      }),
    );
    const Amount = Math.round(sum(rows, 'NetAmount') - roundedBefore(chosen.VVDTO.Deposits, rows));
    const TDTO = { ...chosen.VVDTO.TDTO, Amount };
    const reply = await ask('SaveVoucher', {
      VVDTO: { ...chosen.VVDTO, TDTO, BMDTO: { ...chosen.VVDTO.BMDTO, BillType } },
      BDList: rows,
    });
    expect(reply.Message).toBe('');
    return Number(reply.Transaction.VouID);
  }

  /** Opens a voucher, changes nothing, and saves it. */
  async function saveAgain(VouID: number): Promise<void> {
    const { VVDTO, BDList, references } = await open(VouID);
    const { VMDTO } = await ask('FillVoucherDetails', { VVDTO: { TDTO: { VouID } } });
    const lists = { ListOfBMPDTO: VMDTO.BMPList, ListOfOutstandingsDTO: references, LedgerList: VMDTO.LedgerList };
    expect((await ask('SaveVoucher', { VVDTO, BDList, ...lists })).Message).toBe('');
  }

  /** Tries something, and leaves the books as they were. */
  async function tried<T>(work: () => Promise<T>): Promise<T> {
    database.exec('BEGIN');
    try {
      return await work();
    } finally {
      database.exec('ROLLBACK');
    }
  }

  const ways: Record<string, Way> = {
    'nothing comes back': { kept: 2, take: async () => undefined },
    'one comes back at the desk': { kept: 1, take: atTheDesk(1, 'CREDIT') },
    'all come back at the desk': { kept: 0, take: atTheDesk(2, 'CREDIT') },
    'one comes back at the desk, in cash': { kept: 1, isPaidOut: true, take: atTheDesk(1, 'CASH') },
    'all come back at the desk, in cash': { kept: 0, isPaidOut: true, take: atTheDesk(2, 'CASH') },
    'one after the other comes back at the desk, in cash': {
      kept: 0,
      isPaidOut: true,
      async take(...bill) {
        await atTheDesk(1, 'CASH')(...bill);
        await atTheDesk(1, 'CASH')(...bill);
      },
    },
    'one comes back at the counter': { kept: 1, isPaidOut: true, isAtCounter: true, take: atTheCounter(1) },
    'all come back at the counter': { kept: 0, isPaidOut: true, isAtCounter: true, take: atTheCounter(2) },
    'the bill is cancelled': {
      kept: 0,
      changesBill: true,
      take: async (_, __, VouID) => expect(await ask('CancelVoucher', { VouID })).toBe(''),
    },
    'the bill becomes smaller': {
      kept: 1,
      changesBill: true,
      take: async (_, __, VouID) =>
        expect((await ask('SaveVoucher', await withPieces(await open(VouID), 1))).Message).toBe(''),
    },
  };

  const offered = async (party: number, TxtAmountEditValue: number): Promise<number> => {
    const AVDTO = { AccountID: party, TxtAmountEditValue, VType: 'Receipt', LedgerSNo: '1' };
    const { OutstandingCombo } = await ask('GetOutstandingAdjustmentList', { AVDTO, VouID: 0 });
    return sum(OutstandingCombo, 'Balance');
  };
  const reported = async (screen: Screen, party: number): Promise<number> =>
    sum(await run(screen, { SelectedAccountNames: String(party), AccountIDs: String(party) }), 'Balance');

  const sold = [[goods, 2, { Rate: 100, IsRateTyped: true }]] as Typed['goods'];

  /** Two pieces for 236, ordered before where an advance is to pay for them. */
  async function sell(trade: Trade, party: number, { isAdvance, isAtOnce, paid }: Course): Promise<number> {
    if (isAtOnce) {
      const body = await type(trade.bill, party, { header, goods: sold, bill: { BillType: 'OTHERS' } });
      const ListOfBMPDTO = [{ ModeOfPaymentID: modeOf('Cheque'), Amount: 236, Remarks: 'No. 71' }];
      const { Message, Transaction } = await ask('SaveVoucher', { ...body, ListOfBMPDTO });
      expect(Message).toBe('');
      return Transaction.VouID;
    }
    if (!isAdvance) return save(trade.bill, party, { header, goods: sold });
    const order = await type('Sales Order', party, { header, goods: sold, details: { Advance: paid } });
    const ListOfBMPDTO = [{ ModeOfPaymentID: modeOf('Cash'), Amount: paid }];
    const ordered = await ask('SaveVoucher', { ...order, ListOfBMPDTO });
    const source = await goOn(ordered.Transaction.VouID, trade.bill);
    const { Message, Transaction } = await bill({ ...source, VMDTO: { T: { ...source.VMDTO.T, ...header } } }, 2);
    expect(Message).toBe('');
    return Transaction.VouID;
  }

  return {
    ...reader,
    cash,
    day,
    header,
    trades,
    unfollowed,
    bounce,
    isGoodAfterAll,
    goods,
    other,
    sold,
    customer,
    exchange,
    saveAgain,
    booksOf: (party: number) => booksOf(database, party),
    tried,
    ...startNotes(reader, day),
    pay,
    courses,
    withPieces,
    atTheDesk,
    atTheCounter,
    ways,
    offered,
    reported,
    sell,
    adjust,
  };
}
