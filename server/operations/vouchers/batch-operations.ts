import { isDevice, isPharmacy, withoutBatch } from '../../../src/app/core/constants/vocabulary.ts';
import { directionOf, isBilled, isReturn, tellsCosts } from '../../../src/app/core/constants/voucher-kinds.ts';
import { furtherCosts, nameOfCost } from '../../../src/app/core/further-costs.ts';
import { taxIncluded } from '../../../src/app/core/gst-taxes.ts';
import { BatchDTO } from '../../../src/app/core/records/masters.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { askFirst, type Context, type Handler, Refusal } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { dayOf } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { entriesOf } from '../../masters/business/lookups.ts';
import { isJeweller, setup } from '../../masters/business/settings.ts';
import { batchAt, batchesHavePrices } from '../../masters/goods/batch-prices.ts';
import { saidOfBatches, saysOther } from '../../masters/goods/batches-by-hand.ts';
import { expiryOf } from '../../masters/goods/batches.ts';
import { labelOf } from '../../masters/goods/label-codes.ts';
import { dimensionsOf, valueKey, valuesIn, valuesOf } from '../../masters/goods/matrices.ts';
import { expires, productsAt, seesCosts, usualMarkUp } from '../../masters/goods/products.ts';
import { gramsInOne, isByWeight, onePieceOf } from '../../masters/goods/weighed-pieces.ts';
import { batchInUnit, type TradeUnit, unitOfRow } from '../../masters/goods/units.ts';
import {
  checkStock,
  inOneWarehouse,
  isSameLot,
  lockOf,
  lotsOf,
  onlyWarehouse,
  tooFew,
} from '../../vouchers/batches/batches-in-stock.ts';
import { batchOf, findBatch, splitsOfRow } from '../../vouchers/batches/batches-of-rows.ts';
import { isBroughtBy, taxInRate } from '../../vouchers/batches/facts-from-purchases.ts';
import { atRateOfRow, inUnitOfRow } from '../../vouchers/batches/storing-batches.ts';
import { batchesIn, refuseSeveral } from '../../vouchers/checks/batch-checks.ts';
import { refuseTwice } from '../../vouchers/checks/device-checks.ts';
import { rowsOfBatches } from '../../vouchers/prices/a-row-for-each-price.ts';
import { batchIn, currencyOf, fromBooks } from '../../vouchers/record/currency.ts';
import { dateOf, refuseLong, rowsOf } from '../../vouchers/record/requests.ts';
import { kindIn, taxInSales } from '../../vouchers/record/series.ts';
import { withItems } from '../../vouchers/record/stored-rows.ts';
import { stored } from '../../vouchers/record/stored-vouchers.ts';
import { movedBy, partsTogether, piecesOf, quantityOf, sum } from '../../vouchers/record/sums-of-rows.ts';
import type { ScreenState } from '../../vouchers/record/voucher.ts';
import { tellable } from '../../vouchers/stock/goods-in-and-out.ts';
import { type Lot, mainWarehouse, partsLeft } from '../../vouchers/stock/where-goods-lie.ts';
import { calculated } from './batch-cells.ts';
import { numbered } from './voucher-dialogs.ts';

const isOutward = (context: Context, state: ScreenState, row: Data) => directionOf(kindIn(context, state), row) === 1;
const isBatch = ({ BatchID }: Data) => BatchID !== withoutBatch.BatchID;
/** The dialog was told for which side it is when it opened. */
const takesOut = (state: ScreenState, { IsOutward }: Data) => IsOutward ?? state.VT?.Behaviour === 1;
/** A customer can bring back to the counter what was the last of its batch. */
const comesBack = ({ CmbTypeText }: Data) => CmbTypeText === 'RETURN';

