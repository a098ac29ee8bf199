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
import { isMoney, isSameParty } from '../../masters/business/program-ledgers.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { type Currency, currencyOf, readTyped } from '../record/currency.ts';
import { typedRowIn } from '../record/stored-rows.ts';
import { sum } from '../record/sums-of-rows.ts';
import type { Voucher, VoucherBefore } from '../record/voucher.ts';
import { allBehind, cameBack, exchangedFor, isEmptied, piecesOfBill, worthOfBill } from './returns-and-exchanges.ts';
import { howPaid } from './how-paid.ts';
import { letOffOf } from './let-off.ts';
import { isNote, paidByFreeNotes } from './notes.ts';
import { balanceOfBill, openOf, openSums } from './open-bills.ts';
import { isWantedInCash } from './payments.ts';
import { openOfUnfollowed } from './unfollowed-bills.ts';

/*
 * Who brings goods back gets what he has paid for them. What he still owes of their bill is lowered first, and what he was let off
 * when he paid it leaves the account for discounts again.
 */

/** A bill, as far as it decides which money in advance pays it. */
export interface Payable extends Currency {
  kind: VoucherKind;
  AccountID: number;
  /** The voucher in hand, if it is saved already. */
  except?: number;
}

/**
 * What is still owed of the bills whose goods come back in some rows, and what was let off of them. Where nobody follows the bills
 * of a party, it may have paid them since the goods came back; the money of that day stays as it was.
 */
export function owedOfGoodsBack(context: Context, voucher: Payable, items: readonly Data[]): DebtOfGoodsBack[] {
  const { database, store } = context;
  const { ForexRate, except } = voucher;
  // Who buys without a name stands for the till, which owes nothing.
  const party = store.get('Account', voucher.AccountID || defaultLedgers(store).Cash);
  const bills = party && ForexRate > 0 ? soldIn(context, party.AccountID, items) : [];
  if (!party || !bills.length) return [];
  const owes = !isMoney(party);
  const inCurrency = (rupees: number) => roundTo(rupees / ForexRate, 2);
  const inAll = owes && isOn(party.IsBillwiseOn) && { inAll: inCurrency(owedInAll(context, voucher)) };
  const stored = storedReturn(context, voucher);
  // Rows are rounded to the paisa, or a whole bill to rupees.
  const isWhole = ForexRate === 1 && store.list('VoucherSettings').some((own) => isOn(own.RoundedTaxableAmountAndTax));
  return bills.map(({ bill, rows, worth, round }) => {
    const { open, byNotes } = owes ? debtBehind(context, voucher, bill) : nothing;
    const earlier = cameBack(database, bill, except);
    const roundedEach = worth && round / worth;
    return {
      rows,
      open: inCurrency(open),
      owed: {
        bill,
        worth: inCurrency(worth - sum(earlier, 'worth')),
        pieces: piecesOfBill(database, bill) - sum(earlier, 'pieces', 4),
        mayDiffer: (isWhole ? 1 : 0.05) * (rows.length + earlier.length),
        byNotes: inCurrency(byNotes),
        letOff: owes ? letOffBehind(database, voucher, bill, stored) : [],
        rounded: inCurrency(sum(earlier, 'rounded') - sum(earlier, 'worth') * roundedEach),
        roundedEach,
        ...inAll,
      },
    };
  });
}

/** A bill with its rows of which goods come back. */
interface Sold {
  bill: number;
  rows: number[];
  /** What all its goods came to. */
  worth: number;
  /** What it was rounded by. */
  round: number;
}

function soldIn({ database, store }: Context, party: number, items: readonly Data[]): Sold[] {
  const rows = items.flatMap((row) => number(row.RefBillingID) || []);
  if (!rows.length) return [];
  const sold = prepared(
    database,
    `SELECT BillingID, VouID, AccountID, bill.data ->> '$.BMDTO.Round' AS round FROM items JOIN vouchers AS bill USING (VouID)
     WHERE BillingID IN (SELECT value FROM json_each(?)) AND bill.VoucherType IN ('Sale', 'Purchase')`,
  ).all(JSON.stringify(rows)) as Data[];
  const theirs = sold.filter(({ AccountID }) => isSameParty(store, AccountID, party));
  return [...Map.groupBy(theirs, ({ VouID }): number => VouID)].map(([bill, own]) => ({
    bill,
    rows: own.map(({ BillingID }) => BillingID),
    worth: worthOfBill(database, bill),
    round: number(own[0].round),
  }));
}

/** What is owed of a bill in money. What notes have paid of it is so still, as nobody gets money for them. */
interface Debt {
  open: number;
  byNotes: number;
}

const nothing: Debt = { open: 0, byNotes: 0 };

/**
 * What is owed of a bill, and of goods that were exchanged for its own: nobody has ever paid that part of these. `behind` are the bills
 * from which the question came, as two can have goods of each other.
 */
function debtBehind(context: Context, voucher: Payable, bill: number, behind: readonly number[] = []): Debt {
  if (behind.includes(bill)) return nothing;
  const others = exchangedFor(context.database, bill).map((own) => {
    const { open, byNotes } = debtBehind(context, voucher, own.bill, [...behind, bill]);
    return { open: Math.min(own.exchanged, open), byNotes: Math.min(own.exchanged, byNotes) };
  });
  const debts = [debtOf(context, voucher, bill), ...others];
  return { open: sum(debts, 'open'), byNotes: sum(debts, 'byNotes') };
}

