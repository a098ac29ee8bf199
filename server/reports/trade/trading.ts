import type { VoucherType } from '../../../src/app/core/constants/vocabulary.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { ids } from '../../basics/values.ts';
import { setup } from '../../masters/business/settings.ts';
import { addressLines, addressOf } from '../../masters/parties/addresses.ts';
import { goodsInWords, sessionsOf, settlementsOf, warehousesOf } from '../accounts/bill-details.ts';
import { forexOf } from '../accounts/forex.ts';
import { batchRecords, saidByBatches } from '../shared/batch-records.ts';
import { withCharges } from '../shared/bill-shares.ts';
import { inColumns } from '../shared/column-registers.ts';
import {
  account,
  type Entries,
  type Entry,
  goods,
  inPeriod,
  options,
  type Options,
  parties,
  product,
  warehouses,
} from '../shared/entry.ts';
import { unprinted } from '../shared/filters.ts';
import { paymentsIn } from '../shared/payments.ts';
import { only, type Report, type Request, round, withNumbers } from '../shared/request.ts';
import { linesOf, plain, tradeIn, withTotals } from '../shared/voucher-registers.ts';

/** The trade that a report is about: sales less returns, unless another voucher type is asked for. */
export const tradeOf = ({ DTO }: Request): string[] => {
  const type = DTO.VoucherType || 'Sale';
  return type === 'Sale' || type === 'Purchase' ? [type, `${type} Return`] : [type];
};

/** What the register shows of it: returns only where they were asked for. */
export const shownTrade = (request: Request): string[] =>
  isOn(request.DTO.ShowIncludeReturns) ? tradeOf(request) : tradeOf(request).slice(0, 1);

const by =
  (...fields: string[]) =>
  (one: Data, other: Data): number => {
    const field = fields.find((name) => one[name] !== other[name]);
    return !field ? 0 : one[field] < other[field] ? -1 : 1;
  };
/** The orders that the options offer. */
const orders: Record<string, (one: Data, other: Data) => number> = {
  'Date,Invoice No': by('day', 'VouID'),
  'Date,Bill Type': by('day', 'BillType'),
  'Account,Date,Invoice No': by('AccountName', 'day', 'VouID'),
  'Amount,Date': by('Amount', 'day'),
};

/** The lines of a bill with their quantities as it says them, also where it counts below zero. */
const asWritten = ({ lines, back }: Data): Data[] =>
  back ? lines.map((line: Data) => ({ ...line, Qty: -line.Qty })) : lines;

/** What was settled of a bill, and what is open, for the part of it that counts. */
const ofPart = (settled: Data | undefined, part = 1): Data | undefined =>
  settled && {
    ...settled,
    AdjustedAmount: round(settled.AdjustedAmount * part),
    Balance: round(settled.Balance * part),
  };

/** What else a register shows of a bill, read only where it was asked for; its goods where it comes with its lines. */
function withDetails(request: Request, vouchers: Data[]): Data[] {
  const { DTO, context } = request;
  const shown = vouchers.map(({ VouID }) => VouID as number);
  const goods = isOn(DTO.ShowProductDetails);
  const settled = isOn(DTO.ShowAdjustment) ? settlementsOf(context, shown) : undefined;
  const paymentsOf = settled && paymentsIn(request, vouchers);
  const addressed = isOn(DTO.ShowBillingAddress) || isOn(DTO.ShowShippingAddress);
  const sessions = isOn(setup(context.store).Company.EnableSessionsAndDayClosing) && sessionsOf(context, shown);
  if (!goods && !settled && !addressed && !sessions && !isOn(DTO.ShowRefNo)) return vouchers;
  return vouchers.map((voucher) => {
    const { BMDTO = {}, BMDDTO = {} } = voucher.records;
    const party = addressed && context.store.get('Account', voucher.AccountID);
    const addressText = (id: unknown) =>
      addressLines(addressOf(party || {}, id))
        .filter(Boolean)
        .join(', ');
    return {
      ...voucher,
      Reference: BMDDTO.Reference ?? '',
      ...(sessions && sessions.get(voucher.VouID)),
      ...(party && {
        BillingAddress: addressText(BMDTO.BillingAddressID),
        ShippingAddress: addressText(BMDTO.ShippingAddressID),
      }),
      ...(goods && voucher.lines && { ProductDetails: goodsInWords(asWritten(voucher)) }),
      ...(paymentsOf && {
        AmountReceived: paymentsOf(voucher).received,
        ...ofPart(settled.get(`${voucher.AccountID} ${voucher.VouID}`), voucher.part),
      }),
    };
  });
}

