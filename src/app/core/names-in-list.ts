/** No name has as many commas. To try all that a list of a thousand towns could be read as would take minutes. */
const mostParts = 50;

/**
 * The names in a list such as "Madurai, Theni". A name may hold commas itself: of those that a list can be read as, the longest that
 * exists is meant.
 */
export function namesInList(list: string, exists: (name: string) => boolean): string[] {
  const parts = list.split(', ');
  const names: string[] = [];
  while (parts.length) {
    let length = Math.min(parts.length, mostParts);
    while (length > 1 && !exists(parts.slice(0, length).join(', '))) length--;
    names.push(parts.splice(0, length).join(', '));
  }
  return names;
}
