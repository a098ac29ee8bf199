import { clockText, dayText, openYear, readClock, readDay, toDate } from './dates.ts';
import { fixedText, readNumber, roundTo } from './numbers.ts';

const today = new Date(2026, 11, 22);

it.each([
  ['31/12/2024', '31/12/2024'],
  ['1/2/2024', '01/02/2024'],
  ['5.3.26', '05/03/2026'],
  ['3/2/90', '03/02/1990'],
  ['31/3/40', '31/03/2040'],
  ['5', '05/12/2026'],
  ['050326', '05/03/2026'],
  ['05032026', '05/03/2026'],
  ['30/2/2024', ''],
  ['1/x/2024', ''],
  ['tomorrow', ''],
])('a person who types %s means "%s"', (typed, day) => expect(dayText(readDay(typed, undefined, today))).toBe(day));

it.each([
  [new Date(2027, 0, 5), '25/12', '25/12/2026'],
  [new Date(2027, 0, 5), '1/4', '01/04/2026'],
  [new Date(2027, 0, 5), '31/3', '31/03/2027'],
  [new Date(2027, 0, 5), '8', '08/01/2027'],
  [new Date(2027, 0, 5), '25/12/27', '25/12/2027'],
  [new Date(2027, 3, 3), '31/3', '31/03/2027'],
  [new Date(2027, 3, 3), '5/4', '05/04/2027'],
  [new Date(2027, 3, 3), '1/1', '01/01/2027'],
  [new Date(2027, 8, 30), '1/4', '01/04/2027'],
])('on %s, %s lies in the financial year or shortly before it: %s', (now, typed, day) => {
  const begins = vi.spyOn(openYear, 'begins').mockReturnValue(`${now.getMonth() < 3 ? 2026 : 2027}-04-01T00:00:00`);
  expect(dayText(readDay(typed, undefined, now))).toBe(day);
  begins.mockRestore();
});

it('of days without a year, the first one is meant that something can end on', () => {
  expect(dayText(readDay('5/4', '2026-12-29T00:00:00', today))).toBe('05/04/2027');
});

it.each([
  ['9', '09:00'],
  ['930', '09:30'],
  ['14.05', '14:05'],
  ['2:30 pm', '14:30'],
  ['12am', '00:00'],
  ['24:00', ''],
  ['9:75', ''],
  ['13 pm', ''],
  ['noon', ''],
])('a person who types %s means the time "%s"', (typed, time) => expect(clockText(readClock(typed))).toBe(time));

it('reads days by their parts and empty dates as none', () => {
  expect(dayText('2026-04-01T00:00:00')).toBe('01/04/2026');
  expect(toDate('0001-01-01T00:00:00')).toBeNull();
  expect(toDate('')).toBeNull();
});

it.each([
  [1.005, 2, 1.01],
  [2.675, 2, 2.68],
  [-2.5, 0, -2],
  [5e-17, 2, 0],
  [12.3456, 3, 12.346],
  [(1749.5 * 7 * 12) / 112, 2, 1312.13],
])('%d at %d places is %d', (value, places, rounded) => expect(roundTo(value, places)).toBe(rounded));

it('reads typed numbers with separators and refuses words', () => {
  expect(['1,00,303.50', '', '-.5', '12abc', '1e5'].map(readNumber)).toEqual([100303.5, 0, -0.5, undefined, undefined]);
  expect(fixedText(undefined, 2)).toBe('');
});
