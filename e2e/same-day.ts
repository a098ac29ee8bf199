// All tests begin at ten o'clock on the same day, whenever they run: none of them passes or fails by the calendar.
// Their pages, and all processes that are started from here, have that clock. `DAY=2027-04-01` looks at another day.
import { moveClock } from './clock.ts';

if (!process.env.CLOCK_MOVED_BY) {
  const time = Date.parse(`${process.env.DAY ?? '2026-12-29'}T10:00:00+05:30`) - Date.now();
  process.env.CLOCK_MOVED_BY = String(time);
  process.env.NODE_OPTIONS = `${process.env.NODE_OPTIONS ?? ''} --import ./e2e/moved-clock.ts`;
  moveClock(time);
}
