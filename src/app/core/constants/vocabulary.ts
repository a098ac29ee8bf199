import { type Data, isOn } from '../../kit/data.ts';

/**
 * The words that client and server share. They are stored and sent exactly as written here: never reformat or translate
 * one.
 */
const same = <Name extends string>(...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, name])) as { readonly [K in Name]: K };

type ValueOf<Table> = Table[keyof Table];

/** The voucher types, as the server spells them. */
export const VoucherTypes = {
  SALE: 'Sale',
  PURCHASE: 'Purchase',
  SALE_ORDER: 'Sale Order',
  PURCHASE_ORDER: 'Purchase Order',
  OPENING_BALANCE: 'Opening Balance',
  INDENT: 'Indent',
  OPENING_STOCK: 'Opening Stock',
  STOCK_JOURNAL: 'Stock Journal',
  STOCK_TRANSFER: 'Stock Transfer',
  STOCK_OUTWARD: 'Stock Outward',
  STOCK_INWARD: 'Stock Inward',
  STOCK_SPLIT: 'Stock Split',
  LOCATION_TRANSFER_NOTE: 'Location Transfer Note',
  PAYROLLVOUCHER: 'Payroll',
  PAYMENT: 'Payment',
  RECEIPT: 'Receipt',
  JOURNAL: 'Journal',
  PROFORMA: 'Proforma',
  SALE_RETURN: 'Sale Return',
  SALE_CHALLAN_RETURN: 'Sale Challan Return',
  PURCHASE_RETURN: 'Purchase Return',
  PURCHASE_CHALLAN_RETURN: 'Purchase Challan Return',
  ATTENDANCE: 'Attendance',
  CREDIT_NOTE: 'Credit Note',
  DEBIT_NOTE: 'Debit Note',
  CONTRA: 'Contra',
  PURCHASE_QUOTATION: 'Purchase Quotation',
  RECEIVE_FROM_CUSTOMER: 'Receive From Customer',
  RECEIVE_FROM_JOBBER: 'Receive From Jobber',
  PURCHASE_CHALLAN: 'Purchase Challan',
  LOCATION_INWARD: 'Location Inward',
  REFERENCE_ADJUSTMENT: 'Reference Adjustment',
  REJECTION_OUT: 'Rejection Out',
  SALE_QUOTATION: 'Sale Quotation',
  ISSUE_TO_CUSTOMER: 'Issue To Customer',
  ISSUE_TO_JOBBER: 'Issue To Jobber',
  SALE_CHALLAN: 'Sale Challan',
  LOCATION_OUTWARD: 'Location Outward',
  REJECTION_IN: 'Rejection In',
  PROFORMA_DEBIT_NOTE: 'Proforma Credit Note',
  PROFORMA_CREDIT_NOTE: 'Proforma Debit Note',
  WORK_ORDER_RECEIPT: 'Work Order Receipt',
  WORK_ORDER_ISSUE: 'Work Order Issue',
  RETURN_CHALLAN: 'Return Challan',
  REPLACEMENT: 'Replacement',
  BANK_JOURNAL: 'Bank Journal',
  LOCATION_JOURNAL: 'Location Journal',
  PRODUCTION: 'Production',
  STOCK_TRANSFER_REQUEST: 'Stock Transfer Request',
  SALE_REQUISITION: 'Sale Requisition',
  PURCHASE_REQUISITION: 'Purchase Requisition',
  JOB_CARD: 'Job Card',
  JOB_CARD_CONSUMPTION: 'Job Card Consumption',
  CARVO_LR: 'Load Receipt',
  CARVO_GDM: 'Goods Despatch Memo',
  CARVO_HPA: 'Hire Payment Advice',
  CARVO_GIM: 'Goods Inward Memo',
  CARVO_INVOICE: 'Invoice',
  SHARE_CONTRACT: 'Share Contract',
  SHARE_ALLOTMENT: 'Share Allotment',
  SHARE_BONUS: 'Share Bonus',
  SHARE_SPLIT: 'Share Split',
} as const;
export type VoucherType = ValueOf<typeof VoucherTypes>;

