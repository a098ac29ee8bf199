import { isReturn, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { mayGoUntaxed, underLut } from '../../../src/app/core/gst-taxes.ts';
import type { BMDTO } from '../../../src/app/core/records/voucher.ts';
import { usualBillType, type VTLocDTO } from '../../../src/app/core/records/voucher-type.ts';
import { discountForAll } from '../../../src/app/core/voucher-rules.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { seriesAt, setup } from '../../masters/business/settings.ts';
import { isSellerFor } from '../../masters/business/users.ts';
import { usualWarehouse, warehousesAt } from '../../masters/goods/warehouses.ts';
import { mainAddress } from '../../masters/parties/addresses.ts';
import { locationCompanyOf } from '../../masters/parties/company.ts';
import { withPrices } from '../prices/price-list-of-a-voucher.ts';
import { currencyOf, ownCurrency, usualCurrency } from '../record/currency.ts';
import { holdsTax, kindIn } from '../record/series.ts';
import type { ScreenState } from '../record/voucher.ts';
import { sidesOf } from '../record/written-with.ts';

/*
 * What a voucher takes over from its series and its party: how it is taxed and paid, when it is due, by whom it is sold. A person can
 * choose them in any order, and choose again. So a voucher remembers under `PartyTerms` what they brought: this gives way to what the
 * next ones bring, and what he said himself stays.
 */

/** Puts what a party brings in the place of what the last one brought. What the person chose himself stays. */
function taken(record: Data, brought: Data, last: Data): Data {
  const open = Object.entries(brought).filter(([field]) => !record[field] || record[field] === last[field]);
  return { ...record, ...Object.fromEntries(open.filter(([field, value]) => value || record[field])) };
}

/** What the business has set for the series of a voucher, where it is written. */
const seriesIn = ({ store, place }: Context, { VT }: ScreenState): VTLocDTO =>
  seriesAt(store, number(VT?.VoucherTypeID), locationCompanyOf(store, place));

/** The header in the currency of its party, unless the person has chosen another one. */
function withCurrency(context: Context, state: ScreenState): Data {
  const { store } = context;
  const { TDTO = {} } = state;
  const { CurrencyID } = currencyOf(store, TDTO);
  const usual = usualCurrency(context, state);
  const isChosen = CurrencyID !== (TDTO.PartyCurrencyID ?? ownCurrency(store));
  // What the currency is worth may have been typed.
  const stays = isChosen || CurrencyID === usual.CurrencyID;
  return { ...TDTO, ...(!stays && usual), PartyCurrencyID: usual.CurrencyID };
}

/** The business may want that sales persons stand on what they sell. Then nobody else can be chosen; 0 where he can. */
export function fixedSeller({ store, caller }: Context, { trade }: VoucherKind): number {
  const person = caller.kind === 'User' ? store.get('User', caller.id) : undefined;
  const isFixed = isOn(setup(store).Company.FixSalesPersonInSaleAsPerMasters) && isOn(person?.IsSalesPerson);
  return isFixed && isSellerFor(trade)(person!) ? caller.id : 0;
}

/** Who sells. Unless that is fixed, a party brings its own sales person, as long as he is active. */
function withSeller(context: Context, kind: VoucherKind, TDTO: Data, account: Data): Data {
  const fixed = fixedSeller(context, kind);
  if (fixed) return { ...TDTO, SalesPersonUserID: fixed };
  const own = context.store.get('User', account.SalesPersonUserID);
  const PartyTerms = { SalesPersonUserID: own && isSellerFor(kind.trade, context.place)(own) ? own.UserID : 0 };
  return { SalesPersonUserID: 0, ...taken(TDTO, PartyTerms, TDTO.PartyTerms ?? {}), PartyTerms };
}

/** In how many days a party pays: as agreed with it, or else as usual in the series. */
export const usualDays = (context: Context, state: ScreenState): number =>
  number(context.store.get('Account', state.AMDto?.AccountID)?.Detail?.CreditDays) ||
  number(seriesIn(context, state).CreditDays);

/** Who brings a party its goods, as long as he is active. */
function usualTransport({ store }: Context, account: Data): Data {
  const usual = store.find('Transport', mainAddress(account).TransportName ?? '');
  const { TransportID = 0, TransportGSTNo: TransportGST = '' } = (!isOn(usual?.IsInactive) && usual) || {};
  return { TransportID, TransportGST };
}

/** How a bill is paid if nobody says otherwise. Who always pays at once does so in each series that leaves it open. */
function billTypeFor(context: Context, state: ScreenState): BMDTO['BillType'] {
  const { ledger, pos } = kindIn(context, state);
  const series = seriesIn(context, state);
  const isOpen = ledger && !pos && !isOn(series.FixedBillType);
  const paysAtOnce = context.store.get('Account', state.AMDto?.AccountID)?.AccountType === 'CASH';
  return isOpen && paysAtOnce ? 'CASH' : usualBillType(series);
}

/** Only some can be billed without tax, and never for what is bought from them. Journals of GST stand on both sides. */
const canBe = (context: Context, state: ScreenState, taxation: number): boolean => {
  const { rows, trade } = kindIn(context, state);
  return taxation !== underLut || ((rows === 'taxes' || trade === 'sells') && mayGoUntaxed(sidesOf(context, state)));
};

/** How a party is taxed as agreed with it; 0 where the series decides. Journals tell amounts beside their tax, whatever rates hold. */
function taxationAgreed(context: Context, state: ScreenState): number {
  const taxation = number(context.store.get('Account', state.AMDto?.AccountID)?.Detail?.Taxation);
  const isMeant = taxation === underLut || kindIn(context, state).rows !== 'taxes';
  return isMeant && canBe(context, state, taxation) ? taxation : 0;
}

/** How a voucher is taxed for which nobody says anything else. */
export const usualTaxation = (context: Context, state: ScreenState): number =>
  taxationAgreed(context, state) || Number(kindIn(context, state).rows === 'items' && holdsTax(context, state));

/** How a voucher is taxed now. Its state still has the settings of the series that it had, and what the last party brought. */
function taxationNow(context: Context, state: ScreenState): number {
  const { BMDDTO: { Taxation, PartyTerms } = {}, VSets } = state;
  const own = number(Taxation);
  const brought = number(PartyTerms?.Taxation) || Number(isOn(VSets?.TaxIncludedInProductRates));
  const isChosen = !!PartyTerms && own !== brought;
  return isChosen && canBe(context, state, own) ? own : usualTaxation(context, state);
}

/** Whether rows go on with another document. They keep the discounts and the taxation that were agreed there. */
export const areAgreed = (kind: VoucherKind, rows: readonly Data[]): boolean =>
  rows.some((row) => number(row.RefBillingID) && (isReturn(kind) || !isOn(row.IsReturn)));

/**
 * A new voucher in its series. That can be chosen after the party, or the rows: the voucher then has the terms that it would have if the
 * series had been chosen first. `isAgreed` says that its rows go on with a document.
 */
export function withSeries(context: Context, state: ScreenState, isAgreed = false): ScreenState {
  const { BMDTO = {}, BMDDTO = {} } = state;
  const isForSomebody = number(state.AMDto?.AccountID) > 0;
  const BillType = billTypeFor(context, state);
  const isTypeChosen = !!BMDTO.BillType && BMDTO.BillType !== BMDTO.PartyTerms?.BillType;
  const staysType = isTypeChosen && !isOn(seriesIn(context, state).FixedBillType);
  const DueDays = isForSomebody ? usualDays(context, state) : 0;
  const areDaysChosen = number(BMDDTO.DueDays) !== number(BMDDTO.PartyTerms?.DueDays);
  return withPrices(context, {
    ...state,
    ...(kindIn(context, state).rows === 'items' && isForSomebody && { TDTO: withCurrency(context, state) }),
    BMDTO: {
      ...BMDTO,
      BillType: staysType ? BMDTO.BillType : BillType,
      PartyTerms: { ...BMDTO.PartyTerms, BillType },
    },
    BMDDTO: {
      ...BMDDTO,
      Taxation: isAgreed ? BMDDTO.Taxation : taxationNow(context, state),
      ...(isForSomebody && !areDaysChosen && { DueDays }),
      PartyTerms: { ...BMDDTO.PartyTerms, Taxation: taxationAgreed(context, state), DueDays },
    },
  });
}

/** What applies to goods that are traded: discounts, tax code, warehouse, and whether they are paid at once. */
function tradingTerms(context: Context, kind: VoucherKind, state: ScreenState, { Detail = {} }: Data) {
  const { DCMode, TDTO } = state;
  const forAll = discountForAll(kind.type, isOn(DCMode), setup(context.store).Company);
  const warehouse = warehousesAt(context).find(({ WarehouseID }) => WarehouseID === number(Detail.DefaultWarehouseID));
  const usualPlace = usualWarehouse(context.store, context.place.LocationID);
  return {
    usual: { BillType: usualBillType(seriesIn(context, state)), CDRate: forAll },
    usualDetails: { FromWarehouseID: usualPlace },
    bill: {
      BillType: billTypeFor(context, state),
      CDRate: Math.max(number(Detail.CDRate), forAll),
      SPDRate: number(Detail.SPDRate),
      TaxCodeID: number(Detail.TaxcodeID),
    },
    // The goods of a saved voucher have moved already.
    details: number(TDTO?.VouID) ? {} : { FromWarehouseID: warehouse?.WarehouseID ?? usualPlace },
  };
}

/**
 * A stored voucher whose own party was chosen again: somebody brings in its GST number or its new state. It has the prices, discounts
 * and days that were agreed, whatever the party gets today.
 */
export function withSameTerms(context: Context, state: ScreenState): ScreenState {
  const { BMDDTO = {} } = state;
  if (canBe(context, state, number(BMDDTO.Taxation))) return state;
  return { ...state, BMDDTO: { ...BMDDTO, Taxation: Number(holdsTax(context, state)) } };
}

/** A voucher on the terms of its party. Where it has `rows` already that go on with a document, these keep what was agreed there. */
export function withTerms(
  context: Context,
  kind: VoucherKind,
  state: ScreenState,
  rows: readonly Data[] = [],
): ScreenState {
  const { store } = context;
  const { BMDTO = {}, BMDDTO = {} } = state;
  const last = BMDDTO.PartyTerms ?? {};
  const account = store.get('Account', state.AMDto?.AccountID) ?? {};
  const TDTO = withSeller(context, kind, state.TDTO ?? {}, account);
  const habits = { ...usualTransport(context, account), DueDays: usualDays(context, state) };
  const trades = kind.rows === 'items' && !kind.internal && kind.trade;
  if (!trades) {
    const brought = kind.rows === 'taxes' ? { ...habits, Taxation: taxationAgreed(context, state) } : habits;
    const details = taken(BMDDTO, brought, last);
    return { ...state, TDTO, BMDDTO: { ...details, PartyTerms: brought } };
  }

  const terms = tradingTerms(context, kind, state, account);
  const isAgreed = areAgreed(kind, rows);
  if (isAgreed) Object.assign(terms.bill, { CDRate: number(BMDTO.CDRate), SPDRate: number(BMDTO.SPDRate) });
  // The rates of a return follow its taxation, those of an order stand.
  const keepsTaxation = isAgreed && !isReturn(kind);
  const brought = { ...habits, ...terms.details };
  const details = taken(BMDDTO, brought, { ...terms.usualDetails, ...last });
  return withPrices(context, {
    ...state,
    TDTO: withCurrency(context, { ...state, TDTO }),
    BMDTO: { ...taken(BMDTO, terms.bill, { ...terms.usual, ...BMDTO.PartyTerms }), PartyTerms: terms.bill },
    BMDDTO: {
      ...details,
      Taxation: keepsTaxation ? BMDDTO.Taxation : taxationNow(context, state),
      // Who has taken the list of one party out has chosen nothing for the next.
      PricelistID: details.PricelistID || last.PricelistID,
      PartyTerms: { ...last, ...brought, Taxation: taxationAgreed(context, state) },
    },
  });
}
