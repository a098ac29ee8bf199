import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { home } from '../core/constants/home.ts';
import type { Rights } from '../core/session/rights.ts';

/**
 * Learns what the person may do on a screen, and sends him home if that is nothing. Answers whether the screen may open. Call it where
 * `inject` may be called.
 */
export async function welcome(rights: Rights, ScreenID: number): Promise<boolean | undefined> {
  const router = inject(Router);
  const isWelcome = await rights.learn(ScreenID);
  if (isWelcome === false) await router.navigateByUrl(home);
  return isWelcome;
}