/** The settings areas; a setting is loaded and saved under one of these. */
export const SetupModes = {
  ...same(
    'Companies',
    'Locations',
    'Divisions',
    'Terminals',
    'WorkStations',
    'WareHouses',
    'Users',
    'RoleHierarchy',
    'RolePermission',
    'SpecialPermission',
    'UserCompany',
    'UserAccountAccess',
    'UserEmailSetup',
    'GatewaySetup',
    'DataImport',
    'CrmFlow',
    'SalesFlow',
    'PurchaseFlow',
    'AccountsFlow',
    'InventoryFlow',
    'ServiceFlow',
    'VoucherTypeSetup',
    'BarcodeMaster',
    'GlobalCompanySettings',
    'DivisionWiseSettings',
    'TerminalWiseSettings',
    'WorkStationSettings',
    'UserWiseSettings',
    'LogonSettings',
    'ShortcutKeysSetup',
    'DateSettings',
    'ProductMasterSetup',
    'AccountMasterSetup',
    'CustomFieldSetup',
    'Ammyy',
    'Teamviewer',
    'Showmypc',
    'CompanySetupDefaultAccounts',
    'VoucherSettings',
    'AccountSetup',
    'ProductSetup',
    'BarcodeGenerator',
    'NumberEncryption',
    'SMSScreenSetup',
    'SMSTemplateDesign',
    'EMailTemplateDesign',
    'ReminderTemplate',
    'SessionTimings',
    'ExportDataToTally',
    'AccountMasterCustomFields',
    'ProductMasterCustomFields',
    'JobCardCustomFields',
    'TallySetup',
    'JobCardSetup',
    'SyncConfig',
    'SyncRules',
    'ModuleConfiguration',
    'SyncData',
    'ReportSchedulerDesign',
    'ReportSchedulerSetup',
    'MatrixDefinitions',
    'PriceListCustomFields',
    'MobileAppSetup',
    'GSTSetup',
    'ECommerceSetup',
  ),
  SubLocations: 'Sub-Locations',
  PayrollFLow: 'PayrollFlow',
  LocationWiseSettigns: 'LocationWiseSettings',
  SyncProfiles: 'SyncProfile',
  MirroCompanySettings: 'MirrorCompanySettings',
} as const;
export type SetupMode = ValueOf<typeof SetupModes>;

/** The kinds of lookup lists. */
export const ComboTypes = {
  ...same(
    'Street',
    'Area',
    'City',
    'PostalCode',
    'State',
    'Country',
    'Zone',
    'Designation',
    'PayrollDesignation',
    'Gender',
    'Nationality',
    'ServiceTaxHead',
    'Industry',
    'Referral',
    'Packing',
    'Mfr',
    'salesPersonGroup',
    'DeliveryStatus',
    'ProductName',
    'ProductGroup',
    'ProductCategory',
    'ProductBrand',
    'Drug',
    'UserType',
    'UserGroup',
    'UserSubGroup',
    'CommodityCode',
    'BatchCategory',
    'UnitName',
    'BankName',
    'Weekday',
    'Department',
    'Term',
    'Narration',
    'SMSBlackList',
    'EmailBlackList',
    'Reason',
    'VendorCategory',
    'TDSNatureOfPayments',
    'TDSDeducteeTypes',
    'SlideShowImages',
    'Grade',
    'CostCategory',
    'CostCenter',
    'Language',
    'TaskCategory',
    'JobCardType',
    'JobCardLocationType',
    'JobCardStatus',
    'ScheduledSMSReport',
    'ScheduledEMAILReport',
    'ProductSection',
    'ProductSubSection',
    'ProjectTaskStatus',
    'ProjectTaskPriority',
    'ProjectTaskCategory',
    'GoodsDescription',
    'ReminderEventType',
    'Truck',
    'Driver',
    'EngagedThrough',
    'LRMode',
    'TableGroup',
    'TableSubgroup',
    'Modifiers',
    'Process',
    'HSNCode',
    'BatchCostType',
    'Purity',
    'AssetGroup',
    'AssetCategory',
    'AssetMfr',
  ),
  SubGroup: 'Subgroup',
  ModeOfPayment: 'Mode Of Payment',
  ProductionStatus: 'Production Status',
} as const;
export type ComboType = ValueOf<typeof ComboTypes>;

