import { ScreenNames } from '../../core/constants/screen-names.ts';
import { isOn } from '../../kit/data.ts';
import { analyses, analysisPath, type Dimension, overviews } from './analyses.ts';
import { type Condition, type Entry, grants, group, item, only } from './entry.ts';

/*
 * The whole menu: every entry that anybody may see, in order. Who sees which is decided when the menu is built.
 */
const always: Condition = () => true;
const debug: Condition = ({ debug }) => debug;
const staff: Condition = ({ account }) => account === undefined;
const holder: Condition = ({ account }) => account !== undefined;
const customer: Condition = ({ account }) => account === 0;
const vendorOnDesktop: Condition = ({ account, device }) => account === 1 && device === 'desktop';
const notOnPhones: Condition = ({ device }) => device !== 'phone';
const onDesktops: Condition = ({ device }) => device === 'desktop';
const oneAccountMaster: Condition = ({ company }) => isOn(company.CommonAccountMaster);
const separateAccountMasters: Condition = ({ company }) => !isOn(company.CommonAccountMaster);
const severalLocations: Condition = ({ company }) => (company.LocationCount ?? 0) > 1;
const severalWarehouses: Condition = ({ company }) => isOn(company.EnableMultipleWarehouse);

const masters = group('Masters', 'group_add', 'Master', [
  only(oneAccountMaster, [item('AccountMaster', 'vertical_split', '/masters/accounts')]),
  only(separateAccountMasters, [
    item('Customer', 'person', '/masters/customers', { caption: ScreenNames.Customers }),
    item('Vendor', 'group', '/masters/vendors', { caption: ScreenNames.Vendors }),
    item('OtherAccounts', 'vertical_split', '/masters/generalledger'),
  ]),
  group('Account Sub Masters', 'person', 'AccountSubMaster', [
    item('AccountGroups', 'supervised_user_circle', '/masters/accountGroups'),
    item('Subgroup', 'person_add', '/masters/subgroup'),
    item('Street', 'streetview', '/masters/street'),
    item('Area', 'all_out', '/masters/area'),
    item('City', 'explore', '/masters/city'),
    item('PostalCode', 'filter_1', '/masters/postalCode'),
    item('State', 'edit_location', '/masters/state'),
    item('Country', 'language', '/masters/country'),
    item('Zone', 'track_changes', '/masters/zone'),
    item('Transport', 'flight', '/masters/transport'),
    item('Designation', 'airline_seat_recline_normal', '/masters/designation'),
    item('Referral', 'transfer_within_a_station', '/masters/referral'),
    item('Grade', 'plus_one', '/masters/grade'),
    item('Industry', 'store_mall_directory', '/masters/industry'),
  ]),
  item('AccountList', 'format_list_numbered', '/vouchers/accountlist'),
  group('Sales Person/Agent', 'supervisor_account', 'SalesPersonMaster', [
    item('Employee', 'perm_identity', '/masters/salesPerson', {
      caption: ScreenNames.SalesPerson,
      title: 'Sales Person/Agent',
    }),
    item('UserGroups', 'supervisor_account', '/masters/salesPersonGroup', {
      caption: ScreenNames.UserGroup,
      title: 'Sales Person Group',
    }),
    item('UserSubGroupMaster', 'supervised_user_circle', '/masters/salesPersonSubGroup', {
      caption: ScreenNames.UserSubGroup,
    }),
  ]),
  group('Project Task Info', 'person', 'ProjectTaskMaster', [
    item('ProjectMaster', 'supervised_user_circle', '/masters/ProjectMaster'),
    item('ProjectTaskCategory', 'supervised_user_circle', '/masters/ProjectCategory'),
    item('ProjectTaskPriority', 'supervised_user_circle', '/masters/ProjectPriority'),
    item('ProjectTaskStatus', 'supervised_user_circle', '/masters/ProjectStatus'),
  ]),
  item('ProductMaster', 'shopping_basket', '/masters/products'),
  item('ShareScripMaster', 'person', '/masters/ScripMaster'),
  item('ContractMaster', 'person', '/masters/contract'),
  item('NewsMaster', 'person', '/masters/news'),
  item('FAQMaster', 'person', '/masters/faq'),
  group('Product Sub Masters', 'speaker_notes', 'ProductSubMaster', [
    item('ProductGroup', 'speaker_notes', '/masters/productGroup'),
    item('ProductCategory', 'settings_input_component', '/masters/category', { caption: ScreenNames.Category }),
    item('ProductBrands', 'stars', '/masters/brand', { caption: ScreenNames.Brands }),
    item('ProductPacking', 'shopping_basket', '/masters/packing', { caption: ScreenNames.Packing }),
    item('ProductUnits', 'settings_input_hdmi', '/masters/units', { caption: ScreenNames.Units }),
    item('CommodityCode', 'dialpad', '/masters/commodityCode'),
    item('ProductSection', 'list_alt', '/masters/section'),
    item('ProductSubSection', 'list_alt', '/masters/subSection'),
    item('HSNCode', 'list_alt', '/masters/HSNCode'),
    item('ProductMatrixMaster', 'vertical_split', '/masters/matrixMaster', { caption: ScreenNames.MatrixMaster }),
    item('ProductMatrixLists', 'vertical_split', '/masters/matrixList', {
      caption: ScreenNames.MatrixLists,
      title: 'Matrix List',
    }),
    item('ProductMatrixDetails', 'vertical_split', '/masters/matrixDetails', { caption: ScreenNames.MatrixDetails }),
    item('BatchCategories', 'format_align_left', '/masters/batchCategory', {
      caption: ScreenNames.BatchCategory,
      title: 'BatchCategory',
    }),
  ]),
  item('BOM', 'vertical_split', '/masters/bom'),
  item('ProductList', 'menu', '/vouchers/productlist'),
  item('BatchList', 'star_half', '/vouchers/barcode'),
  item('PriceList', 'star_half', '/masters/pricelist'),
  group('Taxation', 'monetization_on', 'Taxation', [
    item('Taxation', 'monetization_on', '/masters/taxStructure'),
    item('GSTMaster', 'supervised_user_circle', '/masters/GSTMaster'),
  ]),
  item('Currencies', 'monetization_on', '/masters/currencies'),
  item('ClosingStock', 'score', '/masters/closingStock', { title: 'ClosingStock' }),
  group('Other Master', 'folder_shared', 'OtherMaster', [
    item('TargetSetup', 'group', '/masters/targetMaster'),
    item('NarrationList', 'cast_connected', '/masters/narrationList'),
    item('Terms', 'check_circle', '/masters/termsAndCondition', { caption: ScreenNames.TermsConditions }),
    item('ReasonsList', 'assignment', '/masters/reason', { caption: ScreenNames.ReasonList }),
    item('ModesOfPayment', 'euro_symbol', '/masters/modeOfPayment'),
    item('GoodsDescription', 'shop_two', '/masters/goodsDescription'),
  ]),
  group('Cost Centres', 'folder_shared', 'Cost', [
    item('CostCenters', 'group', '/masters/costcenter'),
    item('CostCategory', 'group', '/masters/costcategory'),
  ]),
  group('Promotions', 'folder_shared', 'PromotionMaster', [
    item('SchemeReport', 'group', '/masters/scheme'),
    item('CouponDetails', 'group', '/masters/coupon'),
    item('GiftMaster', 'group', '/masters/gift'),
    item('GiftVoucherIssue', 'group', '/masters/giftvoucher', { caption: ScreenNames.GiftVouchers }),
    item('GiftVoucherReport', 'group', '/masters/giftreport'),
  ]),
  group('Loyalty Membership Card', 'folder_shared', 'Loyalty', [
    item('CardMaster', 'group', '/masters/CardMaster'),
    item('CardIssue', 'group', '/masters/CardIssue'),
    item('CardReport', 'group', '/masters/CardMaster'),
    item('PointsUpdate', 'group', '/vouchers/pointaddless'),
    item('PointsReport', 'group', '/masters/CardMaster'),
  ]),
]);

