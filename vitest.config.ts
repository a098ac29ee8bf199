import { defineConfig } from 'vitest/config';
import './e2e/same-day.ts';
import { processes } from './scripts/machine.ts';

/** Tests of the server. Those of the client are run by `ng test`, which has its own settings. */
export default defineConfig({
  test: {
    dir: 'server',
    // Files of one process share the modules of the server, which take a second to load.
    isolate: false,
    maxWorkers: processes,
    setupFiles: 'server/testing/setup.ts',
    // A busy machine answers late, and that alone is no fault. Only what hangs is ended.
    testTimeout: 900_000,
    hookTimeout: 900_000,
  },
});
