import { inject } from '@angular/core';
import { Ask } from '../../../core/ask.ts';
import { VoucherService } from '../../../core/calls/voucher-service.ts';
import { idOf } from '../../../core/constants/screens.ts';
import { Rights } from '../../../core/session/rights.ts';
import type { Data } from '../../../kit/data.ts';
import { welcome } from '../../../shared/welcome.ts';

/**
 * The tables of the restaurant. Who may neither see nor write kitchen tickets is sent home. Call it where `inject` may be
 * called.
 */
export async function welcomeWaiter(): Promise<readonly Data[]> {
  const [ask, service] = [inject(Ask), inject(VoucherService)];
  const isWelcome = await welcome(new Rights(), idOf('PendingKOTs'));
  return (isWelcome && (await ask(service.getTableList(), { opening: true }))) || [];
}
