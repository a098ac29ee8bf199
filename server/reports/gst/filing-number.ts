import { type Context, Refusal } from '../../basics/context.ts';
import { ids } from '../../basics/values.ts';
import { numberOfPlace, numbersOfPlace, periodsOf } from '../../masters/parties/gst-party.ts';
import type { Entry } from '../shared/entry.ts';
import type { Report, Request } from '../shared/request.ts';

/*
 * A return is filed under one GST number: that of the place where the person works. Has it got another one, he can choose for
 * which of them he files. The month in which it changed has a return for each.
 */

/** What the list of numbers begins with: the number that holds at the end of the period. */
const byPeriod = 'By Period';

/** The numbers that this place has had, the oldest first. */
const numbersHere = ({ store, place }: Context): string[] => [
  ...new Set([...numbersOfPlace(store, place).values()].filter(Boolean)),
];

/** A day on which the place had the number whose return is asked for. */
export function filingDay({ context: { store, place }, DTO, to }: Request): string {
  const isChosen = (number: string) => !!number && number === DTO.SummaryOn;
  const held = periodsOf(store, place.CompanyID).filter(({ from }) => isChosen(numberOfPlace(store, place, from)));
  if (!held.length || held.some(({ from, to: last }) => from <= to && to <= last)) return to;
  return held.at(-1)!.from;
}

/** The number whose return is asked for. */
export const filingNumber = (request: Request): string =>
  numberOfPlace(request.context.store, request.context.place, filingDay(request));

/** Refuses to make one return of the books of several companies: each files its own. */
export function refuseSeveral({ DTO }: Request): void {
  if (ids(DTO.CompanyIDs).length > 1)
    throw new Refusal('Each company files its own return. Please choose one of them.');
}

/** A report of returns, which tells the screen under which number they are filed. */
export const filed =
  (rows: Report): Report =>
  (request) => {
    refuseSeveral(request);
    request.DTO.OwnGSTNo = filingNumber(request);
    return rows(request);
  };

/** The list of numbers above a return, where there is a choice. */
export const choiceOfNumber: Pick<Entry, 'summary' | 'more'> = {
  summary: (context) => {
    const numbers = numbersHere(context);
    return numbers.length > 1 ? [byPeriod, ...numbers] : [];
  },
  more: { LayoutSummaryOnText: 'GST Number' },
};
