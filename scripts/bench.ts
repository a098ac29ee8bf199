// Prints what a user feels, measured on the built client beside a plain page that does the same without a framework.
import { type Browser, type BrowserContextOptions, chromium, type Page } from '@playwright/test';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { type Server, startServer } from '../e2e/server.ts';
import './build.ts';
import { findBrowser } from './browser.ts';

interface Figure {
  what: string;
  unit: 'ms' | 'kB' | 'MB';
  here: number;
  /** The same on the plain page. */
  plain?: number;
  /** What it should stay within. */
  aim?: number;
}

interface Bench {
  browser: Browser;
  server: Server;
  /** The address of the plain page. */
  plain: string;
}

declare global {
  /** Resolves when the next frame is on the screen, with the milliseconds since the page began. */
  var painted: () => Promise<number>;
  var keyTimes: number[];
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
  addEventListener('keydown', async (key) => keyTimes.push((await painted()) - key.timeStamp), true);
}

const median = (values: number[]): number => values.toSorted((a, b) => a - b)[values.length >> 1] ?? NaN;

async function newPage({ browser }: Bench, options?: BrowserContextOptions): Promise<Page> {
  const context = await browser.newContext({ viewport: { width: 1366, height: 768 }, ...options });
  await context.addInitScript(watch);
  return context.newPage();
}

/** Opens an address with an empty cache, several times: until an element is on the screen, and all that was sent. */
async function firstLoad(bench: Bench, address: string, element: string, options?: BrowserContextOptions) {
  const times: number[] = [];
  let bytes = 0;
  for (let round = 0; round < 7; round++) {
    const page = await newPage(bench, options);
    // The browser starts a process for the first page of a server, which is no part of the page.
    await page.goto(new URL('/api/GetUserClaims', address).href);
    await page.goto(address, { waitUntil: 'commit' });
    times.push(
      await page.evaluate(async (selector) => {
        while (!document.querySelector(selector)) await painted();
        return painted();
      }, element),
    );
    await page.waitForLoadState('networkidle');
    bytes = await page.evaluate(() =>
      performance
        .getEntries()
        .reduce((sum, entry) => sum + ((entry as PerformanceResourceTiming).transferSize ?? 0), 0),
    );
    await page.context().close();
  }
  return { time: median(times), size: bytes / 1000 };
}

async function signIn(bench: Bench): Promise<Figure[]> {
  const here = await firstLoad(bench, `${bench.server.address}/auth/login`, 'input[type=password]');
  const plain = await firstLoad(bench, bench.plain, 'input');
  return [
    { what: 'sign-in page, sent', unit: 'kB', here: here.size, plain: plain.size, aim: 180 },
    { what: 'sign-in page, ready to type', unit: 'ms', here: here.time, plain: plain.time },
  ];
}

const measurements = [signIn];

const row = '<tr>' + '<td><input></td>'.repeat(12) + '</tr>';
const plainPage = createServer((_, reply) => {
  reply
    .setHeader('Content-Type', 'text/html')
    .end(`<!doctype html><title>Plain</title><table>${row.repeat(100)}</table>`);
}).listen(0, '127.0.0.1');

const server = await startServer();
const browser = await chromium.launch({ executablePath: findBrowser() });
const plain = `http://127.0.0.1:${(plainPage.address() as AddressInfo).port}/`;

const show = (value: number | undefined, unit: string) =>
  (value === undefined ? '' : `${value.toFixed(0)} ${unit}`).padStart(10);
console.log(`${''.padEnd(40)}${'here'.padStart(10)}${'plain page'.padStart(12)}${'aim'.padStart(10)}`);
for (const measure of measurements)
  for (const { what, unit, here, plain: other, aim } of await measure({ browser, server, plain }))
    console.log(`${what.padEnd(40)}${show(here, unit)}  ${show(other, unit)}${show(aim, unit)}`);

await browser.close();
await server.stop();
plainPage.close();
