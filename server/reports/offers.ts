import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import { ProductTypes } from '../../src/app/core/constants/vocabulary.ts';
import { RegDTO } from '../../src/app/core/records/report-layout.ts';
import { RptDTO } from '../../src/app/core/records/report.ts';
import type { Data } from '../../src/app/kit/data.ts';
import type { Context } from '../context.ts';
import { moneyAccounts } from '../masters/accounts.ts';
import { dimensions } from '../masters/matrices.ts';
import { staffOf } from '../masters/users.ts';
import { damageWarehouses } from '../masters/warehouses.ts';
import type { Store } from '../store.ts';
import { dayText, today } from '../time.ts';
import { isAnalysis } from './analyses.ts';
import { everyVoucher } from './gst-reports.ts';
import { valuations } from './movements.ts';
import { isTradingRegister } from './trading.ts';

/** What can be asked on the screen of a report, and with what it begins. */
interface Offer {
  types?: readonly string[];
  status?: readonly string[];
  summary?: readonly string[];
  /** Further fields above the report, with their captions. */
  parts?: Record<string, string>;
  /** Pages of the options dialog beside those that belong to the screen itself. */
  options?: readonly ('Account' | 'Product' | 'Register' | 'Batch' | 'Outstandings')[];
  /** The entries of the menu of other views. */
  views?: readonly string[];
  /** Other parts of the layout record. */
  more?: Data;
  /** The parameters at the start. */
  DTO?: Data;
  /** Where the period begins; with the year unless given. */
  since?: 'month';
  /** The period ends with the year, not today: what is still to come counts too. */
  ahead?: true;
}

const account = { AccountName: 'Account Name' };
const product = { ProductName: 'Product Name' };
const days = { DueDays: 'Days' };

const tradingRegister: Offer = {
  types: [
    'General Register',
    'Detailed Register',
    'Columnar (Tax Wise)',
    'Columnar (Product Group Wise)',
    'Columnar (Product Category Wise)',
    'Columnar (Product Brand Wise)',
    'Columnar (HSN Code Wise)',
    'Columnar (Tender Summary)',
    'Daily Payment Summary',
    'Monthly Payment Summary',
    'Daily Tax Summary',
    'Daily Hourly Summary',
    'Un-Printed Voucher List',
  ],
  options: ['Account', 'Product', 'Register'],
  views: [
    'Tax Summary',
    'State Summary',
    'Country Summary',
    'City Summary',
    'Subgroup Summary',
    'Group Summary',
    'Category Summary',
    'Brand Summary',
    'Product Summary',
    'Account Summary',
    'Voucher Types Summary',
    'Sales Person Summary',
    'Group/Product Summary',
    'Brand/Product Summary',
    'Warehouse Summary',
    'e-Way Summary',
    'Ledger Entries',
  ],
  more: { IsTradingRegister: 1 },
  DTO: { Status_Sort: 'Date,Invoice No' },
  since: 'month',
};

const trades = ['Sale', 'Purchase', 'Sale Order', 'Purchase Order', 'Sale Challan', 'Purchase Challan', 'Proforma'];
const analysis: Offer = {
  status: ['Summary', 'Detailed'],
  parts: { VoucherType: 'Voucher Type' },
  options: ['Account', 'Product', 'Register'],
  more: { IsTradingAnalysis: 1, VoucherTypeCombo: trades.map((VoucherType) => ({ VoucherType })) },
  DTO: { VoucherType: 'Sale' },
};

