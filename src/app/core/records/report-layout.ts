/*
 * Builds the starting state of a report screen, with its switches off, its texts empty, its chosen
 * indexes at 0 and its lists empty. One call of the maker runs the helpers from presets.ts,
 * spreads their results into a single flat object and adds the value of thisDay() and two empty
 * settings objects. The interface is derived from that result, so a name written into one of the
 * texts becomes a field at run time and in the type at once.
 */
import type { Data } from '../../kit/data.ts';
import { thisDay } from '../this-day.ts';
import { blank, type Day, lists, off, zero } from './presets.ts';

/** What a report screen shows: its filters, buttons and menu entries, their captions and the lists they offer. */
export interface RegDTO extends Data, ReturnType<typeof presets> {}
/**
 * The type and the maker share one name: TypeScript keeps types and values apart, so RegDTO is the
 * interface in a type position and this function in a call. Call it only once the module has
 * loaded, because presets is a const defined further down, which the arrow function reads when it
 * is called and not before.
 */
export const RegDTO = (): RegDTO => presets();

/**
 * The list in which a name stands decides its type and first value: moving CmbStatusSelectedIndex
 * from zero to blank would change it from 0 to ''. If two lists hold the same name, the later
 * spread wins. At run time the texts are split at any whitespace, but the type splits at single
 * spaces and strips a line end after a name, so continuation lines need their indentation of
 * spaces. The cast on VouDate widens the field to Day, so that text, a Date or null can replace
 * the first value.
 */
const presets = () => ({
  ...off(`
    IsReceiptPaymentRegister IsTradingRegister IsPendingRegister ChkProductwiseChecked SMSApplicable IsFromLedger
    IsTradingAnalysis EmailApplicable OptionAccount OptionRegister OptionProduct OptionBatch OptionShowFormDialog
    OptionOutstandings OptionLedger OptionTradingCustomFields DoNotShowGeneralTabInOptions
    EnableUserFiltersInOptions EnableWarehouseFiltersInOptions EnableTerminalFiltersInOptions
  `),
  ...off(`
    LayoutOtherViewsVisible LayoutRegisterTypeVisible LayoutEfilingVisible LayoutInvoiceVisible LayoutStatusVisible
    LayoutProductWiseVisible LayoutAccountNameVisible LayoutDueDaysVisible LayoutSearchValueVisible
    LayoutUpdateVisible LayoutBarcodeVisible LayoutSelectAllVisible LayoutSelectNoneVisible LayoutVouDateVisible
    LayoutVoucherTypeVisible LayoutOptionsVisible LayoutDateRangeVisible LayoutBatchNoVisible LayoutShowVisible
    LayoutProductNameVisible LayoutSummaryOnVisible LayoutSendSMSVisible LayoutFromSubLocationVisible
    LayoutResendVisible LayoutEditVisible LayoutApproveVisible LayoutEMailVisible
  `),
  ...off(`
    BarPrintShortVisible BarPrintDaySummaryVisible BarExportAsZorvikTemplateVisible BarCategoryBookTaxSummaryVisible
    BarExportAsZorvikPurchaseTemplateVisible BarVendorVisible BarVendorProductSummaryVisible BarStockAccountVisible
    BarStockProductVisible BarTableGroupSummaryVisible BarWarehouseSummaryVisible BarPrintVouchersVisible
    ESProductVisible BarLinkYearVisible ESDateVisible BarPrintAccountStatementVisible
    BarPrintStockSummaryWithImageVisible BarEnvelopeVisible BarPrintShortHorizontalVisible BarPrintBarcodelVisible
    BarPrintA4LabelsVisible BarPrintBasicDetailsVisible BarPrintNameAndPhonesVisible
    BarImportAsZorvikTemplateVisible BarPrintDepositSlipVisible BarPrintChequeVisible
    BarStockJournalCostCenterSummaryVisible BarPrintShortVerticalVisible BarPrintTourLedgerVisible
  `),
  ...blank(`
    LayoutDueDaysText LayoutSearchValueText LayoutStatusText LayoutRegisterTypeText LayoutBatchNoText
    LayoutVoucherTypeText LayoutProductNameText LayoutFromSubLocationText LayoutToSubLocationText
    LayoutAccountNameText LayoutSummaryOnText LayoutVouDateText CmdInvoiceText CmdEfilingText CmdPrintBarcodeText
    CmdUpdateText CmdResendText CmdEditText CmdApproveText CmdOtherViewsText ChkProductwiseText TxtSearchValueText
    AcNameCaption TxtDueDaysText ParentFormType ProductIDs BarPrintShortHorizontalCaption BarEnvelopeCaption
    BarPrintAccountStatementCaption BarPrintBasicDetailsCaption
  `),
  ...zero('CmbVoucherTypeItemIndex CmbRegisterTypeSelectedIndex CmbSummaryOnSelectedIndex CmbStatusSelectedIndex'),
  ...blank('CmbRegisterTypeText CmbStatusText CmbVoucherTypeText CmbSummaryOnText'),
  ...lists(`
    SummaryButtonCombo RegisterTypeCombo StatusCombo SummaryCombo VoucherTypeCombo BatchCombo StreetCombo
    CashBankAccountCombo ValuationMethodCombo ReportTypeCombo ScreenNameCombo ProductGroupCombo ProductCategoryCombo
    ProductBrandCombo DivisionCombo SectionCombo SubsectionCombo MfrCombo DrugCombo VendorCombo PackingCombo
    UnitNameCombo HSNCodeCombo GSTClassesCombo TaxClassesCombo PurityCombo MatrixCombo1 MatrixCombo2 MatrixCombo3
    MatrixCombo4 MatrixCombo5 TruckCombo EngagedThroughCombo DeliveryStatusCombo UserGroupCombo UserSubGroupCombo
    SalesPersonCombo GiftMasterCombo GiftDetailsCombo SchemeMasterCombo TransportCombo LocationCompanyCombo
    LocationCombo ProductionStatusCombo JobCardStatusCombo CardMasterCombo CardDetailsCombo SortCombo
    VendorCategoryCombo PricelistCombo TradingAccountCombo CompanyCombo TerminalCombo CostCenterCombo CMDCombo
    AccountGroups SubGroups SelectedSubGroups AccountTypes LocationCompanies SelectedLocationCompanies AreaCombo
    CitiesCombo StateCombo CountriesCombo PincodesCombo ZonesCombo ServiceTaxHeadCombo ReferralCombo GradeCombo
    IndustryCombo DesignationCombo NationalityCombo GenderCombo TDSNatureOfPaymentsCombo TDSDeducteeTypesCombo
    RegistrationTypes Taxation DefaultTaxCode CurrencyCombo TermsCombo WarehouseCombo StreetsSource StreetsData
    AreasSource AreasData CitiesSource CitiesData StateSource StateData CountriesSource CountriesData PincodesSource
    PincodesData ZonesSource ZonesData ReferralSource ReferralData DesignationSource DesignationData
    NationalitySource NationalityData TransportSource TransportData
  `),
  VouDate: thisDay() as Day,
  SubgroupSettings: {},
  DropdownSettings: {},
});
