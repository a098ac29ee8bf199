// Types into the grid alone: `ng build --configuration bench` makes the page.
import type { Page } from '@playwright/test';
import { openBench } from './bench.ts';
import { checkPage, expect, test } from './journey.ts';

/** What the page offers to look at; see src/bench. */
declare const bench: {
  /**
   * The live array the grid draws from. Tests splice, sort and write to it directly, so a place in
   * the array and the number shown in SNo drift apart.
   */
  record: { rows: Record<string, any>[] };
  reported: string[];
  locked: { set(locked: boolean): void };
  lines: { settled(): Promise<unknown[]> };
  grid(): { changed(): ReadonlySet<unknown> };
};

/**
 * The order must match the cells as they are drawn, since a field is found by its place here. A
 * name that is missing gives -1, which nth() takes as the last cell.
 */
const columns =
  'Delete SNo ProductCode ProductName Qty UnitID Rate Amount DiscountRate DiscountAmount Tax Date DrCr IsFree';
/**
 * Rows count from 1 among those in the DOM. In a long grid that has been scrolled, row 1 is the
 * first one drawn and not the first of the data.
 */
const cell = (page: Page, row: number, field: string) =>
  page
    .locator('kit-entry-row')
    .nth(row - 1)
    .getByRole('gridcell')
    .nth(columns.split(' ').indexOf(field));

/** The cell in hand as a person sees it: "3 Rate 100.00". */
const inHand = (page: Page) =>
  page.evaluate((columns) => {
    // This function runs in the page, where nothing of this file can be seen; that is why the
    // columns are handed over as an argument.
    const focused = document.activeElement!;
    const cell = focused.closest('[role=gridcell]');
    // Outside the grid there is no row or field to name, so the label of the focused element has
    // to do.
    if (!cell) return focused.ariaLabel;
    const cells = [...cell.parentElement!.children];
    // An open editor counts with its raw text, a closed cell with its formatted one: "42" while
    // typing, "42.00" after. An empty editor falls back to the text of its cell.
    const text = (focused as HTMLInputElement).value || cell.textContent!.trim();
    // The number is read from the SNo cell, so it names the row itself wherever it has moved.
    // Without any text the trim leaves just "6 Delete".
    return `${cells[1]!.textContent!.trim()} ${columns.split(' ')[cells.indexOf(cell)]} ${text}`.trim();
  }, columns);

/**
 * Goes by the place in the array and not by SNo: once three rows before it are gone, number 4
 * reads the row that shows 7. A place past the end gives an empty object, so a poll tries again
 * instead of breaking.
 */
const row = (page: Page, number: number) => page.evaluate((index) => ({ ...bench.record.rows[index] }), number - 1);

// The delay is the pause between two keys in milliseconds: 1000 / 83 makes about 12 a second.
for (const [speed, delay, rows] of [
  ['12 keys a second', 83, 4],
  ['full speed', 0, 40],
] as const)
  test(`what is typed at ${speed} stays, whatever the server does meanwhile`, async ({ page }) => {
    await openBench(page, `?slowest=400&rows=${rows}`);
    await cell(page, 1, 'Qty').click();
    for (let number = 1; number <= rows; number++) {
      // The texts go to Qty, UnitID, Rate, DiscountRate and DiscountAmount; Enter passes over
      // Amount. The amount typed last wins over the 5 % before it, which is why no 5 is expected
      // below.
      for (const text of [`${number + 1}`, 'b', `${number * 10}`, '5', `${number}`]) {
        await page.keyboard.type(text, { delay });
        await page.keyboard.press('Enter');
      }
      // These lead over the rest of the row into Qty of the next one, where the next round starts
      // typing without a click.
      for (const key of ['Enter', 'Enter', 'Enter', 'Enter', 'Enter']) await page.keyboard.press(key);
    }
    // Answers may still be on their way after the last key. Read earlier, the rows could lack
    // figures that are yet to come.
    await page.evaluate(() => bench.lines.settled());
    const found = await page.evaluate(() => bench.record.rows.map((row) => ({ ...row })));
    // Enter has gone past the last row.
    expect(found).toHaveLength(rows + 1);
    // For row 3: Qty 4 times Rate 30 is 120, a discount of 3 is 2.5 %, and the tax is (120 - 3) *
    // 0.18 = 21.06. The added last row is cut off, as nothing was typed there.
    found.slice(0, rows).forEach((row, index) => {
      const number = index + 1;
      const Amount = (number + 1) * number * 10;
      expect(row).toMatchObject({ SNo: number, UnitID: 3, Qty: number + 1, Rate: number * 10, Amount });
      expect(row.DiscountRate).toBeCloseTo((number / Amount) * 100);
      expect(row.Tax).toBeCloseTo((Amount - number) * 0.18);
    });
  });

