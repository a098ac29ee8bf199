/** Puts an open popup at the right of what it belongs to; where the window ends, at its left or over it. */
export function placeAside(anchor: Element, popup: HTMLElement): void {
  const { left, right, top } = anchor.getBoundingClientRect();
  const { offsetWidth, offsetHeight, style } = popup;
  const fits = right + offsetWidth < innerWidth;
  style.left = `${fits ? right : Math.max(4, left - offsetWidth)}px`;
  style.top = `${Math.max(4, Math.min(top - 5, innerHeight - offsetHeight - 4))}px`;
}

/** Puts an open popup under what it belongs to, or above it where the window ends. */
export function placeBeside(anchor: Element, popup: HTMLElement, gap = 0): void {
  const { left, top, bottom } = anchor.getBoundingClientRect();
  const { offsetWidth, offsetHeight, style } = popup;
  const fits = bottom + offsetHeight + gap < innerHeight;
  style.left = `${Math.max(4, Math.min(left, innerWidth - offsetWidth - 4))}px`;
  style.top = `${Math.max(4, fits ? bottom + gap : top - offsetHeight - gap)}px`;
}
