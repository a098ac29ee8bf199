/*
 * Reads and saves the rates of one product at the person's location, together with its prices in
 * the price lists. Loading gathers the rates, the wholesale rate and the discount into one flat
 * record, and saving takes it apart again into the product's rates, its details at the location
 * and the rows of `price_rows`. All of these are written in one transaction, so a refused price
 * also takes back the new rates.
 */
import type { Data } from '../../../src/app/kit/data.ts';
import { type Handler, Refusal } from '../../basics/context.ts';
import { transaction } from '../../basics/database.ts';
import { number } from '../../basics/values.ts';
import { keep } from '../../masters/business/keeping.ts';
import { demand } from '../../masters/business/rights.ts';
import { checkRow } from '../../masters/goods/price-lists.ts';
import {
  detailsAt,
  productsFor,
  rateFields,
  seesCosts,
  unitsOf,
  withDetailsAt,
  withRatesAt,
} from '../../masters/goods/products.ts';
import { followProduct, followUnasked, leftBehind } from '../../vouchers/prices/new-sales-rate.ts';

/**
 * These rates are left out when a person who may not see costs saves, so that whatever the form
 * sends for them does not replace the stored ones.
 */
const isCost = (field: string) => field === 'PurchaseRate' || field === 'CostRate';

/** The rates of one product at the place where the person works, and its prices in the price lists. */
export const productRateOperations: Record<string, Handler> = {
  LoadChangeRatesComboValues: ({ ProductID }, context) => {
    demand(context, 'CanView', 'ProductMaster');
    const { store, database, place } = context;
    const product = store.get('Product', ProductID);
    if (!product) throw new Refusal('This product does not exist any more.');
    const { LocationID } = place;
    // The form shows the first unit only, and relies on `unitsOf` giving at least one.
    const [{ ProductUnitID }] = unitsOf(product);
    // The wholesale rate comes from the row of exactly this location and unit, and is 0 without
    // one. The other rates come from `productsFor`.
    const own = (product.Rates as Data[] | undefined)?.find(
      (row) => row.LocationID === LocationID && row.ProductUnitID === ProductUnitID,
    );
    const { WholesaleRate = 0 } = own ?? {};
    const rates = productsFor(context)(product);
    const lists = store.names('PriceList');
    // `Rate` leaves as `Rate1`, the name under which the save reads it back.
    const prices = database
      .prepare('SELECT * FROM price_rows WHERE ProductID = ? ORDER BY PricelistID')
      .all(product.ProductID)
      .map(({ Rate, ...row }) => ({ ...row, Rate1: Rate, PricelistName: lists.get(Number(row.PricelistID)) ?? '' }));
    return {
      ProductName: product.ProductName,
      PULDTO: {
        ProductID: product.ProductID,
        Revision: product.Revision,
        LocationID,
        ProductUnitID,
        ...Object.fromEntries(rateFields.map((field) => [field, number(rates[field])])),
        WholesaleRate,
        Discount: number(detailsAt(product, LocationID).DiscountRate),
      },
      PLDetailsCombo: prices,
    };
  },

  SaveChangeRates: ({ PULDTO, PLDetailsDT = [] }, context) => {
    const { store, database } = context;
    const product = store.get('Product', PULDTO.ProductID);
    if (!product) throw new Refusal('This product does not exist any more.');
    const fields = [...rateFields, 'WholesaleRate'].filter((field) => seesCosts(context) || !isCost(field));
    const typed = Object.fromEntries(fields.map((field) => [field, number(PULDTO[field])]));
    const DiscountRate = number(PULDTO.Discount);
    if (Object.values(typed).some((rate) => rate < 0) || DiscountRate < 0)
      throw new Refusal('Rates cannot be negative.');
    // The limits themselves pass: 0 and 100 are accepted, 100.5 is not.
    if (DiscountRate > 100) throw new Refusal('A discount cannot be above 100 %.');

    const { LocationID } = context.place;
    const rated = withRatesAt(store, product, LocationID, typed);
    // It is the discount with which rows of the product begin here, as its master has it.
    const isSame = DiscountRate === number(detailsAt(product, LocationID).DiscountRate);
    // It builds on `rated`, so a new discount does not lose the new rates.
    const changed = isSame ? rated : withDetailsAt(rated, LocationID, { DiscountRate });
    transaction(database, () => {
      // The revision is the one from the form, not that of the record just read, so `keep` learns
      // which state the person had seen.
      const saved = keep(context, 'Product', { ...changed, Revision: PULDTO.Revision }, ['ProductMaster']);
      followUnasked(context, product, saved);
      // Holds the rows of this product only. A row id that belongs to another product finds
      // nothing and is skipped.
      const prices = new Map(
        database
          .prepare('SELECT * FROM price_rows WHERE ProductID = ?')
          .all(product.ProductID)
          .map((row) => [row.PricelistDetailID, row]),
      );
      for (const row of PLDetailsDT as Data[]) {
        const stored = prices.get(number(row.PricelistDetailID));
        // The right to edit price lists is asked only when a price really changes: a row stored
        // with 120 and sent back with 120 goes no further.
        if (!stored || stored.Rate === number(row.Rate1)) continue;
        demand(context, 'CanEdit', 'PriceList');
        checkRow(context, { ...stored, Rate1: row.Rate1 });
        database
          .prepare('UPDATE price_rows SET Rate = ? WHERE PricelistDetailID = ?')
          .run(number(row.Rate1), stored.PricelistDetailID);
        // Whoever has the list open would bring the old price back.
        const list = store.get('PriceList', stored.PricelistID)!;
        // The list is read anew for each row, so two changed prices in one list raise its revision
        // by two.
        store.put('PriceList', { ...list, Revision: number(list.Revision) + 1 });
      }
    });
    return { Message: '', LeftBehind: leftBehind(context, product, store.get('Product', product.ProductID)!) };
  },

  SaveRatesOfBatches: (asked, context) => {
    followProduct(context, asked);
    return '';
  },
};
