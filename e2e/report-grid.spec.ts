// Looks at the table of reports alone: `ng build --configuration bench` makes the page.
import type { Page } from '@playwright/test';
import { unzipSync } from 'fflate';
import { readFile } from 'node:fs/promises';
import { openBench } from './bench.ts';
import { expect, test } from './journey.ts';

/** What the page offers; see src/bench. */
declare const bench: {
  rows: { set(rows: unknown): void };
  makeRows(count: number): object[];
  columns: unknown[];
  grid(): { group(column: unknown): void; download(name: string): Promise<void> };
};

async function openReport(page: Page, query = ''): Promise<void> {
  await openBench(page, `?page=report${query}`);
  await page.getByRole('grid').waitFor();
  await page.evaluate(() => bench.rows.set(bench.makeRows(100_000)));
  await page.getByRole('gridcell', { name: 'Customer 1', exact: true }).first().waitFor();
}

/** Scrolls so far, and waits until that is on the screen. */
const scroll = (page: Page, top: number, left = 0) =>
  page.getByRole('grid').evaluate(
    (table, [top, left]) => {
      table.scrollBy(left!, top!);
      return new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    },
    [top, left],
  );

test('a wheel step in a long report styles the new lines, and no others', async ({ page, browser }) => {
  await openReport(page);
  await scroll(page, 3000);
  await browser.startTracing(page, { categories: ['devtools.timeline'] });
  for (let step = 0; step < 10; step++) await scroll(page, 100);
  const { traceEvents } = JSON.parse(String(await browser.stopTracing()));
  const styled = (traceEvents as { name: string; args: { elementCount?: number } }[])
    .filter(({ name }) => name === 'UpdateLayoutTree')
    .reduce((sum, { args }) => sum + (args.elementCount ?? 0), 0);
  // Ten steps bring some 40 lines of 20 cells. All that is drawn would be as much with every single step.
  expect(styled).toBeGreaterThan(500);
  expect(styled).toBeLessThan(2000);
});

test('beside check boxes the last column still lies within its lines', async ({ page }) => {
  await openReport(page, '&ticks');
  await scroll(page, 0, 10_000);
  const line = page.getByRole('row').filter({ hasText: 'Customer 1' }).first();
  const [ground, cell] = [await line.boundingBox(), await line.getByRole('gridcell').last().boundingBox()];
  expect(cell!.x + cell!.width).toBeLessThanOrEqual(ground!.x + ground!.width + 1);
});

test('a tick stays with its row, also where the next thing is looked for at once', async ({ page }) => {
  await openReport(page, '&ticks');
  const table = page.getByRole('grid');
  await table.evaluate((table) => {
    table.querySelector<HTMLElement>('[data-line] input')!.click();
    const city = table.querySelector<HTMLInputElement>('[aria-label="Find in City"]')!;
    city.value = 'Theni';
    city.dispatchEvent(new Event('input', { bubbles: true }));
  });
  await expect(table.getByRole('gridcell', { name: 'Madurai' })).toHaveCount(0);
  await expect(table.getByRole('checkbox', { name: 'Select', exact: true }).first()).not.toBeChecked();
});

test('no row ever shows the picture of another one', async ({ page }) => {
  await openReport(page, '&pictures');
  await page.evaluate(() => {
    const pictureOf = (n: number) => `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" id="n${n}"/>`;
    bench.rows.set(bench.makeRows(1000).map((row, n) => ({ ...row, Picture: pictureOf(n) })));
  });
  const pictures = page.getByRole('grid').locator('img');
  await expect(pictures.nth(5)).toBeAttached();
  const before = await pictures.evaluateAll((images: HTMLImageElement[]) =>
    images.map((image) => Object.assign(image, { first: image.src }).src),
  );
  await scroll(page, 5000);
  const after = await pictures.evaluateAll((images: (HTMLImageElement & { first?: string })[]) =>
    images.map(({ src, first = src }) => ({ src, first })),
  );
  expect(after.length).toBeGreaterThan(5);
  expect(before).not.toContain(after.at(-1)!.src);
  // Browsers show the old picture of an image until the new one has come.
  for (const { src, first } of after) expect(first).toBe(src);
});

test('a long report becomes a whole workbook, and the page tells how far it is', async ({ page }) => {
  await openReport(page);
  await page.evaluate(() => bench.grid().group(bench.columns[3]));
  const saved = page.waitForEvent('download');
  const done = page.evaluate(() => bench.grid().download('Sales'));
  await expect(page.getByRole('status')).toContainText('Preparing the file');
  const parts = unzipSync(await readFile(await (await saved).path()));
  const sheet = new TextDecoder().decode(parts['xl/worksheets/sheet1.xml']);
  // The captions, the rows, the sums of five towns and those of all.
  expect(sheet.match(/<row /g)).toHaveLength(1 + 100_000 + 5 + 1);
  expect(sheet).toMatch(/<row r="100007"><c r="A100007" s="2" t="s">.*<\/row><\/sheetData>/);
  await done;
  await expect(page.getByRole('status')).toBeHidden();
});