export const batchOperations: Record<string, Handler> = {
  LoadInitialBatchValues: ({ VVDTO: state, BVDTO: asked, BatchInwardJSON, BDJSON }, context) => {
    const [row] = rowsOf(BDJSON);
    const VouID = number(state.TDTO?.VouID);
    const own = splitsOfRow(state, row, rowsOf(BatchInwardJSON)).map(
      inOneWarehouse(context, state, [row], VouID ? stored(context, VouID) : undefined),
    );
    const product = context.store.get('Product', row.ProductID) ?? {};
    const outward = isOutward(context, state, row);
    const kind = kindIn(context, state);
    const told = tellable(context, kind);
    const isTold = seesCosts(context) || tellsCosts(kind);
    const currency = currencyOf(context.store, state.TDTO);
    const paper = { kind, worth: currency.ForexRate, isInclusive: state.BMDDTO?.Taxation === taxIncluded };
    // The row may have got another rate since.
    const ratedNow = (batch: Data) => (kind.trade === 'buys' ? atRateOfRow(context, paper, row, batch, own) : batch);
    const asksFor = outward ? [] : dimensionsOf(context.store, product);
    const BatchCombo = outward
      ? inStock(context, state, row, own)
      : own.map((batch, index) => ({
          SNo: index + 1,
          ...told(ratedNow(comingIn(context, state, row, batchIn(context.store, batch, currency)))),
        }));
    const only = onlyWarehouse(context, state);
    const { Company, PMSetup } = setup(context.store);
    const shown = (...names: string[]) => Object.fromEntries(names.map((name) => [`${name}Visible`, true]));
    const pharmacy = isPharmacy(Company);
    // The counter bills what is paid: free pieces are typed into the row. An order can bring some to a series that has none.
    const hasFree = !asked.IsPOSMode && (!!state.FreeVisible || number(row.Free) > 0);
    return {
      Message: '',
      BVDTO: {
        ...asked,
        ...numbered(asked),
        // The dialog counts and prices in the unit of the row.
        UnitID: number(row.UnitID),
        Unit: number(row.Conversion) || 1,
        // A batch of which nobody says what it was bought for has the rate of its row.
        RowRate: !outward && isTold && kind.trade === 'buys' ? number(row.Rate) : 0,
        TaxRate: taxInRate(paper, row),
        MfgDateVisible: pharmacy || !!product.HasMfgDate,
        ExpiryDateVisible: expires(context.store, product),
        IsOutward: outward,
        IsIMEIProduct: isDevice(product),
        VoucherType: state.VT?.VoucherType,
        // Goods of a matrix are called by what they are: "Large / Red".
        BatchNameVisible: !asksFor.length,
        ...Object.assign({}, ...asksFor.map((list) => matrixColumn(context, list))),
        ...shown(
          'Qty',
          'LblQty',
          'SalesRate',
          'MRP',
          ...(outward ? ['Stock'] : isTold ? ['Rate', 'Amount', 'CostRate', 'MarkUp'] : []),
        ),
        // Pharmacies tell the same goods of two makers apart.
        MfrVisible: !outward && pharmacy,
        // Shirts and telephones lie beside the rings, and nobody weighs them.
        AvgWgtVisible:
          (isOn(PMSetup.EnableMetal) || isOn(PMSetup.EnableMetalSheets) || gramsInOne(context.store, product) > 0) &&
          (outward ? BatchCombo.some(({ AvgWeight }: Data) => number(AvgWeight)) : !isDevice(product)),
        // Older vouchers may have taken a batch from elsewhere.
        VoucherWiseWarehouseEnabled: !!only && BatchCombo.every((batch) => batch.QueryWarehouseID === only),
        ...(!outward && isTold && costColumns(context)),
        ...(isJeweller(context.store) && shown('GrossWeight', 'StoneWeight', 'Touch')),
        FreeVisible: hasFree,
        LblFreeVisible: hasFree,
        IsReadOnly: !state.CmdSaveVisible,
      },
      BatchCombo,
    };
  },

  BatchCellValueChanged: ({ VVDTO: state, BVDTO: codes, BatchInwardJSON }, context) => {
    const [typed] = rowsOf(BatchInwardJSON);
    if (takesOut(state, codes)) {
      if (!comesBack(state) && movedBy([typed]) > number(typed.Stock))
        throw new Refusal(tooFew(number(typed.Stock), typed.BatchName));
      return {
        Message: '',
        BatchDTO: calculated(typed, codes, { margin: 0, worth: 1, tax: 1, grams: 0, hasBill: true }),
      };
    }
    const valued = codes.CurrentCol === codes.ColBatchName ? { ...typed, ...valuesNamed(context, typed) } : typed;
    const batch: Data = { ...valued, BatchName: combinationOf(context, valued) ?? typed.BatchName };
    const named = codes.CurrentCol === codes.ColBatchName || batch.BatchName !== typed.BatchName;
    const unit = unitIn(context, state, codes, batch);
    const known = named && findBatch(context.store, batch);
    const follows = known
      ? tellable(context, kindIn(context, state))(toldBatch(context, state, unit, known))
      : named && batch.BatchName && begun(context, state, batch, unit);
    const product = context.store.get('Product', batch.ProductID) ?? {};
    const margin = number(batch.BatchID) ? 0 : usualMarkUp(context.store, product, context.place.LocationID);
    const tax = taxInSales(context, productsAt(context, dateOf(state))(product));
    const worth = currencyOf(context.store, state.TDTO).ForexRate / (1 + number(codes.TaxRate) / 100);
    const hasBill = isBilled(kindIn(context, state));
    const grams = gramsInOne(context.store, product) * (number(codes.Unit) || 1);
    return {
      Message: '',
      BatchDTO: calculated({ ...batch, ...follows }, codes, { margin, worth, tax, grams, hasBill }),
    };
  },

  DeleteBatchRow: () => ({ Message: '' }),

  BatchValidateAndProceed: ({ VVDTO: state, BVDTO: dialog, BatchInwardJSON, BDJSON }, context) => {
    const rows = rowsOf(BDJSON);
    if (dialog.IsPOSMode) return { Message: '', BatchCombo: picked(rows, dialog) };
    const currency = currencyOf(context.store, state.TDTO);
    const unit = { UnitID: number(dialog.UnitID), Conversion: number(dialog.Unit) || 1 };
    const chosen = rows
      .filter((batch) => movedBy([batch]) > 0)
      .map((batch): Data => ({ ...batch, ...currency, ...unit }));
    refuseRest(chosen, dialog);
    if (!takesOut(state, dialog)) for (const batch of chosen) checkCombination(context, batch);
    if (chosen.some((batch) => !batch.BatchName)) throw new Refusal('Every batch needs a name.');
    if (!takesOut(state, dialog) && kindIn(context, state).trade === 'buys') askForExpiry(context, chosen);
    refuseTwice(context, chosen);
    const taken = chosen.filter(isBatch).map((batch) => ({
      BatchID: number(batch.BatchID),
      WarehouseID: number(batch.QueryWarehouseID) || mainWarehouse,
      pieces: piecesOf(batch),
    }));
    const VouID = number(state.TDTO?.VouID);
    if (takesOut(state, dialog)) {
      refuseSeveral(context, chosen, batchesIn(VouID ? withItems(context, stored(context, VouID)) : undefined));
      checkStock(context, context.place, taken, VouID);
    }
    const BillingID = rows[0]?.BillingID;
    const others = rowsOf(BatchInwardJSON).filter((batch) => batch.BillingID !== BillingID);
    return { Message: '', BatchCombo: [...others, ...chosen] };
  },

  BatchAfterUpdateBehaviourWise: ({ BDJSON, BatchInwardJSON, VVDTO: state }, context) => {
    const [row] = rowsOf(BDJSON);
    const batches = Map.groupBy(rowsOf(BatchInwardJSON), ({ BillingID }) => BillingID === row.BillingID);
    const own = batches.get(true) ?? [];
    // Each price becomes a row.
    refuseLong(context, own);
    const divided = rowsOfBatches(context, state, row, own);
    const [BDDTO, ...BDCombo] = divided.rows;
    // The row itself, those that have come beside it, and the batches of all rows.
    return { BDDTO, BDCombo, BatchCombo: [...(batches.get(false) ?? []), ...divided.batches] };
  },
};

