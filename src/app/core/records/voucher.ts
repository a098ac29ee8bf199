import type { Data } from '../../kit/data.ts';
import type { BillType, GSTStatType, VoucherType } from '../constants/vocabulary.ts';
import { AMDTO } from './masters.ts';
import { type Day, off } from './presets.ts';

/** The transaction header of one voucher. */
export interface TDTO extends Data {
  VouID?: number;
  VouNo?: number;
  /** The whole number as the server displays it, such as "26-27/00101". */
  QueryVouNo?: string | number;
  /** The person chose the number. Otherwise the save gives the next free one. */
  IsVouNoTyped?: boolean;
  /** The same through every try to save this voucher. */
  SaveKey?: string;
  VouDate?: Day;
  VoucherTypeID?: number;
  LocationCompanyID?: number;
  AccountID?: number;
  ContraID?: number;
  ContraAccountName?: string;
  Amount?: number;
  Discount?: number;
  CurrencyID?: number;
  ForexRate?: number;
  DocNo?: string;
  Remarks?: string;
  BankName?: string;
  ChequeNo?: string;
  SalesPersonUserID?: number;
  ProductBrandID?: number;
  /** 0 while none is chosen. */
  GSTStatType?: GSTStatType | 0;
  ReferenceVouID?: number;
  CancelledReasonID?: number;
  CancelledRemarks?: string;
}
export const TDTO = (): TDTO =>
  off(`
    IsTransferEntry Flag IsApproved IsCancelled IsAudited IsDraft OnHold IsMonitor IsInUse IsChequeReturn
    IsCashEntry IsRounded
  `);

/** The bill master of one voucher. */
export interface BMDTO extends Data {
  VouID?: number;
  BillType?: BillType;
  TaxCodeID?: number;
  TaxHead?: string;
  InvoiceDate?: Day;
  CDRate?: number;
  SPDRate?: number;
  Round?: number;
  Expenses?: number;
  Advance?: number;
  BillingAddressID?: number;
  ShippingAddressID?: number;
  LocationTransferID?: number;
  AmountReceived?: number;
  AmountRefund?: number;
}
export const BMDTO = (): BMDTO => ({});

/** The bill master details of one voucher. */
export interface BMDDTO extends Data {
  VouID?: number;
  LRNo?: string;
  TransportID?: number;
  TransportGST?: string;
  VehicleNo?: string;
  FreightAmount?: number;
  FreightToPayPaid?: string;
  Cases?: number;
  DocumentsThrough?: string;
  eWayBillNo?: string;
  /** The customs papers of an export. */
  PortCode?: string;
  ShippingBillNo?: string;
  ShippingBillDate?: Day;
  PONo?: string;
  PODate?: Day;
  DCNo?: string;
  DCDate?: Day;
  DueDate?: Day;
  DueDays?: number;
  Reference?: string;
  Advance?: number;
  AdvanceBalance?: number;
  Taxation?: number;
  PricelistID?: number;
  FromWarehouseID?: number;
  ToWarehouseID?: number;
  ApplicableFrom?: Day;
  ApplicableUpTo?: Day;
  AssignedToUserID?: number;
}
export const BMDDTO = (): BMDDTO => ({
  LRDate: null,
  ...off(
    'Delivered Despatched Received InstructionsFollowed ReprintRequired LRPrinted NoTax DoNotAffectStock IsTaxInclusive TaxOnExpenses AdjustInNextBill IsMultipleJobwork InchWiseBilling IsIGST IsSelfDelivery',
  ),
});

/** One item row of a voucher. */
export interface BDDTO extends Data {
  SNo?: number;
  BillingID?: number;
  POBillingID?: number;
  ProductID?: number;
  ProductName?: string;
  UnitID?: number;
  Unit?: number;
  Qty?: number;
  Free?: number;
  ActualQty?: number;
  ApprovedQty?: number;
  Nos?: number;
  GrossWeight?: number;
  NetWeight?: number;
  SalesRate?: number;
  MRP?: number;
  BatchID?: number;
  BatchName?: string;
}
export const BDDTO = (): BDDTO =>
  off(`
    MaintainBatchwise IsMarked Flag IsDeleted IsEdited QueryIsInward IsSaved QueryGrossWeightEnabled
    QueryHasMultipleUnit IsOfferProduct QueryIsProductReturnable IsToughened H1 H2 W1 W2 IsUsed EnableBatchPopup
    EnableWarehousePopup ProceedClicked FromContract
  `);

/** One ledger row of a journal, contra or opening-balance voucher. */
export interface LedgerEntryDTO extends Data {
  SNo?: number;
  DrCr?: 'Dr' | 'Cr';
  VouID?: number;
  AccountID?: number;
  Amount?: number;
  AccountDTO: AMDTO;
  Credit: number;
  Debit: number;
}
export const LedgerEntryDTO = (): LedgerEntryDTO => ({
  AccountDTO: AMDTO(),
  Balance: '',
  Credit: 0,
  Debit: 0,
  CurrencyID: 0,
  ForexRate: 0,
  AccountName: '',
  IsBillwiseOn: false,
  IsCostCenterOn: false,
  IsUsed: false,
  GroupID: 0,
});

/** One warehouse split row of an item row (which warehouse takes how much of the row). */
export interface SLDTO extends Data {
  BillingID?: number;
  WarehouseID?: number;
  Qty?: number;
  Free?: number;
}
export const SLDTO = (): SLDTO => ({ ID: 0 });

