import { type Data, isOn } from '../kit/data.ts';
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
 * What each of some goods bears of a cost: by what is expected of it. Those of which nobody expects anything share by the piece what the
 * others leave, and that is nothing where less was spent than is expected of these. Who types a rate of 0 means it, unless he does so in
 * every row: then all share by the piece.
 */
export function borneBy(rows: readonly Data[], cost: number, expected: readonly number[]): number[] {
  const all = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);
  const pieces = rows.map(({ Qty }) => ZeroIfNull(Qty));
  const unknown = pieces.map((quantity, index) => (expected[index] || isOn(rows[index].IsRateTyped) ? 0 : quantity));
  const each = Math.max(0, roundTo(cost - all(expected), 2)) / (all(unknown) || 1);
  const weights = expected.map((value, index) => value || unknown[index] * each);
  return divide(cost, weights.some(Boolean) ? weights : pieces);
}

/**
 * What a production costs, and what each of its products bears of that. Material, expenses on it and charges make the cost.
 * By-products take their own value out of it, but never more than there is, and the products made share the rest by what they sell
 * for. Half-finished goods have no price: then all share by what each is expected to cost.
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
  const rate = made.every(({ SalesRate }) => SalesRate > 0) ? 'SalesRate' : 'CostRate';
  const cost = roundTo(spent - scrapped, 2);
  const shares = new Map<Data, number>([
    ...share(made, cost, (row) => ZeroIfNull(row.Qty) * ZeroIfNull(row[rate])),
    ...share(scrap, scrapped, ({ Amount }) => ZeroIfNull(Amount)),
  ]);
  const sales = valueOf(made, saleValue);
  return { cost, sales, profit: roundTo(sales - cost, 2), shares };
}

const share = (rows: readonly Data[], cost: number, expected: (row: Data) => number): [Data, number][] =>
  borneBy(rows, cost, rows.map(expected)).map((part, index) => [rows[index], part]);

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
