import { DestroyRef, DOCUMENT, inject, InjectionToken, Service } from '@angular/core';
import { Busy } from './busy.ts';

/** What each key does, by the key's name ("F10", "PageDown", "Escape", "Alt+N"). */
export type KeyMap = Record<string, () => unknown>;

/** The keys of one dialog, or of the page beneath all dialogs. */
export class KeyLayer {
  readonly maps: KeyMap[] = [];
  /** Whoever keeps the keys until the dialog can hear them. */
  readonly holds = new Set<unknown>();
  /** Message boxes are heard even while the page is covered: they stand above the cover. */
  readonly aboveCover: boolean;

  constructor(aboveCover = false) {
    this.aboveCover = aboveCover;
  }

  action(key: string): (() => unknown) | undefined {
    return this.maps.findLast((map) => key in map)?.[key];
  }
}

/** The layer in which a component stands; a dialog provides its own. */
export const LAYER = new InjectionToken<KeyLayer>('key layer', { factory: () => inject(Keys).page });

/**
 * The one place that hears command keys. Only the topmost dialog or the page gets them, nothing beneath it, and nobody
 * while the page is covered. Function keys and page keys come before any editor; the others act only when the editor
 * left them alone. Call `useKeys` to take part.
 */
@Service()
export class Keys {
  readonly page = new KeyLayer();
  private readonly layers = [this.page];
  private readonly busy = inject(Busy);
  private readonly document = inject(DOCUMENT);

  constructor() {
    const window = this.document.defaultView!;
    window.addEventListener('keydown', (event) => this.before(event), { capture: true });
    window.addEventListener('keydown', (event) => this.after(event));
  }

  open(layer: KeyLayer): void {
    this.layers.push(layer);
  }

  close(layer: KeyLayer): void {
    const at = this.layers.indexOf(layer);
    if (at > 0) this.layers.splice(at, 1);
  }

  private before(event: KeyboardEvent): void {
    if (this.busy.covered() && !this.layers.at(-1)!.aboveCover) {
      event.preventDefault();
      event.stopImmediatePropagation();
    } else if (this.layers.at(-1)!.holds.size) return;
    else if (/^(F\d+|Page(Up|Down))$/.test(event.key) || event.altKey || event.ctrlKey || event.metaKey) {
      this.run(event);
    }
  }

  private after(event: KeyboardEvent): void {
    if (!event.defaultPrevented) this.run(event);
  }

  private run(event: KeyboardEvent): void {
    const key = `${event.ctrlKey || event.metaKey ? 'Ctrl+' : ''}${event.altKey ? 'Alt+' : ''}${event.key}`;
    const action = this.layers.at(-1)!.action(key);
    // A dialog without a command for them scrolls by the page keys.
    if (!action && (/Page/.test(key) || !this.layers.some((layer) => layer.action(key)))) return;
    // The browser's own action must not run either: F5 would reload the page.
    event.preventDefault();
    event.stopImmediatePropagation();
    if (!action || event.repeat) return;
    commitFocused(this.document);
    action();
  }
}

/** Registers keys for as long as the calling component lives. Call it where `inject` may be called. */
export function useKeys(map: KeyMap): void {
  const layer = inject(LAYER);
  inject(Keys);
  layer.maps.push(map);
  inject(DestroyRef).onDestroy(() => layer.maps.splice(layer.maps.indexOf(map), 1));
}

/** Makes the focused editor report what was typed into it, as leaving it would. Editors report a text only once. */
export function commitFocused(document: Document): void {
  const editor = document.activeElement;
  // A check box has said everything with its click; another change would take it back.
  if (editor?.matches('input:not([type=checkbox]), textarea, select'))
    editor.dispatchEvent(new Event('change', { bubbles: true }));
}
