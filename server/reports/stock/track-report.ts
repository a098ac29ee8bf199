import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { daysBetween, dayText } from '../../basics/time.ts';
import { ownAccounts } from '../../masters/business/roles.ts';
import { keyOf } from '../../vouchers/stock/worth.ts';
import { rowsWhere } from '../shared/clauses.ts';
import { type Entry, goods, lying, product, productSummary, since } from '../shared/entry.ts';
import { agedUntil, type Report, type Request, round, withNumbers } from '../shared/request.ts';
import { sourcesOf } from '../shared/sources.ts';
import { placesOf } from '../shared/voucher-registers.ts';
import { batchFilter } from './batch-filter.ts';
import { batchMovement, ofBatches, withQuantities } from './batch-reports.ts';
import { batchAt, movementsOf, quantity } from './movements.ts';
import { type Pair, paired, returnedOf, withoutReturned } from './notes-and-returns.ts';
import { flowsOf } from './flows.ts';
import { taxInRates } from './own-rates.ts';
import type { Shelf } from './shelves.ts';
import { beginning, pricesPaid, selling } from './sold-goods.ts';

/** The goods of a row: each batch in it has a cost of its own, as each ring or telephone has. */
const partOf = ({ BillingID, BatchID }: Data): string => `${BillingID} ${BatchID}`;

/** A movement with which goods came, and what these were worth. */
interface Came {
  move: Data;
  worth: number;
}

/** What goods were worth when they came: what was paid for them, or what had been paid for those that came back. */
function worthOfComing(request: Request): Came[] {
  const { context, to } = request;
  const rows = rowsWhere(
    context,
    ['SELECT ProductID, BillingID, BatchID, Cost FROM movements'],
    [['CompanyID = ? AND VouDate <= ? AND Owned > 0', context.place.CompanyID, to]],
  );
  const isPaid = ({ Cost }: Data) => Cost !== null;
  // Few goods come without a price, and only for these the whole history has to be read.
  const others = new Set(rows.filter((row) => !isPaid(row)).map(({ ProductID }): number => ProductID));
  const flows = flowsOf({ ...request, from: beginning }, ({ Cost, Owned }) => Cost === null && Owned > 0, [...others]);
  return [
    ...rows.filter(isPaid).map((move) => ({ move, worth: move.Cost as number })),
    ...flows.map((move) => ({ move, worth: move.InwAmount })),
  ];
}

/** What a piece was worth when it came, by the part of a row with which it did: that of its bill, or that of a note before it. */
function worthOfPieces(request: Request, moves: readonly Data[]): Map<string, number> {
  const pieces = new Map<string, number>();
  const count = (counts: Map<string, number>, part: string, more: number) =>
    counts.set(part, (counts.get(part) ?? 0) + more);
  const came = moves.filter(({ QtyIn }) => QtyIn);
  for (const move of came) count(pieces, partOf(move), move.QtyIn);
  const coming = worthOfComing(request);
  const notes = sourcesOf(
    request.context,
    coming.map(({ move }) => move.BillingID),
  );
  const worth = new Map<string, number>();
  for (const { move, worth: own } of coming) {
    const note = pieces.has(partOf(move)) ? undefined : notes.get(move.BillingID);
    count(worth, partOf(note ? { ...move, BillingID: note } : move), own);
  }
  return new Map([...pieces].map(([part, counted]) => [part, (worth.get(part) ?? 0) / counted]));
}

/**
 * What pieces had cost that met nothing at their place: as much as those that lie too many elsewhere, because nobody entered that
 * they were sent there. Where none lie, it is not known yet.
 */
