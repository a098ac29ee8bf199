import { ZeroIfNull } from '../../core/session/values.ts';
import type { Data } from '../../kit/data.ts';

/*
 * Check boxes for which some forms of a report have no place: a line for all bills of a customer cannot tell the number of an
 * order. The dialog keeps them where they are, and closed.
 */

type Form = (DTO: Data) => boolean;
const type =
  (texts: RegExp): Form =>
  ({ RegisterType }) =>
    texts.test(RegisterType ?? '');

const idle: [fields: string, form: Form][] = [
  // Registers: whole bills always tell the GST number, their lines and summaries know little of the bill.
  ['ShowTINNumber', type(/^(General Register|Un-Printed Voucher List|Daily .*|Monthly .*)$/)],
  [
    'ShowOtherDetails ShowSalesPerson ShowTotalQty ShowTime ShowPrintCount ShowProfits ShowAllDiscounts ShowAdjustment',
    type(/^(Detailed Register|Columnar \(.*|Daily .*|Monthly .*)$/),
  ],
  ['ShowProductDetails', type(/^(Detailed Register|Daily .*|Monthly .*)$/)],
  [
    `ShowMobileNo ShowDiscount ShowRefNo ShowVoucherType ShowBillingAddress ShowShippingAddress ShowStateName
     ShowDailyTotal ShowMonthlyTotal ShowVoucherTypeTotal ShowAccountWiseTotal ShowSalesmanWiseTotal`,
    type(/^(Daily|Monthly) .*$/),
  ],

  [
    `ShowRunningTotal ShowTotalQty ShowRemarks ShowPONo ShowDCNo ShowSalesPerson ShowSubGroupWise ShowGrouped
     ShowPhoneDetails ShowAdjustment ShowProductDetails ShowUnadjustedEntriesAsOnAccount`,
    ({ SummaryOn }) => SummaryOn === 'Summary',
  ],
  ['ShowPhoneDetails ShowCityName SortByCityName', ({ Status_Sort }) => Status_Sort === 'Summary'],
  [
    `ShowOpeningStock ShowGoodsInward ShowGoodsOutward ShowClosingStock ShowProfits ShowRackDetails ShowPendingDespatchQty
     ShowProductCode ShowProductPacking WithWarehouse ShowHSN ShowQty ShowRate ShowAmount ShowGrouped
     ShowProductRegionalName`,
    type(/^(Nil Stock Summary|Columnar Warehouse Wise|Batch Wise Stock.*)$/),
  ],
  ['ShowOpeningStock ShowGoodsInward ShowGoodsOutward ShowClosingStock', type(/^Detailed Stock Summary$/)],
  ['IncludeNilStock', type(/^(Detailed Stock Summary|Nil Stock Summary|Columnar Warehouse Wise)$/)],
  ['ExcludeStockTransferEntries', type(/^(Nil Stock Summary|Columnar Warehouse Wise)$/)],
  ['AffectOrders', type(/^Batch Wise Stock.*$/)],
  ['ShowDamageStock', type(/^Damage Stock Summary$/)],
  // Ledgers and stock registers: a month or a day adds up its entries, and tells nothing that is said of each.
  [
    `ShowTime ShowBillwise ShowRemarks ShowProductDetails ShowPONo ShowForexColumns ShowForexRates
     ShowRate WithWarehouse ShowBatch ShowAlternateUnit ShowTaxAmount ShowHSN`,
    ({ ReportView }) => ZeroIfNull(ReportView) > 0,
  ],
];

const forms = Map.groupBy(
  idle.flatMap(([fields, form]) => fields.split(/\s+/).map((field) => ({ field, form }))),
  ({ field }) => field,
);

/** Whether an option has nothing to say in the form that the parameters of a report choose. */
export const isIdle = (field: string, DTO: Data): boolean => !!forms.get(field)?.some(({ form }) => form(DTO));
