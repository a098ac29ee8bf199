/** A record as the server knows it: the fields named in its type, and whatever else the server sends along. */
export type Data = Record<string, any>;

/** A field name in words: "AccountGroupName" reads "Account Group Name", "HSNCode" "HSN Code", "Age1" "Age 1". */
export function words(field: string): string {
  return field
    .slice(field.lastIndexOf('.') + 1)
    .replace(/(?<=[a-z\d])(?=[A-Z])|(?<=[A-Z])(?=[A-Z][a-z])|(?<=[A-Za-z])(?=\d)/g, ' ');
}

/** Joins the first of some texts, and says how many more there are. */
export const joinFirst = (texts: readonly string[], most: number): string =>
  texts.slice(0, most).join(', ') + (texts.length > most ? ` and ${texts.length - most} more` : '');

/** The value at a path such as "TDTO.VouDate"; undefined where the path leads nowhere. */
export function read(record: Data | null | undefined, path: string): any {
  // Long reports ask for millions of plain fields.
  if (!path.includes('.')) return record?.[path];
  let value: any = record;
  for (const field of path.split('.')) value = value?.[field];
  return value;
}

/**
 * A record with these fields and no values, for reports to copy for each of many rows. An object that gets dozens of fields one by
 * one becomes a table in which each is searched. Copies of a record that was read as a whole stay plain: they are written, read
 * and turned into text in a third of the time.
 */
export const blankOf = (fields: Iterable<string>): Data =>
  JSON.parse(JSON.stringify(Object.fromEntries([...fields].map((field) => [field, null]))));

/** Sets the value at a path, making the records on the way that are missing. */
export function write(record: Data, path: string, value: unknown): void {
  const fields = path.split('.');
  const last = fields.pop()!;
  let target = record;
  for (const field of fields) target = target[field] ??= {};
  target[last] = value;
}

/** Whether people may choose an entry of a list. One that is inactive only keeps its name where older records have it. */
export const isOffered = (entry: Data): boolean => !isOn(entry?.IsInactive);

/** Flags arrive as true, 1, "1", "true" or not at all. */
export const isOn = (flag: unknown): boolean =>
  flag === true || flag === 1 || flag === '1' || (typeof flag === 'string' && flag.toLowerCase() === 'true');

/** Nothing typed, nothing chosen, or 0. */
export const isEmpty = (value: unknown): boolean => {
  if (typeof value === 'string') return !value.trim();
  return Array.isArray(value) ? !value.length : !value;
};
