import type { DatabaseSync } from 'node:sqlite';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { goingOn } from './advances.ts';
import { insertion, typeOfRest } from './bills.ts';
import { opensBill } from './open-bills.ts';
import type { OwnBill } from './returns-and-exchanges.ts';

/*
 * Bills and money change, or go, after others were settled with them. What was paid for a bill that is no more, or has become
 * smaller, stands on account. What was settled with money that is gone is owed again, under its own name.
 */

/** What a voucher says of a bill. */
interface Claim extends OwnBill {
  BillID: number;
  VouID: number;
  FullNo: string;
  VouDate: string;
  DueDate: string;
  amount: number;
  /** What its voucher lets the party off of the bill: that is no money, which could stand on account. */
  letOff: number;
  /** As what the rest of the voucher stands. */
  type: string;
  /** It only moves money from one bill to another. */
  isAdjustment: number;
  /** The receipt that it takes back, or 0. */
  cheque: number;
  /** It is what the bill began with, or a part of that. */
  opens: number;
}

/**
 * What vouchers say of bills, the last ones first. A cheque that came back and its return make up for each other, and come last.
 * The plus has the database look a return up by its cheque: it would else read all that ever came back.
 */
const claims = (database: DatabaseSync, condition: string, ...values: (number | string)[]): Claim[] =>
  prepared(
    database,
    `SELECT BillID, bills.VouID, RefVouID AS bill, bills.AccountID AS party, FullNo, bills.VouDate, DueDate,
       round(Debit - Credit, 2) AS amount,
       (SELECT total(value ->> '$.Discount') FROM json_each(data, '$.DiscountList') WHERE value ->> '$.RefVouID' = RefVouID) AS letOff,
       ${typeOfRest('bills.VouID')} AS type,
       VoucherType = 'Reference Adjustment' AS isAdjustment, ${opensBill} AS opens,
       iif(data ->> '$.TDTO.IsChequeReturn', data ->> '$.TDTO.ReferenceVouID', 0) AS cheque,
       EXISTS (SELECT 1 FROM vouchers AS back WHERE back.data ->> '$.TDTO.ReferenceVouID' = +bills.VouID
         AND NOT back.IsCancelled) AS isReturned
     FROM bills JOIN vouchers USING (VouID) WHERE ${condition}
     ORDER BY cheque OR isReturned, bills.VouDate DESC, BillID DESC`,
  ).all(...values) as unknown as Claim[];

function lessen(database: DatabaseSync, { BillID, amount }: Claim, part: number): void {
  const left = roundTo(amount - part, 2);
  if (left)
    database.prepare('UPDATE bills SET Debit = max(0, ?2), Credit = max(0, -?2) WHERE BillID = ?1').run(BillID, left);
  else database.prepare('DELETE FROM bills WHERE BillID = ?').run(BillID);
}

/** So much of what a voucher has open by itself settles another one of its party. */
export function settle(database: DatabaseSync, { bill, party }: OwnBill, { VouID, FullNo }: Data, part: number): void {
  let left = part;
  for (const claim of claims(database, 'RefVouID = ?1 AND bills.VouID = ?1 AND bills.AccountID = ?2', bill, party)) {
    if (claim.amount * left <= 0) continue;
    const taken = Math.sign(left) * Math.min(Math.abs(left), Math.abs(claim.amount));
    lessen(database, claim, taken);
    prepared(database, insertion).run(bill, party, 'AR', FullNo, VouID, claim.VouDate, claim.DueDate, taken);
    left = roundTo(left - taken, 2);
  }
}

/** So much of a claim leaves its bill. Answers the bills to which it went. */
function giveWay(database: DatabaseSync, claim: Claim, part: number): OwnBill[] {
  const { VouID, bill, party, FullNo, VouDate, DueDate, type, cheque } = claim;
  lessen(database, claim, part);
  // What an adjustment can't take from one bill any more it does not give to the other, and the reverse.
  if (claim.isAdjustment) return lessenClaims(database, claim, part).touched;
  // The return of a cheque takes back whatever that cheque still pays.
  const owner = cheque && cheque !== bill ? cheque : VouID;
  database.prepare(insertion).run(VouID, party, owner === VouID ? type : 'AR', FullNo, owner, VouDate, DueDate, part);
  return [{ bill: owner, party }];
}

/**
 * A voucher says so much less of the bills of a party, of the one that is named first; above zero where the party had been credited
 * with it. Answers what it had not said at all, and the bills that are open again by that.
 */
export function lessenClaims(
  database: DatabaseSync,
  { VouID, party, bill }: Pick<Claim, 'VouID' | 'party'> & Partial<OwnBill>,
  part: number,
): { left: number; touched: OwnBill[] } {
  let left = part;
  const said = claims(database, 'bills.VouID = ? AND bills.AccountID = ?', VouID, party);
  // What pays no bill yet goes before what pays another one.
  const place = (claim: Claim) => [bill, VouID].indexOf(claim.bill) + 1 || 3;
  const inOrder = said.toSorted((one, other) => place(one) - place(other));
  const touched = inOrder.flatMap((other) => {
    if (other.amount * left >= 0) return [];
    const own = Math.sign(other.amount) * Math.min(Math.abs(other.amount), Math.abs(left));
    left = roundTo(left + own, 2);
    lessen(database, other, own);
    return [{ bill: other.bill, party }];
  });
  return { left, touched };
}

