import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { setup } from '../../masters/business/settings.ts';
import { batchSaidAt, batchesHavePrices } from '../../masters/goods/batch-prices.ts';
import { markUpOf, soldFor } from '../../masters/goods/mark-ups.ts';
import { keepsBatches, seesCosts, usualMarkUp, withRatesOfUnit } from '../../masters/goods/products.ts';
import { batchByPiece, unitOfRow } from '../../masters/goods/units.ts';
import { currencyOf } from '../record/currency.ts';
import { dateOf } from '../record/requests.ts';
import { kindIn, taxInSales } from '../record/series.ts';
import { money, paidForOne } from '../record/sums-of-rows.ts';
import type { ScreenState, Voucher } from '../record/voucher.ts';

/*
 * Where the business sells by margin, a purchase shows beside each row what a piece costs, what is added to that, and for
 * how much it is sold from then on.
 */

export const isMarginBased = (context: Context, { name }: VoucherKind): boolean =>
  name === 'Purchase' && isOn(setup(context.store).PMSetup.EnableMarginBasedSalesRate) && seesCosts(context);

/** Tells cost, mark-up and sales rate of a row that is priced already; `changed` names the field that somebody typed. */
type Margin = (row: BDDTO, changed?: string) => Data;

/**
 * What is earned on the rows of a voucher. The cost is all that is paid for a piece, after every discount. Of mark-up and sales rate, the
 * one that somebody typed stays, and the other follows. `NewRates` holds what is no more as it was before this purchase.
 */
export function marginsIn(context: Context, state: ScreenState): Margin {
  if (!isMarginBased(context, kindIn(context, state))) return () => ({});
  const { store, place } = context;
  const { ForexRate } = currencyOf(store, state.TDTO);
  return (typedRow, changed = '') => {
    if (!number(typedRow.ProductID)) return {};
    // What was typed for a piece is no price of a box.
    const isOtherUnit = changed === 'UnitID';
    const isPriced = isOtherUnit && typedRow.MarkUpBy === 'SalesRate';
    const row = { ...typedRow, ...(isOtherUnit && { NewRates: {} }), ...(isPriced && { MarkUpBy: '' }) };
    const isStored = !!number(row.OldBillingID);
    // What was bought at a price before is left as it was written, until somebody changes it.
    if (isStored && !changed) return {};
    const paid = money(paidForOne(row, ForexRate));
    // Another rate takes a typed cost out of the row.
    const CostBy = (changed === 'CostRate' || row.CostBy) && number(row.CostRate) ? 'CostRate' : '';
    const CostRate = CostBy ? number(row.CostRate) : paid;
    if (!CostRate) return { CostRate, CostBy };

    const tax = taxInSales(context, row);
    const product = store.get('Product', row.ProductID) ?? {};
    const usual = isStored ? 0 : usualMarkUp(store, product, place.LocationID);
    // Batches are sold at the rates that stand in their dialog, until somebody types another one into the row.
    const isTyped = /^(MarkUp|SalesRate)$/.test(changed);
    const MarkUpBy = isTyped ? changed : row.MarkUpBy || (usual && !isPricedInBatches(store, product) ? 'MarkUp' : '');
    const typed = row.MarkUpBy || changed === 'MarkUp' ? number(row.MarkUp) : usual;
    const SalesRate = MarkUpBy === 'MarkUp' ? soldFor(CostRate, typed, tax) : number(row.SalesRate);
    const MarkUp = MarkUpBy === 'MarkUp' ? typed : markUpOf(CostRate, SalesRate, tax);
    // What an old purchase said once is said again only by whoever types it there. Another cost leads to another price where the goods are
    // still sold at that of this purchase.
    const follows = /^(Rate|CostRate|Discount|Scheme)/.test(changed) && isSoldAt(context, state, row);
    const isTold = !isStored || !!row.NewRates?.SalesRate || isTyped || follows;
    const NewRates = {
      ...row.NewRates,
      ...(MarkUpBy && isTold && { SalesRate }),
      ...(changed === 'MRP' && { MRP: number(row.MRP) }),
    };
    return { CostRate, CostBy, MarkUp, MarkUpBy, SalesRate, NewRates };
  };
}

/** Whether the goods of a product are sold at the prices of their batches, and not at its own. */
const isPricedInBatches = (store: Store, product: Data): boolean =>
  batchesHavePrices(store) && keepsBatches(store, product);

/** Whether goods are sold here at what their row says. */
const isSoldAt = (context: Context, state: ScreenState, row: BDDTO): boolean =>
  number(row.SalesRate) === unitOfRow(context, row, dateOf(state)).SalesRate;

/**
 * What a purchase has changed holds here from then on: for the batches that it brought, where these have their own prices, else for the
 * product. An older one says nothing of a product that was bought again since.
 */
export function keepNewRates(context: Context, voucher: Voucher, VouID: number): void {
  const { kind, VouDate, items } = voucher;
  if (!isMarginBased(context, kind)) return;
  const { database, store, place } = context;
  const later = database.prepare(
    `SELECT 1 FROM movements JOIN vouchers USING (VouID)
     WHERE ProductID = ? AND VoucherType = 'Purchase' AND movements.LocationID = ? AND movements.CompanyID = ?
       AND (movements.VouDate, VouID) > (?, ?) LIMIT 1`,
  );
  // Those that came with a receipt note are in its bill, too.
  const brought = database.prepare('SELECT DISTINCT BatchID FROM movements WHERE BillingID = ? AND BatchID > 0');
  for (const row of items) {
    const said = Object.entries(row.NewRates ?? {}).filter(([, rate]) => number(rate) > 0);
    if (!said.length) continue;
    const batches = brought.all(number(row.BillingID));
    const ofBatch = batchByPiece(unitOfRow(context, row, VouDate), Object.fromEntries(said));
    for (const { BatchID } of batches)
      store.put('Batch', batchSaidAt(context, voucher, store.get('Batch', BatchID)!, ofBatch));
    // The highest price is printed on the goods of each batch.
    const ofProduct = said.filter(([field]) => !batches.length || (field === 'SalesRate' && !batchesHavePrices(store)));
    if (!ofProduct.length || later.get(row.ProductID!, place.LocationID, place.CompanyID, VouDate, VouID)) continue;
    const product = store.get('Product', row.ProductID)!;
    // Whoever has the product open would bring the old rates back.
    const Revision = number(product.Revision) + 1;
    const rated = withRatesOfUnit(store, product, place.LocationID, row, Object.fromEntries(ofProduct));
    store.put('Product', { ...rated, Revision });
  }
}
