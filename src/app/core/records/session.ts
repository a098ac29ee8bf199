/*
 * Describes, as types only, what a session knows of the person, the workplace, the company and the
 * rules for products and accounts. It adds nothing at run time: the imports are type imports and
 * no maker stands here, so nothing is preset and nothing checks what arrives. The fields declared
 * here are all optional, so a reader must be ready for undefined. Company extends Workplace, and
 * as its additions are optional too, the compiler accepts a bare Workplace where a Company is
 * expected.
 */
import type { Data } from '../../kit/data.ts';
import type { BusinessVertical, ExceedAction, POSWorkflow, ProductType, SalesPrice } from '../constants/vocabulary.ts';
import type { Day } from './presets.ts';

/*
 * The records that the server sends when somebody signs in. They start empty, are stored with the session and go back
 * whole, so that a field which nobody reads here survives. A flag that is missing counts as off.
 */

/** The signed-in person, with rights that no screen permission covers. */
export interface User extends Data {
  AllowRateChangeWhileBilling?: boolean;
  CanAllowRefundInPOS?: boolean;
  /**
   * Worded as a ban, unlike CanViewCostRate and CanViewProfits below. As a missing flag counts as
   * off, an empty record grants neither of those two but does not forbid stock values, so a test
   * on this field has to be the other way round.
   */
  CannotViewStockValues?: boolean;
  CanViewCostRate?: boolean;
  CanViewProfits?: boolean;
  DefaultCompanyID?: number;
  DefaultLocationID?: number;
  DefaultScreenID?: number;
  IsAdmin?: boolean;
  IsSalesPerson?: boolean;
  RoleID?: number;
  /**
   * A missing number is undefined, not 0, and both 3 <= undefined and 3 > undefined are false.
   * Test for the missing value before comparing days with it.
   */
  TradingVoucherEditingDays?: number;
  UserID?: number;
  UserName?: string;
}

/** Where somebody works, and what the server knows of that by itself. */
export interface Workplace {
  BeginDate?: Day;
  /**
   * A number here, as is LocationCount, but RptDTO presets both names as texts that start as ''.
   * Copying a count into a report record needs a conversion, such as 3 to '3'.
   */
  CompanyCount?: number;
  CompanyID?: number;
  CompanyName?: string;
  Country?: string;
  CGSTAccountID?: number;
  DefaultWarehouseID?: number;
  EnableMultiCurrency?: boolean;
  ExpensesGroupIDs?: string;
  FinYear?: string;
  GSTNo?: string;
  HavingBatchProducts?: boolean;
  IGSTAccountID?: number;
  IsHeadOffice?: boolean;
  IsJewel?: boolean;
  /** The year in which he works is the one that runs, not an earlier one that he chose. */
  IsRunningYear?: boolean;
  IsYearEndDone?: boolean;
  LocationCompanyID?: number;
  LocationCount?: number;
  LocationID?: number;
  LocationName?: string;
  ProfitLossAccountID?: number;
  /**
   * A Date that is stored as JSON comes back as text, so code that reads this day or the next one
   * from a stored session can't rely on Date methods.
   */
  ReportFromDate?: Day;
  ReportToDate?: Day;
  SGSTAccountID?: number;
  State?: string;
  YearFrom?: Day;
  YearTo?: Day;
}