function debtOf({ database, store }: Context, { kind, AccountID, except }: Payable, bill: number): Debt {
  const owed = (open: ReadonlyMap<number, number>) => Math.max(0, (open.get(bill) ?? 0) * sideOf(kind));
  if (isOn(store.get('Account', AccountID)!.IsBillwiseOn)) {
    const byNotes = paidByFreeNotes(database, bill, AccountID);
    return { open: owed(openOf(database, [bill], except)) + byNotes, byNotes };
  }
  const before = except || undefined;
  const open = owed(openOfUnfollowed(database, [bill], { before, isInMoney: true }));
  return { open, byNotes: Math.max(0, open - owed(openOfUnfollowed(database, [bill], { before }))) };
}

/** A supplier is owed what a customer owes. */
const sideOf = ({ trade }: VoucherKind): number => (trade === 'buys' ? -1 : 1);

/**
 * What a party owes of all its bills, less money on its account. What was paid with an order waits for the goods of that, and notes are
 * no money.
 */
const owedInAll = ({ database, place }: Context, { kind, AccountID, except = 0 }: Payable): number =>
  Number(
    prepared(
      database,
      // Whatever is open of one party is little beside all vouchers, so it comes first.
      `SELECT max(0, total(iif(isBill, max(0, open), open))) AS owed FROM (
         SELECT RefVouID, open * ?2 AS open, type NOT IN ('OA', 'AD') AS isBill FROM (${openSums('AccountID = ?1 AND VouID <> ?3')})
       ) CROSS JOIN vouchers ON VouID = RefVouID
       WHERE open <> 0 AND CompanyID = ?4 AND (isBill OR SourceVouID IS NULL AND NOT ${isNote('vouchers')})`,
    ).get(AccountID, sideOf(kind), except, place.CompanyID)!.owed,
  );

/**
 * What the party of a bill was let off when it paid that, by the account where it stands, and the same of goods that were exchanged for
 * those of the bill. It stays with the rest of their own bill as long as there is any, and goes with what was exchanged last. What the
 * stored return in hand has taken along already is told apart.
 */
function letOffBehind(
  database: DatabaseSync,
  { AccountID, ForexRate, except }: Payable,
  bill: number,
  stored: StoredReturn | undefined,
): LetOff[] {
  const emptied = allBehind(database, bill).filter((own) => own.bill !== bill && isEmptied(database, own.bill, except));
  const worth = stored ? worthBack(database, bill, stored.back) * creditedPart(stored.items) : 0;
  return [bill, ...emptied.map((own) => own.bill)].flatMap((RefVouID) => {
    const known = letOffOf(database, RefVouID, AccountID, except);
    const told: Data[] = (stored?.records.LetOffList ?? []).filter((row: Data) => row.RefVouID === RefVouID);
    return [...new Set([...known, ...told].map((row): number => row.AccountID))].map((account) => {
      const isOwn = (row: Data) => row.AccountID === account;
      // Older returns did not write down for which goods they have taken a discount along.
      const taken = told.filter(isOwn).map((row) => ({ worth: row.Worth ?? worth, letOff: row.Amount / ForexRate }));
      // Goods that took none along keep their price, too: the discount came after them.
      if (!taken.length) taken.push({ worth, letOff: 0 });
      return {
        RefVouID,
        AccountID: account,
        amount: sum(known.filter(isOwn), 'Amount') / ForexRate,
        taken: worth ? taken : [],
      };
    });
  });
}

/** What the goods of a bill come to that come back in some rows. */
function worthBack(database: DatabaseSync, bill: number, back: readonly Data[]): number {
  const lines = prepared(database, 'SELECT BillingID FROM items WHERE VouID = ?').all(bill);
  const isOfBill = (row: Data) => lines.some(({ BillingID }) => BillingID === number(row.RefBillingID));
  return Math.abs(sum(back.filter(isOfBill), 'NetAmount'));
}

/** What leaves the accounts for discounts again with the goods that come back in some rows, in the money of the books. */
export function letOffTakenBack(context: Context, voucher: Payable, items: readonly Data[]): Data[] {
  if (!voucher.kind.ledger) return [];
  return owedOfGoodsBack(context, voucher, rowsBack(voucher.kind, items)).flatMap((own) =>
    own.owed.letOff.flatMap((letOff) => {
      const { RefVouID, AccountID } = letOff;
      const parts = letOffWith(own, letOff, items, voucher.ForexRate);
      return parts.some((part) => part.letOff)
        ? parts.map((part) => ({ RefVouID, AccountID, Amount: part.letOff, Worth: part.worth }))
        : [];
    }),
  );
}

/** The rows of a voucher by which goods come back. */
export const rowsBack = (kind: VoucherKind, items: readonly Data[]): readonly Data[] =>
  isReturn(kind) ? items : items.filter((row) => isOn(row.IsReturn));

/** The stored voucher in hand, if it took goods back of the same party: all its rows, and those of these goods. */
interface StoredReturn {
  items: Data[];
  back: readonly Data[];
  records: Data;
}

function storedReturn({ database }: Context, { kind, AccountID, except }: Payable): StoredReturn | undefined {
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
  const rows = items.map((row: Data) => only('RefBillingID NetAmount IsReturn Qty Conversion', row));
  return [{ saved: { amount: records.TDTO.Amount, items: rows, left } }];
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
    ? balanceOfBill(database, AccountID, except)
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