/** Says of bills or of lines in which warehouses their goods lay. The head tells it of what moved none, and of transfers. */
export function nameWarehouses({ DTO, context }: Request, rows: readonly Data[]): void {
  const idsOf = ({ lines, BillingID }: Data): unknown[] => lines?.map((line: Data) => line.BillingID) ?? [BillingID];
  const warehouses = warehousesOf(context, rows.flatMap(idsOf), ids(DTO.WarehouseIDs));
  for (const row of rows) {
    const names = new Set(idsOf(row).flatMap((id) => warehouses.get(id) ?? []));
    if (names.size && !row.ToWarehouse) row.Warehouse = [...names].join(', ');
  }
}

const register: Report = (request) => {
  const { DTO } = request;
  const type = String(DTO.RegisterType).toLowerCase();
  const inOrder = (rows: Data[]) => rows.sort(orders[DTO.Status_Sort] ?? (() => 0));
  const vouchers = tradeIn(request, shownTrade(request)).map((voucher): Data => ({
    ...voucher,
    VoucherType: voucher.Series,
    BillType: voucher.records.BMDTO?.BillType,
  }));
  if (type === 'detailed register') {
    const lines = withCharges(request, linesOf(request, inOrder(withDetails(request, vouchers))));
    nameWarehouses(request, lines);
    const batches = batchRecords(request.context, new Set(lines.map(({ BatchID }) => BatchID)));
    const said = saidByBatches(request.context);
    return plain(
      lines.map(({ Charges, ...line }) => ({
        ...line,
        ...said(batches.get(line.BatchID) ?? {}),
        Expenses: Charges,
        Amount: line.NetAmount,
      })),
    );
  }
  const bills = inOrder(withDetails(request, withTotals(request, vouchers)));
  const columns = inColumns(request, type, bills);
  if (!columns) nameWarehouses(request, bills);
  return plain(columns ?? withNumbers(bills));
};

const history: Report = (request) => {
  const vouchers = tradeIn(request, tradeOf(request));
  const forex = forexOf(
    request.context,
    vouchers.map(({ VouID }) => VouID),
  );
  return plain(withCharges(request, linesOf(request, vouchers))).map((line) => ({
    ...line,
    Expenses: line.Charges,
    ...forex(line.VouID, {}),
    GroupName: line.Group,
    // What a piece of jewellery weighs besides its metal.
    StoneWeight: roundTo(line.GrossWeight - line.NetWeight, 4),
    ProdDisc: line.DiscountAmount,
    ProdSchm: line.SchemeAmount,
    CashDisc: line.CDAmount,
    SplDisc: line.SPDAmount,
    NetRate: line.Qty ? round(line.NetAmount / line.Qty) : 0,
  }));
};

const freeGoods: Report = (request) =>
  plain(linesOf(request, tradeIn(request, tradeOf(request))).filter((line) => line.Free)).map(
    only('Company Location VouID VouDate DocNo AccountName ProductName Qty Free UnitName'),
  );

/** Which vouchers count. */
export const tradeFilters = options(
  `SelectedRemarks SelectedVoucherTypeNames BillType SelectedRegisterSalesPersonNames SelectedRegisterBrandNames
   SelectedRegisterTransportNames SelectedFromWarehouseNames VehicleNo LRNo Amount
   BillsFrom BillsTo ShowLRBillsOnly`,
  'Register',
);
/** By which modes they were paid. */
export const paying = options('SelectedModeOfPaymentNames', 'Register');
/** Whether they moved goods, and on which ledgers of the trade they were posted. */
export const moving = options('StockStatus', 'Register');
export const posting = options('SelectedRegisterTradingAccounts', 'Register');

