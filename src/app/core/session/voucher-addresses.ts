/** Where a voucher type is entered: on desktops, and on phones where the phone has a screen of its own. */
const addresses: Record<string, readonly [desktop: string, phone?: string]> = {
  Sale: ['saleInvoice', 'MSaleInvoice'],
  'Sale Return': ['sales_return', 'MSales_return'],
  'Sale Challan': ['saleChallan', 'MSaleChallan'],
  'Sale Challan Return': ['sales_Challan_return', 'MSales_Challan_return'],
  'Sale Order': ['saleOrder', 'MSaleOrder'],
  'Sale Quotation': ['SaleQuotation', 'MSaleQuotation'],
  'Stock Inward': ['stock_inward', 'MStock_inward'],
  'Stock Outward': ['stock_outward', 'MStock_outward'],
  'Opening Stock': ['opening_stock', 'Mopening_stock'],
  Proforma: ['Proforma_invoice', 'MProforma_invoice'],
  Purchase: ['purchase', 'MPurchase'],
  'Purchase Return': ['purchase_return', 'MPurchase_return'],
  'Purchase Challan': ['purchase_challan', 'MPurchase_challan'],
  'Purchase Challan Return': ['purchase_chln_return', 'MPurchase_chln_return'],
  'Purchase Order': ['purchase_order', 'MPurchase_order'],
  'Purchase Quotation': ['PurchaseQuotation', 'MPurchaseQuotation'],
  Receipt: ['receipt'],
  Payment: ['payment'],
  Journal: ['journal'],
  Contra: ['contras'],
  Production: ['production'],
  'Stock Journal': ['stock_journal'],
  'Job Card': ['jobcard'],
  'Debit Note': ['debitnote'],
  'Credit Note': ['creditnote'],
  'Location Outward': ['LocationOutward', 'MLocationOutward'],
  'Location Inward': ['LocationInward', 'MLocationInward'],
  'Stock Transfer': ['stock_transfer'],
};

/** Every address that opens a voucher; the routes must know them all. */
export const voucherAddresses = [...Object.values(addresses).flat(), 'gstInward', 'gstOutward'].map(
  (path) => `/vouchers/${path}`,
);

/**
 * The address at which a voucher is opened, or undefined when its type has no screen. A journal of a point-of-sale type
 * is a GST journal; its behaviour tells inward (-1) from outward.
 */
export function voucherAddress(
  voucherType: string,
  isPOSType: boolean,
  behaviour: number,
  phone = false,
): string | undefined {
  if (voucherType === 'Journal' && isPOSType) return `/vouchers/${behaviour === -1 ? 'gstInward' : 'gstOutward'}`;
  if (phone && voucherType === 'Stock Transfer') return undefined;
  if (!Object.hasOwn(addresses, voucherType)) return undefined;
  const [desktop, onPhone = desktop] = addresses[voucherType];
  return `/vouchers/${phone ? onPhone : desktop}`;
}
