// Checks everything: types, lint, formatting, unit tests, and whole journeys in a browser.
import { type ChildProcess, spawn } from 'node:child_process';
import { availableParallelism, setPriority } from 'node:os';
import { stripVTControlCharacters } from 'node:util';
import { installBrowser } from './browser.ts';
import { gigabytes } from './machine.ts';

/** What the journeys look at. They begin as soon as both are there. */
const builds = {
  'client built': 'node scripts/build.ts',
  'grids alone built': 'ng build --configuration bench',
};
const journeys = 'playwright test';
/** These take what builds and journeys leave of the machine. The longest begin first. */
const others = {
  'unit tests of the client': 'ng test',
  'unit tests of the server': 'vitest run',
  lint: 'eslint .',
  'types of server and tools': 'tsc -p tsconfig.node.json --noEmit',
  formatting: 'prettier --check --log-level warn .',
};

const total = { passed: 0, failed: 0 };

/** Adds up the closing lines of the test runners, such as "Tests  1 failed | 8 passed (9)" or "3 passed (2.1s)". */
function count(output: string): void {
  for (const [line] of stripVTControlCharacters(output).matchAll(/^ *(Tests .*|\d+ (passed|failed)\b.*)$/gm))
    for (const [, number, outcome] of line.matchAll(/(\d+) (passed|failed)/g))
      total[outcome as keyof typeof total] += Number(number);
}

/** Lets a process, and all that it starts, wait a little for those that are in a hurry. */
function giveWay({ pid }: ChildProcess): void {
  try {
    if (pid) setPriority(pid, 3);
  } catch {
    // It has ended already.
  }
}

/** Whether the journeys, which draw a dot each, have begun a line. */
let hasDots = false;

function say(text: string): void {
  console.log(hasDots ? `\n${text}` : text);
  hasDots = false;
}

/** Runs one command, and answers whether it passed. What it printed is shown when it failed. */
function check(name: string, command: string, hurry = false): Promise<boolean> {
  const started = Date.now();
  const child = spawn(command, { shell: true });
  if (!hurry) giveWay(child);
  let output = '';
  const read = (part: Buffer) => {
    output += part;
    if (command !== journeys) return;
    process.stdout.write(part);
    hasDots = !String(part).endsWith('\n');
  };
  child.stdout.on('data', read);
  child.stderr.on('data', read);
  return new Promise((resolve) =>
    child.on('close', (status) => {
      count(output);
      const passed = status === 0;
      if (!passed && command !== journeys) say(`\n${output.trim()}\n`);
      say(`${passed ? '✓' : '✗'} ${name} (${((Date.now() - started) / 1000).toFixed(1)} s)`);
      resolve(passed);
    }),
  );
}

/** Builds, then sends people through what was built. */
async function tryInBrowser(): Promise<boolean> {
  const built = await Promise.all(Object.entries(builds).map(([name, command]) => check(name, command, true)));
  return !built.includes(false) && check('journeys', journeys, true);
}

/** Runs the other checks, as many side by side as the machine has room for. */
async function checkOthers(): Promise<boolean> {
  const left = Object.entries(others);
  let passed = true;
  const goOn = async () => {
    for (let next = left.shift(); next; next = left.shift()) passed = (await check(...next)) && passed;
  };
  const sideBySide = Math.max(1, Math.floor(Math.min(availableParallelism() / 2, gigabytes / 4)));
  await Promise.all(Array.from({ length: sideBySide }, goOn));
  return passed;
}

installBrowser();
const outcomes = await Promise.all([tryInBrowser(), checkOthers()]);
if (outcomes.includes(false)) process.exitCode = 1;
say(`\n${total.passed} passed, ${total.failed} failed`);
