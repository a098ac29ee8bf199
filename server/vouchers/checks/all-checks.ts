import { BillTypes, withoutBatch } from '../../../src/app/core/constants/vocabulary.ts';
import { expenseOf, hasEachTax, isOnWrongSide, rightSide } from '../../../src/app/core/gst-journals.ts';
import { tradeOf } from '../../../src/app/core/gst-taxes.ts';
import { type Data, isOn, words } from '../../../src/app/kit/data.ts';
import { askFirst, type Context, Refusal } from '../../basics/context.ts';
import { later, today, yearOf } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { isUnderGST } from '../../masters/business/gst.ts';
import { demandAccount } from '../../masters/business/rights.ts';
import { isMoney } from '../../masters/business/program-ledgers.ts';
import { specialRights, scopeOf } from '../../masters/business/roles.ts';
import { seriesAt } from '../../masters/business/settings.ts';
import { booksBegin, locationCompanyOf } from '../../masters/parties/company.ts';
import { askAboutEnded } from '../../masters/parties/contracts.ts';
import { fitsStatType, isCustomer, isSupplier, numberOfPlace, numbersInUse } from '../../masters/parties/gst-party.ts';
import { statTypes } from '../form/accounting-lists.ts';
import { leftOf } from '../money/deposits.ts';
import { debtsOf, postingsOf, settledBy } from '../money/double-entry.ts';
import { openBills } from '../money/open-bills.ts';
import { refusePaidTwice } from '../money/paid-of-goods-back.ts';
import { checkNotes, checkRefunds } from '../money/payments.ts';
import { refuseBorder, taxesIn } from '../prices/tax-of-a-voucher.ts';
import { currencyOf } from '../record/currency.ts';
import { sum, taxOf } from '../record/sums-of-rows.ts';
import type { Voucher, VoucherBefore } from '../record/voucher.ts';
import { checkSplits } from './batch-checks.ts';
import { refuseBelowZero } from './below-zero.ts';
import { askAboutSecondBill } from './bills-entered-twice.ts';
import { checkBookings } from './bookings.ts';
import { askAboutCosts, askWhatWasUsed } from './cost-checks.ts';
import { checkLimits } from './credit-limits.ts';
import { checkDiscounts } from './discount-checks.ts';
import { checkGifts } from './gift-checks.ts';
import { askAboutReturns, askAboutSender, askAboutTransfer } from './gst-number-checks.ts';
import { checkRates } from './rate-checks.ts';
import { checkAmounts, checkGoodsBack, checkLines, checkPlaces } from './row-checks.ts';
import { askAboutNotes } from './notes-on-bills.ts';
import { keepRules } from './shared-rules.ts';
import { askAboutGrams } from './whole-pieces.ts';

/** Refuses what a client got wrong, what others did in the meantime, and what this person may not do. */
export function checkVoucher(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { kind, items, records } = voucher;
  if (!voucher.CompanyID || !voucher.LocationID) throw new Refusal('Choose a company and a location first.');
  if (before?.IsCancelled) throw new Refusal('This voucher is cancelled.');
  keepRules(voucher, context, 'first');
  if (kind.rows === 'items') {
    checkGoodsBack(voucher, context, before);
    checkPayments(voucher, context, before);
  } else checkAccounting(voucher, context, before);
  keepRules(voucher, context, 'places');
  checkReceiver(voucher, context, before);
  checkAccounts(voucher, context);
  checkSeries(voucher, context, before);
  if (before?.AccountID !== voucher.AccountID) refuseBorder(context, kind, { BMDDTO: records.BMDDTO }, voucher.sides);
  checkDate(voucher, context, before);
  // A correction can bring the first tax, too.
  if (!before?.items.some(taxOf)) askAboutNumber(voucher, context);
  if (before) askAboutReturns(voucher, context, before);
  else askAboutContracts(voucher, context);
  askAboutSecondBill(voucher, context, before);
  askAboutSender(voucher, context, before);
  checkLimits(voucher, context, before);
  checkBookings(voucher, context, before);
  checkLines(voucher, context, before);
  checkSplits(voucher, context, before);
  refuseBelowZero(voucher, before);
  checkRates(voucher, context, before);
  askAboutCosts(voucher, context, before);
  askWhatWasUsed(voucher, context, before);
  askAboutGrams(voucher, context, before);
  checkGifts(voucher, context, before);
  checkDiscounts(voucher, context, before);
  askAboutNotes(voucher, context, before);
  checkPlaces(voucher, context, before);
  if (kind.rows === 'items' && items.length && !kind.internal) checkAmounts(voucher, context, before);

  if (!voucher.reopens) checkBills(voucher, context, before);
  refuseSecondBill(voucher, context, before);
}

