import type { Type } from '@angular/core';
import type { Route } from '@angular/router';

/** A screen that may hold what somebody typed and did not save yet. */
export interface HoldsWork {
  /** Asks the person, where there is something to lose. False keeps the screen. */
  mayLeave(): Promise<boolean>;
}

/** The part of a route that shows such a screen: nothing takes its place without asking it. */
export const holdingWork = (load: () => Promise<Type<HoldsWork>>): Route => ({
  loadComponent: load,
  canDeactivate: [(screen?: HoldsWork) => screen?.mayLeave() ?? true],
});
