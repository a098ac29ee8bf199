import { stateCode } from '../../src/app/core/constants/states.ts';
import { hsnCodeOf } from '../../src/app/core/gst-number.ts';
import { isOfSales, mayGoUntaxed, taxesOf, type Trade, underLut } from '../../src/app/core/gst-taxes.ts';
import { figuresIn } from '../../src/app/core/money-text.ts';
import type { BDDTO } from '../../src/app/core/records/voucher.ts';
import type { VTDTO, VTLocDTO } from '../../src/app/core/records/voucher-type.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import type { Context } from '../basics/context.ts';
import { number } from '../basics/values.ts';
import { isUnderGST } from '../masters/business/gst.ts';
import { seriesAt, voucherSettings } from '../masters/business/settings.ts';
import { companyAt, locationCompanyOf } from '../masters/parties/company.ts';
import {
  businessHead,
  type BusinessHead,
  keptHead,
  partyHead,
  type PartyHead,
} from '../masters/parties/paper-heads.ts';
import { currencyOf, ownCurrency } from '../vouchers/record/currency.ts';
import { itemsOf } from '../vouchers/record/stored-rows.ts';
import { taxOf } from '../vouchers/record/sums-of-rows.ts';
import type { StoredVoucher } from '../vouchers/record/voucher.ts';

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
  series: VTDTO & VTLocDTO;
  rows: BDDTO[];
  amount: number;
  title: string;
  isInvoice: boolean;
  /** A bill of the counter by which more came back than was sold. Its figures are told as those of a credit note. */
  isTakenBack: boolean;
  /** It tells what goods cost. What its screen hides, the paper does not tell either. */
  isPriced: boolean;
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
  /** What one of a row costs, with so many places that its quantity times the rate is its amount. */
  rate: (row: BDDTO) => string;
}

interface ForeignCurrency {
  /** The company's own currency. */
  own: Data;
  ForexRate: number;
}

export function factsOf(context: Context, stored: StoredVoucher, format: Data): VoucherFacts {
  const { store, database } = context;
  // A cancelled voucher counts for nothing, but shows what it was.
  const Amount = stored.IsCancelled ? number(stored.records.TDTO.Amount) : stored.Amount;
  const isTakenBack = stored.kind.type === 'Sale' && Amount < 0;
  const voucher = isTakenBack ? turned(stored) : stored;
  const { VoucherTypeID, CompanyID, LocationID, IsCancelled, records, kind } = voucher;
  const { VoucherName } = store.get('VoucherType', VoucherTypeID)!;
  const items = itemsOf(context, voucher.VouID).map((row) => ({
    ...row,
    HSNCode: hsnCodeOf(row, store.get('Product', row.ProductID)),
  }));
  const rows = isTakenBack ? items.map(below) : items;
  const business = keptHead<BusinessHead>(database, voucher.BusinessHead) ?? businessHead(store, voucher);
  const taxes = taxesIn(context, voucher, rows, business);
  // A service is sold by a journal.
  const trade = isTakenBack ? 'Sale Return' : voucher.GSTTrade;
  const isInvoice = trade === 'Sale';
  const lawful = isInvoice
    ? invoiceTitle(taxes, rows, voucher.OwnGSTNo)
    : (taxes.underGST || isTakenBack) && notes[trade];
  // "CASH BILL" is how a business calls what a series usually writes. What comes back in it is another paper, and so are goods that
  // bear no tax where others do.
  const isUsual = isInvoice ? !(taxes.underGST && lawful === untaxed) : !notes[trade] || trade === kind.type;
  const title = (isUsual && format.PrintTitle) || lawful || VoucherName.toUpperCase();
  return {
    context,
    voucher,
    format,
    company: companyAt(store, { CompanyID, LocationID }),
    business,
    party: keptHead(database, voucher.PartyHead) ?? partyHead(store, voucher.AccountID, records.BMDTO),
    series: { ...seriesAt(store, VoucherTypeID, locationCompanyOf(store, { CompanyID, LocationID })), VoucherName },
    rows,
    amount: isTakenBack ? -Amount : Amount,
    title: IsCancelled ? `${title} - CANCELLED` : title,
    isInvoice,
    isTakenBack,
    isPriced: !!lawful || tellsPrices(context, voucher, taxes.underGST),
    isMoney: kind.rows !== 'items',
    ...taxes,
    ...moneyIn(context, records.TDTO),
  };
}

