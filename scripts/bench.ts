// Prints what a user feels, measured on the built client beside a plain page that does the same without a framework.
import './build.ts';
import { spawnSync } from 'node:child_process';
import { type BrowserContextOptions, chromium, type Page } from '@playwright/test';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { openBench } from '../e2e/bench.ts';
import { signIn } from '../e2e/journey.ts';
import { startServer } from '../e2e/server.ts';
import { find, typeRow } from '../e2e/voucher.ts';
import { findBrowser } from './browser.ts';
import { openLargeBook } from './large-book.ts';

interface Figure {
  what: string;
  unit: 'ms' | 'kB' | 'MB';
  here: number;
  /** The same on the plain page. */
  plain?: number;
  /** What it should stay within. */
  aim?: number;
}

declare global {
  /** Resolves when the next frame is on the screen, with the milliseconds since the page began. */
  var painted: () => Promise<number>;
  /** When the last key was pressed, and how long each key took until it was on the screen. */
  var lastKey: number;
  var keyTimes: number[];
  var recalculated: Promise<number>;
  /** The page of a grid; see src/bench. */
  var bench: {
    fill(count: number): void;
    rows: { set(rows: unknown): void };
    columns: unknown[];
    makeRows(count: number): unknown;
    grid(): { group(column: unknown): void; download(name: string): Promise<void> };
  };
  /** The rows of its report. */
  var data: unknown;
}

/** Runs in every page before its own scripts. */
function watch(): void {
  globalThis.painted = () =>
    new Promise((resolve) =>
      requestAnimationFrame(() => {
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = () => resolve(performance.now());
        port2.postMessage(0);
      }),
    );
  globalThis.keyTimes = [];
  const press = async ({ timeStamp }: Event) => {
    globalThis.lastKey = timeStamp;
    keyTimes.push((await painted()) - timeStamp);
  };
  addEventListener('keydown', press, true);
}

const median = (values: number[]): number => values.toSorted((a, b) => a - b)[values.length >> 1] ?? NaN;

async function newPage(options?: BrowserContextOptions): Promise<Page> {
  const context = await browser.newContext({ viewport: { width: 1366, height: 768 }, ...options });
  await context.addInitScript(watch);
  return context.newPage();
}

/** Opens an address with an empty cache, several times: until an element is on the screen, and all that was sent. */
async function firstLoad(address: string, element: string, options?: BrowserContextOptions) {
  const times: number[] = [];
  let bytes = 0;
  for (let round = 0; round < 7; round++) {
    const page = await newPage(options);
    // The browser starts a process for the first page of a server, which is no part of the page.
    await page.goto(new URL('/api/GetUserClaims', address).href);
    await page.goto(address, { waitUntil: 'commit' });
    const shown = page.evaluate(async (selector) => {
      while (!document.querySelector(selector)) await painted();
      return painted();
    }, element);
    times.push(await shown);
    await page.waitForLoadState('networkidle');
    bytes = await page.evaluate(() => {
      const sent = performance.getEntries() as PerformanceResourceTiming[];
      return sent.reduce((sum, { transferSize = 0 }) => sum + transferSize, 0);
    });
    await page.context().close();
  }
  return { time: median(times), size: bytes / 1000 };
}

/** Types digits into the editor that has the focus and takes them back. */
async function typing(page: Page): Promise<number> {
  await page.evaluate(() => void (keyTimes.length = 0));
  for (let n = 0; n < 30; n++) {
    await page.keyboard.press(n % 2 ? 'Backspace' : '4');
    await page.waitForTimeout(40);
  }
  return median(await page.evaluate(() => keyTimes));
}

async function memory(page: Page): Promise<number> {
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('HeapProfiler.collectGarbage');
  return (await devTools.send('Runtime.getHeapUsage')).usedSize / 1e6;
}