/** What is paid on the spot comes to what is left to pay of the goods. */
function checkPayments(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { kind, records, payments, items, AccountID, Amount } = voucher;
  // Who buys at the counter without a name stands for the till itself.
  const isTill = kind.ledger && AccountID === voucher.defaults.Cash;
  checkRefunds(context, [...(isTill ? [{ Amount }] : []), ...payments]);
  checkNotes(context, voucher, before);
  const { BillType, IsExchanged } = records.BMDTO;
  const isPaid = (BillType === 'OTHERS' && !IsExchanged) || !!records.BMPList?.length;
  if (!isPaid || !kind.ledger) return;
  const bill = { kind, AccountID, ...currencyOf(context.store, records.TDTO), except: before?.VouID };
  if (sum(payments, 'Amount') !== leftOf(context, bill, Amount, items))
    throw new Refusal('The payments do not add up to the amount.');
  refusePaidTwice(context, voucher, before);
}

/** Goods for another location name one. */
function checkReceiver(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { kind, records, LocationID } = voucher;
  if (kind.name !== 'Location Outward') return;
  const place = context.store.get('LocationCompany', records.BMDTO.LocationTransferID);
  if (!place || place.LocationID === LocationID) throw new Refusal('Choose the location that receives.');
  askAboutTransfer(voucher, context, before);
}

/** Nobody settles more of a bill than is open, not even by several rows. */
function checkBills(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const settled = debtsOf(voucher).flatMap(({ AccountID, references }) =>
    references
      .filter(({ RefVouID }) => RefVouID && RefVouID !== before?.VouID)
      .map((reference) => ({ AccountID, RefVouID: Number(reference.RefVouID), amount: settledBy(reference) })),
  );
  for (const own of Map.groupBy(settled, ({ AccountID, RefVouID }) => `${AccountID} ${RefVouID}`).values()) {
    const [{ AccountID, RefVouID }] = own;
    const [bill] = openBills(context, AccountID, before?.VouID, RefVouID);
    if (sum(own, 'amount') <= Math.abs(number(bill?.Pending))) continue;
    const reason = own.length > 1 ? 'more than once in this voucher' : 'by somebody else in the meantime';
    throw new Refusal(`A bill has been settled ${reason}. Please adjust the bills again.`);
  }
}

/**
 * A bill is known by its voucher. So one journal cannot make two of a party, such as old ones that are due on different days: they would
 * become one. What was saved so stays.
 */
function refuseSecondBill(voucher: Voucher, { store }: Context, before?: VoucherBefore): void {
  const bill = ({ RefNo, DueDays }: Data) => `${RefNo || ''} ${number(DueDays)}`;
  const known = new Set(before?.records.OutstandingList?.map(bill));
  for (const [AccountID, debts] of Map.groupBy(debtsOf(voucher), (debt) => debt.AccountID)) {
    const made = debts.flatMap(({ references }) => references.filter(({ RefVouID }) => !RefVouID).map(bill));
    if (new Set(made).size < 2 || made.every((own) => known.has(own))) continue;
    const party = store.get('Account', AccountID)?.AccountName;
    throw new Refusal(`One journal makes one bill of "${party}". Enter the next one in another journal.`);
  }
}

/** A supplier who may not charge tax has none that could be claimed. What he calls so is a part of his price. */
function refuseForeignTax({ kind, sides, records, AccountID, items }: Voucher, context: Context): void {
  if (!sides || sides.areKept || !items.some(taxOf)) return;
  const state = { TDTO: records.TDTO, AMDto: { AccountID }, BMDDTO: records.BMDDTO };
  if (taxesIn(context, kind, sides, state).taxed) return;
  const name = context.store.get('Account', AccountID)?.AccountName;
  throw new Refusal(`"${name}" may not charge tax. Enter what the bill comes to as taxable amount, without tax.`);
}

/** Before a business came under GST it charged no tax, and has none to claim. What bore some already is corrected as it stands. */
function refuseEarlyTax({ items, records, VouDate }: Voucher, { store }: Context, before?: VoucherBefore): void {
  const isTaxedAnew = items.some(taxOf) && !before?.items.some(taxOf);
  if (!isTaxedAnew || hasEachTax(records.TDTO) || isUnderGST(store, VouDate)) return;
  throw new Refusal(
    'The business was not under GST on this day ("Apply From" under GST Setup). Enter what the bill comes to as taxable amount, without tax.',
  );
}

