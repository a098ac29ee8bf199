// Checks everything: types, lint, formatting, unit tests, then whole journeys in a browser.
import { spawn } from 'node:child_process';
import { stripVTControlCharacters } from 'node:util';
import { installBrowser } from './browser.ts';

/** The checks of one step run side by side. The next step starts when all of them passed. */
const steps: Record<string, string>[] = [
  {
    'client built': 'node scripts/build.ts',
    'grids alone built': 'ng build --configuration bench',
    'types of server and tools': 'tsc -p tsconfig.node.json --noEmit',
    lint: 'eslint .',
    formatting: 'prettier --check --log-level warn .',
    'unit tests of the client': 'ng test',
    'unit tests of the server': 'vitest run',
  },
  { journeys: 'playwright test' },
];

const total = { passed: 0, failed: 0 };

/** Adds up the closing lines of the test runners, such as "Tests  1 failed | 8 passed (9)" or "3 passed (2.1s)". */
function count(output: string): void {
  for (const [line] of stripVTControlCharacters(output).matchAll(/^ *(Tests .*|\d+ (passed|failed)\b.*)$/gm))
    for (const [, number, outcome] of line.matchAll(/(\d+) (passed|failed)/g))
      total[outcome as keyof typeof total] += Number(number);
}

/** Runs one command and answers whether it passed. Unless it runs alone, its output is shown only when it failed. */
function check(name: string, command: string, alone: boolean): Promise<boolean> {
  const started = Date.now();
  const child = spawn(command, { shell: true });
  let output = '';
  const read = (part: Buffer) => {
    output += part;
    if (alone) process.stdout.write(part);
  };
  child.stdout.on('data', read);
  child.stderr.on('data', read);
  return new Promise((resolve) =>
    child.on('close', (status) => {
      count(output);
      const passed = status === 0;
      if (!passed && !alone) console.log(`\n${output.trim()}\n`);
      console.log(`${passed ? '✓' : '✗'} ${name} (${((Date.now() - started) / 1000).toFixed(1)} s)`);
      resolve(passed);
    }),
  );
}

installBrowser();
for (const step of steps) {
  const checks = Object.entries(step);
  const outcomes = await Promise.all(checks.map(([name, command]) => check(name, command, checks.length === 1)));
  if (outcomes.includes(false)) {
    process.exitCode = 1;
    break;
  }
}
console.log(`\n${total.passed} passed, ${total.failed} failed`);
