import { afterEach, expect, test, vi } from 'vitest';
import { dayText } from '../kit/dates.ts';
import { thisDay, thisMoment } from './this-day.ts';

afterEach(() => vi.useRealTimers());

test.each([
  ['2026-12-24T18:29:59Z', '24/12/2026', '2026-12-24T23:59:59'],
  ['2026-12-24T18:30:00Z', '25/12/2026', '2026-12-25T00:00:00'],
  ['2026-12-31T23:00:00Z', '01/01/2027', '2027-01-01T04:30:00'],
])('at %s it is %s in the books, wherever the device stands', (moment, day, time) => {
  vi.useFakeTimers({ now: new Date(moment) });
  expect([dayText(thisDay()), thisMoment()]).toEqual([day, time]);
});
