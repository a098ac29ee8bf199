/*
 * Makes the starting state of three voucher dialogs, for the bill-wise adjustment, the payment
 * details and the batches, and describes the records by which a document is shown and mailed. The
 * three makers work alike: helpers from presets.ts turn lists of names into flat fields, and the
 * interface is derived from the result, so a name added to a list appears in both. The preview and
 * mail records have no maker, so whoever creates one has to supply its required fields.
 */
import type { Data } from '../../kit/data.ts';
import { type BalanceType, BalanceTypes } from '../constants/vocabulary.ts';
import { thisDay } from '../this-day.ts';
import { blank, numbered, off, type Day, zero } from './presets.ts';
import { MMDTO } from './masters.ts';
import { CSDTO } from './organisation.ts';

/** The state of the bill-wise adjustment. It travels whole both ways; the server owns what the client doesn't name. */
export interface AVDTO extends Data, ReturnType<typeof adjustment> {
  /**
   * Has no preset, so a new adjustment lacks the day, while a new batch record starts with a
   * VouDate from thisDay().
   */
  VDate?: Day;
}
export const AVDTO = (): AVDTO => adjustment();

/**
 * Names that begin with Txt stand in the zero list as well, so TxtAmountEditValue is a number.
 * Text from an input has to be converted before it is written there, as '5' + 3 gives '53'. The
 * cast gives BalanceType the whole vocabulary type, so that another balance type can replace
 * Amount later.
 */
const adjustment = () => ({
  ...zero(`
    ColRefID ColNetPending ColVouType ColRefNo ColVouDate ColAmount ColBalance ColDiscountRate ColAdjustment
    ColDiscount ColExcess ColRunningTotal ColTotalAdj ColDifference ColOD ColBillDiscount ColSNo ColBalanceType
    ColAdjExcess ColGroup ColSelect ColSales ColStock ColSalesPerson ColForexAmount ColForexTotalAdj
    ColForexAdjustment ColForexNetPending ColForexBalance ForexAmount NewRefID AccountID BehaviourValue LastCol
    TAdjusted TForexAdjusted TxtDifferenceEditValue TxtAmountEditValue TxtForexDifferenceEditValue ForexRate
    TxtAdjustedEditValue TxtDaysText LocationCompanyID TxtForexAmountEditValue CurrentCol CurrentIndex
  `),
  ...off(`
    ForexAmountVisible BReadyToDisplay IsOutward IsReadOnly FormSuccess ShowRPReferencesOnly CreditNotesOnly
    BlockExcessAdjustments IsFilling ForReferenceAdjustment IsHPAAdvance IsHPABalance IsFromMultipleJewelAdjustmentRP
    HideDiscountColumns DiscountRateVisible ExcessVisible BillDiscountVisible SelectVisible LblRefNameVisible
    ShowStockAndSales FraPendingVisible
  `),
  ...blank('LedgerSNo VType VouchertypeForAdvanceAdjustment TxtRefNameText'),
  BalanceType: BalanceTypes.Amount as BalanceType,
});

/** The state of the payment details. */
export interface MVDTO extends Data, ReturnType<typeof payment> {}
export const MVDTO = (): MVDTO => payment();

/**
 * TxtBalanceText, TxtAdjustedText and TxtAmountText are numbers in spite of their endings;
 * LblPendingText is the one text in this record.
 */
const payment = () => ({
  ...zero(`
    ColMOPName ColAmount ColMOPType ColAccountID ColBankName ColCardNo ColRemarks ColMOPID ColDocReq ColBMPId ColSCRate
    ColSCAmount ColOldID ColGiftID ColDelete ColVouNo ColValue ColIsValueCard ColBalance GiftRow PointsRow ExchangeRow
    ColExOutstandingID ColExVouID ColExDelete ColExDocNo ColExVouDate ColExAmount TxtBalanceText TxtAdjustedText
    CouponRefund TxtDiscountAmount TxtAmountText
  `),
  ...off(`
    IsNumPadShown AllowCredit CouponExist BlockCreditTenderEditFromSalesRegister TxtBalanceVisible TabExchangeVisible
  `),
  LblPendingText: '',
});

/**
 * The state of the batch dialog. The server says by it which columns are shown, and under which numbers it knows them.
 * `TxtQtyText` and `TxtFreeText` are to be divided over the batches; `DiffQty` and `DiffFree` are left of them.
 */
export interface BVDTO extends Data, ReturnType<typeof batches> {}
export const BVDTO = (): BVDTO => batches();

/**
 * The numbered families belong together by their number: ColAddCost3, AddCost3Visible and
 * AddCost3Caption describe the same column, and ML does likewise up to 10. Raise the count in all
 * three calls of a family, or the higher numbers lack one of their parts. A Col field starts at 0,
 * so 0 alone does not show that the server has assigned a column. TxtQtyText and TxtFreeText are
 * numbers, as are DiffQty and DiffFree.
 */