async function signInPage(): Promise<Figure[]> {
  const here = await firstLoad(`${server.address}/auth/login`, 'input[type=password]');
  const other = await firstLoad(plain, 'input');
  return [
    { what: 'Sign-in page, first visit: sent', unit: 'kB', here: here.size, plain: other.size, aim: 180 },
    { what: 'Sign-in page, first visit: ready', unit: 'ms', here: here.time, plain: other.time },
  ];
}

async function voucher(): Promise<Figure[]> {
  const address = `${server.address}/vouchers/saleInvoice`;
  const storageState = await signIn(browser, server, 'administrator');
  const load = await firstLoad(address, '[role=gridcell]', { storageState });

  const page = await newPage({ storageState });
  await page.goto(address);
  await page.getByLabel('Account Name').press('k');
  await find(page, 'anc');
  const items = page.getByRole('grid', { name: 'Items' });
  await items.getByRole('gridcell').nth(3).focus();
  for (const product of ['bulb 9', 'batten 20', 'switch 6 a 1', 'socket 16', 'mcb 32'])
    await typeRow(page, product, '12', '5');

  await items.getByRole('row').nth(3).getByRole('gridcell').nth(4).click();
  const quantity = items.getByLabel('Qty', { exact: true });
  const key = await typing(page);
  const totals: number[] = [];
  for (let round = 0; round < 9; round++) {
    await quantity.fill(String(20 + round));
    await page.getByLabel('Total Taxes').evaluate((box: HTMLInputElement) => {
      const changed = async (before: string) => {
        while (box.value === before) await painted();
        return (await painted()) - lastKey;
      };
      globalThis.recalculated = changed(box.value);
    });
    await quantity.press('Enter');
    totals.push(await page.evaluate(() => recalculated));
  }

  const other = await newPage();
  await other.goto(plain);
  await other.locator('input').nth(30).focus();

  return [
    { what: 'Voucher, first visit: sent', unit: 'kB', here: load.size, aim: 400 },
    { what: 'Voucher, first visit: ready', unit: 'ms', here: load.time },
    { what: 'Voucher: key to painted cell', unit: 'ms', here: key, plain: await typing(other), aim: 16 },
    { what: 'Voucher: cell to recalculated totals', unit: 'ms', here: median(totals) },
    { what: 'Voucher: memory', unit: 'MB', here: await memory(page), plain: await memory(other) },
  ];
}

async function gridPage(query: string): Promise<Page> {
  const page = await newPage();
  await openBench(page, query);
  await page.getByRole('grid').waitFor();
  return page;
}

/** Until the next frame shows what a function did. */
const timeOf = (page: Page, act: () => void) =>
  page.evaluate(`(async () => {
    const started = performance.now();
    (${act})();
    return (await painted()) - started;
  })()`) as Promise<number>;

/** A long list to type into, such as the prices of all products. */
async function entryList(): Promise<Figure[]> {
  const page = await gridPage('');
  const shown: number[] = [];
  for (let round = 0; round < 7; round++) shown.push(await timeOf(page, () => bench.fill(5000)));
  await page.locator('kit-entry-row').nth(3).getByRole('gridcell').nth(4).click();
  return [
    { what: 'List of 5,000 rows: shown', unit: 'ms', here: median(shown), aim: 100 },
    { what: 'List of 5,000 rows: key to painted cell', unit: 'ms', here: await typing(page), aim: 16 },
    { what: 'List of 5,000 rows: memory', unit: 'MB', here: await memory(page) },
  ];
}

