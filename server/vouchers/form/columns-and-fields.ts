import { idOf } from '../../../src/app/core/constants/screens.ts';
import { isRemaking, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { ColumnFlag, FieldFlag } from '../../../src/app/core/records/voucher-flags.ts';
import { VVDTO } from '../../../src/app/core/records/voucher-state.ts';
import type { VoucherSettingsDTO } from '../../../src/app/core/records/voucher-type.ts';
import { type Data, isEmpty, isOffered, isOn } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { chargesCess, isUnderGST } from '../../masters/business/gst.ts';
import { setup, weighsGoods } from '../../masters/business/settings.ts';
import { salesPersons } from '../../masters/business/users.ts';
import { seesCosts } from '../../masters/goods/products.ts';
import { isMarginBased } from '../prices/margins.ts';
import { currencyIn, ownCurrency } from '../record/currency.ts';
import type { ScreenState } from '../record/voucher.ts';
import { namesWarehouse, rowsNameWarehouses } from '../stock/warehouses-of-rows.ts';
import { fixedSeller } from './terms.ts';

/** What is known of a voucher before its screen is laid out. */
interface Layout {
  kind: VoucherKind;
  series: number;
  settings: VoucherSettingsDTO;
  /** Rates and amounts are for this voucher. */
  trades: boolean;
  interstate: boolean;
  mayGoUntaxed: boolean;
}

const all = <Flag extends string>(value: boolean, ...names: Flag[]) =>
  Object.fromEntries(names.map((name) => [name, value])) as Record<Flag, boolean>;

/** Which columns the rows of a voucher have. */
export function columnsShown(context: Context, state: ScreenState, layout: Layout): Record<ColumnFlag, boolean> {
  const { kind, settings, trades, interstate } = layout;
  const goods = kind.rows === 'items';
  const taxed = trades && showsTaxes(context, state.TDTO?.VouID);
  // What becomes something else is worth what it has cost.
  const isPriced = !isOn(settings.HideRateAndAmountOptions) && (!isRemaking(kind) || seesCosts(context));
  return {
    ...all(true, 'QtyVisible', 'UnitIDVisible', 'ProductCodeVisible', 'HSNCodeVisible'),
    UnitVisible: goods && isOn(setup(context.store).Company.GrossWeightRequired),
    GrossWeightVisible: goods && weighsGoods(context.store),
    ...all(isPriced, 'RateVisible', 'BasicAmountVisible'),
    DiscountAmountVisible: trades,
    ...all(taxed && !interstate, 'Tax1RateVisible', 'Tax1AmountVisible', 'Tax2RateVisible', 'Tax2AmountVisible'),
    ...all(goods && taxed && chargesCess(context.store), 'Tax3RateVisible', 'Tax3AmountVisible'),
    ...all(taxed && interstate, 'IGSTRateVisible', 'IGSTAmountVisible'),
    // Tax codes are from before GST.
    ...all(false, 'TaxRateVisible', 'AdditionalTaxRateVisible', 'SurchargeRateVisible'),
    FreeVisible: goods && !isRemaking(kind) && isOn(settings.FreeQtyRequired),
    DiscountPerQtyVisible: trades && isOn(settings.ApplyDiscountPerQty),
    ...all(trades && isOn(settings.ApplyProductWiseDiscount2), 'SchemeRateVisible', 'SchemeAmountVisible'),
    ExpAmountVisible: trades && isOn(settings.EnableTaxOnExpenses),
    WarehouseVisible: rowsNameWarehouses(context, kind, layout.series),
    BatchNameVisible: goods && !!kind.stock,
    SalesPersonVisible: rowsNameSeller(context, state, kind),
    ...all(isMarginBased(context, kind), 'CostRateVisible', 'MarkUpAndSalesRateVisible'),
    MRPVisible: isMarginBased(context, kind) && isOn(setup(context.store).PMSetup.EnableMRP),
  };
}

/** Whether rows say who sold them. Several people may serve a customer at the counter, and what is booked there is an hour of one. */
function rowsNameSeller(context: Context, { ScreenID }: ScreenState, kind: VoucherKind): boolean {
  if (ScreenID !== idOf('POS')) return ScreenID === idOf('TouchPOS');
  const sellers = salesPersons(context.store, kind.trade, context.place).filter(isOffered);
  return sellers.length > 1 && !fixedSeller(context, kind);
}

/** Which fields stand above and below the rows. */
export function fieldsShown(context: Context, state: ScreenState, layout: Layout): Record<FieldFlag, boolean> {
  const { store, caller } = context;
  const { kind, settings, trades, mayGoUntaxed } = layout;
  const { name, internal, rows } = kind;
  const isTransfer = name === 'Stock Transfer';
  // Orders name one, too: they count for the warehouse that wants the goods. Customers who order know none.
  const choosesWarehouse =
    rows === 'items' && !internal && caller.kind === 'User' && isOn(settings.EnableVoucherWiseWarehouseSelection);
  return {
    ...all(trades, 'LblCashDiscountVisible', 'LblTotalDiscountVisible'),
    LblSpecialDiscountVisible: trades && hasSpecialDiscount(state),
    ...all(trades, 'LblTaxableAmountVisible', 'LblTotalValueVisible', 'LblRoundOffVisible'),
    LblTotalTaxVisible: trades && showsTaxes(context, state.TDTO?.VouID),
    LblForexTotalVisible: currencyIn(context, state).CurrencyID !== ownCurrency(store),
    LblBillTypeVisible: !!kind.ledger,
    LblTypeVisible: name === 'Counter Sale' && !isOn(setup(store).Company.DisableSalesReturnInPOS),
    LayoutRateVisible: !!kind.pos && rows === 'items',
    CmbTaxCodeVisible: false,
    CmbTaxationVisible: isOn(settings.ShowTaxInclusiveOption) || mayGoUntaxed,
    // Each entry of a journal names its own account.
    TabAccountInfoVisible: !internal && rows !== 'ledger',
    LblFromWarehouseVisible: isTransfer || choosesWarehouse || namesWarehouse(context, kind),
    LblToWarehouseVisible: isTransfer,
    LblAdvanceVisible: !!kind.advance && caller.kind === 'User' && isOn(settings.EnableAdvanceAmountOption),
  };
}

/** A special discount is an agreement with a party. Where there is none, the boxes for it would be in the way. */
export const hasSpecialDiscount = ({ BMDTO = {} }: Data): boolean =>
  [BMDTO.SPDRate, BMDTO.PartyTerms?.SPDRate].some((rate) => number(rate) > 0);

/** Columns for texts of the business's own are there once they have a name. */
export const customColumns = (settings: VoucherSettingsDTO): Data =>
  Object.fromEntries(
    Array.from({ length: 10 }, (_, n) => [`Custom${n + 1}Visible`, !isEmpty(settings[`DetailCustom${n + 1}`])]),
  );

/** Whether a voucher has something to say about taxes. Without GST only those do that were taxed before it was switched off. */
const showsTaxes = ({ store, database }: Context, VouID: unknown): boolean =>
  isUnderGST(store) ||
  !!database.prepare('SELECT 1 FROM items WHERE VouID = ? AND TaxAmount <> 0').get(Number(VouID) || 0);

/**
 * When a cell of a row changes, the client names its column by a number, which it learns from here with the voucher. They
 * begin with 20: phones, whose forms have no columns, name a group of fields by the lower ones.
 */
export const columnCodes = Object.fromEntries(
  Object.keys(VVDTO())
    .filter((field) => /^[JE]?Col[A-Z]/.test(field))
    .map((field, index) => [field, 20 + index]),
);

const groups: Record<number, string> = { 2: 'Rate', 3: 'DiscountRate', 4: 'DiscountPerQty', 5: 'SchemeRate' };

/** The field that such a number stands for. */
export const fieldOf = (code: number): string =>
  groups[code] ??
  Object.keys(columnCodes)
    .find((name) => columnCodes[name] === code)
    ?.replace('Col', '')
    .replace('Markup', 'MarkUp') ??
  '';
