import type { DatabaseSync } from 'node:sqlite';
import { PaymentTypes } from '../../../src/app/core/constants/vocabulary.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { prepared } from '../../basics/database.ts';
import { inBooks } from '../record/currency.ts';
import type { Voucher } from '../record/voucher.ts';
import { postingsOf } from './double-entry.ts';
import { modesOf, type PaidBy, type Told } from './modes-of-bills.ts';
import { openOf } from './open-bills.ts';
import { unfollowedShares } from './unfollowed-bills.ts';

/**
 * How a bill was paid, in the money of the books. Whatever comes to the business is above zero, and what it gives or owes is
 * below: all parts together are what the bill comes to, and what was charged on top for a card.
 */
export interface Paid {
  /** What the bill itself brought into money accounts, or took out of them. */
  modes: PaidBy[];
  /** Paid by an advance or deposit. */
  advance: number;
  /** Given or taken as credit for goods that came back. */
  exchanged: number;
  /**
   * What was not paid by an advance, by mode: money, goods in exchange, what stayed owed, and a discount that goes back. Lists have a
   * column for each.
   */
  readonly ways: PaidBy[];
  /** What the party still owed after the bill was saved. */
  credit: number;
  /** What the party owes of it today, later receipts and returns taken off. */
  readonly open: number;
}

/** What a bill settles that came back, or stands for it: a customer takes other goods for these. */
const exchanges = `('Sale Return', 'Purchase Return', 'Credit Note', 'Debit Note')`;

/**
 * Tells of many bills at once how each was paid: from the ledger and the bills that are followed, whatever was chosen as the
 * type of the bill. The payment details only say which of several modes with the same bank account it was.
 */
export function howPaid(database: DatabaseSync, bills: readonly number[]): Map<number, Paid> {
  const ids = JSON.stringify(bills);
  const heads = prepared(
    database,
    `SELECT VouID, VoucherType, AccountID, data -> '$.BMPList' AS payments, data ->> '$.BMDTO.IsExchanged' AS isExchanged,
       (SELECT sum(value ->> '$.Amount') FROM json_each(data, '$.LetOffList')) AS letOff
     FROM vouchers WHERE VouID IN (SELECT value FROM json_each(?))`,
  )
    .all(ids)
    .map((head): Data => ({ ...head, payments: JSON.parse(String(head.payments ?? '[]')) ?? [] }));
  const modes = modesOf(database);
  const moved = movedBy(database, ids, modes.accountsOf(heads.flatMap(({ payments }) => payments)));
  const settled = settledBy(database, ids);

  const owing = heads.flatMap(({ VouID, AccountID }) => {
    const owed = modes.isMoney(AccountID) ? 0 : roundTo(moved.get(VouID)?.get(AccountID) ?? 0, 2);
    return owed ? [{ VouID, AccountID, owed }] : [];
  });
  const unfollowed = unfollowedShares(
    database,
    owing.filter(({ VouID }) => !settled.has(VouID)),
  );
  const owedBy = new Map(owing.map(({ VouID, owed }) => [VouID, owed]));
  const owers = heads.flatMap(({ VouID, AccountID }) => (modes.isMoney(AccountID) ? [] : VouID));
  // Most who ask how a bill was paid on its day do not ask what has become of it since.
  let today: ReadonlyMap<number, number> | undefined;
  return new Map(
    heads.map((head) => {
      const { VouID, AccountID: party, isExchanged } = head;
      const owed = owedBy.get(VouID) ?? 0;
      const told = settled.get(VouID);
      const advance = told?.advance ?? unfollowed.get(VouID) ?? 0;
      const rest = roundTo(owed - advance - (told?.exchanged ?? 0), 2);
      const accounts = [...(moved.get(VouID) ?? [])].filter(([id]) => id !== party || modes.isMoney(id));
      const bill = head as Data & Told;
      const brought = accounts.flatMap(([id, amount]) => modes.of(bill, id, roundTo(amount, 2)));
      const exchanged = isExchanged ? owed : (told?.exchanged ?? 0);
      const credit = isExchanged ? 0 : rest;
      return [
        VouID,
        {
          modes: brought,
          advance,
          exchanged,
          credit,
          get ways() {
            return [
              ...brought,
              ...modes.without(bill, PaymentTypes.CREDIT_NOTE, exchanged),
              ...modes.without(bill, PaymentTypes.CREDIT, credit),
              ...takenBack(head),
            ];
          },
          get open() {
            today ??= openOf(database, owers);
            return today.get(VouID) ?? 0;
          },
        },
      ];
    }),
  );
}

