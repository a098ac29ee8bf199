import type { AppService } from '../../../core/session/app-service.ts';
import type { Data } from '../../../kit/data.ts';

/*
 * Saves whose answer has not come yet, as the device remembers them. A page may be closed or loaded anew before anybody knows
 * whether a voucher was stored. Whoever opens the next one reads it then, and enters nothing twice.
 */

/** A save that was sent: by whom, when, and from which page. */
interface Sent {
  person: string;
  since: number;
  /** Empty once the page is gone. */
  page: string;
}

/** Each has an entry of its own, so that no window overwrites what another one has noted at the same moment. */
const prefix = 'UnansweredSave ';
/** In milliseconds. Another window may still wait for its own answer. One that came to a sudden end does not say so. */
const patience = 60_000;
const longest = 7 * 86_400_000;
const thisPage = String(Math.random());

function read(): (Sent & { key: string })[] {
  return Object.keys(localStorage)
    .filter((name) => name.startsWith(prefix))
    .map((name) => ({ ...(parsed(localStorage.getItem(name)) as Sent), key: name.slice(prefix.length) }));
}

function parsed(text: string | null): Data {
  try {
    return JSON.parse(text ?? '') ?? {};
  } catch {
    return {};
  }
}

function write(key: string, sent: Sent): void {
  try {
    localStorage.setItem(prefix + key, JSON.stringify(sent));
  } catch {
    // A device without room saves all the same.
  }
}

/** Several people may use one device, and one person may keep several books. */
const nameOf = ({ SubDomain, BookName, User, IsAccountLogin, AccountID }: AppService): string =>
  [SubDomain, BookName, IsAccountLogin ? `account ${AccountID}` : User.UserID].join('/');

export const remember = (app: AppService, key: string): void =>
  write(key, { person: nameOf(app), since: Date.now(), page: thisPage });

export const forget = (key: string): void => localStorage.removeItem(prefix + key);

/** The saves of this person that no page waits for. Old ones will not arrive any more. */
export function leftBehind(app: AppService): { key: string; isOld: boolean }[] {
  const all = read().map((sent) => ({ ...sent, age: Date.now() - sent.since }));
  for (const { key, age } of all) if (!(age < longest)) forget(key);
  return all
    .filter(({ person, page, age }) => person === nameOf(app) && (!page || page === thisPage || age > patience))
    .map(({ key, age }) => ({ key, isOld: age > patience }));
}

addEventListener('pagehide', () => {
  for (const { key, ...sent } of read()) if (sent.page === thisPage) write(key, { ...sent, page: '' });
});
