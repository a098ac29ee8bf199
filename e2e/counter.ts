import type { Page } from '@playwright/test';

/** What stands on the bill at a counter. */
export const items = (page: Page) => page.getByRole('grid', { name: 'Items' });
/** Where its payments are typed. */
export const payments = (page: Page) => page.getByRole('dialog', { name: 'Payment Details' });
