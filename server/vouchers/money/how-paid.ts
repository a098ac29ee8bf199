import type { DatabaseSync } from 'node:sqlite';
import { PaymentTypes } from '../../../src/app/core/constants/vocabulary.ts';
import { type KindName, voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { moneyGroups } from '../../masters/business/program-ledgers.ts';
import { openToday } from './open-today.ts';
import { unfollowedShares } from './unfollowed-bills.ts';

/** Money that a bill brought or took, by the mode that was chosen for it. */
export interface PaidBy {
  /** 0 where the money went to an account that no mode leads to. */
  ModeOfPaymentID: number;
  name: string;
  AccountID: number;
  amount: number;
}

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
  const heads = database
    .prepare(
      `SELECT VouID, VoucherType, AccountID, data -> '$.BMPList' AS payments, data ->> '$.BMDTO.IsExchanged' AS isExchanged
       FROM vouchers WHERE VouID IN (SELECT value FROM json_each(?))`,
    )
    .all(ids)
    .map((head): Data => ({ ...head, payments: JSON.parse(String(head.payments ?? '[]')) ?? [] }));
  const modes = modesOf(database);
  const paidTo = heads.flatMap(({ payments }) => payments.map(({ AccountID }: Data) => number(AccountID)));
  const moved = movedBy(database, ids, new Set([...modes.money, ...paidTo]));
  const settled = settledBy(database, ids);

  const owing = heads.flatMap(({ VouID, AccountID }) => {
    const owed = modes.money.has(AccountID) ? 0 : roundTo(moved.get(VouID)?.get(AccountID) ?? 0, 2);
    return owed ? [{ VouID, AccountID, owed }] : [];
  });
  const unfollowed = unfollowedShares(
    database,
    owing.filter(({ VouID }) => !settled.has(VouID)),
  );
  const owedBy = new Map(owing.map(({ VouID, owed }) => [VouID, owed]));
  const owers = heads.flatMap(({ VouID, AccountID }) => (modes.money.has(AccountID) ? [] : VouID));
  // Most who ask how a bill was paid on its day do not ask what has become of it since.
  let today: ReadonlyMap<number, number> | undefined;
  return new Map(
    heads.map((head) => {
      const { VouID, AccountID: party, isExchanged } = head;
      const owed = owedBy.get(VouID) ?? 0;
      const told = settled.get(VouID);
      const advance = told?.advance ?? unfollowed.get(VouID) ?? 0;
      const rest = roundTo(owed - advance - (told?.exchanged ?? 0), 2);
      const accounts = [...(moved.get(VouID) ?? [])].filter(([id]) => id !== party || modes.money.has(id));
      return [
        VouID,
        {
          modes: accounts.flatMap(([id, amount]) => modes.of(head, id, roundTo(amount, 2))),
          advance,
          exchanged: isExchanged ? owed : (told?.exchanged ?? 0),
          credit: isExchanged ? 0 : rest,
          get open() {
            today ??= openToday(database, owers);
            return today.get(VouID) ?? 0;
          },
        },
      ];
    }),
  );
}

/**
 * What bills did to the accounts of their parties and to those that take money, by bill and account. What is paid in advance
 * with an order comes by receipts that belong to it. Without the sign all receipts would be read.
 */
function movedBy(database: DatabaseSync, ids: string, accounts: Iterable<number>): Map<number, Map<number, number>> {
  const moved = new Map<number, Map<number, number>>();
  const postings = database
    .prepare(
      `SELECT VouID, postings.AccountID, Debit - Credit AS amount FROM vouchers CROSS JOIN postings USING (VouID)
       WHERE VouID IN (SELECT value FROM json_each(?1))
         AND (postings.AccountID = vouchers.AccountID OR postings.AccountID IN (SELECT value FROM json_each(?2)))
       UNION ALL SELECT SourceVouID, postings.AccountID, Debit - Credit FROM vouchers CROSS JOIN postings USING (VouID)
       WHERE SourceVouID IN (SELECT value FROM json_each(?1)) AND SourceVouID > 0 AND +VoucherType = 'Receipt'
         AND postings.AccountID IN (SELECT value FROM json_each(?2))`,
    )
    .iterate(ids, JSON.stringify([...accounts]));
  for (const { VouID, AccountID, amount } of postings as Iterable<Data>) {
    const own = moved.get(VouID) ?? new Map<number, number>();
    moved.set(VouID, own.set(AccountID, (own.get(AccountID) ?? 0) + amount));
  }
  return moved;
}

