import { chooseEntry, typeAhead } from './type-ahead.ts';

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

/** Browsers have an editor report at its end what a person typed, but not what a script wrote for him. */
const report = ({ target }: Event) => target!.dispatchEvent(new Event('change', { bubbles: true }));

/** Hands a key that was kept back to what has the focus by now. */
export function typeAgain(event: KeyboardEvent): void {
  const target = document.activeElement;
  const { key, code, shiftKey, ctrlKey, altKey, metaKey } = event;
  const modifiers = { shiftKey, ctrlKey, altKey, metaKey };
  const again = new KeyboardEvent('keydown', { key, code, ...modifiers, bubbles: true, cancelable: true });
  if (target?.dispatchEvent(again) && !ctrlKey && !altKey && !metaKey) act(target, event);
}

/** Does what the browser would have done with a key: only real ones write, and only they move the focus. */
function act(target: Element, event: KeyboardEvent): void {
  const { key, shiftKey } = event;
  if (key === 'Tab') return stopBeside(target, shiftKey ? 'before' : 'after')?.focus();
  if (target instanceof HTMLSelectElement) {
    const step = { ArrowDown: 1, ArrowUp: -1 }[key];
    return step ? chooseEntry(target, target.options[target.selectedIndex + step]) : void typeAhead(target, event);
  }
  // Formatted texts and addresses for letters do not tell where their cursor is.
  const isHidden = (target as HTMLElement).isContentEditable || target.matches('input[type=email]:not([readonly])');
  if (isHidden && key.length === 1) return void document.execCommand('insertText', false, key);
  if (!(target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) || target.readOnly) return;
  const { selectionStart: start, selectionEnd: end } = target;
  // Check boxes and the like hold no text.
  if (start === null || end === null) return;
  const isFull = start === end && target.maxLength >= 0 && target.value.length >= target.maxLength;
  if (key.length === 1 && !isFull) target.setRangeText(key, start, end, 'end');
  else if (key === 'Backspace') target.setRangeText('', start === end ? Math.max(0, start - 1) : start, end, 'end');
  else return;
  target.dispatchEvent(new Event('input', { bubbles: true }));
  target.addEventListener('blur', report, { once: true });
}
