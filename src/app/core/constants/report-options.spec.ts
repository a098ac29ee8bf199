import { TestBed } from '@angular/core/testing';
import { ReportOptionsService } from './report-options.ts';

const at = (text: string) => new Date(text);

afterEach(() => vi.useRealTimers());

it.each([
  ['2024-05-15T12:00', 'GetYears', 0, '2024-04-01', '2025-03-31'],
  ['2024-02-10T12:00', 'GetYears', 0, '2023-04-01', '2024-03-31'],
  ['2024-02-10T12:00', 'GetYears', 2, '2024-04-01', '2025-03-31'],
  ['2024-02-10T12:00', 'GetQuarter', 0, '2023-04-01', '2023-06-30'],
  ['2024-01-10T12:00', 'GetQuarter', 2, '2023-10-01', '2023-12-31'],
  ['2024-02-10T12:00', 'GetQuarter', 3, '2024-01-01', '2024-03-31'],
  ['2024-04-01T12:00', 'GetQuarter', 0, '2024-04-01', '2024-06-30'],
  ['2024-04-01T12:00', 'GetQuarter', 3, '2024-01-01', '2024-03-31'],
  ['2024-05-12T12:00', 'GetWeeks', 0, '2024-05-06', '2024-05-12'],
  ['2024-05-12T12:00', 'GetWeeks', 2, '2024-05-13', '2024-05-19'],
  ['2024-03-31T12:00', 'GetMonths', 1, '2024-02-01', '2024-02-29'],
  ['2024-03-31T12:00', 'GetMonths', 2, '2024-04-01', '2024-04-30'],
] as const)('on %s %s(%i) runs from %s to %s', (now, preset, index, from, to) => {
  vi.useFakeTimers({ now: at(now) });
  const period: { FromDate?: Date; ToDate?: Date } = {};
  TestBed.inject(ReportOptionsService)[preset](index, period);
  expect([period.FromDate, period.ToDate]).toEqual([at(`${from}T00:00`), at(`${to}T23:59:59.999`)]);
});

it.each([
  ['Till Date', '2024-04-01T00:00', '2024-05-15T00:00'],
  ['Today', '2024-05-15T00:00', '2024-05-15T00:00'],
  ['Past', '2005-03-13T00:00', '2024-05-15T00:00'],
  ['Future', '2024-05-15T00:00', '9999-12-12T00:00'],
  ['Book Begin Date', '2024-04-01T00:00', '2024-04-01T00:00'],
])('%s runs from %s to %s', (name, from, to) => {
  vi.useFakeTimers({ now: at('2024-05-15T12:00') });
  const period = {};
  const options = TestBed.inject(ReportOptionsService);
  options.GetDays(options.Dates.indexOf(name), period, '2024-04-01T00:00:00');
  expect(period).toEqual({ FromDate: at(from), ToDate: at(to) });
});

it('walks on from the day that the record holds', () => {
  const period = { FromDate: at('2024-04-01T10:30'), ToDate: at('2024-04-30T10:30') };
  const options = TestBed.inject(ReportOptionsService);
  options.GetDays(2, period, null);
  options.GetDays(2, period, null);
  expect([period.FromDate, period.ToDate]).toEqual([at('2024-03-30T10:30'), at('2024-03-30T10:30')]);
  options.GetDays(7, period, null);
  expect(period.FromDate).toEqual(at('2024-03-30T10:30'));
});
