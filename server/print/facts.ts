import type { Data } from '../../src/app/kit/data.ts';
import { companyAt, locationCompanyOf } from '../company.ts';
import type { Context } from '../context.ts';
import { isUnderGST } from '../masters/gst.ts';
import { seriesAt } from '../settings.ts';
import { itemsOf, type StoredVoucher } from '../vouchers/access.ts';
import { currencyOf, ownCurrency } from '../vouchers/currency.ts';
import { taxOf } from '../vouchers/pricing.ts';
import { number } from '../values.ts';

/** A voucher with all that its paper tells of it, found out once for all copies. */
export interface VoucherFacts {
  context: Context;
  voucher: StoredVoucher;
  /** The print format of the series, with titles and a declaration of its own. */
  format: Data;
  company: Data;
  party: Data;
  /** Name and messages of the series at this place. */
  series: Data;
  rows: Data[];
  amount: number;
  title: string;
  isInvoice: boolean;
  /** Receipts, payments and journals have no goods. */
  isMoney: boolean;
  underGST: boolean;
  foreign: ForeignCurrency | undefined;
}

interface ForeignCurrency {
  name: string;
  /** The name of the company's own currency. */
  own: string;
  ForexRate: number;
}

export function factsOf(context: Context, voucher: StoredVoucher, format: Data): VoucherFacts {
  const { store } = context;
  const { VoucherTypeID, CompanyID, LocationID, IsCancelled, records, kind } = voucher;
  const { VoucherName } = store.get('VoucherType', VoucherTypeID)!;
  const rows = itemsOf(context, voucher.VouID);
  const isTaxed = rows.some(taxOf);
  const underGST = isUnderGST(store) || isTaxed;
  const isInvoice = kind.type === 'Sale';
  // Goods that carry no tax go on a bill of supply.
  const invoice = isTaxed ? 'TAX INVOICE' : underGST ? 'BILL OF SUPPLY' : 'INVOICE';
  const title = format.PrintTitle || (isInvoice ? invoice : VoucherName.toUpperCase());
  return {
    context,
    voucher,
    format,
    company: companyAt(store, { CompanyID, LocationID }),
    party: store.get('Account', voucher.AccountID) ?? {},
    series: { ...seriesAt(store, VoucherTypeID, locationCompanyOf(store, { CompanyID, LocationID })), VoucherName },
    rows,
    // A cancelled voucher counts for nothing, but shows what it was.
    amount: IsCancelled ? number(records.TDTO.Amount) : voucher.Amount,
    title: IsCancelled ? `${title} - CANCELLED` : title,
    isInvoice,
    isMoney: kind.rows !== 'items',
    underGST,
    foreign: foreignCurrency(context, records.TDTO),
  };
}

/** The currency of a voucher that is not written in the company's. Tax is owed in the latter, so the paper tells both. */
function foreignCurrency({ store }: Context, TDTO: Data = {}): ForeignCurrency | undefined {
  const { CurrencyID, ForexRate } = currencyOf(store, TDTO);
  if (CurrencyID === ownCurrency(store)) return undefined;
  const nameOf = (id: unknown): string => store.get('Currency', id)?.CurrencyName ?? '';
  return { name: nameOf(CurrencyID), own: nameOf(ownCurrency(store)), ForexRate };
}
