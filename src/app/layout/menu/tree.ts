/*
 * Describes the menu as plain data, put together once when the module loads and shared by every
 * viewer. The conditions come first, then one constant for each main group, and the menu at the
 * end joins them, so a constant has to stand above its first use. Nothing here reads the session:
 * MenuService passes the tree to buildMenu with a viewer, and the conditions are asked about that
 * viewer. The order in the arrays is the order on the screen. Entries wrapped in only stay on the
 * level where the wrapper stands, while group adds a level.
 */
import { addressOf } from '../../core/constants/addresses.ts';
import { home } from '../../core/constants/home.ts';
import { ScreenNames } from '../../core/constants/screen-names.ts';
import { isOn } from '../../kit/data.ts';
import { analyses, type Dimension, overviews } from './analyses.ts';
import { type Condition, type Entry, grants, group, item, only } from './entry.ts';

/*
 * The whole menu: every entry that anybody may see, in order. Who sees which is decided when the menu is built.
 */
const always: Condition = () => true;
/**
 * The name inside the arrow is the viewer's flag, not this constant. The constant is a function
 * and would always count as true.
 */
const debug: Condition = ({ debug }) => debug;
/**
 * MenuService sets the account only for an account login, so undefined marks staff. A plain truth
 * test would be wrong, because a customer's account is 0 and would pass for staff.
 */
const staff: Condition = ({ account }) => account === undefined;
/**
 * The exact opposite of staff, so each viewer gets one of the two branches in the menu and never
 * both.
 */
const holder: Condition = ({ account }) => account !== undefined;
/**
 * Strict comparison keeps staff out, whose account is undefined.
 */
const customer: Condition = ({ account }) => account === 0;
/**
 * Both parts must hold: a vendor on a tablet is left with the ledger alone.
 */
const vendorOnDesktop: Condition = ({ account, device }) => account === 1 && device === 'desktop';
/**
 * Tablets count as large enough here. MenuService asks for a phone first, then for a tablet, and
 * takes everything else as a desktop, so a viewer has exactly one device.
 */
const notOnPhones: Condition = ({ device }) => device !== 'phone';
/**
 * Phones and tablets together, for entries meant for handheld devices.
 */
const notOnDesktops: Condition = ({ device }) => device !== 'desktop';
const onPhones: Condition = ({ device }) => device === 'phone';
const onDesktops: Condition = ({ device }) => device === 'desktop';
/**
 * Reads the same setting as separateAccountMasters, which negates it, so exactly one of the two
 * holds for any company. Changing one without the other could show both sets of account masters,
 * or neither.
 */
const oneAccountMaster: Condition = ({ company }) => isOn(company.CommonAccountMaster);
const separateAccountMasters: Condition = ({ company }) => !isOn(company.CommonAccountMaster);
/**
 * A company without a count is taken as 0 and so has no second location. With 1 it is still false,
 * with 2 it becomes true.
 */
const severalLocations: Condition = ({ company }) => (company.LocationCount ?? 0) > 1;
/**
 * Independent of the number of locations: a company can have several warehouses at one location,
 * or the reverse.
 */
const severalWarehouses: Condition = ({ company }) => isOn(company.EnableMultipleWarehouse);

/**
 * The first two wrappers exclude each other, so the group begins with either one common account
 * master or three separate ones, which makes 22 or 24 direct children. Where a caption is given
 * without a title, the menu shows the caption: the screen Customer appears as "Customers". A title
 * changes what the menu shows and leaves the screen its own name. CardReport and PointsReport are
 * screens with rights of their own, but both lead to the address of CardMaster.
 */