/** Refuses to lose something of what was typed or ordered: all of it is divided over batches, free pieces, too. */
function refuseRest(chosen: readonly Data[], { TxtQtyText, TxtFreeText }: Data): void {
  const parts = [
    ['', number(TxtQtyText), quantityOf(chosen)],
    [' free', number(TxtFreeText), sum(chosen, 'Free', 4)],
  ] as const;
  for (const [what, typed, divided] of parts) {
    if (typed <= 0 || typed === divided) continue;
    const state = divided ? `, and ${divided} are` : '';
    throw new Refusal(`Enter a quantity beside a batch: ${typed}${what} are to be divided${state}.`);
  }
}

/**
 * What the counter bills: each batch with a quantity, or else as many as were typed above of that in which somebody pressed Enter,
 * a single piece if none were.
 */
function picked(rows: readonly Data[], dialog: Data): Data[] {
  const counted = rows.filter(({ Qty }) => number(Qty) > 0);
  const typed = number(dialog.TxtQtyText);
  if (counted.length || typed <= 0) {
    refuseRest(counted, dialog);
    return counted.length ? counted : rows.slice(dialog.CurrentIndex).slice(0, 1);
  }
  const batch = rows[number(dialog.CurrentIndex)];
  // Of several batches somebody has to say how many leave each.
  if (!batch || typed > number(batch.Stock)) refuseRest([], dialog);
  return [{ ...batch, Qty: typed }];
}

