import type { Screen } from '../../src/app/core/constants/screens.ts';

/** What a kind of voucher does: goods leave (1) or come in (-1), and whether it posts to the ledger and moves stock. */
export interface VoucherKind {
  name: string;
  screen: Screen;
  behaviour: 1 | -1;
  ledger?: boolean;
  stock?: boolean;
  /** Only money moves: there are no item rows. */
  money?: boolean;
  /** No party, prices or taxes: goods only change their place. */
  internal?: boolean;
  /** The screens that go on with a voucher of this kind; two of them are chosen between by the person. */
  next?: number;
}

const item = (name: string, screen: Screen, behaviour: 1 | -1, more: Partial<VoucherKind> = {}): VoucherKind => ({
  name,
  screen,
  behaviour,
  ...more,
});
const both = { ledger: true, stock: true };
const stock = { stock: true };
const money = { ledger: true, money: true };

/** Every voucher type that can be entered, as the server spells it. */
export const voucherKinds: Record<string, VoucherKind> = {
  Sale: item('GST Invoice', 'Sales', 1, both),
  'Sale Return': item('Sales Return', 'SalesReturn', -1, both),
  'Sale Challan': item('Delivery Note', 'SalesChallan', 1, { ...stock, next: 11111 }),
  'Sale Challan Return': item('Delivery Return', 'SalesChallanReturn', -1, stock),
  'Sale Order': item('Sales Order', 'SalesOrder', 1, { next: 1 }),
  'Sale Quotation': item('Quotation', 'SalesQuotation', 1, { next: 11111 }),
  Proforma: item('Proforma Invoice', 'ProformaInvoice', 1, { next: 1 }),
  Purchase: item('Purchase', 'Purchase', -1, both),
  'Purchase Return': item('Purchase Return', 'PurchaseReturn', 1, both),
  'Purchase Challan': item('Receipt Note', 'PurchaseChallan', -1, { ...stock, next: 2 }),
  'Purchase Challan Return': item('Receipt Note Return', 'PurchaseReturnChallan', 1, stock),
  'Purchase Order': item('Purchase Order', 'PurchaseOrder', -1, { next: 2 }),
  'Purchase Quotation': item('Purchase Quotation', 'PurchaseQuotation', -1, { next: 22222 }),
  'Stock Inward': item('Stock Inward', 'StockInward', -1, stock),
  'Stock Outward': item('Stock Outward', 'StockOutward', 1, stock),
  'Opening Stock': item('Opening Stock', 'OpeningStock', -1, { ...stock, internal: true }),
  'Stock Transfer': item('Stock Transfer', 'StockTransfer', 1, { ...stock, internal: true }),
  'Location Outward': item('Location Outward', 'LocationOutward', 1, { ...stock, internal: true }),
  'Location Inward': item('Location Inward', 'LocationInward', -1, { ...stock, internal: true }),
  Receipt: item('Receipt', 'Receipts', -1, money),
  Payment: item('Payment', 'Payments', 1, money),
  Journal: item('Journal', 'Journal', 1, money),
  Contra: item('Contra', 'Contras', 1, money),
  'Debit Note': item('Debit Note', 'DebitNotes', 1, money),
  'Credit Note': item('Credit Note', 'CreditNotes', -1, money),
};

/** Whether goods have the price that the business pays for them. */
export const isBuying = (type: string): boolean => /^(Purchase|Stock Inward|Opening Stock)/.test(type);

export const kindOfVoucher = (type: string): VoucherKind => voucherKinds[type] ?? item(type, 'Sales', 1);
