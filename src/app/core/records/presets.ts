import type { Data } from '../../kit/data.ts';

/**
 * What a new record starts with. A record class is a function that makes a new record: nested records and lists are
 * never shared between two of them, and a field without a preset does not exist until somebody sets it.
 */
const each = <Text extends string, T>(names: Text, value: () => T) => {
  const record = {} as Record<string, T>;
  for (const name of apart(names)) record[name] = value();
  return record as Record<Names<Text>, T>;
};

/** The names in a text. New records are made all the time, so each text is taken apart only once. */
const apart = (text: string): string[] => {
  const names = known.get(text) ?? text.trim().split(/\s+/);
  known.set(text, names);
  return names;
};
const known = new Map<string, string[]>();

/** The names in a text, so that the compiler knows every field that is preset. */
type Names<Text extends string, Found extends string = never> = Text extends `${infer Name} ${infer Rest}`
  ? Names<Rest, Found | Word<Name>>
  : Exclude<Found | Word<Text>, ''>;
type Word<Name extends string> = Name extends `${infer BeforeLineEnd}\n` ? BeforeLineEnd : Name;

/** The names themselves. */
export const names = <Text extends string>(text: Text) => Object.keys(each(text, () => true)) as Names<Text>[];

export const off = <Text extends string>(names: Text) => each(names, () => false);
/** Each of these fields with the same value. */
export const all = <Text extends string, T extends string>(value: T, names: Text) => each(names, () => value);
export const on = <Text extends string>(names: Text) => each(names, () => true);
export const zero = <Text extends string>(names: Text) => each(names, () => 0);
export const blank = <Text extends string>(names: Text) => each(names, () => '');
export const lists = <Text extends string>(names: Text) => each(names, (): Data[] => []);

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