/** Whatever was settled with the bill of a voucher leaves it. `parties` are those who have the bill still. */
export function release(database: DatabaseSync, id: number, parties: readonly number[] = []): void {
  const freed = claims(
    database,
    'RefVouID = ?1 AND VouID <> ?1 AND bills.AccountID NOT IN (SELECT value FROM json_each(?2))',
    id,
    JSON.stringify(parties),
  );
  const touched = freed.flatMap((claim) => giveWay(database, claim, claim.amount));
  giveBack(database, [...touched, ...[...new Set(parties)].map((party) => ({ bill: id, party }))]);
}

/**
 * The bills of other vouchers that a voucher names. When it changes or goes, and it had opened one of them again, this may have
 * been paid a second time since: `giveBack` tells.
 */
export const billsNamed = (database: DatabaseSync, id: number): OwnBill[] =>
  prepared(
    database,
    'SELECT DISTINCT RefVouID AS bill, AccountID AS party FROM bills WHERE VouID = ?1 AND RefVouID <> ?1',
  )
    .all(id)
    .map(({ bill, party }) => ({ bill: Number(bill), party: Number(party) }));

/** The bills that an account has twice of one voucher: it was another one's as well, which is part of it now. */
export const billsJoined = (database: DatabaseSync, party: number): OwnBill[] =>
  database
    .prepare('SELECT VouID FROM bills WHERE AccountID = ? AND RefVouID = VouID GROUP BY VouID HAVING count(*) > 1')
    .all(party)
    .map(({ VouID }) => ({ bill: Number(VouID), party }));

/**
 * Whatever was settled of bills beyond what they have become leaves them, and so does what opened them further than they were.
 * Those of the vouchers `kept` leave last.
 */
export function giveBack(database: DatabaseSync, bills: readonly OwnBill[], kept: readonly number[] = []): void {
  for (const own of bills) {
    const touched = tooMuchOf(database, own, kept).flatMap(({ claim, part }) => giveWay(database, claim, part));
    // What others have taken of these may be more than is there now.
    giveBack(database, touched);
  }
}

/** Which claims are more than a bill has, and by how much; `without` is a voucher that is about to go. */
export function tooMuchOf(
  database: DatabaseSync,
  { bill, party }: OwnBill,
  kept: readonly number[] = [],
  without = 0,
): { claim: Claim; part: number }[] {
  const found = claims(database, 'RefVouID = ? AND bills.AccountID = ? AND bills.VouID <> ?', bill, party, without);
  const total = (wanted: Claim[]) => wanted.reduce((sum, { amount }) => sum + amount, 0);
  const worth = total(found.filter(({ opens }) => opens));
  // What is open lies between nothing and all of it. More than that is open where a payment that came back is gone.
  const open = total(found);
  const [least, most] = [Math.min(worth, 0), Math.max(worth, 0)];
  let over = roundTo(open - Math.min(Math.max(open, least), most), 2);
  const leaving = found.filter((claim) => !claim.opens && claim.amount * over > 0);
  const parts = new Map<Claim, number>();
  const take = (claim: Claim, most: number) => {
    const known = parts.get(claim) ?? 0;
    const part = Math.sign(over) * Math.min(Math.abs(over), Math.max(0, most - Math.abs(known)));
    over = roundTo(over - part, 2);
    if (part) parts.set(claim, roundTo(known + part, 2));
  };
  // Money can stand on account, so it leaves before what the party was let off.
  for (const isKept of [false, true]) {
    const own = leaving.filter(({ VouID }) => kept.includes(VouID) === isKept);
    for (const claim of own) take(claim, roundTo(Math.abs(claim.amount) - claim.letOff, 2));
    for (const claim of own) take(claim, Math.abs(claim.amount));
  }
  return [...parts].map(([claim, part]) => ({ claim, part }));
}

/**
 * Bills of an order take its advance as far as they are open. It may have been paid otherwise than somebody had written, or be
 * more by now: nobody asks a customer for money that he has paid.
 */
export function payBillsOf(database: DatabaseSync, order: number): void {
  const receipts = database
    .prepare(
      `SELECT vouchers.VouID, vouchers.VouDate, FullNo, bills.AccountID AS party, round(sum(Credit - Debit), 2) AS open
       FROM vouchers JOIN bills ON RefVouID = vouchers.VouID
       WHERE SourceVouID = ? GROUP BY vouchers.VouID, party HAVING open > 0 ORDER BY vouchers.VouID`,
    )
    .all(order) as Data[];
  for (const { VouID, FullNo, party, open } of receipts) {
    let left = open;
    for (const bill of openBillsOf(database, order, party)) {
      const part = Math.min(left, bill.open);
      left = roundTo(left - part, 2);
      if (part) settle(database, { bill: bill.VouID, party }, { VouID, FullNo }, part);
    }
  }
}

/** What a party owes still by the bills that go on with an order, also by way of delivery notes, the oldest first. */
const openBillsOf = (database: DatabaseSync, order: number, party: number): Data[] =>
  database
    .prepare(
      `${goingOn} SELECT id AS VouID, round(sum(Debit - Credit), 2) AS open FROM takers JOIN bills ON RefVouID = id
       WHERE bills.AccountID = ?2 GROUP BY id HAVING open > 0 ORDER BY id`,
    )
    .all(order, party);
