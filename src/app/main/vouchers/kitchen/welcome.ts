import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { idOf } from '../../../core/constants/screens.ts';
import { Rights } from '../../../core/session/rights.ts';

/** Sends home who may neither see nor write kitchen tickets. Call it where `inject` may be called. */
export async function welcomeWaiter(): Promise<void> {
  const router = inject(Router);
  if ((await new Rights().learn(idOf('PendingKOTs'))) === false) await router.navigateByUrl('/dashboards/project');
}
