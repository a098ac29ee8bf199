import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { Ask } from '../../../core/ask.ts';
import { VoucherService } from '../../../core/calls/voucher-service.ts';
import { idOf } from '../../../core/constants/screens.ts';
import { Rights } from '../../../core/session/rights.ts';
import type { Data } from '../../../kit/data.ts';

/**
 * The tables of the restaurant. Who may neither see nor write kitchen tickets is sent home. Call it where `inject` may be
 * called.
 */
export async function welcomeWaiter(): Promise<readonly Data[]> {
  const [ask, router, service] = [inject(Ask), inject(Router), inject(VoucherService)];
  const welcome = await new Rights().learn(idOf('PendingKOTs'));
  if (welcome === false) await router.navigateByUrl('/dashboards/project');
  return (welcome && (await ask(service.getTableList(), { opening: true }))) || [];
}
