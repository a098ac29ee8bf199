import type { Sort } from './field-sorts.ts';

/*
 * What a request can say of each master: the fields of its form, and what a choice there brings along, such as the id of a chosen
 * account. The server takes nothing else, and each value only as its field holds it. Lists show these records to everybody: one
 * with a record in the place of a text would keep them all from opening.
 */

/** The fields of a record, or of each row in a list, by what they hold. */
export interface Shape {
  readonly [field: string]: Sort | Shape;
}

export const record = (sorts: Partial<Record<Sort, string>>, parts: Shape = {}): Shape => ({
  ...Object.fromEntries(
    Object.entries({ ...sorts, number: `Revision ${sorts.number ?? ''}` }).flatMap(([sort, fields]) =>
      fields
        .trim()
        .split(/\s+/)
        .map((field) => [field, sort as Sort]),
    ),
  ),
  ...parts,
});

const account = record({
  text: 'AccountName AliasName PrintName AccountType Remarks CreditLimitExceed CreditDaysExceed DLExpiryExceed',
  number: `AccountID GroupID SalesPersonUserID EmployeeCommission PricelistID NatureOfPaymentID DeducteeTypeID
    LimitOnSinglePaymentAmount`,
  flag: 'IsBillwiseOn UseAsDrCr IsCostCenterOn ListInDrCrNotes IsTDSApplicable IsFavorite IsInActive',
});

const accountDetails = record({
  text: `PANNo RegistrationType GSTNo DLNo DoctorRegNo AadhaarNo InsurancePolicy Referral Industry Grade Reason
    InfluenceAccountName AccountUserName AccountPassword TINNo CSTNo ECCodeNo Division Commissionerate Range`,
  number: `Taxation TaxcodeID CreditDays CreditLimit CDRate SPDRate CurrencyID DefaultWarehouseID InfluenceAccountID
    InfluenceCommission InterestRate ProfitSharingRatio DepreciationRate ReferralID IndustryID GradeID`,
  flag: 'IsECommerce ApplyQuotationRates StopTransactions',
  day: 'DLExpiry DateOfIncorporation',
});

const address = record({
  text: `AddressType LocationName DoorNo Street Address1 Address2 Address3 Address4 Area City PostalCode Country State Zone
    ContactPerson MobileNo PhoneNo FaxNo EMail Website TransportName TransportMark ModeOfTransport`,
  number: 'AccountAddressID TransportDistance StateID StreetID AreaID CityID PostalCodeID CountryID',
  flag: 'IsPrimary',
});

const contact = record({
  text: 'ContactPerson Designation MobileNo PhoneNo EMail SpouseName Nationality Remarks',
  number: 'AccountContactID GenderID',
  flag: 'IsPrimary',
  day: 'BirthDate AnniversaryDate',
});

const bank = record({
  text: 'BankName BankLocation IFSCCode SwiftCode AccountName AccountNumber Remarks',
  number: 'AccountBankID',
  flag: 'IsPrimary',
});

const product = record({
  text: `ProductName PrintName AliasName ProductRegionalName ProductType ProductKind GroupName CategoryName BrandName HSNCode
    Packing Drug Mfr Remarks ChargeType RecurringProductName Barcode`,
  number: `ProductID CompanyID TradingAccountID UnitID Decimals Unit RateFor AlternateUnitID GSTClassID MatrixID DivisionID
    ShelfLife MinimumShelfLife RecurringProductID DefaultQty`,
  flag: `MaintainBatchwise HasExpiryDate HasMfgDate RateOnPrimaryUnit NoInventory IsFavorite StopTransactions
    DisplayInCustomerPortal FetchQty QtyEditable`,
  day: 'DateOfIncorporation',
});

const rates = 'PurchaseRate CostRate SalesRate MRP WholesaleRate Discount';

/** The details of a product at one place. */
const productDetails = record({
  text: `CommodityCode RackNo ShelfNo BoxNo SectionNo ProductSection ProductSubSection PreferredVendor POSAlertMessage`,
  number: `LocationID TaxClassID DefaultMarkup DiscountRate SchemeRate MaxDiscountRate MinQty MaxQty ReOrderQty
    ReOrderQtyLeadTime InwardWarehouseID OutwardWarehouseID MinWarehouseQty SupplierAccountID`,
  flag: 'IsInactive',
});

