import type { DatabaseSync } from 'node:sqlite';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { amountText, roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { setup } from '../../masters/business/settings.ts';
import { note } from '../../masters/business/action-log.ts';
import { sum } from '../record/sums-of-rows.ts';
import type { OwnBill } from './bills-after-changes.ts';
import { insertion } from './bills.ts';
import { cameBack } from './goods-that-came-back.ts';

/*
 * Who pays a bill may be let off a part of it. That is no money: it goes with the goods, and nobody gets it when these come back or
 * their bill goes.
 */

/** The money by which a party was let off something of a bill. A cheque that was returned has taken its discount along. */
const namedFor = (database: DatabaseSync, bill: number, party: number): Data[] =>
  prepared(
    database,
    `SELECT money.VouID, sum(json_each.value ->> '$.Discount') AS Amount,
       (SELECT AccountID FROM postings WHERE postings.VouID = money.VouID
          AND postings.AccountID NOT IN (money.AccountID, money.ContraID) LIMIT 1) AS AccountID
     FROM vouchers AS money, json_each(money.data, '$.OutstandingList')
     WHERE money.VouID IN (SELECT VouID FROM bills WHERE RefVouID = ?1 AND AccountID = ?2)
       AND VoucherType IN ('Receipt', 'Payment') AND json_each.value ->> '$.RefVouID' = ?1 AND json_each.value ->> '$.Discount' > 0
       AND NOT EXISTS (SELECT 1 FROM vouchers AS back WHERE back.data ->> '$.TDTO.ReferenceVouID' = +money.VouID
         AND NOT back.IsCancelled)
     GROUP BY money.VouID`,
  ).all(bill, party) as Data[];

/** What has left the discounts with goods of a bill that came back, by return and account, the last ones first. */
const takenBackOf = (database: DatabaseSync, bill: number, except = 0): Data[] =>
  prepared(
    database,
    `SELECT VouID, json_each.value ->> '$.AccountID' AS AccountID, json_each.value ->> '$.Amount' AS Amount
     FROM vouchers, json_each(data, '$.LetOffList')
     WHERE VouID IN (SELECT value FROM json_each(?1)) AND json_each.value ->> '$.RefVouID' = ?2 ORDER BY VouID DESC`,
  ).all(JSON.stringify(cameBack(database, bill, except).map(({ VouID }) => VouID)), bill) as Data[];

/**
 * The same where nobody follows the bills of a party: its money settles the oldest ones first, and what came with it was let off them
 * alike.
 */
function sharesFor(database: DatabaseSync, bill: number, party: number): Data[] {
  const rows = prepared(
    database,
    `SELECT VouID, sum(Debit - Credit) AS owed, iif(VoucherType IN ('Receipt', 'Payment'), data ->> '$.TDTO.Discount', 0) -
         (SELECT total(value ->> '$.Discount') FROM json_each(data, '$.OutstandingList')) AS off,
       (SELECT AccountID FROM postings AS other WHERE other.VouID = vouchers.VouID
          AND other.AccountID NOT IN (vouchers.AccountID, vouchers.ContraID) LIMIT 1) AS AccountID
     FROM postings JOIN vouchers USING (VouID) WHERE postings.AccountID = ?1
       AND vouchers.CompanyID = (SELECT CompanyID FROM vouchers WHERE VouID = ?2)
     GROUP BY VouID ORDER BY vouchers.VouDate, VouID`,
  ).all(party, bill) as Data[];
  const side = Math.sign(rows.find(({ VouID }) => VouID === bill)?.owed ?? 0);
  if (!side || !rows.some(({ off }) => off)) return [];
  const until = (stop: (row: Data) => boolean, sign: number) =>
    rows.slice(0, rows.findIndex(stop)).reduce((total, { owed }) => total + Math.max(0, owed * sign), 0);
  // All bills and all money of the party lie side by side, and what meets belongs together.
  const begin = until(({ VouID }) => VouID === bill, side);
  const end = begin + Math.abs(rows.find(({ VouID }) => VouID === bill)!.owed);
  return rows.flatMap((money) => {
    if (!(money.off > 0) || money.owed * side >= 0) return [];
    const from = until((row) => row === money, -side);
    const paid = Math.abs(money.owed);
    const part = Math.min(end, from + paid) - Math.max(begin, from);
    return part > 0
      ? [{ VouID: money.VouID, AccountID: money.AccountID, Amount: roundTo((money.off * part) / paid, 2) }]
      : [];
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

/** Discounts are given bill by bill, or for a receipt as a whole where nobody follows these bills. */
function givenFor(database: DatabaseSync, bill: number, party: number): Data[] {
  const store = new Store(database);
  const isWhole = !isOn(store.get('Account', party)?.IsBillwiseOn) || isOn(setup(store).Company.DisableBillwise);
  return [...namedFor(database, bill, party), ...(isWhole ? sharesFor(database, bill, party) : [])];
}

/**
 * What a party was let off when it paid a bill, by the account where that stands, less what goods that came back have taken out of
 * there again.
 */
export function letOffOf(database: DatabaseSync, bill: number, party: number, except = 0): Data[] {
  const given = [...givenFor(database, bill, party), ...notesFor(database, bill, party)];
  if (!given.length) return [];
  const takenBack = takenBackOf(database, bill, except);
  return [...Map.groupBy(given, ({ AccountID }) => AccountID)].flatMap(([AccountID, own]) => {
    const back = takenBack.filter((row) => row.AccountID === AccountID);
    const Amount = roundTo(sum(own, 'Amount') - sum(back, 'Amount'), 2);
    return Amount > 0 ? { AccountID, Amount } : [];
  });
}

/**
 * A bill goes, or comes to less: what its party was let off for the goods is no money that it has paid. `left` is the part of the bill
 * that stays. Its receipts say so from now on, and their logs tell why.
 */
export function lessenLetOff(context: Context, { VouID, AccountID, VoucherType, FullNo }: Data, left: number): void {
  const { database } = context;
  const given = givenFor(database, VouID, AccountID);
  if (!given.length || left >= 1) return;
  const worth = Number(
    prepared(database, 'SELECT sum(max(0, TaxableAmount + TaxAmount)) AS worth FROM items WHERE VouID = ?').get(VouID)!
      .worth,
  );
  // What came back has taken its part along already.
  const back = sum(cameBack(database, VouID), 'worth') / worth;
  const gone = Math.min(1, (1 - left) / (1 - back || 1));
  const standing = sum(letOffOf(database, VouID, AccountID), 'Amount');
  const share = (standing * gone) / sum([...given, ...notesFor(database, VouID, AccountID)], 'Amount');
  for (const { VouID: money, AccountID: ledger, Amount } of given) {
    const part = roundTo(Amount * share, 2);
    if (!part) continue;
    letOffLess(database, money, { bill: VouID, party: AccountID, ledger, part });
    const now = `${amountText(Amount)} became ${amountText(roundTo(Amount - part, 2))}`;
    note(context, money, 'Edited', `discount ${now} with ${VoucherType} ${FullNo}`);
  }
}

const less = 'Debit = max(0, round(Debit - ?1, 2)), Credit = max(0, round(Credit - ?1, 2))';

/** Takes a part of a discount out of what a voucher posts to its party, and to the account for discounts. */
function lessenPostings(
  database: DatabaseSync,
  voucher: number,
  [party, ledger]: readonly number[],
  part: number,
): void {
  const own = 'WHERE VouID = ?2 AND AccountID = ?3';
  const isPaired = database
    .prepare('SELECT 1 FROM postings WHERE VouID = ? AND AccountID = ? AND ContraID = ?')
    .get(voucher, party, ledger);
  database
    .prepare(`UPDATE postings SET ${less} ${own} ${isPaired ? 'AND ContraID = ?4' : ''}`)
    .run(part, voucher, party, ...(isPaired ? [ledger] : []));
  database.prepare(`UPDATE postings SET ${less} ${own}`).run(part, voucher, ledger);
  database.prepare('DELETE FROM postings WHERE VouID = ? AND Debit = 0 AND Credit = 0').run(voucher);
}

/** Takes a part of the discount out of a receipt or payment, wherever that tells of it. */
function letOffLess(database: DatabaseSync, money: number, { bill, party, ledger, part }: Data): void {
  const row = database.prepare('SELECT data FROM vouchers WHERE VouID = ?').get(money)!;
  const records: Data = JSON.parse(String(row.data));
  records.TDTO.Discount = roundTo(records.TDTO.Discount - part, 2);
  let left: number = part;
  for (const settled of (records.OutstandingList ?? []) as Data[]) {
    if (settled.RefVouID !== bill) continue;
    const own = Math.min(left, number(settled.Discount));
    settled.Discount = roundTo(number(settled.Discount) - own, 2);
    left = roundTo(left - own, 2);
  }
  database.prepare('UPDATE vouchers SET data = ? WHERE VouID = ?').run(JSON.stringify(records), money);
  lessenPostings(database, money, [party, ledger], part);
  database
    .prepare(`UPDATE bills SET ${less} WHERE VouID = ?2 AND AccountID = ?3 AND RefVouID = ?4`)
    .run(part, money, party, bill);
  database.prepare('DELETE FROM bills WHERE VouID = ? AND Debit = 0 AND Credit = 0').run(money);
}

/**
 * The money is gone by which a party was let off something, such as a cheque that came back. Then the goods that it has brought back
 * are worth what they cost, and no discount is left that could go with them.
 */
export function restoreLetOff(database: DatabaseSync, bills: readonly OwnBill[]): void {
  for (const { bill, party } of bills) {
    const takenBack = takenBackOf(database, bill);
    let over = takenBack.length
      ? roundTo(
          sum(takenBack, 'Amount') -
            sum([...givenFor(database, bill, party), ...notesFor(database, bill, party)], 'Amount'),
          2,
        )
      : 0;
    for (const { VouID, AccountID, Amount } of takenBack) {
      const part = Math.min(over, Amount);
      if (part <= 0) break;
      keepWorth(database, VouID, { bill, party, ledger: AccountID, part });
      over = roundTo(over - part, 2);
    }
  }
}

/** A return credits so much more to its party, which it had taken out of the discounts. */
function keepWorth(database: DatabaseSync, back: number, { bill, party, ledger, part }: Data): void {
  const { data, FullNo, VouDate } = database.prepare('SELECT * FROM vouchers WHERE VouID = ?').get(back) as Data;
  const records: Data = JSON.parse(data);
  for (const row of records.LetOffList as Data[])
    if (row.RefVouID === bill && row.AccountID === ledger) row.Amount = roundTo(row.Amount - part, 2);
  database.prepare('UPDATE vouchers SET data = ? WHERE VouID = ?').run(JSON.stringify(records), back);
  const posted = database.prepare(
    'SELECT total(Debit - Credit) AS amount FROM postings WHERE VouID = ? AND AccountID = ? AND ContraID = ?',
  );
  const side = Math.sign(Number(posted.get(back, party, ledger)!.amount));
  lessenPostings(database, back, [party, ledger], part);
  database.prepare(insertion).run(back, party, 'NR', FullNo, back, VouDate, VouDate, -side * part);
}
