/** Elements that got their title here. */
const told = new WeakSet<HTMLElement>();

/** Has the browser tell a text in whole that its place cuts short, when the mouse rests on it. */
export function tellCutTexts(document: Document): void {
  document.addEventListener('mouseover', (event) => {
    let element = event.target as HTMLElement;
    // Some cells have an empty box over their text, which hears what is typed.
    if (element.matches('.ear')) element = element.parentElement!;
    if (getComputedStyle(element).textOverflow !== 'ellipsis' || (element.title && !told.has(element))) return;
    const text = element instanceof HTMLInputElement ? element.value : element.textContent.trim();
    element.title = element.scrollWidth > element.clientWidth ? text : '';
    told.add(element);
  });
}
