import type { DatabaseSync } from 'node:sqlite';
import { type Trade, tradeOf } from '../../../src/app/core/gst-taxes.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { Store } from '../../basics/store.ts';
import { thisMoment } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { isCustomer, numberOfPlace } from '../../masters/parties/gst-party.ts';
import { businessHead, keepHead, partyHead } from '../../masters/parties/paper-heads.ts';
import { storeBills } from '../money/bills.ts';
import { postingsOf } from '../money/double-entry.ts';
import { discountByBill } from '../money/let-off.ts';
import { type AgreedBefore, agreedBefore, agreedRates } from '../record/commission-and-interest.ts';
import { rowText } from '../record/stored-rows.ts';
import { taxableValue, taxOf } from '../record/sums-of-rows.ts';
import { dayOfEntry, type Sides, type Voucher, type VoucherRow } from '../record/voucher.ts';
import { keepSettings, sidesOn } from '../record/written-with.ts';
import { costsBefore } from '../stock/costs-before.ts';
import { touchGoods } from '../stock/cost-of-made-goods.ts';
import { sentWith } from '../stock/between-own-numbers.ts';
import { atCostOfBooks, worthOfRows } from '../stock/goods-in-and-out.ts';
import { storeMovements, withCost } from '../stock/movements.ts';
import { changing, followTakenOut, followWritten } from './following.ts';
import { dateBill, dayOfOpening, writePostings } from './written-postings.ts';

/** Stores a voucher with all that follows from it, in place of what it was before. Answers its id. */
export function post(database: DatabaseSync, told: Voucher): number {
  const discounts = discountByBill(database, told);
  const DiscountList = discounts.length ? discounts : undefined;
  const voucher = { ...told, records: { ...told.records, DiscountList } };
  return followWritten(database, voucher, () => storeVoucher(database, voucher));
}

/** Stores a voucher alone, in place of what it was before. */
function storeVoucher(database: DatabaseSync, voucher: Voucher): number {
  const { kind, VouID = 0, VouDate } = voucher;
  const before = prepared(
    database,
    `SELECT ${agreedBefore}, PrintCount, LogTime, OwnGSTNo, BusinessHead, PartyHead, GSTTrade, SentVouID, data ->> '$.BMDTO.BillingAddressID' AS billing,
       data ->> '$.BMDTO.ShippingAddressID' AS shipping FROM vouchers WHERE VouID = ?`,
  ).get(VouID) as HeaderBefore | undefined;
  touchGoods(database, VouID);
  const knownCosts = costsBefore(database, voucher);
  if (VouID) prepared(database, 'DELETE FROM vouchers WHERE VouID = ?').run(VouID);
  const id = storeHeader(database, voucher, before);
  const moved = kind.stock ? storeMovements(database, id, voucher) : undefined;
  const costs = moved && new Map([...moved, ...knownCosts]);
  const items = kind.parts && costs ? atCostOfBooks(voucher.items, costs) : voucher.items;
  storeItems(database, id, { kind, items }, costs);
  if (kind.parts) tellWorth(database, id, worthOfRows(kind, items));
  touchGoods(database, id);
  if (!kind.postDated) {
    if (kind.ledger) storePostings(database, id, voucher);
    if (kind.ledger || kind.rows === 'none') storeBills(database, id, voucher);
    dateBill(database, id);
  }
  // The bank had it before the day that it has now: that must have been something else.
  prepared(database, 'DELETE FROM bank_dates WHERE VouID = ? AND BankDate < ?').run(id, VouDate);
  return id;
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

/** Takes a voucher out of the books, and with it its rows, postings, movements and bills. Reports tell what it was. */
export function remove(database: DatabaseSync, id: number): void {
  changing(database, () => {
    for (const { VouID } of database.prepare('SELECT VouID FROM vouchers WHERE SourceVouID = ?').all(id))
      remove(database, Number(VouID));
    followTakenOut(database, id, () => {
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
  followTakenOut(database, id, () => {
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
