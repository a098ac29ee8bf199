import { type Data, isOn } from '../../src/app/kit/data.ts';
import { daysBetween, dayText } from '../time.ts';
import { keyOf } from '../vouchers/worth.ts';
import { batchFilter } from './batch-filter.ts';
import { type Report, type Request, round, withNumbers } from './request.ts';
import { among, rowsWhere } from './clauses.ts';
import { batchMovement, ofBatches, withQuantities } from './batch-reports.ts';
import { type Entry, goods, lying, product, productSummary, since } from './entry.ts';
import { batchAt, movementsOf, quantity } from './movements.ts';
import { type Pair, paired, returnedOf, withoutReturned } from './pairs.ts';
import { flowsOf, type Shelf } from './shelves.ts';
import { beginning, pricesPaid, selling } from './sold.ts';
import { placesOf } from './voucher-registers.ts';

/** What rows were worth with which goods came: what was paid for them, or what had been paid for those that came back. */
function worthOfRows(request: Request): Map<number, number> {
  const { context, to } = request;
  const rows = rowsWhere(
    context,
    ['SELECT ProductID, BillingID, Cost FROM movements'],
    [['CompanyID = ? AND VouDate <= ? AND Owned > 0', context.place.CompanyID, to]],
  );
  const isPaid = ({ Cost }: Data) => Cost !== null;
  // Few goods come without a price, and only for these the whole history has to be read.
  const others = new Set(rows.filter((row) => !isPaid(row)).map(({ ProductID }): number => ProductID));
  const flows = flowsOf({ ...request, from: beginning }, ({ Cost, Owned }) => Cost === null && Owned > 0, [...others]);
  const worth = new Map<number, number>();
  const count = (row: number, more: number) => worth.set(row, (worth.get(row) ?? 0) + more);
  for (const { BillingID, Cost } of rows.filter(isPaid)) count(BillingID, Cost);
  for (const { BillingID, InwAmount } of flows) count(BillingID, InwAmount);
  return worth;
}

/** What a piece was worth when it came, by the row with which it did: that of its bill, or that of a note before it. */
function worthOfPieces(request: Request, moves: readonly Data[]): Map<number, number> {
  const pieces = new Map<number, number>();
  for (const { BillingID, QtyIn } of moves) if (QtyIn) pieces.set(BillingID, (pieces.get(BillingID) ?? 0) + QtyIn);
  const rows = worthOfRows(request);
  const billed = rowsWhere(
    request.context,
    ['SELECT BillingID, RefBillingID FROM items'],
    [among('RefBillingID', pieces.keys()), among('BillingID', rows.keys())],
  );
  for (const { BillingID, RefBillingID } of billed) {
    if (pieces.has(BillingID)) continue;
    rows.set(RefBillingID, (rows.get(RefBillingID) ?? 0) + rows.get(BillingID)!);
  }
  return new Map([...pieces].map(([row, count]) => [row, (rows.get(row) ?? 0) / count]));
}

/**
 * What pieces had cost that met nothing at their place: as much as those that lie too many elsewhere, because nobody entered that
 * they were sent there. Where none lie, it is not known yet.
 */
function costsOfUnmet(pairs: readonly Pair[], worth: ReadonlyMap<number, number>): Map<Pair, number> {
  const costs = new Map<Pair, number>();
  for (const own of Map.groupBy(pairs, ({ came, went }) => keyOf((came ?? went) as Shelf)).values()) {
    const lying = own.flatMap(({ came, went, pieces }) => (went ? [] : { move: came!, left: pieces })).reverse();
    for (const pair of own) {
      if (pair.came) continue;
      let [cost, rest] = [0, pair.pieces];
      while (rest > 0 && lying.length) {
        const lot = lying.at(-1)!;
        const pieces = Math.min(rest, lot.left);
        cost += pieces * (worth.get(lot.move.BillingID) ?? 0);
        rest = quantity(rest - pieces);
        lot.left = quantity(lot.left - pieces);
        if (!lot.left) lying.pop();
      }
      costs.set(pair, cost);
    }
  }
  return costs;
}

