import { isReturn, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { expenseOf, isReverseCharge } from '../../../src/app/core/gst-journals.ts';
import { signedCharge } from '../../../src/app/core/session/values.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { number } from '../../basics/values.ts';
import { ledgers } from '../../masters/business/program-ledgers.ts';
import { sum } from '../record/sums-of-rows.ts';
import type { Voucher } from '../record/voucher.ts';
import { paidFor } from '../stock/movements.ts';

/** One side of a voucher in the ledger; a positive amount is a debit. */
interface Posting {
  AccountID: number;
  amount: number;
  /** The account on its other side, where that is known. */
  ContraID?: number;
}

const against = ({ AccountID, amount }: Posting): Posting => ({ AccountID, amount: -amount });

/** What each tax comes to over some rows, on the ledgers that the business has for them. */
const taxesOn = ({ items, defaults }: Voucher): Posting[] => [
  { AccountID: defaults.CGST, amount: sum(items, 'Tax1Amount') },
  { AccountID: defaults.SGST, amount: sum(items, 'Tax2Amount') },
  { AccountID: defaults.IGST, amount: sum(items, 'IGSTAmount') },
  { AccountID: defaults.Cess, amount: sum(items, 'Tax3Amount') },
];

/** Goods and services: the party owes what they come to, and whatever it has paid at once. */
function ofItems(voucher: Voucher): Posting[] {
  const { kind, defaults, AccountID, Amount, items, payments, chargesToGoods } = voucher;
  const goods = kind.trade === 'sells' ? ledgers.sales : ledgers.purchase;
  const expenses = chargesToGoods ? [] : voucher.expenses;
  const worth = chargesToGoods ? paidFor(voucher) : items.map((row) => number(row.TaxableAmount));
  const lines = items.map((row, index) => ({ account: row.TradingAccountID || goods, worth: worth[index] }));
  const given: Posting[] = [
    ...[...Map.groupBy(lines, ({ account }) => account)].map(([account, own]) => ({
      AccountID: account,
      amount: sum(own, 'worth'),
    })),
    ...taxesOn(voucher),
    ...expenses.map((expense) => ({
      AccountID: expense.AccountID ?? ledgers.expenses,
      amount: signedCharge(expense),
    })),
  ];
  const rounded = roundTo(Amount - given.reduce((total, { amount }) => total + amount, 0), 2);
  const sides = [
    { AccountID, amount: Amount },
    ...[...given, { AccountID: defaults.RoundOff, amount: rounded }].map(against),
  ];
  // Where no account takes the money, none has moved: the party owes it still, or its credit notes pay.
  const money = payments.filter((payment) => payment.AccountID && payment.AccountID !== AccountID);
  const paid = money.flatMap((payment) => [
    { AccountID: payment.AccountID, amount: number(payment.Amount), ContraID: AccountID },
    { AccountID, amount: -payment.Amount, ContraID: payment.AccountID },
  ]);
  // Who pays by a card may pay for that too.
  const charged = payments.flatMap((payment) => [
    { AccountID: payment.AccountID, amount: number(payment.SCAmount) },
    { AccountID: defaults.ServiceCharges, amount: -number(payment.SCAmount) },
  ]);
  // Of goods that come back over the counter the amount is below zero.
  const back = isReturn(kind) ? 1 : -1;
  const letOff = (voucher.letOff ?? []).flatMap((row) => [
    { AccountID: row.AccountID, amount: row.Amount * back, ContraID: AccountID },
    { AccountID, amount: -row.Amount * back, ContraID: row.AccountID },
  ]);
  return [...sides, ...paid, ...charged, ...letOff].map((side) => ({ ...side, amount: side.amount * kind.behaviour }));
}

/** One amount between the party and another account. A party that is let off something owes that less too. */
function ofAmount({ kind, defaults, AccountID, ContraID, Amount, records }: Voucher): Posting[] {
  const letOff = number(records.TDTO?.Discount);
  const isRounded = isOn(records.TDTO?.IsRounded);
  return [
    { AccountID, amount: (Amount + letOff) * kind.behaviour },
    { AccountID: ContraID, amount: -Amount * kind.behaviour },
    { AccountID: isRounded ? defaults.RoundOff : defaults.Discount, amount: -letOff * kind.behaviour },
  ];
}

/** An expense or income under tax, without goods. Under reverse charge the tax is owed and claimed back at once. */
function ofTaxes(voucher: Voucher): Posting[] {
  const { kind, defaults, AccountID, ContraID, Amount, items, records } = voucher;
  const { Round } = records.BMDTO ?? {};
  const header = records.TDTO ?? {};
  const taxes = taxesOn(voucher);
  return [
    { AccountID, amount: Amount },
    { AccountID: ContraID, amount: -expenseOf(header, items, records.BMDTO ?? {}) },
    { AccountID: defaults.RoundOff, amount: -number(Round) },
    ...taxes.map(against),
    ...(isReverseCharge(header) ? taxes : []),
  ].map((side) => ({ ...side, amount: side.amount * kind.behaviour }));
}

const ofEntries = ({ entries }: Voucher): Posting[] =>
  entries.map(({ AccountID, Debit, Credit }) => ({ AccountID, amount: number(Debit) - number(Credit) }));

/** What an account begins with. What the books begin with altogether is told by the account for the difference. */
const ofBalance = ({ entries }: Voucher): Posting[] =>
  entries
    .map(({ AccountID, Amount }) => ({ AccountID, amount: number(Amount) }))
    .flatMap((side) => [side, { AccountID: ledgers.openingDifference, amount: -side.amount }]);

const sides: Record<VoucherKind['rows'], (voucher: Voucher) => Posting[]> = {
  items: ofItems,
  ledger: ofEntries,
  amount: ofAmount,
  taxes: ofTaxes,
  balances: ofBalance,
  none: () => [],
};

/** Both sides of a voucher in the ledger, which come to nothing together. */
export const postingsOf = (voucher: Voucher): Posting[] =>
  sides[voucher.kind.rows](voucher).map((side) => ({ ...side, amount: roundTo(side.amount, 2) }));

/** A party whose bills are followed: what it owes by a voucher, and which bills that settles. */
interface Debt {
  AccountID: number;
  owed: number;
  references: Data[];
}

export function debtsOf(voucher: Voucher): Debt[] {
  const { kind, AccountID, billwise, entries, references } = voucher;
  if (kind.rows === 'ledger')
    return entries
      .filter((entry) => entry.IsBillwiseOn)
      .map((entry) => ({
        AccountID: entry.AccountID,
        owed: roundTo(number(entry.Debit) - number(entry.Credit), 2),
        references: references.filter((reference) => String(reference.LedgerSNo) === String(entry.SNo)),
      }));
  const own = postingsOf(voucher).filter((posting) => posting.AccountID === AccountID);
  const owed = own.reduce((total, { amount }) => total + amount, 0);
  return billwise ? [{ AccountID, owed: roundTo(owed, 2), references }] : [];
}

/** How much of a bill a reference settles: the money, what the party is let off, and not what it paid too much. */
export const settledBy = ({ Amount, Discount, Excess }: Data): number =>
  roundTo(Math.abs(number(Amount)) + number(Discount) - number(Excess), 2);
