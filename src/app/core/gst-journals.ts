import { GSTStatTypes } from './constants/vocabulary.ts';
import type { BDDTO, BMDTO, TDTO } from './records/voucher.ts';
import { sum, ZeroIfNull } from './session/values.ts';
import { roundTo } from '../kit/numbers.ts';

/*
 * What a journal of GST comes to, by what it is about. The screen adds it up while somebody types, the server books it.
 */

type Taxes = Pick<BDDTO, 'Tax1Amount' | 'Tax2Amount' | 'IGSTAmount'>;
type Row = Taxes & Pick<BDDTO, 'TaxableAmount'>;
type Head = Pick<TDTO, 'GSTStatType' | 'PaysGoods'>;
type Foot = Pick<BMDTO, 'Expenses' | 'Round'>;

/** Customs take the tax alone, and IGST alone: the goods stand in the bill of their supplier. Older journals may have paid both. */
export const paysCustoms = ({ GSTStatType, PaysGoods }: Head): boolean =>
  GSTStatType === GSTStatTypes.IGSTPaymentForImport && !PaysGoods;
/** What is paid to the tax office, or put right with it, is of no sale and knows no border: each tax may stand in it. */
export const hasEachTax = ({ GSTStatType }: Head): boolean =>
  GSTStatType === GSTStatTypes.MonthlyGSTPayment ||
  GSTStatType === GSTStatTypes.IncreaseOfITC ||
  GSTStatType === GSTStatTypes.GSTAccountAdjustment;
/** The business owes the tax itself, and claims it back at once. */
export const isReverseCharge = ({ GSTStatType }: Head): boolean => GSTStatType === GSTStatTypes.ReverseCharge;

/** A credit note of a supplier would raise what he is owed, and lessen the sales. */
export const isOnWrongSide = ({ GSTStatType }: Head, isSupplier: boolean): boolean =>
  isSupplier && GSTStatType === GSTStatTypes.CreditNote;
export const rightSide =
  'A credit note of a supplier lessens what he is owed. Enter it under "GST Outward", as "Debit Note".';

export const taxOfRow = ({ Tax1Amount, Tax2Amount, IGSTAmount }: Taxes): number =>
  roundTo(ZeroIfNull(Tax1Amount) + ZeroIfNull(Tax2Amount) + ZeroIfNull(IGSTAmount), 2);

/** Whether nothing was entered into a row that counts. Payments to the tax office and corrections have taxes alone. */
export const isEmptyRow = (row: Row): boolean =>
  ![row.TaxableAmount, row.Tax1Amount, row.Tax2Amount, row.IGSTAmount].some((amount) => ZeroIfNull(amount));

/** The tax of a row as the one across a border, or as its halves within a state. One that is so already stays as it was typed. */
export function taxesAs(integrated: boolean, row: Taxes): Taxes {
  if (integrated ? !row.Tax1Amount && !row.Tax2Amount : !row.IGSTAmount) return {};
  const tax = taxOfRow(row);
  const half = integrated ? 0 : roundTo(tax / 2, 2);
  return { IGSTAmount: integrated ? tax : 0, Tax1Amount: half, Tax2Amount: integrated ? 0 : roundTo(tax - half, 2) };
}

/** The taxes of a row that bears none. */
export const untaxed: Taxes = { Tax1Amount: 0, Tax2Amount: 0, IGSTAmount: 0 };

/** What the expense or asset of a journal is worth; without anything on it none has to be named. */
export const expenseOf = (header: Head, rows: readonly Row[], { Expenses }: Foot): number =>
  roundTo((paysCustoms(header) ? 0 : sum(rows, 'TaxableAmount')) + ZeroIfNull(Expenses), 2);

/** What the party is owed, or owes. */
export function amountOf(header: Head, rows: readonly Row[], foot: Foot): number {
  const tax = isReverseCharge(header) ? 0 : rows.reduce((total, row) => total + taxOfRow(row), 0);
  return roundTo(expenseOf(header, rows, foot) + tax + ZeroIfNull(foot.Round), 2);
}
