import { isRemaking, type VoucherKind } from '../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO, BMDDTO } from '../../src/app/core/records/voucher.ts';
import { isExchanged, needsParty, tellsPayments, voucherRules } from '../../src/app/core/voucher-rules.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import { booksBegin } from '../company.ts';
import { type Context, Refusal } from '../context.ts';
import { warehouseInUse } from '../masters/warehouses.ts';
import { defaultLedgers, setup } from '../settings.ts';
import { later, yearOf } from '../time.ts';
import { number } from '../values.ts';
import { refuseLong, rowsOf, typeOf } from './access.ts';
import { accountingPart } from './accounting-entry.ts';
import { dueDay } from './bills.ts';
import { type Currency, currencyAsked, usualCurrency } from './currency.ts';
import { leftOf } from './deposits.ts';
import { enteredGoods } from './entry-goods.ts';
import { enteredSplits } from './entry-splits.ts';
import { knownRows } from './known-rows.ts';
import { hasMoved } from './parts.ts';
import { asKept, paidByNotes, paymentsOf } from './payments.ts';
import type { Voucher } from './posting.ts';
import { totalOf } from './pricing.ts';
import { withPrices } from './rates.ts';
import { worthOfRows } from './remaking.ts';
import { dateOf } from './state.ts';
import { kindOfSeries } from './series.ts';

/** The head of a voucher as a request tells it, with what the server knows better put in its place. */
export interface Head {
  state: Data;
  VoucherTypeID: number;
  kind: VoucherKind;
  VouDate: string;
  /** Whom the request names. */
  party: number;
  /** On whose account the voucher stands: at the counter nobody needs to have a name. */
  AccountID: number;
  isBillwise: boolean;
  currency: Currency;
  BMDDTO: BMDDTO;
}

/**
 * The voucher as a request tells it, or the program. Whatever a person sends comes through `saidIn` first. Nothing is stored yet,
 * and nothing checked that needs more than the request.
 */
export function readVoucher(body: Data, context: Context, before?: Data): Voucher {
  const { store, place } = context;
  for (const rows of [body.BDList, body.LedgerList]) refuseLong(context, rowsOf(rows));
  const head = readHead(body, context, before);
  const { state, kind, VoucherTypeID, VouDate, AccountID, BMDDTO } = head;
  const { BMDTO = {}, ExpensesCombo = [] } = state;
  const { SaveKey: _, IsVouNoTyped, ...TDTO }: Data = state.TDTO;
  const expenses = (ExpensesCombo as Data[]).filter((expense) => number(expense.Amount));

  const accounting = kind.rows === 'items' ? undefined : accountingPart(context, body, head, before);
  const goods = enteredGoods(context, head, body.BDList ?? [], expenses, before);
  const splits = enteredSplits(context, head, body, goods, before);
  const items = accounting?.items ?? knownRows(context, head, goods.items, splits.batches, before);
  const payments = paymentsIn(body, context, head, before);
  const Amount = accounting?.Amount ?? amountOf(context, head, goods.items, expenses);
  // Credit notes are used up only by a bill that they pay still.
  const isPaidByNotes = !!paidByNotes(context, payments);
  const isTraded = !accounting && !kind.internal && !isRemaking(kind);
  const Round = roundTo(Amount - totalOf(goods.items, expenses), 2);
  const references = accounting?.references ?? (isPaidByNotes ? rowsOf(body.ListOfOutstandingsDTO) : []);
  const header: Data = { ...TDTO, ...accounting?.header, ...head.currency, AccountID, Amount };
  const defaults = defaultLedgers(store);
  const isPaid = kind.ledger && !isExchanged(kind, AccountID, setup(store).Company);
  const isCash = isPaid && goods.items.length && BMDTO.BillType === 'CASH' && !payments.length;
  const bill = { kind, AccountID, ForexRate: head.currency.ForexRate, except: before?.VouID };
  return {
    VoucherTypeID,
    kind,
    CompanyID: place.CompanyID,
    FinYear: yearOf(VouDate),
    VouDate,
    // What the books begin with is there the day before.
    ...(kind.opening && { EntryDate: later(`${yearOf(VouDate)}-04-01`, -1) }),
    // Whoever edits a voucher elsewhere does not take it along.
    LocationID: before?.LocationID ?? place.LocationID,
    // The save gives it a number, unless the person typed one.
    VouNo: isOn(IsVouNoTyped) ? number(header.VouNo) : 0,
    AccountID,
    ContraID: number(header.ContraID),
    SalesPersonUserID: number(TDTO.SalesPersonUserID),
    Amount,
    billwise: head.isBillwise,
    items,
    expenses,
    chargesToGoods: kind.trade === 'buys' && isOn(setup(store).Company.PostPurchaseExpensesToTradingAccount),
    references,
    defaults,
    DueDate: dueDay(VouDate, BMDDTO),
    payments: isCash ? [{ AccountID: defaults.Cash, Amount: leftOf(context, bill, Amount, goods.items) }] : payments,
    entries: accounting?.entries ?? [],
    splits: splits.all,
    records: {
      TDTO: header,
      // Reports share what a bill was rounded by over its goods.
      BMDTO: isTraded ? { ...BMDTO, Round } : BMDTO,
      BMDDTO,
      ExpensesCombo,
      BMPList: payments,
      OutstandingList: references,
      WIList: splits.warehouses,
      BIList: splits.batches,
      LedgerList: accounting?.rows,
    },
  };
}

