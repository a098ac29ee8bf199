import { isRemaking, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO, TDTO } from '../../../src/app/core/records/voucher.ts';
import { roundedTotal } from '../../../src/app/core/rounded-total.ts';
import { tellsPayments } from '../../../src/app/core/voucher-rules.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import type { Context } from '../../basics/context.ts';
import { yearOf } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { setup } from '../../masters/business/settings.ts';
import { leftOf } from '../money/deposits.ts';
import { dueDay } from '../money/bills.ts';
import { letOffTakenBack } from '../money/paid-of-goods-back.ts';
import { asKept, isForExchange, isWantedInCash, paidByNotes, paymentsOf } from '../money/payments.ts';
import { refuseLong, rowsOf } from '../record/requests.ts';
import { totalOf } from '../record/sums-of-rows.ts';
import type { Voucher, VoucherBefore } from '../record/voucher.ts';
import { worthOfRows } from '../stock/goods-in-and-out.ts';
import { accountingPart } from './entered-accounting.ts';
import { enteredSplits } from './entered-batches.ts';
import { enteredGoods } from './entered-goods.ts';
import { type Head, isCounter, readHead } from './head.ts';
import { knownRows } from './untyped-columns.ts';

/**
 * The voucher as a request tells it, or the program. Whatever a person sends comes through `saidIn` first. Nothing is stored yet,
 * and nothing checked that needs more than the request.
 */
export function readVoucher(body: Data, context: Context, before?: VoucherBefore): Voucher {
  const { place } = context;
  for (const rows of [body.BDList, body.LedgerList]) refuseLong(context, rowsOf(rows));
  const head = readHead(body, context, before);
  const { state, kind, VoucherTypeID, VouDate, AccountID, BMDDTO } = head;
  const { BMDTO = {}, ExpensesCombo = [] } = state;
  const { SaveKey: _, IsVouNoTyped, ...told }: TDTO = state.TDTO ?? {};
  const expenses = (ExpensesCombo as Data[]).filter((expense) => number(expense.Amount));

  const accounting = kind.rows === 'items' ? undefined : accountingPart(context, body, head, before);
  const goods = enteredGoods(context, head, body.BDList ?? [], expenses, before);
  const splits = enteredSplits(context, head, body, goods, before);
  const items = accounting?.items ?? knownRows(context, head, goods.items, splits.batches, before);
  const IsExchanged = isForExchange(context, head, before);
  const payments = IsExchanged ? [] : paymentsIn(body, context, head, before);
  const Amount = accounting?.Amount ?? amountOf(context, head, goods.items, expenses);
  // Credit notes are used up only by a bill that they pay still.
  const isPaidByNotes = !!paidByNotes(context, payments);
  const isTraded = !accounting && !kind.internal && !isRemaking(kind);
  const Round = roundTo(Amount - totalOf(goods.items, expenses), 2);
  const references = accounting?.references ?? (isPaidByNotes ? rowsOf(body.ListOfOutstandingsDTO) : []);
  const header: Data = { ...told, ...accounting?.header, ...head.currency, AccountID, Amount };
  const defaults = head.settings.Ledgers;
  const isPaid = kind.ledger && !IsExchanged;
  const isCash = isPaid && goods.items.length && isWantedInCash({ BMDTO, BMPList: payments });
  const bill = { kind, AccountID, ...head.currency, except: before?.VouID };
  const letOff = accounting ? [] : letOffTakenBack(context, bill, goods.items);
  return {
    VoucherTypeID,
    kind,
    CompanyID: place.CompanyID,
    FinYear: yearOf(VouDate),
    VouDate,
    // Whoever edits a voucher elsewhere does not take it along.
    LocationID: before?.LocationID ?? place.LocationID,
    // The save gives it a number, unless the person typed one.
    VouNo: isOn(IsVouNoTyped) ? number(header.VouNo) : 0,
    AccountID,
    ContraID: number(header.ContraID),
    SalesPersonUserID: number(told.SalesPersonUserID),
    Amount,
    billwise: head.isBillwise,
    sides: head.sides,
    items,
    expenses,
    chargesToGoods: head.settings.ChargesToGoods,
    settings: head.settings,
    references,
    defaults,
    DueDate: dueDay(VouDate, BMDDTO),
    payments: isCash ? [{ AccountID: defaults.Cash, Amount: leftOf(context, bill, Amount, goods.items) }] : payments,
    letOff,
    entries: accounting?.entries ?? [],
    splits: splits.all,
    records: {
      TDTO: header,
      // Reports share what a bill was rounded by over its goods. Why a return paid nothing out, no setting tells later.
      BMDTO: isTraded ? { ...BMDTO, Round, IsExchanged: IsExchanged || undefined } : BMDTO,
      BMDDTO,
      ExpensesCombo,
      BMPList: payments,
      OutstandingList: references,
      LetOffList: letOff.length ? letOff : undefined,
      WIList: splits.warehouses,
      BIList: splits.batches,
      LedgerList: accounting?.rows,
    },
  };
}

/** What a voucher comes to. Customers say nothing of that: their orders are rounded as those that the staff writes. */
function amountOf({ caller, store }: Context, head: Head, items: BDDTO[], expenses: Data[]): number {
  const { kind, state, currency } = head;
  if (isRemaking(kind)) return worthOfRows(kind, items);
  if (caller.kind !== 'Account') return roundTo(number(state.TDTO?.Amount), 2);
  const total = totalOf(items, expenses);
  // Nobody gives away cents of another currency.
  return currency.ForexRate === 1 ? roundedTotal(total, number(setup(store).Company.RoundGrandTotalTo)) : total;
}

function paymentsIn(body: Data, context: Context, { kind, party, state }: Head, before?: VoucherBefore): Data[] {
  const paid = offersPayments(context, kind, state, before) ? rowsOf(body.ListOfBMPDTO).map(asKept) : [];
  return paymentsOf(context, { kind, AccountID: party }, paid, before?.records.BMPList);
}

/**
 * Whether a bill or an advance is paid by the rows of the payment details. Those of an earlier bill type are left over. What was
 * paid so is no cash because the business has given up that choice since.
 */
const offersPayments = (
  { store }: Context,
  kind: VoucherKind,
  { BMDTO }: Data,
  before: VoucherBefore | undefined,
): boolean =>
  !!kind.advance ||
  (!!before?.records.BMPList?.length && before.records.BMDTO?.BillType === BMDTO?.BillType) ||
  tellsPayments(kind, setup(store).Company) ||
  BMDTO?.BillType === 'OTHERS' ||
  isCounter(kind) ||
  isOn(setup(store).Company.EnableMOPOptionsForAllBillTypes);