/** Goods that expire are sold for ever if nobody says when. Some do keep, even in a pharmacy. */
function askForExpiry(context: Context, chosen: readonly Data[]): void {
  const undated = chosen.find(
    ({ ProductID, Expiry }) => !dayOf(Expiry) && expires(context.store, context.store.get('Product', ProductID) ?? {}),
  );
  if (undated) askFirst(context, `Batch "${undated.BatchName}" has no expiry date. It can be sold for ever, then.`);
}

/** The columns of further costs that the business has given names. The others are called as they are at first. */
function costColumns({ store }: Context): Data {
  const { Company } = setup(store);
  const named = furtherCosts.filter((place) => nameOfCost(Company, place));
  return Object.fromEntries(
    named.flatMap((place) => [
      [`AddCost${place}Visible`, true],
      [`AddCost${place}Caption`, nameOfCost(Company, place)],
    ]),
  );
}

/** A column of the dialog in which the values of a matrix list are chosen. */
const matrixColumn = ({ store }: Context, { Slot, ComboType }: Data): Data => ({
  [`ML${Slot}Visible`]: true,
  [`ML${Slot}Caption`]: ComboType,
  [`ML${Slot}Values`]: {
    rows: entriesOf(store, valuesOf(Slot)),
    id: valueKey(Slot),
    name: 'ComboName',
    empty: 'There is nothing to choose yet. Enter it in Matrix Details, under Matrix Definition in the settings',
  },
});

/** The values of a batch by the lists that its product asks for. */
function combination({ store }: Context, batch: Data): [list: string, value: string][] {
  const valueIn = valuesIn(store);
  const lists = dimensionsOf(store, store.get('Product', batch.ProductID) ?? {});
  return lists.map(({ Slot, ComboType }) => [ComboType, valueIn(batch, Slot)]);
}

/** What goods of a matrix are called: "Large / Red", or nothing until all is chosen. Others have a name of their own. */
function combinationOf(context: Context, batch: Data): string | undefined {
  const values = combination(context, batch).map(([, value]) => value);
  if (!values.length) return undefined;
  return values.every(Boolean) ? values.join(' / ') : '';
}

/** Goods of a matrix whose label was scanned are known by their name alone: it says size and colour, too. */
const valuesNamed = ({ store }: Context, { ProductID, BatchName }: Data): Data =>
  valuesOfBatch(
    store,
    store.namesakes('Batch', String(BatchName ?? '')).find((batch) => batch.ProductID === ProductID),
  );

/** The size, colour and the like of a stored batch, as far as its product asks for them. */
function valuesOfBatch(store: Store, batch: Data | undefined): Data {
  const lists = batch ? dimensionsOf(store, store.get('Product', batch.ProductID) ?? {}) : [];
  return Object.fromEntries(lists.map(({ Slot }) => [`Matrix${Slot}`, batch![`Matrix${Slot}`]]));
}

function checkCombination(context: Context, batch: Data): void {
  const missing = combination(context, batch).find(([, value]) => !value);
  if (missing) throw new Refusal(`Choose the ${missing[0]} in every row.`);
}

/** The batches that a bill has brought whose goods go back. Nothing else can go back from it. */
function batchesBehind(context: Context, state: ScreenState, { RefBillingID }: Data): ReadonlySet<number> {
  if (!number(RefBillingID) || !isReturn(kindIn(context, state))) return new Set();
  return new Set(partsLeft(context.database, RefBillingID).flatMap(({ BatchID }) => BatchID || []));
}

