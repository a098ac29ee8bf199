import type { BDDTO } from '../../src/app/core/records/voucher.ts';
import { stateCode } from '../../src/app/core/constants/states.ts';
import type { VoucherKind } from '../../src/app/core/constants/voucher-kinds.ts';
import { figuresIn } from '../../src/app/core/money-text.ts';
import type { Data } from '../../src/app/kit/data.ts';
import { companyAt, locationCompanyOf } from '../company.ts';
import type { Context } from '../context.ts';
import { isUnderGST } from '../masters/gst.ts';
import { mayGoUntaxed, type Party, taxesOf, underLut } from '../masters/gst-party.ts';
import { businessHead, type BusinessHead, keptHead, partyHead, type PartyHead } from '../masters/paper-heads.ts';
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
  /** What the company wants to have written on its papers here and now. */
  company: Data;
  /** Both sides as they were when the voucher was written. */
  business: BusinessHead;
  party: PartyHead | undefined;
  /** Name and messages of the series at this place. */
  series: Data;
  rows: BDDTO[];
  amount: number;
  title: string;
  isInvoice: boolean;
  /** Receipts, payments and journals have no goods. */
  isMoney: boolean;
  underGST: boolean;
  /** An export or a sale to an SEZ that bears no tax, because the business gave an undertaking for it. */
  isUnderLut: boolean;
  /** The one tax across a border, not those of union and state. */
  interstate: boolean;
  /** In which the voucher is written, as its master has it. */
  currency: Data;
  /** Set where that is not the company's. Tax is owed in the latter, so the paper tells both. */
  foreign: ForeignCurrency | undefined;
  /** An amount as its currency is written. */
  money: (amount: unknown) => string;
}

interface ForeignCurrency {
  /** The company's own currency. */
  own: Data;
  ForexRate: number;
}

export function factsOf(context: Context, voucher: StoredVoucher, format: Data): VoucherFacts {
  const { store, database } = context;
  const { VoucherTypeID, CompanyID, LocationID, IsCancelled, records, kind } = voucher;
  const { VoucherName } = store.get('VoucherType', VoucherTypeID)!;
  const rows = itemsOf(context, voucher.VouID);
  const isTaxed = rows.some(taxOf);
  const underGST = isUnderGST(store) || isTaxed;
  const isInvoice = kind.type === 'Sale';
  const business = keptHead<BusinessHead>(database, voucher.BusinessHead) ?? businessHead(store, voucher);
  const buyer = voucher as unknown as Party;
  const taxation = records.BMDDTO?.Taxation;
  const isUnderLut = kind.trade === 'sells' && taxation === underLut && mayGoUntaxed(buyer);
  const { CurrencyID, ForexRate } = currencyOf(store, records.TDTO);
  const currency = store.get('Currency', CurrencyID) ?? {};
  const isForeign = CurrencyID !== ownCurrency(store);
  // Goods that carry no tax go on a bill of supply.
  const invoice = isTaxed || isUnderLut ? 'TAX INVOICE' : underGST ? 'BILL OF SUPPLY' : 'INVOICE';
  const title = format.PrintTitle || (isInvoice ? invoice : VoucherName.toUpperCase());
  return {
    context,
    voucher,
    format,
    company: companyAt(store, { CompanyID, LocationID }),
    business,
    party: keptHead(database, voucher.PartyHead) ?? partyHead(store, voucher.AccountID, records.BMDTO),
    series: { ...seriesAt(store, VoucherTypeID, locationCompanyOf(store, { CompanyID, LocationID })), VoucherName },
    rows,
    // A cancelled voucher counts for nothing, but shows what it was.
    amount: IsCancelled ? number(records.TDTO.Amount) : voucher.Amount,
    title: IsCancelled ? `${title} - CANCELLED` : title,
    isInvoice,
    isMoney: kind.rows !== 'items',
    underGST,
    isUnderLut,
    interstate: rows.some((row) => number(row.IGSTAmount)) || (!isTaxed && isAcross(buyer, business, kind)),
    currency,
    foreign: isForeign ? { own: store.get('Currency', ownCurrency(store)) ?? {}, ForexRate } : undefined,
    money: (amount) => figuresIn(currency, amount),
  };
}

/** Which tax there would be, on a bill that bears none. */
const isAcross = (buyer: Party, { state }: BusinessHead, kind: VoucherKind): boolean =>
  taxesOf(buyer, stateCode(state), kind).interstate;
