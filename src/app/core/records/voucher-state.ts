/*
 * Builds the state with which a voucher screen starts, and takes most of the state's type from
 * that same object. `presets` puts the starting records of the voucher, its party, its settings
 * and its voucher type side by side with long flat groups of column numbers, flags, working values
 * and texts. `VoucherState` is read off what it returns, and the `VVDTO` interface adds what has
 * no starting value, as optional fields. Other code gets a state by calling the function `VVDTO`,
 * which shares its name with the interface, so one import serves as type and as maker. A preset
 * field is thus declared once, together with its first value.
 */
import type { Data } from '../../kit/data.ts';
import type { EarlierMoney } from '../left-to-pay.ts';
import type { Party } from '../gst-taxes.ts';
import { AMDTO, PMDTO } from './masters.ts';
import { blank, numbered, off, on, zero } from './presets.ts';
import { AccountBalanceDTO, BMDDTO, BMDTO, TDTO } from './voucher.ts';
import { VoucherSettingsDTO, VTDTO, VTLocDTO } from './voucher-type.ts';

/**
 * The state of the one voucher on a screen. It travels whole with nearly every voucher operation, and the reply takes
 * its place whole. The server owns most fields; the client carries them.
 */
export interface VVDTO extends VoucherState {
  /** Whether the texts have a column that the business has named by itself. */
  [flag: `Custom${number}Visible`]: boolean;
  /** The party is abroad, and may be sold to without tax. */
  IsExport?: boolean;
  /**
   * Neither this nor `IsExport` is among the presets, so on a fresh state both are undefined and
   * not false. Test them for truth: `=== false` would miss a state in which nothing has answered
   * yet. The same holds for the other optional fields here, so `TakenOut` needs a fallback before
   * anybody loops over it. The two flags are separate fields, and the type lets one be set without
   * the other. As a reply replaces the state whole, a value put here outlasts the next operation
   * only if the reply carries it too.
   */
  MayGoUntaxed?: boolean;
  /** What decides about the taxes: the party, and where the business lies. */
  Sides?: Pick<Party, 'PartyKind' | 'StateCode'> & { HomeState: string };
  /** Somebody has chosen the account of a stored voucher again: what has become of the party since holds from now on. */
  IsPartyAnew?: boolean;
  /** The bill whose goods come back, before any row names it. */
  ReturnOf?: number;
  /** The lines of earlier documents whose rows somebody has taken out again. */
  TakenOut?: number[];
  /** The currency in which the amounts on the screen are told. */
  TypedIn?: { CurrencyID: number; ForexRate: number };
  /** An article was found by its name, and gets a row of its own: how many there are is typed next. */
  IsNamed?: boolean;
  /** What people want to know of an article that was scanned. */
  POSAlertMessage?: string;
}
/**
 * Unlike the optional fields of `VVDTO`, the ones that come from here are required: an object
 * written by hand that lacks one of them is no `VVDTO` to the compiler. Types are the widened ones
 * of the first values, so `CmbTypeText` is any string and not just 'SALES'. An interface can
 * extend this only while it is one object type with known members. If `presets` returned one of
 * two differently shaped objects, this would become a union and the `extends` above would no
 * longer compile.
 */
export type VoucherState = ReturnType<typeof presets>;
/**
 * The stated return type makes the compiler hold the presets against the interface, so a preset
 * that doesn't fit it is reported here. `presets` is a constant declared further down, which works
 * because it is looked up only when somebody calls this. A call while the module is still loading,
 * from a line above that declaration, would throw. The pattern for custom columns takes any
 * number, though just ten get a first value: `Custom25Visible` compiles as a boolean, yet a fresh
 * state has no such field.
 */
export const VVDTO = (): VVDTO => presets();

/**
 * A function and not a shared constant, so that each state gets lists of its own: a deposit pushed
 * into one never shows up in another. The lists need their casts, as a bare `[]` holds nothing
 * under strict typing. Later spreads win: a name in both `on` and `off` would start hidden. Choose
 * the group by the kind of value, not by the name: `TxtPCSText` stands among the numbers,
 * `LblPCSText` among the texts. Flat fields are apart from namesakes in the records: setting
 * `ReferenceVouID` leaves `TDTO.ReferenceVouID` as it was. `IsNew` starts off, so whoever begins a
 * new voucher has to set it.
 */
