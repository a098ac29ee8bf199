import type { DatabaseSync } from 'node:sqlite';
import { type Trade, tradeOf } from '../../../src/app/core/gst-taxes.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared, transaction } from '../../basics/database.ts';
import { Store } from '../../basics/store.ts';
import { thisMoment } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { isCustomer, numberOfPlace } from '../../masters/parties/gst-party.ts';
import { businessHead, keepHead, partyHead } from '../../masters/parties/paper-heads.ts';
import {
  billsNamed,
  giveBack,
  type OwnBill,
  release,
  settleAgain,
  settledUntold,
} from '../money/bills-after-changes.ts';
import { storeBills } from '../money/bills.ts';
import { debtsOf, postingsOf } from '../money/double-entry.ts';
import { bringReturns, bringToAll, creditedBehind, freeMoney, lessBack } from '../money/goods-that-came-back.ts';
import { allBehind } from '../money/what-came-back.ts';
import { billsLetOff, discountByBill } from '../money/let-off.ts';
import {
  type GoodCheque,
  goodWithout,
  keepRestored,
  keptOf,
  payAgain,
  type Restored,
  restoreLetOff,
  takeLetOffAgain,
} from '../money/returned-cheques.ts';
import { closedYears, lastDayOf } from '../record/closed-years.ts';
import { type AgreedBefore, agreedBefore, agreedRates } from '../record/commission-and-interest.ts';
import { rowText } from '../record/stored-rows.ts';
import { taxableValue, taxOf } from '../record/sums-of-rows.ts';
import { dayOfEntry, type Sides, type Voucher, type VoucherRow } from '../record/voucher.ts';
import { keepSettings, sidesOn } from '../record/written-with.ts';
import { costsBefore } from '../stock/costs-before.ts';
import { followCosts, touchGoods } from '../stock/cost-of-made-goods.ts';
import { sentWith } from '../stock/between-own-numbers.ts';
import { atCostOfBooks, worthOfRows } from '../stock/goods-in-and-out.ts';
import { receiveAgain, receivedBy } from '../stock/moved-again.ts';
import { storeMovements, withCost } from '../stock/movements.ts';
import { dateBill, dayOfOpening, postAgain, writePostings } from './written-postings.ts';

/** Changes vouchers whole or not at all, and with them what goods have cost that were made of theirs. */
const changing = <T>(database: DatabaseSync, work: () => T): T =>
  transaction(database, () => followCosts(database, work));

/** Stores a voucher with all that follows from it, in place of what it was before. Answers its id. */
export function post(database: DatabaseSync, told: Voucher): number {
  return changing(database, () => {
    const discounts = discountByBill(database, told);
    const DiscountList = discounts.length ? discounts : undefined;
    const voucher = { ...told, records: { ...told.records, DiscountList } };
    const before = prepared(
      database,
      `SELECT ${agreedBefore}, PrintCount, LogTime, OwnGSTNo, BusinessHead, PartyHead, GSTTrade, SentVouID, data ->> '$.BMDTO.BillingAddressID' AS billing,
           data ->> '$.BMDTO.ShippingAddressID' AS shipping FROM vouchers WHERE VouID = ?`,
    ).get(voucher.VouID ?? 0) as HeaderBefore | undefined;
    touchGoods(database, voucher.VouID ?? 0);
    const knownCosts = costsBefore(database, voucher);
    const receivers = before?.SentVouID === 0 ? receivedBy(database, voucher.VouID!) : [];
    const { IsChequeReturn, ReferenceVouID } = voucher.records.TDTO ?? {};
    const money = isOn(IsChequeReturn) ? number(ReferenceVouID) : (voucher.VouID ?? 0);
    const named = [...billsNamed(database, voucher.VouID ?? 0), ...billsLetOff(database, money)];
    const back = creditedBehind(database, voucher.VouID ?? 0);
    const own = { bill: voucher.VouID ?? 0, party: voucher.AccountID };
    const untold = settledUntold(database, own);
    if (voucher.VouID) prepared(database, 'DELETE FROM vouchers WHERE VouID = ?').run(voucher.VouID);
    const { kind } = voucher;
    const id = storeHeader(database, voucher, before);
    const moved = kind.stock ? storeMovements(database, id, voucher) : undefined;
    const costs = moved && new Map([...moved, ...knownCosts]);
    const items = kind.parts && costs ? atCostOfBooks(voucher.items, costs) : voucher.items;
    storeItems(database, id, { kind, items }, costs);
    if (kind.parts) tellWorth(database, id, worthOfRows(kind, items));
    touchGoods(database, id);
    followSender(database, [...new Set([...receivers, ...receivedBy(database, id)])]);
    if (!kind.postDated) {
      if (kind.ledger) storePostings(database, id, voucher);
      if (kind.ledger || kind.rows === 'none') storeBills(database, id, voucher);
      dateBill(database, id);
    }
    settleAgain(database, own, untold);
    if (voucher.VouID)
      release(
        database,
        id,
        debtsOf(voucher).map(({ AccountID }) => AccountID),
      );
    freeMoney(database, id, lessBack(database, back));
    const settled = [...named, ...back, ...billsNamed(database, id)];
    keepRestored(database, id, settleAnew(database, settled, { cause: id }));
    bringReturns(database, [{ bill: id, party: voucher.AccountID }, ...allBehind(database, id)], id);
    if (standsOnAccount(database, own.party, id)) bringToAll(database, own.party, id);
    // The bank had it before the day that it has now: that must have been something else.
    prepared(database, 'DELETE FROM bank_dates WHERE VouID = ? AND BankDate < ?').run(id, voucher.VouDate);
    return id;
  });
}

