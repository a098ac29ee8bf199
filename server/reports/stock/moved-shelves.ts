import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { divide, roundTo } from '../../../src/app/kit/numbers.ts';
import { transfers } from '../../vouchers/stock/cost-of-pieces.ts';
import { keyOf } from '../../vouchers/stock/worth.ts';
import { among, rowsWhere } from '../shared/clauses.ts';
import type { Request } from '../shared/request.ts';
import { chosenOf, type Flow, flowsOfGoods, isSent, isShown } from './flows.ts';
import { byShelf, goodsOn, type Shelf, type Wanted } from './shelves.ts';

/** A shelf with what its movements were worth. */
export interface MovedShelf extends Shelf {
  InwAmount: number;
  OutAmount: number;
  /** What its goods are worth less, because others of them were bought at other prices elsewhere. */
  Revaluation: number;
}

const shelfOf = (row: Data): string => `${keyOf(row as Shelf)} ${row.LocationID} ${row.WarehouseID}`;

/** What came and went on a shelf. */
interface Moved {
  came: number;
  went: number;
  /** How much more its goods are worth by all of it, also by what a report leaves out. */
  change: number;
  /** The pieces that were sold or used, and those of them that had not been bought yet. */
  gone: number;
  unbought: number;
}

function sumOf(flows: readonly Flow[], isLeftOut: (flow: Flow) => boolean): Moved {
  const moved = { came: 0, went: 0, change: 0, gone: 0, unbought: 0 };
  for (const flow of flows) {
    moved.change += flow.InwAmount - flow.OutAmount;
    moved.unbought += flow.Unbought;
    if (flow.Cost === null && !isSent(flow)) moved.gone += Math.max(0, -flow.Owned);
    if (isLeftOut(flow)) continue;
    moved.came += flow.InwAmount;
    moved.went += flow.OutAmount;
  }
  return moved;
}

/** What was paid for the goods that came to each shelf in the period; undefined where some of them were not bought. */
function paidFor(request: Request): Map<string, number | undefined> {
  const { context, from, to } = request;
  const chosen = chosenOf(request);
  return new Map(
    rowsWhere(
      context,
      [`SELECT ${byShelf}, sum(Cost) AS paid, count(*) - count(Cost) AS others FROM movements`],
      [
        ['CompanyID = ? AND VouDate BETWEEN ? AND ? AND Owned > 0', context.place.CompanyID, from, to],
        ...(chosen ? [among('ProductID', chosen)] : []),
      ],
      `GROUP BY ${byShelf}`,
    ).map((row) => [shelfOf(row), row.others ? undefined : row.paid]),
  );
}

/** What is asked of shelves beside their worth: some of the movements, which only the products in `of` have, or any of them. */
interface Asked {
  wanted?: Wanted;
  fits?: (flow: Flow) => boolean;
  of?: readonly number[];
}

/**
 * The shelves of a report with what their movements were worth, and of these movements those that fit. Whoever sells goods bears what they
 * have cost on that day, wherever they were bought.
 */
export function movedShelves(
  request: Request,
  { wanted = 'ever used', fits = () => false, of }: Asked = {},
): { shelves: MovedShelf[]; flows: Flow[] } {
  const shown = isShown(request);
  const leavesOut = isOn(request.DTO.ExcludeStockTransferEntries);
  const isLeftOut = ({ BilledBy, VoucherType }: Flow) => leavesOut && transfers.includes(BilledBy ?? VoucherType);
  const goods = goodsOn(request, wanted);
  const paid = paidFor(request);
  // Where all was bought for a single shelf, what has gone of it needs no reading: it cost whatever does not lie there any more.
  const isBought = (row: Shelf) => !row.InwOwned || paid.get(shelfOf(row)) !== undefined;
  const others = goods.filter((own) => own.length > 1 || !own.every(isBought)).map(([{ ProductID }]) => ProductID);
  const sums = new Map<string, Moved>();
  const flows: Flow[] = [];
  for (const own of flowsOfGoods(request, of && [...new Set([...of, ...others])])) {
    for (const [shelf, there] of Map.groupBy(own, shelfOf)) sums.set(shelf, sumOf(there, isLeftOut));
    for (const flow of own) if (fits(flow) && shown(flow)) flows.push(flow);
  }
  const boughtOn = (row: Shelf): Moved => {
    const came = paid.get(shelfOf(row)) ?? 0;
    return { came, went: 0, change: came, gone: row.OutOwned, unbought: 0 };
  };
  const shelves = goods.flatMap((own) => {
    const moved = own.map((row) => sums.get(shelfOf(row)) ?? boughtOn(row));
    const rests = own.map(({ OpAmount, ClAmount }, index) => OpAmount + moved[index].change - ClAmount);
    // What was sold before it was bought has cost what was paid since.
    const isUnbought = moved.some(({ unbought }) => unbought);
    const sold = moved.map(({ unbought, gone }) => (isUnbought ? unbought : gone));
    const late = rests.reduce((total, rest) => total + rest, 0);
    const paidLate = sold.some(Boolean) ? divide(roundTo(late, 2), sold) : sold;
    return own.map((row, index): MovedShelf => ({
      ...row,
      InwAmount: roundTo(moved[index].came, 2),
      OutAmount: roundTo(moved[index].went + paidLate[index], 2),
      Revaluation: roundTo(rests[index] - paidLate[index], 2),
    }));
  });
  return { shelves: shelves.filter(shown), flows };
}
