import type { DatabaseSync } from 'node:sqlite';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { Store } from '../../basics/store.ts';
import { isMoney } from '../../masters/business/program-ledgers.ts';
import { setup } from '../../masters/business/settings.ts';
import { sum } from '../record/sums-of-rows.ts';
import type { OwnBill } from './bills-after-changes.ts';
import { cameBack } from './goods-that-came-back.ts';
import { withoutReturnedCheques } from './unfollowed-bills.ts';

/*
 * Who pays a bill may be let off a part of it. That is no money: it goes with the goods, and nobody gets it when these come back or
 * their bill goes.
 */

/** A cheque that was returned has taken its discount along. */
const isNotReturned = `NOT EXISTS (SELECT 1 FROM vouchers AS back
  WHERE back.data ->> '$.TDTO.ReferenceVouID' = +money.VouID AND NOT back.IsCancelled)`;

/** The money by which a party was let off something of a bill. */
const namedFor = (database: DatabaseSync, bill: number, party: number): Data[] =>
  prepared(
    database,
    `SELECT money.VouID, sum(json_each.value ->> '$.Discount') AS Amount,
       (SELECT AccountID FROM postings WHERE postings.VouID = money.VouID
          AND postings.AccountID NOT IN (money.AccountID, money.ContraID) LIMIT 1) AS AccountID
     FROM vouchers AS money, json_each(money.data, '$.OutstandingList')
     WHERE money.VouID IN (SELECT VouID FROM bills WHERE RefVouID = ?1 AND AccountID = ?2)
       AND VoucherType IN ('Receipt', 'Payment') AND json_each.value ->> '$.RefVouID' = ?1 AND json_each.value ->> '$.Discount' > 0
       AND ${isNotReturned}
     GROUP BY money.VouID`,
  ).all(bill, party) as Data[];

/** What has left the discounts with goods of a bill that came back, by return and account, the last ones first. */
export const takenBackOf = (database: DatabaseSync, bill: number, except = 0): Data[] =>
  prepared(
    database,
    `SELECT VouID, json_each.value ->> '$.AccountID' AS AccountID, json_each.value ->> '$.Amount' AS Amount
     FROM vouchers, json_each(data, '$.LetOffList')
     WHERE VouID IN (SELECT value FROM json_each(?1)) AND json_each.value ->> '$.RefVouID' = ?2 ORDER BY VouID DESC`,
  ).all(JSON.stringify(cameBack(database, bill, except).map(({ VouID }) => VouID)), bill) as Data[];

/** Receipts and payments that let a party off something as a whole, and not for single bills. */
const wholeDiscounts = (database: DatabaseSync, bill: number, party: number): Data[] =>
  prepared(
    database,
    `SELECT VouID, Discount, (SELECT AccountID FROM postings WHERE postings.VouID = money.VouID
       AND postings.AccountID NOT IN (money.AccountID, money.ContraID) LIMIT 1) AS AccountID
     FROM (
       SELECT VouID, AccountID, ContraID, round(data ->> '$.TDTO.Discount' -
         (SELECT total(value ->> '$.Discount') FROM json_each(data, '$.OutstandingList')), 2) AS Discount
       FROM vouchers AS money WHERE AccountID = ?1 AND VoucherType IN ('Receipt', 'Payment') AND NOT IsCancelled
         AND data ->> '$.TDTO.Discount' > 0 AND +CompanyID = (SELECT CompanyID FROM vouchers WHERE VouID = ?2)
         AND ${isNotReturned}
     ) AS money WHERE Discount > 0`,
  ).all(party, bill) as Data[];

/**
 * Where nobody follows the bills of a party, its money settles the oldest ones first: all bills and all money lie side by side, and what
 * meets belongs together. Answers what meets a bill or some money, with the `part` of it that does so.
 */