function readHead({ VVDTO }: Data, context: Context, before?: Data): Head {
  const { store, caller, place } = context;
  const isHolder = caller.kind === 'Account';
  const state = isHolder ? onOurTerms(context, VVDTO) : VVDTO;
  const { TDTO, AMDto } = state;
  const { VoucherTypeID } = typeOf(context, state);
  const kind = billedLater(context, kindOfSeries(store, VoucherTypeID), before);
  const currency = currencyAsked(context, VoucherTypeID, TDTO);
  // The balances of accounts are there when the books begin.
  const VouDate = kind.rows === 'balances' ? booksBegin(store, place.CompanyID) : dateOf(state);
  if (!VouDate) throw new Refusal('The date is missing.');
  if (later(VouDate, 0) !== VouDate) throw new Refusal('There is no such day.');

  const party = isHolder ? caller.id : number(TDTO.AccountID) || number(AMDto?.AccountID);
  const AccountID = party || (isCounter(kind) ? defaultLedgers(store).Cash : 0);
  const account = store.get('Account', AccountID);
  if (!account && needsParty(kind, false)) {
    // Somebody has deleted or merged it while this voucher was written.
    const name = String(AMDto?.AccountName || 'This account');
    throw new Refusal(
      AccountID ? `${name} does not exist any more. Choose the account anew.` : voucherRules.party.message,
    );
  }
  return {
    state,
    VoucherTypeID,
    kind,
    VouDate,
    party,
    AccountID,
    isBillwise: !!account?.IsBillwiseOn,
    currency,
    BMDDTO: withWarehouse(context, kind, state.BMDDTO, !before),
  };
}

/** Over the counter a bill can be paid in many ways, and by nobody in particular. */
const isCounter = ({ pos, ledger, rows }: VoucherKind): boolean => !!pos && !!ledger && rows === 'items';

/** Where the business works so, goods that come in are billed by a purchase. What was saved stays as it was. */
function billedLater({ store, database }: Context, kind: VoucherKind, before?: Data): VoucherKind {
  if (kind.name !== 'Stock Inward') return kind;
  const unbilled = before
    ? (before.items as BDDTO[]).some((row) => hasMoved(database, row.BillingID, kind))
    : isOn(setup(store).Company.LinkStockInwardWithPurchase);
  return unbilled ? { ...kind, unbilled } : kind;
}

/** Goods of which nobody says more go into the default warehouse, and leave it. What was saved stays where it is. */
function withWarehouse({ store, place }: Context, kind: VoucherKind, BMDDTO: BMDDTO, isNew: boolean): BMDDTO {
  const isOpen = isNew && kind.stock && kind.name !== 'Stock Transfer';
  const FromWarehouseID = number(BMDDTO?.FromWarehouseID) || (isOpen ? warehouseInUse(store, place.LocationID) : 0);
  return { ...BMDDTO, ...(FromWarehouseID && { FromWarehouseID }) };
}

function amountOf({ caller }: Context, { kind, state }: Head, items: BDDTO[], expenses: Data[]): number {
  if (isRemaking(kind)) return worthOfRows(kind, items);
  return caller.kind === 'Account' ? totalOf(items, expenses) : roundTo(number(state.TDTO.Amount), 2);
}

function paymentsIn(body: Data, context: Context, { kind, party, state }: Head, before?: Data): Data[] {
  const isPaid = offersPayments(context, kind, state) && !isExchanged(kind, party, setup(context.store).Company);
  const paid = isPaid ? rowsOf(body.ListOfBMPDTO).map(asKept) : [];
  return paymentsOf(context, { kind, AccountID: party }, paid, before?.records.BMPList);
}

/** Whether a bill or an advance is paid by the rows of the payment details. Those of an earlier bill type are left over. */
const offersPayments = ({ store }: Context, kind: VoucherKind, { BMDTO }: Data): boolean =>
  !!kind.advance ||
  tellsPayments(kind, setup(store).Company) ||
  BMDTO?.BillType === 'OTHERS' ||
  isCounter(kind) ||
  isOn(setup(store).Company.EnableMOPOptionsForAllBillTypes);

/** An order of an account holder is in the currency of the business, at its prices, and taxed as it wants it. */
const onOurTerms = (context: Context, state: Data): Data =>
  withPrices(context, {
    ...state,
    TDTO: { ...state.TDTO, ...usualCurrency(context, state) },
    BMDDTO: { ...state.BMDDTO, Taxation: Number(isOn(setup(context.store).PMSetup.EnableTaxInclusiveOption)) },
    ExpensesCombo: [],
  });