const masters = group('Masters', 'group_add', 'Master', [
  only(oneAccountMaster, [item('AccountMaster', 'vertical_split')]),
  only(separateAccountMasters, [
    item('Customer', 'person', { caption: ScreenNames.Customers }),
    item('Vendor', 'group', { caption: ScreenNames.Vendors }),
    item('OtherAccounts', 'vertical_split'),
  ]),
  group('Account Sub Masters', 'person', 'AccountSubMaster', [
    item('AccountGroups', 'supervised_user_circle'),
    item('Subgroup', 'person_add'),
    item('Street', 'streetview'),
    item('Area', 'all_out'),
    item('City', 'explore'),
    item('PostalCode', 'filter_1'),
    item('State', 'edit_location'),
    item('Country', 'language'),
    item('Zone', 'track_changes'),
    item('Transport', 'flight'),
    item('Designation', 'airline_seat_recline_normal'),
    item('Referral', 'transfer_within_a_station'),
    item('Grade', 'plus_one'),
    item('Industry', 'store_mall_directory'),
  ]),
  item('AccountList', 'format_list_numbered'),
  group('Sales Person/Agent', 'supervisor_account', 'SalesPersonMaster', [
    item('Employee', 'perm_identity', {
      caption: ScreenNames.SalesPerson,
      title: 'Sales Person/Agent',
    }),
    item('UserGroups', 'supervisor_account', {
      caption: ScreenNames.UserGroup,
      title: 'Sales Person Group',
    }),
    item('UserSubGroupMaster', 'supervised_user_circle', {
      caption: ScreenNames.UserSubGroup,
    }),
  ]),
  group('Project Task Info', 'person', 'ProjectTaskMaster', [
    item('ProjectMaster', 'supervised_user_circle'),
    item('ProjectTaskCategory', 'supervised_user_circle'),
    item('ProjectTaskPriority', 'supervised_user_circle'),
    item('ProjectTaskStatus', 'supervised_user_circle'),
  ]),
  item('ProductMaster', 'shopping_basket'),
  item('ShareScripMaster', 'person'),
  item('ContractMaster', 'person'),
  item('NewsMaster', 'person'),
  item('FAQMaster', 'person'),
  group('Product Sub Masters', 'speaker_notes', 'ProductSubMaster', [
    item('ProductGroup', 'speaker_notes'),
    item('ProductCategory', 'settings_input_component', { caption: ScreenNames.Category }),
    item('ProductBrands', 'stars', { caption: ScreenNames.Brands }),
    item('ProductPacking', 'shopping_basket', { caption: ScreenNames.Packing }),
    item('ProductUnits', 'settings_input_hdmi', { caption: ScreenNames.Units }),
    item('CommodityCode', 'dialpad'),
    item('ProductSection', 'list_alt'),
    item('ProductSubSection', 'list_alt'),
    item('HSNCode', 'list_alt'),
    item('ProductMatrixMaster', 'vertical_split', { caption: ScreenNames.MatrixMaster }),
    item('ProductMatrixLists', 'vertical_split', {
      caption: ScreenNames.MatrixLists,
      title: 'Matrix List',
    }),
    item('ProductMatrixDetails', 'vertical_split', { caption: ScreenNames.MatrixDetails }),
    item('BatchCategories', 'format_align_left', {
      caption: ScreenNames.BatchCategory,
      title: 'BatchCategory',
    }),
  ]),
  item('BOM', 'vertical_split'),
  item('ProductList', 'menu'),
  item('BatchList', 'star_half'),
  item('PriceList', 'star_half'),
  group('Taxation', 'monetization_on', 'Taxation', [
    item('Taxation', 'monetization_on'),
    item('GSTMaster', 'supervised_user_circle'),
  ]),
  item('Currencies', 'monetization_on'),
  item('ClosingStock', 'score', { title: 'ClosingStock' }),
  group('Other Master', 'folder_shared', 'OtherMaster', [
    item('TargetSetup', 'group'),
    item('NarrationList', 'cast_connected'),
    item('Terms', 'check_circle', { caption: ScreenNames.TermsConditions }),
    item('ReasonsList', 'assignment', { caption: ScreenNames.ReasonList }),
    item('ModesOfPayment', 'euro_symbol'),
    item('GoodsDescription', 'shop_two'),
  ]),
  group('Cost Centres', 'folder_shared', 'Cost', [item('CostCenters', 'group'), item('CostCategory', 'group')]),
  group('Promotions', 'folder_shared', 'PromotionMaster', [
    item('SchemeReport', 'group'),
    item('CouponDetails', 'group'),
    item('GiftMaster', 'group'),
    item('GiftVoucherIssue', 'group', { caption: ScreenNames.GiftVouchers }),
    item('GiftVoucherReport', 'group'),
  ]),
  group('Loyalty Membership Card', 'folder_shared', 'Loyalty', [
    item('CardMaster', 'group'),
    item('CardIssue', 'group'),
    item('CardReport', 'group', { url: addressOf('CardMaster') }),
    item('PointsUpdate', 'group'),
    item('PointsReport', 'group', { url: addressOf('CardMaster') }),
  ]),
]);

