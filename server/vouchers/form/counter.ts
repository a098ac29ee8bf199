import { takesInactive } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { mayChangeRates } from '../../masters/business/roles.ts';
import { pieceNameOf } from '../../masters/goods/units.ts';
import { countOfPieces, gramsInOne, isByWeight, onePieceOf, piecesIn } from '../../masters/goods/weighed-pieces.ts';
import { partyOf } from '../../masters/parties/gst-party.ts';
import { lockOf, lotsOf, tooFew } from '../batches/batches-in-stock.ts';
import { batchesNamed, batchOf, splitsOfRow, takesFromOne } from '../batches/batches-of-rows.ts';
import { findChosen, findCode } from '../batches/scanned-codes.ts';
import { rowsOfBatches, standsAlone } from '../prices/a-row-for-each-price.ts';
import { priceInPiece } from '../prices/price-of-a-piece.ts';
import { dateOf } from '../record/requests.ts';
import { kindIn } from '../record/series.ts';
import { billingID } from '../record/stored-rows.ts';
import { piecesOf } from '../record/sums-of-rows.ts';
import type { ScreenState } from '../record/voucher.ts';
import { usualSource } from '../stock/warehouses-of-rows.ts';
import { weightsOfRow } from '../stock/weights-of-rows.ts';
import { hasMoved, type Lot } from '../stock/where-goods-lie.ts';
import { onePieceBack, sourceOf, takesBack, withBack } from './goods-back.ts';
import { productRow } from './product-rows.ts';

/** A bill at the counter: its rows, and how these are divided over batches. */
export interface Bill {
  rows: BDDTO[];
  batches: Data[];
}

/**
 * A code is on the bill, or the person has to choose one of several batches, or one of several bills from which it comes back, or
 * it can't be sold. `told` is what he shall know of it.
 */
type Outcome = Bill &
  ({ product: number; told?: string } | { choose: number } | { lines: Data[] } | { problem: string });

/** The article and batch that somebody means: those that he has chosen from the list, or what his code stands for. */
function meant(
  context: Context,
  state: ScreenState,
  comesBack: boolean,
): { product: Data; batch?: Data } | { problem: string } {
  const { store } = context;
  const chosen = batchOf(store, state.BatchID);
  if (chosen && 'ProductID' in chosen) return { product: store.get('Product', chosen.ProductID)!, batch: chosen };
  const withInactive = comesBack || takesInactive(kindIn(context, state));
  const found = number(state.ProductID)
    ? findChosen(context, state.ProductID, withInactive)
    : findCode(context, state.TxtProductCodeText, withInactive);
  if ('problem' in found) return found;
  const { product, batch, isOfBatch } = found;
  // Goods without a batch are known by the code of their product alone.
  if (chosen) return { product, batch: { ...chosen, ProductID: product.ProductID } };
  // That code leads to the only batch that lies here. What comes back may be of one that is sold out.
  return { product, batch: comesBack && !isOfBatch ? undefined : batch };
}

/**
 * Bills what a code stands for: one more of its line, or a new one. Goods that come back stand on lines of their own. A batch
 * that was chosen already, with its warehouse and how many leave, stands in the state.
 */
export function withCode(context: Context, state: ScreenState, bill: Bill): Outcome {
  const comesBack = takesBack(state, kindIn(context, state));
  const found = meant(context, state, comesBack);
  if ('problem' in found) return { ...bill, problem: found.problem };
  const { product, batch } = found;
  if (!comesBack) return withSold(context, state, bill, product, batch);
  refuseExchange(context, number(state.AMDto?.AccountID));
  const source = sourceOf(context, state, { ProductID: product.ProductID, BatchID: batch?.BatchID }, bill.rows);
  if ('told' in source) return { told: source.told, ...withUnknown(context, state, bill, product, batch) };
  if (!('choice' in source)) return { ...bill, ...source };
  const count = onePieceBack(context, source.choice);
  return { ...bill, rows: withBack(context, state, bill.rows, source.choice, count), product: product.ProductID };
}

/** How many of a batch were chosen for an article, or one: a piece that is sold by its weight leaves whole. */
function countIn(context: Context, state: ScreenState, { batches }: Bill, batch?: Data): number {
  const chosen = number(state.BatchID) && number(state.BilledQty);
  if (chosen || !isByWeight(context.store, batch)) return chosen || 1;
  const [lot] = takesBack(state, kindIn(context, state)) ? [] : lotsFor(context, state, batch);
  // The last coin takes along what its weight was rounded by.
  const left = lot ? roundTo(lot.pieces - takenOf(lot, batches), 4) : 0;
  return onePieceOf(context.store, batch, left > 0 ? left : number(lot?.pieces)) || 1;
}