const money: Offer = {
  types: ['All Entries', 'Account Summary', 'Detailed'],
  parts: account,
  options: ['Account'],
  since: 'month',
};
const entries: Offer = { options: ['Account'], since: 'month' };
const postDated: Offer = { types: ['Pending Vouchers', 'Passed Vouchers', 'All Vouchers'], parts: account };
const byAccounts: Offer = { types: ['Detailed', 'Daily Summary', 'Account Summary'], options: ['Account'] };
const statement: Offer = { more: { LayoutOptionsVisible: false } };
const bills: Offer = {
  summary: ['Summary', 'Detailed'],
  parts: account,
  options: ['Account', 'Outstandings'],
  DTO: { Status_Sort: 'Amount Wise', Vouchers: 'All', ShowGrouped: true },
};
const orders: Offer = {
  types: ['Voucher Wise Details', 'Product Wise Details', 'Product Summary'],
  parts: account,
  options: ['Account', 'Product'],
};
const challans: Offer = { ...orders, types: ['Voucher Wise Details', 'Product Wise Details'] };
const balances: Offer = { options: ['Account'], DTO: { Grouping: 'Alphabetical', ReportType: 'Closing' } };
const stock: Offer = { options: ['Product'] };
const batch: Offer = { options: ['Product', 'Batch'], DTO: { ShowQty: true } };
const people: Offer = { types: ['All'], options: ['Account'] };

const entriesOfAccounts = { Vouchers: 'All Vouchers', ShowOpeningBalance: true };

