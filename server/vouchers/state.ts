import type { VoucherKind } from '../../src/app/core/constants/voucher-kinds.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { amountText } from '../../src/app/kit/numbers.ts';
import { AMDTO } from '../../src/app/core/records/masters.ts';
import type { CommandFlag } from '../../src/app/core/records/voucher-flags.ts';
import { VVDTO } from '../../src/app/core/records/voucher-state.ts';
import { checkCrDr } from '../../src/app/core/session/values.ts';
import { locationCompanyOf } from '../company.ts';
import { type Context, Refusal } from '../context.ts';
import { mainAddress, streetOf } from '../masters/addresses.ts';
import { mayGoUntaxed, partyOf, stateOfPlace, taxesOf, taxIncluded } from '../masters/gst-party.ts';
import { may, type Right, seesBalance } from '../rights.ts';
import { seriesAt, setup, voucherSettings } from '../settings.ts';
import { dayOf } from '../time.ts';
import { number } from '../values.ts';
import { placesIn, withSameWorth } from './currency.ts';
import type { Terms } from './pricing.ts';
import { kindIn, kindOfSeries } from './series.ts';
import { columnsShown, customColumns, fieldsShown, hasSpecialDiscount } from './shown.ts';

/**
 * When a cell of a row changes, the client names its column by a number, which it learns from here with the voucher. They
 * begin with 20: phones, whose forms have no columns, name a group of fields by the lower ones.
 */
const columnCodes = Object.fromEntries(
  Object.keys(VVDTO())
    .filter((field) => /^[JE]?Col[A-Z]/.test(field))
    .map((field, index) => [field, 20 + index]),
);

const groups: Record<number, string> = { 2: 'Rate', 3: 'DiscountRate', 4: 'DiscountPerQty', 5: 'SchemeRate' };

/** The field that such a number stands for. */
export const fieldOf = (code: number): string =>
  groups[code] ??
  Object.keys(columnCodes)
    .find((name) => columnCodes[name] === code)
    ?.replace('Col', '')
    .replace('Markup', 'MarkUp') ??
  '';

const always = { CmdNewVisible: true, CmdPreviousVisible: true, CmdNextVisible: true };
/** The commands of a voucher that is being written, and of one that is only shown. */
export const newMode: Record<CommandFlag, boolean> = {
  ...always,
  CmdSaveVisible: true,
  CmdEditVisible: false,
  CmdCancelEditVisible: false,
  CmdPrintVisible: false,
  CmdDeleteVisible: false,
  CmdCancelVisible: false,
  CmdMakeInvoiceVisible: false,
  CmdPrintBarcodeVisible: false,
};
export const viewMode: Record<CommandFlag, boolean> = {
  ...newMode,
  CmdSaveVisible: false,
  CmdEditVisible: true,
  CmdPrintVisible: true,
  CmdDeleteVisible: true,
  CmdCancelVisible: true,
};

const needed: Partial<Record<CommandFlag, Right>> = {
  CmdSaveVisible: 'CanAdd',
  CmdNewVisible: 'CanAdd',
  CmdEditVisible: 'CanEdit',
  CmdPrintVisible: 'CanPrint',
  CmdDeleteVisible: 'CanDelete',
  CmdCancelVisible: 'CanCancel',
};

/** The commands of a mode, without those that the caller may not use on such a voucher. */
export const offered = (context: Context, { screens }: VoucherKind, commands: Data): Data => {
  const refused = Object.entries(needed).filter(([, right]) => !may(context, right, ...screens));
  return { ...commands, ...Object.fromEntries(refused.map(([command]) => [command, false])) };
};

/** Whether a voucher bears tax, and whether its goods cross a border. */
const taxesIn = ({ store, place }: Context, kind: VoucherKind, { AMDto, BMDDTO }: Data) =>
  taxesOf(partyOf(store, AMDto?.AccountID, place), stateOfPlace(store, place), kind, BMDDTO?.Taxation);

/**
 * Refuses a bill rather than having it bear the wrong tax: as long as nobody knows in which state the business is, and
 * across its border where IGST is not in use.
 */
export function refuseBorder(context: Context, kind: VoucherKind, state: Data): void {
  if (kind.rows !== 'items' || kind.internal) return;
  const { taxed, interstate } = taxesIn(context, kind, state);
  const { store, place } = context;
  if (taxed && !stateOfPlace(store, place)) {
    const [company, location] = [store.get('Company', place.CompanyID), store.get('Location', place.LocationID)];
    throw new Refusal(
      `Enter the state of ${company?.CompanyName} at ${location?.LocationName} first, in Settings under Companies: it decides about the taxes.`,
    );
  }
  const isAllowed = isOn(setup(store).Company.EnableIGST ?? true);
  if (taxed && interstate && !isAllowed)
    throw new Refusal('This party is in another state, and IGST is not in use here.');
}

/** The terms under which the rows of a voucher are priced. */
export function termsOf(context: Context, state: Data): Terms {
  const { BMDTO = {}, BMDDTO = {} } = state;
  return {
    ...taxesIn(context, kindIn(context, state), state),
    inclusive: BMDDTO.Taxation === taxIncluded,
    cashDiscount: Number(BMDTO.CDRate) || 0,
    specialDiscount: Number(BMDTO.SPDRate) || 0,
    places: placesIn(context.store, state.TDTO),
  };
}

