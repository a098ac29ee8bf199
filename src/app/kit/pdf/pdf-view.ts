import download from '@material-design-icons/svg/filled/download.svg';
import zoomIn from '@material-design-icons/svg/filled/zoom_in.svg';
import zoomOut from '@material-design-icons/svg/filled/zoom_out.svg';
import {
  Component,
  DestroyRef,
  type ElementRef,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
  ViewEncapsulation,
} from '@angular/core';
import type { PDFDocumentLoadingTask, PDFPageProxy } from 'pdfjs-dist';
import { addIcons, Icon } from '../icon.ts';
import { printPages } from './print.ts';

addIcons({ download, zoomIn, zoomOut });

/** The build for browsers of the last two years; the usual one knows only the newest. */
const reader = () => import('pdfjs-dist/legacy/build/pdf.mjs');

/**
 * Where the reader finds the code of its thread. It would ask for that only once by itself: where it got lost, no document opened until the
 * page was reloaded.
 */
async function threadCode(): Promise<string> {
  const reply = await fetch('pdf.worker.min.mjs');
  if (!reply.ok) throw new Error(reply.statusText);
  return URL.createObjectURL(await reply.blob());
}

const steps = [0.5, 0.75, 1, 1.25, 1.5, 2, 3];

/** Shows a PDF file: its pages under each other, with text that can be selected and found. */
@Component({
  selector: 'kit-pdf-view',
  imports: [Icon],
  template: `
    <div class="bar" role="toolbar" aria-label="Document">
      <span>{{ pages().length }} {{ pages().length === 1 ? 'page' : 'pages' }}</span>
      <button type="button" class="button" aria-label="Zoom out" (click)="zoom(-1)"><kit-icon name="zoomOut" /></button>
      <span>{{ percent() }}</span>
      <button type="button" class="button" aria-label="Zoom in" (click)="zoom(1)"><kit-icon name="zoomIn" /></button>
      <a class="button" aria-label="Download" download [href]="src()"><kit-icon name="download" /></a>
    </div>
    <div #sheet class="sheet" tabindex="0" autofocus role="document" aria-label="Pages"></div>
  `,
  styleUrl: './pdf-view.css',
  // The pages are drawn by hand, outside the template.
  encapsulation: ViewEncapsulation.None,
})
export class PdfView {
  readonly src = input.required<string>();
  /** All pages are drawn. */
  readonly loaded = output();
  /** The file can't be read, or one of its pages can't be drawn. */
  readonly failed = output();

  private readonly sheet = viewChild.required<ElementRef<HTMLElement>>('sheet');
  protected readonly pages = signal<PDFPageProxy[]>([]);
  private readonly scale = signal(0);
  private readonly life = inject(DestroyRef);
  private task?: PDFDocumentLoadingTask;
  /** Ends once the pages are there, or it is told that they can't be. */
  private reading?: Promise<void>;
  private printing?: Promise<void>;

  constructor() {
    effect(() => void (this.reading = this.load(this.src())));
    effect(() => void this.draw(this.pages(), this.scale()));
    this.life.onDestroy(() => this.task?.destroy());
  }

  protected percent(): string {
    return `${Math.round(this.scale() * 100)}%`;
  }

  private async load(src: string): Promise<void> {
    const { getDocument, GlobalWorkerOptions } = await reader();
    void this.task?.destroy();
    try {
      GlobalWorkerOptions.workerSrc ||= await threadCode();
      if (this.life.destroyed) return;
      this.task = getDocument({ url: src });
      const file = await this.task.promise;
      const pages = await Promise.all(Array.from({ length: file.numPages }, (_, index) => file.getPage(index + 1)));
      const room = this.sheet().nativeElement.clientWidth - 24;
      this.scale.set(Math.min(1.5, room / pages[0].getViewport({ scale: 1 }).width));
      this.pages.set(pages);
    } catch {
      if (src === untracked(this.src)) this.fail();
    }
  }

  protected zoom(direction: 1 | -1): void {
    const next =
      direction > 0 ? steps.find((step) => step > this.scale()) : steps.findLast((step) => step < this.scale());
    this.scale.set(next ?? this.scale());
  }

  /** Whoever has closed the view meanwhile needs no word of it. */
  private fail(): void {
    if (!this.life.destroyed) this.failed.emit();
  }

  private async draw(pages: readonly PDFPageProxy[], scale: number): Promise<void> {
    if (!pages.length) return;
    try {
      const sheets = await Promise.all(pages.map((page) => drawPage(page, scale)));
      if (scale !== untracked(this.scale)) return;
      const first = !this.sheet().nativeElement.childElementCount;
      this.sheet().nativeElement.replaceChildren(...sheets);
      if (first) this.loaded.emit();
    } catch {
      this.fail();
    }
  }

  /**
   * Sends the whole document to the printer as soon as it is read, and once, however often that is asked meanwhile. Ends when the
   * browser's print dialog has closed.
   */
  print(): Promise<void> {
    const send = async () => {
      await this.reading;
      if (this.pages().length) await printPages(this.pages());
    };
    return (this.printing ??= send().finally(() => (this.printing = undefined)));
  }
}

/** The picture of a page, beneath its invisible words. */
async function drawPage(page: PDFPageProxy, scale: number): Promise<HTMLElement> {
  const { TextLayer } = await reader();
  const viewport = page.getViewport({ scale });
  const sharpness = devicePixelRatio || 1;
  const canvas = document.createElement('canvas');
  canvas.width = viewport.width * sharpness;
  canvas.height = viewport.height * sharpness;
  const text = document.createElement('div');
  text.className = 'text';
  const frame = document.createElement('div');
  frame.className = 'page';
  frame.style.cssText = `width: ${viewport.width}px; height: ${viewport.height}px; --total-scale-factor: ${scale}`;
  frame.append(canvas, text);
  await page.render({ canvas, viewport, transform: [sharpness, 0, 0, sharpness, 0, 0] }).promise;
  await new TextLayer({ textContentSource: page.streamTextContent(), container: text, viewport }).render();
  return frame;
}
