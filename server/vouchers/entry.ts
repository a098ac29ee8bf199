import { directionOf, isRemaking, type VoucherKind } from '../../src/app/core/constants/voucher-kinds.ts';
import { type Data, isOn } from '../../src/app/kit/data.ts';
import { roundTo } from '../../src/app/kit/numbers.ts';
import { booksBegin } from '../company.ts';
import { type Context, Refusal } from '../context.ts';
import { ledgerOf, ratesOn } from '../masters/gst.ts';
import { unitOf } from '../masters/units.ts';
import { fixedWarehouse, usualWarehouse } from '../masters/warehouses.ts';
import { defaultLedgers, isInWholeRupees, setup } from '../settings.ts';
import { dayOf, later, yearOf } from '../time.ts';
import { number } from '../values.ts';
import { filled, priced, rowIDs, rowsOf, typeOf } from './access.ts';
import { accountingPart } from './accounting-entry.ts';
import { storeBatches } from './batch-splits.ts';
import { currencyAsked, usualCurrency } from './currency.ts';
import { ledgerOfParty } from './party-terms.ts';
import { asKept, paidByNotes, paymentsOf } from './payments.ts';
import { openLine } from './pending.ts';
import type { Voucher } from './posting.ts';
import { inWholeRupees, price, sum, taxOf } from './pricing.ts';
import { withPrices } from './rates.ts';
import { checkRemaking, countedRows, onItsSide, withCostOfMade, withHiddenRate, worthOfRows } from './remaking.ts';
import { productRow } from './rows.ts';
import { dateOf, termsOf } from './state.ts';
import { kindOfSeries } from './series.ts';

