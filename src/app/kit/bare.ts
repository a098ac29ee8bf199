/** The records behind live ones. `live` enters them; see there. */
export const targets = new WeakMap<object, object>();

/** The record behind a live one, for code that must not follow changes, needs the fastest reads, or also runs on the server. */
export const bare = <T>(value: T): T =>
  value !== null && typeof value === 'object' ? ((targets.get(value) as T | undefined) ?? value) : value;