/** The batches that can leave, by warehouse, with what is chosen of them already. */
function inStock(context: Context, state: ScreenState, row: Data, own: Data[]): Data[] {
  const { store } = context;
  const returned = comesBack(state);
  const brought = batchesBehind(context, state, row);
  const lots = lotsOf(context, state, row, returned, own).filter(
    ({ BatchID }) => !brought.size || brought.has(BatchID),
  );
  const known = seesCosts(context) ? {} : { CostRate: 0, PurchaseRate: 0, MarkUp: 0 };
  const kind = kindIn(context, state);
  const lockIn = ({ BatchID }: Lot) =>
    returned ? undefined : lockOf(kind, store.get('Batch', BatchID), dateOf(state));
  const chosenOf = (lot: Lot) => partsTogether(own.filter((batch) => isSameLot(lot, batch)));
  const free = lots.filter((lot) => chosenOf(lot) || !lockIn(lot));
  // An empty list would not tell why goods that lie there cannot be sold.
  if (lots.length && !free.length) throw new Refusal(lockIn(lots[0])!);
  // What expires first is offered first, and what never does comes last.
  const expiry = new Map(free.map((lot) => [lot, expiryOf(batchOf(store, lot.BatchID)!) || '9999']));
  const offered = free.toSorted((one, other) => expiry.get(one)!.localeCompare(expiry.get(other)!));
  const unit = unitOfRow(context, row, dateOf(state));
  return offered.map((lot, index) => ({
    ...BatchDTO(),
    Qty: 0,
    Free: 0,
    ...chosenOf(lot),
    ...toldBatch(context, state, unit, batchOf(store, lot.BatchID)!),
    BatchID: lot.BatchID,
    QueryWarehouseID: lot.WarehouseID,
    // The dialog counts in the unit of the row.
    Stock: roundTo(lot.pieces / (number(row.Conversion) || 1), 4),
    Conversion: number(row.Conversion) || 1,
    // What leaves with one piece that is sold by its weight.
    Whole: wholeOf(store, lot, row),
    // Whoever is asked for a batch can scan it.
    Label: labelOf(context, lot.BatchID) ?? '',
    ...known,
    SNo: index + 1,
    BillingID: row.BillingID,
  }));
}

/** How much of a row's unit one piece of a lot is that is sold by its weight; 0 for all other goods. */
function wholeOf(store: Store, { BatchID, pieces }: Lot, { Conversion }: Data): number {
  const batch = store.get('Batch', BatchID);
  return isByWeight(store, batch) ? roundTo(onePieceOf(store, batch, pieces) / (number(Conversion) || 1), 4) : 0;
}

/** The unit in which the dialog tells its batches. */
const unitIn = (context: Context, state: ScreenState, { UnitID, Unit }: Data, { ProductID }: Data): TradeUnit =>
  unitOfRow(context, { ProductID, UnitID, Conversion: Unit }, dateOf(state));

/**
 * What is known of a batch, for one of a unit. Vouchers tell in their own currency what was paid for it, and all else in the
 * company's.
 */
function toldBatch({ store, place }: Context, { TDTO }: ScreenState, unit: TradeUnit, batch: Data): Data {
  const { Prices: _, ByHand: __, ...told } = batchInUnit(unit, batchAt(place, batch));
  const paid = number(told.PurchaseRate);
  const usual = batchesHavePrices(store) ? {} : { SalesRate: unit.SalesRate };
  return { ...told, ...usual, ...(paid && { PurchaseRate: fromBooks(store, paid, currencyOf(store, TDTO)) }) };
}

/** A batch of goods that come in, for one of the row's unit. Older vouchers told some of its prices by the piece. */
function comingIn(context: Context, state: ScreenState, row: Data, batch: Data): Data {
  const known = context.store.get('Batch', batch.BatchID);
  // What comes back by its bill names its batch alone.
  const own = { ...valuesOfBatch(context.store, known), ...batch };
  if (!known || batch.UnitID) return inUnitOfRow(context, row, own, dateOf(state));
  const { SalesRate, MRP } = batchInUnit(unitOfRow(context, row, dateOf(state)), batchAt(context.place, known));
  return { ...own, SalesRate, MRP };
}

/**
 * A batch under a name that nobody has used. It is sold at the rates of its product, unless somebody has typed others. Where a
 * purchase is corrected that has brought a batch, that one gets another name.
 */
function begun(context: Context, state: ScreenState, batch: Data, unit: TradeUnit): Data {
  const known = context.store.get('Batch', batch.BatchID);
  if (known && isBroughtBy(context, batch.BatchID, state.TDTO?.VouID)) return {};
  // What came with a batch that somebody had named before, such as its expiry date, is not true of this one.
  const last: Data = known ? toldBatch(context, state, unit, known) : {};
  const gone = saidOfBatches.filter((field) => last[field] && !saysOther(field, batch, last));
  const own: Data = { ...batch, ...Object.fromEntries(gone.map((field) => [field, undefined])) };
  const { SalesRate, MRP } = unit;
  return { ...own, BatchID: 0, SalesRate: number(own.SalesRate) || SalesRate, MRP: number(own.MRP) || MRP };
}
