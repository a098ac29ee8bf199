import { isInBatches } from '../../../src/app/core/constants/vocabulary.ts';
import { isReturn, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { number, only } from '../../basics/values.ts';
import { isStranger } from '../../masters/business/program-ledgers.ts';
import { mayChangeRates } from '../../masters/business/roles.ts';
import { unitsOf } from '../../masters/goods/products.ts';
import { gramsInOne, onePieceOf } from '../../masters/goods/weighed-pieces.ts';
import { besideRows, freeBackWith } from '../earlier/free-beside.ts';
import { linesToBill, openLine } from '../earlier/open-lines.ts';
import { type LinePart, numbered, partsOf, toldLine } from '../earlier/pending-lines.ts';
import {
  areAlike,
  buyerIn,
  hasBought,
  lastBuyer,
  keptAtFoot,
  leftBeside,
  type SoldGoods,
  type SoldLine,
  soldLines,
  wasEverSold,
} from '../earlier/sold-lines.ts';
import { rateBack } from '../prices/worth-of-returns.ts';
import { currencyOf } from '../record/currency.ts';
import { kindIn } from '../record/series.ts';
import { billingID } from '../record/stored-rows.ts';
import { piecesOf } from '../record/sums-of-rows.ts';
import type { ScreenState } from '../record/voucher.ts';
import { weightsOfRow } from '../stock/weights-of-rows.ts';
import { olderLines } from './older-goods.ts';
import { inUnit, productRow } from './product-rows.ts';

/*
 * Goods that come back over the counter, in rows below zero. Each names the line of the bill that sold it, and is worth what was
 * paid there.
 */

/** Whether the counter takes back what is scanned or chosen now. */
export const takesBack = (state: ScreenState, kind: VoucherKind): boolean =>
  !!kind.pos && state.CmbTypeText === 'RETURN';

/** Whether somebody has chosen lines of which goods come back. Nothing else goes on with a bill at the counter. */
export const areBack = (state: ScreenState, kind: VoucherKind, lines: readonly Data[]): boolean =>
  takesBack(state, kind) || (!!kind.pos && lines.some(({ VoucherType }) => VoucherType === 'Sale'));

/** What can come back of one line, in one batch where it has any, counted in a unit. */
interface Choice extends LinePart {
  line: SoldLine;
  UnitID?: number;
}

/**
 * In which units goods come back over the counter that were sold in a pack: whoever scans a soap out of a box of ten may bring one or
 * all of them.
 */
function unitsBack(context: Context, state: ScreenState, choice: Choice): Choice[] {
  const { row } = choice.line;
  const holds = number(row.Conversion) || 1;
  const [piece] = unitsOf(context.store.get('Product', row.ProductID) ?? {});
  if (!kindIn(context, state).pos || holds === 1 || piece.UnitID === row.UnitID) return [choice];
  // The piece that was scanned comes first.
  const pieces = { ...choice, UnitID: piece.UnitID, open: piecesOf({ Qty: choice.open, Conversion: holds }) };
  return choice.open < 1 ? [pieces] : [pieces, choice];
}

/** How much of a unit of its line one of a choice is: a soap is a tenth of its box. */
const shareOf = ({ line: { row }, UnitID }: Pick<Choice, 'line' | 'UnitID'>): number =>
  row.UnitID === UnitID ? 1 : 1 / (number(row.Conversion) || 1);

/** What a party can bring back of some goods, without what the rows of this bill take back already. */
function choicesOf(context: Context, state: ScreenState, goods: SoldGoods, rows: readonly BDDTO[]): Choice[] {
  const except = number(state.TDTO?.VouID);
  const choices = soldLines(context, kindIn(context, state), state.AMDto?.AccountID, goods, except).flatMap((line) => {
    const here = rows.filter((row) => row.RefBillingID === line.BillingID);
    const whole = leftBeside(line.Pending, line.row, here);
    return partsOf(context, line, except)
      .filter(({ BatchID }) => !(number(goods.BatchID) > 0) || BatchID === goods.BatchID)
      .map(({ BatchID, open }) => {
        const ofBatch = here.filter((row) => number(row.BatchID) === BatchID);
        const { UnitID } = line.row;
        return { line, BatchID, UnitID, open: Math.min(whole, leftBeside(open, line.row, ofBatch)) };
      })
      .filter(({ open }) => open > 0)
      .flatMap((choice) => unitsBack(context, state, choice));
  });
  // What was free in a row of its own comes back after what its bill charged for.
  const paid = new Set(choices.filter(({ line }) => number(line.row.Qty)).map(({ line }) => line.VouID));
  return choices.filter(({ line }) => number(line.row.Qty) || !paid.has(line.VouID));
}

/**
 * What holds for goods of which nobody here has any out: they cannot come back, or come back at the price of today, which is told.
 * `asks` says that somebody shall confirm it before he pays for them.
 */
type NothingOut = { problem: string } | { told: string; asks: boolean };

/** Where goods come from that somebody brings back: one line, several to choose from, or none. */
type Source = { choice: Choice } | { lines: Data[] } | NothingOut;

/** Looks for the line that sold some goods. Where it makes no difference to a stranger, the last one is taken. */
export function sourceOf(context: Context, state: ScreenState, goods: SoldGoods, rows: readonly BDDTO[]): Source {
  const party = buyerIn(context, state.AMDto?.AccountID);
  const isOfStranger = isStranger(context.store, party);
  const choices = choicesOf(context, state, goods, rows);
  const lines = choices.map(({ line }) => line);
  const isClear = choices.every(({ BatchID, UnitID }) => !BatchID && UnitID === choices[0].UnitID);
  const isSame = isOfStranger && isClear && areAlike(context, lines);
  // Who is chosen as the seller loses what he earned with it.
  const seller = number(state.TDTO?.SalesPersonUserID);
  const own = isSame && seller && choices.find(({ line }) => line.SoldByUserID === seller);
  if (choices.length === 1 || (choices.length && isSame)) return { choice: own || choices[0] };
  if (choices.length) {
    const currency = currencyOf(context.store, state.TDTO);
    // Whoever looks at the bill that is shown to him finds there what was paid in the end.
    const told = ({ line, UnitID, ...part }: Choice) => {
      const share = shareOf({ line, UnitID });
      const shown = toldLine(context, line, part, currency);
      return {
        ...shown,
        UnitID,
        UnitName: context.store.get('UnitName', UnitID)?.ComboName ?? '',
        Qty: roundTo(number(shown.Qty) / share, 4),
        Rate: roundTo(rateBack(context, state, line) * share, 8),
      };
    };
    return { lines: numbered(choices.map(told)) };
  }
  return nothingOut(context, kindIn(context, state), party, goods);
}

/**
 * From which lines goods can come that somebody types into a return, and what he shall know where there are none. He takes them as if
 * he had chosen them from the list that is offered with the party. Whoever has scanned a label means that batch. For a name alone, he
 * is asked where batches lie here that no bill tells of.
 */
export function linesBack(context: Context, state: ScreenState, row: BDDTO, rows: readonly BDDTO[]): Data {
  const { ProductID, BatchID } = row;
  const others = rows.filter(({ BillingID }) => !number(BillingID) || BillingID !== row.BillingID);
  if (!number(state.AMDto?.AccountID) || number(row.RefBillingID)) return { SoldLines: [], POSAlertMessage: '' };
  const source = sourceOf(context, state, { ProductID, BatchID }, others);
  if ('problem' in source) throw new Refusal(source.problem);
  const lines = linesIn(context, state, source);
  const older = lines.length && !number(BatchID) ? olderLines(context, state, number(ProductID), others) : [];
  return {
    SoldLines: numbered([...lines, ...older]),
    POSAlertMessage: 'told' in source ? source.told : '',
  };
}

/** The lines of a source, as somebody chooses from them. */
function linesIn(context: Context, state: ScreenState, source: Source): Data[] {
  if ('lines' in source) return source.lines;
  if (!('choice' in source)) return [];
  const { line, ...part } = source.choice;
  const told = toldLine(context, line, part, currencyOf(context.store, state.TDTO));
  return numbered([{ ...told, Whole: onePieceBack(context, source.choice) }]);
}

/** How much comes back of a line with one piece, where nobody says it: of what is sold by its weight the whole chain, or one coin. */
export function onePieceBack({ store }: Context, { line: { row }, BatchID, open }: Choice): number {
  if (!gramsInOne(store, store.get('Product', row.ProductID))) return 1;
  const batch = store.get('Batch', BatchID);
  return batch ? onePieceOf(store, batch, open) : open;
}

/**
 * Somebody has typed goods that come back, and says only then whose they are: answers, for each row that names no bill yet, from
 * which lines it can come. What a saved voucher took back of the same party without a bill stays as it is.
 */
export function linesOfRows(context: Context, state: ScreenState, rows: readonly BDDTO[]): Data[] {
  const { database } = context;
  const saved = database.prepare('SELECT AccountID FROM vouchers WHERE VouID = ?').get(number(state.TDTO?.VouID));
  if (saved?.AccountID === number(state.AMDto?.AccountID)) return [];
  const isAll = isReturn(kindIn(context, state));
  const unnamed = rows.filter((row) => (isAll || isOn(row.IsReturn)) && !number(row.RefBillingID));
  // What one row will take is no longer there for the next.
  const taking = [...rows];
  return unnamed.flatMap((row) => {
    const { BillingID, ProductID, BatchID } = row;
    const source = sourceOf(context, state, { ProductID, BatchID }, taking);
    if ('choice' in source)
      taking.push({ ...row, RefBillingID: source.choice.line.BillingID, BatchID: source.choice.BatchID });
    const SoldLines = linesIn(context, state, source);
    return SoldLines.length ? [{ BillingID, SoldLines }] : [];
  });
}

/** What holds for some goods of which a party has nothing out. `party` is the till for somebody without a name. */
export function nothingOut(context: Context, kind: VoucherKind, party: number, goods: SoldGoods): NothingOut {
  const { store } = context;
  const { ProductID, BatchID } = goods;
  const isOfStranger = isStranger(context.store, party);
  const batch = number(BatchID) > 0 ? ` (${store.get('Batch', BatchID)?.BatchName})` : '';
  const product = store.get('Product', ProductID);
  const { ProductName, ProductType, NoInventory } = product ?? {};
  const name = `"${ProductName}"${batch}`;
  const isRefund = kind.trade === 'sells' && kind.ledger;
  // Whoever brings a telephone, its number tells who has bought it: he may owe it still.
  const buyer = (isRefund && lastBuyer(context, goods)) || party;
  const [line] = buyer === party ? [] : soldLines(context, kind, buyer, goods);
  if (line) {
    const bill = `${name} was sold by ${line.VoucherType} ${line.FullNo}`;
    const isNameless = isStranger(context.store, buyer);
    return {
      problem: isNameless
        ? `${bill} without a name. Take it back without one.`
        : `${bill} to "${store.get('Account', buyer)?.AccountName}". Choose that account.`,
    };
  }
  const isNamed = isRefund && !isStranger(context.store, buyer);
  const [noted] = isNamed ? linesToBill(context, ['Sale Challan'], buyer, number(ProductID)) : [];
  if (noted)
    return {
      problem: `${name} left with the delivery note ${noted.FullNo}, and nobody has paid for it. Take it back by a delivery return.`,
    };
  // Only a person can tell goods that are older than the books from those that were never sold, such as a customer's old gold. That a
  // refiner has bought loose gold says nothing about that of others.
  const isLooseGold = gramsInOne(store, product) > 0;
  const isKnown = isLooseGold ? hasBought(context, kind, party, goods) : wasEverSold(context, ProductID);
  if (kind.pos && !number(BatchID) && !isOn(NoInventory) && !isKnown)
    return {
      told: `No bill here tells of ${name} with this account. If it was sold before these books began, it comes back at the price of today. If it is the customer's own, such as old gold, buy it from him: enter a purchase in his name, and pay this bill with it by "Credit Note".`,
      asks: true,
    };
  const worth = kind.trade === 'buys' ? 'its cost' : 'the price of today';
  if (!hasBought(context, kind, party, goods))
    return { told: `No bill here tells of ${name} with this account. It goes back at ${worth}.`, asks: false };
  const account = `"${store.get('Account', party)?.AccountName}"`;
  // What was billed has left the notes, and goes back from its bill.
  if (!kind.ledger)
    return {
      problem: `No ${name} of ${account} is out on a note any more. What was billed goes back by a ${kind.trade === 'buys' ? 'purchase' : 'sale'} return.`,
    };
  const allBack =
    kind.trade === 'buys'
      ? `All ${name} that ${account} has sent have gone back.`
      : isOfStranger
        ? `All ${name} that were sold without a name have come back. Choose the customer who bought it.`
        : `All ${name} that ${account} has bought have come back.`;
  // The piece itself is known, and lies here.
  if (batch && isInBatches({ ProductType })) return { problem: allBack };
  // Only a person can know of goods that were traded before the books began.
  return mayChangeRates(context)
    ? { told: `${allBack} What is older than these books goes back at ${worth}.`, asks: true }
    : { problem: `${allBack} If it is older than these books, ask somebody who may change rates.` };
}

/** Which tax a line bore, and what its foot had left of it: that tax is taken back, wherever the customer lives now. */
export function taxBack(context: Context, { VouID, row }: Pick<SoldLine, 'VouID' | 'row'>): Partial<BDDTO> {
  const isOfState = [row.Tax1Rate, row.Tax2Rate, row.Tax3Rate].some(number);
  const kept = keptAtFoot(context, VouID);
  return {
    TaxedAs: number(row.IGSTRate) ? 'IGST' : isOfState ? 'GST' : 'none',
    KeptAtFoot: kept < 1 ? kept : undefined,
  };
}

/** A row that takes so much of a sold line back, beside the other rows of the bill. */
function rowBack(
  context: Context,
  state: ScreenState,
  { line, BatchID, UnitID }: Choice,
  quantity: number,
  others: readonly BDDTO[],
  old?: BDDTO,
): BDDTO {
  const { store } = context;
  const sold = line.row;
  const share = shareOf({ line, UnitID });
  // Pieces that came free go back with those that were paid.
  const open = () => besideRows(openLine(context, line.BillingID, number(state.TDTO?.VouID)), others);
  const free = number(sold.Qty) && number(sold.Free) ? freeBackWith(open(), quantity * share) / share : 0;
  const batch = BatchID
    ? { BatchID, BatchName: store.get('Batch', BatchID)?.BatchName }
    : { BatchID: 0, BatchName: '' };
  const row: BDDTO = {
    ...productRow(context, state, sold.ProductID, { BatchID }),
    ...only('ProductName ProductCode HSNCode UnitID Unit Conversion GSTRate CessRate SalesRate MRP', sold),
    Tax3Rate: sold.CessRate ?? sold.Tax3Rate,
    ...batch,
    ...taxBack(context, line),
    BillingID: old?.BillingID ?? billingID(context),
    SNo: old?.SNo,
    RefBillingID: line.BillingID,
    SalesPersonUserID: line.SoldByUserID,
    IsReturn: true,
    // Another customer or price list changes nothing of what was paid.
    IsRateTyped: true,
    Rate: rateBack(context, state, line),
    MetalRate: 0,
    DiscountBy: '',
    DiscountRate: 0,
    SchemeBy: '',
    SchemeRate: 0,
    Qty: -quantity,
    Free: 0 - roundTo(free, 4),
    EnableBatchPopup: false,
    Source: undefined,
  };
  const counted = UnitID === sold.UnitID ? row : { ...row, UnitID, ...inUnit(context, state, { ...row, UnitID }) };
  return { ...counted, ...weightsOfRow(store, counted, BatchID ? [counted] : []) };
}

/**
 * The rows of a bill with so much more of a sold line taken back: on the row that does so already, or on one of its own, as goods have
 * that were found by their name.
 */
export function withBack(context: Context, state: ScreenState, rows: readonly BDDTO[], choice: Choice, count: number) {
  const known = rows.find(
    (row) =>
      !isOn(state.IsNamed) &&
      row.RefBillingID === choice.line.BillingID &&
      row.UnitID === choice.UnitID &&
      number(row.BatchID) === choice.BatchID,
  );
  const quantity = roundTo(count + Math.abs(number(known?.Qty)), 4);
  const others = rows.filter((row) => row !== known);
  const row = rowBack(context, state, choice, quantity, others, known ?? { SNo: rows.length + 1 });
  return known ? rows.map((other) => (other === known ? row : other)) : [...rows, row];
}

/** The rows of a bill with what somebody has chosen of the lines that were offered. */
export function withChosenBack(
  context: Context,
  state: ScreenState,
  rows: readonly BDDTO[],
  chosen: readonly Data[],
): BDDTO[] {
  return chosen.reduce((all: readonly BDDTO[], { BillingID, BatchID, ProductID, UnitID, ImportQty }) => {
    const choice = choicesOf(context, state, { ProductID, BatchID }, all).find(
      (own) => own.line.BillingID === BillingID && own.UnitID === UnitID,
    );
    if (!choice) throw new Refusal('This line is not open for this voucher.');
    if (ImportQty > choice.open) throw new Refusal(`Only ${choice.open} of "${choice.line.row.ProductName}" are open.`);
    return withBack(context, state, all, choice, ImportQty);
  }, rows) as BDDTO[];
}

/**
 * A row that takes goods back, after somebody has said whose they are. Where he has bought them by one line, it names that one. What
 * another customer has bought stays as it is: the person is asked about it.
 */
export const backFrom = (context: Context, state: ScreenState, rows: readonly BDDTO[], row: BDDTO): BDDTO =>
  (isOn(row.IsReturn) && backOnce(context, state, rows, row)) || row;

/** The same goods once more in a row that takes them back, if so many are still out; undefined where they are not. */
export function backOnce(context: Context, state: ScreenState, rows: readonly BDDTO[], row: BDDTO): BDDTO | undefined {
  const { ProductID, BatchID } = row;
  const others = rows.filter((other) => other !== row);
  const own = choicesOf(context, state, { ProductID, BatchID }, others);
  const fitting = own.filter(({ UnitID, open }) => open >= Math.abs(number(row.Qty)) && UnitID === row.UnitID);
  const choice =
    fitting.find(({ line }) => line.BillingID === row.RefBillingID) ?? (fitting.length === 1 ? fitting[0] : undefined);
  return choice ? rowBack(context, state, choice, Math.abs(number(row.Qty)), others, row) : undefined;
}
