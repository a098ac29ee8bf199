import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { VVDTO } from '../../../core/records/voucher-state.ts';
import { dayText, openYear, readDay } from '../../../kit/dates.ts';
import { readDaysOf } from './start.ts';

test.each([
  ['an old bill', '2026-12-29', 7, '2025-05-10', '12/5', '12/05/2025'],
  ['an old bill', '2026-12-29', 7, '2025-05-10', '31/3', '31/03/2026'],
  ['a bill of this year', '2026-12-29', 7, '2026-12-10', '12/5', '12/05/2026'],
  ['the last bill of March, in April', '2026-04-03', 7, '2026-03-31', '2/4', '02/04/2026'],
  ['a late bill of last year, in May', '2027-05-20', 7, '2027-01-25', '12/1', '12/01/2027'],
  ['the last bill of March, in April, after "P.Year"', '2027-04-20', 7, '2027-03-31', '1/4', '01/04/2027'],
  ['a bill of September, in January', '2027-01-01', 7, '2026-09-20', '28/12', '28/12/2026'],
  ['a new bill', '2026-12-29', 0, '2025-05-10', '12/5', '12/05/2026'],
])('a day without its year, typed into %s', (_, now, VouID, VouDate, typed, meant) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${now}T12:00:00+05:30`) });
  const YearFrom = '2026-04-01';
  const begins = vi.spyOn(openYear, 'begins').mockReturnValue(YearFrom);
  const state = VVDTO();
  Object.assign(state.TDTO, { VouID, VouDate });
  TestBed.runInInjectionContext(() => readDaysOf({ company: { YearFrom }, VVDTO: state }));
  expect(dayText(readDay(typed))).toBe(meant);
  TestBed.resetTestingModule();
  expect(openYear.begins).toBe(begins);
  vi.useRealTimers();
});
