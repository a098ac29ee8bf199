import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { divide, roundTo } from '../../../src/app/kit/numbers.ts';
import { later } from '../../basics/time.ts';
import { ids } from '../../basics/values.ts';
import { weighsGoods } from '../../masters/business/settings.ts';
import { damageWarehouses } from '../../masters/goods/warehouses.ts';
import { transfers } from '../../vouchers/stock/cost-of-pieces.ts';
import { keyOf, ownedOn, worthOfGoods } from '../../vouchers/stock/worth.ts';
import { among, type Clause, eachWhere, rowsWhere } from '../shared/clauses.ts';
import { add, type Request } from '../shared/request.ts';
import { documentOf, locationsAsked } from './movements.ts';
import type { RateOf } from './own-rates.ts';
import { Pile } from './pile.ts';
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
  InwAmount: number;
  OutQty: number;
  OutAmount: number;
  ClQty: number;
  ClAmount: number;
  /** The pieces that are worth these amounts: goods on a note change hands only with their bill. */
  OpOwned: number;
  InwOwned: number;
  OutOwned: number;
  ClOwned: number;
  /** What goods of which none went are worth less, because others of them were bought at other prices. */
  Revaluation: number;
}

/** What goods weigh, of which a business keeps the weight. */
type Weights = Partial<Record<(typeof weights)[number], number>>;

export const weights = ['OpGWgt', 'InGWgt', 'OutGWgt', 'ClGWgt', 'OpNWgt', 'InNWgt', 'OutNWgt', 'ClNWgt'] as const;

const byShelf = 'ProductID, BatchID, LocationID, WarehouseID';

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

/** One movement of goods with what came in or went out by it, and the voucher to which it belongs. */
export type Flow = Data & { InwAmount: number; OutAmount: number };

const transferred = `VouID IN (SELECT VouID FROM vouchers WHERE VoucherType IN ('${transfers.join("', '")}'))`;

const shelfOf = (row: Data): string => `${keyOf(row as Shelf)} ${row.LocationID} ${row.WarehouseID}`;

/** Whether the report knows these goods, and asks for this place. Damaged goods are those in warehouses for them. */
function isShown(request: Request): (row: Data) => boolean {
  const { DTO, context, products } = request;
  const [locations, warehouses] = [locationsAsked(request), ids(DTO.WarehouseIDs)];
  const onlyDamaged = isOn(DTO.ShowDamageStock) || String(DTO.RegisterType).startsWith('Damage');
  const damaged = onlyDamaged ? damageWarehouses(context.store) : undefined;
  return ({ ProductID, LocationID, WarehouseID }) =>
    products.has(ProductID) &&
    locations.has(LocationID) &&
    (!warehouses.length || warehouses.includes(WarehouseID)) &&
    (!damaged || damaged.includes(WarehouseID));
}

/** What moved on each shelf since a period began: all of it, and what came and went until the period ended. */
function movedSince({ DTO, context, from, to }: Request, chosen: Clause[]): Clause {
  const counts = `VouDate <= ?${DTO.ExcludeStockTransferEntries ? ` AND NOT ${transferred}` : ''}`;
  return [
    `SELECT ${byShelf}, sum(QtyIn - QtyOut) AS Qty, sum(Owned) AS Owned,
       sum((QtyIn - QtyOut) * (VouDate <= ?)) AS ClQty, sum(Owned * (VouDate <= ?)) AS ClOwned,
       sum(QtyIn * (${counts})) AS InwQty, sum(QtyOut * (${counts})) AS OutQty,
       sum(max(0, Owned) * (${counts})) AS InwOwned, sum(max(0, -Owned) * (${counts})) AS OutOwned,
       max(VouDate <= ? AND (Owned < 0 OR QtyOut <> 0)) AS went
     FROM movements ${chosen.length ? '' : 'INDEXED BY movements_by_day'}
     WHERE ${['CompanyID = ?', "VouDate <> ''", 'VouDate >= ?', ...chosen.map(([sql]) => sql)].join(' AND ')}
     GROUP BY ${byShelf}`,
    ...Array<string>(7).fill(to),
    context.place.CompanyID,
    from,
    ...chosen.flatMap(([, ...values]) => values),
  ];
}

/**
 * Which shelves count: all that ever held something, or only those on which something lies or has moved since the period began. Shelves
 * that were emptied long ago say nothing to most lists, and there are more of them each year.
 */
type Wanted = 'ever used' | 'in use' | 'in use, with batches';

const conditions: Record<Wanted, Clause[]> = {
  'ever used': [],
  'in use': [['(lying.Qty <> 0 OR lying.Owned <> 0 OR moved.ProductID IS NOT NULL)']],
  get 'in use, with batches'() {
    return [...this['in use'], ['BatchID > 0'] as Clause];
  },
};

