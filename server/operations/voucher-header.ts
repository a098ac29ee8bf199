/*
 * Fills the head of a voucher in the steps a screen takes: the lists to choose from, a number for
 * a new voucher, and the party with its terms, addresses and open lines. The voucher's state
 * travels with each request that changes it; these operations work out a new state from it and
 * send that back, without saving a voucher here. Account holders get shorter answers than users,
 * and the party they deal as is themselves. Two small lookups, of a balance and of a customer by
 * mobile number, stand beside these.
 */
import { accountGroups } from '../../src/app/core/constants/account-groups.ts';
import { type Data, isOffered, isOn } from '../../src/app/kit/data.ts';
import { companyVariables, locationCompanyOf } from '../company.ts';
import { type Handler, Refusal } from '../context.ts';
import { moneyAccounts } from '../masters/accounts.ts';
import { nameOfAddress } from '../masters/addresses.ts';
import { taxations } from '../masters/gst-party.ts';
import { groupsBelow } from '../masters/groups.ts';
import { openLists } from '../masters/price-lists.ts';
import { scopeOf } from '../masters/roles.ts';
import { salesPersons } from '../masters/users.ts';
import { demandAccount, seesBalance, workplaces } from '../rights.ts';
import { defaultLedgers } from '../settings.ts';
import { today } from '../time.ts';
import { accountingLists, withAmountOnAccount } from '../vouchers/accounting-lists.ts';
import { rowsOf, typeOf } from '../vouchers/access.ts';
import { currencyOf } from '../vouchers/currency.ts';
import { withDeposits } from '../vouchers/deposits.ts';
import { greeting } from '../vouchers/limits.ts';
import { nextNumber } from '../vouchers/numbers.ts';
import { foreignRows, pendingLines } from '../vouchers/pending.ts';
import { pricedTogether } from '../vouchers/charges.ts';
import { withTerms } from '../vouchers/party-terms.ts';
import { repriced, usualList, withPartyPrices } from '../vouchers/rates.ts';
import { backFrom } from '../vouchers/rows.ts';
import {
  balanceOf,
  configured,
  dateOf,
  newMode,
  offered,
  refuseBorder,
  withBillType,
  withParty,
} from '../vouchers/state.ts';
import { kindIn, kindOfSeries, kindsAsked, seriesFor } from '../vouchers/series.ts';
import { warehousesAt } from '../masters/warehouses.ts';