test('the keys of a table lead where people expect', async ({ page }) => {
  await openBench(page);
  await cell(page, 3, 'Qty').click();
  // Each step starts where the one before it ended, so their order counts. Keys are parted by
  // blanks, and the space bar has to be written as Space.
  const steps: [keys: string, place: string][] = [
    ['Enter', '3 UnitID PCS'],
    ['k Enter', '3 Rate 100.00'],
    ['ArrowRight', '3 Amount 100.00'],
    ['ArrowDown', '4 Amount 100.00'],
    ['ArrowLeft', '4 Rate 100.00'],
    // In a text the arrows move the cursor, until its end is reached.
    ['4 2 ArrowLeft', '4 Rate 42'],
    ['ArrowRight ArrowRight', '4 Amount 42.00'],
    ['Tab', '4 DiscountRate 0.00'],
    ['Shift+Tab', '4 Rate 42.00'],
    ['9 Escape', '4 Rate 42.00'],
    ['End', '4 IsFree on'],
    ['Space Enter', '5 ProductCode EL-1004'],
    ['ArrowRight x', '5 ProductName Search for x'],
    ['Home', '5 ProductCode EL-1004'],
    ['ArrowLeft ArrowLeft Enter', '6 Delete'],
  ];
  for (const [keys, place] of steps) {
    for (const key of keys.split(' ')) await page.keyboard.press(key);
    // The keys serve as the message, so a failure names its step.
    await expect.poll(() => inHand(page), keys).toBe(place);
  }
  // The "k" chose this unit from the keyboard.
  await expect.poll(() => row(page, 3)).toMatchObject({ UnitID: 6 });
  // The 9 was taken back by Escape. IsFree is looked up here because the "on" seen above is the
  // value of a checkbox, ticked or not.
  await expect.poll(() => row(page, 4)).toMatchObject({ Rate: 42, IsFree: true });
  // Enter on Delete took row 5 out, so row 6 has moved up into fifth place.
  await expect.poll(() => row(page, 5)).toMatchObject({ SNo: 6 });
  expect(await page.evaluate(() => bench.reported)).toEqual(['4 Rate 42']);
});

test('Enter goes down where the screen says so, and adds a row past the last', async ({ page }) => {
  await openBench(page, '?enter=down&rows=2');
  await cell(page, 1, 'Rate').click();
  // Two rows are there at first: 5 and 6 fill them, 7 goes into a third that Enter has added, and
  // the last Enter adds a fourth.
  for (const rate of ['5', '6', '7']) {
    await page.keyboard.type(rate);
    await page.keyboard.press('Enter');
  }
  await expect.poll(() => inHand(page)).toBe('4 Rate 100.00');
  await expect.poll(() => row(page, 3)).toMatchObject({ Rate: 7 });
});

test('a cell in hand survives changes around it', async ({ page }) => {
  await openBench(page);
  await cell(page, 5, 'Rate').click();
  await page.keyboard.type('5');
  await page.evaluate(() => bench.record.rows.splice(0, 2));
  // With two rows gone from the top, index 2 is row 5, the one being typed into. The 77 must not
  // push out the half-typed 5, so the next key makes 56.
  await page.evaluate(() => (bench.record.rows[2]!.Rate = 77));
  await page.keyboard.type('6');
  await expect.poll(() => inHand(page)).toBe('5 Rate 56');

  // An answer that redraws a cell drops its selection; the next key still replaces the text.
  await page.keyboard.press('ArrowDown');
  await page.evaluate(() => (bench.record.rows[3]!.Rate = 77));
  await expect.poll(() => inHand(page)).toBe('6 Rate 77.00');
  await page.keyboard.type('8');
  await expect.poll(() => inHand(page)).toBe('6 Rate 8');

  // Now the row in hand itself goes, with its half-typed 8. The focus passes to the row that takes
  // its place, in the same column.
  await page.evaluate(() => bench.record.rows.splice(3, 1));
  await expect.poll(() => inHand(page)).toBe('7 Rate 100.00');
  await page.evaluate(() => bench.locked.set(true));
  await expect.poll(() => inHand(page)).toBe('7 Rate 100.00');
  // The cell keeps the focus while locked but takes no text. Row 7 stands fourth by now.
  await page.keyboard.type('9');
  await expect.poll(() => row(page, 4)).toMatchObject({ Rate: 100 });
});