const marketing = group('Marketing', 'work', 'Marketing', [
  only('MarketingVouchers', [
    item('SalesQuotation', 'how_to_reg', '/vouchers/SaleQuotation', { phone: 'MSaleQuotation' }),
    item('PurchaseQuotation', 'how_to_reg', '/vouchers/PurchaseQuotation', { phone: 'MPurchaseQuotation' }),
  ]),
  group('Reports', 'forum', 'MarketingReports', [
    item('SalesQuotationRegister', 'message', '/vouchers/SaleQuotationRegister', { phone: 'MSaleQuotationRegister' }),
    item('PurchaseQuotationRegister', 'message', '/vouchers/PurchaseQuotationRegister', {
      phone: 'MPurchaseQuotationRegister',
    }),
    item('PendingSalesQuotations', 'message', '/vouchers/PendingSalesQuotation', { phone: 'MPendingSalesQuotation' }),
    item('PendingPurchaseQuotation', 'message', '/vouchers/PendingPurchaseQuotation', {
      caption: ScreenNames.PendingPurchaseQuotations,
      phone: 'MPendingPurchaseQuotation',
    }),
  ]),
]);

const sales = group('Sales', 'thumb_up_alt', 'Sales', [
  only('SalesVouchers', [
    item('SalesOrder', 'shopping_cart', '/vouchers/saleOrder', { phone: 'MSaleOrder' }),
    item('SalesChallan', 'speaker_notes', '/vouchers/saleChallan', { phone: 'MSaleChallan' }),
    item('Sales', 'library_books', '/vouchers/saleInvoice', {
      caption: ScreenNames.SalesVoucher,
      phone: 'MSaleInvoice',
    }),
    item('POS', 'call_made', '/vouchers/pos', { phone: 'mpos' }),
    item('TouchPOS', 'touch_app', '/vouchers/touchpos'),
    item('SalesReturn', 'replay', '/vouchers/sales_return', { phone: 'MSales_return' }),
    item('SalesChallanReturn', 'repeat_one', '/vouchers/sales_Challan_return', {
      caption: ScreenNames.SaleReturnChallan,
      title: 'Delivery Challan Return',
      phone: 'MSales_Challan_return',
    }),
    item('ProformaInvoice', 'web', '/vouchers/Proforma_invoice', { phone: 'MProforma_invoice' }),
  ]),
  group('Reports', 'forum', 'SalesReports', [
    item('SalesRegister', 'filter_9_plus', '/vouchers/salesregister', { phone: 'Msalesregister' }),
    item('PendingProforma', 'filter_9_plus', '/vouchers/Pending_sale_proforma', {
      phone: 'MPending_sale_proforma',
      when: grants('SalesRegister'),
    }),
    item('PendingSalesOrder', 'stop_screen_share', '/vouchers/pendingsalesorder', {
      title: 'Pending Sale Order',
      phone: 'Mpendingsalesorder',
    }),
    item('SalesOrderRegister', 'filter_9', '/vouchers/saleOrderRegister', { phone: 'MsaleOrderRegister' }),
    item('PendingSalesChallan', 'grid_on', '/vouchers/Pending_sale_challan', {
      title: 'Pending Sales Challan',
      phone: 'MPending_sale_challan',
    }),
    item('SalesChallanRegister', 'grid_on', '/vouchers/deliveryNoteRegister', { phone: 'MdeliveryNoteRegister' }),
    item('SalesReturnRegister', 'replay', '/vouchers/salesReturnRegister', { phone: 'MsalesReturnRegister' }),
    item('ProformaRegister', 'message', '/vouchers/proformaRegister', { phone: 'MproformaRegister' }),
    item('PaymentReminder', 'work', '/vouchers/payment_reminders', { title: 'Payment Reminders' }),
    item('NewCustomers', 'vertical_split', '/vouchers/new_customer_report'),
    item('NoSalesCustomers', 'work_off', '/vouchers/no_sales_customers_report'),
    item('CreditLimitExceededCustomers', 'watch_later', '/vouchers/limit_exceeded_customers_report', {
      caption: ScreenNames.LimitExceededCustomers,
    }),
    item('CollectionRegister', 'watch_later', '/vouchers/collectionregister'),
  ]),
]);

