import type { Data } from '../../../src/app/kit/data.ts';
import { dashedDay } from '../../../src/app/kit/dates.ts';
import { type Context, Refusal } from '../../basics/context.ts';
import { dayText, later } from '../../basics/time.ts';
import { number } from '../../basics/values.ts';
import { businessHours } from '../../masters/parties/company.ts';
import type { Voucher, VoucherBefore } from '../record/voucher.ts';

/*
 * Services are booked: a row then names who does the work, and when. A row that goes on with one of an earlier document
 * is the same appointment.
 */

const two = (value: number) => String(value).padStart(2, '0');

const minutesOf = (time: string): number => Number(time.slice(0, 2)) * 60 + Number(time.slice(3, 5));

const clock = (minutes: number): string => `${two(Math.floor(minutes / 60))}:${two(minutes % 60)}`;

/** How many minutes an appointment takes. */
const length = 60;

/** What a person is booked for in a time, other than by this voucher. */
function booked({ database }: Context, person: number, from: string, to: string, except = 0): string[] {
  return database
    .prepare(
      // Unless it is named, the database takes another index, and reads every row that names no other document.
      `SELECT items.data ->> '$.DeliveryDateTime' AS time FROM items INDEXED BY bookings JOIN vouchers USING (VouID)
       WHERE items.data ->> '$.DeliveryDateTime' > ? AND items.data ->> '$.DeliveryDateTime' < ?
         AND items.data ->> '$.DeliveryDateTime' IS NOT NULL AND RefBillingID = 0
         AND items.data ->> '$.SalesPersonUserID' = ? AND VouID <> ? AND NOT IsCancelled`,
    )
    .all(from, to, person, except)
    .map(({ time }) => String(time));
}

/**
 * The times at which a person can be booked from a moment to the end of a day, within the hours of the place. A voucher
 * that is being changed may take its own times again.
 */
export function slotsOf(context: Context, person: number, from: string, to: string, changed = 0): Data[] {
  const hours = businessHours(context.store, context.place.LocationID);
  const taken = booked(context, person, from.slice(0, 10), later(to.slice(0, 10), 1), changed);
  const slots: Data[] = [];
  for (let day = from.slice(0, 10); day <= to.slice(0, 10); day = later(day, 1)) {
    // Weeks begin with Monday there.
    const { StartTime, EndTime } = hours[(new Date(`${day}T00:00:00Z`).getUTCDay() + 6) % 7] ?? {};
    if (!StartTime || !EndTime) continue;
    for (let start = minutesOf(StartTime); start + length <= minutesOf(EndTime); start += length) {
      const [begins, ends] = [start, start + length].map(clock);
      if (`${day}T${begins}` < from.slice(0, 16)) continue;
      const meets = (time: string) => time.startsWith(day) && Math.abs(minutesOf(time.slice(11)) - start) < length;
      slots.push({
        SDate: dayText(day),
        TSStart: `${begins}:00`,
        Timeslot: `${begins} - ${ends}`,
        IsUsed: Number(taken.some(meets)),
      });
    }
  }
  return slots;
}

/** Refuses to book somebody twice for the same time. */
export function checkBookings({ items, VouID }: Voucher, context: Context, before?: VoucherBefore): void {
  const own: { person: number; time: number }[] = [];
  for (const [index, { DeliveryDateTime, SalesPersonUserID, RefBillingID }] of items.entries()) {
    if (!DeliveryDateTime || number(RefBillingID)) continue;
    const person = number(SalesPersonUserID);
    const time = Date.parse(`${DeliveryDateTime}Z`);
    const around = (minutes: number) => new Date(time + minutes * 60_000).toISOString().slice(0, 19);
    const isTaken =
      own.some((other) => other.person === person && Math.abs(other.time - time) < length * 60_000) ||
      booked(context, person, around(-length), around(length), before?.VouID ?? VouID).length;
    const name = context.store.get('User', person)?.UserName;
    if (isTaken)
      throw new Refusal(
        `"${name}" is booked already on ${dashedDay(DeliveryDateTime)} at ${String(DeliveryDateTime).slice(11, 16)}. Choose another time.`,
        // The screen leads to the dialog in which one can.
        { BookedRow: index + 1 },
      );
    own.push({ person, time });
  }
}
