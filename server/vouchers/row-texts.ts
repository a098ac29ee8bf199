import { BDDTO } from '../../src/app/core/records/voucher.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { readTyped } from './currency.ts';

const zero =
  `Free DiscountRate DiscountAmount DiscountPerQty SchemeRate SchemeAmount CDRate CDAmount SPDRate SPDAmount TaxAmount
  Tax1Rate Tax1Amount Tax2Rate Tax2Amount Tax3Rate Tax3Amount IGSTRate IGSTAmount ExpenseAmount PurchaseExpenses MarkUp
  OldBillingID RefBillingID POBillingID BatchID`.split(/\s+/);

/** What most rows of goods have nothing to say about. Books leave these fields out: that takes half of each row away. */
const empty: Data = {
  ...BDDTO(),
  ...Object.fromEntries(zero.map((field) => [field, 0])),
  DiscountBy: '',
  SchemeBy: '',
  BatchName: '',
};

/** A row of goods as it is stored. */
export const rowText = (row: BDDTO): string =>
  JSON.stringify(Object.fromEntries(Object.entries(row).filter(([field, value]) => value !== empty[field])));

/** A stored row with all its fields: whoever copies it over another one must not keep the old value of an empty one. */
export const storedRow = (text: unknown): Data => ({ ...empty, ...JSON.parse(String(text)) });

/** The same with the amounts that were typed, in the currency of its voucher. */
export const typedRowIn = (text: unknown): Data => ({ ...empty, ...readTyped(text) });
