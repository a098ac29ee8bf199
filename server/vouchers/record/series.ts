import {
  kindOf,
  kindsOfScreen,
  type VoucherKind,
  voucherKinds,
} from '../../../src/app/core/constants/voucher-kinds.ts';
import type { BDDTO } from '../../../src/app/core/records/voucher.ts';
import { type Data, isOn } from '../../../src/app/kit/data.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import type { Store } from '../../basics/store.ts';
import { number } from '../../basics/values.ts';
import { taxFactor } from '../../masters/business/gst.ts';
import { scopeOf } from '../../masters/business/roles.ts';
import { includesTax, seriesAt } from '../../masters/business/settings.ts';
import { locationCompanyOf } from '../../masters/parties/company.ts';
import { cessOf } from './sums-of-rows.ts';
import type { ScreenState } from './voucher.ts';

/*
 * Every voucher belongs to a numbered series, a record of the master `VoucherType`. The series says which kind of document
 * it is, and with that what it posts and moves, and who may open it.
 */

/** What a document is of which only the series is known. */
export function kindOfSeries(store: Store, id: unknown): VoucherKind {
  const kind = kindOf(store.get('VoucherType', id));
  if (!kind) throw new Refusal('This kind of voucher is not known here.');
  return kind;
}

/** What a voucher is that is being entered. */
export const kindIn = ({ store }: Context, state: ScreenState): VoucherKind =>
  kindOfSeries(store, state.VT?.VoucherTypeID);

/** Whether goods are bought on a voucher. Account holders see the other side: what they order is sold to them. */
export const buysOn = (context: Context, state: ScreenState): boolean =>
  kindIn(context, state).trade === 'buys' && context.caller.kind === 'User';

/** The series of some kinds, oldest first. */
export const seriesOf = ({ store }: Pick<Context, 'store'>, ...kinds: readonly VoucherKind[]): Data[] =>
  store
    .list('VoucherType')
    .filter((series) => kinds.includes(kindOf(series)!))
    .sort((one, other) => one.VoucherTypeID - other.VoucherTypeID);

/** What a request is about: the kinds of its screen, or else those that fit what it says. */
export function kindsAsked({ ScreenID, VoucherType, IsPOS, PDCMode }: Data): VoucherKind[] {
  const ofScreen = kindsOfScreen(ScreenID).filter(({ type }) => type === VoucherType);
  if (ofScreen.length) return ofScreen;
  const ofType = Object.values(voucherKinds).filter(
    ({ type, postDated = false }) => type === VoucherType && postDated === isOn(PDCMode),
  );
  const ofMode = ofType.filter(({ pos = false }) => pos === isOn(IsPOS));
  return ofMode.length ? ofMode : ofType;
}

type Here = Pick<Context, 'store' | 'place'>;

/** The series of a kind that are written at a place. The one that is "Set As Default" there comes first. */
function seriesHere(context: Here, kind: VoucherKind): { series: Data; isDefault: boolean }[] {
  const { store, place } = context;
  const pair = locationCompanyOf(store, place);
  return seriesOf(context, kind)
    .map((series) => ({ series, here: seriesAt(store, series.VoucherTypeID, pair) }))
    .filter(({ here }) => !isOn(here.IsInactive))
    .map(({ series, here }) => ({ series, isDefault: isOn(here.SetasDefault) }))
    .sort((one, other) => Number(other.isDefault) - Number(one.isDefault));
}

/** The series in which a voucher stands at a place when nobody has chosen one, such as what the program writes by itself. */
export const usualSeries = (context: Here, kind: VoucherKind): Data =>
  seriesHere(context, kind)[0]?.series ?? seriesOf(context, kind)[0];

/** The series that a voucher screen offers the caller where he works, the usual one first. His role may be kept to some. */
export function seriesFor(context: Context, request: Data): Data[] {
  const scope = scopeOf(context);
  const lists = kindsAsked(request).map((kind) => seriesHere(context, kind));
  // Who has one series for his counter, and made it the default, writes its bills on the screen of invoices, too.
  const first = lists.find(([own, ...others], index) => own?.isDefault && (!index || !others.length)) ?? [];
  return [...new Set([...first, ...lists.flat()])]
    .map(({ series }) => series)
    .filter(({ VoucherTypeID }) => scope.series(VoucherTypeID));
}

/** Whether the rates of the counter contain the tax. What is booked or noted there costs what is asked there. */
export const counterHoldsTax = (context: Context): boolean =>
  includesTax(context.store, number(seriesHere(context, voucherKinds['Counter Sale'])[0]?.series.VoucherTypeID));

/** How many times higher a sales rate is than what the business gets for the goods of a row, as it may hold their tax. */
export const taxInSales = (context: Context, row: BDDTO): number =>
  counterHoldsTax(context) ? taxFactor({ GSTRate: row.GSTRate, Tax3Rate: cessOf(row) }) : 1;

/** Whether rates contain the tax in a new voucher of a screen, as long as nobody says otherwise. */
export function holdsTax(context: Context, state: ScreenState): boolean {
  const { trade, internal, pos } = kindIn(context, state);
  const isAtCounter = isOn(state.IsPOSMode) && trade === 'sells' && !internal && !pos;
  return isAtCounter ? counterHoldsTax(context) : includesTax(context.store, number(state.VT?.VoucherTypeID));
}

/**
 * The kinds that reports list under some names: "Sale" stands for every kind of sale, "Journal" not for those whose rows
 * are taxes. Post-dated cheques count nowhere but under their own name.
 */
export const kindsUnder = (names?: readonly string[]): VoucherKind[] =>
  Object.values(voucherKinds).filter(({ name, type, rows, postDated }) =>
    names
      ? names.includes(name) || (!postDated && names.includes(type) && rows === kindOf({ VoucherType: type })?.rows)
      : !postDated,
  );

/** The ids of the series that reports list under some names. */
export const seriesUnder = (context: Context, ...names: readonly string[]): number[] =>
  seriesOf(context, ...kindsUnder(names)).map(({ VoucherTypeID }) => VoucherTypeID);
