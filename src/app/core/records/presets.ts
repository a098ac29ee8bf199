/**
 * What a new record starts with. A record class is a function that makes a new record: nested records and lists are
 * never shared between two of them, and a field without a preset does not exist until somebody sets it.
 */
const each = <T>(names: string, value: (name: string) => T): Record<string, T> =>
  Object.fromEntries(
    names
      .trim()
      .split(/\s+/)
      .map((name) => [name, value(name)]),
  );

export const off = (names: string) => each(names, () => false);
export const on = (names: string) => each(names, () => true);
export const zero = (names: string) => each(names, () => 0);
export const blank = (names: string) => each(names, () => '');
export const lists = (names: string) => each(names, (): unknown[] => []);

/** `AccountCustom1` to `AccountCustom20` and families like it. */
export const numbered = <T>(
  name: string,
  count: number,
  value: (number: number) => T,
  ending = '',
): Record<string, T> =>
  Object.fromEntries(Array.from({ length: count }, (_, n) => [`${name}${n + 1}${ending}`, value(n + 1)]));

/** A calendar day or moment: the server's text, or what an editor made of it. */
export type Day = string | Date | null;
