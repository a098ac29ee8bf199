import { type Data, isOn } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../context.ts';
import { ledgerOf } from '../masters/gst.ts';
import { dayOf, today, yearOf } from '../time.ts';
import { billingID, filled, priced, rowsOf, typeOf } from './access.ts';
import { storeBatches } from './batches.ts';
import { openBills, openLine, takenOf } from './pending.ts';
import { creditNotes, ledgers, type Voucher } from './posting.ts';
import { sum, taxOf } from './pricing.ts';
import { productRow } from './rows.ts';
import { dateOf, isInterstate, nextNumber } from './state.ts';
import { kindOfVoucher } from './types.ts';

const number = (value: unknown) => Number(value) || 0;

/** The voucher as a request tells it, with what the server knows better put in its place. */
export function readVoucher(body: Data, context: Context, before?: Data): Voucher {
  const { VVDTO: state, BDList, LedgerList, ...lists } = body;
  const { store, caller, place } = context;
  const type = typeOf(context, state);
  const { VoucherTypeID, VoucherType, Behaviour: behaviour } = type;
  const [ledger, stock] = [isOn(type['AffectLedger']), isOn(type['AffectStock'])];
  const { money = false, internal = false } = kindOfVoucher(VoucherType);
  const { TDTO, BMDTO = {}, BMDDTO = {}, ExpensesCombo = [] } = state;
  const VouDate = dateOf(state);
  if (!VouDate) throw new Refusal('The date is missing.');

  const holder = caller.kind === 'Account';
  const party = holder ? caller.id : number(TDTO.AccountID) || number(state.AMDto?.AccountID);
  // Who sells over the counter need not know to whom.
  const AccountID = party || (isOn(state.IsPOSMode) && ledger ? ledgers.cash : 0);
  const account = store.get('Account', AccountID);
  if (!account && !internal && VoucherType !== 'Journal' && VoucherType !== 'Contra')
    throw new Refusal('Account is required');

  // A row keeps its id through every edit: other vouchers may refer to it.
  const ids = new Map<number, number>();
  const rows = (money ? [] : filled(BDList ?? [])).map((row) => {
    const { BillingID, OldBillingID } = row;
    const id = OldBillingID || BillingID || billingID(context);
    ids.set(BillingID, id).set(id, id);
    return { ...row, BillingID: id, OldBillingID: 0 };
  });
  const interstate = isInterstate(context, { ...state, AMDto: { AccountID } });
  const items = (holder ? ordered(context, state, rows) : rows).map((row: Data) => {
    const product = store.get('Product', row['ProductID']);
    if (!product) throw new Refusal('This product does not exist.');
    const CostRate = number(row['CostRate']) || number(product['CostRate']);
    // A row may come from another voucher, with the ledger of that one.
    const TradingAccountID = ledger ? ledgerOf(store, product['GSTClassID'], VouDate, VoucherType, interstate) : 0;
    return { ...row, CostRate, TradingAccountID };
  });

  const splitsOf = (list: unknown) =>
    rowsOf(list).map((split) => ({ ...split, BillingID: ids.get(split['BillingID']) ?? 0 }));
  const warehouses = splitsOf(lists['WarehouseInwardJSON']);
  const batches = storeBatches(context, splitsOf(lists['BatchInwardJSON']));
  const expenses = (ExpensesCombo as Data[]).filter((expense) => number(expense['Amount']));
  const payments = rowsOf(lists['ListOfBMPDTO']).map((payment) =>
    payment['ModeOfPaymentID'] === creditNotes ? { ...payment, AccountID } : payment,
  );
  const Amount = holder ? totalOf(items, expenses) : roundTo(number(TDTO.Amount), 2);
  const cash = ledger && items.length && BMDTO.BillType === 'CASH' && !payments.length;
  const references = rowsOf(lists['ListOfOutstandingsDTO']);
  return {
    ...{ VoucherTypeID, VoucherType, CompanyID: place.CompanyID, FinYear: yearOf(VouDate), VouDate, behaviour },
    // Whoever edits a voucher elsewhere does not take it along.
    ...{ LocationID: before?.['LocationID'] ?? place.LocationID, VouNo: number(TDTO.VouNo), AccountID },
    ...{ ContraID: number(TDTO.ContraID), SalesPersonUserID: number(TDTO.SalesPersonUserID), Amount },
    ...{ ledger, stock, billwise: !!account?.['IsBillwiseOn'], items, expenses, references },
    DueDate: dayOf(BMDDTO.DueDate) || later(VouDate, number(BMDDTO.DueDays)),
    payments: cash ? [{ AccountID: ledgers.cash, Amount }] : payments,
    entries: money ? rowsOf(LedgerList).filter((row) => row['AccountID']) : [],
    splits: [...warehouses, ...batches.map((batch) => ({ ...batch, WarehouseID: batch['QueryWarehouseID'] }))],
    records: {
      ...{ TDTO: { ...TDTO, AccountID }, BMDTO, BMDDTO, ExpensesCombo, BMPList: payments },
      ...{ OutstandingList: references, WIList: warehouses, BIList: batches, LedgerList },
    },
  };
}

