import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { afterEach, expect, it, vi } from 'vitest';
import { idOf } from '../../../core/constants/screens.ts';
import { AppService } from '../../../core/session/app-service.ts';
import { Messages } from '../../../kit/dialog/messages.ts';
import { ProjectDashboardComponent } from './project-dashboard.ts';

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

it('a figure opens its report for those who may see it, and tells all others', async () => {
  let CanView = false;
  const replies: Record<string, () => unknown> = {
    GetDashboardCardSummary: () => ({ TotalSale: 1180, RecentTransactions: [] }),
    GetRoleScreenSettings: () => ({ CanView }),
  };
  const answer = async (asked: string) => new Response(JSON.stringify(replies[asked.split('/').at(-1)!]?.() ?? []));
  vi.stubGlobal('fetch', answer);
  TestBed.inject(AppService).RoleScreens = [idOf('BusinessSummary')];
  const opened = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
  const alert = vi.spyOn(TestBed.inject(Messages), 'alert').mockResolvedValue();
  const made = TestBed.createComponent(ProjectDashboardComponent);
  const figure = await vi.waitFor(async () => {
    await made.whenStable();
    const buttons = [...(made.nativeElement as HTMLElement).querySelectorAll('button')];
    return buttons.find(({ textContent }) => textContent.includes('Total Sale')) ?? expect.fail('no figure');
  });
  figure.click();
  await vi.waitFor(() => expect(alert).toHaveBeenCalledWith('Permission denied.'));
  expect(opened).not.toHaveBeenCalled();
  CanView = true;
  figure.click();
  await vi.waitFor(() => expect(opened).toHaveBeenCalled());
  expect(opened.mock.calls[0][0]).toBe('/vouchers/salesregister');
});