function meeting(database: DatabaseSync, id: number, party: number): { VouID: number; part: number }[] {
  const rows = prepared(
    database,
    `SELECT VouID, sum(Debit - Credit) AS owed FROM postings
     WHERE AccountID = ?1 AND CompanyID = (SELECT CompanyID FROM vouchers WHERE VouID = ?2) GROUP BY VouID ORDER BY VouDate, VouID`,
  ).all(party, id) as Data[];
  const ends = { debits: 0, credits: 0 };
  const laid = withoutReturnedCheques(database, rows, [party]).map(({ VouID, owed }) => {
    const side = owed > 0 ? 'debits' : 'credits';
    const from = ends[side];
    ends[side] += Math.abs(owed);
    return { VouID, side, from, until: ends[side] };
  });
  const own = laid.find(({ VouID }) => VouID === id);
  return laid.flatMap(({ VouID, side, from, until }) => {
    if (!own || side === own.side) return [];
    const both = Math.min(own.until, until) - Math.max(own.from, from);
    return both > 0 ? { VouID, part: both / (until - from) } : [];
  });
}

/** What came with the money that has settled such a bill was let off it alike. */
function sharesFor(database: DatabaseSync, bill: number, party: number): Data[] {
  const discounts = new Map(wholeDiscounts(database, bill, party).map((money): [number, Data] => [money.VouID, money]));
  if (!discounts.size) return [];
  return meeting(database, bill, party).flatMap(({ VouID, part }) => {
    const money = discounts.get(VouID);
    return money ? { VouID, AccountID: money.AccountID, Amount: roundTo(money.Discount * part, 2) } : [];
  });
}

/** Notes without goods let a party off something as well, such as for a scratch. Each names the account where that stands. */
const notesFor = (database: DatabaseSync, bill: number, party: number): Data[] =>
  prepared(
    database,
    `SELECT VouID, ContraID AS AccountID, round(abs(sum(Debit - Credit)), 2) AS Amount
     FROM bills JOIN vouchers USING (VouID)
     WHERE RefVouID = ?1 AND bills.AccountID = ?2 AND VoucherType IN ('Credit Note', 'Debit Note') GROUP BY VouID`,
  ).all(bill, party) as Data[];

/** Whether money may have been let off a party as a whole, because nobody sets it against single bills. */
const isLetOffAsWhole = (store: Store, account: Data): boolean =>
  !isOn(account.IsBillwiseOn) || isOn(setup(store).Company.DisableBillwise);

/**
 * The money by which a party was let off something of a bill: bill by bill, or for a receipt as a whole where nobody follows these
 * bills. Who pays at once gets no such discount.
 */
export function discountsFor(database: DatabaseSync, bill: number, party: number): Data[] {
  const store = new Store(database);
  const account = store.get('Account', party);
  if (!account || isMoney(account)) return [];
  const shares = isLetOffAsWhole(store, account) ? sharesFor(database, bill, party) : [];
  return [...namedFor(database, bill, party), ...shares];
}

/** A bill, and what its party had been let off of it before some money changed. */
export interface LetOffBill extends OwnBill {
  given?: number;
}

/** The bills that some money has settled which let its party off something as a whole, as far as goods of these came back. */
export function billsLetOffAsWhole(database: DatabaseSync, money: number): LetOffBill[] {
  const party = prepared(
    database,
    `SELECT AccountID FROM vouchers WHERE VouID = ? AND VoucherType IN ('Receipt', 'Payment') AND data ->> '$.TDTO.Discount' > 0`,
  ).get(money)?.AccountID as number | undefined;
  const store = new Store(database);
  const account = party && store.get('Account', party);
  if (!account || !isLetOffAsWhole(store, account)) return [];
  return meeting(database, money, party).flatMap(({ VouID: bill }) =>
    cameBack(database, bill).length ? { bill, party, given: sum(givenFor(database, bill, party), 'Amount') } : [],
  );
}

/** All that a party was let off of a bill, by the voucher that did so. */
export const givenFor = (database: DatabaseSync, bill: number, party: number): Data[] => [
  ...discountsFor(database, bill, party),
  ...notesFor(database, bill, party),
];

/**
 * What a party was let off when it paid a bill, by the account where that stands, less what goods that came back have taken out of
 * there again.
 */
export function letOffOf(database: DatabaseSync, bill: number, party: number, except = 0): Data[] {
  const given = givenFor(database, bill, party);
  if (!given.length) return [];
  const takenBack = takenBackOf(database, bill, except);
  return [...Map.groupBy(given, ({ AccountID }) => AccountID)].flatMap(([AccountID, own]) => {
    const back = takenBack.filter((row) => row.AccountID === AccountID);
    const Amount = roundTo(sum(own, 'Amount') - sum(back, 'Amount'), 2);
    return Amount > 0 ? { AccountID, Amount } : [];
  });
}
