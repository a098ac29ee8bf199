import { isReturn, takesInactive } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { type Context, type Handler, Refusal } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { demand } from '../../masters/business/rights.ts';
import { goodsOf } from '../../masters/goods/price-lists.ts';
import { productsFor } from '../../masters/goods/products.ts';
import { refuseStopped } from '../../vouchers/checks/credit-limits.ts';
import { chargesWithout } from '../../vouchers/earlier/open-charges.ts';
import { takenOf } from '../../vouchers/earlier/open-lines.ts';
import { fieldOf } from '../../vouchers/form/columns-and-fields.ts';
import { linesBack, takesBack } from '../../vouchers/form/goods-back.ts';
import { inUnit, productRow } from '../../vouchers/form/product-rows.ts';
import { configured } from '../../vouchers/form/screen-state.ts';
import { withDeposits } from '../../vouchers/money/deposits.ts';
import { marginsIn } from '../../vouchers/prices/margins.ts';
import { withPrices, withPricesNow } from '../../vouchers/prices/price-list-of-a-voucher.ts';
import { price } from '../../vouchers/prices/price-of-a-row.ts';
import { pricedTogether, termsOf } from '../../vouchers/prices/price-of-all-rows.ts';
import { hasUsualRate, repriced } from '../../vouchers/prices/rates.ts';
import { taxedAnew } from '../../vouchers/prices/taxes-of-another-day.ts';
import { beyondMeaning } from '../../vouchers/record/beyond-meaning.ts';
import { dateOf, filled, rowsOf, rowsOfVoucher, typeOf } from '../../vouchers/record/requests.ts';
import { kindIn } from '../../vouchers/record/series.ts';
import { billingID } from '../../vouchers/record/stored-rows.ts';
import type { ScreenState } from '../../vouchers/record/voucher.ts';
import { counted, countIn } from '../../vouchers/stock/counted-goods.ts';
import { costOfMaterial } from '../../vouchers/stock/cost-of-material.ts';
import { onItsSide } from '../../vouchers/stock/goods-in-and-out.ts';
import { partsFor } from '../../vouchers/stock/parts-of-production.ts';
import { weightsTyped } from '../../vouchers/stock/weights-of-rows.ts';

/** What follows from a typed row: its difference, if goods were counted, its price, and the side on which it stands. */
function calculated(context: Context, state: ScreenState, row: BDDTO, changed?: string): Data {
  const kind = kindIn(context, state);
  const found = {
    ...weightsTyped(context.store, row, changed),
    ...counted(context, kind, row, countIn(context, state), changed),
  };
  const priced = { ...found, ...price({ ...row, ...found }, termsOf(context, state, [row]), changed) };
  const margin = marginsIn(context, state)({ ...row, ...priced }, changed);
  const material = kind.parts ? costOfMaterial(context, state, { ...row, ...priced }, changed) : {};
  return { ...priced, ...margin, ...onItsSide(kind, { ...row, ...priced }), ...material };
}

const recalculated: Handler = (body, context) => {
  const shown = configured(context, body.VVDTO, typeOf(context, body.VVDTO));
  const areOld = isOn(body.ArePricesOld);
  const isPricedAnew = (body.DateBefore || areOld) && !number(shown.TDTO?.VouID);
  const state = isPricedAnew ? withPrices(context, shown) : shown;
  const typed = rowsOf(body.BDListJSON ?? body.BDJSON).map((row) =>
    areOld && number(row.ProductID) && hasUsualRate(row) ? { ...row, ...inUnit(context, state, row) } : row,
  );
  const rows = repriced(context, state, body.DateBefore ? taxedAnew(context, state, typed, body.DateBefore) : typed);
  return { VVDTO: withDeposits(context, state, rows), BDCombo: pricedTogether(context, state, rows) };
};