/** The chosen company and location, and how the company works: that is a setting, each of which some screen can set. */
export interface Company extends Workplace {
  ApplyRatesFromProductMaster?: boolean;
  BlockCreditCustomersCreationAtLocations?: boolean;
  /**
   * The vocabulary types guide the compiler only. A value that the vocabulary does not contain
   * raises no error when it arrives, so a choice made by this field, POSWorkFlowSetup or
   * SalesPrices needs an answer for the unknown and for the missing case.
   */
  BusinessVertical?: BusinessVertical;
  CommonAccountMaster?: boolean;
  Cost1Caption?: string;
  Cost2Caption?: string;
  Cost3Caption?: string;
  Cost4Caption?: string;
  Cost5Caption?: string;
  CreditNoteMOPID?: number;
  /**
   * Here 0 is a value of its own and differs from missing. A default given by || would replace it,
   * as 0 || 2 is 2, while 0 ?? 2 stays 0. The same holds for DefaultDecimals in PMSetup.
   */
  CurrencyDecimal?: number;
  CurrencyID?: number;
  DisableBillwise?: boolean;
  DisableDynamicMasterCreation?: boolean;
  DisableInventory?: boolean;
  DisableMultipleBatchSelectionInOutward?: boolean;
  DisableSalesReturnInPOS?: boolean;
  DisableSupplierBillAmountCheck?: boolean;
  EnableBrandInVouchers?: boolean;
  EnableCostCenter?: boolean;
  EnableDivisions?: boolean;
  EnableGeneralInventory?: boolean;
  EnableGeneralTaxation?: boolean;
  EnableGST?: boolean;
  EnableLogistics?: boolean;
  EnableMOPOptionsForAllBillTypes?: boolean;
  EnableMultipleTrading?: boolean;
  /**
   * RptDTO presets this name, EnableMultipleWarehouse and SyncEnabled to false. Here they can be
   * missing, and copying them straight over would put undefined in place of false, which
   * JSON.stringify then drops; ?? false keeps the field.
   */
  EnableMultipleUnit?: boolean;
  EnableMultipleWarehouse?: boolean;
  EnablePOS?: boolean;
  EnablePriceList?: boolean;
  EnableProduction?: boolean;
  EnableRoundOffInReceiptPayment?: boolean;
  EnableSessionsAndDayClosing?: boolean;
  EnableSubLocations?: boolean;
  EnableTax3?: boolean;
  EnableTDS?: boolean;
  EnableWholesaleManagement?: boolean;
  EnterCostBatchWise?: boolean;
  ExchangeAccountID?: number;
  FixedCashDiscountForPOS?: number;
  FixInwardWarehouseAsPerProductMaster?: boolean;
  FixOutwardWarehouseAsPerProductMaster?: boolean;
  FixSalesPersonInSaleAsPerMasters?: boolean;
  GoldStockAccountID?: number;
  GrossWeightCaption?: string;
  GrossWeightRequired?: boolean;
  GST_QRMP_Applicable?: boolean;
  HideCostRateInProductSearch?: boolean;
  HideInvoiceNoAndDateInPurchase?: boolean;
  IsTextTileStore?: boolean;
  LinkStockInwardWithPurchase?: boolean;
  MaintainBatchwiseForAllProducts?: boolean;
  MaintainCustomerWisePriceList?: boolean;
  MaintainInventoryByWeightForJewel?: boolean;
  MaintainSalesReturnWithExchangeAccount?: boolean;
  MfgExpiryDatePrintFormat?: string;
  OutwardAsPOS?: boolean;
  PODetailsRequired?: boolean;
  PostAdvanceAmountInSalesPersonAccount?: boolean;
  PostPurchaseExpensesToTradingAccount?: boolean;
  POSWorkFlowSetup?: POSWorkflow;
  ProductsApplicableInAllLocations?: boolean;
  RoundGrandTotalTo?: number;
  SalespersonID?: number;
  SalesPrices?: SalesPrice;
  ShowPrimaryUnitInInventory?: boolean;
  ShowProductGroupTaxSummaryInDayGlance?: boolean;
  ShowStockAndSalesInBillwisePaymentVoucher?: boolean;
  ShowStockBalanceInProductSearchList?: boolean;
  SilverStockAccountID?: number;
  SyncEnabled?: boolean;
  TareWeightRequired?: boolean;
  Tax1Caption?: string;
  Tax2Caption?: string;
  Tax3Caption?: string;
  UnitCaption?: string;
}