const purchase = group('Purchase', 'work', 'Purchase', [
  only('PurchaseVouchers', [
    item('PurchaseOrder', 'how_to_reg', '/vouchers/purchase_order', { phone: 'MPurchase_order' }),
    item('PurchaseChallan', 'drafts', '/vouchers/purchase_challan', { phone: 'MPurchase_challan' }),
    item('Purchase', 'shopping_cart', '/vouchers/purchase', { phone: 'MPurchase' }),
    item('PurchaseReturn', 'replay', '/vouchers/purchase_return', { phone: 'MPurchase_return' }),
    item('PurchaseReturnChallan', 'skip_previous', '/vouchers/purchase_chln_return', {
      phone: 'MPurchase_chln_return',
    }),
  ]),
  group('Reports', 'forum', 'PurchaseReports', [
    item('PurchaseRegister', 'message', '/vouchers/purchase_register', { phone: 'MpurchaseRegister' }),
    item('PendingPurchaseOrder', 'remove_shopping_cart', '/vouchers/pending_purchase_order', {
      phone: 'Mpending_purchase_order',
    }),
    item('PendingPurchaseChallan', 'speaker_notes_off', '/vouchers/pending_purchase_challan'),
    item('PurchaseOrderRegister', 'chrome_reader_mode', '/vouchers/purchase_order_register'),
    item('PurchaseChallanRegister', 'bookmarks', '/vouchers/purchase_challan_register'),
    item('PurchaseReturnRegister', 'replay_5', '/vouchers/purchaseReturnRegister', {
      phone: 'MpurchaseReturnRegister',
    }),
    item('PurchaseReturnChallanRegister', 'person_add_disabled', '/vouchers/purchase_challan_return_register'),
    { title: ScreenNames.NewVendors, icon: 'person', url: '/vouchers/newvendors' },
  ]),
]);

