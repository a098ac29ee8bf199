import { isRemaking, type VoucherKind } from './constants/voucher-kinds.ts';
import type { Sort, SortOf } from './field-sorts.ts';
import { all } from './records/presets.ts';
import type { BDDTO, ItemField } from './records/voucher.ts';

/*
 * What a request says in the rows of a voucher: what people type there, and what the server has reckoned of it, which it checks.
 * All else in a row is known better here, or belongs to the screen alone.
 */

/** The fields of a row that a request can say, each with the sort of its values. */
export type Fields = Readonly<Record<string, Sort>>;

/** Of goods. A new field of these rows joins one of the texts: the last if no request can say it. */
export const itemSorts = {
  ...all(
    'number',
    `SNo BillingID OldBillingID RefBillingID POBillingID ProductID BatchID SalesPersonUserID UnitID Unit Qty Free GrossWeight
    Rate PricelistID TaxInMRP DiscountRate DiscountAmount DiscountPerQty SchemeRate SchemeAmount CDAmount SPDAmount ExpenseAmount
    GSTRate CessRate TaxableAmount Tax1Amount Tax2Amount Tax3Rate Tax3Amount IGSTAmount NetAmount CostRate MarkUp SalesRate
    MRP InwardQty InwardAmount OutwardQty OutwardAmount Stock Found CountedQty CountedIn CountedBatchID Expenses SalesValue MetalRate`,
  ),
  ...all('text', 'ProductName ProductCode HSNCode BatchName Remarks InwardOutward ListName CountedOn'),
  ...all('flag', 'IsRateTyped IsFromBill IsReturn'),
  ...all('day', 'DeliveryDateTime'),
  ...all('field', 'DiscountBy SchemeBy CostBy MarkUpBy'),
  ...all(
    '',
    `PrintName NoInventory Units RateFor PurchaseExpenses TaxRate AdditionalTaxRate SurchargeRate TradingAccountID
    NewRates CostValue PurchaseRate Typed Source MaintainBatchwise IsMarked Flag IsDeleted IsEdited QueryIsInward IsSaved
    QueryGrossWeightEnabled QueryHasMultipleUnit IsOfferProduct QueryIsProductReturnable IsToughened H1 H2 W1 W2 IsUsed
    EnableBatchPopup EnableWarehousePopup ProceedClicked FromContract Conversion CurrencyID ForexRate Amount BasicAmount
    TaxAmount CDRate SPDRate ActualQty ApprovedQty Nos NetWeight TaxedAs KeptAtFoot TaxedBeside SoldKind SoldState CountedBeside IsCountedAbove
    UsedAbove`,
  ),
} satisfies { [Field in Exclude<ItemField, `Custom${number}` | OfTaxes>]: SortOf<BDDTO[Field]> | '' };

/** Of the amounts of a GST journal. */
export const taxSorts = {
  ...all(
    'number',
    `SNo BillingID OldBillingID GSTClassID TaxableAmount Tax1Rate Tax1Amount Tax2Rate Tax2Amount IGSTRate
    IGSTAmount`,
  ),
  ...all('text', 'ReferenceDetails HSNCode'),
} satisfies Fields;
type OfTaxes = 'ReferenceDetails' | 'GSTClassID' | 'Tax1Rate' | 'Tax2Rate' | 'IGSTRate';

/** What a customer can say in a row of his order. */
export const orderedFields = {
  ...all('number', 'SNo BillingID OldBillingID ProductID Qty'),
  ...all('text', 'Remarks'),
} satisfies Fields;

/** What only the rows of some vouchers have. */
const special: readonly [fields: readonly ItemField[], has: (kind: VoucherKind) => boolean][] = [
  [['IsReturn'], ({ pos }) => !!pos],
  // Whoever sells does not say what goods cost, or what others pay for them.
  [['CostRate', 'CostBy', 'MarkUp', 'MarkUpBy', 'SalesRate', 'MRP'], ({ trade }) => trade === 'buys'],
  [['Stock', 'Found', 'CountedQty', 'CountedOn', 'CountedIn', 'CountedBatchID'], isRemaking],
  [['InwardOutward', 'InwardQty', 'InwardAmount', 'OutwardQty', 'OutwardAmount'], isRemaking],
  [['ListName', 'IsFromBill', 'SalesValue', 'Expenses'], isRemaking],
];

/** What a request can say in a row of such a voucher; `named` are the columns that the business has given names. */
export function itemFieldsOf(kind: VoucherKind, named: readonly string[]): Fields {
  if (kind.rows === 'taxes') return taxSorts;
  const lacking = new Set<string>(special.flatMap(([fields, has]) => (has(kind) ? [] : fields)));
  const said = Object.entries<Sort | ''>(itemSorts).filter(([field, sort]) => sort && !lacking.has(field));
  return Object.fromEntries([...said, ...named.map((field) => [field, 'text'])]) as Fields;
}

/** The ledgers of a journal, and the one of a note. */
export const entryFields = {
  ...all('number', 'SNo AccountID Debit Credit Amount'),
  ...all('text', 'DrCr AccountName Remarks'),
} satisfies Fields;

/** Which bills a voucher settles, and how the rest of it is called. */
export const referenceFields = {
  ...all('number', 'AccountID RefID RefVouID Amount Discount Excess DueDays'),
  ...all('text', 'RefType LedgerSNo RefNo RefName'),
} satisfies Fields;

export const paymentFields = {
  ...all('number', 'ModeOfPaymentID Amount SCAmount'),
  ...all('text', 'ModeOfPaymentName Remarks'),
} satisfies Fields;

export const warehouseFields = all('number', 'ID BillingID WarehouseID Qty Free') satisfies Fields;

/** The columns of the batch dialog, and which goods in which row they are about. */
export const batchFields = {
  ...all(
    'number',
    `SNo PackingID MfrID QueryWarehouseID PCs Weight AvgWeight ActualStock Stock Qty Free PurchaseRate Discount Amount
    CostRate MarkUp SalesRate WholesaleMarkup WholesaleRate PTRRate Margin MRP OfferDiscount CommissionPercentage GrossWeight
    StoneWeight PurityID Touch NetWeight WastageRate MCPerQty MCPerPC WholesaleWastageRate WholesaleMCPerQty
    WholesaleMCPerPC MeltingRate StoneAmount HallmarkCharges OtherCharges PurchaseQty`,
  ),
  ...all('text', 'BatchName Offer Description DocNo AccountName'),
  // The first five lists name their values by an id, the others by the name.
  ...all('number', 'Matrix1 Matrix2 Matrix3 Matrix4 Matrix5'),
  ...all('text', 'Matrix6 Matrix7 Matrix8 Matrix9 Matrix10'),
  ...all('day', 'MfgDate Expiry VouDate'),
  ...all('field', 'MarkUpBy QtyBy'),
  ...all('number', 'BillingID ProductID BatchID UnitID Conversion CurrencyID ForexRate'),
  ...all('number', 'AdditionalCost1 AdditionalCost2 AdditionalCost3 AdditionalCost4 AdditionalCost5'),
} satisfies Fields;
export type BatchField = keyof typeof batchFields;
