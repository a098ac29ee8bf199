import { defineConfig } from '@playwright/test';
import { findBrowser } from './scripts/browser.ts';

export default defineConfig({
  testDir: 'e2e',
  outputDir: 'e2e/results',
  globalSetup: './e2e/sample.ts',
  forbidOnly: !!process.env.CI,
  // A journey waits two thirds of its time: more of them than cores keep the machine busy.
  workers: '150%',
  reporter: 'dot',
  // A busy machine answers late, and that alone is no fault.
  timeout: process.env.SLOW ? 300_000 : 90_000,
  expect: { timeout: 20_000 },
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