const shares = group('Shares', 'thumb_up_alt', 'Shares', [
  only('SharesVouchers', [
    item('ShareContract', 'shopping_cart', '/vouchers/ShareContract', { when: always }),
    item('OpeningShareHolding', 'shopping_cart', '/vouchers/ShareOpening', {
      caption: ScreenNames.ShareOpening,
      when: always,
    }),
    item('ShareAllotment', 'shopping_cart', '/vouchers/ShareAllotment', { when: always }),
    item('ShareBonus', 'shopping_cart', '/vouchers/ShareBonus', { when: always }),
    item('ShareSplit', 'shopping_cart', '/vouchers/ShareSplit', { when: always }),
  ]),
  group('Reports', 'forum', 'SharesReports', [
    only(grants('SalesRegister'), [
      item('ShareHoldingRegister', 'filter_9_plus', '/vouchers/ShareHolding', {
        caption: ScreenNames.ShareHolding,
        when: always,
      }),
      item('ShareScripLedger', 'filter_9_plus', '/vouchers/ShareScripLedger', { when: always }),
      item('ShareProfitLoss', 'filter_9_plus', '/vouchers/SharePandLNormal', {
        caption: ScreenNames.SharePandLNormal,
        when: always,
      }),
      item('ShareTradingSummary', 'filter_9_plus', '/vouchers/ShareTradingSummary', { when: always }),
      item('SharePortfolioAnalysis', 'filter_9_plus', '/vouchers/SharePortfolio', { when: always }),
    ]),
  ]),
]);

