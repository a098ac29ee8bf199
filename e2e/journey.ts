import {
  test as base,
  type Browser,
  type BrowserContextOptions,
  expect,
  type Locator,
  type Page,
  type Request,
} from '@playwright/test';
import { cpSync } from 'node:fs';
import axe, { type AxeResults } from 'axe-core';
import { refusalReply } from '../server/operations/handlers.ts';
import { moveClock } from './clock.ts';
import { type Person, type Server, startServer } from './server.ts';

export { expect };

/**
 * Waits until the page has done what the keys ask that were pressed, also those that it keeps for later. While it keeps some, it
 * drops a key that is held down: once such a key is heard, all before it have had their turn. A page that is being left hears none.
 */
async function hears(page: Page): Promise<void> {
  const turn = async () => {
    const press = { key: 'Unidentified', repeat: true, bubbles: true, cancelable: true };
    const heard: KeyboardEvent[] = [];
    const listen = (event: KeyboardEvent) => event.key === press.key && heard.push(event);
    document.addEventListener('keydown', listen);
    while (!heard.length) {
      for (let round = 0; round < 4; round++) await new Promise((resolve) => setTimeout(resolve));
      (document.activeElement ?? document).dispatchEvent(new KeyboardEvent('keydown', press));
    }
    document.removeEventListener('keydown', listen);
  };
  await page.evaluate(turn).catch(() => undefined);
}

/** What a person does and reads, in their own words. Commands that the page itself offers are used as they are. */
export class User {
  readonly page: Page;
  readonly #server: Server;
  /** What the page has asked for and not got yet. */
  readonly #asked = new Set<Request>();

  constructor(page: Page, server: Server) {
    this.page = page;
    this.#server = server;
    page.on('request', (request) => {
      // Each page begins with its program. How the requests of the one before it ended, the browser may never tell.
      if (request.resourceType() === 'script' && /\/main-/.test(request.url())) this.#asked.clear();
      this.#asked.add(request);
    });
    for (const event of ['requestfinished', 'requestfailed'] as const)
      page.on(event as 'requestfinished', (request) => this.#asked.delete(request));
  }

  /** Waits until the page has all that it asked for. What an answer has it ask next follows at once. */
  async #hasAll(): Promise<void> {
    for (let still = 0; still < 4; still = this.#asked.size ? 0 : still + 1)
      await new Promise((resolve) => setTimeout(resolve, 25));
  }

  /** Waits until the page can be typed into: a covered one hears no keys. */
  async #ready(): Promise<void> {
    // Keys that were pressed while a dialog closed have their turn first.
    await hears(this.page);
    await expect(this.page.getByRole('progressbar')).toBeHidden();
  }

  async opens(address: string): Promise<void> {
    await this.page.goto(address);
    await this.page.locator('router-outlet + *').waitFor({ state: 'attached' });
    await this.#hasAll();
    await this.#ready();
  }

  /** Types into editors by caption, in order, and leaves the last one. */
  async type(values: Record<string, string>): Promise<void> {
    await this.#ready();
    for (const [caption, text] of Object.entries(values))
      await this.page.getByLabel(caption, { exact: true }).fill(text);
    await this.press('Tab');
  }

  /** Chooses entries of lists, in order. */
  async choose(values: Record<string, string>): Promise<void> {
    await this.#ready();
    for (const [caption, entry] of Object.entries(values))
      await this.page.getByLabel(caption, { exact: true }).selectOption(entry);
  }

  /** Presses keys one after the other, such as `press('F8', 'ArrowDown', 'Enter')`. */
  async press(...keys: string[]): Promise<void> {
    await this.#ready();
    for (const key of keys) await this.page.keyboard.press(key);
    await hears(this.page);
  }

  /** Goes on with Enter until the cursor stands in a place, such as the table of goods. */
  async enters(place: Locator): Promise<void> {
    // A dialog that is still on its way would take the key.
    await this.#hasAll();
    while (!(await place.evaluate((box) => box.contains(document.activeElement)))) await this.press('Enter');
  }

  async click(button: string): Promise<void> {
    await this.page.getByRole('button', { name: button, exact: true }).click();
  }

  /** Reads the message box and answers it. */
  async reads(text: string | RegExp, answer = 'OK'): Promise<void> {
    const box = this.page.getByRole('alertdialog');
    await expect(box).toContainText(text);
    await box.getByRole('button', { name: answer, exact: true }).click();
    // The answer may lead to another box at once.
    await expect(box.filter({ hasText: text })).toBeHidden();
  }