test('days, lists and cells that others close', async ({ page }) => {
  await openBench(page);
  await cell(page, 2, 'Date').click();
  await page.keyboard.type('5/3/27');
  await page.keyboard.press('Enter');
  await expect(cell(page, 2, 'DrCr').getByRole('combobox')).toBeFocused();
  await page.keyboard.press('Alt+ArrowDown');
  await page.getByRole('option', { name: 'Cr' }).click();
  // The day comes first, and two digits are enough for the year.
  await expect(cell(page, 2, 'Date')).toHaveText('05/03/2027');
  await expect(cell(page, 2, 'Date').getByRole('textbox')).toHaveCount(0);
  await expect.poll(() => row(page, 2)).toMatchObject({ DrCr: 'Cr' });
});

test('says what is wrong without a box that swallows keys', async ({ page }) => {
  await openBench(page);
  await cell(page, 2, 'Qty').click();
  // The second character is the letter o. Tab leaves the cell all the same, and the complaint
  // appears in the status line.
  await page.keyboard.type('1o');
  await page.keyboard.press('Tab');
  await expect(page.getByRole('status')).toHaveText('Row 2: Qty: Enter a number');
  await checkPage(page, 'entry-grid');
  await page.getByRole('button', { name: /Row 2/ }).click();
  // The wrong text is still there to be corrected, and it is selected: typing 10 replaces it.
  await expect.poll(() => inHand(page)).toBe('2 Qty 1o');
  await page.keyboard.type('10');
  await page.keyboard.press('Enter');

  await cell(page, 2, 'DiscountRate').click();
  await page.keyboard.type('120');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('status')).toHaveText('Row 2: No discount above 100 %.');
  await expect(cell(page, 2, 'DiscountRate').getByRole('textbox')).toHaveValue('120.00');
  await cell(page, 2, 'DiscountRate').click();
  await page.keyboard.type('12');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('status')).toHaveText('');
  // The 120 comes from 12 % of 10 * 100, not from the refused rate.
  await expect.poll(() => row(page, 2)).toMatchObject({ Qty: 10, Amount: 1000, DiscountAmount: 120 });
});

/** Scrolls as a wheel does: the focus stays where it is. */
const scroll = (page: Page, line: number) =>
  page.evaluate(async (top) => {
    document.querySelector('[role=grid]')!.scrollTop = top;
    await new Promise((drawn) => setTimeout(drawn, 100));
  }, line * 27);

test('only the rows in view are drawn, and a half-typed one that is scrolled away loses nothing', async ({ page }) => {
  await openBench(page, '?rows=3000');
  await cell(page, 5, 'Rate').click();
  await page.keyboard.type('12');
  await scroll(page, 2000);
  // Row 5 has the code EL-1004, so EL-3005 is row 2006, the sixth below the top after 2000 lines.
  await expect(page.getByText('EL-3005', { exact: true })).toBeVisible();
  expect(await page.locator('kit-entry-row').count()).toBeLessThan(50);
  await scroll(page, 0);
  await scroll(page, 900);
  // Rows above it come and go, and the list is sorted, while it is out of view.
  await page.evaluate(() => bench.record.rows.splice(0, 2));
  // Highest number first. Row 3 is now the last and row 3000 the first, which the jumps to both
  // ends rely on.
  await page.evaluate(() => bench.record.rows.sort((one, other) => other.SNo - one.SNo));
  await expect.poll(() => inHand(page)).toBe('5 Rate 12');
  await page.keyboard.type('3');
  await expect.poll(() => inHand(page)).toBe('5 Rate 123');
  await expect(page.locator('input:focus')).toBeInViewport();

  await page.keyboard.press('Control+End');
  await expect.poll(() => inHand(page)).toBe('3 Rate 100.00');
  // Reported once, when the cell is left, and with the whole text: scrolling away with 12 in it
  // did not count as leaving.
  expect(await page.evaluate(() => bench.reported)).toEqual(['5 Rate 123']);
  await page.keyboard.press('Control+Home');
  await expect.poll(() => inHand(page)).toBe('3000 Rate 100.00');
  await page.keyboard.press('PageDown');
  await page.keyboard.press('PageUp');
  await expect.poll(() => inHand(page)).toBe('3000 Rate 100.00');
});

