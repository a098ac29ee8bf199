import type { Routes } from '@angular/router';

/** The pages that need no signed-in session. */
export const AuthRoutes: Routes = [];
