import { accountGroups } from '../../../src/app/core/constants/account-groups.ts';
import { type Data, isOffered, isOn } from '../../../src/app/kit/data.ts';
import { type Context, type Handler, Refusal } from '../../basics/context.ts';
import { today } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { groupsBelow } from '../../masters/business/groups.ts';
import { demandAccount, seesBalance, workplaces } from '../../masters/business/rights.ts';
import { scopeOf, specialRightsTold } from '../../masters/business/roles.ts';
import { defaultLedgers } from '../../masters/business/settings.ts';
import { salesPersons } from '../../masters/business/users.ts';
import { openLists } from '../../masters/goods/price-lists.ts';
import { warehousesEver } from '../../masters/goods/warehouses.ts';
import { moneyAccounts } from '../../masters/parties/accounts.ts';
import { nameOfAddress } from '../../masters/parties/addresses.ts';
import { companyVariables, locationCompanyOf } from '../../masters/parties/company.ts';
import { taxations } from '../../masters/parties/gst-party.ts';
import { greeting } from '../../vouchers/checks/credit-limits.ts';
import { foreignRows } from '../../vouchers/earlier/open-lines.ts';
import { pendingLines } from '../../vouchers/earlier/pending-lines.ts';
import { accountingLists, withAmountOnAccount } from '../../vouchers/form/accounting-lists.ts';
import { newMode, offered } from '../../vouchers/form/commands.ts';
import { backFrom, linesOfRows, takesBack } from '../../vouchers/form/goods-back.ts';
import { aboutTaxes, withParty } from '../../vouchers/form/party.ts';
import { configured } from '../../vouchers/form/screen-state.ts';
import { areAgreed, withSameTerms, withSeries, withTerms } from '../../vouchers/form/terms.ts';
import { withDeposits } from '../../vouchers/money/deposits.ts';
import { balanceOf, lastMoneyAccount } from '../../vouchers/money/balances.ts';
import { pricedTogether } from '../../vouchers/prices/price-of-all-rows.ts';
import { repriced } from '../../vouchers/prices/rates.ts';
import { refuseBorder } from '../../vouchers/prices/tax-of-a-voucher.ts';
import { currencyOf } from '../../vouchers/record/currency.ts';
import { dateOf, rowsOf, typeOf } from '../../vouchers/record/requests.ts';
import { kindIn, kindOfSeries, kindsAsked, seriesFor } from '../../vouchers/record/series.ts';
import { nextNumber } from '../../vouchers/saving/numbers.ts';

/** A bill of the counter out of which its customer was taken again: it has the terms and prices that anybody gets. */
function forNobody(context: Context, VVDTO: Data, typed: readonly Data[]): Data {
  const type = typeOf(context, VVDTO);
  const asked = { ...VVDTO, VT: type, OldAccountID: 0, HText: '' };
  const terms = withTerms(context, kindOfSeries(context.store, type.VoucherTypeID), asked, typed);
  const state = configured(context, withParty(context, terms), type);
  const rows = typed.map((row, _, all) => backFrom(context, state, all, row));
  return {
    VVDTO: withDeposits(context, state, rows),
    BDCombo: pricedTogether(context, state, repriced(context, state, rows)),
  };
}

/** What another party brings into a voucher: its terms and prices, and what is open for it. */
function forParty(context: Context, VVDTO: Data, account: Data, typed: readonly Data[]): Data {
  const { store, caller } = context;
  const { AccountID } = account;
  // What was agreed with the party of a stored voucher stays, unless another one was chosen meanwhile.
  const isAgreed = number(VVDTO.TDTO?.VouID) > 0 && !isOn(VVDTO.ImportMode) && VVDTO.OldAccountID === AccountID;
  // Whoever chooses the account of a stored voucher again brings in what has become of it since.
  const type = typeOf(context, VVDTO);
  const asked = { ...withAccount(VVDTO, AccountID), IsPartyAnew: true, VT: type };
  const kind = kindOfSeries(store, type.VoucherTypeID);
  const terms = isAgreed ? withSameTerms(context, asked) : withTerms(context, kind, asked, typed);
  const party = withParty(context, terms);
  refuseBorder(context, kind, party);
  const shown = configured(context, { ...party, HText: greeting(context, kind, account, party) }, type);
  const isAdjustment = kindIn(context, shown).rows === 'none';
  const state = isAdjustment ? withAmountOnAccount(context, shown, shown.TDTO?.VouID) : shown;
  const rows = typed.map((row, _, all) => backFrom(context, state, all, row));
  // Account holders take over nothing, and would learn here who the other customers are.
  const isStaff = caller.kind === 'User';
  return {
    VVDTO: isStaff ? withDeposits(context, state, rows) : state,
    ForeignRows: isStaff ? foreignRows(context, rows, AccountID) : [],
    RowsBack: isStaff ? linesOfRows(context, state, rows) : [],
    BDCombo: pricedTogether(context, state, repriced(context, state, rows)),
    // Other vouchers tell it beside the address, which journals have no room for.
    AboutTaxes: kind.rows === 'taxes' ? aboutTaxes(context, state) : '',
    ReportData: [],
    // Whoever brings something back fetches no order with it.
    ...(!takesBack(state, kind) && pendingLines(context, kind, AccountID, currencyOf(store, state.TDTO))),
  };
}

