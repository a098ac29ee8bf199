import type { BDDTO, ItemField } from '../../../src/app/core/records/voucher.ts';
import { isOn } from '../../../src/app/kit/data.ts';
import { roundAlike, roundTo } from '../../../src/app/kit/numbers.ts';
import { Refusal } from '../../basics/context.ts';
import { number, only } from '../../basics/values.ts';
import { cessOf, money, reductions } from '../record/sums-of-rows.ts';

/** What the whole bill brings to the price of a row. */
export interface Terms {
  /** The party is in another state: one integrated tax in place of the two of the state and the union. */
  interstate: boolean;
  /** The rates hold the tax already. */
  inclusive: boolean;
  cashDiscount: number;
  specialDiscount: number;
  taxed: boolean;
  /** To how many places its currency counts; two unless given. */
  places?: number;
}
const percent = (part: number, whole: number): number => (whole ? roundTo((part / whole) * 100, 4) : 0);

/**
 * Goods that come back over the counter are worth what was paid for them, and take back the tax that they bore. Discounts on the
 * whole bill are given on what it sells.
 */
function termsOfRow({ IsReturn, TaxedAs }: BDDTO, terms: Terms): Terms {
  if (!isOn(IsReturn)) return terms;
  const charged = TaxedAs && { taxed: TaxedAs !== 'none', interstate: TaxedAs === 'IGST' };
  return { ...terms, cashDiscount: 0, specialDiscount: 0, ...charged };
}

/**
 * Whether somebody gives the goods away: nothing can be taken off them. Where only the quantity or the rate is still missing, a
 * discount that was typed before it stays.
 */
const isGiven = ({ Qty, Free, Rate, IsRateTyped }: BDDTO, changed: string): boolean =>
  number(Qty) ? !number(Rate) && (isOn(IsRateTyped) || changed === 'Rate') : !!number(Free);

/**
 * Prices one row: quantity, rate, discounts and taxes. `changed` names the field that the person typed last.
 */
export function price(row: BDDTO, terms: Terms, changed = ''): BDDTO {
  const { taxed: isTaxed, interstate, inclusive, places = 2, ...bill } = termsOfRow(row, terms);
  // Goods that are brought back are worth what they were sold for.
  const coins = (value: number): number => roundAlike(value, places);
  const quantity = number(row.Qty);
  const amount = coins(quantity * number(row.Rate));

  const given = isGiven(row, changed) ? { DiscountAmount: 0, DiscountPerQty: 0, SchemeAmount: 0 } : {};
  const discount = reduction(amount, { ...row, ...given }, 'Discount', changed, coins, quantity);
  const scheme = reduction(amount - discount.amount, { ...row, ...given }, 'Scheme', changed, coins);
  const afterItem = amount - discount.amount - scheme.amount;
  const cash = coins((afterItem * bill.cashDiscount) / 100);
  const special = coins(((afterItem - cash) * bill.specialDiscount) / 100);

  const gst = isTaxed ? number(row.GSTRate) : 0;
  const value = afterItem - cash - special;
  if (amount > 0 && value < 0) throw new Refusal('The discounts are more than the amount.');
  const cessRate = isTaxed ? cessOf(row) : 0;
  const taxesOn = (worth: number) => {
    const half = coins((worth * gst) / 200);
    const integrated = coins((worth * gst) / 100);
    const cess = coins((worth * cessRate) / 100);
    return { half, integrated, cess, all: (interstate ? integrated : 2 * half) + cess };
  };
  // The foot of their bill took something off goods that come back, and nothing off their tax.
  const kept = (isOn(row.IsReturn) && number(row.KeptAtFoot)) || 1;
  const worth = inclusive ? value / kept / (1 + (gst + cessRate) / 100) : coins(value / kept);
  // Where the rate holds the tax, both come to the rate again: 84.74 and 15.26, for a hundred and not a coin more.
  const whole = inclusive ? value : value + taxesOn(coins(value)).all;
  const taxable = coins(whole - taxesOn(worth).all);
  // A share of the bill's expenses is taxed with the row; the expenses themselves are added once, to the bill.
  const { half, integrated, cess, all: taxes } = taxesOn(worth + number(row.ExpenseAmount));

  return {
    Amount: amount,
    BasicAmount: amount,
    DiscountBy: discount.by,
    DiscountRate: discount.rate,
    DiscountAmount: discount.amount,
    DiscountPerQty: quantity ? roundTo(discount.amount / quantity, 4) : 0,
    SchemeBy: scheme.by,
    SchemeRate: scheme.rate,
    SchemeAmount: scheme.amount,
    CDRate: bill.cashDiscount,
    CDAmount: cash,
    SPDRate: bill.specialDiscount,
    SPDAmount: special,
    TaxableAmount: taxable,
    ...(isOn(row.IsReturn) && { TaxedBeside: kept === 1 ? undefined : coins(worth - taxable) }),
    // Under GST the tax stands in the fields below; here it would count twice.
    TaxAmount: 0,
    Tax1Rate: interstate ? 0 : gst / 2,
    Tax1Amount: interstate ? 0 : half,
    Tax2Rate: interstate ? 0 : gst / 2,
    Tax2Amount: interstate ? 0 : half,
    Tax3Rate: cessRate,
    Tax3Amount: cess,
    IGSTRate: interstate ? gst : 0,
    IGSTAmount: interstate ? integrated : 0,
    NetAmount: coins(taxable + taxes),
  };
}

