import {
  all,
  any,
  balances,
  closing,
  company,
  flag,
  gold,
  index,
  is,
  not,
  off,
  on,
  opening,
  partyLists,
  screen,
  silver,
  status,
} from '../conditions.ts';
import { type Layout, where } from '../layout.ts';
import { besideBills } from './runs.ts';

/** Balances of an account in a metal. */
const balancesIn = (metal: 'Gold' | 'Silver') => [
  where(opening, `${metal}OpeningDr+`, `${metal}OpeningCr+`),
  where(closing, `${metal}ClosingDr+`, `${metal}ClosingCr+`),
  where(on('ShowTransactions'), `${metal}NetOpening+`, `${metal}Debit+`, `${metal}Credit+`, `${metal}NetClosing+`),
];

const ages = ([1, 2, 3, 4, 5] as const).map((age) => `Age${age}Amount+` as const);
/** What is open of a bill in money, gold and silver, by its age where that was asked. */
const openByAge = [
  where(on('ShowAgeing'), ...ages),
  where(gold, 'GoldBalance+'),
  where(all(on('ShowAgeing'), gold), ...ages.map((age) => `Gold${age}` as const)),
  where(silver, 'SilverBalance+'),
  where(all(on('ShowAgeing'), silver), ...ages.map((age) => `Silver${age}` as const)),
];

/** When an entry of a ledger was written. A month or a day says so in its description. */
const dayOfEntry = where(off('ReportView'), where(off('ShowTime'), 'VouDate'), where(on('ShowTime'), 'VouTime$2'));

/** What people ask for beside the entries of a ledger. A month or a day has none of it. */
const besideEntries = where(
  off('ReportView'),
  where(any(on('ShowForexColumns'), on('ShowForexRates')), 'Currency'),
  where(on('ShowForexColumns'), 'ForexAmount'),
  where(on('ShowForexRates'), 'ForexRate'),
  where(on('ShowPONo'), 'PONo'),
  where(on('ShowProductDetails'), 'ProductDetails'),
);

/** What lies in the groups of a ledger, one inside the other. */
const ledgerLevels = [
  where(on('ShowMonthlyTotal'), 'Month@MonthGrouped'),
  where(on('ShowDailyTotal'), 'Day@DayGrouped'),
  where(on('ShowLedgerVoucherTypeWise'), 'VoucherType@VoucherTypeGrouped'),
  where(on('ShowAccountGroupTotal'), 'GroupName@AccountGroupGrouped'),
];