/**
 * Here only takes a name instead of a function. The two quotations stay directly in Marketing
 * beside Reports, which gives 3 children and 6 links. Six groups in this tree are titled
 * "Reports", so the third argument of group, such as MarketingReports, is what tells them apart.
 */
const marketing = group('Marketing', 'work', 'Marketing', [
  only('MarketingVouchers', [item('SalesQuotation', 'how_to_reg'), item('PurchaseQuotation', 'how_to_reg')]),
  group('Reports', 'forum', 'MarketingReports', [
    item('SalesQuotationRegister', 'message'),
    item('PurchaseQuotationRegister', 'message'),
    item('PendingSalesQuotations', 'message'),
    item('PendingPurchaseQuotation', 'message', {
      caption: ScreenNames.PendingPurchaseQuotations,
    }),
  ]),
]);

/**
 * Appointment is written as a plain entry and not with item, because it has no screen of its own
 * to grant: it comes with the right to SalesOrder. Batch Details is a plain entry as well and
 * appears on phones alone. KOT appears on phones and tablets, needs the screen PendingKOTs and
 * leads to the address of Tables. On a desktop that leaves 9 links beside the 13 reports.
 */
const sales = group('Sales', 'thumb_up_alt', 'Sales', [
  only('SalesVouchers', [
    item('SalesOrder', 'shopping_cart'),
    item('SalesChallan', 'speaker_notes'),
    item('Sales', 'library_books', {
      caption: ScreenNames.SalesVoucher,
    }),
    item('POS', 'call_made'),
    item('TouchPOS', 'touch_app'),
    {
      title: ScreenNames.Appointment,
      icon: 'today',
      url: addressOf('Appointment'),
      when: grants('SalesOrder'),
    },
    only(notOnDesktops, [item('PendingKOTs', 'restaurant', { caption: 'KOT', url: addressOf('Tables') })]),
    only(onPhones, [{ title: 'Batch Details', icon: 'qr_code_scanner', url: addressOf('BatchDetails') }]),
    item('SalesReturn', 'replay'),
    item('SalesChallanReturn', 'repeat_one', {
      caption: ScreenNames.SaleReturnChallan,
      title: 'Delivery Challan Return',
    }),
    item('ProformaInvoice', 'web'),
  ]),
  group('Reports', 'forum', 'SalesReports', [
    item('SalesRegister', 'filter_9_plus'),
    item('PendingProforma', 'filter_9_plus'),
    item('PendingSalesOrder', 'stop_screen_share', {
      title: 'Pending Sale Order',
    }),
    item('SalesOrderRegister', 'filter_9'),
    item('PendingSalesChallan', 'grid_on', {
      title: 'Pending Sales Challan',
    }),
    item('SalesChallanRegister', 'grid_on'),
    item('SalesReturnRegister', 'replay'),
    item('ProformaRegister', 'message'),
    item('PaymentReminder', 'work', { title: 'Payment Reminders' }),
    item('NewCustomers', 'vertical_split'),
    item('NoSalesCustomers', 'work_off'),
    item('CreditLimitExceededCustomers', 'watch_later', {
      caption: ScreenNames.LimitExceededCustomers,
    }),
    item('CollectionRegister', 'watch_later'),
  ]),
]);

/**
 * Built like Sales, with five vouchers directly in the group and eight reports below them: 6
 * children and 13 links. Each link is a screen of its own, so the list of grantable screens also
 * counts 13 for Purchase.
 */
const purchase = group('Purchase', 'work', 'Purchase', [
  only('PurchaseVouchers', [
    item('PurchaseOrder', 'how_to_reg'),
    item('PurchaseChallan', 'drafts'),
    item('Purchase', 'shopping_cart'),
    item('PurchaseReturn', 'replay'),
    item('PurchaseReturnChallan', 'skip_previous'),
  ]),
  group('Reports', 'forum', 'PurchaseReports', [
    item('PurchaseRegister', 'message'),
    item('PendingPurchaseOrder', 'remove_shopping_cart'),
    item('PendingPurchaseChallan', 'speaker_notes_off'),
    item('PurchaseOrderRegister', 'chrome_reader_mode'),
    item('PurchaseChallanRegister', 'bookmarks'),
    item('PurchaseReturnRegister', 'replay_5'),
    item('PurchaseReturnChallanRegister', 'person_add_disabled'),
    item('NewVendors', 'person'),
  ]),
]);

