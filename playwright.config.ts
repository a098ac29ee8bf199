import { defineConfig } from '@playwright/test';
import { availableParallelism } from 'node:os';
import './e2e/same-day.ts';
import { findBrowser } from './scripts/browser.ts';
import { gigabytes } from './scripts/machine.ts';

/** These last longest. They begin first, so that nobody waits for one of them alone at the end. */
const long = /(twenty-invoices|counter-queue|registers|entry-grid|saving|settings|sign-in)\.spec\.ts/;

export default defineConfig({
  testDir: 'e2e',
  outputDir: 'e2e/results',
  globalSetup: './e2e/sample.ts',
  forbidOnly: !!process.env.CI,
  projects: [
    { name: 'long', testMatch: long },
    { name: 'short', testIgnore: long },
  ],
  // A browser and its server keep more than one core busy, and take a gigabyte. More of them at a time make all of them slower.
  workers: Math.max(1, Math.floor(Math.min(availableParallelism() * 0.75, gigabytes / 2))),
  reporter: 'dot',
  // A busy machine answers late, and that alone is no fault. Only what hangs is ended.
  timeout: 900_000,
  expect: { timeout: 90_000 },
  use: {
    viewport: { width: 1366, height: 768 },
    locale: 'en-IN',
    timezoneId: 'Asia/Kolkata',
    launchOptions: {
      executablePath: findBrowser(),
      args: [
        '--disable-quic',
        '--no-first-run',
        '--disable-background-networking',
        '--disable-component-update',
        '--disable-sync',
      ],
    },
  },
});
