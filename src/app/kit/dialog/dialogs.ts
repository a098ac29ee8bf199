import {
  ApplicationRef,
  createComponent,
  DOCUMENT,
  EnvironmentInjector,
  inject,
  Injector,
  Service,
} from '@angular/core';
import { KeyLayer, Keys, LAYER } from '../keys.ts';
import { DialogFrame } from './dialog-frame.ts';
import { DIALOG, type DialogHandle, type DialogKind } from './dialog.ts';

/** Opens dialogs. Every close but Proceed answers undefined, so a caller changes nothing unless it got an answer. */
@Service()
export class Dialogs {
  private readonly application = inject(ApplicationRef);
  private readonly environment = inject(EnvironmentInjector);
  private readonly document = inject(DOCUMENT);
  private readonly keys = inject(Keys);
  private readonly loading = new Set<DialogKind<any, any>>();

  /**
   * Opens a dialog and waits for its end. What is typed while it loads reaches its first editor. Afterwards the focus
   * returns to where it was, before the caller goes on, so that the caller may put it elsewhere. A dialog that was opened
   * by typing gets what was `typed`, and the keys since.
   */
  async open<In, Out>(kind: DialogKind<In, Out>, data: In, typed?: string): Promise<Out | undefined> {
    // The second click of a double click, or the next word of somebody who dictates.
    if (this.loading.has(kind) && !kind.message) {
      if (typed) this.keys.waiting.addText(typed);
      return undefined;
    }
    const layer = new KeyLayer(kind.message);
    layer.isBeside = !!kind.sheet;
    this.keys.open(layer);
    if (typed) this.keys.waiting.putBefore(typed);
    else if (!kind.expected) this.keys.forget();
    const release = this.keys.waiting.hold();
    try {
      this.loading.add(kind);
      const content = await kind.load();
      // What led here may have given the person's cell another editor: the focus has to be in the new one.
      this.application.tick();
      const before = this.document.activeElement as HTMLElement | null;
      return await new Promise<Out | undefined>((resolve) => {
        const handle: DialogHandle<In, Out> = {
          data,
          proceed: (answer) => end(answer, kind.agrees?.(answer, data) ?? true),
          cancel: () => end(undefined, false),
          title: (text) => frame.setInput('title', text),
        };
        const elementInjector = Injector.create({
          providers: [
            { provide: DIALOG, useValue: handle },
            { provide: LAYER, useValue: layer },
          ],
          parent: this.environment,
        });
        const others = kind.sheet ? [] : [...this.document.body.children];
        const beneath = others.filter((element) => !element.matches('[inert], kit-overlays'));
        const frame = createComponent(DialogFrame, { environmentInjector: this.environment, elementInjector });
        const end = (answer: Out | undefined, isAgreed: boolean) => {
          if (frame.hostView.destroyed) return;
          this.keys.close(layer, isAgreed);
          for (const element of beneath) element.removeAttribute('inert');
          frame.destroy();
          before?.focus({ preventScroll: true });
          resolve(answer);
        };
        frame.setInput('title', typeof kind.title === 'function' ? kind.title(data) : kind.title);
        frame.setInput('size', kind.size);
        frame.setInput('message', !!kind.message);
        frame.setInput('sheet', !!kind.sheet);
        frame.setInput('content', content);
        this.document.body.append(frame.location.nativeElement);
        for (const element of beneath) element.setAttribute('inert', '');
        this.application.attachView(frame.hostView);
        frame.changeDetectorRef.detectChanges();
        if (handle.start) handle.start();
        else frame.instance.focusFirst();
        // A word that was begun in the old editor ends there when the focus leaves it. It belongs to this dialog as well.
        this.loading.delete(kind);
        if (kind.expected === false && !typed) void this.keys.forgetUntilShown(layer);
        release();
      });
    } finally {
      this.loading.delete(kind);
      this.keys.close(layer);
      release();
    }
  }
}
