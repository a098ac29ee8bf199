import { signal, untracked, type WritableSignal } from '@angular/core';
import { bare, targets } from './bare.ts';

export { bare };

const proxies = new WeakMap<object, object>();

/**
 * Makes a record live: whatever reads one of its fields in a template or a computed value follows every later change
 * of it, however deep, and code may go on changing the record in place. Nested records and lists are handed out live.
 * Dates, promises and class instances inside a record are left alone; a class makes itself live by returning
 * `live(this)` from its constructor. Not for long report rows.
 */
export function live<T extends object>(record: T): T {
  if (targets.has(record)) return record;
  const known = proxies.get(record);
  if (known) return known as T;

  const version = signal(0);
  const proxy = new Proxy(record, {
    get(target, field, receiver) {
      const value = Reflect.get(target, field, receiver);
      if (typeof field === 'symbol' || (typeof value === 'function' && !Object.hasOwn(target, field))) return value;
      version();
      return isPlain(value) ? live(value) : value;
    },
    set(target, field, value, receiver) {
      const plain = bare(value);
      const before = (target as Record<PropertyKey, unknown>)[field];
      const grows = !Object.hasOwn(target, field);
      const viaSetter = !grows ? false : field in target;
      const done = Reflect.set(target, field, plain, viaSetter ? receiver : target);
      if (grows || !Object.is(before, plain)) bump(version);
      return done;
    },
    deleteProperty(target, field) {
      const done = Reflect.deleteProperty(target, field);
      bump(version);
      return done;
    },
    has(target, field) {
      version();
      return Reflect.has(target, field);
    },
    ownKeys(target) {
      version();
      return Reflect.ownKeys(target);
    },
  });
  proxies.set(record, proxy);
  targets.set(proxy, record);
  return proxy;
}

/** An independent copy of a record or list, nested records included; dates are kept. */
export function copy<T>(value: T): T {
  const plain = bare(value);
  if (Array.isArray(plain)) return plain.map(copy) as T;
  if (!isPlain(plain)) return plain;
  return Object.fromEntries(Object.entries(plain).map(([field, item]) => [field, copy(item)])) as T;
}

const bump = (version: WritableSignal<number>) => untracked(() => version.update((n) => n + 1));

function isPlain(value: unknown): value is object {
  if (value === null || typeof value !== 'object') return false;
  const kind = Object.getPrototypeOf(value);
  return kind === Object.prototype || kind === Array.prototype || kind === null;
}