/** The voucher as a request tells it, with what the server knows better put in its place. */
export function readVoucher(body: Data, context: Context, before?: Data): Voucher {
  const { VVDTO, BDList, ...lists } = body;
  const { store, caller, place } = context;
  const holder = caller.kind === 'Account';
  const state = holder ? onOurTerms(context, VVDTO) : VVDTO;
  const { VoucherTypeID } = typeOf(context, state);
  const kind = kindOfSeries(store, VoucherTypeID);
  const defaults = defaultLedgers(store);
  const currency = currencyAsked(context, VoucherTypeID, state.TDTO);
  const { BMDTO = {}, ExpensesCombo = [] } = state;
  const { SaveKey: _, IsVouNoTyped, ...TDTO }: Data = state.TDTO;
  // The balances of accounts are there when the books begin.
  const VouDate = kind.rows === 'balances' ? booksBegin(store, place.CompanyID) : dateOf(state);
  if (!VouDate) throw new Refusal('The date is missing.');
  if (later(VouDate, 0) !== VouDate) throw new Refusal('There is no such day.');

  const party = holder ? caller.id : number(TDTO.AccountID) || number(state.AMDto?.AccountID);
  // Who sells over the counter need not know to whom.
  const AccountID = party || (isOn(state.IsPOSMode) && kind.ledger && kind.rows === 'items' ? defaults.Cash : 0);
  const account = store.get('Account', AccountID);
  if (!account && !kind.internal && kind.rows !== 'ledger') throw new Refusal('Account is required');
  const own = kind.rows === 'items' ? undefined : accountingPart(context, body, { kind, VouDate, AccountID }, before);

  // Goods of which nobody says more go into the default warehouse, and leave it. What was saved stays where it is.
  const isOpen = !before && kind.stock && kind.name !== 'Stock Transfer';
  const FromWarehouseID =
    number(state.BMDDTO?.FromWarehouseID) || (isOpen ? usualWarehouse(store, place.LocationID) : 0);
  const BMDDTO: Data = { ...state.BMDDTO, ...(FromWarehouseID && { FromWarehouseID }) };

  if (isRemaking(kind)) checkRemaking(kind, BDList ?? []);
  const idOf = rowIDs(context, before);
  const ids = new Map<number, number>();
  const rows = (kind.rows === 'items' ? filled(BDList ?? []) : []).map((row) => {
    const id = idOf(row);
    ids.set(row.BillingID, id).set(row.OldBillingID, id);
    // The units that it could choose from are its product's affair.
    return { ...row, BillingID: id, OldBillingID: 0, Units: undefined };
  });
  const terms = termsOf(context, { ...state, VT: { VoucherTypeID }, AMDto: { AccountID } });
  const { interstate } = terms;
  const rates = ratesOn(store, VouDate);
  const partyLedger = ledgerOfParty(context, kind, BMDTO);
  const saved = new Map(((before?.items ?? []) as Data[]).map((row) => [row.BillingID, row]));
  const known = kind.name === 'Physical Stock' ? countedRows(context, rows, VouDate, before?.VouID) : rows;
  const isStocked = !isOn(setup(store).Company.DisableInventory);
  const entered = (holder ? ordered(context, state, rows) : known).map((given: Data): Data => {
    // These are worth what the server says, as nothing else checks them.
    const valued = isRemaking(kind) ? withHiddenRate(context, given, saved.get(given.BillingID), VouDate) : given;
    const priced = isRemaking(kind) ? { ...valued, ...price(valued, terms) } : given;
    const row: Data = { ...priced, ...onItsSide(kind, priced) };
    const product = store.get('Product', row.ProductID);
    if (!product) throw new Refusal('This product does not exist.');
    const CostRate = number(row.CostRate) || costOf(kind, row, currency.ForexRate, saved.get(row.BillingID), product);
    // A row may come from another voucher, with the ledger of that one.
    const ledger = partyLedger || ledgerOf(rates.get(product.GSTClassID), kind, interstate);
    const TradingAccountID = kind.ledger ? ledger : 0;
    const Conversion = conversionOf(context, row, product, saved);
    return { ...row, CostRate, Conversion, TradingAccountID, NoInventory: !isStocked || isOn(product.NoInventory) };
  });

  const expenses = (ExpensesCombo as Data[]).filter((expense) => number(expense.Amount));
  const isWhole = !kind.internal && isInWholeRupees(store, VoucherTypeID);
  const worth = isWhole ? inWholeRupees(entered.map((row) => ({ ...row, ...price(row, terms) }))) : entered;
  const items = withCostOfMade(kind, worth, expenses);

  const splitsOf = (list: unknown) =>
    rowsOf(list).map((split) => ({ ...split, BillingID: ids.get(split.BillingID) ?? 0 }));
  const warehouses = splitsOf(lists.WarehouseInwardJSON);
  const batches = storeBatches(context, splitsOf(lists.BatchInwardJSON), ({ BillingID }) =>
    directionOf(kind, items.find((row) => row.BillingID === BillingID) ?? {}),
  );
  const paid = offersPayments(context, kind, state) ? rowsOf(lists.ListOfBMPDTO).map(asKept) : [];
  const isSplit = (row: Data) => [...warehouses, ...batches].some((split) => split.BillingID === row.BillingID);
  const fixed = items.flatMap((row) => {
    const WarehouseID = isSplit(row) ? 0 : fixedWarehouse(context, store.get('Product', row.ProductID)!, kind);
    return WarehouseID ? [{ BillingID: row.BillingID, WarehouseID, Qty: row.Qty, Free: row.Free }] : [];
  });
  const payments = paymentsOf(context, { kind, AccountID: party }, paid, before?.records.BMPList);
  const Amount = isRemaking(kind)
    ? worthOfRows(kind, items)
    : (own?.Amount ?? (holder ? totalOf(items, expenses) : roundTo(number(TDTO.Amount), 2)));
  const cash = kind.ledger && items.length && BMDTO.BillType === 'CASH' && !payments.length;
  // Credit notes are used up only by a bill that they pay still.
  const references = own?.references ?? (paidByNotes(context, payments) ? rowsOf(lists.ListOfOutstandingsDTO) : []);
  const header: Data = { ...TDTO, ...own?.header, ...currency, AccountID, Amount };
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
    billwise: !!account?.IsBillwiseOn,
    items: own?.items ?? items,
    expenses,
    chargesToGoods: kind.trade === 'buys' && isOn(setup(store).Company.PostPurchaseExpensesToTradingAccount),
    references,
    defaults,
    DueDate: dueDay(VouDate, BMDDTO),
    payments: cash ? [{ AccountID: defaults.Cash, Amount }] : payments,
    entries: own?.entries ?? [],
    splits: [...warehouses, ...fixed, ...batches.map((batch) => ({ ...batch, WarehouseID: batch.QueryWarehouseID }))],
    records: {
      TDTO: header,
      BMDTO,
      BMDDTO,
      ExpensesCombo,
      BMPList: payments,
      OutstandingList: references,
      WIList: warehouses,
      BIList: batches,
      LedgerList: own?.rows,
    },
  };
}