/** Books and balances. */
export const books: readonly Layout[] = [
  {
    id: 'day book',
    when: all(flag('DayBook'), off('ShowIndianStyle')),
    groupPanel: true,
    paint: true,
    columns: ['VouDate@0', 'Description', 'VoucherType', 'DocNo', 'Debit', 'Credit'],
    phones: ['Remarks'],
    groupSums: ['Debit', 'Credit'],
  },
  {
    id: 'day book, two-sided',
    when: all(flag('DayBook'), on('ShowIndianStyle')),
    cellOpen: true,
    paint: true,
    columns: ['VouDate@0', 'Credit+', 'CreditDescription', 'Debit+', 'DebitDescription'],
  },
  {
    id: 'ledger',
    when: all(flag('Ledger'), off('ShowIndianStyle')),
    groupPanel: true,
    paint: true,
    columns: [
      where(any(on('ShowCityName'), on('ShowBillingAddress')), 'AccountName@AccountHeading'),
      dayOfEntry,
      'Description',
      where(off('ReportView'), 'DocNo'),
      'Debit+',
      'Credit+',
      'Balance$2',
      besideEntries,
      where(gold, 'GoldDebit+', 'GoldCredit+', 'GoldBalance$2'),
      where(silver, 'SilverDebit+', 'SilverCredit+', 'SilverBalance$2'),
      ...ledgerLevels,
    ],
    phones: ['Remarks'],
  },
  {
    id: 'group ledger',
    when: all(flag('GroupLedger'), off('ShowIndianStyle')),
    paint: true,
    columns: [
      'AccountName@0',
      dayOfEntry,
      'Description',
      where(off('ReportView'), 'VoucherType'),
      'Debit',
      'Credit',
      'Balance$2',
      besideEntries,
      ...ledgerLevels,
    ],
    groupSums: ['Debit', 'Credit'],
  },
  {
    id: 'ledger, two-sided',
    when: all(any(flag('Ledger'), flag('GroupLedger')), on('ShowIndianStyle')),
    cellOpen: true,
    paint: true,
    columns: ['AccountName@0', 'DebitDescription', 'Debit+', 'CreditDescription', 'Credit+'],
  },
  {
    id: 'collection book',
    when: flag('CollectionBook'),
    groupPanel: true,
    columns: [
      'VouDate',
      'DocNo',
      'Amount',
      'VoucherType',
      'DueDays',
      'DueDate',
      'ReceiptDate',
      'ReceiptNo',
      'AmountReceived',
      'SalesPerson',
      'Remarks',
      'OD',
      'Balance',
      'Days',
    ],
    totals: ['Amount', 'AmountReceived', 'Balance'],
  },
  {
    id: 'trial balance',
    when: all(balances, off('ShowIndianStyle')),
    columns: [
      where(any(not(is('Grouping', 'Alphabetical')), status('Summary')), 'GroupName@TBGrouped'),
      where(status('Detailed'), 'AccountName'),
      where(all(status('Detailed'), any(on('ShowCityName'), partyLists)), 'City'),
      where(all(status('Detailed'), any(on('ShowPhoneDetails'), partyLists)), 'PhoneNos'),
      where(opening, 'OpeningDr+', 'OpeningCr+'),
      where(closing, 'ClosingDr+', 'ClosingCr+'),
      where(on('ShowTransactions'), 'NetOpening+', 'AmountDr+', 'AmountCr+', 'NetClosing+'),
      where(gold, ...balancesIn('Gold')),
      where(silver, ...balancesIn('Silver')),
    ],
  },
  {
    id: 'trial balance, two-sided',
    when: all(balances, on('ShowIndianStyle')),
    cellOpen: true,
    paint: true,
    columns: ['Credit+', 'CreditDescription', 'Debit+', 'DebitDescription'],
  },
  {
    id: 'debtors and creditors',
    when: all(partyLists, not(balances)),
    columns: ['GroupName@0', 'AccountName', 'City', 'PhoneNos', 'ClosingDr+', 'ClosingCr+'],
  },
  {
    id: 'profit and loss',
    when: flag('ProfitLoss'),
    cellOpen: true,
    paint: true,
    columns: ['Section@0', 'DebitDescription', 'Debit', 'CreditDescription', 'Credit'],
    groupSums: ['Debit', 'Credit'],
  },
  {
    id: 'balance sheet',
    when: screen('BalanceSheet'),
    cellOpen: true,
    paint: true,
    columns: ['CreditAccountName', 'Credit$2', 'DebitAccountName', 'Debit$2'],
    totals: ['Debit', 'Credit'],
  },
  {
    id: 'open bills',
    when: all(
      screen('BillsReceivable', 'BillsPayable', 'PendingBills'),
      any(status('Detailed'), is('SummaryOn', 'Detailed')),
    ),
    columns: [
      where(index('ShowCompany'), 'Company'),
      where(index('ShowLocation'), 'Location'),
      where(on('ShowSubGroupWise'), 'SubGroup'),
      'AccountName@BillsOSGrouped',
      'SNo',
      'VouDate',
      'ReferenceNo',
      'Type',
      where(company('EnableMultiCurrency'), 'Currency', 'ForexAmount', 'ForexBalance'),
      'Amount$2+',
      where(on('ShowClearedAmount'), 'AdjustedAmount+'),
      'PDCAmount+',
      'Balance$2+',
      where(on('ShowRunningTotal'), 'RunTotal'),
      'DueDate',
      'OD',
      where(on('ShowSalesPerson'), 'SalesPerson'),
      ...besideBills,
      where(on('ShowAdjustment'), 'AdjReference'),
      where(on('ShowRemarks'), 'Remarks'),
      ...openByAge,
    ],
    phones: ['DocNo'],
  },
  {
    id: 'open bills, summary',
    when: any(
      all(screen('BillsReceivable', 'BillsPayable'), any(is('SummaryOn', 'Summary'), status('Detailed'))),
      all(screen('PendingBills'), is('SummaryOn', 'Summary')),
    ),
    columns: [
      'Company@ShowCompany',
      where(index('ShowLocation'), 'Location'),
      'SNo',
      'Name',
      'City',
      'PhoneNos',
      where(on('ShowAliasName'), 'AliasName'),
      where(on('ShowBillingAddress'), 'BillingAddress'),
      where(on('ShowAddressDetails'), 'AddressDetails'),
      'Amount+',
      where(on('ShowClearedAmount'), 'AdjustedAmount+'),
      'PDCAmount+',
      'Balance+',
      where(company('EnableMultiCurrency'), 'Currency', 'ForexBalance'),
      ...openByAge,
      'OD',
    ],
    phones: ['Bills', 'Remarks'],
  },
];