/** The kinds of uploaded documents and pictures. */
export const DocumentTypes = same(
  'Logo',
  'ProductImage',
  'ProductDocument',
  'ProductGroup',
  'ProductCategory',
  'ProductBrand',
  'Batch',
  'AccountImage',
  'AccountDocument',
  'Employee',
  'UserImage',
  'User',
  'Voucher',
  'LRParcel',
  'ProjectTask',
  'Delivery',
);
export type DocumentType = ValueOf<typeof DocumentTypes>;

/** In what way a mode of payment pays. */
export const PaymentTypes = {
  CASH: 'Cash',
  CASH_ON_DELIVERY: 'Cash On Delivery',
  CARD: 'Card',
  CHEQUE: 'Cheque',
  COUPON: 'Coupon',
  CREDIT: 'Credit',
  CREDIT_NOTE: 'Credit Note',
  GIFT_VOUCHER_REDEEM: 'Gift Voucher Redeem',
  POINTS_REDEEM: 'Points Redeem',
};

/** What is paid on credit stays owed, and a credit note settles what the party's own account holds. */
export const needsAccount = (paymentType: unknown): boolean =>
  paymentType !== PaymentTypes.CREDIT && paymentType !== PaymentTypes.CREDIT_NOTE;

/** How a product is tracked. */
export const ProductTypes = {
  GENERAL: 'GENERAL',
  AUTOTRACKING_UNIQUE: 'AUTO TRACKING (UNIQUE)',
  AUTOTRACKING_SET: 'AUTO TRACKING (SET)',
  MANUALTRACKING: 'MANUAL TRACKING',
  GENERALTRACKING: 'GENERAL TRACKING',
  MATERIAL: 'MATERIAL',
  MATERIALMANUALTRACKING: 'MATERIAL MANUAL TRACKING',
  IMEITRACKING: 'IMEI TRACKING',
  MEASURABLE: 'MEASURABLE',
  PAPERREEL: 'PAPER REEL',
  ROLLS: 'ROLLS',
  TIMBER: 'TIMBER',
  PLYWOOD: 'PLYWOOD',
  BEADING: 'BEADING',
  ARCHESRINGS: 'ARCHES-RINGS',
  LOG: 'LOG',
  LENGTHXWIDTH: 'LENGTH X WIDTH',
  GLASSWARE: 'GLASSWARE',
  GRANITE: 'GRANITE',
  CONSIGNMENT: 'CONSIGNMENT',
  METAL: 'METAL',
  METALSHEET: 'METAL SHEET',
} as const;
export type ProductType = ValueOf<typeof ProductTypes>;

/** Products whose goods are known by their batches: every row of them names at least one. */
const batchTracked: readonly unknown[] = [
  ProductTypes.AUTOTRACKING_UNIQUE,
  ProductTypes.AUTOTRACKING_SET,
  ProductTypes.MANUALTRACKING,
  ProductTypes.MATERIAL,
  ProductTypes.MATERIALMANUALTRACKING,
  ProductTypes.IMEITRACKING,
  ProductTypes.CONSIGNMENT,
  ProductTypes.METAL,
];

/**
 * Whether the goods of a product are known by their batches: by its type, by its matrix, which has one for each combination,
 * or because people want it so. Services have none, nor have goods of which no stock is kept.
 */
export const isInBatches = ({ ProductType, MatrixID, MaintainBatchwise, NoInventory }: Data): boolean =>
  !isOn(NoInventory) && (batchTracked.includes(ProductType) || Number(MatrixID) > 0 || isOn(MaintainBatchwise));

/** Whether a product is known by the number of each device: every batch of it is one piece. */
export const isDevice = ({ ProductType }: Data = {}): boolean => ProductType === ProductTypes.IMEITRACKING;

