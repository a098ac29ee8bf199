import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { divide, roundTo } from '../../../src/app/kit/numbers.ts';
import { later } from '../../basics/time.ts';
import { weighsGoods } from '../../masters/business/settings.ts';
import { transfers } from '../../vouchers/stock/cost-of-pieces.ts';
import { keyOf, worthOfGoods } from '../../vouchers/stock/worth.ts';
import { among, type Clause, rowsWhere } from '../shared/clauses.ts';
import { add, type Request } from '../shared/request.ts';
import { chosenOf, isShown } from './flows.ts';
import type { RateOf } from './own-rates.ts';
import { followUnbilled } from './unbilled-goods.ts';

/*
 * What lay on each shelf before a period, what came and went in it, and what lies there after it: pieces and their worth.
 * A shelf is a warehouse of a location with one product, or with one batch of it. Goods are worth something together,
 * wherever they lie, and the shelves share that by the pieces that they hold.
 */

export interface Shelf extends Weights {
  ProductID: number;
  BatchID: number;
  LocationID: number;
  WarehouseID: number;
  OpQty: number;
  OpAmount: number;
  InwQty: number;
  OutQty: number;
  ClQty: number;
  ClAmount: number;
  /** The pieces that are worth these amounts: goods on a note change hands only with their bill. */
  OpOwned: number;
  InwOwned: number;
  OutOwned: number;
  ClOwned: number;
}

/** What goods weigh, of which a business keeps the weight. */
type Weights = Partial<Record<(typeof weights)[number], number>>;

export const weights = ['OpGWgt', 'InGWgt', 'OutGWgt', 'ClGWgt', 'OpNWgt', 'InNWgt', 'OutNWgt', 'ClNWgt'] as const;

export const byShelf = 'ProductID, BatchID, LocationID, WarehouseID';

/** What the goods of each shelf weighed, which takes time to add up that others can save. */
const weightSums = (company: number, from: string, to: string): Clause => [
  `SELECT ${byShelf}${(['Gross', 'Net'] as const)
    .map(
      (kind) => `,
        sum(${kind}Weight * sign(QtyIn - QtyOut) * (VouDate < ?)) AS Op${kind[0]}Wgt,
        sum(${kind}Weight * (QtyIn > 0 AND VouDate >= ?)) AS In${kind[0]}Wgt,
        sum(${kind}Weight * (QtyOut > 0 AND VouDate >= ?)) AS Out${kind[0]}Wgt,
        sum(${kind}Weight * sign(QtyIn - QtyOut)) AS Cl${kind[0]}Wgt`,
    )
    .join('')} FROM movements WHERE CompanyID = ? AND VouDate <= ? GROUP BY ${byShelf}`,
  ...Array<string>(6).fill(from),
  company,
  to,
];

/** Adds up the weights of some shelves; nothing where no weights are kept. */
export const weightsOf = (shelves: readonly Shelf[]): Weights =>
  shelves[0]?.ClGWgt === undefined ? {} : Object.fromEntries(weights.map((field) => [field, add(shelves, field)]));

/** What the goods of a movement weighed. */
export const weightsIn = ({ QtyIn, GrossWeight, NetWeight }: Data): Data =>
  QtyIn
    ? { InGWgt: GrossWeight, InNWgt: NetWeight, OutGWgt: 0, OutNWgt: 0 }
    : { InGWgt: 0, InNWgt: 0, OutGWgt: GrossWeight, OutNWgt: NetWeight };

const transferred = `VouID IN (SELECT VouID FROM vouchers WHERE VoucherType IN ('${transfers.join("', '")}'))`;

/** What moved on each shelf since a period began: all of it, and what came and went until the period ended. */
function movedSince({ DTO, context, from, to }: Request, chosen: Clause[]): Clause {
  const counts = `VouDate <= ?${isOn(DTO.ExcludeStockTransferEntries) ? ` AND NOT ${transferred}` : ''}`;
  return [
    `SELECT ${byShelf}, sum(QtyIn - QtyOut) AS Qty, sum(Owned) AS Owned,
       sum((QtyIn - QtyOut) * (VouDate <= ?)) AS ClQty, sum(Owned * (VouDate <= ?)) AS ClOwned,
       sum(QtyIn * (${counts})) AS InwQty, sum(QtyOut * (${counts})) AS OutQty,
       sum(max(0, Owned) * (${counts})) AS InwOwned, sum(max(0, -Owned) * (${counts})) AS OutOwned
     FROM movements ${chosen.length ? '' : 'INDEXED BY movements_by_day'}
     WHERE ${['CompanyID = ?', "VouDate <> ''", 'VouDate >= ?', ...chosen.map(([sql]) => sql)].join(' AND ')}
     GROUP BY ${byShelf}`,
    ...Array<string>(6).fill(to),
    context.place.CompanyID,
    from,
    ...chosen.flatMap(([, ...values]) => values),
  ];
}