const offers: Partial<Record<Screen, Offer>> = {
  Ledger: { parts: account, views: ['Pending Bills'], DTO: entriesOfAccounts },
  GroupLedger: { options: ['Account'], DTO: entriesOfAccounts },
  TrialBalance: {
    ...balances,
    status: ['Detailed', 'Summary'],
    DTO: { Grouping: 'Scheduled Trial Balance', ReportType: 'Closing' },
  },
  DebtorsList: { ...balances, DTO: { ...balances.DTO, Status_Sort: 'Detailed' } },
  CreditorsList: { ...balances, DTO: { ...balances.DTO, Status_Sort: 'Detailed' } },
  DayBook: { since: 'month', DTO: { ShowBankEntries: true, ShowCreditEntries: true, ShowJournalEntries: true } },
  CollectionBook: { parts: account },
  CollectionRegister: { options: ['Account'] },
  ProfitLoss: statement,
  EstimatedProfitLoss: statement,
  BalanceSheet: statement,
  BillsReceivable: bills,
  BillsPayable: bills,
  PendingBills: { ...bills, summary: ['Detailed', 'Summary'] },
  PaymentReminder: { options: ['Account', 'Outstandings'] },

  ReceiptRegister: money,
  PaymentRegister: money,
  ChequeReturnRegister: money,
  JournalRegister: entries,
  ContraRegister: entries,
  DebitNotesRegister: money,
  CreditNotesRegister: money,
  PDCReceiptRegister: postDated,
  PDCPaymentRegister: postDated,
  IncomeAnalysis: byAccounts,
  ExpensesAnalysis: byAccounts,
  DepreciationChart: {
    parts: { VouDate: 'Entry Date' },
    more: { LayoutUpdateVisible: true, CmdUpdateText: 'Pass Entries' },
  },
  ContractAnalysis: {
    types: ['All Charges', 'Pending Analysis'],
    parts: { SelectAll: '', SendSMS: '', EMail: '' },
    options: ['Account'],
    ahead: true,
  },
  SmartContractAnalysis: { ahead: true },
  InterestCalculation: {
    parts: { ...account, SearchValue: 'Rate %', ProductWise: '' },
    more: { ChkProductwiseText: 'Apply One Rate To All' },
    DTO: { SearchValue: '18', ChkProductWise: true },
  },

  PendingSalesOrder: orders,
  PendingPurchaseOrder: orders,
  PendingSalesChallan: challans,
  PendingPurchaseChallan: challans,

  StockSummary: {
    types: [
      'Closing Stock Summary',
      'Detailed Stock Summary',
      'Nil Stock Summary',
      'Columnar Warehouse Wise',
      'Batch Wise Stock',
      'Batch Wise Stock (Opening)',
      'Damage Stock Summary',
    ],
    options: ['Product'],
    DTO: {
      ShowClosingStock: true,
      ShowQty: true,
      ShowRate: true,
      ShowAmount: true,
      PrimaryColumn: 'Group',
      DefaultUnit: 'Both',
    },
  },
  StockRegister: { parts: product, DTO: { Vouchers: 'All Vouchers', ShowRate: true } },
  StockAndSales: stock,
  StockAgeingAnalysis: batch,
  ExpiryStockList: batch,
  BatchList: batch,
  BatchMovement: {
    ...batch,
    status: ['All', 'Pending', 'Sold (Sale+DC)'],
    parts: { ProductWise: '' },
    more: { ChkProductwiseText: 'Product Summary' },
  },
  TrackReport: { ...batch, parts: { ...product, ProductWise: '' }, more: { ChkProductwiseText: 'Product Summary' } },
  ReorderStatus: {
    types: ['On Turnover', 'On Minimum Qty', 'On Miximum Qty'],
    options: ['Product'],
    DTO: { ShowMRP: true, ShowPurchaseOrderQty: true },
  },
  NonMovingProducts: { parts: days, options: ['Product'], DTO: { DueDays: 30 } },
  StockInTransit: { options: ['Product'] },
  StockJournalRegister: { types: ['All Entries', 'Show Inward Entries Only', 'Show Outward Entries Only'] },

  GSTReports: { types: ['GSTR-1', 'GSTR-2', 'Mismatch / Exceptions'], since: 'month' },
  GSTForm3B: { more: { LayoutApproveVisible: true, CmdApproveText: 'Mismatches' }, since: 'month' },
  GSTDetails: { types: ['GSTR-1', 'GSTR-2'], DTO: { ReportType: everyVoucher }, since: 'month' },
  GSTInwardRegister: entries,
  GSTOutwardRegister: entries,

  AccountList: {
    types: ['Complete List', 'Address Book', 'Credit Days/Limit', 'GST Details', 'Duplicate Mobile', 'Unused Accounts'],
    more: { CmdEfilingText: 'E-Filing' },
    options: ['Account'],
  },
  ProductList: {
    types: ['Complete List', 'Rate List', 'Unused Products'],
    status: ['All', 'In Stock'],
    options: ['Product'],
    DTO: { ShowPurchaseRate: true, ShowCostRate: true, ShowSalesRate: true, ShowMRP: true },
  },
  SalespersonAddressReport: people,
  NewCustomers: { options: ['Account'] },
  NewVendors: { options: ['Account'] },
  NoSalesCustomers: { parts: days, options: ['Account'], DTO: { DueDays: 30 } },
  CreditLimitExceededCustomers: { options: ['Account'] },

  TopNReports: {
    types: ['Customers', 'Products', 'Product Groups', 'Cities'],
    status: ['Top', 'Bottom'],
    parts: { DueDays: 'Number' },
    DTO: { DueDays: 10 },
  },
  TradingHistory: {
    ...analysis,
    status: undefined,
    parts: { ...analysis.parts, ...account, ...product },
    more: { VoucherTypeCombo: analysis.more!.VoucherTypeCombo },
  },
  VendorPerformance: {
    types: [
      'Vendor Summary',
      'City Summary',
      'Product Summary',
      'City (Vendor Wise)',
      'Vendor (Bill Wise)',
      'Vendor (Product Wise)',
      'City (Product Wise)',
    ],
    parts: account,
  },
  VendorStockAndSales: { parts: account },
  SmartDebtorAnalysis: { parts: { ProductWise: '' }, more: { ChkProductwiseText: 'Sales Person Wise' } },
  SmartCreditorsAnalysis: { parts: { ProductWise: '' }, more: { ChkProductwiseText: 'Sales Person Wise' } },

  UserActionLog: { since: 'month' },
  SearchEngine: { parts: { SearchValue: 'Search For' } },
  ExceptionsReport: {
    types: [
      'Vouchers Printed More Than Once',
      'Vouchers Edited More Than Once',
      'Cancelled Vouchers',
      'Voucher Date Vs Log Date',
      'Bill Discount More Than',
      'Negative Stock Products',
      'Product Discount More Than',
      'Sold Less Than Cost Rate',
      'Sales Rate Variance From Product Master Rate',
      'Challan Vs Voucher Rate Variance',
      'Unadjusted Voucher References',
      'Duplicate Cheque Nos',
      'Cheques Printed More Than Once',
    ],
    parts: { SearchValue: 'More Than %' },
  },
};

