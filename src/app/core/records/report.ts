/*
 * Makes one large flat record that holds a report's filters, switches, captions and custom field
 * values, next to ten nested records for single choices. The maker gathers the flat fields by kind
 * from the helpers in presets.ts, which fix both first value and type, and calls the makers of
 * masters.ts and organisation.ts for the nested ones. The interface takes its fields from that
 * result and adds optional ones that a new record lacks. Code that reads a record therefore meets
 * three states: a preset value, a value set later, and a field that does not exist yet.
 */
import type { Data } from '../../kit/data.ts';
import { AGDTO, ComboDTO, CurrencyDTO, GSTDTO, MOPDto, TransportDTO } from './masters.ts';
import { LMDTO, RMDTO, UserDTO, WarehouseDTO } from './organisation.ts';
import { blank, type Day, numbered, off, on, zero } from './presets.ts';

/**
 * The filters, options and display switches of one report; also the data of every search, pick, merge and settings
 * dialog. Fields ending in `IDs` hold ids with commas between them, their `Selected…Names` the names to show for them.
 */
export interface RptDTO extends Data, ReturnType<typeof presets> {
  /**
   * These days have no preset, so a new record has no FromDate at all, which differs from null:
   * JSON.stringify leaves out an undefined field but writes null. A Date is written by plain
   * JSON.stringify in UTC, so midnight of 1 April at UTC+5:30 becomes 31 March, 18:30. Where only
   * the day counts, turn a Date into text by its local day first.
   */
  FromDate?: Day;
  ToDate?: Day;
  VouDate?: Day;
  /** The day that a chart has proposed there. */
  ProposedDate?: Day;
  ScreenTitle?: string;
  /**
   * Until it is set this is undefined and not 0, unlike the ids in the zero list, such as
   * ScreenID. Adding to it then gives NaN, and === 0 is false.
   */
  VoucherTypeLocationID?: number;
  DeliveryMode?: number;
  /**
   * These names start out missing, although the ids in TerminalIDs start as ''. Reading a length
   * here before anything was chosen would throw, while the preset SelectedAccountNames gives 0.
   */
  SelectedTerminalNames?: string;
  SelectedReasonNames?: string;
  SelectedGoodDescriptionNames?: string;
  /**
   * Field names are case-sensitive: this one, with a small g, is a separate field from the preset
   * SelectedSubGroupNames, and writing one leaves the other as it was.
   */
  SelectedSubgroupNames?: string;
  /**
   * The two ends are optional independently of each other, so the type allows a start without an
   * end, and null in either.
   */
  PurchaseDateFrom?: Day;
  PurchaseDateTo?: Day;
  /**
   * A separate field from the preset ProductTypes, which exists from the start as ''. Setting one
   * does not change the other.
   */
  ProductType?: string;
  BatchWiseProductsFilter?: string;
  MultipleUnitProducts?: string;
  /**
   * A condition treats undefined and false alike, but the JSON of a new record differs: it has
   * ShowRate as false and lacks ShowForexRates altogether. Moving one of these switches into an
   * off list would put it into new records and raise the field count that the spec checks.
   */
  ExcludeIncomeAndExpenses?: boolean;
  ShowAllDiscounts?: boolean;
  ShowForexColumns?: boolean;
  ShowForexRates?: boolean;
}
/**
 * Two calls give two records, each with its own nested ones. A copy made by spreading is
 * different: {...record} copies only the outer level, so its AccountDTO is still the object of the
 * source, and a change to it shows in both. Call this maker where an independent record is needed.
 */
export const RptDTO = (): RptDTO => presets();

/**
 * Twelve calls of numbered make 210 of the fields. The number goes before the ending:
 * SelectedBMCustom with 20 and Names gives SelectedBMCustom1Names to SelectedBMCustom20Names.
 * MasterCustomName7 starts as Custom7, while MasterCustom7 starts as ''. The result of numbered
 * has plain string keys, so the compiler does not learn these names one by one as it does those in
 * blank or off. An id list starts as '', and ''.split(',') gives one empty text instead of none,
 * so test for '' before counting ids.
 */
