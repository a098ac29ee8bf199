import { bare } from '../../kit/live.ts';
import type { Data } from '../../kit/data.ts';
import { businessZone } from '../business-zone.ts';
import type { AppService } from '../session/app-service.ts';

/** Posts one operation and answers its reply as it came. Rejects on an HTTP error, a lost connection or a broken reply. */
export async function post(app: AppService, path: string, keys: Data): Promise<any> {
  const body = app.getDefaultHTTPParam();
  for (const [key, value] of Object.entries(keys))
    body[key] = key.endsWith('JSON') && value && typeof value === 'object' ? toJson(value) : value;
  app.log(`api/${path}`);
  return answer(
    await fetch(`${app.API_ENDPOINT}api/${path}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json; charset=utf-8' },
      credentials: 'omit',
      body: toJson(body),
    }),
  );
}

export function answer(response: Response): Promise<any> {
  if (!response.ok) throw new Error(`${response.url}: ${response.status}`);
  return response.json();
}

/**
 * A moment travels as a UTC instant. A calendar day, which an editor holds as local midnight and a period as its last
 * millisecond, travels as that of the business, so that the server finds the same day wherever the person sits.
 */
export function toJson(value: unknown): string {
  return JSON.stringify(value, function (this: Data, key, item) {
    const date = typeof item === 'string' && this[key];
    if (date instanceof Date) return isDayEdge(date) ? businessTime(date).toISOString() : item;
    // Reading through live records would take ten times as long.
    return bare(item);
  });
}

const isDayEdge = (date: Date) => ['0:0:0.0', '23:59:59.999'].includes(clock(date));

const clock = (date: Date) => `${date.getHours()}:${date.getMinutes()}:${date.getSeconds()}.${date.getMilliseconds()}`;

const businessClock = new Intl.DateTimeFormat('en-US', { timeZone: businessZone, timeZoneName: 'longOffset' });

/** The moment at which the business's clocks show what the person's clock shows at this one. */
function businessTime(date: Date): Date {
  const shown = new Date(date.getTime() - date.getTimezoneOffset() * 60_000);
  const offset = /([+-])(\d\d):(\d\d)/.exec(businessClock.formatToParts(shown).at(-1)!.value);
  if (!offset) return shown;
  const minutes = (Number(offset[2]) * 60 + Number(offset[3])) * (offset[1] === '-' ? -1 : 1);
  return new Date(shown.getTime() - minutes * 60_000);
}