/**
 * Whether a paper that is no bill tells prices. What stays with the business has none, and a series can hide them. On a note by which
 * goods travel without a bill, GST wants to read what they are worth.
 */
const tellsPrices = ({ store }: Context, { kind, VoucherTypeID }: StoredVoucher, underGST: boolean): boolean =>
  !kind.internal &&
  (kind.rows !== 'items' ||
    (underGST && !!kind.stock && kind.behaviour === 1) ||
    !isOn(voucherSettings(store, VoucherTypeID).HideRateAndAmountOptions));

/** What a row or charge counts, with the other sign. */
const counted = `Qty Free Amount BasicAmount DiscountAmount SchemeAmount CDAmount SPDAmount TaxableAmount ExpenseAmount
  TaxedBeside Tax1Amount Tax2Amount Tax3Amount IGSTAmount NetAmount`.split(/\s+/);
const below = <Row extends Data>(row: Row): Row => ({
  ...row,
  ...Object.fromEntries(counted.filter((field) => number(row[field])).map((field) => [field, -row[field]])),
});
const turned = (voucher: StoredVoucher): StoredVoucher => {
  const { ExpensesCombo } = voucher.records;
  return { ...voucher, records: { ...voucher.records, ExpensesCombo: ExpensesCombo?.map(below) } };
};

type Taxes = Pick<VoucherFacts, 'underGST' | 'isUnderLut' | 'interstate'>;

function taxesIn({ store }: Context, voucher: StoredVoucher, rows: BDDTO[], { state }: BusinessHead): Taxes {
  const { kind, records } = voucher;
  const isTaxed = rows.some(taxOf);
  // A bill that bears no tax says all the same which one there would be.
  const wouldCross = () => taxesOf(voucher, stateCode(state), kind, undefined, voucher.GSTTrade).interstate;
  return {
    underGST: isUnderGST(store, voucher.VouDate) || isTaxed,
    isUnderLut: isOfSales(kind, voucher.GSTTrade) && records.BMDDTO?.Taxation === underLut && mayGoUntaxed(voucher),
    interstate: isTaxed ? rows.some((row) => number(row.IGSTAmount)) : wouldCross(),
  };
}

/** What GST wants the papers to be called that change what was billed. */
const notes: Partial<Record<Trade | '', string>> = {
  'Sale Return': 'CREDIT NOTE',
  'Purchase Return': 'DEBIT NOTE',
  'Debit Note': 'DEBIT NOTE',
};

const untaxed = 'BILL OF SUPPLY';

/** Goods that carry no tax go on a bill of supply, also those of a business that has a number and may charge none. */
const invoiceTitle = ({ underGST, isUnderLut }: Taxes, rows: BDDTO[], number: unknown): string =>
  rows.some(taxOf) || isUnderLut ? 'TAX INVOICE' : underGST || number ? untaxed : 'INVOICE';

function moneyIn({ store }: Context, TDTO: Data): Pick<VoucherFacts, 'currency' | 'foreign' | 'money' | 'rate'> {
  const { CurrencyID, ForexRate } = currencyOf(store, TDTO);
  const recordOf = (id: number): Data => store.get('Currency', id) ?? {};
  const [own, currency] = [ownCurrency(store), recordOf(CurrencyID)];
  return {
    currency,
    foreign: CurrencyID === own ? undefined : { own: recordOf(own), ForexRate },
    money: (amount) => figuresIn(currency, amount),
    rate: ({ Rate, Qty }) => {
      if (Number.isInteger(Rate)) return figuresIn(currency, Rate);
      // A piece can cost a part of the smallest coin, and a gram of a chain bears its share of what was made of it.
      const [each, quantity] = [number(Rate), number(Qty)];
      const amount = roundTo(each * quantity, 2);
      const places = [2, 3, 4, 5, 6, 7].find((count) => roundTo(roundTo(each, count) * quantity, 2) === amount);
      return figuresIn(currency, each, places ?? 8);
    },
  };
}
