import type { Data } from '../../kit/data.ts';
import type { AccountType, ExceedAction, GSTRegistrationType, ProductType } from '../constants/vocabulary.ts';
import { type Day, off, zero } from './presets.ts';

/** The account master record. */
export interface AMDTO extends Data {
  AccountName?: string;
  AliasName?: string;
  PrintName?: string;
  AccountType?: AccountType;
  GroupID?: number;
  Remarks?: string;
  NatureOfPaymentID?: number;
  DeducteeTypeID?: number;
  LimitOnSinglePaymentAmount?: number;
  DLExpiryExceed?: ExceedAction;
  CreditDaysExceed?: ExceedAction;
  CreditLimitExceed?: ExceedAction;
  SalesPersonUserID?: number;
  EmployeeCommission?: number;
  AccountID?: number;
  PricelistID?: number;
  VoucherType?: string;
  Type?: string;
}
export const AMDTO = (): AMDTO =>
  off(`
    ApplyWholesaleRates EnableMRPBasedBilling Flag IsApproved IsBillwiseOn IsCostCenterOn IsDrGroup IsFavorite
    IsFixed IsGSTAccount IsInActive IsServiceTaxApplicable IsTDSApplicable ListInDrCrNotes LRExpensesRequired
    StopTransactions UseAsDrCr IncludeInactive ShowOnlyCashParties AliasChecked WildcardChecked IncludeCashCustomers
    ExcludeDrsCrs IsRCM IsPOSMode ProceedClicked
  `);

/** The account detail record. */
export interface ADDTO extends Data {
  PANNo?: string;
  RegistrationType?: GSTRegistrationType;
  GSTNo?: string;
  IsInterCompany?: boolean;
  Taxation?: number;
  TaxcodeID?: number;
  DLNo?: string;
  DLExpiry?: Day;
  DoctorRegNo?: string;
  AadhaarNo?: string;
  InsurancePolicy?: string;
  Referral?: string;
  DateOfIncorporation?: Day;
  CreditDays?: number;
  CreditLimit?: number;
  CDRate?: number;
  SPDRate?: number;
  CurrencyID?: number;
  PriceListID?: number;
  Industry?: string;
  Grade?: string;
  MarkUp?: number;
  DiscountOnMRP?: number;
  DiscountPerQty?: number;
  DefaultWarehouseID?: number;
  InfluenceAccountName?: string;
  InfluenceCommission?: number;
  AccountUserName?: string;
  AccountPassword?: string;
}
export const ADDTO = (): ADDTO =>
  off(`
    ApplyTaxOnFree StopTransactions ApplyQuotationRates EnableMRPBasedBilling ApplyWholesaleRates IsECommerce
    IsIntercompany
  `);

/** An address of an account. */
export interface AADTO extends Data {
  AddressType?: string;
  LocationName?: string;
  DoorNo?: string;
  Street?: string;
  Address1?: string;
  Address2?: string;
  Address3?: string;
  Address4?: string;
  Area?: string;
  City?: string;
  PostalCode?: string;
  Country?: string;
  State?: string;
  Zone?: string;
  ContactPerson?: string;
  MobileNo?: string;
  PhoneNo?: string;
  FaxNo?: string;
  EMail?: string;
  Website?: string;
  TransportName?: string;
  TransportMark?: string;
  ModeOfTransport?: string;
  TransportDistance?: number;
}
export const AADTO = (): AADTO => ({ IsPrimary: false, IsUsed: false });

/** A contact person of an account. */
export interface ACDTO extends Data {
  ContactPerson?: string;
  Designation?: string;
  MobileNo?: string;
  PhoneNo?: string;
  EMail?: string;
  BirthDate?: Day;
  AnniversaryDate?: Day;
  SpouseName?: string;
  Nationality?: string;
  GenderID?: number;
  Remarks?: string;
}
export const ACDTO = (): ACDTO => ({ IsPrimary: false });

/** A bank account of an account. */
export interface ABDTO extends Data {
  BankName?: string;
  BankLocation?: string;
  IFSCCode?: string;
  SwiftCode?: string;
  AccountName?: string;
  AccountNumber?: string;
  Remarks?: string;
}
export const ABDTO = (): ABDTO => ({ IsPrimary: false });

/** An account group. */
export type AGDTO = Data;
export const AGDTO = (): AGDTO =>
  off('IsBillwiseOn IsCostCenterOn IsSubLedger IsAddressRequired IsTradingRequired IsFixed');