/** How much of a lot some rows take. */
const takenOf = (lot: Lot, batches: readonly Data[]): number =>
  batches
    .filter((own) => own.BatchID === lot.BatchID && own.QueryWarehouseID === lot.WarehouseID)
    .reduce((total, own) => total + piecesOf(own), 0);

/** Takes back what no bill here has out to this customer, such as goods from before the books began, at the price of today. */
function withUnknown(context: Context, state: ScreenState, bill: Bill, product: Data, batch?: Data): Outcome {
  const row: BDDTO = productRow(context, state, product.ProductID, { BatchID: batch?.BatchID });
  if (row.EnableBatchPopup && !batch) return { ...bill, choose: product.ProductID };
  if (!batch && gramsInOne(context.store, product)) return withLoose(context, state, bill, row);
  const line = lineFor(context, state, bill.rows, row, batch);
  const counted = { ...line, EnableBatchPopup: false, Qty: number(line.Qty) - countIn(context, state, bill, batch) };
  const weighed = { ...counted, ...weightsOfRow(context.store, counted, batch ? [counted] : []) };
  return { ...bill, rows: put(bill.rows, line, weighed), product: product.ProductID };
}

/** Bills one more of an article, or so many of a batch as were chosen. */
function withSold(context: Context, state: ScreenState, bill: Bill, product: Data, batch?: Data): Outcome {
  const { store } = context;
  const lock = lockOf(kindIn(context, state), batch, dateOf(state));
  if (lock) return { ...bill, problem: lock };
  const row: BDDTO = productRow(context, state, product.ProductID, { BatchID: batch?.BatchID });
  if (row.EnableBatchPopup && !batch) {
    const isHere = lotsOf(context, state, row).some(({ BatchID }) => isFree(context, state, BatchID));
    return isHere
      ? { ...bill, choose: product.ProductID }
      : { ...bill, problem: `No batch of "${product.ProductName}" that can be sold is in stock here.` };
  }

  const ordered = batch && orderFor(context, state, bill, batch);
  if (ordered) return withOrdered(context, state, bill, ordered, batch);
  if (!batch && gramsInOne(store, product)) return withLoose(context, state, bill, row);
  const line = lineFor(context, state, bill.rows, row, batch);
  const count = countIn(context, state, bill, batch);
  const isDivided = !!row.EnableBatchPopup;
  const counted: BDDTO = { ...line, EnableBatchPopup: isDivided, Qty: number(line.Qty) + count };
  const others = bill.batches.filter((split) => split.BillingID !== line.BillingID);
  const before = isDivided ? [...others, ...splitsOfRow(state, line, bill.batches)] : bill.batches;
  const batches = batch && isDivided ? withPieces(context, state, before, counted, batch, count) : before;
  const taker = !batches && bill.rows.find((other) => isOrdered(state, bill, other, batch!));
  if (taker) {
    const told = `"${batch!.BatchName}" was ordered, and is on the bill.`;
    // A rate that is typed with a label is for that piece, and not for others in its row.
    const isAlone = piecesOf(taker) === count;
    const rows = isAlone ? put(bill.rows, taker, atTypedRate(context, state, taker, batch)) : bill.rows;
    return { ...bill, rows, product: product.ProductID, told };
  }
  if (!batches) return { ...bill, problem: notEnough(context, state, batch!) };
  const own = batches.filter((split) => split.BillingID === counted.BillingID);
  const weighed: BDDTO = { ...counted, ...(own.length && batchesNamed(own)), ...weightsOfRow(store, counted, own) };
  return { rows: put(bill.rows, line, weighed), batches, product: product.ProductID };
}

/**
 * Nobody knows what loose gold weighs before it lies on the scales. Its row begins without a quantity: the counter leads there, and
 * saves nothing without.
 */
function withLoose(context: Context, state: ScreenState, bill: Bill, row: BDDTO): Outcome {
  const { rows } = bill;
  const line = { ...lineFor(context, state, [], row), SNo: rows.length + 1 };
  const isWaiting = rows.some(
    ({ ProductID, Qty, IsReturn }) =>
      ProductID === row.ProductID && !number(Qty) && isOn(IsReturn) === isOn(line.IsReturn),
  );
  return { ...bill, rows: isWaiting ? rows : [...rows, line], product: number(row.ProductID) };
}

