import { isReturn, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import { mayGoUntaxed, type PartyKind, underLut } from '../../../src/app/core/gst-taxes.ts';
import { AMDTO } from '../../../src/app/core/records/masters.ts';
import { usualBillType } from '../../../src/app/core/records/voucher-type.ts';
import { readableBalance } from '../../../src/app/core/session/values.ts';
import { discountForAll } from '../../../src/app/core/voucher-rules.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import { number } from '../../basics/values.ts';
import { accountGroups, groupsBelow, isDebited } from '../../masters/business/groups.ts';
import { setup } from '../../masters/business/settings.ts';
import { isSellerFor } from '../../masters/business/users.ts';
import { usualWarehouse, warehousesAt } from '../../masters/goods/warehouses.ts';
import { mainAddress, streetOf } from '../../masters/parties/addresses.ts';
import { isCustomer, isSupplier, partyOf, placeOfSupply } from '../../masters/parties/gst-party.ts';
import { balanceText } from '../money/balances.ts';
import { withPrices } from '../prices/price-list-of-a-voucher.ts';
import { chargesNoTax } from '../prices/tax-of-a-voucher.ts';
import { currencyOf, ownCurrency, usualCurrency } from '../record/currency.ts';
import { holdsTax, kindIn } from '../record/series.ts';
import type { ScreenState } from '../record/voucher.ts';
import { sidesOf } from '../record/written-with.ts';

/** Puts what a party brings in the place of what the last one brought. What the person chose himself stays. */
function taken(record: Data, brought: Data, last: Data): Data {
  const open = Object.entries(brought).filter(([field]) => !record[field] || record[field] === last[field]);
  return { ...record, ...Object.fromEntries(open.filter(([field, value]) => value || record[field])) };
}

/** The ledger of the party's tax code, if goods are traded this way there: a vendor can be a customer, too. */
export function ledgerOfParty({ store }: Context, { trade }: VoucherKind, BMDTO: Data): number {
  const account = store.get('Account', BMDTO.TaxCodeID);
  const group = trade === 'sells' ? accountGroups.sales : accountGroups.purchase;
  return account && groupsBelow(store, group).has(account.GroupID) ? account.AccountID : 0;
}

/** The header in the currency of its party, unless the person has chosen another one. */
function withCurrency(context: Context, state: ScreenState): Data {
  const { store } = context;
  const { TDTO = {} } = state;
  const isChosen = currencyOf(store, TDTO).CurrencyID !== (TDTO.PartyCurrencyID ?? ownCurrency(store));
  const usual = usualCurrency(context, state);
  return { ...TDTO, ...(!isChosen && usual), PartyCurrencyID: usual.CurrencyID };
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

/** In which days a party pays, and who brings it its goods, as long as he is active. */
function habitsOf({ store }: Context, { VTLoc = {} }: Data, account: Data): Data {
  const usual = store.find('Transport', mainAddress(account).TransportName ?? '');
  const { TransportID = 0, TransportGSTNo: TransportGST = '' } = (!isOn(usual?.IsInactive) && usual) || {};
  return { TransportID, TransportGST, DueDays: number(account.Detail?.CreditDays) || number(VTLoc.CreditDays) };
}

/** What applies to goods that are traded: discounts, taxation, tax code, warehouse, and whether they are paid at once. */
function tradingTerms(context: Context, kind: VoucherKind, { VTLoc = {}, DCMode, TDTO }: Data, account: Data) {
  const { type, ledger, pos } = kind;
  const { AccountType, Detail = {} } = account;
  const forAll = discountForAll(type, isOn(DCMode), setup(context.store).Company);
  const usual = usualBillType(VTLoc);
  const isOpen = ledger && !pos && !isOn(VTLoc.FixedBillType);
  const warehouse = warehousesAt(context).find(({ WarehouseID }) => WarehouseID === number(Detail.DefaultWarehouseID));
  const usualPlace = usualWarehouse(context.store, context.place.LocationID);
  return {
    usual: { BillType: usual, CDRate: forAll },
    usualDetails: { FromWarehouseID: usualPlace },
    bill: {
      ...(isOpen && { BillType: AccountType === 'CASH' ? 'CASH' : usual }),
      CDRate: Math.max(number(Detail.CDRate), forAll),
      SPDRate: number(Detail.SPDRate),
      TaxCodeID: number(Detail.TaxcodeID),
    },
    details: {
      Taxation: number(Detail.Taxation),
      // The goods of a saved voucher have moved already.
      ...(!number(TDTO?.VouID) && { FromWarehouseID: warehouse?.WarehouseID ?? usualPlace }),
    },
  };
}

/** How a party is taxed where a voucher says so much. Where that ends what stood there before, the series decides again. */
function taxationFor(
  context: Context,
  kind: VoucherKind,
  state: ScreenState,
  told: number | undefined,
): number | undefined {
  // What the last party was sold without tax, this one may not be.
  const isOver = told === underLut && !(kind.trade === 'sells' && mayGoUntaxed(sidesOf(context, state)));
  const Taxation = isOver ? 0 : told;
  return state.BMDDTO?.Taxation && !Taxation ? Number(holdsTax(context, state)) : Taxation;
}

/** Journals of GST tell amounts beside their tax. They bear none where the party is billed without it for its goods, too. */
const taxationOfJournal = (context: Context, state: ScreenState, { Detail = {} }: Data): number =>
  number(Detail.Taxation) === underLut && mayGoUntaxed(sidesOf(context, state)) ? underLut : 0;

/**
 * A stored voucher whose own party was chosen again: somebody brings in its GST number or its new state. It has the prices, discounts
 * and days that were agreed, whatever the party gets today.
 */
export function withSameTerms(context: Context, kind: VoucherKind, state: ScreenState): ScreenState {
  const { BMDDTO = {} } = state;
  if (!BMDDTO.Taxation) return state;
  return { ...state, BMDDTO: { ...BMDDTO, Taxation: taxationFor(context, kind, state, BMDDTO.Taxation) } };
}

/**
 * A voucher on the terms of its party. It remembers what the party brought, so that this gives way to what the next one
 * brings. Where it has `rows` already that go on with a document, these keep the discounts and the taxation that were agreed there.
 */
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
  const habits = habitsOf(context, state, account);
  const trades = kind.rows === 'items' && !kind.internal && kind.trade;
  if (!trades) {
    const brought =
      kind.rows === 'taxes' ? { ...habits, Taxation: taxationOfJournal(context, state, account) } : habits;
    const details = taken(BMDDTO, brought, last);
    return { ...state, TDTO, BMDDTO: { ...details, PartyTerms: brought } };
  }

  const terms = tradingTerms(context, kind, state, account);
  const isBack = isReturn(kind);
  const isAgreed = rows.some((row) => number(row.RefBillingID) && (isBack || !isOn(row.IsReturn)));
  if (isAgreed) Object.assign(terms.bill, { CDRate: number(BMDTO.CDRate), SPDRate: number(BMDTO.SPDRate) });
  // The rates of a return follow its taxation, those of an order stand.
  const keepsTaxation = isAgreed && !isBack;
  if (keepsTaxation) terms.details.Taxation = number(BMDDTO.Taxation);
  const DetailTerms = { ...habits, ...terms.details };
  // Whether the rates of a series hold the tax is its habit, and nobody's choice. So is the warehouse with which a voucher begins.
  const habitual = { ...terms.usualDetails, Taxation: Number(holdsTax(context, state)) };
  const details = taken(BMDDTO, DetailTerms, { ...habitual, ...last });
  details.Taxation = keepsTaxation ? BMDDTO.Taxation : taxationFor(context, kind, state, details.Taxation);
  return withPrices(context, {
    ...state,
    TDTO: withCurrency(context, { ...state, TDTO }),
    BMDTO: { ...taken(BMDTO, terms.bill, { ...terms.usual, ...BMDTO.PartyTerms }), PartyTerms: terms.bill },
    BMDDTO: {
      ...details,
      // Who has taken the list of one party out has chosen nothing for the next.
      PricelistID: details.PricelistID || last.PricelistID,
      PartyTerms: { ...last, ...DetailTerms },
    },
  });
}

/**
 * What decides about the taxes of a voucher and is not plain from the address of its party. Whoever was made by his name alone has no GST
 * number, without which nothing can be deducted, and no state. At the counter he stands in that of the business.
 */
export function aboutTaxes(context: Context, state: ScreenState): string {
  const { store } = context;
  if (!isOn(setup(store).Company.EnableGST)) return '';
  const { PartyKind, StateCode } = sidesOf(context, state);
  const reasons: Partial<Record<PartyKind, string>> = {
    Unregistered: 'No GST number, so no taxes',
    Composition: 'Composition scheme, so no taxes',
  };
  if (chargesNoTax(context, state)) return reasons[PartyKind] ?? '';
  const party = state.AMDto?.AccountID;
  const isAtCounter = isOn(state.IsPOSMode) && kindIn(context, state).rows === 'items';
  const isUnplaced = isCustomer(store, party) && !partyOf(store, party, '').StateCode;
  return isUnplaced && StateCode && !isAtCounter ? `No state, so taxed as in ${placeOfSupply(StateCode)}` : '';
}

/** The party with its balance and address, as the header shows them, and the GST number under which it stands in this voucher. */
export function withParty(context: Context, state: ScreenState): ScreenState {
  const account = context.store.get('Account', state.AMDto?.AccountID);
  if (!account) return { ...state, TxtAccountBalanceText: '', AccountDetails: '' };
  const { Addresses: _, Banks: __, Login: ___, Detail = {}, ...record } = account;
  const address = mainAddress(account);
  const { City, PostalCode } = address;
  const { CreditDays } = Detail;
  const { GSTNo } = sidesOf(context, state);
  const text = balanceText(context, account);
  const { AccountID, AccountName, IsBillwiseOn } = record;
  const parts = [
    [streetOf(address), City].filter(Boolean).join(', ') + (PostalCode ? ` ${PostalCode}` : ''),
    GSTNo && `GST ${GSTNo}`,
    aboutTaxes(context, state),
    CreditDays && `Credit ${CreditDays} days`,
  ];
  return {
    ...state,
    // Nothing of another party stays.
    AMDto: {
      ...AMDTO(),
      // Account holders learn nothing of the remarks of the business on them.
      ...(context.caller.kind === 'User'
        ? {
            ...record,
            CreditDays,
            IsSupplier: isSupplier(context.store, AccountID),
            IsCustomer: isCustomer(context.store, AccountID),
            IsDrGroup: isDebited(context.store, record.GroupID),
          }
        : { AccountID, AccountName, IsBillwiseOn }),
      QueryGSTNo: GSTNo,
      QueryAccountCity: City ?? '',
      QueryMobileNo: address.MobileNo ?? '',
    },
    ABDto: { QueryAccountBalance: text },
    TxtAccountBalanceText: readableBalance(text),
    AccountDetails: parts.filter(Boolean).join(' · '),
  };
}
