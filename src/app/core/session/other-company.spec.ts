import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { AppService } from './app-service.ts';
import { OtherCompany } from './other-company.ts';

test.each([
  ['keeps the year to which somebody has gone on', '2020-04-01', '2025-04-01'],
  ['stays in its own year where it had no books in that one', '2026-06-01', '2026-04-01'],
])('the company of the sign-in %s', async (_, BeginDate, YearFrom) => {
  const session = TestBed.inject(AppService);
  session.SetCompanyVariables({ CompanyID: 1, BeginDate, YearFrom: '2026-04-01', YearTo: '2027-03-31' });
  const earlier = { CompanyID: 2, YearFrom: '2025-04-01', YearTo: '2026-03-31' };
  vi.stubGlobal('fetch', async () => new Response(JSON.stringify({ ...earlier, YearFrom: '2026-04-01' })));
  const other = TestBed.inject(OtherCompany);
  expect(await other.enter(2)).toBe(true);
  session.SetCompanyVariables(earlier);
  other.leave();
  expect(session.Company).toMatchObject({ CompanyID: 1, YearFrom });
  vi.unstubAllGlobals();
});
