import type { Data } from '../../kit/data.ts';
import type { BillType, VoucherType } from '../constants/vocabulary.ts';
import { type Day, off } from './presets.ts';

/** A voucher type with its behaviour and numbering and printing switches. */
export interface VTDTO extends Partial<ReturnType<typeof seriesFlags>> {
  VoucherTypeID?: number;
  VoucherType?: VoucherType;
  /** 1 for outward types such as a sale, -1 for inward types such as a purchase. */
  Behaviour?: number;
  VoucherName?: string;
  AliasName?: string;
  NumberSystem?: string;
}
export const VTDTO = (): VTDTO => seriesFlags();
const seriesFlags = () =>
  off(`
    AffectLedger AffectStock AllowManualNos AppendFinYear AppendSublocation IsConvertibleToUS IsExciseType
    IsExportType IsFixed IsOnline IsPOSType IsTailoringType PrintAfterSave WorkStationWiseNumberSystem
  `);

/** The numbers of one voucher type at one location, and what its screen does there. */
export interface VTLocDTO extends Partial<ReturnType<typeof habits>> {
  VoucherTypeLocationID?: number;
  VoucherTypeID?: number;
  LocationCompanyID?: number;
  /** With "PROMPT" somebody chooses at each bill. */
  DefaultBillType?: BillType | 'PROMPT';
  DefaultTaxCodeID?: number;
  PriceListID?: number;
  MaxProductsInBill?: number;
  CreditDays?: number;
  StartingNo?: number;
  EndingNo?: number;
  /** How many digits a number has at least. */
  Length?: number;
  VTPrefixSuffixList?: VTPrefixSuffixDTO[];
  DefaultEmailSubject?: string;
  DefaultEmailBody?: string;
  OfferMessage?: string;
  FooterMessage?: string;
}
export const VTLocDTO = (): VTLocDTO => habits();
const habits = () =>
  off(`
    DoNotClearAfterSave EnablePrintFileSelection FixedBillType FixedTaxcode IsInactive PrintAfterSave
    PrintConfirmation SetasDefault
  `);

/** The bill type with which bills begin. "PROMPT" leaves the choice to the person. */
export const usualBillType = ({ DefaultBillType }: VTLocDTO): BillType | '' | undefined =>
  DefaultBillType === 'PROMPT' ? '' : DefaultBillType;

/** What is set for a voucher type. A setting that is missing here cannot be read. */
export interface VoucherSettingsDTO extends Partial<ReturnType<typeof voucherSettings>> {
  /** The captions of the ten custom fields of a row. */
  [caption: `DetailCustom${number}`]: string;
}
export const VoucherSettingsDTO = (): VoucherSettingsDTO => voucherSettings();
const voucherSettings = () =>
  off(`
    AllowNegativeQty AllowZeroValueInVoucher ApplyDiscountPerQty ApplyProductWiseDiscount ApplyProductWiseDiscount2
    BlockCardModeOfPayments BlockCashModeOfPayments DisableCurrentDateForNewVoucher
    DisableVoucherNumberSequenceVerification EnableAdvanceAmountOption EnableMultipleCurrency EnableTaxOnExpenses
    EnableVoucherWiseWarehouseSelection FreeQtyRequired HideRateAndAmountOptions KeepRatesConstant
    RoundedTaxableAmountAndTax SalesPersonRequired ShowProductWiseDiscountAmount ShowTaxInclusiveOption
    TaxIncludedInProductRates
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