function costsOfUnmet(pairs: readonly Pair[], worth: ReadonlyMap<string, number>): Map<Pair, number> {
  const costs = new Map<Pair, number>();
  for (const own of Map.groupBy(pairs, ({ came, went }) => keyOf((came ?? went) as Shelf)).values()) {
    const lying = own.flatMap(({ came, went, pieces }) => (went ? [] : { move: came!, left: pieces })).reverse();
    for (const pair of own) {
      if (pair.came) continue;
      let [cost, rest] = [0, pair.pieces];
      while (rest > 0 && lying.length) {
        const lot = lying.at(-1)!;
        const pieces = Math.min(rest, lot.left);
        cost += pieces * (worth.get(partOf(lot.move)) ?? 0);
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
function leavings(request: Request, prices: ReturnType<typeof pricesPaid>) {
  const { accounts, context, from } = request;
  const users = context.store.names('User');
  const own = ownAccounts(context);
  // Whose role names some customers reads that pieces have left, and not for how much others bought them.
  const hidden = {
    OutInvNo: '',
    OutVouID: 0,
    SalesPerson: '',
    SalesRate: 0,
    SalesValue: 0,
    Profit: 0,
    ProfitPercent: 0,
  };
  return (move: Data, pieces: number, cost: number, came?: Data): Data => {
    const sold = selling.includes(move.VoucherType);
    const { price, billed, earlier } = (sold && prices.get(move.BillingID)) || {
      price: 0,
      billed: 0,
      earlier: 0,
    };
    const isNote = move.VoucherType.startsWith('Sale Challan');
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
      SalesQty: sold && move.VouDate >= from ? pieces : 0,
      SalesValue,
      CostValue,
      Profit,
      ProfitPercent: SalesValue ? round((Profit / SalesValue) * 100) : 0,
      // What waits for its bill has brought nothing yet, and still belongs to the business.
      ClAmount: round((isNote ? cost * (1 - earlier) - CostValue : 0) - (came ? 0 : cost)),
      OD: came ? daysBetween(came.VouDate, move.VouDate) : 0,
      ...(own && sold && !own.has(move.AccountID) && hidden),
    };
  };
}

/**
 * Follows goods from purchase to sale: a row for each part of a purchase that one sale took, one for what came back from a
 * customer, and one for what remains.
 */
const track: Report = (request) => {
  const { DTO, accounts, context, products, from } = request;
  if (isOn(DTO.ShowSummaryOnly)) return batchMovement(request);
  const until = agedUntil(request);
  const places = placesOf(request);
  const name = (id: number) => accounts.get(id)?.AccountName ?? '';
  const batches = context.store.names('Batch');
  const moves = withoutReturned(request, movementsOf(request));
  const returned = returnedOf(request, moves);
  const worth = worthOfPieces(request, moves);
  const worthOfPart = (came?: Data): number => (came && worth.get(partOf(came))) ?? 0;
  const prices = pricesPaid(request);
  const leaving = leavings(request, prices);
  const wants = batchFilter(request);
  const taxIn = taxInRates(context);
  // What went with a note is sold by its bill, which may come in a later month.
  const isOver = ({ BillingID, VoucherType, VouDate }: Data) =>
    VouDate < from && (VoucherType !== 'Sale Challan' || prices.get(BillingID)?.earlier === 1);

  const followed = [...Map.groupBy(moves, batchAt).values()].map((own) => ({ own, pairs: paired(own, returned) }));
  const unmet = costsOfUnmet(
    followed.flatMap(({ pairs }) => pairs.filter(({ came, went }) => !came || !went)),
    worth,
  );
  const rows = followed.flatMap(({ own, pairs }) => {
    const { ProductID, ProductCode, ProductName, SalesRate } = products.get(own[0].ProductID)!;
    const { LocationID, BatchID } = own[0];
    const earned = SalesRate / taxIn(ProductID);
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
        if (came && went && isOver(went)) return [];
        const PurchaseRate = round(worthOfPart(came));
        const ProfitPercent = earned ? round((1 - PurchaseRate / earned) * 100) : 0;
        const batch = { BatchID, VouID: came?.VouID, VouDate: came?.VouDate, SalesRate, ProfitPercent };
        if (!wants(batch, accounts.get(came?.AccountID))) return [];
        const value = round(unmet.get(pair) ?? pieces * worthOfPart(came));
        return [
          {
            ...shared,
            PurchaseRate,
            ...(came && {
              PurchaseQty: went && went.VouDate < from ? 0 : pieces,
              VouDate: dayText(came.VouDate),
              InvoiceNo: came.FullNo,
              Vendor: name(came.AccountID),
              InVouID: came.VouID,
            }),
            ...(went
              ? leaving(went, pieces, value, came)
              : { ClAmount: value, OD: Math.max(0, daysBetween(came!.VouDate, until)) }),
            ClQty: !went ? pieces : came ? 0 : -pieces,
          },
        ];
      }),
      ...back.map((move) => {
        const cost = -move.QtyIn * worthOfPart(move);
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