/** The closing stock entry of a stock account. */
export interface ClosingStockDTO extends Data {
  AccountID?: number;
  LocationCompanyID?: number;
  ParentGroupID?: number;
}
export const ClosingStockDTO = (): ClosingStockDTO => ({ IsPrinted: false });

/** The product record. */
export interface PMDTO extends Data {
  CompanyID?: number;
  ProductName?: string;
  PrintName?: string;
  AliasName?: string;
  ProductRegionalName?: string;
  ProductType?: ProductType;
  ProductKind?: string;
  GroupName?: string;
  CategoryName?: string;
  BrandName?: string;
  TradingAccountID?: number;
  UnitID?: number;
  Decimals?: number;
  Unit?: number;
  RateFor?: number;
  AlternateUnitID?: number;
  HSNCode?: string;
  GSTClassID?: number;
  AdditionalCessRate?: number;
  AlternateGSTClassID?: number;
  RateVariation?: string;
  MatrixID?: number;
  Packing?: string;
  Drug?: string;
  Mfr?: string;
  DivisionID?: number;
  Length?: number;
  Breadth?: number;
  Height?: number;
  Thickness?: number;
  Points?: number;
  Pcs?: number;
  DateOfIncorporation?: Day;
  CommissionRate?: number;
  ShelfLife?: string;
  MinimumShelfLife?: string;
  WastageRate?: number;
  WarrantyDays?: number;
  Weight?: number;
  WeightDescription?: string;
  MinimumMarkup?: number;
  MaximumMarkup?: number;
  BarcodeCopies?: number;
  Remarks?: string;
  ChargeType?: string;
  RecurringProductName?: string;
  RateJump?: number;
  DefaultQty?: number;
  RateLessThanCostRate?: number;
  RateLessThanSalesRate?: number;
  NegativeStockBilling?: string;
  ProductID?: number;
}
export const PMDTO = (): PMDTO =>
  off(`
    PurchaseRateByMarkDown BatchWeightRequired IsInActive IsInEmpty NoInventory IsFavorite AddDashBoard QtyEditable
    RateEditable IsExchangable HasMfgDate IsProductReturnable HasExpiryDate MaintainBatchwise FetchWeight FetchQty
    IsApproved IsFeaturedProduct SalesRateAsMRP SalesRateByMarkDown MarginIsDiscountOnMRP IsNewProduct
    IsProductTrackable IsTokenApplicable DoNotMaintainInventory StopTransactions RateOnPrimaryUnit MaintainRateChart
    MultipleGSTApplicable RMCApplicable Flag DisplayInCustomerPortal EnableBatchPopup
    HasMultipleUnits HasAlternateUnits
  `);

/** The details of a product at one location. */
export interface ProductDetailDTO extends Data {
  TaxClassID?: number;
  CommodityCode?: string;
  UpDownValueIsCurrency?: string;
  MarkDown?: number;
  DiscountOnMRP?: number;
  DefaultMarkup?: number;
  DiscountRate?: number;
  SchemeRate?: number;
  MaxDiscountRate?: number;
  MinQty?: number;
  MaxQty?: number;
  ReOrderQty?: number;
  ReOrderQtyLeadTime?: string;
  RackNo?: string;
  ShelfNo?: string;
  BoxNo?: string;
  SectionNo?: string;
  InwardWarehouseID?: number;
  OutwardWarehouseID?: number;
  MinWarehouseQty?: number;
  ProductSection?: string;
  ProductSubSection?: string;
  PreferredVendor?: string;
  AvgCost?: number;
  POSAlertMessage?: string;
  LocationID?: number;
  SupplierAccountID?: number;
}
export const ProductDetailDTO = (): ProductDetailDTO =>
  off(`
    GenerateProductionJournalOnSales POSAskRate AllowDiscount IsInactive IsTaxInclusive PurchaseRateByMarkDown
    SalesRateByMarkDown UpDownIsCurrency PassProductionEntry PurchaseRateIsTaxInclusive IsPrinted
  `);

/** One unit of a product and its rates. */
export type PUDTO = Data;
export const PUDTO = (): PUDTO =>
  zero(`
    ProductUnitID ProductID ParentUnitID UnitID SNo Unit Unit2 Conversion PurchaseRate CostRate SalesRate MRP Count
  `);

/** The rates of one product unit at one location. */
export interface PULDTO extends Data {
  LocationID?: number;
  ProductUnitID?: number;
  PurchaseRate?: number;
  CostRate?: number;
  SalesRate?: number;
  MRP?: number;
  WholesaleRate?: number;
  MinSalesRate?: number;
  JobRate?: number;
}
export const PULDTO = (): PULDTO => ({});

