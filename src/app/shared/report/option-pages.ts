import type { Screen } from '../../core/constants/screens.ts';
import { type Data, isOn, words } from '../../kit/data.ts';
import { beginOf } from '../../kit/dates.ts';
import type { EditorKind, Field, Group } from '../../kit/form/field.ts';
import { fieldsOf, listOf } from '../dialogs/search-kinds.ts';
import { isIdle } from './idle-options.ts';
import { isScreen } from './kinds.ts';

/** One page of the options dialog. */
export interface OptionPage {
  title: string;
  shown: (screen: number, RDTO: Data) => boolean;
  groups: Group[];
}

const captions: Record<string, string> = { Status_Sort: 'Sort By', ShowTINNumber: 'GST Number', ShowPONo: 'PO No' };
const caption = (field: string) => captions[field] ?? words(field.replace(/^(Selected|Show)(?=.)/, ''));

/**
 * Boxes that hold several entries of a kind; their names and ids are fields of the report's parameters. The server reads these
 * pages too, so it is the dialog that gives them their editor.
 */
const search = (kinds: string): Field[] =>
  kinds.split(' ').map((kind) => ({
    path: fieldsOf(kind).names!,
    several: true,
    kind,
    caption: words(listOf(kind)),
  }));
/** Lists and fields that each business names itself. Its names come with the layout. */
const numberedKinds = (name: string, count: number, usual = 'Custom') =>
  search(Array.from({ length: count }, (_, n) => `${name}${n + 1}`).join(' ')).map((field, index) => ({
    ...field,
    caption: ({ RDTO }: Data) => RDTO?.[`${name}${index + 1}`] || `${usual} ${index + 1}`,
  }));

const many = (editor: EditorKind, fields: string): Field[] =>
  fields.split(' ').map((path) => ({ path, editor, caption: caption(path) }));
const checks = (fields: string) => many('flag', fields);
const select = (path: string, ...texts: string[]): Field => ({
  path,
  editor: 'select',
  caption: caption(path),
  list: texts,
});
const numbered = (path: string, ...texts: string[]): Field => ({
  path,
  editor: 'select',
  caption: caption(path),
  list: { from: texts.map((name, id) => ({ id: id || '0', name })), id: 'id', name: 'name' },
});
const group = (columns: number, fields: Field[], caption?: string): Group => ({ columns, fields, caption });

const flag = (name: string) => (_: number, RDTO: Data) => isOn(RDTO[name]);
const onScreens =
  (...screens: Screen[]) =>
  (screen: number) =>
    isScreen(screen, ...screens);

const ageing = (more: Field[]) =>
  group(7, [...checks('ShowAgeing'), ...many('number', 'Age1 Age2 Age3 Age4'), ...more], 'Ageing Options');
const purchase = [...many('date', 'PurchaseDateFrom PurchaseDateTo'), ...many('amount', 'SalesRate SalesRateTo')];
const views = numbered('ReportView', 'Regular', 'Monthly', 'Daily');

/**
 * All options of all reports. Which pages a report shows, its screen and layout record decide; of their fields it shows those
 * that the server knows.
 */