const batch = record({
  text: 'BatchName Offer Description Matrix6 Matrix7 Matrix8 Matrix9 Matrix10',
  number: `BatchID ProductID BatchCategoryID PackingID MfrID AvgWeight CommissionPercentage AdditionalCost AdditionalCost1
    AdditionalCost2 AdditionalCost3 AdditionalCost4 AdditionalCost5 Markup OfferDiscount OldSalesRate Weight StoneWeight
    NetWeight MCPerQty MCPerPC MeltingRate PurityID Touch WastageRate StoneAmount HallmarkCharges OtherCharges
    WholesaleMCPerQty WholesaleMCPerPC WholesaleWastageRate Matrix1 Matrix2 Matrix3 Matrix4 Matrix5 ${rates}`,
  flag: 'Locked IsInactive IsMarked',
  day: 'MfgDate Expiry',
});

/** An entry of a lookup list. */
const entry = record({
  text: 'ComboName PrintName AliasName Remarks',
  number: `ComboID ComboTypeID ParentComboID HSNCodeID TaxClassID SMSTemplateID CommissionPercentage CommissionValue`,
  flag: 'IsInactive',
});

/** A class and its rates are stored together, and known by a text of both. */
export const together = { Revision: 'text' } as const;
const gstRate = record(
  {
    text: 'GSTClassName SalesAccountName PurchaseAccountName IGSTSalesAccountName IGSTPurchaseAccountName',
    number: `GSTMasterID GSTClassID IGSTRate Tax1Rate Tax2Rate Tax3Rate SalesAccountID PurchaseAccountID IGSTSalesAccountID
      IGSTPurchaseAccountID`,
    day: 'ApplicableFrom',
  },
  together,
);

const materials = record({ text: 'ProductName Remarks', number: 'ProductID Qty Expenses' });

const user = record({
  text: `UserName AliasName PrintName MobileNo EMail AccountName SpouseName Remarks Password RePassword UserCompanies
    UserLocations UserDivisions FromName EmailAccount SMTPServer ReplyTo DefaultEmailSubject CCEmailIDs BCCEmailIDs
    DefaultEmailBody EmailSignature`,
  number: `UserID RoleID SalesPersonType UserGroupID UserSubGroupID AccountID CommissionRate DefaultCompanyID
    DefaultLocationID DefaultDivisionID DefaultScreenID PortNo`,
  flag: 'IsSalesPerson IsInactive ApplyCommissionPerPC AuthenticationRequired SSLRequired',
  day: 'BirthDate AnniversaryDate',
});

const companyAtPlace = record({
  text: `PrintName Subcaption Address1 Address2 Address3 Area City PostalCode Country State Zone Phone1 Phone2 MobileNo Fax
    EMail Website GSTNo GSTNoBefore ServiceTaxNo FSSAINo Remarks Remarks1 Remarks2 Remarks3 Remarks4 Remarks5`,
  number: 'LocationCompanyID CompanyID LocationID',
  day: 'BeginDate GSTNoFrom',
});

const contract = record(
  {
    text: `ContractName SubDomain DBUserName PublicIP SpecialSettings SMSRoute SMSUserName SenderIDs SolutionType
      BillingCycle BusinessDomain BusinessVertical Remarks`,
    number: `ContractID AccountID CashBankAccountID Port RemotePort MaxSMSLimitPerDay SalesPersonUserID ParentContractID
      CloudParentContractID`,
    flag: 'IsInActive Disabled CloudDoNotSendFailureAlerts CloudDisableBackup CloudDisableRestore',
    day: 'CreatedDateTime',
  },
  { AddressDTO: address, DetailDTO: record({ text: 'PANNo GSTNo' }) },
);