/** What vouchers without goods need, by what their rows are. */
function checkAccounting(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { kind, AccountID, ContraID, items, Amount, VoucherTypeID, CompanyID } = voucher;
  const refuse = (broken: unknown, message: string) => {
    if (broken) throw new Refusal(message);
  };
  const isNote = kind.name === 'Debit Note' || kind.name === 'Credit Note';
  if (kind.rows === 'amount' || kind.rows === 'taxes') {
    const missing = items.length || kind.rows === 'taxes' ? 'Expense / Asset account' : 'Cash or bank account';
    const { TDTO, BMDTO } = voucher.records;
    const isNeeded = kind.rows === 'amount' || expenseOf(TDTO, items, BMDTO);
    refuse(!ContraID && isNeeded, `${isNote ? 'Account' : missing} is required.`);
    refuse(ContraID === AccountID, 'An account cannot stand on both sides.');
  }
  // Who may only take in money would let his friend off a debt by posting it to an expense.
  const isMoved = (kind.type === 'Receipt' || kind.type === 'Payment') && !voucher.byProgram;
  const isOther = before?.ContraID !== ContraID && !isMoney(context.store.get('Account', ContraID) ?? {});
  refuse(isMoved && isOther, 'Choose a cash or bank account: a journal moves amounts between others.');
  keepRules(voucher, context, 'accounting');
  if (!before) keepRules(voucher, context, 'newAccounting');
  const type = number(voucher.records.TDTO.GSTStatType);
  refuse(type && !fitsStatType(kind, type), `"${statTypes[type]}" cannot be chosen for ${kind.series}.`);
  const isOld = before?.AccountID === AccountID && number(before.records.TDTO.GSTStatType) === type;
  refuse(!isOld && isOnWrongSide(voucher.records.TDTO, isSupplier(context.store, AccountID)), rightSide);
  if (kind.rows === 'taxes') {
    refuseForeignTax(voucher, context);
    refuseEarlyTax(voucher, context, before);
  }
  refuse(kind.rows === 'none' && !Amount, 'Adjust the amount to bills first.');
  if (kind.rows !== 'ledger') keepRules(voucher, context, 'money');
  refuse(Amount < 0, 'Amount cannot be negative.');
  keepRules(voucher, context, 'entries');
  if (kind.rows === 'balances') {
    const other = context.database
      .prepare(
        'SELECT 1 FROM vouchers WHERE VoucherTypeID = ? AND CompanyID = ? AND AccountID = ? AND VouID <> ? AND NOT IsCancelled',
      )
      .get(VoucherTypeID, CompanyID, AccountID, before?.VouID ?? 0);
    refuse(other, 'Opening balance for this account already exists.');
  }
}

/** Whatever a voucher names exists, and what is posted has an account, or no statement would show it. */
function checkAccounts(voucher: Voucher, { store }: Context): void {
  const { AccountID, ContraID, SalesPersonUserID, splits, items, records } = voucher;
  const { FromWarehouseID, ToWarehouseID, AssignedToUserID, TransportID } = records.BMDDTO ?? {};
  const named = {
    Account: [AccountID, ContraID],
    User: [SalesPersonUserID, AssignedToUserID, ...items.map((row) => row.SalesPersonUserID)],
    Transport: [TransportID],
    Warehouse: [FromWarehouseID, ToWarehouseID, ...splits.map((split) => split.WarehouseID)],
    Batch: [...items, ...splits].map((row) => row.BatchID).filter((id) => id !== withoutBatch.BatchID),
  };
  for (const [kind, ids] of Object.entries(named))
    for (const id of new Set(ids))
      if (id && !store.get(kind, id)) throw new Refusal(`This voucher names a ${words(kind)} that does not exist.`);
  if (!voucher.kind.ledger) return;
  const posted = postingsOf(voucher).filter(({ amount }) => amount);
  for (const id of new Set(posted.map(({ AccountID }) => AccountID)))
    if (!store.get('Account', id)) throw new Refusal('An account of this voucher does not exist any more.');
}

