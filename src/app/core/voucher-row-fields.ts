import { names } from './records/presets.ts';
import type { ItemField } from './records/voucher.ts';

/*
 * What a request says in the rows of a voucher: what people type there, and what the server has reckoned of it, which it checks.
 * All else in a row is known better here, or belongs to the screen alone.
 */

/** Goods, and the amounts of a GST journal. */
export const itemFields: readonly ItemField[] = [
  ...names(`
    SNo BillingID OldBillingID RefBillingID POBillingID ProductID ProductName ProductCode HSNCode BatchID BatchName
    SalesPersonUserID DeliveryDateTime Remarks UnitID Conversion Unit Qty Free ActualQty ApprovedQty Nos GrossWeight
    NetWeight Rate IsRateTyped PricelistID CurrencyID ForexRate Amount BasicAmount DiscountBy DiscountRate
    DiscountAmount DiscountPerQty SchemeBy SchemeRate SchemeAmount CDRate CDAmount SPDRate SPDAmount ExpenseAmount
    GSTRate TaxableAmount TaxAmount Tax1Rate Tax1Amount Tax2Rate Tax2Amount Tax3Rate Tax3Amount CessRate IGSTRate
    IGSTAmount NetAmount CostRate CostBy MarkUpBy MarkUp SalesRate MRP InwardOutward InwardQty InwardAmount
    OutwardQty OutwardAmount Stock CountedQty CountedOn ListName IsFromBill SalesValue IsReturn ReferenceDetails
    HSNCodeID GSTClassID
  `),
  ...Array.from({ length: 10 }, (_, index) => `Custom${index + 1}` as const),
];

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
  ...names('BillingID ProductID BatchID Conversion CurrencyID ForexRate'),
  ...([1, 2, 3, 4, 5] as const).map((place) => `AdditionalCost${place}` as const),
  ...([1, 2, 3, 4, 5, 6, 7, 8, 9, 10] as const).map((slot) => `Matrix${slot}` as const),
];
export type BatchField = (typeof batchFields)[number];