/** What each operation that stores a master takes, by the names of its records and lists. */
export const masterFields: Readonly<Record<string, Readonly<Record<string, Shape>>>> = {
  SaveAccountMaster: { AMDTO: account, ADDTO: accountDetails, AADTO: address, ACDTO: contact, ABDTO: bank },
  SaveAccountGroup: {
    AGDTO: record({
      text: 'GroupName Remarks',
      number: 'GroupID ParentGroupID',
      flag: 'IsAddressRequired IsTradingRequired',
    }),
  },
  SaveProduct: {
    PMDTO: product,
    PDJSON: productDetails,
    PUJSON: record({ number: `ProductUnitID ProductID ParentUnitID UnitID SNo Unit Conversion ${rates}` }),
    PULJSON: record({ number: `LocationID ProductUnitID ${rates}` }),
  },
  SaveBatchMaster: { BatchDTO: batch },
  SaveBillOfMaterials: {
    BOMDTO: record(
      { text: 'ProductName Remarks', number: 'BOMID ProductID UnitID Qty Weight' },
      { Materials: materials, ByProducts: materials },
    ),
  },
  SavePriceList: {
    PLMasterDTO: record({
      text: 'PricelistName AliasName PricelistVoucherType ApplicableOn Method AccountName BillingCycle SolutionType',
      number: 'PricelistID CurrencyID AccountID Rate',
      flag: 'IsInactive IsProductwise TrackMRP IsRounded',
      day: 'PriceListDate ApplicableFrom ApplicableUpTo',
    }),
    ListOfPLDetailsDTO: record({
      text: 'ApplicableOn Method',
      number: 'PricelistDetailID SNo ProductID GroupID CategoryID BrandID Rate1',
    }),
  },
  SaveCombo: { ComboDTO: entry },
  SaveCostCenter: { ComboDTO: entry },
  SaveMatrixDetails: { ComboDTO: entry },
  SaveMatrixList: { CTypeDTO: record({ text: 'ComboType Remarks', number: 'ComboTypeID' }) },
  SaveMatrixMaster: {
    MMDTO: record({
      text: 'MatrixName',
      number: 'MatrixID',
      flag: `IsInactive ${Array.from({ length: 10 }, (_, n) => `Matrix${n + 1}Required`).join(' ')}`,
    }),
  },
  SaveTransport: {
    TransportDTO: record({
      text: 'TransportName AliasName TransportGSTNo Remarks',
      number: 'TransportID',
      flag: 'IsInactive',
    }),
  },
  SaveModeOfPayment: {
    MOPDto: record({
      text: 'ModeOfPaymentName ModeOfPaymentType AccountName',
      number: 'ModeOfPaymentID AccountID ServiceCharge SortOrder',
      flag: `IsCustomerNameRequired IsBankNameRequired IsDocNoRequired IsCRMPointRecalculate PointsNotApplicable IsInactive`,
    }),
  },
  SaveCurrency: {
    CurrencyDTO: record({
      text: 'CurrencyName CurrencySymbol DecimalSymbol Remarks',
      number: 'CurrencyID DefaultRate DecimalPlaces',
      flag: 'ShowAmountInMillions SpaceInBetween SymbolSuffixToAmount IsInactive',
    }),
  },
  SaveScrip: {
    ScripMasterDTO: record({
      text: 'ScripName BSECode NSECode Remarks',
      number: 'ScripID ClosingRate',
      flag: 'IsInactive',
    }),
  },
  SaveGSTMaster: {
    GSTCDTO: record({ text: 'GSTClassName', number: 'GSTClassID', flag: 'IsDefault' }, together),
    GSTDTO: gstRate,
  },
  CreateGSTClass: { GSTDTO: gstRate },
  SaveClosingStock: { ClosingStockComboList: record({ number: 'LocationCompanyID ParentGroupID' }) },
  SaveNews: {
    NewsDTO: record({
      text: 'NewsType NewsTitle NewsURL NewsDescription',
      number: 'NewsID',
      day: 'NewsDate NewsExpiryDate',
    }),
  },
  SaveFAQ: {
    FAQDTO: record({
      text: 'ProductName SubCategoryID Subject Description',
      number: 'FAQID ProductID ScreenID',
    }),
  },
  SaveProjectMaster: {
    ProjectDTO: record({
      text: 'ProjectName Description ProjectCategories',
      number: 'ProjectID OwnerUserID',
      flag: 'IsPrivate IsInActive',
      day: 'StartDate',
    }),
  },
  SaveUserMaster: {
    UserDTO: user,
    UADTO: record({ text: 'DoorNo Street Address1 Address2 Area City PostalCode' }),
  },
  SaveRoleMaster: {
    RMDTO: record({
      text: `RoleName Remarks AccountIDs SelectedAccountNames AccountGroupIDs SelectedAccountGroupNames VoucherTypeIDs
        SelectedVoucherTypeNames`,
      number: 'RoleID ParentRoleID',
      flag: 'IsInactive',
    }),
  },
  SaveCompany: {
    CMDTO: record({
      text: 'CompanyName AliasName',
      number: 'CompanyID',
      flag: 'IsInactive',
      day: 'FinancialYearFrom',
    }),
    LCMDTO: companyAtPlace,
  },
  SaveLocation: {
    LMDTO: record({
      // No form asks for its address. Older books have one here, by which a company without its own is found.
      text: 'LocationName PrintName AliasName Street Area City PostalCode State Country',
      number: 'LocationID ImportLocationID',
      flag: `IsInactive IsHeadOffice IsFranchise CanSync MaintainSessions EnableSubLocations ImportProducts`,
    }),
  },
  SaveWarehouse: {
    WarehouseDTO: record({
      text: 'WarehouseName PrintName Remarks',
      number: 'WarehouseID LocationID ParentWarehouseID',
      flag: 'IsInactive IsDamageWarehouse SetAsDefault',
    }),
  },
  SaveDivision: {
    DivDTO: record({ text: 'DivisionName PrintName AliasName Remarks', number: 'DivisionID', flag: 'IsInactive' }),
  },
  SaveBarcodeMaster: {
    BCMDTO: record({
      text: 'BarcodeName BarcodeType BarcodePrintingMethod LPTPortName BlankFields',
      number: 'BarcodeID NewProductMethod DefaultCopies ProductNameMaxLength NoOfRows NoOfColumns',
      flag: 'SetAsDefault IsInactive PrintBarcodeUsingBarcodePrinter',
    }),
  },
  SaveBarcodeGenerator: {
    BCGDTO: record({
      text: 'BarcodeGeneratorName Prefix Suffix',
      number: 'BarcodeGeneratorID SeedLength Seed',
      flag: 'IsInactive',
      day: 'ApplicableFrom',
    }),
  },
  SaveSMSGateway: {
    SMSDTO: record({
      text: 'SMSAccountUserName SMSAccountPassword SMSRoute SMSLength SenderID DefaultHeader DefaultFooter Remarks',
      number: 'SMSAccountID',
      flag: 'IsDefault',
    }),
  },
  SaveCommunicationScreen: {
    CommunicationDTO: record({
      text: 'TemplateName ScreenName Action Template',
      number: 'CommunicationScreenID',
      flag: `AskConfirmation AttachPDF IsInactive SendToAdmin SendToAccount SendToEmployee SendToUser SendToSupervisor`,
    }),
  },
  SaveVouchertypes: {
    VTDTO: record({
      text: 'VoucherName AliasName VoucherType NumberSystem',
      number: 'VoucherTypeID',
      flag: 'AllowManualNos',
    }),
  },
  SaveContract: {
    ContractDTO: contract,
    ContractRecurrenceList: record({
      text: 'ChargeType Remarks ReceiptRemarks Key',
      number: 'ContractRecurrenceID AmountDue AmountReceived CashBankAccountID ClearedByUserID VouID',
      flag: 'Cleared HideReminder Changed',
      day: 'ReminderStartDate ClearedDate',
    }),
    ContractBookList: record({
      number: 'ContractBookID',
      flag: 'IsLocked IsPersonal Changed',
      day: 'DataAccessibleUpto',
    }),
  },
  SaveProjectTask: {
    PTDTO: record({
      text: 'Key TaskName TaskContact TaskEmailID TaskMobileNo Description Notes HappyCode',
      number: `TaskID ContractID AccountID ProjectID TaskCategoryID PriorityID StatusID AssignedToUserID BusinessValue Points`,
      day: 'FollowUpDateTime DueDateTime',
    }),
    BDJSON: record({ text: 'Response Key', number: 'ResponseID', flag: 'IsPrivate' }),
  },
  CreateAndReturnAccountID: {
    AMDTO: record({ text: 'AccountName Type VoucherType QueryMobileNo', number: 'ScreenID', flag: 'IsPOSMode' }),
  },
};