/**
 * A discount or scheme of a row. What the person typed last stays as it is when the quantity or rate changes: a percentage,
 * an amount, or so much for each piece.
 */
function reduction(
  base: number,
  row: BDDTO,
  kind: 'Discount' | 'Scheme',
  changed: string,
  coins: typeof money,
  quantity = 0,
) {
  const by: unknown = changed.startsWith(kind) ? changed : row[`${kind}By`];
  const [rate, before] = [number(row[`${kind}Rate`]), number(row[`${kind}Amount`])];
  if (by === `${kind}Amount`) return { by, rate: percent(before, base), amount: before };
  if (by === 'DiscountPerQty') {
    const amount = coins(number(row.DiscountPerQty) * quantity);
    return { by, rate: percent(amount, base), amount };
  }
  // An amount from which the rate was rounded says more than the rate.
  return { by, rate, amount: rate && percent(before, base) === rate ? before : coins((base * rate) / 100) };
}

/** The amounts of a row that follow from the others. Totals, taxes, limits and reports each read some of them, so each has to be right. */
export const figures = [
  ...reductions,
  'TaxableAmount',
  'Tax1Amount',
  'Tax2Amount',
  'Tax3Amount',
  'IGSTAmount',
  'NetAmount',
] as const satisfies ItemField[];

const decisive = ['ProductID', 'Qty', 'Rate', 'GSTRate', 'ExpenseAmount', ...figures] as const satisfies ItemField[];

/** Whether a row comes to what it did when it was saved. */
export const isAsSaved = (row: BDDTO, saved?: BDDTO): boolean =>
  !!saved && decisive.every((field) => (saved[field] ?? 0) === (row[field] ?? 0));

/** What papers and reports tell beside the amounts: at which rates the taxes and discounts stand. */
const following = `Amount BasicAmount DiscountRate DiscountPerQty SchemeRate CDRate SPDRate TaxAmount Tax1Rate Tax2Rate Tax3Rate
  IGSTRate TaxedBeside`;

/**
 * What follows from the rate, the discounts and the taxes of a row, and is checked nowhere else. Limits ask by it how much of a
 * discount was granted, reports who sold below the usual rate. What was saved under other terms stays as it was.
 */
export const followingFrom = (row: BDDTO, terms: Terms, saved?: BDDTO): Partial<BDDTO> =>
  only(following, isAsSaved(row, saved) ? saved : price(row, terms));
