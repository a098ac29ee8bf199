import { toDate } from '../kit/dates.ts';
import { businessZone } from './business-zone.ts';

const calendar = new Intl.DateTimeFormat('sv-SE', { timeZone: businessZone });
const clock = new Intl.DateTimeFormat('sv-SE', { timeZone: businessZone, dateStyle: 'short', timeStyle: 'medium' });

/** Today in the books: what the calendar of the business says, also on a device that stands or is set to another time zone. */
export const thisDay = (): Date => toDate(calendar.format(new Date()))!;

/** Now, as the clocks of the business say it: "2026-04-01T14:30:00". The server tells and takes moments as such a text. */
export const thisMoment = (): string => clock.format(new Date()).replace(' ', 'T');
