import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { idOf } from '../../../core/constants/screens.ts';
import { PivotReport } from './pivot-report.ts';

it('the chart tells the twelve largest groups by name, also those below zero', async () => {
  const observer = { observe: () => undefined, disconnect: () => undefined };
  vi.stubGlobal(
    'ResizeObserver',
    vi.fn(function () {
      return observer;
    }),
  );
  const stocks = [5, 1, 90, 5, 5, 5, 5, 5, 2, 5, 5, 5, 5, -70];
  const rows = stocks.map((Stock, index) => ({ ProductGroup: `Group ${14 - index}`, ProductName: 'Lamp', Stock }));
  const made = TestBed.createComponent(PivotReport);
  made.componentRef.setInput('screen', idOf('SmartStockSummaryAnalysis'));
  made.componentRef.setInput('rows', rows);
  await made.whenStable();
  const told = [...(made.nativeElement as HTMLElement).querySelectorAll('kit-chart li')].map(
    ({ textContent }) => /Group \d+/.exec(textContent)?.[0],
  );
  const shown = [1, 2, 3, 4, 5, 7, 8, 9, 10, 11, 12, 14];
  expect(told).toEqual(shown.map((number) => `Group ${number}`));
});
