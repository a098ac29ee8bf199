import { isIndia, stateCode, stateName } from '../../../src/app/core/constants/states.ts';
import { GSTStatTypes } from '../../../src/app/core/constants/vocabulary.ts';
import type { VoucherKind } from '../../../src/app/core/constants/voucher-kinds.ts';
import {
  abroad,
  issued,
  journals,
  type Party,
  taxIncluded,
  type Trade,
  tradeOf,
  underLut,
} from '../../../src/app/core/gst-taxes.ts';
import { cleanGstNumber } from '../../../src/app/core/gst-number.ts';
import type { Data } from '../../../src/app/kit/data.ts';
import type { Store } from '../../basics/store.ts';
import { later, today } from '../../basics/time.ts';
import { accountScreens } from '../business/groups.ts';
import { addressOf, mainAddress } from './addresses.ts';
import { companyAt } from './company.ts';
import { turnsOf } from './gst-number-of-place.ts';

/** What GST outward is about. All else is booked on the side of GST inward, where an adjustment can stand too. */
const outwardTypes: readonly number[] = [
  GSTStatTypes.GSTAccountAdjustment,
  GSTStatTypes.GSTOutward_Service,
  GSTStatTypes.DebitNote,
];

/** Whether a kind of voucher can be about something: journals of GST have the types of their own side. */
export const fitsStatType = ({ rows, behaviour }: VoucherKind, type: number): boolean =>
  rows !== 'taxes' || type === GSTStatTypes.GSTAccountAdjustment || outwardTypes.includes(type) === (behaviour === 1);

/** Whether an account is one of the customers, or of the suppliers. */
export const isCustomer = (store: Store, id: unknown): boolean => screenOf(store, id) === 'Customer';
export const isSupplier = (store: Store, id: unknown): boolean => screenOf(store, id) === 'Vendor';
const screenOf = (store: Store, id: unknown) => accountScreens(store, store.get('Account', id)?.GroupID)[0];

/** The own documents that returns list by their numbers, as far as vouchers of a kind can be such: no two bear the same one. */
export const listedAs = (kind: VoucherKind): Trade[] =>
  issued.filter((trade) =>
    kind.rows === 'taxes'
      ? Object.keys(journals).some((type) => fitsStatType(kind, Number(type)) && tradeOf(kind, type, true) === trade)
      : tradeOf(kind, undefined) === trade,
  );

/** What reports call the state where a party is supplied. */
export const placeOfSupply = (code: string): string => (code === abroad ? 'Other Countries' : stateName(code));

/** The state of a place of business, by its code; "" as long as nobody has told it. */
export function stateOfPlace(store: Store, { CompanyID, LocationID }: Data, day = today()): string {
  const { State, GSTNo } = companyAt(store, { CompanyID, LocationID }, day);
  return stateCode(State) || cleanGstNumber(GSTNo).slice(0, 2);
}

/** The number under which a place of business charges GST: its own, or that of the company in its state. */
export const numberOfPlace = (store: Store, { CompanyID, LocationID }: Data, day = today()): string =>
  cleanGstNumber(companyAt(store, { CompanyID, LocationID }, day).GSTNo);

/** The numbers under which a company files returns for a day. */
export const numbersOn = (store: Store, CompanyID: number, day: string): string[] => [
  ...new Set(store.list('Location').flatMap((location) => numberOfPlace(store, { ...location, CompanyID }, day) || [])),
];

/** Some days on which nothing changes, one after the other, first and last included. */
export interface Period {
  from: string;
  to: string;
}

/** The periods in which all places of a company had the same numbers, the oldest first. Nearly always it is one. */
export function periodsOf(store: Store, CompanyID: number): Period[] {
  const turns = [
    '0001-01-01',
    ...turnsOf(store.list('LocationCompany').filter((pair) => pair.CompanyID === CompanyID)),
  ];
  return turns.map((from, index) => ({ from, to: turns[index + 1] ? later(turns[index + 1], -1) : '9999-12-31' }));
}

/** The numbers that a place has had, by the days on which they began. The oldest comes first. */
export const numbersOfPlace = (store: Store, place: Data): Map<string, string> =>
  new Map(periodsOf(store, place.CompanyID).map(({ from }) => [from, numberOfPlace(store, place, from)]));

/** The numbers under which a company files returns, or has done so before it got others. */
export const numbersInUse = (store: Store, CompanyID: number): string[] => [
  ...new Set(periodsOf(store, CompanyID).flatMap(({ from }) => numbersOn(store, CompanyID, from))),
];

/** The locations of a company that share a number on a day. Their returns are one. */
export const placesUnderNumber = (store: Store, CompanyID: number, number: string, day = today()): number[] =>
  store
    .list('Location')
    .map(({ LocationID }): number => LocationID)
    .filter((LocationID) => numberOfPlace(store, { CompanyID, LocationID }, day) === number);

/**
 * What an account is to GST, in the eyes of a business in the state `home`. Who is not known deals at the counter there. Whoever has no
 * GST number is taxed where his goods are delivered: `site` is one of his addresses, by its id.
 */
export function partyOf(store: Store, accountID: unknown, home: string, site?: unknown): Party {
  const account = store.get('Account', accountID);
  const GSTNo = cleanGstNumber(account?.Detail?.GSTNo);
  if (!isIndia(mainAddress(account).Country)) return { GSTNo, PartyKind: 'Overseas', StateCode: abroad };
  const type = String(account?.Detail?.RegistrationType ?? '');
  const PartyKind = type === 'SEZ' || type === 'Composition' || type === 'Regular' ? type : undefined;
  const { State } = addressOf(account ?? {}, site);
  return {
    GSTNo,
    PartyKind: PartyKind ?? (GSTNo ? 'Regular' : 'Unregistered'),
    StateCode: (/^\d\d/.test(GSTNo) && GSTNo.slice(0, 2)) || stateCode(State) || home,
  };
}

/** What a party or a bill can choose from. */
export const taxations = [
  { ComboID: 0, ComboName: 'Tax Exclusive' },
  { ComboID: taxIncluded, ComboName: 'Tax Inclusive' },
  { ComboID: underLut, ComboName: 'Under LUT', IsUntaxed: true },
];
