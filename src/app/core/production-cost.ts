import type { Data } from '../kit/data.ts';
import { divide, roundTo } from '../kit/numbers.ts';
import { byProducts, consumed, produced } from './constants/voucher-kinds.ts';
import { ZeroIfNull } from './session/values.ts';

const valueOf = (rows: readonly Data[], value: (row: Data) => number) =>
  roundTo(
    rows.reduce((total, row) => total + value(row), 0),
    2,
  );
const saleValue = (row: Data): number => roundTo(ZeroIfNull(row.Qty) * ZeroIfNull(row.SalesRate), 2);

/** What the material of a production costs besides its worth, as the bills of materials say. */
export const expensesOnMaterial = (rows: readonly Data[]): number =>
  valueOf(
    rows.filter(({ ListName }) => ListName === consumed),
    ({ Expenses }) => ZeroIfNull(Expenses),
  );

/**
 * What a production costs, and what each of its products bears of that. Material, expenses on it and charges make the cost.
 * By-products take their own value out of it, but never more than there is, and the products made share the rest by what they sell
 * for. Half-finished goods have no price: then all share by what each is expected to cost, and by the piece if nobody expects
 * anything.
 */
export function productionCost(rows: readonly Data[], charges: number, material?: number) {
  const of = (list: string) => rows.filter(({ ListName }) => ListName === list);
  const [made, scrap] = [of(produced), of(byProducts)];
  const spent = roundTo(
    (material ?? valueOf(of(consumed), ({ Amount }) => ZeroIfNull(Amount))) + charges + expensesOnMaterial(rows),
    2,
  );
  const scrapped = Math.min(
    Math.max(0, spent),
    valueOf(scrap, ({ Amount }) => ZeroIfNull(Amount)),
  );
  const known = ['SalesRate', 'CostRate'].find((rate) => made.every((row) => row[rate] > 0));
  const weights = made.map((row) => ZeroIfNull(row.Qty) * (known ? row[known] : 1));
  const cost = roundTo(spent - scrapped, 2);
  const shares = new Map<Data, number>([
    ...share(made, cost, weights),
    ...share(
      scrap,
      scrapped,
      scrap.map(({ Amount }) => ZeroIfNull(Amount)),
    ),
  ]);
  const sales = valueOf(made, saleValue);
  return { cost, sales, profit: roundTo(sales - cost, 2), shares };
}

const share = (rows: readonly Data[], total: number, weights: number[]): [Data, number][] =>
  divide(total, weights).map((part, index) => [rows[index], part]);

const worth = (cost: number): Data => ({ Amount: cost, BasicAmount: cost, TaxableAmount: cost, NetAmount: cost });

/** What a product that was made shows of its share of the cost. */
export function madeAt(row: Data, cost: number): Data {
  const Rate = roundTo(cost / (ZeroIfNull(row.Qty) || 1), 4);
  const MarkUp = Rate && ZeroIfNull(row.SalesRate) ? roundTo((row.SalesRate / Rate - 1) * 100, 2) : 0;
  return { ...worth(cost), InwardAmount: cost, Rate, MarkUp, SalesValue: saleValue(row) };
}

/** What material shows of its cost. The rate is exact enough to come to the same again. */
export const usedAt = ({ Qty }: Data, cost: number): Data => ({
  ...worth(cost),
  OutwardAmount: cost,
  Rate: roundTo(cost / (ZeroIfNull(Qty) || 1), 8),
});
