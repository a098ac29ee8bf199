/** What Tab stops at after an element, or before it. */
export function stopBeside(element: Element, side: 'after' | 'before'): HTMLElement | undefined {
  const wanted = side === 'after' ? Node.DOCUMENT_POSITION_FOLLOWING : Node.DOCUMENT_POSITION_PRECEDING;
  const stops = [
    ...element.ownerDocument.querySelectorAll<HTMLElement>('a, button, input, select, textarea, [tabindex]'),
  ];
  const isStop = (stop: HTMLElement) =>
    stop.tabIndex >= 0 &&
    !!(element.compareDocumentPosition(stop) & wanted) &&
    !element.contains(stop) &&
    !stop.closest('[inert], :disabled') &&
    stop.checkVisibility();
  return side === 'after' ? stops.find(isStop) : stops.findLast(isStop);
}

/** Hands a key that was kept back to what has the focus by now. */
export function typeAgain(event: KeyboardEvent): void {
  const target = document.activeElement;
  const { key, code, shiftKey, ctrlKey, altKey, metaKey } = event;
  const modifiers = { shiftKey, ctrlKey, altKey, metaKey };
  const again = new KeyboardEvent('keydown', { key, code, ...modifiers, bubbles: true, cancelable: true });
  if (target?.dispatchEvent(again) && !ctrlKey && !altKey && !metaKey) act(target, key, shiftKey);
}

/** Does what the browser would have done with a key: only real ones write, and only they move the focus. */
function act(target: Element, key: string, back: boolean): void {
  if (key === 'Tab') return stopBeside(target, back ? 'before' : 'after')?.focus();
  if (target instanceof HTMLSelectElement) return choose(target, key);
  if (!(target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) || target.readOnly) return;
  const { selectionStart: start, selectionEnd: end } = target;
  // Check boxes and the like hold no text.
  if (start === null || end === null) return;
  if (key.length === 1) target.setRangeText(key, start, end, 'end');
  else if (key === 'Backspace') target.setRangeText('', start === end ? Math.max(0, start - 1) : start, end, 'end');
  else return;
  target.dispatchEvent(new Event('input', { bubbles: true }));
}

/** A letter leads to the next entry of a list that begins with it, an arrow to the one beside. */
function choose(list: HTMLSelectElement, key: string): void {
  const entries = [...list.options];
  const at = list.selectedIndex;
  const following = [...entries.slice(at + 1), ...entries.slice(0, at + 1)];
  const begins = ({ text }: HTMLOptionElement) => text.trim().toLowerCase().startsWith(key.toLowerCase());
  const beside: Record<string, HTMLOptionElement | undefined> = {
    ArrowDown: entries[at + 1],
    ArrowUp: entries[at - 1],
  };
  const found = key.length === 1 ? following.find(begins) : beside[key];
  if (!found || found.selected) return;
  found.selected = true;
  for (const type of ['input', 'change']) list.dispatchEvent(new Event(type, { bubbles: true }));
}