/** Whether a row has come from an order, and nobody has said yet which batch of its goods leaves. */
const waitsFor = (state: ScreenState, { batches }: Bill, row: BDDTO, { ProductID }: Data): boolean =>
  row.ProductID === ProductID &&
  number(row.RefBillingID) > 0 &&
  number(row.Qty) > 0 &&
  !number(row.Free) &&
  isOn(row.EnableBatchPopup) &&
  !splitsOfRow(state, row, batches).length;

/** The row of an order that takes a batch: for a piece with a weight of its own the nearest to that, else the first. */
function orderFor(context: Context, state: ScreenState, bill: Bill, batch: Data): BDDTO | undefined {
  const waiting = bill.rows.filter((row) => waitsFor(state, bill, row, batch));
  if (!isByWeight(context.store, batch) || piecesIn(batch) > 1) return waiting[0];
  const weight = countIn(context, state, bill, batch);
  const distance = (row: BDDTO) => Math.abs(piecesOf(row) - weight);
  return waiting.toSorted((one, other) => distance(one) - distance(other))[0];
}

/** Whether a row has come from an order, also with what is free, and a batch leaves with it. */
const isOrdered = (state: ScreenState, { batches }: Bill, row: BDDTO, { BatchID }: Data): boolean =>
  number(row.RefBillingID) > 0 &&
  number(row.Qty) >= 0 &&
  splitsOfRow(state, row, batches).some((split) => split.BatchID === BatchID);

/**
 * A row at the rate that somebody has typed above all rows, if he may change rates. What is typed before a piece is chosen is for its
 * metal, as on an order, and holds for this sale whatever was agreed before.
 */
function atTypedRate(context: Context, state: ScreenState, row: BDDTO, batch?: Data): BDDTO {
  const typed = mayChangeRates(context) && number(state.TxtRateText);
  const { Conversion, ForexRate: worth } = row;
  return typed
    ? { ...row, ...priceInPiece(context.store, batch, typed, { Conversion, worth }), IsRateTyped: true }
    : row;
}

/**
 * The label of a piece that was ordered says which one it is: the row of the order takes it, at the price that was agreed. What else
 * was ordered there waits in a row of its own.
 */
function withOrdered(context: Context, state: ScreenState, bill: Bill, ordered: BDDTO, batch: Data): Outcome {
  const count = countIn(context, state, bill, batch);
  const row = atTypedRate(context, state, { ...ordered, Qty: count }, batch);
  const batches = withPieces(context, state, bill.batches, row, batch, count);
  if (!batches) return { ...bill, problem: notEnough(context, state, batch) };
  const isOwn = ({ BillingID }: Data) => BillingID === row.BillingID;
  const filled = rowsOfBatches(context, state, row, batches.filter(isOwn));
  // What is weighed never meets its order exactly. Only of coins can one of 16 g ask for two.
  const isLast = isByWeight(context.store, batch) && countOfPieces(context.store, batch, piecesOf(ordered)) === 1;
  const left = isLast ? 0 : roundTo(number(ordered.Qty) - count, 4);
  const rest = left > 0 ? [{ ...ordered, BillingID: billingID(context), Qty: left }] : [];
  return {
    rows: bill.rows
      .flatMap((other) => (other === ordered ? [...filled.rows, ...rest] : other))
      .map((other, index) => ({ ...other, SNo: index + 1 })),
    batches: [...batches.filter((split) => !isOwn(split)), ...filled.batches],
    product: batch.ProductID,
  };
}

/** The rows with one in its new state, which may be new itself. */
const put = (rows: readonly BDDTO[], line: BDDTO, changed: BDDTO): BDDTO[] =>
  rows.includes(line) ? rows.map((other) => (other === line ? changed : other)) : [...rows, changed];

/** Whoever has a GST number needs a credit note with a number of its own, which names the invoice. */
export function refuseExchange({ store }: Context, buyer: number): void {
  if (partyOf(store, buyer, '').GSTNo)
    throw new Refusal('This customer has a GST number. Take the goods back by a sale return: it is a credit note.');
}

const isFree = (context: Context, state: ScreenState, BatchID: number): boolean =>
  !lockOf(kindIn(context, state), context.store.get('Batch', BatchID), dateOf(state));