test('Tab goes on from the cell in hand after scrolling away, and from its neighbour once its row is deleted', async ({
  page,
}) => {
  await openBench(page, '?rows=3000');
  await cell(page, 5, 'Rate').click();
  await scroll(page, 2000);
  await page.keyboard.press('Tab');
  // This cell is empty, so only row and field are read.
  await expect.poll(() => inHand(page)).toBe('5 DiscountRate');
  await scroll(page, 2000);
  await page.evaluate(() => bench.record.rows.splice(1, 1));
  // After the first splice row 5 stands at index 3, so this one deletes the row in hand.
  await page.evaluate(() => bench.record.rows.splice(3, 1));
  await expect.poll(() => inHand(page)).toBe('6 DiscountRate');
  // Whoever looks at other rows goes on seeing them.
  await expect(page.getByText('EL-3005', { exact: true })).toBeInViewport();
  await page.keyboard.press('ArrowDown');
  await expect.poll(() => inHand(page)).toBe('7 DiscountRate');
});

test('rows are looked for, in groups, each with its own editor', async ({ page }) => {
  await openBench(page, '?kind=list&rows=3000');
  const grid = page.getByRole('grid');
  // Clicks near the corner of the cell, and the count of its shelf has to follow.
  await cell(page, 1, 'IsFree').click({ position: { x: 3, y: 3 } });
  await expect(grid.getByRole('gridcell', { name: /^Shelf 1 / })).toHaveText(/1 of 10 free/);
  await page.getByLabel('Find in Product Code').fill('el-39');
  await page.keyboard.press('ArrowDown');
  // Codes run 999 ahead of the row number, so the first match for 39 is row 2901. Small letters
  // find capitals.
  await expect.poll(() => inHand(page)).toBe('2901 ProductCode EL-3900');
  // A row that no longer fits stays until something else is looked for.
  await page.keyboard.type('x');
  await page.keyboard.press('ArrowDown');
  await expect.poll(() => inHand(page)).toBe('2902 ProductCode EL-3901');
  await expect(grid).toContainText('3000');

  // Counts from 0, unlike cell(), and takes the last cell because Value is not among the columns
  // above.
  const value = (row: number) => page.locator('kit-entry-row').nth(row).getByRole('gridcell').last();
  await value(2).click();
  await page.keyboard.type('5');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.type('y');
  await page.keyboard.press('Enter');
  await expect.poll(() => row(page, 2903)).toMatchObject({ Value: 5 });
  await expect.poll(() => row(page, 2904)).toMatchObject({ Value: 'Yes' });
  // Rows 1, 2901, 2903 and 2904 were changed; 2902 was only passed through.
  expect(await page.evaluate(() => bench.grid().changed().size)).toBe(4);
  await checkPage(page, 'entry-list');
});

test('paper gets all rows', async ({ page }) => {
  await openBench(page, '?rows=300');
  await expect(page.locator('kit-entry-row').first()).toBeVisible();
  // The event is sent by hand, as no print dialog can be used here. The grid has to draw
  // everything on it and go back to a part afterwards.
  await page.evaluate(() => dispatchEvent(new Event('beforeprint')));
  await expect(page.locator('kit-entry-row')).toHaveCount(300);
  await page.evaluate(() => dispatchEvent(new Event('afterprint')));
  await expect(page.locator('kit-entry-row')).not.toHaveCount(300);
});

test('a click into a figure selects it, until something was typed', async ({ page }) => {
  await openBench(page);
  const rate = cell(page, 3, 'Rate');
  await rate.click();
  // The second click must not drop the selection made by the first, or 80 would be added to the
  // old figure.
  await rate.click();
  await page.keyboard.type('80');
  await expect.poll(() => inHand(page)).toBe('3 Rate 80');
  // After typing, a click only places the cursor, here behind the 80.
  await rate.click({ position: { x: 75, y: 13 } });
  await page.keyboard.type('5');
  await expect.poll(() => inHand(page)).toBe('3 Rate 805');

  await openBench(page, '?page=form');
  for (const [caption, text] of [
    ['Cash Dis.', '7'],
    ['From Time', '930'],
  ]) {
    const box = page.getByLabel(caption, { exact: true }).first();
    await box.fill('11');
    await page.keyboard.press('Tab');
    await box.click();
    await box.click();
    await page.keyboard.type(text);
    // The 11 is replaced, and 930 stays as typed as long as the box has the focus.
    await expect(box).toHaveValue(text);
  }
});