/** Goods that came before their product was kept in batches. They stand among the batches and can be sold like these. */
export const withoutBatch = { BatchID: -1, BatchName: 'Without batch' } as const;

/** A company's line of business. */
export const BusinessVerticals = {
  OTHER: 'OTHER',
  SUPER_AND_HYPERMARKET: 'SUPER & HYPER MARKET',
  APPARELS_RETAIL: 'APPAREL & FOOTWEAR',
  REAL_ESTATE: 'REAL ESTATE',
  SPA_AND_SALONS: 'SPA & SALONS',
  FURNITURE_STORE: 'FURNITURE STORE',
  FASHION_JEWELLERY: 'FASHION JEWELLERY',
  MOBILE_AND_ACCESSORIES: 'MOBILE & ACCESSORIES',
  FRUITS_AND_VEGETABLES: 'FRUITS & VEGETABLES',
  ELECTRONIC_APPLIANCES: 'ELECTRONIC APPLIANCES',
  LIFESTYLE_AND_FASHION: 'LIFESTYLE & FASHION',
  PHARMACY: 'PHARMACY',
  SPORTS_STORE: 'SPORTS STORE',
  GROCERY_STORE: 'GROCERY STORE',
  MACHINE_TOOLS_AND_HARDWARE: 'MACHINE TOOLS & HARDWARE',
  TYPRE_DEALERS_AND_SERVICE_CENTER: 'TYRE DEALERS & SERVICE CENTER',
  GIFT_STORE: 'GIFT STORE',
  KITCHENWARES: 'KITCHENWARES',
  DISPOSABLES: 'DISPOSABLES',
  BUILDING_MATERIALS: 'BUILDING MATERIALS',
  JEWELLERY_RETAIL: 'JEWELLERY (RETAIL)',
  SPECIALIZED_RETAIL: 'SPECIALIZED RETAIL',
  RESTAURANT_AND_BAR: 'RESTAURANT & BAR',
  BAKERY_AND_CONFECTIONERY: 'BAKERY & CONFECTIONERY',
  QUICK_SERVICE_RESTAURANTS: 'QUICK SERVICE RESTAURANT',
  FOOD_COURT: 'FOOD COURT',
  SWEET_SHOP: 'SWEET SHOP',
  JUICE_SHOP: 'JUICE SHOP',
  ICE_CREAM_PARLOUR: 'ICE CREAM PARLOUR',
  COFFEE_SHOPS: 'COFFEE SHOP',
  TAKE_AWAY_SHOPS_AND_COUNTER: 'TAKE AWAY SHOP & COUNTER',
  CATERING_SERVICES: 'CATERING SERVICES',
  PHARMA_AND_HEALTHCARE: 'PHARMA & HEALTHCARE',
  FMCG_AND_PACKAGED_FOODS: 'FMCG & PACKAGED FOODS',
  LUBRICANTS: 'LUBRICANTS',
  ELECTRICAL_AND_ELECTRONICS: 'ELECTRICAL & ELECTRONICS',
  TEXTILE_AND_CLOTHING: 'TEXTILE & CLOTHING',
  PUBLISHING_AND_DISTRIBUTION: 'PUBLISHING & DISTRIBUTION',
  PLYWOOD_AND_TIMBER: 'PLYWOOD & TIMBER',
  PAINTS: 'PAINTS',
  GLASSWARE: 'GLASSWARE',
  TILES_AND_CERAMICS: 'TILES & CERAMICS',
  HARDWARE: 'HARDWARE',
  KITCHEN_UTENSILS: 'KITCHEN UTENSILS',
  JEWELLERY_WHOLESALE: 'JEWELLERY (WHOLESALE)',
  SPECIALIZED_DISTRIBUTION: 'SPECIALIZED DISTRIBUTION',
  COLD_STORAGE: 'COLD STORAGE',
  RICE_MILL: 'RICE MILL',
  FOODGRAINS_PULSES_KIRANA: 'FOOD GRAIN, PULSES & KIRANA',
  LOGISTICS: 'LOGISTICS',
  CUSTOMS_CLEARANCE: 'CUSTOMS CLEARANCE',
} as const;
export type BusinessVertical = ValueOf<typeof BusinessVerticals>;
/** A chemist may choose either: both keep their goods in batches and read makers and expiry dates. */
export const pharmacies: readonly string[] = [BusinessVerticals.PHARMACY, BusinessVerticals.PHARMA_AND_HEALTHCARE];
export const isPharmacy = ({ BusinessVertical }: Data): boolean => pharmacies.includes(BusinessVertical);
/** Those who sell by weight. Fashion jewellery is sold by the piece. */
export const jewellers: readonly unknown[] = [
  BusinessVerticals.JEWELLERY_RETAIL,
  BusinessVerticals.JEWELLERY_WHOLESALE,
];