  /** Reads the notice that passes by itself, such as "Record Saved Successfully", and puts it away: the next may say the same. */
  async isTold(text: string | RegExp): Promise<void> {
    const notice = this.page.getByRole('status');
    await expect(notice.getByText(text)).toBeVisible();
    // It may have passed already.
    await notice
      .getByRole('button')
      .evaluateAll((buttons) => buttons.forEach((button) => (button as HTMLElement).click()));
  }

  /** Types name and password into the sign-in page, which is open, and sends them. */
  async signIn(person: Person): Promise<void> {
    const { name, password } = this.#server.people[person];
    await this.type({ Username: name, Password: password });
    await this.click('LOGIN');
  }
}

/** What can happen to a call on its way. Unless it says otherwise, it holds for the next call of that operation only. */
export class Line {
  readonly #page: Page;

  constructor(page: Page) {
    this.#page = page;
  }

  /** The server answers with a reason why not. */
  refuse(operation: string, reason: string): Promise<void> {
    return this.#next(operation, (route) => route.fulfill({ json: refusalReply(operation, reason) }));
  }

  /** The answer comes, but so many milliseconds late. It may be a refusal that was asked for before. */
  delay(operation: string, milliseconds: number): Promise<void> {
    return this.#next(operation, async (route) => {
      await new Promise((resolve) => setTimeout(resolve, milliseconds));
      await route.fallback();
    });
  }

  /** The server can't be reached. */
  lose(operation: string): Promise<void> {
    return this.#next(operation, (route) => route.abort('connectionrefused'));
  }

  /**
   * The answer comes only when the function is called that this brings, however slow the machine is. It may be a refusal that was
   * asked for before.
   */
  async hold(operation: string): Promise<() => void> {
    const { promise, resolve } = Promise.withResolvers<void>();
    await this.#page.route(`**/api/${operation}`, async (route) => {
      await promise;
      await route.fallback();
    });
    return resolve;
  }

  /** The server can't be reached, however often it is tried, until the line is mended. */
  cut(operation: string): Promise<unknown> {
    return this.#page.route(`**/api/${operation}`, (route) => route.abort('connectionrefused'));
  }

  mend(operation: string): Promise<void> {
    return this.#page.unroute(`**/api/${operation}`);
  }

  /** The server does what it is asked, and its answer gets lost. */
  loseReply(operation: string): Promise<void> {
    return this.#next(operation, async (route) => {
      await route.fetch();
      await route.abort('connectionreset');
    });
  }

  /** The same, however often it is tried, until the line is mended. */
  loseReplies(operation: string): Promise<unknown> {
    return this.#page.route(`**/api/${operation}`, async (route) => {
      await route.fetch();
      await route.abort('connectionreset');
    });
  }

  async #next(operation: string, answer: Parameters<Page['route']>[1]): Promise<void> {
    await this.#page.route(`**/api/${operation}`, answer, { times: 1 });
  }
}

interface Options {
  /** Who is signed in when the journey starts: `test.use({ person: 'clerk' })`. Nobody when left out. */
  person: Person | undefined;
}

/** A server with books of its own, and what browsers remember of those who signed in there. */
interface Shop {
  server: Server;
  states: Map<Person, State>;
}

interface Given {
  shop: Shop;
  server: Server;
  user: User;
  line: Line;
}

interface Shared {
  /** Answers the shop of a file, which is closed when the next file asks for its own. */
  openShop: (file: string) => Promise<Shop>;
}

type State = BrowserContextOptions['storageState'];

/** See sample.ts. */
const copySample = (folder: string) => cpSync(process.env.SAMPLE_COMPANY!, folder, { recursive: true });

/** Signs a person in through the page and answers what the browser then remembers. */
export async function signIn(browser: Browser, server: Server, person: Person): Promise<State> {
  const context = await browser.newContext({ baseURL: server.address });
  // It is made before any journey, and so before the settings of Playwright hold: half a minute is little on a busy machine.
  context.setDefaultTimeout(0);
  const page = await context.newPage();
  await page.goto('/auth/login');
  await new User(page, server).signIn(person);
  await page.waitForURL(/\/dashboards\/project|\/companyselection/);
  // Whoever works at several locations takes the first.
  if (page.url().endsWith('companyselection')) await page.getByRole('button', { name: 'Proceed' }).click();
  await page.waitForURL(/\/dashboards\/project/);
  const state = await context.storageState();
  await context.close();
  return state;
}

/** Makes line and processor slow, so that a journey which looks or types too early fails at once: `SLOW=1 playwright test`. */
async function slowDown(page: Page): Promise<void> {
  const browser = await page.context().newCDPSession(page);
  await browser.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const line = { offline: false, latency: 250, downloadThroughput: -1, uploadThroughput: -1 };
  await browser.send('Network.emulateNetworkConditions', line);
}