export const optionPages: readonly OptionPage[] = [
  {
    title: 'General',
    shown: () => true,
    groups: [group(4, many('date', 'FromDate ToDate')), group(1, search('Company Location Warehouse User Terminal'))],
  },
  {
    title: 'Account',
    shown: flag('OptionAccount'),
    groups: [
      group(2, [
        ...search(
          'AccountName AccountGroup Subgroup Street Area City PostalCode State Country Zone Grade Industry Transport',
        ),
        ...search('SalesPerson PriceList'),
        select('AccountType', 'All', 'GENERAL', 'CASH', 'LEAD'),
      ]),
    ],
  },
  { title: 'A/c Custom Fields', shown: flag('OptionAccount'), groups: [group(2, numberedKinds('AccountCustom', 20))] },
  {
    title: 'Product',
    shown: flag('OptionProduct'),
    groups: [
      group(2, [
        ...search('ProductName ProductGroup ProductCategory ProductBrand Division Section Subsection Mfr Drug'),
        { path: 'ProductType', editor: 'select', list: ({ RDTO }) => ['All', ...(RDTO.ProductTypesCombo ?? [])] },
        ...search('TradingAccount PreferredVendor Packing UnitName HSNCode'),
        select('BatchWiseProductsFilter', 'All', 'Batch Products Only', 'Non-Batch Products Only'),
        select('MultipleUnitProducts', 'All', 'Multiple Unit Products Only', 'Single Unit Products Only'),
        ...search('GSTClass TaxClass'),
        ...checks('ShowProductsHavingMfgDate ShowProductsHavingExpiry'),
      ]),
    ],
  },
  {
    title: 'Product Custom Fields',
    shown: flag('OptionProduct'),
    groups: [group(2, numberedKinds('ProductCustom', 20))],
  },
  {
    title: 'Register',
    shown: flag('OptionRegister'),
    groups: [
      group(4, [
        ...search('RegisterRemarks'),
        select('Status_Sort', 'Date,Invoice No', 'Date,Bill Type', 'Account,Date,Invoice No', 'Amount,Date'),
        ...search('RegisterVoucherType RegisterTaxCode ToLocation'),
        select('BillType', '', 'CASH', 'CREDIT', 'OTHERS'),
        ...search('RegisterSalesPerson RegisterProductBrand'),
        select('StockStatus', '', 'Stock Affected Entries', 'Stock Unaffected Entries'),
        ...search('RegisterTradingAccount ModeOfPayment'),
        { ...select('DeliveryStatusIDs', '', 'Pending', 'Delivered'), caption: 'Delivery Status' },
        ...search('RegisterTransport Reason FromWarehouse ToWarehouse CostCenter'),
        ...many('text', 'VehicleNo LRNo'),
        ...many('amount', 'Amount'),
        ...many('number', 'BillsFrom BillsTo'),
      ]),
      group(
        6,
        [
          ...checks(
            'ShowProductDetails ShowOtherDetails ShowSalesPerson ShowTINNumber ShowMobileNo ShowTotalQty ShowDiscount',
          ),
          ...checks(
            'ShowRefNo ShowVoucherType ShowTime ShowCustomDetails ShowBillingAddress ShowShippingAddress ShowPrintCount',
          ),
          ...checks('ShowStateName ShowAttachments ShowProfits ShowAllDiscounts'),
        ],
        'Columns Options',
      ),
      group(
        6,
        checks(
          'DCConvertedBills ShowIncludeReturns ShowReturnedGoods ShowLRBillsOnly ShowUnDeliveredOnly ShowAdjustment',
        ),
        'Other Options',
      ),
      group(
        6,
        checks('ShowDailyTotal ShowMonthlyTotal ShowVoucherTypeTotal ShowAccountWiseTotal ShowSalesmanWiseTotal'),
        'Sub Totals',
      ),
    ],
  },
  {
    title: 'Trial Balance',
    shown: onScreens('TrialBalance', 'DebtorsList', 'CreditorsList'),
    groups: [
      group(4, [
        select('ReportType', 'Closing', 'Opening'),
        select(
          'Grouping',
          'Alphabetical',
          'City Wise',
          'SubGroup Wise',
          'Show Group Names Only',
          'Scheduled Trial Balance',
        ),
        ...checks('ShowPhoneDetails ShowCityName'),
      ]),
      group(
        3,
        checks(
          'ShowOpeningBalance ShowTransactions ShowDrsAndCrsSummary ExcludeIncomeAndExpenses SortByCityName ShowIndianStyle',
        ),
        'Other Options',
      ),
    ],
  },
  {
    title: 'Stock Options',
    shown: (screen, RDTO) => isScreen(screen, 'StockSummary') && !isOn(RDTO.OptionBatch),
    groups: [
      group(
        4,
        [
          ...checks('ShowOpeningStock ShowGoodsInward ShowGoodsOutward ShowClosingStock ShowProfits ShowRackDetails'),
          ...checks(
            'ShowPendingDespatchQty ShowProductCode ShowAlternateUnit ShowProductPacking WithWarehouse ShowHSN',
          ),
        ],
        'Column Options',
      ),
      group(
        4,
        [
          ...checks('ShowQty ShowRate ShowAmount ShowGrouped ExcludeStockTransferEntries IncludeNilStock AffectOrders'),
          ...checks('ShowDamageStock ShowProductRegionalName ShowInQuintals'),
        ],
        'Other Options',
      ),
      group(4, [
        { path: 'ValuationBy', editor: 'select', list: ({ RDTO }) => RDTO.ValuationMethodCombo ?? [] },
        select('DefaultUnit', 'Default', 'Unit-2', 'Both'),
        select('PrimaryColumn', 'Group', 'Category', 'Brand'),
        numbered('ProductSort', 'By Product Name', 'By Product Code', 'By Packing'),
      ]),
    ],
  },
  {
    title: 'Master Custom Fields',
    shown: flag('OptionTradingCustomFields'),
    groups: [group(2, numberedKinds('BMCustom', 20))],
  },
  {
    title: 'Details Custom Fields',
    shown: flag('OptionTradingCustomFields'),
    groups: [group(2, numberedKinds('BDCustom', 10))],
  },
  {
    title: 'Re-Order',
    shown: onScreens('ReorderStatus'),
    groups: [
      group(5, [
        ...checks('ShowProductCode ShowSalesOrderQty ShowPurchaseOrderQty ShowMRP'),
        numbered('ProductSort', 'By Product Name', 'By Product Code'),
      ]),
    ],
  },
  {
    title: 'Day Book',
    shown: onScreens('DayBook'),
    groups: [
      group(4, [
        ...checks(
          'ShowJournalEntries ShowBankEntries ShowCreditEntries ShowRemarks ShowIndianStyle ShowDayBookSalesSummary',
        ),
        ...checks('ShowBillwise ShowGrouped'),
      ]),
    ],
  },
  {
    title: 'Stock Register',
    shown: onScreens('StockRegister'),
    groups: [
      group(2, [select('Vouchers', 'All Vouchers', 'Inward Vouchers Only', 'Outward Vouchers Only'), views]),
      group(
        5,
        [
          ...checks('ShowRate ShowAmount WithWarehouse ShowBatch ShowAlternateUnit ShowTaxAmount ShowHSN SortByBatch'),
          ...checks('ExcludeStockTransferEntries ShowDamageStock'),
        ],
        'Column And Other Filters',
      ),
    ],
  },
  {
    title: 'Ledger',
    shown: onScreens('Ledger', 'GroupLedger'),
    groups: [
      group(3, [
        select(
          'Vouchers',
          'All Vouchers',
          'Debit Entries Only',
          'Credit Entries Only',
          'Trading Vouchers Only',
          'Accounting Vouchers Only',
          'Receipts/Payments Only',
          'Net Sales',
          'Net Purchase',
        ),
        ...checks('ShowIndianStyle'),
        views,
      ]),
      group(4, [
        ...checks(
          'ShowOpeningBalance ShowBillwise ShowRemarks ShowTime ShowMonthlyTotal ShowDailyTotal ShowBillingAddress',
        ),
        ...checks(
          'ShowCityName ShowProductDetails ShowLedgerVoucherTypeWise ShowLedgerPurchaseSummary ShowPONo ShowPDCEntries',
        ),
        ...checks(
          'HideNILBalanceLedgers ShowLedgerFromLastRound ShowForexColumns ShowForexRates ShowAccountGroupTotal',
        ),
      ]),
    ],
  },
  {
    title: 'Batch',
    shown: flag('OptionBatch'),
    groups: [
      group(3, search('BatchSupplier BatchCity BatchSubgroup')),
      group(2, [
        select('BatchReportType', 'Product Wise', 'Vendor Wise'),
        select('StockValuationMethod', 'Cost Rate', 'Sales Rate'),
      ]),
      group(
        5,
        checks('ShowBatchCategory ShowProductImage ShowProfits WithWarehouse ShowNegativeEntriesOnly'),
        'Column Options',
      ),
      group(5, [
        ...purchase,
        ...many('text', 'InvoiceNo'),
        ...search('BatchCategory'),
        ...checks('Locked'),
        ...many('amount', 'MarginFrom MarginTo OfferDiscount'),
      ]),
      ageing(checks('ShowQty ShowAmount')),
      group(4, numberedKinds('Matrix', 10, 'Matrix'), 'Matrix Filters'),
    ],
  },
  {
    title: 'Outstandings',
    shown: (screen, RDTO) =>
      isOn(RDTO.OptionOutstandings) ||
      isScreen(screen, 'BillsReceivable', 'BillsPayable', 'PendingBills', 'SmartOutstandingAnalysis'),
    groups: [
      group(3, [
        ...search('OutstandingVoucherType'),
        select(
          'Status_Sort',
          'Account Wise',
          'Account/Date Wise',
          'City Wise',
          'Date Wise',
          'Amount Wise',
          'Salesperson Wise',
          'Zone Wise',
        ),
        select('Vouchers', 'All', 'Fully Unpaid', 'Partly Paid'),
        ...search('OutstandingRemarks RegisterSalesPerson ProductBrand'),
      ]),
      group(4, purchase),
      group(
        5,
        [
          ...checks(
            'ShowRunningTotal ShowClearedAmount ShowDiscount ShowTotalQty ShowBillingAddress ShowRemarks ShowPONo',
          ),
          ...checks(
            'ShowDCNo ShowSalesPerson ShowSubGroupWise ShowGrouped ShowAddressDetails ShowAliasName ShowPhoneDetails',
          ),
          ...checks(
            'ShowClearedInvoices AffectPDCCheques ShowAdjustment ShowProductDetails ShowUnadjustedEntriesAsOnAccount',
          ),
          ...checks('HideNILBalanceLedgers ShowODBillsOnly ShowPDCEntries ShowAllBillsOfOD MergeAllLocationCompanies'),
          ...checks('ShowODOnDueDate'),
        ],
        'Column Options & Other Filters',
      ),
      ageing(many('number', 'ShowODMoreThanDays ShowODLessThanDays')),
    ],
  },
];

/** Pages about accounts and places, which the holder of an account has no use for. */
const forStaff = ['General', 'Account', 'A/c Custom Fields'];

/**
 * The pages of a report with the fields that it knows; groups and pages without any are left out. Fields that say nothing in
 * the chosen form of the report are locked.
 */
export function pagesOf(screen: number, RDTO: Data, isAccountHolder: boolean): OptionPage[] {
  const left = new Set<string>(RDTO.NotOffered ?? []);
  return optionPages
    .filter((page) => page.shown(screen, RDTO) && !(isAccountHolder && forStaff.includes(page.title)))
    .map((page) => ({
      ...page,
      groups: page.groups
        .map((group) => ({
          ...group,
          fields: group.fields
            .filter(({ path }) => !left.has(path))
            .map((field) => ({
              ...field,
              // Reports as on a day begin on none.
              since: field.path === 'ToDate' && !left.has('FromDate') ? beginOf : undefined,
              locked: (DTO: Data) => isIdle(field.path, DTO),
            })),
        }))
        .filter(({ fields }) => fields.length),
    }))
    .filter(({ groups }) => groups.length);
}