/** Account holders say what they want and how much of it. Rates and discounts are the business's own. */
const ordered = (context: Context, state: Data, rows: readonly Data[]): Data[] =>
  priced(
    context,
    state,
    rows.map(({ SNo, BillingID, ProductID, Qty, Remarks = '' }) => ({
      ...productRow(context, state, ProductID),
      ...{ SNo, BillingID, Qty: Math.max(0, number(Qty)), Remarks },
    })),
  );

const later = (day: string, days: number): string =>
  new Date(Date.parse(`${day}T00:00:00Z`) + days * 86_400_000).toISOString().slice(0, 10);

const totalOf = (items: readonly Data[], expenses: readonly Data[]): number =>
  roundTo(
    sum(items, 'TaxableAmount') +
      items.reduce((total, row) => total + taxOf(row), 0) +
      expenses.reduce((total, { AddLess, Amount }) => total + number(Amount) * (AddLess === '-' ? -1 : 1), 0),
    2,
  );

const inward = 'Location Inward Voucher directly. Use Location Outward to generate Location Inward entry.';

/** Refuses what a client got wrong, what others did in the meantime, and what this person may not do. */
export function checkVoucher(voucher: Voucher, context: Context, before?: Data): void {
  const { VoucherType, AccountID, ContraID, entries, items, records, references } = voucher;
  const { money, internal } = kindOfVoucher(VoucherType);
  if (before?.['IsCancelled']) throw new Refusal('This voucher is cancelled.');
  if (VoucherType === 'Location Inward') throw new Refusal(`Cannot Save ${inward}`);
  if (!money && !items.length) throw new Refusal('Voucher should have atleast one item.');
  if (money && !entries.length && !(AccountID && ContraID)) throw new Refusal('Cash or bank account is required.');
  if (sum(entries, 'Debit') !== sum(entries, 'Credit')) throw new Refusal('Debit And Credit Should Be Equal');
  if (VoucherType === 'Stock Transfer') {
    const { FromWarehouseID, ToWarehouseID } = records['BMDDTO'];
    if (!FromWarehouseID || !ToWarehouseID) throw new Refusal('From/To Warehouse is required.');
    if (FromWarehouseID === ToWarehouseID) throw new Refusal('From/To Warehouse cannot be same.');
  }
  checkDate(voucher, context, before);
  checkNumber(voucher, context, before);
  checkLines(voucher, context, before);
  checkRates(voucher, context, before);
  if (items.length && !internal) checkAmounts(voucher, context, before);

  const open = new Map(openBills(context, AccountID, before?.['VouID']).map((bill) => [bill['RefVouID'], bill]));
  for (const { RefVouID, Amount } of references)
    if (
      RefVouID &&
      RefVouID !== before?.['VouID'] &&
      Math.abs(Amount) > Math.abs(number(open.get(RefVouID)?.['Pending']))
    )
      throw new Refusal('A bill has been settled by somebody else in the meantime. Please adjust the bills again.');
}

function checkDate({ items, FinYear, VouDate, CompanyID }: Voucher, context: Context, before?: Data): void {
  const { store, caller, isAdmin } = context;
  const { FirstYear, LastYear } = store.get('Company', CompanyID) ?? {};
  if (FinYear < FirstYear || FinYear > LastYear) throw new Refusal('The date lies outside the books of the company.');
  const user = store.get('User', caller.id);
  const free = isAdmin || caller.kind === 'Account' || !items.length || number(user?.['TradingVoucherEditingDays']);
  // A voucher begun before midnight is still of its day.
  const own = before ? [before['VouDate']] : [today(), later(today(), -1)];
  if (!free && !own.includes(VouDate)) throw new Refusal('You cannot change the date of a voucher.');
}