/**
 * Which shelves count: all that ever held something, or only those on which something lies or has moved since the period began. Shelves
 * that were emptied long ago say nothing to most lists, and there are more of them each year.
 */
export type Wanted = 'ever used' | 'in use' | 'in use, with batches';

const conditions: Record<Wanted, Clause[]> = {
  'ever used': [],
  'in use': [['(lying.Qty <> 0 OR lying.Owned <> 0 OR moved.ProductID IS NOT NULL)']],
  get 'in use, with batches'() {
    return [...this['in use'], ['BatchID > 0'] as Clause];
  },
};

/** The shelves with the chosen products at the chosen places. */
export const shelvesOf = (request: Request, wanted: Wanted = 'ever used'): Shelf[] =>
  goodsOn(request, wanted).flat().filter(isShown(request));

/** All shelves with some of the chosen products, those of one article or batch together. */
export function goodsOn(request: Request, wanted: Wanted): Shelf[][] {
  const { context, from, to } = request;
  const company = context.place.CompanyID;
  const chosen = chosenOf(request);
  const products = chosen ? [among('ProductID', chosen)] : [];
  const [moved, ...movedValues] = movedSince(request, products);
  const isWeighed = weighsGoods(context.store);
  const [weighed, ...weighedValues] = isWeighed ? weightSums(company, from, to) : [''];
  // What lies there now, less all that moved since the period began, lay there then: so nothing older has to be added up.
  const rows = rowsWhere(
    context,
    [
      `SELECT ${byShelf}, round(lying.Qty - coalesce(moved.Qty, 0), 4) AS OpQty, coalesce(InwQty, 0) AS InwQty,
         coalesce(OutQty, 0) AS OutQty, round(lying.Qty - coalesce(moved.Qty - ClQty, 0), 4) AS ClQty,
         coalesce(InwOwned, 0) AS InwOwned, coalesce(OutOwned, 0) AS OutOwned,
         lying.Owned - coalesce(moved.Owned, 0) AS OpOwned, lying.Owned - coalesce(moved.Owned - ClOwned, 0) AS ClOwned
         ${isWeighed ? `, ${weights.join(', ')}` : ''}
       FROM lying LEFT JOIN (${moved}) AS moved USING (${byShelf})
       ${isWeighed ? `LEFT JOIN (${weighed}) USING (${byShelf})` : ''}`,
      ...movedValues,
      ...weighedValues,
    ],
    [['CompanyID = ?', company], ...products, ...conditions[wanted]],
  );
  const goodsThere = Map.groupBy(rows.filter(hadCome(request)), (row) => keyOf(row as Shelf));
  const sums = ['OpOwned', 'ClOwned'] as const;
  const owned = sums.map((field) => new Map([...goodsThere].map(([goods, own]) => [goods, add(own, field)])));
  const days = [later(from, -1), to];
  const worths = worthOfGoods(context.database, company, days, chosen, owned);
  return [...goodsThere].map(([goods, own]) => {
    sums.forEach((field, index) => followUnbilled(context.database, company, own, field, days[index]));
    const [opening, closing] = sums.map((field, index) =>
      divide(
        worths.get(goods)?.[index] ?? 0,
        own.map((row) => Math.max(0, roundTo(row[field], 4))),
      ),
    );
    return own.map((row, index) => Object.assign(row, { OpAmount: opening[index], ClAmount: closing[index] }) as Shelf);
  });
}

/** Whether goods had come to a shelf until the end of the period: those that came later are none of its goods. */
function hadCome({ context: { database, place }, to }: Request): (row: Data) => unknown {
  const cameLater = database.prepare(
    "SELECT 1 FROM movements WHERE CompanyID = ? AND VouDate <> '' AND VouDate > ? LIMIT 1",
  );
  if (!cameLater.get(place.CompanyID, to)) return () => true;
  const until = database.prepare(
    `SELECT 1 FROM movements WHERE CompanyID = ? AND ProductID = ? AND BatchID = ? AND LocationID = ? AND WarehouseID = ?
       AND VouDate <= ? LIMIT 1`,
  );
  return ({ ProductID, BatchID, LocationID, WarehouseID, ClQty, ClOwned }) =>
    ClQty || ClOwned || until.get(place.CompanyID, ProductID, BatchID, LocationID, WarehouseID, to);
}

/** What the pieces on some shelves are worth at such a rate. */
export const worthBy = (rateOf: RateOf, product: Data, shelves: readonly Shelf[], field: keyof Shelf): number =>
  shelves.reduce((worth, shelf) => worth + Number(shelf[field]) * rateOf(product, shelf.BatchID), 0);
