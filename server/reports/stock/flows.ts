import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { later } from '../../basics/time.ts';
import { ids } from '../../basics/values.ts';
import { damageWarehouses } from '../../masters/goods/warehouses.ts';
import { transfers } from '../../vouchers/stock/cost-of-pieces.ts';
import { type Goods, keyOf, ownedOn } from '../../vouchers/stock/worth.ts';
import { among, type Clause, eachWhere } from '../shared/clauses.ts';
import type { Request } from '../shared/request.ts';
import { documentOf, locationsAsked } from './movements.ts';
import { Pile } from './pile.ts';

/** One movement of goods with what came in or went out by it, and the voucher to which it belongs. */
export interface Flow extends Data {
  InwAmount: number;
  OutAmount: number;
  /** So many of its pieces were sold or used before they were bought: what they cost is not known yet. */
  Unbought: number;
}

/** Whether the report knows these goods, and asks for this place. Damaged goods are those in warehouses for them. */
export function isShown(request: Request): (row: Data) => boolean {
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

/** The ids of the chosen products; undefined where all are. */
export const chosenOf = ({ products, someProducts }: Request): number[] | undefined =>
  someProducts ? [...products.keys()] : undefined;

/** Whether goods only change their place by a movement. */
export const isSent = ({ VoucherType }: Data): boolean => transfers.includes(VoucherType);

/** The movements of the chosen goods at the places that the report asks for. A condition can leave out those that nobody needs. */
export function flowsOf(request: Request, fits: (flow: Flow) => unknown = () => true, chosen?: number[]): Flow[] {
  const shown = isShown(request);
  const flows: Flow[] = [];
  for (const own of flowsOfGoods(request, chosen))
    for (const flow of own) if (shown(flow) && fits(flow)) flows.push(flow);
  return flows;
}

/**
 * The movements of the chosen goods in the period at all places, those of one article or batch together, each with the worth of what moved
 * by it. What was bought comes in with what was paid. Other goods are worth what all of them are worth more or less by it, and goods that
 * only change their place take their part of that along.
 */
export function* flowsOfGoods(request: Request, chosen = chosenOf(request)): Generator<Flow[]> {
  const { context, from, to } = request;
  const company = context.place.CompanyID;
  const owned = ownedOn(context.database, company, later(from, -1), chosen);
  // What was ever bought says what goods cost that moved, and there is far more of others.
  const movedSince: Clause = [
    `ProductID IN (SELECT ProductID FROM movements INDEXED BY movements_by_day
       WHERE CompanyID = ? AND VouDate <> '' AND VouDate >= ?)`,
    company,
    from,
  ];
  const rows = eachWhere(
    context,
    [
      `SELECT flow.*, ${documentOf('flow')}, iif(SentVouID IS NOT NULL, VoucherType, NULL) AS BilledBy, FullNo, AccountID
       FROM movements AS flow LEFT JOIN vouchers ON flow.VouDate >= ? AND vouchers.VouID = flow.VouID`,
      from,
    ],
    [
      ['flow.CompanyID = ? AND flow.VouDate <= ? AND (Cost IS NOT NULL OR flow.VouDate >= ?)', company, to, from],
      chosen ? among('ProductID', chosen) : movedSince,
    ],
    'ORDER BY ProductID, BatchID, flow.VouDate, flow.VouID, MovementID',
  );
  const value = (row: Data, change: number) => {
    row.InwAmount = row.Owned > 0 ? change : 0;
    row.OutAmount = row.Owned < 0 ? -change : 0;
  };
  let [goods, pile, pieces] = ['', new Pile(), 0];
  let flows: Flow[] = [];
  // Goods that were sent on before they were bought take along what the next ones cost.
  let unbought: Data[] = [];
  for (const row of rows) {
    const key = keyOf(row as Goods & Data);
    if (key !== goods) {
      if (flows.length) yield flows;
      [goods, pile, pieces, flows, unbought] = [key, new Pile(), owned.get(key) ?? 0, [], []];
    }
    const { Owned, Cost } = row;
    const isBefore = row.VouDate < from;
    if (!isBefore) pieces = roundTo(pieces + Owned, 4);
    if (Cost !== null) pile.buy(row);
    if (Cost && Owned > 0) {
      for (const sent of unbought) value(sent, roundTo((Cost * sent.Owned) / Owned, 2));
      unbought = [];
    }
    // What a year end says of goods moves none of them.
    if (isBefore || (Cost !== null && !Owned)) continue;
    const sent = isSent(row);
    value(row, Cost ?? (sent ? pile.part(pieces, Owned) : pile.change(pieces, Owned)));
    if (sent && !row.InwAmount && !row.OutAmount) unbought.push(row);
    row.Unbought = sent || Cost !== null ? 0 : Math.max(0, Math.min(-pieces, -Owned));
    flows.push(row as Flow);
  }
  if (flows.length) yield flows;
}