/**
 * The option when: always takes the place of the check on the entry's own screen, so the wrapper
 * around the entries decides for all of them. In Reports that wrapper asks for SalesRegister, and
 * this one right opens all five share reports together. A wrapper and the when of an entry must
 * both hold, so always does not lift the conditions further out: the whole group still needs
 * debug, which is added where the menu is put together.
 */
const shares = group('Shares', 'thumb_up_alt', 'Shares', [
  only('SharesVouchers', [
    item('ShareContract', 'shopping_cart', { when: always }),
    item('OpeningShareHolding', 'shopping_cart', {
      caption: ScreenNames.ShareOpening,
      when: always,
    }),
    item('ShareAllotment', 'shopping_cart', { when: always }),
    item('ShareBonus', 'shopping_cart', { when: always }),
    item('ShareSplit', 'shopping_cart', { when: always }),
  ]),
  group('Reports', 'forum', 'SharesReports', [
    only(grants('SalesRegister'), [
      item('ShareHoldingRegister', 'filter_9_plus', {
        caption: ScreenNames.ShareHolding,
        when: always,
      }),
      item('ShareScripLedger', 'filter_9_plus', { when: always }),
      item('ShareProfitLoss', 'filter_9_plus', {
        caption: ScreenNames.SharePandLNormal,
        when: always,
      }),
      item('ShareTradingSummary', 'filter_9_plus', { when: always }),
      item('SharePortfolioAnalysis', 'filter_9_plus', { when: always }),
    ]),
  ]),
]);

/**
 * No condition on company or device stands in this group, so what a person finds depends on the
 * rights alone. Opening Balance is the single link between eight groups, which gives 9 children
 * and 46 links. EstimatedProfitLoss names a separate address for phones, that of the phone screen
 * for ProfitLoss, so a phone opens /vouchers/MprofitLoss from this entry. MenuService leaves the
 * category Accounts out of its list of grantable screens.
 */
const accounts = group('Accounts', 'description', 'Accounts', [
  group('Vouchers', 'dns', 'AccountsVouchers', [
    item('Receipts', 'library_books'),
    item('Payments', 'money'),
    item('Journal', 'local_atm'),
    item('Contras', 'video_label'),
    item('GSTInward', 'attach_money'),
    item('GSTOutward', 'replay_10'),
    item('DebitNotes', 'subtitles', { title: 'Debit Note' }),
    item('CreditNotes', 'web', { title: 'Credit Note' }),
    item('ChequeReturn', 'call_received'),
    item('PendingBRS', 'call_received'),
    item('ReferenceAdjustment', 'clear_all'),
  ]),
  group('PDC Vouchers', 'import_contacts', 'AccountsPDCVouchers', [
    item('PDCReceipt', 'file_copy', { title: 'Receipt (PDC)' }),
    item('PDCPayment', 'money', { title: 'Payment (PDC)' }),
    item('PDCToVouchers', 'screen_share'),
  ]),
  item('OpeningBalance', 'present_to_all'),
  group('Reports', 'drafts', 'AccountsReports', [
    item('DayBook', 'inbox'),
    item('Ledger', 'import_contacts'),
    item('CollectionBook', 'forum'),
    item('GroupLedger', 'featured_play_list'),
  ]),
  group('Final Accounts', 'library_books', 'AccountsFinalAccounts', [
    item('TrialBalance', 'web'),
    item('ProfitLoss', 'vertical_split'),
    item('EstimatedProfitLoss', 'vertical_split', { phone: addressOf('ProfitLoss', true) }),
    item('BalanceSheet', 'view_compact'),
  ]),
  group('Outstandings', 'rowing', 'AccountsOutStanding', [
    item('BillsReceivable', 'import_export', {
      title: 'Bill Receivables',
    }),
    item('BillsPayable', 'mobile_screen_share', {
      title: 'Bill Payable',
    }),
    item('DebtorsList', 'contact_mail'),
    item('CreditorsList', 'contact_phone'),
  ]),
  group('Transaction Register', 'import_export', 'AccountsTransaction', [
    item('ContractAnalysis', 'file_copy'),
    item('ReceiptRegister', 'file_copy'),
    item('PaymentRegister', 'next_week'),
    item('JournalRegister', 'next_week'),
    item('ContraRegister', 'next_week'),
    item('DebitNotesRegister', 'list_alt', { title: 'Debit Note Register' }),
    item('CreditNotesRegister', 'chat_bubble', { title: 'Credit Note Register' }),
    item('ReferenceAdjustmentRegister', 'graphic_eq', { title: 'Ref.Adj Register' }),
    item('ChequeReturnRegister', 'reply'),
    item('GSTInwardRegister', 'save_alt'),
    item('GSTOutwardRegister', 'redo'),
    item('PDCReceiptRegister', 'dvr', { title: 'Receipt Register(PDC)' }),
    item('PDCPaymentRegister', 'add_to_home_screen', {
      title: 'Payment Register(PDC)',
    }),
  ]),
  group('Miscellaneous', 'import_export', 'AccountsMiscellaneous', [
    item('BankReconciliation', 'file_copy'),
    item('InterestCalculation', 'file_copy'),
    item('DepreciationChart', 'file_copy'),
    item('TDSReport', 'file_copy'),
  ]),
  group('Statutory & Taxation', 'import_export', 'AccountsStatutory', [
    item('GSTReports', 'reply'),
    item('GSTForm3B', 'reply'),
  ]),
]);