/**
 * The day on which a bill has to be paid. A new voucher that goes on with another one names its own day, which leaves the
 * credit days in force.
 */
export const dueDay = (VouDate: string, { DueDate, DueDays }: Data): string =>
  dayOf(DueDate) > VouDate ? dayOf(DueDate) : later(VouDate, number(DueDays));

/** How many of the product's first unit one of the row's holds. What was so when a row came into the books stays so. */
function conversionOf(context: Context, row: Data, product: Data, saved: ReadonlyMap<unknown, Data>): number {
  const source = number(row.RefBillingID) ? openLine(context, row.RefBillingID).row : undefined;
  const isSame = (other?: Data) => !!other && other.ProductID === row.ProductID;
  if (isSame(source) && source!.UnitID !== row.UnitID)
    throw new Refusal(`"${row.ProductName}" keeps the unit of the document from which it came.`);
  const known = [saved.get(row.BillingID), source].find((other) => isSame(other) && other!.UnitID === row.UnitID);
  return known ? number(known.Conversion) || 1 : unitOf(context, product, row.UnitID).Conversion;
}

/** Whether a bill or an advance is paid by the rows of the payment details. Those of an earlier bill type are left over. */
const offersPayments = ({ store }: Context, { advance }: VoucherKind, { BMDTO, IsPOSMode }: Data): boolean =>
  advance ||
  BMDTO?.BillType === 'OTHERS' ||
  isOn(IsPOSMode) ||
  isOn(setup(store).Company.EnableMOPOptionsForAllBillTypes);

/** What a piece costs the business: what it pays, shared by what comes free, or else what it cost when it was sold. */
function costOf({ trade }: VoucherKind, row: Data, ForexRate: number, before: Data | undefined, product: Data): number {
  const quantity = number(row.Qty) + number(row.Free);
  const paid = trade === 'buys' && quantity ? roundTo((number(row.TaxableAmount) * ForexRate) / quantity, 4) : 0;
  const known = before?.ProductID === row.ProductID ? number(before!.CostRate) : 0;
  return paid || known || number(product.CostRate);
}

/**
 * An order of an account holder on the terms of the business: its currency, taxation and prices, none of its discounts and
 * charges.
 */
const onOurTerms = (context: Context, state: Data): Data =>
  withPrices(context, {
    ...state,
    TDTO: { ...state.TDTO, ...usualCurrency(context, state) },
    AMDto: { ...state.AMDto, AccountID: context.caller.id },
    ExpensesCombo: [],
    BMDTO: { ...state.BMDTO, CDRate: 0, SPDRate: 0 },
    BMDDTO: {
      ...state.BMDDTO,
      Advance: 0,
      Taxation: Number(isOn(setup(context.store).PMSetup.EnableTaxInclusiveOption)),
    },
  });

/** Account holders say what they want and how much of it. Rates and discounts are the business's own. */
const ordered = (context: Context, state: Data, rows: readonly Data[]): Data[] =>
  priced(
    context,
    state,
    rows.map(({ SNo, BillingID, ProductID, Qty, Remarks = '' }) => ({
      ...productRow(context, state, ProductID),
      SNo,
      BillingID,
      Qty: Math.max(0, number(Qty)),
      Remarks,
    })),
  );

export const totalOf = (items: readonly Data[], expenses: readonly Data[]): number =>
  roundTo(
    sum(items, 'TaxableAmount') +
      items.reduce((total, row) => total + taxOf(row), 0) +
      expenses.reduce((total, { AddLess, Amount }) => total + number(Amount) * (AddLess === '-' ? -1 : 1), 0),
    2,
  );