/** Tells of what left the shelf, or of what came back to it when the pieces are below zero. */
function leavings(request: Request) {
  const { accounts, context } = request;
  const users = context.store.names('User');
  const prices = pricesPaid(request);
  return (move: Data, pieces: number, cost: number, came?: Data): Data => {
    const sold = selling.includes(move.VoucherType);
    const { price, billed } = (sold && prices.get(move.BillingID)) || { price: 0, billed: 0 };
    const SalesValue = round(pieces * price);
    const CostValue = round(billed * cost);
    const Profit = round(SalesValue - CostValue);
    return {
      OutDate: dayText(move.VouDate),
      OutInvNo: move.FullNo,
      OutVouID: move.VouID,
      Customer: accounts.get(move.AccountID)?.AccountName ?? '',
      SalesPerson: users.get(move.SalesPersonUserID) ?? '',
      SalesRate: billed ? round(price / billed) : 0,
      SalesQty: sold ? pieces : 0,
      SalesValue,
      CostValue,
      Profit,
      ProfitPercent: SalesValue ? round((Profit / SalesValue) * 100) : 0,
      // What waits for its bill has brought nothing yet, and still belongs to the business.
      ClAmount: round((sold ? cost - CostValue : 0) - (came ? 0 : cost)),
      OD: came ? daysBetween(came.VouDate, move.VouDate) : 0,
    };
  };
}

/**
 * Follows goods from purchase to sale: a row for each part of a purchase that one sale took, one for what came back from a
 * customer, and one for what remains.
 */
const track: Report = (request) => {
  const { DTO, accounts, context, products, from, to } = request;
  if (isOn(DTO.ShowSummaryOnly)) return batchMovement(request);
  const places = placesOf(request);
  const name = (id: number) => accounts.get(id)?.AccountName ?? '';
  const batches = context.store.names('Batch');
  const moves = withoutReturned(request, movementsOf(request));
  const returned = returnedOf(request, moves);
  const worth = worthOfPieces(request, moves);
  const leaving = leavings(request);
  const wants = batchFilter(request);

  const followed = [...Map.groupBy(moves, batchAt).values()].map((own) => ({ own, pairs: paired(own, returned) }));
  const unmet = costsOfUnmet(
    followed.flatMap(({ pairs }) => pairs.filter(({ came, went }) => !came || !went)),
    worth,
  );
  const rows = followed.flatMap(({ own, pairs }) => {
    const { ProductID, ProductCode, ProductName, SalesRate } = products.get(own[0].ProductID)!;
    const { LocationID, BatchID } = own[0];
    const shared = {
      ...places(LocationID),
      ProductID,
      ProductCode,
      ProductName,
      BatchID,
      Batch: batches.get(BatchID) ?? '',
    };
    const back = own.filter(
      (move) =>
        move.QtyIn &&
        selling.includes(move.VoucherType) &&
        move.VouDate >= from &&
        wants({ ...move, SalesRate, ProfitPercent: 0 }, accounts.get(move.AccountID)),
    );
    return [
      ...pairs.flatMap((pair): Data[] => {
        const { came, went, pieces } = pair;
        if (went && went.VouDate < from) return [];
        const PurchaseRate = round(worth.get(came?.BillingID) ?? 0);
        const ProfitPercent = SalesRate ? round(((SalesRate - PurchaseRate) / SalesRate) * 100) : 0;
        const batch = { BatchID, VouID: came?.VouID, VouDate: came?.VouDate, SalesRate, ProfitPercent };
        if (!wants(batch, accounts.get(came?.AccountID))) return [];
        const value = round(unmet.get(pair) ?? pieces * (worth.get(came?.BillingID) ?? 0));
        return [
          {
            ...shared,
            PurchaseRate,
            ...(came && {
              PurchaseQty: pieces,
              VouDate: dayText(came.VouDate),
              InvoiceNo: came.FullNo,
              Vendor: name(came.AccountID),
              InVouID: came.VouID,
            }),
            ...(went
              ? leaving(went, pieces, value, came)
              : { ClAmount: value, OD: to < '9999' ? daysBetween(came!.VouDate, to) : 0 }),
            ClQty: !went ? pieces : came ? 0 : -pieces,
          },
        ];
      }),
      ...back.map((move) => {
        const cost = -move.QtyIn * (worth.get(move.BillingID) ?? 0);
        return { ...shared, ...leaving(move, -move.QtyIn, cost, move) };
      }),
    ];
  });
  return withNumbers(rows);
};

export const trackReport: Entry = {
  rows: track,
  options: [since, ...lying, goods, ofBatches],
  ...productSummary,
  parts: { ...product, ...productSummary.parts },
  ...withQuantities,
};