const batches = () => ({
  ...zero(`
    CurrentIndex ColBatchID ColDelete ColSNo ColBillingID ColProductID ColID ColDummyWarehouseName ColBatchCategoryID
    ColBatchName ColPacking ColMfr ColMfgDate ColExpiry ColWareHouse ColStock ColQty ColFree ColRate ColAmount ColCostRate
    ColMarkUp ColSalesRate ColMargin ColMRP ColDiscount ColParentBatchID ColOldSalesRate ColOfferDiscount ColActualStock
    ColPharmaOffer ColPCs ColWeight ColAvgWgt ColBatchSNo ColLocked ColOldWarehouseID ColSalesTaxCodeID ColPTR
    ColWholesaleMarkup ColWholesaleRate ColCommissionRate ColCommissionPerQty ColPurity ColGrossWeight ColStoneWeight
    ColNetWeight ColMCPerQty ColMCPerPC ColWholesaleWastageRate ColWholesaleMCPerQty ColWholesaleMCPerPC ColMeltingRate
    ColStoneAmount ColWastageRate ColDescription ColTouch ColHallmark ColOtherCharges ColQuerySLID
    ColPurchaseWastageRate ColPrintCount IncrementalCol TaxRate LastMarkUp BillingID OldBillingID LocationCompanyID VouID
    AccountID WarehouseID UnitID AccountMarkup ReturnBillingID MaxOrderQty MaxOrderFree JobworkCostRate JobworkJobRate
    CurrentCol DiffQty DiffFree BatchShiftQty GrossWeightForBarcodeTagging NetWeightForBarcodeTagging TxtQtyText
    TxtFreeText Unit RowRate TouchforBarcodeTagging SelectedBatchID ProductTouch LastConversionUnit
  `),
  ...numbered('ColAddCost', 5, () => 0),
  ...numbered('ColML', 10, () => 0),
  ...off(`
    IsOutward IsPharmaOutwardMode DeleteVisible IsPOSMode IsForBarcodeTagging IsReadOnly ShowBatchNo BatchNameVisible
    MfrVisible MfgDateVisible ExpiryDateVisible WarehouseVisible PCsVisible AvgWgtVisible ActualStockVisible StockVisible
    IsIMEIProduct BatchShiftMode VoucherWiseWarehouseEnabled SaveCommandExists QtyVisible FreeVisible RateVisible
    DiscountVisible AmountVisible CostRateVisible MarkUpVisible SalesRateVisible WholesaleMarkUpVisible
    WholesaleRateVisible PTRVisible MarginVisible MRPVisible FraJumpVisible LblStartVisible LblEndVisible LblJumpVisible
    LayoutMaterialRollsVisible LayoutLengthVisible IsForWarehouse LayoutRateVisible LayoutDiscountVisible
    LblCostRateVisible LblMarkUpVisible LblSalesRateVisible LblRateDiffVisible ChkIncFromFirstChecked
    OfferDiscountVisible PharmaOfferVisible SalesTaxCodeIDVisible CommssionRateVisible GrossWeightVisible
    StoneWeightVisible PurityVisible TouchVisible WholesaleWastageRateVisible SingleEntryselectionForConsignment
    FraQtyVisible BatchShift CmdProceedEnabled ReadOnlyModeForAutoTracking IncludeNILStock NegativeBatchesOnly
    ShowPurchaseDetails CmbUnitNameVisible AllowNew_ForStockJournal LblQtyVisible LblFreeVisible LblBatchNoVisible
    LblProceedBatchVisible FraPendingVisible LblPCsVisible
  `),
  ...numbered('AddCost', 5, () => false, 'Visible'),
  ...numbered('AddCost', 5, () => '', 'Caption'),
  ...numbered('ML', 10, () => false, 'Visible'),
  ...numbered('ML', 10, () => '', 'Caption'),
  ...blank('VoucherType CmbUnitNameText Unit2Name'),
  CS: CSDTO(),
  MM: MMDTO(),
  VouDate: thisDay(),
});

/** A document that the server has made, as the preview shows and mails it. */
export interface PrintViewDTO {
  /**
   * All five fields are required and none has a default, so an object literal that leaves one out
   * does not compile.
   */
  src: string;
  VouID: number;
  AccountID: number;
  ScreenID: number;
  VoucherTypePrintID: number;
}

/** One e-mail with a document. */
export interface EVDTO extends Data {
  VouID: number;
  AccountID: number;
  ScreenID: number;
  /**
   * Required, unlike the texts below, so it has to be stated even when it is false.
   */
  SilentBulkEmailMode: boolean;
  /**
   * Optional texts that were never set are left out by JSON.stringify, while one set to '' stays
   * in as an empty text.
   */
  EmailFrom?: string;
  SenderName?: string;
  EmailTo?: string;
  CcEmail?: string;
  BccEmail?: string;
  Subject?: string;
  EmailBody?: string;
  Attachment?: string;
  /** What the person still has to do for the letter to leave. */
  Delivery?: string;
}
