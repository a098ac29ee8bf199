import bwip from 'bwip-js/node';
import type { Page } from '@playwright/test';
import { checkPage, expect, test } from './journey.ts';
import { productSearch } from './voucher.ts';

test.use({ person: 'administrator', viewport: { width: 390, height: 844 }, hasTouch: true });

/** Gives the page a camera before which somebody holds the bars of a code; not every browser of the journeys has one. */
async function holdBefore(page: Page, code: string): Promise<void> {
  const [{ sbs }] = bwip.raw('code128', code, '') as unknown as [{ sbs: number[] }];
  await page.addInitScript((widths) => {
    const film = (): Promise<MediaStream> => {
      const canvas = document.createElement('canvas');
      [canvas.width, canvas.height] = [640, 480];
      const pen = canvas.getContext('2d')!;
      setInterval(() => {
        pen.fillStyle = 'white';
        pen.fillRect(0, 0, 640, 480);
        pen.fillStyle = 'black';
        let left = 80;
        for (const [index, modules] of widths.entries()) {
          if (index % 2 === 0) pen.fillRect(left, 120, modules * 4, 240);
          left += modules * 4;
        }
      }, 50);
      return Promise.resolve(canvas.captureStream());
    };
    navigator.mediaDevices.getUserMedia = film;
  }, sbs);
}

const refuseCamera = (page: Page) =>
  page.addInitScript(() => {
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('', 'NotAllowedError'));
  });

const picture = {
  name: 'battery.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  ),
};

test('a batch is found by its typed code while the camera is refused, and keeps a photograph', async ({
  page,
  user,
  line,
}) => {
  await refuseCamera(page);
  await user.opens('/vouchers/batchDetails');
  await expect(page.getByText('The camera is not allowed here.')).toBeVisible();

  const code = page.getByPlaceholder('Enter QR/BarCode');
  await code.fill('BA-0000');
  await code.press('Enter');
  await user.reads('No product has the code "BA-0000".');
  await code.fill('2026-A');
  await code.press('Enter');
  const batch = page.getByRole('definition');
  await expect(batch.last()).toHaveText('No');

  await user.click('Picture File');
  const file = page.getByLabel('Picture File');
  await file.setInputFiles({ ...picture, mimeType: 'application/pdf' });
  await expect(page.getByText('Only images are supported.')).toBeVisible();
  await file.setInputFiles(picture);
  await expect(page.getByRole('img', { name: 'The picture to upload' })).toBeVisible();
  await checkPage(page, 'batch-photograph');
  await page.setViewportSize({ width: 390, height: 844 });
  await line.loseReply('SaveDocument');
  await user.click('Upload');
  await user.reads('Unable to connect to server.');
  await expect(batch.last()).toHaveText('No');
  await user.click('Upload');
  await user.isTold('Document uploaded successfully.');
  await expect(batch.last()).toHaveText('Yes');

  // Beside a code that nobody knows stands no price of other goods.
  await code.fill('BA-0000');
  await code.press('Enter');
  await user.reads('No product has the code "BA-0000".');
  await expect(batch).toHaveCount(0);
});

test('the phone counter shows what the camera sees, and bills only what is chosen', async ({ page, user }) => {
  await holdBefore(page, 'BA-1501');
  await user.opens('/vouchers/mpos');
  await expect(page.getByRole('definition').first()).toContainText('Battery');
  const items = page.getByRole('list', { name: 'Items' });
  await expect(items).toContainText('No Records Found');
  await checkPage(page, 'phone-counter');
  await page.setViewportSize({ width: 390, height: 844 });

  await user.click('Camera');
  await user.click('Take Photo');
  await user.click('Upload');
  await user.isTold('Document uploaded successfully.');

  await page.getByRole('button', { name: '+ Add Product' }).tap();
  const found = await productSearch(page);
  await page.keyboard.type('wall fan');
  await found.getByText('Wall Fan').first().tap();
  const row = page.getByRole('dialog', { name: /Details/ });
  await expect(row.getByLabel('Qty')).toBeFocused();
  await page.keyboard.type('2');
  await row.getByRole('button', { name: 'Proceed' }).tap();
  await expect(items).toContainText('Wall Fan');
  await user.click('Save');
  await expect(items).toContainText('No Records Found');
});