function checkNumber({ VoucherTypeID, CompanyID, FinYear, VouNo }: Voucher, context: Context, before?: Data): void {
  const taken = context.database
    .prepare(
      'SELECT VouID FROM vouchers WHERE VoucherTypeID = ? AND CompanyID = ? AND FinYear = ? AND VouNo = ? AND VouID <> ?',
    )
    .get(VoucherTypeID, CompanyID, FinYear, VouNo, before?.['VouID'] ?? 0);
  if (VouNo <= 0 || !Number.isSafeInteger(VouNo) || taken)
    throw new Refusal(`Number ${VouNo} is taken. The next free one is ${nextNumber(context, VoucherTypeID, FinYear)}.`);
}

const decisive = ['ProductID', 'Qty', 'Rate', 'GSTRate', 'TaxableAmount', 'NetAmount'];

function checkAmounts(
  { items, expenses, Amount, records, AccountID, VoucherType }: Voucher,
  context: Context,
  before?: Data,
): void {
  const step = number(context.store.get('Setting', 1)?.['Company']?.RoundGrandTotalTo);
  if (Math.abs(totalOf(items, expenses) - Amount) >= Math.max(5, step + 0.5))
    throw new Refusal('The amount does not match the rows. Please check the voucher.');
  const saved = new Map(((before?.['items'] ?? []) as Data[]).map((row) => [row['BillingID'], row]));
  const expected = priced(context, { ...records, AMDto: { AccountID }, VT: { VoucherType } }, items);
  items.forEach((row, index) => {
    const old = saved.get(row['BillingID']);
    // What was right when it was saved stays so, whatever has become of the party since.
    if (old && decisive.every((field) => old[field] === row[field])) return;
    if (!(Math.abs(expected[index]['NetAmount'] - row['NetAmount']) <= 0.05))
      throw new Refusal('The rows are not calculated up to the end. Please check the voucher.');
  });
}

/** Other vouchers stand on the rows of this one, and it stands on those of others. */
function checkLines({ items }: Voucher, context: Context, before?: Data): void {
  const rows = new Map(items.map((row) => [row['BillingID'], row]));
  for (const { BillingID, ProductID, ProductName } of (before?.['items'] ?? []) as Data[]) {
    const taken = takenOf(context, BillingID);
    const row = rows.get(BillingID);
    if (taken && (row?.['ProductID'] !== ProductID || number(row?.['Qty']) < taken))
      throw new Refusal(`${taken} of "${ProductName}" are already imported in other voucher.`);
  }
  for (const [source, own] of Map.groupBy(items, (row) => number(row['RefBillingID']))) {
    if (!source) continue;
    const { row, Pending, moved } = openLine(context, source, before?.['VouID']);
    // More may be sold than was ordered, but goods that left with a challan are billed once.
    if (moved && sum(own, 'Qty') > Pending) throw new Refusal(`Only ${Pending} of "${row['ProductName']}" are open.`);
  }
}

/** Who may not change rates sells at those that the business gives: of the product, the batch, the order or the old row. */
function checkRates({ items, splits, VoucherType, VouDate }: Voucher, context: Context, before?: Data): void {
  const { store, caller, isAdmin } = context;
  const free =
    isAdmin || caller.kind === 'Account' || isOn(store.get('User', caller.id)?.['AllowRateChangeWhileBilling']);
  if (free || !VoucherType.startsWith('Sale')) return;
  const state = { VT: { VoucherType }, TDTO: { VouDate } };
  for (const { BillingID, RefBillingID, ProductID, ProductName, BatchID, Rate } of items) {
    const given = [
      productRow(context, state, ProductID)['Rate'],
      store.get('Batch', BatchID)?.['SalesRate'],
      RefBillingID && openLine(context, RefBillingID, before?.['VouID']).row['Rate'],
      ...splits.filter((split) => split['BillingID'] === BillingID).map((split) => split['SalesRate']),
      ...((before?.['items'] ?? []) as Data[])
        .filter((row) => row['BillingID'] === BillingID)
        .map((row) => row['Rate']),
    ];
    if (!given.some((rate) => number(rate) === number(Rate)))
      throw new Refusal(`You cannot change the rate of "${ProductName}".`);
  }
}