/** What a party had been let off for goods that it brings back: nobody pays that out, and it is a part of what they came to. */
const takenBack = ({ VoucherType, letOff }: Data): PaidBy[] =>
  letOff
    ? [
        {
          ...{ ModeOfPaymentID: 0, name: 'Discount', type: '', AccountID: 0 },
          amount: VoucherType === 'Purchase Return' ? letOff : -letOff,
        },
      ]
    : [];

/** The same of money, for a bill that is not stored yet. */
export function paidNow(database: DatabaseSync, voucher: Voucher): PaidBy[] {
  const booked = inBooks(voucher);
  const { kind, AccountID: party } = booked;
  const payments = booked.records.BMPList ?? [];
  const modes = modesOf(database);
  const accounts = modes.accountsOf(payments);
  const moved = Map.groupBy(postingsOf(booked), ({ AccountID }) => AccountID);
  return [...moved].flatMap(([id, own]) => {
    if (!accounts.has(id) || (id === party && !modes.isMoney(id))) return [];
    const amount = own.reduce((sum, posting) => sum + posting.amount, 0);
    return modes.of({ VoucherType: kind.type, payments }, id, roundTo(amount, 2));
  });
}

/**
 * What bills did to the accounts of their parties and to those that take money, by bill and account. What is paid in advance
 * with an order comes by receipts that belong to it. Without the sign all receipts would be read.
 */
function movedBy(database: DatabaseSync, ids: string, accounts: Iterable<number>): Map<number, Map<number, number>> {
  const moved = new Map<number, Map<number, number>>();
  const postings = prepared(
    database,
    `SELECT VouID, postings.AccountID, Debit - Credit AS amount FROM vouchers CROSS JOIN postings USING (VouID)
     WHERE VouID IN (SELECT value FROM json_each(?1))
       AND (postings.AccountID = vouchers.AccountID OR postings.AccountID IN (SELECT value FROM json_each(?2)))
     UNION ALL SELECT SourceVouID, postings.AccountID, Debit - Credit FROM vouchers CROSS JOIN postings USING (VouID)
     WHERE SourceVouID IN (SELECT value FROM json_each(?1)) AND SourceVouID > 0 AND +VoucherType = 'Receipt'
       AND postings.AccountID IN (SELECT value FROM json_each(?2))`,
  ).iterate(ids, JSON.stringify([...accounts]));
  for (const { VouID, AccountID, amount } of postings as Iterable<Data>) {
    const own = moved.get(VouID) ?? new Map<number, number>();
    moved.set(VouID, own.set(AccountID, (own.get(AccountID) ?? 0) + amount));
  }
  return moved;
}

/**
 * What bills have settled of other papers of their parties, for those whose bills are followed. An advance is used up by what is
 * bought; goods that come back lower the debt for an earlier bill, and nobody has paid or got anything by that.
 * Without the sign all bills of each party would be read.
 */
function settledBy(database: DatabaseSync, ids: string): Map<number, { advance: number; exchanged: number }> {
  const rows = prepared(
    database,
    `SELECT bills.VouID, round(sum(iif(isEarlier AND NOT isBack, max(Debit - Credit, 0), 0)), 2) AS advance,
       round(sum(iif(isBack, Debit - Credit, 0)), 2) AS exchanged
     FROM (
       SELECT bills.*, RefVouID <> bills.VouID AND VoucherType <> 'Purchase Return' AS isEarlier, RefVouID <> bills.VouID AND (
         SELECT VoucherType FROM vouchers AS other WHERE other.VouID = RefVouID) IN ${exchanges} AS isBack
       FROM vouchers CROSS JOIN bills ON bills.VouID = vouchers.VouID AND +bills.AccountID = vouchers.AccountID
       WHERE vouchers.VouID IN (SELECT value FROM json_each(?))
     ) AS bills GROUP BY bills.VouID`,
  ).all(ids) as Data[];
  return new Map(rows.map(({ VouID, advance, exchanged }) => [VouID, { advance, exchanged }]));
}
