/**
 * A click into a box marks its text, so that what is typed then replaces it. Call this for `mouseup` and for `click`: the
 * browser drops the marks of a marked text between the two. A part that was marked by dragging stays.
 */
export function markClicked(event: MouseEvent, box: HTMLInputElement): void {
  const { selectionStart: start, selectionEnd: end, value } = box;
  if (event.type === 'click' && start === end) box.select();
  else if (event.type === 'mouseup' && end! - start! === value.length) event.preventDefault();
}