/** A batch of a product. */
export interface BatchDTO extends Data {
  BatchID?: number;
  PrintCount?: number;
  ProductName?: string;
  PackingID?: number;
  Offer?: number;
  AvgWeight?: number;
  BatchName?: string;
  BatchCategoryID?: number;
  PurchaseQty?: number;
  MfgDate?: Day;
  Expiry?: Day;
  [cost: `AdditionalCost${number}`]: number;
  PurchaseRate?: number;
  Discount?: number;
  CostRate?: number;
  AdditionalCost?: number;
  Markup?: number;
  MRP?: number;
  SalesRate?: number;
  OldSalesRate?: number;
  WholesaleRate?: number;
  Description?: string;
  Weight?: number;
  MeltingRate?: number;
  PurityID?: number;
  Touch?: number;
  WastageRate?: number;
  StoneAmount?: number;
  HallmarkCharges?: number;
  OtherCharges?: number;
  WholesaleMCPerQty?: number;
  WholesaleMCPerPC?: number;
  WholesaleWastageRate?: number;
  AccountName?: string;
  DocNo?: string;
  VouDate?: Day;
}
export const BatchDTO = (): BatchDTO => off('IsInactive IsMarked Locked');

/** The matrix section of the batch master. */
export interface BatchMatrixDTO extends Data {
  /** The first five are chosen from lookup lists, the others typed. */
  [slot: `Matrix${number}`]: string;
}
export const BatchMatrixDTO = (): BatchMatrixDTO => ({});

/** One entry of a lookup list. */
export type ComboDTO = Data;
export const ComboDTO = (): ComboDTO => ({
  ComboID: 0,
  IsInactive: false,
  ComboTypeID: 0,
  QtyWiseProcess: false,
  IsPercentage: false,
});

/** A matrix list: a named lookup list whose entries are matrix details. */
export interface CTypeDTO extends Data {
  ComboType?: string;
}
export const CTypeDTO = (): CTypeDTO => ({ IsMatrix: false, Remarks: false });

/** A matrix master: which of the ten matrix slots a product of this matrix must fill. */
export type MMDTO = Data;
export const MMDTO = (): MMDTO =>
  off(`
    IsInactive IsFixed IsPrimary Matrix1Required Matrix2Required Matrix3Required Matrix4Required Matrix5Required
    Matrix6Required Matrix7Required Matrix8Required Matrix9Required Matrix10Required
  `);

/** A GST class. */
export type GSTCDTO = Data;
export const GSTCDTO = (): GSTCDTO => ({ IsDefault: false, IsInactive: false });

/** One rate row of a GST class from a given date. */
export interface GSTDTO extends Data {
  GSTMasterID?: number;
  GSTClassID?: number;
  ApplicableFrom?: Day;
  IGSTRate?: number;
  Tax1Rate?: number;
  Tax2Rate?: number;
  Tax3Rate?: number;
  SalesAccountID?: number;
  SalesAccountName?: string;
  PurchaseAccountID?: number;
  PurchaseAccountName?: string;
  IGSTSalesAccountID?: number;
  IGSTSalesAccountName?: string;
  IGSTPurchaseAccountID?: number;
  IGSTPurchaseAccountName?: string;
}
export const GSTDTO = (): GSTDTO => ({});

/** A price list. */
export type PLMasterDTO = Data;
export const PLMasterDTO = (): PLMasterDTO =>
  off('IsFixed IsInactive IsProductwise IsApproved TrackMRP IsRounded CarvoExpensesNoApplicable');

/** One detail row of a price list. */
export interface PLDetailsDTO extends Data {
  SNo?: number;
  ApplicableOn?: string;
  Method?: string;
}
export const PLDetailsDTO = (): PLDetailsDTO => ({ IsTemp: false });

/** A mode of payment. */
export type MOPDto = Data;
export const MOPDto = (): MOPDto =>
  off(`
    IsCustomerNameRequired IsDocNoRequired IsBankNameRequired IsCRMPointRecalculate IsInactive IsFixed
    PointsNotApplicable
  `);

/** A currency. */
export type CurrencyDTO = Data;
export const CurrencyDTO = (): CurrencyDTO => off('ShowAmountInMillions SymbolSuffixToAmount IsFixed IsInactive');

/** A share scrip. */
export type ScripMasterDTO = Data;
export const ScripMasterDTO = (): ScripMasterDTO => ({ IsInactive: false });

/** A transporter. */
export type TransportDTO = Data;
export const TransportDTO = (): TransportDTO => off('IsOwn IsInactive IsFixed');
