/**
 * Keeps what is typed while a dialog loads, and hands it to the dialog's focused editor when it is released. Without
 * this, fast typists lose letters between the key that opens a search and the search's own box.
 */
export function heldKeys(document: Document): { release(): void } {
  const held: KeyboardEvent[] = [];
  const hold = (event: KeyboardEvent) => {
    event.preventDefault();
    event.stopImmediatePropagation();
    held.push(event);
  };
  document.addEventListener('keydown', hold, { capture: true });
  return {
    release() {
      document.removeEventListener('keydown', hold, { capture: true });
      for (const { key, code, shiftKey, ctrlKey, altKey, metaKey } of held.splice(0)) {
        const target = document.activeElement;
        if (key.length === 1 && !ctrlKey && !metaKey && !altKey) {
          if (!(target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement)) continue;
          target.setRangeText(key, target.selectionStart ?? 0, target.selectionEnd ?? 0, 'end');
          target.dispatchEvent(new Event('input', { bubbles: true }));
        } else {
          target?.dispatchEvent(
            new KeyboardEvent('keydown', {
              key,
              code,
              shiftKey,
              ctrlKey,
              altKey,
              metaKey,
              bubbles: true,
              cancelable: true,
            }),
          );
        }
      }
    },
  };
}

/** Waits until a dialog has what it shows. What is typed meanwhile reaches it afterwards, Enter included. */
export async function typingAhead(document: Document, work: Promise<unknown>): Promise<void> {
  const held = heldKeys(document);
  await work.finally(() => held.release());
}
