import type { PDFPageProxy } from 'pdfjs-dist';

/** Dots of the printed picture for each of the document's points: about 200 to the inch. */
const sharpness = 2.8;

/** Prints pages as pictures from a frame of their own, so that nothing of the screen is printed with them. */
export async function printPages(pages: readonly PDFPageProxy[]): Promise<void> {
  const frame = document.createElement('iframe');
  frame.style.cssText = 'position: fixed; width: 0; height: 0; border: 0';
  frame.setAttribute('aria-hidden', 'true');
  // Some browsers put the frame's own document in place only now, after that of the first moment.
  const ready = new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
  document.body.append(frame);
  try {
    await ready;
    const { document: paper, window } = { document: frame.contentDocument!, window: frame.contentWindow! };
    const { width, height } = pages[0].getViewport({ scale: 1 });
    const style = paper.createElement('style');
    // A picture as high as its page is a hair too high for it once all is rounded, and takes a second, empty sheet.
    style.textContent = `@page { size: ${width}pt ${height}pt; margin: 0 } body { margin: 0 }
      img { display: block; width: 100%; aspect-ratio: ${width} / ${height - 1}; break-after: page }`;
    paper.head.append(style);
    for (const page of pages) {
      const viewport = page.getViewport({ scale: sharpness });
      const canvas = document.createElement('canvas');
      Object.assign(canvas, { width: viewport.width, height: viewport.height });
      await page.render({ canvas, viewport, intent: 'print' }).promise;
      const picture = paper.createElement('img');
      picture.src = canvas.toDataURL();
      await picture.decode();
      paper.body.append(picture);
    }
    const printed = new Promise((resolve) => window.addEventListener('afterprint', resolve, { once: true }));
    window.focus();
    window.print();
    await printed;
  } finally {
    frame.remove();
  }
}