/** A product as the rows of a voucher know it: with its rates of a day, and what new batches of it begin with. */
function productOf(context: Context, ProductID: number, day: string): Data {
  const { store } = context;
  const master = store.get('Product', ProductID)!;
  const product = productsFor(context, day)(master);
  const { GroupID, CategoryID, BrandID } = goodsOf(store, master);
  const idOf = (kind: 'Packing' | 'Mfr') => store.find(kind, String(master[kind] ?? ''))?.ComboID ?? 0;
  return {
    ...product,
    ProductGroupID: GroupID,
    ProductCategoryID: CategoryID,
    ProductBrandID: BrandID,
    PackingID: idOf('Packing'),
    MfrID: idOf('Mfr'),
    IGSTRate: product.GSTRate,
    TaxRate: product.GSTRate,
  };
}

/** The rows of a voucher while they are typed. */
export const rowOperations: Record<string, Handler> = {
  GetPDTO: ({ ProductID, TDTO }, context) =>
    context.store.get('Product', ProductID) ? productOf(context, ProductID, dateOf({ TDTO })) : { ProductID: 0 },

  FillVoucherProductDetails: ({ BDJSON, VVDTO, BDListJSON }, context) => {
    const [row] = rowsOf(BDJSON);
    const kind = kindIn(context, VVDTO);
    refuseStopped(context.store.get('Product', row.ProductID) ?? {}, !takesInactive(kind) && !takesBack(VVDTO, kind));
    const rows = filled(rowsOf(BDListJSON));
    const back = isReturn(kind) && linesBack(context, VVDTO, row, rows);
    const others = rows.filter(({ SNo }) => SNo !== row.SNo);
    const state = { ...withPricesNow(context, VVDTO, others), ...back };
    const fresh = {
      // A batch that is counted or goes back is known by its label before anything else is.
      ...productRow(context, state, row.ProductID, { BatchID: back ? row.BatchID : row.CountedBatchID }),
      BillingID: row.BillingID || billingID(context),
    };
    return {
      BDDTO: { ...fresh, ...calculated(context, state, { ...row, ...fresh, CountedOn: '' }) },
      VVDTO: state,
      PDTO: productOf(context, row.ProductID, dateOf(state)),
    };
  },

  GetProductionParts: ({ BDJSON }, context) => {
    demand(context, 'CanView', 'Production');
    const made = rowsOfVoucher(context, BDJSON);
    return { BDCombo: partsFor(context, made) };
  },

  CalculateAllValues: ({ BDJSON, VVDTO: state, StartsFromSpecificColum }, context) => {
    const [row] = rowsOf(BDJSON);
    const changed = fieldOf(StartsFromSpecificColum);
    // Told beside the row at once, and not at the save.
    const problem = beyondMeaning(row);
    if (problem) throw new Refusal(problem);
    const unit = changed === 'UnitID' ? inUnit(context, state, row) : {};
    const typed = changed === 'Rate' && { IsRateTyped: true, MetalRate: 0 };
    return { BDDTO: { ...unit, ...calculated(context, state, { ...row, ...unit }, changed), ...typed } };
  },

  CalculateCostRate: ({ ReportDTOJSON, PDTO }) => ({
    BDDTO: { CostRate: PDTO?.CostRate ?? JSON.parse(ReportDTOJSON).CostRate },
  }),

  OnTaxCodeChange: recalculated,
  ReCalculateAllDetails: recalculated,
  CheckCD: recalculated,
  CheckSPD: recalculated,

  DeleteProductRow: ({ VVDTO, BDJSON, BDListJSON }, context) => {
    const [row] = rowsOf(BDJSON);
    return { IsDeleted: true, ExpensesCombo: chargesWithout(context, VVDTO, row, filled(rowsOf(BDListJSON))) };
  },
  MarkBillingDetailsAsDeleted: ({ BillingID }, context) => {
    if (takenOf(context, BillingID)) throw new Refusal('This product is already imported in other voucher.');
    return '';
  },
};