/** Papers by which goods came in at another GST number of the company follow the one that has sent them. */
function followSender(database: DatabaseSync, papers: readonly number[]): void {
  receiveAgain(database, papers);
  for (const id of papers) {
    postAgain(database, id);
    dateBill(database, id);
  }
}

/**
 * Writes anew what came in at other GST numbers of a company, in the years that are open: in books of an earlier version these goods and
 * their ledgers count from another day, and what was made of them has another cost.
 */
export function receiveAllAgain(database: DatabaseSync): void {
  const closed = new Map(closedYears(database).map((year) => [year.CompanyID, lastDayOf(year.year)]));
  const papers = database
    .prepare(
      `SELECT own.VouID, own.CompanyID, min(own.VouDate, sent.VouDate) AS day FROM vouchers AS own
       JOIN vouchers AS sent ON sent.VouID = own.SentVouID WHERE own.SentVouID > 0 AND NOT own.IsCancelled ORDER BY own.VouDate, own.VouID`,
    )
    .all()
    .filter(({ CompanyID, day }) => String(day) > (closed.get(Number(CompanyID)) ?? ''));
  if (papers.length)
    changing(database, () =>
      followSender(
        database,
        papers.map(({ VouID }) => Number(VouID)),
      ),
    );
}

/** Whether a voucher has brought its party money that pays no bill yet. */
const standsOnAccount = (database: DatabaseSync, party: number, id: number): boolean =>
  !!prepared(
    database,
    "SELECT 1 FROM bills WHERE VouID = ?1 AND RefVouID = ?1 AND AccountID = ?2 AND RefType IN ('OA', 'AD')",
  ).get(id, party);

/**
 * A voucher that settled some bills was written, changed or taken out: what others have paid, let off and brought back of these is
 * set against them anew. `good` is a cheque that such a voucher had taken back, and that counts again. Answers what left the discounts
 * of goods that had come back.
 */
function settleAnew(
  database: DatabaseSync,
  named: readonly OwnBill[],
  { cause, good }: { cause?: number; good?: GoodCheque },
): Restored[] {
  if (good) payAgain(database, good.cheque);
  const whole = good ? billsLetOff(database, good.cheque) : [];
  const bills = [...named, ...whole.filter(({ bill }) => named.every((own) => own.bill !== bill))];
  const touched = good ? takeLetOffAgain(database, good, bills) : [];
  for (const own of [...touched, ...bills]) giveBack(database, [own], keptOf(database, own, good?.cheque ?? 0));
  const restored = restoreLetOff(database, bills);
  bringReturns(database, bills, cause);
  return restored;
}

/** What a changed voucher keeps of its header, and the addresses that it had. */
interface HeaderBefore
  extends
    AgreedBefore,
    Pick<VoucherRow, 'PrintCount' | 'LogTime' | 'OwnGSTNo' | 'BusinessHead' | 'PartyHead' | 'GSTTrade' | 'SentVouID'> {
  billing: number | null;
  shipping: number | null;
}

