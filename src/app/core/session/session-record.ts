import type { Data } from '../../kit/data.ts';

const key = 'SessionData';

/** The stored session; null when there is none or its text can't be read. */
export function readSession(): Data | null {
  try {
    const record = JSON.parse(localStorage.getItem(key) ?? 'null');
    return record !== null && typeof record === 'object' && !Array.isArray(record) ? record : null;
  } catch {
    return null;
  }
}

export function writeSession(record: Data | null): void {
  try {
    localStorage.setItem(key, JSON.stringify(record));
  } catch {
    // Storage is full or switched off: the session lives on in this window alone.
  }
}