const columnsOfBills = options(
  `Status_Sort ShowProductDetails ShowOtherDetails ShowSalesPerson ShowTINNumber ShowMobileNo ShowTotalQty ShowDiscount
   ShowRefNo ShowVoucherType ShowTime ShowBillingAddress ShowShippingAddress ShowPrintCount ShowStateName ShowProfits
   ShowAllDiscounts ShowAdjustment ShowDailyTotal ShowMonthlyTotal ShowVoucherTypeTotal ShowAccountWiseTotal
   ShowSalesmanWiseTotal`,
  'Register',
);
const textsOfRows = options(
  Array.from({ length: 10 }, (_, n) => `SelectedBDCustom${n + 1}Names`).join(' '),
  'TradingCustomFields',
);
const billed = options('ShowIncludeReturns DCConvertedBills', 'Register');
const delivering = options('DeliveryStatusIDs ShowUnDeliveredOnly', 'Register');
const transferring = options('SelectedToLocationNames SelectedToWarehouseNames', 'Register');

/** The register of a type of voucher, with the options that only some types know. */
const registerOf = (type: VoucherType, ...own: Options[]): Entry => ({
  rows: register,
  merges: true,
  options: [...inPeriod, warehouses, parties, goods, tradeFilters, columnsOfBills, textsOfRows, ...own],
  types: [
    'General Register',
    'Detailed Register',
    'Columnar (Tax Wise)',
    'Columnar (Product Group Wise)',
    'Columnar (Product Category Wise)',
    'Columnar (Product Brand Wise)',
    'Columnar (HSN Code Wise)',
    'Columnar (Commodity Code Wise)',
    'Columnar (Tender Summary)',
    'Daily Payment Summary',
    'Monthly Payment Summary',
    'Daily Tax Summary',
    'Daily Hourly Summary',
    unprinted,
  ],
  views: [
    'Tax Summary',
    'State Summary',
    'Country Summary',
    'City Summary',
    'Subgroup Summary',
    'Group Summary',
    'Category Summary',
    'Brand Summary',
    'Division Summary',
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
  DTO: { Status_Sort: 'Date,Invoice No', VoucherType: type, ShowBatch: true },
  since: 'month',
});

const trades = ['Sale', 'Purchase', 'Sale Order', 'Purchase Order', 'Sale Challan', 'Purchase Challan', 'Proforma'];
/** The choice of a trade above a report, and the one with which it begins. */
export const choiceOfTrade = {
  parts: { VoucherType: 'Voucher Type' },
  more: { VoucherTypeCombo: trades.map((VoucherType) => ({ VoucherType })) },
  DTO: { VoucherType: 'Sale' },
};

export const tradingReports = {
  SalesRegister: registerOf('Sale', paying, moving, posting, billed),
  PurchaseRegister: registerOf('Purchase', paying, moving, posting, billed),
  SalesReturnRegister: registerOf('Sale Return', paying, moving, posting),
  PurchaseReturnRegister: registerOf('Purchase Return', paying, moving, posting),
  SalesOrderRegister: registerOf('Sale Order', paying, delivering),
  PurchaseOrderRegister: registerOf('Purchase Order', delivering),
  ProformaRegister: registerOf('Proforma'),
  SalesQuotationRegister: registerOf('Sale Quotation'),
  PurchaseQuotationRegister: registerOf('Purchase Quotation'),
  SalesChallanRegister: registerOf('Sale Challan', moving),
  SalesChallanReturn: registerOf('Sale Challan Return', moving),
  PurchaseChallanRegister: registerOf('Purchase Challan', moving),
  PurchaseReturnChallanRegister: registerOf('Purchase Challan Return', moving),
  OpeningStockRegister: { ...registerOf('Opening Stock', moving), since: 'books' },
  StockInwardRegister: registerOf('Stock Inward', moving),
  StockOutwardRegister: registerOf('Stock Outward', moving),
  StockTransferRegister: registerOf('Stock Transfer', moving, transferring),
  TradingHistory: {
    rows: history,
    options: [...inPeriod, warehouses, parties, goods, tradeFilters, paying, moving, posting],
    ...choiceOfTrade,
    parts: { ...choiceOfTrade.parts, ...account, ...product },
  },
  FreeQtyAnalysis: { rows: freeGoods, options: inPeriod, DTO: { VoucherType: 'Sale' } },
} satisfies Entries;