/** The line on which an article is billed already, at the same rate; else a new one without a quantity. */
function lineFor(context: Context, state: ScreenState, rows: readonly BDDTO[], row: BDDTO, batch?: Data): BDDTO {
  const { database, store } = context;
  const kind = kindIn(context, state);
  const comesBack = takesBack(state, kind);
  // Of old gold nobody pays for the making.
  const { Rate = 0, MetalRate } = atTypedRate(context, state, row, comesBack ? undefined : batch);
  const { BatchID = 0, BatchName = '' } = batch ?? {};
  // Each box that is weighed lies on the scales by itself. Only pieces whose label tells their weight leave whole.
  const isMeasured = number(store.get('Product', row.ProductID)?.Decimals) > 0 && !isByWeight(store, batch);
  // The quantity that is typed after the name of an article is only that of this one.
  const isAlone = isMeasured || isOn(state.IsNamed);
  // Batches that somebody has chosen from the list stand together where they cost the same, as they do at the desk.
  const isJoined = ({ EnableBatchPopup, MRP }: BDDTO) =>
    number(state.BatchID) &&
    isOn(EnableBatchPopup) &&
    MRP === row.MRP &&
    !takesFromOne(store) &&
    !standsAlone(context, state, row, BatchID);
  // Goods that left with a note, and those that come back from a bill, are no more than they were there.
  const isOpen = ({ RefBillingID }: BDDTO) =>
    !(comesBack && number(RefBillingID)) && !hasMoved(database, RefBillingID, kind);
  // Who has named somebody in a row means all of that row.
  const isOfSame = ({ SalesPersonUserID: id }: BDDTO) => !number(id) || id === state.TDTO?.SalesPersonUserID;
  const known = rows.find(
    (other) =>
      !isAlone &&
      isOfSame(other) &&
      other.ProductID === row.ProductID &&
      (number(other.BatchID) === BatchID || isJoined(other)) &&
      number(other.Rate) === Rate &&
      Math.sign(number(other.Qty)) === (comesBack ? -1 : 1) &&
      !other.DeliveryDateTime &&
      isOpen(other),
  );
  return (
    known ?? {
      ...row,
      SNo: rows.length + 1,
      BillingID: billingID(context),
      BatchID,
      BatchName,
      Rate,
      MetalRate,
      // Another customer or price list changes nothing of what was paid.
      IsRateTyped: comesBack || Rate !== row.Rate,
      IsReturn: comesBack,
      Qty: 0,
    }
  );
}

/**
 * So many more of a row are taken from where its batch lies: from the warehouse that somebody chose, else from that of the
 * voucher, else from any other. Answers nothing where too few are left.
 */
function withPieces(
  context: Context,
  state: ScreenState,
  batches: readonly Data[],
  row: BDDTO,
  batch: Data,
  count: number,
): Data[] | undefined {
  const { BatchID, BatchName, ProductID } = batch;
  const pieces = count * (number(row.Conversion) || 1);
  const lot = lotsFor(context, state, batch).find((own) => roundTo(own.pieces - takenOf(own, batches), 4) >= pieces);
  if (!lot) return undefined;
  const isOwn = (own: Data) =>
    own.BillingID === row.BillingID && own.BatchID === BatchID && own.QueryWarehouseID === lot.WarehouseID;
  if (batches.some(isOwn)) return batches.map((own) => (isOwn(own) ? { ...own, Qty: number(own.Qty) + count } : own));
  const { BillingID, Conversion } = row;
  const QueryWarehouseID = lot.WarehouseID;
  return [...batches, { BillingID, ProductID, BatchID, BatchName, QueryWarehouseID, Qty: count, Free: 0, Conversion }];
}

/** Where a batch lies, in the order in which it is taken from there. */
function lotsFor(context: Context, state: ScreenState, { ProductID, BatchID }: Data): Lot[] {
  const lots = lotsOf(context, state, { ProductID }).filter((lot) => lot.BatchID === BatchID);
  const chosen = number(state.WarehouseID);
  if (chosen) return lots.filter((lot) => lot.WarehouseID === chosen);
  const usual = usualSource(context, state, ProductID);
  return lots.toSorted((one, other) => Number(other.WarehouseID === usual) - Number(one.WarehouseID === usual));
}

function notEnough(context: Context, state: ScreenState, batch: Data): string {
  const pieces = lotsFor(context, state, batch).reduce((total, lot) => total + lot.pieces, 0);
  return tooFew(pieces, batch.BatchName, pieceNameOf(context.store, batch.ProductID));
}
