/** Puts an open popup under what it belongs to, or above it where the window ends. */
export function placeBeside(anchor: Element, popup: HTMLElement, gap = 0): void {
  const { left, top, bottom } = anchor.getBoundingClientRect();
  const { offsetWidth, offsetHeight, style } = popup;
  const fits = bottom + offsetHeight + gap < innerHeight;
  style.left = `${Math.max(4, Math.min(left, innerWidth - offsetWidth - 4))}px`;
  style.top = `${Math.max(4, fits ? bottom + gap : top - offsetHeight - gap)}px`;
}