/** A report of so many rows as its reader meets it. */
async function report(): Promise<Figure[]> {
  const page = await gridPage('?page=report');
  await page.evaluate(() => void (globalThis.data = bench.makeRows(100_000)));
  const time = (act: () => void) => timeOf(page, act);
  const shown = await time(() => bench.rows.set(data));
  const sorted = await time(() => document.querySelectorAll<HTMLElement>('[role=columnheader] .caption')[2]!.click());
  const grouped = await time(() => bench.grid().group(bench.columns[3]));
  const [steps, leaps]: number[][] = [[], []];
  for (let n = 0; n < 30; n++) {
    steps.push(await time(() => (document.querySelector('[role=grid]')!.scrollTop += 100)));
    leaps.push(await time(() => (document.querySelector('[role=grid]')!.scrollTop += 9000)));
  }
  const started = performance.now();
  await Promise.all([page.waitForEvent('download'), page.evaluate(() => void bench.grid().download('Sales'))]);
  const exported = performance.now() - started;

  return [
    { what: 'Report of 100,000 rows: shown', unit: 'ms', here: shown },
    { what: 'Report of 100,000 rows: sorted by name', unit: 'ms', here: sorted },
    { what: 'Report of 100,000 rows: grouped', unit: 'ms', here: grouped },
    { what: 'Report of 100,000 rows: a wheel step', unit: 'ms', here: median(steps), aim: 16 },
    { what: 'Report of 100,000 rows: scrolled far', unit: 'ms', here: median(leaps) },
    { what: 'Report of 100,000 rows: exported', unit: 'ms', here: exported },
    { what: 'Report of 100,000 rows: memory', unit: 'MB', here: await memory(page) },
  ];
}

/** Work in a book of one year and in one of ten: it should take as long as what it shows, not as the book is old. */
async function largeBooks(): Promise<Figure[]> {
  const figures: Figure[] = [];
  for (const vouchers of [15_000, 150_000]) {
    const book = await openLargeBook(vouchers);
    const measure = async (task: string, run: () => Promise<number>, aim?: number) => {
      const times: number[] = [];
      for (let round = 0; round < 7; round++) times.push(await run());
      figures.push({ what: `${vouchers / 1000},000 vouchers: ${task}`, unit: 'ms', here: median(times), aim });
    };
    for (const [task, aim, run] of book.tasks) await measure(task, run, aim);
    await measure('a save', () => book.save());
    await measure('the sales register', book.register);
    await measure('a save beside it', () => book.save(book.register));
    const before = book.memory();
    await measure('a save beside large requests', () => book.save(book.flood), 500);
    await new Promise((resolve) => setTimeout(resolve, 10_000));
    const kept = book.memory() - before;
    figures.push({ what: `${vouchers / 1000},000 vouchers: memory kept of them`, unit: 'MB', here: kept, aim: 100 });
    const [, , home] = book.tasks.find(([task]) => task === 'home page')!;
    await measure('home page after a sale', async () => (await book.save(), home()), 450);
    await book.stop();
  }
  return figures;
}

const measurements = [signInPage, voucher, entryList, report, largeBooks];
const built = spawnSync(process.execPath, ['node_modules/@angular/cli/bin/ng.js', 'build', '--configuration', 'bench']);
if (built.status !== 0) throw new Error(`${built.stdout}${built.stderr}`);

const row = `<tr>${'<td><input></td>'.repeat(12)}</tr>`;
const plainPage = createServer((_, reply) => {
  reply.setHeader('Content-Type', 'text/html');
  reply.end(`<!doctype html><title>Plain</title><table>${row.repeat(20)}</table>`);
}).listen(0, '127.0.0.1');
const server = await startServer();
const browser = await chromium.launch({ executablePath: findBrowser() });
const plain = `http://127.0.0.1:${(plainPage.address() as AddressInfo).port}/`;

const line = (what: string, ...figures: string[]) =>
  console.log(what.padEnd(44) + figures.map((figure) => figure.padStart(12)).join(''));
line('', 'here', 'plain page', 'aim');
for (const measure of measurements)
  for (const { what, unit, here, plain, aim } of await measure())
    line(what, ...[here, plain, aim].map((value) => (value === undefined ? '' : `${value.toFixed(0)} ${unit}`)));

await browser.close();
await server.stop();
plainPage.close();
