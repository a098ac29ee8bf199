import { idOf, type Screen } from '../../src/app/core/constants/screens.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { listOf } from '../../src/app/shared/dialogs/search-kinds.ts';
import { pagesOf } from '../../src/app/shared/report/option-pages.ts';
import { companyVariables } from '../company.ts';
import type { Context } from '../context.ts';
import { damageWarehouses } from '../masters/warehouses.ts';
import { isAnalysis } from './analyses.ts';
import { isTradingRegister } from './trading.ts';

/*
 * The options dialog has some 300 fields, and each stands wherever its page does. Those that a report does not know are left
 * out here, and so is a box that looks for entries of a list as long as nobody made any.
 */

const words = (text: string) => text.trim().split(/\s+/);

/** Fields that no report knows yet. Whoever gives one a meaning takes it out. */
const unknown = words(`
  SelectedTaxClassNames SelectedCostCenterNames SelectedReasonNames
  ShowAttachments ShowReturnedGoods ShowCustomDetails ShowInQuintals ShowAlternateUnit
`);

type Test = (name: Screen) => boolean;
const oneOf =
  (...names: Screen[]): Test =>
  (name) =>
    names.includes(name);
const not =
  (...tests: Test[]): Test =>
  (name) =>
    !tests.some((fits) => fits(name));
const any =
  (...tests: Test[]): Test =>
  (name) =>
    tests.some((fits) => fits(name));

const masters = oneOf('AccountList', 'ProductList', 'SalespersonAddressReport');
const bills = oneOf('BillsReceivable', 'BillsPayable', 'PendingBills', 'SmartOutstandingAnalysis');
const reminders = oneOf('PaymentReminder');
const parties = oneOf('DebtorsList', 'CreditorsList');
/** A return is about the whole company. */
const returns = oneOf('GSTForm3B');
const analyses = any(isAnalysis, oneOf('TradingHistory'));

const batchList = oneOf('BatchList');
const batchMovement = oneOf('BatchMovement');
const track = oneOf('TrackReport');
const lyingBatches = any(batchList, batchMovement, oneOf('StockAgeingAnalysis', 'ExpiryStockList'));
const stock = any(
  lyingBatches,
  track,
  oneOf('StockSummary', 'StockRegister', 'StockAndSales', 'ReorderStatus', 'NonMovingProducts', 'StockJournalRegister'),
  oneOf('SmartStockSummaryAnalysis', 'SmartClosingStockAnalysis', 'SmartBatchMovementAnalysis'),
);

const invoices = oneOf('SalesRegister', 'PurchaseRegister');
const orders = oneOf('SalesOrderRegister', 'PurchaseOrderRegister');
const plans = any(orders, oneOf('ProformaRegister', 'SalesQuotationRegister', 'PurchaseQuotationRegister'));
const transfers = oneOf('StockTransferRegister');
const posted = any(analyses, invoices, oneOf('SalesReturnRegister', 'PurchaseReturnRegister'));

/** Fields that stand on the pages of more reports than know them. Where several lines name a field, all must agree. */
const known: [fields: string, knows: Test][] = [
  ['FromDate ToDate SelectedCompanyNames SelectedLocationNames', not(masters)],
  ['FromDate', not(bills, reminders, lyingBatches, oneOf('NonMovingProducts'))],
  ['SelectedUserNames SelectedLocationNames', not(returns)],
  ['SelectedUserNames', not(masters, stock)],
  ['SelectedWarehouseNames', any(stock, isTradingRegister, analyses, oneOf('TopNReports', 'BusinessSummary'))],

  // The page of the registers: analyses know its filters only.
  [
    `Status_Sort ShowProductDetails ShowOtherDetails ShowSalesPerson ShowTINNumber ShowMobileNo ShowTotalQty ShowDiscount
     ShowRefNo ShowVoucherType ShowTime ShowBillingAddress ShowShippingAddress ShowPrintCount ShowStateName ShowAllDiscounts
     ShowIncludeReturns ShowAdjustment ShowDailyTotal ShowMonthlyTotal ShowVoucherTypeTotal ShowAccountWiseTotal
     ShowSalesmanWiseTotal`,
    not(analyses),
  ],
  ['ShowIncludeReturns DCConvertedBills', invoices],
  ['DeliveryStatusIDs ShowUnDeliveredOnly', orders],
  ['SelectedToLocationNames SelectedToWarehouseNames', transfers],
  ['SelectedRegisterTradingAccounts', posted],
  ['StockStatus', not(plans)],
  ['ShowProfits', not(oneOf('TradingHistory'), batchList, track, oneOf('StockAgeingAnalysis', 'ExpiryStockList'))],

  // Debtors and creditors are parties anyway, and each stands there with city and telephone.
  ['ShowPhoneDetails ShowCityName ShowDrsAndCrsSummary ExcludeIncomeAndExpenses', not(parties)],

  // Open bills have no rate and no discount. Reminders are a plain list of those that are late.
  ['SalesRate SalesRateTo ShowDiscount', not(bills, reminders)],
  [
    `ShowClearedAmount ShowClearedInvoices ShowRemarks ShowSalesPerson ShowSubGroupWise ShowGrouped ShowAdjustment ShowAgeing
     Age1 Age2 Age3 Age4 AffectPDCCheques ShowODBillsOnly ShowAllBillsOfOD ShowUnadjustedEntriesAsOnAccount ShowODOnDueDate HideNILBalanceLedgers`,
    not(reminders),
  ],

  // Bill lists have a column for the cheques at hand.
  ['ShowPDCEntries', oneOf('Ledger', 'GroupLedger')],

  // The page of the batches
  ['StockValuationMethod ShowAgeing Age1 Age2 Age3 Age4 ShowQty ShowAmount', not(batchList, track)],
  ['BatchReportType ShowNegativeEntriesOnly WithWarehouse', not(track)],
  // The list of batches always has their categories.
  ['ShowBatchCategory', not(track, batchList)],
  ['ShowProductImage', any(batchList, batchMovement)],
  ['WithWarehouse', not(batchList, oneOf('StockAgeingAnalysis', 'ExpiryStockList'))],
];

/** The fields on the pages of a report that it does not know. `hasChoices` tells whether a list has entries to choose from. */
export function notOffered(
  name: Screen,
  RegDTO: Data,
  { store, place }: Context,
  hasChoices: (list: string) => boolean,
): string[] {
  const left = new Set(unknown);
  for (const [fields, knows] of known) if (!knows(name)) for (const field of words(fields)) left.add(field);
  const company = companyVariables(store, place);
  if (!isOn(company.HavingBatchProducts)) for (const field of ['ShowBatch', 'SortByBatch']) left.add(field);
  if (!isOn(company.EnableMultipleWarehouse)) left.add('WithWarehouse');
  if (!damageWarehouses(store).length) left.add('ShowDamageStock');
  if (!store.has('Document')) left.add('ShowProductImage');
  if (!isOn(company.EnableMultiCurrency)) for (const field of ['ShowForexColumns', 'ShowForexRates']) left.add(field);
  if (!isOn(company.EnableMultipleUnit) || isOn(company.ShowPrimaryUnitInInventory)) left.add('DefaultUnit');

  const fields = pagesOf(idOf(name), RegDTO, false).flatMap(({ groups }) => groups.flatMap((group) => group.fields));
  return fields
    .filter(({ path, kind, several }) => left.has(path) || (several && !hasChoices(listOf(String(kind)))))
    .map(({ path }) => path);
}
