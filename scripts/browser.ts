import { execSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** The first has no windows at all, and so needs a third of the others' time. */
const names = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'chrome',
];

/** The browser for the journeys: the one that CHROMIUM names, else the first of these that is on the PATH. */
export function findBrowser(): string | undefined {
  const folders = process.env.PATH?.split(delimiter) ?? [];
  return process.env.CHROMIUM || names.flatMap((name) => folders.map((folder) => join(folder, name))).find(existsSync);
}

/** Installs Debian's browser where there is none yet. */
export function installBrowser(): void {
  if (findBrowser()) return;
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) {
    console.error('Install Chromium or Chrome, or name one: CHROMIUM=/path/to/browser npm test');
    process.exit(1);
  }
  console.log('Installing a browser …');
  const environment = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  execSync('apt-get update -q && apt-get install -qy chromium-headless-shell', {
    env: environment,
    stdio: ['ignore', 'pipe', 'inherit'],
  });
}