/** What the product master asks for. */
export interface PMSetup {
  SectionCaption?: string;
  SubSectionCaption?: string;
  DefaultProductType?: ProductType;
  DefaultDecimals?: number;
  DisableReorderLevel?: boolean;
  EnableAdvanceRateDefinitions?: boolean;
  EnableAutotrackingSet?: boolean;
  EnableAutotrackingUnique?: boolean;
  EnableBatchWiseForSelectedProducts?: boolean;
  EnableExpiryDate?: boolean;
  EnableIMEItracking?: boolean;
  EnableManualAutotracking?: boolean;
  EnableMarginBasedSalesRate?: boolean;
  EnableMatrix?: boolean;
  EnableMetal?: boolean;
  EnableMetalSheets?: boolean;
  EnableMfgDate?: boolean;
  EnableMRP?: boolean;
  EnableNoInventoryProducts?: boolean;
  EnablePacking?: boolean;
  EnableProductRegionalLanguage?: boolean;
  EnableRackShelfAndBoxDetails?: boolean;
  EnableRateOn?: boolean;
  EnableSectionAndSubSection?: boolean;
  EnableShelfLife?: boolean;
  HideCostRate?: boolean;
  HidePurchaseRate?: boolean;
  ProductBrandMandatory?: boolean;
  ProductCategoryMandatory?: boolean;
  ProductCodeMandatory?: boolean;
  ProductMRPMandatory?: boolean;
}

/** What the account master asks for, and what exceeding a limit leads to. */
export interface AMSetup {
  /**
   * The three limits have an action each, so too many credit days may lead to something else than
   * too much credit. A missing action is undefined, and the caller has to decide what follows from
   * that.
   */
  CreditDaysExceed?: ExceedAction;
  CreditLimitExceed?: ExceedAction;
  DLExpiryExceed?: ExceedAction;
  /**
   * The flags are independent of each other: a record in which AccountCityMandatory alone is true
   * asks for the city and leaves the other account fields optional.
   */
  AccountAddress1Mandatory?: boolean;
  AccountAddress2Mandatory?: boolean;
  AccountAddress3Mandatory?: boolean;
  AccountAddress4Mandatory?: boolean;
  AccountAliasMandatory?: boolean;
  AccountAreaMandatory?: boolean;
  AccountBankLocationMandatory?: boolean;
  AccountBankNameMandatory?: boolean;
  AccountCityMandatory?: boolean;
  AccountCommissioneRateMandatory?: boolean;
  AccountContactPersonMandatory?: boolean;
  AccountCountryMandatory?: boolean;
  AccountCreditDaysMandatory?: boolean;
  AccountCreditLimitMandatory?: boolean;
  AccountCSTMandatory?: boolean;
  AccountDivisionMandatory?: boolean;
  AccountDLExpiryMandatory?: boolean;
  AccountDLNoMandatory?: boolean;
  AccountDoorNoMandatory?: boolean;
  AccountECCNoMandatory?: boolean;
  AccountEmailMandatory?: boolean;
  AccountFaxMandatory?: boolean;
  AccountGradeMandatory?: boolean;
  AccountGSTMandatory?: boolean;
  AccountHolderMandatory?: boolean;
  AccountIFSCCodeMandatory?: boolean;
  AccountIndustryMandatory?: boolean;
  AccountMobileMandatory?: boolean;
  AccountNumberMandatory?: boolean;
  AccountPhoneMandatory?: boolean;
  AccountPriceListMandatory?: boolean;
  AccountRangeMandatory?: boolean;
  AccountRemarksMandatory?: boolean;
  AccountSalesPersonMandatory?: boolean;
  AccountStateMandatory?: boolean;
  AccountStreetMandatory?: boolean;
  AccountSubgroupMandatory?: boolean;
  AccountSwiftCodeMandatory?: boolean;
  AccountTaxCodeMandatory?: boolean;
  AccountTINMandatory?: boolean;
  AccountTransportMarkMandatory?: boolean;
  AccountWebsiteMandatory?: boolean;
  AccountZoneMandatory?: boolean;
}
