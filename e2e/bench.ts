import type { Page } from '@playwright/test';

/** Opens a page that holds one widget alone; see src/bench. `ng build --configuration bench` makes it. */
export async function openBench(page: Page, query = ''): Promise<void> {
  await page.route('http://bench.test/**', (route) => {
    const { pathname } = new URL(route.request().url());
    return route.fulfill({ path: `.angular/bench${pathname === '/' ? '/index.html' : pathname}` });
  });
  await page.goto(`http://bench.test/${query}`);
}