/**
 * Types at the pace of a person, who pauses before each word and each single key while answers arrive. Each key is a real one, also
 * where `fill` would write a text at once: `CALM=1 playwright test`.
 */
function calmDown(page: Page): void {
  const { keyboard } = page;
  const { press, type } = keyboard;
  keyboard.press = async (key, options) => {
    await page.waitForTimeout(300);
    await press.call(keyboard, key, options);
  };
  keyboard.type = async (text, options) => {
    await page.waitForTimeout(300);
    await type.call(keyboard, text, { delay: 45, ...options });
  };
  // What is written here holds for every editor that a journey names.
  const editors: Locator = Object.getPrototypeOf(page.locator('input'));
  editors.press = async function (key) {
    await this.focus();
    await this.page().keyboard.press(key);
  };
  editors.fill = async function (text) {
    await expect(this).toBeEditable();
    await this.selectText();
    if (text) await this.page().keyboard.type(text);
    else await this.page().keyboard.press('Delete');
  };
}

let isPatient = false;

/**
 * Journeys come into an editor by `fill` and its like, without a key or a click. What was typed before may still wait for its turn, or
 * for a scanner to go on with it, and would land in that editor as well. A person who goes there clicks, and the page types it first.
 */
function typeInOrder(page: Page): void {
  // What is written here holds for every editor of every page.
  if (isPatient) return;
  isPatient = true;
  const editors = Object.getPrototypeOf(page.locator('input'));
  for (const name of ['fill', 'focus', 'selectOption', 'selectText']) {
    const act = editors[name];
    editors[name] = async function (this: Locator, ...given: unknown[]) {
      await hears(this.page());
      await this.dispatchEvent('pointerdown');
      return act.apply(this, given);
    };
  }
}

/** A journey in the browser, against a local server that the journeys of one file share. */
export const test = base.extend<Options & Given, Shared>({
  person: [undefined, { option: true }],

  openShop: [
    async ({}, use) => {
      let opened: (Shop & { file: string }) | undefined;
      await use(async (file) => {
        if (opened?.file !== file) {
          await opened?.server.stop();
          opened = { file, server: await startServer(copySample), states: new Map() };
        }
        return opened;
      });
      await opened?.server.stop();
    },
    { scope: 'worker' },
  ],

  shop: async ({ openShop }, use, { file }) => use(await openShop(file)),
  server: ({ shop }, use) => use(shop.server),
  baseURL: ({ server }, use) => use(server.address),
  storageState: async ({ person, browser, shop: { server, states } }, use) => {
    if (person && !states.has(person)) states.set(person, await signIn(browser, server, person));
    await use(person && states.get(person));
  },

  context: async ({ context }, use) => {
    await context.addInitScript(moveClock, Number(process.env.CLOCK_MOVED_BY));
    if (process.env.CALM) context.on('page', calmDown);
    await use(context);
  },
  page: async ({ page }, use) => {
    const errors: Error[] = [];
    page.on('pageerror', (error) => errors.push(error));
    // The framework catches errors in what it draws itself, and only writes them down.
    page.on('console', (message) => /^ERROR/.test(message.text()) && errors.push(new Error(message.text())));
    typeInOrder(page);
    if (process.env.SLOW) await slowDown(page);
    // The browser begins to intercept with the first route of a page. A key that is pressed at once could be quicker, and its request
    // would escape the line that is to hold it.
    await page.route('**/never', (route) => route.fallback());
    await use(page);
    expect(errors, 'errors that the page did not handle').toEqual([]);
  },
  user: ({ page, server }, use) => use(new User(page, server)),
  line: ({ page }, use) => use(new Line(page)),
});

const sizes = { desktop: { width: 1366, height: 768 }, phone: { width: 390, height: 844 } };

/** Checks that everybody can use the page as it stands, and keeps pictures of it in e2e/pictures. */
export async function checkPage(page: Page, name: string): Promise<void> {
  await expect(page.getByRole('progressbar')).toBeHidden();
  await page.evaluate(axe.source);
  for (const [device, size] of Object.entries(sizes)) {
    await page.setViewportSize(size);
    await page.screenshot({ path: `e2e/pictures/${name}-${device}.png`, animations: 'disabled' });
    const { violations } = await page.evaluate<AxeResults>("axe.run({ resultTypes: ['violations'] })");
    const found = violations.map(
      ({ id, help, nodes }) => `${id}: ${help} (${nodes.map((node) => node.target).join(', ')})`,
    );
    expect(found, `${name} on a ${device}`).toEqual([]);
  }
  await page.setViewportSize(sizes.desktop);
}