/** What happens when an account exceeds a limit. */
export const ExceedActions = { Allow: 'Allow', Alert: 'Alert', Block: 'Block', AccountWise: 'AccountWise' } as const;
export type ExceedAction = ValueOf<typeof ExceedActions>;

/** Whether the prices at which a business sells contain the tax. A new business has not said it yet, and sells at what its shelves say. */
export const SalesPrices = { WithTax: 'With Tax', PlusTax: 'Plus Tax' } as const;
export const salesPricesNotSaid = 'Not Said Yet';
export type SalesPrice = ValueOf<typeof SalesPrices> | typeof salesPricesNotSaid;

/** The kinds of balance of a bill-wise adjustment. */
export const BalanceTypes = { Amount: 'Amount', GoldBalance: 'Gold', SilverBalance: 'Silver' } as const;
export type BalanceType = ValueOf<typeof BalanceTypes>;

/** The kinds of bill-wise reference. */
export const ReferenceTypes = {
  REF_TYPE_NEW_REF: 'NR',
  REF_TYPE_AGAINST_REF: 'AR',
  REF_TYPE_ADVANCE: 'AD',
  REF_TYPE_ON_ACCOUNT: 'OA',
} as const;

/** How a bill is settled. */
export const BillTypes = {
  CASH: 'CASH',
  CREDIT: 'CREDIT',
  PURE: 'PURE',
  OTHERS: 'OTHERS',
  CARVOCHEQUE: 'CHEQUE',
} as const;
export type BillType = ValueOf<typeof BillTypes>;

/** The save workflows of the point of sale. */
export const POSWorkflows = {
  DirectSave: 'Direct Save',
  HoldAndSave: 'Hold And Save',
  HoldCheckAndSave: 'Hold Check And Save',
  HoldSaveAndDespatch: 'Hold Save And Despatch',
} as const;
export type POSWorkflow = ValueOf<typeof POSWorkflows>;

/** The kinds of GST voucher. */
export const GSTStatTypes = {
  IGSTPaymentForImport: 1,
  MonthlyGSTPayment: 2,
  IncreaseOfITC: 3,
  GSTAccountAdjustment: 4,
  GSTInward_Purchase: 5,
  ReverseCharge: 6,
  CreditNote: 7,
  GSTOutward_Service: 8,
  DebitNote: 9,
} as const;
export type GSTStatType = ValueOf<typeof GSTStatTypes>;

/** The kinds of account. */
export const AccountTypes = { GENERAL: 'GENERAL', CASH: 'CASH', LEAD: 'LEAD' } as const;
export type AccountType = ValueOf<typeof AccountTypes>;

/** The letters that name GST classes. */
export const GSTClassNames = [...'ABCDEFGHIJKLMNOPQRSTWXYZ'];

/** The GST registration kinds of an account. */
export const GSTRegistrationTypes = {
  Unknown: 'Unknown',
  Regular: 'Regular',
  Unregistered: 'Unregistered',
  Composition: 'Composition',
  Consumer: 'Consumer',
  SEZ: 'SEZ',
} as const;
export type GSTRegistrationType = ValueOf<typeof GSTRegistrationTypes>;
