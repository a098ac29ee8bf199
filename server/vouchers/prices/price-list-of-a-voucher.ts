import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { dayOf } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { seriesAt, setup } from '../../masters/business/settings.ts';
import { goodsOf } from '../../masters/goods/price-lists.ts';
import { locationCompanyOf } from '../../masters/parties/company.ts';
import { dateOf } from '../record/requests.ts';
import { buysOn, kindIn } from '../record/series.ts';
import type { ScreenState, VoucherBefore } from '../record/voucher.ts';

const partyOf = (state: ScreenState): number => number(state.AMDto?.AccountID);

/** Whether a price list is open for vouchers of this kind, party and day. */
function holds(context: Context, state: ScreenState, list: Data | undefined): boolean {
  const { trade, internal } = kindIn(context, state);
  if (!list || isOn(list.IsInactive) || !trade || internal) return false;
  const day = dateOf(state);
  const [from, upTo] = [dayOf(list.ApplicableFrom), dayOf(list.ApplicableUpTo)];
  return (
    (list.PricelistVoucherType === 'Purchase') === buysOn(context, state) &&
    (!number(list.AccountID) || number(list.AccountID) === partyOf(state)) &&
    (!day || ((!from || from <= day) && (!upTo || day <= upTo)))
  );
}

/** A list with all that follow it. Whoever has it gets the next prices, too, from their day on. */
function withNext(store: Store, id: unknown): Data[] {
  const list = store.get('PriceList', id);
  return list ? [list, ...withNext(store, list.FollowedBy)] : [];
}

/**
 * The price lists that hold for a party in a series on the day of the voucher, the nearest first: its own, those with the latest prices
 * before the others, and then that of the series.
 */
function listsFor(context: Context, state: ScreenState): Data[] {
  const { store, place } = context;
  const { EnablePriceList, MaintainCustomerWisePriceList } = setup(store).Company;
  if (!isOn(EnablePriceList)) return [];
  const party = partyOf(state);
  const own = isOn(MaintainCustomerWisePriceList)
    ? store.priceListsOf(party)
    : withNext(store, store.get('Account', party)?.PricelistID);
  const series = seriesAt(store, number(state.VT?.VoucherTypeID), locationCompanyOf(store, place));
  return [party ? own : [], withNext(store, series.PriceListID)]
    .flatMap((lists) => lists.sort(latestFirst))
    .filter((list) => holds(context, state, list));
}

/** The day on which the prices of a list begin. Most lists name none, and begin on the day on which they were written. */
const begin = ({ ApplicableFrom, PriceListDate }: Data): string => dayOf(ApplicableFrom) || dayOf(PriceListDate);
const latestFirst = (one: Data, other: Data): number =>
  begin(other).localeCompare(begin(one)) || other.PricelistID - one.PricelistID;

/** The price list with which a voucher begins; 0 for none. */
export const usualList = (context: Context, state: ScreenState): number =>
  number(listsFor(context, state)[0]?.PricelistID);

/**
 * A voucher with the price list that its party has on its day. What somebody chose stays as long as it holds, also if that is none: the
 * voucher remembers what its party had brought, to tell the two apart.
 */
export function withPrices(context: Context, state: ScreenState): ScreenState {
  const { BMDDTO = {} } = state;
  const usual = usualList(context, state);
  const brought = BMDDTO.PartyTerms?.PricelistID;
  const isChosen = brought !== undefined && number(BMDDTO.PricelistID) !== brought;
  const chosen = context.store.get('PriceList', BMDDTO.PricelistID);
  const stays = isChosen && (!chosen || holds(context, state, chosen));
  const PricelistID = stays ? BMDDTO.PricelistID : usual;
  return { ...state, BMDDTO: { ...BMDDTO, PricelistID, PartyTerms: { ...BMDDTO.PartyTerms, PricelistID: usual } } };
}

/**
 * A voucher as an article comes into it, beside the rows that stand there. A blank page can have been open for hours, and while happy
 * hours began or ended: with the first article, it has the prices of that moment.
 */
export const withPricesNow = (context: Context, state: ScreenState, others: readonly BDDTO[]): ScreenState =>
  number(state.TDTO?.VouID) || others.some(({ BillingID }) => number(BillingID)) ? state : withPrices(context, state);

/** The list that prices what comes into a voucher. One that is stored keeps the name of its own, also where that is over. */
function listInUse(context: Context, state: ScreenState): Data | undefined {
  const { store } = context;
  const own = store.get('PriceList', state.BMDDTO?.PricelistID);
  if (own && holds(context, state, own)) return own;
  return number(state.TDTO?.VouID) ? store.get('PriceList', withPrices(context, state).BMDDTO?.PricelistID) : undefined;
}

/** The row that prices a product on a voucher, and its list: the nearest one that names the goods, beginning with that of the voucher. */
export function listedFor(context: Context, state: ScreenState, product: Data): { list: Data; row: Data } | undefined {
  const own = listInUse(context, state);
  if (!own) return undefined;
  const lists = listsFor(context, state);
  const place = lists.findIndex(({ PricelistID }) => PricelistID === own.PricelistID);
  for (const list of [own, ...lists.slice(place + 1)]) {
    const row = rowFor(context, list.PricelistID, product);
    // A rate of 0 is none.
    if (row && (row.Method !== 'RATE' || row.Rate)) return { list, row };
  }
  return undefined;
}

/** The row of a list that prices a product: its own, else the one that names most of its group, category and brand. */
export function rowFor({ database, store }: Context, listID: number, product: Data): Data | undefined {
  const { GroupID, CategoryID, BrandID } = goodsOf(store, product);
  return database
    .prepare(
      `SELECT * FROM price_rows WHERE PricelistID = ? AND (ProductID = ?
         OR ProductID = 0 AND GroupID IN (0, ?) AND CategoryID IN (0, ?) AND BrandID IN (0, ?))
       ORDER BY ProductID = 0, (GroupID > 0) + (CategoryID > 0) + (BrandID > 0) DESC, SNo LIMIT 1`,
    )
    .get(listID, product.ProductID, GroupID, CategoryID, BrandID);
}

/** The price lists that a voucher can have though nobody chose one: the usual one, its own of before, and those of its orders. */
export function givenLists(
  context: Context,
  state: ScreenState,
  rows: readonly Data[],
  before?: VoucherBefore,
): number[] {
  const sources = context.database
    .prepare(
      `SELECT DISTINCT vouchers.data ->> '$.BMDDTO.PricelistID' AS list FROM items JOIN vouchers USING (VouID)
       WHERE BillingID IN (SELECT value FROM json_each(?)) AND AccountID = ?`,
    )
    .all(
      JSON.stringify(rows.map(({ RefBillingID }) => number(RefBillingID)).filter(Boolean)),
      number(state.AMDto?.AccountID),
    );
  const own = before?.AccountID === number(state.AMDto?.AccountID) ? [before.records.BMDDTO?.PricelistID] : [];
  return [...new Set([usualList(context, state), ...own, ...sources.map(({ list }) => list)].map(number))];
}