const presets = () => ({
  TDTO: TDTO(),
  BMDTO: BMDTO(),
  BMDDTO: BMDDTO(),
  PDto: PMDTO(),
  VSets: VoucherSettingsDTO(),
  VT: VTDTO(),
  VTLoc: VTLocDTO(),
  AMDto: AMDTO(),
  ABDto: AccountBalanceDTO(),
  ExpensesCombo: [] as Data[],
  /** What the party has paid in advance for some of the rows. */
  Deposits: [] as EarlierMoney[],
  /** Lines from which goods can have come that somebody brings back: he has yet to say from which. */
  SoldLines: [] as Data[],

  // The server's numbers for the columns of the item, journal and expense grids.
  ...zero(`
    ColQty ColUnit ColGrossWeight ColRate ColDiscountRate ColDiscountPerQty ColDiscountAmount ColSchemeRate
    ColSchemeAmount ColMarkup ColSalesRate ColBillingID ColProductID ColProductName ColUnitID ColType ColGroupName
    ColDelete ColSNo ColCustomerProductCode ColProductCode ColPacking ColPCs ColApprovedQty ColActualQty ColFree
    ColTare ColNetWeight ColWastageRate ColWastage ColChargedWeight ColRateFor ColBasicAmount ColCDRate ColCDAmount
    ColSPDRate ColSPDAmount ColExcisableAmount ColEDRate ColEDAmount ColEDKg ColECRate ColECAmount ColECKg ColSHRate
    ColSHAmount ColSHKg ColSADRate ColSADAmount ColSADKg ColTaxableAmount ColTaxRate ColTaxAmount
    ColAdditionalTaxRate ColAdditionalTaxAmount ColSurchargeRate ColSurchargeAmount ColServiceTaxAmount ColNetAmount
    ColCostRate ColAdditionalBDCost ColTaxAccountID ColSalesPurchaseID ColOldBillingID ColPOBillingID ColDCBillingID
    ColRefBillingID ColQuotationBillingID ColIsUsed ColDummyUnitName ColWOBillingID ColRCBillingID ColIJBillingID
    ColRJBillingID ColIsOfferProduct ColSchemeIDs ColPureBalance ColAbatement ColNLC ColExpRate ColExpAmount
    ColPurchaseExpenses ColSalesPerson ColMasterRate ColApprovedFree ColDummySalesPerson ColRefDetails
    ColReturnBillingID ColNetRate ColShortQty ColRateDiff ColRateDiffAmount ColSOPOBillingID ColSOJWBillingID
    ColSORate ColTradingAccountID ColGlassInputType ColSOPOQty ColBatchName ColBatchID ColBatchDetails ColMRPValue
    ColTax1Rate ColTax1Amount ColTax2Rate ColTax2Amount ColTax3Rate ColTax3Amount ColIGSTRate ColIGSTAmount
    ColMultiTaxApplicable ColRateVariation ColMUnit ColMUGW ColHSNCode ColReverseSGST ColReverseCGST ColReverseIGST
    ColImportTaxableAmount ColImportIGSTAmount ColDCPOAdjRef ColDeliveryDateTime ColFirstTrialDateTime
    ColSecondTrialDateTime ColProductPrintName ColWarehouse ColTokenApplicable ColTokenNo ColBatchRemarks
    ColBatchSalesCode ColAlteration ColLess1 ColLess2 ColLess3 ColTouch ColMCPerQty ColAttachment ColMCPerPC
    ColMCAmount ColStoneCharges ColHallmark ColOtherCharges ColIsSaved ColActualHeight ColActualWidth
    ColChargedHeight ColChargedWidth ColH1 ColH2 ColW1 ColW2 ColIsToughened ColMRP ColStock ColProductGroupID
    ColDecimals ColLastRate ColVouID ColQtyOut ColStartKM ColEndKM ColDiffKM ColAvgRate ColCostValue ColBatchOffer
    ColQtyIn ColInOut ColAmountIN ColAmountOUT ColGSTClassID ColWMarkup ColWholesaleRate JColID JColProductID
    JColDelete JColSNo JColProductName JColQty JColGrossWeight JColTouch JColNetWeight JColWastageRate
    JColChargedWeight JColRate JColAmount JColRemarks JColIsUsed JColDecimals JColRefBillingID JColRefVouID
    JColCostRate JColCostValue JColDueDate EColExpAccountID EColExpAddLess EColExpAccountName EColExpQty EColExpRate
    EColExpAmount EColExpNetAmount
  `),
  ...numbered('ColCustom', 10, () => 0),

  // Which columns and controls are shown.
  ...on(`
    LblBtnPaymentModeVisible LblTotalValueVisible LblRoundOffVisible LblSalespersonVisible LblSalespersonSideVisible
    LblTaxableAmountVisible LblTotalTaxVisible LblBillTypeVisible LayoutOtherDetailsVisible TabAccountInfoVisible
    LblVouDateVisible CmdSaveVisible CmbTaxCodeVisible CmdNewVisible CmdPreviousVisible CmdNextVisible
    TxtAccountNameEnabled
  `),
  ...off(`
    Visible DiscountRateVisible ForexRateVisible CurrencyVisible LblFromWarehouseVisible CmbTaxationVisible
    LblBranchNameVisible LblLocationWarehouseVisible LblLocationCompanyVisible LblForexTotalVisible
    LayoutRateVisible LblToWarehouseVisible LblAdvanceVisible Tax1AmountVisible Tax2AmountVisible IGSTAmountVisible
    RateVisible SchemeRateVisible ApprovedQtyVisible ActualQtyVisible MRPVisible GrossWeightVisible
    AdditionalTaxRateVisible SurchargeRateVisible Tax1RateVisible Tax2RateVisible Tax3RateVisible IGSTRateVisible
    MarkUpAndSalesRateVisible BatchNameVisible CostRateVisible UnitIDVisible QtyVisible FreeVisible
    Tax3AmountVisible DiscountPerQtyVisible UnitVisible ExpAmountVisible DiscountAmountVisible SchemeAmountVisible
    BasicAmountVisible HSNCodeVisible SalesPersonVisible TaxRateVisible CustomerProductCodeVisible
    ProductCodeVisible LblCashDiscountVisible LblTotalDiscountVisible LblSpecialDiscountVisible TypeVisible
    LblTypeVisible LayoutHeaderVisible LblCStockVisible CashDiscountVisible SpecialDiscountVisible
    WastageRateVisible LayoutMultipleJobworkVisible BarMonitorVisible MasterRateVisible PricelistVisible
    MarginVisible MUGWVisible CommonRateVisible CStockVisible PackingVisible RefDetailsVisible ToughenedVisible
    ActualHeightVisible PCsVisible TareVisible NetWeightVisible TaxableAmountVisible TaxAmountVisible
    ServiceTaxVisible NetAmountVisible BDCostVisible ShortQtyVisible MCPerQtyVisible MCPerPCVisible MRPValueVisible
    NetRateVisible TouchVisible LblBtnCostCenterVisible LayoutCostCenterVisible LayoutTaxOnExpensesVisible
    ReverseSGSTVisible ReverseCGSTVisible ReverseIGSTVisible ImportTaxableAmountVisible ImportIGSTAmountVisible
    AdditionalTaxAmountVisible SurchargeAmountVisible LayoutAffectStockVisible RateForVisible Less1Visible
    Less2Visible Less3Visible SalesPurchaseIDVisible LblDiscountVisible LblSchemeDiscountVisible
    DeliveryDateTimeVisible FirstTrialDateTimeVisible SecondTrialDateTimeVisible RateDiffVisible
    RateDiffAmountVisible LblCDAmountVisible LblSPDAmountVisible TxtPointsVisible BarBillingTermsVisible
    LayoutAdjustmentsVisible StoneChargesVisible LblSubTotalVisible LblExpensesVisible FraTotalVisible
    FraPureBalanceVisible TabSummaryVisible LblMakingChargesVisible LblServiceTaxVisible LayoutOldGoldVisible
    LayoutNetGoldVisible LayoutPureGoldVisible LayoutGoldRoundVisible LayoutOldSilverVisible LayoutNetSilverVisible
    LayoutPureSilverVisible LayoutSilverRoundVisible LayoutHoldVisible LblInvoiceNoVisible TxtInvoiceAmountVisible
    ESSummaryVisible ESAccountInfoVisible MCAmountVisible ChargedWeightVisible GroupNameVisible
    BarBatchUsedReportVisible TxtEDRateVisible TxtEDAmountVisible TxtSADRateVisible TxtSADAmountVisible
    TxtECAmountVisible TxtSHAmountVisible EDRateVisible TxtECRateVisible ECRateVisible TxtSHRateVisible
    SHRateVisible AlterationVisible GrdExpenseVisible ExpQtyVisible ExpRateVisible LblInvoiceDateVisible
    LblUnitNameVisible LblPCSVisible TxtGrossWgtVisible LblUnitVisible LblFreeVisible LblWeightVisible
    LblPricelistVisible TxtCardNoVisible WarehouseVisible BatchOfferVisible TxtCDAmountEnabled TxtSPDAmountEnabled
    ChkAffectStockEnabled ChkAffectStockChecked BasicAmountEditable TaxAmountEditable TxtEDAmountEnabled
    TxtECAmountEnabled TxtSHAmountEnabled TxtSADAmountEnabled TxtEDRateEnabled TxtECRateEnabled TxtSHRateEnabled
    TxtSPDRateReadOnly TxtSPDAmountReadOnly TxtAdvanceReadOnly TxtPCSReadOnly TxtRateReadOnly
    CmbFromWarehouseEnabled CmdEditVisible CmdCancelEditVisible CmdPrintVisible CmdDeleteVisible CmdCancelVisible
    CmdMakeInvoiceVisible CmdPrintBarcodeVisible CmdApproveVisible CmdCostExpensesVisible CmdReviseQuotationVisible
    CmdEditEnabled CmdCancelEnabled CmdDeleteEnabled
  `),
  ...(numbered('Custom', 10, () => false, 'Visible') as Record<`Custom${number}Visible`, boolean>),

  // The server's own totals, rates and working values.
  ...zero(`
    BMSubTotal BMDiscountAmount BMSchemeAmount BMMakingCharges BMCDAmount BMSPDAmount BMTotalDiscount BMEDAmount
    BMECAmount BMSHAmount BMSADAmount BMTaxableAmount BMTotalTax BMServiceTax BMTotalValue BMGoldFine BMGoldGross
    BMSilverFine BMSilverGross BMDrAmount BMCrAmount TaxCodeTaxRate TaxCodeAdditionalTaxRate TaxCodeSurchargeRate
    TaxCodeTaxAccountID TaxCodeSPDRate ScreenID ImportVouID LocationID TxtCDAmount TxtSPDAmount ForexTotal
    ReferenceVouID CurrentIndex PChallanVouID WarehouseUnitID ProductID TxtRateText BatchID WarehouseID OldUnitID
    OldBatchID BilledQty AltQty MatLength MatPCs MaxOrderQty MaxOrderFree OldSRate OldMRP AccountCD AccountSPD
    LastMarkUp ActualCostRate EnterCount AdditionalCostPercent CommonRate InvoiceAmount App1UserID App2UserID
    App3UserID MaxProductsInVoucher GVTradingFocusedColumnAbsoluteIndex EDRate Rate ECRate SHRate CardDisAmount
    AccountBalance InterCompanyLocationCompanyID FixedTaxCode TxtMarginText DefaultTaxCode PrevAmount OldAccountID
    OldAmount CreditNoteAmount LRMasterID VoucherTypePrintID TxtPCSText TxtGrossWgtText CmbUnitNameEditValue
    TxtUnitText TxtFreeText CmbSalespersonEditValue CardDetailID LastCol MaxVouno TxtPrintCountText
  `),
  ...off(`
    IsPOSMode DCMode IsNew ImportMode CopyMode IsFillingDetails LocationHasMultipleWarehouse
    MainTransactionTypeIsSales IsBranchInOutVoucher IsFixedWarehouseMode AffectLedger CDApplicable TempAffectStock
    OnHold ApprovalPendingForThisVoucher AccountNameRequired IsOrder IsIGSTApplicable CalculateSalesRate
    DoNotCalculateSalesRate IsCalculatingCDSPD ShowBatchPopup ProductCodeAsBarcodeMode ShowBatchNameColumn
    IsSingleBatch DontUpdateRates IsPurchaseForCost IsImporting DataChanged DoNotRecalculateSalesRate
    FromAdditionalCost IsMaterialReq IsDeliveryChallan IsPharmaReturnProduct OfferMode IsReverseChargeEntry
    RecalculateAllValues IsGSTAccount IsIGSTAccount BReadyToDisplay ValidateReturnsAgainstSalesPurchase
    RateFromCalcAllValues IsJobWorkVoucher IsQuotation PriceListTrackMRP CostCenterApplicableForTaxCode
    SPDApplicable IsInventoryVoucher IsInterCompanySalesVoucher ApplyWholesaleRateForProducts CurrenTIsPrinted
    IsClearing IsFromJobCard RecalculateAfterImport MakeInvoiceMode OldIsApproved BatchAndWarehouseDetailsFilled
    IsJewelOrder PaymentDetailsShown CashPaymentExist CreditPaymentExist
  `),
  ...blank(`
    CmdApproveText CmdMakeInvoiceText LocationState ImportVoucherType TxtAccountBalanceText TxtOldGoldText
    TxtOldSilverText AccountDetails ContraAccountName HText LblVouNo CmbTaxationText ErrorMessage TxtProductCodeText
    WrittenAt ProductRemarks TaxClass TaxHead LblFromWarehouseText TxtOldBalanceText JobCardStatus TermIDs SchemeIDs
    StaysOnAccount LblPCSText TxtCardNoText OldBillType ProductPropertiesQuery VouMode Taxation
  `),
  CmbTypeText: 'SALES',
});
