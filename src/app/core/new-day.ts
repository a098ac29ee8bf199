import { DestroyRef, inject } from '@angular/core';
import { thisDay } from './this-day.ts';

/**
 * For pages that stay open over night: runs `begin` as soon as it is another day in the books, and tells it the one before. Where that
 * answers false, since the server was switched off for the night, it is run again. Call it where `inject` may be called.
 */
export function onNewDay(begin: (before: Date) => unknown): void {
  let day = thisDay();
  const timer = setInterval(async () => {
    const before = day;
    day = thisDay();
    if (Number(day) !== Number(before) && (await begin(before)) === false) day = before;
  }, 5000);
  inject(DestroyRef).onDestroy(() => clearInterval(timer));
}
