/**
 * Moves the focus through a tree of links and groups: up and down, into a group and out of it, or to the next entry that
 * begins with the typed letter.
 */
export function moveInTree(event: KeyboardEvent): void {
  if (event.ctrlKey || event.altKey || event.metaKey) return;
  const here = event.target as HTMLElement;
  const entries = [...(event.currentTarget as HTMLElement).querySelectorAll<HTMLElement>('a, button')];
  const at = entries.indexOf(here);
  const isOpen = here.getAttribute('aria-expanded');
  const group = here.closest('ul')?.parentElement?.querySelector<HTMLElement>(':scope > button');

  const toggle = () => void here.click();
  const moves: Record<string, () => HTMLElement | null | void> = {
    ArrowDown: () => entries[at + 1],
    ArrowUp: () => entries[at - 1],
    Home: () => entries[0],
    End: () => entries.at(-1),
    ArrowRight: () => (isOpen === 'false' ? toggle() : isOpen ? entries[at + 1] : undefined),
    ArrowLeft: () => (isOpen === 'true' ? toggle() : group),
  };
  const letter = /^[\p{L}\d]$/u.test(event.key) && event.key.toLowerCase();
  const next = () =>
    [...entries.slice(at + 1), ...entries.slice(0, at)].find((entry) =>
      entry.textContent
        .trim()
        .toLowerCase()
        .startsWith(letter as string),
    );
  const move = letter ? next : moves[event.key];
  if (!move) return;
  event.preventDefault();
  move()?.focus();
}
