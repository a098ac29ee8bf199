import { inject, DOCUMENT } from '@angular/core';
import { type KeyLayer, LAYER } from '../keys.ts';

/**
 * Keeps what is typed while a dialog loads, and hands it to the dialog's focused editor when it is released. Without
 * this, fast typists lose letters between the key that opens a search and the search's own box. The key `leaves` acts at
 * once and takes back what was typed before it.
 */
export function heldKeys(document: Document, layer: KeyLayer, leaves?: string): { release(): void } {
  const held: KeyboardEvent[] = [];
  const hold = (event: KeyboardEvent) => {
    if (event.key === leaves) {
      held.length = 0;
      return stop();
    }
    event.preventDefault();
    event.stopImmediatePropagation();
    held.push(event);
  };
  const stop = () => {
    document.removeEventListener('keydown', hold, { capture: true });
    layer.holds.delete(hold);
  };
  document.addEventListener('keydown', hold, { capture: true });
  layer.holds.add(hold);
  return {
    release() {
      stop();
      for (const event of held.splice(0)) {
        const target = document.activeElement;
        const { key, code, shiftKey, ctrlKey, altKey, metaKey } = event;
        const modifiers = { shiftKey, ctrlKey, altKey, metaKey };
        const again = new KeyboardEvent('keydown', { key, code, ...modifiers, bubbles: true, cancelable: true });
        if (target?.dispatchEvent(again) && !ctrlKey && !altKey && !metaKey) write(target, key);
      }
    },
  };
}

/** Does what the browser would have done with a key: only real ones write. */
function write(target: Element, key: string): void {
  if (!(target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) || target.readOnly) return;
  const { selectionStart: start, selectionEnd: end } = target;
  // Check boxes and the like hold no text.
  if (start === null || end === null) return;
  if (key.length === 1) target.setRangeText(key, start, end, 'end');
  else if (key === 'Backspace') target.setRangeText('', start === end ? Math.max(0, start - 1) : start, end, 'end');
  else return;
  target.dispatchEvent(new Event('input', { bubbles: true }));
}

/** Waits until the dialog that is being made has what it shows. What is typed meanwhile reaches it afterwards, Enter included. */
export async function typingAhead(work: Promise<unknown>): Promise<void> {
  const held = heldKeys(inject(DOCUMENT), inject(LAYER), 'Escape');
  await work.finally(() => held.release());
}
