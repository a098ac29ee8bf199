/** Browsers forget what was typed into a list after a second, too. */
const pause = 1000;

/** The letters that somebody has typed into a list one after the other. */
let typed: { list?: HTMLSelectElement; text: string; last: number } = { text: '', last: 0 };

/** Chooses an entry as a person does: the page hears of it. */
export function chooseEntry(list: HTMLSelectElement, entry: HTMLOptionElement | undefined): void {
  if (!entry || entry.selected) return;
  entry.selected = true;
  for (const type of ['input', 'change']) list.dispatchEvent(new Event(type, { bubbles: true }));
}

/**
 * Letters lead to the entry that begins with all of them, and the same one again to the next such entry. Browsers do that as
 * well, but they know nothing of letters that had to wait: half a word would choose something else. Answers whether the
 * key belongs to a word.
 */
export function typeAhead(list: HTMLSelectElement, { key, timeStamp }: KeyboardEvent): boolean {
  const isNew = typed.list !== list || timeStamp - typed.last > pause;
  // A blank by itself opens the list.
  if (key.length > 1 || (isNew && key === ' ')) return false;
  const text = (isNew ? '' : typed.text) + key.toLowerCase();
  typed = { list, text, last: timeStamp };
  const isSame = [...text].every((letter) => letter === text[0]);
  const entries = [...list.options];
  const from = list.selectedIndex + Number(isSame);
  const begins = ({ text: name }: HTMLOptionElement) =>
    name
      .trim()
      .toLowerCase()
      .startsWith(isSame ? key.toLowerCase() : text);
  chooseEntry(list, [...entries.slice(from), ...entries.slice(0, from)].find(begins));
  return true;
}
