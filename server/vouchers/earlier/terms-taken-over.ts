import { isReturn, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { underLut } from '../../../src/app/core/gst-taxes.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { number, only } from '../../basics/values.ts';
import { currencyIn, currencyOf, readTyped } from '../record/currency.ts';
import { kindIn, kindOfSeries } from '../record/series.ts';
import type { ScreenState } from '../record/voucher.ts';

/** What holds for all rows of a document, and decides what they come to and where they go. */
interface SourceTerms {
  Taxation: number;
  CurrencyID: number;
  CDRate: number;
  SPDRate: number;
  ShippingAddressID: number;
}

/** What the person reads of a document whose terms are others than those of the bill. */
const captions: Record<keyof SourceTerms, string> = {
  Taxation: 'taxation',
  CurrencyID: 'currency',
  CDRate: 'cash discount',
  SPDRate: 'special discount',
  ShippingAddressID: 'shipping address',
};

const termsIn = ({ store }: Context, { TDTO, BMDTO = {}, BMDDTO = {} }: Data): SourceTerms => ({
  Taxation: number(BMDDTO.Taxation),
  CurrencyID: currencyOf(store, TDTO).CurrencyID,
  CDRate: number(BMDTO.CDRate),
  SPDRate: number(BMDTO.SPDRate),
  ShippingAddressID: number(BMDTO.ShippingAddressID),
});

/** Whether goods come to something else, or go elsewhere, by the terms of one document than by those of another. */
function differs(field: keyof SourceTerms, one: SourceTerms, other: SourceTerms): boolean {
  // Whether rates hold the tax or not, a row is taken over at what it comes to with it.
  if (field === 'Taxation') return (one.Taxation === underLut) !== (other.Taxation === underLut);
  // Documents that name no address mean whatever is usual.
  if (field === 'ShippingAddressID' && !(one.ShippingAddressID && other.ShippingAddressID)) return false;
  return one[field] !== other[field];
}

/**
 * How a bill is taxed that goes on with a document. At a counter the next article costs what its shelf says, whatever was taken
 * over before it: rates hold the tax there or not as always, and those of the document are told in the same way.
 */
export function taxationGoingOn({ pos }: VoucherKind, own: unknown, ofSource: unknown): number {
  const isUntaxed = [own, ofSource].some((taxation) => number(taxation) === underLut);
  return number(pos && !isUntaxed ? own : ofSource);
}

/**
 * A bill that was empty so far goes on with the terms of the first document from which it takes over rows, so that an order
 * of 200 is billed at 200, and goes to its site. Otherwise it keeps its own. Answers also how further documents differ from them, ""
 * if they don't.
 * What goes back is credited with what was paid for it: that is net already, so an empty return has no discount on the whole,
 * whatever its party usually has.
 */
export function withSourceTerms(context: Context, state: ScreenState, isEmpty: boolean, documents: readonly number[]) {
  const { database, store } = context;
  const kind = kindIn(context, state);
  const sources = [...new Set(documents)].map((id): Data => {
    const { FullNo, VoucherTypeID, data } = database.prepare('SELECT * FROM vouchers WHERE VouID = ?').get(id)!;
    const typed: Data = readTyped(data);
    const Taxation = taxationGoingOn(kind, state.BMDDTO?.Taxation, typed.BMDDTO?.Taxation);
    const name = `${store.get('VoucherType', VoucherTypeID)?.VoucherName} ${FullNo}`;
    const isDelivered = !!kindOfSeries(store, VoucherTypeID).stock;
    return { ...typed, BMDDTO: { ...typed.BMDDTO, Taxation }, name, isDelivered };
  });
  const fields = (Object.keys(captions) as (keyof SourceTerms)[]).filter(
    (field) => !isReturn(kind) || field === 'Taxation' || field === 'CurrencyID',
  );
  const taken = isEmpty && sources.length ? joined(context, state, sources, fields) : state;
  if (isReturn(kind)) refuseOtherRate(context, taken, sources);
  const kept = termsIn(context, taken);
  const others = sources
    .map(({ name, isDelivered, ...source }) => {
      const terms = termsIn(context, source);
      // Goods of a note are where they belong, whatever their bill says.
      const own = isDelivered ? { ...terms, ShippingAddressID: 0 } : terms;
      return { name, differing: fields.filter((field) => differs(field, own, kept)) };
    })
    .filter(({ differing }) => differing.length)
    .map(({ name, differing }) => `${name} has another ${differing.map((field) => captions[field]).join(' and ')}.`);
  return { state: taken, Question: others.length ? `${others.join(' ')} This bill keeps its own.` : '' };
}

/** What goes back is worth what it was, and a return counts its currency at one rate. */
function refuseOtherRate({ store }: Context, { TDTO }: ScreenState, sources: readonly Data[]): void {
  const { CurrencyID, ForexRate } = currencyOf(store, TDTO);
  for (const source of sources) {
    const own = currencyOf(store, source.TDTO);
    if (own.CurrencyID === CurrencyID && own.ForexRate !== ForexRate)
      throw new Refusal(
        `${source.name} counts its currency at ${own.ForexRate}, and this return at ${ForexRate}. Take its goods back by a return of their own.`,
      );
  }
}

/** Where a bill goes with its documents. One for goods that have gone to several sites already names its billing address alone. */
function siteOf(sources: readonly Data[]): number {
  const [first, ...others] = sources.map(({ BMDTO }) => number(BMDTO?.ShippingAddressID));
  const isScattered = sources.every(({ isDelivered }) => isDelivered) && others.some((site) => site !== first);
  return isScattered ? number(sources[0].BMDTO?.BillingAddressID) : first;
}

/** The state with some terms of the first document. What this kind of voucher does not know, such as other currencies, stays out. */
function joined(
  context: Context,
  state: ScreenState,
  sources: readonly Data[],
  fields: readonly (keyof SourceTerms)[],
): Data {
  const { store } = context;
  const [source] = sources;
  const terms = termsIn(context, source);
  const { CDRate = 0, SPDRate = 0, Taxation } = Object.fromEntries(fields.map((field) => [field, terms[field]]));
  const asked = currencyIn(context, { VT: state.VT, TDTO: only('CurrencyID ForexRate', source.TDTO) });
  // What goes back is worth what it was; a new bill what the currency is worth today.
  const today = number(store.get('Currency', asked.CurrencyID)?.DefaultRate);
  const isDatedAnew = !isReturn(kindIn(context, state)) && asked.ForexRate !== 1 && today > 0;
  // Who sold the goods goes on with them, also when they come back.
  const { SalesPersonUserID } = source.TDTO;
  const seller = SalesPersonUserID && { SalesPersonUserID };
  const { BillingAddressID } = source.BMDTO ?? {};
  const ShippingAddressID = siteOf(sources);
  return {
    ...state,
    TDTO: { ...state.TDTO, ...seller, ...asked, ...(isDatedAnew && { ForexRate: today }) },
    BMDTO: {
      ...state.BMDTO,
      CDRate,
      SPDRate,
      ...(number(BillingAddressID) && { BillingAddressID }),
      ...(ShippingAddressID && { ShippingAddressID }),
    },
    BMDDTO: { ...state.BMDDTO, Taxation },
  };
}
