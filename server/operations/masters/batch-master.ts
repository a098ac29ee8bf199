/*
 * Serves the form on which one batch of a product is viewed, worked out and saved. The form gets
 * its choices and the batch by separate calls. Rates are worked out on the batch as the form sends
 * it and returned to it, so changes are kept when `SaveBatchMaster` is called.
 */
import type { Handler } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { entriesOf } from '../../masters/business/lookups.ts';
import { demand, demandStaff } from '../../masters/business/rights.ts';
import { batchesOf, batchRates, saveBatch, toldBatch } from '../../masters/goods/batches.ts';
import { dimensions, valuesOf } from '../../masters/goods/matrices.ts';
import { taxInPurchases } from '../../masters/goods/mark-ups.ts';
import { detailsAt, productsAt } from '../../masters/goods/products.ts';
import { taxInSales } from '../../vouchers/record/series.ts';

/** The batches of a product, one at a time. */
export const batchMasterOperations: Record<string, Handler> = {
  LoadBatchMasterComboValues: ({ ProductID, BatchID }, context) => {
    demandStaff(context);
    const { store } = context;
    // A product that is named wins; with 0 or none, the batch tells its product. If neither leads
    // to one, the reply still has its usual fields, with 0 and an empty name.
    const product = store.get('Product', number(ProductID) || store.get('Batch', BatchID)?.ProductID);
    // All five slots get a list, `MatrixCombo1` to `MatrixCombo5`, while `MatrixNames` below has
    // just the dimensions that exist.
    const matrices = [1, 2, 3, 4, 5].map((slot) => [
      `MatrixCombo${slot}`,
      entriesOf(store, valuesOf(slot)).map((value) => ({ ...value, MatrixName: value.ComboName })),
    ]);
    return {
      Message: '',
      ProductID: product?.ProductID ?? 0,
      ProductName: product?.ProductName ?? '',
      Markup: number(detailsAt(product ?? {}, context.place.LocationID).DefaultMarkup),
      BatchCombo: batchesOf(store, product?.ProductID).map(({ BatchID, BatchName }) => ({ BatchID, BatchName })),
      BatchCategoryCombo: entriesOf(store, 'BatchCategory'),
      ProductPackingCombo: entriesOf(store, 'Packing'),
      ProductMfrCombo: entriesOf(store, 'Mfr'),
      PurityCombo: entriesOf(store, 'Purity'),
      ...Object.fromEntries(matrices),
      MatrixNames: Object.fromEntries(dimensions(store).map(({ Slot, ComboType }) => [`Matrix${Slot}`, ComboType])),
    };
  },

  FillBatchMaster: ({ BatchID }, context) => {
    demand(context, 'CanView', 'ProductMaster');
    const batch = context.store.get('Batch', BatchID);
    // An unknown batch isn't refused: the form gets number 0 and no product.
    if (!batch) return { BatchTable: { BatchID: 0 }, PDTO: {} };
    const { ProductID, ProductName } = context.store.get('Product', batch.ProductID) ?? {};
    return { BatchTable: toldBatch(context, batch), PDTO: { ProductID, ProductName } };
  },

  CalculateBatchDetails: ({ BatchDTO, SearchString }, context) => {
    demandStaff(context);
    const product = productsAt(context)(context.store.get('Product', BatchDTO.ProductID) ?? {});
    // Buying and selling may be taxed differently, so both are worked out, from the product as it
    // stands at the caller's place.
    const tax = { bought: taxInPurchases(context.store, product), sold: taxInSales(context, product) };
    return { BatchDTO: batchRates(BatchDTO, SearchString, tax) };
  },

  SaveBatchMaster: ({ BatchDTO }, context) => {
    saveBatch(context, BatchDTO);
    return '';
  },
};
