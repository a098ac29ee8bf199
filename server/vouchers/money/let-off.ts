import type { DatabaseSync } from 'node:sqlite';
import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { divide, roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { sum } from '../record/sums-of-rows.ts';
import type { Voucher } from '../record/voucher.ts';
import { isNote } from './notes.ts';
import { creditsFor, type OwnBill, worthOfBill } from './returns-and-exchanges.ts';
import { paidByUnfollowed } from './unfollowed-bills.ts';

/*
 * Who pays a bill may be let off a part of it, and so may whoever gets a note for its goods, such as for a scratch. That is no money:
 *
 * 1. It belongs to the bill that was paid, or for whose goods the note was given. The money or note tells it (`DiscountList`).
 * 2. Goods that come back take their share along: by what they were worth among all that were still out. It leaves the account for
 *    discounts, and the party gets only what it has paid. The return tells it (`LetOffList`).
 * 3. Goods that are exchanged for others leave theirs with the rest of the bill. Where nothing of that is left, it goes with these others.
 * 4. A return that is corrected keeps what it has taken along, for as many of its goods as are left on it.
 * 5. If the money is gone, such as a cheque that came back, so is the discount, and returns put back what they had taken of it. They take
 *    it again if that cheque is good after all.
 */

/**
 * The papers by which a party was let off something of a bill. A cheque that was returned has taken its discount along. Where the party
 * paid as much too much for another bill, nothing was posted, and the voucher's own rules name the account; a note names it itself.
 * `cheque` is one that counts again though it was returned.
 */
export const discountsFor = (database: DatabaseSync, bill: number, party: number, cheque = 0): Data[] =>
  prepared(
    database,
    `SELECT money.VouID, sum(value ->> '$.Discount') AS Amount, max(value ->> '$.Worth') AS worth, ${isNote('money')} AS isNote,
       coalesce(iif(${isNote('money')}, money.ContraID, NULL), (SELECT AccountID FROM postings WHERE postings.VouID = money.VouID
          AND postings.AccountID NOT IN (money.AccountID, money.ContraID) LIMIT 1),
         (SELECT iif(money.data ->> '$.TDTO.IsRounded', rules.data ->> '$.Ledgers.RoundOff', rules.data ->> '$.Ledgers.Discount')
          FROM written_rules AS rules WHERE rules.RulesID = money.RulesID)) AS AccountID
     FROM vouchers AS money, json_each(money.data, '$.DiscountList')
     WHERE money.AccountID = ?2 AND money.data ->> '$.DiscountList' IS NOT NULL AND NOT money.IsCancelled
       AND value ->> '$.RefVouID' = ?1 AND value ->> '$.Discount' > 0
       AND (money.VouID = ?3 OR NOT EXISTS (SELECT 1 FROM vouchers AS back
         WHERE back.data ->> '$.TDTO.ReferenceVouID' = +money.VouID AND NOT back.IsCancelled))
     GROUP BY money.VouID`,
  ).all(bill, party, cheque) as Data[];

/**
 * What a receipt, payment or note lets its party off, by bill, and what the goods of that were worth then. It is written down with the
 * money, whatever becomes of that and of other papers since.
 */
export function discountByBill(database: DatabaseSync, voucher: Voucher): Data[] {
  const saved = savedDiscounts(database, voucher);
  if (saved) return saved;
  const given = voucher.kind.postDated ? [] : (letOffBy[voucher.kind.type]?.(database, voucher) ?? []);
  return given.map((own) => ({ ...own, Worth: worthOfBill(database, own.RefVouID) }));
}

/**
 * What a stored voucher has let off, if nobody changes anything of its money: the bills may have become others since. For which goods a
 * note was given is decided once, however much it is worth now.
 */
function savedDiscounts(database: DatabaseSync, voucher: Voucher): Data[] | undefined {
  const { VouID = 0, kind, AccountID, Amount, references, records } = voucher;
  const saved = prepared(database, 'SELECT AccountID, Amount, data FROM vouchers WHERE VouID = ?').get(VouID);
  const before: Data = saved ? JSON.parse(String(saved.data)) : {};
  const list: Data[] | undefined = before.DiscountList;
  if (letOffBy[kind.type] === byNote && saved?.AccountID === AccountID)
    return (list ?? []).map((own) => ({
      ...own,
      Discount: roundTo((own.Discount * Amount) / Number(saved.Amount), 2),
    }));
  const told = (list: readonly Data[] = [], header: Data = {}) =>
    JSON.stringify([
      number(header.Discount),
      list.map(({ RefVouID, Discount }) => [number(RefVouID), number(Discount)]),
    ]);
  const isSame =
    saved?.AccountID === AccountID &&
    saved.Amount === Amount &&
    told(references, records.TDTO) === told(before.OutstandingList, before.TDTO);
  return isSame ? list : undefined;
}

/** Shares a discount over some bills, by what each has to do with it. */
function shared(discount: number, bills: readonly (readonly [bill: number, part: number])[]): Data[] {
  const parts = divide(
    discount,
    bills.map(([, part]) => part),
  );
  return bills.map(([RefVouID], index) => ({ RefVouID, Discount: parts[index] }));
}

/** Which bills some money has paid without naming them: the oldest that were open. */
const paidUnnamed = (database: DatabaseSync, { VouID = 0, ...voucher }: Voucher, amount: number) => {
  const { AccountID, CompanyID, kind } = voucher;
  return [...paidByUnfollowed(database, { VouID, AccountID, CompanyID, amount: amount * kind.behaviour })];
};

type LetOffBy = (database: DatabaseSync, voucher: Voucher) => Data[];

/** Where the discount is on the whole, it belongs to the bills that the money pays, to each alike. */
const byMoney: LetOffBy = (database, voucher) => {
  const { references, records, Amount } = voucher;
  const named = references.flatMap(({ RefVouID, Discount }) => (number(Discount) > 0 ? { RefVouID, Discount } : []));
  const Discount = number(records.TDTO?.Discount);
  const whole = roundTo(Discount - sum(references, 'Discount') + sum(references, 'Excess'), 2);
  return whole > 0 ? [...named, ...shared(whole, paidUnnamed(database, voucher, Amount + Discount))] : named;
};

/** All of a note is for the goods of the bills that it names. One of them may have been paid in full since the day of the note. */
const byNote: LetOffBy = (_, { references, Amount }) =>
  shared(
    Amount,
    references.flatMap((own) => (own.RefVouID ? [[own.RefVouID, Math.abs(own.Amount) || 1]] : [])),
  );

const letOffBy: Partial<Record<VoucherKind['type'], LetOffBy>> = {
  Receipt: byMoney,
  Payment: byMoney,
  'Credit Note': byNote,
  'Debit Note': byNote,
};

/**
 * What has left the discounts with goods of a bill that came back, or with those for which they were exchanged, by return and account, the
 * last ones first.
 */
export const takenBackOf = (database: DatabaseSync, bill: number, except = 0): Data[] =>
  prepared(
    database,
    `SELECT VouID, json_each.value ->> '$.AccountID' AS AccountID, json_each.value ->> '$.Amount' AS Amount
     FROM vouchers, json_each(data, '$.LetOffList')
     WHERE VouID IN (SELECT value FROM json_each(?1)) AND json_each.value ->> '$.RefVouID' = ?2 ORDER BY VouID DESC`,
  ).all(JSON.stringify(creditsFor(database, bill, except).map(({ VouID }) => VouID)), bill) as Data[];

/** The bills of which some money has let its party off something. */
export const billsLetOff = (database: DatabaseSync, money: number): OwnBill[] =>
  prepared(
    database,
    `SELECT value ->> '$.RefVouID' AS bill, AccountID AS party FROM vouchers, json_each(data, '$.DiscountList') WHERE VouID = ?`,
  )
    .all(money)
    .map(({ bill, party }) => ({ bill: Number(bill), party: Number(party) }));

/**
 * What a party was let off when it paid a bill, by the account where that stands, less what goods that came back have taken out of
 * there again.
 */
export function letOffOf(database: DatabaseSync, bill: number, party: number, except = 0): Data[] {
  const given = discountsFor(database, bill, party);
  if (!given.length) return [];
  const takenBack = takenBackOf(database, bill, except);
  return [...Map.groupBy(given, ({ AccountID }) => AccountID)].flatMap(([AccountID, own]) => {
    const back = takenBack.filter((row) => row.AccountID === AccountID);
    const Amount = roundTo(sum(own, 'Amount') - sum(back, 'Amount'), 2);
    return Amount > 0 ? { AccountID, Amount } : [];
  });
}