const offerFor = (name: Screen): Offer =>
  offers[name] ?? (isTradingRegister(name) ? tradingRegister : isAnalysis(name) ? analysis : {});

const entry = (ComboName: string, index: number) => ({ ComboID: index + 1, ComboName });

/** What businesses call the texts that people type into rows, as `BDCustom1` and so on. Two series may call one differently. */
export function rowCaptions(store: Store): Data {
  const settings = store.list('VoucherSettings');
  const told = Array.from({ length: 10 }, (_, n): [string, string] => {
    const captions = settings.map((own) => String(own[`DetailCustom${n + 1}`] ?? '').trim()).filter(Boolean);
    return [`BDCustom${n + 1}`, [...new Set(captions)].join(' / ')];
  });
  return Object.fromEntries(told.filter(([, caption]) => caption));
}

/** The layout record of a screen and the parameters with which it begins. */
export function offerOf(name: Screen, asked: Data, context: Context): { RDTO: Data; RegDTO: Data } {
  const { store, place } = context;
  const {
    types = [],
    status = [],
    summary = [],
    parts = {},
    options = [],
    views = [],
    more,
    DTO,
    since,
    ahead = false,
  } = offerFor(name);
  const now = today();
  const [first, last] = [`${place.year}-04-01`, `${place.year + 1}-03-31`];
  const to = now < last && !ahead ? now : last;
  const from = since === 'month' ? `${to.slice(0, 8)}01` : first;
  const lists = (kind: string) => store.list(kind);
  const hasDamage = damageWarehouses(store).length > 0;
  return {
    RDTO: {
      ...RptDTO(),
      ...asked,
      ValuationBy: valuations[0],
      ShowODOnDueDate: true,
      ...DTO,
      ScreenID: idOf(name),
      FromDate: dayText(from),
      ToDate: dayText(to),
      VouDate: dayText(to),
    },
    RegDTO: {
      ...RegDTO(),
      RegisterTypeCombo: types.filter((type) => hasDamage || !type.startsWith('Damage')),
      StatusCombo: status,
      SummaryCombo: summary,
      SummaryButtonCombo: views.map(entry),
      LayoutRegisterTypeVisible: !!types.length,
      LayoutRegisterTypeText: 'Register Type',
      LayoutStatusVisible: !!status.length,
      LayoutStatusText: 'Status',
      LayoutSummaryOnVisible: !!summary.length,
      LayoutSummaryOnText: 'Summary On',
      LayoutOptionsVisible: true,
      OptionTradingCustomFields: isTradingRegister(name),
      ...rowCaptions(store),
      ...Object.fromEntries(dimensions(store).map(({ Slot, ComboType }) => [`Matrix${Slot}`, ComboType])),
      LayoutDateRangeVisible: true,
      LayoutOtherViewsVisible: !!views.length,
      ...Object.fromEntries(
        Object.entries(parts).flatMap(([part, caption]) => [
          [`Layout${part}Visible`, true],
          [`Layout${part}Text`, caption],
        ]),
      ),
      ...Object.fromEntries(options.map((page) => [`Option${page}`, true])),
      ValuationMethodCombo: valuations,
      ProductTypesCombo: Object.values(ProductTypes),
      SalesPersonCombo: staffOf(store),
      CashBankAccountCombo: moneyAccounts(store),
      TransportCombo: lists('Transport'),
      ...more,
    },
  };
}
