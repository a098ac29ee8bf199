import type { Data } from '../../kit/data.ts';
import { businessZone } from '../settings.ts';
import type { AppService } from '../session/app-service.ts';

/** Posts one operation and answers its reply as it came. Rejects on an HTTP error, a lost connection or a broken reply. */
export async function post(app: AppService, path: string, keys: Data): Promise<any> {
  const body = app.getDefaultHTTPParam();
  for (const [key, value] of Object.entries(keys)) {
    if (value !== undefined) body[key] = key.endsWith('JSON') && typeof value !== 'string' ? toJson(value) : value;
  }
  const reply = await fetch(`${app.API_ENDPOINT}api/${path}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json; charset=utf-8' },
    credentials: 'omit',
    body: toJson(body),
  });
  if (!reply.ok) throw new Error(`${path}: ${reply.status}`);
  return reply.json();
}

/**
 * A moment travels as a UTC instant. A calendar day, which an editor holds as local midnight, travels as the midnight of
 * the business, so that the server finds the same day wherever the person sits.
 */
export function toJson(value: unknown): string {
  return JSON.stringify(value, function (this: Data, key, item) {
    const date = this[key];
    return date instanceof Date && isDay(date) ? businessMidnight(date).toISOString() : item;
  });
}

const isDay = (date: Date) => date.getHours() + date.getMinutes() + date.getSeconds() + date.getMilliseconds() === 0;

const businessClock = new Intl.DateTimeFormat('en-US', { timeZone: businessZone, timeZoneName: 'longOffset' });

function businessMidnight(day: Date): Date {
  const midnight = new Date(Date.UTC(day.getFullYear(), day.getMonth(), day.getDate()));
  const offset = /([+-])(\d\d):(\d\d)/.exec(businessClock.formatToParts(midnight).at(-1)!.value);
  if (!offset) return midnight;
  const minutes = (Number(offset[2]) * 60 + Number(offset[3])) * (offset[1] === '-' ? -1 : 1);
  return new Date(midnight.getTime() - minutes * 60_000);
}