/** The shelves with the chosen products at the chosen places. */
export function shelvesOf(request: Request, wanted: Wanted = 'ever used'): Shelf[] {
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
         lying.Owned - coalesce(moved.Owned, 0) AS OpOwned, lying.Owned - coalesce(moved.Owned - ClOwned, 0) AS ClOwned,
         coalesce(went, 0) AS went${isWeighed ? `, ${weights.join(', ')}` : ''}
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
  const came = worthOfInward(request);
  return [...goodsThere]
    .flatMap(([goods, own]) => {
      const inward = own.map((row) => came.get(shelfOf(row)) ?? 0);
      const each = inward.reduce((sum, worth) => sum + worth, 0) / (add(own, 'InwOwned') || 1);
      const inBooks = own.map(({ OpOwned, ClOwned }) => ClOwned - OpOwned);
      sums.forEach((field, index) => followUnbilled(context.database, company, own, field, days[index]));
      const [opening, closing] = sums.map((field, index) =>
        divide(
          worths.get(goods)?.[index] ?? 0,
          own.map((row) => Math.max(0, roundTo(row[field], 4))),
        ),
      );
      return own.map((row, index) => {
        // Goods that are sent on before their bill comes take nothing along. With it they are worth something where they lie.
        const followed = (row.ClOwned - row.OpOwned - inBooks[index]) * each;
        const [OpAmount, ClAmount, InwAmount] = [opening[index], closing[index], roundTo(inward[index] + followed, 2)];
        const rest = roundTo(OpAmount + InwAmount - ClAmount, 2);
        const [OutAmount, Revaluation] = row.went ? [rest, 0] : [0, rest];
        return Object.assign(row, { OpAmount, InwAmount, OutAmount, ClAmount, Revaluation });
      });
    })
    .filter(isShown(request)) as Shelf[];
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

/** The ids of the chosen products; undefined where all are. */
const chosenOf = ({ products, someProducts }: Request): number[] | undefined =>
  someProducts ? [...products.keys()] : undefined;

/** What came in on each shelf in the period: goods that were bought with what was paid, others by how the worth of all rose. */
function worthOfInward(request: Request): Map<string, number> {
  const { context, from, to } = request;
  const chosen = chosenOf(request);
  const rows = rowsWhere(
    context,
    [
      'SELECT ProductID, BatchID, LocationID, WarehouseID, sum(Cost) AS paid, count(*) - count(Cost) AS others FROM movements',
    ],
    [
      ['CompanyID = ? AND VouDate BETWEEN ? AND ? AND Owned > 0', context.place.CompanyID, from, to],
      ...(chosen ? [among('ProductID', chosen)] : []),
    ],
    'GROUP BY ProductID, BatchID, LocationID, WarehouseID',
  );
  const came = new Map<string, number>(rows.map((row) => [shelfOf(row), roundTo(row.paid ?? 0, 2)]));
  const others = new Set(rows.filter((row) => row.others).map(({ ProductID }): number => ProductID));
  for (const flow of others.size ? flowsOf(request, ({ Owned, Cost }) => Owned > 0 && Cost === null, [...others]) : [])
    came.set(shelfOf(flow), roundTo((came.get(shelfOf(flow)) ?? 0) + flow.InwAmount, 2));
  return came;
}

/**
 * The movements of the chosen goods in the period, one product after the other, each with the worth of what moved by it.
 * What was bought comes in with what was paid. Other goods are worth what all of them are worth more or less by it, and
 * goods that only change their place take their part of that along. A condition can leave out those that nobody asks for.
 */
export function flowsOf(request: Request, fits?: (flow: Data) => unknown, chosen = chosenOf(request)): Flow[] {
  const { context, from, to } = request;
  const company = context.place.CompanyID;
  const owned = ownedOn(context.database, company, later(from, -1), chosen);
  const rows = eachWhere(
    context,
    [
      `SELECT flow.*, ${documentOf('flow')}, iif(SentVouID IS NOT NULL, VoucherType, NULL) AS BilledBy, FullNo, AccountID
       FROM movements AS flow LEFT JOIN vouchers ON flow.VouDate >= ? AND vouchers.VouID = flow.VouID`,
      from,
    ],
    [
      ['flow.CompanyID = ? AND flow.VouDate <= ? AND (Cost IS NOT NULL OR flow.VouDate >= ?)', company, to, from],
      ...(chosen ? [among('ProductID', chosen)] : []),
    ],
    'ORDER BY ProductID, BatchID, flow.VouDate, flow.VouID, MovementID',
  );
  const shown = isShown(request);
  const flows: Flow[] = [];
  const value = (row: Data, change: number) => {
    row.InwAmount = row.Owned > 0 ? change : 0;
    row.OutAmount = row.Owned < 0 ? -change : 0;
  };
  let [goods, pile, pieces] = ['', new Pile(), 0];
  // Goods that were sent on before they were bought take along what the next ones cost.
  let unbought: Data[] = [];
  for (const row of rows) {
    const key = keyOf(row as Shelf);
    if (key !== goods) [goods, pile, pieces, unbought] = [key, new Pile(), owned.get(key) ?? 0, []];
    const { Owned, Cost } = row;
    const isBefore = row.VouDate < from;
    if (!isBefore) pieces = roundTo(pieces + Owned, 4);
    if (Cost !== null) pile.buy(row);
    if (Cost && Owned > 0) {
      for (const sent of unbought) value(sent, roundTo((Cost * sent.Owned) / Owned, 2));
      unbought = [];
    }
    // What a year end says of goods moves none of them.
    if (isBefore || (Cost !== null && !Owned) || !shown(row) || (fits && !fits(row))) continue;
    const isSent = transfers.includes(row.VoucherType);
    value(row, Cost ?? (isSent ? pile.part(pieces, Owned) : pile.change(pieces, Owned)));
    if (isSent && !row.InwAmount && !row.OutAmount) unbought.push(row);
    flows.push(row as Flow);
  }
  return flows;
}

/** What the pieces on some shelves are worth at such a rate. */
export const worthBy = (rateOf: RateOf, product: Data, shelves: readonly Shelf[], field: keyof Shelf): number =>
  shelves.reduce((worth, shelf) => worth + Number(shelf[field]) * rateOf(product, shelf.BatchID), 0);
