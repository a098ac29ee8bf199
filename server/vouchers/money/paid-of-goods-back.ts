import type { DatabaseSync } from 'node:sqlite';
import {
  creditedPart,
  type DebtOfGoodsBack,
  type LetOff,
  letOffWith,
  type MovedBefore,
  type PaidSince,
} from '../../../src/app/core/left-to-pay.ts';
import { PaymentTypes } from '../../../src/app/core/constants/vocabulary.ts';
import { isReturn, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { amountText, roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { prepared } from '../../basics/database.ts';
import { number, only } from '../../basics/values.ts';
import { isMoney } from '../../masters/business/program-ledgers.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { currencyOf, readTyped } from '../record/currency.ts';
import { typedRowIn } from '../record/stored-rows.ts';
import { sum } from '../record/sums-of-rows.ts';
import type { Voucher, VoucherBefore } from '../record/voucher.ts';
import { moneyOnAccount } from './credit-of-returns.ts';
import { allBehind, cameBack, isEmptied, owedInExchange } from './returns-and-exchanges.ts';
import { howPaid } from './how-paid.ts';
import { letOffOf } from './let-off.ts';
import { paidByFreeNotes } from './notes.ts';
import { billOf, openOf, openSums } from './open-bills.ts';
import { isWantedInCash } from './payments.ts';
import { openOfUnfollowed } from './unfollowed-bills.ts';

/*
 * Who brings goods back gets what he has paid for them. What he still owes of their bill is lowered first, and what he was let off
 * when he paid it leaves the account for discounts again.
 */

/** A bill, as far as it decides which money in advance pays it. */
export interface Payable {
  kind: VoucherKind;
  AccountID: number;
  /** What one of its currency is worth. */
  ForexRate: number;
  /** The voucher in hand, if it is saved already. */
  except?: number;
}

/**
 * What is still owed of the bills whose goods come back in some rows, and what was let off of them. Where nobody follows the bills
 * of a party, it may have paid them since the goods came back; the money of that day stays as it was.
 */
export function owedOfGoodsBack(context: Context, bill: Payable, items: readonly Data[]): DebtOfGoodsBack[] {
  const { database, store, place } = context;
  const { kind, ForexRate, except = 0 } = bill;
  const rows = items.flatMap((row) => number(row.RefBillingID) || []);
  // Who buys without a name stands for the till.
  const AccountID = bill.AccountID || defaultLedgers(store).Cash;
  const party = store.get('Account', AccountID);
  if (!rows.length || !party || !(ForexRate > 0)) return [];
  const sources = prepared(
    database,
    `SELECT BillingID, VouID, bill.data ->> '$.BMDTO.Round' AS round,
       (SELECT sum(max(0, TaxableAmount + TaxAmount)) FROM items WHERE items.VouID = bill.VouID) AS worth
     FROM items JOIN vouchers AS bill USING (VouID)
     WHERE BillingID IN (SELECT value FROM json_each(?)) AND bill.AccountID = ? AND bill.VoucherType IN ('Sale', 'Purchase')`,
  ).all(JSON.stringify(rows), AccountID) as Data[];
  const bills = Map.groupBy(sources, ({ VouID }): number => VouID);
  const owes = !isMoney(party);
  const isFollowed = owes && isOn(party.IsBillwiseOn);
  // A supplier is owed what a customer owes.
  const side = kind.trade === 'buys' ? -1 : 1;
  // What notes have paid is owed in money still.
  const unfollowed = (id: number, isInMoney: boolean) =>
    Math.max(0, (openOfUnfollowed(database, [id], { before: except || undefined, isInMoney }).get(id) ?? 0) * side);
  const byNotes = (id: number) =>
    isFollowed ? paidByFreeNotes(database, id, AccountID) : Math.max(0, unfollowed(id, true) - unfollowed(id, false));
  const openIn = (id: number) =>
    isFollowed ? Math.max(0, (openOf(database, [id], except).get(id) ?? 0) * side) + byNotes(id) : unfollowed(id, true);
  const told = (amount: number) => roundTo(amount / ForexRate, 2);
  const stored = storedReturn(context, bill);
  const onAccount = () => sum(moneyOnAccount(database, AccountID, place.CompanyID, except), 'open') * side;
  const inAll = isFollowed ? Math.max(0, debtOf(database, AccountID, side, except) + onAccount()) : undefined;
  return [...bills].flatMap(([id, own]) => {
    const left = owes ? openIn(id) + owedInExchange(database, id, openIn) : 0;
    // A part of that may have been paid by notes, also where these goods stand in the place of others.
    const noted = owes ? byNotes(id) + owedInExchange(database, id, byNotes) : 0;
    const letOff = owes ? letOffBehind(database, id, bill, stored) : [];
    const earlier = cameBack(database, id, except);
    const { worth, round } = own[0];
    const roundedEach = worth ? number(round) / worth : 0;
    const rounded = roundTo(sum(earlier, 'rounded') - sum(earlier, 'worth') * roundedEach, 4);
    if (!left && !letOff.length && !rounded && !roundedEach) return [];
    return {
      rows: own.map(({ BillingID }) => BillingID),
      open: told(left),
      owed: {
        bill: id,
        worth: told(worth - sum(earlier, 'worth')),
        byNotes: told(noted),
        letOff: letOff.map(({ AccountID: account, amount, taken }) => ({
          AccountID: account,
          amount: told(amount),
          taken: taken.map((part) => ({ ...part, letOff: told(part.letOff) })),
        })),
        rounded: told(rounded),
        roundedEach,
        ...(inAll !== undefined && { inAll: told(inAll) }),
      },
    };
  });
}

/** What a party owes of all its bills, or is owed of them, whatever stands on account. */
const debtOf = (database: DatabaseSync, party: number, side: number, except: number): number =>
  Number(
    prepared(
      database,
      `SELECT total(max(0, open * ?3)) AS owed FROM (${openSums('AccountID = ?1 AND VouID <> ?2')}) WHERE type <> 'OA'`,
    ).get(party, except, side)!.owed,
  );

/** The rows of a voucher by which goods come back. */
export const rowsBack = (kind: VoucherKind, items: readonly Data[]): readonly Data[] =>
  isReturn(kind) ? items : items.filter((row) => isOn(row.IsReturn));

/** The stored voucher in hand, if it took goods back of the same party. */
function storedReturn({ database }: Context, { kind, AccountID, except }: Payable): Data | undefined {
  const stored = except && prepared(database, 'SELECT AccountID, data FROM vouchers WHERE VouID = ?').get(except);
  if (!stored || stored.AccountID !== AccountID) return undefined;
  const items = prepared(database, 'SELECT data FROM items WHERE VouID = ? ORDER BY SNo')
    .all(except)
    .map(({ data }) => typedRowIn(data));
  const back = rowsBack(kind, items);
  return back.length ? { items, back, records: readTyped(stored.data) } : undefined;
}

/**
 * What has moved by the stored voucher in hand when it took goods back. Who gave nothing then is not asked here: if he takes money now,
 * it is reckoned as of today.
 */
export function movedByReturn(context: Context, bill: Payable): MovedBefore[] {
  const stored = storedReturn(context, bill);
  if (!stored) return [];
  const { items, records } = stored;
  const payments: Data[] = records.BMPList ?? [];
  if (!payments.length && !isWantedInCash(records)) return [];
  const { modes } = howPaid(context.database, [bill.except!]).get(bill.except!)!;
  const left = payments.length
    ? sum(payments, 'Amount')
    : roundTo((sum(modes, 'amount') * bill.kind.behaviour) / bill.ForexRate, 2);
  const rows = items.map((row: Data) => only('RefBillingID NetAmount IsReturn', row));
  return [{ saved: { amount: records.TDTO.Amount, items: rows, left } }];
}

/**
 * What the party of a bill was let off when it paid that, by the account where it stands, in the money of the books. It tells apart what
 * the stored return in hand has taken along: older ones did not write down for which goods.
 */
function letOffBefore(
  database: DatabaseSync,
  id: number,
  { AccountID, except }: Payable,
  stored: Data | undefined,
  RefVouID: number,
): LetOffOf[] {
  const known = letOffOf(database, RefVouID, AccountID, except);
  const told: Data[] = (stored?.records.LetOffList ?? []).filter((row: Data) => row.RefVouID === RefVouID);
  const worth = stored ? worthOfBill(database, id, stored.back) * creditedPart(stored.items) : 0;
  return [...new Set([...known, ...told].map((row): number => row.AccountID))].map((account) => {
    const isOwn = (row: Data) => row.AccountID === account;
    const own = told.filter(isOwn);
    const taken = own.length
      ? own.map(({ Amount, Worth = worth }) => ({ worth: Worth, letOff: Amount }))
      : [{ worth, letOff: 0 }];
    return { RefVouID, AccountID: account, amount: sum(known.filter(isOwn), 'Amount'), taken: worth ? taken : [] };
  });
}

/** What was let off of the bill `RefVouID`. */
interface LetOffOf extends LetOff {
  RefVouID: number;
}

/**
 * The same with what was let off of goods that these were exchanged for. It stays with the rest of their own bill as long as there is
 * any, and goes with what was exchanged last.
 */
const letOffBehind = (database: DatabaseSync, id: number, bill: Payable, stored?: Data): LetOffOf[] => {
  const emptied = allBehind(database, id).filter(
    (own) => own.bill !== id && isEmptied(database, own.bill, bill.except),
  );
  return [id, ...emptied.map((own) => own.bill)].flatMap((own) => letOffBefore(database, id, bill, stored, own));
};

/** What the goods come to that come back in some rows, as far as they are from a bill. */
function worthOfBill(database: DatabaseSync, id: number, back: readonly Data[]): number {
  const lines = prepared(database, 'SELECT BillingID FROM items WHERE VouID = ?').all(id);
  const isOfBill = (row: Data) => lines.some(({ BillingID }) => BillingID === number(row.RefBillingID));
  return Math.abs(sum(back.filter(isOfBill), 'NetAmount'));
}

/** What leaves the accounts for discounts again with the goods that come back in some rows, in the money of the books. */
export function letOffTakenBack(context: Context, bill: Payable, items: readonly Data[]): Data[] {
  if (!bill.kind.ledger) return [];
  const back = rowsBack(bill.kind, items);
  const stored = storedReturn(context, bill);
  return owedOfGoodsBack(context, bill, back).flatMap((deposit) => {
    return letOffBehind(context.database, deposit.owed.bill, bill, stored).flatMap((letOff) => {
      const parts = letOffWith(deposit, letOff, items);
      const { RefVouID, AccountID } = letOff;
      return parts.some((part) => part.letOff)
        ? parts.map((part) => ({ RefVouID, AccountID, Amount: part.letOff, Worth: part.worth }))
        : [];
    });
  });
}

/**
 * What was paid of the stored bill in hand since it was written, or came back of it. As far as its payments say that this stays owed,
 * they tell it already.
 */
export function settledSince({ database, store }: Context, { AccountID, ForexRate, except }: Payable): PaidSince[] {
  const stored = except && prepared(database, 'SELECT AccountID, data FROM vouchers WHERE VouID = ?').get(except);
  const party = store.get('Account', AccountID);
  if (!stored || stored.AccountID !== AccountID || !party || isMoney(party)) return [];
  const payments: Data[] = JSON.parse(String(stored.data)).BMPList ?? [];
  const isCredit = ({ ModeOfPaymentID }: Data) =>
    store.get('ModeOfPayment', ModeOfPaymentID)?.ModeOfPaymentType === PaymentTypes.CREDIT;
  const { opened, open } = isOn(party.IsBillwiseOn)
    ? billOf(database, AccountID, except)
    : unfollowed(database, except);
  const settled = roundTo(Math.abs(opened) - Math.abs(open) - sum(payments.filter(isCredit), 'Amount'), 2);
  return settled > 0 ? [{ paidSince: roundTo(settled / ForexRate, 2) }] : [];
}

const unfollowed = (database: DatabaseSync, bill: number): Data => {
  const { credit: opened, open } = howPaid(database, [bill]).get(bill)!;
  // What a return has credited went to earlier bills, which tell it themselves.
  return opened > 0 ? { opened, open } : { opened: 0, open: 0 };
};

/**
 * Refuses to take more money for a stored bill than is still owed of it. Its payments may say that a part stays owed which came back
 * since, or was paid: the till would get that a second time.
 */
export function refusePaidTwice(context: Context, voucher: Voucher, before?: VoucherBefore): void {
  const { kind, AccountID, payments, Amount } = voucher;
  if (!before?.records.BMPList?.length || before.AccountID !== AccountID || isReturn(kind)) return;
  const { modes, open } = howPaid(context.database, [before.VouID]).get(before.VouID)!;
  const { ForexRate } = currencyOf(context.store, voucher.records.TDTO);
  const money = sum(
    payments.filter((payment) => payment.AccountID),
    'Amount',
  );
  const more = roundTo(money - Math.abs(sum(modes, 'amount')) / ForexRate, 2);
  const left = roundTo(Math.abs(open) / ForexRate + Math.max(0, Amount - before.Amount), 2);
  if (more > 0 && more > left)
    throw new Refusal(
      `Only ${amountText(left)} of this bill is still owed. What came back or was paid since stays where it stands among the payments.`,
    );
}
