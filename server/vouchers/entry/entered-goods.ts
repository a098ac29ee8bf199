import { isRemaking, isReturn, produced, type VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { inWholeRupees } from '../../../src/app/core/whole-rupees.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { roundTo } from '../../../src/app/kit/numbers.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { number, only } from '../../basics/values.ts';
import { accountGroups, groupsBelow } from '../../masters/business/groups.ts';
import { ledgerOf, ratesOn } from '../../masters/business/gst.ts';
import { setup } from '../../masters/business/settings.ts';
import { keptInStock } from '../../masters/goods/products.ts';
import { unitOf } from '../../masters/goods/units.ts';
import { openLine } from '../earlier/open-lines.ts';
import { taxBack } from '../form/goods-back.ts';
import { ledgerOfParty } from '../form/party.ts';
import { productRow } from '../form/product-rows.ts';
import { followingFrom, price, type Terms } from '../prices/price-of-a-row.ts';
import { priced, termsOf } from '../prices/price-of-all-rows.ts';
import { refuseBeyondMeaning } from '../record/beyond-meaning.ts';
import { isInWholeUnits } from '../record/currency.ts';
import { filled } from '../record/requests.ts';
import { rowIDs, rowsBefore } from '../record/stored-rows.ts';
import { paidForOne } from '../record/sums-of-rows.ts';
import type { ScreenState, Sides, VoucherBefore } from '../record/voucher.ts';
import { sidesOfBill } from '../record/written-with.ts';
import { expectedOfMaterial } from '../stock/cost-of-material.ts';
import { countedRows, countIn } from '../stock/counted-goods.ts';
import { checkRemaking, onItsSide, withCostOfMade, withHiddenCosts } from '../stock/goods-in-and-out.ts';
import type { Head } from './head.ts';

export interface Goods {
  items: BDDTO[];
  /** The ids that the rows were given, by those that the request calls them. */
  ids: ReadonlyMap<number, number>;
}

/** The rows of goods of a voucher, with what the server knows better than the request. */
export function enteredGoods(
  context: Context,
  head: Head,
  told: readonly Data[],
  expenses: readonly Data[],
  before?: VoucherBefore,
): Goods {
  const { state, kind, VoucherTypeID, AccountID, BMDDTO } = head;
  if (kind.rows !== 'items') return { items: [], ids: new Map() };
  if (isRemaking(kind)) checkRemaking(kind, told);
  const saved = rowsBefore(before);
  const { rows: named, ids } = withIDs(context, told, before);
  refuseBeyondMeaning(named, saved);
  const rows = named.map((row) => ({
    ...row,
    Conversion: conversionOf(context, kind, row, saved.get(row.BillingID)),
    ...asSold(context, head.sides, row, saved.get(row.BillingID)),
  }));
  const terms = termsOf(context, { ...state, VT: { VoucherTypeID }, AMDto: { AccountID } }, [], head.sides);
  const complete = completion(context, head, terms, saved);
  const isHolder = context.caller.kind === 'Account';
  const count = countIn(context, { ...state, TDTO: { ...state.TDTO, VouID: before?.VouID }, BMDDTO });
  const counted = kind.name === 'Physical Stock' ? countedRows(context, rows, count) : rows;
  const entered = (isHolder ? ordered(context, state, rows) : counted).map(complete);
  const isWhole = isInWholeUnits(kind, head.settings, head.currency);
  const worth = isWhole ? inWholeRupees(entered.map((row) => ({ ...row, ...price(row, terms) }))) : entered;
  return { items: withCostOfMade(kind, worth, expenses), ids };
}

function withIDs(
  context: Context,
  told: readonly Data[],
  before?: VoucherBefore,
): { rows: BDDTO[]; ids: Map<number, number> } {
  const idOf = rowIDs(context, before);
  const ids = new Map<number, number>();
  const rows = filled(told).map((row) => {
    const id = idOf(row);
    ids.set(row.BillingID, id).set(row.OldBillingID, id);
    // The units that it could choose from are its product's affair, and what lies there changes every day.
    return { ...row, BillingID: id, OldBillingID: 0, Units: undefined, Source: undefined };
  });
  return { rows, ids };
}

/** The ledger that a product names for itself, on the side of the trade to which it belongs; 0 where it names none. */
function ownLedger(store: Store, { trade }: VoucherKind, { TradingAccountID }: Data): number {
  if (!isOn(setup(store).Company.EnableMultipleTrading) || !TradingAccountID) return 0;
  const side = groupsBelow(store, trade === 'sells' ? accountGroups.sales : accountGroups.purchase);
  return side.has(store.get('Account', TradingAccountID)?.GroupID) ? number(TradingAccountID) : 0;
}

/** Completes the rows of a voucher one by one: what they cost, in which ledger they stand, and whether they lie on a shelf. */
function completion(context: Context, head: Head, terms: Terms, saved: ReadonlyMap<unknown, BDDTO>) {
  const { store } = context;
  const { kind, VouDate, state, currency, sides } = head;
  const rates = ratesOn(store, VouDate);
  const ledgerOfTheirs = ledgerOfParty(context, kind, state.BMDTO ?? {});
  const kept = keptInStock(store);
  return (given: Data): BDDTO => {
    const before = saved.get(given.BillingID);
    const row: BDDTO = isRemaking(kind)
      ? valued(context, kind, given, terms, before, VouDate)
      : { ...given, ...followingFrom(given, terms, before) };
    const product = store.get('Product', row.ProductID)!;
    // What stands in the books stays there, unless its taxes have become others. A new row may come with the ledger of another one.
    const known = before?.ProductID === row.ProductID ? before : undefined;
    const ledger =
      (sides.areKept && store.get('Account', known?.TradingAccountID)?.AccountID) ||
      ledgerOfTheirs ||
      ownLedger(store, kind, product) ||
      ledgerOf(rates.get(product.GSTClassID), kind, terms.interstate);
    // Who sells does not say what goods have cost: profits are reckoned from it.
    const told = kind.trade === 'buys' ? number(row.CostRate) : 0;
    // A production has shared its cost by what is expected of its products, also where that is nothing.
    const expected = row.ListName === produced ? 0 : expectedOfMaterial(context, row, VouDate, before);
    return {
      ...row,
      ...currency,
      CostRate: told || (expected ?? costOf(context, kind, row, currency.ForexRate, before, product)),
      TradingAccountID: kind.ledger ? ledger : 0,
      NoInventory: known?.NoInventory ?? kept(product).NoInventory,
    };
  };
}

/** Goods that become others are worth what the server says, as nothing else checks them. */
function valued(
  context: Context,
  kind: VoucherKind,
  given: Data,
  terms: Terms,
  before: BDDTO | undefined,
  day: string,
): BDDTO {
  const rated = withHiddenCosts(context, given, before, day);
  const row = { ...rated, ...price(rated, terms) };
  return { ...row, ...onItsSide(kind, row) };
}

/** How many of the product's first unit one of the row's holds. What was so when a row came into the books stays so. */
function conversionOf(context: Context, kind: VoucherKind, row: BDDTO, before?: BDDTO): number {
  const product = context.store.get('Product', row.ProductID);
  if (!product)
    throw new Refusal(`${row.ProductName || 'A product'} does not exist any more. Delete its row, or choose it anew.`);
  const source = number(row.RefBillingID) ? openLine(context, number(row.RefBillingID)).row : undefined;
  const isSame = (other?: BDDTO) => !!other && other.ProductID === row.ProductID;
  const goesBack = isReturn(kind) || isOn(row.IsReturn);
  if (isSame(source) && source!.UnitID !== row.UnitID && !goesBack)
    throw new Refusal(`"${row.ProductName}" keeps the unit of the document from which it came.`);
  const known = [before, source].find((other) => isSame(other) && other!.UnitID === row.UnitID);
  return known ? number(known.Conversion) || 1 : unitOf(context, product, row.UnitID).Conversion;
}

const blank = { TaxedAs: undefined, KeptAtFoot: undefined, SoldKind: undefined, SoldState: undefined };

/**
 * How goods were taxed that come back at the counter from their bill, and by whose state they count. What was taken back once stays as
 * it was filed.
 */
function asSold(context: Context, sides: Sides, row: BDDTO, saved?: BDDTO): Partial<BDDTO> {
  const { IsReturn, RefBillingID, Rate } = row;
  if (!isOn(IsReturn) || !number(RefBillingID)) return blank;
  const line = openLine(context, RefBillingID);
  const tax = taxBack(context, line);
  const known = saved?.RefBillingID === RefBillingID ? saved : undefined;
  const { PartyKind, StateCode } = sidesOfBill(context, line.VouID);
  const isSame = !PartyKind || (PartyKind === sides.PartyKind && StateCode === sides.StateCode);
  const counted = isSame ? {} : { SoldKind: PartyKind, SoldState: StateCode };
  return {
    ...blank,
    ...tax,
    ...(known?.Rate === Rate && { KeptAtFoot: known?.KeptAtFoot }),
    ...(known && sides.areKept ? only('SoldKind SoldState', known) : counted),
  };
}

/** What a piece costs the business: what it pays, shared by what comes free, or else what was said when it was sold. */
function costOf(
  context: Context,
  { trade }: VoucherKind,
  row: BDDTO,
  ForexRate: number,
  before: BDDTO | undefined,
  product: Data,
): number {
  const paid = trade === 'buys' ? paidForOne(row, ForexRate) : 0;
  if (paid) return paid;
  const source = number(row.RefBillingID) ? openLine(context, row.RefBillingID).row : undefined;
  const known = [before, source].find((other) => other?.ProductID === row.ProductID && number(other?.CostRate));
  const rate = known ? number(known.CostRate) / (number(known.Conversion) || 1) : number(product.CostRate);
  return roundTo(rate * number(row.Conversion), 4);
}

/** Account holders say what they want and how much of it. Rates and discounts are the business's own. */
const ordered = (context: Context, state: ScreenState, rows: readonly BDDTO[]): Data[] =>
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