const accounts = group('Accounts', 'description', 'Accounts', [
  group('Vouchers', 'dns', 'AccountsVouchers', [
    item('Receipts', 'library_books', '/vouchers/receipt'),
    item('Payments', 'money', '/vouchers/payment'),
    item('Journal', 'local_atm', '/vouchers/journal'),
    item('Contras', 'video_label', '/vouchers/contras'),
    item('GSTInward', 'attach_money', '/vouchers/gstInward'),
    item('GSTOutward', 'replay_10', '/vouchers/gstoutwards'),
    only(debug, [
      item('DebitNotes', 'subtitles', '/vouchers/debitnote', { title: 'Debit Note' }),
      item('CreditNotes', 'web', '/vouchers/creditnote', { title: 'Credit Note' }),
      item('ChequeReturn', 'call_received', '/vouchers/cheque_return'),
      item('PendingBRS', 'call_received', '/vouchers/pendingBRS'),
      item('ReferenceAdjustment', 'clear_all', '/vouchers/ref_adjustment'),
    ]),
  ]),
  group('PDC Vouchers', 'import_contacts', 'AccountsPDCVouchers', [
    item('PDCReceipt', 'file_copy', '/vouchers/pdc_receipt', { title: 'Receipt (PDC)' }),
    item('PDCPayment', 'money', '/vouchers/pdc_payment', { title: 'Payment (PDC)' }),
    item('PDCToVouchers', 'screen_share', '/vouchers/pdc_vouchers'),
  ]),
  item('OpeningBalance', 'present_to_all', '/vouchers/openingbalance', { when: always }),
  group('Reports', 'drafts', 'AccountsReports', [
    item('DayBook', 'inbox', '/vouchers/day_book', { phone: 'Mday_book' }),
    item('Ledger', 'import_contacts', '/vouchers/ledger', { phone: 'Mledger' }),
    item('CollectionBook', 'forum', '/vouchers/collectionBook', { phone: 'McollectionBook' }),
    item('GroupLedger', 'featured_play_list', '/vouchers/groupLedger', { phone: 'MgroupLedger' }),
  ]),
  group('Final Accounts', 'library_books', 'AccountsFinalAccounts', [
    item('TrialBalance', 'web', '/vouchers/trialBalance', { phone: 'MtrialBalance' }),
    item('ProfitLoss', 'vertical_split', '/vouchers/profitLoss', { phone: 'MprofitLoss' }),
    item('EstimatedProfitLoss', 'vertical_split', '/vouchers/estimatedprofitLoss', { phone: 'MprofitLoss' }),
    item('BalanceSheet', 'view_compact', '/vouchers/balanceSheet', { phone: 'MbalanceSheet' }),
  ]),
  group('Outstandings', 'rowing', 'AccountsOutStanding', [
    item('BillsReceivable', 'import_export', '/vouchers/bill_receivables', {
      title: 'Bill Receivables',
      phone: 'MbillsReceivable',
    }),
    item('BillsPayable', 'mobile_screen_share', '/vouchers/billsPayable', {
      title: 'Bill Payable',
      phone: 'MbillsPayable',
    }),
    item('DebtorsList', 'contact_mail', '/vouchers/debtors_list'),
    item('CreditorsList', 'contact_phone', '/vouchers/creditors_list'),
  ]),
  group('Transaction Register', 'import_export', 'AccountsTransaction', [
    item('ContractAnalysis', 'file_copy', '/vouchers/contractAnalysis'),
    item('ReceiptRegister', 'file_copy', '/vouchers/receiptRegister'),
    item('PaymentRegister', 'next_week', '/vouchers/paymentRegister'),
    item('JournalRegister', 'next_week', '/vouchers/journalRegister'),
    item('ContraRegister', 'next_week', '/vouchers/contraRegister'),
    only(debug, [
      item('DebitNotesRegister', 'list_alt', '/vouchers/debit_note_Register', { title: 'Debit Note Register' }),
      item('CreditNotesRegister', 'chat_bubble', '/vouchers/credit_note_Register', { title: 'Credit Note Register' }),
      item('ReferenceAdjustmentRegister', 'graphic_eq', '/vouchers/refadjustregister', { title: 'Ref.Adj Register' }),
      item('ChequeReturnRegister', 'reply', '/vouchers/chequeReturnRegister'),
    ]),
    item('GSTInwardRegister', 'save_alt', '/vouchers/gstInwardRegister'),
    item('GSTOutwardRegister', 'redo', '/vouchers/gstOutwardRegister'),
    item('PDCReceiptRegister', 'dvr', '/vouchers/receiptRegisterPDC', { title: 'Receipt Register(PDC)' }),
    item('PDCPaymentRegister', 'add_to_home_screen', '/vouchers/paymentRegisterPDC', {
      title: 'Payment Register(PDC)',
    }),
  ]),
  group('Miscellaneous', 'import_export', 'AccountsMiscellaneous', [
    only(debug, [item('BankReconciliation', 'file_copy', '/vouchers/bank_Reconciliation')]),
    item('InterestCalculation', 'file_copy', '/vouchers/interest_calculation'),
    item('DepreciationChart', 'file_copy', '/vouchers/depreciation_chart'),
    item('TDSReport', 'file_copy', '/vouchers/tds_report'),
  ]),
  group('Statutory & Taxation', 'import_export', 'AccountsStatutory', [
    item('GSTReports', 'reply', '/vouchers/GSTFormsReports'),
    item('GSTForm3B', 'reply', '/vouchers/GSTForms3B'),
  ]),
]);

