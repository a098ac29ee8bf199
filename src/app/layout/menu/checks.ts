/*
 * Names, for each group of the menu, the screens whose grant opens it. The small groups are
 * written out in parts, together with one for each dimension of the analyses; checks repeats them
 * and adds the large groups, mostly joined from the small ones. The entries look a list up by its
 * group name and hand it to grants, which lets an administrator through and asks of others that
 * they hold at least one screen of the list. An empty list therefore grants nobody but an
 * administrator. The lists are built once, when the module loads, and depend on no viewer.
 */
import type { Screen } from '../../core/constants/screens.ts';
import { analyses, overviews } from './analyses.ts';

/*
 * What opens a group of the menu beside the screens in it: a role sees it when it holds one of those listed here. The lists
 * are settled on their own, not read off the entries: a group may stand there empty.
 */
// prettier-ignore
const parts = {
  AccountSubMaster: [
    'AccountGroups', 'Subgroup', 'Street', 'Area', 'City', 'PostalCode', 'State', 'Country', 'Zone', 'Transport',
    'Designation', 'Referral', 'Grade', 'Industry', 'FreightMaster',
  ],
  ProductSubMaster: [
    'ProductGroup', 'ProductCategory', 'ProductBrands', 'ProductPacking', 'ProductUnits', 'CommodityCode', 'HSNCode',
    'BatchCategories', 'ProcessMaster',
  ],
  OtherMaster: [
    'NarrationList', 'Terms', 'ReasonsList', 'ModesOfPayment', 'GoodsDescription', 'MergeBanks', 'AdjustmentSetup',
  ],
  SalesPersonMaster: ['Employee', 'UserGroups', 'UserSubGroupMaster', 'SalespersonAddressReport'],
  Taxation: ['Taxation', 'ExciseMaster', 'GSTMaster'],
  Cost: ['CostCenters', 'CostCenterDetails'],
  PromotionMaster: ['AdjustmentSetup'],
  Loyalty: ['CardMaster', 'CardIssue', 'CardReport', 'PointsUpdate', 'PointsReport'],
  ProjectTaskMaster: ['ProjectMaster', 'ProjectTaskCategory', 'ProjectTaskPriority', 'ProjectTaskStatus'],
  MarketingVouchers: ['SalesQuotation', 'PurchaseQuotation'],
  MarketingReports: [
    'SalesQuotationRegister', 'PurchaseQuotationRegister', 'PendingSalesQuotations', 'PendingPurchaseQuotation',
  ],
  SalesVouchers: [
    'SalesOrder', 'SalesChallan', 'SalesChallanReturn', 'Sales', 'POS', 'TouchPOS', 'PendingKOTs', 'SalesReturn',
    'ProformaInvoice',
  ],
  SalesReports: [
    'SalesRegister', 'SalesReturnRegister', 'ProformaRegister', 'PendingSalesOrder', 'SalesOrderRegister',
    'PendingSalesChallan', 'SalesChallanRegister',
  ],
  PurchaseVouchers: ['PurchaseOrder', 'PurchaseChallan', 'Purchase', 'PurchaseReturn', 'PurchaseReturnChallan'],
  PurchaseReports: [
    'PurchaseRegister', 'PendingPurchaseOrder', 'PendingPurchaseChallan', 'PurchaseOrderRegister',
    'PurchaseChallanRegister', 'PurchaseReturnRegister', 'PurchaseReturnChallanRegister',
  ],
  SharesVouchers: ['ShareContract', 'OpeningShareHolding', 'ShareAllotment', 'ShareBonus', 'ShareSplit'],
  SharesReports: [
    'ShareHoldingRegister', 'ShareScripLedger', 'ShareProfitLoss', 'ShareTradingSummary', 'SharePortfolioAnalysis',
  ],
  AccountsVouchers: [
    'Receipts', 'Payments', 'Journal', 'GSTInward', 'GSTOutward', 'Contras', 'DebitNotes', 'CreditNotes',
    'ChequeReturn', 'PendingBRS', 'ReferenceAdjustment',
  ],
  AccountsPDCVouchers: ['PDCReceipt', 'PDCPayment', 'PDCToVouchers'],
  AccountsLedger: ['Ledger', 'CollectionBook', 'GroupLedger'],
  AccountsFinalAccounts: ['TrialBalance', 'ProfitLoss', 'EstimatedProfitLoss', 'BalanceSheet'],
  AccountsOutStanding: ['BillsReceivable', 'BillsPayable', 'DebtorsList', 'CreditorsList'],
  AccountsTransaction: [
    'ReceiptRegister', 'PaymentRegister', 'JournalRegister', 'ContraRegister', 'DebitNotesRegister',
    'CreditNotesRegister', 'GSTInwardRegister', 'GSTOutwardRegister', 'ReferenceAdjustmentRegister',
    'PDCReceiptRegister', 'PDCPaymentRegister', 'ChequeReturnRegister', 'GSTReports', 'GSTForm3B',
  ],
  AccountsMiscellaneous: ['BankReconciliation'],
  AccountsReports: ['DayBook'],
  AccountsStatutory: ['GSTForm3B'],
  InventoryVouchers: ['OpeningStock', 'Production', 'StockJournal', 'PhysicalStockTaking'],
  InventoryReports: [
    'StockSummary', 'StockRegister', 'StockAndSales', 'VendorStockAndSales', 'StockInTransit', 'BatchMovement',
    'StockAgeingAnalysis', 'ExpiryStockList', 'TrackReport', 'ReorderStatus', 'BarcodePrinting',
    'OpeningStockRegister', 'StockInwardRegister', 'StockJournalRegister',
  ],
  InventoryMiscellaneous: ['NewProducts', 'NonMovingProducts', 'PriceListRegister'],
  ProjectTask: ['TaskMaster', 'TaskReport'],
  Miscellaneous: ['UserLoggedInReport', 'UserActionLog', 'UnsavedTransaction'],
  SmartAISalesAnalysis: [
    'SmartSalesAnalysis', 'SmartSalesChallanAnalysis', 'SmartSalesOrderAnalysis', 'SmartPendingSalesOrderAnalysis',
    'SmartProformaAnalysis',
  ],
  SmartAIPurchaseAnalysis: [
    'SmartPurchaseAnalysis', 'SmartPurchaseChallanAnalysis', 'SmartPurchaseOrderAnalysis',
    'SmartPendingPurchaseOrderAnalysis',
  ],
  SmartAIMiscAnalysis: [
    'SmartReceiptAnalysis', 'SmartPaymentAnalysis', 'SmartDebtorAnalysis', 'SmartCreditorsAnalysis',
  ],
  Service: ['JobCard'],
  Setting: [], // administrators only
  ...analyses,
} satisfies Record<string, readonly Screen[]>;

