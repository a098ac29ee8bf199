import { toDate } from '../kit/dates.ts';
import { businessZone } from './business-zone.ts';

const calendar = new Intl.DateTimeFormat('sv-SE', { timeZone: businessZone });

/** Today in the books: what the calendar of the business says, also on a device that stands or is set to another time zone. */
export const thisDay = (): Date => toDate(calendar.format(new Date()))!;
