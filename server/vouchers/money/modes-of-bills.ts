import type { DatabaseSync } from 'node:sqlite';
import { accountGroups } from '../../../src/app/core/constants/account-groups.ts';
import { PaymentTypes } from '../../../src/app/core/constants/vocabulary.ts';
import { type KindName, voucherKinds } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { moneyGroups } from '../../masters/business/program-ledgers.ts';

/** A part of a bill, by the mode that was chosen for it. */
export interface PaidBy {
  /** 0 where no mode stands for it. */
  ModeOfPaymentID: number;
  name: string;
  /** In what way the mode pays: one of `PaymentTypes`. */
  type: string;
  /** Where the money went; 0 for what stays owed, and for goods in exchange. */
  AccountID: number;
  amount: number;
}

/** A bill, as far as it tells how it was meant to be paid. */
export interface Told {
  VoucherType: string;
  /** The rows of its payment details, in the money of the books. */
  payments: readonly Data[];
}

/** The accounts that hold money, and the modes by which bills bring it there. */
export function modesOf(database: DatabaseSync) {
  const store = new Store(database);
  const accounts = new Map(store.accountsIn(moneyGroups).map((account) => [account.AccountID as number, account]));
  // The oldest come first, so that a mode that is added later changes nothing of what was told before.
  const modes = store.list('ModeOfPayment').sort((one, other) => one.ModeOfPaymentID - other.ModeOfPaymentID);
  const known = new Map(modes.map((mode) => [mode.ModeOfPaymentID, mode]));

  const asMode = ({ ModeOfPaymentID, ModeOfPaymentName, ModeOfPaymentType }: Data) => ({
    ModeOfPaymentID: number(ModeOfPaymentID),
    name: String(ModeOfPaymentName ?? ''),
    type: String(ModeOfPaymentType ?? ''),
  });

  /**
   * Nobody chose a mode for a plain cash bill: it is the first one that brings cash to the till. A till to which none leads, or none
   * any more, keeps its own name, and is found under the first mode for cash. Of several that lead to a bank nobody knows which it was.
   */
  function usual(AccountID: number): Data {
    const isCash = ({ ModeOfPaymentType }: Data) => ModeOfPaymentType === PaymentTypes.CASH;
    const leading = modes.filter((mode) => mode.AccountID === AccountID);
    const mode = leading.find(isCash) ?? leading[0];
    if (mode && (isCash(mode) || leading.length === 1)) return mode;
    const { AccountName: ModeOfPaymentName, GroupID } = accounts.get(AccountID) ?? {};
    return GroupID === accountGroups.cash
      ? { ...modes.find(isCash), ModeOfPaymentName, ModeOfPaymentType: PaymentTypes.CASH }
      : { ModeOfPaymentName };
  }

  /** An amount shared by the modes that were chosen for it. The last of them has the rest. */
  function share({ VoucherType }: Told, chosen: readonly Data[], amount: number, AccountID = 0): PaidBy[] {
    const direction = voucherKinds[VoucherType as KindName]?.behaviour ?? 1;
    let left = amount;
    return chosen.flatMap((row, index) => {
      const isLast = index === chosen.length - 1;
      const part = isLast ? left : roundTo((number(row.Amount) + number(row.SCAmount)) * direction, 2);
      left = roundTo(left - part, 2);
      return part ? [{ ...asMode(known.get(row.ModeOfPaymentID) ?? row), AccountID, amount: part }] : [];
    });
  }

  return {
    isMoney: (AccountID: number): boolean => accounts.has(AccountID),
    /** What a bill moved on an account, by mode. */
    of(bill: Told, AccountID: number, amount: number): PaidBy[] {
      const chosen = bill.payments.filter((row) => row.AccountID === AccountID);
      return share(bill, chosen.length ? chosen : [usual(AccountID)], amount, AccountID);
    },
    /** What is owed, or paid by goods in exchange: a business may call these modes as it likes. */
    without(bill: Told, type: string, amount: number): PaidBy[] {
      const isSuch = ({ ModeOfPaymentType }: Data = {}) => ModeOfPaymentType === type;
      const chosen = bill.payments.filter((row) => isSuch(known.get(row.ModeOfPaymentID)));
      const first = modes.find(isSuch) ?? { ModeOfPaymentName: type, ModeOfPaymentType: type };
      return share(bill, chosen.length ? chosen : [first], amount);
    },
    /** The accounts to which money can have gone by these payments. */
    accountsOf: (payments: readonly Data[]): Set<number> =>
      new Set([...accounts.keys(), ...payments.map(({ AccountID }) => number(AccountID))]),
  };
}