const inventory = group('Inventory', 'forum', 'Inventory', [
  only('InventoryVouchers', [
    item('OpeningStock', 'work_outline', '/vouchers/opening_stock', { phone: 'Mopening_stock' }),
    only(debug, [
      item('Production', 'vertical_split', '/vouchers/production'),
      item('StockJournal', 'work_outline', '/vouchers/stock_journal'),
      item('PhysicalStockTaking', 'view_stream', '/vouchers/physical_stock'),
    ]),
    item('StockInward', 'text_rotate_vertical', '/vouchers/stock_inward', { phone: 'MStock_inward' }),
    item('StockOutward', 'timeline', '/vouchers/stock_outward', { phone: 'MStock_outward' }),
    only(severalLocations, [
      item('LocationInward', 'text_rotate_vertical', '/vouchers/location_inward', { phone: 'MLocation_inward' }),
      item('LocationOutward', 'timeline', '/vouchers/location_outward', { phone: 'MLocation_outward' }),
    ]),
    only(severalWarehouses, [
      item('StockTransfer', 'timeline', '/vouchers/stock_transfer', { phone: 'MStock_transfer' }),
    ]),
  ]),
  group('Reports', 'today', 'InventoryReports', [
    item('StockSummary', 'store', '/vouchers/stock_summary', { phone: 'MstockSummary' }),
    item('StockRegister', 'speaker_notes', '/vouchers/stock_register', { phone: 'MStockRegister' }),
    only(notOnPhones, [
      item('StockAndSales', 'subject', '/vouchers/stock_sales'),
      item('VendorStockAndSales', 'subject', '/vouchers/vendor_stock_sales'),
      item('ReorderStatus', 'transform', '/vouchers/re_order_status'),
      item('BatchMovement', 'thumbs_up_down', '/vouchers/batch_movement'),
      item('StockAgeingAnalysis', 'style', '/vouchers/stockAgingAnalysis'),
      item('ExpiryStockList', 'style', '/vouchers/expiryStockList'),
      item('TrackReport', 'timeline', '/vouchers/track_report'),
      item('BarcodePrinting', 'chat', '/vouchers/barcode_printing', { title: 'BarCode Printing' }),
      item('OpeningStockRegister', 'queue_play_next', '/vouchers/openingStockRegister'),
      item('StockInwardRegister', 'note', '/vouchers/stock_inward_Register'),
      item('StockOutwardRegister', 'local_grocery_store', '/vouchers/stock_outward_Register'),
      item('StockJournalRegister', 'map', '/vouchers/stock_journal_Register'),
      item('StockTransferRegister', 'map', '/vouchers/stock_transfer_Register'),
    ]),
  ]),
  only(notOnPhones, [
    group('Miscellaneous', 'rate_review', 'InventoryMiscellaneous', [
      item('NewProducts', 'local_shipping', '/vouchers/new_products'),
      item('NonMovingProducts', 'no_meeting_room', '/vouchers/not_moving_products'),
    ]),
  ]),
]);

const projectTask = group('Project Task', 'forum', 'ProjectTask', [
  item('TaskMaster', 'work_outline', '/vouchers/TaskMaster'),
  item('TaskReport', 'work_outline', '/vouchers/TaskRegister', { caption: ScreenNames.TaskRegister }),
]);