/**
 * What bills have settled of other papers of their parties, for those whose bills are followed. Without the sign all bills of
 * each party would be read.
 */
function settledBy(database: DatabaseSync, ids: string): Map<number, { advance: number; exchanged: number }> {
  const rows = database
    .prepare(
      `SELECT bills.VouID, round(sum(iif(RefVouID <> bills.VouID AND NOT isBack, Debit - Credit, 0)), 2) AS advance,
         round(sum(iif(isBack, Debit - Credit, 0)), 2) AS exchanged
       FROM (
         SELECT bills.*, RefVouID <> bills.VouID AND (
           SELECT VoucherType FROM vouchers AS other WHERE other.VouID = RefVouID) IN ${exchanges} AS isBack
         FROM vouchers CROSS JOIN bills ON bills.VouID = vouchers.VouID AND +bills.AccountID = vouchers.AccountID
         WHERE vouchers.VouID IN (SELECT value FROM json_each(?))
       ) AS bills GROUP BY bills.VouID`,
    )
    .all(ids) as Data[];
  return new Map(rows.map(({ VouID, advance, exchanged }) => [VouID, { advance, exchanged }]));
}

/** The accounts that hold money, and the modes by which bills bring it there. */
function modesOf(database: DatabaseSync) {
  const store = new Store(database);
  const accounts = new Map(store.accountsIn(moneyGroups).map(({ AccountID, AccountName }) => [AccountID, AccountName]));
  const modes = store.list('ModeOfPayment');
  const names = new Map(modes.map(({ ModeOfPaymentID, ModeOfPaymentName }) => [ModeOfPaymentID, ModeOfPaymentName]));

  /** Nobody chose a mode for a plain cash bill: it is the one that leads to the till, if only one does. */
  function usual(AccountID: number): Omit<PaidBy, 'amount'> {
    const leading = modes.filter((mode) => mode.AccountID === AccountID);
    const cash = leading.filter(({ ModeOfPaymentType }) => ModeOfPaymentType === PaymentTypes.CASH);
    const [mode, ...others] = cash.length ? cash : leading;
    return mode && !others.length
      ? { ModeOfPaymentID: mode.ModeOfPaymentID, name: mode.ModeOfPaymentName, AccountID }
      : { ModeOfPaymentID: 0, name: accounts.get(AccountID) ?? '', AccountID };
  }

  /** What a bill moved on an account, shared by the modes that were chosen. The last of them has the rest. */
  function of({ VoucherType, payments }: Data, AccountID: number, amount: number): PaidBy[] {
    const chosen = (payments as Data[]).filter((row) => row.AccountID === AccountID);
    if (!chosen.length) return amount ? [{ ...usual(AccountID), amount }] : [];
    const direction = voucherKinds[VoucherType as KindName].behaviour;
    let left = amount;
    return chosen.flatMap((row, index) => {
      const { ModeOfPaymentID, ModeOfPaymentName = '', Amount, SCAmount } = row;
      const isLast = index === chosen.length - 1;
      const part = isLast ? left : roundTo((number(Amount) + number(SCAmount)) * direction, 2);
      left = roundTo(left - part, 2);
      const name = names.get(ModeOfPaymentID) ?? ModeOfPaymentName;
      return part ? [{ ModeOfPaymentID, name, AccountID, amount: part }] : [];
    });
  }
  return { money: new Set<number>(accounts.keys()), of };
}
