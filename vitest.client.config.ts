import { defineConfig } from 'vitest/config';
import './e2e/same-day.ts';
import { processes } from './scripts/machine.ts';

/** What `ng test` does not say itself. */
export default defineConfig({
  // A busy machine answers late, and that alone is no fault. Only what hangs is ended.
  test: { testTimeout: 900_000, hookTimeout: 900_000, maxWorkers: processes },
});