const smartAI = group('Smart AI', 'rate_review', 'SmartAI', [
  group('Sales', 'rate_review', 'SmartAISalesAnalysis', [
    item('SmartSalesAnalysis', 'person', '/vouchers/salesanalysis'),
    item('SmartSalesChallanAnalysis', 'account_circle', '/vouchers/saleschallananalysis'),
    item('SmartSalesOrderAnalysis', 'account_circle', '/vouchers/salesorderanalysis'),
    item('SmartPendingSalesOrderAnalysis', 'account_circle', '/vouchers/pendingsalesorderanalysis', {
      title: 'Pending Sales Orders Analysis',
    }),
    item('SmartProformaAnalysis', 'account_circle', '/vouchers/proformaanalysis'),
  ]),
  group('Purchase', 'rate_review', 'SmartAIPurchaseAnalysis', [
    item('SmartPurchaseAnalysis', 'person', '/vouchers/purchaseanalysis'),
    item('SmartPurchaseChallanAnalysis', 'account_circle', '/vouchers/purchasechallananalysis'),
    item('SmartPurchaseOrderAnalysis', 'account_circle', '/vouchers/purchaseorderanalysis'),
    item('SmartPendingPurchaseOrderAnalysis', 'account_circle', '/vouchers/pendingpurchaseorderanalysis', {
      title: 'Pending Purchase Orders Analysis',
    }),
  ]),
  item('SmartAnalysis', 'person', '/vouchers/smartanalysis'),
  item('SmartContractAnalysis', 'person', '/vouchers/SmartContractAnalysis', { title: 'Smart Contract Analysis' }),
  item('SmartLedgerAnalysis', 'person', '/vouchers/smartledgeranalysis'),
  item('SmartProfitAnalysis', 'person', '/vouchers/smartprofitanalysis'),
  item('SmartOutstandingAnalysis', 'person', '/vouchers/smartoutstandinganalysis'),
  group('Misc. Analysis', 'rate_review', 'SmartAIMiscAnalysis', [
    item('SmartReceiptAnalysis', 'person', '/vouchers/smartreceiptanalysis'),
    item('SmartPaymentAnalysis', 'account_circle', '/vouchers/smartpaymentanalysis'),
    item('SmartDebtorAnalysis', 'account_circle', '/vouchers/smartdebtorsanalysis'),
    item('SmartCreditorsAnalysis', 'account_circle', '/vouchers/smartcreditorsanalysis'),
  ]),
  item('SmartStockSummaryAnalysis', 'person', '/vouchers/smartstocksummaryanalysis'),
]);

const analysis = group('Analysis', 'analytics', 'Analysis', [
  ...overviews.map((screen) => item(screen, 'bar_chart', `/vouchers/${analysisPath(screen)}`)),
  ...(Object.keys(analyses) as Dimension[]).map((dimension) =>
    group(
      ScreenNames[dimension],
      'table_chart',
      dimension,
      analyses[dimension].map((screen) => item(screen, 'bar_chart', `/vouchers/${analysisPath(screen)}`)),
    ),
  ),
]);

const service = group('Service', 'work', 'Service', [item('JobCard', 'note', '/vouchers/jobcard')]);

const miscellaneous = group('Miscellaneous', 'build', 'Miscellaneous', [
  item('SearchEngine', 'restaurant', '/vouchers/search_engine'),
  item('SMSCommunicationReport', 'restaurant', '/vouchers/sms_communication_report'),
  item('EmailCommunicationReport', 'restaurant', '/vouchers/email_communication_report', {
    title: 'E-Mail Communication Report',
  }),
  item('UnsavedTransaction', 'clear', '/vouchers/unsaved_transactions', { title: 'Unsaved Transactions' }),
  item('ExceptionsReport', 'clear', '/vouchers/exceptionReports'),
  item('UserLoggedInReport', 'account_box', '/vouchers/user_logged_report', { title: 'User Logged Report' }),
  item('YearEndProcess', 'account_box', '/vouchers/yearend', { title: 'Year End' }),
  item('UserActionLog', 'account_circle', '/vouchers/user_action_log'),
]);

/** What the holder of a customer's or vendor's account finds, whatever the roles of the staff. */
const ownDocuments = [
  only(customer, [
    item('SalesOrder', 'shopping_cart', '/vouchers/saleOrder', { phone: 'MSaleOrder', when: always }),
    item('PendingSalesOrder', 'stop_screen_share', '/vouchers/Mpendingsalesorder', {
      title: 'Pending Sale Order',
      when: always,
    }),
  ]),
  item('Ledger', 'import_contacts', '/vouchers/Mledger', { when: always }),
  only(vendorOnDesktop, [item('VendorStockAndSales', 'subject', '/vouchers/vendor_stock_sales', { when: always })]),
];

export const menu: readonly Entry[] = [
  { title: 'Home', icon: 'dashboard', url: '/dashboards/project' },
  only(holder, ownDocuments),
  only(staff, [
    masters,
    marketing,
    sales,
    purchase,
    only(debug, [shares]),
    accounts,
    inventory,
    projectTask,
    only(notOnPhones, [smartAI, analysis]),
    service,
    only(onDesktops, [miscellaneous]),
    only('Setting', [{ title: 'Settings', icon: 'person', url: '/settings/Allsettings' }]),
  ]),
];
