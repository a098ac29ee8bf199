import type { BarcodeFormat } from 'barcode-detector/ponyfill';

/** The kinds of codes, by the names that their users know. */
export const formats = {
  code_128: 'Code 128 1D format.',
  data_matrix: 'Data Matrix 2D barcode format.',
  ean_13: 'EAN-13 1D format.',
  ean_8: 'EAN-8 1D format.',
  itf: 'ITF (Interleaved Two of Five) 1D format.',
  qr_code: 'QR Code 2D barcode format.',
  databar: 'RSS 14',
} satisfies { [Format in BarcodeFormat]?: string };

export type Format = keyof typeof formats;

/** Frames without a code after which the same code counts as shown again. */
const away = 10;

/** Finds codes in a live picture. One that is held before the camera is told once. */
export class CodeReader {
  private held = '';
  private missed = 0;

  /** Reads until it is told to end. What takes a code may take its time: nothing is read meanwhile. */
  async read(
    video: HTMLVideoElement,
    looked: readonly Format[],
    take: (code: string) => Promise<unknown>,
    ending: AbortSignal,
  ): Promise<void> {
    const { BarcodeDetector, prepareZXingModule } = await import('barcode-detector/ponyfill');
    // The compiled reader lies beside the program. Unless told so, the package would fetch it from elsewhere.
    prepareZXingModule({ overrides: { locateFile: (file: string) => new URL(file, document.baseURI).href } });
    const detector = new BarcodeDetector({ formats: [...looked] });
    while (!ending.aborted) {
      if (video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA) {
        const [code] = await detector.detect(video);
        if (!ending.aborted && this.isNew(code?.rawValue)) await take(code.rawValue);
      }
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
  }

  private isNew(code: string | undefined): boolean {
    if (!code) {
      if (++this.missed >= away) this.held = '';
      return false;
    }
    this.missed = 0;
    if (code === this.held) return false;
    this.held = code;
    return true;
  }
}
