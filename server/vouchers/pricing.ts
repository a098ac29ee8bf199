import type { BDDTO } from '../../src/app/core/records/voucher.ts';
import { sumOfCharges } from '../../src/app/core/session/values.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { roundAlike, roundTo } from '../../src/app/kit/numbers.ts';
import { Refusal } from '../context.ts';
import { number } from '../values.ts';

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

const money = (value: number): number => roundTo(value, 2);
const percent = (part: number, whole: number): number => (whole ? roundTo((part / whole) * 100, 4) : 0);

/**
 * Prices one row: quantity, rate, discounts and taxes. `changed` names the field that the person typed last.
 */
export function price(
  row: BDDTO,
  { taxed: isTaxed, interstate, inclusive, places = 2, ...bill }: Terms,
  changed = '',
): BDDTO {
  // Goods that are brought back are worth what they were sold for.
  const coins = (value: number): number => roundAlike(value, places);
  const quantity = number(row.Qty);
  const amount = coins(quantity * number(row.Rate));

  const discount = reduction(amount, row, 'Discount', changed, coins, quantity);
  const scheme = reduction(amount - discount.amount, row, 'Scheme', changed, coins);
  const afterItem = amount - discount.amount - scheme.amount;
  const cash = coins((afterItem * bill.cashDiscount) / 100);
  const special = coins(((afterItem - cash) * bill.specialDiscount) / 100);

  const gst = isTaxed ? number(row.GSTRate) : 0;
  const value = afterItem - cash - special;
  if (amount > 0 && value < 0) throw new Refusal('The discounts are more than the amount.');
  const cessRate = isTaxed ? cessOf(row) : 0;
  const taxable = coins(inclusive ? value / (1 + (gst + cessRate) / 100) : value);
  // A share of the bill's expenses is taxed with the row; the expenses themselves are added once, to the bill.
  const taxed = taxable + number(row.ExpenseAmount);
  const half = coins((taxed * gst) / 200);
  const integrated = coins((taxed * gst) / 100);
  const cess = coins((taxed * cessRate) / 100);
  const taxes = (interstate ? integrated : 2 * half) + cess;

  const cost = number(row.CostRate);
  const markUp = changed === 'SalesRate' ? percent(number(row.SalesRate) - cost, cost) : number(row.MarkUp);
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
    MarkUp: markUp,
    ...(changed === 'MarkUp' && { SalesRate: money(cost * (1 + markUp / 100)) }),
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

/** What a bill comes to: its goods, their taxes and the charges. */
export const totalOf = (items: readonly BDDTO[], expenses: readonly Data[]): number =>
  roundTo(
    sum(items, 'TaxableAmount') + items.reduce((total, row) => total + taxOf(row), 0) + sumOfCharges(expenses),
    2,
  );

/** The cess on the goods of a row, whether this voucher bears it or not. Rows from before that was told apart bear theirs. */
export const cessOf = ({ CessRate, Tax3Rate }: BDDTO): number => number(CessRate ?? Tax3Rate);

/** What a row bears tax on: its goods, and its share of the charges where these are taxed. */
export const taxableValue = (row: BDDTO): number => money(number(row.TaxableAmount) + number(row.ExpenseAmount));

export const taxOf = (row: BDDTO): number =>
  money(number(row.Tax1Amount) + number(row.Tax2Amount) + number(row.Tax3Amount) + number(row.IGSTAmount));

/**
 * The rows of a bill whose taxable value and tax come to whole rupees: the first row takes the difference of the value, the
 * first that is taxed that of the tax.
 */
export function inWholeRupees(rows: readonly BDDTO[]): BDDTO[] {
  const missing = (value: number) => money(roundAlike(value, 0) - value);
  const value = missing(sum(rows, 'TaxableAmount'));
  const tax = missing(money(rows.reduce((total, row) => total + taxOf(row), 0)));
  const half = money(tax / 2);
  const taxed = rows.find((row) => taxOf(row));
  return rows.map((row, index) => {
    const moreValue = index ? 0 : value;
    const moreTax = row === taxed ? tax : 0;
    const shares = number(row.IGSTAmount)
      ? { IGSTAmount: money(number(row.IGSTAmount) + moreTax) }
      : moreTax && {
          Tax1Amount: money(number(row.Tax1Amount) + half),
          Tax2Amount: money(number(row.Tax2Amount) + tax - half),
        };
    const TaxableAmount = money(number(row.TaxableAmount) + moreValue);
    return { ...row, ...shares, TaxableAmount, NetAmount: money(number(row.NetAmount) + moreValue + moreTax) };
  });
}

/** How many times higher a price is that holds the tax of a product. */
export const taxFactor = ({ GSTRate, Tax3Rate }: Data): number => 1 + (number(GSTRate) + number(Tax3Rate)) / 100;

/** All taxes on a row, in percent. */
export const taxRateOf = (row: Data): number =>
  ['Tax1Rate', 'Tax2Rate', 'Tax3Rate', 'IGSTRate'].reduce((total, rate) => total + number(row[rate]), 0);

export const sum = (rows: readonly Data[], field: string, decimals = 2): number =>
  roundTo(
    rows.reduce((total, row) => total + number(row[field]), 0),
    decimals,
  );

/** Quantities count to four places. */
export const quantityOf = (rows: readonly Data[]): number => sum(rows, 'Qty', 4);

/** What leaves or comes in with some rows, goods that are free included. */
export const movedBy = (rows: readonly Data[]): number => roundTo(quantityOf(rows) + sum(rows, 'Free', 4), 4);

/** The pieces that move with a row, in the product's first unit: 2 boxes of 100 are 200. */
export const piecesOf = (row: Data): number => roundTo(movedBy([row]) * (number(row.Conversion) || 1), 4);