const withAccount = (VVDTO: Data, AccountID: number): Data => ({
  ...VVDTO,
  // Addresses are those of the party that stood there.
  ...(number(VVDTO.OldAccountID) &&
    VVDTO.OldAccountID !== AccountID && {
      BMDTO: { ...VVDTO.BMDTO, BillingAddressID: undefined, ShippingAddressID: undefined },
    }),
  AMDto: { ...VVDTO.AMDto, AccountID },
  OldAccountID: AccountID,
});

/** The addresses of a party. A saved voucher goes on `naming` those that were deleted since: its paper tells where they were. */
function addressesOf({ Addresses = [] }: Data, naming: Data = {}): Data {
  const addresses = (Addresses as Data[]).map((own): Data => ({ ...own, LocationName: nameOfAddress(own) }));
  const withNamed = (list: Data[], AccountAddressID: unknown): Data[] =>
    !AccountAddressID || list.some((address) => address.AccountAddressID === AccountAddressID)
      ? list
      : [
          ...list,
          addresses.find((own) => own.AccountAddressID === AccountAddressID) ?? {
            AccountAddressID,
            LocationName: 'Deleted since',
          },
        ];
  const ownBilling = addresses.filter(({ AddressType }) => AddressType !== 'Shipping');
  return {
    BillingAddressCombo: withNamed(ownBilling, naming.BillingAddressID),
    ShippingAddressCombo: withNamed(addresses, naming.ShippingAddressID),
  };
}

/** The head of a voucher: what can be chosen there, its number, and its party. */
export const headerOperations: Record<string, Handler> = {
  LoadVoucherComboValues: (body, context) => {
    const { store, place, caller } = context;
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
        const LocationCompanyID = locationCompanyOf(store, { CompanyID, LocationID: place.LocationID });
        return { LocationCompanyID, CompanyID, CompanyName };
      }),
      RemarksCombo: combo('Narration').filter(isOffered),
      TransportCombo: store.list('Transport'),
      WarehouseCombo: warehousesEver(context.store, context.place.LocationID),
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

  GetMaximumVouNo: ({ VVDTO: state, BDJSON }, context) => {
    const { store, place, caller } = context;
    const type = typeOf(context, state);
    if (Number(state.TDTO.VouID) > 0) return configured(context, state, type);
    const isAgreed = areAgreed(kindOfSeries(store, type.VoucherTypeID), rowsOf(BDJSON));
    const shown = configured(context, withSeries(context, { ...state, VT: type }, isAgreed), type);
    const { TDTO = {} } = shown;
    const { VoucherTypeID } = type;
    const { VouNo } = nextNumber(context, { VoucherTypeID, VouDate: dateOf(state) || today() });
    return {
      ...shown,
      // A counter stays open for weeks, and goes by what was decided meanwhile.
      Company: companyVariables(store, place),
      ...(caller.kind === 'User' && { User: specialRightsTold(context) }),
      ...offered(context, kindIn(context, shown), newMode),
      TDTO: { ...TDTO, VouNo, ContraID: number(TDTO.ContraID) || lastMoneyAccount(context, VoucherTypeID) },
    };
  },

  LoadVoucherAccountComboValues: ({ VVDTO, BDJSON, SaveAddress: keepRows }, context) => {
    const { store, caller } = context;
    const asksFor = number(caller.kind === 'Account' ? caller.id : VVDTO.AMDto?.AccountID);
    if (!asksFor && !keepRows) return forNobody(context, VVDTO, rowsOf(BDJSON));
    const account = store.get('Account', asksFor);
    if (!account) throw new Refusal('This account does not exist.');
    // Whatever a role names, goods can be sold for cash.
    if (account.AccountID !== defaultLedgers(store).Cash) demandAccount(context, asksFor);
    const rows = rowsOf(BDJSON);
    const asked = withAccount(VVDTO, account.AccountID);
    // Whoever chooses the party anew has its addresses of today: taxes and paper follow them.
    const naming = keepRows && number(VVDTO.TDTO?.VouID) ? asked.BMDTO : undefined;
    const further = { ...addressesOf(account, naming), WarehouseUnitID: 0 };
    if (!keepRows) return { ...forParty(context, VVDTO, account, rows), ...further };
    const state = configured(context, withParty(context, asked), typeOf(context, asked));
    const told = caller.kind === 'User' ? withDeposits(context, state, rows) : state;
    return { VVDTO: told, ForeignRows: [], RowsBack: [], BDCombo: rows, ReportData: [], ...further };
  },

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
    const digits = (text: unknown) => String(text ?? '').replace(/\D/g, '');
    const wanted = digits(SearchString);
    if (!wanted) return 0;
    const groups = groupsBelow(store, accountGroups.customers);
    const found = store
      .list('Account')
      .filter(({ GroupID, IsInActive }) => groups.has(GroupID) && !IsInActive)
      .filter(scopeOf(context).account)
      .find(({ Addresses = [] }) => Addresses.some((address: Data) => digits(address.MobileNo) === wanted));
    return found?.AccountID ?? 0;
  },
};