/**
 * Joins the lists of the named parts into one new list, in the order of the names:
 * 'MarketingVouchers' with 2 screens and 'MarketingReports' with 4 make the 6 of Marketing.
 * Duplicates stay, as with 'AdjustmentSetup', which Master receives from both PromotionMaster and
 * OtherMaster; that changes nothing, since grants only asks whether some screen is held. Only keys
 * of parts are accepted, so a large group cannot be built from another large one this way. A new
 * part reaches a large group only once it is named in that group's call, whereas Analysis takes in
 * new dimensions by itself.
 */
const all = (...names: (keyof typeof parts)[]): Screen[] => names.flatMap((name) => parts[name]);

// prettier-ignore
export const checks = {
  ...parts,
  Master: [
    'Customer', 'Vendor', 'ContractMaster', 'OtherAccounts', 'AccountList', 'ProductMaster', 'Currencies',
    'ProductList', 'PriceList', 'ClosingStock',
    ...all(
      'AccountSubMaster', 'ProductSubMaster', 'SalesPersonMaster', 'Taxation', 'Cost', 'PromotionMaster', 'OtherMaster',
    ),
  ],
  Marketing: all('MarketingVouchers', 'MarketingReports'),
  Sales: all('SalesVouchers', 'SalesReports'),
  Purchase: all('PurchaseVouchers', 'PurchaseReports'),
  Shares: all('SharesVouchers', 'SharesReports'),
  Accounts: all(
    'AccountsVouchers', 'AccountsPDCVouchers', 'AccountsLedger', 'AccountsFinalAccounts', 'AccountsOutStanding',
    'AccountsTransaction', 'AccountsMiscellaneous', 'AccountsReports',
  ),
  Inventory: all('InventoryVouchers', 'InventoryReports', 'InventoryMiscellaneous'),
  SmartAI: all('SmartAISalesAnalysis', 'SmartAIPurchaseAnalysis'),
  Analysis: [...overviews, ...Object.values(analyses).flat()],
} satisfies Record<string, readonly Screen[]>;

/**
 * The names of all groups, small and large, taken from the keys of checks: 'Sales' and 'AreaWise'
 * are among them. This works because satisfies tests the lists without widening their keys to
 * plain strings. The entries spread checks[check] without testing that it exists, so this type is
 * what keeps a misspelt name from failing at run time. A group added above joins the type by
 * itself, and a renamed one stops the compile wherever its old name is still used.
 */
export type Check = keyof typeof checks;