/** The head of a voucher: what can be chosen there, its number, and its party. */
export const headerOperations: Record<string, Handler> = {
  LoadVoucherComboValues: (body, context) => {
    const { store, place, caller } = context;
    // Repeats the name under a field called after the kind: a Packing record with ComboName "Box"
    // also gets Packing "Box".
    const combo = (kind: string) => store.list(kind).map((record) => ({ ...record, [kind]: record.ComboName }));
    const forAll = {
      VoucherTypeCombo: seriesFor(context, body),
      CurrencyCombo: store
        .list('Currency')
        .map((entry) => ({ ...entry, CurrencySymbol: entry.CurrencySymbol || entry.CurrencyName })),
      UnitNameCombo: combo('UnitName'),
    };
    // Customers choose products alone. Who works here, and where the money lies, is not their affair.
    if (caller.kind === 'Account') return forAll;
    return {
      ...forAll,
      SalesPersonCombo: salesPersons(store, kindsAsked(body)[0]?.trade, place),
      LocationCompanyCombo: workplaces(context, 'Company').map(({ CompanyID, CompanyName }) => {
        // Each company is paired with the location where the caller works now, so choosing another
        // company here does not move him to another location.
        const LocationCompanyID = locationCompanyOf(store, { CompanyID, LocationID: place.LocationID });
        return { LocationCompanyID, CompanyID, CompanyName };
      }),
      RemarksCombo: combo('Narration').filter(isOffered),
      TransportCombo: store.list('Transport'),
      WarehouseCombo: warehousesAt(context),
      TaxCodeCombo: [],
      ProductBrandCombo: combo('ProductBrand'),
      PricelistCombo: openLists(store, kindsAsked(body)[0]),
      ReasonsCombo: combo('Reason'),
      ProductPackingCombo: combo('Packing'),
      ProductMfrCombo: combo('Mfr'),
      TransportModeCombo: taxations,
      LocationTransferCombo: store
        .list('LocationCompany')
        .filter((pair) => pair.CompanyID === place.CompanyID && pair.LocationID !== place.LocationID)
        .map((pair) => ({
          ...pair,
          LocationName: pair.LocationCompanyName,
          // Nothing new goes to a closed location, but older notes still name it.
          IsInactive: isOn(store.get('Location', pair.LocationID)?.IsInactive),
        })),
      CashBankAccountCombo: moneyAccounts(store),
      ...accountingLists(context, kindsAsked(body)[0]),
    };
  },

  // Prepares the head of a voucher for its series. The spreads in the answer are in order: what is
  // worked out here replaces the same fields of the configured state.
  GetMaximumVouNo: ({ VVDTO: state }, context) => {
    const { store, place } = context;
    const type = typeOf(context, state);
    const { TDTO } = state;
    const shown = configured(context, state, type);
    // A voucher with an id keeps its number, price list and bill type; what follows is for new
    // ones.
    if (Number(TDTO.VouID) > 0) return shown;
    const { VoucherTypeID } = type;
    // The number depends on the series and the date, and a state without a date is numbered as of
    // today.
    const { VouNo } = nextNumber(context, { VoucherTypeID, VouDate: dateOf(state) || today() });
    // The usual list steps in where the field is undefined. A PricelistID of 0 or null counts as
    // chosen and stays.
    const { PricelistID = usualList(context, shown) } = state.BMDDTO ?? {};
    return {
      ...shown,
      // A counter stays open for weeks, and goes by what was decided meanwhile.
      Company: companyVariables(store, place),
      ...offered(context, kindIn(context, shown), newMode),
      TDTO: { ...TDTO, VouNo },
      BMDTO: withBillType(state, shown),
      BMDDTO: { ...state.BMDDTO, PricelistID },
    };
  },

  // Puts a party into the voucher. The order matters: the account is settled and permitted first,
  // then its terms shape the state, the state is configured, and at last the rows are priced by
  // that finished state. With SaveAddress set the rows come back as they were sent, and terms,
  // greeting, border check and party prices are left out.
  LoadVoucherAccountComboValues: ({ VVDTO, BDJSON, SaveAddress: keepRows }, context) => {
    const { store, caller } = context;
    const account = store.get('Account', caller.kind === 'Account' ? caller.id : VVDTO.AMDto?.AccountID);
    if (!account) throw new Refusal('This account does not exist.');
    // Whatever a role names, goods can be sold for cash.
    if (account.AccountID !== defaultLedgers(store).Cash) demandAccount(context, account);
    // The id is set anew because an account holder is taken as himself, whatever account the
    // request names.
    const asked = { ...VVDTO, AMDto: { ...VVDTO.AMDto, AccountID: account.AccountID } };
    const type = typeOf(context, asked);
    const kind = kindOfSeries(store, type.VoucherTypeID);
    const party = withParty(context, keepRows ? asked : withTerms(context, kind, asked, rowsOf(BDJSON)));
    if (!keepRows) refuseBorder(context, kind, party);
    const HText = keepRows ? party.HText : greeting(context, kind, account, party);
    const shown = configured(context, { ...party, HText }, type);
    // Asked of the configured state, not of the one that came in. Kinds without rows have nothing
    // to price, so they get the amount on account instead of party prices.
    const isAdjustment = kindIn(context, shown).rows === 'none';
    const state = keepRows
      ? shown
      : isAdjustment
        ? withAmountOnAccount(context, shown, shown.TDTO.VouID)
        : withPartyPrices(context, shown, VVDTO.BMDDTO?.PartyTerms);
    const addresses = ((account.Addresses ?? []) as Data[]).map((address): Data => ({
      ...address,
      LocationName: nameOfAddress(address),
    }));
    // Account holders take over nothing, and would learn here who the other customers are.
    const foreign =
      keepRows || caller.kind === 'Account' ? [] : foreignRows(context, rowsOf(BDJSON), account.AccountID);
    // The old state goes in beside the new one, as the rows were made under the old. They are then
    // repriced for the new party one by one, and after that priced together.
    const rows = keepRows ? [] : rowsOf(BDJSON).map((row) => backFrom(context, VVDTO, state, row));
    return {
      VVDTO: caller.kind === 'User' ? withDeposits(context, state, rowsOf(BDJSON)) : state,
      ForeignRows: foreign,
      BDCombo: keepRows ? rowsOf(BDJSON) : pricedTogether(context, state, repriced(context, state, rows)),
      BillingAddressCombo: addresses.filter((address) => address.AddressType !== 'Shipping'),
      ShippingAddressCombo: addresses,
      WarehouseUnitID: 0,
      ReportData: keepRows ? [] : pendingLines(context, kind, account.AccountID, currencyOf(store, state.TDTO)),
    };
  },

  // The scope is tested before the permission, so that an account out of the caller's scope brings
  // an empty answer and not a refusal.
  GetAccountBalance: ({ AccountID }, context) => {
    const account = context.store.get('Account', AccountID);
    // Money comes into the till also from whoever works with some customers alone. He is not told what lies there.
    if (account && !scopeOf(context).account(account)) return '';
    if (!seesBalance(context, account)) throw new Refusal('Permission denied.');
    return balanceOf(context, AccountID);
  },

  /** The customer who has a number, at any of his addresses. */
  GetFirstAccountIDByMobileNo: ({ SearchString }, context) => {
    const { store } = context;
    // Leaves the digits alone, so "040-12 34" and "0401234" are equal. The whole number is
    // compared: with a country code in front it is a different one.
    const digits = (text: unknown) => String(text ?? '').replace(/\D/g, '');
    const wanted = digits(SearchString);
    // Without this an empty search would match the first address that has no number, since both
    // come down to an empty string.
    if (!wanted) return 0;
    const groups = groupsBelow(store, accountGroups.customers);
    // Inactive customers and those beyond the caller's scope are dropped before the search. If
    // several share the number, the first in the store's order is taken, and 0 means nobody.
    const found = store
      .list('Account')
      .filter(({ GroupID, IsInActive }) => groups.has(GroupID) && !IsInActive)
      .filter(scopeOf(context).account)
      .find(({ Addresses = [] }) => Addresses.some((address: Data) => digits(address.MobileNo) === wanted));
    return found?.AccountID ?? 0;
  },
};
