import { expect } from 'vitest';
import { VVDTO } from '../../src/app/core/records/voucher-state.ts';
import type { BDDTO, BMDDTO, BMDTO, TDTO } from '../../src/app/core/records/voucher.ts';
import { roundedBefore } from '../../src/app/core/left-to-pay.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { today } from '../basics/time.ts';
import { startTestServer } from './server.ts';

export type Goods = [ProductID: number, Qty: number, more?: BDDTO];

export interface Typed {
  goods?: Goods[];
  who?: string;
  header?: TDTO;
  bill?: BMDTO;
  details?: BMDDTO;
}

/** Chooses bills in the dialog, as far as the money lasts, and answers what the voucher then settles. */
export const adjustWith =
  (ask: (operation: string, body: Data) => Promise<any>) =>
  async (AccountID: number, money: number, VType: string, VouID = 0): Promise<Data[]> => {
    const AVDTO = { AccountID, LedgerSNo: '1', VType, TxtAmountEditValue: money };
    const { OutstandingCombo } = await ask('GetOutstandingAdjustmentList', { AVDTO, VouID, ListOfOutstandingsDTO: [] });
    let left = Math.abs(money);
    for (const bill of OutstandingCombo as Data[]) {
      bill.AdjustedAmount = Math.min(left, Math.abs(bill.Balance));
      left -= bill.AdjustedAmount;
    }
    const body = { AVDTO, VVDTO: VVDTO(), OutstandingListJSON: OutstandingCombo, ListOfOutstandingsDTO: [] };
    return (await ask('SaveAdjustmentDetails', body)).OutstandingCombo;
  };

/** Says from which lines so many pieces go back, the newest first. */
function linesFor(lines: readonly Data[] = [], quantity: number, { BatchID }: BDDTO = {}): Data[] {
  let left = quantity;
  return lines
    .filter((line) => !BatchID || !line.BatchID || line.BatchID === BatchID)
    .map((line) => {
      const ImportQty = Math.min(left, line.Pending);
      left -= ImportQty;
      return { ...line, ImportQty };
    })
    .filter(({ ImportQty }) => ImportQty > 0);
}

/** A server with new books, and somebody who types vouchers there as a screen does. */
export async function startClerk() {
  const server = await startTestServer();
  const { ask } = server;
  const { database, store } = server.book;
  /** The only figure that a query finds. */
  const one = (sql: string): number => Number(Object.values(database.prepare(sql).get()!)[0]) + 0;

  /** Types a voucher as a screen does: number, party, products, quantities. Answers what would be saved. */
  async function type(series: string, AccountID: number, typed: Typed): Promise<Data> {
    const { goods = [], who, header, bill, details } = typed;
    const VT = store.find('VoucherType', series)!;
    const TDTO = { VoucherTypeID: VT.VoucherTypeID, VouDate: `${today()}T06:00:00.000Z`, VouID: 0, AccountID };
    let state: Data = await ask('GetMaximumVouNo', { VVDTO: { ...VVDTO(), VT, TDTO: { ...TDTO, ...header } } }, who);
    Object.assign(state.BMDTO, bill);
    Object.assign(state.BMDDTO, details);
    state.AMDto = { AccountID };
    if (AccountID) ({ VVDTO: state } = await ask('LoadVoucherAccountComboValues', { VVDTO: state, BDJSON: '[]' }, who));
    const BDList: Data[] = [];
    for (const [ProductID, Qty, more] of goods) {
      const row = { SNo: BDList.length + 1, ProductID };
      const filling = { BDJSON: JSON.stringify([row]), VVDTO: state, BDListJSON: JSON.stringify(BDList) };
      const { BDDTO, VVDTO: filled } = await ask('FillVoucherProductDetails', filling, who);
      const lines = more?.RefBillingID ? [] : linesFor(filled.SoldLines, Qty, more);
      if (lines.length) {
        const asked = { VVDTO: state, ListOfRData: lines, BDJSON: JSON.stringify(BDList) };
        const taken = await ask('PendingItemsValidateAndProceed', asked, who);
        state = taken.VVDTO;
        BDList.splice(0, BDList.length, ...taken.BDCombo);
        continue;
      }
      const BDJSON = JSON.stringify([{ ...row, ...BDDTO, Qty, ...more }]);
      const reply = await ask('CalculateAllValues', { BDJSON, VVDTO: state, StartsFromSpecificColum: 1 }, who);
      BDList.push({ ...row, ...BDDTO, Qty, ...more, ...reply.BDDTO });
    }
    const total = BDList.reduce((sum, row) => sum + row.NetAmount, 0);
    state.TDTO.Amount ||= Math.round(total - roundedBefore(state.Deposits ?? [], BDList));
    return { VVDTO: state, BDList };
  }

  /** The same, saved. Answers the id. */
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
    const opened = { ...state, TDTO: VMDTO.T, BMDTO: VMDTO.BM, BMDDTO: VMDTO.BMD };
    return { VVDTO: opened, BDList, references: VMDTO.OutstandingList };
  }

  /** Gives a typed or opened voucher another date, as its screen does. */
  async function dated({ VVDTO: state, BDList, ...lists }: Data, VouDate: string): Promise<Data> {
    const moved = { ...state, TDTO: { ...state.TDTO, VouDate } };
    const asked = { VVDTO: moved, BDListJSON: JSON.stringify(BDList), DateBefore: state.TDTO.VouDate };
    const reply = await ask('ReCalculateAllDetails', asked);
    if (BDList.length)
      reply.VVDTO.TDTO.Amount = Math.round(reply.BDCombo.reduce((sum: number, row: Data) => sum + row.NetAmount, 0));
    return { ...lists, VVDTO: reply.VVDTO, BDList: reply.BDCombo };
  }

  /** Goes on with a voucher as the next screen does, and answers the rows that it gets. */
  async function goOn(VouID: number, series: string): Promise<Data> {
    const { Message } = await ask('MakeInvoice', { VouID });
    if (Message) return { Message };
    const { VVDTO: state } = await type(series, 0, {});
    const reply = await ask('FillVoucherDetails', {
      VVDTO: { ...state, ImportMode: true, TDTO: { ...state.TDTO, VouID } },
    });
    return { ...reply, BDList: reply.VMDTO?.BDList, number: state.TDTO.VouNo };
  }

  /** Bills so much of the first row that `goOn` brought. */
  async function bill(source: Data, quantity: number): Promise<Data> {
    const { VVDTO: state, VMDTO, BDList, number } = source;
    const header = { ...VMDTO.T, VouID: 0, VouNo: number, VoucherTypeID: state.VT.VoucherTypeID };
    const [row] = BDList;
    const { BDDTO } = await ask('CalculateAllValues', {
      BDJSON: JSON.stringify([{ ...row, Qty: quantity }]),
      VVDTO: state,
    });
    const sold = { ...row, Qty: quantity, ...BDDTO };
    return ask('SaveVoucher', {
      VVDTO: { ...state, TDTO: { ...header, Amount: Math.round(sold.NetAmount) } },
      BDList: [sold],
    });
  }

  const stock = (product: number) =>
    one(`SELECT coalesce(sum(QtyIn - QtyOut), 0) FROM movements WHERE ProductID = ${product}`);
  const owed = (account: number) =>
    one(`SELECT round(coalesce(sum(Debit - Credit), 0), 2) FROM postings WHERE AccountID = ${account}`);
  const openBills = (account: number) =>
    one(`SELECT round(coalesce(sum(Debit - Credit), 0), 2) FROM bills WHERE AccountID = ${account}`);

  return { ...server, database, store, one, type, save, open, dated, goOn, bill, stock, owed, openBills };
}