/** What a voucher screen shows, by the voucher's type and party. Everything else in the state stays as it came. */
export function configured(context: Context, asked: Data, type: Data): Data {
  const state = withSameWorth(context.store, type.VoucherTypeID, asked);
  const kind = kindOfSeries(context.store, type.VoucherTypeID);
  const { interstate } = taxesIn(context, kind, state);
  const settings = voucherSettings(context.store, type.VoucherTypeID);
  const isPriced = !isOn(settings.HideRateAndAmountOptions);
  const trades = isPriced && !kind.internal;
  const sells = trades && kind.trade === 'sells';
  const party = partyOf(context.store, state.AMDto?.AccountID, context.place);
  const MayGoUntaxed = sells && mayGoUntaxed(party);
  const layout = { kind, series: type.VoucherTypeID, settings, trades, interstate, mayGoUntaxed: MayGoUntaxed };
  return {
    ...state,
    ...columnCodes,
    ...customColumns(settings),
    ...columnsShown(context, state, layout),
    ...fieldsShown(context, state, layout),
    TxtAccountNameEnabled: true,
    TxtCDAmountEnabled: trades,
    TxtSPDAmountEnabled: trades && hasSpecialDiscount(state),
    IsIGSTApplicable: interstate,
    // Bills that are saved keep the discount that they had.
    CDApplicable: trades && !number(state.TDTO?.VouID),
    MayGoUntaxed,
    IsExport: sells && party.PartyKind === 'Overseas',
    IsBranchInOutVoucher: kind.name === 'Location Outward' || kind.name === 'Location Inward',
    AffectLedger: !!kind.ledger,
    DCMode: kind.name === 'Sale Challan' && isOn(state.IsPOSMode),
    LblVouNo: type.VoucherType === 'Sale' ? 'Invoice No' : 'Vou.No',
    ExpensesCombo: expensesOf(type, state.ExpensesCombo),
    VT: type,
    VTLoc: seriesAt(context.store, type.VoucherTypeID, locationCompanyOf(context.store, context.place)),
    VSets: { ...settings, ApplyProductWiseDiscount: isPriced && isOn(settings.ApplyProductWiseDiscount) },
  };
}

/**
 * A bill begins with the bill type of its series at this place. It follows to another series, unless the person has chosen
 * one that the new series leaves open.
 */
export function withBillType(before: Data, shown: Data): Data {
  const { DefaultBillType, FixedBillType } = shown.VTLoc;
  const { BillType } = before.BMDTO ?? {};
  const isChosen = !!BillType && BillType !== before.VTLoc?.DefaultBillType;
  // "PROMPT" leaves the choice to the person.
  const usual = DefaultBillType === 'PROMPT' ? '' : DefaultBillType;
  return { ...shown.BMDTO, BillType: isChosen && !isOn(FixedBillType) ? BillType : usual };
}

/** The expenses of a voucher type, with the amounts that a voucher has on them. */
export const expensesOf = (type: Data, own: Data[] = []): Data[] =>
  ((type.Expenses ?? []) as Data[]).map(({ AccountID, AccountName, Less }) => ({
    AccountID,
    OtherCharges: AccountName,
    AddLess: Less ? '-' : '+',
    Amount: own.find((expense) => expense.AccountID === AccountID)?.Amount ?? 0,
  }));

/** What stands on an account, for whoever may know it. */
export const balanceText = (context: Context, account?: Data): string =>
  account && seesBalance(context, account) ? checkCrDr(balanceOf(context, account.AccountID)) : '';

/** A supplier without a number charges no GST. Whoever only forgot to enter the number would lose what he can deduct. */
function chargesNoTax(context: Context, state: Data): boolean {
  const { trade, internal } = kindIn(context, state);
  const isBought = trade === 'buys' && !internal && isOn(setup(context.store).Company.EnableGST);
  return isBought && partyOf(context.store, state.AMDto?.AccountID, context.place).PartyKind === 'Unregistered';
}

/** The party with its balance and address, as the header shows them. */
export function withParty(context: Context, state: Data): Data {
  const account = context.store.get('Account', state.AMDto?.AccountID);
  if (!account) return { ...state, TxtAccountBalanceText: '', AccountDetails: '' };
  const { Addresses: _, Banks: __, Login: ___, Detail = {}, ...record } = account;
  const address = mainAddress(account);
  const { City, PostalCode } = address;
  const { GSTNo, CreditDays } = Detail;
  const text = balanceText(context, account);
  const { AccountID, AccountName, IsBillwiseOn } = record;
  const parts = [
    [streetOf(address), City].filter(Boolean).join(', ') + (PostalCode ? ` ${PostalCode}` : ''),
    GSTNo && `GST ${GSTNo}`,
    chargesNoTax(context, state) && 'No GST number, so no taxes',
    CreditDays && `Credit ${CreditDays} days`,
  ];
  return {
    ...state,
    // Nothing of another party stays.
    AMDto: {
      ...AMDTO(),
      // Account holders learn nothing of the remarks of the business on them.
      ...(context.caller.kind === 'User' ? { ...record, CreditDays } : { AccountID, AccountName, IsBillwiseOn }),
      QueryGSTNo: GSTNo ?? '',
      QueryAccountCity: City ?? '',
      QueryMobileNo: address.MobileNo ?? '',
    },
    ABDto: { QueryAccountBalance: text },
    TxtAccountBalanceText: text.replace(/^[\d.]+/, amountText),
    AccountDetails: parts.filter(Boolean).join(' · '),
  };
}

/** What an account owes (a debit) or is owed, today or at the end of a day. */
export function balanceOf({ database, place }: Context, accountID: number, day = '9999-12-31'): number {
  const row = database
    .prepare(
      'SELECT coalesce(sum(Debit - Credit), 0) AS balance FROM postings WHERE AccountID = ? AND CompanyID = ? AND VouDate <= ?',
    )
    .get(accountID, place.CompanyID, day);
  return Math.round(Number(row!.balance) * 100) / 100;
}

export const dateOf = (state: Data): string => dayOf(state.TDTO?.VouDate);