/**
 * The wrappers for locations and warehouses lie inside the one for vouchers, so their entries need
 * both conditions. With neither setting there are 8 children, and with both there are 11. On a
 * phone thirteen of the fifteen reports and the whole of Miscellaneous drop out, which leaves
 * Stock Summary and Stock Register under Reports.
 */
const inventory = group('Inventory', 'forum', 'Inventory', [
  only('InventoryVouchers', [
    item('OpeningStock', 'work_outline'),
    item('Production', 'vertical_split'),
    item('StockJournal', 'work_outline'),
    item('PhysicalStockTaking', 'view_stream'),
    item('StockInward', 'text_rotate_vertical'),
    item('StockOutward', 'timeline'),
    only(severalLocations, [item('LocationInward', 'text_rotate_vertical'), item('LocationOutward', 'timeline')]),
    only(severalWarehouses, [item('StockTransfer', 'timeline')]),
  ]),
  group('Reports', 'today', 'InventoryReports', [
    item('StockSummary', 'store'),
    item('StockRegister', 'speaker_notes'),
    only(notOnPhones, [
      item('StockAndSales', 'subject'),
      item('VendorStockAndSales', 'subject'),
      item('ReorderStatus', 'transform'),
      item('BatchMovement', 'thumbs_up_down'),
      item('StockAgeingAnalysis', 'style'),
      item('ExpiryStockList', 'style'),
      item('TrackReport', 'timeline'),
      item('BarcodePrinting', 'chat', { title: 'BarCode Printing' }),
      item('OpeningStockRegister', 'queue_play_next'),
      item('StockInwardRegister', 'note'),
      item('StockOutwardRegister', 'local_grocery_store'),
      item('StockJournalRegister', 'map'),
      item('StockTransferRegister', 'map'),
    ]),
  ]),
  only(notOnPhones, [
    group('Miscellaneous', 'rate_review', 'InventoryMiscellaneous', [
      item('NewProducts', 'local_shipping'),
      item('NonMovingProducts', 'no_meeting_room'),
      item('PriceListRegister', 'star_half'),
    ]),
  ]),
]);

/**
 * Works on the tasks themselves, while the categories, priorities and statuses they use are kept
 * under Masters in Project Task Info.
 */
const projectTask = group('Project Task', 'forum', 'ProjectTask', [
  item('TaskMaster', 'work_outline'),
  item('TaskReport', 'work_outline', { caption: ScreenNames.TaskRegister }),
]);

/**
 * Two groups in here are called Sales and Purchase, like groups at the top. That does no harm,
 * because MenuTree remembers an open group by its whole path, "Smart AI/Sales" against "Sales".
 * Two groups of the same title side by side would share one path and open and close together. The
 * 9 children hold 5, 4 and 4 links in three groups and 6 links of their own, 19 in all.
 */