/** The balance of the voucher's party account. */
export interface AccountBalanceDTO extends Data {
  QueryAccountBalance?: string;
}
export const AccountBalanceDTO = (): AccountBalanceDTO => ({});

/** A voucher type with its behaviour and numbering and printing switches. */
export interface VTDTO extends Data {
  VoucherTypeID?: number;
  VoucherType?: VoucherType;
  /** 1 for outward types such as a sale, -1 for inward types such as a purchase. */
  Behaviour?: number;
}
export const VTDTO = (): VTDTO =>
  off(`
    AffectLedger AffectStock AllowManualNos AppendFinYear AppendSublocation IsConvertibleToUS IsExciseType
    IsExportType IsFixed IsOnline IsPOSType IsTailoringType PrintAfterSave WorkStationWiseNumberSystem
  `);

/** The settings of one voucher type at one location. */
export interface VTLocDTO extends Data {
  VoucherTypeLocationID?: number;
  LocationCompanyID?: number;
  AccountName?: string;
  DefaultBillType?: BillType;
  PricelistID?: number;
  VoucherTypePrintID?: number;
  PrintFormatName?: string;
  PrintFileName?: string;
  PrintFileURL?: string;
  ExportFileName?: string;
  ExportFileURL?: string;
}
export const VTLocDTO = (): VTLocDTO =>
  off(`
    DoNotClearAfterSave EnablePrintFileSelection FixedBillType FixedTaxcode FlagFixedTaxcode IsFixed IsInactive
    PrintAfterSave PrintConfirmation SetAsDefault
  `);

/** The voucher settings of a voucher type. */
export interface VoucherSettingsDTO extends Data {
  /** The captions of the ten custom fields of a row. */
  [caption: `DetailCustom${number}`]: string;
}
export const VoucherSettingsDTO = (): VoucherSettingsDTO =>
  off(`
    ActualQtyRequired AllowBlankCustomerName AllowNegativeQty AllowNegativeRate AllowZeroRate
    AllowZeroValueInVoucher AmountEditable ApplyDiscountPerQty ApplyProductWiseDiscount ApplyProductWiseDiscount2
    ApplyWastageOnGrossWeight ApprovalDateAsVoucherDate ApprovalRequired BillWiseCashDiscountAmountEditable
    BillWiseCashDiscountRequired BillWiseSpecialDiscountAmountEditable BillWiseSpecialDiscountRequired
    BlockCardModeOfPayments BlockCashModeOfPayments BlockCreditModeOfPayments DisableCurrentDateForNewVoucher
    DisableDateSequenceVerification DisableDirectVoucherEntry DisablePreviousSuppliedDiscount
    DisablePreviousSuppliedRateHistory DisablePreviousSuppliedRates DisableVoucherNumberSequenceVerification
    DiscountIsInclusiveInRates EnableAdditionalAdjustments EnableAdvanceAmountOption EnableChecks EnableCostCenter
    EnableCustomBillingTerms EnableHoldOption EnableLess1 EnableLess2 EnableLess3 EnableMakingCharges
    EnableProductWiseDeliveryDateTime EnableRateFor EnableTaxOnExpenses EnableTaxOnFree EnableTotalQtyVerification
    EnableVoucherWiseWarehouseSelection EnableMultipleCurrency EnableWastage ExciseAmountEditable FreeQtyRequired
    HideQtyAndRate HideRateAndAmountOptions HideTaxableAmountAndTaxAmount InvalidDateSequenceCheck KeepRatesConstant
    ListAllTaxCodesInVoucher OrderNoIsMandatory PrintBarcodeInHoldBill ProductWiseTaxRounded
    RenumberVoucherOnImportFromExcel RenumberVouchersOnSaveAndDelete RepeatProductGroupWiseDiscount
    RoundedCashDiscount RoundedSpecialDiscount RoundedTaxableAmountAndTax RoundOffToUpperValue SalesPersonRequired
    SaveProductsAlphabatically SaveTaxSummaryHorizontally ShowAffectStockOption ShowProductWiseDiscount2Amount
    ShowProductWiseDiscountAmount ShowRatesFromAllAccounts ShowTaxableAmount ShowTaxInclusiveOption
    ShowTaxOnExpensesOption ShowUnit SkipOtherDetails SkipTaxCode TaxAmountEditable TaxCodeEditable
    TaxIncludedInProductRates TrackUnprinterdVouchers UpdateDiscountRateFromDiscountAmount
  `);

/** One print format of a voucher type and the copies that it prints. */
export type VTPDTO = Data;
export const VTPDTO = (): VTPDTO =>
  off(`
    DOSPrint PrintPreview Original Duplicate Duplicate2 Duplicate3 Triplicate Quadruplicate LorryCopy LorryCopy2
    LorryCopy3 ExtraCopy OfficeCopy IsFixed IsInactive Flag
  `);

/** One expense of a voucher type. */
export interface VTEDTO extends Data {
  AccountName?: string;
  AccountID?: number;
}
export const VTEDTO = (): VTEDTO => ({ Less: false });

/** One numbering row of a voucher type at a location. */
export interface VTPrefixSuffixDTO extends Data {
  VTPrefixSuffixID?: number;
  ApplicableFrom?: Day;
  Prefix?: string;
  Suffix?: string;
}
export const VTPrefixSuffixDTO = (): VTPrefixSuffixDTO => ({});