/** Stores what the whole voucher is, and answers its id: a changed one keeps that. `before` is what it was until then. */
function storeHeader(database: DatabaseSync, voucher: Voucher, before?: HeaderBefore): number {
  const { VoucherTypeID, kind, CompanyID, LocationID, FinYear, VouDate, VouNo, records } = voucher;
  const sides = voucher.sides ?? sidesOn(new Store(database), voucher.AccountID, voucher, VouDate);
  const heads = headsOf(database, voucher, sides, before);
  return Number(
    prepared(
      database,
      `INSERT INTO vouchers (VouID, VoucherTypeID, VoucherType, CompanyID, LocationID, FinYear, VouDate, VouNo,
         FullNo, Frame, AccountID, ContraID, SalesPersonUserID, Amount, SourceVouID, PrintCount, LogTime, GSTNo, PartyKind,
         StateCode, HomeState, OwnGSTNo, BusinessHead, PartyHead, GSTTrade, RulesID, SentVouID, data)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    ).run(
      voucher.VouID ?? null,
      VoucherTypeID,
      kind.type,
      CompanyID,
      LocationID,
      FinYear,
      VouDate,
      VouNo,
      voucher.FullNo ?? String(VouNo),
      voucher.Frame ?? '#',
      voucher.AccountID,
      voucher.ContraID,
      voucher.SalesPersonUserID,
      voucher.Amount,
      voucher.SourceVouID ?? null,
      before?.PrintCount ?? 0,
      voucher.LogTime ?? before?.LogTime ?? thisMoment(),
      sides.GSTNo,
      sides.PartyKind,
      sides.StateCode,
      sides.HomeState,
      sides.OwnGSTNo,
      heads.BusinessHead as number,
      heads.PartyHead as number,
      tradeNow(database, voucher, sides, before),
      keepSettings(database, voucher),
      sentWith(database, voucher, sides, before) ?? null,
      JSON.stringify({ ...records, ...agreedRates(database, voucher, before) }),
    ).lastInsertRowid,
  );
}

/** What a voucher is to GST. A note stays on the side on which it was filed, whatever has become of its party since. */
function tradeNow(database: DatabaseSync, voucher: Voucher, sides: Sides, before?: HeaderBefore): Trade | '' {
  const trades = [false, true].map((isToCustomer) =>
    tradeOf(voucher.kind, voucher.records.TDTO?.GSTStatType, isToCustomer),
  );
  const filed = sides.areKept && trades.find((trade) => trade === before?.GSTTrade);
  return filed || trades[Number(isCustomer(new Store(database), voucher.AccountID))];
}

/**
 * How papers name the business and the party. A changed voucher keeps both together with its sides; only another address, chosen
 * for this very voucher, is told anew.
 */
function headsOf(
  database: DatabaseSync,
  voucher: Voucher,
  sides: Sides,
  before?: HeaderBefore,
): Record<'BusinessHead' | 'PartyHead', unknown> {
  const store = new Store(database);
  const { BillingAddressID, ShippingAddressID } = voucher.records.BMDTO ?? {};
  const isKept = sides.areKept && before?.BusinessHead;
  // Under a number that its place has given up, the business is called as it was then.
  const hasEnded = sides.OwnGSTNo !== numberOfPlace(store, voucher, voucher.VouDate);
  const isOurs = before?.BusinessHead && before.OwnGSTNo === sides.OwnGSTNo && (sides.areKept || hasEnded);
  const isSameAddress =
    number(before?.billing) === number(BillingAddressID) && number(before?.shipping) === number(ShippingAddressID);
  return {
    BusinessHead: isOurs ? before.BusinessHead : keepHead(database, businessHead(store, voucher)),
    PartyHead:
      isKept && isSameAddress
        ? before.PartyHead
        : keepHead(database, partyHead(store, voucher.AccountID, voucher.records.BMDTO)),
  };
}

/** A voucher leaves the books by some `work`. What others have settled, brought back and let off is set right without it. */
function leave(database: DatabaseSync, id: number, work: () => void): void {
  changing(database, () => {
    touchGoods(database, id);
    const good = goodWithout(database, id);
    const receivers = receivedBy(database, id);
    const settled = [...billsNamed(database, id), ...billsLetOff(database, id), ...allBehind(database, id)];
    const { party } = prepared(database, 'SELECT AccountID AS party FROM vouchers WHERE VouID = ?').get(id)!;
    work();
    release(database, id);
    freeMoney(database, id);
    settleAnew(database, settled, { good });
    bringToAll(database, Number(party));
    followSender(database, receivers);
  });
}

/** Takes a voucher out of the books, and with it its rows, postings, movements and bills. Reports tell what it was. */
export function remove(database: DatabaseSync, id: number): void {
  changing(database, () => {
    for (const { VouID } of database.prepare('SELECT VouID FROM vouchers WHERE SourceVouID = ?').all(id))
      remove(database, Number(VouID));
    leave(database, id, () => {
      keepDeleted(database, id);
      database.prepare('DELETE FROM vouchers WHERE VouID = ?').run(id);
      database.prepare('DELETE FROM bank_dates WHERE VouID = ?').run(id);
    });
  });
}

/** Keeps what a voucher was, as far as that is asked for. Columns that are added to the table of vouchers need not be there. */
function keepDeleted(database: DatabaseSync, id: number): void {
  const columns = database.prepare("SELECT name FROM pragma_table_info('deleted_vouchers')").all();
  const names = columns.map(({ name }) => name).join(', ');
  database.prepare(`INSERT INTO deleted_vouchers (${names}) SELECT ${names} FROM vouchers WHERE VouID = ?`).run(id);
}

/** A cancelled voucher keeps its number and its rows, and counts for nothing. */
export function cancel(database: DatabaseSync, id: number): void {
  leave(database, id, () => {
    for (const table of ['postings', 'movements', 'bills', 'bank_dates'])
      database
        .prepare(
          `DELETE FROM ${table} WHERE VouID IN (SELECT VouID FROM vouchers WHERE VouID = ?1 OR SourceVouID = ?1)`,
        )
        .run(id);
    database.prepare('UPDATE vouchers SET IsCancelled = 1, Amount = 0 WHERE VouID = ?1 OR SourceVouID = ?1').run(id);
  });
}

/** Only when its material has left the stock is known what a production has cost. */
const tellWorth = (database: DatabaseSync, id: number, worth: number): unknown =>
  prepared(
    database,
    "UPDATE vouchers SET Amount = ?1, data = json_set(data, '$.TDTO.Amount', ?1) WHERE VouID = ?2 AND Amount <> ?1",
  ).run(worth, id);

function storeItems(
  database: DatabaseSync,
  id: number,
  { kind, items }: Pick<Voucher, 'kind' | 'items'>,
  costs?: Map<number, number>,
): void {
  const printed = prepared(
    database,
    "SELECT data ->> '$.PrintName' AS name FROM records WHERE kind = 'Product' AND id = ?",
  );
  const insert = prepared(
    database,
    `INSERT INTO items (BillingID, VouID, SNo, RefBillingID, ProductID, Qty, Amount, TaxableAmount, TaxAmount,
       GSTRate, TaxableValue, CGST, SGST, IGST, Cess, SoldKind, SoldState, data)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
  );
  items.forEach((given, index) => {
    const name = given.PrintName ?? printed.get(number(given.ProductID))?.name;
    // Most names for printing are the usual one, which the row has already.
    const PrintName = name && name !== given.ProductName ? String(name) : undefined;
    const row: BDDTO = { ...withCost(kind, given, costs?.get(number(given.BillingID))), PrintName };
    const { BillingID, RefBillingID, ProductID, Qty = 0, Amount = 0, TaxableAmount = 0 } = row;
    insert.run(
      BillingID!,
      id,
      index + 1,
      number(RefBillingID),
      number(ProductID),
      Qty,
      Amount,
      TaxableAmount,
      taxOf(row),
      number(row.GSTRate),
      taxableValue(row),
      number(row.Tax1Amount),
      number(row.Tax2Amount),
      number(row.IGSTAmount),
      number(row.Tax3Amount),
      row.SoldKind ?? null,
      row.SoldState ?? null,
      rowText(row),
    );
  });
}

function storePostings(database: DatabaseSync, id: number, voucher: Voucher): void {
  const postings = postingsOf(voucher).filter(({ amount }) => amount !== 0);
  if (
    roundTo(
      postings.reduce((total, { amount }) => total + amount, 0),
      2,
    ) !== 0
  )
    throw new Error(`${voucher.kind.type} ${voucher.VouNo}: debits and credits differ`);
  const bySize = postings.toSorted((a, b) => Math.abs(b.amount) - Math.abs(a.amount));
  const sides = postings.map(({ AccountID, amount, ContraID }) => {
    // A party that pays at once stands on both sides, but never against itself.
    const contra = bySize.find((other) => other.amount * amount < 0 && other.AccountID !== AccountID)?.AccountID;
    return { AccountID, amount, ContraID: ContraID ?? contra ?? 0 };
  });
  const isOpening = voucher.kind.rows === 'balances';
  const day = isOpening ? dayOfOpening(new Store(database), voucher) : dayOfEntry(voucher);
  writePostings(database, id, day, sides);
}