const smartAI = group('Smart AI', 'rate_review', 'SmartAI', [
  group('Sales', 'rate_review', 'SmartAISalesAnalysis', [
    item('SmartSalesAnalysis', 'person'),
    item('SmartSalesChallanAnalysis', 'account_circle'),
    item('SmartSalesOrderAnalysis', 'account_circle'),
    item('SmartPendingSalesOrderAnalysis', 'account_circle', {
      title: 'Pending Sales Orders Analysis',
    }),
    item('SmartProformaAnalysis', 'account_circle'),
  ]),
  group('Purchase', 'rate_review', 'SmartAIPurchaseAnalysis', [
    item('SmartPurchaseAnalysis', 'person'),
    item('SmartPurchaseChallanAnalysis', 'account_circle'),
    item('SmartPurchaseOrderAnalysis', 'account_circle'),
    item('SmartPendingPurchaseOrderAnalysis', 'account_circle', {
      title: 'Pending Purchase Orders Analysis',
    }),
  ]),
  item('SmartAnalysis', 'person'),
  item('SmartContractAnalysis', 'person', { title: 'Smart Contract Analysis' }),
  item('SmartLedgerAnalysis', 'person'),
  item('SmartProfitAnalysis', 'person'),
  item('SmartOutstandingAnalysis', 'person'),
  group('Misc. Analysis', 'rate_review', 'SmartAIMiscAnalysis', [
    item('SmartReceiptAnalysis', 'person'),
    item('SmartPaymentAnalysis', 'account_circle'),
    item('SmartDebtorAnalysis', 'account_circle'),
    item('SmartCreditorsAnalysis', 'account_circle'),
  ]),
  item('SmartStockSummaryAnalysis', 'person'),
]);

/**
 * Made from the lists in analyses.ts: first a link for each overview, then a group for each
 * dimension, in the order of the object's keys. Object.keys returns plain strings, so the cast is
 * needed to use them as keys again. A dimension serves three times: it finds the title in
 * ScreenNames, names the group and picks its screens. A new dimension therefore appears without a
 * change here, but needs its title in ScreenNames. An administrator finds 22 children with 151
 * links.
 */
const analysis = group('Analysis', 'analytics', 'Analysis', [
  ...overviews.map((screen) => item(screen, 'bar_chart')),
  ...(Object.keys(analyses) as Dimension[]).map((dimension) =>
    group(
      ScreenNames[dimension],
      'table_chart',
      dimension,
      analyses[dimension].map((screen) => item(screen, 'bar_chart')),
    ),
  ),
]);

/**
 * Stays a group although it holds a single link, and is shown on phones and tablets too.
 */
const service = group('Service', 'work', 'Service', [item('JobCard', 'note')]);

/**
 * Eight links without a group among them. Accounts and Inventory each have a group of the same
 * title, but those lie one level deeper and carry other names in their third argument. The
 * condition that keeps this one to desktops is set in the menu below, not here.
 */
const miscellaneous = group('Miscellaneous', 'build', 'Miscellaneous', [
  item('SearchEngine', 'restaurant'),
  item('SMSCommunicationReport', 'restaurant'),
  item('EmailCommunicationReport', 'restaurant', {
    title: 'E-Mail Communication Report',
  }),
  item('UnsavedTransaction', 'clear', { title: 'Unsaved Transactions' }),
  item('ExceptionsReport', 'clear'),
  item('UserLoggedInReport', 'account_box', { title: 'User Logged Report' }),
  item('YearEndProcess', 'account_box', { title: 'Year End' }),
  item('UserActionLog', 'account_circle'),
]);

/** What the holder of a customer's or vendor's account finds, whatever the roles of the staff. */
const ownDocuments = [
  only(customer, [
    item('SalesOrder', 'shopping_cart', { when: always }),
    item('PendingSalesOrder', 'stop_screen_share', {
      url: addressOf('PendingSalesOrder', true),
      title: 'Pending Sale Order',
      when: always,
    }),
  ]),
  item('Ledger', 'import_contacts', { url: addressOf('Ledger', true), when: always }),
  only(vendorOnDesktop, [item('VendorStockAndSales', 'subject', { when: always })]),
];

/**
 * Home has no condition and must stay first, since the tests cut off the first entry before they
 * compare. After it comes either the short list for an account holder or the staff menu, even when
 * the holder is also marked as an administrator. The wrappers add no level, so the groups inside
 * them stand directly at the top, and Shares takes its place between Purchase and Accounts while
 * debug is on. A tablet loses Miscellaneous, and a phone loses Smart AI and Analysis as well.
 * Settings is a plain entry tied to the name Setting.
 */
export const menu: readonly Entry[] = [
  { title: 'Home', icon: 'dashboard', url: home },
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