const presets = () => ({
  // Filters: the chosen ids, and the names that stand for them.
  ...blank(`
    ComboTypeIDs FAQIDs AccountIDs LocationIDs TerminalIDs LocationCompanyIDs BarcodeGeneratorIDs CompanyIDs
    BarcodeIDs DivisionIDs UserIDs CurrencyIDs ScripIDs ProductIDs VoucherTypeIDs VoucherTypePrintIDs TaxCodeIDs
    SalesPersonUserIDs ContractIDs AccountGroupIDs AccountGroupMasterIDs MatrixIDs AreaIDs BatchCategoryIDs
    ProcessIDs CityIDs MatrixDetailIDs CommodityCodeIDs HSNCodeIDs CountryIDs DeliveryStatusIDs DepartmentIDs
    DesignIDs DesignationIDs DrugIDs GenderIDs GradeIDs IndustryIDs MfrIDs NarrationIDs NationalityIDs PackingIDs
    PostalCodeIDs ProductBrandIDs ProductCategoryIDs TaskPriorityIDs TaskCategoryIDs TaskStatusIDs ProductSectionIDs
    ProductSubsectionIDs ProductGroupIDs ReferralIDs ServiceTaxHeadIDs StateIDs StreetIDs SubGroupIDs
    GoodsDescriptionsIDs TermIDs TransportIDs PriceListIDs RoleIDs UnitNameIDs UserTypeIDs WeekdayIDs ZoneIDs
    GSTClassIDs TaxClassIDs TradingAccountIDs TableGroupIDs RegisterSalesPersonIDs RegisterBrandIDs
    RegisterReasonIDs RegisterTransportIDs FromWarehouseIDs ToWarehouseIDs ToLocationIDs VouIDs BillingIDs BatchIDs
    SupplierIDs PreferredVendorIDs CostCenterIDs SupplierCityIDs CashAccountIDs WarehouseIDs ModeOfPaymentIDs
    CardNameIDs CardDetailIDs InwardBatchIDs NonAccessibleVoucherTypeIDs NonAccessibleAccountIDs
    NonAccessibleAccountGroupIDs OrderReceivedByIDs GoodsDespatchedByIDs CheckedByIDs PackedByIDs RefIDs
    FromSubLocationIDs ToSubLocationIDs SubLocationIDs SalesGroupIDs PurchaseGroupIDs DebtorsGroupIDs
    CreditorsGroupIDs ExpensesGroupIDs IncomeGroupIDs BankIDs
  `),
  ...blank(`
    SelectedAccountNames SelectedWarehouseNames SelectedCostCenterNames SelectedFromWarehouseNames
    SelectedToWarehouseNames SelectedAccountGroupNames SelectedGroupNames SelectedSubGroupNames
    SelectedDesignationNames SelectedIndustryNames SelectedReferralNames SelectedTransportNames SelectedUserNames
    SelectedCurrencyNames SelectedScripNames SelectedAccountSalesPersonNames SelectedUserGroupNames
    SelectedUserSubGroupNames SelectedRoleNames SelectedBarcodeNames SelectedBarcodeGeneratorNames
    SelectedCompanyNames SelectedContractNames SelectedVoucherNames SelectedLocationNames SelectedStreetNames
    SelectedAreaNames SelectedCityNames SelectedProductTypeNames SelectedHSNCodeNames SelectedPostalCodeNames
    SelectedStateNames SelectedCountryNames SelectedZoneNames SelectedGradeNames SelectedNationalityNames
    SelectedServiceTaxHeadNames SelectedPriceListNames SelectedProductNames SelectedSalesPersonNames
    SelectedProductGroupNames SelectedProductCategoryNames SelectedTaskCategoryNames SelectedTaskPriorityNames
    SelectedTaskStatusNames SelectedProductBrandNames SelectedMfrNames SelectedDivisionNames SelectedSectionNames
    SelectedSubsectionNames SelectedTradingAccountNames SelectedDrugNames SelectedUnitNames
    SelectedMatrixDetailNames SelectedPreferredVendorNames SelectedBatchNames SelectedBatchSupplierNames
    SelectedBatchCityNames SelectedBatchSubgroupNames SelectedPackingNames SelectedCommodityCodeNames
    SelectedProductHSNCodeNames SelectedBatchCategoryNames SelectedModeOfPaymentNames SelectedNarrationNames
    SelectedProcessNames SelectedGSTClassNames SelectedTaxClassNames SelectedRemarks SelectedVoucherTypeNames
    SelectedTaxCodeNames SelectedToLocationNames SelectedRegisterSalesPersonNames SelectedRegisterBrandNames
    SelectedRegisterTradingAccounts SelectedRegisterTransportNames SelectedDeliveryStatusNames
    SelectedDepartmentNames SelectedUserTypeNames
  `),

  // Switches of what a report shows and takes in.
  ...on('ShowUsers ShowQty'),
  ...off(`
    ShowOutstandingTillDate ShowUnprintedOnly ShowUnprintedLROnly ShowUnDespatchedOnly ShowUnDeliveredOnly
    ShowUnReceivedOnly ShowTINNumber ShowTime ShowTotalQty ShowDiscount ShowOtherDetails ShowReturnedGoods
    ShowIncludeReturns ShowChequeReturnOnly ShowRefNo ShowLRBillsOnly ShowSalesPerson ShowGST
    ShowChallonConvertBills ShowSessionIDandTime ShowMobileNo ShowAttachments ShowVoucherTypeTotal
    ShowAccountWiseTotal ShowSalesmanWiseTotal ShowODOnDueDate ShowGrouped ShowTransactions ShowDrsAndCrsSummary
    ShowAgeing ShowOpeningStock ShowGoodsInward ShowGoodsOutward ShowClosingStock ShowProductCode ShowWarehouse
    ShowProductPacking ShowRate ShowAmount ShowDamageStock ShowPendingDespatchQty ShowProfits ShowTaxAmount ShowHSN
    ShowProductRegionalName ShowCancelledVouchersOnly ShowSalesOrderQty ShowPurchaseOrderQty ShowAddressDetails
    ShowRunningTotal ShowClearedAmount ShowAliasName ShowPhoneDetails ShowClearedInvoices ShowAdjustment
    ShowPendingOnly ShowPDCEntries ShowODBillsOnly ShowAllBillsOfOD ShowInterestDetails ShowBOMStockOnly
    ShowAsPerVoucherDate ShowBatch ShowProductImage ShowSubGroupWise ShowOpeningBalance ShowBillwise ShowRemarks
    ShowProductDetails ShowCityName ShowMonthlyTotal ShowDailyTotal ShowLedgerSubLedger ShowLedgerVoucherTypeWise
    ShowLedgerPurchaseSummary ShowAccountGroupTotal ShowOfferProductsOnly ShowRounded ShowCommodityCode
    ShowUnadjustedEntriesAsOnAccount ShowDCNo ShowPONo ShowCustomDetails ShowPurchaseRate ShowCostRate ShowSalesRate
    ShowSalesDate ShowMRP ShowVoucherType ShowBillingAddress ShowShippingAddress ShowBatchCategory ShowSummaryOnly
    ShowJournalEntries ShowBankEntries ShowCreditEntries ShowDayBookSalesSummary ShowIndianStyle ShowMultipleDebits
    ShowLocationSummaryInDayGlance ShowProductGroupSummaryInDayGlance ShowMergedStockReportForAllLocations
    ShowNegativeEntriesOnly ShowRackDetails ShowExpiredStocksOnly ShowInQuintals ShowLedgerFromLastRound
    ShowAlternateUnit ShowWithoutCommodityCodeProduct ShowProductsHavingMfgDate ShowProductsHavingExpiry
    ShowWithoutTINAccounts ShowAlternateUnitAsPerVoucherInStockSummary ShowStateName ShowPrintCount
  `),
  ...off(`
    ChkProductWise SingleSelectionMode DCConvertedBills IsReceivable SortByCityName SortByBatch AffectOrders
    ApplyProductMasterRates ApplyClicked ApplyMasterInterestRates CardIsinactive WithWarehouse IncludeExcessStock
    IncludeCancelled AsOnDateType DatesShouldBeBetweenFinYear AffectPDCCheques Picked Send Delivered Failed
    IncomeAndExpenses IncludeNilStock EnableMultipleUnit IsGSTEnabled MergeWithoutTINAccounts IncludeCSTSales
    HideCashSales HideCashBillAccountName BDCustomFields BMCustomFields CommaSeparatedBatchListRequired
    EnablePacking IsMarked Locked ProductWiseCompanyBilling CompareByPriceList ExcludeFreeQtyForCostCalculation
    ExcludeStockTransferEntries SelectVendorNameAndRatesFromLastPurchase MergeAllLocationCompanies
    SalesRegisterSortByWorkStation FastPrintingForPOS EnableLRModule HideNILBalanceLedgers EnableApproval
    InDebugMode ExcludeNILStockProducts Unit2IsPrimary PostShortAmountForTrading IgnoreIntercompanyAccounts
    IsHeadOffice SyncEnabled EnableMultipleTradingAccount AlternateUnitIsPrimary EnableMultipleWarehouse
    EnableDeliveryManagement
  `),

  ...blank(`
    Pivot1Caption Pivot2Caption ColumnName SearchListType ComboType FormattedToDate TrialBalanceType LocationCount
    CompanyCount FinYear VoucherType RegisterType PrimaryColumn BillType GetSalesPurchaseAlias GetProductGroup
    Remarks LRNo VehicleNo DCNo ProductTypes ChargeType StockStatus ReportStyle Grouping ReportType ValuationBy
    DefaultUnit SearchValue UserActionScreenNames UserActionTypes UserActionRemarks BatchNames Status_Sort InvoiceNo
    OfferDiscount FormReceiveIssue FormName CardStatus AgeingFrom ReorderTypes EventSubject Description Location
    CommunicationFrom CommunicationTo CC Bcc MailSubject Reference ApplicableOn MethodOn BusinessVertical ChangeAll
    NewValue SummaryOn SummaryType Mapping BatchReportType StockValuationMethod CompanyDateFormat
    ApplicationFilesPath CompanyAliasName JobCardTypes JobCardNo AccountType TFlag InactiveWarehouseCond LRType
    PaymentType TaxableAmountFieldForProfit
  `),
  Vouchers: 'All Vouchers',
  ...zero(`
    ComboTypeID ComboID Amount BillsFrom BillsTo BillingAddressID SchemeID SchemeSlabID ShippingAddressID
    CostCenterID Age1 Age2 Age3 Age4 ODDays ProductSort InterestRate Behaviour SalesRate SalesRateTo MarginFrom
    MarginTo SMSAccountID UserLocationID DueDays Turnover AmountFrom AmountTo ShowODMoreThanDays ShowODLessThanDays
    ReminderType PricelistID ReportView ContraID TopBottomValue ScreenID CustomVoucherTypeID ManagerUserID
    UpdateBatchCategoryID CurrencyDecimals WorkstationID DivisionBy ProductL ProductB ProductH ProductT
  `),

  // Custom fields and matrix dimensions, with the captions and chosen values of each.
  ...numbered('AccountCustom', 20, () => ''),
  ...numbered('SelectedAccountCustom', 20, () => ''),
  ...numbered('ProductCustom', 20, () => ''),
  ...numbered('SelectedProductCustom', 20, () => ''),
  ...numbered('MasterCustom', 30, () => ''),
  ...numbered('MasterCustomName', 30, (n) => `Custom${n}`),
  ...numbered('SelectedBMCustom', 20, () => '', 'Names'),
  ...numbered('DetailCustom', 10, () => ''),
  ...numbered('SelectedBDCustom', 10, () => '', 'Names'),
  ...numbered('Matrix', 10, () => ''),
  ...numbered('SelectedMatrix', 10, () => '', 'Names'),
  ...numbered('MatrixName', 10, (n) => `Matrix${n}`),
  ...blank('MatrixName6Type MatrixName7Type MatrixName8Type MatrixName9Type MatrixName10Type'),

  // A single choice is written whole into the record of its kind.
  ComboDTO: ComboDTO(),
  CurrencyDTO: CurrencyDTO(),
  TransportDTO: TransportDTO(),
  ModeOfPaymentDTO: MOPDto(),
  WarehouseDTO: WarehouseDTO(),
  AccountDTO: AGDTO(),
  DTO: RMDTO(),
  UserDTO: UserDTO(),
  LocationDTO: LMDTO(),
  GMDTO: GSTDTO(),
});
