import type { TDTO } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import type { Context } from '../../basics/context.ts';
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
export function holds(context: Context, state: ScreenState, list: Data | undefined): boolean {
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

/** A list, or the one that follows it on the day of the voucher. */
function listThen(context: Context, state: ScreenState, list: Data | undefined): Data | undefined {
  const next = list && context.store.get('PriceList', list.FollowedBy);
  const isOver = next && dayOf(list.ApplicableFrom) < dayOf(next.ApplicableFrom) && !holds(context, state, list);
  return isOver ? listThen(context, state, next) : list;
}

/** The price list with which a voucher begins: that of its party, else that of its series; 0 for none. */
export function usualList(context: Context, state: ScreenState): number {
  const { store, place } = context;
  const { EnablePriceList, MaintainCustomerWisePriceList } = setup(store).Company;
  if (!isOn(EnablePriceList)) return 0;
  const party = partyOf(state);
  const ofParty = isOn(MaintainCustomerWisePriceList)
    ? store
        .list('PriceList')
        .filter((list) => party && list.AccountID === party)
        .sort((one, other) => dayOf(other.ApplicableFrom).localeCompare(dayOf(one.ApplicableFrom)))
    : [store.get('PriceList', store.get('Account', party)?.PricelistID)];
  const series = seriesAt(store, number(state.VT?.VoucherTypeID), locationCompanyOf(store, place));
  const ofSeries = store.get('PriceList', series.PriceListID);
  return (
    [...ofParty, ofSeries].map((list) => listThen(context, state, list)).find((list) => holds(context, state, list))
      ?.PricelistID ?? 0
  );
}

/** A voucher with the price list of its party. It remembers the list, to tell it from one that somebody chose. */
export function withPrices(context: Context, state: ScreenState): ScreenState {
  const PricelistID = usualList(context, state);
  const PartyTerms = { ...state.BMDDTO?.PartyTerms, PricelistID };
  return { ...state, BMDDTO: { ...state.BMDDTO, PricelistID, PartyTerms } };
}

/**
 * A voucher whose party was chosen anew. The list that the last party brought gives way to this one's; one that somebody
 * chose stays as long as it holds. `last` is what the last party brought, if there was one.
 */
export function withPartyPrices(context: Context, state: ScreenState, last?: Data): ScreenState {
  const usual = withPrices(context, state);
  const PricelistID = number(state.BMDDTO?.PricelistID);
  const isChosen = !!last && PricelistID !== number(last.PricelistID);
  const stays = isChosen && holds(context, state, context.store.get('PriceList', PricelistID));
  return stays ? { ...usual, BMDDTO: { ...usual.BMDDTO, PricelistID } } : usual;
}

/**
 * A new voucher of another date, with the list that its party has then. One that somebody chose stays as long as it holds. What is
 * stored keeps its list, and with it its prices.
 */
export function datedAnew(context: Context, state: ScreenState, before: TDTO['VouDate']): ScreenState {
  if (number(state.TDTO?.VouID)) return state;
  const PricelistID = number(state.BMDDTO?.PricelistID);
  const wasUsual = PricelistID === usualList(context, { ...state, TDTO: { ...state.TDTO, VouDate: before } });
  const stays = !PricelistID || holds(context, state, context.store.get('PriceList', PricelistID));
  return !wasUsual && stays ? state : withPrices(context, state);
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