function checkDate({ FinYear, VouDate, CompanyID, kind }: Voucher, context: Context, before?: VoucherBefore): void {
  const { store, caller, isAdmin } = context;
  const first = yearOf(booksBegin(store, CompanyID));
  // A year opens by itself on its first day; cheques may be for one that has not begun.
  if (FinYear < first || (FinYear > yearOf(today()) && !kind.postDated))
    throw new Refusal('The date lies outside the books of the company.');
  if (kind.opening) {
    if (FinYear !== first) throw new Refusal(`${kind.type} can be Added/Edited only in the Company's Begin Year.`);
    return;
  }
  const user = specialRights(context);
  // Bills for services, such as last week's rent, move no goods.
  if (isAdmin || caller.kind === 'Account' || kind.rows !== 'items' || before?.VouDate === VouDate) return;
  const days = number(user.TradingVoucherEditingDays);
  if (days && VouDate < later(today(), -days))
    throw new Refusal(`You can date a voucher ${days} ${days === 1 ? 'day' : 'days'} back at most.`);
  // A voucher begun before midnight is still of its day.
  const own = before ? [] : [today(), later(today(), -1)];
  if (!days && !own.includes(VouDate)) throw new Refusal('You cannot change the date of a voucher.');
}

/** The tax of a place without a GST number would stand in no return. */
function askAboutNumber(voucher: Voucher, context: Context): void {
  const { kind, items, records, CompanyID, LocationID } = voucher;
  const { store } = context;
  const trade = tradeOf(kind, records.TDTO.GSTStatType, isCustomer(store, voucher.AccountID));
  const charges = (trade === 'Sale' || trade === 'Debit Note') && items.some(taxOf);
  if (!charges || numberOfPlace(store, voucher, voucher.VouDate)) return;
  const [company, location] = [store.get('Company', CompanyID), store.get('Location', LocationID)];
  const isAlone = !store.list('Company').some((other) => numbersInUse(store, other.CompanyID).length);
  const untaxed = isAlone
    ? 'Without one you may charge no tax: set "Enable GST" to No under Book Settings.'
    : 'Without one it may charge no tax, and needs a book of its own: "Enable GST" holds for everybody in this one.';
  askFirst(
    context,
    `${company?.CompanyName} has no GST number for ${location?.LocationName}, so no return tells of this tax. It is entered in Settings under Companies. ${untaxed}`,
  );
}

/** Charges of contracts are billed in two steps, too: a proforma first, and the invoice later. */
function askAboutContracts({ kind, items }: Voucher, context: Context): void {
  const sources = items.flatMap(({ RefBillingID }) => number(RefBillingID) || []);
  if (kind.type !== 'Sale' || !sources.length) return;
  const contracts = context.database
    .prepare(
      `SELECT DISTINCT charge.data ->> '$.ContractID' AS id FROM items CROSS JOIN vouchers USING (VouID)
       JOIN records AS charge ON charge.kind = 'ContractRecurrence' AND charge.data ->> '$.VouID' = VouID
       WHERE BillingID IN (SELECT value FROM json_each(?)) AND VoucherType = 'Proforma'`,
    )
    .all(JSON.stringify(sources));
  for (const { id } of contracts) askAboutEnded(context, context.store.get('Contract', id));
}

/** What is set up for the series at this place, and what the caller's role lets him work with. */
function checkSeries(voucher: Voucher, context: Context, before?: VoucherBefore): void {
  const { VoucherTypeID, AccountID, CompanyID, LocationID, items, entries, kind, records, defaults } = voucher;
  const { store } = context;
  const scope = scopeOf(context);
  const isNew = before?.VoucherTypeID !== VoucherTypeID;
  const series = seriesAt(store, VoucherTypeID, locationCompanyOf(store, { CompanyID, LocationID }));
  const isHis = voucher.byProgram || scope.series(VoucherTypeID);
  if (isNew && (!isHis || isOn(series.IsInactive))) throw new Refusal('You cannot write vouchers of this series here.');
  for (const id of new Set([AccountID, ...entries.map((entry) => entry.AccountID)]))
    if (id !== before?.AccountID && id !== defaults.Cash) demandAccount(context, id);
  const most = number(series.MaxProductsInBill);
  if (most && items.length > Math.max(most, before?.items?.length ?? 0))
    throw new Refusal(`A voucher of this series has ${most} ${most === 1 ? 'row' : 'rows'} at most.`);
  const { BillType } = records.BMDTO;
  const isType = !BillType || Object.values(BillTypes).includes(BillType);
  if (!isType && before?.records.BMDTO?.BillType !== BillType) throw new Refusal('This bill type does not exist.');
  const isBill = kind.ledger && items.length && !kind.pos;
  if (isBill && !BillType && series.DefaultBillType === 'PROMPT') throw new Refusal('Choose the bill type.');
  const isFixed = isNew && isBill && isOn(series.FixedBillType);
  if (isFixed && BillType !== series.DefaultBillType)
    throw new Refusal(`The bill type of this series is ${series.DefaultBillType}.`);
}
