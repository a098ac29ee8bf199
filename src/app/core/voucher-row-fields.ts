import { isRemaking, type VoucherKind } from './constants/voucher-kinds.ts';
import { names, off, on } from './records/presets.ts';
import type { ItemField } from './records/voucher.ts';

/*
 * What a request says in the rows of a voucher: what people type there, and what the server has reckoned of it, which it checks.
 * All else in a row is known better here, or belongs to the screen alone.
 */

/**
 * Of goods, and of the amounts of a GST journal. A new field of these rows joins one of the two texts: the first if a request
 * can say it.
 */
const isSaid: Record<Exclude<ItemField, `Custom${number}`>, boolean> = {
  ...on(`
    SNo BillingID OldBillingID RefBillingID POBillingID ProductID ProductName ProductCode HSNCode BatchID BatchName
    SalesPersonUserID DeliveryDateTime Remarks UnitID Conversion Unit Qty Free ActualQty ApprovedQty Nos GrossWeight
    NetWeight Rate IsRateTyped PricelistID CurrencyID ForexRate Amount BasicAmount DiscountBy DiscountRate
    DiscountAmount DiscountPerQty SchemeBy SchemeRate SchemeAmount CDRate CDAmount SPDRate SPDAmount ExpenseAmount
    GSTRate TaxableAmount TaxAmount Tax1Rate Tax1Amount Tax2Rate Tax2Amount Tax3Rate Tax3Amount CessRate IGSTRate
    IGSTAmount NetAmount CostRate CostBy MarkUpBy MarkUp SalesRate MRP InwardOutward InwardQty InwardAmount OutwardQty
    OutwardAmount Stock CountedQty CountedOn CountedIn CountedBatchID ListName Expenses IsFromBill SalesValue IsReturn ReferenceDetails HSNCodeID
    GSTClassID
  `),
  ...off(`
    PrintName NoInventory Units RateFor PurchaseExpenses TaxRate AdditionalTaxRate SurchargeRate TradingAccountID
    NewRates CostValue PurchaseRate Typed Source MaintainBatchwise IsMarked Flag IsDeleted IsEdited QueryIsInward IsSaved
    QueryGrossWeightEnabled QueryHasMultipleUnit IsOfferProduct QueryIsProductReturnable IsToughened H1 H2 W1 W2 IsUsed
    EnableBatchPopup EnableWarehousePopup ProceedClicked FromContract
  `),
};
const customs = Array.from({ length: 10 }, (_, index) => `Custom${index + 1}`);
const itemFields: readonly string[] = [
  ...Object.entries(isSaid).flatMap(([field, said]) => (said ? [field] : [])),
  ...customs,
];

/** What only the rows of some vouchers have. */
const special: readonly [fields: readonly ItemField[], has: (kind: VoucherKind) => boolean][] = [
  [['ReferenceDetails', 'HSNCodeID', 'GSTClassID'], ({ rows }) => rows === 'taxes'],
  [['IsReturn'], ({ pos }) => !!pos],
  [['Stock', 'CountedQty', 'CountedOn', 'CountedIn', 'CountedBatchID'], isRemaking],
  [['InwardOutward', 'InwardQty', 'InwardAmount', 'OutwardQty', 'OutwardAmount'], isRemaking],
  [['ListName', 'IsFromBill', 'SalesValue', 'Expenses'], isRemaking],
];

/** What a request can say in a row of goods or of taxes, by the kind of its voucher. */
export function itemFieldsOf(kind: VoucherKind): readonly string[] {
  const lacking = new Set<string>(special.flatMap(([fields, has]) => (has(kind) ? [] : fields)));
  return itemFields.filter((field) => !lacking.has(field));
}

/** The ledgers of a journal, and the one of a note. */
export const entryFields = names('SNo DrCr AccountID AccountName Debit Credit Amount Remarks');

/** Which bills a voucher settles, and how the rest of it is called. */
export const referenceFields = names(
  'RefType LedgerSNo AccountID RefID RefVouID RefNo RefName Amount Discount Excess DueDays',
);

export const paymentFields = names('ModeOfPaymentID ModeOfPaymentName Amount SCAmount Remarks');

export const warehouseFields = names('ID BillingID WarehouseID Qty Free');

/** The columns of the batch dialog, and which goods in which row they are about. */
export const batchFields = [
  ...names(`
    SNo BatchName PackingID MfrID MfgDate Expiry QueryWarehouseID PCs Weight AvgWeight ActualStock Stock Qty Free
    PurchaseRate Discount Amount CostRate MarkUp SalesRate WholesaleMarkup WholesaleRate PTRRate Margin MRP OfferDiscount
    Offer CommissionPercentage GrossWeight StoneWeight PurityID Touch NetWeight WastageRate MCPerQty MCPerPC
    WholesaleWastageRate WholesaleMCPerQty WholesaleMCPerPC MeltingRate StoneAmount HallmarkCharges OtherCharges
    Description PurchaseQty VouDate DocNo AccountName
  `),
  ...names('BillingID ProductID BatchID UnitID Conversion CurrencyID ForexRate'),
  ...([1, 2, 3, 4, 5] as const).map((place) => `AdditionalCost${place}` as const),
  ...([1, 2, 3, 4, 5, 6, 7, 8, 9, 10] as const).map((slot) => `Matrix${slot}` as const),
];
export type BatchField = (typeof batchFields)[number];
